#include <algorithm>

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
constexpr Word cursorWords[] = {{"CURSOR1", 1}, {"CURSOR2", 2}, {"BAR1", 1}, {"BAR2", 2}};

eBars shownBars() {
    if (markerMode == eMarkerMode::off) return noBars;
    return markerSelect.Get() >= eMarkerSelect::y1 ? horizontal : vertical;
}

void selectBars(eBars bars) {
    constexpr eMarkerSelect choices[][3] = {{eMarkerSelect::x1x2, eMarkerSelect::x1, eMarkerSelect::x2},
                                            {eMarkerSelect::y1y2, eMarkerSelect::y1, eMarkerSelect::y2}};
    if (bars == noBars) return;
    const tEmulatedSettings& settings = EmulatedSettings();
    markerSelect.Set(choices[bars][settings.cursorMode == eCursorMode::track ? 0 : settings.selectedCursor[bars]]);
}

Happening setFunction(RemoteCall& call) {
    const eBars bars = eBars(call.value(0));
    if (bars == noBars) return SetCursorMode(eMarkerMode::off);
    markerDfltLocation.Set();  // so that they don't lie on each other
    const Happening result = SetCursorMode(eMarkerMode::manual);
    selectBars(bars);
    return result;
}
Happening function(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(shownBars());
    return success;
}

Happening setMode(RemoteCall& call) {
    ResolveCtrlSys();
    EmulatedSettings().cursorMode = eCursorMode{call.value(0)};
    selectBars(shownBars());
    return success;
}

Happening selectCursor(RemoteCall& call) {
    ResolveCtrlSys();
    EmulatedSettings().selectedCursor[call.suffix(0)] = call.value(0);
    if (shownBars() == call.suffix(0)) selectBars(shownBars());
    return success;
}
Happening selectedCursor(RemoteCall& call) {
    call.answer(std::max(EmulatedSettings().selectedCursor[call.suffix(0)], 1));
    return success;
}

// A cursor that tracks takes the other one along.
Happening setPosition(RemoteCall& call) {
    const int moved = call.suffix(0);
    if (EmulatedSettings().cursorMode == eCursorMode::independent) return setMarkerPosition(call);
    ResolveCtrlSys();
    const bool isX = moved == markerX1 || moved == markerX2;
    const cF64Ctrl &first = isX ? marker1X : marker1Y, &second = isX ? marker2X : marker2Y;
    tScpiParam position = call.parameter(0);
    if (moved == markerX2 || moved == markerY2) position.number -= second - first;
    return SetSetting(isX ? markerDualX : markerDualY, position);
}

constexpr CommandRow bar(const char* header, eMarkerPosition which) {
    return {header, set(setPosition, Real).selects(which), get(markerPosition).selects(which)};
}
constexpr CommandRow selection(const char* header, eBars bars) {
    return {header, set(selectCursor, words(cursorWords)).selects(bars),
            get(selectedCursor, words(cursorWords)).selects(bars)};
}

// --- Math: each type has its operator and sources, which come back with it

constexpr Word typeWords[] = {{"ADVanced", int(eMathType::advanced)},
                              {"DPO", int(eMathType::phosphor)},
                              {"DUAL", int(eMathType::dual)},
                              {"FFT", int(eMathType::fft)}};

// The operator may have been changed since.
eMathType mathType() {
    const eMathType chosen = EmulatedSettings().mathType;
    if (funcOp[0] == eFiltType::fft) return eMathType::fft;
    return chosen == eMathType::fft ? eMathType::dual : chosen;
}

Happening setType(RemoteCall& call) {
    ResolveCtrlSys();
    tEmulatedSettings& settings = EmulatedSettings();
    const eMathType wanted{call.value(0)}, before = mathType();
    settings.mathType = wanted;
    if (wanted == before) return success;
    settings.mathOperations[int(before)] = {funcOp[0], funcSrc1[0], funcSrc2[0]};
    const tMathOperation& kept = settings.mathOperations[int(wanted)];
    funcOp[0].Set(kept.type);
    ResolveCtrlSys();  // the operator decides which sources there are
    funcSrc1[0].Set(kept.source1, quiet);
    if (kept.source2 != eChanId::none) funcSrc2[0].Set(kept.source2, quiet);
    return success;
}
Happening type(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(mathType());
    return success;
}

// In divisions above the middle of the screen.
Happening setHeight(RemoteCall& call) {
    ResolveCtrlSys();
    return SetSetting(funcOffset[0], givenNumber(-call.number(0) * funcScale[0]));
}
Happening height(RemoteCall& call) {
    ResolveCtrlSys();
    AnswerNumber(call, -funcOffset[0] / funcScale[0]);
    return success;
}

