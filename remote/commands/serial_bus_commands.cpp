/*
 * Ties the headers below ":SBUS<n>" to per-bus settings, to trigger patterns and to handlers. A
 * handler takes the bus from call.Suffix(0), counted from 0, and uses it as the index of the
 * settings. Handlers stand where a row's value isn't that of one setting: a bit rate is a choice
 * plus a user's number, a sample point is an index into a list, a label range is two settings in
 * order. The tSerialPattern constants tell which part of a setting's text a command touches.
 * SerialBusQueries reads the same rows to build the query for a whole setup.
 */
#include <algorithm>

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

// The bus number is added to ser1, so the serial channels must follow one another in eChanId: bus
// 0 is ser1, bus 1 the one after it.
Happening SetShown(RemoteCall& call) {
    return SetSourceShown(eChanId::ser1 + call.Suffix(0), call.Value(0));
}
Happening IsShown(RemoteCall& call) {
    // The query gives an answer even when the result is a failure, so this needs a value from the
    // start.
    bool on = false;
    const Happening result = IsSourceShown(eChanId::ser1 + call.Suffix(0), on);
    call.Answer(on);
    return result;
}

// --- Bit rates: a few fixed ones, and the user's

template <auto& rate, cI32Ctrl& userRate>
Happening SetUserRate(RemoteCall& call) {
    using eRate = decltype(rate.Get());
    // The two settings work as a pair: rate holds which choice is in force, userRate the number
    // that counts while that choice is user. Both have a value for each bus.
    const int bus = call.Suffix(0);
    // Comes before the first write, so that without the hardware neither of the two settings
    // changes.
    if (!rate.IsPresent()) return hardwareMissing;
    // BitRate would go on answering a fixed rate if only the number were stored, so the choice
    // goes to user as well. The command's result is then what SetSetting says about the number.
    rate.Set(eRate::user, bus);
    return SetSetting(userRate, call.Parameter(0), bus);
}
// The counterpart of SetUserRate. A fixed choice answers its own rate; a rate of 0 marks a choice
// that has none, and only then is the number in userRate looked at.
template <auto& rate, cI32Ctrl& userRate>
Happening BitRate(RemoteCall& call) {
    const int bus = call.Suffix(0), fixed = BitsPerSecond(rate.Get(bus));
    if (fixed == 0) return AnswerSetting(call, userRate, bus);
    call.Answer(std::to_string(fixed));
    return success;
}

// The fastest one is beyond what users can set.
Happening SetCanRate(RemoteCall& call) {
    // Splits the range in three. 5000000 is a fixed choice, up to 4000000 is a user's rate, and
    // what lies between or above is refused: 4500000 gets the message, 4000000 still goes to
    // SetUserRate.
    constexpr int fastest = 5000000, usersFastest = 4000000;
    // Has to be asked first, because the next check would refuse this rate as too fast.
    if (call.Number(0) == fastest) {
        canBitRate.Set(BitRateSelect::b5M, call.Suffix(0));
        return success;
    }
    if (call.Number(0) > usersFastest) return RefusalBecause(dataOutOfRange, "It can be up to 4000000, or 5000000 b/s");
    return SetUserRate<canBitRate, canUserBitRate>(call);
}
// Only 10000000 b/s is stored as a fixed choice here. Other rates go to SetUserRate without a
// check of their size, so its result decides whether they are possible.
Happening SetUartRate(RemoteCall& call) {
    constexpr int fastest = 10000000;
    if (call.Number(0) != fastest) return SetUserRate<uartBitRate, uartUserBitRate>(call);
    uartBitRate.Set(UartBitRateSelect::b10_0000M, call.Suffix(0));
    return success;
}

// Must rise from slowest to fastest, as the search takes the first one that is fast enough.
constexpr BitRateSelect flexRayRates[] = {BitRateSelect::b2_5M, BitRateSelect::b5M, BitRateSelect::b10M};

// The next one that is as fast.
Happening SetFlexRayRate(RemoteCall& call) {
    // 3000000 passes over 2500000 and gets 5000000, and 1 gets 2500000. Beyond 10000000 nothing is
    // fast enough, and the search stops at the array's end.
    const auto isFastEnough = [&](BitRateSelect rate) { return BitsPerSecond(rate) >= call.Number(0); };
    const auto* const found = std::ranges::find_if(flexRayRates, isFastEnough);
    if (found == std::end(flexRayRates))
        return RefusalBecause(dataOutOfRange, "It can be 2500000, 5000000, 10000000 b/s");
    frayBitRate.Set(*found, call.Suffix(0));
    return success;
}
// There is no user's rate here, so the choice says it all. After a request for 3000000 the answer
// is 5000000, the rate that was really set.
Happening FlexRayRate(RemoteCall& call) {
    call.Answer(std::to_string(BitsPerSecond(frayBitRate.Get(call.Suffix(0)))));
    return success;
}

