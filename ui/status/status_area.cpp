/*
 * Shows messages, signs and a progress bar, each in a fixed place with room for one. Callers come
 * in through the hooks that the service sets; ShowMessage picks the place by the message's type,
 * takes away what would stand beside it and gives the view to the view manager. Input passes
 * through FilterForMessages, which takes messages away and tells whether the input ends there. The
 * places, shownMessage and percentDone are shared by all of this and are guarded by the lock of
 * the screen manager.
 */
#include "ui/status/status_area.h"

#include <algorithm>
#include <array>

#include "hardware/screen/drawing.h"
#include "runtime/services.h"
#include "settings/ui/ui_controls.h"
#include "ui/input/knob_turns.h"
#include "ui/input/view_feedback.h"
#include "ui/messages/message_box.h"
#include "ui/messages/message_catalogue.h"
#include "ui/readouts/screen_positions.h"
#include "ui/state/menu_state.h"
#include "ui/views/layout.h"
#include "ui/views/managed_views.h"
#include "ui/views/screen_saver.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;

constexpr auto lineTime = 4s;
constexpr int barHeight = 24, progressWidth = 280;  // of a progress, whose bar lies below the text

// Each has room for one message.
enum ePlace { linePlace, panelPlace, secondPlace, signPlace1, signPlace2, signPlace3, progressPlace, places };

// The type alone tells whether the place is taken. After a message has ended, message and box keep
// their old contents, so check the type before reading them.
struct tPlace {
    View view;
    MessageType type = MessageType::none;  // what stands here
    tMessage message{};
    tMessageBox box{};
};

// All under the lock of all drawing.
Rect PlaceBox(const View& view);
void DrawMessage(View& view);
void EndMessage(int place);

// The unit holds the place's number, by which the shared functions for placing and drawing find
// their tPlace. The ended callback leads to the same EndMessage that Take calls, so a place is
// emptied the same way on both paths.
View MakeView(ePlace place) {
    return {.place = PlaceBox,
            .layer = eLayer::message,
            .floor = place == linePlace ? eFloor::texts : eFloor::none,
            .unit = place,
            .draw = DrawMessage,
            .manage = {.mode = eViewMode::readout, .ended = [place] { EndMessage(place); }}};
}

// Built on the first call, so that the view list can take addresses from it while the program's
// static objects are still being set up. An array never moves its elements, so these addresses
// stay valid.
std::array<tPlace, places>& Places() {
    static std::array<tPlace, places> all{tPlace{MakeView(linePlace)},    tPlace{MakeView(panelPlace)},
                                          tPlace{MakeView(secondPlace)},  tPlace{MakeView(signPlace1)},
                                          tPlace{MakeView(signPlace2)},   tPlace{MakeView(signPlace3)},
                                          tPlace{MakeView(progressPlace)}};
    return all;
}
const cViewList views{&Places()[linePlace].view,    &Places()[panelPlace].view, &Places()[secondPlace].view,
                      &Places()[signPlace1].view,   &Places()[signPlace2].view, &Places()[signPlace3].view,
                      &Places()[progressPlace].view};

// The message shown last, not the only one that stands: a sign or a second panel may be there as
// well. It becomes none when that message ends.
eMessage shownMessage{};
int percentDone = 0;

ePlace PlaceOf(MessageType type) {
    switch (type) {
        case MessageType::line:
        case MessageType::lineStays:
            return linePlace;
        case MessageType::panelWaits:
        case MessageType::panel:
        case MessageType::panelStays:
        case MessageType::help:
            return panelPlace;
        case MessageType::secondPanel:
            return secondPlace;
        case MessageType::indicator1:
        case MessageType::indicator2:
        case MessageType::indicator3:
            // Counts on the three indicators and the three sign places following each other in the
            // same order: indicator2 is one behind indicator1 and so gives signPlace2.
            return static_cast<ePlace>(signPlace1 + static_cast<int>(type) - static_cast<int>(MessageType::indicator1));
        case MessageType::progress:
            return progressPlace;
        default:
            // The number of places doubles as "no place"; callers must test for it before they use
            // it as an index.
            return places;
    }
}

