#include <algorithm>

#include "controls/engine.h"
#include "hardware/serial/serial_manager.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/control_bridge.h"
#include "remote/commands/serial_patterns.h"
#include "remote/commands/serial_values.h"
#include "remote/commands/setup_query_lists.h"
#include "remote/commands/shown_sources.h"
#include "remote/engine/happening_reports.h"
#include "settings/serial/bus_routines.h"
#include "settings/serial/serial_controls.h"
#include "settings/ui/ui_controls.h"

// The header's number says which bus is meant; its settings hold a value for each.

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;
using enum Happening;

Happening setShown(RemoteCall& call) {
    return SetSourceShown(eChanId::ser1 + call.suffix(0), call.value(0));
}
Happening isShown(RemoteCall& call) {
    bool on = false;
    const Happening result = IsSourceShown(eChanId::ser1 + call.suffix(0), on);
    call.answer(on);
    return result;
}

// --- Bit rates: a few fixed ones, and the user's

template <auto& rate, cI32Ctrl& userRate>
Happening setUserRate(RemoteCall& call) {
    using eRate = decltype(rate.Get());
    const int bus = call.suffix(0);
    if (!rate.IsPresent()) return hardwareMissing;
    rate.Set(eRate::user, bus);
    return SetSetting(userRate, call.parameter(0), bus);
}
template <auto& rate, cI32Ctrl& userRate>
Happening bitRate(RemoteCall& call) {
    ResolveCtrlSys();
    const int bus = call.suffix(0), fixed = BitsPerSecond(rate.Get(bus));
    if (fixed == 0) return AnswerSetting(call, userRate, bus);
    call.answer(std::to_string(fixed));
    return success;
}

// The fastest one is beyond what users can set.
Happening setCanRate(RemoteCall& call) {
    constexpr int fastest = 5000000, usersFastest = 4000000;
    if (call.number(0) == fastest) {
        canBitRate.Set(BitRateSelect::b5M, call.suffix(0));
        return success;
    }
    if (call.number(0) > usersFastest) return RefusalBecause(dataOutOfRange, "It can be up to 4000000, or 5000000 b/s");
    return setUserRate<canBitRate, canUserBitRate>(call);
}
Happening setUartRate(RemoteCall& call) {
    constexpr int fastest = 10000000;
    if (call.number(0) != fastest) return setUserRate<uartBitRate, uartUserBitRate>(call);
    uartBitRate.Set(UartBitRateSelect::b10_0000M, call.suffix(0));
    return success;
}

constexpr BitRateSelect flexRayRates[] = {BitRateSelect::b2_5M, BitRateSelect::b5M, BitRateSelect::b10M};

// The next one that is as fast.
Happening setFlexRayRate(RemoteCall& call) {
    const auto isFastEnough = [&](BitRateSelect rate) { return BitsPerSecond(rate) >= call.number(0); };
    const auto* const found = std::ranges::find_if(flexRayRates, isFastEnough);
    if (found == std::end(flexRayRates))
        return RefusalBecause(dataOutOfRange, "It can be 2500000, 5000000, 10000000 b/s");
    frayBitRate.Set(*found, call.suffix(0));
    return success;
}
Happening flexRayRate(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(std::to_string(BitsPerSecond(frayBitRate.Get(call.suffix(0)))));
    return success;
}

// --- Where in a bit it is sampled, in percent; by the setting's values

constexpr float samplePoints[] = {60, 62.5, 68, 70, 75, 80, 87.5};

template <cEnumCtrl<SampleLocation>& location>
Happening setSamplePoint(RemoteCall& call) {
    const auto* const found = std::ranges::find(samplePoints, static_cast<float>(call.number(0)));
    if (found == std::end(samplePoints))
        return RefusalBecause(dataOutOfRange, "It can be 60, 62.5, 68, 70, 75, 80, 87.5 %");
    location.Set(SampleLocation(found - samplePoints), call.suffix(0));
    return success;
}
template <cEnumCtrl<SampleLocation>& location>
Happening samplePoint(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(samplePoints[int(location.Get(call.suffix(0)))]);
    return success;
}

