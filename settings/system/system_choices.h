// Values of settings for files, printers, the clock and the log of remote commands.
#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/files.h"

namespace orvista {

// clang-format off
enum class eNetPrintStatus { notConfigured, configuring, failed, configured };
// Texts at the end of an entry can be left out; here only configuring has a fourth field.
inline constexpr tEnumEntry netPrintStatusValues[] = {
    {eNetPrintStatus::notConfigured, "Not Configured", "notConfigured"},
    {eNetPrintStatus::configuring, "Configuring...", "configuring", "BUSY"},
    {eNetPrintStatus::failed, "Failed Configuration", "failedConfig"},
    {eNetPrintStatus::configured, "Configured", "configured"},
};
// The parameter has no name because only its type matters: it selects the overload. The table has
// static storage, so a view of it stays valid for the whole run.
constexpr tEnumTable Values(eNetPrintStatus) {
    return netPrintStatusValues;
}

enum class eKbEditMode { replace, insert };
// Fields are filled by position, so the two nullptr are needed to get the last text into its
// place.
inline constexpr tEnumEntry kbEditModeValues[] = {
    {eKbEditMode::replace, "Replace", "replace", nullptr, nullptr, "REP"},
    {eKbEditMode::insert, "Insert", "insert", nullptr, nullptr, "INS"},
};
constexpr tEnumTable Values(eKbEditMode) {
    return kbEditModeValues;
}

// One choice of three instead of two switches: a log that goes nowhere can't be expressed.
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

// Counts from 0 like tm_mon in std::tm, so the clock's code converts with a plain cast. The order
// must stay that of the calendar, because AdjMonth allows the range from the build month to
// december.
enum class Month { january, february, march, april, may, june, july, august, september, october, november, december };
// The last text is the number that people use, one above the value: march is 2 and has "3".
inline constexpr tEnumEntry monthValues[] = {
    {Month::january, "January", "jan", nullptr, nullptr, "1"},
    {Month::february, "February", "feb", nullptr, nullptr, "2"},
    {Month::march, "March", "mar", nullptr, nullptr, "3"},
    {Month::april, "April", "apr", nullptr, nullptr, "4"},
    {Month::may, "May", "may", nullptr, nullptr, "5"},
    {Month::june, "June", "jun", nullptr, nullptr, "6"},
    {Month::july, "July", "jul", nullptr, nullptr, "7"},
    {Month::august, "August", "aug", nullptr, nullptr, "8"},
    {Month::september, "September", "sep", nullptr, nullptr, "9"},
    {Month::october, "October", "oct", nullptr, nullptr, "10"},
    {Month::november, "November", "nov", nullptr, nullptr, "11"},
    {Month::december, "December", "dec", nullptr, nullptr, "12"},
};
constexpr tEnumTable Values(Month) {
    return monthValues;
}
// clang-format on

}  // namespace orvista
