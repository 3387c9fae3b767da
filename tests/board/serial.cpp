/*
 * Sends bus traffic through the whole chain and checks what the serial decoders store, trigger on
 * and count. A bus line puts repeating frames on the channels, the comparators make bits of them,
 * the first ASIC hands these to the second, and a decoder there or in the FPGA turns them into
 * entries. Rig builds the fixed part of that path, and a SetUp function programs one decoder on
 * top. A test therefore builds a Rig, runs its bus line, sets up the decoder and only then reads
 * entries or matches. The traffic repeats, so the tests look at one period or search for a known
 * stretch of words.
 */
#include <doctest/doctest.h>

#include <algorithm>
#include <functional>
#include <sstream>
#include <string>
#include <vector>

#include "board/parts.h"
#include "board/serial/serial_decoders.h"

using namespace board;

namespace {

// A board whose channels trigger at 0.1 V (first comparator) and -0.1 V. Serial outputs 0 to 3 carry the four channels,
// 4 the low comparator of channel 1; the second ASIC passes them on to the FPGA.
struct Rig {
    static constexpr int last = 1;
    // The decoders are a part of this board, so the board has to be built before the reference is
    // taken.
    Board board{Model{}};
    SerialDecoders& decoders = board.Get<SerialDecoders>();

    Rig() {
        board.SetClockSpeed(0);
        for (int channel = 0; channel < 4; ++channel) {
            // Counts fine steps from the coarse level of 0.28328 V down to 0.019 V, where 0 V at
            // the input arrives: 0.26428 * 2770 = 732. In the same steps 0.1 V is 277 and the way
            // from one coarse level to the next is 243. A higher code is a lower threshold.
            const int fine = static_cast<int>((0.28328 - 0.019) * 2770 + 0.5);
            AnalogFrontEnd& frontEnd = board.Get<AnalogFrontEnd>();
            for (const std::uint32_t word : {0x41100, 0x41007 | 20 << 6, 0x41001 | 7 << 4 | 9 << 8})
                frontEnd.Write(channel, word);
            for (int comparator = 0; comparator < 2; ++comparator) {
                const int code = comparator == 0 ? fine - 277 - 2 * 243 : fine + 277 - 4 * 243;
                frontEnd.Write(channel, static_cast<std::uint32_t>(0x41000 | (5 + comparator) | 8 | code << 4));
            }
        }
        // Two outputs share a register, six bits for each: output 3 stands in the second register
        // from bit 6 on. The first ASIC picks a comparator for each output, the second passes on
        // the line of the same number.
        for (int output = 0; output < 5; ++output) {
            const int source = output < 4 ? reg::ComparatorOf(output, 0) : reg::ComparatorOf(0, 1);
            Put(0, reg::serlOutputA + output / 2, output % 2 * 6, reg::firstComparator + source);
            Put(last, reg::serlOutputA + output / 2, output % 2 * 6, output);
        }
        for (int asic = 0; asic < 2; ++asic) board.SetValue({asic}, reg::serlOutCntrl, 0xFF);
        Set(reg::logic_store_config, 1 << 4);  // one lane, with bus 0
    }
    // Adds to what the register holds and clears nothing, so a place can be filled once. A second
    // value there would mix with the first.
    void Put(int asic, reg::Asic id, int place, int value) {
        board.SetValue({asic}, id, board.Value({asic}, id) | static_cast<std::uint64_t>(value) << place);
    }
    // The type of the register picks the chip: these decoders sit in the second ASIC, those of the
    // other overload in the FPGA.
    void Set(reg::Asic id, std::uint32_t value) { board.SetValue({last}, id, value); }
    void Set(reg::Fpga id, std::uint32_t value) { board.SetValue(id, value); }
    // Three inputs share a register, five bits for each: slot 16 stands in the sixth register from
    // bit 5 on.
    void Input(int slot, int line) { Put(last, reg::serDecSrc1 + slot / 3, slot % 3 * 5, line); }
    // The second choice matters for the FPGA's decoders; for those of the ASIC it stays 0.
    void Select(reg::eBusOutput output, reg::eFpgaDecoder decoder = {}) {
        Set(reg::serBusOutSelA, static_cast<std::uint32_t>(output));
        Set(reg::fpga::serialDecoderBusSel, static_cast<std::uint32_t>(decoder));
    }

