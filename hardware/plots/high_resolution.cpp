/*
 * Decides for each plot whether its points are means of samples, and programs the stage that forms
 * them. Program stores the decision as a mark in RunState and in mChannels, from which the
 * switches shared by all plots are derived. Initialize has to come first, so that no plot still
 * claims a channel.
 */
#include "hardware/plots/high_resolution.h"

#include "hardware/records/plot_registers.h"
#include "hardware/records/run_state.h"

namespace orvista {
namespace {

bool UsesMeans(const cDvrAcqFactors& record, const tPlotXMap& samples) {
    const eAcqMode mode = record.Setup().AcqMode();
    if (mode != eAcqMode::averaging && mode != eAcqMode::highResolution) return false;
    if (!samples.IsValid() || samples.samplesPerBucket == 0) return false;
    if (RunState().plots[Number(samples.index)].Is(ePlotMark::alternateRegion)) return false;  // means already
    // With one sample a point there is nothing to average, so the stage is used then only if the
    // record itself is in high resolution mode.
    return IsHighResMode(record.mAcqConfig) || samples.SamplesPerBucket() > 1;
}

}  // namespace

void cHrmReducer::Initialize() {
    mChannels = {};
    Hoskar().WriteRef(allAsics, reg::xs_hrm_overlap_enab, 0);
    Hoskar().WriteRef(allAsics, reg::xs_hrm_enab, 0);
}

void cHrmReducer::Program(const cDvrAcqFactors& record, const tPlotXMap& samples) {
    const ePlotIndex plot = samples.index;
    const bool used = UsesMeans(record, samples);
    RunState().plots[Number(plot)].Put(ePlotMark::highResolution, used);
    // A plot that doesn't use the stage gets buckets of one sample without fractions, which passes
    // the samples through unchanged.
    WritePlot(reg::cx_hrm_first_spb_main_cur, plot, used ? samples.firstSize : 1);
    WritePlot(reg::cx_hrm_mid_spb_main_cur, plot, used ? samples.samplesPerBucket : 1);
    WritePlot(reg::cx_hrm_samples_per_bucket_fraction_main_cur, plot, used ? samples.fraction : 0);
    WritePlot(reg::cx_hrm_init_fract_source_main_cur, plot, 0);
    for (const eChanId channel : kAnalogSources)
        WritePlot(channel, reg::cx_hrm_init_fract_main_cur, plot, used ? samples.Start(channel).fraction : 0);

    // One switch a channel serves all plots; one that doesn't use the stage gets single samples from it.
    mChannels[Number(plot)] = used ? record.mSources : cSourceSet{};
    cSourceSet enabled;
    for (const cSourceSet& channels : mChannels) enabled |= channels;
    Hoskar().WriteRef(allAsics, reg::xs_hrm_enab, static_cast<std::uint32_t>(enabled.Bits()) & 15);
}

}  // namespace orvista
