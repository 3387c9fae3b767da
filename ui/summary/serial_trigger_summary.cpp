// What of a serial bus triggers, in words.

#include "runtime/number_text.h"
#include "settings/serial/protocols.h"
#include "settings/serial/serial_controls.h"
#include "ui/menus/bus_values.h"
#include "ui/summary/summary_text.h"

namespace orvista {
namespace {

using namespace ctrl;
using enum eCompared;

// Sets the words that follow under the first line, five blanks in. Text that begins with it, as
// Spi's does, also tells DescribeTrigger to put no comma after the trigger mode.
constexpr const char* nextLine = "\n     ";

// "1011 0100 "
std::string Grouped(const std::string& bits) {
    std::string text;
    // The last group may be short, as substr stops at the end. A blank follows only full groups,
    // the last one included: eight bits give "1011 0100 " and six give "1011 01".
    for (std::size_t at = 0; at < bits.size(); at += 4) {
        text += bits.substr(at, 4);
        if (at + 4 <= bits.size()) text += ' ';
    }
    return text;
}

// The lowest bit comes first in the setting, the highest one in the text: "101 1010 0011".
std::string GroupedFromLowest(const std::string& bits, int count) {
    std::string text;
    // Runs from count - 1 down to 0, so the string must hold at least count characters. The blank
    // comes after a position divisible by four, which lines the groups up with the lowest bit: 11
    // bits fall into 3, 4 and 4.
    for (int bit = count; bit-- > 0;) {
        text += bits[std::size_t(bit)];
        if (bit % 4 == 0 && bit > 0) text += ' ';
    }
    return text;
}
// Both ends belong to the piece, and it comes out reversed: 0 and 1 give two characters, the one
// at 1 ahead of the one at 0. The string must be longer than last.
std::string FromLowest(const std::string& bits, int first, int last) {
    std::string text;
    for (int bit = last; bit >= first; --bit) text += bits[std::size_t(bit)];
    return text;
}

// A setting's value on one of the buses.
class cBusWords {
public:
    explicit cBusWords(int bus) : mBus(bus) {}

    // Hands on mBus, as the default mux would describe the current bus instead of this one.
    std::string Items(std::initializer_list<tSummaryItem> items) const { return SummaryItems(items, mBus); }
    // "Clk 1, Clk Lvl 0.0V"
    std::string Line(const char* name, const cEnumCtrl<eChanId>& source, const char* level) const {
        // SummaryLevel brings its own comma and is empty for a source without a level, so no comma
        // is left hanging.
        return Items({{name, source}}) + SummaryLevel(source.Get(mBus), level);
    }

    // "ID 17", and "ID All" for the value that stands for all.
    std::string NumberOrAll(const char* name, const cI32Ctrl& number, int all) const {
        // The caller names the value that means all, as it differs from setting to setting:
        // FlexRay passes 1, -1 and 0.
        return number.Get(mBus) == all ? std::string(name) + " All" : Items({{name, number}});
    }
    // One of the usual rates, or the user's, as the softkeys write them.
    std::string Rate(const cCtrl& choice, bool isUsers, const cI32Ctrl& userRate) const {
        // The caller decides whether the rate is the user's, because UART keeps its choice in
        // another enum than CAN and LIN. In that case the number itself is written in place of the
        // choice's name.
        return "Baud Rate " + (isUsers ? userRate.FormatValue(summaryText, -1, mBus) : SummaryValueText(choice, mBus));
    }

    // "Addr 0x50"; 0xXX is any.
    std::string Hex(const char* name, const cI32Ctrl& value, int digits = 2) const {
        return std::string(name) + " " + HexOrAny(value.Get(mBus), digits);
    }

    std::string I2c() const {
        const SerialI2CTrigType trigger = i2cTrig.Get(mBus);
        std::string text = Line("Clk", i2cClkSrc, "Clk Lvl") + ", " + Line("Data", i2cDataSrc, "Data Lvl") + "\n" +
                           Items({{"Trigger On", i2cTrig}});
        // Ten bits reach up to 0x3FF and need three hex digits; a seven-bit address ends at 0x7F
        // and fits in two.
        if (Compares(trigger, address)) text += ", " + Hex("Addr", i2cAddr, Compares(trigger, tenBits) ? 3 : 2);
        // Here the comparison becomes part of the label, and the method ends before Data1 and
        // Data2. The temporary string behind c_str() lives until the whole expression is done, and
        // Hex has copied the name by then.
        if (Compares(trigger, qualifier))
            return text + ", " + Hex(("Data " + SummaryValueText(i2cDataQual, mBus)).c_str(), i2cData);
        if (Compares(trigger, data)) text += ", " + Hex("Data1", i2cData);
        return Compares(trigger, secondByte) ? text + ", " + Hex("Data2", i2cData2) : text;
    }