    // From shortly after time 0 on: at 0 the last period's frame may end.
    std::vector<reg::SerialEntry> Entries() {
        decoders.Reset();
        // 250 samples are 100 ns, the same start that the trigger test uses for its matches.
        constexpr int first = 250;  // samples of 0.4 ns
        std::vector<reg::SerialEntry> entries = decoders.Capture().Entries(0, 0, first, second / 20);
        // The first entry is no traffic but tells how many follow. It is checked and then dropped,
        // so that callers can compare words from index 0.
        REQUIRE(entries.front().word == entries.size() - 1);
        entries.erase(entries.begin());
        return entries;
    }
};

// The space at the end keeps words apart once they are strung together: without it 12 and 3 would
// read like 1 and 23.
std::string Text(std::uint32_t word) {
    return (std::ostringstream() << std::hex << word << ' ').str();
}

using reg::eBusOutput;
using reg::eFpgaDecoder;

void SetUpI2c(Rig& rig) {
    rig.Input(0, 0);
    rig.Input(1, 1);
    rig.Set(reg::serI2C1cntrl1, 2);
    rig.Select(eBusOutput::i2c1);
}
void SetUpSpi(Rig& rig, int width, bool isReversed = false) {
    for (int slot = 0; slot < 3; ++slot) rig.Input(4 + slot, slot == 2 ? 3 : slot);
    // More than eight bits are stored as two words, so the register takes half the width and a
    // flag for the odd bit. A width of 13 gives 6 with the flag, and the frame 1ABC is split into
    // six bits, 0x35, and seven, 0x3C.
    rig.Set(reg::serSPI1cntrl1, 2 | reg::spi::selectedLow |
                                    static_cast<std::uint32_t>(width < 9 ? width : width / 2) << 6 |
                                    (width > 8 && width % 2 != 0 ? reg::spi::oddWidth : 0));
    rig.Set(reg::serSPI1cntrl2, isReversed ? reg::spi::lowestFirst : 0);
    rig.Select(eBusOutput::spi1);
}
void SetUpCan(Rig& rig) {
    rig.Input(16, 0);
    rig.Set(reg::serCAN1cntrl1, 8 | 0xA80);
    // A bit at 125 kbit/s lasts 8 us, which is 1600 ticks of 5 ns. As with the other dividers
    // here, the register holds two less.
    rig.Set(reg::serCAN1div, 1600 - 2);
    rig.Set(reg::serCAN1pre, 400);
    rig.Select(eBusOutput::can1);
}
void SetUpLin(Rig& rig) {
    rig.Set(reg::fpga::linControl, 0);
    // 5208 ticks of 10 ns are 52.08 us, a bit at 19,200 bit/s.
    rig.Set(reg::fpga::linSmplDiv, 5208 - 2);
    rig.Set(reg::fpga::linSmplPre, 2082);
    rig.Select(eBusOutput::fpgaBus1, eFpgaDecoder::lin1);
}
void SetUpUart(Rig& rig, bool hasParity = false) {
    // Eight data bits are stored in two parts of four, and the low part comes first as it is sent
    // first: 0x48 gives an 8 and then a 4.
    rig.Set(reg::fpga::uartControl, reg::uart::firstPart(4) | reg::uart::secondPart(4) | reg::uart::txLine(1) |
                                        (hasParity ? reg::uart::usesParity : 0));
    // Fits the rate=1e5 of the uart lines: a bit of 10 us is 1000 ticks of 10 ns.
    rig.Set(reg::fpga::uartDivider, 1000 - 2);
    rig.Set(reg::fpga::uartPreset, 501);
    rig.Select(eBusOutput::fpgaBus1, eFpgaDecoder::uart1);
}
void SetUpI2s(Rig& rig, int width) {
    using namespace reg::i2s;
    // Lines count from 0, so sclk=ch1, ws=ch2 and sdata=ch3 are 0, 1 and 2. The numbers of bits
    // are held less one: 7 for a width of 8.
    rig.Set(reg::fpga::i2sControl, dataLine(2) | clockLine(0) | selectLine(1) | oneClockLate |
                                       sentBits(static_cast<std::uint32_t>(width - 1)) |
                                       receivedBits(static_cast<std::uint32_t>(width - 1)));
    rig.Set(reg::fpga::serialDecoderMain, reg::LineInverted(1));
    rig.Select(eBusOutput::fpgaBus1, eFpgaDecoder::i2s);
}
void SetUpFlexRay(Rig& rig) {
    rig.Set(reg::fpga::FlexD1, 10 | reg::flexray::line(4));  // below the rest
    rig.Select(eBusOutput::fpgaBus1, eFpgaDecoder::flexRay1);
}
void SetUp1553(Rig& rig) {
    rig.Set(reg::fpga::mil1553, reg::m1553::highLine(0) | reg::m1553::lowLine(4));
    rig.Select(eBusOutput::fpgaBus1, eFpgaDecoder::m1553First);
}
void SetUpA429(Rig& rig) {
    rig.Set(reg::fpga::a429cntrl, reg::a429::highLine(0) | reg::a429::lowLine(4));
    constexpr std::uint32_t times[] = {280, 720, 850, 1150, 1050, 3500};
    for (int i = 0; i < 6; ++i) rig.Set(reg::fpga::a429Time1 + i, times[i]);
    rig.Select(eBusOutput::fpgaBus1, eFpgaDecoder::a429First);
}

// The words are the beginning of what is stored, not all of it, since the frames come again and
// again.
struct Case {
    const char* line;
    std::function<void(Rig&)> setUp;
    std::vector<std::uint32_t> words;
};

}  // namespace