// --- Drawing

Rect PlaceBox(const View& view) {
    const tMessageBox& box = Places()[static_cast<std::size_t>(view.unit)].box;
    constexpr int lineHeight = 23, firstSign = 40;
    switch (view.unit) {
        case linePlace: {
            constexpr int mostHeight = 120;
            const Rect line = layout::messageLine;
            const bool stays = Places()[linePlace].type == MessageType::lineStays;
            // One that stays leaves all free that is read at the grid's lower end.
            const int tables = std::min(TopOfBuses(), TopOfFloors(eFloor::statistics, eFloor::texts));
            // The lower of two limits on the screen is the smaller y. Both lines stay above
            // BottomOfLines, and one that stays also ends above the tables.
            const int bottom = std::min(BottomOfLines(), stays ? tables - 1 : line.bottom);
            return box.FitInto({line.left, line.right, bottom - 2, bottom - mostHeight}, Align::end);
        }
        case secondPlace:
            return box.FitInto(layout::messagePanel, Align::start);
        case panelPlace:
            return box.FitInto(layout::messagePanel, Align::centre);
        case progressPlace:
            return box.FitInto(layout::messagePanel, Align::centre, barHeight, progressWidth);
        default: {
            // The signs stand in rows 31 apart, with their tops at 40, 71 and 102.
            const int top = firstSign + (view.unit - signPlace1) * (lineHeight + 8);
            return box.FitInto({kGraticule.left, kGraticule.right, top + 2 * lineHeight, top}, Align::start);
        }
    }
}

void DrawProgressBar(const Rect& box) {
    const Rect bar{box.left + 12, box.right - 12, box.bottom - 10, box.bottom - 21};
    DrawFramedBox(bar, true, {ink::lightEdge, ink::darkEdge, ink::behind, ink::face}, kDrawingPlane, 0);
    // The frame takes one pixel on either side. A bar 202 wide at 50 percent fills 200 * 50 / 100
    // = 100 pixels, and at 0 percent one pixel still shows.
    const int filled = std::max(1, (bar.Width() - 2) * percentDone / 100);
    FillRect({bar.left + 1, bar.left + filled, bar.bottom - 1, bar.top + 1}, ink::value, kDrawingPlane);
}

void DrawMessage(View& view) {
    Places()[static_cast<std::size_t>(view.unit)].box.Draw(view.area);
    // After the box, because the bar lies on top of it.
    if (view.unit == progressPlace) DrawProgressBar(view.area);
}

// --- Scrolling: the entry knob moves a text that is longer than its panel

constexpr int scrollEntry = 428;

// Both are needed: the entry knob may have been given something else while the panel still stands.
bool IsScrolling() {
    return Places()[panelPlace].type != MessageType::none && int(ctrl::menuEntryIn.Get()) == scrollEntry;
}

void TurnText(const Binding& binding) {
    const std::scoped_lock lock(ScreenMgrLock());
    tPlace& panel = Places()[panelPlace];
    // The panel can be gone by the time the turn arrives, and then there is nothing to scroll.
    if (panel.type == MessageType::none) return;
    panel.box.Scroll(GetKnobSteps(binding), panel.view.area);
    DrawView(panel.view);
}

void LetKnobScroll(const tPlace& panel) {
    // The knob keeps its present use when all lines fit.
    if (panel.box.VisibleLines(panel.view.area) < static_cast<int>(panel.box.lines.size())) {
        PostMenuEntryIn(scrollEntry);
    }
}

// --- What stands where

void EndMessage(int place) {
    tPlace& here = Places()[static_cast<std::size_t>(place)];
    if (here.message.id == shownMessage) shownMessage = eMessage::none;
    // Must come before the type is cleared, since IsScrolling reads it. Otherwise the entry knob
    // would stay with a panel that is gone.
    if (place == panelPlace && IsScrolling()) PostMenuEntryInReset();
    here.type = MessageType::none;
}

