#include "hardware/plots/slew_tables.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "hardware/records/plot_registers.h"

namespace orvista {
namespace {

using tTable = std::array<std::uint8_t, 256>;

// Brightness by slope: from its first value it falls towards the last one.
tTable MakeTable(int first, int last, double decay) {
    tTable table;
    for (int slope = 0; slope < 256; ++slope)
        table[slope] = static_cast<std::uint8_t>(std::lround(last + (first - last) * std::exp(-slope / decay)));
    return table;
}

void Write(reg::Asic memory, const tTable& table) {
    Hoskar().WriteBlock(allAsics, memory, std::span<const std::uint8_t>(table));
}

// The grades jump when every column has the same whole number of samples, so these get noise.
bool NeedsDither(const cDvrAcqFactors& record, const tPlotXMap& samples) {
    if (samples.fraction != 0) return false;
    switch (record.Setup().AcqMode()) {
        case eAcqMode::normal:
            return samples.samplesPerBucket >= 2;
        case eAcqMode::peakDetect:
            return true;
        case eAcqMode::averaging:
        case eAcqMode::highResolution:
            break;
    }
    return false;
}

}  // namespace

void cSlewTables::Initialize() {
    constexpr std::uint32_t off = 63;
    mLoaded = {};
    for (const ePlotIndex plot : kPlots) WritePlot(reg::cx_ss_thresh_main_cur, plot, off);
    Hoskar().WriteAllChans(reg::cx_ss_look_ahead, 0);
    Hoskar().WriteAllChans(reg::cx_ss_misc, 1);
    Hoskar().WriteAllChans(reg::cx_ss_lone_point_inten, 0xFFFFFFFF);
    Hoskar().WriteRef(allAsics, reg::xs_main_delayed_table_interchange, 0);
    Write(reg::slewPD, MakeTable(4, 31, 100));
}

void cSlewTables::Program(const cDvrAcqFactors& record, const tPlotXMap& samples) {
    const bool dither = NeedsDither(record, samples);
    for (const eChanId channel : kAnalogSources)
        EnablePlot(channel, reg::cx_inten_dither_enable, samples.index, dither);
    LoadTables(samples.index, record.Setup().IsZoomOn(), dither);
}

// Table n belongs to bit n of the switches. The last plots share that of their fast frames with the running ones'.
void cSlewTables::LoadTables(ePlotIndex plot, bool zoom, bool dither) {
    const eTable wanted = !zoom ? eTable::whole : dither ? eTable::halfDithered : eTable::half;
    for (int table = 0; table < 8; ++table) {
        const bool isShared = table == 3 || table == 7;
        if (isShared || !(reg::plotEnable[Number(plot)] >> table & 1) || mLoaded[table] == wanted) continue;
        mLoaded[table] = wanted;
        Write(reg::slewN_T0 + table, wanted == eTable::whole  ? MakeTable(0xC0, 0x10, 40)
                                     : wanted == eTable::half ? MakeTable(0x80, 0x10, 20)
                                                              : MakeTable(0x7F, 0x10, 25));
    }
}

}  // namespace orvista
