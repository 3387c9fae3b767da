// What the screen does when a key is pressed or a knob turned, before that acts.

#include "runtime/hooks/hooks.h"
#include "runtime/services.h"
#include "settings/ui/ui_controls.h"
#include "ui/input/view_feedback.h"
#include "ui/items/intensity_dial.h"
#include "ui/menus/menu_table.h"
#include "ui/messages/help_texts.h"
#include "ui/messages/message_catalogue.h"
#include "ui/softkeys/choice_popup.h"
#include "ui/views/managed_views.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

bool pressedAgain = false;  // the softkey of the list that is open; on tLocal alone

// A softkey beside it may turn something else of the same setting.
bool BelongsToOpenList(const Binding& binding) {
    // The kind counts as well as the control, since both softkeys could name the same one.
    return binding.softkey && binding.softkey->kind == eSoftkey::choice && IsChoicePopupOpen(binding.control);
}

// The list of a grey softkey has the entry knob, too: a turn changes nothing, a push closes it.
bool GoesToGreyList(const Binding& binding, const FpInputMsg& message) {
    const bool isEntryKnob = message.token == HKNB_ENTRY || message.token == PK_ENTRY;
    if (!isEntryKnob || message.type == eFpMsg::keyHeld) return false;
    // If the knob is bound to the list that is open, it takes its normal way and isn't held back
    // here.
    if (!IsChoicePopupOpen() || BelongsToOpenList(binding)) return false;
    // Turns and the first message of a push are swallowed as well, but they leave the list open.
    if (message.type == eFpMsg::keyPress) CloseChoicePopup();
    return true;
}

bool ShowInput(const Binding& binding, const FpInputMsg& message) {
    // Held throughout, so that nothing is drawn between the closing of a list and the changes to
    // the views.
    const std::scoped_lock lock(ScreenMgrLock());
    if (GoesToGreyList(binding, message)) return false;
    // The tokens of the softkeys come first; ShowHelp even uses them as an index.
    const bool isSoftkey = message.token <= SOFTKEY6;
    switch (message.type) {
        case eFpMsg::keyDown:
        case eFpMsg::keyPress:
        case eFpMsg::knobTurn:
            // Any other key or knob closes the list, while its own softkey and the knob bound to
            // it leave it open.
            if (!BelongsToOpenList(binding)) CloseChoicePopup();
            if (message.token != HK_WFM_INTENSITY && message.token != HKNB_ENTRY && message.token != PK_ENTRY) {
                CloseIntensityDial();
            }
            // The first press finds no list open yet and gives false; a second press on the same
            // softkey gives true. A key going down or a knob being turned resets it.
            pressedAgain = message.type == eFpMsg::keyPress && BelongsToOpenList(binding);
            break;
        default:
            break;
    }
    if (message.token == HKNB_WFM_INTENSITY) ShowIntensityDial();
    if (isSoftkey && binding.view) {
        // The softkey looks pressed from the moment it goes down until the next message for it of
        // another type.
        PressView(*binding.view, message.type == eFpMsg::keyDown);
    } else if (binding.view && message.type == eFpMsg::knobTurn && message.token != HKNB_ENTRY) {
        HighlightView(*binding.view);
    }
    return true;
}

// --- What a held key tells

eMessage SentenceOf(eSoftkey kind) {
    switch (kind) {
        case eSoftkey::submenu:
            return eMessage::helpSubmenu;
        case eSoftkey::action:
            return eMessage::helpAction;
        case eSoftkey::onOff:
            return eMessage::helpOnOff;
        case eSoftkey::choice:
            return eMessage::helpChoice;
        case eSoftkey::number:
            return eMessage::helpNumber;
    }
    return eMessage::noHelp;
}

// From the special to the general: a family of settings goes before a single one, then the submenu
// that it leads to. What has none of these is known by its menu and its position, so the row must
// come from the menu that is shown.
std::string HelpOfRow(const tSoftkey& row) {
    const ctrl::Parent& setting = row.target.control;
    if (setting.family) return GetHelpText(setting.family);
    if (setting.control) return GetHelpText(setting.control);
    if (row.kind == eSoftkey::submenu) return GetHelpText(row.target.menu);
    return GetHelpText({FindMenu(ctrl::menu)->Head().id, row.position});
}

