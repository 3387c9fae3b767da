#pragma once

// Signals on inputs without a converter. Their comparators only tell on which side of the threshold an input is and
// whether it crossed it, so the search moves the threshold.

#include <cstdint>

#include "applications/autoscale/channel_search.h"
#include "controls/enumerations/logic_family.h"
#include "hardware/frontend/input_activity.h"

namespace orvista {

// The highest level that any of some inputs reaches, then the lowest one, by halving.
class cLevelSearch {
public:
    cLevelSearch() = default;
    cLevelSearch(double lowest, double highest, double resolution);

    double Threshold() const { return (mLow + mHigh) / 2; }  // to look with next
    bool IsDone(tLogicActivity seen, std::uint32_t inputs);  // with what was seen there
    double Top() const { return mTop; }
    double Bottom() const { return Threshold(); }

private:
    double mLow = 0, mHigh = 0, mResolution = 1;
    double mAllAbove = 0, mSomeBelow = 0;  // the closest levels that the first half of the search met
    double mTop = 0;
    bool mHasTop = false;
};

// The external trigger input.
class cExternalSearch {
public:
    cExternalSearch();
    void Step(tLogicActivity seen);
    eFound Found() const { return mFound; }
    double Threshold() const { return mThreshold; }

private:
    void Look(double threshold);

    enum { aboveZero, belowZero, levels } mPhase = aboveZero;
    eFound mFound = eFound::searching;
    double mThreshold = 0, mSmallest = 0;
    cLevelSearch mLevels;
};

// Eight digital channels, which share a threshold. That of their logic family comes first.
class cPodSearch {
public:
    cPodSearch(int pod, eLogicFamily family);
    void Step(tLogicActivity seen);  // of all digital channels
    eFound Found() const { return mFound; }
    int Pod() const { return mPod; }
    eLogicFamily Family() const { return mFamily; }
    double Threshold() const { return mThreshold; }
    cSourceSet Active() const { return Bits(mActive); }  // they toggle
    cSourceSet Driven() const { return Bits(mDriven); }  // ... or somebody holds them beyond the threshold

private:
    cSourceSet Bits(std::uint32_t mask) const;
    void Look(double threshold);
    void SearchLevels(tLogicActivity seen);
    void TurnOn(tLogicActivity seen);

    enum { family, aboveZero, belowZero, levels, check } mPhase = family;
    int mPod;
    eFound mFound = eFound::searching;
    eLogicFamily mFamily;
    double mThreshold = 0;
    std::uint32_t mActive = 0, mDriven = 0;
    cLevelSearch mLevels;
};

}  // namespace orvista
