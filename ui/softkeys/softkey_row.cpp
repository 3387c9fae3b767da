/*
 * Shows the six softkeys of a menu with the title and summary above them, and says what pressing,
 * turning and pushing does for each. ShowSoftkeys copies the new row into `shown`, from which the
 * views take their place and their drawing. SoftkeyPressOf, EntryKnobOf and EntryPushOf turn the
 * same description into bindings, whose handlers rebuild it with SoftkeyOf when they need it. The
 * knob belongs to the softkey whose entry number stands in ctrl::menuEntryIn; pressing a choice or
 * a number moves it there, and the signs on the softkeys follow.
 */
#include "ui/softkeys/softkey_row.h"

#include <algorithm>

#include "controls/menu_texts/common.h"
#include "controls/numeric_control.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/hooks/hooks.h"
#include "settings/channel/sources.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/input/knob_turns.h"
#include "ui/input/press_handlers.h"
#include "ui/input/value_entry.h"
#include "ui/input/view_feedback.h"
#include "ui/items/text_field.h"
#include "ui/readouts/segments.h"
#include "ui/softkeys/choice_popup.h"
#include "ui/softkeys/short_names.h"
#include "ui/softkeys/softkey_drawing.h"
#include "ui/views/layout.h"
#include "ui/views/source_colours.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;
using eLook = tSoftkeyLook;

// The index is the position in the row, which is also the unit of the softkey's view. An entry
// without a row is an empty place.
std::array<tShownSoftkey, softkeyCount> shown;  // under the lock of all drawing

// --- Drawing

// Signals have the colour of their trace.
std::uint8_t ValueColour(const ctrl::cCtrl* control) {
    // Gives null for a missing control as well as for one that isn't an enumeration.
    const auto* choice = dynamic_cast<const ctrl::cEnumBaseCtrl*>(control);
    // Compares the addresses of the tables, not their contents: a setting counts as a signal just
    // when it uses the very table of eChanId. One with a copy of that table would get the common
    // colour.
    if (!choice || choice->Table().data() != Values(eChanId{}).data()) return ink::value;
    const std::uint8_t colour = GetChanLabelStyle(eChanId{choice->Value()});
    return colour == colour::none ? ink::value : colour;
}

// For on/off rows, whose control has to be an enumeration, since the cast isn't checked. The row's
// own test goes first; without one, any value above 0 is on.
bool IsOn(const tShownSoftkey& softkey) {
    const auto* state = static_cast<const ctrl::cEnumBaseCtrl*>(softkey.control);
    return softkey.row->isChecked ? softkey.row->isChecked(state->CurrentMux()) == true : state->Value() > 0;
}

void DrawSoftkey(View& view) {
    const tShownSoftkey& softkey = shown[static_cast<std::size_t>(view.unit)];
    // The view may still be asked to draw when its place has become empty.
    if (!softkey.row) return;
    tSoftkeyLook look{.label = softkey.Label(), .value{}, .valueColour = ValueColour(softkey.control)};
    look.usable = softkey.IsUsable();
    look.pressed = view.highlighted;
    switch (softkey.row->kind) {
        case eSoftkey::submenu:
            look.second = MenuText(softkey.row->second);
            look.value = SymbolText("N");
            break;
        case eSoftkey::action:
            // An action has no value of its own to colour, so its lower line is written like a
            // label.
            look.value = softkey.row->valueText ? softkey.Value() : MenuText(softkey.row->second);
            look.valueColour = ink::text;
            break;
        case eSoftkey::onOff:
            look.box = IsOn(softkey) ? eLook::checked : eLook::unchecked;
            break;
        case eSoftkey::choice:
        case eSoftkey::number:
            // More than one softkey may be turnable, but the knob acts on the one whose entry is
            // selected.
            look.knob = int(ctrl::menuEntryIn.Get()) == softkey.entry ? eLook::turnsNow : eLook::canTurn;
            look.value = softkey.Value();
            // The texts are tried in order: what the row itself says, then the short name, then
            // the formatted value. The short name goes before the formatted value because that one
            // would cut a long name, where this one was chosen to fit.
            if (look.value.empty()) look.value = ShortNameOf(*softkey.control);
            FitTextToWidth(look.value, 0, view.area.Width() - 10);
            if (look.value.empty())
                look.value = FormatCtrlValueToWidth(*softkey.control, view.area.Width() - 10, 0, softkey.row->digits);
            // So that the label doesn't move to the middle, as it does when there is no value.
            if (look.value.empty()) look.value = MenuText(text::none);
            break;
    }
    // The overload that takes a rectangle and a look. It is found through the namespace of its
    // arguments, because the function of the same name here hides it from the ordinary search.
    DrawSoftkey(view.area, look);
}

