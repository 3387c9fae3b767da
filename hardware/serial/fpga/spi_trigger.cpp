/*
 * Programs the FPGA's own SPI trigger, which compares up to 64 bits of MOSI or MISO. It holds the
 * trigger first, then sets the four lines, the pattern and the path to the trigger system, and the
 * last write replaces the held word. Frames end by chip select or by a pause, and with a pause the
 * select line gets no source.
 */
#include <algorithm>

#include "hardware/serial/fpga/decoder_parts.h"

namespace orvista {

using namespace reg::fpga;

void SetupFpgaSpiTrigger(const tSpiBus& bus) {
    using namespace reg::spitrig;
    const bool onMiso = bus.trigger == eSpiTrigOrSearchType::miso;
    const bool byPause = bus.frame == SpiFrameType::timeout;
    Fpga().WriteReg(SPItrig, held);
    SerialRouting().SetSerialOutputSource(bus.clock.source, clockLine);
    SerialRouting().SetSerialOutputSource(bus.mosi.source, dataLine);
    SerialRouting().SetSerialOutputSource(bus.miso.source, secondDataLine);
    SerialRouting().SetSerialOutputSource(byPause ? eChanId::none : bus.chipSelect.source, selectLine);
    for (int line = 0; line < fpgaSpiLines; ++line) TurnLine(line, false);

    const int length = std::clamp(bus.dataLength, 1, 64);
    // The field holds the length less one, so 1 to 64 bits become 0 to 63.
    std::uint32_t word = patternBits(Word(length - 1));
    // Inversion swaps the edges: a positive slope on an inverted clock counts as falling, and so
    // does a negative slope on a plain one.
    if (bus.clock.inverted == (bus.clockSlope == eSlope::positive)) word |= clockFalls;
    if (onMiso) word |= onSecondData;
    if ((onMiso ? bus.miso : bus.mosi).inverted) word |= dataInverted;
    if (bus.chipSelect.inverted != (bus.frame == SpiFrameType::notChipSelect)) word |= selectedLow;
    if (byPause) {
        word |= framedByPause;
        Fpga().WriteReg(timeoutN, static_cast<std::uint32_t>(std::max(bus.timeout * reg::fpgaDecoderClock, 1.0)));
    }
    reg::BitPattern pattern;
    pattern.Take(std::string_view(bus.data).substr(0, static_cast<std::size_t>(length)));
    for (int i = 0; i < 2; ++i) {
        Fpga().WriteReg(trigDataPhA + i, pattern.value[static_cast<std::size_t>(i)]);
        Fpga().WriteReg(trigDataEnA + i, pattern.enable[static_cast<std::size_t>(i)]);
    }
    TrigDriver().SelectSerialTrigger();
    SelectExtTrigInput(eExtTrigInput::spi);
    Fpga().WriteReg(SPItrig, word);
}

}  // namespace orvista
