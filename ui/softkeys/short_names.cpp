#include "ui/softkeys/short_names.h"

#include <algorithm>

namespace orvista {
namespace {

struct tShortName {
    std::string_view whole;
    tMenuText brief;
};
constexpr tShortName shortNames[] = {
    {"8-bit Bitmap image (*.bmp)", {2910, "8-bit Bitmap"}},
    {"24-bit Bitmap image (*.bmp)", {2911, "24-bit Bitmap"}},
    {"PNG, 24-bit image (*.png)", {2912, "PNG"}},
    {"ASCII XY data (*.csv)", {2913, "ASCII XY data"}},
    {"Display Area Screen", {2914, "Whole Screen"}},
    {"Display Area Grat", {2915, "Waveforms"}},
    {"Average - Full Screen", {2916, "Avg - Full Screen"}},
    {"Measurement Threshold", {2917, "Meas Threshold"}},
    {"WaveGen Modulation Trigger", {2918, "WaveGen Mod"}},
    {"Wavegenerator Sync", {2919, "WaveGen Sync"}},
    {"Quick Measure All", {2920, "Measure All"}},
    {"Quick Measure Statistics Reset", {2921, "Reset Statistics"}},
    {"Quick Mask Statistics Reset", {2922, "Reset Mask"}},
    {"Quick Freeze Display", {2923, "Freeze Display"}},
    {"Quick Trigger Mode", {2924, "Trigger Mode"}},
    {"Quick Clear Display", {2925, "Clear Display"}},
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
