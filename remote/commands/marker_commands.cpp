/*
 * Carries out the `:MARKer` commands by setting the cursor controls and answers their queries from
 * them. `markerRows` ties each header to a handler, and the number in `Selects` reaches it as
 * `call.Suffix(0)`, so one handler serves several cursors. Placing a cursor goes through
 * `ShowCursors` and `SetCursorMode`, reading one through `UpdateFoundByRecord` and `AnswerIf`. The
 * handlers share their state only through the controls, which is why `ResolveCtrlSys` comes before
 * decisions that depend on them. The functions outside the unnamed namespace also serve other
 * command tables, such as that of `:MEASure`.
 */
#include "controls/engine.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/control_bridge.h"
#include "remote/commands/measurements.h"
#include "remote/commands/shared_handlers.h"
#include "remote/engine/happening_reports.h"
#include "settings/display/display_controls.h"
#include "settings/marker/marker_controls.h"
#include "settings/marker/results.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

// Command and query use the same table, so the word that sets a mode is also the one that names it
// in the answer.
constexpr Word modeWords[] = {
    {"OFF", int(eMarkerMode::off)},
    {"MANual", int(eMarkerMode::manual)},
    {"WAVeform", int(eMarkerMode::trackWaveform)},
    {"MEASurement", int(eMarkerMode::measurement)},
    {"BINary", int(eMarkerMode::patternBinary)},
    {"HEX", int(eMarkerMode::patternHex)},
};

// The cast relies on `OneOf(modeWords)` in the row, whose numbers are themselves made from
// `eMarkerMode`.
Happening SetMode(RemoteCall& call) {
    return SetCursorMode(eMarkerMode(call.Value(0)));
}

Happening Mode(RemoteCall& call) {
    call.Answer(markerMode.Get());
    return Happening::success;
}

// Who places a cursor wants to see it.
void ShowCursors() {
    // Earlier commands may have left changes waiting; the mode is compared only after they have
    // taken effect.
    ResolveCtrlSys();
    // The other modes already have cursors and are kept. The result can be dropped, because
    // `SetCursorMode` has no refusal for manual: XY mode allows it, and the lock of measurements
    // concerns only the measurement mode.
    if (markerMode == eMarkerMode::off || markerMode == eMarkerMode::measurement) SetCursorMode(eMarkerMode::manual);
}

// The mode is noted before `ShowCursors` may change it, so that it can be put back when the source
// is refused. A refusal shows either in the result of `SetSetting` or later, when resolving leaves
// another channel in the control than the one asked for.
Happening SetSource(RemoteCall& call) {
    const eMarkerMode before = markerMode;
    ShowCursors();
    cEnumCtrl<eChanId>& source = call.Suffix(0) == 0 ? marker1Src : marker2Src;
    const Happening result = SetSetting(source, call.Parameter(0));
    // Has to be read before `ResolveCtrlSys`, as the check below compares the wish with what
    // became of it.
    const eChanId wanted = source.Requested();
    ResolveCtrlSys();
    if (result != Happening::success || source != wanted) SetCursorMode(before);  // a refusal changes nothing
    return result;
}

// Indexed by the number in the rows' `Selects`, so the order must agree with `markerX1`,
// `markerX2`, `markerY1` and `markerY2`. Times come first and levels from index 2 on, which
// `MarkerPosition` counts on.
cF64Ctrl* const positions[] = {&marker1X, &marker2X, &marker1Y, &marker2Y};

// On a waveform that was cut off there, a cursor has only a bound of its level, which programs would take for it.
bool HasLevel(int marker) {
    // `marker` is 0 or 1. The analyzer's results are asked only while the cursors track the
    // waveform; a level in another mode counts as present.
    return markerMode != eMarkerMode::trackWaveform || MarkerAnalyzerResults().Of(marker).status == eMeasStatus::ok;
}

// The cursors' times are their own, but for those that a measurement places: no need to wait for a trigger.
bool UpdateFoundByRecord(bool isLevel) {
    ResolveCtrlSys();
    // The `||` decides whether `UpdateMarkers` runs at all. X1 in manual mode gives true at once;
    // Y1 in manual mode, or X1 in measurement mode, gives what `UpdateMarkers` returns.
    return (!isLevel && markerMode != eMarkerMode::measurement) || UpdateMarkers();
}

// A position that isn't known is answered with a fixed number and still counts as success, so a
// program that reads a number gets one instead of an error.
Happening AnswerIf(bool isKnown, RemoteCall& call, const cF64Ctrl& position) {
    if (isKnown && IsPosition(position)) return AnswerSetting(call, position);
    call.Answer("9.9E+37");
    return Happening::success;
}

}  // namespace

// Both refusals come before the first `Set`, so a refused mode leaves the controls as they were.
// After that the measurement mode is set and resolved before the marker mode, since the two depend
// on each other: `OFF` turns both off, `MEASurement` goes with `quickMeasure`, and the remaining
// modes go with `cursor`.
Happening SetCursorMode(eMarkerMode mode) {
    const bool follows = mode == eMarkerMode::measurement, off = mode == eMarkerMode::off;
    ResolveCtrlSys();
    // In XY mode `OFF` and `MANual` pass, while `WAVeform`, `MEASurement`, `BINary` and `HEX` are
    // refused.
    if (timeMode == eTimeMode::xy && !off && mode != eMarkerMode::manual)
        return RefusalBecause(Happening::settingsConflict, "In XY mode cursors are MANual");
    if (follows && !measEnable) return MeasuringIsLocked();
    measMode.Set(off ? eMeasMode::off : follows ? eMeasMode::quickMeasure : eMeasMode::cursor);
    ResolveCtrlSys();
    markerMode.Set(mode);
    ResolveCtrlSys();  // cursors that appear have a place of their own
    return Happening::success;
}