void Take(tPlace& place) {
    // An empty place is left alone, so callers can take places without asking first.
    if (place.type == MessageType::none) return;
    RemoveManagedView(place.view);
    EndMessage(place.view.unit);
}
void Take(ePlace place) {
    Take(Places()[place]);
}

void TakeAll() {
    for (tPlace& place : Places()) Take(place);
}
// Signs and a progress stay until their owner takes them.
void TakeForInput() {
    for (const ePlace place : {linePlace, panelPlace, secondPlace}) Take(place);
}

// A newer message takes those away that would speak beside it.
void MakeRoom(MessageType type) {
    // A second panel may stand beside an ordinary panel or a help text, but takes away a panel
    // that waits.
    const bool panelWaits = Places()[panelPlace].type == MessageType::panelWaits;
    switch (type) {
        case MessageType::line:
        case MessageType::lineStays:
            Take(panelPlace);
            Take(secondPlace);
            break;
        case MessageType::panel:
        case MessageType::panelStays:
        case MessageType::help:
            Take(linePlace);
            break;
        case MessageType::secondPanel:
            Take(linePlace);
            if (panelWaits) Take(panelPlace);
            break;
        default:
            break;
    }
}

std::chrono::milliseconds TimeOf(const tMessage& message) {
    // A line has its fixed time whatever duration the message carries; only the two kinds of panel
    // bring their own.
    if (message.type == MessageType::line) return lineTime;
    const bool isTimed = message.type == MessageType::panel || message.type == MessageType::secondPanel;
    return isTimed ? message.duration : 0ms;  // 0: it stays
}

bool Stands(const tPlace& place, const tMessage& message) {
    // The texts count too: the same message with another value in it is a new one and is drawn
    // again.
    return place.type == message.type && place.message.id == message.id && place.message.texts == message.texts;
}

void ShowMessage(const tMessage& message) {
    const ePlace number = PlaceOf(message.type);
    const std::string text = ExpandMessage(message);
    // Without a place or a text nothing changes, and what stands there stays.
    if (number == places || text.empty()) return;
    const std::scoped_lock lock(ScreenMgrLock());
    tPlace& place = Places()[number];
    shownMessage = message.id;
    // The same message again is not drawn anew as long as its view can be reset, which avoids
    // flicker when it is repeated quickly. If the view can't be reset, it is set up from the
    // start.
    if (Stands(place, message) && ResetManagedView(place.view)) return;
    RestartScreenSaver();
    EraseFocusView();
    MakeRoom(message.type);
    // Type and box are set before the view is added, because PlaceBox works out the area from
    // them.
    place.type = message.type;
    place.message = message;
    place.box = tMessageBox(text, number == linePlace ? layout::messageLine.Width() : layout::messagePanel.Width());
    AddManagedView(place.view, TimeOf(message));
    DrawView(place.view);
    // Last, since it compares the lines with the area of the view that was just placed.
    if (number == panelPlace) LetKnobScroll(place);
}

void ClearMessage(MessageType type, eMessage message) {
    const std::scoped_lock lock(ScreenMgrLock());
    if (type == MessageType::none || type == MessageType::all) {
        // Without a definite type it is all or nothing: naming the message shown last clears signs
        // and progress along with it, and naming any other clears nothing.
        if (message == eMessage::none || message == shownMessage) TakeAll();
        return;
    }
    const ePlace place = PlaceOf(type);
    if (place == places) return;
    tPlace& here = Places()[place];
    // Several types share a place, so the type must match exactly: clearing a panel leaves a help
    // text there untouched.
    if (here.type == type && (message == eMessage::none || here.message.id == message)) Take(here);
}

// --- Progress

void SetProgress(int percent) {
    const std::scoped_lock lock(ScreenMgrLock());
    tPlace& place = Places()[progressPlace];
    // The exchange stores the new value and returns the old one, so the drawing is skipped when
    // nothing changed. A percentage of 140 counts as 100.
    const int before = std::exchange(percentDone, std::clamp(percent, 0, 100));
    if (place.type == MessageType::progress && before != percentDone) DrawView(place.view);
}

