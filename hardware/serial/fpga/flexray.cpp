/*
 * Sets up the FPGA's two FlexRay decoders for 2.5, 5 or 10 Mb/s and their triggers. TimesOf gives
 * the values that belong to a bit rate; SetupDecode puts the divider and preset into the control
 * word, while SetupTrigger writes the remaining times and picks the source of the trigger. Frames
 * go by a pattern over the header, errors and byte starts by the decoder's outputs, the other
 * events by the ASIC. The decoders have separate control registers but share those of the trigger,
 * so the last SetupTrigger counts for both.
 */
#include <algorithm>

#include "hardware/serial/fpga/decoder_parts.h"

namespace orvista {
namespace {

using namespace reg::fpga;

struct tFlexRayTimes {
    std::uint32_t divider, preset;
    std::uint32_t timeout, shortest, longest;  // in clocks
    // In seconds, for the ASIC's trigger, whose widths are times and not clocks.
    double bit;
};
// The timeout grows with the length of a bit: 480 clocks at 10 Mb/s, 960 at 5 and 1920 at 2.5. A
// rate without a case would get the counts for 10 Mb/s beside a bit of its own length, so a new
// one needs its own row.
tFlexRayTimes TimesOf(BitRateSelect rate) {
    const double bit = 1.0 / BitsPerSecond(rate);
    switch (rate) {
        case BitRateSelect::b2_5M:
            return {46, 20, 1920, 449, 498, bit};
        case BitRateSelect::b5M:
            return {22, 10, 960, 221, 247, bit};
        default:
            return {10, 5, 480, 108, 122, bit};
    }
}

class cPellinFpgaFraySerialDecode : public cPellinFpgaSerialDecode {
public:
    explicit cPellinFpgaFraySerialDecode(int instance)
        : cPellinFpgaSerialDecode(instance,
                                  {"FlexRay", instance == 0 ? reg::eFpgaDecoder::flexRay1 : reg::eFpgaDecoder::flexRay2,
                                   instance == 0 ? FlexD1 : FlexD2, reg::flexray::disabled}) {}

protected:
    std::uint32_t SetupDecode(const tSerialBusConfig& config, int bus) override;
    void SetupTrigger(const tSerialBusConfig& config) override;
    std::vector<reg::Fpga> RegisterList() const override {
        return {Own(FlexD1, FlexD2), timeoutN, timeoutRst, FlexRangeL, FlexRangeH, FlexBSSslot, FlexMisc};
    }
    std::vector<tSection> Sections() const override {
        static constexpr tFieldText control[] = {
            {"flexDiv", {0, 6}}, {"flexPre", {8, 6}}, {"srcSel", {16, 3}}, {"chanBmode", {20, 1}}, {"altLsb", {24, 1}},
        };
        static constexpr tFieldText misc[] = {
            {"crcErrorTrigSel", {0, 2}}, {"BSSonSlot", {4, 1}}, {"doBSStrig", {8, 1}},
            {"BSSsrcSel", {12, 1}},      {"BSSmdm", {16, 1}},
        };
        return {{"Control:", Own(FlexD1, FlexD2), control}, {"Misc:", FlexMisc, misc}};
    }

private:
    void TriggerOnFrame(const tFlexRayBus& bus) const;
    static void TriggerOnPulse(const tFlexRayBus& bus);
};

std::uint32_t cPellinFpgaFraySerialDecode::SetupDecode(const tSerialBusConfig& config, int number) {
    // Bits 8 to 13, which Sections shows as flexPre.
    constexpr reg::Field<> preset{8, 6};
    constexpr std::uint32_t firstSource = 2;
    const tFlexRayBus& bus = config.flexRay;
    const tFlexRayTimes times = TimesOf(bus.bitRate);
    // The three counters of the bus's group get one source, 2 for the first decoder and 3 for the
    // second.
    CountEvents(number, firstSource + Word(Instance()), {0, 1, 2});
    return reg::flexray::divider(times.divider) | preset(times.preset) |
           reg::flexray::line(ConnectLine(bus.source, bus.source.inverted)) |
           (bus.channel == eFrayChan::b ? reg::flexray::channelB : 0);
}

void cPellinFpgaFraySerialDecode::TriggerOnFrame(const tFlexRayBus& bus) const {
    struct tKind {
        std::uint32_t mask, value;
    };
    // mask picks the header flags that count, value says what they have to be. A normal frame
    // needs startup and sync at 0 and notNull at 1; a null frame just needs notNull at 0.
    const tKind kind = [&]() -> tKind {
        constexpr std::uint32_t startup = reg::flexRayStartup, sync = reg::flexRaySync, notNull = reg::flexRayNotNull;
        switch (bus.frameType) {
            case eFrayFrame::startup:
                return {startup, startup};
            case eFrayFrame::null:
                return {notNull, 0};
            case eFrayFrame::sync:
                return {sync, sync};
            case eFrayFrame::normal:
                return {startup | sync | notNull, notNull};
            case eFrayFrame::notStartup:
                return {startup, 0};
            case eFrayFrame::notNull:
                return {notNull, notNull};
            case eFrayFrame::notSync:
                return {sync, 0};
            // With no flag in the mask, the kind of the frame doesn't matter.
            case eFrayFrame::all:
            case eFrayFrame::symbol:
                break;
        }
        return {0, 0};
    }();
    // FlexRay counts its slots from 1, so 0 stands for any slot, as anyValue does.
    const int id = bus.slotId > 0 ? bus.slotId : anyValue;
    StartPattern(reg::patternFlexRay + Word(Instance()), reg::flexRayHeaderBits,
                 reg::FlexRayPattern(kind.value, kind.mask, id, bus.cycleBase, std::max(bus.cycleRepetition, 1)));
}

// Pulses that are longer than any in a frame, or a start sequence.
void cPellinFpgaFraySerialDecode::TriggerOnPulse(const tFlexRayBus& bus) {
    const double bit = TimesOf(bus.bitRate).bit;
    tTrigSetup setup = OwnTrigger(eTrigMode::pulseWidth);
    setup.glitchSrc = bus.source.source;
    // The bus is low during a wake-up and a start sequence, so both are measured as negative
    // pulses.
    setup.glitchPolarity = eSlope::negative;
    if (bus.event == eFrayEvent::wakeUp) {
        setup.glitchMode = eTimeQual::greaterThan;
        // A fixed time, as the wake-up symbol doesn't follow the bit rate. Even at 2.5 Mb/s it
        // lies above the longest start sequence accepted below, 12.5 * 0.4 us = 5 us.
        setup.glitchMinWidth = 5.5e-6;
    } else if (bus.event == eFrayEvent::tss) {
        // At 10 Mb/s a bit takes 100 ns, which makes this 1.05 to 1.25 us: a low of 11 or 12 whole
        // bits, with half a bit to spare on both sides.
        setup.glitchMode = eTimeQual::inRange;
        setup.glitchRangeMinWidth = 10.5 * bit;
        setup.glitchRangeMaxWidth = 12.5 * bit;
    } else {  // the end of a frame: no byte stays high for so long
        // A byte begins with a high and a low bit, so ones last for 9 bits at most: eight of data
        // and the next byte's first. The 1 has to stay for 9.5 bits, 950 ns at 10 Mb/s;
        // glitchMinWidth carries that time for the pattern's timeout too.
        setup.mode = eTrigMode::pattern;
        setup.patnQual = ePatternQual::timeout;
        setup.patnPattern[static_cast<std::size_t>(Number(bus.source.source))] = '1';
        setup.glitchMinWidth = 9.5 * bit;
    }
    TrigDriver().Apply(setup);
}

void cPellinFpgaFraySerialDecode::SetupTrigger(const tSerialBusConfig& config) {
    using namespace reg::flexray;
    const tFlexRayBus& bus = config.flexRay;
    const tFlexRayTimes times = TimesOf(bus.bitRate);
    Fpga().WriteReg(timeoutN, times.timeout);
    Fpga().WriteReg(FlexRangeL, times.shortest);
    Fpga().WriteReg(FlexRangeH, times.longest);
    // A pulse, given once the new times are written; it ends at 0 to release the reset.
    for (const std::uint32_t step : {1u, 0u}) Fpga().WriteReg(timeoutRst, step);

    // Both decoders share the frame input, so a bit in FlexMisc says which one is meant. Errors
    // have an input for each decoder and do without it.
    const std::uint32_t own = Instance() == 0 ? 0 : secondDecoder;
    std::uint32_t misc = 0;
    switch (bus.trigger) {
        case eFrayTrigger::error:
            misc = error(bus.error == eFrayError::headerCrc  ? eError::header
                         : bus.error == eFrayError::frameCrc ? eError::frame
                                                             : eError::any);
            SelectExtTrigInput(Own(eExtTrigInput::flexRayError1, eExtTrigInput::flexRayError2));
            break;
        case eFrayTrigger::event:
            if (bus.event != eFrayEvent::bss) {
                // The ASIC triggers by itself, so misc stays 0 and no input is chosen.
                TriggerOnPulse(bus);
                break;
            }
            Fpga().WriteReg(FlexBSSslot, Word(bus.bssSlot));
            misc = triggersOnFrame | onByteStart | own | (bus.bssSlot != 0 ? onlyInSlot : 0);
            SelectExtTrigInput(eExtTrigInput::flexRayFrame);
            break;
        // Slot and cycle are both part of the header pattern, so frame and time triggers go the
        // same way.
        case eFrayTrigger::frame:
        case eFrayTrigger::time:
        case eFrayTrigger::frameAndTime:
        case eFrayTrigger::frameAndError:
        case eFrayTrigger::timeAndError:
        case eFrayTrigger::frameTimeError:
            misc = triggersOnFrame | own;
            TriggerOnFrame(bus);
            SelectExtTrigInput(eExtTrigInput::flexRayFrame);
            break;
    }
    // Written in each case, even as 0, so that no flag of an earlier trigger stays behind.
    Fpga().WriteReg(FlexMisc, misc);
}

const cFpgaDecoders row({{eSerialDecodeMode::flexRay, {2, MakeBy<cPellinFpgaFraySerialDecode>}}});

}  // namespace
}  // namespace orvista
