/*
 * Defines the settings of I2S buses for each serial bus slot and keeps the trigger's values in
 * line with its type and word size. The word size compared is derived from those of the two sides,
 * and a change of it makes both ends of the range be worked out again. The trigger type decides
 * which channels, words and bit patterns are allowed. Patterns also have decimal counterparts,
 * which are kept up to date from here. A table at the end passes the settings to the bus and to
 * the decoder.
 */
#include "settings/serial/serial_controls.h"

#include <algorithm>

#include "settings/serial/bus_routines.h"
#include "settings/serial/signed_word.h"
#include "settings/trigger/patterns.h"
#include "settings/trigger/trigger_sources.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {

namespace {

// The trigger compares what both sides know of a word.
void AdjI2sTrigWordSize(cCtrl&) {
    // Pinned, so the user can't set it directly. With 16 bits received and 24 sent it is 16, as
    // the remaining 8 bits are known to one side only.
    i2sTrigWordSize.Pin(std::min(i2sRxWordSize.Get(), i2sTxWordSize.Get()));
}

using tRangeMin = tSignedWord<i2sRangeMin, i2sRangeMinDecimal, i2sTrigWordSize>;
using tRangeMax = tSignedWord<i2sRangeMax, i2sRangeMaxDecimal, i2sTrigWordSize>;
// The same number has a different bit pattern in a longer or shorter word, so both ends must be
// taken again when the size changes. Left as they were, the patterns would stand for other numbers
// than before.
void EffI2sTrigWordSize(cCtrl&) {
    tRangeMin::TakeNumber();
    tRangeMax::TakeNumber();
}

// Less and greater need a whole number.
eCheck ChkI2sData(cCtrl&) {
    // Open bits are fine for equality but have no order, so for less and greater each X becomes 0:
    // 1X0X turns into 1000. The other triggers keep the pattern as the standard check left it.
    const eCheck outcome = i2sData.StandardCheck();
    if (i2sTrig != eI2sTrigger::lessThan && i2sTrig != eI2sTrigger::greaterThan) return outcome;
    std::string bits = i2sData;
    // The replacement runs as the first part of the if, the comparison as its condition. A pattern
    // without X comes out unchanged, and then the result of the standard check stands.
    if (std::ranges::replace(bits, 'X', '0'); bits == i2sData.Get()) return outcome;
    i2sData.Put(bits);
    return eCheck::coerced;
}
// The decimal form shows the same data, so it has to be marked for the display when the pattern
// changes.
void EffI2sData(cCtrl&) {
    i2sDataDecimal.GuiMark();
}

// A rise or fall is followed from one word to the next, which needs a single channel; with either,
// left and right words would mix. Allowing all first brings the choice back for other triggers.
void AdjI2sAudioChan(cCtrl&) {
    i2sAudioChan.AllowAll();
    if (i2sTrig == eI2sTrigger::increasing || i2sTrig == eI2sTrigger::decreasing)
        i2sAudioChan.Forbid(eI2sAudioChan::either);
}

// WordsOf gives the words the trigger type uses. The set is narrowed before it is offered, so the
// menu shows what can really be chosen.
void AdjI2sBitsDefine(cCtrl&) {
    i2sBitsDefine.AllowOnly(WordsOf(i2sTrig));
    i2sBitsDefine.OfferAllowed();
}

}  // namespace

