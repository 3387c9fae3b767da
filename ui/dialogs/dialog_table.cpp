// The dialogs and what their softkeys do.

#include "ui/dialogs/dialog_table.h"

#include <algorithm>

#include "calibration/calibration_progress.h"
#include "controls/enumeration.h"
#include "runtime/lan/network_address.h"
#include "settings/acquisition/reference_clock.h"
#include "settings/channel/sources.h"
#include "settings/lan/lan_controls.h"
#include "settings/power/power_controls.h"
#include "ui/input/startup_problems.h"

namespace orvista {
namespace {

constexpr tMenuText ok{"OK"}, cancel{"Cancel"}, cancelFirst{"Cancel"}, userCal{"User Cal"};
constexpr tMenuText test{"Test"}, takeIt{"\033fsM\033fd"};

// --- What notices say

std::string InBold(eChanId source) {
    // A source without an entry gives no name, just the marks around nothing.
    const tEnumEntry* entry = FindEntry(Values(source), int(source));
    return "\033fg" + (entry ? MenuText(entry->text) : std::string()) + "\033fd";
}

tMessage OverloadMessage() {
    std::string names;
    // The comma goes before each name but the first, so three channels get two.
    for (const eChanId channel : ctrl::OverloadedChannels()) names += (names.empty() ? "" : ", ") + InBold(channel);
    return {.id = eMessage::channelOverload, .texts = {names}};
}

tMessage BadProbeMessage() {
    const ctrl::tBadProbe bad = ctrl::BadProbe();
    // No single channel is known then, so the message goes without a name. Below, any fault other
    // than the two tested counts as a probe that isn't supported.
    if (bad.channel == eChanId::none) return {eMessage::someProbeOverloadsSupply};
    const eMessage reason = bad.fault == ctrl::eProbeFault::tooMuchCurrent ? eMessage::probeOverloadsSupply
                            : bad.fault == ctrl::eProbeFault::failed       ? eMessage::probeFailed
                                                                           : eMessage::probeNotSupported;
    return {.id = reason, .texts = {InBold(bad.channel)}};
}

tMessage IdentityMessage() {
    // The address gets a line of its own, and none at all while ip_publish is 0.
    const std::string address = ctrl::ip_publish ? "\n" + AddressToText(ctrl::ip_publish) : "";
    return {.texts = {"\033fg" + MenuText("LAN Identify") + "\033fd\n\n" + ctrl::mdnsDescription.Get() + address}};
}

// --- Actions

void LeaveReferenceClock() {
    ctrl::RequestPllEventClear(true);
}
void EndIdentification() {
    ctrl::lanIdentify.Set(eState::off);
}
void AbortPowerTest() {
    ctrl::pwrAbortTest.Set();
    hooks::showMessage({eMessage::testAborted});
}

std::vector<tDialogSoftkey> Choices(int count) {
    constexpr tMenuText letters[] = {"A(1)", "B(2)", "C(3)", "D(4)", "E(5)"};
    std::vector<tDialogSoftkey> softkeys;
    // Choices(3) puts A(1), B(2) and C(3) on softkeys 0 to 2 with the results 1 to 3. The count
    // must not exceed 5: there are five letters, and position 5 belongs to Cancel.
    for (int n = 0; n < count; ++n) softkeys.push_back({n, letters[n], {}, n + 1});
    softkeys.push_back({5, cancel, {}, declined});
    return softkeys;
}

const std::vector<tDialog>& Dialogs() {
    // Built at the first call and never changed, so pointers into it stay good. Messages that
    // depend on the moment are kept as functions, not as texts: a name or an address is looked up
    // when the function is called, not when the table is made. An entry without one brings no
    // message of its own.
    static const std::vector<tDialog> dialogs = {
        {.id = eDialog::userCalibration,
         .softkeys = {{0, cancelFirst, userCal, declined, CancelCalibration}},
         .runStopEnds = true},
        {eDialog::test, {{5, cancel, test, declined}}},
        {eDialog::testStep, {{0, takeIt}, {5, cancel, test, declined}}},
        {eDialog::acknowledge, {{0, ok}}},
        {eDialog::question, {{0, ok}, {1, cancel, {}, declined}}},
        {eDialog::overload, {{0, ok, {}, accepted, ctrl::ClearAllChanOverloads}}, OverloadMessage},
        {eDialog::badProbe, {{0, ok, {}, accepted, ctrl::ClearBadProbe}}, BadProbeMessage},
        {eDialog::referenceClock,
         {{0, cancel, {}, declined, LeaveReferenceClock}},
         [] { return tMessage{eMessage::waitingForClock}; }},
        {eDialog::probeCalibration, {{0, ok}, {1, cancel, {}, declined}}},
        {eDialog::battery, {{0, ok}}, [] { return tMessage{eMessage::onBattery}; }, 10},
        {eDialog::lanIdentify, {{0, ok, {}, accepted, EndIdentification}}, IdentityMessage},
        {.id = eDialog::powerTest, .softkeys = {{5, cancel, {}, declined, AbortPowerTest}}, .runStopEnds = true},
        {eDialog::choiceOf3, Choices(3)},
        {eDialog::choiceOf4, Choices(4)},
        {eDialog::choiceOf5, Choices(5)},
        {eDialog::loggingStopped, {{0, ok}}, [] { return tMessage{eMessage::noRoomForLog}; }},
    };
    return dialogs;
}

}  // namespace

// Gives null for a dialog that has no entry in the table, so callers must check. The pointer leads
// into the table itself and isn't theirs to free.
const tDialog* FindDialog(eDialog dialog) {
    const auto found = std::ranges::find(Dialogs(), dialog, &tDialog::id);
    return found == Dialogs().end() ? nullptr : &*found;
}

}  // namespace orvista
