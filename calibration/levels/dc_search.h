#pragma once

// One channel's front end, driven by hand, for the steps that measure its levels. Whatever connects to the input, the
// offset converter moves it past the converter's codes and the comparators' thresholds; where it stands then tells
// the rest. Volts are those that the offset converter adds at the connector.
//
//     cPellinDcCal cal(channel);
//     if (!cal.SetupChannel()) return cal.WhyNot();
//     cal.SetupOffsetWindow(0, 0.25);
//     const auto path = cal.MeasureGainAndOffset();
//     if (!path) return cal.WhyNot();
//
// What measures gives nothing when it found nothing, or when somebody has cancelled.

#include <optional>

#include "calibration/dac_search.h"
#include "controls/enumerations/coupling.h"
#include "hardware/frontend/calibration_block.h"
#include "hardware/frontend/preamp.h"

namespace orvista {

class cPellinDcCal {
public:
    explicit cPellinDcCal(int channel);

    eCalResult WhyNot() const { return mIsCancelled ? eCalResult::aborted : eCalResult::failed; }
    bool Proceed();  // false: somebody has cancelled
    tChanCal& Factors() const;
    cRuxel& FrontEnd() const { return mFrontEnd; }

    // 1 Mohm without divider, unity gain, 0 V at the calibrator, and the first comparator a bit below 0 V. Whatever is
    // connected to an AC coupled input doesn't matter. Other channels are off, but for the one that shares the
    // converter if it is wanted. False when the instrument doesn't acquire.
    bool SetupChannel(bool ac = true, bool withPartner = false);
    void SetGain(int coarse, int vernier = 0);
    void SetOffsetRange(int range);
    void SetDivider(bool divided, bool byTen = false);  // its relay alone: the chip's input stays the same
    void ApplyFlatness(bool fiftyOhm, bool divided);
    void SetLevelTime(double seconds) { mLevelTime = seconds; }  // that readings take

    // The offset converter. Searches stay within `half` volts of where an offset comes to the middle of the screen; at
    // the ends of the converter's range they move inwards.
    void SetupOffsetWindow(double offset, double half);
    const tDacRange& Window() const { return mWindow; }  // its codes, towards higher volts
    double VoltsOf(double dac) const { return mLine(dac); }
    double CodeOf(double volts) const { return (volts - mLine.B0) / mLine.B1; }
    int DacOf(double volts) const;
    void SetOffsetDacAndSettle(int dac);

    // The volts that bring the level to a converter's code. From this many codes away the way there is computed.
    std::optional<double> FindLevel(double code, double near = 1);

    struct tPath {
        double offset;  // volts that it adds, at the connector
        double gain;    // from there to the converter
    };
    std::optional<tPath> MeasureGainAndOffset();
    std::optional<double> MeasureOffset();
    std::optional<double> MeasureOffsetDacDelta();  // codes between the calibrator's 0 V and its reference
    static double ReferenceVolts();
    // Half of the window for all levels at a coarse gain.
    static double HalfWindow(int coarse);

    // --- Comparators

    void SelectTrigPath(int comparator);  // 0 or 1: the one that the other operations work with
    void SetTrigLevel(double volts);
    void SetTrigDac(int code);  // coarse level x 256 + fine level
    // Volts that the chip adds at unity gain; and the offset converter so that it takes them away.
    double EvalOffsetError(bool limited, int vernier) const;
    void CancelOffsetError(bool limited, int vernier = 0);

    // The volts in the window at which the comparator switches. Who knows about where saves most of the way.
    std::optional<double> FindSwitching(std::optional<double> expected = {});
    std::optional<double> FindTrigThreshold();   // the level at which it does, up to 64 mV
    std::optional<double> MeasureTrigDacStep();  // volts that 8 steps of the coarse level span
    std::optional<double> HystSearch();          // its hysteresis, in volts at unity gain

private:
    double CodesPerVolt() const;
    tDacRange RangeOf(double lowest, double highest) const;  // in volts
    std::optional<double> FindSwitchingIn(const tDacRange& range);
    double FiredShare() const;
    std::optional<double> FindTurn(bool fires);

    const eChanId mChannel;
    cRuxel& mFrontEnd;
    bool mIsCancelled = false;
    double mLevelTime;

    int mCoarse = 0, mVernier = 0;
    double mDivision = 1;
    tCalLine mLine{};  // the offset converter's, in the range that is set
    tDacRange mWindow{};
    double mLowest = 0, mHighest = 0, mMiddle = 0;  // the window in volts
    int mComparator = 0;
};

}  // namespace orvista
