#pragma once

// What stands between the ASIC's generator and the front socket: attenuators, filter, offset and a relay.

#include <cstdint>
#include <functional>
#include <string>

#include "registers/wave_generator.h"

namespace orvista {

struct tWaveGenOutput {
    bool isDivided = false;        // by 5
    int postFilterAttenuator = 0;  // divides by 4 to this power
    bool sineFilter = false;
    std::uint32_t offsetCode = 0;
    bool outputOn = false;
    bool outputPath = false;  // off while the attenuators are calibrated
};

class cPellinWaveGen {
public:
    void SetSafeState();  // smallest range, relay open, whatever it was before

    void SetOutputRelay(bool on);
    bool IsOverloaded();  // a voltage from outside stands on the socket

    // The range follows from the amplitude, and from whether the offset is beyond its limit. Volts without load.
    double GetFullScale(bool sineFilter, double amplitude, double offset, double offsetLimit) const;
    void ApplyOutput(bool sineFilter, double amplitude, double offset, double shift, double offsetLimit);
    void ReapplyOutput();  // in the smallest range, for signals that don't come out here

    // Finds zero and gain of the offset and the full scale of each range with the stage's own comparator, in some ten
    // seconds. The generator's signal is another one afterwards. `proceed` is asked all the while; false ends it.
    using tLog = std::function<void(const std::string&)>;
    bool Calibrate(
        const tLog& log, const std::function<bool()>& proceed = [] { return true; });

    std::string StatusPage() const;

private:
    void Apply(const tWaveGenOutput& wanted, bool force = false);
    void PulseRelay(reg::eGeneratorRelay relay);
    void SwitchOutput(bool on);

    tWaveGenOutput mApplied;
};

cPellinWaveGen& WavegenOutputStage();

}  // namespace orvista
