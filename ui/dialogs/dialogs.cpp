/*
 * Keeps the open dialogs in a list sorted by priority and gives the last one the softkeys, the
 * text box and the key lock. Open and Close change the list under the screen lock; when the shown
 * dialog changes, ShowLast sets lock and bindings to match and redraws. A pressed softkey comes
 * back through PressSoftkey, which closes the dialog with that softkey's answer. For a question,
 * Remove writes the answer into a variable of RunModalDialog, which meanwhile serves the message
 * queue in a loop of its own.
 */
#include "ui/dialogs/dialogs.h"

#include <algorithm>
#include <array>
#include <optional>

#include "controls/action_control.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/services.h"
#include "ui/dialogs/dialog_table.h"
#include "ui/input/dispatcher.h"
#include "ui/input/input_locks.h"
#include "ui/input/key_bindings.h"
#include "ui/input/local_thread.h"
#include "ui/messages/message_box.h"
#include "ui/messages/message_catalogue.h"
#include "ui/softkeys/softkey_drawing.h"
#include "ui/views/layout.h"
#include "ui/views/managed_views.h"
#include "ui/views/screen_saver.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

constexpr int softkeys = 6;

// The pointer leads to a local variable of RunModalDialog, so such an entry has to leave the list
// before that function returns. A question is the last entry while it is open: a covered one isn't
// opened, and one that gets covered is removed.
struct tOpenDialog {
    const tDialog* row;
    tMessageBox text;
    std::optional<int>* answer = nullptr;  // of a question: who waits for it
};

// Those that are open, the shown one last. Changed with the action lock and that of all drawing, so either is enough to
// read it.
std::vector<tOpenDialog> opened;
const tOpenDialog* Shown() {
    return opened.empty() ? nullptr : &opened.back();
}

const tDialogSoftkey* FindSoftkey(int position) {
    if (!Shown()) return nullptr;
    const auto& row = Shown()->row->softkeys;
    const auto found = std::ranges::find(row, position, &tDialogSoftkey::position);
    return found == row.end() ? nullptr : &*found;
}

// --- Views

void DrawSoftkeys(View& view) {
    // Blank the whole area first: positions that the row doesn't list are not drawn below and
    // would keep their old labels.
    FillRect(view.area, ink::behind, kDrawingPlane);
    for (const tDialogSoftkey& softkey : Shown()->row->softkeys) {
        DrawSoftkey(layout::Softkey(softkey.position),
                    {.label = MenuText(softkey.label), .value = MenuText(softkey.second), .valueColour = ink::text});
    }
}

const cRule isAnyOpen = rules::When([] { return Shown() != nullptr; }, {});
const cRule hasText = rules::When([] { return Shown() && !Shown()->text.IsEmpty(); }, {});
View softkeyView{.area = layout::menuArea, .layer = eLayer::dialog, .rule = &isAnyOpen, .draw = DrawSoftkeys};
View textView{.place = [](const View&) { return Shown()->text.FitInto(layout::messagePanel, Align::centre); },
              .layer = eLayer::dialog,
              .rule = &hasText,
              .draw = [](View& view) { Shown()->text.Draw(view.area); }};
const cViewList views{&softkeyView, &textView};

// --- Input

void PressSoftkey(const Binding& binding);

// Back declines what can be accepted, too. What only waits or informs has its own softkey.
const tDialogSoftkey* BackSoftkey() {
    if (!Shown()) return nullptr;
    const auto& row = Shown()->row->softkeys;
    const auto declines = std::ranges::find(row, declined, &tDialogSoftkey::answer);
    // With answers 1 and 0, Back gives the softkey of 0. A lone softkey gets no Back even if its
    // answer is 0.
    return declines == row.end() || row.size() == 1 ? nullptr : &*declines;
}

// A push of the entry knob is the first softkey.
const Binding* BindingOfDialog(eToken token) {
    if (token == HK_MENU_OFF) {
        const tDialogSoftkey* back = BackSoftkey();
        // Back borrows the binding of the declining softkey: for position 1 the call is repeated
        // with SOFTKEY1 + 1.
        return back ? BindingOfDialog(eToken(SOFTKEY1 + back->position)) : nullptr;
    }
    // Static, since a pointer to an element is returned. The value is the position, by which
    // PressSoftkey looks up the softkey of the dialog shown at that moment.
    static const std::array<Binding, softkeys> bindings = [] {
        std::array<Binding, softkeys> all;
        for (int n = 0; n < softkeys; ++n) all[static_cast<std::size_t>(n)] = {.press = PressSoftkey, .value = n};
        return all;
    }();
    const int position = token == PK_ENTRY ? 0 : token;
    return position < softkeys ? &bindings[static_cast<std::size_t>(position)] : nullptr;
}

std::vector<eToken> UsableKeys() {
    std::vector<eToken> keys;
    for (const tDialogSoftkey& softkey : Shown()->row->softkeys) {
        keys.push_back(SOFTKEY1 + softkey.position);
        if (softkey.position == 0) keys.push_back(PK_ENTRY);
    }
    if (BackSoftkey()) keys.push_back(HK_MENU_OFF);
    if (Shown()->row->runStopEnds) keys.push_back(HK_RUN_STOP);
    return keys;
}

