// MISC: what belongs to no single part.

#include <iterator>

#include "calibration/console/console.h"
#include "calibration/factor_fields.h"
#include "controls/engine.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/frontend/compensation_output.h"
#include "hardware/frontend/preamp.h"
#include "hardware/frontend/trigger_source_table.h"
#include "hardware/generator/calibrator.h"
#include "hardware/generator/wave_generator.h"
#include "hardware/records/signal_path.h"
#include "runtime/board_identity.h"
#include "runtime/debug_output.h"
#include "runtime/lap_timer.h"
#include "runtime/platform_profile.h"
#include "settings/calibration/calibration_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista {
namespace {

// Returns false without touching the call, so the three words in the table that use it fail with
// neither an answer nor an effect.
bool HasNoPart(cDebugCall&) {
    return false;
}

// What is traced, as sums of eDebugCategory.
bool Trace(cDebugCall& call) {
    const std::optional<double> categories = call.GetNumber();
    // The range is checked as a double because converting one that does not fit 32 bits would be
    // undefined. 0 is accepted, and a fraction is cut off by the cast, so 5.7 sets 5.
    if (!categories || *categories < 0 || *categories > 0xffffffff) return false;
    SetDebugCategories(static_cast<std::uint32_t>(*categories));
    return true;
}

// Inputs and outputs as the settings want them, whatever was tried with the console.
bool ResetHardware(cDebugCall&) {
    EndAcquisition();
    ApplyFrontEnd();
    for (int channel = 0; channel < PlatformProfile().analogChannels; ++channel)
        Preamp(eChanId::ch1 + channel)->SetCompOut(cRuxel::usualCompOut);
    TrigSources().WriteTrigSources(true);
    EndCalSquare();
    SetCompensationOutput(reg::Lug::signal);
    WavegenDriver().BeginOtherSignal();
    ctrl::chanExtTrigScale.Mark();
    ctrl::auxOutput.Mark();
    ctrl::wavegenConfig.Mark();
    // Has to stay last: the controls marked above are picked up when the changes are resolved.
    ctrl::ResolveChanges(false);
    return true;
}

bool ReportLaps(cDebugCall& call) {
    call.SetResponse("TEXT", cLapTimer::Report());
    return true;
}

bool TellBoard(cDebugCall& call) {
    // Paired by position with BoardId().texts: names[0] labels texts[0], and so on. A name added,
    // removed or moved here needs the same change in the texts, otherwise values appear under the
    // wrong label.
    constexpr const char* names[] = {"CHANNELS", "BANDWIDTH", "SAMPLE_RATE", "GATING",
                                     "REVISION", "PLATFORM",  "MODULE",      "LOGIC_INPUTS"};
    for (std::size_t i = 0; i < std::size(names); ++i) call.SetResponse(names[i], BoardId().texts[i]);
    return true;
}

// Handlers report success by their return value. PERF_RESET uses the comma operator to return true
// after the reset, while CALTEXT passes on whether the text could be written.
constexpr tDebugWord words[] = {
    {"UPDATE_FPGA", HasNoPart},
    {"TRACE", Trace},
    {"RESET", ResetHardware},
    {"PERF_REPORT", ReportLaps},
    {"PERF_RESET", [](cDebugCall&) { return cLapTimer::ResetAll(), true; }},
    {"CALTEXT", [](cDebugCall&) { return WriteFactorsAsText(); }},  // \Secure\cal\framecal.txt
    {"BGND_READ_RATE", HasNoPart},
    {"BGND_WRITE_RATE", HasNoPart},
    {"BOARDID", TellBoard},
};

}  // namespace

// constinit makes the compiler insist on constant initialization, so the group exists before any
// constructor that runs at program start could look for it.
constinit const cDebugGrp instrumentGroup{"MISC", words};

}  // namespace orvista