void StartProgress(const tMessage& message) {
    // ShowMessage locks again on the same thread, so this lock must be one that can be taken more
    // than once. SetProgress within EndProgress relies on that too.
    const std::scoped_lock lock(ScreenMgrLock());
    TakeAll();
    // Before the message is shown, or the first drawing would have the bar of the progress before.
    percentDone = 0;
    tMessage shown = message;
    shown.type = MessageType::progress;
    // ShowMessage shows nothing for an empty text, so a progress without words gets a standard
    // one.
    if (shown.id == eMessage::none && shown.texts.empty()) shown.id = eMessage::pleaseWait;
    ShowMessage(shown);
}

void EndProgress(const tMessage& message) {
    const std::scoped_lock lock(ScreenMgrLock());
    // Without a progress on the screen the closing message is dropped as well.
    if (Places()[progressPlace].type != MessageType::progress) return;
    // Draws the full bar once more before it is taken away.
    SetProgress(100);
    Take(progressPlace);
    if (message.id != eMessage::none || !message.texts.empty()) ShowMessage(message);
}

// --- Service

const cServiceEntry service({.place = eService::panel, .name = "status area", .start = [](std::string&) {
                                 hooks::showMessage = ShowMessage;
                                 hooks::clearMessage = ClearMessage;
                                 hooks::startProgress = StartProgress;
                                 hooks::setProgress = SetProgress;
                                 hooks::endProgress = EndProgress;
                                 Views().takenByMessage = FilterForMessages;
                                 for (tPlace& place : Places()) place.type = MessageType::none;
                                 shownMessage = eMessage::none;
                                 // Ties the entry number to TurnText; LetKnobScroll posts the same
                                 // number to give the knob to the panel.
                                 SetDirectEntry({.number = scrollEntry, .turn = {.press = TurnText}, .push = {}});
                                 return true;
                             }});

}  // namespace

eMessage GetStatusMsgId() {
    const std::scoped_lock lock(ScreenMgrLock());
    return shownMessage;
}

bool IsMessageShown(eMessage message) {
    const std::scoped_lock lock(ScreenMgrLock());
    // Looks through all places, so it also finds a message that a later one has replaced in
    // shownMessage. The type is tested because an ended message leaves its id behind.
    return std::ranges::any_of(
        Places(), [&](const tPlace& place) { return place.type != MessageType::none && place.message.id == message; });
}

bool FilterForMessages(const FpInputMsg& message) {
    const std::scoped_lock lock(ScreenMgrLock());
    // Both are read before anything is taken away, since TakeForInput empties the panel and the
    // answer depends on what stood there.
    const bool waits = Places()[panelPlace].type == MessageType::panelWaits,
               isHelp = Places()[panelPlace].type == MessageType::help;
    switch (message.type) {
        case eFpMsg::knobTurn:
            // While the knob scrolls, its turn neither closes the panel nor ends here, so that it
            // reaches TurnText.
            if (message.token == HKNB_ENTRY && IsScrolling()) return false;
            // The turn that met the limit goes on meeting it, and its message would flicker.
            if (shownMessage != eMessage::valueLimited) TakeForInput();
            return waits;
        case eFpMsg::keyDown:
            TakeForInput();
            // The key that closes a waiting panel does nothing else. A help text lets keys
            // through, except HK_MENU_OFF, which then only closes the help.
            return waits || (isHelp && message.token == HK_MENU_OFF);
        case eFpMsg::keyPress:
        case eFpMsg::keyRepeat:
            if (!waits && !isHelp) TakeForInput();  // it may be the held key's own
            return false;
        case eFpMsg::keyHeld:
            // A key that is held takes away waiting panels and help texts too, unlike a press or a
            // repeat.
            TakeForInput();
            return false;
        default:
            return false;
    }
}

}  // namespace orvista