// The suffix is used as an index without a check, so each row with this handler needs a `Selects`
// from 0 to 3. The cursors are shown first, because the position is meant for a cursor that is on.
Happening SetMarkerPosition(RemoteCall& call) {
    ShowCursors();
    return SetSetting(*positions[call.Suffix(0)], call.Parameter(0));
}

Happening MarkerPosition(RemoteCall& call) {
    const int position = call.Suffix(0);
    // For Y2 the position is 3: it is a level, and 3 - 2 gives marker 1 for `HasLevel`. `HasLevel`
    // is asked only after the update, whose results it reads.
    const bool isLevel = position >= 2;
    const bool isFound = UpdateFoundByRecord(isLevel);
    return AnswerIf(isFound && (!isLevel || HasLevel(position - 2)), call, *positions[position]);
}

// In the unit that the screen shows it in.
Happening MarkerXDelta(RemoteCall& call) {
    // With false, as this is a difference of times: only the measurement mode needs
    // `UpdateMarkers` here.
    UpdateFoundByRecord(false);
    return AnswerSetting(call, markerXUnits == eMarkerXUnits::seconds ? deltaX : markerDeltaXAlt);
}

// The difference needs both levels, so one cursor without a level is enough for the answer
// 9.9E+37. The alternative control answers when the graticule is in IRE units or the distance is
// shown as a ratio.
Happening MarkerYDelta(RemoteCall& call) {
    const bool isFound = UpdateMarkers();
    const bool isOther = gratType == eGratType::ire || markerYUnits == eMarkerYUnits::ratio;
    return AnswerIf(isFound && HasLevel(0) && HasLevel(1), call, isOther ? markerDeltaYAlt : deltaY);
}

namespace {

// The `:MEASure` rows that place the same cursors state their own parameters, without `OrLimit`; a
// change here doesn't reach them.
constexpr Parameter xPosition = Real.In(seconds).OrLimit(), yPosition = RealLevel.OrLimit();

// In a row the command comes first and the query second; `none` means that this half doesn't
// exist. `Sets` names the control that a handler writes, as the handler's own code isn't visible
// to the table. The source rows select 0 and 1, the position rows the markers' indexes into
// `positions`.
constexpr CommandRow markerRows[] = {
    {":MARKer:MODE", Set(SetMode, OneOf(modeWords)), Get(Mode, OneOf(modeWords)),
     "WAVeform: the horizontal cursors follow the signal. Cursors stand in place of the measurements, which rest until "
     "MEASurement or a new one; meanwhile `:MEASure:RESults?` answers an empty line."},
    {":MARKer[:SETup]", none, QueryList(":MARK:X1Y1?;X2Y2?;MODE?;")},
    {":MARKer:X1Position", Set(SetMarkerPosition, xPosition).Selects(markerX1).Sets(marker1X),
     Get(MarkerPosition).Selects(markerX1), "Where the first upright cursor stands, from the trigger on."},
    {":MARKer:X1Y1source", Set(SetSource, AnyWord).Selects(0).Sets(marker1Src), Control(marker1Src),
     "Whose values the first cursors show. It must be on."},
    {":MARKer:X2Position", Set(SetMarkerPosition, xPosition).Selects(markerX2).Sets(marker2X),
     Get(MarkerPosition).Selects(markerX2), "Where the second upright cursor stands, from the trigger on."},
    {":MARKer:X2Y2source", Set(SetSource, AnyWord).Selects(1).Sets(marker2Src), Control(marker2Src),
     "Whose values the second cursors show. It must be on."},
    {":MARKer:XDELta", Get(MarkerXDelta), "X2 - X1."},
    {":MARKer:XUNits", Control(markerXUnits),
     "How the distance of the upright cursors is shown: as a time, its frequency, or degrees or percent of the whole "
     "that `USE` has set."},
    {":MARKer:XUNits:USE", Control(markerXRatioCfg), none},
    {":MARKer:Y1Position", Set(SetMarkerPosition, yPosition).Selects(markerY1).Sets(marker1Y),
     Get(MarkerPosition).Selects(markerY1),
     "Where the first level cursor stands. On a waveform it takes a record, as measurements do."},
    {":MARKer:Y2Position", Set(SetMarkerPosition, yPosition).Selects(markerY2).Sets(marker2Y),
     Get(MarkerPosition).Selects(markerY2), "Where the second level cursor stands."},
    {":MARKer:YDELta", Get(MarkerYDelta), "Y2 - Y1."},
    {":MARKer:YUNits", Control(markerYUnits),
     "How the distance of the level cursors is shown: in the signal's unit, or percent of the whole that `USE` has "
     "set."},
    {":MARKer:YUNits:USE", Control(markerYRatioCfg), none},
};

}  // namespace

// `constinit` makes the compiler refuse a table that would need code at start-up, so its use
// doesn't depend on the order in which files are initialized.
constinit const cCommandTree::Table markerCommands = markerRows;

}  // namespace orvista
