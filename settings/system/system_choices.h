// Values of settings for files, printers, the clock and the log of remote commands.
#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/files.h"

namespace orvista {

// clang-format off
enum class eRecallType { setup, arbitrary, mask, reference };
inline constexpr tEnumEntry recallTypeValues[] = {
    {eRecallType::setup, text::setupFile, "setup"},
    {eRecallType::mask, text::maskFile, "mask"},
    {eRecallType::reference, text::referenceFile, "ref"},
    {eRecallType::arbitrary, {8644, "ARB (*.csv)"}, "arb"},
};
constexpr tEnumTable Values(eRecallType) {
    return recallTypeValues;
}

enum class eNetPrintStatus { notConfigured, configuring, failed, configured };
inline constexpr tEnumEntry netPrintStatusValues[] = {
    {eNetPrintStatus::notConfigured, {8645, "Not Configured"}, "notConfigured"},
    {eNetPrintStatus::configuring, {8646, "Configuring..."}, "configuring", "BUSY"},
    {eNetPrintStatus::failed, {8647, "Failed Configuration"}, "failedConfig"},
    {eNetPrintStatus::configured, {8648, "Configured"}, "configured"},
};
constexpr tEnumTable Values(eNetPrintStatus) {
    return netPrintStatusValues;
}

enum class eKbEditMode { replace, insert };
inline constexpr tEnumEntry kbEditModeValues[] = {
    {eKbEditMode::replace, {8649, "Replace"}, "replace", nullptr, 0, nullptr, "REP"},
    {eKbEditMode::insert, {8650, "Insert"}, "insert", nullptr, 0, nullptr, "INS"},
};
constexpr tEnumTable Values(eKbEditMode) {
    return kbEditModeValues;
}

enum class eRemLogDest { file, screen, fileAndScreen };
inline constexpr tEnumEntry remLogDestValues[] = {
    {eRemLogDest::file, {8651, "File"}, "file"},
    {eRemLogDest::screen, {8652, "Screen"}, "screen"},
    {eRemLogDest::fileAndScreen, {8653, "File & Screen"}, "fileAndScreen", "BOTH"},
};
constexpr tEnumTable Values(eRemLogDest) {
    return remLogDestValues;
}

enum class eRemLogWriteMode { create, append };
inline constexpr tEnumEntry remLogWriteModeValues[] = {
    {eRemLogWriteMode::create, {8654, "Create"}, "create"},
    {eRemLogWriteMode::append, {8655, "Append"}, "append"},
};
constexpr tEnumTable Values(eRemLogWriteMode) {
    return remLogWriteModeValues;
}

enum class Month { january, february, march, april, may, june, july, august, september, october, november, december };
inline constexpr tEnumEntry monthValues[] = {
    {Month::january, {8656, "January"}, "jan", nullptr, 0, nullptr, "1"},
    {Month::february, {8657, "February"}, "feb", nullptr, 0, nullptr, "2"},
    {Month::march, {8658, "March"}, "mar", nullptr, 0, nullptr, "3"},
    {Month::april, {8659, "April"}, "apr", nullptr, 0, nullptr, "4"},
    {Month::may, {8660, "May"}, "may", nullptr, 0, nullptr, "5"},
    {Month::june, {8661, "June"}, "jun", nullptr, 0, nullptr, "6"},
    {Month::july, {8662, "July"}, "jul", nullptr, 0, nullptr, "7"},
    {Month::august, {8663, "August"}, "aug", nullptr, 0, nullptr, "8"},
    {Month::september, {8664, "September"}, "sep", nullptr, 0, nullptr, "9"},
    {Month::october, {8665, "October"}, "oct", nullptr, 0, nullptr, "10"},
    {Month::november, {8666, "November"}, "nov", nullptr, 0, nullptr, "11"},
    {Month::december, {8667, "December"}, "dec", nullptr, 0, nullptr, "12"},
};
constexpr tEnumTable Values(Month) {
    return monthValues;
}
// clang-format on

}  // namespace orvista
