#pragma once

// The wave generator: settings in, a signal at the front socket out. The ASIC plays a table from its waveform memory;
// the output stage behind it makes volts of it. Call it with the action lock held.
//
//     WavegenDriver().SetWaveform(settings);   // writes only what differs
//     WavegenDriver().EnableOutput(true);
//     WavegenModulation().Apply(modulation);   // after each SetWaveform

#include "hardware/generator/generator_settings.h"

namespace orvista {

class cHoskarArb {
public:
    void SetWaveform(const tWavegenSettings& settings);
    void EnableOutput(bool on);
    bool IsOn() const { return mOutputOn; }

    // A voltage from outside stands on the socket. The output must be off then.
    bool GetOverload();

    // As last written: the gain, 1 for full scale, and the table's points in 10 ns.
    double AmplitudeGain() const { return mAmplitudeGain; }
    double FrequencyStep() const { return mFrequencyStep; }

private:
    bool mOutputOn = false;
    double mAmplitudeGain = 0, mFrequencyStep = 0;
};

cHoskarArb& WavegenDriver();

}  // namespace orvista
