/*
 * Writes the settings and results of the instrument as plain text under headings. The service
 * entry hangs WriteSetupSummary into hooks::describeSettings when it starts; from then on a call
 * of the hook walks a table of describing functions and joins what they return. Each of them reads
 * the settings afresh and returns whole lines, or an empty string when its subject is off, which
 * drops the heading as well. They build their lines from SummaryItems, SummaryValueText and
 * SummarySource, which the trigger summaries share along with SummaryLevel.
 */
#include "analysis/math/math_setup.h"
#include "controls/menu_texts/common.h"
#include "runtime/hooks/hooks.h"
#include "runtime/number_text.h"
#include "runtime/platform_profile.h"
#include "runtime/services.h"
#include "runtime/text_utilities.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_channels.h"
#include "settings/display/display_controls.h"
#include "settings/mask/mask_controls.h"
#include "settings/math/math_controls.h"
#include "settings/measurement/installed_measurements.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/measurement/results.h"
#include "settings/search/search_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"
#include "ui/readouts/channel_summary.h"
#include "ui/readouts/mask_statistics.h"
#include "ui/readouts/measurement_text.h"
#include "ui/summary/summary_text.h"

namespace orvista {
namespace {

using namespace ctrl;

std::string DescribeChannels() {
    std::string text;
    // The profile says how many channels this model has. Those switched off are skipped, and with
    // none on the whole section disappears.
    for (int n = 0; n < PlatformProfile().analogChannels; ++n) {
        if (!chanOn[n]) continue;
        text += "Ch " + std::to_string(n + 1) + " " +
                SummaryItems({{"Scale", chanScale[n]},
                              {"Pos", chanOffset[n]},
                              {"Coup", chanCoupling[n]},
                              {"BW Limit", chanBwLimit[n]},
                              {"Inv", chanInvert[n]},
                              {"Imp", chanImpedance[n]}}) +
                "\n     Probe " + FillChannelSummary(n).probeRatio + ", " + SummaryItems({{"Skew", chanSkew[n]}}) +
                "\n";
    }
    return text;
}

// --- What is computed and what was stored

std::string TwoOperands(int function) {
    // The operator's number is the index, so eFiltType must keep add, subtract, multiply and
    // divide at 0 to 3 in this order. The power product is asked for first because it has no place
    // in the table.
    constexpr const char* signs[] = {"+", "-", "*", "/"};
    const eFiltType op = funcOp[function];
    return SummarySource(funcSrc1[function]) + (op == eFiltType::powerMultiply ? "*" : signs[int(op)]) +
           SummarySource(funcSrc2[function]);
}

// "Ch1+Ch2", "Integrate(Math2=Ch1*Ch2)"
std::string Expression() {
    const eFiltType op = funcOp[0];
    if (kTwoOperands.IsMember(op)) return TwoOperands(0);
    // These return before the blanks are removed below, and the second source is written only if
    // one is set.
    if (op == eFiltType::measTrend || op == eFiltType::measLog)
        return SummaryValueText(funcOp[0]) + ", " + SummaryValueText(funcMeasTrend[0]) + "(" +
               SummarySource(funcSrc1[0]) + (funcSrc2[0].IsEmpty() ? "" : ", " + SummarySource(funcSrc2[0])) + ")";
    std::string operand = SummarySource(funcSrc1[0]);
    // The first function may work on the result of the second, whose index is 1. Its own formula
    // follows the name, but only for two operands: "Math2=Ch1*Ch2".
    if (funcSrc1[0] == eChanId::f2 && kTwoOperands.IsMember(funcOp[1])) operand += "=" + TwoOperands(1);
    std::string text = SummaryValueText(funcOp[0]) + "(" + operand + ")";
    // Takes the blanks out of the formula only; the FFT settings are added afterwards and keep
    // theirs.
    std::erase(text, ' ');
    if (op != eFiltType::fft) return text;
    return text + ", " +
           SummaryItems({{"Span", funcFftSpan[0]}, {"Center", funcFftCenter[0]}, {"Window", funcFftWindow[0]}});
}

std::string DescribeMath() {
    // Only the first function gets a line; the second shows up as its operand in Expression.
    if (!funcOn[0] || funcOp[0] == eFiltType::none) return "";
    return Expression() + ", " + SummaryItems({{"Scale", funcScale[0]}, {"Offset", funcOffset[0]}}) + "\n";
}

std::string DescribeReferences() {
    std::string text;
    for (int n = 0; n < int(kReferences.Count()); ++n)
        if (wfmMemState[n])
            text += "R" + std::to_string(n + 1) + " " +
                    SummaryItems({{"Scale", wfmMemYScale[n]}, {"Offset", wfmMemYOffset[n]}, {"Skew", wfmMemXSkew[n]}}) +
                    "\n";
    return text;
}

// --- The rest

std::string DescribePods() {
    // Holds references, not copies, so the comparison below reads the setting itself.
    const struct {
        const char* name;
        const cEnumCtrl<eLogicFamily>& family;
        const cF64Ctrl& userLevel;
    } pods[] = {{"D0-D7", digitalPod0LogicFamily, digitalPod0UserLevel},
                {"D8-D15", digitalPod1LogicFamily, digitalPod1UserLevel}};
    std::string text;
    // LastPod() is included in the count and must not go beyond 1, the last row above.
    for (int n = 0; n <= PlatformProfile().LastPod(); ++n) {
        const auto& pod = pods[n];
        if (GetPodOnMask(n) == 0) continue;
        // The user's threshold is given as a level, a logic family by its name.
        const bool isUser = pod.family == eLogicFamily::user;
        text += std::string(pod.name) + " Thresh " +
                (isUser ? SummaryItems({{"User Lvl", pod.userLevel}}) : SummaryValueText(pod.family)) + "\n";
    }
    return text;
}

std::string DescribeTimeBase() {
    std::string text = SummaryItems({{"Mode", timeMode}});
    // XY has no time axis across the grid, so reference, scale and delay are left out.
    if (timeMode != eTimeMode::xy)
        text += ", " + SummaryItems({{"Ref", timeRef}, {"Main Scale", mainScale}, {"Main Delay", mainDelay}});
    if (zoomMode == eState::on) text += "\n" + SummaryItems({{"Zoom Scale", dlydScale}, {"Zoom Delay", dlydDelay}});
    return text + "\n";
}

std::string DescribeAcquisition() {
    // Carries its own comma at the end, so that nothing remains of it in the other modes.
    const std::string averages = acqMode == eAcqMode::averaging ? SummaryItems({{"# Avgs", avgCount}}) + ", " : "";
    return SummaryItems({{"Mode", acqMode}}) + ", " + averages +
           SummaryItems({{"Realtime", realtime}, {"Vectors", vectors}, {"Persistence", persistMode}}) + "\n";
}

std::string DescribeResult(const tMeasResult& result) {
    constexpr int digits = 5;
    const auto number = [&](double value, double resolution) {
        return FormatNumber(value, resolution, digits, summaryText, result.unit);
    };
    std::string text = ", Cur ";
    // Only a status below incomplete comes with a value; from there on "Cur" stands without a
    // number. The entry found is used unchecked, so each status below incomplete needs one in the
    // table.
    if (result.status < eMeasStatus::incomplete)
        text += MenuText(FindEntry(Values(result.status), int(result.status))->text) +
                number(result.value, result.resolution);
    // A length of 2001 takes result.all, any other length result.recent.
    const tMeasStatistics& statistics = statisticsLength == 2001 ? result.all : result.recent;
    // With nothing counted there is no mean or extreme to show, so the line ends with the count.
    if (statistics.count == 0) return text + ", Count 0";
    // The relative deviation is a ratio and is multiplied by 100 for percent: 0.05 becomes 5.
    return text + ", Mean " + number(statistics.mean, 0) + ", Min " + number(statistics.minimum, 0) + ", Max " +
           number(statistics.maximum, 0) + ", Std Dev " +
           (relativeStdDev ? FormatNumber(100 * statistics.ratio, 0, digits, summaryText, percents)
                           : number(statistics.deviation, 0)) +
           ", Count " + std::to_string(statistics.count);
}

std::string DescribeMeasurements() {
    std::string text;
    if (measMode != eMeasMode::quickMeasure) return text;
    // The same slot number picks the title and the result, which keeps the two together.
    for (int slot = 0; slot < CountActiveMeas(); ++slot)
        text += FormatMeasTitleText(slot) + DescribeResult(MeasAnalyzerResults().Slot(slot)) + "\n";
    return text;
}

std::string DescribeSegments() {
    if (segmentedState == eSegmentedMode::off) return "";
    return SummaryItems({{"Current", indexSegment},
                         {"Acq # Segs", acqSegments},
                         {"Req # Segs", wantedSegments},
                         {"Sample Rate", acqSampleRate}}) +
           "\n";
}

std::string DescribeMask() {
    if (!maskTestState) return "";
    // Indexed by the value of maskTestRunUntil, so the order must follow its enum. The first
    // choice has no limit to show; a new one needs a row here.
    const cCtrl* const limits[] = {nullptr, &maskTestRunUntilNumTests, &maskTestRunUntilTime, &maskTestRunUntilSigma};
    const cCtrl* limit = limits[int(maskTestRunUntil.Get())];
    return SummaryValueText(maskTestState) + ", " + SummaryItems({{"Run", maskTestRunUntil}}) +
           (limit ? " " + SummaryValueText(*limit) : "") + ", " +
           SummaryItems({{"Src", maskTestSrc}, {"Lock", maskTestSrcLock}}) + "\n";
}

std::string DescribeMaskResults() {
    if (!maskTestState) return "";
    // One copy of the counts serves all lines below, so that the totals and the failures of the
    // channels fit together.
    const tMaskStatistics counts = MaskTest().Statistics();
    std::string text = "Current mask: " + maskTitle.Get() + "\n# of Tests: " + FormatMaskCount(counts.tested) +
                       "  Status: " + MaskStatusText(counts, MaskTest().Reach());
    if (counts.tested > 0) text += "  Elapsed Time: " + FormatMaskTime(counts.seconds);
    text += "\n";
    for (const eChanId channel : TestedChannels()) {
        // Counts from 0 as the index of the failures, and is written from 1.
        const auto n = static_cast<std::size_t>(IndexInKind(channel));
        text += "Ch " + std::to_string(n + 1) + " Failures " + FormatMaskCount(counts.failed[n]) + ", Failure Rate " +
                FormatMaskRate(counts.failed[n], counts.tested) + ", Sigma " +
                FormatMaskSigma(counts.failed[n], counts.tested) + "\n";
    }
    return text;
}

std::string DescribeSearch() {
    return searchState ? SummaryItems({{"Mode", searchMode}}) + "\n" : "";
}

std::string WriteSetupSummary() {
    // Has a name so that it lives until the return and covers each section; a temporary would be
    // gone before the first one is written.
    const cEnglishMenuTexts english;
    const struct {
        const char* heading;
        std::string (*describe)();  // whole lines; nothing leaves the section out
    } sections[] = {
        {"ANALOG", DescribeChannels},
        {"MATH", DescribeMath},
        {"REFERENCE WAVEFORM", DescribeReferences},
        {"DIGITAL", DescribePods},
        {"TRIGGER", DescribeTrigger},
        {"HORIZONTAL", DescribeTimeBase},
        {"ACQUISITION", DescribeAcquisition},
        {"SEGMENTS", DescribeSegments},
        {"MEASUREMENTS", DescribeMeasurements},
        {"MASK", DescribeMask},
        {"MASK TESTING DATA", DescribeMaskResults},
        {"SEARCH", DescribeSearch},
    };
    std::string text;
    // Sections appear in the order of the table. Their lines already end with a line break, so the
    // one added here leaves an empty line between sections.
    for (const auto& section : sections)
        if (const std::string lines = section.describe(); !lines.empty())
            text += std::string(section.heading) + "\n" + lines + "\n";
    return text;
}

const cServiceEntry service({
    .place = eService::panel,
    .name = "setup summary",
    .start =
        [](std::string&) {
            // Until the service has started, the hook does not lead here.
            hooks::describeSettings = WriteSetupSummary;
            return true;
        },
});

}  // namespace

std::string SummarySource(eChanId source) {
    // Analog sources get "Ch" in front of their menu text; other sources go by that text alone. A
    // source without an entry gives an empty string.
    const std::string prefix = kAnalogSources.IsMember(source) ? "Ch" : "";
    const tEnumEntry* entry = FindEntry(Values(eChanId{}), Number(source));
    return entry ? prefix + MenuText(entry->text) : "";
}

std::string SummaryValueText(const cCtrl& setting, int mux) {
    const eValueType type = setting.ValueType();
    // Asks for a range of the enum, so the whole-number types must stay together between i32 and
    // ui64. They are written with summaryCount, the rest with summaryText.
    const bool isWhole = type >= eValueType::i32 && type <= eValueType::ui64;
    std::string text = setting.FormatValue(isWhole ? summaryCount : summaryText, -1, mux);
    // Must come before the test for empty text, so that a choice whose text is only blanks is
    // written as none, too.
    TrimChar(text, eTrimSide::both, ' ');
    const bool isChoice = setting.Kind() == eKind::enumerated;
    return text.empty() && isChoice ? MenuText(text::none) : text;
}

std::string SummaryItems(std::initializer_list<tSummaryItem> items, int mux) {
    std::string text;
    // The comma goes in front of each item but the first, so the result can be joined to other
    // text without trimming.
    for (const tSummaryItem& item : items)
        text += (text.empty() ? "" : ", ") + MenuText(item.label) + " " + SummaryValueText(item.setting, mux);
    return text;
}

std::string SummaryLevel(eChanId source, const char* label) {
    // A digital line has no level of its own but shares that of its pod. Other sources may have
    // none at all, and the null pointer then gives an empty string.
    const cF64Ctrl* level = kDigitalBits.IsMember(source) ? &PodOf(source).level : TrigLevelOf(source);
    return level ? ", " + SummaryItems({{label, *level}}) : std::string();
}

}  // namespace orvista
