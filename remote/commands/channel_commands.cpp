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

eChanId ChannelOf(const RemoteCall& call) {
    return eChanId::ch1 + call.Suffix(0);
}
bool IsMissing(const RemoteCall& call) {
    return !IsInstalled(ChannelOf(call));
}

Happening SetLabel(RemoteCall& call) {
    return TakeSourceLabel(ChannelOf(call), call.Text(0));
}
Happening Label(RemoteCall& call) {
    return SourceLabel(call, ChannelOf(call));
}

tScpiParam Attenuation(const RemoteCall& call) {
    const bool isWord = call.Kind(0) == eParamClass::word;
    return isWord ? GivenNumber(call.Value(0)) : call.Parameter(0);
}
Happening SetProbe(RemoteCall& call) {
    return SetSetting(chanProbeAtten[call.Suffix(0)], Attenuation(call));
}
Happening SetExternalProbe(RemoteCall& call) {
    return SetSetting(chanExtProbeAtten, Attenuation(call));
}

std::string NameOf(const tProbe& probe) {
    if (probe.id == eProbeId::none) return "NONE";
    if (probe.id == eProbeId::unknown) return "Unknown";
    if (!probe.supported) return "Unsupported";
    if (probe.isAdapter) return "Q4793T";
    if (!probe.model.empty()) return probe.model;
    return probe.hasMemory ? "Pallumen" : "Kestrix";
}
Happening ProbeName(RemoteCall& call) {
    if (IsMissing(call)) return hardwareMissing;
    call.Answer(NameOf(ProbeMgr().Probe(call.Suffix(0))));
    return success;
}

Happening SetBandwidth(RemoteCall& call) {
    if (IsMissing(call)) return hardwareMissing;
    chanBwLimit[call.Suffix(0)].Set(call.Number(0) <= limitedBandwidth ? eBwLimit::on : eBwLimit::off);
    return success;
}
Happening Bandwidth(RemoteCall& call) {
    if (IsMissing(call)) return hardwareMissing;
    const bool isLimited = !call.Given(0) && chanBwLimit[call.Suffix(0)] == eBwLimit::on;
    call.Answer(static_cast<float>(isLimited ? limitedBandwidth : PlatformProfile().bandwidthMHz * 1e6));
    return success;
}

Happening IsProtected(RemoteCall& call) {
    if (IsMissing(call)) return hardwareMissing;
    call.Answer(int{OverloadedChannels().IsMember(ChannelOf(call))});
    return success;
}

// The external input has no limit: only "off" is right.
Happening SetExternalLimit(RemoteCall& call) {
    return call.Value(0) ? RefusalBecause(parameterError, "The external input has no bandwidth limit") : success;
}
Happening ExternalLimit(RemoteCall& call) {
    call.Answer(false);
    return success;
}

constexpr CommandRow channelRows[] = {
    {":CHANnel<n>:BANDwidth", Set(SetBandwidth, Real.In(hertz)), Get(Bandwidth).Takes(OneOf(maximumWord).Optional()),
     "25 MHz and less switches the bandwidth limit on."},
    {":CHANnel<n>:BWLimit", Control(chanBwLimit)},
    {":CHANnel<n>:COUPling", Control(chanCoupling), "AC takes the constant part away."},
    {":CHANnel<n>:DISPlay", Control(chanOn), "Shows the channel."},
    {":CHANnel<n>:IMPedance|INPut", Control(chanImpedance),
     "The input's resistance: 50 ohm or 1 megohm. `:SYSTem:PROTection:LOCK` can forbid FIFTy."},
    {":CHANnel<n>:INVert", Control(chanInvert)},
    {":CHANnel<n>:LABel", Set(SetLabel, String), Get(Label), "The name beside the trace, up to 10 characters."},
    {":CHANnel<n>:OFFSet", Control(chanOffset), "The voltage in the middle of the screen."},
    {":CHANnel<n>:PROBe", Set(SetProbe, Real | OneOf(attenuationWords)), Control(chanProbeAtten)},
    {":CHANnel<n>:PROBe:HEAD[:TYPE]", Control(chanProbeHead)},
    {":CHANnel<n>:PROBe:ID", Get(ProbeName), "What kind of probe is plugged in."},
    {":CHANnel<n>:PROBe:MMODel", Control(chanTekProbe)},
    {":CHANnel<n>:PROBe:SKEW", Control(chanSkew)},
    {":CHANnel<n>:PROBe:STYPe", Control(chanProbeDiffMode)},
    {":CHANnel<n>:PROTection", Get(IsProtected, OneOf(protectionWords)),
     "Whether too high a voltage has switched the 50 ohm input off."},
    {":CHANnel<n>:PROTection[:CLEar]", Control(chanClearOverload), none,
     "Makes the input usable again after an overload."},
    {":CHANnel<n>:RANGe", Control(chanScale).SpreadOver(8), Control(chanRange),
     "The height of the screen: 8 times `SCALe`."},
    {":CHANnel<n>:SCALe", Control(chanScale), "How much a division is high: 1 mV to 5 V, times the probe's factor."},
    {":CHANnel<n>[:SETup]", Get(ChannelSetup), "All settings of the channel, as a command that brings them back."},
    {":CHANnel<n>:UNITs", Control(chanUnits)},
    {":CHANnel<n>:VERNier", Control(chanVernier)},
    {":EXTernal:BWLimit", Set(SetExternalLimit, Boolean), Get(ExternalLimit),
     "Always off: the external trigger input has no bandwidth limit."},
    {":EXTernal:PROBe", Set(SetExternalProbe, Real | OneOf(attenuationWords)), Control(chanExtProbeAtten),
     "By how much the probe at the external trigger input divides the signal."},
    {":EXTernal:RANGe", Control(chanExtRange),
     "How large a signal the external trigger input takes. Other values become the nearest possible one."},
    {":EXTernal[:SETup]", none, QueryList(":EXT:PROB?;BWL?;RANG?;UNIT?;")},
    {":EXTernal:UNITs", Control(chanExtUnits), "Volts, or amperes with a current probe."},
};

}  // namespace

constinit const cCommandTree::Table channelCommands = channelRows;

Happening TakeSourceLabel(eChanId source, std::string_view label) {
    if (!IsInstalled(source)) return hardwareMissing;
    if (const std::string fixed = GetSerialSignalName(source); !fixed.empty()) {
        return label == fixed ? success : RefusalBecause(settingsConflict, "The bus on it names this channel " + fixed);
    }
    SetSourceLabel(source, std::string(label));
    return success;
}

Happening SourceLabel(RemoteCall& call, eChanId source) {
    if (!IsInstalled(source)) return hardwareMissing;
    call.AnswerQuoted(GetSourceLabel(source));
    return success;
}

}  // namespace orvista
