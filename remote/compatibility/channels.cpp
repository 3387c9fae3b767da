#include "remote/commands/shown_sources.h"
#include "remote/compatibility/choices.h"
#include "remote/compatibility/compatibility_tables.h"
#include "settings/channel/channel_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;
using enum Happening;

// --- Where a trace is. These programs move ground by a position, in divisions, and choose a voltage, the offset, that
// is shown there. The instrument's own offset is the voltage in the middle of the screen.

double offsetOf(int channel) {
    return chanOffset[channel] + chanTekPosition[channel] * chanScale[channel];
}
void placeTrace(int channel, double offset) {
    ResolveCtrlSys();
    chanOffset[channel].Set(offset - chanTekPosition[channel] * chanScale[channel], quiet);
}

Happening setOffset(RemoteCall& call) {
    ResolveCtrlSys();
    const int channel = call.suffix(0);
    tScpiParam centre = call.parameter(0);
    centre.number -= chanTekPosition[channel] * chanScale[channel];
    return SetSetting(chanOffset[channel], centre);
}
Happening offset(RemoteCall& call) {
    if (!chanOffset[call.suffix(0)].IsPresent()) return hardwareMissing;
    ResolveCtrlSys();
    AnswerNumber(call, offsetOf(call.suffix(0)));
    return success;
}

// Both leave the offset as it is.
template <auto& setting>
Happening setAndKeepOffset(RemoteCall& call) {
    ResolveCtrlSys();
    const int channel = call.suffix(0);
    const double before = offsetOf(channel);
    const Happening result = SetSetting(setting[channel], call.parameter(0));
    if (result == success) placeTrace(channel, before);
    return result;
}

// --- Bandwidth and unit

constexpr Word bandwidthWords[] = {{"TWEnty", int(eBwLimit::on)}, {"FULl", int(eBwLimit::off)}};
constexpr Word unitWords[] = {{"V", int(eBaseUnits::volt)}, {"A", int(eBaseUnits::ampere)}};

template <auto& setting>
Happening setOfChannel(RemoteCall& call) {
    return SetSetting(setting[call.suffix(0)], givenNumber(call.value(0)));
}
template <auto& setting, const auto& table>
Happening ofChannel(RemoteCall& call) {
    const auto& ofThis = setting[call.suffix(0)];
    if (!ofThis.IsPresent()) return hardwareMissing;
    ResolveCtrlSys();
    AnswerWord(call, table, ofThis.Value());
    return success;
}

// --- What is shown

eChanId sourceOf(const RemoteCall& call) {
    constexpr int firstReference = 8;  // as headers number them
    const int number = call.suffix(0);
    const bool isReference = number >= firstReference && number < firstReference + 4;
    return isReference ? eChanId::r1 + (number - firstReference) : eChanId{number};
}
Happening show(RemoteCall& call) {
    return SetSourceShown(sourceOf(call), call.value(0) != 0);
}
Happening isShown(RemoteCall& call) {
    bool on = false;
    const Happening result = IsSourceShown(sourceOf(call), on);
    call.answer(on);
    return result;
}

constexpr std::int16_t math = std::int16_t(eChanId::f1);

constexpr CommandRow channelRows[] = {
    {":CH<n>:BANdwidth", set(setOfChannel<chanBwLimit>, words(bandwidthWords)),
     get(ofChannel<chanBwLimit, bandwidthWords>)},
    {":CH<n>:CONTROl", ignored(Real | AnyWord), get(answerOne)},
    {":CH<n>:COUPling", control(chanCoupling)},
    {":CH<n>:DESKew", control(chanSkew)},
    {":CH<n>[:DISPlay]", get(answerUnimplemented)},
    {":CH<n>:ID", get(answerNothing)},
    {":CH<n>:IMPedance", control(chanImpedance)},
    {":CH<n>:INVert", control(chanInvert)},
    {":CH<n>:OFFSet", set(setOffset, RealLevel), get(offset)},
    {":CH<n>:POSition", set(setAndKeepOffset<chanTekPosition>, Real), control(chanTekPosition)},
    {":CH<n>:PRObe", control(chanProbeAtten)},
    {":CH<n>:SCA|SCAL|SCALE|VOLts", set(setAndKeepOffset<chanScale>, RealLevel), control(chanScale)},
    {":CH<n>:YUNit", set(setOfChannel<chanUnits>, words(unitWords)), get(ofChannel<chanUnits, unitWords>)},
    {":SELect", get(answerUnimplemented)},
    {":SELect:CH<n>[:DISPlay]", set(show, Boolean), get(isShown)},
    {":SELect:MATH[:DISPlay]", set(show, Boolean).selects(math), get(isShown).selects(math)},
    {":SELect:REF<n>[:DISPlay]", set(show, Boolean), get(isShown)},
};

}  // namespace

constinit const cCommandTree::Table emulatedChannels = channelRows;

}  // namespace orvista
