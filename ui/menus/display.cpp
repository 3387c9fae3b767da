#include "settings/display/display_controls.h"
#include "settings/preferences/preference_controls.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

// "0%" of the grid says less than that it is off.
std::string OffWhenZero(const cCtrl& control) {
    const std::string text = control.FormatValue();
    return text.starts_with('0') ? MenuText(text::off) : text;
}

const cRule fades = Is(persistMode, ePersistMode::variable);

const cMenu display(
    {.id = eMenuId::display, .title = {2677, "Display Menu"}},
    {{0, choice, &persistMode, {2678, "Persistence"}},
     {1, number, &persistTime, label::time, &fades},
     {2, action, &dispClear, {291, "Clear"}, nullptr, {292, "Display"}},
     {3, choice, &gratType, {2613, "Grid"}},
     {.position = 4, .kind = number, .target = &gratInten, .label = {1891, "Intensity"}, .valueText = OffWhenZero},
     {5, submenu, menus::displayMore, {1270, "More"}}});

const cMenu more({.id = menus::displayMore, .title = {2677, "Display Menu"}},
                 {{0, onOff, &vectors, {290, "Vectors"}},
                  {1, onOff, &labels, {2679, "Labels"}},
                  {2, action, &captureWfmPersist, {1873, "Capture"}, nullptr, {1874, "Waveforms"}},
                  {3, action, &dispClearPersist, {1268, "Clear"}, nullptr, {1269, "Persistence"}},
                  {4, number, &traceInten, {2680, "Waveforms"}},
                  {5, onOff, &transparentReadout, {1245, "Transparent"}}});

}  // namespace
}  // namespace orvista
