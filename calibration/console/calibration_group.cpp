// CAL_CONTROL: the steps of a calibration one by one, and the converters' raw samples.

#include "calibration/calibration_manager.h"
#include "calibration/calibration_steps.h"
#include "calibration/console/console.h"
#include "calibration/converters/converter_steps.h"
#include "controls/engine.h"
#include "hardware/chips/asic_access.h"
#include "hardware/frontend/converter_chip.h"
#include "hardware/records/signal_path.h"
#include "runtime/file_system.h"
#include "runtime/platform_profile.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista {
namespace {

bool Refresh(cDebugCall& call) {
    for (const auto& steps : {CalSteps(), SingleSteps()})
        for (const tCalStep& step : steps) call.AddName(step.name);
    call.SetResponse("TIMING_EN", ConverterCalOptions().timing ? 1 : 0);
    return true;
}

// The step P1 on the channel P2, 0 to 3, without the wave generator. It changes factors.
bool RunCal(cDebugCall& call) {
    const auto channel = static_cast<int>(call.GetArgUInt("P2"));
    const bool hasChannel = channel >= 0 && channel < PlatformProfile().analogChannels;
    if (CalMgr().IsProtected() || CalMgr().IsRunning() || !hasChannel) return false;
    const eWgMode before = ctrl::wavegenMode;
    ctrl::wavegenMode.Set(eWgMode::off);
    ctrl::ResolveChanges(false);
    const auto result = CalMgr().RunStepByName(channel, call.GetArg("P1"));
    ctrl::wavegenMode.Set(before);
    ctrl::ResolveChanges(false);
    return result == eCalResult::passed;
}

// Every step-th sample from the first one on, a number a line.
bool WriteSamples(const char* path, std::span<const std::uint8_t> samples, std::size_t first, std::size_t step) {
    std::string text;
    text.reserve(samples.size() / step * 4);
    for (std::size_t i = first; i < samples.size(); i += step) text.append(std::to_string(samples[i])).append("\n");
    return WriteWholeFile(path, text);
}

// As the first chip samples now. Two channels that share it take turns: `apart` has a file for each.
bool Dump(bool apart) {
    EndAcquisition();
    const std::vector<std::uint8_t> samples = Zirra().Capture(masterAsic, cZirra::mostSamples);
    ctrl::ResolveChanges(false);
    const std::size_t step = apart ? 2 : 1;
    return WriteSamples("\\usb\\rawData.txt", samples, 0, step) &&
           (!apart || WriteSamples("\\usb\\rawDataB.txt", samples, 1, step));
}

constexpr tDebugWord words[] = {
    {"REFRESH", Refresh},
    {"RUN_CAL", RunCal},
    {"TIMING_EN",  // whether the converters' calibration finds the instants of their slices, too
     [](cDebugCall& call) {
         ConverterCalOptions().timing = call.GetArgBool("STATE");
         return true;
     }},
    {"FULLDUMP", [](cDebugCall&) { return Dump(false); }},
    {"FullDUMPDEC2", [](cDebugCall&) { return Dump(true); }},
};

}  // namespace

constinit const cDebugGrp calibrationGroup{"CAL_CONTROL", words};

}  // namespace orvista
