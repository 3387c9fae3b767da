#include <string>

#include "remote/commands/bit_patterns.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/setup_query_lists.h"
#include "remote/commands/shared_handlers.h"
#include "remote/commands/shown_sources.h"
#include "remote/commands/source_thresholds.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_channels.h"
#include "settings/digital/digital_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;
using enum Happening;

// --- Channels and pods. The header's number is the channel's; the pods' rows select those behind the last channel.

constexpr std::int16_t pod1 = 16, pod2 = 17;

// What is shown or hidden.
eChanId ShownSource(const RemoteCall& call) {
    const int number = call.Suffix(0);
    return number == pod1 ? pod1Source : number == pod2 ? pod2Source : eChanId::d0 + number;
}
// A pod's first channel has the threshold of all.
eChanId ThresholdSource(const RemoteCall& call) {
    const int number = call.Suffix(0);
    return number == pod1 ? eChanId::d0 : number == pod2 ? eChanId::d8 : eChanId::d0 + number;
}

Happening SetShown(RemoteCall& call) {
    return SetSourceShown(ShownSource(call), call.Value(0));
}
Happening IsShown(RemoteCall& call) {
    bool on = false;
    const Happening result = IsSourceShown(ShownSource(call), on);
    call.Answer(on);
    return result;
}

constexpr Word familyWords[] = {
    {"TTL", int(eLogicFamily::ttl)}, {"CMOS", int(eLogicFamily::cmos)}, {"ECL", int(eLogicFamily::ecl)}};

Happening SetThreshold(RemoteCall& call) {
    if (call.Kind(0) == eParamClass::word)
        return SetSourceThreshold(ThresholdSource(call), {eLogicFamily(call.Value(0))});
    return SetSourceThreshold(ThresholdSource(call), {.level = call.Parameter(0)});
}
Happening Threshold(RemoteCall& call) {
    return AnswerSourceThreshold(call, ThresholdSource(call));
}

Happening SetLabel(RemoteCall& call) {
    return TakeSourceLabel(ShownSource(call), call.Text(0));
}
Happening Label(RemoteCall& call) {
    return SourceLabel(call, ShownSource(call));
}

Happening SetPosition(RemoteCall& call) {
    if (!IsInstalled(ShownSource(call))) return hardwareMissing;
    SetDigitalBitPosition(ShownSource(call), static_cast<int>(call.Number(0)));
    return success;
}
Happening Position(RemoteCall& call) {
    if (!IsInstalled(ShownSource(call))) return hardwareMissing;
    call.Answer(GetDigitalBitPosition(ShownSource(call)));
    return success;
}

// --- Buses

eChanId BusOf(const RemoteCall& call) {
    return eChanId::b1 + call.Suffix(0);
}
bool IsMissing(const RemoteCall& call) {
    return !IsInstalled(BusOf(call));
}

Happening SetBusShown(RemoteCall& call) {
    return SetSourceShown(BusOf(call), call.Value(0));
}
Happening IsBusShown(RemoteCall& call) {
    bool on = false;
    const Happening result = IsSourceShown(BusOf(call), on);
    call.Answer(on);
    return result;
}

Happening SetBusLabel(RemoteCall& call) {
    return TakeSourceLabel(BusOf(call), InCapitals(call.Text(0)));
}
Happening BusLabel(RemoteCall& call) {
    return SourceLabel(call, BusOf(call));
}

// The header's second number is the channel's.
Happening SetBit(RemoteCall& call) {
    const eChanId bit = eChanId::d0 + call.Suffix(1);
    if (IsMissing(call) || !IsInstalled(bit)) return hardwareMissing;
    SetBitInBus(bit, BusOf(call), call.Value(0));
    return success;
}
Happening IsBitSet(RemoteCall& call) {
    const eChanId bit = eChanId::d0 + call.Suffix(1);
    if (IsMissing(call) || !IsInstalled(bit)) return hardwareMissing;
    call.Answer(IsBitInBus(bit, BusOf(call)));
    return success;
}

Happening SetMask(RemoteCall& call) {
    if (IsMissing(call)) return hardwareMissing;
    int mask = 0;
    const Happening result = ReadBits(call.Parameter(0), mask);
    if (result != success) return result;
    for (const eChanId bit : DigitalBitsOfModel()) SetBitInBus(bit, BusOf(call), mask >> BitIndex(bit) & 1);
    return success;
}
Happening Mask(RemoteCall& call) {
    if (IsMissing(call)) return hardwareMissing;
    call.Answer(MaskOfBus(BusOf(call)));
    return success;
}
Happening ClearBus(RemoteCall& call) {
    if (IsMissing(call)) return hardwareMissing;
    for (const eChanId bit : DigitalBitsOfModel()) SetBitInBus(bit, BusOf(call), false);
    return success;
}

