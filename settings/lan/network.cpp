// The ports for remote commands, and the names in the network.
#include "runtime/lan/lan_configuration.h"
#include "runtime/platform_profile.h"
#include "settings/lan/lan_controls.h"

namespace orvista::ctrl {

namespace {

// True for an empty text as well, since there too no character other than a space is found.
bool IsBlank(const std::string& text) {
    return text.find_first_not_of(' ') == std::string::npos;
}
// Keeps a name from being wiped out: a blank request is refused while the present name has
// characters. If the present name is blank already, the request goes on to the standard check. The
// cast requires that this check is given to string controls only.
eCheck ChkLanName(cCtrl& control) {
    auto& name = static_cast<cStringCtrl&>(control);
    if (IsBlank(name.Requested()) && !IsBlank(name)) return eCheck::refused;
    return name.StandardCheck();
}

// The default and the name in force are both known only at run time. Presetting the name from the
// configuration makes the control start out equal to it, so that IsLanConfigChanged sees no edit.
void IniHostName(cCtrl&) {
    hostName.SetInitial(DefaultHostName());
    hostName.Preset(GetLanConfiguration().hostName);
}
void IniMdnsDescription(cCtrl&) {
    mdnsDescription.SetInitial(MakeDefaultServiceName());
    mdnsDescription.Preset(GetLanConfiguration().serviceName);
}

eState StateOf(bool isOn) {
    return isOn ? eState::on : eState::off;
}
// The configuration's state takes the place of the initial `on`, so that a fixed setup is not
// shown as automatic.
void IniAutoNetworkConfig(cCtrl&) {
    autoNetworkConfig.Preset(StateOf(GetLanConfiguration().isAutomatic));
}
// The order matters: a platform without LAN is narrowed to `off` first, then OfferAllowed offers
// what is left, and only then is the configuration's state preset.
void IniMdnsState(cCtrl&) {
    if (!PlatformProfile().lan) mdnsState.AllowOnly({eState::off});
    mdnsState.OfferAllowed();
    mdnsState.Preset(StateOf(GetLanConfiguration().isMdnsOn));
}

void EffMdnsHostname(cCtrl&) {
    SetMdnsHostName(mdnsHostname);
}

}  // namespace

// clang-format off
cEnumCtrl<eState> autoNetworkConfig({
    .group = Group::io, .index = 0, .name = "autoNetworkConfig", .label = "Auto Network Configuration",
    .initial = eState::on, .attributes = notRecalled,
    .initialise = IniAutoNetworkConfig,
});
cI32Ctrl instGpibAddr({
    .group = Group::io, .index = 1, .name = "instGpibAddr", .label = "Inst Gpib Address",
    .initial = 7, .limits = {0, 30, 1}, .attributes = notRecalled | recalledAtPowerOn,
});
// The characters allow digits and hyphens in any place; where they may stand is tested by
// IsValidHostName when the settings are applied.
cStringCtrl hostName({
    .group = Group::io, .index = 11, .name = "hostName", .label = "Host Name",
    .characters = "abcdefghijklmnopqrstuvwxyz0123456789-", .length = 16, .attributes = notRecalled,
    .initialise = IniHostName, .check = ChkLanName,
});
cStringCtrl lanUserName({
    .group = Group::io, .index = 16, .name = "lanUserName", .label = "LAN User Name",
    .characters = "abcdefghijklmnopqrstuvwxyz0123456789-", .length = 25,
    .attributes = notRecalled | recalledAtPowerOn,
});
// Takes capitals too, unlike lanUserName. Neither of the two is among the settings that
// ConfigureLan hands over.
cStringCtrl lanPassword({
    .group = Group::io, .index = 17, .name = "lanPassword", .label = "LAN Password",
    .characters = "abcdefghijklmnopqrstuvwxyz0123456789-ABCDEFGHIJKLMNOPQRSTUVWXYZ", .length = 25,
    .attributes = notRecalled | recalledAtPowerOn | secret,
});
cEnumCtrl<eState> mdnsState({
    .group = Group::io, .index = 18, .name = "mdnsState", .label = "mDNS State",
    .initial = eState::on, .attributes = notRecalled,
    .initialise = IniMdnsState,
});
// The characters include the space, so a text of spaces alone could be entered; ChkLanName refuses
// it when there is a description to lose.
cStringCtrl mdnsDescription({
    .group = Group::io, .index = 19, .name = "mdnsDescription", .label = "mDNS Description",
    .characters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_()~!#-+:./\\ abcdefghijklmnopqrstuvwxyz", .length = 64,
    .attributes = notRecalled,
    .initialise = IniMdnsDescription, .check = ChkLanName,
});

// --- The earlier build's
cEnumCtrl<eState> tcpKeepAlive({
    .group = Group::io, .index = 21, .name = "tcpKeepAlive", .label = "TCP Keep Alive",
    .initial = eState::on, .attributes = notRecalled | recalledAtPowerOn,
});
// From 600 s, which is 10 minutes, to 32,000,000 s, about 370 days; the upper end needs all 8
// digits. The initial 1800 s are half an hour.
cI32Ctrl tcpKeepAliveTime({
    .group = Group::io, .index = 22, .name = "tcpKeepAliveTime", .label = "TCP Keep Alive Time",
    .initial = 1800, .limits = {600, 32'000'000, 1, 1}, .digits = 8, .format = seconds,
    .attributes = notRecalled | recalledAtPowerOn,
});
cI32Ctrl lanDevSettingsId({
    .group = Group::io, .index = 23, .name = "lanDevSettingsId", .label = "Lan Dev Settings ID",
    .initial = 1, .limits = {0, 36, 1, 1}, .attributes = notRecalled | recalledAtPowerOn,
});
// Takes effect as soon as it changes, through EffMdnsHostname, and does not wait for configLan as
// hostName does.
cStringCtrl mdnsHostname({
    .group = Group::io, .index = 24, .name = "mdnsHostname", .label = "mDNS Hostname",
    .characters = "abcdefghijklmnopqrstuvwxyz0123456789-", .length = 16,
    .attributes = notRecalled | recalledAtPowerOn,
    .check = ChkLanName, .onChange = EffMdnsHostname,
});
// clang-format on

}  // namespace orvista::ctrl
