/*
 * Translates remote commands about cursors and math into changes of the instrument's marker,
 * function and time base settings, and translates those settings back into the other command set's
 * words and units for queries. The rows at the end bind a header to a setter and a getter, and
 * what a row selects reaches its handlers as call.Suffix(0). What the instrument has no setting
 * for is kept in EmulatedSettings(). Shown bars and the math type are worked out from the live
 * settings first, because these may have been changed by other means than these commands.
 */
#include <algorithm>

#include "controls/engine.h"
#include "remote/commands/shared_handlers.h"
#include "remote/compatibility/choices.h"
#include "remote/compatibility/compatibility_tables.h"
#include "runtime/number_rounding.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/marker/marker_controls.h"
#include "settings/math/math_controls.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;
using enum Happening;

// --- Cursors: pairs of vertical or of horizontal bars, of which the knob moves one pair

enum eBars : std::int16_t { vertical, horizontal, noBars };
constexpr Word functionWords[] = {{"OFF", noBars}, {"HBArs", horizontal}, {"VBArs", vertical}};
constexpr Word modeWords[] = {{"TRACk", int(eCursorMode::track)}, {"INDependent", int(eCursorMode::independent)}};
// Both spellings give the numbers 1 and 2, which SelectBars uses as column indices. 0, for both
// bars together, has no word, so a program can't ask for it here.
constexpr Word cursorWords[] = {{"CURSOR1", 1}, {"CURSOR2", 2}, {"BAR1", 1}, {"BAR2", 2}};

// Selections from y1 on count as horizontal bars and those before it as vertical ones, so the
// order of eMarkerSelect matters here.
eBars ShownBars() {
    if (markerMode == eMarkerMode::off) return noBars;
    return markerSelect.Get() >= eMarkerSelect::y1 ? horizontal : vertical;
}

// Gives the knob one cursor or the pair. The row of the table is the kind of bars and the column
// is 0 for both, 1 or 2 for a single one: independent horizontal bars with selectedCursor 2 give
// y2, tracking ones give y1y2 whatever is selected.
void SelectBars(eBars bars) {
    constexpr eMarkerSelect choices[][3] = {{eMarkerSelect::x1x2, eMarkerSelect::x1, eMarkerSelect::x2},
                                            {eMarkerSelect::y1y2, eMarkerSelect::y1, eMarkerSelect::y2}};
    // noBars has no row in the table, so it must not get as far as the index.
    if (bars == noBars) return;
    const tEmulatedSettings& settings = EmulatedSettings();
    markerSelect.Set(choices[bars][settings.cursorMode == eCursorMode::track ? 0 : settings.selectedCursor[bars]]);
}

// The answer is the result of the mode change. The bars are selected after that change, with the
// cursor mode and the selected cursor that are remembered for them.
Happening SetFunction(RemoteCall& call) {
    const eBars bars = eBars(call.Value(0));
    if (bars == noBars) return SetCursorMode(eMarkerMode::off);
    markerDfltLocation.Set();  // so that they don't lie on each other
    const Happening result = SetCursorMode(eMarkerMode::manual);
    SelectBars(bars);
    return result;
}
Happening Function(RemoteCall& call) {
    call.Answer(ShownBars());
    return success;
}

// The new mode is stored first because SelectBars reads it from the settings. With the cursors off
// nothing is selected now, and the mode takes effect when SetFunction shows bars again.
Happening SetMode(RemoteCall& call) {
    EmulatedSettings().cursorMode = eCursorMode{call.Value(0)};
    SelectBars(ShownBars());
    return success;
}

// The suffix is the kind of bars, as given by Selection(). The choice is remembered for bars that
// aren't shown, too, but the knob changes over just for those on the screen; otherwise selecting a
// hidden pair would bring it up.
Happening SelectCursor(RemoteCall& call) {
    EmulatedSettings().selectedCursor[call.Suffix(0)] = call.Value(0);
    if (ShownBars() == call.Suffix(0)) SelectBars(ShownBars());
    return success;
}
Happening SelectedCursor(RemoteCall& call) {
    // 0 stands for both bars and has no word, so the first one is answered.
    call.Answer(std::max(EmulatedSettings().selectedCursor[call.Suffix(0)], 1));
    return success;
}

// A cursor that tracks takes the other one along.
Happening SetPosition(RemoteCall& call) {
    const int moved = call.Suffix(0);
    if (EmulatedSettings().cursorMode == eCursorMode::independent) return SetMarkerPosition(call);
    // The distance between the cursors is taken from their settings below, so pending changes have
    // to be worked in first.
    ResolveCtrlSys();
    const bool isX = moved == markerX1 || moved == markerX2;
    const cF64Ctrl &first = isX ? marker1X : marker1Y, &second = isX ? marker2X : marker2Y;
    tScpiParam position = call.Parameter(0);
    // The dual setting is given the place of the first cursor, so a place meant for the second is
    // moved back by their distance. With cursors at 1 and 3, putting the second at 5 gives 5 - (3
    // - 1) = 3 for the first, and the distance of 2 stays.
    if (moved == markerX2 || moved == markerY2) position.number -= second - first;
    return SetSetting(isX ? markerDualX : markerDualY, position);
}