TEST_CASE("decoders store what their buses carry") {
    // An entry of the uart has a half for each line. 0xA0 in the upper half stands beside the
    // words of rx; in the words of tx the halves change places.
    const std::uint32_t rx = 0xA0u << 16;
    // The upper bits tell the kind of a word, the lower ones hold its data. In CAN the kind starts
    // at bit 11: 5 goes with the identifier, 8 with the length, to which a remote frame adds 0x40,
    // and 10 with a data byte. In LIN 0x861 is identifier 0x21 with its parity bits, 0x5E1 the
    // same with wrong ones, and 0xCFC the checksum of 01 and 02, the inverse of 3. In the 1553
    // words a wrong parity turns 0x6 before the last byte into 0x4.
    const Case cases[] = {
        {"i2c scl=ch1 sda=ch2 50w:A5+50r:12 51w!adr",
         SetUpI2c,
         {0x400, 0x100, 0x2850, 0x8A5, 0x100, 0x1A50, 0x812, 0x400, 0x100, 0x2051, 0x400}},
        {"spi clk=ch1 mosi=ch2 cs=ch4 A5.01", [](Rig& rig) { SetUpSpi(rig, 8); }, {0x2000, 0x38A5, 0x3801, 0x1000}},
        {"spi clk=ch1 mosi=ch2 cs=ch4 1ABC width=13",
         [](Rig& rig) { SetUpSpi(rig, 13); },
         {0x2000, 0x3635, 0x373C, 0x1000}},
        {"spi clk=ch1 mosi=ch2 cs=ch4 2D width=6 order=lsb",
         [](Rig& rig) { SetUpSpi(rig, 6, true); },
         {0x2000, 0x3600 | 0x2D << 2, 0x1000}},
        {"can line=ch1 123:DE.AD 123:r4",
         SetUpCan,
         {1 << 11, 5 << 11 | 0x123, 8 << 11 | 2, 10 << 11 | 0xDE, 10 << 11 | 0xAD, 0x6016, 0x68DD, 3 << 11, 1 << 11,
          5 << 11 | 0x123, 8 << 11 | 0x44, 0x6086, 0x68A5, 3 << 11}},
        {"lin line=ch1 21:01.02 21 21:01!par",
         SetUpLin,
         {0xB00, 0x861, 0x901, 0x902, 0xCFC, 0xB00, 0x861, 0x2000, 0xB00, 0x5E1, 0x901, 0xCFE}},
        {"uart rx=ch1 tx=ch2 48 t69 rate=1e5",
         [](Rig& rig) { SetUpUart(rig); },
         {rx | 0x20, rx | 0x48, rx | 0x84, 0x2000A0, 0x4900A0, 0x8600A0}},
        {"uart rx=ch1 tx=ch2 48!par parity=even rate=1e5",
         [](Rig& rig) { SetUpUart(rig, true); },
         {rx | 0x20, rx | 0x48, rx | 0xE4}},
        {"i2s sclk=ch1 ws=ch2 sdata=ch3 -5/17",
         [](Rig& rig) { SetUpI2s(rig, 8); },
         {3 << 13 | 0xFB, 6 << 13, 1 << 13 | 0x11}},
        {"flexray line=ch1 17:3s:DE.AD",
         SetUpFlexRay,
         {3 << 11, 5 << 11 | 6, 6 << 11 | 17, 7 << 11 | 1, 0x4307, 9 << 11 | 3, 10 << 11 | 0x5DE, 11 << 11 | 0xD,
          0x7806, 0x7831, 0x7970, 1 << 11}},
        {"m1553 line=ch1 c0843+d1234 d0001!par",
         SetUp1553,
         {0x900, 0x708, 0x543, 0xA00, 0x812, 0x634, 0xA00, 0x800, 0x401}},
        {"a429 line=ch1 115:2:6ABCD:3 115:0:1:0!par",
         SetUpA429,
         {0115, 1 << 11 | 2, 2 << 11 | 0xCD, 3 << 11 | 0x6AB, 4 << 11 | 3, 0115, 1 << 11, 2 << 11 | 1, 3 << 11,
          5 << 11}},
    };
    for (const Case& c : cases) {
        CAPTURE(std::string(c.line));
        Rig rig;
        // Levels of -1 and 1 V lie well beyond both thresholds, and the middle level of a bus with
        // three falls between them.
        REQUIRE(rig.board.Run("bus " + std::string(c.line) + " low=-1 high=1") == "ok");
        c.setUp(rig);
        const std::vector<reg::SerialEntry> entries = rig.Entries();
        // Has to stop the test when there are too few entries, as the loop below reads as many as
        // there are wanted words.
        REQUIRE(entries.size() >= c.words.size());
        std::string text, wanted;
        // Both sides become text so that a failure shows the two rows in full.
        for (std::size_t i = 0; i < c.words.size(); ++i) text += Text(entries[i].word), wanted += Text(c.words[i]);
        CHECK(text == wanted);
    }
}