cF64Ctrl& widthSetting() {
    return funcOp[0] == eFiltType::fft ? static_cast<cF64Ctrl&>(funcFftSpan[0]) : mainScale;
}
Happening setWidth(RemoteCall& call) {
    ResolveCtrlSys();
    return SetSetting(widthSetting(), givenNumber(call.number(0)));
}
Happening width(RemoteCall& call) {
    ResolveCtrlSys();
    return AnswerSetting(call, widthSetting());
}

// The centre of the spectrum, in percents of all frequencies that the record has.
double highestFrequency() {
    return measSampleRate / 2;
}
Happening setCentre(RemoteCall& call) {
    ResolveCtrlSys();
    const double frequency = std::clamp(call.number(0), 0.0, 100.0) / 100 * highestFrequency();
    const double roughly = RoundToResolution(frequency, funcFftSpan[0].GetLimits().resolution);
    funcFftCenter[0].Set(RoundToResolution(roughly, funcFftCenter[0].GetLimits().resolution), quiet);
    return success;
}
Happening centre(RemoteCall& call) {
    constexpr double resolution = 0.001;
    ResolveCtrlSys();
    AnswerNumber(call, RoundToResolution(funcFftCenter[0] / highestFrequency() * 100, resolution));
    return success;
}

constexpr Word windowWords[] = {{"RECTangular", int(eFftWinType::rectangular)},
                                {"HANning", int(eFftWinType::hanning)},
                                {"BLAckmanharris", int(eFftWinType::blackmanHarris)}};
constexpr Word magnitudeWords[] = {{"DB", int(eFftVertType::decibels)}};

Happening setWindow(RemoteCall& call) {
    return SetSetting(funcFftWindow[0], givenNumber(call.value(0)));
}
Happening window(RemoteCall& call) {
    ResolveCtrlSys();
    AnswerWord(call, windowWords, int(funcFftWindow[0].Get()));
    return success;
}
Happening setMagnitude(RemoteCall& call) {
    return SetSetting(funcFftVertType[0], givenNumber(call.value(0)));
}
Happening magnitude(RemoteCall& call) {
    call.answer("DB");
    return success;
}

template <auto member>
constexpr CommandRow memory(const char* header, const Parameter& accepted) {
    return {header, set(remember<member>, accepted), get(remembered<member>)};
}

constexpr CommandRow cursorAndMathRows[] = {
    {":CURSor:FUNCtion", set(setFunction, words(functionWords)), get(function, words(functionWords))},
    {":CURSor:HBArs:DELTa", get(markerYDelta)},
    bar(":CURSor:HBArs:POSITION1", markerY1),
    bar(":CURSor:HBArs:POSITION2", markerY2),
    selection(":CURSor:HBArs:SELect", horizontal),
    {":CURSor:MODe", set(setMode, words(modeWords)), get(remembered<&tEmulatedSettings::cursorMode>, words(modeWords))},
    {":CURSor:VBArs:DELTa", get(markerXDelta)},
    {":CURSor:VBArs:HDELTa", get(markerXDelta)},
    bar(":CURSor:VBArs:POSITION1", markerX1),
    bar(":CURSor:VBArs:POSITION2", markerX2),
    selection(":CURSor:VBArs:SELect", vertical),
    {":MATH:HORizontal:POSition", set(setCentre, Real), get(centre)},
    {":MATH:HORizontal:SCALe", set(setWidth, Real), get(width)},
    memory<&tEmulatedSettings::horizontalUnit>(":MATH:HORizontal:UNITs", String),
    {":MATH:SPECTral:MAG", set(setMagnitude, words(magnitudeWords)), get(magnitude)},
    {":MATH:SPECTral:WINdow", set(setWindow, words(windowWords)), get(window)},
    {":MATH:TYPe", set(setType, words(typeWords)), get(type, words(typeWords))},
    memory<&tEmulatedSettings::variable1>(":MATH:VAR1", Real),
    memory<&tEmulatedSettings::variable2>(":MATH:VAR2", Real),
    {":MATH:VERTical:POSition", set(setHeight, Real), get(height)},
    {":MATH:VERTical:SCALe", control(funcScale, 0)},
    memory<&tEmulatedSettings::verticalUnit>(":MATH:VERTical:UNITs", String),
};

}  // namespace

constinit const cCommandTree::Table emulatedCursorsAndMath = cursorAndMathRows;

}  // namespace orvista
