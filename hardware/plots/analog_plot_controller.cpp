/*
 * Translates acquisition records, column maps and display settings into the registers of the
 * analog trace plotters, on one ASIC or on a master and a slave with two channels each. SetUp
 * writes fixed values and leaves the plots off. ProgramRecords then describes what the current and
 * last records hold, and Program sets modes, storage and enables of one plot. ProgramStackingOrder
 * is independent of both and follows the display settings. The controller keeps no state of its
 * own: what it decides lives in the registers.
 */
#include "hardware/plots/analog_plot_controller.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "hardware/plots/function_plotter.h"
#include "hardware/plots/plot_mode_tables.h"
#include "hardware/plots/reducer_drivers.h"
#include "hardware/records/plot_registers.h"
#include "hardware/records/run_state.h"
#include "hardware/screen/display_registers.h"
#include "hardware/setup/display_settings.h"
#include "registers/trace_plotters.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

struct tRow {
    reg::Asic id;
    std::uint32_t value;
};

// Start values. Those of xs_fast_enab, xs_bms_data and xs_hrm16_data are replaced by
// ProgramRecords, so changing them here lasts only until then.
constexpr tRow kPlotters[] = {
    {reg::xs_fast_enab, 15},
    {reg::xs_min_hq_plot_time_cur, 977},
    {reg::xs_min_hq_plot_time_last, 3907},
    {reg::xs_display_config, 0},
    {reg::xs_slew_empty_before_plot_akn, 0},
    {reg::xs_trace_run_speed, 1},
    {reg::xs_block_trace_plot_req, 0},
    {reg::xs_trace_governor_len, 0},
    {reg::xs_function_sync_enab, 0},
    {reg::xy_chanA_is_X, 1},
    {reg::xy_cross_enable, 0},
    {reg::xy_cross_data_mask, 2},
    // Nine fields of 3 bits: how samples are packed.
    {reg::xs_bytes_per_sample, 0x3692248},
    {reg::xs_packet_lsb_mask, 0x2211088},
    {reg::xs_data_size, 146},
    {reg::xs_bms_data, 0},
    {reg::xs_hrm16_data, 0},
};

// A screen of 640 columns.
constexpr tRow kScreen[] = {
    {reg::xs_display_size, 1},
    {reg::xs_display_offset, 24},
    {reg::wfm_ddr2_base_addr_fr0, 0xC00000},
    {reg::wfm_ddr2_base_addr_fr1, 0xC20000},
    {reg::wfm_ddr2_base_addr_fr2, 0xC40000},
    {reg::scope_data_config, 0},
    {reg::scope_num_pixels, 639},
    {reg::logic_num_pixels, 639},
    {reg::first_line_to_read, 0},
    {reg::ddr2_memory_offset, 0},
    {reg::scope_mix_pat_length, 1},
    {reg::scope_mix_new_pat, 1},
    {reg::scope_mix_mix1_pat, 0},
    {reg::scope_mix_mix2_pat, 0},
    {reg::scope_mix_mix3_pat, 0},
    {reg::scope_mix_mix4_pat, 0},
    {reg::xs_disp_columns_per_plotter_cur, 1},
    {reg::xs_disp_columns_per_plotter_last, 1},
    {reg::xs_plot_tile_size, 0},
};

constexpr std::uint32_t kXyNoise = 15;  // spreads the columns of XY plots, which are four pixels wide

void WriteChannelIds() {
    constexpr reg::Asic ids = reg::scope_ch1_id;
    for (int channel = 0; channel < 4; ++channel) {
        if (!Hoskar().HasSlave()) {
            WriteMaster(ids + channel, static_cast<std::uint32_t>(channel));
            continue;
        }
        // Pairs by turns: 0 1 | 2 3, then 4 5 | 6 7.
        const auto id = static_cast<std::uint32_t>(4 * (channel / 2) + channel % 2);
        // For channel 2 the master gets 4 and the slave 6.
        WriteMaster(ids + channel, id);
        WriteSlave(ids + channel, id + 2);
    }
}