TEST_CASE("faulty frames leave their neighbours whole") {
    const auto uart = [](Rig& rig) { SetUpUart(rig, true); };
    const std::uint32_t rx = 0xA0u << 16;
    const struct {
        const char* frame;
        std::function<void(Rig&)> setUp;
        std::vector<std::uint32_t> fault;  // how the faulty frame ends, with the word before that
    } cases[] = {
        {"can line=ch1 123:55!crc", SetUpCan, {0x8000, 0x8800}},
        {"can line=ch1 123:55!stuff", SetUpCan, {10 << 11 | 0x55, 0x8000, 0x8800}},
        {"can line=ch1 123:55!form", SetUpCan, {0, 0x8000, 0x8800}},
        {"can line=ch1 123:55!ack", SetUpCan, {0x8000, 0x8800}},
        {"can line=ch1 123:55!ovl", SetUpCan, {3 << 11, 2 << 11, 3 << 11}},
        {"lin line=ch1 21:55!sum", SetUpLin, {0x955, 0x6AB}},
        {"lin line=ch1 21:55!sync", SetUpLin, {0, 0x861, 0x955, 0xCAA}},
        {"lin line=ch1 21:55!late", SetUpLin, {0x861, 0x300, 0x955, 0x200, 0xCAA}},
        {"lin line=ch1 wake", SetUpLin, {0x400}},
        {"uart rx=ch1 tx=ch2 parity=even rate=1e5 55!stop", uart, {rx | 0x20, rx | 0x45, rx | 0x60}},
        {"i2s sclk=ch1 ws=ch2 sdata=ch3 85/85!bits", [](Rig& rig) { SetUpI2s(rig, 8); }, {6 << 13, 7 << 13}},
        {"flexray line=ch1 17:3:55.55!hcrc",
         SetUpFlexRay,
         {0x16C4, 0x4803, 0x5255, 0x5815, 0x7854, 0x7898, 0x797B, 0x800}},
        {"flexray line=ch1 17:3:55.55!fcrc", SetUpFlexRay, {0x78EC, 0x800}},
        {"m1553 line=ch1 d5555!sync", SetUp1553, {0x100}},
        {"m1553 line=ch1 d5555!man", SetUp1553, {0x855, 0x200}},
        {"a429 line=ch1 115:0:55:0!bits", SetUpA429, {3 << 11, 6 << 11}},
        {"a429 line=ch1 115:0:55:0!gap", SetUpA429, {4 << 11, 7 << 11}},
    };
    for (const auto& c : cases) {
        CAPTURE(std::string(c.frame));
        std::string line = "bus " + std::string(c.frame) + " low=-1 high=1", faulty = line.substr(0, line.find(" low"));
        // The frame has to be the last thing in the line, after options such as rate, because it
        // is cut out from the last space on. The space stays with it, so it can be put in or taken
        // out in one piece.
        faulty = faulty.substr(faulty.rfind(' '));
        // The good neighbour is the same frame without its fault. A wake pulse has no such form,
        // so a plain LIN frame stands in for it.
        const std::string good = faulty == " wake" ? " 21:55" : faulty.substr(0, faulty.find('!'));
        // Gives good, faulty, and good again when the traffic repeats, so the faulty frame has a
        // neighbour on both sides.
        line.insert(line.find(faulty), good);
        Rig rig;
        REQUIRE(rig.board.Run(line) == "ok");
        c.setUp(rig);
        Rig whole;
        // The second rig gets the good frame alone, to learn how it is stored. The faulty one is
        // found from the end and cut out; the first rig has already run the full line.
        REQUIRE(whole.board.Run(line.replace(line.rfind(faulty), faulty.size(), "")) == "ok");
        c.setUp(whole);

        const std::vector<reg::SerialEntry> goodEntries = whole.Entries();
        std::string text, fault, goodText;
        for (const reg::SerialEntry& entry : goodEntries) {
            // Ends at the second time that the first word comes, which is where the traffic starts
            // again. This needs a first word that doesn't come twice within one frame.
            if (!goodText.empty() && entry.word == goodEntries[0].word) break;
            goodText += Text(entry.word);
        }
        for (const reg::SerialEntry& entry : rig.Entries()) text += Text(entry.word);
        for (const std::uint32_t word : c.fault) fault += Text(word);
        const std::size_t first = text.find(goodText);
        REQUIRE(first != std::string::npos);
        // Searched behind the first good frame, so that a similar stretch before or inside it
        // isn't taken for the fault.
        const std::size_t found = text.find(fault, first + goodText.size());
        REQUIRE(found != std::string::npos);
        // The good frame must follow at once: no word may be lost or added between the end of the
        // fault and the next frame.
        CHECK(text.compare(found + fault.size(), goodText.size(), goodText) == 0);
    }
}

