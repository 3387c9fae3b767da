// Television triggers.
#include <cmath>

#include "settings/channel/channel_controls.h"
#include "settings/display/display_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_mode.h"
#include "settings/trigger/trigger_sources.h"
#include "settings/trigger/trigger_types.h"

namespace orvista::ctrl {

namespace {

// Standards up to secam are told by their place in the enumeration, so a value inserted before
// secam counts as broadcast; palM is tested by name.
bool IsBroadcast(eTvStandard standard) {
    return standard <= eTvStandard::secam || standard == eTvStandard::palM;
}

// The model alone decides this set, so it is fixed at initialisation and needs no limits routine.
// Offering comes second because it goes by what is allowed.
void IniTvSrc(cCtrl&) {
    tvSrc.AllowOnly(OnThisModel(kAnalogSources));
    tvSrc.OfferAllowed();
}

// Starts from all modes again, so that what the former standard ruled out comes back. allLines is
// the one mode that stays allowed whatever the standard, so ShowLines can set it without a check.
void AdjTvMode(cCtrl&) {
    const cSet ofFields{eTvMode::lineField1, eTvMode::lineField2, eTvMode::lineAlternate};
    tvMode.AllowAll();
    if (IsBroadcast(tvStd)) {
        tvMode.Forbid(eTvMode::line);
    } else if (tvStd == eTvStandard::generic) {
        tvMode.AllowOnly(tvMode.Allowed() - cSet{eTvMode::allFields, eTvMode::lineAlternate, eTvMode::line});
    } else if (tvStd >= eTvStandard::i1080at50) {
        tvMode.AllowOnly(tvMode.Allowed() - ofFields);
    } else {
        tvMode.AllowOnly({eTvMode::allFields, eTvMode::allLines, eTvMode::line});
    }
}

struct tLines {
    int first, last;
};

// Fields 1 and 2 of a picture, and what both have.
struct tFieldLines {
    tLines field1, field2, alternate;
};

// Field 2 of pal and palM counts on through the picture, that of ntsc starts again at 1. The
// alternate range ends with the shorter field: 314 to 625 are 312 lines, so pal stops at 312
// although field 1 has 313.
tLines LinesOf(eTvStandard standard, eTvMode mode) {
    constexpr tLines any{1, 1024};
    constexpr tFieldLines ntsc{{1, 263}, {1, 262}, {1, 262}}, pal{{1, 313}, {314, 625}, {1, 312}},
        palM{{1, 263}, {264, 525}, {1, 262}};
    switch (standard) {
        case eTvStandard::p480at60:
            return {1, 525};
        case eTvStandard::p567at50:
            return {1, 625};
        case eTvStandard::p720at50:
        case eTvStandard::p720at60:
            return {1, 750};
        case eTvStandard::generic:
            return any;
        default:
            if (!IsBroadcast(standard)) return {1, 1125};
    }
    // Whatever is broadcast but neither ntsc nor palM, secam included, takes the pal lines.
    const tFieldLines& lines = standard == eTvStandard::ntsc ? ntsc : standard == eTvStandard::palM ? palM : pal;
    return mode == eTvMode::lineField1      ? lines.field1
           : mode == eTvMode::lineField2    ? lines.field2
           : mode == eTvMode::lineAlternate ? lines.alternate
                                            : any;
}

void AdjTvLine(cCtrl&) {
    const tLines lines = LinesOf(tvStd, tvMode);
    tvLine.SetRange(lines.first, lines.last);
}

// The same number of fields takes another time now. A setup brings its time.
void EffTvStd(cCtrl&) {
    if (trigMode != eTrigMode::tv) return;
    // Here the time in seconds wins: it stays, and the number of fields is worked out from it.
    if (trigHoldoff.WasSet()) return void(trigHoldoffTvField.Set(FieldsFromHoldoff(trigHoldoff, tvStd, true)));
    const double holdoff = HoldoffFromFields(trigHoldoffTvField, tvStd, true);
    // A difference of half a step or less is the same setting after rounding, so neither the
    // holdoff nor trigHoldoffForce is touched.
    if (std::abs(holdoff - trigHoldoff) <= trigHoldoff.GetLimits().resolution / 2) return;
    trigHoldoff.Set(holdoff);
    trigHoldoffForce.Set();
}

// Both callers give a delay of four divisions: 40 µs at 10 µs per division, and 16 µs at 4 µs.
void ShowLines(double secondsPerDivision, double delay) {
    mainScale.Set(secondsPerDivision);
    mainDelay.Set(delay);
    tvMode.Set(eTvMode::allLines);
}

// One press puts a video signal on the screen: 1 V from sync to white over seven divisions.
void EffTvAutoSet(cCtrl&) {
    // tvSrc admits analog channels only, so its number can index the channel settings.
    const int channel = Number(tvSrc);
    timeMode.Set(eTimeMode::normal);
    chanOffset[channel].Set(0.245);
    // 1 V at 0.14 V per division takes 1 / 0.14, about 7.1 divisions.
    chanScale[channel].Set(0.14);
    chanOn[channel].Set(eState::on);
    trigMode.Set(eTrigMode::tv);
    gratType.Set(tvStd == eTvStandard::ntsc ? eGratType::ire : eGratType::millivolts);
    // For the generic standard neither branch runs: time scale, delay and tvMode stay as they
    // were.
    if (IsBroadcast(tvStd))
        ShowLines(10e-6, 40e-6);
    else if (tvStd != eTvStandard::generic)
        ShowLines(4e-6, 16e-6);
}

}  // namespace

// clang-format off
cEnumCtrl<eChanId> tvSrc({
    .group = Group::trig, .index = 22, .name = "tvSrc", .label = "TV Source", .initial = eChanId::ch1,
    .allowed = kAnalogSources,
    .initialise = IniTvSrc,
});
cEnumCtrl<eTvMode> tvMode({
    .group = Group::trig, .index = 23, .name = "tvMode", .label = "TV Mode", .initial = eTvMode::field1,
    .allowed = {eTvMode::field1, eTvMode::field2, eTvMode::allFields, eTvMode::allLines, eTvMode::line,
                eTvMode::lineField1, eTvMode::lineField2, eTvMode::lineAlternate},
    .dependsOn = {&tvStd},
    .adjustLimits = AdjTvMode,
});
cEnumCtrl<eSlope> tvPolarity({
    .group = Group::trig, .index = 24, .name = "tvPolarity", .label = "TV Polarity", .initial = eSlope::negative,
    .values = polarityValues, .allowed = {eSlope::negative, eSlope::positive},
});
cEnumCtrl<eTvStandard> tvStd({
    .group = Group::trig, .index = 25, .name = "tvStd", .label = "TV Standard", .initial = eTvStandard::ntsc,
    .onChange = EffTvStd,
});
cI32Ctrl tvLine({
    .group = Group::trig, .index = 26, .name = "tvLine", .label = "TV Line", .initial = 1, .limits = {1, 1024, 1},
    .digits = 4,
    .dependsOn = {&tvStd, &tvMode},
    .adjustLimits = AdjTvLine,
});
cF64Ctrl tvGenTime({
    .group = Group::trig, .index = 27, .name = "tvGenTime", .label = "TV Generic Time", .initial = 26e-6,
    .limits = {20e-9, 300e-6, 10e-9}, .digits = 15, .format = seconds,
});
cI32Ctrl tvGenEdge({
    .group = Group::trig, .index = 28, .name = "tvGenEdge", .label = "TV Generic Edge", .initial = 1,
    .limits = {1, 4095, 1}, .digits = 8,
});
cEnumCtrl<eState> tvHorzSyncEnable({
    .group = Group::trig, .index = 29, .name = "tvHorzSyncEnable", .label = "TV Horz Sync Enable",
});
// Goes into the record even while tvHorzSyncEnable is off, as the two are copied independently.
cF64Ctrl tvHorzSync({
    .group = Group::trig, .index = 30, .name = "tvHorzSync", .label = "TV Horz Sync",
    .initial = 1e-6, .limits = {1e-6, 200e-6, 10e-9}, .digits = 15, .format = seconds,
});
cMntCtrl tvAutoSet({
    .group = Group::trig, .index = 31, .name = "tvAutoSet", .label = "TV AutoSet",
    .onChange = EffTvAutoSet,
});
cEnumCtrl<eState> tvRawMode({
    .group = Group::trig, .index = 32, .name = "tvRawMode", .label = "TV Raw Mode",
    .attributes = notRecalled | factoryDefaultOnly,
});

// With neither a sources routine nor patterns in the row, tvSrc is the only trigger source.
// tvPolarity stands as its slope, so it takes part when slopes are turned for an inverted channel.
const cTriggerTypes tvType({
    {eTrigMode::tv,
     {.signs = {'%'}, .lines = {{&tvSrc, &tvPolarity}},
      .conditions = {{&tTrigSetup::tvSrc, tvSrc}, {&tTrigSetup::tvPolarity, tvPolarity}, {&tTrigSetup::tvStd, tvStd},
                    {&tTrigSetup::tvMode, tvMode}, {&tTrigSetup::tvLine, tvLine},
                    {&tTrigSetup::tvGenTime, tvGenTime}, {&tTrigSetup::tvGenEdge, tvGenEdge},
                    {&tTrigSetup::tvHorzSyncEnable, tvHorzSyncEnable}, {&tTrigSetup::tvHorzSync, tvHorzSync},
                    {&tTrigSetup::tvRawMode, tvRawMode}}}},
});
// clang-format on

}  // namespace orvista::ctrl
