#include <string>

#include "controls/engine.h"
#include "remote/commands/bit_patterns.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/setup_query_lists.h"
#include "remote/commands/shared_handlers.h"
#include "remote/commands/shown_sources.h"
#include "remote/commands/source_thresholds.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_channels.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;
using enum Happening;

// --- Channels and pods. The header's number is the channel's; the pods' rows select those behind the last channel.

constexpr std::int16_t pod1 = 16, pod2 = 17;

// What is shown or hidden.
eChanId shownSource(const RemoteCall& call) {
    const int number = call.suffix(0);
    return number == pod1 ? pod1Source : number == pod2 ? pod2Source : eChanId::d0 + number;
}
// A pod's first channel has the threshold of all.
eChanId thresholdSource(const RemoteCall& call) {
    const int number = call.suffix(0);
    return number == pod1 ? eChanId::d0 : number == pod2 ? eChanId::d8 : eChanId::d0 + number;
}

Happening setShown(RemoteCall& call) {
    return SetSourceShown(shownSource(call), call.value(0));
}
Happening isShown(RemoteCall& call) {
    bool on = false;
    const Happening result = IsSourceShown(shownSource(call), on);
    call.answer(on);
    return result;
}

constexpr Word familyWords[] = {
    {"TTL", int(eLogicFamily::ttl)}, {"CMOS", int(eLogicFamily::cmos)}, {"ECL", int(eLogicFamily::ecl)}};

Happening setThreshold(RemoteCall& call) {
    if (call.kind(0) == eParamClass::word)
        return SetSourceThreshold(thresholdSource(call), {eLogicFamily(call.value(0))});
    return SetSourceThreshold(thresholdSource(call), {.level = call.parameter(0)});
}
Happening threshold(RemoteCall& call) {
    ResolveCtrlSys();
    return AnswerSourceThreshold(call, thresholdSource(call));
}

Happening setLabel(RemoteCall& call) {
    return takeSourceLabel(shownSource(call), call.text(0));
}
Happening label(RemoteCall& call) {
    return sourceLabel(call, shownSource(call));
}

Happening setPosition(RemoteCall& call) {
    if (!IsInstalled(shownSource(call))) return hardwareMissing;
    SetDigitalBitPosition(shownSource(call), static_cast<int>(call.number(0)));
    return success;
}
Happening position(RemoteCall& call) {
    if (!IsInstalled(shownSource(call))) return hardwareMissing;
    ResolveCtrlSys();
    call.answer(GetDigitalBitPosition(shownSource(call)));
    return success;
}

// --- Buses

eChanId busOf(const RemoteCall& call) {
    return eChanId::b1 + call.suffix(0);
}
bool isMissing(const RemoteCall& call) {
    return !IsInstalled(busOf(call));
}

Happening setBusShown(RemoteCall& call) {
    return SetSourceShown(busOf(call), call.value(0));
}
Happening isBusShown(RemoteCall& call) {
    bool on = false;
    const Happening result = IsSourceShown(busOf(call), on);
    call.answer(on);
    return result;
}

Happening setBusLabel(RemoteCall& call) {
    return takeSourceLabel(busOf(call), InCapitals(call.text(0)));
}
Happening busLabel(RemoteCall& call) {
    return sourceLabel(call, busOf(call));
}

// The header's second number is the channel's.
Happening setBit(RemoteCall& call) {
    const eChanId bit = eChanId::d0 + call.suffix(1);
    if (isMissing(call) || !IsInstalled(bit)) return hardwareMissing;
    SetBitInBus(bit, busOf(call), call.value(0));
    return success;
}
Happening isBitSet(RemoteCall& call) {
    const eChanId bit = eChanId::d0 + call.suffix(1);
    if (isMissing(call) || !IsInstalled(bit)) return hardwareMissing;
    ResolveCtrlSys();
    call.answer(IsBitInBus(bit, busOf(call)));
    return success;
}

Happening setMask(RemoteCall& call) {
    if (isMissing(call)) return hardwareMissing;
    int mask = 0;
    const Happening result = ReadBits(call.parameter(0), mask);
    if (result != success) return result;
    for (const eChanId bit : DigitalBitsOfModel()) SetBitInBus(bit, busOf(call), mask >> BitIndex(bit) & 1);
    return success;
}
Happening mask(RemoteCall& call) {
    if (isMissing(call)) return hardwareMissing;
    ResolveCtrlSys();
    call.answer(MaskOfBus(busOf(call)));
    return success;
}
Happening clearBus(RemoteCall& call) {
    if (isMissing(call)) return hardwareMissing;
    for (const eChanId bit : DigitalBitsOfModel()) SetBitInBus(bit, busOf(call), false);
    return success;
}

