#pragma once

// The factors in use, and what everybody may ask about them. The calibration manager loads them from the instrument's
// files once the hardware has started; until then they are those that the model has by default.

#include <atomic>

#include "controls/signal_sources.h"
#include "hardware/frontend/calibration_block.h"

namespace orvista {

tFrameCal& FrameCal();
tFactoryCal& FactoryCal();
const tChanCal& ChanCal(eChanId channel);

// All factors of this model by default; the header stays as it is.
void SetDefaultFactors(tFrameCal& block);
void SetDefaultFactors(tFactoryCal& block);

enum class eCalStatus : int { uncalibrated = 0, calibrated = 1, stepAborted = 2, factoryUncalibrated = 4 };
eCalStatus GetCalStatus();

struct tCalState {
    std::atomic<bool> running = false;     // a calibration or a self test holds the instrument
    std::atomic<bool> isProtected = true;  // nobody may change the factors
};
tCalState& CalState();

// While it lives, a calibration or a self test holds the instrument.
class cCalRunning {
public:
    cCalRunning() { CalState().running = true; }
    ~cCalRunning() { CalState().running = false; }
    cCalRunning(const cCalRunning&) = delete;
    cCalRunning& operator=(const cCalRunning&) = delete;
};

}  // namespace orvista
