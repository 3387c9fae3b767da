/*
 * Turns the record of each input into codes for its preamp, and passes external and logic inputs
 * on to their own routines. A change of scale runs through SetPath, SetGain, ProgOffset and
 * ProgTrigLevel in this order; each leaves results in mSet or in the preamp that the later ones
 * read. Changes that leave the path alone enter further down the chain, so they need an mSet that
 * SetChanYScale has filled before. Preamps exist between StartFrontEnd and StopFrontEnd; without
 * one, an analog channel's record can be written but programs nothing.
 */
#include "hardware/frontend/channel_configuration.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <mutex>

#include "hardware/chips/asic_peripherals.h"
#include "hardware/chips/fpga_interrupts.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/frontend/converter_chip.h"
#include "hardware/frontend/external_inputs.h"
#include "hardware/frontend/preamp.h"
#include "hardware/setup/change_records.h"
#include "hardware/setup/vertical_scale.h"
#include "runtime/debug_output.h"
#include "runtime/platform_profile.h"
#include "runtime/services.h"

namespace orvista {
namespace {

constexpr double screenAtUnity = 0.390625;  // volts at the converter that fill the screen
constexpr int idleProbeOffset = 0x20800, middleOffset = 131094;
constexpr double probeOffsetSpan = 131071.5;  // codes for 1
constexpr int referenceGain = 8;              // unity, which the trigger path always has
constexpr const char* gainNames[] = {" 2  1.6 2.6", " 2   1  2.6", " 1  1.6 2.6", " 2  1.6  1 ",
                                     " 1   1  2.6", " 2   1   1 ", " 1  1.6  1 ", "1/3 1.6 2.6",
                                     " 1   1   1 ", "1/3  1  2.6", "1/6 1.6 2.6", "1/3 1.6  1 ",
                                     "1/6  1  2.6", "1/3  1   1 ", "1/6 1.6  1 ", "1/6  1   1 "};

std::array<std::unique_ptr<cRuxel>, 4>& Preamps() {
    static std::array<std::unique_ptr<cRuxel>, 4> preamps;
    return preamps;
}
std::mutex endLock;  // between an overload's interrupt and the end of the preamps

bool IsOn(eBwLimit limit) {
    return limit == eBwLimit::on;
}
// Goes by what mSet says, not by the wanted mImpedance, so it is right only after SetPath has
// stored both indices. ConverterOf depends on sharesConverter in the same way.
const tCalLine& PathOf(const tChanFrontEnd& input) {
    return ChanCal(input.mChan).attenCoeff[input.mSet.fiftyOhm][input.mSet.divided];
}
const tCalLine& ConverterOf(const tChanFrontEnd& input) {
    return ChanCal(input.mChan).adcCoeff[input.mSet.sharesConverter];
}
const tF32 (&RangesOf(const tChanFrontEnd& input))[16] {
    return ChanCal(input.mChan).maxRange[IsOn(input.mBwLimit)][input.mSet.fiftyOhm][input.mSet.divided];
}

// The exclusive or finds the partner: 0 with 1, 2 with 3. With channels 1, 2 and 3 acquired, a
// four-input chip makes channel 3 count as sharing although channel 4 is off; otherwise only 1 and
// 2 share. A channel that isn't acquired never does.
bool SharesConverter(eChanId channel) {
    const cSourceSet acquired = SignalSources().needed.Get() & kAnalogSources;
    const bool servesAll = Zirra().IsFourInputChip() && acquired.Count() == 3;  // the fourth one, too
    return acquired.IsMember(channel) && (servesAll || acquired.IsMember(eChanId{Number(channel) ^ 1}));
}

void SetPath(tChanFrontEnd& input, cRuxel& preamp) {
    const double range = input.mRange / input.mProbeAtten;
    const bool fiftyOhm = input.mImpedance == eImpedance::fiftyOhm;
    const int offsetRange = preamp.SelectOffsetRange(range, fiftyOhm);
    if (FrontEndTrace().scale) {
        DebugPrintf("\n\nsetChanYScale(%d, %6.3f)\n", Number(input.mChan) + 1, range);
        DebugPrintf("  offset range %i\n", offsetRange);
    }
    input.mSet.offsetRange = offsetRange;
    // The offset stays at the middle code after a change of range until ProgOffset sets it again,
    // so SetGainAndOffset has to follow SetPath.
    if (preamp.OffsetRange() != offsetRange) {
        preamp.SetOffsetDac(middleOffset);  // the ranges meet there: no jump on the way
        Settling().WaitMilliseconds(3);
        preamp.SetOffsetRange(offsetRange);
    }
    input.mSet.fiftyOhm = fiftyOhm;
    input.mSet.divided = preamp.SelectAtten(range, fiftyOhm);
    preamp.SetImpedance(fiftyOhm);
    preamp.SetAtten(input.mSet.divided);
    preamp.SetFlatness(ChanCal(input.mChan).flatness[fiftyOhm][input.mSet.divided]);
    // From volts at the connector to volts behind the divider. PathOf needs the two indices stored
    // above.
    input.mSet.range = PathOf(input).B1 * range;
    if (FrontEndTrace().scale) DebugPrintf("  gain table [%i][%i]\n", IsOn(input.mBwLimit), input.mSet.divided);
}

int ChooseCoarseGain(const tF32 (&ranges)[16], double needed) {
    int gain = 0;
    while (gain < 15 && ranges[gain] < needed) ++gain;
    // If no range is large enough, the search has ended at gain 15, which is then used in spite of
    // the message.
    if (ranges[gain] < needed)
        DebugPrintf("FAIL: Preamp range %f not found. Max range %f\n", needed, static_cast<double>(ranges[15]));
    // Gain 3 replaces gain 1 where the vernier can still make up the difference. With the default
    // ranges, 0.07 V moves from 0.08 to 0.129 V, a vernier of 1.84; 0.06 V stays, as gain 3 would
    // need 2.15.
    return gain == 1 && needed > ranges[3] / 2 ? 3 : gain;
}

void SetGain(tChanFrontEnd& input, cRuxel& preamp) {
    const tChanCal& cal = ChanCal(input.mChan);
    auto& set = input.mSet;
    const double ratio = ConverterOf(input).B1;
    set.coarseGain = ChooseCoarseGain(RangesOf(input), set.range * ratio);
    preamp.SetCoarseGain(set.coarseGain);

    // The converter's ratio went into the choice of the gain and comes out again here, so that the
    // result compares with set.range. By default a range of 0.4 V takes gain 8, reaches 0.42 V and
    // leaves a vernier of 1.05, code 13.
    const double reached = RangesOf(input)[set.coarseGain] / ratio;
    set.preampGain = screenAtUnity / reached;
    set.vernier = reached / set.range;
    // Halves the vernier into its span of 1 to 2. A range of 0.016 V at gain 0, which reaches 0.05
    // V, gives 3.125: the vernier becomes 1.5625 and magnify 2. The range must be above zero, or
    // the loop would not end.
    for (set.magnify = 1; set.vernier >= 2; set.vernier /= 2) set.magnify *= 2;
    const double code = std::clamp(cal.vernGain(set.vernier), 0.0, 255.0);
    preamp.SetVernierDac(static_cast<int>(code));

    const bool limited = IsOn(input.mBwLimit);
    // The errors depend on gain and vernier code, so they are found anew with each gain.
    // ProgOffset and ProgTrigLevel take them from mSet.
    set.offsetError = cal.offsetError[limited][set.fiftyOhm][set.divided][set.coarseGain](code);
    for (int i = 0; i < 2; ++i) set.levelError[i] = cal.trigDcVernOffset[i][limited](code);
    if (!FrontEndTrace().scale) return;
    DebugPrintf("  coarse gain [%i], %s\n", set.coarseGain, gainNames[set.coarseGain]);
    DebugPrintf("  vernier %6.5f  dac %#2x\n", set.vernier, static_cast<int>(code));
    DebugPrintf("    offset error %6.5f\n", set.offsetError);
    for (int i = 0; i < 2; ++i) DebugPrintf("    level #%d error %6.5f\n", i + 1, set.levelError[i]);
    DebugPrintf("  magnify %2d\n", set.magnify);
}

// Gives the probe its part of the offset; what is left is the front end's.
double SetProbeOffset(const tChanFrontEnd& input, double offset) {
    const int channel = Number(input.mChan);
    double probe = input.mProbeOffset;
    // The probe takes over the channel's whole offset, and the zero returned keeps ProgOffset from
    // applying it a second time.
    if (input.mProbeOffsetUsed && input.mProbeOffsetFollows) {
        probe -= offset * input.mProbeOffsetGain;
        offset = 0;
    }
    // Moves -1 to 1 onto codes from 0 up: -1 gives 0, and 0 gives 131071.5, sent as 131071.
    const double code = std::clamp((probe + 1) * probeOffsetSpan, 0.0, static_cast<double>(cHoskarIO::maxCode));
    HoskarIO().SetDac(eDac::probeOffset1 + channel,
                      input.mProbeOffsetUsed ? static_cast<std::uint32_t>(code) : idleProbeOffset);
    HoskarIO().EnableProbeOffset(channel, input.mProbeOffsetUsed);
    return offset;
}

// The converter shifts the input so that the offset comes to the middle of the screen, and takes away what path, preamp
// and converter add.
void ProgOffset(const tChanFrontEnd& input, cRuxel& preamp) {
    const tChanCal& cal = ChanCal(input.mChan);
    const auto& set = input.mSet;
    double offset = input.mInvert ? -input.mOffset : input.mOffset;
    if (input.mOffsetAtTip) offset /= input.mProbeAtten;
    offset = SetProbeOffset(input, offset);

    const double step = cal.offsetRange[set.offsetRange] * cal.offsetCoeff.B1;
    // The converter's zero error is divided by the gain before it, which refers it to the preamp's
    // input, where offsetError is given.
    const double error = ConverterOf(input).B0 / (set.vernier * set.preampGain) - set.offsetError;
    const tCalLine& path = PathOf(input);
    // All terms are in codes: the errors, the path's own volts, the code for 0 V and the wanted
    // offset; 0.5 rounds for the cast. With default factors, the first offset range and the
    // undivided path, 0 V gives 131017 and 0.1 V gives 133499, since step is negative.
    const double code =
        error / (path.B1 * step) - path.B0 / step - cal.offsetCoeff.B0 / cal.offsetCoeff.B1 - offset / step + 0.5;
    preamp.SetOffsetDac(static_cast<std::int64_t>(std::clamp(code, -1.0, 1e6)));
    if (FrontEndTrace().scale) DebugPrintf("\nprogOffset %6.3x\n", preamp.OffsetCode());
}

// Wide hysteresis for small signals: there the comparators see more noise.
void SetHysteresis(const tChanFrontEnd& input, cRuxel& preamp) {
    const double perDivision = ConverterOf(input).B1 * input.mSet.range / 8;
    const bool limited = IsOn(input.mBwLimit), rejects = input.mNoiseReject == eNRejLimit::on;
    const bool noisy = perDivision < 0.008, widest = perDivision >= 0.003 && perDivision < 0.004;
    // At 5 mV per division the width is 1 without bandwidth limit and 0 with it; noise reject adds
    // one to either. At 3.5 mV without the limit it is 2, so the maximum is set.
    const int width = rejects + (noisy && !limited) + widest;  // 0 normal, 1 wide, 2 or more: all there is
    width < 2 ? preamp.SetHyst(width) : preamp.SetHystMax();
}

// Half the hysteresis, toward where the wanted edges come from. In volts at the connector.
void MoveByHysteresis(const tChanFrontEnd& input, const cRuxel& preamp, double (&levels)[2]) {
    if (!input.mTrigSlope) return;
    // The width is one of hardware divisions, which the display may magnify.
    const double division = input.mRange / 8 / input.mProbeAtten * input.mSet.magnify;
    // A rising edge switches half the width above the middle, so the middle goes down by that
    // much; for falling edges it goes up. With 0.4 divisions at 0.5 V each and a 1:1 probe, a
    // rising level of 1 V becomes 0.9 V. Inversion turns the edges round at the input, hence the
    // sign.
    const double half = preamp.GetHystWidth() / 2 * division * (input.mInvert ? -1 : 1);
    const bool firstFalls = input.mTrigSlope == eSlope::negative, secondRises = input.mTrigSlope == eSlope::positive;
    // For both edges, neither flag is set: comparator 0 goes down for the rising ones and
    // comparator 1 up for the falling ones.
    if (!input.mIsOfBus[0]) levels[0] += firstFalls ? half : -half;
    if (!input.mIsOfBus[1]) levels[1] += secondRises ? -half : half;
}

void ProgTrigLevel(const tChanFrontEnd& input, cRuxel& preamp) {
    const tChanCal& cal = ChanCal(input.mChan);
    const auto& set = input.mSet;
    const bool dcPath = input.mTrigCoupling != eCoupling::ac && input.mTrigCoupling != eCoupling::lfReject;
    double levels[] = {input.mSplitLevels ? input.mTrigLevel1 : input.mTrigLevel,
                       input.mSplitLevels ? input.mTrigLevel2 : input.mTrigLevel};
    for (double& level : levels) {
        if (dcPath) level -= input.mOffset;  // the offset converter shifts this path, too
        level *= (input.mInvert ? -1 : 1) / input.mProbeAtten;
        // ProgOffset corrects the converter's zero error with the offset converter, which moves
        // the DC trigger path as well; the level has to go along.
        if (dcPath) level += ConverterOf(input).B0 / (set.vernier * set.preampGain) / PathOf(input).B1;
    }
    // Must come before MoveByHysteresis, which asks the preamp for the width.
    SetHysteresis(input, preamp);
    MoveByHysteresis(input, preamp, levels);

    const bool limited = IsOn(input.mBwLimit);
    // Picks the column of trigGain and trigHfOffset; HF reject goes before the bandwidth limit.
    const int filter = IsOn(input.mHfReject) ? 2 : limited;
    const int coupling = input.mTrigCoupling == eCoupling::ac ? 1 : dcPath ? 0 : 2;
    // Scales connector volts by divider and coarse gain, relative to the unity gain. With default
    // ranges and no divider, gain 0 gives 0.42 / 0.05 = 8.4, so 10 mV at the connector become 84
    // mV.
    const double toReference =
        cal.maxRange[limited][0][0][referenceGain] / RangesOf(input)[set.coarseGain] * PathOf(input).B1;
    for (int i = 0; i < 2; ++i) {
        const double volts = set.levelError[i] + cal.trigGain[i][filter] * toReference * levels[i] +
                             cal.trigHfOffset[i][filter] + (coupling > 0 ? cal.trigLfOffset[i][coupling] : 0.0);
        const int code = TrigLevelToDac(input.mChan, volts, i);
        preamp.SetCompLevel(code, i);
        if (!FrontEndTrace().trigger) continue;
        DebugPrintf("\nprogTrigLevel #%d %6.3f\n", i + 1, levels[i]);
        DebugPrintf("  comparator level #%d %6.4f\n", i + 1, volts);
        DebugPrintf("  dac value #%d %6.3x\n", i + 1, code);
    }
}

void SetGainAndOffset(tChanFrontEnd& input, cRuxel& preamp) {
    // Has to be settled first, as SetGain, ProgOffset and ProgTrigLevel all take the converter's
    // factors by it. The working scale comes last because it needs the magnify that SetGain finds.
    input.mSet.sharesConverter = SharesConverter(input.mChan);
    SetGain(input, preamp);
    ProgOffset(input, preamp);
    ProgTrigLevel(input, preamp);
    SetWorkingScale(input.mChan, MakeVerticalScale(input.mRange, input.mOffset, input.mSet.magnify, input.mInvert));
}

eTrigPath TrigPathOf(eCoupling coupling) {
    return coupling == eCoupling::ac         ? eTrigPath::ac
           : coupling == eCoupling::lfReject ? eTrigPath::lfReject
                                             : eTrigPath::dc;
}

}  // namespace

cRuxel* Preamp(eChanId channel) {
    // Null also for an analog channel that the model lacks, before the start and after the stop.
    // Preamps() keeps ownership.
    return KindOf(channel) == eSourceKind::analog ? Preamps()[Number(channel)].get() : nullptr;
}

tFrontEndTrace& FrontEndTrace() {
    static tFrontEndTrace trace;
    return trace;
}

tChanFrontEnd& ChanFrontEnd(eChanId source) {
    static std::array<tChanFrontEnd, 8> inputs{{{eChanId::ch1},
                                                {eChanId::ch2},
                                                {eChanId::ch3},
                                                {eChanId::ch4},
                                                {eChanId::ext},
                                                {eChanId::d0},
                                                {eChanId::d8},
                                                {eChanId::none}}};
    if (source >= eChanId::ch1 && source <= eChanId::ext) return inputs[Number(source)];
    // Each logic input leads to the record of its pod. Sources without a front end share the last
    // record, whose mChan is none, so it finds no preamp.
    return inputs[kPod1Bits.IsMember(source) ? 5 : kPod2Bits.IsMember(source) ? 6 : 7];
}

void SetChanYScale(tChanFrontEnd& input) {
    cRuxel* preamp = Preamp(input.mChan);
    if (!preamp) return;
    SetPath(input, *preamp);
    SetGainAndOffset(input, *preamp);
}

void SetChanCoupling(tChanFrontEnd& input) {
    const bool ac = input.mCoupling == eCoupling::ac;
    cRuxel* preamp = Preamp(input.mChan);
    if (preamp && (ac || input.mCoupling == eCoupling::dc)) preamp->SetCoupling(ac);
}

void SetChanBwLimit(tChanFrontEnd& input) {
    cRuxel* preamp = Preamp(input.mChan);
    if (!preamp) return;
    preamp->SetBwLimit(IsOn(input.mBwLimit));
    // The limit selects other ranges and error factors, so gain, offset and levels are found
    // again; the path doesn't depend on it.
    SetGainAndOffset(input, *preamp);
}

void MarkChanTrigChange(const tChanFrontEnd& input) {
    if (input.mChan != eChanId::none) DvrChanges().Of(input.mChan).Mark(eChange::trigger);
}

void SetChanTrigLevel(tChanFrontEnd& input) {
    MarkChanTrigChange(input);
    if (cRuxel* preamp = Preamp(input.mChan)) return ProgTrigLevel(input, *preamp);
    if (input.mChan == eChanId::ext) ApplyExternalTrigger(input);
    if (kDigitalBits.IsMember(input.mChan)) ApplyPodThreshold(input);
}

void SetChanTrigCoupling(tChanFrontEnd& input) {
    if (cRuxel* preamp = Preamp(input.mChan)) preamp->SetTrigCoupling(TrigPathOf(input.mTrigCoupling));
    // The coupling decides whether the offset is taken from the level and which trigLfOffset is
    // added, so the codes change with it.
    SetChanTrigLevel(input);
}

void SetChanHfReject(tChanFrontEnd& input) {
    if (cRuxel* preamp = Preamp(input.mChan)) preamp->SetHfReject(IsOn(input.mHfReject));
    SetChanTrigLevel(input);
}

void UpdateAdcModes() {
    Zirra().ApplyChannels(SignalSources().needed.Get());
    for (const eChanId channel : kAnalogSources) {
        tChanFrontEnd& input = ChanFrontEnd(channel);
        cRuxel* preamp = Preamp(channel);
        // SetGainAndOffset stores the new state, so channels whose sharing hasn't changed are left
        // undisturbed.
        if (preamp && SharesConverter(channel) != input.mSet.sharesConverter) SetGainAndOffset(input, *preamp);
    }
}

int TrigLevelToDac(eChanId channel, double level, int comparator) {
    // Coarse codes count from 2; the fine code lowers the level from there.
    const tChanCal& cal = ChanCal(channel);
    const auto& steps = cal.trigMsb[comparator];
    // Finds the last coarse level that is not below the wanted one. With default factors 0.1 V
    // stops at 0.10919 V, step 5, and needs 25 fine codes: 0x719. Levels beyond either end stay at
    // the clamped fine code of the first or last step.
    int step = 0;
    while (step < 11 && steps[step + 1] >= level) ++step;
    const double fine = std::clamp(cal.trigLsbCoeff[comparator](level - steps[step]), 0.0, 255.0);
    return (step + 2) << 8 | static_cast<int>(fine);
}

void ApplyFrontEnd() {
    for (const eChanId channel : kAnalogSources) {
        if (!Preamp(channel)) continue;
        tChanFrontEnd& input = ChanFrontEnd(channel);
        SetChanCoupling(input);
        // Goes before the bandwidth limit and the trigger routines, which build on the mSet that
        // it fills.
        SetChanYScale(input);
        SetChanBwLimit(input);
        SetChanTrigCoupling(input);
        SetChanHfReject(input);
    }
    ApplyExternalInputs();
    Zirra().ApplyFactors();
}

void StartFrontEnd() {
    Zirra().Init();
    for (int i = 0; i < PlatformProfile().analogChannels; ++i) {
        const eChanId channel = eChanId::ch1 + i;
        Preamps()[i] = std::make_unique<cRuxel>(channel);
    }
    ApplyFrontEnd();
    // Installed once the preamps exist. It switches the preamp alone and doesn't touch mImpedance
    // or mSet.
    InterruptActions().switchToOneMegohm = [](eChanId channel) {
        const std::scoped_lock hold(endLock);
        if (cRuxel* preamp = Preamp(channel)) preamp->SetImpedance(false);
    };
}

void StopFrontEnd() {
    // Waits for a switch to 1 megohm that is under way. One that comes later finds no preamp and
    // does nothing.
    const std::scoped_lock hold(endLock);
    for (auto& preamp : Preamps()) preamp.reset();
    Zirra().Release();
}

namespace {

const cServiceEntry service({
    .place = eService::hardware,
    .name = "front end",
    .after = "acquisition hardware",
    .start =
        [](std::string&) {
            StartFrontEnd();
            return true;
        },
    .stop = StopFrontEnd,
});

}  // namespace

}  // namespace orvista
