/*
 * Sets up the FPGA's two LIN decoders and their triggers. SetupDecode derives the sampling from
 * bit rate and sample point and returns the control word. SetupTrigger uses the ASIC's pulse
 * trigger for the break, the serial pattern matcher for identifiers and data, and the decoder's
 * outputs for errors.
 */
#include <algorithm>
#include <cmath>

#include "hardware/serial/fpga/decoder_parts.h"

namespace orvista {
namespace {

using namespace reg::fpga;

class cPellinFpgaLinSerialDecode : public cPellinFpgaSerialDecode {
public:
    explicit cPellinFpgaLinSerialDecode(int instance)
        : cPellinFpgaSerialDecode(instance, {"LIN", instance == 0 ? reg::eFpgaDecoder::lin1 : reg::eFpgaDecoder::lin2,
                                             instance == 0 ? linControl : linControl_2, reg::lin::disabled}) {}

protected:
    std::uint32_t SetupDecode(const tSerialBusConfig& config, int bus) override;
    void SetupTrigger(const tSerialBusConfig& config) override;
    std::vector<reg::Fpga> RegisterList() const override { return {At(linSmplDiv), At(linSmplPre), At(linControl)}; }
    std::vector<tSection> Sections() const override {
        static constexpr tFieldText control[] = {
            {"rLINSrcSel", {0, 3}},     {"syncBrkSel", {4, 2}}, {"LINsyncNegEdge", {8, 1}},
            {"LINsyncPosEdge", {9, 1}}, {"LIN20En", {10, 1}},
        };
        return {{"Control:", At(linControl), control}};
    }

private:
    // Relies on both decoders having their registers in the same layout, a constant distance
    // apart.
    reg::Fpga At(reg::Fpga ofFirst) const { return ofFirst + Own(0, linControl_2 - linControl); }
};

std::uint32_t cPellinFpgaLinSerialDecode::SetupDecode(const tSerialBusConfig& config, int) {
    // Shown as LINsyncNegEdge in Sections; the bit for the rising edge stays 0.
    constexpr std::uint32_t syncsOnFall = 1 << 8;
    const tLinBus& bus = config.lin;
    // Clocks in a bit, less two: 1002 of them give 1000. A rate of 0 is taken as 1 to avoid
    // dividing by zero.
    const auto divider = static_cast<float>(std::lround(reg::fpgaDecoderClock / std::max(bus.bitRate, 1)) - 2);
    Fpga().WriteReg(At(linSmplDiv), static_cast<std::uint32_t>(divider));
    // The part of the bit behind the sample point: a divider of 1000 sampled at 75 % gives 1000 -
    // 750 = 250.
    Fpga().WriteReg(At(linSmplPre),
                    static_cast<std::uint32_t>(divider - divider * static_cast<float>(SampleAt(bus.samplePoint))));
    // syncBreak goes in by its enumerator's number, so that enumeration has to match the
    // register's codes. From LIN 2 on the checksum takes in the identifier, before that the data
    // alone.
    return syncsOnFall | reg::lin::line(ConnectLine(bus.source, bus.source.inverted)) |
           reg::lin::breakBits(Word(static_cast<int>(bus.syncBreak))) |
           (bus.standard == LinStandard::lin2 ? reg::lin::checksumCoversId : 0);
}

void cPellinFpgaLinSerialDecode::SetupTrigger(const tSerialBusConfig& config) {
    const tLinBus& bus = config.lin;
    const std::uint32_t decoder = reg::patternLin + Word(Instance());
    const int bytes = bus.dataBytes;
    switch (bus.trigger) {
        case LinTrigger::sync: {  // the break: longer than any byte
            // A byte keeps the line low for 9 bits at most, its start bit and eight zeros. At
            // 19200 b/s the limit is 11.44 / 19200, about 596 us.
            constexpr double breakBits = 11.44;
            tTrigSetup setup = OwnTrigger(eTrigMode::pulseWidth);
            setup.glitchSrc = bus.source.source;
            setup.glitchPolarity = eSlope::negative;
            setup.glitchMode = eTimeQual::greaterThan;
            setup.glitchMinWidth = breakBits / bus.bitRate;
            return TrigDriver().Apply(setup);
        }
        case LinTrigger::id:
            StartPattern(decoder, reg::linIdBits, reg::LinPattern(bus.frameId));
            return SelectExtTrigInput(eExtTrigInput::serialPattern);
        case LinTrigger::idAndData:
            // Four data bytes take the first 32 characters of data; anything behind them doesn't
            // count.
            StartPattern(decoder, reg::LinPatternBits(bytes),
                         reg::LinPattern(bus.frameId,
                                         std::string_view(bus.data).substr(0, static_cast<std::size_t>(8 * bytes))));
            return SelectExtTrigInput(eExtTrigInput::serialPattern);
        case LinTrigger::error:
        case LinTrigger::parityError:
            return SelectExtTrigInput(Own(eExtTrigInput::linParity1, eExtTrigInput::linParity2));
        case LinTrigger::checksumError:
            return SelectExtTrigInput(Own(eExtTrigInput::linChecksum1, eExtTrigInput::linChecksum2));
    }
}

const cFpgaDecoders row({{eSerialDecodeMode::lin, {2, MakeBy<cPellinFpgaLinSerialDecode>}}});

}  // namespace
}  // namespace orvista
