// Math functions. The menu shows the settings of the one that is selected.

#include <string>

#include "analysis/math/math_setup.h"
#include "settings/math/math_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/input/value_entry.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

// The result is the index into the func families, and through tHead::unit it also picks the member
// that each row of both menus works on. Whatever isn't f1 counts as the second function.
int ShownFunction() {
    return funcSel == eFuncSel::f1 ? 0 : 1;
}

// --- The formula: "f(t) = Ch1 + Ch2"

#define SYMBOL(sign) \
    "\x1b"           \
    "fs" sign        \
    "\x1b"           \
    "fd"
// Formula and Sum index this table with the number of the operator, so its order has to follow
// eFiltType, and a new operator needs its sign at the same place. SYMBOL keeps the escape
// character in a literal of its own, because the f after it is a hexadecimal digit and would be
// read as part of the escape.
constexpr const char* signs[] = {"+",           "-",    "*",      "/",          "d/dt",     SYMBOL("1"), "FFT",
                                 SYMBOL("0"),   "\xB2", "abs",    "log",        "ln",       "e^",        "10^",
                                 "LPF",         "HPF",  "Ax + B", "Meas Trend", "Meas Log", "Magnify",   "Timing Chart",
                                 "State Chart", "|*|"};

// Buses and analog channels get short names counted from 1, so index 0 of the analog ones becomes
// "Ch1". Other sources take the text of their enumeration entry, and one without an entry gives an
// empty text.
std::string Channel(eChanId source) {
    if (kDigitalBuses.IsMember(source)) return "Bus" + std::to_string(IndexInKind(source) + 1);
    if (kAnalogSources.IsMember(source)) return "Ch" + std::to_string(IndexInKind(source) + 1);
    const tEnumEntry* entry = FindEntry(Values(eChanId{}), Number(source));
    return entry ? MenuText(entry->text) : std::string();
}

// Fits only operators that stand between two sources; the callers test kTwoOperands first.
std::string Sum(int function) {
    return Channel(funcSrc1[function]) + " " + signs[int(funcOp[function].Get())] + " " + Channel(funcSrc2[function]);
}

// A function can work on what the other one computes.
std::string Operand(int function) {
    // Only f(t) looks into g(t), and only when g(t) joins two sources. If g(t) is Ch1 - Ch2 and
    // f(t) is the FFT of it with no second source, the formula reads "f(t) = FFT(Ch1 - Ch2)". With
    // other operators in g(t) the source's name is shown instead.
    const eChanId source = funcSrc1[function];
    if (source == eChanId::f2 && function == 0 && kTwoOperands.IsMember(funcOp[1])) return Sum(1);
    return Channel(source);
}

std::string Formula() {
    const int function = ShownFunction();
    const eFiltType op = funcOp[function];
    const std::string start = function == 0 ? "f(t) = " : "g(t) = ";
    // Leaves before the operator is used as an index into signs.
    if (op == eFiltType::none) return {};
    if (kTwoOperands.IsMember(op)) return start + Sum(function);
    // A second source that is set follows the operand after a comma, within the same brackets.
    const std::string second = funcSrc2[function].IsEmpty() ? "" : "," + Channel(funcSrc2[function]);
    const std::string operand = "(" + Operand(function) + second + ")";
    const std::string sign = MenuText(signs[int(op)]);
    // These three don't simply put their sign before the operand. The integral also needs "dt" at
    // the end, the square has its sign behind the bracket, and the linear function is written out
    // as "A * (Ch1) + B" without its entry in signs.
    if (op == eFiltType::integrate) return start + sign + operand + "dt";
    if (op == eFiltType::square) return start + operand + sign;
    if (op == eFiltType::linear) return start + "A * " + operand + " + B";
    return start + sign + operand;
}

// --- The softkeys

const cRule isFft = Is(funcOp, eFiltType::fft);
const cRule hasSecondSource = IsOneOf(
    funcOp, {eFiltType::add, eFiltType::subtract, eFiltType::multiply, eFiltType::divide, eFiltType::powerMultiply});
