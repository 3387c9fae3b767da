#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
// What came of a measurement. Up to `aboveScreen` there is a value, and the text stands in front of it; from
// `incomplete` on the text stands in its place.
enum class eMeasStatus { ok, less, greater, belowScreen, aboveScreen, incomplete, lowSignal, noEdges, clipped,
    badThresholds, noSignal, aborted, error, undefined };
inline constexpr tEnumEntry measStatusValues[] = {
    {eMeasStatus::ok, text::empty, "ok"},
    {eMeasStatus::less, " <", "lt", "LESS"},
    {eMeasStatus::greater, " >", "gt", "GREater"},
    {eMeasStatus::belowScreen, " <", "ltScreen"},
    {eMeasStatus::aboveScreen, " >", "gtScreen"},
    {eMeasStatus::incomplete, "Incomplete", "incomplete"},
    {eMeasStatus::lowSignal, "Low signal", "lowSignal"},
    {eMeasStatus::noEdges, "No edges", "noEdges"},
    {eMeasStatus::clipped, "Clipped", "clipped"},
    {eMeasStatus::badThresholds, "Bad thresh", "badThresh"},
    {eMeasStatus::noSignal, "No signal", "noSignal", "NSIGnal"},
    {eMeasStatus::aborted, "Aborted", "aborted"},
    {eMeasStatus::error, "Error", "error"},
    {eMeasStatus::undefined, "Undefined", "undefined"},
};
constexpr tEnumTable Values(eMeasStatus) {
    return measStatusValues;
}
// clang-format on

}  // namespace orvista
