// Values of settings for the ports and the network.
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
// Which address is edited. There is one name server; the others are kept for old setups.
enum class eIpSelect { ip, subnetMask, gatewayIp, dns1Ip, dns2Ip, dns3Ip };
inline constexpr tEnumEntry ipSelectValues[] = {
    {eIpSelect::ip, "IP", "ip"},
    {eIpSelect::subnetMask, "Subnet Mask", "subnetMask"},
    {eIpSelect::gatewayIp, "Gateway IP", "gatewayIp"},
    {eIpSelect::dns1Ip, "DNS1 IP", "dns1Ip"},
    {eIpSelect::dns2Ip, "DNS2 IP", "dns2Ip"},
    {eIpSelect::dns3Ip, "DNS3 IP", "dns3Ip"},
};
constexpr tEnumTable Values(eIpSelect) {
    return ipSelectValues;
}

enum class eLanStatus { down, configuring, disconnected, configError, addressConflict, leaseRenewFailed,
    leaseNewSettings, configured, hostNameValid };
inline constexpr tEnumEntry lanStatusValues[] = {
    {eLanStatus::down, "Down", "down"},
    {eLanStatus::configuring, "Config", "config"},
    {eLanStatus::disconnected, "Disconnected", "disconnected"},
    {eLanStatus::configError, "Config Error", "configError", "ERRor"},
    {eLanStatus::addressConflict, "IP Address Conflict", "ipAddrConflict", "ACONflict"},
    {eLanStatus::leaseRenewFailed, "Lease Renew Failed", "leaseRenewFail", "LRFail"},
    {eLanStatus::leaseNewSettings, "Lease New Settings", "leaseNewSettings", "LNEW"},
    {eLanStatus::configured, "Configured", "configured", "READy"},
    {eLanStatus::hostNameValid, "Host Name Valid", "hostNameValid"},
};
constexpr tEnumTable Values(eLanStatus) {
    return lanStatusValues;
}
// clang-format on

}  // namespace orvista
