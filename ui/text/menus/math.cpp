// Math functions. The menu shows the settings of the one that is selected.

#include "settings/areas/math/math_controls.h"
#include "settings/areas/ui/ui_controls.h"
#include "ui/text/menus/menu_numbers.h"
#include "ui/text/menus/menu_table.h"
#include "ui/text/menus/menu_words.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

// Gives the index of the function whose settings the menus show. It reads funcSel and nothing
// else; reading another setting would call for an entry in unitReads, too.
int ShownFunction() {
    return funcSel == eFuncSel::f1 ? 0 : 1;
}

const cRule isFft = Is(funcOp, eFiltType::fft);
const cRule hasSecondSource =
    IsOneOf(funcOp, {eFiltType::add, eFiltType::subtract, eFiltType::multiply, eFiltType::divide});
const cRule isLowPass = Is(funcOp, eFiltType::lowPass), isHighPass = Is(funcOp, eFiltType::highPass);
const cRule isLinear = Is(funcOp, eFiltType::linear);
const cRule isTrend = Is(funcOp, eFiltType::measTrend);
const cRule isIntegral = Is(funcOp, eFiltType::integrate);
// Serves the More softkey and the menu behind it alike, so the two agree. It holds the addresses
// of the rules above, which must live as long as it does.
const cRule hasMore = Any(&isFft, &isLinear);

// Several rows share position 3, which works because their rules exclude each other: the operator
// has one value at a time, so FFT shows Span and a low pass Bandwidth. At position 5 Offset meets
// More, which is why the second menu offers Offset again.
const cMenu math({.id = eMenuId::math, .title = {2713, "Math Menu"}, .unit = ShownFunction, .unitReads = {&funcSel}},
                 {{0, choice, &funcSel, {2714, "Function"}},
                  {1, choice, &funcOp, {2715, "Operator"}},
                  {2, choice, &funcSrc1, {2716, "Source 1"}},
                  {3, choice, &funcSrc2, {2717, "Source 2"}, &hasSecondSource},
                  {3, number, &funcFftSpan, {2718, "Span"}, &isFft},
                  {3, number, &funcLowPassBw, {2719, "Bandwidth"}, &isLowPass},
                  {3, number, &funcHighPassBw, {2720, "Cutoff"}, &isHighPass},
                  {3, choice, &funcMeasTrend, {2721, "Measurement"}, &isTrend},
                  {3, number, &funcOffsetCorrect, {2722, "Correction"}, &isIntegral},
                  {3, number, &funcLinearGain, {2723, "Gain (A)"}, &isLinear},
                  {.position = 4, .kind = number, .target = &funcScale, .label = label::scale, .again = &funcVernier},
                  {5, number, &funcOffset, label::offset},
                  {5, submenu, menus::mathMore, {2724, "More"}, &hasMore}});

// When the operator changes to one without further settings, the rule fails and the math menu is
// the fallback. Center and Offset (B) share position 1, as FFT and linear never hold together.
const cMenu more({.id = menus::mathMore,
                  .title = {2725, "More Math Menu"},
                  .rule = &hasMore,
                  .fallback = eMenuId::math,
                  .unit = ShownFunction,
                  .unitReads = {&funcSel}},
                 {{0, number, &funcOffset, label::offset},
                  {1, number, &funcFftCenter, {2726, "Center"}, &isFft},
                  {2, choice, &funcFftWindow, {2727, "Window"}, &isFft},
                  {3, choice, &funcFftVertType, {2728, "Vertical Units"}, &isFft},
                  {4, action, &funcPreset, {2729, "Auto Setup"}, &isFft},
                  {1, number, &funcLinearOffset, {2730, "Offset (B)"}, &isLinear}});

}  // namespace
}  // namespace orvista
