// FRONT_PANEL: the keyboard's controller, and what it reads of the probes.

#include "calibration/console/console.h"
#include "hardware/panel/keyboard_link.h"
#include "hardware/panel/probe_sense.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

bool Refresh(cDebugCall& call) {
    call.SetResponse("ENABLED", isKeyboardEnabled());
    call.SetResponse("VERSION", getKbFirmwareVersion());
    call.SetResponse("BOARDID", static_cast<int>(getKbBoardId()));
    call.SetResponse("BOARDREV", getKbBoardRev());
    return true;
}

// The contact and the adaptor of the channel CHAN, 0 to 3.
bool TellProbe(cDebugCall& call) {
    const auto channel = static_cast<int>(call.GetArgUInt("CHAN"));
    if (channel < 0 || channel >= PlatformProfile().analogChannels) return false;
    call.SetResponse("SENSE", Probes().GetProbeSense(channel, true));
    call.SetResponse("ADAPTOR", Probes().GetProbeAdaptorState(channel, true));
    return true;
}

constexpr tDebugWord words[] = {{"REFRESH", Refresh}, {"PROBE", TellProbe}};

}  // namespace

constinit const cDebugGrp frontPanelGroup{"FRONT_PANEL", words};

}  // namespace orvista
