// Address and account of the two network printers.
#include "storage/printing/network_printer.h"

#include <algorithm>
#include <array>
#include <atomic>

#include "controls/engine.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_sync.h"
#include "settings/system/system_controls.h"
#include "settings/ui/ui_controls.h"
#include "storage/printing/printers.h"
#include "storage/requests/request_attributes.h"

namespace orvista::ctrl {

namespace {

constexpr const char* passwordCharacters =
    "`~!@#$%^&*()-=_+[]\\;',./{}|:\"<>?ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789 ";

// --- The password on the screen

std::string Stars() {
    return std::string(networkPrintPwd.Get().size(), '*');
}

// The character that is being typed can be read, until the password is applied.
void EffPartialPwdMask(cCtrl&) {
    std::string masked = Stars();
    // All three must hold: the menu is open, the password is the selected field, and it isn't
    // applied.
    const bool isTyped = menu == eMenuId::networkPrinter && networkPrintCtrlSel == eNetworkPrintCtrl::password &&
                         !networkPrintPwdApplied;
    const auto cursor = std::size_t(outCharSelect.Get());
    // With "abc" and the cursor on 1 the screen shows "*b*". A cursor behind the last character
    // leaves stars only, and a negative one becomes a huge number here and does the same.
    if (isTyped && cursor < masked.size()) masked[cursor] = networkPrintPwd.Get()[cursor];
    networkPrintMaskedPwd.Set(masked, quiet);
}

void EffFullPwdMask(cCtrl&) {
    networkPrintMaskedPwd.Set(Stars(), quiet);
}

// The masked copy goes too, since it can hold a readable character. With the password no longer
// applied, the next one can be read while it is typed.
void EffClearPwd(cCtrl&) {
    networkPrintPwd.SetToDefault();
    networkPrintMaskedPwd.SetToDefault();
    networkPrintPwdApplied.Set(eState::off);
}

// One that the instrument remembers has been applied.
void RclPwd(cCtrl&) {
    // An empty password was never applied, so what is typed next in its place can be read.
    networkPrintPwdApplied.Set(networkPrintPwd.Requested().empty() ? eState::off : eState::on);
}

// --- Setting a printer up

struct tSetUp {
    enum eOutcome { none, failed, ready };
    // Written by any thread in ReportSetUp and taken by EffConfigComp, hence atomic; isAnnounced
    // has the action lock instead.
    std::atomic<eOutcome> outcome = none;
    bool isAnnounced = false;  // with the action lock
};
std::array<tSetUp, networkPrinters> setUps;

// Each printer has its own address, but the account is one for all of them.
tPrinterAddress AddressOf(int printer) {
    return {.address = networkPrintAddress.Get(printer),
            .domain = networkPrintDomain,
            .user = networkPrintUsername,
            .password = networkPrintPwd};
}

// An account of a share has all its parts, or there is none.
bool IsComplete(const tPrinterAddress& address) {
    // An address that isn't a share passes whatever the account holds. For a share, a user without
    // a password is refused, while three empty parts are accepted.
    const std::string* const account[] = {&address.domain, &address.user, &address.password};
    const auto isEmpty = [](const std::string* part) { return part->empty(); };
    return !address.address.starts_with(shareStart) || std::ranges::all_of(account, isEmpty) ||
           std::ranges::none_of(account, isEmpty);
}

// False means that nothing was begun: the status and any earlier set-up stay as they are.
bool SetUp(int printer) {
    const tPrinterAddress address = AddressOf(printer);
    if (address.address.empty() || !IsComplete(address)) return false;
    // Must be set before the start, as EffConfigComp takes over an outcome only while the status
    // is configuring.
    networkPrintStatus.Set(eNetPrintStatus::configuring, printer);
    // Cleared before the start too: done afterwards, it could wipe out a quick report of the new
    // set-up.
    setUps[std::size_t(printer)].outcome = tSetUp::none;  // of the one before
    SetUpNetworkPrinter(printer, address);
    return true;
}

// Nobody has applied the new one yet.
void EffAddress(cCtrl&) {
    // This also keeps the outcome of a set-up that still runs for the old address from being shown
    // for the new one. At power-on the status is left alone, because the addresses only come back
    // then.
    if (!CtrlSys().poweringOn) networkPrintStatus.Set(eNetPrintStatus::notConfigured);
}

void EffConfig(cCtrl& control) {
    if (control.Is(quiet)) {  // the instrument starts, or the network has come: not what is only being typed
        for (int printer = 0; printer < networkPrinters; ++printer) {
            const eNetPrintStatus status = networkPrintStatus.Get(printer);
            // A printer whose address was changed but not applied is passed over here. At power-on
            // the status says nothing yet, so each printer with a complete address is set up.
            const bool isApplied = status == eNetPrintStatus::failed || status == eNetPrintStatus::configured;
            if (isApplied || CtrlSys().poweringOn) SetUp(printer);
        }
        // A quiet set-up selects no printer and shows no message.
        return;
    }
    const int printer = networkPrintAddrIndex;
    // Read before SetUp, which sets this very status; afterwards each set-up would look as if one
    // had been running.
    const bool isRunning = networkPrintStatus.Get(printer) == eNetPrintStatus::configuring;
    if (!SetUp(printer)) return;
    // An empty password doesn't count as applied. For any other the last readable character is
    // hidden now.
    if (!networkPrintPwd.Get().empty()) {
        networkPrintPwdApplied.Set(eState::on);
        networkPrintFullPwdMask.Set();
    }
    // The printer is selected at once, without waiting for its set-up to end.
    printDriver.Set(NetworkPrinter(printer));
    // Only a set-up that the user asked for gets a closing message in EffConfigComp.
    setUps[std::size_t(printer)].isAnnounced = true;
    hooks::showMessage({.id = isRunning ? eMessage::printerSetupRuns : eMessage::configuringPrinter,
                        .texts = {networkPrintAddress.Get(printer)}});
}

// The event doesn't say which printer it is for, so all are looked at, and those without an
// outcome are skipped.
void EffConfigComp(cCtrl&) {
    for (int printer = 0; printer < networkPrinters; ++printer) {
        tSetUp& setUp = setUps[std::size_t(printer)];
        // Taken and cleared in one step, so that a report which comes right after it isn't lost.
        // Of two reports before this point the later one counts.
        const tSetUp::eOutcome outcome = setUp.outcome.exchange(tSetUp::none);
        if (outcome == tSetUp::none) continue;
        const bool isReady = outcome == tSetUp::ready;
        if (networkPrintStatus.Get(printer) == eNetPrintStatus::configuring)  // still the address that is shown
            networkPrintStatus.Set(isReady ? eNetPrintStatus::configured : eNetPrintStatus::failed, printer);
        printPalette.Mark();
        // Clears the flag as well, so that one request brings one closing message, even if quiet
        // set-ups follow. The message comes even when the address has been changed meanwhile.
        if (!std::exchange(setUp.isAnnounced, false)) continue;
        hooks::showMessage({.id = isReady ? eMessage::printerReady : eMessage::printerSetupFailed,
                            .texts = {networkPrintAddress.Get(printer)}});
    }
}

// The factory's defaults have no printers.
void RclConfig(cCtrl&) {
    if (CtrlSys().poweringOn) networkPrintConfig.Set(quiet);  // once the addresses are there
    // Outside of power-on only the factory's defaults touch the printers; any other recall leaves
    // them set up.
    if (CtrlSys().poweringOn || !CtrlSys().factoryDefault) return;
    for (int printer = 0; printer < networkPrinters; ++printer) {
        // Called directly, since SetUp turns down an empty address.
        SetUpNetworkPrinter(printer, {});
        networkPrintStatus.Set(eNetPrintStatus::notConfigured, printer);
    }
}

}  // namespace

// clang-format off
cStringCtrl networkPrintDomain({
    .group = Group::sys, .index = 51, .name = "networkPrintDomain", .label = "Network Print Domain",
    .characters = "~!@#$%^&()-_'{}.abcdefghijklmnopqrstuvwxyz0123456789", .length = 52, .attributes = userChoice,
});
cStringCtrl networkPrintUsername({
    .group = Group::sys, .index = 52, .name = "networkPrintUsername", .label = "Network Print Username",
    .characters = "abcdefghijklmnopqrstuvwxyz0123456789-_. ", .length = 25, .attributes = userChoice,
});
cStringCtrl networkPrintPwd({
    .group = Group::sys, .index = 53, .name = "networkPrintPwd", .label = "Network Print Pwd",
    .characters = passwordCharacters, .length = 25, .attributes = notRecalled | factoryDefaultOnly | secret,
    .recall = RclPwd,
});
cStringCtrl networkPrintMaskedPwd({  // for the screen; it shows the character that is being typed, so it is secret too
    .group = Group::sys, .index = 56, .name = "networkPrintMaskedPwd", .label = "Network Print Masked Pwd",
    .characters = passwordCharacters, .length = 25, .attributes = notRecalled | factoryDefaultOnly | secret,
});
cMntCtrl networkPrintClearPwd({
    .group = Group::sys, .index = 54, .name = "networkPrintClearPwd", .label = "Network Print Clear Pwd",
    .onlyWhenSet = true, .onChange = EffClearPwd,
});
// EffPartialPwdMask leaves a character readable only while this is off. It starts as on, so that
// the mask is complete from the beginning.
cEnumCtrl<eState> networkPrintPwdApplied({
    .group = Group::sys, .index = 55, .name = "networkPrintPwdApplied", .label = "Network Print Pwd Applied",
    .initial = eState::on, .values = yesNoValues, .attributes = notRecalled | factoryDefaultOnly,
});
// Follows both the text and the cursor, as moving the cursor changes which character can be read.
cMntCtrl networkPrintPartialPwdMask({
    .group = Group::sys, .index = 57, .name = "networkPrintPartialPwdMask",
    .label = "Network Print Partial Pwd Mask", .dependsOn = {&networkPrintPwd, &outCharSelect},
    .onChange = EffPartialPwdMask,
});
// Entering a menu or going to another field hides the character that was readable until then.
cMntCtrl networkPrintFullPwdMask({
    .group = Group::sys, .index = 58, .name = "networkPrintFullPwdMask", .label = "Network Print Full Pwd Mask",
    .dependsOn = {&menuEntryIn, &networkPrintCtrlSel},
    .onChange = EffFullPwdMask,
});

cEnumCtrl<int> networkPrintAddrIndex({
    .group = Group::sys, .index = 59, .name = "networkPrintAddrIndex", .label = "Network Print Address Index",
    .count = networkPrinters, .attributes = immediate | userChoice,
});
cStringCtrl networkPrintAddress({
    .group = Group::sys, .index = 60, .name = "networkPrintAddress", .label = "Network Print Address",
    .characters = "~!@#$%^&()-_'{}:abcdefghijklmnopqrstuvwxyz0123456789/\\. ", .length = 52,
    .muxedBy = &networkPrintAddrIndex, .muxCount = networkPrinters, .attributes = userChoice, .onChange = EffAddress,
});
cEnumCtrl<eNetPrintStatus> networkPrintStatus({
    .group = Group::sys, .index = 63, .name = "networkPrintStatus", .label = "Network Print Status",
    .muxedBy = &networkPrintAddrIndex, .muxCount = networkPrinters, .attributes = notRecalled,
});
// Changes of the address or the account reach EffConfig through these dependencies, too; it tells
// them from the user's own request by the quiet flag.
cMntCtrl networkPrintConfig({
    .group = Group::sys, .index = 61, .name = "networkPrintConfig", .label = "Network Print Config",
    .onlyWhenSet = true,
    .dependsOn = {&networkPrintAddress, &networkPrintDomain, &networkPrintUsername, &networkPrintPwd},
    .recall = RclConfig, .onChange = EffConfig,
});
cMntCtrl networkPrintConfigComp({
    .group = Group::sys, .index = 62, .name = "networkPrintConfigComp", .label = "Network Print Config Comp",
    .onlyWhenSet = true, .onChange = EffConfigComp,
});
// clang-format on

}  // namespace orvista::ctrl

namespace orvista {

// The outcome is stored before the event is signalled, so that the thread it wakes finds it.
// Controls and messages are left to EffConfigComp, as this may run on any thread.
void ReportSetUp(int printer, bool isReady) {
    using ctrl::tSetUp;
    ctrl::setUps[std::size_t(printer)].outcome = isReady ? tSetUp::ready : tSetUp::failed;
    Os::SignalEvent(Os::eEvent::networkPrinterReady);
}

}  // namespace orvista
