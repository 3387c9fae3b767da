#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
// Which window's record is measured.
enum class eMeasWindow { main, zoom, automatic };
inline constexpr tEnumEntry measWindowValues[] = {
    {eMeasWindow::automatic, "Auto Select", "auto"},
    {eMeasWindow::main, "Main", "main"},
    {eMeasWindow::zoom, "Zoom", "zoom"},
};
constexpr tEnumTable Values(eMeasWindow) {
    return measWindowValues;
}
// clang-format on

}  // namespace orvista
