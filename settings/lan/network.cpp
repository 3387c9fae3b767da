// The ports for remote commands, and the network.
#include "settings/lan/lan_controls.h"

namespace orvista::ctrl {

namespace {

constexpr Limits anyAddress{0, 0xFFFFFFFF, 1};
constexpr unsigned address = notRecalled | noLimitMessage;

// The first number of a dotted address is the lowest byte.
constexpr std::uint32_t Dotted(int a, int b, int c, int d) {
    return std::uint32_t(a) | std::uint32_t(b) << 8 | std::uint32_t(c) << 16 | std::uint32_t(d) << 24;
}

}  // namespace

// clang-format off
cEnumCtrl<eState> autoNetworkConfig({
    .group = Group::io, .index = 0, .name = "autoNetworkConfig", .label = "Auto Network Configuration",
    .initial = eState::on, .attributes = notRecalled,
});
cI32Ctrl instGpibAddr({
    .group = Group::io, .index = 1, .name = "instGpibAddr", .label = "Inst Gpib Address",
    .initial = 7, .limits = {0, 30, 1}, .attributes = notRecalled | recalledAtPowerOn,
});
cEnumCtrl<eIpSelect> ipSelect({
    .group = Group::io, .index = 2, .name = "ipSelect", .label = "IP Select",
    .allowed = {eIpSelect::ip, eIpSelect::subnetMask, eIpSelect::gatewayIp, eIpSelect::dns1Ip}, .mayBeEmpty = true,
    .attributes = notRecalled | recalledAtPowerOn, .dependsOn = {&autoNetworkConfig},
});
cI32Ctrl ipFieldSelect({
    .group = Group::io, .index = 3, .name = "ipFieldSelect", .label = "IP Field Select",
    .limits = {0, 3, 1}, .attributes = notRecalled,
});
cI32Ctrl ipFieldValue({
    .group = Group::io, .index = 4, .name = "ipFieldValue", .label = "IP Field Value",
    .limits = {0, 255, 1}, .attributes = notRecalled,
});
cUi32Ctrl ip({
    .group = Group::io, .index = 5, .name = "ip", .label = "IP", .initial = Dotted(169, 254, 254, 254),
    .limits = anyAddress, .digits = 12, .format = blankUnit, .attributes = address,
});
cUi32Ctrl subnetMask({
    .group = Group::io, .index = 6, .name = "subnetMask", .label = "Subnet Mask", .initial = Dotted(255, 255, 248, 0),
    .limits = anyAddress, .digits = 12, .format = blankUnit, .attributes = address,
});
cUi32Ctrl gatewayIp({
    .group = Group::io, .index = 7, .name = "gatewayIp", .label = "Gateway IP", .initial = Dotted(169, 254, 254, 254),
    .limits = anyAddress, .digits = 12, .format = blankUnit, .attributes = address,
});
cUi32Ctrl dns1Ip({
    .group = Group::io, .index = 8, .name = "dns1Ip", .label = "DNS 1 IP",
    .limits = anyAddress, .digits = 12, .format = blankUnit, .attributes = address,
});
cUi32Ctrl ip_publish({  // the address in use; `ip` may be being edited
    .group = Group::io, .index = 20, .name = "ip_publish", .label = "IP Publish",
    .initial = Dotted(169, 254, 254, 254),
    .limits = anyAddress, .digits = 12, .format = blankUnit, .attributes = address,
});
cMntCtrl configLan({
    .group = Group::io, .index = 9, .name = "configLan", .label = "Config Lan",
});
cMntCtrl defaultLan({
    .group = Group::io, .index = 13, .name = "defaultLan", .label = "Default Lan",
});
cEnumCtrl<StreamPort> configIoSelect({
    .group = Group::io, .index = 10, .name = "configIoSelect", .label = "Config Io Select",
    .initial = StreamPort::lan, .mayBeEmpty = true, .attributes = notRecalled | recalledAtPowerOn,
});
cStringCtrl hostName({
    .group = Group::io, .index = 11, .name = "hostName", .label = "Host Name",
    .characters = "abcdefghijklmnopqrstuvwxyz0123456789-", .length = 16, .attributes = notRecalled,
});
cStringCtrl domainName({
    .group = Group::io, .index = 12, .name = "domainName", .label = "Domain Name",
    .characters = "~!@#$%^&()-_'{}.abcdefghijklmnopqrstuvwxyz0123456789", .length = 52,
    .attributes = notRecalled | adjustOnly, .dependsOn = {&lanStatus},
});
cEnumCtrl<eLanStatus> lanStatus({
    .group = Group::io, .index = 14, .name = "lanStatus", .label = "Lan Status", .attributes = notRecalled,
});
cEnumCtrl<eState> lanIdentify({
    .group = Group::io, .index = 15, .name = "lanIdentify", .label = "Lan Identify", .attributes = notRecalled,
    .dependsOn = {&lanStatus},
});
cStringCtrl lanUserName({
    .group = Group::io, .index = 16, .name = "lanUserName", .label = "LAN User Name",
    .characters = "abcdefghijklmnopqrstuvwxyz0123456789-", .length = 25,
    .attributes = notRecalled | recalledAtPowerOn,
});
cStringCtrl lanPassword({
    .group = Group::io, .index = 17, .name = "lanPassword", .label = "LAN Password",
    .characters = "abcdefghijklmnopqrstuvwxyz0123456789-ABCDEFGHIJKLMNOPQRSTUVWXYZ", .length = 25,
    .attributes = notRecalled | recalledAtPowerOn | secret,
});
cEnumCtrl<eState> mdnsState({
    .group = Group::io, .index = 18, .name = "mdnsState", .label = "mDNS State",
    .initial = eState::on, .attributes = notRecalled,
});
cStringCtrl mdnsDescription({
    .group = Group::io, .index = 19, .name = "mdnsDescription", .label = "mDNS Description",
    .characters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_()~!#-+:./\\ abcdefghijklmnopqrstuvwxyz", .length = 64,
    .attributes = notRecalled,
});

// --- The earlier build's
cEnumCtrl<eState> tcpKeepAlive({
    .group = Group::io, .index = 21, .name = "tcpKeepAlive", .label = "TCP Keep Alive",
    .initial = eState::on, .attributes = notRecalled | recalledAtPowerOn,
});
cI32Ctrl tcpKeepAliveTime({
    .group = Group::io, .index = 22, .name = "tcpKeepAliveTime", .label = "TCP Keep Alive Time",
    .initial = 1800, .limits = {600, 32'000'000, 1, 1}, .digits = 8, .format = seconds,
    .attributes = notRecalled | recalledAtPowerOn,
});
cI32Ctrl lanDevSettingsId({
    .group = Group::io, .index = 23, .name = "lanDevSettingsId", .label = "Lan Dev Settomgs ID",
    .initial = 1, .limits = {0, 36, 1, 1}, .attributes = notRecalled | recalledAtPowerOn,
});
cStringCtrl mdnsHostname({
    .group = Group::io, .index = 24, .name = "mdnsHostname", .label = "mDNS Hostname",
    .characters = "abcdefghijklmnopqrstuvwxyz0123456789-", .length = 16,
    .attributes = notRecalled | recalledAtPowerOn,
});
// clang-format on

}  // namespace orvista::ctrl
