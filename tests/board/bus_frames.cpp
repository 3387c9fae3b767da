/*
 * Encodes frames from their text form and compares them, level by level, with what the bus
 * standards draw. The checksums are tested by themselves first. Then Drawn turns the steps of an
 * encoded frame into a row of characters that can stand beside a literal, and last come texts that
 * EncodeFrame has to refuse by throwing.
 */
#include "registers/bus_frames.h"

#include <doctest/doctest.h>

#include <stdexcept>
#include <string>
#include <string_view>

using namespace reg;

namespace {

// One line of a frame, a character for each so many quarters of a bit: '+', '-' and '0' on buses with three levels.
std::string Drawn(const EncodedFrame& frame, int line, int every, bool threeLevels = false) {
    std::string text;
    // The count runs on from step to step, so the samples stay evenly spaced even where a step is
    // no whole number of them. With 4 the first quarter of each bit is taken, with 2 the first
    // quarter of each half bit.
    int left = 0;
    for (const BusStep& step : frame.steps)
        for (int i = 0; i < step.quarters; ++i, left = (left + 1) % every) {
            const int level = step.levels[static_cast<std::size_t>(line)];
            // Three levels run from -1 to 1, so one is added to get an index.
            if (left == 0) text += threeLevels ? "-0+"[level + 1] : "01"[level];
        }
    return text;
}

}  // namespace

TEST_CASE("checksums agree with their check values") {
    const struct {
        Crc crc;
        std::uint32_t value;
    } cases[] = {{canCrc, 0x059E},
                 {flexRayHeaderCrc, 0x5A3},
                 {FlexRayFrameCrc(false), 0x7979BD},
                 {FlexRayFrameCrc(true), 0x1F23B8}};
    // Taken by value, since Take changes the checksum and the table is const.
    for (auto [crc, value] : cases) {
        for (const char c : std::string_view("123456789")) crc.Take(static_cast<std::uint32_t>(c), 8);
        CHECK(crc.value == value);
    }
}

TEST_CASE("frames are what their lines do") {
    const auto line = [](eBus bus, const char* text, int line = 0, int every = 4) {
        return Drawn(EncodeFrame({.bus = bus}, text), line, every, KindOf(bus).threeLevels);
    };
    // 0x48 goes out lowest bit first: the start bit 0, then 00010010, then the stop bit 1.
    CHECK(line(eBus::uart, "48") == "0000100101");
    CHECK(line(eBus::uart, "t48", 1) == "0000100101");
    // Identifier 0 would be a row of zeros: after five of them comes a one.
    CHECK(line(eBus::can, "000").substr(0, 14) == "00000100000100");
    // After the break come two bytes, lowest bit first between a start and a stop bit: 0x55, then
    // 0x61, which is identifier 0x21 with its parity bits.
    CHECK(line(eBus::lin, "21") ==
          "00000000000000"
          "1"
          "0101010101"
          "0100001101");
    // Drawn in half bits: the sync of a command is three high and three low, then a one is high
    // and low.
    CHECK(line(eBus::m1553, "cFFFF", 0, 2).substr(0, 8) == "+++---+-");
    CHECK(line(eBus::a429, "200:0:0:0", 0, 2).substr(0, 6) == "+0-0-0");
}

TEST_CASE("what isn't a frame is refused") {
    // Several are just out of range: 80 needs more than the seven bits of an I2C address, 800 more
    // than the eleven of a CAN identifier, and 400, which is octal, more than the eight of a
    // label.
    const struct {
        eBus bus;
        const char* text;
    } cases[] = {{eBus::i2c, "50:12"},       {eBus::i2c, "80w"},          {eBus::can, "800:01"},
                 {eBus::can, "123:DE.AD!x"}, {eBus::can, "123:DE AD"},    {eBus::spi, "100"},
                 {eBus::lin, "40"},          {eBus::uart, "48!par"},      {eBus::i2s, "128/0"},
                 {eBus::flexRay, "0:1"},     {eBus::flexRay, "1:1:AA"},   {eBus::m1553, "e1234"},
                 {eBus::a429, "400:0:0:0"},  {eBus::a429, "115:2:6ABCD"}, {eBus::can, ""}};
    for (const auto& [bus, text] : cases) {
        CAPTURE(text);
        CHECK_THROWS_AS(EncodeFrame({.bus = bus}, text), std::invalid_argument);
    }
}
