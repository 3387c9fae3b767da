#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eMarkerAdjust { x, y };
inline constexpr tEnumEntry markerAdjustValues[] = {
    {eMarkerAdjust::x, {9425, "X"}, "x"},
    {eMarkerAdjust::y, {9426, "Y"}, "y"},
};
constexpr tEnumTable Values(eMarkerAdjust) {
    return markerAdjustValues;
}

enum class ePrintOptionCtrl { setupInformation, formFeed, invertGraticule, landscape };
inline constexpr tEnumEntry printOptionValues[] = {
    {ePrintOptionCtrl::setupInformation, {9427, "Setup Information"}, "setupInfo"},
    {ePrintOptionCtrl::invertGraticule, {9428, "Invert Graticule Colors"}, "invGrat"},
    {ePrintOptionCtrl::formFeed, {9429, "Form Feed"}, "formFeed"},
    {ePrintOptionCtrl::landscape, {9430, "Landscape"}, "landscape"},
};
constexpr tEnumTable Values(ePrintOptionCtrl) {
    return printOptionValues;
}

enum class eIpConfigCtrl { automatic, multicastDns };
inline constexpr tEnumEntry ipConfigValues[] = {
    {eIpConfigCtrl::automatic, {9431, "Automatic"}, "automatic"},
    {eIpConfigCtrl::multicastDns, {9432, "Multicast DNS"}, "multicastDns"},
};
constexpr tEnumTable Values(eIpConfigCtrl) {
    return ipConfigValues;
}

enum class eFuncSel { g, f1 };
inline constexpr tEnumEntry funcSelValues[] = {
    {eFuncSel::f1, {9433, "f(t)"}, "f1"},
    {eFuncSel::g, {9434, "g(t)"}, "f2"},
};
constexpr tEnumTable Values(eFuncSel) {
    return funcSelValues;
}

enum class eMaskTestOnErrorCtrl { stop, save, print, measure };
inline constexpr tEnumEntry maskTestOnErrorValues[] = {
    {eMaskTestOnErrorCtrl::stop, {9435, "Stop"}, "stop"},
    {eMaskTestOnErrorCtrl::save, {9436, "Save"}, "save"},
    {eMaskTestOnErrorCtrl::print, {9437, "Print"}, "print"},
    {eMaskTestOnErrorCtrl::measure, {9438, "Measure"}, "meas"},
};
constexpr tEnumTable Values(eMaskTestOnErrorCtrl) {
    return maskTestOnErrorValues;
}

enum class eAnalyzeFeature { mask, precision, measurementThresholds, triggerLevels, video, power, voltmeter, reference };
inline constexpr tEnumEntry analyzeFeatureValues[] = {
    {eAnalyzeFeature::triggerLevels, {9439, "Trigger Levels"}, "trigLevel"},
    {eAnalyzeFeature::measurementThresholds, {9440, "Measurement Threshold"}, "measThresh"},
    {eAnalyzeFeature::video, {9441, "Video"}, "video"},
    separator,
    {eAnalyzeFeature::mask, {9442, "Mask"}, "mask"},
    {eAnalyzeFeature::power, {9443, "Power Application"}, "power"},
    {eAnalyzeFeature::voltmeter, {9444, "DVM"}, "dvm"},
    {eAnalyzeFeature::reference, {9445, "Reference"}, "reference"},
    {eAnalyzeFeature::precision, {9446, "Precision"}, "precision"},
};
constexpr tEnumTable Values(eAnalyzeFeature) {
    return analyzeFeatureValues;
}

enum class eNetworkPrintCtrl { domain, username, password, address };
inline constexpr tEnumEntry networkPrintValues[] = {
    {eNetworkPrintCtrl::address, {9447, "Address"}, "address"},
    {eNetworkPrintCtrl::domain, {9448, "Domain"}, "domain"},
    {eNetworkPrintCtrl::username, {9449, "Username"}, "username"},
    {eNetworkPrintCtrl::password, {9450, "Password"}, "password"},
};
constexpr tEnumTable Values(eNetworkPrintCtrl) {
    return networkPrintValues;
}
// clang-format on

}  // namespace orvista