// A list says which channels join or leave: "(@0:3,7),1". Anything else is the whole mask.
Happening SetBits(RemoteCall& call) {
    if (call.Kind(0) != eParamClass::expression) return call.Given(1) ? parameterNotAllowed : SetMask(call);
    if (!call.Given(1)) return missingParameter;
    if (IsMissing(call)) return hardwareMissing;
    int listed = 0;
    const Happening result = ReadBits(call.Parameter(0), listed);
    if (result != success) return result;
    for (const eChanId bit : DigitalBitsOfModel()) {
        if (listed >> BitIndex(bit) & 1) SetBitInBus(bit, BusOf(call), call.Value(1));
    }
    return success;
}

// "0:3,5,6": ranges of three and more.
std::string ListOf(const cSourceSet& bits) {
    std::string list;
    const auto add = [&list](char separator, eChanId bit) {
        if (!list.empty()) list += separator;
        list += std::to_string(BitIndex(bit));
    };
    for (const eChanId bit : bits) {
        if (bits.IsMember(bit + -1)) continue;
        int length = 1;
        while (bits.IsMember(bit + length)) ++length;
        add(',', bit);
        if (length > 1) add(length > 2 ? ':' : ',', bit + (length - 1));
    }
    return list;
}
// Of an empty bus: all those that don't belong to it.
Happening Bits(RemoteCall& call) {
    if (IsMissing(call)) return hardwareMissing;
    const cSourceSet members = BitsOfBus(BusOf(call));
    const bool isEmpty = members.IsEmpty();
    call.Answer("(@" + ListOf(isEmpty ? DigitalBitsOfModel() : members) + ")");
    call.Answer(!isEmpty);
    return success;
}

constexpr CommandForm setAnyThreshold = Set(SetThreshold, Real.In(volts) | OneOf(familyWords));

constexpr CommandRow digitalRows[] = {
    {":BUS<n>:BIT<n>|DIGital<n>", Set(SetBit, Boolean), Get(IsBitSet), "Whether a digital channel belongs to the bus."},
    {":BUS<n>:BITS", Set(SetBits, numberOrBits, Boolean.Optional()), Get(Bits),
     "Which digital channels belong to the bus: `(@0:3,7),ON`."},
    {":BUS<n>:CLEar", Set(ClearBus), "No digital channel belongs to the bus any more."},
    {":BUS<n>:DISPlay", Set(SetBusShown, Boolean), Get(IsBusShown), "Shows the bus."},
    {":BUS<n>:LABel", Set(SetBusLabel, String), Get(BusLabel), "The name beside the trace, up to 10 characters."},
    {":BUS<n>:MASK", Set(SetMask, numberOrBits), Get(Mask),
     "Which digital channels belong to the bus, as a number with a bit for each."},
    {":BUS<n>[:SETup]", Get(BusSetup)},
    {":DIGital<n>:DISPlay", Set(SetShown, Boolean), Get(IsShown), "Shows the channel."},
    {":DIGital<n>:LABel", Set(SetLabel, String), Get(Label), "The name beside the trace, up to 10 characters."},
    {":DIGital<n>:POSition", Set(SetPosition, Integer), Get(Position), "The row in which the channel is shown."},
    {":DIGital<n>[:SETup]", Get(DigitalSetup)},
    {":DIGital<n>:SIZE", Control(digitalTraceSize), "The height of all digital channels' rows."},
    {":DIGital<n>:THReshold", setAnyThreshold, Get(Threshold),
     "The voltage from which on a channel is high. The 8 channels of a pod share it."},
    {":POD1|LCHAN0_7:DISPlay", Set(SetShown, Boolean).Selects(pod1), Get(IsShown).Selects(pod1),
     "Shows digital channels 0 to 7."},
    {":POD1|LCHAN0_7:SIZE", Control(digitalTraceSize), "The height of all digital channels' rows."},
    {":POD1|LCHAN0_7:THReshold", setAnyThreshold.Selects(pod1).Sets(digitalPod0UserLevel), Get(Threshold).Selects(pod1),
     "The voltage from which on they are high."},
    {":POD1|LCHAN0_7[:SETup]", Get(DigitalSetup).Selects(pod1)},
    {":POD2|LCHAN8_15:DISPlay", Set(SetShown, Boolean).Selects(pod2), Get(IsShown).Selects(pod2),
     "Shows digital channels 8 to 15."},
    {":POD2|LCHAN8_15:SIZE", Control(digitalTraceSize), "The height of all digital channels' rows."},
    {":POD2|LCHAN8_15:THReshold", setAnyThreshold.Selects(pod2).Sets(digitalPod1UserLevel),
     Get(Threshold).Selects(pod2), "The voltage from which on they are high."},
    {":POD2|LCHAN8_15[:SETup]", Get(DigitalSetup).Selects(pod2)},
};

}  // namespace

constinit const cCommandTree::Table digitalCommands = digitalRows;

}  // namespace orvista
