/*
 * Names the settings of a FlexRay bus: what to trigger on, and the kinds of error, channel, frame
 * and event that narrow it down. The triggers come with their use and fields through Conditions,
 * the other enums with names alone through Values. Searches have conditions of their own, under
 * eSearchFrayMode.
 */
#pragma once

#include "controls/enumerations/bus_condition.h"

namespace orvista {

// clang-format off
enum class eFrayTrigger { frame, time, error, frameAndTime, frameAndError, timeAndError, frameTimeError, event };
namespace conditions {
// Only frame, error and event are marked for the trigger; the five other rows name no use and get
// the default of tBusCondition. The combined triggers are values of their own, not bit masks:
// error is 2 and frameAndError 4. Only frame has fields.
inline constexpr tBusCondition ofFlexRay[] = {
    {{eFrayTrigger::frame, "Frame", "frame"}, trigger, {address, cycle}},
    {{eFrayTrigger::time, "Time", "time"}},
    {{eFrayTrigger::error, "Error", "error"}, trigger},
    {{eFrayTrigger::frameAndTime, "Frame & Time", "frameAndTime"}},
    {{eFrayTrigger::frameAndError, "Frame & Error", "frameAndError"}},
    {{eFrayTrigger::timeAndError, "Time & Error", "timeAndError"}},
    {{eFrayTrigger::frameTimeError, "Frame & Time & Error", "frameTimeError"}},
    {{eFrayTrigger::event, "Event", "event"}, trigger},
};
}  // namespace conditions
constexpr tBusConditions Conditions(eFrayTrigger) {
    return conditions::ofFlexRay;
}

// The errors stand in groups, each led by its "all" value: allCoding (1) is followed by 2 to 6,
// allTime (7) by 8 to 11 and allContent (12) by 13 to 17. A new error belongs inside its group,
// though it shifts the numbers after it.
enum class eFrayError { all, allCoding, coding, tss, headerCrc, frameCrc, frameEnd, allTime, boundary,
    networkIdleTime, symbolWindow, slotOverbooked, allContent, nullFrame, syncOrStartup, frameId, cycleCount,
    staticPayloadLength };
inline constexpr tEnumEntry frayErrorValues[] = {
    {eFrayError::all, "All Errors", "allErrs", nullptr},
    {eFrayError::allCoding, "All Coding Errors", "allCodeErrs"},
    {eFrayError::coding, "Coding Error", "codeErr"},
    {eFrayError::tss, "TSS Violation", "tssErr"},
    {eFrayError::headerCrc, "Header CRC Error", "headerCrcErr", nullptr},
    {eFrayError::frameCrc, "Frame CRC Error", "frameCrcErr", nullptr},
    {eFrayError::frameEnd, "Frame End Error", "frameEndErr"},
    {eFrayError::allTime, "All Time Errors", "allTimeErrs"},
    {eFrayError::boundary, "Boundary Violation", "boundryErr"},
    {eFrayError::networkIdleTime, "Network Idle Time Violation", "netIdleErr"},
    {eFrayError::symbolWindow, "Symbol Window Violation", "symWindowErr"},
    {eFrayError::slotOverbooked, "Slot Overbooked Error", "slotOvrbkErr"},
    {eFrayError::allContent, "All Content Errors", "allContentErrs"},
    {eFrayError::nullFrame, "Null Frame Error", "nullFrameErr"},
    {eFrayError::syncOrStartup, "Sync or Startup Error", "syncStartErr"},
    {eFrayError::frameId, "Frame ID Error", "frameIdErr"},
    {eFrayError::cycleCount, "Cycle Count Error", "cycleCntErr"},
    {eFrayError::staticPayloadLength, "Static Payload Length Error", "staticPayldLenErr"},
};
constexpr tEnumTable Values(eFrayError) {
    return frayErrorValues;
}

enum class eFrayChan { a, b };
// The values are 0 for A and 1 for B, so a zero-initialized channel is A.
inline constexpr tEnumEntry frayChanValues[] = {
    {eFrayChan::a, "A", "a"},
    {eFrayChan::b, "B", "b"},
};
constexpr tEnumTable Values(eFrayChan) {
    return frayChanValues;
}

enum class eFrayFrame { all, startup, null, sync, symbol, normal, notStartup, notNull, notSync };
// Kinds may overlap, as a FlexRay startup frame is a sync frame too. The three negated kinds
// follow in the order of their opposites, five higher: startup is 1 and notStartup 6, sync 3 and
// notSync 8. symbol and normal have no opposite.
inline constexpr tEnumEntry frayFrameValues[] = {
    {eFrayFrame::all, "All Frames", "all"},
    {eFrayFrame::startup, "Startup Frames", "start"},
    {eFrayFrame::null, "NULL Frames", "null"},
    {eFrayFrame::sync, "Sync Frames", "sync"},
    {eFrayFrame::symbol, "Symbol Frames", "symbol"},
    {eFrayFrame::normal, "Normal Frames", "normal"},
    {eFrayFrame::notStartup, "NOT Startup Frames", "notStartup", "NOTSTARTUP"},
    {eFrayFrame::notNull, "NOT NULL Frames", "notNull"},
    {eFrayFrame::notSync, "NOT Sync Frames", "notSync", "NOTSYNC"},
};
constexpr tEnumTable Values(eFrayFrame) {
    return frayFrameValues;
}

enum class eFrayEvent { wakeUp, tss, bss, fesDts };
// FES and DTS share one value, so a setting can't tell them apart. tss here is an event; the TSS
// violation is a separate value, in eFrayError.
inline constexpr tEnumEntry frayEventValues[] = {
    {eFrayEvent::wakeUp, "Wake-up", "wake"},
    {eFrayEvent::tss, "TSS", "tss"},
    {eFrayEvent::bss, "BSS", "bss"},
    {eFrayEvent::fesDts, "FES/DTS", "fesDts"},
};
constexpr tEnumTable Values(eFrayEvent) {
    return frayEventValues;
}
// clang-format on

}  // namespace orvista