// The title takes the room that it needs; the rest of the line is the summary's.
constexpr int titleFont = 2, titleGap = 12, summaryFont = 0;
// The title's place and the summary's start both come from here, so they can't overlap. A title of
// 100 pixels that starts at 4 ends at 116 with the gap, but never beyond the right edge of its
// layout place.
int EndOfTitle() {
    const Rect& title = layout::menuTitle;
    return std::min(title.left + GetTextWidth(titleFont, MenuTitle(ctrl::menu)) + titleGap, title.right);
}
Rect TitlePlace(const View&) {
    return MenuTitlePlace();
}
// The whole rest of the line, however short the text is. MenuSummaryPlace tells the part that the
// text really covers.
Rect SummaryPlace(const View&) {
    return {EndOfTitle() + 1, layout::menuHint.right, layout::menuHint.bottom, layout::menuHint.top};
}

void DrawTitle(View& view) {
    std::string title = MenuTitle(ctrl::menu);
    // Needed for a title so long that EndOfTitle stopped at the edge of the layout place.
    FitTextToWidth(title, titleFont, view.area.Width());
    DrawText(title, ink::text, 0, view.area.left, view.area.bottom - 1, titleFont, kDrawingPlane);
}

// The segment that is shown has this place before it.
void DrawSummary(View& view) {
    // Serves both summary views, which differ in when they are drawn, not in what they show.
    std::string summary = MenuSummary(ctrl::menu);
    FitTextToWidth(summary, summaryFont, view.area.Width());
    DrawTextInRect(summary, view.area, {.across = Align::end}, ink::text, colour::none, summaryFont, kDrawingPlane);
}
// The summary gives way to a segment and to an entry field, which want the same place.
const cRule hasSummary =
    rules::All(rules::IsNot(ctrl::menu, eMenuId::off), rules::Not(&tellsSegment), rules::Not(&hasEntryField));
const cRule counts = rules::When([] { return DoesSummaryCount(ctrl::menu); }, {&ctrl::menu});
// The two rules exclude each other, so one view at most stands in the shared place. The still one
// is drawn when something it reads changes, the counting one also every 400 ms.
const cRule hasStillSummary = rules::All(&hasSummary, rules::Not(&counts)),
            hasCounts = rules::All(&hasSummary, &counts);

// Wider than hasSummary: title and softkeys stay when a segment or an entry field takes the
// summary's place.
const cRule whileMenuShown = rules::IsNot(ctrl::menu, eMenuId::off);

// An empty place belongs to whoever else stands there.
Rect Place(const View& view) {
    return shown[static_cast<std::size_t>(view.unit)].row ? layout::Softkey(view.unit) : Rect{};
}

// The unit of these views is a position from 0 to 5, not a channel; Place and DrawSoftkey use it
// as an index into `shown`.
View MakeSoftkeyView(int position) {
    return {.place = Place, .rule = &whileMenuShown, .unit = position, .draw = DrawSoftkey};
}
// One for each position, in order. With a larger softkeyCount the views not listed here would have
// no drawing function.
View softkeyViews[softkeyCount] = {MakeSoftkeyView(0), MakeSoftkeyView(1), MakeSoftkeyView(2),
                                   MakeSoftkeyView(3), MakeSoftkeyView(4), MakeSoftkeyView(5)};
View titleView{.place = TitlePlace, .rule = &whileMenuShown, .draw = DrawTitle, .reads = {&ctrl::menu}};
const cViewList softkeyList{std::span<View>(softkeyViews)};
// What it reads comes later, from ConnectSummary.
View summaryView{.place = SummaryPlace, .rule = &hasStillSummary, .draw = DrawSummary};
View countsView{.place = SummaryPlace,
                .rule = &hasCounts,
                .draw = DrawSummary,
                .manage = {.mode = eViewMode::periodic, .period = 400ms}};
const cViewList titleList{&titleView, &summaryView, &countsView};

