/*
 * Pairs the keywords of remote commands with the numbers that their handlers receive in place of
 * text. Several words may share a number: `SBUS1` and `SBUS` both give 31, so a handler can't tell
 * which was sent. The source tables are joined from smaller ones, and a word added to `podWords`
 * thus reaches `acquiredSourceWords`, `sourceWords` and `autoscaleWords` as well. The tables are
 * constants in a header and hold no state.
 */
#pragma once

#include "remote/commands/shown_sources.h"
#include "remote/commands/source_words.h"
#include "remote/engine/parameters.h"
#include "settings/ui/menu_ids.h"
#include "settings/ui/option_selectors.h"

// The words of commands that don't simply set a setting. Settings have theirs in controls/enumerations/.

namespace orvista::rows {

// clang-format off
inline constexpr auto podWords = std::to_array<Word>({
    {"POD1", Number(pod1Source)}, {"LCHAN0_7", Number(pod1Source)},
    {"POD2", Number(pod2Source)}, {"LCHAN8_15", Number(pod2Source)},
});
// The numbers 29 to 32 share one table with those of the joined words. A number used twice would
// make two signals the same to a handler.
inline constexpr auto acquiredSourceWords = Join(analogWords, digitalWords, functionWords, std::to_array<Word>({
    {"BUS1", 29}, {"BUS2", 30}, {"SBUS1", 31}, {"SBUS", 31}, {"SBUS2", 32},
}), podWords);
inline constexpr auto sourceWords = Join(acquiredSourceWords, memoryWords);

// They lie in one table with channels, digital lines and pods, so neither may equal the number of
// a source.
inline constexpr int autoscaleOff = 51, autoscaleOn = 52;
inline constexpr auto autoscaleWords = Join(std::to_array<Word>({
    {"DISable", autoscaleOff}, {"ENABle", autoscaleOn},
}), analogWords, digitalWords, podWords);

// The number is the factor itself: `X20` gives 20, so no handler has to look it up.
inline constexpr Word attenuationWords[] = {{"X1", 1}, {"X10", 10}, {"X20", 20}, {"X100", 100}};
inline constexpr Word protectionWords[] = {{"NORMal", 0}, {"TRIPped", 1}};

enum ePrintOption : int {
    printBitmap, printBitmap8, printPng, printColour, printGrey, printPrinter0, printPrinter1, printFactorsOn,
    printFactorsOff
};
// Synonyms meet here: `COLor` and `HIRes` both give `printColour`, `PRIN0` and `PARallel` both
// `printPrinter0`.
inline constexpr Word printWords[] = {
    {"BMP", printBitmap}, {"BMP8bit", printBitmap8}, {"PNG", printPng},
    {"COLor", printColour}, {"HIRes", printColour}, {"GRAYscale", printGrey}, {"LORes", printGrey},
    {"PRINter0", printPrinter0}, {"PRIN0", printPrinter0}, {"PARallel", printPrinter0}, {"PRINter1", printPrinter1},
    {"FACTors", printFactorsOn}, {"NOFactors", printFactorsOff},
};
inline constexpr Word maximumWord[] = {{"MAXimum", 1}};

// Months count from 1. The C library's `tm_mon` counts from 0, so the two differ by one.
inline constexpr Word monthWords[] = {
    {"JANuary", 1}, {"FEBruary", 2}, {"MARch", 3}, {"APRil", 4}, {"MAY", 5}, {"JUNe", 6},
    {"JULy", 7}, {"AUGust", 8}, {"SEPtember", 9}, {"OCTober", 10}, {"NOVember", 11}, {"DECember", 12},
};

// A number from 1000 up is a feature, and the number less 1000 is its `eAnalyzeFeature`. Plain
// menu ids must stay below 1000 to be told apart.
inline constexpr int featureMenu = 1000;  // the Analyze menu with the feature that is added to this

// `CHANnel2` to `CHANnel4` are counted up from `channel1`, so `eMenuId` has to keep the four
// channels' ids in a row.
inline constexpr Word menuWords[] = {
    {"OFF", int(eMenuId::off)}, {"ACQuire", int(eMenuId::acquire)}, {"CHANnel1", int(eMenuId::channel1)},
    {"CHANnel2", int(eMenuId::channel1) + 1}, {"CHANnel3", int(eMenuId::channel1) + 2},
    {"CHANnel4", int(eMenuId::channel1) + 3}, {"CURSors", int(eMenuId::cursors)}, {"DIGital", int(eMenuId::digital)},
    {"DISPlay", int(eMenuId::display)}, {"HORizontal", int(eMenuId::horizontal)}, {"LABel", int(eMenuId::label)},
    {"MASK", featureMenu + int(eAnalyzeFeature::mask)}, {"POWer", featureMenu + int(eAnalyzeFeature::power)},
    {"SEGMented", int(eMenuId::segments)}, {"MATH", int(eMenuId::math)}, {"MEASure", int(eMenuId::measure)},
    {"NAVigate", int(eMenuId::navigate)}, {"RECall", int(eMenuId::recall)}, {"REFerence", int(eMenuId::reference)},
    {"SAVE", int(eMenuId::save)}, {"SEARch", int(eMenuId::search)}, {"SERial", int(eMenuId::serialDecode)},
    {"TRIGger", int(eMenuId::trigger)}, {"UTILity", int(eMenuId::utility)}, {"WGEN", int(eMenuId::waveGenerator)},
};

inline constexpr Word boardWords[] = {{"INSTrument", 0}, {"BOARd", 1}};
inline constexpr int softwareVersion = 0, libraryVersion = 4;
inline constexpr Word versionWords[] = {
    {"SYSTem", softwareVersion}, {"BOOTrom", 1}, {"GRAPhic", 2}, {"LANGuage", 3}, {"LIBRary", libraryVersion},
};

inline constexpr Word acquisitionModeWords[] = {{"RTIMe", 0}, {"ETIMe", 1}, {"SEGMented", 2}};
inline constexpr Word timeModeWords[] = {{"MAIN", 0}, {"WINDow", 1}, {"XY", 2}, {"ROLL", 3}};
// clang-format on

}  // namespace orvista::rows
