// MISC: what belongs to no single part.

#include <iterator>

#include "calibration/console/console.h"
#include "calibration/factor_fields.h"
#include "controls/engine.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/records/signal_path.h"
#include "runtime/board_identity.h"
#include "runtime/debug_output.h"
#include "runtime/lap_timer.h"

namespace orvista {
namespace {

bool HasNoPart(cDebugCall&) {
    return false;
}

// What is traced, as sums of eDebugCategory.
bool Trace(cDebugCall& call) {
    const std::optional<double> categories = call.GetNumber();
    if (!categories || *categories < 0 || *categories > 0xffffffff) return false;
    setDebugCategories(static_cast<std::uint32_t>(*categories));
    return true;
}

// The front end as the settings want it, whatever was tried with the console.
bool ResetFrontEnd(cDebugCall&) {
    HaltSigPath();
    applyFrontEnd();
    ctrl::ResolveChanges(false);
    return true;
}

bool ReportLaps(cDebugCall& call) {
    call.SetResponse("TEXT", cLapTimer::Report());
    return true;
}

bool TellBoard(cDebugCall& call) {
    constexpr const char* names[] = {"CHANNELS", "BANDWIDTH", "SAMPLE_RATE", "GATING",
                                     "REVISION", "PLATFORM",  "MODULE",      "LOGIC_INPUTS"};
    for (std::size_t i = 0; i < std::size(names); ++i) call.SetResponse(names[i], BoardId().texts[i]);
    return true;
}

constexpr tDebugWord words[] = {
    {"UPDATE_FPGA", HasNoPart},
    {"TRACE", Trace},
    {"RESET", ResetFrontEnd},
    {"PERF_REPORT", ReportLaps},
    {"PERF_RESET", [](cDebugCall&) { return cLapTimer::ResetAll(), true; }},
    {"CALTEXT", [](cDebugCall&) { return WriteFactorsAsText(); }},  // \Secure\cal\framecal.txt
    {"BGND_READ_RATE", HasNoPart},
    {"BGND_WRITE_RATE", HasNoPart},
    {"BOARDID", TellBoard},
};

}  // namespace

constinit const cDebugGrp instrumentGroup{"MISC", words};

}  // namespace orvista
