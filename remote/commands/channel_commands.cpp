#include "controls/engine.h"
#include "hardware/frontend/probe_manager.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/control_bridge.h"
#include "remote/commands/keyword_tables.h"
#include "remote/commands/setup_query_lists.h"
#include "remote/commands/shared_handlers.h"
#include "remote/commands/shown_sources.h"
#include "remote/engine/happening_reports.h"
#include "runtime/platform_profile.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/serial/signal_names.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;
using enum Happening;

constexpr double limitedBandwidth = 25e6;

eChanId channelOf(const RemoteCall& call) {
    return eChanId::ch1 + call.suffix(0);
}
bool isMissing(const RemoteCall& call) {
    return !IsInstalled(channelOf(call));
}

Happening setLabel(RemoteCall& call) {
    return takeSourceLabel(channelOf(call), call.text(0));
}
Happening label(RemoteCall& call) {
    return sourceLabel(call, channelOf(call));
}

tScpiParam attenuation(const RemoteCall& call) {
    const bool isWord = call.kind(0) == eParamClass::word;
    return isWord ? givenNumber(call.value(0)) : call.parameter(0);
}
Happening setProbe(RemoteCall& call) {
    return SetSetting(chanProbeAtten[call.suffix(0)], attenuation(call));
}
Happening setExternalProbe(RemoteCall& call) {
    return SetSetting(chanExtProbeAtten, attenuation(call));
}

std::string nameOf(const tProbe& probe) {
    if (probe.id == eProbeId::none) return "NONE";
    if (probe.id == eProbeId::unknown) return "Unknown";
    if (!probe.supported) return "Unsupported";
    if (probe.isAdapter) return "Q4793T";
    if (!probe.model.empty()) return probe.model;
    return probe.hasMemory ? "Pallumen" : "Kestrix";
}
Happening probeName(RemoteCall& call) {
    if (isMissing(call)) return hardwareMissing;
    ResolveCtrlSys();
    call.answer(nameOf(ProbeMgr().Probe(call.suffix(0))));
    return success;
}

Happening setBandwidth(RemoteCall& call) {
    if (isMissing(call)) return hardwareMissing;
    chanBwLimit[call.suffix(0)].Set(call.number(0) <= limitedBandwidth ? eBwLimit::on : eBwLimit::off);
    return success;
}
Happening bandwidth(RemoteCall& call) {
    if (isMissing(call)) return hardwareMissing;
    ResolveCtrlSys();
    const bool isLimited = !call.given(0) && chanBwLimit[call.suffix(0)] == eBwLimit::on;
    call.answer(static_cast<float>(isLimited ? limitedBandwidth : PlatformProfile().bandwidthMHz * 1e6));
    return success;
}

Happening isProtected(RemoteCall& call) {
    if (isMissing(call)) return hardwareMissing;
    call.answer(int{OverloadedChannels().IsMember(channelOf(call))});
    return success;
}

// The external input has no limit: only "off" is right.
Happening setExternalLimit(RemoteCall& call) {
    return call.value(0) ? RefusalBecause(parameterError, "The external input has no bandwidth limit") : success;
}
Happening externalLimit(RemoteCall& call) {
    call.answer(false);
    return success;
}

constexpr CommandRow channelRows[] = {
    {":CHANnel<n>:BANDwidth", set(setBandwidth, Real.in(hertz)), get(bandwidth).takes(words(maximumWord).optional()),
     "25 MHz and less switches the bandwidth limit on."},
    {":CHANnel<n>:BWLimit", control(chanBwLimit)},
    {":CHANnel<n>:COUPling", control(chanCoupling), "AC takes the constant part away."},
    {":CHANnel<n>:DISPlay", control(chanOn), "Shows the channel."},
    {":CHANnel<n>:IMPedance|INPut", control(chanImpedance),
     "The input's resistance: 50 ohm or 1 megohm. `:SYSTem:PROTection:LOCK` can forbid FIFTy."},
    {":CHANnel<n>:INVert", control(chanInvert)},
    {":CHANnel<n>:LABel", set(setLabel, String), get(label), "The name beside the trace, up to 10 characters."},
    {":CHANnel<n>:OFFSet", control(chanOffset), "The voltage in the middle of the screen."},
    {":CHANnel<n>:PROBe", set(setProbe, Real | words(attenuationWords)), control(chanProbeAtten)},
    {":CHANnel<n>:PROBe:HEAD[:TYPE]", control(chanProbeHead)},
    {":CHANnel<n>:PROBe:ID", get(probeName), "What kind of probe is plugged in."},
    {":CHANnel<n>:PROBe:MMODel", control(chanTekProbe)},
    {":CHANnel<n>:PROBe:SKEW", control(chanSkew)},
    {":CHANnel<n>:PROBe:STYPe", control(chanProbeDiffMode)},
    {":CHANnel<n>:PROTection", get(isProtected, words(protectionWords)),
     "Whether too high a voltage has switched the 50 ohm input off."},
    {":CHANnel<n>:PROTection[:CLEar]", control(chanClearOverload), none,
     "Makes the input usable again after an overload."},
    {":CHANnel<n>:RANGe", control(chanScale).spreadOver(8), control(chanRange),
     "The height of the screen: 8 times `SCALe`."},
    {":CHANnel<n>:SCALe", control(chanScale), "How much a division is high: 1 mV to 5 V, times the probe's factor."},
    {":CHANnel<n>[:SETup]", get(channelSetup), "All settings of the channel, as a command that brings them back."},
    {":CHANnel<n>:UNITs", control(chanUnits)},
    {":CHANnel<n>:VERNier", control(chanVernier)},
    {":EXTernal:BWLimit", set(setExternalLimit, Boolean), get(externalLimit),
     "Always off: the external trigger input has no bandwidth limit."},
    {":EXTernal:PROBe", set(setExternalProbe, Real | words(attenuationWords)), control(chanExtProbeAtten),
     "By how much the probe at the external trigger input divides the signal."},
    {":EXTernal:RANGe", control(chanExtRange),
     "How large a signal the external trigger input takes. Other values become the nearest possible one."},
    {":EXTernal[:SETup]", none, queryList(":EXT:PROB?;BWL?;RANG?;UNIT?;")},
    {":EXTernal:UNITs", control(chanExtUnits), "Volts, or amperes with a current probe."},
};

}  // namespace

constinit const cCommandTree::Table channelCommands = channelRows;

Happening takeSourceLabel(eChanId source, std::string_view label) {
    if (!IsInstalled(source)) return hardwareMissing;
    ResolveCtrlSys();
    if (const std::string fixed = getSerialSignalName(source); !fixed.empty()) {
        return label == fixed ? success : RefusalBecause(settingsConflict, "The bus on it names this channel " + fixed);
    }
    SetSourceLabel(source, std::string(label));
    return success;
}

Happening sourceLabel(RemoteCall& call, eChanId source) {
    if (!IsInstalled(source)) return hardwareMissing;
    ResolveCtrlSys();
    call.answerQuoted(GetSourceLabel(source));
    return success;
}

}  // namespace orvista