std::string TitleOf(const tShownSoftkey& softkey) {
    const std::string second = MenuText(softkey.row->second);
    return softkey.Label() + (second.empty() ? "" : " " + second);
}

// "Probe, Units, Skew"
std::string ContentsOf(eMenuId menu) {
    std::string contents;
    for (const tShownSoftkey& softkey : SoftkeysOf(menu))
        if (softkey.row) contents += (contents.empty() ? "" : ", ") + TitleOf(softkey);
    return contents;
}

// "Coupling: AC" and what that does. Without a text of its own it tells how the softkey works.
std::string HelpOf(const tShownSoftkey& softkey) {
    if (!softkey.row) return GetLocalText(eMessage::softkeyNotUsed);
    std::string title = TitleOf(softkey), text = HelpOfRow(*softkey.row);
    const auto* choice = dynamic_cast<const ctrl::cEnumBaseCtrl*>(softkey.control);
    // A softkey of another kind may have an enumerated setting too; its title then stays without
    // the value.
    if (choice && softkey.row->kind == eSoftkey::choice) {
        const std::string present = softkey.Value();
        // The softkey's own wording of the value goes first, and the setting's is used if that is
        // empty.
        title += ": " + (present.empty() ? choice->FormatValue() : present);
        const std::string itsText = GetHelpText({choice->Table(), choice->Value()});
        // The setting's text and that of the present choice stand on lines of their own; the line
        // break is left out if one of them is missing.
        text += (text.empty() || itsText.empty() ? "" : "\n") + itsText;
    }
    if (text.empty())
        return ExpandMessage({.id = SentenceOf(softkey.row->kind), .texts = {title, ContentsOf(softkey.Submenu())}});
    return title + "\n" + text;
}

void ShowHelp(eToken key) {
    std::string text = key <= SOFTKEY6 ? HelpOf(SoftkeysOf(ctrl::menu)[key]) : GetHelpText(key);
    // A softkey has a text in any case, if need be a sentence on its kind, so this is for other
    // keys without one.
    if (text.empty()) text = GetLocalText(eMessage::noHelp);
    hooks::showMessage({.type = MessageType::help, .texts = {text}});
}

eOverlay ListState() {
    if (!IsChoicePopupOpen()) return eOverlay::none;
    // The list is reported as waiting after a second press on its softkey, until another input
    // resets that.
    return pressedAgain ? eOverlay::waiting : eOverlay::shown;
}

// As the entry knob does that is turned to the line and pushed.
bool ChooseInList(int x, int y) {
    // False means that the point lies outside the list. Within it the answer is true even where
    // nothing can be chosen, as on the title or a heading.
    const auto line = LineOfChoicePopup(x, y);
    if (!line) return false;
    // A choice is made through the entry knob's binding, so it must belong to the open list. For
    // the list of a grey softkey it doesn't, and nothing is posted.
    const Binding& binding = BindingOf(PK_ENTRY);
    if (line->kind != tListLine::value || !line->allowed || !BelongsToOpenList(binding)) return true;
    PostUrgentPress(PK_ENTRY);
    // The present choice isn't set again; for it the push alone is posted.
    if (!line->current) PostCtrlMsg(*binding.control, double(line->number), {.urgent = true});
    return true;
}

// Connects the functions above to the views when the service starts; the rest of the program
// reaches them through these entries.
const cServiceEntry service({.place = eService::panel, .name = "softkeys", .start = [](std::string&) {
                                 Views().show = ShowInput;
                                 Views().update = [](View& view) { DrawView(view); };
                                 Views().menuOverlay = ListState;
                                 Views().chooseInList = ChooseInList;
                                 Views().showHelp = ShowHelp;
                                 return true;
                             }});

}  // namespace
}  // namespace orvista
