// Values of settings for the ports and the network.
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
/// Where remote commands come from.
enum class StreamPort { gpib, lan, usb, internal };
inline constexpr tEnumEntry streamPortValues[] = {
    {StreamPort::gpib, {8000, "GPIB"}, "gpib"},
    {StreamPort::usb, {8001, "USB"}, "usb"},
    {StreamPort::lan, {8002, "LAN"}, "lan"},
    {StreamPort::internal, {8003, "Strdrv"}, "string"},
};
constexpr tEnumTable Values(StreamPort) {
    return streamPortValues;
}

/// Which address is edited. There is one name server; the others are kept for old setups.
enum class eIpSelect { ip, subnetMask, gatewayIp, dns1Ip, dns2Ip, dns3Ip };
inline constexpr tEnumEntry ipSelectValues[] = {
    {eIpSelect::ip, {8004, "IP"}, "ip"},
    {eIpSelect::subnetMask, {8005, "Subnet Mask"}, "subnetMask"},
    {eIpSelect::gatewayIp, {8006, "Gateway IP"}, "gatewayIp"},
    {eIpSelect::dns1Ip, {8007, "DNS1 IP"}, "dns1Ip"},
    {eIpSelect::dns2Ip, {8008, "DNS2 IP"}, "dns2Ip"},
    {eIpSelect::dns3Ip, {8009, "DNS3 IP"}, "dns3Ip"},
};
constexpr tEnumTable Values(eIpSelect) {
    return ipSelectValues;
}

enum class eLanStatus { down, configuring, disconnected, configError, addressConflict, leaseRenewFailed,
    leaseNewSettings, configured, hostNameValid };
inline constexpr tEnumEntry lanStatusValues[] = {
    {eLanStatus::down, {8010, "Down"}, "down"},
    {eLanStatus::configuring, {8011, "Config"}, "config"},
    {eLanStatus::disconnected, {8012, "Disconnected"}, "disconnected"},
    {eLanStatus::configError, {8013, "Config Error"}, "configError", "ERRor"},
    {eLanStatus::addressConflict, {8014, "IP Address Conflict"}, "ipAddrConflict", "ACONflict"},
    {eLanStatus::leaseRenewFailed, {8015, "Lease Renew Failed"}, "leaseRenewFail", "LRFail"},
    {eLanStatus::leaseNewSettings, {8016, "Lease New Settings"}, "leaseNewSettings", "LNEW"},
    {eLanStatus::configured, {8017, "Configured"}, "configured", "READy"},
    {eLanStatus::hostNameValid, {8018, "Host Name Valid"}, "hostNameValid"},
};
constexpr tEnumTable Values(eLanStatus) {
    return lanStatusValues;
}
// clang-format on

}  // namespace orvista