// A list says which channels join or leave: "(@0:3,7),1". Anything else is the whole mask.
Happening setBits(RemoteCall& call) {
    if (call.kind(0) != eParamClass::expression) return call.given(1) ? parameterNotAllowed : setMask(call);
    if (!call.given(1)) return missingParameter;
    if (isMissing(call)) return hardwareMissing;
    int listed = 0;
    const Happening result = ReadBits(call.parameter(0), listed);
    if (result != success) return result;
    for (const eChanId bit : DigitalBitsOfModel()) {
        if (listed >> BitIndex(bit) & 1) SetBitInBus(bit, busOf(call), call.value(1));
    }
    return success;
}

// "0:3,5,6": ranges of three and more.
std::string listOf(const cSourceSet& bits) {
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
Happening bits(RemoteCall& call) {
    if (isMissing(call)) return hardwareMissing;
    ResolveCtrlSys();
    const cSourceSet members = BitsOfBus(busOf(call));
    const bool isEmpty = members.IsEmpty();
    call.answer("(@" + listOf(isEmpty ? DigitalBitsOfModel() : members) + ")");
    call.answer(!isEmpty);
    return success;
}

constexpr CommandForm setAnyThreshold = set(setThreshold, Real.in(volts) | words(familyWords));

constexpr CommandRow digitalRows[] = {
    {":BUS<n>:BIT<n>|DIGital<n>", set(setBit, Boolean), get(isBitSet), "Whether a digital channel belongs to the bus."},
    {":BUS<n>:BITS", set(setBits, numberOrBits, Boolean.optional()), get(bits),
     "Which digital channels belong to the bus: `(@0:3,7),ON`."},
    {":BUS<n>:CLEar", set(clearBus), "No digital channel belongs to the bus any more."},
    {":BUS<n>:DISPlay", set(setBusShown, Boolean), get(isBusShown), "Shows the bus."},
    {":BUS<n>:LABel", set(setBusLabel, String), get(busLabel), "The name beside the trace, up to 10 characters."},
    {":BUS<n>:MASK", set(setMask, numberOrBits), get(mask),
     "Which digital channels belong to the bus, as a number with a bit for each."},
    {":BUS<n>[:SETup]", get(busSetup)},
    {":DIGital<n>:DISPlay", set(setShown, Boolean), get(isShown), "Shows the channel."},
    {":DIGital<n>:LABel", set(setLabel, String), get(label), "The name beside the trace, up to 10 characters."},
    {":DIGital<n>:POSition", set(setPosition, Integer), get(position), "The row in which the channel is shown."},
    {":DIGital<n>[:SETup]", get(digitalSetup)},
    {":DIGital<n>:SIZE", control(digitalTraceSize), "The height of all digital channels' rows."},
    {":DIGital<n>:THReshold", setAnyThreshold, get(threshold),
     "The voltage from which on a channel is high. The 8 channels of a pod share it."},
    {":LCHAN0_7|POD1:DISPlay", set(setShown, Boolean).selects(pod1), get(isShown).selects(pod1),
     "Shows digital channels 0 to 7."},
    {":LCHAN0_7|POD1:SIZE", control(digitalTraceSize), "The height of all digital channels' rows."},
    {":LCHAN0_7|POD1:THReshold", setAnyThreshold.selects(pod1), get(threshold).selects(pod1),
     "The voltage from which on they are high."},
    {":LCHAN0_7|POD1[:SETup]", get(digitalSetup).selects(pod1)},
    {":LCHAN8_15|POD2:DISPlay", set(setShown, Boolean).selects(pod2), get(isShown).selects(pod2),
     "Shows digital channels 8 to 15."},
    {":LCHAN8_15|POD2:SIZE", control(digitalTraceSize), "The height of all digital channels' rows."},
    {":LCHAN8_15|POD2:THReshold", setAnyThreshold.selects(pod2), get(threshold).selects(pod2),
     "The voltage from which on they are high."},
    {":LCHAN8_15|POD2[:SETup]", get(digitalSetup).selects(pod2)},
};

}  // namespace

constinit const cCommandTree::Table digitalCommands = digitalRows;

}  // namespace orvista
