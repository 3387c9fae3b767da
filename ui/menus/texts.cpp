// Menus that enter a text: names, labels and what stands on the picture.

#include "ui/menus/texts.h"
#include "runtime/text_utilities.h"
#include "settings/display/display_controls.h"
#include "settings/label_characters.h"
#include "settings/lan/lan_controls.h"
#include "settings/system/system_controls.h"
#include "settings/ui/ui_controls.h"
#include "storage/label_list.h"
#include "ui/input/press_handlers.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"
#include "ui/menus/printing.h"
#include "ui/state/text_entry.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

// The character at the cursor.
std::string SpelledCharacter(const cCtrl&) {
    // The context can be null, so the uses below test it first. Without one the text stays empty
    // and the softkey reads "Blank character".
    const tCharEntryContext* entry = GetCharEntryContext(menu);
    // A negative choice becomes a very large index here, fails the bounds test below and falls
    // through to the text.
    const auto index = std::size_t(inCharSelect.Get());
    const std::string text = entry ? ForScreen(entry->text->Get()) : "";
    const auto cursor = std::size_t(outCharSelect.Get());
    // Takes the character chosen from the list, else the one at the cursor in the text, else a
    // space. With 40 characters in the list, choice 39 takes the last one and choice 40 takes what
    // stands at the cursor.
    const char character = entry && index < entry->characters.size() ? entry->characters[index]
                           : cursor < text.size()                    ? text[cursor]  // from a program
                                                                     : ' ';
    // A space or a line break would leave nothing to see on the softkey, so words stand in for
    // them.
    if (character == ' ') return MenuText({"Blank", "character"});
    return character == '\r' ? MenuText("New Line") : std::string(1, character);
}

}  // namespace

// The reads name menu because the character shown depends on it as well as on the target: the
// entry context brings both the text and its set of characters.
tSoftkey SpellCharacter(int position) {
    return {.position = position,
            .kind = number,
            .target = &inCharSelect,
            .label = "Spell",
            .valueText = SpelledCharacter,
            .reads = {&menu}};
}
tSoftkey EnterCharacter(int position) {
    return {.position = position, .target = &labelPosition, .label = {"Enter", "character"}};
}
tSoftkey DeleteCharacter(int position) {
    return {.position = position,
            .target = &eraseLabel,
            .label = {"Delete", "Character"},
            .second = {"Character", "Delete"}};
}
// labelMenu passes a rule because the softkey shares position 2 there with Enter, which has no
// rule of its own.
tSoftkey DefaultLibrary(int position, const cRule* rule) {
    return {.position = position,
            .target = &defaultLabel,
            .label = {"Default", "Library"},
            .rule = rule,
            .second = {"Library", "Default"}};
}

namespace {

// A label's number is its place in the sorted list, counted from 0, since the size is read before
// the line is added. predefLabel counts in the same order: at 2, the third line is the current
// one. An empty library gives no lines.
std::vector<tListLine> Library() {
    std::vector<tListLine> lines;
    for (const std::string& label : LabelMgr().Sorted())
        lines.push_back({.text = label, .number = int(lines.size()), .current = int(lines.size()) == predefLabel});
    return lines;
}
// Triggers predefEnter without reading the binding or passing on which line was chosen.
void TakeFromLibrary(const Binding&) {
    predefEnter.Set();
}
// Gives the text of newLabel, not the library entry that predefLabel numbers, which is why the
// Library row has newLabel in its reads.
std::string NewLabel(const cCtrl&) {
    return newLabel;
}

// Tests for the same id that the Library row gives as its entry. The two must stay equal, or the
// Default Library softkey would no longer follow that row.
const cRule choosesFromLibrary = Is(menuEntryIn, eEntryInputDeviceId::predefinedLabel);

const cMenu labelMenu({.id = eMenuId::label, .title = "Label Menu"},
                      {{0, choice, &labelChan, "Channel"},
                       SpellCharacter(1),
                       EnterCharacter(2),
                       DefaultLibrary(2, &choosesFromLibrary),
                       DeleteCharacter(3),
                       {4, action, &labelEnter, {"Apply", "New Label"}, nullptr, {"New Label", "Apply"}},
                       {.position = 5,
                        .kind = choice,
                        .target = &predefLabel,
                        .label = "Library",
                        .valueText = NewLabel,
                        .lines = Library,
                        .choose = TakeFromLibrary,
                        .reads = {&newLabel},
                        .entry = int(eEntryInputDeviceId::predefinedLabel)}});

const cMenu fileName({.id = eMenuId::saveFileName, .title = "File Name Menu", .fallback = eMenuId::save},
                     {SpellCharacter(0), EnterCharacter(1), DeleteCharacter(2)});
const cMenu saverText({.id = eMenuId::screenSaverText,
                       .title = "Screen Saver Text Menu",
                       .fallback = menus::screenSaver},
                      {SpellCharacter(0), EnterCharacter(1), DeleteCharacter(2)});

const cMenu hostNameMenu(
    {.id = eMenuId::hostName, .title = "Host Name Menu", .fallback = eMenuId::utility},
    {SpellCharacter(0), EnterCharacter(1), DeleteCharacter(2), {4, action, &configLan, label::apply}});

// --- Address and account of a printer in the network

std::string ChosenPrinter(const cCtrl&) {
    // The choices of this softkey are named by the same function, so a printer reads alike in both
    // places.
    return NameOfNetworkPrinter(networkPrintAddrIndex);
}

// The character softkeys start at position 2, behind the rows that choose the printer and what to
// modify.
const cMenu networkPrinter({.id = eMenuId::networkPrinter, .title = "Network Printer Menu", .fallback = menus::print},
                           {{.position = 0,
                             .kind = choice,
                             .target = &networkPrintAddrIndex,
                             .label = "Printer",
                             .valueText = ChosenPrinter,
                             .choiceText = NameOfNetworkPrinter},
                            {1, choice, OnlyPossible(&networkPrintCtrlSel), "Modify"},
                            SpellCharacter(2),
                            EnterCharacter(3),
                            DeleteCharacter(4),
                            {5, action, &networkPrintConfig, label::apply}});

// --- The user's text on the picture

const cMenu annotation({.id = menus::annotation, .title = "Annotation Menu", .fallback = eMenuId::utility},
                       {{0, onOff, &annotationDisp, "Annotation"},
                        {1, submenu, eMenuId::annotationEditor, "Edit"},
                        {2, choice, &annotationTextColor, "Color"},
                        {3, choice, &annotationBgMode, "Background"}});

void LeaveEditor(const Binding&) {
    // An empty text leaves the display as it is and does not switch it off. With the display off
    // and "A" entered, OK switches it on.
    if (!annotationText.Get().empty()) annotationDisp.Set(eState::on);
    ReturnToPreviousMenu();
}

// LeaveEditor belongs to the OK row alone, so entering characters does not by itself run it.
const cMenu editor({.id = eMenuId::annotationEditor, .title = "Edit Annotation Menu", .fallback = menus::annotation},
                   {SpellCharacter(0),
                    {1, action, &annotationPrevChar, {"Back", "Character"}, nullptr, {"Character", "Back"}},
                    {2, action, &annotationNextChar, {"Forward", "Character"}, nullptr, {"Character", "Forward"}},
                    DeleteCharacter(3),
                    {4, action, &annotationClear, {"Clear", "Text"}, nullptr, {"Text", "Clear"}},
                    {5, action, LeaveEditor, label::ok}});

}  // namespace
}  // namespace orvista