// --- Where in a bit it is sampled, in percent; by the setting's values

constexpr float samplePoints[] = {60, 62.5, 68, 70, 75, 80, 87.5};

// Stores the place of the percentage in samplePoints: 62.5 is the second entry and becomes
// SampleLocation(1). Reordering the list would change what the stored values mean.
template <cEnumCtrl<SampleLocation>& location>
Happening SetSamplePoint(RemoteCall& call) {
    // The comparison is exact, so 62.4 is refused and not rounded. It works because each listed
    // percentage has an exact float, and the cast brings the number to the same type.
    const auto* const found = std::ranges::find(samplePoints, static_cast<float>(call.Number(0)));
    if (found == std::end(samplePoints))
        return RefusalBecause(dataOutOfRange, "It can be 60, 62.5, 68, 70, 75, 80, 87.5 %");
    location.Set(SampleLocation(found - samplePoints), call.Suffix(0));
    return success;
}
// Goes the other way, from the value to the percentage: 6 gives 87.5. The index isn't checked, so
// a new value of SampleLocation needs its entry in samplePoints too.
template <cEnumCtrl<SampleLocation>& location>
Happening SamplePoint(RemoteCall& call) {
    call.Answer(samplePoints[int(location.Get(call.Suffix(0)))]);
    return success;
}

// A break of at least so many bits.
constexpr int shortestBreak = 11, breaks = 3;
Happening SetSyncBreak(RemoteCall& call) {
    // The setting counts from 0: 11 bits become 0, 12 become 1 and 13 become 2. A request for 10
    // gives -1 and one for 14 gives 3, which the range check refuses.
    const int choice = static_cast<int>(call.Number(0)) - shortestBreak;
    if (choice < 0 || choice >= breaks) return RefusalBecause(dataOutOfRange, "It can be 11, 12, 13 bits");
    linSyncBreak.Set(SyncBreakLengthSelect(choice), call.Suffix(0));
    return success;
}
Happening SyncBreak(RemoteCall& call) {
    // Adds back what SetSyncBreak took away, so a stored 2 is answered as 13.
    call.Answer(shortestBreak + int(linSyncBreak.Get(call.Suffix(0))));
    return success;
}

// --- Bit patterns

tNotations linNotations = allDecimal, i2sNotations = allDecimal;

// The field is 29 characters long, whatever canAddrMode says. The third value says that the
// setting keeps the lowest bit first, so the text is turned round on its way in and out, and
// commands have the highest bit first.
const tSerialPattern canId{.setting = canAddr, .field = [](int) { return tField{0, 29, true}; }};
// The length is asked anew for each access: with canDataBytes at 2 the field has 16 bits, at 8 it
// has 64. After a change of the length the same query answers another number of bits.
const tSerialPattern canBytes{.setting = canData, .field = [](int bus) {
                                  return tField{0, 8 * canDataBytes.Get(bus)};
                              }};
// Counts in bytes like canBytes, but can be written in several notations. It keeps a pointer into
// linNotations, where each bus has its entry, so a notation set later holds from the next access
// on.
const tSerialPattern linBytes{.setting = linData,
                              .field =
                                  [](int bus) {
                                      return tField{0, 8 * linDataBytes.Get(bus)};
                                  },
                              .notations = linNotations.data()};
// The length is already in bits, so there is no factor 8 as for CAN and LIN.
const tSerialPattern mosiBits{.setting = spiData, .field = [](int bus) {
                                  return tField{0, spiMosiDataLength.Get(bus)};
                              }};
const tSerialPattern misoBits{.setting = spiMisoData, .field = [](int bus) {
                                  return tField{0, spiMisoDataLength.Get(bus)};
                              }};
// The only pattern here with a condition. It makes decimal values signed: their limits come from
// the word's width and from how a sample is compared, and an answer is sign-extended. In 8 bits,
// 11111110 is answered as -2.
const tSerialPattern i2sWord{.setting = i2sData,
                             .field =
                                 [](int bus) {
                                     return tField{0, i2sTrigWordSize.Get(bus)};
                                 },
                             .notations = i2sNotations.data(),
                             .condition = [](int bus) { return i2sTrig.Get(bus); }};
