/*
 * Serves the channel commands of the emulated language and those that show or hide a trace.
 * Position and offset together decide the voltage in the middle of the screen, the only one of
 * these that the hardware offset holds. Handlers therefore convert with the channel's position and
 * scale, and a change of either is followed by a new middle voltage that keeps the program's
 * offset. Bandwidth and unit go through word tables, and the display commands turn a header's
 * number into a source.
 */
#include "controls/engine.h"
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

double OffsetOf(int channel) {
    // With -2 V in the middle, a position of 2 divisions and 1 V per division, the program's
    // offset is 0 V.
    return chanOffset[channel] + chanTekPosition[channel] * chanScale[channel];
}
void PlaceTrace(int channel, double offset) {
    // Position or scale may just have been set, and the calculation below needs their new values.
    ResolveCtrlSys();
    // The reverse of OffsetOf: an offset of 1 V at position 2 with 0.5 V per division puts 0 V in
    // the middle.
    chanOffset[channel].Set(offset - chanTekPosition[channel] * chanScale[channel], quiet);
}

Happening SetOffset(RemoteCall& call) {
    const int channel = call.Suffix(0);
    tScpiParam centre = call.Parameter(0);
    // Only the copy's number is changed. SetSetting then judges the converted voltage, so the
    // limits apply to the middle of the screen.
    centre.number -= chanTekPosition[channel] * chanScale[channel];
    return SetSetting(chanOffset[channel], centre);
}
Happening Offset(RemoteCall& call) {
    // Checked first, so that a missing channel gives an error and no number.
    if (!chanOffset[call.Suffix(0)].IsPresent()) return hardwareMissing;
    AnswerNumber(call, OffsetOf(call.Suffix(0)));
    return success;
}

// Both leave the offset as it is.
template <auto& setting>
Happening SetAndKeepOffset(RemoteCall& call) {
    const int channel = call.Suffix(0);
    // Must be read before the setting changes, since it depends on both. At position 2, going from
    // 1 V to 0.5 V per division with an offset of 0 V moves the middle from -2 V to -1 V.
    const double before = OffsetOf(channel);
    const Happening result = SetSetting(setting[channel], call.Parameter(0));
    // After a refusal nothing has changed, so the trace isn't placed again.
    if (result == success) PlaceTrace(channel, before);
    return result;
}

// --- Bandwidth and unit

// Of the limits in between this instrument has none: they leave its own as it is.
constexpr int noLimitHere = -1;
constexpr Word bandwidthWords[] = {
    {"TWEnty", int(eBwLimit::on)}, {"FULl", int(eBwLimit::off)}, {"HUNdred", noLimitHere}, {"ONEFifty", noLimitHere}};
constexpr Word unitWords[] = {{"V", int(eBaseUnits::volt)}, {"A", int(eBaseUnits::ampere)}};

template <auto& setting>
Happening SetOfChannel(RemoteCall& call) {
    return SetSetting(setting[call.Suffix(0)], GivenNumber(call.Value(0)));
}
Happening SetBandwidth(RemoteCall& call) {
    if (call.Value(0) != noLimitHere) return SetOfChannel<chanBwLimit>(call);
    // HUNdred and ONEFifty come here: accepted without effect, but a missing channel is still
    // reported.
    return chanBwLimit[call.Suffix(0)].IsPresent() ? success : hardwareMissing;
}
template <auto& setting, const auto& table>
Happening OfChannel(RemoteCall& call) {
    const auto& ofThis = setting[call.Suffix(0)];
    if (!ofThis.IsPresent()) return hardwareMissing;
    ResolveCtrlSys();
    AnswerWord(call, table, ofThis.Value());
    return success;
}

// --- What is shown

eChanId SourceOf(const RemoteCall& call) {
    constexpr int firstReference = 8;  // as headers number them
    const int number = call.Suffix(0);
    // Numbers 8 to 11 become r1 to r4, so 9 gives r2. Any other number is taken as an eChanId
    // itself, which is how the MATH rows reach f1.
    const bool isReference = number >= firstReference && number < firstReference + 4;
    return isReference ? eChanId::r1 + (number - firstReference) : eChanId{number};
}
Happening Show(RemoteCall& call) {
    return SetSourceShown(SourceOf(call), call.Value(0) != 0);
}
Happening IsShown(RemoteCall& call) {
    bool on = false;
    const Happening result = IsSourceShown(SourceOf(call), on);
    call.Answer(on);
    return result;
}

constexpr std::int16_t math = std::int16_t(eChanId::f1);

// Position and scale are set through SetAndKeepOffset but read straight from their controls, since
// reading needs no conversion.
constexpr CommandRow channelRows[] = {
    {":CH<n>:BANdwidth", Set(SetBandwidth, OneOf(bandwidthWords)), Get(OfChannel<chanBwLimit, bandwidthWords>)},
    {":CH<n>:CONTROl", Ignored(Real | AnyWord), Get(AnswerOne)},
    {":CH<n>:COUPling", Control(chanCoupling)},
    {":CH<n>:DESKew", Control(chanSkew)},
    {":CH<n>[:DISPlay]", Get(AnswerUnimplemented)},
    {":CH<n>:ID", Get(AnswerNothing)},
    {":CH<n>:IMPedance", Control(chanImpedance)},
    {":CH<n>:INVert", Control(chanInvert)},
    {":CH<n>:OFFSet", Set(SetOffset, RealLevel), Get(Offset)},
    {":CH<n>:POSition", Set(SetAndKeepOffset<chanTekPosition>, Real), Control(chanTekPosition)},
    {":CH<n>:PRObe", Control(chanProbeAtten)},
    {":CH<n>:SCA|SCAL|SCALE|VOLts", Set(SetAndKeepOffset<chanScale>, RealLevel), Control(chanScale)},
    {":CH<n>:YUNit", Set(SetOfChannel<chanUnits>, OneOf(unitWords)), Get(OfChannel<chanUnits, unitWords>)},
    {":SELect", Get(AnswerUnimplemented)},
    {":SELect:CH<n>[:DISPlay]", Set(Show, Boolean), Get(IsShown)},
    {":SELect:MATH[:DISPlay]", Set(Show, Boolean).Selects(math), Get(IsShown).Selects(math)},
    {":SELect:REF<n>[:DISPlay]", Set(Show, Boolean), Get(IsShown)},
};

}  // namespace

constinit const cCommandTree::Table emulatedChannels = channelRows;

}  // namespace orvista
