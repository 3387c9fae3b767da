#pragma once

// The calibration of the converter chips: what their slices need to sample alike. The channels' gains and offsets are
// calibrated later, and don't depend on it.

#include "hardware/frontend/calibration_block.h"

namespace orvista {

eCalResult CalibrateCalibrator(int);  // the levels and the sine that the next one measures with
eCalResult CalibrateConverters(int);
eCalResult RunEffBits(int channel);  // tells how exact a channel is

struct tConverterCalOptions {
    bool timing = true;  // the slices' instants, too
};
tConverterCalOptions& ConverterCalOptions();

}  // namespace orvista
