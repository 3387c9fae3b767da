/*
 * Keeps for each math function who chose its scale, and whether its cutoff still waits for a
 * computation. Leaving a choice open marks funcInstall, whose change routine tells the analyzer
 * what to choose; TakeOverChoice then brings the result into the controls. What it sets carries
 * byPartner, so that the Note routines don't take it for somebody's choice. While the controls are
 * resolved, gTakingOver keeps that change routine from ordering the same computation again.
 */
#include "settings/math/automatic_scale.h"

#include <array>

#include "controls/engine.h"
#include "settings/math/math_controls.h"
#include "settings/timebase/run_control.h"

namespace orvista::ctrl {

namespace {

// Chosen: by a computation; for now: on a stopped instrument, or of a record that isn't full. Given: by somebody,
// behind the last choice.
enum class eScale { chosen, chosenForNow, given, unknown };

struct tOpen {
    eScale scale = eScale::chosen;
    bool cutoff = false;
};
std::array<tOpen, 4> gOpen;
bool gTakingOver = false;

constexpr eSetFlag byRoutine = quiet | byPartner;

}  // namespace

void LeaveScaleOpen(int function) {
    gOpen.at(std::size_t(function)).scale = eScale::unknown;
    funcInstall[function].Mark();
}
void LeaveCutoffOpen(int function) {
    gOpen.at(std::size_t(function)).cutoff = true;
    funcInstall[function].Mark();
}
bool IsScaleOpen(int function) {
    const eScale scale = gOpen.at(std::size_t(function)).scale;
    return scale == eScale::unknown || scale == eScale::chosenForNow;
}
bool IsScaleUnknown(int function) {
    return gOpen.at(std::size_t(function)).scale == eScale::unknown;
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
    // A scale that somebody has given survives a new timebase, and so does everything during a
    // recall.
    const bool isChosen = gOpen[0].scale != eScale::given && !CtrlSys().recalling;
    if (isChosen && ofTime.IsMember(funcOp[0])) LeaveScaleOpen(0);
}

void NoteScaleSet(const cCtrl& scaleOrOffset) {
    const int function = scaleOrOffset.Unit();
    const bool isGiven = CtrlSys().recalling || (scaleOrOffset.WasSet() && !scaleOrOffset.Is(byPartner));
    // The default setup gives no scale: its values are only a start, and the choice stays open.
    if (!isGiven || CtrlSys().recallingDefault) return;
    // Has to come before the new state: afterwards IsScaleOpen is false, and the analyzer wouldn't
    // learn that it no longer chooses.
    if (IsScaleOpen(function)) funcInstall[function].Mark();
    gOpen.at(std::size_t(function)).scale = eScale::given;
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
        open.scale = IsAcqRunning() && !chosen.isForNow ? eScale::chosen : eScale::chosenForNow;
        // The range is that of the whole screen: 4 V make 0.5 V per division.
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
