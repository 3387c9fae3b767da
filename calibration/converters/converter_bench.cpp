/*
 * Feeds calibrator signals to all analog channels and delivers converter samples that begin with
 * slice 0. Constructing the bench sets up the channels and selects a signal; destroying it grounds
 * the calibrator and applies the settings' bandwidth and scale again. FindSlices has to succeed
 * before Acquire is used, since it fills mFirst, the count of samples that Acquire cuts from the
 * start of each chip's capture. Sweep combines SetCalLevel and Acquire and hands the codes of each
 * level to a callback. The gains, offsets and level lines come from FrameCal().calibrator, so a
 * step that changes them there affects the next selection or level.
 */
#include "calibration/converters/converter_bench.h"

#include <algorithm>

#include "calibration/calibration_log.h"
#include "calibration/calibration_steps.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/frontend/converter_chip.h"
#include "hardware/frontend/preamp.h"
#include "hardware/generator/calibrator.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista {

using namespace ctrl;

// Averages each slice over whole rounds of kSlices samples; a remainder at the end is ignored. The
// samples must begin with slice 0 for the indices to be right, and there must be at least one
// whole round, as the sums are divided by the number of rounds.
tSliceMeans MeansOf(std::span<const std::uint8_t> samples) {
    std::array<std::uint32_t, kSlices> sums{};
    const std::size_t rounds = samples.size() / kSlices;
    for (std::size_t round = 0; round < rounds; ++round)
        for (int slice = 0; slice < kSlices; ++slice) sums[slice] += samples[round * kSlices + slice];
    tSliceMeans means;
    for (int slice = 0; slice < kSlices; ++slice) means[slice] = sums[slice] / static_cast<double>(rounds);
    return means;
}

std::optional<int> FindSliceZero(int chip) {
    Zirra().ProgramSliceId();
    const std::vector<std::uint8_t> codes = Zirra().Capture(chip, kSlices);
    // Takes the chips out of the slice identification again. It comes before the search so that
    // they are restored when slice 0 is not found, too.
    Zirra().ProgramChips();
    const auto found = std::ranges::find(codes, 0);
    // The position of the code 0 is the number of samples ahead of slice 0: found at index 5, the
    // first five samples have to be dropped.
    if (found != codes.end()) return static_cast<int>(found - codes.begin());
    CalLog().Line("FAILED!  Slice 0 Not found");
    CalLog().Line("  Zirra Id = %d", chip);
    for (int i = 0; i < kSlices; ++i) CalLog().Line("  Data[%d] = %d", i, codes[i]);
    return std::nullopt;
}

cSourceSet cConverterBench::Channels() {
    // The range includes its last channel, hence the 1 subtracted: four channels run from ch1 to
    // ch1 + 3.
    return cSourceSet::Range(eChanId::ch1, eChanId::ch1 + (PlatformProfile().analogChannels - 1));
}

cConverterBench::cConverterBench() {
    constexpr double fullScale = 0.5;  // without divider
    for (const eChanId channel : Channels()) {
        const int unit = IndexInKind(channel);
        chanCoupling[unit].Set(eCoupling::dc);
        chanImpedance[unit].Set(eImpedance::oneMegohm);
        chanBwLimit[unit].Set(eBwLimit::off);
        chanInvert[unit].Set(eState::off);
        SetChanScaleOffset(channel, fullScale, 0);
    }
    SwitchOn(Channels());
}

cConverterBench::~cConverterBench() {
    SetCalSource(eCalSource::ground);
    // SelectCalSignal and SetCalLevel wrote to the preamps past the settings, so the front end is
    // set again from what the settings hold.
    for (const eChanId channel : Channels()) {
        tChanFrontEnd& input = ChanFrontEnd(channel);
        SetChanBwLimit(input);
        SetChanYScale(input);
    }
}

void cConverterBench::SwitchOn(const cSourceSet& channels) {
    SetSourcesOn(channels);
    runMode.Set(eRunMode::stopped);
    ResolveAndApply();
    // Has to follow ResolveAndApply, which brings the settings to the hardware and could overwrite
    // what is written to the preamps here. mAc keeps the signal chosen last, so switching channels
    // does not change it.
    SelectCalSignal(mAc);
}

void cConverterBench::SelectCalSignal(bool ac) {
    mAc = ac;
    SetCalSource(ac ? eCalSource::sine : eCalSource::ground);
    for (const eChanId channel : Channels()) {
        const tZirraCalibratorCal& cal = FrameCal().calibrator[Number(channel)];
        cRuxel& preamp = *Preamp(channel);
        preamp.SetBwLimit(false);
        preamp.SetOffsetRange(0);
        preamp.SetCoarseGain(ac ? cal.acGain : cal.dcGain);
        preamp.SetVernierDac(ac ? cal.acVernier : cal.dcVernier);
        // Only the sine has a stored offset. For levels the source is grounded and the offset
        // converter itself makes the voltage, so its code is left for SetCalLevel or the caller to
        // set.
        if (ac) preamp.SetOffsetDac(cal.acOffsetCode);
    }
}

void cConverterBench::SetCalLevel(double volts) {
    for (const eChanId channel : Channels())
        Preamp(channel)->SetOffsetDac(static_cast<std::int64_t>(FrameCal().calibrator[Number(channel)].level(volts)));
}

bool cConverterBench::FindSlices() {
    for (int chip = 0; chip < Zirra().ChipCount(); ++chip) {
        const auto found = FindSliceZero(chip);
        // Stops at the first chip without slice 0. Entries of mFirst from there on are not
        // updated, so nothing should be acquired after a failure.
        if (!found) return false;
        mFirst[chip] = *found;
    }
    return true;
}

eCalResult cConverterBench::Acquire(std::size_t samples, tChipSamples& codes) {
    if (!CalProgressTick()) return eCalResult::aborted;
    Settling().WaitSettled();
    for (int chip = 0; chip < Zirra().ChipCount(); ++chip) {
        // Captures kSlices more than asked for, because up to kSlices - 1 samples are dropped at
        // the front. The resize then cuts the rest, leaving exactly the wanted number, starting
        // with slice 0.
        codes[chip] = Zirra().Capture(chip, samples + kSlices);
        codes[chip].erase(codes[chip].begin(), codes[chip].begin() + mFirst[chip]);
        codes[chip].resize(samples);
    }
    return eCalResult::passed;
}

eCalResult cConverterBench::Sweep(double volts, int levels, std::size_t samples, const LevelUser& use) {
    tChipSamples codes;
    for (int i = 0; i < levels; ++i) {
        // Runs evenly from -volts to +volts, both included. With 0.23 V and 24 levels, i = 0 gives
        // -0.23, i = 1 gives -0.21 and i = 23 gives 0.23. At least two levels are needed, as the
        // divisor is levels - 1.
        const double level = volts * (2.0 * i / (levels - 1) - 1);
        SetCalLevel(level);
        const eCalResult result = Acquire(samples, codes);
        if (result != eCalResult::passed) return result;
        use(level, codes);
    }
    return eCalResult::passed;
}

}  // namespace orvista