// A bit for each of an ASIC's channels.
unsigned ChannelsOf(cSourceSet channels, int asic) {
    // The result counts from the ASIC's own first channel. With a slave, channels 1, 3 and 4
    // (binary 1101) give 1 for the master and 3 for the slave.
    const auto all = static_cast<unsigned>(channels.Bits()) & 15;
    return Hoskar().HasSlave() ? all >> (2 * asic) & 3 : all;
}

// A stopped record can be looked at either way.
bool IsXy() {
    return AcqSetup().TimeMode() == eTimeMode::xy;
}

// In XY mode the pair is drawn as channel 1's picture.
cSourceSet PlottedChannels(const cDvrAcqFactors& record) {
    const cSourceSet shown = ShownChannels(record);
    return IsXy() ? shown & cSourceSet{eChanId::ch1} : shown;
}

// Samples are stored as 16 bits, and the plotters must know.
bool HasHighRes(const cDvrAcqFactors& record) {
    return record.IsOn() && IsHighResMode(record.mAcqConfig);
}

std::uint32_t MemoryResolution(const cDvrAcqFactors& record) {
    if (!record.IsOn()) return 0;
    const bool fast = PlatformProfile().sampleRate > 4.5e9;
    // The period is counted in base periods, which are twice as long in peak mode: a record at
    // eight base periods gives 8, or 4 with peaks.
    const tTicks unit = BaseSamplePeriod(eAcqKind::analog, fast) * (IsPeakMode(record.mAcqConfig) ? 2 : 1);
    // The limit of 2047 keeps a slow record from spilling into bit 11, which marks the fast
    // platform: 8 becomes 0x808 there.
    return static_cast<std::uint32_t>(std::min<tTicks>(record.mSamplePeriod / unit, 2047)) | (fast ? 0x800 : 0);
}

}  // namespace

void SetPlotDelayed(bool zoom) {
    WriteAllAsics(reg::xs_plot_delayed, zoom ? 3 : 0);
    WriteAllAsics(reg::xl_plot_delayed, zoom ? 3 : 0);
}

void DisablePlot(ePlotIndex plot) {
    for (const eChanId channel : kAnalogSources) {
        EnablePlot(channel, reg::cx_plot_pd_enable, plot, false);
        EnablePlot(channel, reg::cx_plot_lfd_enable, plot, false);
    }
}

void cScopePlotController::SetUp() {
    SetPlotDelayed(false);
    for (const auto& [id, value] : kPlotters) WriteAllAsics(id, value);
    for (const auto& [id, value] : kScreen) WriteAllAsics(id, value);
    // Channel numbers depend on whether there is a slave, so they can't be part of the tables.
    WriteChannelIds();
    for (const reg::Asic id : {reg::cx_plot_pd_enable, reg::cx_plot_lfd_enable, reg::cx_xy_noise_enab_cur,
                               reg::cx_xy_noise_enab_last, reg::cx_plot_mode_main_cur, reg::cx_plot_mode_main_last,
                               reg::cx_plot_mode_dlyd_cur, reg::cx_plot_mode_dlyd_last})
        Hoskar().WriteAllChans(id, 0);
}

