// What the hard keys, the knobs and the instrument's own events do.

#include <vector>

#include "controls/engine.h"
#include "hardware/records/run_state.h"
#include "runtime/hooks/hooks.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_channels.h"
#include "settings/digital/digital_controls.h"
#include "settings/display/display_controls.h"
#include "settings/display/drawing_order.h"
#include "settings/marker/marker_controls.h"
#include "settings/mask/mask_controls.h"
#include "settings/math/math_controls.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/search/search_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "settings/wavegen/wavegen_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"
#include "ui/input/dispatcher.h"
#include "ui/input/key_bindings.h"
#include "ui/input/press_handlers.h"
#include "ui/input/value_entry.h"
#include "ui/items/intensity_dial.h"
#include "ui/menus/files.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/printing.h"
#include "ui/readouts/turned_value.h"
#include "ui/state/navigation.h"
#include "ui/state/trigger_level.h"

namespace orvista {
namespace {

using namespace ctrl;

// --- Run control

// Who ended a remote program's acquisition with it meant Stop, though that one has stopped by itself by now.
void OnRunStopKey(const Binding&) {
    // With runMode at stopped and no operation ended by the key, this sets running. If the key has
    // ended an operation, it sets deepStop even though runMode may read stopped already; without
    // that test the same press would start a new run.
    const bool starts = !HasEndedOperation() && runMode == eRunMode::stopped;
    runMode.Set(starts ? eRunMode::running : eRunMode::deepStop);
}

// A run that was started anew meanwhile goes on.
void OnAcquisitionDone(const Binding&) {
    StopCapturedRun();
}

void OnProbePower(const Binding&) {
    // The event has a single token for all probes, so no channel can be named.
    RaiseBadProbe(eChanId::none, eProbeFault::tooMuchCurrent);
}

// --- What a knob works on, where that depends on other settings

void TurnTriggerLevel(const Binding& binding) {
    // The table's row is constant, so the control that is found now goes into a copy. The copy
    // keeps the other fields, such as the 4 steps of a fast turn.
    Binding level = binding;
    level.control = TriggerLevel();
    // Null means that there is no level to turn at present; the knob then does nothing.
    if (level.control) StepCtrl(level);
}

// Translates the cursor selection into the control that a turn moves: a single marker, or a pair
// by way of its dual control. TurnMarker and TurnedBy both ask here, so that the control turned
// and the one reported are the same. A new selection needs its case here, or the knob stops
// working for it.
cF64Ctrl* SelectedMarkers(eMarkerSelect axis) {
    switch (axis) {
        case eMarkerSelect::x1:
            return &marker1X;
        case eMarkerSelect::x2:
            return &marker2X;
        case eMarkerSelect::x1x2:
            return &markerDualX;
        case eMarkerSelect::y1:
            return &marker1Y;
        case eMarkerSelect::y2:
            return &marker2Y;
        case eMarkerSelect::y1y2:
            return &markerDualY;
    }
    // For a selection that is none of the cases; TurnMarker tests for it and TurnedBy passes it
    // on.
    return nullptr;
}

void TurnMarker(const Binding& binding) {
    // A copy for the same reason as in TurnTriggerLevel: only the control differs from the row in
    // the table.
    Binding marker = binding;
    marker.control = SelectedMarkers(markerSelect);
    if (marker.control) StepCtrl(marker);
}

// A row's `bound` is a plain function pointer without arguments, so the mode to compare with has
// to be a template argument. Each mode named in a row gets a function of its own.
template <eMuxKnobMode mode>
bool MuxTurns() {
    return muxKnobMode == mode;
}
// Made like MuxTurns. The setting has one value at a time, so at most one of these rows holds;
// when none does, the row without a condition that stands before them is left, and it asks the
// user to choose an action.
template <eQuickAction action>
bool QuickActionIs() {
    return quickActionMode == action;
}
// Below a table, the zoomed window is the main one.
bool IsZoomed() {
    // Rows with this condition stand after the plain ones for the same knob, and so put dlydScale
    // and dlydDelay in the place of mainScale and mainDelay while it holds.
    return zoomMode == eState::on && !IsTableShown();
}

// The board to draw on has the two position knobs.
bool IsDrawing() {
    // For HKNB_TIMEPOS this row stands after the zoomed one, so drawing wins when both conditions
    // hold.
    return menu == menus::pastimes;
}

// What a fast turn moves is a good part of a division, whether the steps are fine or coarse.
constexpr int finely = 20, coarsely = 4;

// A row holds its menu as an int. The unit counts on from the first menu of a family: channel1
// with unit 2 is the third channel's menu, so the numbers of the channel menus must follow one
// another.
int Menu(eMenuId menu, int unit = 0) {
    return static_cast<int>(menu) + unit;
}

// --- Rows

// Its trace comes before the others even when it is on already.
void PressChannelKey(const Binding& binding) {
    // Units count from 0, so the second channel's row gives ch1 + 1. Whether the channel is on is
    // read here, before ToggleShownCtrl can change it.
    BringChanToFront(eChanId::ch1 + binding.control->Unit(), bool(chanOn[binding.control->Unit()]));
    ToggleShownCtrl(binding);
}

void PressDigitalKey(const Binding& binding) {
    // Passes on the state from before the press, as HandleCtrlKeyMsg works on this same control
    // next.
    BringChanToFront(GetSelectedDigitalChan(), bool(digitalState));
    HandleCtrlKeyMsg(binding);
    // What follows from the key's change is settled here, before the selected channel is asked for
    // again. Without this step the next line could still get the answer for the state before the
    // press.
    ResolveCtrlSys();
    selDigChan.Set(GetSelectedDigitalChan());  // the menu begins with the channel that the position knob moves
}

void PressGeneratorKey(const Binding& binding) {
    // Leaves before the control is touched: on a model without a generator the key does nothing
    // but show the message.
    if (!PlatformProfile().waveGenerator) return hooks::showMessage({eMessage::notOnThisModel});
    ToggleShownCtrl(binding);
}

void PressSerialKey(const Binding& binding) {
    // Asks whether decoding could be switched on before doing anything, so a refused press changes
    // neither the setting nor the menu.
    if (!serialDecodeMasterState.Allows(eState::on)) return hooks::showMessage({eMessage::notAvailable});
    HandleCtrlKeyMsg(binding);
}
// The cursors may have taken the place of measurements that are still there.
void PressMeasureKey(const Binding& binding) {
    // The first slot alone tells whether there are measurements at all. Without any, measMode
    // stays as it is and the press just shows the menu.
    const bool isInstalled = meas1Alg != eMeasType::none;  // they fill the slots from the first one on
    if (isInstalled && measMode != eMeasMode::quickMeasure) measMode.Set(eMeasMode::quickMeasure);
    ShowKeyMenu(binding);
}

void PressMathKey(const Binding& binding) {
    // f1 goes with funcOn[0], which is also the control of this key's row. It is read before
    // HandleCtrlKeyMsg can change it.
    BringChanToFront(eChanId::f1, bool(funcOn[0]));
    HandleCtrlKeyMsg(binding);
}

void PressReferenceKey(const Binding& binding) {
    // The selection counts from 0 as well: a value of 2 gives r1 + 2, the third memory. The flag
    // passed on is the one that all memories share.
    BringChanToFront(eChanId::r1 + static_cast<int>(wfmMemSel.Get()), bool(wfmMemMasterState));
    HandleCtrlKeyMsg(binding);
}

// Writes the eight rows of each of the four channels by adding n to the first one's tokens. This
// needs the tokens of each kind to follow one another: HK_CH1MODE + 2 has to be the third
// channel's key, and EVT_CH1OVERLOAD + 2 its overload event.
void AddChannels(std::vector<Binding>& rows) {
    for (int n = 0; n < 4; ++n) {
        // Clockwise lowers the scale, which makes the trace larger, and lowers the offset, which
        // moves it up. A push of the scale knob toggles the same vernier that its turn is given as
        // `second`.
        const Binding channel[] = {
            {.token = HK_CH1MODE + n,
             .control = &chanOn[n],
             .press = PressChannelKey,
             .value = Menu(eMenuId::channel1, n)},
            {.token = HKNB_CH1VOLT + n,
             .control = &chanScale[n],
             .press = StepScaleKnob,
             .clockwiseLowers = true,
             .second = &chanVernier[n]},
            {.token = HKNB_CH1POS + n,
             .control = &chanOffset[n],
             .press = StepCtrl,
             .clockwiseLowers = true,
             .fastest = coarsely,
             .tell = ShowTurnedValue},
            {.token = PK_CH1VOLT + n, .control = &chanVernier[n], .press = ToggleCtrl, .tell = ShowTurnedValue},
            {.token = PK_CH1POS + n, .control = &chanOffset[n], .press = PressCtrl, .tell = ShowTurnedValue},
            {.token = EVT_CH1PROBE + n, .control = &chanProbeChg[n], .press = PressCtrl},
            {.token = EVT_CH1PROBE_INT + n, .control = &chanProbeInt[n], .press = PressCtrl},
            {.token = EVT_CH1OVERLOAD + n, .control = &chanOverload[n], .press = PressCtrl},
        };
        // The rows are copied, so the array may end with each pass; the controls they point to
        // live elsewhere.
        rows.insert(rows.end(), std::begin(channel), std::end(channel));
    }
}

// The shared scale and position knobs work on one function or memory, the one that its menu shows.
template <int unit>
bool MuxTurnsMemory() {
    // The mode says that the knobs work on a memory, the selection says on which. With the
    // selection at 2 only the function for unit 2 holds, so one of the four sets of rows is in
    // force.
    return muxKnobMode == eMuxKnobMode::reference && static_cast<int>(wfmMemSel.Get()) == unit;
}
// The lower right pair of knobs turns one of several signals.
void AddMuxKnobs(std::vector<Binding>& rows, cCtrl& scale, cCtrl& vernier, cCtrl& offset, bool (*bound)()) {
    // Adds four rows, a turn and a push for each of the two knobs. All share one condition, so
    // both knobs pass from one signal to another together.
    rows.push_back({.token = HKNB_MUX_SCALE,
                    .control = &scale,
                    .press = StepScaleKnob,
                    .clockwiseLowers = true,
                    .second = &vernier,
                    .bound = bound});
    rows.push_back({.token = HKNB_MUX_POS,
                    .control = &offset,
                    .press = StepCtrl,
                    .clockwiseLowers = true,
                    .fastest = coarsely,
                    .tell = ShowTurnedValue,
                    .bound = bound});
    rows.push_back(
        {.token = PK_MUX_SCALE, .control = &vernier, .press = ToggleCtrl, .tell = ShowTurnedValue, .bound = bound});
    // A push goes to the same offset that a turn steps, but through PressCtrl, as with the
    // channels' own position knobs.
    rows.push_back(
        {.token = PK_MUX_POS, .control = &offset, .press = PressCtrl, .tell = ShowTurnedValue, .bound = bound});
}

void AddMemories(std::vector<Binding>& rows) {
    // The loop can't form a template argument from n, so the functions are listed. Their order
    // must be that of the controls: entry 2 has to test for the memory whose scale is
    // wfmMemYScale[2], or the knobs would move another trace than the selected one.
    constexpr bool (*selected[])() = {MuxTurnsMemory<0>, MuxTurnsMemory<1>, MuxTurnsMemory<2>, MuxTurnsMemory<3>};
    for (int n = 0; n < 4; ++n) AddMuxKnobs(rows, wfmMemYScale[n], wfmMemYVernier[n], wfmMemYOffset[n], selected[n]);
}

template <int unit>
bool MuxTurnsFunction() {
    // Unit 0 stands for f1, unit 1 for any other selection. With f1 selected, unit 0 compares true
    // with true and holds, unit 1 compares true with false and doesn't; with another selection it
    // is the reverse. So in math mode exactly one of the two holds.
    return muxKnobMode == eMuxKnobMode::math && (funcSel == eFuncSel::f1) == (unit == 0);
}
void AddFunctions(std::vector<Binding>& rows) {
    constexpr bool (*selected[])() = {MuxTurnsFunction<0>, MuxTurnsFunction<1>};
    // Here too the place in the list has to match the index of the controls.
    for (int n = 0; n < 2; ++n) AddMuxKnobs(rows, funcScale[n], funcVernier[n], funcOffset[n], selected[n]);
}

// clang-format off
const Binding singleRows[] = {
    // Run control
    {.token = HK_RUN_STOP, .press = OnRunStopKey},
    {.token = HK_SINGLE, .control = &runMode, .press = PressCtrl, .value = int(eRunMode::single)},
    {.token = HK_AUTOSCALE, .control = &autoscale, .press = PressShownCtrl, .value = Menu(eMenuId::autoscale)},
    {.token = HK_CLEAR_DISP, .control = &dispClear, .press = PressCtrl},
    {.token = EVT_ACQ_DONE, .press = OnAcquisitionDone},
    {.token = EVT_PLL, .control = &pllEvent, .press = PressCtrl},
    {.token = EVT_PROBE_POWER, .press = OnProbePower},
    {.token = EVT_WAVEGEN_OVERLOAD, .control = &wavegenOverload, .press = PressCtrl, .value = 1},

    // Horizontal
    {.token = HK_HORIZONTAL, .press = ShowKeyMenu, .value = Menu(eMenuId::horizontal)},
    {.token = HK_ZOOM, .control = &zoomMode, .press = ToggleCtrl},
    {.token = HKNB_TIMESDIV, .control = &mainScale, .press = StepScaleKnob, .clockwiseLowers = true,
     .second = &timeVernier},
    {.token = HKNB_TIMESDIV, .control = &dlydScale, .press = StepScaleKnob, .clockwiseLowers = true,
     .second = &timeVernier, .bound = IsZoomed},
    // Positions follow the hand: clockwise, traces go up and to the right, the zoom window goes to the right.
    {.token = HKNB_TIMEPOS, .control = &mainDelay, .press = StepCtrl, .clockwiseLowers = true, .fastest = finely},
    {.token = HKNB_TIMEPOS, .control = &dlydDelay, .press = StepCtrl, .fastest = finely, .bound = IsZoomed},
    {.token = HKNB_TIMEPOS, .control = &etchX, .press = StepCtrl, .fastest = coarsely, .bound = IsDrawing},
    {.token = PK_TIMESDIV, .control = &timeVernier, .press = ToggleCtrl, .tell = ShowTurnedValue},
    {.token = PK_TIMEPOS, .control = &mainDelay, .press = PressCtrl},
    {.token = PK_TIMEPOS, .control = &dlydDelay, .press = PressCtrl, .bound = IsZoomed},
    {.token = HK_SEARCH, .control = &searchState, .press = ToggleShownCtrl, .value = Menu(eMenuId::search)},
    {.token = HK_NAVIGATE, .press = ShowKeyMenu, .value = Menu(eMenuId::navigate)},
    {.token = HK_NAV_LEFT, .press = PressNavigateBack},
    {.token = HK_NAV_STOP, .press = PressNavigatePlay},
    {.token = HK_NAV_RIGHT, .press = OnNavigatePush},

    // Trigger
    {.token = HK_TRIGGER, .press = ShowKeyMenu, .value = Menu(eMenuId::trigger)},
    {.token = HK_MODE_CPLG, .press = ShowKeyMenu, .value = Menu(eMenuId::modeCoupling)},
    {.token = HK_FORCE_TRIG, .control = &trigForceTrigger, .press = PressCtrl},
    {.token = HKNB_TRIG_LEVEL, .press = TurnTriggerLevel, .fastest = coarsely},
    {.token = PK_TRIG_LEVEL, .control = &trigLevelAutoset, .press = PressCtrl},

    // Other sources
    {.token = HK_DIGMODE, .control = &digitalState, .press = PressDigitalKey, .value = Menu(eMenuId::digital)},
    {.token = HK_MATH, .control = &funcOn[0], .press = PressMathKey, .value = Menu(eMenuId::math)},
    {.token = HK_REF_WFM, .control = &wfmMemMasterState, .press = PressReferenceKey, .value = Menu(eMenuId::reference)},
    {.token = HK_SERIAL_DECODE, .control = &serialDecodeMasterState, .press = PressSerialKey,
     .value = Menu(eMenuId::serialDecode)},
    {.token = HKNB_MUX_SCALE, .control = &digitalTraceSize, .press = StepCtrl, .bound = MuxTurns<eMuxKnobMode::digital>},
    {.token = HKNB_MUX_POS, .control = &digitalBitPosition, .press = StepCtrl, .bound = MuxTurns<eMuxKnobMode::digital>},
    {.token = HKNB_MUX_POS, .control = &serialRowPosition, .press = StepCtrl,
     .bound = MuxTurns<eMuxKnobMode::serial>},
    {.token = PK_MUX_POS, .control = &serialRowPosition, .press = PressCtrl,
     .bound = MuxTurns<eMuxKnobMode::serial>},
    {.token = HK_WAVEGEN, .control = &wavegenMode, .press = PressGeneratorKey, .value = Menu(eMenuId::waveGenerator)},

    // Measuring and showing
    {.token = HK_MEASURE, .press = PressMeasureKey, .value = Menu(eMenuId::measure)},
    {.token = HK_CURSORS, .control = &measMode, .press = ToggleShownCtrl, .value = Menu(eMenuId::cursors)},
    {.token = HK_ANALYZE, .press = ShowKeyMenu, .value = Menu(eMenuId::analyze)},
    {.token = HK_ACQUIRE, .press = ShowKeyMenu, .value = Menu(eMenuId::acquire)},
    {.token = HK_DISPLAY, .press = ShowKeyMenu, .value = Menu(eMenuId::display)},
    {.token = HKNB_CURSORS, .press = TurnMarker, .fastest = finely, .tell = ShowTurnedMarkers},
    {.token = PK_CURSORS_SEL, .control = &markerSelect, .press = CycleCtrlValue},
    {.token = HKNB_WFM_INTENSITY, .control = &traceInten, .press = StepCtrl, .fastest = coarsely},
    {.token = HK_WFM_INTENSITY, .press = PressIntensity},
    {.token = PK_WFM_INTENSITY, .press = PressIntensity},
    {.token = HK_LABEL, .control = &labels, .press = ToggleShownCtrl, .value = Menu(eMenuId::label)},

    // Files and the instrument itself
    {.token = HK_SAVE_RECALL, .press = ShowKeyMenu, .value = Menu(eMenuId::saveRecall)},
    {.token = HK_PRINT, .press = ShowKeyMenu, .value = Menu(menus::print)},
    {.token = HK_DFLT_SETUP, .control = &defaultSetup, .press = PressShownCtrl, .value = Menu(eMenuId::defaultOrErase)},
    {.token = HK_UTILITY, .press = ShowKeyMenu, .value = Menu(eMenuId::utility)},
    {.token = HK_HELP, .press = ShowKeyMenu, .value = Menu(eMenuId::start)},
    {.token = HK_MENU_OFF, .press = ReturnToPreviousMenu},

    // The key that the user has chosen an action for
    {.token = HK_QUICK_ACTION, .press = ShowNotice, .value = int(eMessage::chooseQuickAction)},
    {.token = HK_QUICK_ACTION, .press = OnSaveFile, .bound = QuickActionIs<eQuickAction::save>},
    {.token = HK_QUICK_ACTION, .press = OnRecallFile, .bound = QuickActionIs<eQuickAction::recall>},
    {.token = HK_QUICK_ACTION, .press = OnPrint, .bound = QuickActionIs<eQuickAction::print>},
    {.token = HK_QUICK_ACTION, .control = &measAll, .press = PressCtrl, .bound = QuickActionIs<eQuickAction::measureAll>},
    {.token = HK_QUICK_ACTION, .control = &resetMeasStats, .press = PressCtrl,
     .bound = QuickActionIs<eQuickAction::resetMeasurements>},
    {.token = HK_QUICK_ACTION, .control = &maskTestResetStats, .press = PressCtrl,
     .bound = QuickActionIs<eQuickAction::resetMask>},
    {.token = HK_QUICK_ACTION, .control = &freezeWfmDisp, .press = PressCtrl,
     .bound = QuickActionIs<eQuickAction::freezeDisplay>},
    {.token = HK_QUICK_ACTION, .control = &trigSweepMode, .press = CycleCtrlValue, .tell = ShowTurnedValue,
     .bound = QuickActionIs<eQuickAction::triggerMode>},
    {.token = HK_QUICK_ACTION, .control = &dispClear, .press = PressCtrl,
     .bound = QuickActionIs<eQuickAction::clearDisplay>},
};
// clang-format on

}  // namespace

// Most knobs have their control in the row that BindingOf finds. The trigger level and the cursor
// knob have none there, as their handlers look it up at each turn, so these two are known by their
// handler and the same lookup is made here. A further handler of this kind needs its own line, or
// the answer would be null.
const cCtrl* TurnedBy(eToken knob) {
    const Binding& binding = BindingOf(knob);
    if (binding.press == TurnTriggerLevel) return TriggerLevel();
    if (binding.press == TurnMarker) return SelectedMarkers(markerSelect);
    return binding.control;
}

std::span<const Binding> KeyTable() {
    // Built at the first call and then left alone. BindingOf hands out references to these rows,
    // and a vector that grew later could move them and leave those references dangling.
    static const std::vector<Binding> rows = [] {
        std::vector<Binding> all(std::begin(singleRows), std::end(singleRows));
        AddChannels(all);
        // Has to come after AddChannels: the first channel's own row for this knob has no
        // condition and, standing later, would win even while the board is shown.
        all.push_back({.token = HKNB_CH1POS,
                       .control = &etchY,
                       .press = StepCtrl,
                       .clockwiseLowers = true,
                       .fastest = coarsely,
                       .bound = IsDrawing});
        // These two may change places: functions need the math mode and memories the reference
        // mode, so their rows never hold together, nor with the digital and serial ones above.
        AddFunctions(all);
        AddMemories(all);
        return all;
    }();
    return rows;
}

}  // namespace orvista