// Fixed at 11 bits for each bus. With onlyBits the text goes to PutBinaryPattern, and the refusal
// doesn't offer hexadecimal digits.
const tSerialPattern m1553Bits{.setting = m1553Data, .field = [](int) { return tField{0, 11}; }, .onlyBits = true};
// Place and width of the data come from the word's format, so after a change of a429Format the
// same command can touch another part of the text. The format has to be set before the bits.
const tSerialPattern a429Bits{
    .setting = a429Data, .field = [](int bus) { return A429DataField(a429Format.Get(bus)); }, .onlyBits = true};
// With isExact, Put compares the text's length with the field's before it reads anything, so a
// single "1" is refused and does not stand for some pair of bits.
const tSerialPattern a429SdiBits{.setting = a429Sdi, .field = A429PairField, .onlyBits = true, .isExact = true};
const tSerialPattern a429SsmBits{.setting = a429Ssm, .field = A429PairField, .onlyBits = true, .isExact = true};

// --- Ranges

Happening SetLabelRange(RemoteCall& call) {
    int lowest = 0, highest = 0;
    // Both labels are read before either is stored. If the first is wrong, the second isn't looked
    // at and the first one's failure is the answer.
    Happening result = ReadBitsOrAny(call.Parameter(0), lowest);
    if (result == success) result = ReadBitsOrAny(call.Parameter(1), highest);
    if (result != success) return result;
    if (!a429LabelMin.IsPresent()) return hardwareMissing;
    // Equal labels are refused as well: 5,6 passes, 5,5 does not. The pair can only be checked
    // here, when both numbers are known.
    if (lowest >= highest) return RefusalBecause(dataOutOfRange, "The lower label comes first");
    // Both limits are written after all checks, so a refused command leaves the old pair whole.
    a429LabelMin.Set(lowest, call.Suffix(0));
    a429LabelMax.Set(highest, call.Suffix(0));
    return success;
}
Happening LabelRange(RemoteCall& call) {
    return AnswerPair(call, a429LabelMin, a429LabelMax);
}

// The word's size is handed over because it decides which signed values fit: in two's complement,
// 8 bits go from -128 to 127. So it has to be set before the range.
Happening SetI2sRange(RemoteCall& call) {
    return SetSignedRange(call, i2sRangeMinDecimal, i2sRangeMaxDecimal, i2sTrigWordSize.Get(call.Suffix(0)));
}
// The stored limits are answered as they are; the word's size plays no part here.
Happening I2sRange(RemoteCall& call) {
    return AnswerPair(call, i2sRangeMinDecimal, i2sRangeMaxDecimal);
}

// --- Frames that passed, also while the instrument is stopped

template <auto counters, auto count>
Happening FrameCount(RemoteCall& call) {
    // The presence of the decode mode stands for that of the decoder. It is asked before the
    // manager is, so without it no count is answered.
    if (!serialDecodeMode.IsPresent()) return hardwareMissing;
    // Two member pointers pick the number: the first is the manager's method that gives one bus's
    // counters, the second a field in them. With GetA429Counters and errors this reads
    // SerialMgr().GetA429Counters(bus).errors. Both must belong to the same protocol, or it
    // doesn't compile.
    call.Answer((SerialMgr().*counters)(call.Suffix(0)).*count);
    return success;
}

Happening CanTotal(RemoteCall& call) {
    // All three terms come from one call, not from three between which the counts could change.
    // 100 frames, 2 overloads and 3 errors give 105.
    const tCanCounts counts = SerialMgr().GetCanCounters(call.Suffix(0));
    call.Answer(counts.frames + counts.overloads + counts.errors);
    return success;
}
Happening CanLoad(RemoteCall& call) {
    call.Answer(static_cast<float>(LoadInPercent(SerialMgr().GetCanLoad(call.Suffix(0)))));
    return success;
}
// The decoder doesn't count them.
Happening FlexRayErrors(RemoteCall& call) {
    call.Answer(0);
    return success;
}

// --- The rows

constexpr Parameter rate = Integer.In(bitsPerSecond);

