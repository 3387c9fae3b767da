// What the screen does when a key is pressed or a knob turned, before that acts.

#include "runtime/hooks/hooks.h"
#include "runtime/services.h"
#include "settings/ui/ui_controls.h"
#include "ui/input/view_feedback.h"
#include "ui/items/intensity_dial.h"
#include "ui/menus/menu_table.h"
#include "ui/messages/help_numbers.h"
#include "ui/softkeys/choice_popup.h"
#include "ui/views/managed_views.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

bool pressedAgain = false;  // the softkey of the list that is open; on tLocal alone

bool BelongsToOpenList(const Binding& binding) {
    return binding.control && IsChoicePopupOpen(binding.control);
}

void ShowInput(const Binding& binding, const FpInputMsg& message) {
    const std::scoped_lock lock(ScreenMgrLock());
    const bool isSoftkey = message.token <= SOFTKEY6;
    switch (message.type) {
        case eFpMsg::keyDown:
        case eFpMsg::keyPress:
        case eFpMsg::knobTurn:
            if (!BelongsToOpenList(binding)) CloseChoicePopup();
            if (message.token != HK_WFM_INTENSITY && message.token != HKNB_ENTRY && message.token != PK_ENTRY) {
                CloseIntensityDial();
            }
            pressedAgain = message.type == eFpMsg::keyPress && BelongsToOpenList(binding);
            break;
        default:
            break;
    }
    if (message.token == HKNB_WFM_INTENSITY) ShowIntensityDial();
    if (isSoftkey && binding.view) {
        pressView(*binding.view, message.type == eFpMsg::keyDown);
    } else if (binding.view && message.type == eFpMsg::knobTurn && message.token != HKNB_ENTRY) {
        highlightView(*binding.view);
    }
}

std::string NameOfSoftkey(eToken token) {
    const tShownSoftkey softkey = SoftkeysOf(ctrl::menu)[token];
    if (!softkey.row) return {};
    const std::string second = MenuText(softkey.row->second);
    return softkey.Label() + (second.empty() ? "" : " " + second);
}

void ShowHelp(const Binding& binding) {
    tMessage message{.number = binding.help ? binding.help : help::Of(binding.token), .type = MessageType::panelWaits};
    if (binding.token <= SOFTKEY6) message.texts = {NameOfSoftkey(binding.token)};
    hooks::showMessage(message);
}

eOverlay ListState() {
    if (!IsChoicePopupOpen()) return eOverlay::none;
    return pressedAgain ? eOverlay::waiting : eOverlay::shown;
}

const cServiceEntry service({.place = eService::panel, .name = "softkeys", .start = [](std::string&) {
                                 Views().show = ShowInput;
                                 Views().update = [](View& view) { drawView(view); };
                                 Views().menuOverlay = ListState;
                                 Views().showHelp = ShowHelp;
                                 return true;
                             }});

}  // namespace
}  // namespace orvista
