#include "hardware/records/reducers.h"

#include <algorithm>

#include "hardware/chips/asic_access.h"
#include "hardware/records/acquisition_rows.h"
#include "registers/reducer_registers.h"

namespace orvista {
namespace {

// The columns' reducer has 20 bits for a fraction. Cut, not rounded: a sum that ends a little low does no harm, one
// that is too high puts a point into the column before its own.
std::uint32_t Fraction(eReducer reducer, std::uint32_t fraction) {
    return reducer == eReducer::columns ? fraction >> 12 : fraction;
}

// One plot's registers of one reducer.
class cBucketRegisters {
public:
    cBucketRegisters(eReducer reducer, const tPlotXMap& map)
        : mAnalog(map.kind == eAcqKind::analog),
          mFamily((mAnalog ? reg::analogReducers : reg::digitalReducers)[static_cast<int>(reducer)]),
          mPlot(static_cast<int>(map.index)),
          // Digital plots are drawn by both ASICs; a copy is made by the one that has the samples.
          mAsic(reducer != eReducer::measurement ? allAsics
                : map.kind == eAcqKind::serial   ? AsicOf(eChanId::ser1)
                                                 : masterAsic) {}

    void Write(reg::Asic reg::Reducer::*which, std::uint32_t value) const {
        const reg::Asic id = mFamily.*which + mPlot;
        mAnalog ? Hoskar().WriteAllChans(id, value) : Hoskar().WriteRef(mAsic, id, value);
    }
    void WriteSizes(std::uint32_t first, std::uint32_t middle, std::uint32_t last, std::uint32_t fraction) const {
        Write(&reg::Reducer::firstSize, first);
        Write(&reg::Reducer::middleSize, middle);
        Write(&reg::Reducer::lastSize, last);
        Write(&reg::Reducer::fraction, fraction);
        Write(&reg::Reducer::wideSize, 1);
    }
    void WriteBuckets(const tPlotXMap& map) const {
        Write(&reg::Reducer::firstBucket, static_cast<std::uint32_t>(map.firstBucket));
        Write(&reg::Reducer::lastBucket, static_cast<std::uint32_t>(std::max(map.lastBucket, 0)));
    }
    // `fromAddress`: the hardware takes the start from the record's address.
    void WriteStart(eChanId channel, std::uint32_t fraction, bool fromAddress) const {
        if (!mAnalog) return Write(&reg::Reducer::start, fraction);
        Hoskar().WriteChan(channel, mFamily.startSource + mPlot, fromAddress ? 1 : 0);
        Hoskar().WriteChan(channel, mFamily.start + mPlot, fromAddress ? 0 : fraction);
    }

private:
    bool mAnalog;
    const reg::Reducer& mFamily;
    int mPlot;
    int mAsic;
};

}  // namespace

void InitReducers() {
    Hoskar().WriteAllChans(reg::cx_interp_cfg, 0);
    Hoskar().WriteRef(allAsics, reg::xs_hrm_enab, 0);
    Hoskar().WriteRef(allAsics, reg::xs_hrm_overlap_enab, 0);
    for (int limit = 0; limit < 15; ++limit) Hoskar().WriteRef(allAsics, reg::xs_plot_limit0 + limit, 0xffff);
}

void ProgramReducer(eReducer reducer, const tPlotXMap& map) {
    const cBucketRegisters registers(reducer, map);
    registers.WriteSizes(map.firstSize, map.samplesPerBucket, map.lastSize, Fraction(reducer, map.fraction));
    registers.WriteBuckets(map);
    const bool fromAddress = map.samplesPerBucket == 0 && map.fineStart;
    for (eChanId channel : kAnalogSources)
        registers.WriteStart(channel, Fraction(reducer, map.Start(channel).fraction), fromAddress);
}

void ProgramUnitBuckets(eReducer reducer, const tPlotXMap& map) {
    const cBucketRegisters registers(reducer, map);
    registers.WriteSizes(1, 1, 1, 0);
    registers.WriteBuckets(map);
    for (eChanId channel : kAnalogSources) registers.WriteStart(channel, 0, false);
}

}  // namespace orvista