    std::string Spi() const {
        // A frame found by timeout is described by that time; the other kinds of frame are
        // described by their source and its level.
        const bool isTimed = spiFrame.Get(mBus) == SpiFrameType::timeout;
        // Starts on a new line, so that each signal has a line of its own below the mode. The data
        // lengths count characters of the bit pattern, one for each bit: a length of 8 keeps the
        // first eight and shows them as two groups. A length beyond the end of the pattern just
        // gives the whole pattern.
        return nextLine + Items({{"Clk", spiClkSrc}, {"Pol", spiClkPolarity}}) +
               SummaryLevel(spiClkSrc.Get(mBus), "Clk Lvl") + nextLine + Line("MOSI", spiMosiSrc, "MOSI Lvl") +
               nextLine + Line("MISO", spiMisoSrc, "MISO Lvl") + nextLine + Items({{"Frame", spiFrame}}) + ", " +
               (isTimed ? Items({{"Timeout", spiTimeout}}) : Line("Src", spiFrameSrc, "Lvl")) + nextLine +
               "MOSI Data " + Grouped(spiData.Get(mBus).substr(0, std::size_t(spiMosiDataLength.Get(mBus)))) +
               nextLine + "MISO Data " +
               Grouped(spiMisoData.Get(mBus).substr(0, std::size_t(spiMisoDataLength.Get(mBus))));
    }

    // The text grows in steps, and each step returns when the trigger compares no more. The data
    // step lies behind the address step, so data is written only for a trigger that compares the
    // address, too.
    std::string Can() const {
        const CanTrigger trigger = canTrig.Get(mBus);
        std::string text = Line("Source", canSrc, "Level") + "\n" + Items({{"Trigger On", canTrig}}) + ", " +
                           Rate(canBitRate, canBitRate.Get(mBus) == BitRateSelect::user, canUserBitRate) + ", " +
                           Items({{"Smpl Pt", canSampleLocation}});
        if (!Compares(trigger, address)) return text;
        // The setting holds the lowest bit first, so an 11-bit ID is read from positions 0 to 10
        // of the same string that serves 29 bits.
        const int bits = canAddrMode.Get(mBus) == CanAddrMode::bits29 ? 29 : 11;
        text +=
            "\n" + Items({{"Extended ID", canAddrMode}}) + ", CAN ID = " + GroupedFromLowest(canAddr.Get(mBus), bits);
        if (!Compares(trigger, data)) return text;
        // The length counts bytes here, not bits as with SPI: 2 bytes keep 16 characters. The data
        // is grouped from the front and not turned round as the ID is.
        return text + "\nCAN Data = " + Grouped(canData.Get(mBus).substr(0, std::size_t(8 * canDataBytes.Get(mBus))));
    }

    std::string Lin() const {
        const std::string text = Line("Source", linSrc, "Lvl") + "\n" + Items({{"Trig On", linTrig}});
        // What follows depends on the trigger, and there is no default: a compiler that checks
        // switches over enums can point out a value nobody has described.
        switch (linTrig.Get(mBus)) {
            case LinTrigger::sync:
                return text + ", " + Rate(linBitRate, linBitRate.Get(mBus) == BitRateSelect::user, linUserBitRate) +
                       ", " +
                       Items({{"Smpl Pt", linSampleLocation}, {"Standard", linStandard}, {"Sync Break", linSyncBreak}});
            // Has the same settings as sync plus the ID, with Sync Break moved to a line of its
            // own. The comma ahead of nextLine closes the line before it.
            case LinTrigger::id:
                return text + ", " + Hex("Frame Id", linFrameId) + ", " +
                       Rate(linBitRate, linBitRate.Get(mBus) == BitRateSelect::user, linUserBitRate) + ", " +
                       Items({{"Smpl Pt", linSampleLocation}, {"Standard", linStandard}}) + ", " + nextLine +
                       Items({{"Sync Break", linSyncBreak}});
            // The rate and sample point are left out here. The data is one unbroken run of bits, 8
            // for each byte: 4 bytes keep 32 characters.
            case LinTrigger::idAndData:
                return text + ", " + Hex("Frame Id", linFrameId) + ", " + Items({{"Data Bytes", linDataBytes}}) +
                       ", Data " + linData.Get(mBus).substr(0, std::size_t(8 * linDataBytes.Get(mBus)));
            case LinTrigger::error:
            case LinTrigger::parityError:
            case LinTrigger::checksumError:
                break;
        }
        return text;
    }