const cRule isLowPass = Is(funcOp, eFiltType::lowPass), isHighPass = Is(funcOp, eFiltType::highPass);
const cRule isLinear = Is(funcOp, eFiltType::linear);
const cRule isTrend = IsOneOf(funcOp, {eFiltType::measTrend, eFiltType::measLog});
// Such a trend needs two signals. Position 3 of the first menu is then taken by the measurement,
// so the second source is offered in the menu for more.
const cRule comparesSignals =
    All(&isTrend, IsOneOf(funcMeasTrend, {eMeasType::ratio, eMeasType::ratioScreen, eMeasType::phase}));
const cRule isIntegral = Is(funcOp, eFiltType::integrate);
const cRule isBusState = Is(funcOp, eFiltType::busState);
const cRule isBusChart = Any(&isBusState, Is(funcOp, eFiltType::busTiming));
// Decides both whether the softkey "More" is there and whether its menu can be shown. An operator
// that gets rows of its own in that menu has to be added here.
const cRule hasMore = Any(&isFft, &isLinear, &isBusChart, &comparesSignals);
const cRule isDrawn = Is(funcSel, eFuncSel::f1);  // the scale of g(t) follows its sources

// The rules for position 3 test for different operators, so no two of its rows are there at once.
// At position 5 two rules can hold together: for an FFT of f(t) both Offset and More are there,
// and More wins because it stands later. Swapping these two rows would make the second menu
// unreachable from here.
const cMenu math({.id = eMenuId::math,
                  .title = "Math Menu",
                  .unit = ShownFunction,
                  .unitReads = {&funcSel},
                  .summary = Formula,
                  .summaryReads = {&funcSel, &funcOp, &funcSrc1, &funcSrc2}},
                 {{0, choice, &funcSel, "Function"},
                  {1, choice, &funcOp, "Operator"},
                  {2, choice, &funcSrc1, "Source 1"},
                  {3, choice, &funcSrc2, "Source 2", &hasSecondSource},
                  {
                      .position = 3,
                      .kind = number,
                      .target = &funcFftSpan,
                      .label = "Span",
                      .rule = &isFft,
                      .turn = StepSequenceKnob,
                  },
                  {3, number, &funcLowPassBw, "Bandwidth", &isLowPass},
                  {3, number, &funcHighPassBw, "Cutoff", &isHighPass},
                  {3, choice, &funcMeasTrend, "Measurement", &isTrend},
                  {3, number, &funcOffsetCorrect, "Correction", &isIntegral},
                  {3, number, &funcLinearGain, "Gain (A)", &isLinear},
                  {3, number, &funcPlotBusYinc, "Each Count", &isBusChart},
                  {.position = 4,
                   .kind = number,
                   .target = &funcScale,
                   .label = label::scale,
                   .rule = &isDrawn,
                   .again = &funcVernier},
                  {5, number, &funcOffset, label::offset, &isDrawn},
                  {5, submenu, menus::mathMore, "More", &hasMore}});

// When the operator changes and hasMore fails, the fallback is the Math menu instead of the
// default, the horizontal one. Offset comes first here because More takes its place there. The
// other rows share positions 1 to 4 by operator; clock and slope belong to the state chart alone,
// while origin and units serve both bus charts.
const cMenu more({.id = menus::mathMore,
                  .title = "More Math Menu",
                  .rule = &hasMore,
                  .fallback = eMenuId::math,
                  .unit = ShownFunction,
                  .unitReads = {&funcSel}},
                 {{0, number, &funcOffset, label::offset},
                  {1, number, &funcFftCenter, "Center", &isFft},
                  {2, choice, &funcFftWindow, "Window", &isFft},
                  {3, choice, &funcFftVertType, "Vert Units", &isFft},
                  {4, action, &funcPreset, "Auto Setup", &isFft},
                  {1, number, &funcLinearOffset, "Offset (B)", &isLinear},
                  {1, choice, &funcSrc2, "Source 2", &comparesSignals},
                  {1, number, &funcPlotBusYOrg, "Origin", &isBusChart},
                  {2, choice, &funcPlotBusYUnits, label::units, &isBusChart},
                  {3, choice, &funcPlotBusClock, label::clock, &isBusState},
                  {4, choice, &funcPlotBusSlope, label::slope, &isBusState}});

}  // namespace
}  // namespace orvista
