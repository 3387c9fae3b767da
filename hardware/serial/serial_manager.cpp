/*
 * Owns the hardware decoders of all serial protocols and assigns them to the instrument's buses.
 * Init builds a list for each protocol from what the ASIC and FPGA factories offer.
 * ConfigureDecoders then starts from nothing at each change: it disables every decoder in those
 * lists, gives each active bus the next unit of its protocol, and finally spreads the outputs over
 * the lanes of the acquisition store. mOfBus remembers which decoder serves a bus, and the counter
 * functions rely on it to refuse a bus of another protocol. The public functions that touch this
 * state take mLock; the helpers below them expect it to be held.
 */
#include "hardware/serial/serial_manager.h"

#include <algorithm>
#include <utility>

#include "hardware/chips/asic_access.h"
#include "hardware/chips/asic_interface.h"
#include "hardware/chips/asic_status_page.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/frontend/trigger_source_table.h"
#include "hardware/serial/asic_serial_decoders.h"
#include "hardware/serial/decode_setup.h"
#include "hardware/serial/fpga_serial_decoders.h"
#include "hardware/serial/serial_routing.h"
#include "hardware/setup/acquisition_factors.h"
#include "hardware/trigger/trigger_driver.h"
#include "runtime/debug_output.h"
#include "runtime/platform_profile.h"
#include "runtime/services.h"

