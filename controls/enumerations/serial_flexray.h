#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eFrayTrigger { frame, time, error, frameAndTime, frameAndError, timeAndError, frameTimeError, event };
inline constexpr tEnumEntry frayTriggerValues[] = {
    {eFrayTrigger::frame, {9723, "Frame"}, "frame"},
    {eFrayTrigger::time, {9724, "Time"}, "time"},
    {eFrayTrigger::error, {9725, "Error"}, "error"},
    {eFrayTrigger::frameAndTime, {9726, "Frame & Time"}, "frameAndTime"},
    {eFrayTrigger::frameAndError, {9727, "Frame & Error"}, "frameAndError"},
    {eFrayTrigger::timeAndError, {9728, "Time & Error"}, "timeAndError"},
    {eFrayTrigger::frameTimeError, {9729, "Frame & Time & Error"}, "frameTimeError"},
    {eFrayTrigger::event, {9730, "Event"}, "event"},
};
constexpr tEnumTable Values(eFrayTrigger) {
    return frayTriggerValues;
}

enum class eFrayError { all, allCoding, coding, tss, headerCrc, frameCrc, frameEnd, allTime, boundary,
    networkIdleTime, symbolWindow, slotOverbooked, allContent, nullFrame, syncOrStartup, frameId, cycleCount,
    staticPayloadLength };
inline constexpr tEnumEntry frayErrorValues[] = {
    {eFrayError::all, {9731, "All Errors"}, "allErrs", nullptr},
    {eFrayError::allCoding, {9732, "All Coding Errors"}, "allCodeErrs"},
    {eFrayError::coding, {9733, "Coding Error"}, "codeErr"},
    {eFrayError::tss, {9734, "TSS Violation"}, "tssErr"},
    {eFrayError::headerCrc, {9735, "Header CRC Error"}, "headerCrcErr", nullptr},
    {eFrayError::frameCrc, {9736, "Frame CRC Error"}, "frameCrcErr", nullptr},
    {eFrayError::frameEnd, {9737, "Frame End Error"}, "frameEndErr"},
    {eFrayError::allTime, {9738, "All Time Errors"}, "allTimeErrs"},
    {eFrayError::boundary, {9739, "Boundary Violation"}, "boundryErr"},
    {eFrayError::networkIdleTime, {9740, "Network Idle Time Violation"}, "netIdleErr"},
    {eFrayError::symbolWindow, {9741, "Symbol Window Violation"}, "symWindowErr"},
    {eFrayError::slotOverbooked, {9742, "Slot Overbooked Error"}, "slotOvrbkErr"},
    {eFrayError::allContent, {9743, "All Content Errors"}, "allContentErrs"},
    {eFrayError::nullFrame, {9744, "Null Frame Error"}, "nullFrameErr"},
    {eFrayError::syncOrStartup, {9745, "Sync or Startup Error"}, "syncStartErr"},
    {eFrayError::frameId, {9746, "Frame ID Error"}, "frameIdErr"},
    {eFrayError::cycleCount, {9747, "Cycle Count Error"}, "cycleCntErr"},
    {eFrayError::staticPayloadLength, {9748, "Static Payload Length Error"}, "staticPayldLenErr"},
};
constexpr tEnumTable Values(eFrayError) {
    return frayErrorValues;
}

enum class eFrayChan { a, b };
inline constexpr tEnumEntry frayChanValues[] = {
    {eFrayChan::a, {9749, "A"}, "a"},
    {eFrayChan::b, {9750, "B"}, "b"},
};
constexpr tEnumTable Values(eFrayChan) {
    return frayChanValues;
}

enum class eFrayFrame { all, startup, null, sync, symbol, normal, notStartup, notNull, notSync };
inline constexpr tEnumEntry frayFrameValues[] = {
    {eFrayFrame::all, {9751, "All Frames"}, "all"},
    {eFrayFrame::startup, {9752, "Startup Frames"}, "start"},
    {eFrayFrame::null, {9753, "NULL Frames"}, "null"},
    {eFrayFrame::sync, {9754, "Sync Frames"}, "sync"},
    {eFrayFrame::symbol, {9755, "Symbol Frames"}, "symbol"},
    {eFrayFrame::normal, {9756, "Normal Frames"}, "normal"},
    {eFrayFrame::notStartup, {9757, "NOT Startup Frames"}, "notStartup", "NOTSTARTUP"},
    {eFrayFrame::notNull, {9758, "NOT NULL Frames"}, "notNull"},
    {eFrayFrame::notSync, {9759, "NOT Sync Frames"}, "notSync", "NOTSYNC"},
};
constexpr tEnumTable Values(eFrayFrame) {
    return frayFrameValues;
}

enum class eFrayEvent { wakeUp, tss, bss, fesDts };
inline constexpr tEnumEntry frayEventValues[] = {
    {eFrayEvent::wakeUp, {9760, "Wake-up"}, "wake"},
    {eFrayEvent::tss, {9761, "TSS"}, "tss"},
    {eFrayEvent::bss, {9762, "BSS"}, "bss"},
    {eFrayEvent::fesDts, {9763, "FES/DTS"}, "fesDts"},
};
constexpr tEnumTable Values(eFrayEvent) {
    return frayEventValues;
}
// clang-format on

}  // namespace orvista