// The same two handlers serve the four bars; the marker given to Selects() tells them which one is
// meant.
constexpr CommandRow Bar(const char* header, eMarkerPosition which) {
    return {header, Set(SetPosition, Real).Selects(which), Get(MarkerPosition).Selects(which)};
}
constexpr CommandRow Selection(const char* header, eBars bars) {
    return {header, Set(SelectCursor, OneOf(cursorWords)).Selects(bars),
            Get(SelectedCursor, OneOf(cursorWords)).Selects(bars)};
}

// --- Math: each type has its operator and sources, which come back with it

constexpr Word typeWords[] = {{"ADVanced", int(eMathType::advanced)},
                              {"DPO", int(eMathType::phosphor)},
                              {"DUAL", int(eMathType::dual)},
                              {"FFT", int(eMathType::fft)}};

// The operator may have been changed since.
eMathType MathType() {
    // An FFT operator decides the type by itself. If FFT was chosen but the operator is another
    // one by now, the type counts as dual. The remaining types can't be told from the operator, so
    // the remembered one stands.
    const eMathType chosen = EmulatedSettings().mathType;
    if (funcOp[0] == eFiltType::fft) return eMathType::fft;
    return chosen == eMathType::fft ? eMathType::dual : chosen;
}

Happening SetType(RemoteCall& call) {
    tEmulatedSettings& settings = EmulatedSettings();
    // MathType() reads the remembered type, so the old one has to be fetched before the next line
    // overwrites it.
    const eMathType wanted{call.Value(0)}, before = MathType();
    settings.mathType = wanted;
    if (wanted == before) return success;
    // Operator and sources are filed under the type that is left, then those of the wanted type
    // are put back. Going from dual with add, ch1 and ch2 to FFT and back to dual brings back add,
    // ch1 and ch2. The two types differ here, so the entry read next isn't the one just written.
    settings.mathOperations[int(before)] = {funcOp[0], funcSrc1[0], funcSrc2[0]};
    const tMathOperation& kept = settings.mathOperations[int(wanted)];
    funcOp[0].Set(kept.type);
    ResolveCtrlSys();  // the operator decides which sources there are
    funcSrc1[0].Set(kept.source1, quiet);
    // A kept operation without a second source leaves the present setting alone.
    if (kept.source2 != eChanId::none) funcSrc2[0].Set(kept.source2, quiet);
    return success;
}
Happening Type(RemoteCall& call) {
    call.Answer(MathType());
    return success;
}

// In divisions above the middle of the screen.
Happening SetHeight(RemoteCall& call) {
    // Offset and height have opposite signs: 2 divisions at a scale of 0.5 give an offset of -1,
    // and Height() turns that back into -(-1) / 0.5 = 2.
    return SetSetting(funcOffset[0], GivenNumber(-call.Number(0) * funcScale[0]));
}
Happening Height(RemoteCall& call) {
    AnswerNumber(call, -funcOffset[0] / funcScale[0]);
    return success;
}

// The width is the span for a spectrum and the scale of the main time base for other operators, so
// setting it there changes more than the math trace. The cast gives both branches the same
// reference type.
cF64Ctrl& WidthSetting() {
    return funcOp[0] == eFiltType::fft ? static_cast<cF64Ctrl&>(funcFftSpan[0]) : mainScale;
}
Happening SetWidth(RemoteCall& call) {
    return SetSetting(WidthSetting(), GivenNumber(call.Number(0)));
}
Happening Width(RemoteCall& call) {
    return AnswerSetting(call, WidthSetting());
}

