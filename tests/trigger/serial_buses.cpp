/*
 * Plays the traffic of serial buses into the simulated board and checks that each trigger comes at
 * the right frame. tBusInstrument plugs a described line into the channels, configures the
 * decoders, and collects the words that the board's decoders give around the triggers; the
 * builders from I2c to A429 make the matching configurations. Plugging comes first, then
 * configuring, then triggering, since the period and levels depend on the line. Two further tests
 * read the registers that settings turn into and the status pages.
 */
#include <doctest/doctest.h>

#include <functional>
#include <set>
#include <sstream>
#include <string>

#include "board/serial/serial_decoders.h"
#include "hardware/serial/decode_setup.h"
#include "hardware/serial/fpga_serial_decoders.h"
#include "hardware/serial/serial_manager.h"
#include "hardware/serial/serial_routing.h"
#include "tests/trigger/triggering_instrument.h"

using namespace orvista;

namespace {

constexpr tBusSignal ch1{eChanId::ch1}, ch2{eChanId::ch2}, ch3{eChanId::ch3}, ch4{eChanId::ch4};

struct tBusInstrument : tTriggeringInstrument {
    explicit tBusInstrument(const std::string& configuration = "") : tTriggeringInstrument(configuration) {
        SerialMgr().Init();
        Hoskar().WriteRef(allAsics, reg::logic_store_N, 0);
    }

    // Levels as the user sees them.
    void SetLevels(double range, double high, double low, bool inverted) {
        for (const eChanId channel : kAnalogSources) {
            tChanFrontEnd& input = ChanFrontEnd(channel);
            input.mRange = range;
            input.mInvert = inverted;
            // Two different levels are for signals with three states; equal ones leave a single
            // level, which is then the upper one.
            input.mSplitLevels = high != low;
            input.mTrigLevel = input.mTrigLevel1 = high;
            input.mTrigLevel2 = low;
            SetChanYScale(input);
            SetChanTrigLevel(input);
        }
    }
    // A channel that is shown inverted puts right what comes in upside down.
    void Plug(const std::string& line, bool inverted) {
        // The first letter of the line chooses the voltages. m1553 and a429 swing to +6 and -6 V
        // and have a state of rest between, so they need two levels, +3 and -3 V. FlexRay goes
        // from -1 to 1 V, and the others from 0 to 3.3 V. A new protocol that begins with one of
        // these letters would get the same voltages.
        const bool rests = line[0] == 'm' || line[0] == 'a';
        const double volts = rests ? 6 : line[0] == 'f' ? 1 : 3.3, other = rests || line[0] == 'f' ? -volts : 0;
        // Both voltages change sign when the channel is inverted: 0 and 3.3 V are sent as 0 and
        // -3.3 V, and the levels below stay as they are.
        const std::string low = std::to_string(inverted ? -other : other),
                          high = std::to_string(inverted ? -volts : volts);
        REQUIRE(Run("bus " + line + " low=" + low + " high=" + high) == "ok");
        // Halfway between rest and peak for three states, half of 3.3 V for the others, and below
        // the middle for FlexRay.
        const double level = rests ? 3 : line[0] == 'f' ? -0.5 : 1.65;
        SetLevels(rests ? 24 : 8, level, rests ? -level : level, inverted);
    }
    static void Configure(const tSerialBusConfig& first, const tSerialBusConfig& second = {}) {
        tSerialBusConfigs configs;
        configs[0] = first;
        configs[1] = second;
        SerialMgr().ConfigureDecoders(configs);
    }

