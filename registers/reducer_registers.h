#pragma once

// The registers of the reducers, which make points or columns out of samples. In the order of the reducers: points,
// columns, measurement copy.

#include "registers/registers.h"

namespace reg {

// For each value the first of its four registers, one for each plot.
struct Reducer {
    Asic firstSize, middleSize, lastSize, fraction, wideSize, firstBucket, lastBucket, start, startSource;
};

inline constexpr Reducer analogReducers[] = {
    {cx_pix_first_spbM_main_cur, cx_pix_mid_spbM_main_cur, cx_pix_last_spbM_main_cur,
     cx_pix_samples_per_bucket_fractionM_main_cur, cx_pix_wide_sizeM_main_cur, cx_pix_first_bucketM_main_cur,
     cx_pix_last_bucketM_main_cur, cx_pix_init_fractM_main_cur, cx_pix_init_fractM_source_main_cur},
    {cx_pix_first_spbP_main_cur, cx_pix_mid_spbP_main_cur, cx_pix_last_spbP_main_cur,
     cx_pix_samples_per_bucket_fractionP_main_cur, cx_pix_wide_sizeP_main_cur, cx_pix_first_bucketP_main_cur,
     cx_pix_last_bucketP_main_cur, cx_pix_init_fractP_main_cur, cx_pix_init_fractP_source_main_cur},
    {cx_meas_first_spb_main_cur, cx_meas_mid_spb_main_cur, cx_meas_last_spb_main_cur,
     cx_meas_samples_per_bucket_fraction_main_cur, cx_meas_wide_size_main_cur, cx_meas_first_bucket_main_cur,
     cx_meas_last_bucket_main_cur, cx_meas_init_fract_main_cur, cx_meas_init_fract_source_main_cur},
};

// These have no source bit: their start comes from the register.
inline constexpr Reducer digitalReducers[] = {
    {xl_pix_first_spbM_main_cur,
     xl_pix_mid_spbM_main_cur,
     xl_pix_last_spbM_main_cur,
     xl_pix_samples_per_bucket_fractionM_main_cur,
     xl_pix_wide_sizeM_main_cur,
     xl_pix_first_bucketM_main_cur,
     xl_pix_last_bucketM_main_cur,
     xl_pix_init_fractM_main_cur,
     {}},
    {xl_pix_first_spbP_main_cur,
     xl_pix_mid_spbP_main_cur,
     xl_pix_last_spbP_main_cur,
     xl_pix_samples_per_bucket_fractionP_main_cur,
     xl_pix_wide_sizeP_main_cur,
     xl_pix_first_bucketP_main_cur,
     xl_pix_last_bucketP_main_cur,
     xl_pix_init_fractP_main_cur,
     {}},
    {xl_meas_first_spb_main_cur,
     xl_meas_mid_spb_main_cur,
     xl_meas_last_spb_main_cur,
     xl_meas_samples_per_bucket_fraction_main_cur,
     xl_meas_wide_size_main_cur,
     xl_meas_first_bucket_main_cur,
     xl_meas_last_bucket_main_cur,
     xl_meas_init_fract_main_cur,
     {}},
};

}  // namespace reg
