// What the user applies, and what the network tells. Nothing that is edited counts before `configLan`.
#include "settings/lan/lan_actions.h"

#include <strings.h>

#include <algorithm>
#include <cctype>

#include "controls/engine.h"
#include "runtime/build_variant.h"
#include "runtime/hooks/event_handlers.h"
#include "runtime/hooks/hooks.h"
#include "runtime/lan/lan_configuration.h"
#include "runtime/lan/lan_monitor.h"
#include "settings/lan/address_entry.h"
#include "settings/system/system_controls.h"

namespace orvista::ctrl {

namespace {

// Raised by the first event that tells of a link and cleared again in IniIoGroup; a disconnection
// reported before any link shows no message.
bool lanWasConnected = false;
bool netPrintPending = true;  // the network printers wait for the LAN
tLanConfig shown;             // what the settings were last taken from

// --- Settings that follow the computer while nobody edits them

struct tAddress {
    cUi32Ctrl& control;
    std::uint32_t tLanConfig::*field;
};
constexpr tAddress addresses[] = {{ip, &tLanConfig::ip},
                                  {subnetMask, &tLanConfig::subnetMask},
                                  {gatewayIp, &tLanConfig::gateway},
                                  {dns1Ip, &tLanConfig::nameServer1}};

// A control that still equals `shown` has not been edited and takes the new value; one that
// differs keeps the user's entry. With 5 shown and 5 in the control, a new 7 is taken; with 6 in
// the control, the 6 stays. `alsoEdited` overrides this after an apply.
void ShowConfiguration(const tLanConfig& config, bool alsoEdited) {
    for (const auto& [control, field] : addresses)
        if (alsoEdited || control == shown.*field) control.Set(config.*field, quiet);
    if (alsoEdited || hostName.Get() == shown.hostName) hostName.Set(config.hostName, quiet);
    // Has to come last, because the comparisons above need the previous configuration.
    shown = config;
}

// --- Apply and reset

void ConfigureLan() {
    // Tested before anything is touched, so a bad name leaves the status and the configuration as
    // they are.
    if (!IsValidHostName(hostName))
        return hooks::showMessage({.id = eMessage::invalidHostName, .type = MessageType::lineStays});
    const cLockFrontPanel lock;
    lanStatus.SetToDefault();
    // Starts from the configuration in force, so that fields without an entry here, such as the
    // domain name, are handed back unchanged.
    tLanConfig wanted = GetLanConfiguration();
    for (const auto& [control, field] : addresses) wanted.*field = control;
    wanted.isAutomatic = autoNetworkConfig == eState::on;
    wanted.hostName = hostName;
    wanted.isMdnsOn = mdnsState == eState::on;
    wanted.serviceName = mdnsDescription;
    // On failure the controls keep the user's entries and `shown` its old values, so the edits can
    // be corrected and applied again.
    if (!ApplyLanConfiguration(wanted))
        return hooks::showMessage({.id = eMessage::notAvailable, .type = MessageType::lineStays});
    const tLanConfig config = GetLanConfiguration();
    // What nobody has edited follows from the address.
    const auto isTaken = [&config](const tAddress& address) {
        // The second comparison lets through an address that was not edited. With 5 shown, 6
        // entered and 7 now in force, the entry was not taken; with 5 still entered it counts as
        // taken, whatever is in force.
        return address.control == config.*address.field || address.control == shown.*address.field;
    };
    // Must be worked out before ShowConfiguration, which overwrites both the controls and `shown`;
    // after it every address would look taken. With automatic configuration the entered addresses
    // are not held against the result.
    const bool areTaken = wanted.isAutomatic || std::ranges::all_of(addresses, isTaken);
    ShowConfiguration(config, true);
    if (!areTaken) hooks::showMessage({.id = eMessage::notAvailable, .type = MessageType::lineStays});
}

// Fixed addresses are those that hold now: with others nobody would reach the instrument any more.
void EffDefaultLan(cCtrl&) {
    const cLockFrontPanel lock;
    const tLanConfig config = GetLanConfiguration();
    mdnsState.Set(BuildVariant().announcedAfterReset ? eState::on : eState::off, quiet);
    autoNetworkConfig.Set(eState::off, quiet);
    lanUserName.SetToDefault();
    lanPassword.SetToDefault();
    lanStatus.SetToDefault();
    for (const auto& [control, field] : addresses) control.Set(config.*field, quiet);
    hostName.Set(DefaultHostName(), quiet);
    // Comes last: its change handler passes ConfigureLan to AfterChanges, and ConfigureLan reads
    // the addresses, names and states set above.
    configLan.Set();
}

// --- State

void EffLanStatus(cCtrl&) {
    // Runs when lanStatus changes, but lets the printers' configuration through once: the flag
    // stays down until IniIoGroup raises it again.
    if (!IsLanConfigured() || !netPrintPending) return;
    netPrintPending = false;
    networkPrintConfig.Set(quiet);  // all that have been applied
}

void AdjDomainName(cCtrl&) {
    domainName.Request(GetLanConfiguration().domainName);
}

// Identification can be switched on only while the LAN is configured. Since the control depends on
// lanStatus, losing the LAN brings this limit back.
void AdjLanIdentify(cCtrl&) {
    lanIdentify.AllowAll();
    if (!IsLanConfigured()) lanIdentify.Forbid(eState::on);
}
void EffLanIdentify(cCtrl&) {
    (lanIdentify ? hooks::openDialog : hooks::closeDialog)(eDialog::lanIdentify);
}

// Turns one event into the status that follows from it, and shows the messages for a link gained
// or lost on the way.
eLanStatus Take(eNetworkEvent event) {
    using enum eNetworkEvent;
    if (event == configured || event == connected || event == configuring) lanWasConnected = true;
    switch (event) {
        case configured:
            return eLanStatus::configured;
        case disconnected:
            if (lanWasConnected) hooks::showMessage({.id = eMessage::lanDisconnected, .type = MessageType::lineStays});
            return eLanStatus::disconnected;
        case connected:
            hooks::showMessage({eMessage::lanConnected});
            // A link alone is not yet a configured LAN; IsLanConfigured stays false until
            // `configured` or `hostNameFound` arrives.
            return eLanStatus::configuring;
        case configError:
            return eLanStatus::configError;
        case configuring:
            return eLanStatus::configuring;
        case hostNameFound:
            return eLanStatus::hostNameValid;
        case leaseRenewalFailed:
            return eLanStatus::leaseRenewFailed;
    }
    return eLanStatus::down;
}

// Empties the queue without waiting. The last event decides the status, but the messages of the
// earlier ones are still shown: `connected` followed by `configured` shows the connection message
// and ends as configured.
eEventOutcome HandleNetworkEvents() {
    using namespace std::chrono_literals;
    // The present status is the starting value, so an empty queue leaves it unchanged.
    eLanStatus status = lanStatus;
    while (const auto event = QNetworkEvent().Receive(0s)) status = Take(*event);
    const tLanConfig config = GetLanConfiguration();
    ShowConfiguration(config, false);
    ip_publish.Set(config.ip, quiet);
    lanStatus.Set(status, quiet);
    // Marked here because the domain name may be new although the status, on which it depends, is
    // the same as before.
    domainName.Mark();
    return eEventOutcome::resolve;
}
const cEventHandler lanChanged(Os::eEvent::lanChanged, HandleNetworkEvents);

}  // namespace

// The state is reset and `shown` filled before StartLan, so that the events which follow find a
// valid basis for comparison.
void IniIoGroup(Group) {
    lanWasConnected = false;
    netPrintPending = true;
    shown = GetLanConfiguration();
    StartLan();
}

// Finding the host name replaces the status `configured`, so both values have to count.
bool IsLanConfigured() {
    return lanStatus == eLanStatus::configured || lanStatus == eLanStatus::hostNameValid;
}

// An empty name passes, and is tested first because front() and back() need a character. "scope-1"
// passes; "1scope" and "scope-" do not.
bool IsValidHostName(const std::string& name) {
    // Takes an unsigned char because std::isalpha is undefined for negative values other than EOF.
    const auto isLetter = [](unsigned char c) { return std::isalpha(c) != 0; };
    return name.empty() || (isLetter(name.front()) && name.back() != '-');
}

bool IsLanConfigChanged() {
    const tLanConfig config = GetLanConfiguration();
    const auto isEdited = [&](const tAddress& address) {
        // The place in `addresses` serves as the eIpSelect value, so the table must keep the order
        // of that enumeration: dns1Ip is entry 3 in both. The parameter has to be a reference, as
        // a copy would have no place in the array.
        const auto select = eIpSelect(&address - addresses);
        return IsIpSelectAllowed(select) && address.control != config.*address.field;
    };
    // An empty text does not count as an edit, nor does a difference in case: "Scope" equals
    // "scope".
    const auto differs = [](const std::string& text, const std::string& other) {
        return !text.empty() && strcasecmp(text.c_str(), other.c_str()) != 0;
    };
    return std::ranges::any_of(addresses, isEdited) || (autoNetworkConfig == eState::on) != config.isAutomatic ||
           differs(hostName, config.hostName) || differs(domainName, config.domainName) ||
           (mdnsState == eState::on) != config.isMdnsOn || differs(mdnsDescription, config.serviceName);
}

// clang-format off
cMntCtrl configLan({
    .group = Group::io, .index = 9, .name = "configLan", .label = "Config Lan",
    .onlyWhenSet = true, .onChange = [](cCtrl&) { AfterChanges(ConfigureLan); },
});
cMntCtrl defaultLan({
    .group = Group::io, .index = 13, .name = "defaultLan", .label = "Default Lan",
    .onlyWhenSet = true, .onChange = EffDefaultLan,
});
// Shows what the network gave: its value comes from AdjDomainName, which requests the name in the
// configuration.
cStringCtrl domainName({
    .group = Group::io, .index = 12, .name = "domainName", .label = "Domain Name",
    .characters = "~!@#$%^&()-_'{}.abcdefghijklmnopqrstuvwxyz0123456789", .length = 52,
    .attributes = notRecalled | adjustOnly, .dependsOn = {&lanStatus},
    .adjustLimits = AdjDomainName,
});
cEnumCtrl<eLanStatus> lanStatus({
    .group = Group::io, .index = 14, .name = "lanStatus", .label = "Lan Status", .attributes = notRecalled,
    .onChange = EffLanStatus,
});
cEnumCtrl<eState> lanIdentify({
    .group = Group::io, .index = 15, .name = "lanIdentify", .label = "Lan Identify", .attributes = notRecalled,
    .dependsOn = {&lanStatus},
    .adjustLimits = AdjLanIdentify, .onChange = EffLanIdentify,
});
// clang-format on

}  // namespace orvista::ctrl