    std::string FlexRay() const {
        const std::string text = Items({{"Source", frayEventSrc}, {"Trig on", frayTrig}}) + "\n";
        switch (frayTrig.Get(mBus)) {
            // Each number has its own mark for all. A repetition of 1 is every cycle, the base
            // uses -1 because 0 is a real cycle, and the ID uses 0 because frame IDs start at 1.
            case eFrayTrigger::frame:
                return text + NumberOrAll("CycleCntRep", frayCycleCntRep, 1) + ", " +
                       NumberOrAll("CycleCntBase", frayCycleCntBase, -1) + ", " + Items({{"Type", frayFrameType}}) +
                       ", " + NumberOrAll("ID", fraySlotId, 0);
            case eFrayTrigger::error:
                return text + Items({{"Error", frayError}});
            // Only the bss event is tied to an ID; for the others the type of event says it all.
            case eFrayTrigger::event:
                return text + Items({{"Event", frayEvent}}) +
                       (frayEvent.Get(mBus) == eFrayEvent::bss ? ", " + NumberOrAll("ID", frayEventBssSlotHigh, 0)
                                                               : "");
            case eFrayTrigger::time:
            case eFrayTrigger::frameAndTime:
            case eFrayTrigger::frameAndError:
            case eFrayTrigger::timeAndError:
            case eFrayTrigger::frameTimeError:
                break;
        }
        return text;
    }

    std::string Uart() const {
        const std::string text = Line("Rx", uartRxSrc, "Lvl") + ", " + Line("Tx", uartTxSrc, "Lvl") + "\n" +
                                 Items({{"Bits", uartDataLength}, {"Parity", uartParity}}) + ", " +
                                 Rate(uartBitRate, uartBitRate.Get(mBus) == UartBitRateSelect::user, uartUserBitRate) +
                                 ", " + Items({{"Polarity", uartPolarity}, {"Bit Order", uartBitOrder}}) + "\n" +
                                 Items({{"Trigger on", uartTrig}});
        const UartTrigger trigger = uartTrig.Get(mBus);
        // A trigger that compares no burst ends here, with the bus settings and the trigger's
        // name. The code below needs the data only for some of the others.
        if (!Compares(trigger, burst)) return text;
        // The base chosen for the trigger decides how the character is written; the comparison
        // then stands between the word Data and this text.
        const std::string character = CharacterText(uartData.Get(mBus), uartTrigBase.Get(mBus));
        // Data and burst are separate parts that bring their own commas. A burst count of 0 reads
        // "Burst Off", and the idle time is left out along with it.
        return text + (Compares(trigger, data) ? ", " + Items({{"Data", uartDataQual}}) + " " + character : "") + ", " +
               (uartBurstCnt.Get(mBus) > 0 ? Items({{"Burst", uartBurstCnt}}) : "Burst Off") +
               (uartBurstCnt.Get(mBus) > 0 ? ", " + Items({{"Idle", uartIdleTime}}) : "");
    }

    std::string I2s() const {
        // Ends with a comma and a blank, so each case below adds its values without one.
        const std::string text = Line("Clk", i2sSclkSrc, "Clk Lvl") + ", " + Line("Word", i2sWsSrc, "Word Lvl") + ", " +
                                 Line("Data", i2sSdataSrc, "Data Lvl") + "\n" +
                                 Items({{"Word Size", i2sTxWordSize},
                                        {"Receiver", i2sRxWordSize},
                                        {"Alignment", i2sDataAlign},
                                        {"WS Low", i2sWsPolarity},
                                        {"SCLK Slope", i2sSclkPolarity}}) +
                                 "\n" + Items({{"Audio", i2sAudioChan}}) + ", " + SummaryValueText(i2sTrig, mBus) +
                                 ", ";
        // All patterns are cut to the same trigger word size, so the two limits of a range are
        // written with equally many bits. A size of 8 keeps the first 8 characters.
        const auto word = [&](const cStringCtrl& bits) {
            return bits.Get(mBus).substr(0, std::size_t(i2sTrigWordSize.Get(mBus)));
        };
        // Ranges and edges are written with the two limits; the remaining cases share the single
        // data word at the end, as the name of the comparison already stands in text.
        switch (i2sTrig.Get(mBus)) {
            case eI2sTrigger::inRange:
                return text + "> " + word(i2sRangeMin) + ", < " + word(i2sRangeMax);
            case eI2sTrigger::outOfRange:
                return text + "< " + word(i2sRangeMin) + ", > " + word(i2sRangeMax);
            // The two limits keep arming and triggering apart: the value must have been at or
            // below the lower one before reaching the upper one counts. Decreasing is the mirror
            // image.
            case eI2sTrigger::increasing:
                return text + "Trigger >= " + word(i2sRangeMax) + ", Armed <= " + word(i2sRangeMin);
            case eI2sTrigger::decreasing:
                return text + "Trigger <= " + word(i2sRangeMin) + ", Armed >= " + word(i2sRangeMax);
            case eI2sTrigger::equal:
            case eI2sTrigger::notEqual:
            case eI2sTrigger::lessThan:
            case eI2sTrigger::greaterThan:
            case eI2sTrigger::error:
                break;
        }
        return text + "Data " + word(i2sData);
    }