// The centre of the spectrum, in percents of all frequencies that the record has; 0: there is none.
double HighestFrequency() {
    // Half the sample rate is the highest frequency that the samples can represent. The rate
    // depends on other settings, so these are resolved first.
    ResolveCtrlSys();
    return measSampleRate / 2;
}
Happening SetCentre(RemoteCall& call) {
    const double percent = std::clamp(call.Number(0), 0.0, 100.0), highest = HighestFrequency();
    // The percentage is remembered before the test for a sample rate, so that Centre() can answer
    // it while there is none.
    EmulatedSettings().spectrumCentre = percent;
    if (highest == 0) return success;
    const double frequency = percent / 100 * highest;
    // The frequency is rounded to the step of the span first and then to that of the centre. At a
    // sample rate of 1e9 the highest frequency is 5e8, and 25 percent ask for 1.25e8 before
    // rounding.
    const double roughly = RoundToResolution(frequency, funcFftSpan[0].GetLimits().resolution);
    funcFftCenter[0].Set(RoundToResolution(roughly, funcFftCenter[0].GetLimits().resolution), quiet);
    return success;
}
Happening Centre(RemoteCall& call) {
    constexpr double resolution = 0.001;
    const double highest = HighestFrequency();
    // Worked out from the setting, so a centre that was changed elsewhere is answered as well. The
    // remembered percentage stands in when there is no frequency to divide by.
    const double percent = highest > 0 ? funcFftCenter[0] / highest * 100 : EmulatedSettings().spectrumCentre;
    // The centre was rounded as a frequency, so the percentage may come back with a small
    // remainder; three decimals hide it.
    AnswerNumber(call, RoundToResolution(percent, resolution));
    return success;
}

constexpr Word windowWords[] = {{"RECTangular", int(eFftWinType::rectangular)},
                                {"HANning", int(eFftWinType::hanning)},
                                {"BLAckmanharris", int(eFftWinType::blackmanHarris)}};
constexpr Word magnitudeWords[] = {{"DB", int(eFftVertType::decibels)}};

Happening SetWindow(RemoteCall& call) {
    return SetSetting(funcFftWindow[0], GivenNumber(call.Value(0)));
}
Happening Window(RemoteCall& call) {
    AnswerWord(call, windowWords, int(funcFftWindow[0].Get()));
    return success;
}
Happening SetMagnitude(RemoteCall& call) {
    return SetSetting(funcFftVertType[0], GivenNumber(call.Value(0)));
}
Happening Magnitude(RemoteCall& call) {
    // Decibels are the single scale that the setter accepts, so the answer is fixed.
    call.Answer("DB");
    return success;
}

// A row for a value that is stored and read back but has no instrument setting behind it. The
// member pointer ties setter and getter to the same field of tEmulatedSettings.
template <auto member>
constexpr CommandRow Memory(const char* header, const Parameter& accepted) {
    return {header, Set(Remember<member>, accepted), Get(Remembered<member>)};
}

// Rows with Control() work an instrument setting directly, without a handler from here. The words
// given to Get() must match the numbers that its handler answers, as with Function and
// functionWords.
constexpr CommandRow cursorAndMathRows[] = {
    {":CURSor:FUNCtion", Set(SetFunction, OneOf(functionWords)), Get(Function, OneOf(functionWords))},
    {":CURSor:HBArs:DELTa", Get(MarkerYDelta)},
    Bar(":CURSor:HBArs:POSITION1", markerY1),
    Bar(":CURSor:HBArs:POSITION2", markerY2),
    Selection(":CURSor:HBArs:SELect", horizontal),
    {":CURSor:MODe", Set(SetMode, OneOf(modeWords)), Get(Remembered<&tEmulatedSettings::cursorMode>, OneOf(modeWords))},
    {":CURSor:VBArs:DELTa", Get(MarkerXDelta)},
    {":CURSor:VBArs:HDELTa", Get(MarkerXDelta)},
    Bar(":CURSor:VBArs:POSITION1", markerX1),
    Bar(":CURSor:VBArs:POSITION2", markerX2),
    Selection(":CURSor:VBArs:SELect", vertical),
    {":MATH:HORizontal:POSition", Set(SetCentre, Real), Get(Centre)},
    {":MATH:HORizontal:SCALe", Set(SetWidth, Real), Get(Width)},
    Memory<&tEmulatedSettings::horizontalUnit>(":MATH:HORizontal:UNITs", String),
    {":MATH:SPECTral:MAG", Set(SetMagnitude, OneOf(magnitudeWords)), Get(Magnitude)},
    {":MATH:SPECTral:WINdow", Set(SetWindow, OneOf(windowWords)), Get(Window)},
    {":MATH:TYPe", Set(SetType, OneOf(typeWords)), Get(Type, OneOf(typeWords))},
    Memory<&tEmulatedSettings::variable1>(":MATH:VAR1", Real),
    Memory<&tEmulatedSettings::variable2>(":MATH:VAR2", Real),
    {":MATH:VERTical:POSition", Set(SetHeight, Real), Get(Height)},
    {":MATH:VERTical:SCALe", Control(funcScale, 0)},
    Memory<&tEmulatedSettings::verticalUnit>(":MATH:VERTical:UNITs", String),
};

}  // namespace

// constinit has the compiler refuse a table that would need code to run at start-up, so it is
// complete before dynamic initialization begins.
constinit const cCommandTree::Table emulatedCursorsAndMath = cursorAndMathRows;

}  // namespace orvista
