// Measurements and cursors.

#include "runtime/platform_profile.h"
#include "settings/display/display_controls.h"
#include "settings/marker/marker_controls.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/preferences/preference_controls.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"
#include "ui/softkeys/short_names.h"
#include "ui/softkeys/softkey_drawing.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

// --- Measurements

const cRule hasStatistics = When([] { return PlatformProfile().measurementStatistics; }, {});

// Also that of a power analysis, which this menu doesn't offer.
std::string TypeText(const cCtrl&) {
    // When no type is found the text stays empty, and tShownSoftkey::Value then leaves the softkey
    // to the setting's own value.
    const tEnumEntry* type = FindMeasType(nextMeasAlg);
    return type ? MenuText(BriefText(type->text)) : "";
}

// Source and type only prepare a measurement; they are the settings for the next one, and the
// action behind "Add" is a separate control. The row for statistics disappears on a platform whose
// profile has none.
const cMenu measure(
    {.id = eMenuId::measure, .title = "Measurement Menu"},
    {{0, choice, &nextMeasSrc1, label::source},
     {.position = 1, .kind = choice, .target = &nextMeasAlg, .label = label::type, .valueText = TypeText},
     {2, action, &newMeas, {"Add", "Measurement"}, nullptr, "Measurement"},
     {3, submenu, menus::measureSettings, label::settings},
     {4, submenu, menus::clearMeasurements, "Clear Meas"},
     {5, submenu, menus::measureStatistics, "Statistics", &hasStatistics}});

std::string CountText(const cCtrl& control) {
    // The value 2001 is compared here, before the setting formats it; a count such as 500 is shown
    // as a plain number.
    return statisticsLength == 2001 ? SymbolText("7") : control.FormatValue();  // the endless sign: all values count
}

const cMenu statistics(
    {.id = menus::measureStatistics, .title = "Measurement Statistics Menu"},
    {{0, onOff, &displayMeasStats, "Statistics"},
     {.position = 1, .kind = number, .target = &statisticsLength, .label = "Max Count", .valueText = CountText},
     {2, onOff, &relativeStdDev, "Rel Std Dev"},
     {3, action, &resetMeasStats, {"Reset", "Statistics"}, nullptr, {"Statistics", "Reset"}},
     {4, action, &incrementMeasStats, "Increment", nullptr, {"Statistics", "Increment"}}});

// Decides whether a second source is asked for. A measurement that compares two signals has to be
// listed here, or its second source can't be set in the menu below.
const cRule comparesSources = IsOneOf(nextMeasAlg, {eMeasType::delay, eMeasType::phase, eMeasType::ratio,
                                                    eMeasType::ratioCycles, eMeasType::ratioScreen});
const cRule timesDelay = Is(nextMeasAlg, eMeasType::delay);

// For a delay the second source and both slopes are there; for a phase only the second source is.
// With a measurement of one signal, positions 1 to 3 stay empty.
const cMenu measureSettings({.id = menus::measureSettings, .title = "Measurement Settings Menu"},
                            {{0, choice, &measWindow, "Window"},
                             {1, choice, &nextMeasSrc2, "Source 2", &comparesSources},
                             {2, choice, &nextMeasSrc1Slope, "Slope 1", &timesDelay},
                             {3, choice, &nextMeasSrc2Slope, "Slope 2", &timesDelay},
                             {5, action, &measAll, "Measure", nullptr, {"All", "Measure"}}});

// Given as usable and not as rule, so that a softkey without a measurement goes dim and the others
// keep their places.
const cRule has1 = IsNot(meas1Alg, eMeasType::none), has2 = IsNot(meas2Alg, eMeasType::none),
            has3 = IsNot(meas3Alg, eMeasType::none), has4 = IsNot(meas4Alg, eMeasType::none);

const cMenu clearMeasurements(
    {.id = menus::clearMeasurements, .title = "Clear Measurements Menu"},
    {{.position = 0, .kind = action, .target = &clearMeas1, .label = "Clear Meas 1", .usable = &has1},
     {.position = 1, .kind = action, .target = &clearMeas2, .label = "Clear Meas 2", .usable = &has2},
     {.position = 2, .kind = action, .target = &clearMeas3, .label = "Clear Meas 3", .usable = &has3},
     {.position = 3, .kind = action, .target = &clearMeas4, .label = "Clear Meas 4", .usable = &has4},
     {4, action, &clearMeas, "Clear All"}});