// Collects the settings that the softkey's picture depends on; whatever the drawing uses has to be
// in here, or the softkey would go on showing an old state.
std::vector<ctrl::Parent> ReadsOf(const tShownSoftkey& softkey) {
    // For the knob's sign, which changes on the old softkey and on the new one when the knob
    // moves.
    std::vector<ctrl::Parent> reads{&ctrl::menuEntryIn};
    if (softkey.control) reads.emplace_back(softkey.control);
    // The label then names a second setting too.
    if (softkey.row && *softkey.row->labelAgain.text) reads.push_back(softkey.row->again);
    if (softkey.row) reads.insert(reads.end(), softkey.row->reads.begin(), softkey.row->reads.end());
    std::vector<ctrl::cCtrl*> settings;
    // A change in the rule's settings may turn the softkey grey or back. The unit picks the ones
    // that belong to this softkey.
    if (softkey.row && softkey.row->usable) softkey.row->usable->CollectControls(settings, softkey.unit);
    reads.insert(reads.end(), settings.begin(), settings.end());
    return reads;
}

// --- Pressing and turning

tShownSoftkey SoftkeyOf(const Binding& binding) {
    // Undoes what the functions at the end put into a binding. It holds where binding.value is the
    // menu entry, so not for submenus and actions, whose value is something else.
    return {binding.softkey, binding.control, binding.unit, binding.value};
}

void OpenList(const Binding& binding) {
    const tShownSoftkey softkey = SoftkeyOf(binding);
    // The title is worked out whenever the list asks for it, from a copy of the softkey, so it
    // doesn't depend on the binding living on.
    OpenChoicePopup({.control = binding.control,
                     .position = binding.secondValue,
                     .title = [softkey] { return softkey.Label(); },
                     .isChecked = softkey.row->isChecked,
                     .text = softkey.row->choiceText,
                     .onlyPossible = softkey.row->target.onlyPossible,
                     .lines = softkey.row->lines});
}

// Opens its list, or goes on in the one that is open. A grey one's list can only be read.
void PressChoice(const Binding& binding) {
    const tShownSoftkey softkey = SoftkeyOf(binding);
    // Leaves before the knob is moved or a value is changed.
    if (!softkey.IsUsable()) return OpenList(binding);
    if (softkey.AwaitsMaster()) {
        // The setting waits for its master to be switched on. This press does that and leaves the
        // value alone.
        SetControl(*binding.softkey->master, 1.0);
    } else if (IsChoicePopupOpen(binding.control)) {
        // The first press opens the list, the next ones move on in it: by the row's own function
        // if it has one, else by one step. The cast gives both branches the type void.
        binding.softkey->choose ? binding.softkey->choose(binding) : void(binding.control->Step(1, true));
    }
    // From now on the knob turns this setting. The list is opened last, after the value has
    // changed.
    ctrl::menuEntryIn.Set(eEntryInputDeviceId{binding.value});
    OpenList(binding);
}

void TurnChoice(const Binding& binding) {
    // A turn that switches the master on doesn't step the value as well.
    SoftkeyOf(binding).AwaitsMaster() ? SetControl(*binding.softkey->master, 1.0) : StepCtrl(binding);
    OpenList(binding);
}

// A list shows by itself what it could offer at other times.
bool HasChoice(const Binding& binding) {
    // The check for softkeys without a list: if there is nothing to choose, the user is told why
    // and the handler stops.
    if (binding.control->HasChoice()) return true;
    hooks::showMessage({binding.control->Refusal()});
    return false;
}

void PressOnOff(const Binding& binding) {
    if (HasChoice(binding)) CycleCtrlValue(binding);
}

void SetToZero(const Binding& binding) {
    SetControl(*binding.control, 0.0);
}

// With the knob on it already, it goes to fine steps, to another quantity or to 0.
void PressNumber(const Binding& binding) {
    if (!HasChoice(binding)) return;
    // For numbers binding.value is the entry, as SoftkeyPressOf left it.
    const bool isTurned = int(ctrl::menuEntryIn.Get()) == binding.value;
    if (isTurned && binding.second) {
        // A second setting goes before zeroing if a row should have both. The first press gets to
        // neither: it just takes the knob.
        binding.second->Step(1, true);
    } else if (isTurned && binding.softkey->isZeroed) {
        SetToZero(binding);
    } else {
        SelectMenuEntry(binding);
    }
}

// Whether the line that the list stands at leads to another list.
bool IsAtOpeningLine(const tSoftkey& row) {
    // Needs both the lines and a function that can follow them. The lines are fetched anew because
    // the current one moves with the setting; if none is current, the answer is no.
    if (!row.lines || !row.choose) return false;
    const std::vector<tListLine> lines = row.lines();
    const auto current = std::ranges::find_if(lines, &tListLine::current);
    return current != lines.end() && current->opens;
}

