/*
 * Lends the instrument to a probe measurement for the lifetime of an object, with one channel
 * shown on the default setup.
 */
#include "calibration/probes/borrowed_instrument.h"

#include "controls/engine.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/records/signal_path.h"
#include "runtime/hooks/hooks.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/sources.h"
#include "settings/system/loan.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista {

using namespace ctrl;

void ShowOnly(int unit) {
    HaltSigPath();
    cCtrlEngineOperator::Get().RecallDefault(false);
    SetSourcesOn({eChanId::ch1 + unit});
    edgeSrc.Set(eChanId::ch1 + unit);
    ResolveAndApply();
}

cBorrowedInstrument::cBorrowedInstrument(int unit) {
    // Has to come before ShowOnly, which recalls the default setup over the user's settings; the
    // destructor could not bring them back otherwise.
    Borrow({});
    ShowOnly(unit);
}

cBorrowedInstrument::~cBorrowedInstrument() {
    GiveBack();
}

bool IsReadyForProbes() {
    if (GetCalStatus() == eCalStatus::calibrated) return true;
    hooks::showMessage({eMessage::notCalibrated});
    return false;
}

}  // namespace orvista