void cScopePlotController::ProgramRecords(const cDvrAcqFactors& current, const cDvrAcqFactors& last) {
    // The current record owns bits 0 and 2, the last one bits 1 and 3: 5, 10, or 15 for both.
    const auto bits = [](bool currentOn, bool lastOn) { return (currentOn ? 5u : 0u) | (lastOn ? 10u : 0u); };
    for (int asic = 0; asic < Hoskar().AsicCount(); ++asic) {
        std::uint32_t stored = 0;  // two bits a channel, the first one's highest: last, current
        for (int channel = 0; channel < 4; ++channel) {
            // Channel 0 sets 0x40 for current and 0x80 for last, channel 3 sets 0x01 and 0x02. An
            // ASIC with its first two channels in both records gets 0xF0.
            if (ChannelsOf(current.mSources, asic) >> channel & 1) stored |= 0x40u >> (2 * channel);
            if (ChannelsOf(last.mSources, asic) >> channel & 1) stored |= 0x80u >> (2 * channel);
        }
        Hoskar().WriteRef(asic, reg::xs_acq_chan, stored);
    }
    const auto isPeak = [](const cDvrAcqFactors& record) { return record.IsOn() && IsPeakMode(record.mAcqConfig); };
    WriteAllAsics(reg::xs_bms_data, bits(isPeak(current), isPeak(last)));
    // Bits 4 and 5 follow the current record alone: 53 if only it is high resolution, 10 if only
    // the last one is.
    WriteAllAsics(reg::xs_hrm16_data, bits(HasHighRes(current), HasHighRes(last)) | (HasHighRes(current) ? 48 : 0));
    WriteAllAsics(reg::xs_acq_ram_res_cur, MemoryResolution(current));
    WriteAllAsics(reg::xs_acq_ram_res_last, MemoryResolution(last));
    // Depends on the current record alone; the last one's peak mode doesn't matter here.
    WriteAllAsics(reg::xs_fast_enab, isPeak(current) && ChannelsSharing(current.mAcqConfig) < 4 ? 5 : 15);
}

void cScopePlotController::Program(const cDvrAcqFactors& record, const tPlotXMap& samples, const tPlotXMap& points) {
    const ePlotIndex plot = samples.index;
    // Without a record or a usable map the plot is only switched off. Its other registers keep old
    // values, which the next valid call replaces.
    if (!record.IsOn() || !samples.IsValid()) return DisablePlot(plot);
    ProgramPlotModes(record, samples);
    ProgramStorage(record, plot);

    const cSourceSet shown = ShownChannels(record);
    const bool peaks = PlotsPeaks(record, samples, points);
    // All four channels are written, not just the shown ones, so that a source that was turned off
    // loses its plot.
    for (const eChanId channel : kAnalogSources) {
        EnablePlot(channel, reg::cx_plot_pd_enable, plot, peaks && shown.IsMember(channel));
        EnablePlot(channel, reg::cx_plot_lfd_enable, plot, shown.IsMember(channel));
        // Only channel 1 gets noise, and only in XY; the 0 written otherwise removes it when the
        // mode is left.
        const bool isX = channel == eChanId::ch1 && shown.IsMember(channel) && IsXy();
        Hoskar().WriteChan(channel, IsLast(plot) ? reg::cx_xy_noise_enab_last : reg::cx_xy_noise_enab_cur,
                           isX ? kXyNoise : 0);
    }
}

void cScopePlotController::ProgramPlotModes(const cDvrAcqFactors& record, const tPlotXMap& samples) {
    const ePlotIndex plot = samples.index;
    const int last = IsLast(plot) ? 1 : 0;
    // From five samples per bucket on, the plotters are told to expect many; roll mode counts as
    // such at any number.
    const bool many = samples.samplesPerBucket >= 5 || record.Setup().TimeMode() == eTimeMode::roll;
    const int perAsic = Hoskar().HasSlave() ? 2 : 4;
    for (int asic = 0; asic < Hoskar().AsicCount(); ++asic) {
        const tPlotMode& mode =
            FindPlotMode(ChannelsOf(PlottedChannels(record), asic), ChannelsSharing(record.mAcqConfig));
        // Global channel numbers are needed here: with a slave, ASIC 1 and i = 0 address channel
        // 3.
        for (int i = 0; i < perAsic; ++i)
            WritePlot(eChanId::ch1 + perAsic * asic + i, reg::cx_plot_mode_main_cur, plot,
                      mode.channels[i] | (many ? reg::plotManySamples : 0));
        // These registers exist once per acquisition and not per plot, so the main plot sets them
        // for its zoom plot too.
        if (IsZoom(plot)) continue;
        Hoskar().WriteRef(asic, reg::xs_chA_disp_mem_config_cur + last, mode.memoryA);
        Hoskar().WriteRef(asic, reg::xs_chB_disp_mem_config_cur + last, mode.memoryB);
        Hoskar().WriteRef(asic, reg::xs_disp_sum_shift_cur + last, mode.sumShifts);
    }
    // Current has bit 0 and last bit 1; the mask leaves the other record's bit alone.
    Hoskar().ChangeRef(allAsics, reg::xs_plot_tile_size, 1u << last, many ? 3 : 0);
}

