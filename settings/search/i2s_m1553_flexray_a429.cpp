#include "settings/search/search_controls.h"

#include "settings/search/searched_bus.h"
#include "settings/serial/bus_routines.h"
#include "settings/serial/serial_controls.h"
#include "settings/serial/signed_word.h"
#include "settings/trigger/patterns.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {

namespace {

// --- I2S: words are as long as those of the trigger

void AdjSearchI2sTrigWordSize(cCtrl&) {
    searchI2sTrigWordSize.Pin(i2sTrigWordSize.Get(SearchedBus()));
}

using tRangeMin = tSignedWord<searchI2sRangeMin, searchI2sRangeMinDecimal, searchI2sTrigWordSize>;
using tRangeMax = tSignedWord<searchI2sRangeMax, searchI2sRangeMaxDecimal, searchI2sTrigWordSize>;
void EffSearchI2sTrigWordSize(cCtrl&) {
    tRangeMin::TakeNumber();
    tRangeMax::TakeNumber();
}

void AdjSearchI2sBitsDefine(cCtrl&) {
    searchI2sBitsDefine.AllowOnly(WordsOf(searchI2sMode));
    searchI2sBitsDefine.OfferAllowed();
}

// --- ARINC 429: the bus's format says which bits are data

void AdjSearchA429SelToDef(cCtrl&) {
    searchA429SelToDef.AllowOnly(FieldsOf(a429Format.Get(SearchedBus())));
}
void AdjSearchA429DataBitSel(cCtrl&) {
    const tBitRange bits = DataBitsOf(a429Format.Get(SearchedBus()));
    searchA429DataBitSel.SetRange(bits.first, bits.last);
}

}  // namespace

