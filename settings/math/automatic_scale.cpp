#include "settings/math/automatic_scale.h"

#include <array>
#include <utility>

#include "controls/engine.h"
#include "settings/math/math_controls.h"
#include "settings/timebase/run_control.h"

namespace orvista::ctrl {

namespace {

struct tOpen {
    bool scale = false, cutoff = false;
    bool isScaleGiven = false;  // by somebody, behind the last choice
};
std::array<tOpen, 4> gOpen;
bool gTakingOver = false;

constexpr eSetFlag byRoutine = quiet | byPartner;

}  // namespace

void LeaveScaleOpen(int function) {
    tOpen& open = gOpen.at(std::size_t(function));
    open.scale = true;
    open.isScaleGiven = false;
    funcInstall[function].Mark();
}
void LeaveCutoffOpen(int function) {
    gOpen.at(std::size_t(function)).cutoff = true;
    funcInstall[function].Mark();
}
bool IsScaleOpen(int function) {
    return gOpen.at(std::size_t(function)).scale;
}
bool IsCutoffOpen(int function) {
    return gOpen.at(std::size_t(function)).cutoff;
}

void ChooseOpenScales() {
    for (int function = 0; function < 2; ++function)
        if (IsScaleOpen(function)) funcInstall[function].Mark();
}

void ChooseScaleForTimebase() {
    constexpr cSet<eFiltType> ofTime{eFiltType::differentiate, eFiltType::integrate};
    const bool isChosen = !gOpen[0].isScaleGiven && !CtrlSys().recalling;
    if (isChosen && ofTime.IsMember(funcOp[0])) LeaveScaleOpen(0);
}

void NoteScaleSet(const cCtrl& scaleOrOffset) {
    tOpen& open = gOpen.at(std::size_t(scaleOrOffset.Unit()));
    const bool isGiven = CtrlSys().recalling || (scaleOrOffset.WasSet() && !scaleOrOffset.Is(byPartner));
    if (!isGiven || CtrlSys().recallingDefault) return;
    open.isScaleGiven = true;
    if (std::exchange(open.scale, false)) funcInstall[scaleOrOffset.Unit()].Mark();
}

void NoteCutoffSet(const cCtrl& cutoff) {
    bool& isOpen = gOpen.at(std::size_t(cutoff.Unit())).cutoff;
    const bool isGiven = CtrlSys().recalling || (cutoff.WasSet() && !cutoff.Is(byPartner));
    if (!isOpen || !isGiven || CtrlSys().recallingDefault) return;
    isOpen = false;
    funcInstall[cutoff.Unit()].Mark();
}

void TakeOverChoice(int function, const tMathChoice& chosen) {
    tOpen& open = gOpen.at(std::size_t(function));
    if (chosen.scale) {
        constexpr int divisions = 8;
        open.scale = !IsAcqRunning();
        funcScale[function].Set(chosen.range / divisions, byRoutine);
        funcOffset[function].Set(chosen.reference, byRoutine);
    }
    if (chosen.cutoff) {
        const bool isLowPass = funcOp[function] == eFiltType::lowPass;
        open.cutoff = false;
        (isLowPass ? funcLowPassBw : funcHighPassBw)[function].Set(*chosen.cutoff, byRoutine);
    }
    gTakingOver = true;
    ResolveCtrlSys();
    gTakingOver = false;
}
bool IsTakingOver() {
    return gTakingOver;
}

}  // namespace orvista::ctrl
