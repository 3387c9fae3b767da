#pragma once

// What the wave generator is asked for, and what it can do. Volts are those at the set load.

#include "controls/enumerations/wave_generator.h"
#include "controls/value_formats.h"

namespace orvista {

struct tWavegenSettings {
    eFgenSig shape = eFgenSig::sine;
    eFgenImp load = eFgenImp::highImpedance;
    double amplitude = 0.5;            // peak to peak
    double offset = 0;                 // for Sinc, Cardiac and Gaussian Pulse the level at rest
    double frequency = 1000;           // Hz
    double pulseWidth = 1e-4;          // seconds
    double noiseLevel = 0;             // added noise, volts peak to peak
    int symmetry = 50;                 // of the ramp, percent
    int dutyCycle = 50;                // of the square, percent
    bool demonstrationActive = false;  // the generator's own demonstration: the waveform is on the demo outputs, too
    bool modulationOn = false;         // the modulation needs a plain table and moves its step itself

    bool operator==(const tWavegenSettings&) const = default;
};

// What the settings may be, with shape, load and frequency.
ctrl::Limits GetFrequencyLimits(eFgenSig shape);
ctrl::Limits GetAmplitudeLimits(eFgenImp load, eFgenSig shape);
ctrl::Limits GetOffsetLimits(eFgenImp load, eFgenSig shape);
ctrl::Limits GetPulseWidthLimits(double frequency);

// The carrier's shape and frequency are those that the generator plays.
struct tWaveGenModulation {
    bool enabled = false;
    eWgenMod type = eWgenMod::am;
    eFgenSig shape = eFgenSig::sine;  // of the modulating signal; FSK switches at fskRate instead
    double frequency = 1000;          // of the modulating signal
    int rampSymmetry = 50;            // percent
    int amDepth = 100;                // percent
    double fmDeviation = 1000;        // Hz, either way
    double fskHopFrequency = 1000;
    double fskRate = 1000;

    bool operator==(const tWaveGenModulation&) const = default;
};

}  // namespace orvista