TEST_CASE("decoders trigger on what their patterns tell") {
    using Setup = std::function<void(Rig&)>;
    // These helpers return the setup as a function to be run later on a rig. It captures by value,
    // because the arguments are gone by then.
    const auto i2c = [](std::uint32_t control, std::uint32_t value, std::uint32_t enable) {
        return [=](Rig& rig) {
            SetUpI2c(rig);
            // Replaces the whole register, so the 2 from SetUpI2c has to be given again. The CAN
            // helper repeats 0xA88 for the same reason.
            rig.Set(reg::serI2C1cntrl1, control | 2);
            rig.Set(reg::serI2C1trgPhLd1, value);
            rig.Set(reg::serI2C1trgEnLd1, enable);
        };
    };
    const auto can = [](reg::can::eTrigger kind, std::uint32_t position = 0, std::uint32_t value = 0,
                        std::uint32_t enable = 0) {
        return [=](Rig& rig) {
            SetUpCan(rig);
            rig.Set(reg::serCAN1cntrl1, 0xA88 | reg::can::trigger(kind));
            rig.Set(reg::serCAN1cntrl2, position);
            rig.Set(reg::serCAN1trgPhA, value);
            rig.Set(reg::serCAN1trgEnA, enable);
        };
    };
    const auto pattern = [](Setup setUp, std::uint32_t decoder, int bits, reg::BitPattern wanted,
                            reg::eExtTrigInput input = reg::eExtTrigInput::serialPattern, std::uint32_t more = 0) {
        return [=](Rig& rig) {
            setUp(rig);
            rig.Set(reg::fpga::line_trigger_mode, static_cast<std::uint32_t>(input));
            rig.Set(reg::fpga::trigControl, reg::patternOn | reg::patternDecoder(decoder) | more |
                                                reg::triggerPatternBits(static_cast<std::uint32_t>(bits)));
            // A pattern is wider than a register, so its value and its enable bits are each spread
            // over three.
            for (int i = 0; i < 3; ++i) {
                rig.Set(reg::fpga::trigDataPhA + i, wanted.value[static_cast<std::size_t>(i)]);
                rig.Set(reg::fpga::trigDataEnA + i, wanted.enable[static_cast<std::size_t>(i)]);
            }
            rig.Set(reg::fpga::FlexMisc, reg::flexray::triggersOnFrame);
        };
    };
    const auto uart = [](std::uint32_t trigger) {
        return [=](Rig& rig) {
            SetUpUart(rig, true);
            rig.Set(reg::fpga::line_trigger_mode, static_cast<std::uint32_t>(reg::eExtTrigInput::uart1));
            rig.Set(reg::fpga::uartTrigControl, trigger | reg::uart::triggerBits(3));
        };
    };
    const auto i2s = [](std::uint32_t trigger, std::uint32_t value, std::uint32_t enable) {
        return [=](Rig& rig) {
            SetUpI2s(rig, 8);
            rig.Set(reg::fpga::line_trigger_mode, static_cast<std::uint32_t>(reg::eExtTrigInput::i2s));
            rig.Set(reg::fpga::i2sTrigControl, trigger | reg::i2s::triggerBits(7));
            rig.Set(reg::fpga::i2sTrigDataPH, value);
            rig.Set(reg::fpga::i2sTrigDataEN, enable);
        };
    };
    const auto spi = [](Rig& rig) {
        SetUpSpi(rig, 8);
        // The pattern is 16 bits long, held less one, and its second byte is left open: 0x0600
        // with the mask 0xFF00 fits frames that begin with 06. That holds for 06.01 and 06.03 but
        // not for 07.02.
        rig.Set(reg::serSPI1cntrl2, reg::spi::patternBits(15));
        rig.Set(reg::serSPI1trgPhL, 0x0600);
        rig.Set(reg::serSPI1trgEnL, 0xFF00);
    };
    // Each row mixes frames that should match with near misses, such as the same identifier with
    // other data, a remote frame, or the same byte on the other line.
    const std::string i2cFrames = "i2c scl=ch1 sda=ch2 50w:01 50r:12 51w!adr 50w:02+50r:12",
                      canFrames = "can line=ch1 123:01 124:02 123:r1 124:03!crc 125:02!ovl 124:01!ack",
                      uartFrames = "uart rx=ch1 tx=ch2 parity=even rate=1e5 41 42 t41 43!par 44",
                      i2sFrames = "i2s sclk=ch1 ws=ch2 sdata=ch3 -5/17 0/1 20/2",
                      flexRayFrames = "flexray line=ch1 17:3:00.01 17:4:00.02 18:7:00.03 18:7n:00.04";
    constexpr std::uint32_t onRx = reg::uart::triggersOnRx;
    const auto data = reg::uart::trigger(reg::uart::eTrigger::data);
    // Two cases traced: for CAN, 13 bits are the identifier and two flags, so 0x123 << 2 fits the
    // data frame 123:01 but not the remote frame 123:r1. 26 bits reach through the length to the
    // first data byte, where 0x124 << 15 | 1 << 8 | 2 leaves 124:02 alone. For the uart,
    // comparesSize and turnsRound with 0x43 fit 43 and 44 but neither 41 nor 42, and t41 is out
    // because it is on tx.
    const struct {
        std::string line;
        Setup setUp;
        std::vector<std::uint32_t> next;  // in a period: the word that ends with or after each match
    } cases[] = {
        {i2cFrames, i2c(0x4030, 0x50 << 10 | 0x200, 0x1FF00), {0x812, 0x812}},  // read from 50, whatever comes
        {i2cFrames, i2c(0x4030, 0x50 << 10 | 2, 0x1FFFF), {0x802}},
        {i2cFrames, i2c(0x2040, 1, 1), {0x2051}},
        {i2cFrames, i2c(0x20, 0, 0), {0x100}},
        {i2cFrames, i2c(0x10, 0, 0), {0x400, 0x400, 0x400, 0x400}},
        {"spi clk=ch1 mosi=ch2 cs=ch4 06.01 07.02 06.03", spi, {0x3801, 0x3803}},
        {canFrames, can(reg::can::eTrigger::data, 13, 0x123 << 2, 0x1FFF), {0x4001}},
        {canFrames, can(reg::can::eTrigger::data, 26, 0x124u << 15 | 1 << 8 | 2, 0x3FFFFFF), {0x5002}},
        {canFrames, can(reg::can::eTrigger::overload), {0x1800}},
        {canFrames, can(reg::can::eTrigger::ackErrors), {0x8000}},
        {canFrames, can(reg::can::eTrigger::errorFrame), {0x8800, 0x8800}},
        {"lin line=ch1 21:01 22:01 21:02", pattern(SetUpLin, 0, 6, reg::LinPattern(0x22)), {0x8E2}},
        {"lin line=ch1 21:01 22:01 21:02", pattern(SetUpLin, 0, 17, reg::LinPattern(0x21, "0000001X")), {0x902}},
        {uartFrames, uart(data | onRx | 0x42), {0xA00084}},
        {uartFrames, uart(data | onRx | reg::uart::comparesSize | reg::uart::turnsRound | 0x43), {0xA000E4, 0xA00084}},
        {uartFrames, uart(data | 0x41), {0x8400A0}},
        {uartFrames, uart(reg::uart::trigger(reg::uart::eTrigger::parityError)), {0xA000E4}},
        {i2sFrames, i2s(reg::i2s::channel(reg::i2s::eChannel::left), 0x14, 0xFF), {0x6014}},
        {i2sFrames, i2s(0x11 | 1 << 17, static_cast<std::uint32_t>(-5), 10), {0x6014}},
        {flexRayFrames,
         pattern(SetUpFlexRay, 4, 40, reg::FlexRayPattern(0, 0, 17, 0, 4), reg::eExtTrigInput::flexRayFrame),
         {0x4804}},
        {flexRayFrames,
         pattern(SetUpFlexRay, 4, 40, reg::FlexRayPattern(0, 4, -1, 0, 1), reg::eExtTrigInput::flexRayFrame),
         {0x4807}},
        {"m1553 line=ch1 c0843+d0843 c1043", pattern(SetUp1553, 2, 5, reg::M1553Pattern(2)), {0x710}},
        {"m1553 line=ch1 c0843+d0843 c1043",
         pattern(SetUp1553, 2, 16, reg::M1553Pattern(-1, "XXXX1000011")),
         {0x543, 0x543}},
        {"a429 line=ch1 115:0:1:0 116:0:2:0 117:0:3:0",
         pattern(SetUpA429, 6, 8, reg::A429Range(0116, 0117), reg::eExtTrigInput::serialPattern, reg::patternIsRange),
         {0116, 0117}},
    };
    for (const auto& c : cases) {
        CAPTURE(c.line);
        // Several cases share one line of frames, so the first wanted word helps to tell which of
        // them failed.
        CAPTURE(Text(c.next[0]));
        Rig rig;
        REQUIRE(rig.board.Run("bus " + c.line + " low=-1 high=1") == "ok");
        c.setUp(rig);
        const std::vector<reg::SerialEntry> entries = rig.Entries();
        const SignalPtr fromFpga = rig.decoders.FpgaMatches();
        // The FPGA's matches go first; when it gives none, the decoder is one of the ASIC and the
        // matches come from its bus.
        const SignalPtr matches = fromFpga ? fromFpga : rig.decoders.BusMatches(0);
        REQUIRE(matches);
        // One period from 100 ns on holds each match once. The entries begin at the same time, so
        // both views cover the same frames.
        const Time period = static_cast<Time>(matches->Period()), start = 100 * nanosecond;
        std::string text, wanted;
        for (const std::uint32_t word : c.next) wanted += Text(word);
        // Walks from one rising edge of the match signal to the next and stops when the period is
        // over.
        for (Time at = start; (at = matches->NextCrossing(at, 0.5, Direction::rising, start + period)) != never;)
            for (const reg::SerialEntry& entry : entries)
                if ((entry.sample + 1) * Time{1280} >= at) {
                    // Adds the first word whose sample ends at or after the match; 1280 is the
                    // length of a sample in units of Time. The words gather in order, so a match
                    // too many, too few or out of place changes the text.
                    text += Text(entry.word);
                    break;
                }
        CHECK(text == wanted);
    }
}

