/*
 * Sets up the ASICs' record for equivalent time and restarts it before an acquisition. The
 * register with the number of points is also the switch: 0 means off. ProgramRepetitiveRecord
 * therefore writes it last, when place, step and scale are set, and BeginRepetitiveRecord reads it
 * back to see whether there is a record to restart.
 */
#include "hardware/records/repetitive_record.h"

#include "hardware/chips/asic_access.h"
#include "hardware/records/acquisition_rows.h"
#include "registers/repetitive_record.h"

namespace orvista {

void ProgramRepetitiveRecord(const cDvrAcqFactors& record) {
    constexpr std::uint32_t addressUnit = 64;
    const auto write = [](reg::Asic id, std::uint32_t value) { Hoskar().WriteAllChans(id, value); };
    write(reg::num_rr_points_dlyd, 0);  // the zoom window looks at the same record
    if (!record.IsOn() || !IsRepetitiveMode(record.mAcqConfig)) return write(reg::num_rr_points_main, 0);
    // Sample periods shorter than a place step need places half as wide, and the resolution
    // register must agree with the scale computed from that step.
    const bool isHalf = record.mSamplePeriod < kPlaceStep;
    const tTicks step = isHalf ? kPlaceStep / 2 : kPlaceStep;
    write(reg::rr_allow_double_writes, 1);  // of a place's samples the newest one stays
    write(reg::rr_two_bytes_per_sample, 0);
    write(reg::rr_max_noise_main, 0);
    write(reg::rr_dest_addr_main, ScopeMemory().MarkerAddress() / addressUnit);
    write(reg::rr_resolution, isHalf ? 1 : 0);
    write(reg::rr_scale_main, reg::RepetitiveScale(static_cast<std::uint32_t>(record.mSamplePeriod / step)));
    write(reg::rr_addr_incr_main, record.mPlaces);
    // The added one covers the division's remainder and keeps the number from being 0: a depth of
    // 1003 with 4 places gives 251.
    write(reg::num_rr_points_main, record.mMinDepth / record.mPlaces + 1);
}

void BeginRepetitiveRecord() {
    const std::uint32_t points = Hoskar().ReadChan(eChanId::ch1, reg::num_rr_points_main);
    if (points == 0) return;
    Hoskar().WriteAllChans(reg::num_rr_points_main, 0);
    Hoskar().WriteAllChans(reg::num_rr_points_main, points);
}

}  // namespace orvista