    double BusPeriod() {
        const auto lock = board::Lock();
        // The line's traffic is repeated, and this is the length of one round; it depends on the
        // line, so it must be asked after each Plug.
        return board::Seconds(
            static_cast<board::Time>((*this)->Get<board::AnalogFrontEnd>().TriggerInput(0, 1).signal->Period()));
    }
    // The words that come with or next after the triggers, each once.
    std::string WordsAtTriggers(int lane, double period) {
        constexpr int arms = 12;
        const std::vector<double> places = Triggers(arms, period);
        // Fails if a trigger does not come at all, even when the caller does not look at the
        // words.
        CHECK(places.size() == arms);
        std::set<std::string> words;
        const auto lock = board::Lock();
        const board::SerialCapture capture = (*this)->Get<board::SerialDecoders>().Capture();
        for (const double place : places) {
            // Triggers are given as places within a period. Taking the same place four periods
            // later leaves earlier traffic before it for the decoder to have worked on. The
            // entries are then read up to one period after the trigger, so that a following word
            // is found even if it comes only in the next round.
            const board::Time trigger = board::FromSeconds(place * 1e-9 + 4 * period);
            const auto entries = capture.Entries(lane, trigger, -100'000, trigger + board::FromSeconds(period));
            // The search starts at the second entry and so needs at least one. A word may lie one
            // sample before the trigger and still counts as coming with it.
            const auto next = std::find_if(entries.begin() + 1, entries.end(),
                                           [](const reg::SerialEntry& entry) { return entry.sample >= -1; });
            if (next != entries.end()) words.insert((std::ostringstream() << std::hex << next->word).str());
        }
        std::string text;
        // The set has removed repetitions and sorted the words as text, not as numbers, so 2051
        // stands before 7 in an expected result.
        for (const std::string& word : words) text += (text.empty() ? "" : " ") + word;
        return text;
    }
};

tSerialBusConfig Bus(eSerialDecodeMode mode) {
    tSerialBusConfig config;
    // Decoding and triggering are both on; the test of the second decoder switches triggering off
    // again for the first.
    config.decodes = config.triggers = true;
    config.mode = mode;
    return config;
}

// The builders below follow one pattern: the mode, the wiring and the trigger are filled in first
// and set is called last, so a case needs to name only what matters to it and can replace what the
// builder chose. The channels have to agree with those written in the line's text, such as scl=ch1
// and sda=ch2 here.
template <class Set>
tSerialBusConfig I2c(SerialI2CTrigType trigger, Set set) {
    tSerialBusConfig config = Bus(eSerialDecodeMode::i2c);
    config.i2c.clock = ch1, config.i2c.data = ch2, config.i2c.trigger = trigger;
    set(config.i2c);
    return config;
}
template <class Set>
tSerialBusConfig Spi(Set set) {
    tSerialBusConfig config = Bus(eSerialDecodeMode::spi);
    // There is no parameter for the trigger; a case that wants another than the default changes it
    // in set.
    config.spi.clock = ch1, config.spi.mosi = ch2, config.spi.miso = ch3, config.spi.chipSelect = ch4;
    set(config.spi);
    return config;
}
template <class Set>
tSerialBusConfig Can(CanTrigger trigger, Set set) {
    tSerialBusConfig config = Bus(eSerialDecodeMode::can);
    config.can.source = ch1, config.can.trigger = trigger;
    set(config.can);
    return config;
}
template <class Set>
tSerialBusConfig Lin(LinTrigger trigger, Set set) {
    tSerialBusConfig config = Bus(eSerialDecodeMode::lin);
    config.lin.source = ch1, config.lin.trigger = trigger;
    set(config.lin);
    return config;
}
template <class Set>
tSerialBusConfig Uart(UartTrigger trigger, Set set) {
    tSerialBusConfig config = Bus(eSerialDecodeMode::uart);
    config.uart.rx = ch1, config.uart.tx = ch2, config.uart.trigger = trigger;
    // These agree with parity=even and rate=1e5 in the line's text; with another rate or parity
    // the decoder would read other bytes.
    config.uart.polarity = UartPolarity::idleHigh, config.uart.bitRate = 100000, config.uart.parity = UartParity::even;
    set(config.uart);
    return config;
}
template <class Set>
tSerialBusConfig I2s(eI2sTrigger trigger, Set set) {
    tSerialBusConfig config = Bus(eSerialDecodeMode::i2s);
    config.i2s.clock = ch1, config.i2s.wordSelect = ch2, config.i2s.data = ch3, config.i2s.trigger = trigger;
    set(config.i2s);
    return config;
}
template <class Set>
tSerialBusConfig FlexRay(eFrayTrigger trigger, Set set) {
    tSerialBusConfig config = Bus(eSerialDecodeMode::flexRay);
    config.flexRay.source = ch1, config.flexRay.trigger = trigger;
    set(config.flexRay);
    return config;
}
template <class Set>
tSerialBusConfig M1553(eM1553Trigger trigger, Set set) {
    tSerialBusConfig config = Bus(eSerialDecodeMode::m1553);
    config.m1553.source = ch1, config.m1553.trigger = trigger;
    set(config.m1553);
    return config;
}
template <class Set>
tSerialBusConfig A429(eA429Trigger trigger, Set set) {
    tSerialBusConfig config = Bus(eSerialDecodeMode::a429);
    config.a429.source = ch1, config.a429.trigger = trigger;
    set(config.a429);
    return config;
}
// For triggers that need no values and for fields that may stay at their defaults.
constexpr auto asItIs = [](auto&) {};

tSerialBusConfig Inverted(tSerialBusConfig config) {
    // Marks the signals of all protocols, so the mode need not be asked. The configuration is a
    // copy, and the table keeps its own for the other instruments.
    for (tBusSignal* signal : {&config.i2c.clock, &config.i2c.data, &config.spi.clock, &config.spi.mosi,
                               &config.spi.miso, &config.spi.chipSelect, &config.can.source, &config.lin.source,
                               &config.uart.rx, &config.uart.tx, &config.i2s.clock, &config.i2s.wordSelect,
                               &config.i2s.data, &config.flexRay.source, &config.m1553.source, &config.a429.source})
        signal->inverted = true;
    return config;
}

// The highest bit first, and for identifiers the lowest.
std::string Bits(unsigned value, int count) {
    // count is lowered before it is used as a shift, so the first place is bit count - 1: Bits(2,
    // 8) gives 00000010.
    std::string text;
    while (count-- > 0) text += (value >> count & 1) != 0 ? '1' : '0';
    return text;
}
std::string LowestFirst(unsigned value, int count) {
    // LowestFirst(1, 3) gives 100, where Bits gives 001.
    const std::string text = Bits(value, count);
    return {text.rbegin(), text.rend()};
}

}  // namespace

TEST_CASE("each trigger finds its frames among others") {
    // The wanted frames stand among similar ones. CAN identifier 123, for example, comes as a data
    // frame and as a remote frame: a trigger on the identifier finds both, 4001 and 4041, and the
    // two narrower triggers one each. In the I2C line, 79w:23 is the ten-bit address 0x123: 0x79
    // is 1111001 in bits, of which the last two are the address's upper bits, and 23 gives the
    // other eight.
    const std::string i2c = "i2c scl=ch1 sda=ch2 50w:01.02 50r:12 51w!adr 50w:03+50r:12.34 79w:23.A5 51r:7!nak",
                      spi = "spi clk=ch1 mosi=ch2 miso=ch3 cs=ch4 06.01/11.22 07.02/33.44 06.03/55.66",
                      can = "can line=ch1 123:01 124:02 123:r1 18DA00F1x:55 124:03!crc 125:02!ovl 124:01!ack",
                      lin = "lin line=ch1 21:01 22:01 21:02 23:05!sum 24:06!par",
                      uart = "uart rx=ch1 tx=ch2 parity=even rate=1e5 41 42 t41 43!par FF 44",
                      i2s = "i2s sclk=ch1 ws=ch2 sdata=ch3 -5/17 0/1 20/2",
                      flexRay = "flexray line=ch1 17:3s:00.01 17:4:00.02 18:7:00.03 18:7n:00.04!hcrc 19:1:00.05!fcrc",
                      m1553 = "m1553 line=ch1 c0843+d0843 c1043 d1111!par d2222!sync",
                      a429 = "a429 line=ch1 115:0:1:0 116:2:6ABCD:3 117:0:3:0 120:0:1:0!par";
    using enum SerialI2CTrigType;
    // The received byte can be seen at the end of many expected words. LIN identifiers carry two
    // parity bits on top: 22 is read as 8e2, and 24, sent with wrong parity, as 5e4 where the
    // right byte would be 64. The labels of a429 are octal, so 116 in the line and 0116 in the
    // configuration are both 4e.
    const struct {
        std::string line;
        tSerialBusConfig config;
        // Words that come with or after the trigger, which need not be the ones that caused it: an
        // I2C write that triggers on a first byte of 1 is followed by 802, its second byte.
        std::string next;
        // Only the case that triggers on MISO reads lane 1.
        int lane = 0;
    } cases[] = {
        {i2c, I2c(start, asItIs), "100"},
        {i2c, I2c(stop, asItIs), "400"},
        {i2c, I2c(restart, asItIs), "100"},
        {i2c, I2c(noAck, asItIs), "2051 7"},
        {i2c, I2c(addressNoAck, asItIs), "2051"},
        {i2c, I2c(read7, [](tI2cBus& bus) { bus.address = 0x50; }), "812"},
        {i2c, I2c(write7, [](tI2cBus& bus) { bus.firstData = 3; }), "803"},
        {i2c, I2c(write7TwoData, [](tI2cBus& bus) { bus.firstData = 1; }), "802"},
        {i2c, I2c(read7TwoData, [](tI2cBus& bus) { bus.secondData = 0x34; }), "834"},
        {i2c, I2c(write10, [](tI2cBus& bus) { bus.address = 0x123; }), "8a5"},
        {i2c, I2c(write10, asItIs), "8a5"},  // any, but a long one
        {i2c, I2c(eeprom, [](tI2cBus& bus) { bus.firstData = 0x12, bus.dataQualifier = QualifierType::greaterThan; }),
         "834"},
        {spi, Spi([](tSpiBus& bus) { bus.data = Bits(0x0603, 16), bus.dataLength = 16; }), "3803"},
        {spi, Spi([](tSpiBus& bus) { bus.data = "00000111XX", bus.dataLength = 8; }), "3807"},
        {spi, Spi([](tSpiBus& bus) { bus.trigger = eSpiTrigOrSearchType::miso, bus.data = Bits(0x33, 8); }), "3833", 1},
        {can, Can(CanTrigger::startOfFrame, asItIs), "800"},
        {can, Can(CanTrigger::id, [](tCanBus& bus) { bus.id = LowestFirst(0x123, 11); }), "4001 4041"},
        {can, Can(CanTrigger::remoteFrame, [](tCanBus& bus) { bus.id = LowestFirst(0x123, 11); }), "4041"},
        {can, Can(CanTrigger::dataFrame, [](tCanBus& bus) { bus.id = LowestFirst(0x123, 11); }), "4001"},
        {can, Can(CanTrigger::id, [](tCanBus& bus) { bus.id = LowestFirst(0x18DA00F1, 29), bus.idLength = 29; }),
         "4801"},
        {can,
         Can(CanTrigger::idAndData,
             [](tCanBus& bus) { bus.id = LowestFirst(0x124, 11), bus.data = Bits(2, 8), bus.dataBytes = 1; }),
         "5002"},
        {can,
         Can(CanTrigger::idAndData,
             [](tCanBus& bus) {
                 // The identifier is written with its lowest bit first and the data with the
                 // highest first. The length of 29 bits goes with the long identifier.
                 bus.id = LowestFirst(0x18DA00F1, 29), bus.idLength = 29, bus.data = Bits(0x55, 8), bus.dataBytes = 1;
             }),
         "5055"},
        {can, Can(CanTrigger::overload, asItIs), "1800"},
        {can, Can(CanTrigger::error, asItIs), "8800"},
        {can, Can(CanTrigger::ackError, asItIs), "8000"},
        {can, Can(CanTrigger::allErrors, asItIs), "8000"},
        {lin, Lin(LinTrigger::sync, asItIs), "5e4 861 8a3 8e2"},
        {lin, Lin(LinTrigger::id, [](tLinBus& bus) { bus.frameId = 0x22; }), "8e2"},
        {lin,
         Lin(LinTrigger::idAndData, [](tLinBus& bus) { bus.frameId = 0x21, bus.data = Bits(2, 8), bus.dataBytes = 1; }),
         "902"},
        {lin, Lin(LinTrigger::parityError, asItIs), "5e4"},
        {lin, Lin(LinTrigger::checksumError, asItIs), "6fb"},
        {uart, Uart(UartTrigger::rxStart, asItIs), "a00020"},
        {uart, Uart(UartTrigger::txStop, asItIs), "8400a0"},
        {uart, Uart(UartTrigger::rxData, [](tUartBus& bus) { bus.data = 0x42; }), "a00084"},
        {uart, Uart(UartTrigger::txData, [](tUartBus& bus) { bus.data = 0x41; }), "8400a0"},
        {uart, Uart(UartTrigger::parityError, asItIs), "a000e4"},
        {uart,
         Uart(UartTrigger::rxData,
              [](tUartBus& bus) { bus.data = 0x44, bus.dataQualifier = QualifierType::greaterThan; }),
         "a0008f"},
        {i2s, I2s(eI2sTrigger::equal, [](tI2sBus& bus) { bus.value = Bits(20, 8); }), "6014"},
        {i2s,
         I2s(eI2sTrigger::lessThan, [](tI2sBus& bus) { bus.value = Bits(0, 8), bus.channel = eI2sAudioChan::left; }),
         "60fb"},
        {i2s,
         I2s(eI2sTrigger::inRange,
             [](tI2sBus& bus) {
                 // The right channel carries 17, 1 and 2, so only 17 lies between 15 and 18; it is
                 // 11 in hex, the end of the expected word.
                 bus.rangeMin = Bits(15, 8), bus.rangeMax = Bits(18, 8), bus.channel = eI2sAudioChan::right;
             }),
         "2011"},
        {flexRay, FlexRay(eFrayTrigger::frame, [](tFlexRayBus& bus) { bus.slotId = 17; }), "4803 4804"},
        {flexRay, FlexRay(eFrayTrigger::frame, [](tFlexRayBus& bus) { bus.frameType = eFrayFrame::sync; }), "4803"},
        {flexRay, FlexRay(eFrayTrigger::frame, [](tFlexRayBus& bus) { bus.cycleBase = 0, bus.cycleRepetition = 4; }),
         "4804"},
        {flexRay, FlexRay(eFrayTrigger::error, [](tFlexRayBus& bus) { bus.error = eFrayError::headerCrc; }), "14db"},
        {flexRay, FlexRay(eFrayTrigger::event, [](tFlexRayBus& bus) { bus.event = eFrayEvent::tss; }),
         "2800 2804 2806"},
        {flexRay, FlexRay(eFrayTrigger::event, [](tFlexRayBus& bus) { bus.event = eFrayEvent::fesDts; }), "1800"},
        {flexRay, FlexRay(eFrayTrigger::event, [](tFlexRayBus& bus) { bus.event = eFrayEvent::bss, bus.bssSlot = 19; }),
         "2804 5000"},
        {m1553, M1553(eM1553Trigger::commandStart, asItIs), "900"},
        {m1553, M1553(eM1553Trigger::dataStop, asItIs), "411 643"},
        {m1553, M1553(eM1553Trigger::rta, [](tM1553Bus& bus) { bus.rta = 2; }), "710"},
        {m1553, M1553(eM1553Trigger::rtaAndBits, [](tM1553Bus& bus) { bus.data = "XXXX1000011"; }), "543"},
        {m1553, M1553(eM1553Trigger::parityError, asItIs), "411"},
        {m1553, M1553(eM1553Trigger::syncError, asItIs), "100"},
        {a429, A429(eA429Trigger::wordStart, asItIs), "4d 4e 4f 50"},
        {a429, A429(eA429Trigger::label, [](tA429Bus& bus) { bus.label = 0116; }), "4e"},
        {a429, A429(eA429Trigger::labelRange, [](tA429Bus& bus) { bus.labelMin = 0116, bus.labelMax = 0117; }),
         "4e 4f"},
        {a429,
         A429(eA429Trigger::labelAndBits,
              [](tA429Bus& bus) { bus.data = "XX" + LowestFirst(0x6ABCD, 19) + "XX", bus.sdi = "01", bus.ssm = "11"; }),
         "2003"},
        {a429, A429(eA429Trigger::parityError, asItIs), "2800"},
        {a429, A429(eA429Trigger::all1Bits, asItIs), ""},
    };
    // With two ASICs; with one, where the FPGA triggers on SPI; on channels that are shown upside down; and by the
    // second decoder of each protocol, while the first one decodes the same lines.
    const struct {
        std::string model;
        bool inverted, isSecond;
    } instruments[] = {
        {"", false, false}, {"model entry channels=4", false, false}, {"", true, false}, {"", false, true}};
    for (const auto& [model, inverted, isSecond] : instruments) {
        CAPTURE(model);
        CAPTURE(inverted);
        CAPTURE(isSecond);
        // One instrument runs the whole table, so each case has to replace the line, the levels
        // and both buses of the case before.
        tBusInstrument instrument(model);
        for (const auto& c : cases) {
            CAPTURE(c.line);
            instrument.Plug(c.line, inverted);
            const tSerialBusConfig config = inverted ? Inverted(c.config) : c.config;
            const bool isAlone = config.mode == eSerialDecodeMode::i2s || config.mode == eSerialDecodeMode::spi;
            if (isSecond && isAlone) continue;  // only one bus may be one
            // Both decoders get the same lines, but only the second may trigger. A trigger at the
            // right place then shows that the second one works by itself.
            tSerialBusConfig decoding = config;
            decoding.triggers = false;
            isSecond ? tBusInstrument::Configure(decoding, config) : tBusInstrument::Configure(config);
            const std::string words = instrument.WordsAtTriggers(c.lane, instrument.BusPeriod());
            // Without expected words the call above has still checked that the triggers came.
            if (!c.next.empty()) CHECK(words == c.next);
        }
    }
}

TEST_CASE("settings of a bus become the numbers that its decoder counts with") {
    tBusInstrument instrument;
    // The registers are read from the slave ASIC.
    const auto asic = [](reg::Asic id) { return Hoskar().ReadRef(slaveAsic, id); };
    const auto fpga = [](reg::Fpga id) { return Fpga().ReadReg(id); };
    const auto check = [](std::initializer_list<std::pair<std::uint32_t, std::uint32_t>> values) {
        for (const auto& [is, wanted] : values) CHECK(is == wanted);
    };

    tBusInstrument::Configure(
        I2c(SerialI2CTrigType::read7, [](tI2cBus& bus) { bus.address = 0x50; }),
        Can(CanTrigger::idAndData, [](tCanBus& bus) { bus.bitRate = 500000, bus.dataBytes = 8; }));
    // The address byte is 0x50 with the read bit, 0xA1, and starts at bit 9: 0xA1 << 9 is 0x14200.
    // The second number is the mask, which covers these eight bits and the one below them.
    check({{asic(reg::serI2C1trgPhLd1), 0x14200}, {asic(reg::serI2C1trgEnLd1), 0x1FF00}});
    // A bit at 500,000 per second lasts 2 us, and 398 fits a count of 200 in a microsecond, less
    // 2. The SPI timeout of 1 us below gives 198 in the same way.
    check({{asic(reg::serCAN1div), 398}, {asic(reg::serCAN1pre), 99}, {asic(reg::serCAN1cntrl2), 82}});
    CHECK(DecodeSetup().BusesSetUp() == 2);

    for (const int width : {12, 13}) {
        const auto set = [width](tSpiBus& bus) {
            bus.wordSize = width, bus.frame = SpiFrameType::timeout, bus.timeout = 1e-6;
        };
        tBusInstrument::Configure(Spi(set), Can(CanTrigger::id, asItIs));
        // The register holds half the width, and a flag adds the odd bit: 12 is 2 * 6 and 13 is 2
        // * 6 + 1.
        CHECK(reg::spi::wordBits.Of(asic(reg::serSPI1cntrl1)) == 6);
        CHECK(((asic(reg::serSPI1cntrl1) & reg::spi::oddWidth) != 0) == (width == 13));
        CHECK(asic(reg::serSPI1timeout) == 198);
    }
    CHECK(DecodeSetup().BusesSetUp() == 4);  // three lines

    tBusInstrument::Configure(A429(eA429Trigger::wordStart, asItIs), Uart(UartTrigger::rxData, [](tUartBus& bus) {
                                  bus.data = 255, bus.dataQualifier = QualifierType::greaterThan;  // there is none
                              }));
    constexpr std::uint32_t times[] = {280, 720, 850, 1150, 1050, 3500};
    // The six times lie in registers that follow one another, so their order in the list counts.
    for (int i = 0; i < 6; ++i) CHECK(fpga(reg::fpga::a429Time1 + i) == times[i]);
    // A bit at 100,000 per second lasts 10 us, and 998 fits a count of 100 in a microsecond, less
    // 2; the preset is about half of it.
    check({{fpga(reg::fpga::uartDivider), 998}, {fpga(reg::fpga::uartPreset), 501}});
    // No byte is greater than 255. The comparison must not turn round, and the value's eight bits
    // must be 0.
    CHECK((fpga(reg::fpga::uartTrigControl) & (reg::uart::turnsRound | 0xFF)) == 0);

    // Without a second I2S decoder the bus stays without one.
    tBusInstrument::Configure(I2s(eI2sTrigger::equal, asItIs), I2s(eI2sTrigger::equal, asItIs));
    // An output equal to a fresh one means that no decoder was given to the second bus.
    CHECK(DecodeSetup().buses[1].output == tDecoderOutput{});
    // Two empty configurations release what the earlier ones had set up, which the count and the
    // page below show.
    tBusInstrument::Configure({});
    CHECK(DecodeSetup().BusesSetUp() == 0);
    CHECK(FpgaSerialPage().find("bus4 select = UART In Reset") != std::string::npos);
}

TEST_CASE("the status pages tell in words how the buses are wired") {
    tBusInstrument instrument;
    // CAN is decoded in the slave ASIC and UART in the FPGA, so the pages have to describe both
    // kinds of decoder and both ways to the trigger.
    tBusInstrument::Configure(Can(CanTrigger::ackError, asItIs), Uart(UartTrigger::rxStart, asItIs));
    const std::string decoders = SerialMgr().StatusPage(), ways = SerialRouting().DumpRoutingTables();
    for (const char* text : {"CAN1(Slave Hoskar)", "All ack errors", "serCAN1div", "UART (FPGA)1", "txSrcSel"}) {
        CAPTURE(text);
        CHECK(decoders.find(text) != std::string::npos);
    }
    // The parts must match with their blanks, so a change of the columns shows up here too.
    for (const char* text : {"CAN(1)      : D0", "Serial Port 1 : H Enabled", "Sel 2 : EXT BUS 2", "Sel 1 : CAN(1)"}) {
        CAPTURE(text);
        CHECK(ways.find(text) != std::string::npos);
    }
}
