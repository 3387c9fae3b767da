/*
 * Translates a plot's horizontal map into the registers of a reducer, which gathers samples into
 * buckets. The tables list the registers by reducer, for analog and digital plots;
 * cBucketRegisters picks a row, adds the plot's index and sends the values to the right channels
 * or ASICs. ProgramReducer writes the map's own bucket sizes, ProgramUnitBuckets one sample a
 * bucket; both then write the bucket range and the starts. InitReducers writes a separate set of
 * registers that the other two leave alone.
 */
#include "hardware/display/reducers.h"

#include <algorithm>

#include "hardware/acquisition/asic_access.h"
#include "hardware/display/acquisition_rows.h"

namespace orvista {
namespace {

// The first of each family of four.
struct tFamily {
    reg::Asic firstSize, middleSize, lastSize, fraction, wideSize, firstBucket, lastBucket, start, startSource;
};

// Fills the start source of the digital rows; WriteStart returns before it would use one.
constexpr reg::Asic kNone{};

// Indexed by the value of eReducer, so the rows must keep the enumeration's order, here and in
// kDigital.
constexpr tFamily kAnalog[] = {
    {reg::cx_pix_first_spbM_main_cur, reg::cx_pix_mid_spbM_main_cur, reg::cx_pix_last_spbM_main_cur,
     reg::cx_pix_samples_per_bucket_fractionM_main_cur, reg::cx_pix_wide_sizeM_main_cur,
     reg::cx_pix_first_bucketM_main_cur, reg::cx_pix_last_bucketM_main_cur, reg::cx_pix_init_fractM_main_cur,
     reg::cx_pix_init_fractM_source_main_cur},
    {reg::cx_pix_first_spbP_main_cur, reg::cx_pix_mid_spbP_main_cur, reg::cx_pix_last_spbP_main_cur,
     reg::cx_pix_samples_per_bucket_fractionP_main_cur, reg::cx_pix_wide_sizeP_main_cur,
     reg::cx_pix_first_bucketP_main_cur, reg::cx_pix_last_bucketP_main_cur, reg::cx_pix_init_fractP_main_cur,
     reg::cx_pix_init_fractP_source_main_cur},
    {reg::cx_meas_first_spb_main_cur, reg::cx_meas_mid_spb_main_cur, reg::cx_meas_last_spb_main_cur,
     reg::cx_meas_samples_per_bucket_fraction_main_cur, reg::cx_meas_wide_size_main_cur,
     reg::cx_meas_first_bucket_main_cur, reg::cx_meas_last_bucket_main_cur, reg::cx_meas_init_fract_main_cur,
     reg::cx_meas_init_fract_source_main_cur},
};

constexpr tFamily kDigital[] = {
    {reg::xl_pix_first_spbM_main_cur, reg::xl_pix_mid_spbM_main_cur, reg::xl_pix_last_spbM_main_cur,
     reg::xl_pix_samples_per_bucket_fractionM_main_cur, reg::xl_pix_wide_sizeM_main_cur,
     reg::xl_pix_first_bucketM_main_cur, reg::xl_pix_last_bucketM_main_cur, reg::xl_pix_init_fractM_main_cur, kNone},
    {reg::xl_pix_first_spbP_main_cur, reg::xl_pix_mid_spbP_main_cur, reg::xl_pix_last_spbP_main_cur,
     reg::xl_pix_samples_per_bucket_fractionP_main_cur, reg::xl_pix_wide_sizeP_main_cur,
     reg::xl_pix_first_bucketP_main_cur, reg::xl_pix_last_bucketP_main_cur, reg::xl_pix_init_fractP_main_cur, kNone},
    {reg::xl_meas_first_spb_main_cur, reg::xl_meas_mid_spb_main_cur, reg::xl_meas_last_spb_main_cur,
     reg::xl_meas_samples_per_bucket_fraction_main_cur, reg::xl_meas_wide_size_main_cur,
     reg::xl_meas_first_bucket_main_cur, reg::xl_meas_last_bucket_main_cur, reg::xl_meas_init_fract_main_cur, kNone},
};

// The columns' reducer has 20 bits for a fraction. Cut, not rounded: a sum that ends a little low does no harm, one
// that is too high puts a point into the column before its own.
std::uint32_t Fraction(eReducer reducer, std::uint32_t fraction) {
    // A half, 0x80000000 in 32 bits, becomes 0x80000 in 20 bits.
    return reducer == eReducer::columns ? fraction >> 12 : fraction;
}

// One plot's registers of one reducer.
class cBucketRegisters {
public:
    // The map's kind picks the table and the reducer picks the row. Whatever is not analog uses
    // the digital table, serial plots included.
    cBucketRegisters(eReducer reducer, const tPlotXMap& map)
        : mAnalog(map.kind == eAcqKind::analog),
          mFamily((mAnalog ? kAnalog : kDigital)[static_cast<int>(reducer)]),
          mPlot(static_cast<int>(map.index)),
          // Digital plots are drawn by both ASICs; a copy is made by the one that has the samples.
          mAsic(reducer != eReducer::measurement ? allAsics
                : map.kind == eAcqKind::serial   ? AsicOf(eChanId::ser1)
                                                 : masterAsic) {}