// A setting stands behind those that decide what it can be: ":SBUS<n>?" answers them in this order.
constexpr CommandRow serialBusRows[] = {
    {":SBUS<n>:A429:AUTosetup", Control(a429AutoSet), none},
    {":SBUS<n>:A429:BASe", Control(a429Base), "How the list and the rows show the data."},
    {":SBUS<n>:A429:BAUDrate", Set(SetUserRate<a429Speed, a429BitRate>, rate), Get(BitRate<a429Speed, a429BitRate>),
     "The bit rate for `SPEed` USER; other speeds answer theirs."},
    {":SBUS<n>:A429:COUNt:ERRor", none, Get(FrameCount<&cPellinSerialMgr::GetA429Counters, &tA429Counts::errors>),
     "How many faulty words the decoder has counted."},
    {":SBUS<n>:A429:COUNt:RESet", Control(a429CountReset), none},
    {":SBUS<n>:A429:COUNt:WORD", none, Get(FrameCount<&cPellinSerialMgr::GetA429Counters, &tA429Counts::words>),
     "How many words the decoder has counted."},
    {":SBUS<n>:A429:FORMat", Control(a429Format)},
    {":SBUS<n>:A429:SIGNal", Control(a429SigType)},
    {":SBUS<n>:A429:SOURce", Control(a429Src), "The channel that sees the bus."},
    {":SBUS<n>:A429:SPEed", Control(a429Speed), "HIGH: 100 kb/s. LOW: 12.5 kb/s. USER: as `BAUDrate` says."},
    {":SBUS<n>:A429:TRIGger:TYPE", Control(a429Trigger),
     "What triggers: a word's start or end, a label, one with the bits of `PATTern` (LABELBITS), one of `RANGe`, "
     "errors, or any bit, which draws an eye."},
    {":SBUS<n>:A429:TRIGger:LABel", Set(SetValueOrAny<a429Label>, numberOrBits), Control(a429Label),
     "The label, 0 to 255, or in octal: `\"0377\"`. -1 or `\"0xXX\"`: any."},
    {":SBUS<n>:A429:TRIGger:PATTern:DATA", setPattern<a429Bits>, pattern<a429Bits>,
     "The data bits for LABELBITS: 23, 21 or 19 of them, as `FORMat` says."},
    {":SBUS<n>:A429:TRIGger:PATTern:SDI", setPattern<a429SdiBits>, pattern<a429SdiBits>,
     "The two bits of SDI for LABELBITS."},
    {":SBUS<n>:A429:TRIGger:PATTern:SSM", setPattern<a429SsmBits>, pattern<a429SsmBits>,
     "The two bits of SSM for LABELBITS."},
    {":SBUS<n>:A429:TRIGger:RANGe", Set(SetLabelRange, numberOrBits, numberOrBits), Get(LabelRange),
     "For LABELRANGE: the lowest and the highest label."},
    {":SBUS<n>:CAN:COUNt:ERRor", none, Get(FrameCount<&cPellinSerialMgr::GetCanCounters, &tCanCounts::errors>),
     "How many error frames the decoder has counted."},
    {":SBUS<n>:CAN:COUNt:OVERload", none, Get(FrameCount<&cPellinSerialMgr::GetCanCounters, &tCanCounts::overloads>),
     "How many overload frames the decoder has counted."},
    {":SBUS<n>:CAN:COUNt:RESet", Control(canCountReset), none},
    {":SBUS<n>:CAN:COUNt:TOTal", none, Get(CanTotal), "How many frames of all kinds the decoder has counted."},
    {":SBUS<n>:CAN:COUNt:UTILization", none, Get(CanLoad), "How much of the time the bus is busy, in percent."},
    {":SBUS<n>:CAN:SAMPlepoint", Set(SetSamplePoint<canSampleLocation>, Real), Get(SamplePoint<canSampleLocation>),
     "Where in a bit its level is read, in percent."},
    {":SBUS<n>:CAN[:SIGNal]:BAUDrate", Set(SetCanRate, rate), Get(BitRate<canBitRate, canUserBitRate>),
     "How many bits come in a second."},
    {":SBUS<n>:CAN[:SIGNal]:DEFinition", Control(canSignal)},
    {":SBUS<n>:CAN:SOURce", Control(canSrc), "The channel that sees the bus."},
    {":SBUS<n>:CAN:TRIGger", Control(canTrig),
     "What triggers. SOF: each frame. DATA, RTR and ID: data frames, remote frames or both, with the identifier "
     "`PATTern:ID`, and any data. PAYLoad: data frames that also have the bytes of `PATTern:DATA`, and no others. "
     "ERRor: error frames; ALLerrors: these and all other errors."},
    {":SBUS<n>:CAN:TRIGger:PATTern:DATA:LENGth", Control(canDataBytes),
     "How many bytes the frame has, 1 to 8. Set it before the bytes."},
    {":SBUS<n>:CAN:TRIGger:PATTern:DATA", setPattern<canBytes>, pattern<canBytes>,
     "The bytes for PAYLoad: `\"0xDEAD\"` after `DATA:LENGth 2`."},
    {":SBUS<n>:CAN:TRIGger:PATTern:ID:MODE", Control(canAddrMode), "Identifiers of 11 (STD) or 29 bits (EXT)."},
    {":SBUS<n>:CAN:TRIGger:PATTern:ID", setPattern<canId>, pattern<canId>,
     "The identifier: `\"0x123\"`. X leaves a digit open."},
    {":SBUS<n>:DISPlay|VIEW", Set(SetShown, Boolean), Get(IsShown),
     "Decodes the bus and shows it. The query says whether it is decoded now."},
    {":SBUS<n>:FLEXray:AUTosetup", Control(frayAutoSet), none},
    {":SBUS<n>:FLEXray:BAUDrate", Set(SetFlexRayRate, rate), Get(FlexRayRate), "2500000, 5000000 or 10000000."},
    {":SBUS<n>:FLEXray:CHANnel", Control(frayChan)},
    {":SBUS<n>:FLEXray:COUNt:ERRor", none, Get(FlexRayErrors), "0: the decoder doesn't count them."},
    {":SBUS<n>:FLEXray:COUNt:NULL", none,
     Get(FrameCount<&cPellinSerialMgr::GetFlexRayCounters, &tFlexRayCounts::nullFrames>),
     "How many null frames the decoder has counted."},
    {":SBUS<n>:FLEXray:COUNt:RESet", Control(frayCountReset), none},
    {":SBUS<n>:FLEXray:COUNt:SYNC", none,
     Get(FrameCount<&cPellinSerialMgr::GetFlexRayCounters, &tFlexRayCounts::syncFrames>),
     "How many sync frames the decoder has counted."},
    {":SBUS<n>:FLEXray:COUNt:TOTal", none,
     Get(FrameCount<&cPellinSerialMgr::GetFlexRayCounters, &tFlexRayCounts::frames>),
     "How many frames the decoder has counted."},
    {":SBUS<n>:FLEXray:SOURce", Control(frayEventSrc), "The channel that sees the bus."},
    {":SBUS<n>:FLEXray:TRIGger", Control(frayTrig), "Triggers on frames, errors or events, as the commands below say."},
    {":SBUS<n>:FLEXray:TRIGger:ERRor:TYPE", Control(frayError), "Which errors trigger."},
    {":SBUS<n>:FLEXray:TRIGger:EVENt:AUToset", Control(frayEventConfig), none,
     "Sets level, delay and sweep so that the event can be seen."},
    {":SBUS<n>:FLEXray:TRIGger:EVENt:BSS:ID", setNumberOrAll<frayEventBssSlotHigh, 0>,
     numberOrAll<frayEventBssSlotHigh, 0>, "For BSS: the number of the frame whose bytes are looked at."},
    {":SBUS<n>:FLEXray:TRIGger:EVENt:TYPE", Control(frayEvent),
     "Wake-up, the start of a transmission (TSS), of a byte (BSS), or the end of a frame (FESDts)."},
    {":SBUS<n>:FLEXray:TRIGger:FRAMe:CCRepetition", setNumberOrAll<frayCycleCntRep, 1>, numberOrAll<frayCycleCntRep, 1>,
     "Only each so many cycles count: 2, 4, 8, 16, 32 or 64. Others are taken for the next one. ALL: each one."},
    {":SBUS<n>:FLEXray:TRIGger:FRAMe:CCBase", Control(frayCycleCntBase),
     "Which of these cycles, from 0 to one less than `CCRepetition`."},
    {":SBUS<n>:FLEXray:TRIGger:FRAMe:ID", setNumberOrAll<fraySlotId, 0>, numberOrAll<fraySlotId, 0>,
     "The frame's number, 1 to 2047."},
    {":SBUS<n>:FLEXray:TRIGger:FRAMe:TYPE", Control(frayFrameType), "Which kind of frame triggers."},
    {":SBUS<n>:I2S:ALIGnment", Control(i2sDataAlign),
     "Where the first bit stands beside the word select's change: one clock later (I2S), at it (LJ), or so that the "
     "last one ends there (RJ)."},
    {":SBUS<n>:I2S:BASe", Control(i2sDecodeBase), "How the rows show the samples."},
    {":SBUS<n>:I2S:CLOCk:SLOPe", Control(i2sSclkPolarity), "The edge of the clock at which a bit is read."},
    {":SBUS<n>:I2S:RWIDth", Control(i2sRxWordSize)},
    {":SBUS<n>:I2S:SOURce:CLOCk", Control(i2sSclkSrc), "The channel of the bit clock."},
    {":SBUS<n>:I2S:SOURce:DATA", Control(i2sSdataSrc), "The channel of the data."},
    {":SBUS<n>:I2S:SOURce:WSELect", Control(i2sWsSrc), "The channel of the word select line."},
    {":SBUS<n>:I2S:TWIDth", Control(i2sTxWordSize)},
    {":SBUS<n>:I2S:TRIGger", Control(i2sTrig),
     "How a sample compares to `PATTern:DATA`, or for INRange and OUTRange to `RANGe`. INCVal and DECVal: it passes "
     "through `RANGe` upwards or downwards."},
    {":SBUS<n>:I2S:TRIGger:AUDio", Control(i2sAudioChan), "Which channel's samples are compared."},
    {":SBUS<n>:I2S:TRIGger:PATTern:FORMat", Set(SetNotation<i2sNotations>, OneOf(notationWords)),
     Get(Notation<i2sNotations>, OneOf(notationWords)), notationText},
    {":SBUS<n>:I2S:TRIGger:PATTern:DATA", setPattern<i2sWord>, pattern<i2sWord>,
     "The value, written as `FORMat` says."},
    {":SBUS<n>:I2S:TRIGger:RANGe", Set(SetI2sRange, numberOrBits, numberOrBits), Get(I2sRange),
     "The lowest and the highest value, with their sign."},
    {":SBUS<n>:I2S:WSLow", Control(i2sWsPolarity)},
    {":SBUS<n>:IIC:ASIZe", Control(i2cDecodeAddrMode)},
    {":SBUS<n>:IIC[:SOURce]:CLOCk", Control(i2cClkSrc)},
    {":SBUS<n>:IIC[:SOURce]:DATA", Control(i2cDataSrc)},
    {":SBUS<n>:IIC:TRIGger[:TYPE]", Control(i2cTrig),
     "What triggers. READ7 and WRITe7: a transfer with this address and first byte; READ72 and WRITe72 with two bytes. "
     "EEPRom: a byte that an EEPROM sends. NOACk and ADDRnoack: a missing acknowledge."},
    {":SBUS<n>:IIC:TRIGger:PATTern:ADDRess", Set(SetValue<i2cAddr>, numberOrBits), Control(i2cAddr),
     "The address without the read/write bit, 0 to 127, or 0 to 1023 for WRITe10. -1 or `\"0xXX\"`: any."},
    {":SBUS<n>:IIC:TRIGger:PATTern:DATa2", Set(SetValue<i2cData2>, numberOrBits), Control(i2cData2),
     "The second byte, for READ72 and WRITe72. -1 or `\"0xXX\"`: any."},
    {":SBUS<n>:IIC:TRIGger:PATTern:DATA", Set(SetValue<i2cData>, numberOrBits), Control(i2cData),
     "The first byte. -1 or `\"0xXX\"`: any."},
    {":SBUS<n>:IIC:TRIGger:QUALifier", Control(i2cDataQual), "For EEPRom: how the byte compares to `DATA`."},
    {":SBUS<n>:LIN:PARity", Control(linParityState)},
    {":SBUS<n>:LIN:SAMPlepoint", Set(SetSamplePoint<linSampleLocation>, Real), Get(SamplePoint<linSampleLocation>),
     "Where in a bit its level is read, in percent."},
    {":SBUS<n>:LIN[:SIGNal]:BAUDrate", Set(SetUserRate<linBitRate, linUserBitRate>, rate),
     Get(BitRate<linBitRate, linUserBitRate>), "How many bits come in a second."},
    {":SBUS<n>:LIN[:SIGNal]:DEFinition", Control(linSignal), "Always LIN."},
    {":SBUS<n>:LIN:SOURce", Control(linSrc), "The channel that sees the bus."},
    {":SBUS<n>:LIN:STANdard", Control(linStandard)},
    {":SBUS<n>:LIN:SYNCbreak", Set(SetSyncBreak, Integer), Get(SyncBreak),
     "How many bits the break before a frame has at least."},
    {":SBUS<n>:LIN:TRIGger", Control(linTrig),
     "What triggers: the break before each frame (SYNC), an identifier, one with the bytes of `PATTern:DATA` (IDData), "
     "or errors."},
    {":SBUS<n>:LIN:TRIGger:ID", Set(SetValue<linFrameId>, numberOrBits), Control(linFrameId),
     "The identifier without its parity, 0 to 63. -1 or `\"0xXX\"`: any."},
    {":SBUS<n>:LIN:TRIGger:PATTern:DATA:LENGth", Control(linDataBytes),
     "How many bytes are compared, 1 to 8. Set it before the bytes."},
    {":SBUS<n>:LIN:TRIGger:PATTern:FORMat", Set(SetNotation<linNotations>, OneOf(notationWords)),
     Get(Notation<linNotations>, OneOf(notationWords)), notationText},
    {":SBUS<n>:LIN:TRIGger:PATTern:DATA", setPattern<linBytes>, pattern<linBytes>,
     "The bytes for IDData, written as `FORMat` says."},
    {":SBUS<n>:M1553:AUTosetup", Control(m1553AutoSet), none},
    {":SBUS<n>:M1553:BASe", Control(m1553Base), "How the rows show the data."},
    {":SBUS<n>:M1553:SOURce", Control(m1553InputLow), "The channel that sees the bus."},
    {":SBUS<n>:M1553:TRIGger:TYPE", Control(m1553Trigger),
     "What triggers: the start or end of a data word or of a command or status word (CS), a terminal's address (RTA), "
     "one with the 11 bits of `PATTern:DATA` (RTA11), or errors."},
    {":SBUS<n>:M1553:TRIGger:PATTern:DATA", setPattern<m1553Bits>, pattern<m1553Bits>,
     "The 11 bits behind the address, for RTA11."},
    {":SBUS<n>:M1553:TRIGger:RTA", Set(SetValueOrAny<m1553Rta>, numberOrBits), Control(m1553Rta),
     "The remote terminal's address, 0 to 31. -1 or `\"0xXX\"`: any."},
    {":SBUS<n>:MODE", Control(serialDecodeMode), "Which bus it is."},
    {":SBUS<n>[:SETup]", Get(SerialBusSetup)},
    {":SBUS<n>:SPI:WIDTh", Control(serialDecodeWordSize)},
    {":SBUS<n>:SPI:BITorder", Control(spiBitOrder), "Whether a word's highest or lowest bit comes first."},
    {":SBUS<n>:SPI:CLOCk:SLOPe", Control(spiClkPolarity)},
    {":SBUS<n>:SPI:CLOCk:TIMeout", Control(spiTimeout), "For TIMeout: how long the clock rests between two frames."},
    {":SBUS<n>:SPI:FRAMing", Control(spiFrame),
     "What a frame is: as long as the select line is low (NOTCs) or high (CS), or until the clock rests (TIMeout)."},
    {":SBUS<n>:SPI:SOURce:CLOCk", Control(spiClkSrc), "The channel of the clock."},
    {":SBUS<n>:SPI:SOURce:DATA|MOSI", Control(spiMosiSrc), "The channel of the data from the controller."},
    {":SBUS<n>:SPI:SOURce:FRAMe", Control(spiFrameSrc), "The channel of the select line."},
    {":SBUS<n>:SPI:SOURce:MISO", Control(spiMisoSrc), "The channel of the data to the controller."},
    {":SBUS<n>:SPI:TRIGger:PATTern:MISO:WIDTh", Control(spiMisoDataLength),
     "How many bits are compared, 4 to 64. Set it before them."},
    {":SBUS<n>:SPI:TRIGger:PATTern:MISO:DATA", setPattern<misoBits>, pattern<misoBits>,
     "The bits that a frame begins with, as they are sent: `\"0x06\"` or `\"0000011X\"`."},
    {":SBUS<n>:SPI:TRIGger:PATTern:MOSI:WIDTh", Control(spiMosiDataLength),
     "How many bits are compared, 4 to 64. Set it before them."},
    {":SBUS<n>:SPI:TRIGger:PATTern:MOSI:DATA", setPattern<mosiBits>, pattern<mosiBits>,
     "The bits that a frame begins with, as they are sent: `\"0x06\"` or `\"0000011X\"`."},
    {":SBUS<n>:SPI:TRIGger:TYPE", Control(spiTrigger), "Which of the two data lines triggers."},
    {":SBUS<n>:UART:BASe", Control(uartBase), "How the rows show the characters."},
    {":SBUS<n>:UART:BAUDrate", Set(SetUartRate, rate), Get(BitRate<uartBitRate, uartUserBitRate>),
     "How many bits come in a second."},
    {":SBUS<n>:UART:BITorder", Control(uartBitOrder),
     "Whether a character's highest or lowest bit comes first. Most devices send the lowest one first."},
    {":SBUS<n>:UART:COUNt:ERRor", none, Get(FrameCount<&cPellinSerialMgr::GetUartCounters, &tUartCounts::errors>),
     "How many faulty characters the decoder has counted."},
    {":SBUS<n>:UART:COUNt:RESet", Control(uartCountReset), none},
    {":SBUS<n>:UART:COUNt:RXFRames", none, Get(FrameCount<&cPellinSerialMgr::GetUartCounters, &tUartCounts::received>),
     "How many characters the decoder has counted at Rx."},
    {":SBUS<n>:UART:COUNt:TXFRames", none, Get(FrameCount<&cPellinSerialMgr::GetUartCounters, &tUartCounts::sent>),
     "How many characters the decoder has counted at Tx."},
    {":SBUS<n>:UART:FRAMing", setNumberOrOff<uartFrameId, -1>, numberOrOff<uartFrameId, -1>,
     "Characters of this value are marked, so that the starts of messages stand out."},
    {":SBUS<n>:UART:PARity", Control(uartParity), "Which parity bit each character has."},
    {":SBUS<n>:UART:POLarity", Control(uartPolarity)},
    {":SBUS<n>:UART:SOURce:RX", Control(uartRxSrc), "The channel of the receiving line."},
    {":SBUS<n>:UART:SOURce:TX", Control(uartTxSrc), "The channel of the sending line."},
    {":SBUS<n>:UART:WIDTh", Control(uartDataLength), "How many bits a character has, 5 to 9."},
    {":SBUS<n>:UART:TRIGger:BASe", Control(uartTrigBase), "How the panel shows `DATA`."},
    {":SBUS<n>:UART:TRIGger:BURSt", setNumberOrOff<uartBurstCnt, 0>, numberOrOff<uartBurstCnt, 0>,
     "Triggers at this character after a pause, counted from the first one."},
    {":SBUS<n>:UART:TRIGger:TYPE", Control(uartTrig),
     "What triggers: the start or stop bit, or a character on the receiving (RX) or sending line (TX), or a parity "
     "error. With nine bits, RX1Data, RX0Data and RXXData say what the ninth one is."},
    {":SBUS<n>:UART:TRIGger:QUALifier", Control(uartDataQual), "How the character compares to `DATA`."},
    {":SBUS<n>:UART:TRIGger:DATA", Set(SetCharacter<uartData>, Integer | String), Control(uartData),
     "The character: a number, or a text such as `\"A\"`."},
    {":SBUS<n>:UART:TRIGger:IDLe", Control(uartIdleTime)},
};

}  // namespace