// Opens the list; takes what it stands at. One with boxes stays open: several may be wanted.
void PushChoice(const Binding& binding) {
    const tSoftkey& row = *binding.softkey;
    // Three cases. A closed list is opened. An open one at an ordinary line is closed, and the
    // value stays, since turning has set it already. At a line that opens another list, or in a
    // list with boxes, the row's function is called first and the list is then opened again.
    const bool isOpen = IsChoicePopupOpen(binding.control),
               goesOn = isOpen && (IsAtOpeningLine(row) || (row.isChecked && row.choose));
    if (goesOn) row.choose(binding);
    isOpen && !goesOn ? CloseChoicePopup() : OpenList(binding);
}

// From nanoseconds to seconds: equal steps would never arrive.
bool SpansDecades(const ctrl::cContCtrl& number) {
    // From 5 ns to 50 s the ratio is 10 to the 10th, so yes; from 1 to 100 it is 100, so no. A
    // lower limit of 0 or less has no ratio and is ruled out before the division. Sequences have
    // their own steps and don't need this.
    const ctrl::Limits& limits = number.GetLimits();
    return number.Stepping() != ctrl::eStepping::sequence && limits.min > 0 && limits.max / limits.min > 1000;
}

// The pod takes the user's level in place of its logic family's.
void TurnPodThreshold(const Binding& binding) {
    // The level shown is just the starting point; the new one is written to the source. At 1.40
    // with a step of 0.01, 3 knob steps give 1.43. The control must be a cF64Ctrl, because the
    // cast isn't checked.
    const auto& level = static_cast<const ctrl::cF64Ctrl&>(*binding.control);
    ctrl::SetSourceTrigLevel(*binding.softkey->target.levelOf,
                             level + GetKnobSteps(binding) * level.GetLimits().Step());
}

// The first match wins, so the order counts: the row's own function, then thresholds of digital
// sources, then choices, then numbers with a second setting. Such a number is turned with
// StepScaleKnob even if it spans decades.
tPressHandler TurnOf(const tSoftkey& row, const ctrl::cCtrl& control) {
    if (row.turn) return row.turn;
    if (row.target.levelOf && kDigitalBits.IsMember(*row.target.levelOf)) return TurnPodThreshold;
    if (row.kind == eSoftkey::choice) return TurnChoice;
    if (row.again.control || row.again.family) return StepScaleKnob;
    const auto* number = dynamic_cast<const ctrl::cContCtrl*>(&control);
    return number && SpansDecades(*number) ? StepDigitsKnob : StepCtrl;
}

// A fast hand gets from one limit to the other in some 100 turns.
int FastestTurn(tPressHandler turn, const ctrl::cCtrl& control) {
    // The factor by which a quick turn may be multiplied. It is worked out for linear numbers
    // turned by StepCtrl: 0 to 2000 in steps of 1 gives 2000 / 100 = 20. Short ranges stay at 1,
    // and long ones stop at 100.
    if (turn == StepDigitsKnob) return 50;
    const auto* number = dynamic_cast<const ctrl::cContCtrl*>(&control);
    if (turn != StepCtrl || !number || number->Stepping() != ctrl::eStepping::linear) return 1;
    const ctrl::Limits& limits = number->GetLimits();
    // A step of 0 would divide by zero.
    return limits.Step() > 0 ? static_cast<int>(std::clamp((limits.max - limits.min) / limits.Step() / 100, 1.0, 100.0))
                             : 1;
}

}  // namespace

Rect MenuTitlePlace() {
    return {layout::menuTitle.left, EndOfTitle(), layout::menuTitle.bottom, layout::menuTitle.top};
}

// Empty when nothing is told, so that others can use the line.
Rect MenuSummaryPlace() {
    const Rect& line = layout::menuHint;
    if (!EvaluateAvailRule(&hasSummary)) return {};
    const int width = GetTextWidth(summaryFont, MenuSummary(ctrl::menu));
    // The left edge is part of the rectangle, hence the 1: with the right edge at 600 and a width
    // of 80 it goes from 521 to 600. A longer text stops behind the title.
    return width == 0 ? Rect{}
                      : Rect{std::max(line.right - width, EndOfTitle()) + 1, line.right, line.bottom, line.top};
}