namespace orvista {
namespace {

const cServiceEntry service({
    .place = eService::hardware,
    .name = "serial decoders",
    .after = "trigger",
    .start =
        [](std::string&) {
            SerialMgr().Init();
            return true;
        },
});

// Init makes a list for each of these, even an empty one, and they set the order of the status
// page. A protocol missing here has no list, and looking it up with at() throws.
constexpr eSerialDecodeMode protocols[] = {
    eSerialDecodeMode::i2c,   eSerialDecodeMode::uart,    eSerialDecodeMode::can,
    eSerialDecodeMode::spi,   eSerialDecodeMode::lin,     eSerialDecodeMode::i2s,
    eSerialDecodeMode::m1553, eSerialDecodeMode::flexRay, eSerialDecodeMode::a429,
};

// How many units Init tries for each protocol. The factories return null for those that don't
// exist.
constexpr int mostUnits = 4;

// How much later than the event itself the instrument's decoders trigger, in counts of 312.5 fs, and the signal whose
// edge completes the event.
struct tDecoderDelay {
    eChanId source;
    std::int32_t delay;
};
tDecoderDelay DecoderDelay(const tSerialBusConfig& config) {
    // On this platform five protocols report no delay, while FlexRay, I2S, MIL-STD-1553 and ARINC
    // 429 keep theirs. As for size, -144000 counts are 45 ns and 160000 are 50 ns the other way.
    const bool isEntry = PlatformProfile().platform == ePlatform::braskEntry;
    const auto unlessEntry = [&](std::int32_t delay) { return isEntry ? 0 : delay; };
    switch (config.mode) {
        case eSerialDecodeMode::i2c: {
            const SerialI2CTrigType type = config.i2c.trigger;
            // Start, stop and restart are edges of the I2C data line while the clock is high. The
            // other conditions are complete at an edge of the clock.
            const bool onData = type == SerialI2CTrigType::start || type == SerialI2CTrigType::stop ||
                                type == SerialI2CTrigType::restart;
            return {(onData ? config.i2c.data : config.i2c.clock).source, unlessEntry(-144000)};
        }
        case eSerialDecodeMode::spi:
            return {config.spi.clock.source, unlessEntry(-145600)};
        case eSerialDecodeMode::can:
            return {config.can.source.source, unlessEntry(-262400)};
        case eSerialDecodeMode::lin:
            return {config.lin.source.source, unlessEntry(-64000)};
        case eSerialDecodeMode::flexRay:
            return {config.flexRay.source.source, -80000};
        case eSerialDecodeMode::uart:
            // The receiving conditions come first in UartTrigger up to rxDataX, so the comparison
            // tells which line completes the event.
            return {(config.uart.trigger <= UartTrigger::rxDataX ? config.uart.rx : config.uart.tx).source,
                    unlessEntry(-272000)};
        case eSerialDecodeMode::i2s:
            return {config.i2s.clock.source, -156800};
        case eSerialDecodeMode::m1553:
            return {config.m1553.source.source, 160000};
        case eSerialDecodeMode::a429:
            return {config.a429.source.source, -288000};
        case eSerialDecodeMode::off:
            break;
    }
    return {eChanId::none, 0};
}

// These are triggers of the ASIC that have nothing to do with a decoder; their set-up has told its own delay.
bool HasOwnTrigger(const tSerialBusConfig& config) {
    // For a true result ConfigureDecoders reports no decoder delay, which would otherwise replace
    // the one already told. The ARINC 429 case relies on the order of eA429Trigger: everything
    // from allBits on counts as such a trigger.
    switch (config.mode) {
        case eSerialDecodeMode::lin:
            return config.lin.trigger == LinTrigger::sync;
        case eSerialDecodeMode::flexRay:
            return config.flexRay.trigger == eFrayTrigger::event && config.flexRay.event != eFrayEvent::bss;
        case eSerialDecodeMode::a429:
            return config.a429.trigger >= eA429Trigger::allBits;
        case eSerialDecodeMode::off:
        case eSerialDecodeMode::i2c:
        case eSerialDecodeMode::spi:
        case eSerialDecodeMode::can:
        case eSerialDecodeMode::uart:
        case eSerialDecodeMode::i2s:
        case eSerialDecodeMode::m1553:
            break;
    }
    return false;
}

// Whatever decides how the traffic is read that a bus's counters count, but not what it triggers on. Decoders of CAN
// have counters of their own, so another unit counts anew.
std::array<int, 9> CountedTraffic(const tSerialBusConfig& config, int unit) {
    // Mode, source and inversion fill the first three places and the format the rest, with zeros
    // in those left over. UART has six format values and so uses all nine; a further one would
    // need a longer array.
    const auto traffic = [&](const tBusSignal& signal, auto... format) {
        return std::array<int, 9>{int(config.mode), int(signal.source), signal.inverted, int(format)...};
    };
    switch (config.mode) {
        case eSerialDecodeMode::can:
            return traffic(config.can.source, config.can.signal, config.can.bitRate, config.can.samplePoint, unit);
        case eSerialDecodeMode::flexRay:
            return traffic(config.flexRay.source, config.flexRay.bitRate, config.flexRay.channel);
        case eSerialDecodeMode::uart:
            return traffic(config.uart.rx, config.uart.tx.source, config.uart.bitRate, config.uart.parity,
                           config.uart.polarity, config.uart.bitOrder, config.uart.dataBits);
        case eSerialDecodeMode::a429:
            return traffic(config.a429.source, config.a429.signal, config.a429.bitRate);
        case eSerialDecodeMode::off:
        case eSerialDecodeMode::i2c:
        case eSerialDecodeMode::spi:
        case eSerialDecodeMode::lin:
        case eSerialDecodeMode::i2s:
        case eSerialDecodeMode::m1553:
            break;
    }
    // Protocols without counters give the same zeros as a bus that is off, so a change between
    // them restarts nothing.
    return {};
}

}  // namespace

cPellinSerialMgr& SerialMgr() {
    static cPellinSerialMgr manager;
    return manager;
}

void cPellinSerialMgr::Init() {
    const std::scoped_lock hold(mLock);
    const int lastAsic = Hoskar().AsicCount() - 1;
    // These are plain pointers into the lists, so they must go before the lists are cleared and
    // the decoders destroyed.
    mOfBus = {};
    for (const eSerialDecodeMode protocol : protocols) {
        tDecoders &decoders = mDecoders[protocol], &unused = mUnused[protocol];
        decoders.clear();
        unused.clear();
        for (int unit = 0; unit < mostUnits; ++unit) {
            // The position in this list is the unit that GetDecoder is asked for. For each number
            // the ASIC's decoder comes before the FPGA's, so a protocol that both offer would
            // alternate between them.
            if (auto decoder = MakeAsicDecoder(protocol, lastAsic, unit)) decoders.push_back(std::move(decoder));
            if (auto decoder = MakeFpgaDecoder(protocol, unit)) decoders.push_back(std::move(decoder));
            // With more than one ASIC the last one decodes. The master's decoders are still made,
            // but kept apart so that no bus is given one, and the status page shows them.
            if (lastAsic == masterAsic) continue;
            if (auto decoder = MakeAsicDecoder(protocol, masterAsic, unit)) unused.push_back(std::move(decoder));
        }
    }
    // This comes after the decoders are made, as their constructors have disabled them by then.
    StartFpgaDecoders();
    SerialRouting().Build();
}

// Null if the protocol has fewer units than asked for. The unit must not be negative, and off has
// no list, so callers must rule it out first.
cHoskarSerialBase* cPellinSerialMgr::GetDecoder(eSerialDecodeMode protocol, int unit) const {
    const tDecoders& decoders = mDecoders.at(protocol);
    return unit < static_cast<int>(decoders.size()) ? decoders[static_cast<std::size_t>(unit)].get() : nullptr;
}

void cPellinSerialMgr::ConfigureDecoders(const tSerialBusConfigs& buses) {
    DvrChanges().acquisition.Mark(eChange::store);
    const std::scoped_lock hold(mLock);
    const int count = PlatformProfile().serialBuses;
    // True for a bus whose SPI trigger must come from the FPGA because the ASIC has none to offer.
    const auto fpgaTriggersOnSpi = [](const tSerialBusConfig& bus) {
        return bus.mode == eSerialDecodeMode::spi && bus.triggers && !AsicTriggersOnSpi();
    };
    // All earlier assignments are undone before the first bus is set up, since units and lines may
    // move to other buses. The routing has to know at once whether the FPGA's SPI trigger needs
    // the first four lines, because the decoders' own lines are allotted after them as the buses
    // are configured.
    mOfBus = {};
    for (const auto& [protocol, decoders] : mDecoders)
        for (const auto& decoder : decoders) decoder->SetDisabled();
    TrigSources().MaskTrigSources(eTrigUser::serialDecode);
    SerialRouting().Restart(std::any_of(buses.begin(), buses.begin() + count, fpgaTriggersOnSpi) ? fpgaSpiLines : 0);

    std::map<eSerialDecodeMode, int> used;
    for (int bus = 0; bus < count; ++bus) {
        const tSerialBusConfig& config = buses[static_cast<std::size_t>(bus)];
        tBusDecodeSetup& setup = DecodeSetup().buses[static_cast<std::size_t>(bus)];
        setup.output = setup.secondOutput = {};
        const bool isOn = config.mode != eSerialDecodeMode::off && (config.decodes || config.triggers);
        // The unit is counted even for a bus that is switched off. With two UART buses the second
        // gets unit 1 whether or not the first is on, so switching the first doesn't move the
        // second to another decoder.
        const int unit = used[config.mode]++;  // a bus that rests keeps its own
        if (isOn) ConfigureBus(config, bus, unit);
        const auto counted = isOn ? CountedTraffic(config, unit) : std::array<int, 9>{};
        // The counts restart only when the traffic they stand for has changed, so a new trigger
        // condition leaves them running. ConfigureBus must come first, because StartCounters finds
        // the decoder through mOfBus.
        if (std::exchange(mCounted[static_cast<std::size_t>(bus)], counted) != counted) StartCounters(bus);
        if (!isOn) continue;
        if (fpgaTriggersOnSpi(config)) SetupFpgaSpiTrigger(config.spi);
        if (config.triggers && !HasOwnTrigger(config)) {
            const auto [source, delay] = DecoderDelay(config);
            // The delay is given together with what EdgeDelay finds for a rising edge of the same
            // source, so that the trigger can be placed at the event.
            TrigDriver().ReportTrigDelay(source, {delay, EdgeDelay(source, eSlope::positive).found});
        }
    }
    // Bit n stands for bus n: outputs on buses 0 and 2 give binary 101, which is 5.
    unsigned decoded = 0;
    for (int bus = 0; bus < count; ++bus)
        if (DecodeSetup().buses[static_cast<std::size_t>(bus)].output.bus != tDecoderOutput::none) decoded |= 1u << bus;
    mDecodedBuses = decoded;
    SetLanes();
    // The sources were masked before the loop and are written once here, when all buses have
    // claimed theirs.
    TrigSources().WriteTrigSources();
    for (const eChanId channel : kAnalogSources) {
        const auto isOfBus = [channel](int comparator) {
            return TrigSources().IsUsedBy(eTrigUser::serialDecode, ScopeInputOf(channel, comparator));
        };
        const std::array comparators{isOfBus(0), isOfBus(1)};
        tChanFrontEnd& input = ChanFrontEnd(channel);
        // An input's trigger level is set again only if serial decoding has begun or ceased to use
        // one of its two comparators. Other channels are left alone.
        if (std::exchange(input.mIsOfBus, comparators) != comparators) SetChanTrigLevel(input);
    }
}

void cPellinSerialMgr::ConfigureBus(const tSerialBusConfig& config, int bus, int unit) {
    tBusDecodeSetup& setup = DecodeSetup().buses[static_cast<std::size_t>(bus)];
    cHoskarSerialBase* decoder = GetDecoder(config.mode, unit);
    // Without a decoder the bus keeps the cleared output that ConfigureDecoders gave it, and
    // mOfBus stays null, so its counters read as zero.
    if (!decoder) {
        DebugPrintf("Unknown Decode: %d\n", static_cast<int>(config.mode));
        return;
    }
    mOfBus[static_cast<std::size_t>(bus)] = decoder;
    setup.output.bus = decoder->Configure(config, bus, eBusLine::first);
    if (config.mode != eSerialDecodeMode::spi) return;
    // SPI takes the next unit as well, for its second line. Without one the bus still works with
    // the first line alone, and mOfBus names the first decoder in either case.
    if (cHoskarSerialBase* second = GetDecoder(config.mode, unit + 1))
        setup.secondOutput.bus = second->Configure(config, bus, eBusLine::second);
}

// Words of one or two lines have a lane each; of more, a lane for each of the four buses.
void cPellinSerialMgr::SetLanes() {
    // Pointers, because the lane is written back into the shared set-up below. The order is bus by
    // bus, with the first line before the second, and that decides who gets lane 0.
    std::vector<tDecoderOutput*> outputs;
    for (tBusDecodeSetup& setup : DecodeSetup().buses)
        for (tDecoderOutput* output : {&setup.output, &setup.secondOutput})
            if (output->HasWords()) outputs.push_back(output);

    constexpr std::uint32_t all = 3;
    // Up to two outputs are packed in order, and the store is told which ASIC bus feeds each lane:
    // outputs on ASIC buses 3 and 1 get lanes 0 and 1, with a count of 2. With three or more the
    // count is serialBusSlots, no bus numbers are stored, and each output's lane is its ASIC bus
    // number.
    const bool hasPairOfLanes = outputs.size() <= 2;
    const int used = hasPairOfLanes ? static_cast<int>(outputs.size()) : serialBusSlots;
    tSerialLanes lanes;
    // The lane count is at least 1 even without words. The store bits and SetBusesSetUp still get
    // the true number, which may be 0.
    lanes.count = std::max(used, 1);
    lanes.storeBits = reg::serialLanes(hasPairOfLanes ? static_cast<std::uint32_t>(used) : all);
    for (std::size_t i = 0; i < outputs.size(); ++i) {
        const auto bus = static_cast<std::uint32_t>(outputs[i]->bus);
        outputs[i]->lane = hasPairOfLanes ? static_cast<int>(i) : outputs[i]->bus;
        if (hasPairOfLanes) lanes.storeBits |= i == 0 ? reg::busOfLane0(bus) : reg::busOfLane1(bus);
    }
    for (std::size_t bus = 0; bus < lanes.laneOf.size(); ++bus) {
        const tBusDecodeSetup& setup = DecodeSetup().buses[bus];
        const auto laneOf = [](const tDecoderOutput& output) {
            // An output without words may have a lane left from before, so it must not be read.
            return output.HasWords() ? output.lane : tSerialLanes::none;
        };
        lanes.laneOf[bus] = {laneOf(setup.output), laneOf(setup.secondOutput)};
    }
    DecodeSetup().SetBusesSetUp(used);
    AcqFactors().serial.SetLanes(lanes);
    SerialRouting().SetLogicStore(lanes);
}

// ---- Counters

cHoskarSerialBase* cPellinSerialMgr::CounterOf(int bus, eSerialDecodeMode protocol) const {
    // Gives the bus's decoder only if it is in the list of the protocol asked for. The callers'
    // casts to the CAN class depend on this check. A bus out of range, or one without a decoder,
    // gives null.
    if (bus < 0 || bus >= serialBusSlots) return nullptr;
    const auto place = static_cast<std::size_t>(bus);
    cHoskarSerialBase* decoder = mOfBus[place];
    const tDecoders& those = mDecoders.at(protocol);
    const auto isIt = [decoder](const auto& one) { return one.get() == decoder; };
    return decoder && std::any_of(those.begin(), those.end(), isIt) ? decoder : nullptr;
}

void cPellinSerialMgr::ResetCounters(int bus) {
    const std::scoped_lock hold(mLock);
    // The work is in StartCounters because ConfigureDecoders needs it too and holds the lock
    // already.
    StartCounters(bus);
}

void cPellinSerialMgr::StartCounters(int bus) {
    if (cHoskarSerialBase* can = CounterOf(bus, eSerialDecodeMode::can))
        return static_cast<cHoskarCanDecode*>(can)->ResetCounters();
    // These protocols share the FPGA's event counters, so resetting the bus's group is enough for
    // them. A bus of another protocol is passed over, and its request does nothing.
    for (const eSerialDecodeMode counted :
         {eSerialDecodeMode::uart, eSerialDecodeMode::flexRay, eSerialDecodeMode::a429})
        if (CounterOf(bus, counted)) return ResetEventCounter(bus);
}

tCanCounts cPellinSerialMgr::GetCanCounters(int bus) {
    const std::scoped_lock hold(mLock);
    const auto* can = static_cast<cHoskarCanDecode*>(CounterOf(bus, eSerialDecodeMode::can));
    // A bus that doesn't decode CAN reads as zero rather than failing, and the other counter
    // functions do the same for their protocols.
    return can ? can->ReadCounters() : tCanCounts{};
}

tCanLoad cPellinSerialMgr::GetCanLoad(int bus) {
    const std::scoped_lock hold(mLock);
    auto* can = static_cast<cHoskarCanDecode*>(CounterOf(bus, eSerialDecodeMode::can));
    return can ? can->ReadBusLoad() : tCanLoad{};
}

tUartCounts cPellinSerialMgr::GetUartCounters(int bus) {
    const std::scoped_lock hold(mLock);
    if (!CounterOf(bus, eSerialDecodeMode::uart)) return {};
    // The names follow the order of the three counters in the bus's group, which the UART decoder
    // assigns in its set-up.
    const auto [received, sent, errors] = ReadEventCounters(bus);
    return {received, sent, errors};
}

tFlexRayCounts cPellinSerialMgr::GetFlexRayCounters(int bus) {
    const std::scoped_lock hold(mLock);
    if (!CounterOf(bus, eSerialDecodeMode::flexRay)) return {};
    const auto [frames, nullFrames, syncFrames] = ReadEventCounters(bus);
    return {frames, nullFrames, syncFrames};
}

tA429Counts cPellinSerialMgr::GetA429Counters(int bus) {
    const std::scoped_lock hold(mLock);
    if (!CounterOf(bus, eSerialDecodeMode::a429)) return {};
    const tEventCounts counts = ReadEventCounters(bus);
    // ARINC 429 uses the first and third counters, so the second is left out.
    return {counts.first, counts.third};
}

// ---- The status page

std::string cPellinSerialMgr::StatusPage() const {
    // Reading the hardware under the lock keeps a new configuration from changing the decoders
    // halfway through the page. Init must have run, since at() throws for a protocol without a
    // list.
    const std::scoped_lock hold(mLock);
    cHoskarPrintStatus page("Serial Decodes");
    page.BeginTable(2);
    for (const eSerialDecodeMode protocol : protocols) {
        const tDecoders &decoders = mDecoders.at(protocol), &unused = mUnused.at(protocol);
        for (std::size_t i = 0; i < decoders.size(); ++i) {
            const cHoskarSerialBase& decoder = *decoders[i];
            page.AddHeaderRow(decoder.GetName());
            if (i < unused.size()) {
                page.AddCell(unused[i]->Summary());
                page.AddCell(unused[i]->Registers());
            }
            page.AddCell(decoder.Summary());
            page.AddCell(decoder.Registers());
            page.FinishRow();
        }
    }
    page.EndTable();
    return page.Text();
}

}  // namespace orvista