// Builds one line of queries for a bus counted from 0: whether it is shown, its mode, then the
// rows of the protocol it has now. Settings of other protocols are left out.
std::string SerialBusQueries(int bus) {
    // The table's entry for the bus's current mode, or null if there is none, which ends in an
    // empty string.
    const tEnumEntry* const protocol = FindEntry(serialDecodeMode.Table(), serialDecodeMode.Value(bus));
    const std::string number = std::to_string(bus + 1);
    // In SCPI, what follows a semicolon without a colon stays at the level of the header before
    // it, so for bus 0 "MODE?" means ":SBUS1:MODE?". The mode's keyword makes the path whose rows
    // are picked, so it has to be the word that the headers in serialBusRows use.
    return protocol ? ":SBUS" + number + ":DISP?;MODE?;" +
                          QueriesBelow(":SBUS<n>:" + KeywordOf(*protocol), serialBusRows, number)
                    : std::string();
}

Happening SerialBusSetup(RemoteCall& call) {
    const std::string queries = SerialBusQueries(call.Suffix(0));
    // No queries means that the mode has no entry, and this is reported as missing hardware and
    // not as an empty answer.
    return queries.empty() ? hardwareMissing : call.AnswerSettings(queries);
}

// With constinit the compiler refuses an initialization at run time, so the table is ready before
// the dynamic initializers of other files run.
constinit const cCommandTree::Table serialBusCommands = serialBusRows;

}  // namespace orvista
