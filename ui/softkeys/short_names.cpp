#include "ui/softkeys/short_names.h"

#include <algorithm>

namespace orvista {
namespace {

struct tShortName {
    std::string_view whole;
    tMenuText brief;
};
constexpr tShortName shortNames[] = {
    {"8-bit Bitmap image (*.bmp)", "8-bit Bitmap"}, {"24-bit Bitmap image (*.bmp)", "24-bit Bitmap"},
    {"PNG, 24-bit image (*.png)", "PNG"},           {"ASCII XY data (*.csv)", "ASCII XY data"},
    {"Display Area Screen", "Whole Screen"},        {"Display Area Grat", "Waveforms"},
    {"Average - Full Screen", "Avg - Full Screen"}, {"Measurement Threshold", "Meas Threshold"},
    {"WaveGen Modulation Trigger", "WaveGen Mod"},  {"Wavegenerator Sync", "WaveGen Sync"},
    {"Quick Measure All", "Measure All"},           {"Quick Measure Statistics Reset", "Reset Statistics"},
    {"Quick Mask Statistics Reset", "Reset Mask"},  {"Quick Freeze Display", "Freeze Display"},
    {"Quick Trigger Mode", "Trigger Mode"},         {"Quick Clear Display", "Clear Display"},
};

}  // namespace

std::string ShortNameOf(const ctrl::cCtrl& setting) {
    const auto* choice = dynamic_cast<const ctrl::cEnumBaseCtrl*>(&setting);
    const tEnumEntry* entry = choice ? FindEntry(choice->Table(), choice->Value()) : nullptr;
    if (!entry) return {};
    const auto* found = std::ranges::find(shortNames, entry->text.text, &tShortName::whole);
    return found == std::end(shortNames) ? std::string() : MenuText(found->brief);
}

}  // namespace orvista