// clang-format off
cEnumCtrl<eChanId> i2sSclkSrc({
    .group = Group::serial, .index = 86, .name = "i2sSclkSrc", .label = "I2S Serial Clock Source",
    .initial = eChanId::ch1, .allowed = kBusSignals, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&serialDecodeMode},
    .adjustLimits = AdjBusSource,
});
// Second in the order clock, word select, data. Each source depends on those before it, never on a
// later one.
cEnumCtrl<eChanId> i2sWsSrc({
    .group = Group::serial, .index = 87, .name = "i2sWsSrc", .label = "I2S Word Select Source",
    .initial = eChanId::ch2, .allowed = kBusSignals, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&serialDecodeMode, &i2sSclkSrc},
    .adjustLimits = AdjBusSource,
});
cEnumCtrl<eChanId> i2sSdataSrc({
    .group = Group::serial, .index = 88, .name = "i2sSdataSrc", .label = "I2S Serial Data Source",
    .initial = eChanId::ch3, .allowed = kBusSignals, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&serialDecodeMode, &i2sSclkSrc, &i2sWsSrc},
    .adjustLimits = AdjBusSource,
});
// Has the same limits as i2sRxWordSize and i2sTrigWordSize. The smaller of two such sizes is then
// within the limits of the third, so a change here has to be made in all three.
cI32Ctrl i2sTxWordSize({
    .group = Group::serial, .index = 89, .name = "i2sTxWordSize", .label = "I2S Tx Word Size", .initial = 8,
    .limits = {4, 32, 1}, .format = bits,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cI32Ctrl i2sRxWordSize({
    .group = Group::serial, .index = 90, .name = "i2sRxWordSize", .label = "I2S Rx Word Size", .initial = 8,
    .limits = {4, 32, 1}, .format = bits,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eI2sDataAlignment> i2sDataAlign({
    .group = Group::serial, .index = 91, .name = "i2sDataAlign", .label = "I2S Data Align",
    .initial = eI2sDataAlignment::standard,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eI2sWsPolarity> i2sWsPolarity({
    .group = Group::serial, .index = 92, .name = "i2sWsPolarity", .label = "I2S WS Polarity",
    .initial = eI2sWsPolarity::left,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// Used by the decoder; the trigger has a base of its own in i2sTrigBase, with binary in place of
// hex.
cEnumCtrl<eBusBase> i2sDecodeBase({
    .group = Group::serial, .index = 93, .name = "i2sDecodeBase", .label = "I2S Decode Base",
    .initial = eBusBase::decimal, .allowed = {eBusBase::hex, eBusBase::decimal},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eI2sAudioChan> i2sAudioChan({
    .group = Group::serial, .index = 94, .name = "i2sAudioChan", .label = "I2S Audio Channel",
    .initial = eI2sAudioChan::left,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&i2sTrig},
    .adjustLimits = AdjI2sAudioChan,
});
// Change the types with care: i2sData, i2sAudioChan and i2sBitsDefine all take their rules from
// this setting.
cEnumCtrl<eI2sTrigger> i2sTrig({
    .group = Group::serial, .index = 95, .name = "i2sTrig", .label = "I2S Trigger", .initial = eI2sTrigger::equal,
    .allowed = OfferedBy<eI2sTrigger>(eOfferedBy::trigger),
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eBusBase> i2sTrigBase({
    .group = Group::serial, .index = 96, .name = "i2sTrigBase", .label = "I2S Trigger Base",
    .initial = eBusBase::decimal, .allowed = {eBusBase::binary, eBusBase::decimal},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// The 32 characters match the largest word size. X is allowed here but not in the range ends,
// which must be whole numbers. ChkI2sData reads the trigger, hence the dependency on it.
cStringCtrl i2sData({
    .group = Group::serial, .index = 97, .name = "i2sData", .label = "I2S Data",
    .initial = "00000000000000000000000000000000", .characters = "01X", .length = 32,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&i2sTrig},
    .check = ChkI2sData, .onChange = EffI2sData,
});
// The word stands at the left of the 32 characters. With the initial 8 bits it is 11110110, or 246
// - 256 = -10 as a signed number.
cStringCtrl i2sRangeMin({
    .group = Group::serial, .index = 98, .name = "i2sRangeMin", .label = "I2S Range Min",
    .initial = "11110110000000000000000000000000", .characters = "01", .length = 32,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
    .dependsOn = {&i2sRangeMinDecimal, &i2sTrigWordSize},
    .check = tRangeMin::Check, .onChange = tRangeMin::OnChange,
});
// Mirrors i2sRangeMin: the first 8 bits, 00001010, are +10, so the initial range runs from -10 to
// 10.
cStringCtrl i2sRangeMax({
    .group = Group::serial, .index = 99, .name = "i2sRangeMax", .label = "I2S Range Max",
    .initial = "00001010000000000000000000000000", .characters = "01", .length = 32,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
    .dependsOn = {&i2sRangeMaxDecimal, &i2sTrigWordSize},
    .check = tRangeMax::Check, .onChange = tRangeMax::OnChange,
});
cEnumCtrl<eI2sBitsDefine> i2sBitsDefine({
    .group = Group::serial, .index = 100, .name = "i2sBitsDefine", .label = "I2S Bits Define",
    .initial = eI2sBitsDefine::data,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&i2sTrig},
    .adjustLimits = AdjI2sBitsDefine,
});
// The initial 8 is already the smaller of the two initial sizes. The derived value still needs an
// onChange, because the range patterns depend on it.
cI32Ctrl i2sTrigWordSize({
    .group = Group::serial, .index = 101, .name = "i2sTrigWordSize", .label = "I2S Trig Word Size", .initial = 8,
    .limits = {4, 32, 1}, .format = bits,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&i2sRxWordSize, &i2sTxWordSize},
    .adjustLimits = AdjI2sTrigWordSize, .onChange = EffI2sTrigWordSize,
});
cEnumCtrl<eSlope> i2sSclkPolarity({
    .group = Group::serial, .index = 102, .name = "i2sSclkPolarity", .label = "I2S SCLK Polarity",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});

// The trigger's word size goes to the bus alone, while the decoder gets the sizes of both sides,
// since it has to show whole words and not just the part compared. The decimal forms aren't
// listed: the bus is given the bit patterns.
const cBusFields fields({
    {eSerialDecodeMode::i2s,
     {&tSerialBusConfig::i2s,
      {{&tI2sBus::clock, i2sSclkSrc, SignalFrom}, {&tI2sBus::wordSelect, i2sWsSrc, SignalFrom},
       {&tI2sBus::data, i2sSdataSrc, SignalFrom}, {&tI2sBus::txWordSize, i2sTxWordSize},
       {&tI2sBus::rxWordSize, i2sRxWordSize}, {&tI2sBus::triggerWordSize, i2sTrigWordSize},
       {&tI2sBus::alignment, i2sDataAlign}, {&tI2sBus::wordSelectPolarity, i2sWsPolarity},
       {&tI2sBus::clockSlope, i2sSclkPolarity}, {&tI2sBus::channel, i2sAudioChan}, {&tI2sBus::trigger, i2sTrig},
       {&tI2sBus::value, i2sData}, {&tI2sBus::rangeMin, i2sRangeMin}, {&tI2sBus::rangeMax, i2sRangeMax}},
      {{&tBusDecodeSetup::i2sTxWordSize, i2sTxWordSize}, {&tBusDecodeSetup::i2sRxWordSize, i2sRxWordSize},
       {&tBusDecodeSetup::i2sBase, i2sDecodeBase}}}},
});
// clang-format on

}  // namespace orvista::ctrl
