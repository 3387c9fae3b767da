#pragma once

// The calibration factors of an instrument, byte for byte as \Secure\cal\framecal.dat and factorycal.dat keep them.
// The steps of a calibration write them, drivers read them. A factor may stand at any address: copy it, and never take
// a double& or float& to one (the types below are safe to refer to).

#include <array>
#include <cstddef>
#include <cstdint>

namespace orvista {

// A number without alignment.
template <class T>
struct __attribute__((packed)) tFactor {
    T value;
    constexpr operator T() const { return value; }
    constexpr tFactor& operator=(T newValue) {
        value = newValue;
        return *this;
    }
};
using tF64 = tFactor<double>;
using tF32 = tFactor<float>;
using tI32 = tFactor<std::int32_t>;
using tU32 = tFactor<std::uint32_t>;
using tU16 = tFactor<std::uint16_t>;

struct tCalLine {
    tF64 B0, B1;
    constexpr double operator()(double x) const { return B0 + B1 * x; }
};
struct tCalParabola {
    tF64 B0, B1, B2;
    constexpr double operator()(double x) const { return B0 + x * (B1 + x * B2); }
};

enum class eCalResult : std::uint32_t { failed = 0, passed = 1, aborted = 2, notRun = 3 };

struct tCalHeader {
    tU32 size;                           // of the whole block
    tU32 status;                         // 0 not calibrated, 1 calibrated, 2 a step aborted
    tU32 revision;                       // of the layout
    char software[80];                   // version that stamped the block
    char board[20];                      // that the factors were found on; older files don't say it
    tF32 temperature;                    // degrees Celsius when the factors were last reset
    tFactor<std::int64_t> date;          // ReadClockTicks()
    tU32 duration;                       // of the last full calibration, seconds
    tFactor<eCalResult> results[40][4];  // by step and channel
};

struct tTrigTimerCal {  // seconds, Hz
    tF64 oscillator, zeroTime1, zeroTime2, fineGain1, fineGain2, zeroFastPath, fastPathGain;
    tI32 syncPeriodSelect;
    tF64 syncClick;
    tI32 syncMinFineCode;
    tF64 syncFineCode, syncZeroTime;
    tF64 setupHoldZero, tromboneGain, longDelayGain, dataPathOffset, clockPathOffset;
};

// The converter chips; one set while each serves one input, one while each serves two.
struct tZirraCalSet {
    tI32 sliceOffset[2];
    struct {
        tI32 gainDac, offsetDac;
    } slices[2][32];
    tF32 weights[2][32][13];
    tI32 majorVernier[2][8];
    tI32 minorVernier[2][32];
};
struct tZirraCalData {
    tZirraCalSet sets[2];
};

struct tWaveGenCal {
    tCalLine calibrator;   // zero code, codes per volt
    tF64 amplitude[2][8];  // full scale in volts, of the square and the sine filter, by range
    tF64 zeroVolts[2][8];
    tCalLine offset[2][8];  // zero code, codes per volt
};

// One analog channel. Indices: [1] bandwidth limit on; [1] 50 ohm; [1] behind the divider; preamp gain 0 to 15.
struct tChanCal {
    tF32 maxRange[2][2][2][16];             // volts that fill the screen, behind the divider
    tCalParabola vernGain;                  // gain (1 to 2) to code of the vernier
    tCalParabola offsetError[2][2][2][16];  // volts, by code of the vernier
    tCalLine attenCoeff[2][2];              // volts that the path adds at the connector, and its gain
    tCalLine offsetCoeff;                   // code of the offset converter to volts
    tF32 offsetRange[3];                    // ratio to the first range
    tU16 flatness[2][2];
    tU16 hysteresis[2];                   // code for 0.4 divisions, and for 0.8 with noise reject
    tF64 trigMsb[2][12];                  // volts at which a comparator switches, by coarse code from 2 on; falling
    tCalLine trigLsbCoeff[2];             // volts from there to fine code
    tF64 trigGain[2][3];                  // bandwidth limit off, on, HF reject
    tCalParabola trigDcVernOffset[2][2];  // volts, by code of the vernier
    tF64 trigHfOffset[2][3];              // as trigGain
    tF64 trigLfOffset[2][3];              // trigger coupling DC, AC, LF reject
    tCalLine adcCoeff[2];                 // volts and ratio: alone on the converter, sharing it
};

// Delays in counts of 312.5 fs; slopes in the order negative, positive, alternating, either.
struct tTrigDelayCal {
    tI32 edge[5][4], timeout[5][4], sequence[5][4], runt[5][4];  // channels 1 to 4, external
    tI32 setupHold[2];
};
struct tPatternDelayCal {
    tI32 pattern[2], patternMixed[2], state[2], timerMixed[2], sequence[4];
};
struct tPatternCal {
    tCalLine deltaT, trombone;  // seconds, seconds per code
    tU32 xtrigDelay;
};

// What the converters' own calibration puts on the screen.
struct tZirraCalibratorCal {
    tCalLine level;  // of the DC source, to code of the offset converter
    tI32 acOffsetCode, acGain, dcGain;
    tU16 acVernier, dcVernier;
};

struct tFrameCal {
    static constexpr std::uint32_t revisionNumber = 13;

    tCalHeader header;
    tTrigTimerCal trigTimer;
    tZirraCalData converters;
    tF32 extTrigZero[2][2][2][2];  // codes for 0 V: [noise reject][HF reject][DC coupling][LF reject off]
    tU32 podZero[2];               // the same for the logic inputs
    tWaveGenCal waveGen;
    std::uint8_t overVoltage[4];
    tChanCal channels[4];
    tI32 skew[4], fixedSkew[4];  // in counts of 312.5 fs
    tTrigDelayCal trigDelays;
    tPatternDelayCal patternDelays;
    tPatternCal pattern;
    tU32 interpolatorPreDelay;
    tZirraCalibratorCal calibrator[4];
};

struct tFactoryCal {
    static constexpr std::uint32_t revisionNumber = 1;

    tCalHeader header;
    tI32 digitalDelay;  // in counts of 312.5 fs
};

static_assert(sizeof(tCalHeader) == 768 && offsetof(tCalHeader, temperature) == 112);
static_assert(offsetof(tCalHeader, results) == 128);
static_assert(offsetof(tFrameCal, trigTimer) == 768 && offsetof(tTrigTimerCal, setupHoldZero) == 88);
static_assert(offsetof(tFrameCal, converters) == 896 && sizeof(tZirraCalSet) == 4168);
static_assert(offsetof(tZirraCalSet, majorVernier) == 3848);
static_assert(offsetof(tFrameCal, extTrigZero) == 9232 && offsetof(tFrameCal, podZero) == 9296);
static_assert(offsetof(tFrameCal, overVoltage) == 9832);
static_assert(offsetof(tFrameCal, channels) == 9836 && sizeof(tChanCal) == 4208);
static_assert(offsetof(tChanCal, attenCoeff) == 3608 && offsetof(tChanCal, flatness) == 3700);
static_assert(offsetof(tChanCal, trigMsb) == 3712 && offsetof(tChanCal, adcCoeff) == 4176);
static_assert(offsetof(tFrameCal, skew) == 26668 && offsetof(tFrameCal, trigDelays) == 26700);
static_assert(offsetof(tFrameCal, calibrator) == 27116 && sizeof(tFrameCal) == 27244);
static_assert(sizeof(tFactoryCal) == 772);

}  // namespace orvista
