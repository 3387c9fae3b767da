/*
 * Settles when a current's harmonics are shown and puts their results into words and colours, so
 * that different displays agree. The conditions come as a rule for views and as a direct test for
 * keys and knob. Status, verdict and distortion come from the table handed in, and nothing is kept
 * between calls.
 */
#include "ui/readouts/harmonics_texts.h"

#include <cstdio>

#include "runtime/number_text.h"
#include "settings/power/power_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/menus/menu_numbers.h"
#include "ui/views/layout.h"

namespace orvista {

using namespace ctrl;

cRule ShowsHarmonics(ePwrHarmonicsDisp display) {
    using namespace rules;
    return All(Is(analyzeFeature, eAnalyzeFeature::power), Is(pwrState, eState::on),
               Is(pwrAnalysisMode, ePwrAnls::harmonics), Is(pwrHarmonicsDisp, display));
}

bool IsHarmonicsInReach() {
    // Unlike the rule above, this takes either display, but needs one of the two menus open.
    return analyzeFeature == eAnalyzeFeature::power && pwrState && pwrAnalysisMode == ePwrAnls::harmonics &&
           pwrHarmonicsDisp != ePwrHarmonicsDisp::off && (menu == eMenuId::analyze || menu == menus::powerSettings);
}

std::uint8_t ColourOf(eHarmonicStatus status) {
    // Indexed by the status, so the order must be that of eHarmonicStatus.
    constexpr std::uint8_t colours[] = {250, 77, 251, 77, 65, 65, 77};
    return colours[static_cast<std::size_t>(status)];
}

tVerdict VerdictOf(const tHarmonicsTable& table) {
    const std::string text = MenuText(NameOf(table.overall));
    if (table.overall == eHarmonicStatus::untested) return {text, {}, ink::text};
    constexpr int digits = 5;
    const auto count = [](std::uint64_t number) {
        return FormatNumber(static_cast<double>(number), 1, digits, readoutText);
    };
    const bool isPassed = table.overall == eHarmonicStatus::pass;
    // Anything but a pass counts the failed ones.
    const std::string part = count(isPassed ? table.tested : table.failed);
    return {text, part + "/" + count(table.tested), std::uint8_t(isPassed ? 16 : 77)};
}

std::string DistortionText(const tHarmonicsTable& table) {
    // Clipping goes first, so no number is shown for it.
    if (table.isClipped) return MenuText(NameOf(eHarmonicStatus::clipped));
    if (table.distortion > 1000) return ">1000%";
    char text[16];
    std::snprintf(text, sizeof text, "%3.2f%%", table.distortion);
    return text;
}

}  // namespace orvista