// clang-format off
cEnumCtrl<eI2sAudioChan> searchI2sAudioChan({
    .group = Group::search, .index = 28, .name = "searchI2sAudioChan", .label = "Search I2S Audio Chan",
    .initial = eI2sAudioChan::left,
});
cEnumCtrl<eI2sTrigger> searchI2sMode({
    .group = Group::search, .index = 29, .name = "searchI2sMode", .label = "Search I2S Mode",
    .initial = eI2sTrigger::equal,
    .allowed = OfferedBy<eI2sTrigger>(eOfferedBy::search),
});
cEnumCtrl<eBusBase> searchI2sBase({
    .group = Group::search, .index = 30, .name = "searchI2sBase", .label = "Search I2S Base",
    .initial = eBusBase::decimal, .allowed = {eBusBase::binary, eBusBase::decimal},
});
cI32Ctrl searchI2sTrigWordSize({
    .group = Group::search, .index = 31, .name = "searchI2sTrigWordSize", .label = "Search I2S Trig Word Size",
    .initial = 4, .limits = {4, 32, 1}, .digits = 3, .attributes = adjustOnly,
    .dependsOn = {&searchMode, &i2sTrigWordSize},
    .adjustLimits = AdjSearchI2sTrigWordSize, .onChange = EffSearchI2sTrigWordSize,
});
cStringCtrl searchI2sData({
    .group = Group::search, .index = 32, .name = "searchI2sData", .label = "Search I2S Data",
    .initial = "00000000000000000000000000000000", .characters = "01", .length = 32,
});
cStringCtrl searchI2sRangeMin({
    .group = Group::search, .index = 33, .name = "searchI2sRangeMin", .label = "Search I2S Range Min",
    .initial = "11110110000000000000000000000000", .characters = "01", .length = 32,
    .dependsOn = {&searchI2sRangeMinDecimal, &searchI2sTrigWordSize},
    .check = tRangeMin::Check, .onChange = tRangeMin::OnChange,
});
cStringCtrl searchI2sRangeMax({
    .group = Group::search, .index = 34, .name = "searchI2sRangeMax", .label = "Search I2S Range Max",
    .initial = "00001010000000000000000000000000", .characters = "01", .length = 32,
    .dependsOn = {&searchI2sRangeMaxDecimal, &searchI2sTrigWordSize},
    .check = tRangeMax::Check, .onChange = tRangeMax::OnChange,
});
cEnumCtrl<eI2sBitsDefine> searchI2sBitsDefine({
    .group = Group::search, .index = 35, .name = "searchI2sBitsDefine", .label = "Search I2S Bits Define",
    .initial = eI2sBitsDefine::data,
    .dependsOn = {&searchI2sMode},
    .adjustLimits = AdjSearchI2sBitsDefine,
});
cEnumCtrl<eM1553Trigger> searchM1553Mode({
    .group = Group::search, .index = 36, .name = "searchM1553Mode", .label = "Search 1553 Mode",
    .initial = eM1553Trigger::commandStart,
    .allowed = OfferedBy<eM1553Trigger>(eOfferedBy::search),
});
cI32Ctrl searchM1553Rta({
    .group = Group::search, .index = 37, .name = "searchM1553Rta", .label = "Search M1553 Rta", .limits = {0, 31, 1},
    .digits = 2,
});
cStringCtrl searchM1553Data({
    .group = Group::search, .index = 38, .name = "searchM1553Data", .label = "Search M1553 Data",
    .initial = "00000000000", .characters = "01", .length = 11,
});
cEnumCtrl<eSearchFrayMode> searchFrayMode({
    .group = Group::search, .index = 39, .name = "searchFrayMode", .label = "Search Fray Mode",
    .initial = eSearchFrayMode::frameId, .allowed = OfferedBy<eSearchFrayMode>(eOfferedBy::search),
});
cI32Ctrl searchFrayFrameId({
    .group = Group::search, .index = 40, .name = "searchFrayFrameId", .label = "Search Fray Frame ID",
    .limits = {0, 2047, 1}, .digits = 4,
});
cI32Ctrl searchFrayCycNum({
    .group = Group::search, .index = 41, .name = "searchFrayCycNum", .label = "Search Fray Cyc Num", .initial = -1,
    .limits = {-1, 63, 1}, .digits = 2,
});
cI32Ctrl searchFrayDataLength({
    .group = Group::search, .index = 42, .name = "searchFrayDataLength", .label = "Search Fray Data Length",
    .initial = 1, .limits = {1, 12, 1}, .digits = 3,
});
cStringCtrl searchFrayData({
    .group = Group::search, .index = 43, .name = "searchFrayData", .label = "Search Fray Data",
    .initial = AnyPattern(24), .characters = "0123456789ABCDEFX$", .length = 24,
});
cEnumCtrl<eA429Trigger> searchA429Mode({
    .group = Group::search, .index = 71, .name = "searchA429Mode", .label = "Search A429 Mode",
    .initial = eA429Trigger::label,
    .allowed = OfferedBy<eA429Trigger>(eOfferedBy::search),
});
cI32Ctrl searchA429Label({
    .group = Group::search, .index = 72, .name = "searchA429Label", .label = "Search A429 Label", .initial = -1,
    .limits = {0, 255, 1}, .digits = 3,
});
cStringCtrl searchA429Data({
    .group = Group::search, .index = 73, .name = "searchA429Data", .label = "Search A429 Data",
    .initial = "00000000000000000000000", .characters = "01", .length = 23,
});
cStringCtrl searchA429Sdi({
    .group = Group::search, .index = 74, .name = "searchA429Sdi", .label = "Search A429 SDI", .initial = "00",
    .characters = "01", .length = 2,
});
cStringCtrl searchA429Ssm({
    .group = Group::search, .index = 75, .name = "searchA429Ssm", .label = "Search A429 SSM", .initial = "00",
    .characters = "01", .length = 2,
});
cEnumCtrl<eA429SelToDef> searchA429SelToDef({
    .group = Group::search, .index = 76, .name = "searchA429SelToDef", .label = "Search A429 Select to Define",
    .initial = eA429SelToDef::data, .mayBeEmpty = true, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&searchMode, &a429Format},
    .adjustLimits = AdjSearchA429SelToDef,
});
cI32Ctrl searchA429DataBitSel({
    .group = Group::search, .index = 77, .name = "searchA429DataBitSel", .label = "Search A429 Data Bit Select",
    .limits = {0, 22, 1}, .digits = 2, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&searchMode, &a429Format},
    .adjustLimits = AdjSearchA429DataBitSel,
});
cI32Ctrl searchA429SsmBitSel({
    .group = Group::search, .index = 79, .name = "searchA429SsmBitSel", .label = "Search A429 SSM Bit Select",
    .limits = {0, 1, 1}, .digits = 2, .attributes = notRecalled | noLimitMessage,
});
cI32Ctrl searchA429SdiBitSel({
    .group = Group::search, .index = 81, .name = "searchA429SdiBitSel", .label = "Search A429 SDI Bit Select",
    .limits = {0, 1, 1}, .digits = 2, .attributes = notRecalled | noLimitMessage,
});
// clang-format on

}  // namespace orvista::ctrl
