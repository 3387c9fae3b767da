/*
 * Lays out two menus as tables of softkeys: one for persistence and the grid, and a second,
 * reached from its last softkey, for labels, waveforms and zoom. The softkeys point straight at
 * the controls they change, so the only code here words a value or decides whether a softkey
 * applies.
 */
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
    // Only the first character is tested: "0%" turns into the word for off, while "10%" begins
    // with 1 and stays.
    const std::string text = control.FormatValue();
    return text.starts_with('0') ? MenuText(text::off) : text;
}

// A time means something only while persistence is variable.
const cRule fades = Is(persistMode, ePersistMode::variable);

const cMenu display(
    {.id = eMenuId::display, .title = "Display Menu"},
    {{0, choice, &persistMode, "Persistence"},
     {1, number, &persistTime, label::time, &fades},
     {2, action, &dispClear, {"Clear", "Display"}, nullptr, {"Display", "Clear"}},
     {3, choice, OnlyPossible(&gratType), "Grid"},
     {.position = 4, .kind = number, .target = &gratInten, .label = "Intensity", .valueText = OffWhenZero},
     {5, submenu, menus::displayMore, "More"}});

// The choice arrives as a plain number. Any view other than zoomWindow is described as lines.
std::string MarkOfZoomedPart(int view) {
    return eDelayedMainView{view} == eDelayedMainView::zoomWindow ? MenuText({"Bar", "zoomed part"})
                                                                  : MenuText({"Lines", "zoomed part"});
}

const cMenu more({.id = menus::displayMore, .title = "More Display Menu"},
                 {{0, onOff, &vectors, "Vectors"},
                  {1, onOff, &labels, "Labels"},
                  {2, action, &captureWfmPersist, {"Capture", "Waveforms"}, nullptr, {"Waveforms", "Capture"}},
                  {3, action, &dispClearPersist, {"Clear", "Persistence"}, nullptr, {"Persistence", "Clear"}},
                  {4, number, &traceInten, "Waveforms"},
                  {.position = 5,
                   .kind = choice,
                   .target = &delayedMainView,
                   .label = "Zoomed Part",
                   .choiceText = MarkOfZoomedPart}});

}  // namespace
}  // namespace orvista
