/*
 * Works out the ranges of frequency, amplitude, offset and pulse width from shape, load and
 * frequency. The functions keep no state and depend on nothing but their arguments, so they have
 * to be asked again when shape, load or frequency changes.
 */
#include "hardware/generator/generator_settings.h"

#include <cmath>

namespace orvista {
namespace {

constexpr double minFrequency = 0.1, steps = 1e-4;

// Their offset is the level at rest, from which they rise further than they fall.
bool RisesFromRest(eFgenSig shape) {
    return shape == eFgenSig::sinc || shape == eFgenSig::cardiac || shape == eFgenSig::gaussianPulse;
}

// The limits in volts are halved at fifty ohms: 5 V peak to peak become 2.5 V.
double Divider(eFgenImp load) {
    return load == eFgenImp::fiftyOhm ? 2 : 1;
}

double MaxFrequency(eFgenSig shape) {
    switch (shape) {
        case eFgenSig::square:
        case eFgenSig::pulse:
            return 10e6;
        case eFgenSig::ramp:
        case eFgenSig::cardiac:
            return 200e3;
        case eFgenSig::sinc:
            return 1e6;
        case eFgenSig::exponentialRise:
        case eFgenSig::exponentialFall:
        case eFgenSig::gaussianPulse:
            return 5e6;
        case eFgenSig::arbitrary:
            return 12e6;
        case eFgenSig::sine:
        case eFgenSig::dc:
        case eFgenSig::noise:
            break;
    }
    return 20e6;
}

}  // namespace

ctrl::Limits GetFrequencyLimits(eFgenSig shape) {
    return {minFrequency, MaxFrequency(shape), 0.1, 0.1};
}

ctrl::Limits GetAmplitudeLimits(eFgenImp load, eFgenSig shape) {
    const double max = shape == eFgenSig::gaussianPulse ? 4 : 5;
    return {0.02 / Divider(load), max / Divider(load), steps, steps};
}

ctrl::Limits GetOffsetLimits(eFgenImp load, eFgenSig shape) {
    const double max = (RisesFromRest(shape) ? 1.25 : 2.5) / Divider(load);
    return {-max, max, steps, steps};
}

ctrl::Limits GetPulseWidthLimits(double frequency) {
    // The pause between pulses keeps the shortest width, too, and the frequency must be above
    // zero. At 10 MHz the period of 100 ns leaves 80 ns, which is 8 steps; a quotient of 7.9999999
    // would be floored to 7 without the small addition.
    constexpr double shortest = 20e-9, step = 10e-9;
    // What rounding took from an exact number of steps is no step less.
    return {shortest, std::floor((1 / frequency - shortest) / step + 1e-6) * step, step, step};
}

}  // namespace orvista