// --- Cursors

std::string MarkerText(int marker) {
    // Both arrays are indexed by the value of markerSelect and have to keep its order. The null
    // pointers at 2 and 5 stand for the pairs, which have no single reading: value 0 gives "X1: "
    // and its position, value 2 just "X1 X2".
    const cF64Ctrl* const single[] = {&marker1X, &marker2X, nullptr, &marker1Y, &marker2Y, nullptr};
    const char* const names[] = {"X1", "X2", "X1 X2", "Y1", "Y2", "Y1 Y2"};
    // Has to come before the arrays are read, which have places 0 to 5.
    if (marker < 0 || marker > 5) return {};
    const cF64Ctrl* control = single[marker];
    // The reading goes through InChosenUnit, so it depends on more than the four positions. That
    // is why the row below lists the settings for units among its reads.
    return control ? std::string(names[marker]) + ": " + InChosenUnit(*control).FormatValue(readoutText, 5)
                   : names[marker];
}

const cRule cursorsOn = IsNot(markerMode, eMarkerMode::off);
const cRule hasSecondSource = Is(markerMode, eMarkerMode::trackWaveform);

const cRule showsPatterns = IsOneOf(markerMode, {eMarkerMode::patternBinary, eMarkerMode::patternHex});

std::string AllDigital(int source) {
    // In a pattern mode one source stands for a whole group: d7 for the lower eight channels, d15
    // for all sixteen. Other values give an empty text.
    return source == int(eChanId::d7) ? "D7 - D0" : source == int(eChanId::d15) ? "D15 - D0" : "";
}

// In the pattern modes both rows for position 1 hold, since cursorsOn does too. Digital has to
// stay behind Source, because the later row wins. The mode names measMode as its master: while
// that one isn't on but can be switched on, the softkey stays usable even when the mode itself has
// no choice.
const cMenu cursors({.id = eMenuId::cursors, .title = "Cursors Menu"},
                    {{.position = 0, .kind = choice, .target = &markerMode, .label = label::mode, .master = &measMode},
                     {1, choice, &marker1Src, label::source, &cursorsOn},
                     {.position = 1,
                      .kind = choice,
                      .target = &marker1DigSrc,
                      .label = "Digital",
                      .rule = &showsPatterns,
                      .choiceText = AllDigital},
                     {2, choice, &marker2Src, "X2 Source", &hasSecondSource},
                     {.position = 3,
                      .kind = choice,
                      .target = &markerSelect,
                      .label = "Cursors",
                      .rule = &cursorsOn,
                      .choiceText = MarkerText,
                      .reads = {&marker1X, &marker2X, &marker1Y, &marker2Y, &marker1XAlt, &marker2XAlt, &marker1YAlt,
                                &marker2YAlt, &markerXUnits, &markerYUnits, &gratType}},
                     {4, submenu, eMenuId::cursorUnits, "Units", &cursorsOn}});

const cRule partOfCircle = Is(markerXUnits, eMarkerXUnits::phase);
const cRule ratioOfX = Is(markerXUnits, eMarkerXUnits::ratio);
const cRule ratioOfY = Is(markerYUnits, eMarkerYUnits::ratio);

// The two rows for position 1 run the same action and differ only in their second line. Their
// rules ask for different X units, so at most one is there. The menu has the same rule as the
// softkey that opens it; when the cursors go off, the default fallback applies.
const cMenu units({.id = eMenuId::cursorUnits, .title = "Cursor Units Menu", .rule = &cursorsOn},
                  {{0, choice, &markerXUnits, "X Units"},
                   {1, action, &markerXRatioCfg, "Use X Cursors", &partOfCircle, "As 360\260"},
                   {1, action, &markerXRatioCfg, "Use X Cursors", &ratioOfX, "As 100%"},
                   {2, choice, &markerYUnits, "Y Units"},
                   {3, action, &markerYRatioCfg, "Use Y Cursors", &ratioOfY, "As 100%"}});

}  // namespace
}  // namespace orvista