void ConnectSummary() {
    std::vector<ctrl::Parent> reads = ReadsOfSummaries();
    reads.emplace_back(&ctrl::menu);
    SmSetViewReads(countsView, reads);
    // The vector is moved in the second call, so that one has to stay last.
    SmSetViewReads(summaryView, std::move(reads));
}

// Holds the lock to the end, because drawing reads `shown` too and mustn't meet a row that is half
// changed.
void ShowSoftkeys(const std::array<tShownSoftkey, softkeyCount>& softkeys) {
    const std::scoped_lock lock(ScreenMgrLock());
    for (std::size_t position = 0; position < softkeys.size(); ++position) {
        // A softkey that stays the same is neither connected nor drawn again.
        if (shown[position] == softkeys[position]) continue;
        // Goes first: the view finds its place and its contents through this entry.
        shown[position] = softkeys[position];
        SmSetViewReads(softkeyViews[position], ReadsOf(softkeys[position]));
        SmUpdateView(softkeyViews[position]);
        UpdateEntryField();
        SmUpdateView(summaryView);
    }
    // After the loop, when the whole new row is there: tells whether the list's setting still
    // stands at the position where the list was opened.
    KeepChoicePopup([](const ctrl::cCtrl* control, int position) {
        return shown[static_cast<std::size_t>(position)].control == control;
    });
}

Binding SoftkeyPressOf(const tShownSoftkey& softkey, int position) {
    // An empty place gets a binding without a handler.
    if (!softkey.row) return {};
    // Relies on the codes of the six softkeys following one another. The position goes along as
    // secondValue, where OpenList looks for it.
    Binding binding{.token = SOFTKEY1 + position,
                    .rule = softkey.row->usable,
                    .unit = softkey.unit,
                    .control = softkey.control,
                    .value = softkey.entry,
                    .secondValue = position,
                    .softkey = softkey.row,
                    .view = &softkeyViews[position]};
    switch (softkey.row->kind) {
        case eSoftkey::submenu:
            binding.press = ShowKeyMenu;
            // ShowKeyMenu gets the menu to open in place of the entry.
            binding.value = int(softkey.Submenu());
            break;
        case eSoftkey::action:
            binding.value = softkey.row->value;
            // An action without a handler of its own goes to PressCtrl.
            binding.press = softkey.row->target.press ? softkey.row->target.press : PressCtrl;
            break;
        case eSoftkey::onOff:
            binding.press = softkey.row->choose ? softkey.row->choose : PressOnOff;
            break;
        case eSoftkey::choice:
            binding.press = PressChoice;
            break;
        case eSoftkey::number:
            binding.press = PressNumber;
            // The setting that another press steps when the knob is here already; null if the row
            // has none, which PressNumber checks.
            binding.second = ControlOf(softkey.row->again, softkey.unit);
            break;
    }
    return binding;
}

Binding EntryKnobOf(const tShownSoftkey& softkey) {
    if (!softkey.row || !softkey.control) return {};
    // Worked out first, because the highest speed depends on the handler as well as on the number.
    const tPressHandler turn = TurnOf(*softkey.row, *softkey.control);
    return {.token = HKNB_ENTRY,
            .rule = softkey.row->usable,
            .unit = softkey.unit,
            .control = softkey.control,
            .press = turn,
            .value = softkey.entry,
            .fastest = FastestTurn(turn, *softkey.control),
            .second = ControlOf(softkey.row->again, softkey.unit),
            .secondValue = softkey.row->position,
            .softkey = softkey.row,
            .view = &softkeyViews[softkey.row->position]};
}

Binding EntryPushOf(const tShownSoftkey& softkey) {
    if (!softkey.row || !softkey.control) return {};
    // Stays without a handler for a number that has no second setting and isn't zeroed: pushing
    // the knob then does nothing.
    Binding binding{.token = PK_ENTRY,
                    .unit = softkey.unit,
                    .control = softkey.control,
                    .value = softkey.entry,
                    .secondValue = softkey.row->position,
                    .softkey = softkey.row,
                    .view = &softkeyViews[softkey.row->position]};
    if (softkey.row->kind == eSoftkey::choice) {
        binding.press = PushChoice;
    } else if (ctrl::cCtrl* other = ControlOf(softkey.row->again, softkey.unit)) {
        // The second setting takes the place of the first, because CycleCtrlValue works on
        // binding.control. PressNumber reaches the same setting through binding.second.
        binding.control = other;
        binding.press = CycleCtrlValue;
    } else if (softkey.row->isZeroed) {
        binding.press = SetToZero;
    }
    return binding;
}

}  // namespace orvista