    void Write(reg::Asic tFamily::*which, std::uint32_t value) const {
        // `which` selects a column of the table, and the plot's index steps from the first
        // register of that family to the plot's own.
        const reg::Asic id = mFamily.*which + mPlot;
        // Analog channels share a plot's bucket layout, so all of them get the value; digital
        // values go to the ASICs chosen in the constructor.
        mAnalog ? Hoskar().WriteAllChans(id, value) : Hoskar().WriteRef(mAsic, id, value);
    }
    void WriteSizes(std::uint32_t first, std::uint32_t middle, std::uint32_t last, std::uint32_t fraction) const {
        Write(&tFamily::firstSize, first);
        Write(&tFamily::middleSize, middle);
        Write(&tFamily::lastSize, last);
        Write(&tFamily::fraction, fraction);
        Write(&tFamily::wideSize, 1);
    }
    void WriteBuckets(const tPlotXMap& map) const {
        Write(&tFamily::firstBucket, static_cast<std::uint32_t>(map.firstBucket));
        // As unsigned, a last bucket of -1 would become 0xffffffff; it is written as 0 instead.
        Write(&tFamily::lastBucket, static_cast<std::uint32_t>(std::max(map.lastBucket, 0)));
    }
    // `fromAddress`: the hardware takes the start from the record's address.
    void WriteStart(eChanId channel, std::uint32_t fraction, bool fromAddress) const {
        // Digital plots have one start register per plot, not per channel. The callers' loops over
        // the analog sources therefore write the same register each time, and the last value
        // stays.
        if (!mAnalog) return Write(&tFamily::start, fraction);
        // Both registers are written in either case, so that neither keeps a value from an earlier
        // map.
        Hoskar().WriteChan(channel, mFamily.startSource + mPlot, fromAddress ? 1 : 0);
        Hoskar().WriteChan(channel, mFamily.start + mPlot, fromAddress ? 0 : fraction);
    }

private:
    // Must stay declared before mFamily: members are initialised in this order, and mFamily's
    // initialiser reads it.
    bool mAnalog;
    const tFamily& mFamily;
    int mPlot;
    // Matters for digital plots alone; analog writes are addressed by channel.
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
    // Needs both: no whole sample per bucket and a map that asks for a fine start. Otherwise the
    // computed fraction is written.
    const bool fromAddress = map.samplesPerBucket == 0 && map.fineStart;
    for (eChanId channel : kAnalogSources)
        registers.WriteStart(channel, Fraction(reducer, map.Start(channel).fraction), fromAddress);
}

void ProgramUnitBuckets(eReducer reducer, const tPlotXMap& map) {
    const cBucketRegisters registers(reducer, map);
    registers.WriteSizes(1, 1, 1, 0);
    registers.WriteBuckets(map);
    // Passing false also turns an analog plot's start source back to the register, in case
    // ProgramReducer had set it to the address.
    for (eChanId channel : kAnalogSources) registers.WriteStart(channel, 0, false);
}

}  // namespace orvista
