/*
 * Choice lists for selectors of network, function, analysis and printer options. As the rows name
 * their enumerator explicitly, their order is independent of the numbers, and Values picks the
 * list by enum type.
 */
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eIpConfigCtrl { automatic, multicastDns };
inline constexpr tEnumEntry ipConfigValues[] = {
    {eIpConfigCtrl::automatic, "Automatic", "automatic"},
    {eIpConfigCtrl::multicastDns, "Multicast DNS", "multicastDns"},
};
constexpr tEnumTable Values(eIpConfigCtrl) {
    return ipConfigValues;
}

enum class eFuncSel { g, f1 };
// The rows run against the numbers: f1 is 1 but comes first, and g is 0 with "f2" as its second
// string.
inline constexpr tEnumEntry funcSelValues[] = {
    {eFuncSel::f1, "f(t)", "f1"},
    {eFuncSel::g, "g(t)", "f2"},
};
constexpr tEnumTable Values(eFuncSel) {
    return funcSelValues;
}

// The value 1 has no name. Counting goes on from 2, so triggerLevels is 3 and reference is 7; an
// enumerator put in between would shift those behind it.
enum class eAnalyzeFeature { mask, measurementThresholds = 2, triggerLevels, video, power, voltmeter, reference };
inline constexpr tEnumEntry analyzeFeatureValues[] = {
    {eAnalyzeFeature::triggerLevels, "Trigger Levels", "trigLevel"},
    {eAnalyzeFeature::measurementThresholds, "Measurement Threshold", "measThresh"},
    {eAnalyzeFeature::video, "Video", "video"},
    separator,
    {eAnalyzeFeature::mask, "Mask", "mask"},
    {eAnalyzeFeature::power, "Power Application", "power"},
    {eAnalyzeFeature::voltmeter, "DVM", "dvm"},
    {eAnalyzeFeature::reference, "Reference", "reference"},
};
constexpr tEnumTable Values(eAnalyzeFeature) {
    return analyzeFeatureValues;
}

enum class eNetworkPrintCtrl { domain, username, password, address };
// Address is the last number, 3, but the first row.
inline constexpr tEnumEntry networkPrintValues[] = {
    {eNetworkPrintCtrl::address, "Address", "address"},
    {eNetworkPrintCtrl::domain, "Domain", "domain"},
    {eNetworkPrintCtrl::username, "Username", "username"},
    {eNetworkPrintCtrl::password, "Password", "password"},
};
constexpr tEnumTable Values(eNetworkPrintCtrl) {
    return networkPrintValues;
}
// clang-format on

}  // namespace orvista
