#include "settings/math/automatic_scale.h"

#include <array>

#include "controls/engine.h"
#include "settings/math/math_controls.h"
#include "settings/timebase/run_control.h"

namespace orvista::ctrl {

namespace {

struct tOpen {
    bool scale = false, cutoff = false;
};
std::array<tOpen, 4> gOpen;
bool gTakingOver = false;

constexpr eSetFlag byRoutine = quiet | byPartner;

}  // namespace

void LeaveScaleOpen(int function) {
    gOpen.at(std::size_t(function)).scale = true;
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

void NoteScaleSet(const cCtrl& scaleOrOffset) {
    bool& isOpen = gOpen.at(std::size_t(scaleOrOffset.Unit())).scale;
    const bool isGiven = CtrlSys().recalling || (scaleOrOffset.WasSet() && !scaleOrOffset.Is(byPartner));
    if (!isOpen || !isGiven || CtrlSys().recallingDefault) return;
    isOpen = false;
    funcInstall[scaleOrOffset.Unit()].Mark();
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
        open.scale = !isAcqRunning();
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
