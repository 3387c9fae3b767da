// The clock's connector, and what happens when the sample clock loses its reference: the acquisition stops, and a
// dialog stands there until the clock has locked or the user leaves the reference.
#include "settings/acquisition/reference_clock.h"

#include <atomic>

#include "controls/engine.h"
#include "hardware/chips/clocks_pll.h"
#include "hardware/chips/fpga_interrupts.h"
#include "hardware/chips/periodic_cal.h"
#include "hardware/records/signal_path.h"
#include "runtime/abort_service.h"
#include "runtime/hooks/hooks.h"
#include "runtime/platform_profile.h"
#include "runtime/timer.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

namespace {

// The state of one loss of lock, from EffPllEvent to EndPllLockScan. The two flags are atomic
// because other threads may ask for the end or look whether a scan runs. runModeBefore has a
// meaning only while running is true.
struct tLockScan {
    std::atomic<bool> running = false;
    std::atomic<bool> leaveReference = false;
    eRunMode runModeBefore = eRunMode::stopped;
};
tLockScan& Scan() {
    static tLockScan scan;
    return scan;
}

// Looks five times a second whether the clock has locked again. It only posts the request, so that
// the scan ends as a change of pllEventClear, in turn with other changes. The false leaves a wish
// to leave the reference as it is, if the user has already given one.
Os::cTimer look("sPllLockScan", std::chrono::milliseconds(200), [] {
    if (Clocks().IsLocked()) RequestPllEventClear(false);
});

// Whoever finds running still true ends the scan; a second request, say from the timer just after
// the user's, returns at once and can't restore the run mode again.
void EndPllLockScan(bool mayLeaveReference) {
    tLockScan& scan = Scan();
    if (!scan.running.exchange(false)) return;
    look.Stop();
    hooks::closeDialog(eDialog::referenceClock);
    // The exchange stands first so that the wish is used up even where it may not be followed;
    // left over, it would switch the reference off at the end of the next scan.
    if (scan.leaveReference.exchange(false) && mayLeaveReference) acqRefSignalMode.Set(eAcqRefSignalMode::off);
    runMode.Set(scan.runModeBefore);
    hooks::remoteEvent(Happening::clockLocked);
}

void IniAcqRefSignalMode(cCtrl&) {
    if (!PlatformProfile().referenceClock) acqRefSignalMode.AllowOnly({eAcqRefSignalMode::off});
    acqRefSignalMode.OfferAllowed();
}

// The new mode is already chosen here, so a scan ends with false: an older wish of the user must
// not overwrite it. With the mode input the scan goes on, as there is still a reference to wait
// for.
void EffAcqRefSignalMode(cCtrl&) {
    if (PlatformProfile().referenceClock) {
        EndAcquisition();
        Interrupts().CallIndexedHandlers(eInterrupt::pll, false);
        const cSuspendPeriodicCal suspended;
        Clocks().SetClockMode(int(acqRefSignalMode.Get()));
        if (acqRefSignalMode != eAcqRefSignalMode::input) EndPllLockScan(false);
    }
    Interrupts().CallIndexedHandlers(eInterrupt::pll, true);
}

void EffPllEvent(cCtrl&) {
    // Further events during a scan are dropped. They would find the run mode stopped already and
    // store that as the one to return to.
    if (Scan().running.exchange(true)) return;
    HaltSigPath();
    hooks::remoteEvent(Happening::clockUnlocked);
    constexpr cSet<eRunMode> goOn{eRunMode::running, eRunMode::single};  // nobody waits any more for other records
    // Has to be read before the run mode is set to stopped. A run that was running or single is
    // taken up again afterwards; digitize becomes stopped, since DoAbort ends the waiting for it.
    Scan().runModeBefore = goOn.IsMember(runMode) ? runMode.Get() : eRunMode::stopped;
    runMode.Set(eRunMode::stopped);
    DoAbort();
    look.Start();
    if (acqRefSignalMode == eAcqRefSignalMode::input)
        hooks::openDialog(eDialog::referenceClock);
    else
        hooks::showMessage({.id = eMessage::clockChanged, .type = MessageType::lineStays});
}

void EffPllEventClear(cCtrl&) {
    HaltSigPath();
    EndPllLockScan(true);
    // Put off until the changes are through, because EndPllLockScan may just have set the
    // reference mode to off, and that has to take effect first.
    AfterChanges([] { Interrupts().CallIndexedHandlers(eInterrupt::pll, true); });  // the reference may be left now
}

}  // namespace

bool IsPllLockScanIdle() {
    return !Scan().running;
}

void RequestPllEventClear(bool leaveReference) {
    // Set before the control is posted, so that EffPllEventClear finds it. False doesn't take back
    // an earlier true.
    if (leaveReference) Scan().leaveReference = true;
    hooks::postControl(pllEventClear, {});
}

// clang-format off
cEnumCtrl<eAcqRefSignalMode> acqRefSignalMode({
    .group = Group::acq, .index = 16, .name = "acqRefSignalMode", .label = "Ref Signal Mode",
    .initial = eAcqRefSignalMode::off, .attributes = notRecalled | recalledAtPowerOn | factoryDefaultOnly,
    .initialise = IniAcqRefSignalMode, .onChange = EffAcqRefSignalMode,
});
cMntCtrl pllEvent({
    .group = Group::acq, .index = 17, .name = "pllEvent", .label = "PLL Event",
    .onChange = EffPllEvent,
});
cMntCtrl pllEventClear({
    .group = Group::acq, .index = 18, .name = "pllEventClear", .label = "PLL Event Clear",
    .onChange = EffPllEventClear,
});
// clang-format on

}  // namespace orvista::ctrl
