#pragma once

// What stands between the ASIC's generator and the front socket: attenuators, filter, offset and a relay.

#include <cstdint>

namespace orvista {

struct tWaveGenOutput {
    bool divideBy5 = false;
    int postFilterAttenuator = 0;  // divides by 4 to this power
    bool sineFilter = false;
    std::uint32_t offsetCode = 0;
    bool outputOn = false;
    bool outputPath = false;  // off while the attenuators are calibrated
};

class cPellinWaveGen {
public:
    void SetOutputRelay(bool on);
    bool IsOverloaded();

    // The range follows from the amplitude, and from whether the offset is beyond its limit. Volts without load.
    double GetFullScale(bool sineFilter, double amplitude, double offset, double offsetLimit) const;
    void ApplyOutput(bool sineFilter, double amplitude, double offset, double shift, double offsetLimit);

private:
    tWaveGenOutput mApplied;
};

cPellinWaveGen& WavegenOutputStage();

}  // namespace orvista
