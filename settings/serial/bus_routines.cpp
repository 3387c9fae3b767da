/*
 * Works out which inputs a serial bus may listen to, and supplies the value ranges and conversions
 * that the protocol settings share. Free inputs follow from the order of the buses: what an
 * earlier bus in use has taken is subtracted from what the model offers. HasSourcesFor uses this
 * to judge a whole protocol, AdjBusSource to limit one source control. No result is stored, so the
 * controls must be adjusted again when a mode, source or on state changes.
 */
#include "settings/serial/bus_routines.h"

#include <algorithm>
#include <cmath>

#include "controls/engine.h"
#include "hardware/records/signal_path.h"
#include "runtime/platform_profile.h"
#include "settings/channel/channel_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_sources.h"
#include "settings/trigger/trigger_types.h"

namespace orvista::ctrl {

namespace {

bool IsSmallModel() {
    return PlatformProfile().platform == ePlatform::braskEntry;
}

// What buses can listen to at all. The external input stands in for digital channels.
cSourceSet InputsFor(const tProtocol& protocol) {
    if (protocol.decoder == eBusDecoder::ownChannel) return OnThisModel(kAnalogSources);
    const bool digital = PlatformProfile().HasDigitalChannels() && !IsSmallModel();
    return OnThisModel(kAnalogSources | (digital ? kDigitalBits : cSourceSet{eChanId::ext}));
}

// The master state plays no part: a bus that is switched on, or just triggered on, keeps its
// inputs while decoding as a whole is off.
bool IsInUse(int bus) {
    return serialDecodeState.Get(bus) == eState::on || TriggeringBus() == bus;
}

// The first bus has them all, the others what it leaves.
cSourceSet FreeInputsFor(const tProtocol& protocol, int bus) {
    cSourceSet taken;
    for (int earlier = 0; earlier < std::min(bus, PlatformProfile().serialBuses); ++earlier) {
        const tProtocol& other = ProtocolOf(earlier);
        // A protocol with a shared decoder loses inputs just to earlier twoLevels protocols; one
        // without loses them to earlier protocols whose decoder is not shared either.
        const bool takes =
            protocol.decoder == eBusDecoder::shared ? other.twoLevels : other.decoder != eBusDecoder::shared;
        if (takes && IsInUse(earlier)) AddBusSources(taken, earlier);
    }
    return InputsFor(protocol) - taken;
}

// Compares addresses, not values, so the source must be a control named in some protocol's lines.
const tProtocol& ProtocolWith(const cCtrl& source) {
    const auto isOf = [&](const tProtocol& protocol) {
        return std::ranges::any_of(protocol.lines, [&](const tBusLine& line) { return line.source == &source; });
    };
    return *std::ranges::find_if(Protocols(), isOf);
}

}  // namespace

bool HasFewBusInputs() {
    return !PlatformProfile().IsFourChannel() && (!PlatformProfile().HasDigitalChannels() || IsSmallModel());
}

bool HasSourcesFor(const tProtocol& protocol, int bus) {
    // SPI and I2S need three. Two channels are too few, but on the small model the external input may be the third.
    if (protocol.lines.size() >= 3 && HasFewBusInputs() && !IsSmallModel()) return false;
    // Nothing comes before bus 0, so its inputs need no count. On bus 1 a protocol with two lines
    // needs two free ones.
    return bus == 0 || FreeInputsFor(protocol, bus).Count() >= int(protocol.lines.size());
}

void AdjBusSource(cCtrl& control) {
    auto& source = static_cast<cEnumCtrl<eChanId>&>(control);
    const tProtocol& protocol = ProtocolWith(source);
    cSourceSet free = FreeInputsFor(protocol, source.CurrentMux());
    for (const tBusLine& line : protocol.lines) {
        if (line.source == &source) break;
        free.Remove(line.source->Get());
    }
    // Offered is what the model has for this protocol, allowed is what is still free: a taken
    // input is offered but cannot be chosen.
    source.OfferOnly(InputsFor(protocol));
    source.AllowOnly(free);
}

// A digital input's comparator tells whether the pin is below its threshold.
tBusSignal SignalFrom(eChanId source) {
    const bool isTurned = kAnalogSources.IsMember(source) && chanInvert[IndexInKind(source)] == eState::on;
    return {source, isTurned || kDigitalBits.IsMember(source)};
}

int HighestUartData(int dataLength) {
    // Five bits give 31 and eight give 255. Nine give 255 too, as the ninth is not part of this
    // value.
    return (1 << std::min(dataLength, 8)) - 1;
}

void ForbidOtherUartData(cEnumCtrl<UartTrigger>& choice, int dataLength) {
    constexpr cSet withNinth = ThoseComparing<UartTrigger>(eCompared::ninthBit),
                   whole = ThoseComparing<UartTrigger>(eCompared::data) - withNinth;
    choice.AllowOnly(choice.Allowed() - (dataLength == 9 ? whole : withNinth));
}

tI2sEnds EndsOf(eI2sTrigger range) {
    using enum eI2sBitsDefine;
    switch (range) {
        case eI2sTrigger::outOfRange:
            return {lessThan, greaterThan};
        case eI2sTrigger::increasing:
            return {armedBelow, triggerAbove};
        case eI2sTrigger::decreasing:
            return {triggerBelow, armedAbove};
        case eI2sTrigger::inRange:
        case eI2sTrigger::equal:
        case eI2sTrigger::notEqual:
        case eI2sTrigger::lessThan:
        case eI2sTrigger::greaterThan:
        case eI2sTrigger::error:
            break;
    }
    return {greaterThan, lessThan};
}

cSet<eI2sBitsDefine> WordsOf(eI2sTrigger condition) {
    if (!Compares(condition, eCompared::range)) return {eI2sBitsDefine::data};
    const tI2sEnds ends = EndsOf(condition);
    return {ends.lowest, ends.highest};
}

Limits LimitsOfWord(int bits, eI2sTrigger condition) {
    const double half = std::ldexp(1.0, bits - 1);
    const bool withoutLowest = condition == eI2sTrigger::lessThan || condition == eI2sTrigger::outOfRange;
    const bool withoutHighest = condition == eI2sTrigger::greaterThan || condition == eI2sTrigger::outOfRange;
    // Eight bits run from -128 to 127. lessThan raises the lowest to -127, greaterThan cuts the
    // highest to 126, and outOfRange does both.
    return {-half + withoutLowest, half - 1 - withoutHighest, 1};
}

tBitRange DataBitsOf(eA429Format format) {
    // The format's value is the index, so the rows must keep the order of eA429Format.
    constexpr tBitRange ranges[] = {{2, 20}, {0, 20}, {0, 22}};
    return ranges[int(format)];
}

cSet<eA429SelToDef> FieldsOf(eA429Format format) {
    switch (format) {
        case eA429Format::labelSdiDataSsm:
            return {eA429SelToDef::sdi, eA429SelToDef::data, eA429SelToDef::ssm};
        case eA429Format::labelDataSsm:
            return {eA429SelToDef::data, eA429SelToDef::ssm};
        case eA429Format::labelData:
            break;
    }
    return {eA429SelToDef::data};
}

void EffSerialCountReset(cCtrl& action) {
    SerialMgr().ResetCounters(action.CurrentMux());
}

double LoadInPercent(const tCanLoad& load) {
    // A total of 0 gives 0 instead of a division by zero; 150 idle of 200 give 25.
    return load.total == 0 ? 0 : 100 - 100.0 * load.idle / load.total;
}

int PrepareBusChannel(eChanId source) {
    HaltSigPath();
    const int channel = IndexInKind(source);
    chanProbeAtten[channel].Set(10);
    ResolveCtrlSys();  // scale and levels follow
    return channel;
}

void ShowAndTrigger(eSerialDecodeMode mode, int bus, eNRejLimit noiseReject) {
    // The mode goes first because AdjSerialDecodeState forbids on while it is off. The bus goes on
    // before the master state, which switches on the first bus if it finds none requested.
    serialDecodeMode.Set(mode, bus);
    trigMode.Set(eTrigMode{int(eTrigMode::serial1) + bus});
    serialDecodeState.Set(eState::on, bus);
    serialDecodeMasterState.Set(eState::on);
    trigNRej.Set(noiseReject);
}

}  // namespace orvista::ctrl