TEST_CASE("counters follow the traffic, however long nobody reads them") {
    Rig rig;
    REQUIRE(rig.board.Run("bus can line=ch1 123:01 124:03!crc 125:02!ovl 126:01 low=-1 high=1 gap=1e-3") == "ok");
    SetUpCan(rig);
    rig.decoders.Reset();
    // Asks the handler that works out the counter, as a read of the register would.
    const auto read = [&](reg::Asic id) { return rig.board.Inside().reads[id](Place{Rig::last}); };
    const auto control = [&](std::uint32_t word) {
        rig.Set(reg::serCAN1cntrl1, word);
        // Storing the word isn't enough here: the handlers are called with it as well, as for a
        // write by the instrument.
        for (const auto& handler : rig.board.Inside().writes[reg::serCAN1cntrl1]) handler({Rig::last}, word);
    };
    // The reset bits are set and then taken back, so that counting starts from zero at a known
    // moment.
    control(0xA88 | reg::can::resetsEvents | reg::can::resetsLoad);
    control(0xA88);
    const double period = Seconds(static_cast<Time>(rig.decoders.BusMatches(0)->Period()));
    // A thousand periods go by in one step and without a read, so the counters have to catch up by
    // themselves.
    rig.board.Advance(FromSeconds(1000 * period));
    // Three of the four frames count: the one with the broken checksum goes to the errors instead,
    // while the one followed by an overload is still a frame.
    CHECK(read(reg::CANframeCnt1) == doctest::Approx(3000).epsilon(0.002));
    CHECK(read(reg::CANovrldCnt1) == doctest::Approx(1000).epsilon(0.002));
    CHECK(read(reg::CANerrCnt1) == doctest::Approx(1000).epsilon(0.002));
    const auto total = static_cast<double>(read(reg::CANldTotal1)), idle = static_cast<double>(read(reg::CANldIdle1));
    // The load is counted in bits of 8 us.
    CHECK(total == doctest::Approx(1000 * period / 8e-6).epsilon(0.001));
    // Idle time is about the four gaps of 1 ms in each period; the rest of the time the bus is
    // busy.
    CHECK(1 - idle / total == doctest::Approx(1 - 4e-3 / period).epsilon(0.03));

    // A cut wire stops them; what came before stays.
    const std::uint64_t frames = read(reg::CANframeCnt1);
    REQUIRE(rig.board.Run("input ch1 open") == "ok");
    rig.board.Advance(10 * second);
    CHECK(read(reg::CANframeCnt1) == doctest::Approx(static_cast<double>(frames)).epsilon(0.01));
    control(0xA88 | reg::can::resetsEvents);
    // Exactly zero, since with the wire cut no new frame can arrive after the reset.
    CHECK(read(reg::CANframeCnt1) == 0);
}