// A break of at least so many bits.
constexpr int shortestBreak = 11, breaks = 3;
Happening setSyncBreak(RemoteCall& call) {
    const int choice = static_cast<int>(call.number(0)) - shortestBreak;
    if (choice < 0 || choice >= breaks) return RefusalBecause(dataOutOfRange, "It can be 11, 12, 13 bits");
    linSyncBreak.Set(SyncBreakLengthSelect(choice), call.suffix(0));
    return success;
}
Happening syncBreak(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(shortestBreak + int(linSyncBreak.Get(call.suffix(0))));
    return success;
}

// --- Bit patterns

tNotations linNotations = allDecimal, i2sNotations = allDecimal;

const tSerialPattern canId{.setting = canAddr, .field = [](int) { return tField{0, 29, true}; }};
const tSerialPattern canBytes{.setting = canData, .field = [](int bus) {
                                  return tField{0, 8 * canDataBytes.Get(bus)};
                              }};
const tSerialPattern linBytes{.setting = linData,
                              .field =
                                  [](int bus) {
                                      return tField{0, 8 * linDataBytes.Get(bus)};
                                  },
                              .notations = linNotations.data()};
const tSerialPattern mosiBits{.setting = spiData, .field = [](int bus) {
                                  return tField{0, spiMosiDataLength.Get(bus)};
                              }};
const tSerialPattern misoBits{.setting = spiMisoData, .field = [](int bus) {
                                  return tField{0, spiMisoDataLength.Get(bus)};
                              }};
const tSerialPattern i2sWord{.setting = i2sData,
                             .field =
                                 [](int bus) {
                                     return tField{0, i2sTrigWordSize.Get(bus)};
                                 },
                             .notations = i2sNotations.data(),
                             .condition = [](int bus) { return i2sTrig.Get(bus); }};
const tSerialPattern m1553Bits{.setting = m1553Data, .field = [](int) { return tField{0, 11}; }, .onlyBits = true};
const tSerialPattern a429Bits{
    .setting = a429Data, .field = [](int bus) { return A429DataField(a429Format.Get(bus)); }, .onlyBits = true};
const tSerialPattern a429SdiBits{.setting = a429Sdi, .field = A429PairField, .onlyBits = true, .isExact = true};
const tSerialPattern a429SsmBits{.setting = a429Ssm, .field = A429PairField, .onlyBits = true, .isExact = true};

// --- Ranges

Happening setLabelRange(RemoteCall& call) {
    int lowest = 0, highest = 0;
    Happening result = ReadBitsOrAny(call.parameter(0), lowest);
    if (result == success) result = ReadBitsOrAny(call.parameter(1), highest);
    if (result != success) return result;
    if (!a429LabelMin.IsPresent()) return hardwareMissing;
    a429LabelMin.Set(lowest, call.suffix(0));
    a429LabelMax.Set(highest, call.suffix(0));
    return success;
}
Happening labelRange(RemoteCall& call) {
    return AnswerPair(call, a429LabelMin, a429LabelMax);
}

Happening setI2sRange(RemoteCall& call) {
    ResolveCtrlSys();
    return SetSignedRange(call, i2sRangeMinDecimal, i2sRangeMaxDecimal, i2sTrigWordSize.Get(call.suffix(0)));
}
Happening i2sRange(RemoteCall& call) {
    return AnswerPair(call, i2sRangeMinDecimal, i2sRangeMaxDecimal);
}

// --- Frames that passed, also while the instrument is stopped

template <auto counters, auto count>
Happening frameCount(RemoteCall& call) {
    if (!serialDecodeMode.IsPresent()) return hardwareMissing;
    ResolveCtrlSys();  // the decoder may just have been set up
    call.answer((SerialMgr().*counters)(call.suffix(0)).*count);
    return success;
}

Happening canTotal(RemoteCall& call) {
    ResolveCtrlSys();
    const tCanCounts counts = SerialMgr().GetCanCounters(call.suffix(0));
    call.answer(counts.frames + counts.overloads + counts.errors);
    return success;
}
Happening canLoad(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(static_cast<float>(LoadInPercent(SerialMgr().GetCanLoad(call.suffix(0)))));
    return success;
}
// The decoder doesn't count them.
Happening flexRayErrors(RemoteCall& call) {
    call.answer(0);
    return success;
}

// --- The rows

constexpr Parameter rate = Integer.in(bitsPerSecond);