// How the traces of an ASIC share its display memory.
void cScopePlotController::ProgramStorage(const cDvrAcqFactors& record, ePlotIndex plot) {
    constexpr std::uint32_t alone = 0, pair = 1, pairWithPersistence = 2, more = 6;
    const int last = IsLast(plot) ? 1 : 0;
    for (int asic = 0; asic < Hoskar().AsicCount(); ++asic) {
        const unsigned shown = ChannelsOf(PlottedChannels(record), asic);
        std::vector<std::uint32_t> channels;
        for (std::uint32_t channel = 0; channel < 4; ++channel)
            if (shown >> channel & 1) channels.push_back(channel);
        // An ASIC with nothing to show keeps its old storage registers, since its channels aren't
        // enabled.
        if (channels.empty()) continue;
        const std::uint32_t two = GetDisplaySettings().persistence ? pairWithPersistence : pair;
        Hoskar().WriteRef(asic, reg::xs_wfm_storage_style_cur + last,
                          channels.size() == 1   ? alone
                          : channels.size() == 2 ? two
                                                 : more);
        // The two id registers can name a pair at most; with three or four traces they are left as
        // they are.
        if (channels.size() > 2) continue;
        // Counted within the ASIC: channel 3 alone on the slave is written as 0.
        Hoskar().WriteRef(asic, reg::xs_wfm_chan_id_ch0_cur + last, channels[0]);
        if (channels.size() == 2) Hoskar().WriteRef(asic, reg::xs_wfm_chan_id_ch1_cur + last, channels[1]);
    }
}

// The settings list the displayed sources from back to front; rank 3 covers all other channels. Math lies over them,
// references only while no channel is in front of them.
void cScopePlotController::ProgramStackingOrder() {
    const std::vector<eChanId> order = GetDisplaySettings().drawOrder;
    std::array<int, 4> ranks{-1, -1, -1, -1};
    int next = 3, logic = 0;
    bool referencesBehind = true;
    std::optional<eComputed> front;
    // Goes from front to back, handing out ranks from 3 down. For the list ch1, d0, ch2, channel 2
    // gets 3, logic gets 3 and channel 1 gets 2; ch3 and ch4 then take 1 and 0.
    for (auto source = order.rbegin(); source != order.rend(); ++source) {
        const eSourceKind kind = KindOf(*source);
        // A channel listed twice keeps the rank of its frontmost place.
        if (kind == eSourceKind::analog && ranks[Number(*source)] < 0) ranks[Number(*source)] = next--;
        // Takes the rank of the channel just in front of the first digital trace, or 4 if there is
        // none.
        if (kind == eSourceKind::digitalBit && logic == 0) logic = next + 1;
        if (kind == eSourceKind::function && !front) front = eComputed::math;
        if (kind != eSourceKind::reference) continue;
        if (!front) front = eComputed::reference;
        // If next is still 3, no channel has been met yet, so this reference lies in front of all
        // of them.
        if (next == 3) referencesBehind = false;
    }
    // Channels missing from the list take what is left, so the four ranks stay distinct.
    for (int& rank : ranks)
        if (rank < 0) rank = next--;
    WriteAllAsics(reg::logic_stacking_order, static_cast<std::uint32_t>(logic));
    // Entries from 4 on get their own number, which can't collide with a channel's rank.
    for (int i = 0; i < 16; ++i)
        WriteAllAsics(reg::scope_stacking_order0 + i, static_cast<std::uint32_t>(i < 4 ? ranks[i] : i));
    FunctionPlotter().SetOrder(front.value_or(eComputed::math), referencesBehind);
}

}  // namespace orvista
