// Values of settings for files, printers, the clock and the log of remote commands.
#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/files.h"

namespace orvista {

// clang-format off
enum class eNetPrintStatus { notConfigured, configuring, failed, configured };
inline constexpr tEnumEntry netPrintStatusValues[] = {
    {eNetPrintStatus::notConfigured, "Not Configured", "notConfigured"},
    {eNetPrintStatus::configuring, "Configuring...", "configuring", "BUSY"},
    {eNetPrintStatus::failed, "Failed Configuration", "failedConfig"},
    {eNetPrintStatus::configured, "Configured", "configured"},
};
constexpr tEnumTable Values(eNetPrintStatus) {
    return netPrintStatusValues;
}

enum class eKbEditMode { replace, insert };
inline constexpr tEnumEntry kbEditModeValues[] = {
    {eKbEditMode::replace, "Replace", "replace", nullptr, 0, nullptr, "REP"},
    {eKbEditMode::insert, "Insert", "insert", nullptr, 0, nullptr, "INS"},
};
constexpr tEnumTable Values(eKbEditMode) {
    return kbEditModeValues;
}

enum class eRemLogDest { file, screen, fileAndScreen };
inline constexpr tEnumEntry remLogDestValues[] = {
    {eRemLogDest::file, "File", "file"},
    {eRemLogDest::screen, "Screen", "screen"},
    {eRemLogDest::fileAndScreen, "File & Screen", "fileAndScreen", "BOTH"},
};
constexpr tEnumTable Values(eRemLogDest) {
    return remLogDestValues;
}

enum class eRemLogWriteMode { create, append };
inline constexpr tEnumEntry remLogWriteModeValues[] = {
    {eRemLogWriteMode::create, "Create", "create"},
    {eRemLogWriteMode::append, "Append", "append"},
};
constexpr tEnumTable Values(eRemLogWriteMode) {
    return remLogWriteModeValues;
}

enum class Month { january, february, march, april, may, june, july, august, september, october, november, december };
inline constexpr tEnumEntry monthValues[] = {
    {Month::january, "January", "jan", nullptr, 0, nullptr, "1"},
    {Month::february, "February", "feb", nullptr, 0, nullptr, "2"},
    {Month::march, "March", "mar", nullptr, 0, nullptr, "3"},
    {Month::april, "April", "apr", nullptr, 0, nullptr, "4"},
    {Month::may, "May", "may", nullptr, 0, nullptr, "5"},
    {Month::june, "June", "jun", nullptr, 0, nullptr, "6"},
    {Month::july, "July", "jul", nullptr, 0, nullptr, "7"},
    {Month::august, "August", "aug", nullptr, 0, nullptr, "8"},
    {Month::september, "September", "sep", nullptr, 0, nullptr, "9"},
    {Month::october, "October", "oct", nullptr, 0, nullptr, "10"},
    {Month::november, "November", "nov", nullptr, 0, nullptr, "11"},
    {Month::december, "December", "dec", nullptr, 0, nullptr, "12"},
};
constexpr tEnumTable Values(Month) {
    return monthValues;
}
// clang-format on

}  // namespace orvista
