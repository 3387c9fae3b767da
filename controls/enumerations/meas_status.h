#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
/// What came of a measurement. Up to `aboveScreen` there is a value, and the text stands in front of it; from
/// `incomplete` on the text stands in its place.
enum class eMeasStatus { ok, less, greater, belowScreen, aboveScreen, incomplete, lowSignal, noEdges, clipped,
    badThresholds, noSignal, aborted, error, undefined };
inline constexpr tEnumEntry measStatusValues[] = {
    {eMeasStatus::ok, text::empty, "ok"},
    {eMeasStatus::less, {7100, " <"}, "lt", "LESS"},
    {eMeasStatus::greater, {7101, " >"}, "gt", "GREater"},
    {eMeasStatus::belowScreen, {7100, " <"}, "ltScreen"},
    {eMeasStatus::aboveScreen, {7101, " >"}, "gtScreen"},
    {eMeasStatus::incomplete, {7102, "Incomplete"}, "incomplete"},
    {eMeasStatus::lowSignal, {7103, "Low signal"}, "lowSignal"},
    {eMeasStatus::noEdges, {7104, "No edges"}, "noEdges"},
    {eMeasStatus::clipped, {7105, "Clipped"}, "clipped"},
    {eMeasStatus::badThresholds, {7106, "Bad thresh"}, "badThresh"},
    {eMeasStatus::noSignal, {7107, "No signal"}, "noSignal", "NSIGnal"},
    {eMeasStatus::aborted, {7108, "Aborted"}, "aborted"},
    {eMeasStatus::error, {7109, "Error"}, "error"},
    {eMeasStatus::undefined, {7110, "Undefined"}, "undefined"},
};
constexpr tEnumTable Values(eMeasStatus) {
    return measStatusValues;
}
// clang-format on

}  // namespace orvista