// A setting stands behind those that decide what it can be: ":SBUS<n>?" answers them in this order.
constexpr CommandRow serialBusRows[] = {
    {":SBUS<n>:A429:AUTosetup", control(a429AutoSet), none},
    {":SBUS<n>:A429:BASe", control(a429Base), "How the list and the rows show the data."},
    {":SBUS<n>:A429:BAUDrate", set(setUserRate<a429Speed, a429BitRate>, rate), get(bitRate<a429Speed, a429BitRate>),
     "The bit rate for `SPEed` USER; other speeds answer theirs."},
    {":SBUS<n>:A429:COUNt:ERRor", none, get(frameCount<&cPellinSerialMgr::GetA429Counters, &tA429Counts::errors>),
     "How many faulty words the decoder has counted."},
    {":SBUS<n>:A429:COUNt:RESet", control(a429CountReset), none},
    {":SBUS<n>:A429:COUNt:WORD", none, get(frameCount<&cPellinSerialMgr::GetA429Counters, &tA429Counts::words>),
     "How many words the decoder has counted."},
    {":SBUS<n>:A429:FORMat", control(a429Format)},
    {":SBUS<n>:A429:SIGNal", control(a429SigType)},
    {":SBUS<n>:A429:SOURce", control(a429Src), "The channel that sees the bus."},
    {":SBUS<n>:A429:SPEed", control(a429Speed), "HIGH: 100 kb/s. LOW: 12.5 kb/s. USER: as `BAUDrate` says."},
    {":SBUS<n>:A429:TRIGger:TYPE", control(a429Trigger),
     "What triggers: a word's start or end, a label, one with the bits of `PATTern` (LABELBITS), one of `RANGe`, "
     "errors, or any bit, which draws an eye."},
    {":SBUS<n>:A429:TRIGger:LABel", set(setValueOrAny<a429Label>, numberOrBits), control(a429Label),
     "The label, 0 to 255, or in octal: `\"0377\"`. -1 or `\"0xXX\"`: any."},
    {":SBUS<n>:A429:TRIGger:PATTern:DATA", setPattern<a429Bits>, pattern<a429Bits>,
     "The data bits for LABELBITS: 23, 21 or 19 of them, as `FORMat` says."},
    {":SBUS<n>:A429:TRIGger:PATTern:SDI", setPattern<a429SdiBits>, pattern<a429SdiBits>,
     "The two bits of SDI for LABELBITS."},
    {":SBUS<n>:A429:TRIGger:PATTern:SSM", setPattern<a429SsmBits>, pattern<a429SsmBits>,
     "The two bits of SSM for LABELBITS."},
    {":SBUS<n>:A429:TRIGger:RANGe", set(setLabelRange, numberOrBits, numberOrBits), get(labelRange),
     "For LABELRANGE: the lowest and the highest label."},
    {":SBUS<n>:CAN:COUNt:ERRor", none, get(frameCount<&cPellinSerialMgr::GetCanCounters, &tCanCounts::errors>),
     "How many error frames the decoder has counted."},
    {":SBUS<n>:CAN:COUNt:OVERload", none, get(frameCount<&cPellinSerialMgr::GetCanCounters, &tCanCounts::overloads>),
     "How many overload frames the decoder has counted."},
    {":SBUS<n>:CAN:COUNt:RESet", control(canCountReset), none},
    {":SBUS<n>:CAN:COUNt:TOTal", none, get(canTotal), "How many frames of all kinds the decoder has counted."},
    {":SBUS<n>:CAN:COUNt:UTILization", none, get(canLoad), "How much of the time the bus is busy, in percent."},
    {":SBUS<n>:CAN:SAMPlepoint", set(setSamplePoint<canSampleLocation>, Real), get(samplePoint<canSampleLocation>),
     "Where in a bit its level is read, in percent."},
    {":SBUS<n>:CAN[:SIGNal]:BAUDrate", set(setCanRate, rate), get(bitRate<canBitRate, canUserBitRate>),
     "How many bits come in a second."},
    {":SBUS<n>:CAN[:SIGNal]:DEFinition", control(canSignal)},
    {":SBUS<n>:CAN:SOURce", control(canSrc), "The channel that sees the bus."},
    {":SBUS<n>:CAN:TRIGger", control(canTrig),
     "What triggers. SOF: each frame. DATA, RTR and ID: data frames, remote frames or both, with the identifier "
     "`PATTern:ID`, and any data. PAYLoad: data frames that also have the bytes of `PATTern:DATA`, and no others. "
     "ERRor: error frames; ALLerrors: these and all other errors."},
    {":SBUS<n>:CAN:TRIGger:PATTern:DATA:LENGth", control(canDataBytes),
     "How many bytes the frame has, 1 to 8. Set it before the bytes."},
    {":SBUS<n>:CAN:TRIGger:PATTern:DATA", setPattern<canBytes>, pattern<canBytes>,
     "The bytes for PAYLoad: `\"0xDEAD\"` after `DATA:LENGth 2`."},
    {":SBUS<n>:CAN:TRIGger:PATTern:ID:MODE", control(canAddrMode), "Identifiers of 11 (STD) or 29 bits (EXT)."},
    {":SBUS<n>:CAN:TRIGger:PATTern:ID", setPattern<canId>, pattern<canId>,
     "The identifier: `\"0x123\"`. X leaves a digit open."},
    {":SBUS<n>:DISPlay|VIEW", set(setShown, Boolean), get(isShown),
     "Decodes the bus and shows it. The query says whether it is decoded now."},
    {":SBUS<n>:FLEXray:AUTosetup", control(frayAutoSet), none},
    {":SBUS<n>:FLEXray:BAUDrate", set(setFlexRayRate, rate), get(flexRayRate), "2500000, 5000000 or 10000000."},
    {":SBUS<n>:FLEXray:CHANnel", control(frayChan)},
    {":SBUS<n>:FLEXray:COUNt:ERRor", none, get(flexRayErrors), "0: the decoder doesn't count them."},
    {":SBUS<n>:FLEXray:COUNt:NULL", none,
     get(frameCount<&cPellinSerialMgr::GetFlexRayCounters, &tFlexRayCounts::nullFrames>),
     "How many null frames the decoder has counted."},
    {":SBUS<n>:FLEXray:COUNt:RESet", control(frayCountReset), none},
    {":SBUS<n>:FLEXray:COUNt:SYNC", none,
     get(frameCount<&cPellinSerialMgr::GetFlexRayCounters, &tFlexRayCounts::syncFrames>),
     "How many sync frames the decoder has counted."},
    {":SBUS<n>:FLEXray:COUNt:TOTal", none,
     get(frameCount<&cPellinSerialMgr::GetFlexRayCounters, &tFlexRayCounts::frames>),
     "How many frames the decoder has counted."},
    {":SBUS<n>:FLEXray:SOURce", control(frayEventSrc), "The channel that sees the bus."},
    {":SBUS<n>:FLEXray:TRIGger", control(frayTrig), "Triggers on frames, errors or events, as the commands below say."},
    {":SBUS<n>:FLEXray:TRIGger:ERRor:TYPE", control(frayError), "Which errors trigger."},
    {":SBUS<n>:FLEXray:TRIGger:EVENt:AUToset", control(frayEventConfig), none,
     "Sets level, delay and sweep so that the event can be seen."},
    {":SBUS<n>:FLEXray:TRIGger:EVENt:BSS:ID", setNumberOrAll<frayEventBssSlotHigh, 0>,
     numberOrAll<frayEventBssSlotHigh, 0>, "For BSS: the number of the frame whose bytes are looked at."},
    {":SBUS<n>:FLEXray:TRIGger:EVENt:TYPE", control(frayEvent),
     "Wake-up, the start of a transmission (TSS), of a byte (BSS), or the end of a frame (FESDts)."},
    {":SBUS<n>:FLEXray:TRIGger:FRAMe:CCRepetition", setNumberOrAll<frayCycleCntRep, 1>, numberOrAll<frayCycleCntRep, 1>,
     "Only each so many cycles count: 2, 4, 8, 16, 32 or 64. ALL: each one."},
    {":SBUS<n>:FLEXray:TRIGger:FRAMe:CCBase", control(frayCycleCntBase),
     "Which of these cycles, from 0 to one less than `CCRepetition`."},
    {":SBUS<n>:FLEXray:TRIGger:FRAMe:ID", setNumberOrAll<fraySlotId, 0>, numberOrAll<fraySlotId, 0>,
     "The frame's number, 1 to 2047."},
    {":SBUS<n>:FLEXray:TRIGger:FRAMe:TYPE", control(frayFrameType), "Which kind of frame triggers."},
    {":SBUS<n>:I2S:ALIGnment", control(i2sDataAlign),
     "Where the first bit stands beside the word select's change: one clock later (I2S), at it (LJ), or so that the "
     "last one ends there (RJ)."},
    {":SBUS<n>:I2S:BASe", control(i2sDecodeBase), "How the rows show the samples."},
    {":SBUS<n>:I2S:CLOCk:SLOPe", control(i2sSclkPolarity), "The edge of the clock at which a bit is read."},
    {":SBUS<n>:I2S:RWIDth", control(i2sRxWordSize)},
    {":SBUS<n>:I2S:SOURce:CLOCk", control(i2sSclkSrc), "The channel of the bit clock."},
    {":SBUS<n>:I2S:SOURce:DATA", control(i2sSdataSrc), "The channel of the data."},
    {":SBUS<n>:I2S:SOURce:WSELect", control(i2sWsSrc), "The channel of the word select line."},
    {":SBUS<n>:I2S:TWIDth", control(i2sTxWordSize)},
    {":SBUS<n>:I2S:TRIGger", control(i2sTrig),
     "How a sample compares to `PATTern:DATA`, or for INRange and OUTRange to `RANGe`. INCVal and DECVal: it passes "
     "through `RANGe` upwards or downwards."},
    {":SBUS<n>:I2S:TRIGger:AUDio", control(i2sAudioChan), "Which channel's samples are compared."},
    {":SBUS<n>:I2S:TRIGger:PATTern:FORMat", set(setNotation<i2sNotations>, words(notationWords)),
     get(notation<i2sNotations>, words(notationWords)),
     notationText},
    {":SBUS<n>:I2S:TRIGger:PATTern:DATA", setPattern<i2sWord>, pattern<i2sWord>,
     "The value, written as `FORMat` says."},
    {":SBUS<n>:I2S:TRIGger:RANGe", set(setI2sRange, numberOrBits, numberOrBits), get(i2sRange),
     "The lowest and the highest value, with their sign."},
    {":SBUS<n>:I2S:WSLow", control(i2sWsPolarity)},
    {":SBUS<n>:IIC:ASIZe", control(i2cDecodeAddrMode)},
    {":SBUS<n>:IIC[:SOURce]:CLOCk", control(i2cClkSrc)},
    {":SBUS<n>:IIC[:SOURce]:DATA", control(i2cDataSrc)},
    {":SBUS<n>:IIC:TRIGger[:TYPE]", control(i2cTrig),
     "What triggers. READ7 and WRITe7: a transfer with this address and first byte; READ72 and WRITe72 with two bytes. "
     "EEPRom: a byte that an EEPROM sends. NOACk and ADDRnoack: a missing acknowledge."},
    {":SBUS<n>:IIC:TRIGger:PATTern:ADDRess", set(setValue<i2cAddr>, numberOrBits), control(i2cAddr),
     "The address without the read/write bit, 0 to 127, or 0 to 1023 for WRITe10. -1 or `\"0xXX\"`: any."},
    {":SBUS<n>:IIC:TRIGger:PATTern:DATa2", set(setValue<i2cData2>, numberOrBits), control(i2cData2),
     "The second byte, for READ72 and WRITe72. -1 or `\"0xXX\"`: any."},
    {":SBUS<n>:IIC:TRIGger:PATTern:DATA", set(setValue<i2cData>, numberOrBits), control(i2cData),
     "The first byte. -1 or `\"0xXX\"`: any."},
    {":SBUS<n>:IIC:TRIGger:QUALifier", control(i2cDataQual), "For EEPRom: how the byte compares to `DATA`."},
    {":SBUS<n>:LIN:PARity", control(linParityState)},
    {":SBUS<n>:LIN:SAMPlepoint", set(setSamplePoint<linSampleLocation>, Real), get(samplePoint<linSampleLocation>),
     "Where in a bit its level is read, in percent."},
    {":SBUS<n>:LIN[:SIGNal]:BAUDrate", set(setUserRate<linBitRate, linUserBitRate>, rate),
     get(bitRate<linBitRate, linUserBitRate>), "How many bits come in a second."},
    {":SBUS<n>:LIN[:SIGNal]:DEFinition", control(linSignal), "Always LIN."},
    {":SBUS<n>:LIN:SOURce", control(linSrc), "The channel that sees the bus."},
    {":SBUS<n>:LIN:STANdard", control(linStandard)},
    {":SBUS<n>:LIN:SYNCbreak", set(setSyncBreak, Integer), get(syncBreak),
     "How many bits the break before a frame has at least."},
    {":SBUS<n>:LIN:TRIGger", control(linTrig),
     "What triggers: the break before each frame (SYNC), an identifier, one with the bytes of `PATTern:DATA` (IDData), "
     "or errors."},
    {":SBUS<n>:LIN:TRIGger:ID", set(setValue<linFrameId>, numberOrBits), control(linFrameId),
     "The identifier without its parity, 0 to 63. -1 or `\"0xXX\"`: any."},
    {":SBUS<n>:LIN:TRIGger:PATTern:DATA:LENGth", control(linDataBytes),
     "How many bytes are compared, 1 to 8. Set it before the bytes."},
    {":SBUS<n>:LIN:TRIGger:PATTern:FORMat", set(setNotation<linNotations>, words(notationWords)),
     get(notation<linNotations>, words(notationWords)),
     notationText},
    {":SBUS<n>:LIN:TRIGger:PATTern:DATA", setPattern<linBytes>, pattern<linBytes>,
     "The bytes for IDData, written as `FORMat` says."},
    {":SBUS<n>:M1553:AUTosetup", control(m1553AutoSet), none},
    {":SBUS<n>:M1553:BASe", control(m1553Base), "How the rows show the data."},
    {":SBUS<n>:M1553:SOURce", control(m1553InputLow), "The channel that sees the bus."},
    {":SBUS<n>:M1553:TRIGger:TYPE", control(m1553Trigger),
     "What triggers: the start or end of a data word or of a command or status word (CS), a terminal's address (RTA), "
     "one with the 11 bits of `PATTern:DATA` (RTA11), or errors."},
    {":SBUS<n>:M1553:TRIGger:PATTern:DATA", setPattern<m1553Bits>, pattern<m1553Bits>,
     "The 11 bits behind the address, for RTA11."},
    {":SBUS<n>:M1553:TRIGger:RTA", set(setValueOrAny<m1553Rta>, numberOrBits), control(m1553Rta),
     "The remote terminal's address, 0 to 31. -1 or `\"0xXX\"`: any."},
    {":SBUS<n>:MODE", control(serialDecodeMode), "Which bus it is."},
    {":SBUS<n>[:SETup]", get(serialBusSetup)},
    {":SBUS<n>:SPI:WIDTh", control(serialDecodeWordSize)},
    {":SBUS<n>:SPI:BITorder", control(spiBitOrder), "Whether a word's highest or lowest bit comes first."},
    {":SBUS<n>:SPI:CLOCk:SLOPe", control(spiClkPolarity)},
    {":SBUS<n>:SPI:CLOCk:TIMeout", control(spiTimeout), "For TIMeout: how long the clock rests between two frames."},
    {":SBUS<n>:SPI:FRAMing", control(spiFrame),
     "What a frame is: as long as the select line is low (NOTCs) or high (CS), or until the clock rests (TIMeout)."},
    {":SBUS<n>:SPI:SOURce:CLOCk", control(spiClkSrc), "The channel of the clock."},
    {":SBUS<n>:SPI:SOURce:DATA|MOSI", control(spiMosiSrc), "The channel of the data from the controller."},
    {":SBUS<n>:SPI:SOURce:FRAMe", control(spiFrameSrc), "The channel of the select line."},
    {":SBUS<n>:SPI:SOURce:MISO", control(spiMisoSrc), "The channel of the data to the controller."},
    {":SBUS<n>:SPI:TRIGger:PATTern:MISO:WIDTh", control(spiMisoDataLength),
     "How many bits are compared, 4 to 64. Set it before them."},
    {":SBUS<n>:SPI:TRIGger:PATTern:MISO:DATA", setPattern<misoBits>, pattern<misoBits>,
     "The bits that a frame begins with: `\"0x06\"` or `\"0000011X\"`."},
    {":SBUS<n>:SPI:TRIGger:PATTern:MOSI:WIDTh", control(spiMosiDataLength),
     "How many bits are compared, 4 to 64. Set it before them."},
    {":SBUS<n>:SPI:TRIGger:PATTern:MOSI:DATA", setPattern<mosiBits>, pattern<mosiBits>,
     "The bits that a frame begins with: `\"0x06\"` or `\"0000011X\"`."},
    {":SBUS<n>:SPI:TRIGger:TYPE", control(spiTrigger), "Which of the two data lines triggers."},
    {":SBUS<n>:UART:BASe", control(uartBase), "How the rows show the characters."},
    {":SBUS<n>:UART:BAUDrate", set(setUartRate, rate), get(bitRate<uartBitRate, uartUserBitRate>),
     "How many bits come in a second."},
    {":SBUS<n>:UART:BITorder", control(uartBitOrder),
     "Whether a character's highest or lowest bit comes first. Most devices send the lowest one first."},
    {":SBUS<n>:UART:COUNt:ERRor", none, get(frameCount<&cPellinSerialMgr::GetUartCounters, &tUartCounts::errors>),
     "How many faulty characters the decoder has counted."},
    {":SBUS<n>:UART:COUNt:RESet", control(uartCountReset), none},
    {":SBUS<n>:UART:COUNt:RXFRames", none, get(frameCount<&cPellinSerialMgr::GetUartCounters, &tUartCounts::received>),
     "How many characters the decoder has counted at Rx."},
    {":SBUS<n>:UART:COUNt:TXFRames", none, get(frameCount<&cPellinSerialMgr::GetUartCounters, &tUartCounts::sent>),
     "How many characters the decoder has counted at Tx."},
    {":SBUS<n>:UART:FRAMing", setNumberOrOff<uartFrameId, -1>, numberOrOff<uartFrameId, -1>,
     "Characters of this value are marked, so that the starts of messages stand out."},
    {":SBUS<n>:UART:PARity", control(uartParity), "Which parity bit each character has."},
    {":SBUS<n>:UART:POLarity", control(uartPolarity)},
    {":SBUS<n>:UART:SOURce:RX", control(uartRxSrc), "The channel of the receiving line."},
    {":SBUS<n>:UART:SOURce:TX", control(uartTxSrc), "The channel of the sending line."},
    {":SBUS<n>:UART:WIDTh", control(uartDataLength), "How many bits a character has, 5 to 9."},
    {":SBUS<n>:UART:TRIGger:BASe", control(uartTrigBase), "How the panel shows `DATA`."},
    {":SBUS<n>:UART:TRIGger:BURSt", setNumberOrOff<uartBurstCnt, 0>, numberOrOff<uartBurstCnt, 0>,
     "Triggers at this character after a pause, counted from the first one."},
    {":SBUS<n>:UART:TRIGger:TYPE", control(uartTrig),
     "What triggers: the start or stop bit, or a character on the receiving (RX) or sending line (TX), or a parity "
     "error. With nine bits, RX1Data, RX0Data and RXXData say what the ninth one is."},
    {":SBUS<n>:UART:TRIGger:QUALifier", control(uartDataQual), "How the character compares to `DATA`."},
    {":SBUS<n>:UART:TRIGger:DATA", set(setCharacter<uartData>, Integer | String), control(uartData),
     "The character: a number, or a text such as `\"A\"`."},
    {":SBUS<n>:UART:TRIGger:IDLe", control(uartIdleTime)},
};

}  // namespace

std::string SerialBusQueries(int bus) {
    const tEnumEntry* const protocol = FindEntry(serialDecodeMode.Table(), serialDecodeMode.Value(bus));
    const std::string number = std::to_string(bus + 1);
    return protocol ? ":SBUS" + number + ":DISP?;MODE?;" +
                          QueriesBelow(":SBUS<n>:" + KeywordOf(*protocol), serialBusRows, number)
                    : std::string();
}

Happening serialBusSetup(RemoteCall& call) {
    ResolveCtrlSys();
    const std::string queries = SerialBusQueries(call.suffix(0));
    return queries.empty() ? hardwareMissing : call.answerSettings(queries);
}

constinit const cCommandTree::Table serialBusCommands = serialBusRows;

}  // namespace orvista
