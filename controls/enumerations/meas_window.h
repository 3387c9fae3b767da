#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
/// Which window's record is measured.
enum class eMeasWindow { main, zoom, automatic };
inline constexpr tEnumEntry measWindowValues[] = {
    {eMeasWindow::automatic, {7111, "Auto Select"}, "auto"},
    {eMeasWindow::main, {7112, "Main"}, "main"},
    {eMeasWindow::zoom, {7113, "Zoom"}, "zoom"},
};
constexpr tEnumTable Values(eMeasWindow) {
    return measWindowValues;
}
// clang-format on

}  // namespace orvista
