#pragma once

// A math function, from both sides: the settings say what is to be computed, each computation answers.
//
// Analyzer().SetupMathFunction(function, setup) takes effect with the next pass; halt the signal path before. Operator
// `none` switches the function off. Function 2 is only computed while function 1 takes it as its source, or when a
// power measurement needs it; set it up all the same. The answers arrive at AnalysisResults().ReportMathResults(), one
// for each computed function, and after the last one ReportMathResultsComplete().

#include <optional>

#include "controls/enumerations/math_function.h"
#include "controls/enumerations/meas_type.h"
#include "controls/enumerations/slope.h"
#include "controls/signal_sources.h"
#include "controls/value_set.h"
#include "runtime/units.h"

namespace orvista {

inline constexpr cSet<eFiltType> kTwoOperands{eFiltType::add, eFiltType::subtract, eFiltType::multiply,
                                              eFiltType::divide, eFiltType::powerMultiply};

struct tMathLimits {
    double smallest = 0;
    double largest = 0;
};

struct tMathSetup {
    eFiltType op = eFiltType::none;
    eChanId source1 = eChanId::ch1;
    eChanId source2 = eChanId::none;  // of kTwoOperands, and of trends that compare two signals

    // The vertical scale of the result: what its 65,536 codes span, 8 divisions of the screen, and the value in the
    // middle, at code 32768. A spectrum in decibels has them in decibels.
    double range = 8;
    double reference = 0;
    tUnit unit = eBaseUnits::volt;  // dBm: a spectrum is told as power into 50 ohm
    // The next computation chooses range and reference, and a filter's cutoff. Both stay set here until it has told
    // what it chose (or somebody chose otherwise): a setup that only changes something else repeats the wish.
    bool chooseScale = false;
    bool chooseCutoff = false;
    // What it may choose from: the limits of the settings.
    tMathLimits ranges{1e-30, 1e30};
    tMathLimits references{-1e30, 1e30};
    tMathLimits cutoffs{1, 1e9};

    eFftWinType fftWindow = eFftWinType::hanning;
    eFftVertType fftVertical = eFftVertType::decibels;

    double lowPassCutoff = 1e9;  // hertz
    double highPassCutoff = 1;

    double gain = 1;  // Ax + B
    double offset = 0;
    double offsetCorrection = 0;  // integral: volts that are added to the source

    eMeasType trend = eMeasType::frequency;  // of trend and log
    int logLength = 640;                     // results that a log keeps
    double logPause = 0;                     // seconds from one result to the next, at least

    double busOrigin = 0;  // value of a bus's number 0, and of each count
    double busIncrement = 0.001;
    eChanId busClock = eChanId::d0;  // "Bus State": the number counts from an edge of the clock to the next
    eSlope busSlope = eSlope::positive;
};

// What a computation chose itself. The record has this scale already.
struct tMathChoice {
    bool scale = false;     // range and reference
    bool isForNow = false;  // of a record that isn't full yet: the next computation chooses the scale anew
    double range = 0;
    double reference = 0;
    std::optional<double> cutoff{};  // hertz, of the low pass or high pass filter
};

struct tMathReport {
    eChanId function = eChanId::f1;
    eFiltType op = eFiltType::none;
    eMathErrorMsg error = eMathErrorMsg::none;
    double frequencyStep = 0;  // of a spectrum: hertz from point to point
    std::optional<tMathChoice> chosen{};
};

}  // namespace orvista
