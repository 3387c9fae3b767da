/*
 * Sets up the FPGA's two ARINC 429 decoders and the triggers that go with them. SetupDecode writes
 * the bit timing, joins the source to two comparators for the high and low states of the bus and
 * returns the control word, which also names the decoder's trigger event. SetupTrigger decides
 * where the trigger comes from: the decoder itself, the serial pattern matcher for labels and
 * bits, or the ASIC's edge trigger when any bit will do. Both have to agree on what line B turns
 * over.
 */
#include <algorithm>
#include <cmath>

#include "hardware/serial/fpga/decoder_parts.h"

namespace orvista {
namespace {

using namespace reg::fpga;

class cPellinFpgaA429SerialDecode : public cPellinFpgaSerialDecode {
public:
    // Instance 0 takes the first decoder's registers; any other number is taken for the second.
    explicit cPellinFpgaA429SerialDecode(int instance)
        : cPellinFpgaSerialDecode(instance,
                                  {"A429", instance == 0 ? reg::eFpgaDecoder::a429First : reg::eFpgaDecoder::a429Second,
                                   instance == 0 ? a429cntrl : a429cntrl_2, reg::a429::disabled}) {}

protected:
    std::uint32_t SetupDecode(const tSerialBusConfig& config, int bus) override;
    void SetupTrigger(const tSerialBusConfig& config) override;
    std::vector<reg::Fpga> RegisterList() const override {
        return {At(a429cntrl), At(a429Time1), At(a429Time2),   At(a429Time3),
                At(a429Time4), At(a429TimeE), At(a429TimeIdle)};
    }
    std::vector<tSection> Sections() const override {
        static constexpr tFieldText control[] = {{"hInSel", {0, 3}}, {"lInSel", {4, 3}}, {"trigSel", {8, 3}}};
        return {{"Control:", At(a429cntrl), control}};
    }

private:
    // Moves a register of the first decoder to its twin in the second by the distance between the
    // two control registers, which holds only while both blocks are laid out alike.
    reg::Fpga At(reg::Fpga ofFirst) const { return ofFirst + Own(0, a429cntrl_2 - a429cntrl); }
    static std::string BitsBehindLabel(const tA429Bus& bus);
};

std::uint32_t cPellinFpgaA429SerialDecode::SetupDecode(const tSerialBusConfig& config, int number) {
    using namespace reg::a429;
    const tA429Bus& bus = config.a429;
    // Clocks in one bit. The lower bound of 1 keeps a rate of 0 from dividing by zero.
    const double bit = reg::fpgaDecoderClock / std::max(bus.bitRate, 1);
    // As parts of a bit. The idle time of 3.5 bits stays below the four that ARINC 429 leaves at
    // least between words.
    constexpr std::pair<reg::Fpga, double> times[] = {{a429Time1, 0.28}, {a429Time2, 0.72}, {a429Time3, 0.85},
                                                      {a429Time4, 1.15}, {a429TimeE, 1.05}, {a429TimeIdle, 3.5}};
    // Keeps floor from losing a clock when a product falls just short of a whole number:
    // 279.9999999 still gives 280.
    constexpr double rounding = 1e-6;
    for (const auto& [time, part] : times)
        Fpga().WriteReg(At(time), static_cast<std::uint32_t>(std::floor(part * bit + rounding)));

    // Line B alone shows the bus upside down.
    const bool turned = bus.signal == eA429SigType::lineB;
    // One source feeds both comparators. Line B and an inverted channel cancel each other: with
    // both, true != true leaves the signal as it is.
    std::uint32_t high = ConnectLine(bus.source, bus.source.inverted != turned, 0);
    std::uint32_t low = ConnectLine(bus.source, bus.source.inverted != turned, 1);
    // Turning the signal over also exchanges its levels, so what comparator 0 finds is then the
    // low state of the bus.
    if (turned) std::swap(high, low);
    std::uint32_t control = highLine(high) | lowLine(low);
    switch (bus.trigger) {
        case eA429Trigger::wordStop:
            control |= trigger(eTrigger::stop);
            break;
        case eA429Trigger::parityError:
            control |= trigger(eTrigger::parityError);
            break;
        case eA429Trigger::wordError:
            control |= trigger(eTrigger::wordError);
            break;
        case eA429Trigger::gapError:
            control |= trigger(eTrigger::gapError);
            break;
        case eA429Trigger::wordOrGapError:
            control |= trigger(eTrigger::wordOrGapError);
            break;
        case eA429Trigger::allErrors:
            control |= trigger(eTrigger::anyError);
            break;
        // Apart from wordStart, these get their trigger from SetupTrigger by other means, and the
        // start only fills the field.
        case eA429Trigger::wordStart:
        case eA429Trigger::label:
        case eA429Trigger::labelRange:
        case eA429Trigger::labelAndBits:
        case eA429Trigger::allBits:
        case eA429Trigger::all0Bits:
        case eA429Trigger::all1Bits:
            control |= trigger(eTrigger::start);
            break;
    }
    // Source 6 is the first decoder, 7 the second. Counters 0 and 2 of the bus's group share it;
    // counter 1 isn't touched here.
    constexpr std::uint32_t firstSource = 6;
    CountEvents(number, firstSource + Word(Instance()), {0, 2});
    return control;
}

// From the highest bit to the lowest, as the format divides them.
std::string cPellinFpgaA429SerialDecode::BitsBehindLabel(const tA429Bus& bus) {
    constexpr std::size_t bits = reg::a429WordBits - reg::a429LabelBits, pair = 2;
    std::string text = bus.data;
    // Data that is too long is cut and missing bits become X, so the pattern has its full length
    // whatever the setting holds.
    text.resize(bits, 'X');
    const auto put = [&](std::size_t place, std::string part) {
        part.resize(pair, 'X');
        text.replace(place, pair, part);
    };
    // sdi takes the lowest two places and ssm the highest two; the format decides which of them
    // apply.
    if (bus.format == eA429Format::labelSdiDataSsm) put(0, bus.sdi);
    if (bus.format != eA429Format::labelData) put(bits - pair, bus.ssm);
    // Up to here the text runs from the lowest bit up. Reversed, an ssm of 01 stands in front as
    // 10.
    return {text.rbegin(), text.rend()};
}

void cPellinFpgaA429SerialDecode::SetupTrigger(const tSerialBusConfig& config) {
    const tA429Bus& bus = config.a429;
    const std::uint32_t decoder = reg::patternA429 + Word(Instance());
    switch (bus.trigger) {
        case eA429Trigger::label:
            StartPattern(decoder, reg::a429LabelBits, reg::A429Pattern(bus.label));
            return SelectExtTrigInput(eExtTrigInput::serialPattern);
        case eA429Trigger::labelRange:
            StartPattern(decoder, reg::a429LabelBits, reg::A429Range(bus.labelMin, bus.labelMax), reg::patternIsRange);
            return SelectExtTrigInput(eExtTrigInput::serialPattern);
        // Compares the label together with the bits behind it, where the cases above stop at the
        // label.
        case eA429Trigger::labelAndBits:
            StartPattern(decoder, reg::a429WordBits, reg::A429Pattern(bus.label, BitsBehindLabel(bus)));
            return SelectExtTrigInput(eExtTrigInput::serialPattern);
        case eA429Trigger::allBits:
        case eA429Trigger::all0Bits:
        case eA429Trigger::all1Bits: {  // any bit will do: the edges by which they begin, one at random
            const bool turned = bus.signal == eA429SigType::lineB;
            tTrigSetup setup = OwnTrigger(eTrigMode::anyEdge);
            setup.orData[static_cast<std::size_t>(Number(bus.source.source))] = 'O';
            // Line B exchanges ones and zeros: all1Bits gives true != true there and picks the low
            // pulses, all0Bits the high ones.
            setup.orPulses = bus.trigger == eA429Trigger::allBits                ? eOrPulses::both
                             : (bus.trigger == eA429Trigger::all1Bits) != turned ? eOrPulses::high
                                                                                 : eOrPulses::low;
            // The ASIC triggers by itself here, so this case leaves without choosing one of the
            // decoder's inputs.
            TrigDriver().Apply(setup);
            constexpr std::uint32_t averagePeriod = 1250;
            return Fpga().WriteReg(varFreq_trig, averagePeriod);
        }
        case eA429Trigger::wordStart:
        case eA429Trigger::wordStop:
        case eA429Trigger::parityError:
        case eA429Trigger::wordError:
        case eA429Trigger::gapError:
        case eA429Trigger::wordOrGapError:
        case eA429Trigger::allErrors:
            break;
    }
    // Which event arrives at this input depends on the trigger field that SetupDecode put into the
    // control word.
    return SelectExtTrigInput(Own(eExtTrigInput::a429First, eExtTrigInput::a429Second));
}

const cFpgaDecoders row({{eSerialDecodeMode::a429, {2, MakeBy<cPellinFpgaA429SerialDecode>}}});

}  // namespace
}  // namespace orvista