    std::string M1553() const {
        const std::string text = Line("Source", m1553InputLow, "Lvl") + "\n" + Items({{"Trig On", m1553Trigger}});
        // Address and data are asked for separately, so either part can follow without the other.
        const eM1553Trigger trigger = m1553Trigger.Get(mBus);
        return text + (Compares(trigger, address) ? ", " + Hex("RTA", m1553Rta) : "") +
               (Compares(trigger, data) ? ", " + Items({{"11 Bits", m1553Data}}) : "");
    }

    std::string A429() const {
        const std::string text = Line("Source", a429Src, "Lvl") + "\n" + Items({{"Trig On", a429Trigger}});
        const eA429Trigger trigger = a429Trigger.Get(mBus);
        // A range comes first, because it is written with two labels of its own and not with the
        // single one used below.
        if (Compares(trigger, range))
            return text + ", Label Min(octal) " + A429Label(a429LabelMin.Get(mBus)) + ", Label Max(octal) " +
                   A429Label(a429LabelMax.Get(mBus));
        if (!Compares(trigger, address)) return text;
        const std::string label = A429Label(a429Label.Get(mBus));
        // BitsOfA429 begins with its own comma, so it is joined on directly.
        return Compares(trigger, data) ? text + ", Label " + label + BitsOfA429() : text + ", Label(octal) " + label;
    }

private:
    // Writes the bits between the label and the parity bit, 23 in all, as the format divides them:
    // 2 + 19 + 2, 21 + 2, or 23 in one piece. The settings hold the lowest bit first.
    std::string BitsOfA429() const {
        const std::string data = a429Data.Get(mBus);
        const std::string ssm = ", SSM " + FromLowest(a429Ssm.Get(mBus), 0, 1);
        switch (a429Format.Get(mBus)) {
            case eA429Format::labelSdiDataSsm:
                // Data starts at position 2 because the two bits below it are written from the SDI
                // setting: 2 to 20 are 19 bits.
                return ", SDI " + FromLowest(a429Sdi.Get(mBus), 0, 1) + ", Data " + FromLowest(data, 2, 20) + ssm;
            case eA429Format::labelDataSsm:
                return ", Data " + FromLowest(data, 0, 20) + ssm;
            case eA429Format::labelData:
                break;
        }
        // Without SDI and SSM the data takes their places, too, so the setting must hold at least
        // 23 characters.
        return ", Data " + FromLowest(data, 0, 22);
    }

    // Counts from 0 and goes into each Get and each summary function, so that one object never
    // mixes two buses.
    int mBus;
};

// The rows below hold plain functions without arguments, so the bus is a template argument and
// each bus gets a function of its own.
template <int bus>
std::string Describe() {
    const cBusWords words(bus);
    switch (serialDecodeMode.Get(bus)) {
        case eSerialDecodeMode::i2c:
            return words.I2c();
        case eSerialDecodeMode::spi:
            return words.Spi();
        case eSerialDecodeMode::can:
            return words.Can();
        case eSerialDecodeMode::lin:
            return words.Lin();
        case eSerialDecodeMode::flexRay:
            return words.FlexRay();
        case eSerialDecodeMode::uart:
            return words.Uart();
        case eSerialDecodeMode::i2s:
            return words.I2s();
        case eSerialDecodeMode::m1553:
            return words.M1553();
        case eSerialDecodeMode::a429:
            return words.A429();
        // A bus that is switched off has no condition, and DescribeTrigger then writes the mode
        // alone.
        case eSerialDecodeMode::off:
            break;
    }
    return "";
}

// DescribeTrigger finds these rows by the trigger mode. Modes count from 1 and buses from 0, so
// serial1 belongs to bus 0.
const cTriggerWords words({{eTrigMode::serial1, {Describe<0>}},
                           {eTrigMode::serial2, {Describe<1>}},
                           {eTrigMode::serial3, {Describe<2>}},
                           {eTrigMode::serial4, {Describe<3>}}});

}  // namespace
}  // namespace orvista
