/*
 * Puts the state of the calibration and of the probes into words. The small functions turn one
 * fact each, asked of CalMgr at the time of the call, into text: result, date, temperature
 * difference and kind of failure. ShowCalAndProbeInfo joins them with the protection, the label
 * and the probe lines into one message that stays on the screen.
 */
#include "ui/menus/calibration_status.h"

#include "calibration/calibration_manager.h"
#include "hardware/frontend/probe_manager.h"
#include "runtime/clocks.h"
#include "runtime/hooks/hooks.h"
#include "runtime/number_text.h"
#include "runtime/platform_profile.h"
#include "settings/channel/channel_controls.h"

namespace orvista {
namespace {

using namespace ctrl;

constexpr tMenuText isProtected{"Protected"}, isUnprotected{"Unprotected"}, ofInput{"probe", "of an input"};

std::string Factor(const cF64Ctrl& attenuation) {
    constexpr int digits = 3;
    return attenuation.FormatValue(readoutNumber, digits) + ":1";
}

// Channels count from 0 here and from 1 in the text. The factor comes from the channel's setting,
// not from the probe, so it is there for a probe without a model name too.
std::string ProbeLine(int channel) {
    const tProbe probe = ProbeMgr().Probe(channel);
    std::string line = MenuText("Channel") + " " + std::to_string(channel + 1) + " " + MenuText(ofInput) + ": ";
    if (!probe.model.empty()) line += probe.model + ", ";
    line += Factor(chanProbeAtten[channel]);
    // A probe that can't be calibrated gets no remark, as "Uncalibrated" would ask for something
    // impossible.
    if (probe.canCalibrate) line += " (" + MenuText(chanProbeCaled[channel] ? "Calibrated" : "Uncalibrated") + ")";
    return line;
}

std::string ProbeLines() {
    std::string lines;
    // The line break goes before a line, not after it, so the text neither starts nor ends with
    // one. The external input comes last, with its factor alone.
    for (int channel = 0; channel < PlatformProfile().analogChannels; ++channel)
        lines += (channel > 0 ? "\n" : "") + ProbeLine(channel);
    return lines + "\nExt " + MenuText(ofInput) + ": " + Factor(chanExtProbeAtten);
}

}  // namespace

std::string GetCalResultText() {
    switch (CalMgr().GetCalStatus()) {
        case eCalStatus::calibrated:
            return "OK";
        case eCalStatus::stepAborted:
            return "";
        // Any status without a case of its own counts as failed, including one that is added
        // later.
        default:
            return "FAILED";
    }
}

std::string GetCalDateText() {
    return FormatDateTime("%a %b %d %X %Y", ToLocalDateTime(CalMgr().GetCalDate()));
}

std::string GetCalTempDeltaText(bool forScreen) {
    char text[32];
    // The literal is split before the C because C is a hexadecimal digit: written together, it
    // would be read as part of the escape \xB0.
    std::snprintf(text, sizeof text,
                  "%.1f%s\xB0"
                  "C",
                  CalMgr().GetTempDelta(), forScreen ? "\033h" : "");
    return text;
}

std::string GetCalFailureText() {
    switch (CalMgr().GetCalStatus()) {
        case eCalStatus::calibrated:
            return "";
        case eCalStatus::factoryUncalibrated:
            return "Factory Cal Failed";
        default:
            return "User Cal Failed";
    }
}

void ShowCalAndProbeInfo(const Binding&) {
    // The texts go by position, so an empty result or failure text still takes its place.
    hooks::showMessage({.id = eMessage::calibrationInfo,
                        .type = MessageType::panelStays,
                        .texts = {MenuText(CalMgr().IsProtected() ? isProtected : isUnprotected),
                                  MenuText(GetCalResultText().c_str()), GetCalDateText(), GetCalTempDeltaText(true),
                                  MenuText(GetCalFailureText().c_str()), CalMgr().GetCalLabel(), ProbeLines()}});
}

}  // namespace orvista