TEST_CASE("a wrong bus line changes nothing and tells the right form") {
    Rig rig;
    // A bus is running before the wrong lines come, so that the test can tell if one of them
    // disturbs it.
    REQUIRE(rig.board.Run("bus can line=ch1 123:01") == "ok");
    const std::string before = rig.board.Run("status");
    CHECK(before.find("ch1=can.line") != std::string::npos);
    // Some of these are right up to their last part: 999 is beyond the eleven bits of an
    // identifier but follows a good frame, and 100 needs nine bits where bits=8 allows eight.
    for (const char* line :
         {"bus", "bus lan line=ch1 123", "bus can 123", "bus can line=ch1", "bus can line=ch5 123",
          "bus can lien=ch2 123", "bus can line=ch1 123:01!err", "bus can line=ch1 123 999:01",
          "bus can line=ch1 123 rate=1", "bus can line=ch1 123 gap=1e-6", "bus can line=ch1 123 width=8",
          "bus i2c scl=ch1 sda=ch1 50w", "bus uart rx=ch1 100 bits=8", "bus spi clk=ch1 01 width=3.5",
          "bus uart rx=ch1 48 parity=some", "bus lin line=ch1 21 std=3"}) {
        CAPTURE(std::string(line));
        const std::string answer = rig.board.Run(line);
        CHECK(answer.find("error: ") == 0);
        CHECK(answer.find("Right is: bus i2c") != std::string::npos);
        // The whole status is compared, so a line that was partly carried out before its mistake
        // was found would show.
        CHECK(rig.board.Run("status") == before);
    }
    // An ordinary input line still takes the channel from the bus afterwards.
    REQUIRE(rig.board.Run("input ch1 open") == "ok");
    CHECK(rig.board.Run("status").find("ch1=open") != std::string::npos);
}