// After another dialog is the shown one, or none.
void ShowLast() {
    RestartScreenSaver();
    if (Shown()) {
        SetDialogLock(UsableKeys());
        BindDialog(BindingOfDialog);
    } else {
        ClearDialogLock();
        BindDialog(nullptr);
    }
    // After the lock has changed, not before: this checks whether the press of a held key is still
    // marked as begun, and setting or clearing the dialog lock takes that mark from the dialog's
    // keys.
    IgnoreKeyThatIsDown();
    DrawView(softkeyView);
    DrawView(textView);
}

// --- Opening and closing

void Remove(std::vector<tOpenDialog>::iterator dialog, int answer) {
    if (dialog->answer) {
        *dialog->answer = answer;
        PostLocalCall([] {}, {.skipLock = true, .resolve = false});  // wakes who waits for it
    }
    opened.erase(dialog);
}

// Behind those of a higher priority. False for a question that one of these covers.
bool Open(eDialog dialog, const tMessage& message, std::optional<int>* answer = nullptr) {
    const tDialog* row = FindDialog(dialog);
    if (!row) return false;
    const std::scoped_lock lock(ScreenMgrLock());
    const auto same = [&](const tOpenDialog& other) { return other.row == row; };
    // A dialog that is opened again replaces its earlier entry, so a row is in the list once.
    if (const auto before = std::ranges::find_if(opened, same); before != opened.end()) Remove(before, declined);
    const bool isCovered = Shown() && Shown()->row->priority > row->priority;
    if (isCovered && answer) return false;
    if (!isCovered && Shown() && Shown()->answer) Remove(opened.end() - 1, declined);
    // The first entry of a higher priority, or the end. With priorities 0 and 2 open, a notice of
    // 1 goes between them and stays covered; one of 2 goes last and is shown.
    const auto place =
        std::ranges::find_if(opened, [&](const auto& other) { return other.row->priority > row->priority; });
    opened.insert(place, {row, tMessageBox(ExpandMessage(message), layout::messagePanel.Width()), answer});
    if (isCovered) return true;
    EraseFocusView();
    hooks::clearMessage(MessageType::none, eMessage::none);
    ShowLast();
    return true;
}

void Close(eDialog dialog, int answer) {
    const std::scoped_lock lock(ScreenMgrLock());
    const auto found = std::ranges::find_if(opened, [&](const auto& other) { return other.row->id == dialog; });
    if (found == opened.end()) return;
    // Found out before Remove, whose erase makes the iterator invalid. When a covered dialog
    // closes, the shown one keeps its lock and bindings.
    const bool wasShown = found == opened.end() - 1;
    Remove(found, answer);
    if (wasShown) ShowLast();
}

void PressSoftkey(const Binding& binding) {
    const tDialogSoftkey* softkey = FindSoftkey(binding.value);
    if (!softkey) return;
    // Close before press, so that press may open a dialog without covering this one. The softkey
    // belongs to the table row, not to the erased entry, and can still be read.
    Close(Shown()->row->id, softkey->answer);
    if (softkey->press) softkey->press();
}

const cServiceEntry service({.place = eService::panel, .name = "dialogs", .start = [](std::string&) {
                                 opened.clear();
                                 BindDialog(nullptr);
                                 hooks::openDialog = OpenDialog;
                                 hooks::closeDialog = CloseDialog;
                                 hooks::askUser = RunModalDialog;
                                 return true;
                             }});

}  // namespace

eDialog GetActiveDialog() {
    const std::scoped_lock lock(ScreenMgrLock());
    return Shown() ? Shown()->row->id : eDialog::none;
}

void OpenDialog(eDialog dialog) {
    const tDialog* row = FindDialog(dialog);
    Open(dialog, row && row->message ? row->message() : tMessage{});
}

void CloseDialog(eDialog dialog) {
    Close(dialog, declined);
}

int RunModalDialog(eDialog dialog, const tMessage& message) {
    std::optional<int> answer;
    if (!IsLocalThread() || !Open(dialog, message, &answer)) return declined;
    while (!answer && ProcessLocalMsgs(true)) {
    }
    // The loop also ends when ProcessLocalMsgs returns false. Closing then stores declined through
    // the pointer, so the answer has a value below.
    if (!answer) Close(dialog, declined);
    return *answer;
}

void RequestProbeCalDialog(cCtrl& calibrate, eMessage question) {
    // Units count from 0, so unit 0 reads "1"; a negative one reads "Ext".
    const std::string channel = calibrate.Unit() < 0 ? "Ext" : std::to_string(calibrate.Unit() + 1);
    if (RunModalDialog(eDialog::probeCalibration, {.id = question, .texts = {channel}}) == accepted) {
        SetControl(calibrate, {});
    } else {
        hooks::showMessage({eMessage::probeCalCanceled});
    }
}

}  // namespace orvista
