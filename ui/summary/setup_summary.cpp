#include "runtime/hooks/hooks.h"
#include "runtime/number_text.h"
#include "runtime/platform_profile.h"
#include "runtime/services.h"
#include "runtime/text_utilities.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_controls.h"
#include "settings/display/display_controls.h"
#include "settings/measurement/installed_measurements.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/measurement/results.h"
#include "settings/timebase/timebase_controls.h"
#include "ui/readouts/channel_summary.h"
#include "ui/readouts/measurement_text.h"
#include "ui/summary/summary_text.h"

namespace orvista {
namespace {

using namespace ctrl;

std::string DescribeChannels() {
    std::string text;
    for (int n = 0; n < PlatformProfile().analogChannels; ++n) {
        if (!chanOn[n]) continue;
        text += "Ch " + std::to_string(n + 1) + " " +
                summaryItems({{"Scale", chanScale[n]},
                              {"Pos", chanOffset[n]},
                              {"Coup", chanCoupling[n]},
                              {"BW Limit", chanBwLimit[n]},
                              {"Inv", chanInvert[n]},
                              {"Imp", chanImpedance[n]}}) +
                "\n     Probe " + fillChannelSummary(n).probeRatio + ", " + summaryItems({{"Skew", chanSkew[n]}}) +
                "\n";
    }
    return text;
}

std::string DescribePods() {
    const struct {
        const char* name;
        const cEnumCtrl<eLogicFamily>& family;
        const cF64Ctrl& userLevel;
    } pods[] = {{"D0-D7", digitalPod0LogicFamily, digitalPod0UserLevel},
                {"D8-D15", digitalPod1LogicFamily, digitalPod1UserLevel}};
    std::string text;
    for (int n = 0; n <= PlatformProfile().LastPod(); ++n) {
        const auto& pod = pods[n];
        if (GetPodOnMask(n) == 0) continue;
        const bool isUser = pod.family == eLogicFamily::user;
        text += std::string(pod.name) + " Thresh " +
                (isUser ? summaryItems({{"User Lvl", pod.userLevel}}) : summaryValueText(pod.family)) + "\n";
    }
    return text;
}

std::string DescribeTimeBase() {
    std::string text = summaryItems({{"Mode", timeMode}});
    if (timeMode != eTimeMode::xy)
        text += ", " + summaryItems({{"Ref", timeRef}, {"Main Scale", mainScale}, {"Main Delay", mainDelay}});
    if (zoomMode == eState::on) text += "\n" + summaryItems({{"Zoom Scale", dlydScale}, {"Zoom Delay", dlydDelay}});
    return text + "\n";
}

std::string DescribeAcquisition() {
    const std::string averages = acqMode == eAcqMode::averaging ? summaryItems({{"# Avgs", avgCount}}) + ", " : "";
    return summaryItems({{"Mode", acqMode}}) + ", " + averages +
           summaryItems({{"Realtime", realtime}, {"Vectors", vectors}, {"Persistence", persistMode}}) + "\n";
}

std::string DescribeResult(const tMeasResult& result) {
    constexpr int digits = 5;
    const auto number = [&](double value, double resolution) {
        return formatNumber(value, resolution, digits, summaryText, result.unit);
    };
    std::string text = ", Cur ";
    if (result.status < eMeasStatus::incomplete)
        text += MenuText(FindEntry(Values(result.status), int(result.status))->text) +
                number(result.value, result.resolution);
    const tMeasStatistics& statistics = statisticsLength == 2001 ? result.all : result.recent;
    if (statistics.count == 0) return text + ", Count 0";
    return text + ", Mean " + number(statistics.mean, 0) + ", Min " + number(statistics.minimum, 0) + ", Max " +
           number(statistics.maximum, 0) + ", Std Dev " +
           (relativeStdDev ? formatNumber(100 * statistics.ratio, 0, digits, summaryText, percents)
                           : number(statistics.deviation, 0)) +
           ", Count " + std::to_string(statistics.count);
}

std::string DescribeMeasurements() {
    std::string text;
    if (measMode != eMeasMode::quickMeasure) return text;
    for (int slot = 0; slot < countActiveMeas(); ++slot)
        text += formatMeasTitleText(slot) + DescribeResult(MeasAnalyzerResults().Slot(slot)) + "\n";
    return text;
}

std::string writeSetupSummary() {
    const struct {
        const char* heading;
        std::string (*describe)();  // whole lines; nothing leaves the section out
    } sections[] = {
        {"ANALOG", DescribeChannels},         {"DIGITAL", DescribePods},
        {"TRIGGER", describeTrigger},         {"HORIZONTAL", DescribeTimeBase},
        {"ACQUISITION", DescribeAcquisition}, {"MEASUREMENTS", DescribeMeasurements},
    };
    std::string text;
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
            hooks::describeSettings = writeSetupSummary;
            return true;
        },
});

}  // namespace

std::string summaryValueText(const cCtrl& setting) {
    const eValueType type = setting.ValueType();
    const bool isWhole = type >= eValueType::i32 && type <= eValueType::ui64;
    std::string text = setting.FormatValue(isWhole ? summaryCount : summaryText);
    TrimChar(text, eTrimSide::both, ' ');
    return text;
}

std::string summaryItems(std::initializer_list<tSummaryItem> items) {
    std::string text;
    for (const tSummaryItem& item : items)
        text += (text.empty() ? "" : ", ") + std::string(item.label) + " " + summaryValueText(item.setting);
    return text;
}

}  // namespace orvista
