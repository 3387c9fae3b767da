/*
 * Finds the two levels of a signal by moving the threshold of a comparator and noting which inputs
 * lie above, lie below or cross it. Each Step takes what was seen at the threshold set last, then
 * sets the next one or ends, so activity has to be read afresh between two steps. The external and
 * pod searches test both sides of ground to drop inputs that nobody drives, and leave the halving
 * to cLevelSearch. When a signal is found, the threshold then in use is the answer.
 */
#include "applications/autoscale/threshold_search.h"

#include <algorithm>
#include <cmath>

#include "hardware/frontend/channel_configuration.h"
#include "runtime/debug_output.h"

namespace orvista {
namespace {

// Volts.
constexpr double externalReach = 8, fineExternalReach = 1.6;
constexpr double podReach = 8.1, zeroBand = 0.7, smallestSwing = 0.5;
constexpr double ttlLevel = 1.4, cmosLevel = 2.5, eclLevel = -1.3;
constexpr std::uint32_t allBits = 0xFF;

}  // namespace

cLevelSearch::cLevelSearch(double lowest, double highest, double resolution)
    : mLow(lowest), mHigh(highest), mResolution(resolution), mAllAbove(lowest), mSomeBelow(highest) {}

bool cLevelSearch::IsDone(tLogicActivity seen, std::uint32_t inputs) {
    const double level = Threshold();
    const bool someAbove = (seen.high | seen.toggled) & inputs, someBelow = (~seen.high | seen.toggled) & inputs;
    // The first half also notes bounds for the second. With a signal from 0.5 to 3.3 V and a range
    // of -8 to 8 V, the looks at 0, 4 and 2 V leave mAllAbove at 0 and mSomeBelow at 2, so the
    // bottom is sought only between these.
    if (!mHasTop) {
        (someAbove ? mLow : mHigh) = level;
        if (someBelow)
            mSomeBelow = std::min(mSomeBelow, level);
        else
            mAllAbove = std::max(mAllAbove, level);
        if (mHigh - mLow > mResolution) return false;
        mHasTop = true;
        mTop = Threshold();
        // For a steady level these bounds are already within the resolution, and the search ends
        // without another look.
        mLow = mAllAbove;
        mHigh = std::min(mSomeBelow, mTop);
    } else {
        (someBelow ? mHigh : mLow) = level;
    }
    return mHigh - mLow <= mResolution;
}

// --- External trigger input

cExternalSearch::cExternalSearch() {
    const bool fine = ChanFrontEnd(eChanId::ext).mRange <= 2;
    const double reach = fine ? fineExternalReach : externalReach;
    mSmallest = fine ? 0.2 : 0.25;
    mLevels = cLevelSearch(-reach, reach, mSmallest / 10);
    Look(mSmallest / 2);
}

void cExternalSearch::Look(double threshold) {
    tChanFrontEnd& input = ChanFrontEnd(eChanId::ext);
    input.mTrigLevel = mThreshold = threshold;
    SetChanTrigLevel(input);
    DebugPrintfMasked(debugExternalSearch, "EXT: set_new_ext_thr, trigLevel set to %.3fV\n", threshold);
}

void cExternalSearch::Step(tLogicActivity seen) {
    if (mPhase == levels) {
        if (!mLevels.IsDone(seen, 1)) return Look(mLevels.Threshold());
        const bool small = mLevels.Top() - mLevels.Bottom() < mSmallest;
        mFound = small ? eFound::nothing : eFound::signal;
        // The comparator has to stay at this level, as ChooseTrigger takes the external input
        // without setting it.
        return Look((mLevels.Top() + mLevels.Bottom()) / 2);
    }
    // Nobody drives an input that stays between the first two thresholds.
    const bool above = seen.high && !seen.toggled, below = !seen.high && !seen.toggled;
    if (mPhase == aboveZero && below) {
        mPhase = belowZero;
        return Look(-mSmallest / 2);
    }
    if (mPhase == belowZero && above) {
        mFound = eFound::nothing;
        return;
    }
    mPhase = levels;
    Look(mLevels.Threshold());
}

// --- Digital channels

cPodSearch::cPodSearch(int pod, eLogicFamily family)
    : mPod(pod), mFamily(family == eLogicFamily::cmos ? eLogicFamily::cmos : eLogicFamily::ttl) {
    // Any family but CMOS has become TTL, so a pod that stood at a user level starts at 1.4 V too.
    Look(mFamily == eLogicFamily::cmos ? cmosLevel : ttlLevel);
}

cSourceSet cPodSearch::Bits(std::uint32_t mask) const {
    cSourceSet bits;
    for (int bit = 0; bit < 8; ++bit)
        if (mask >> bit & 1) bits.Add(eChanId::d0 + (8 * mPod + bit));
    return bits;
}

void cPodSearch::Look(double threshold) {
    tChanFrontEnd& pod = ChanFrontEnd(eChanId::d0 + 8 * mPod);
    pod.mTrigLevel = mThreshold = threshold;
    SetChanTrigLevel(pod);
}

void cPodSearch::Step(tLogicActivity seen) {
    seen = {seen.high >> (8 * mPod) & allBits, seen.toggled >> (8 * mPod) & allBits};
    DebugPrintfMasked(debugPodSearch, "LSM[pod%d]:  state=%u thr=%.2fV\n", mPod, static_cast<unsigned>(mPhase),
                      mThreshold);
    switch (mPhase) {
        case family:
            if (seen.toggled) return TurnOn(seen);
            mPhase = aboveZero;
            return Look(zeroBand);
        case aboveZero:
            mActive = seen.toggled;
            mDriven = seen.high | seen.toggled;
            mPhase = belowZero;
            return Look(-zeroBand);
        case belowZero:
            mActive |= seen.toggled;
            // Low at -0.7 V counts as driven, like high at 0.7 V before. The mask removes the
            // upper bits that ~ sets; with them mDriven would never be 0.
            mDriven |= (~seen.high & allBits) | seen.toggled;
            if (!mDriven) {
                mFound = eFound::nothing;
                return;
            }
            if (!mActive) mActive = mDriven;  // they may toggle elsewhere
            mPhase = levels;
            mLevels = cLevelSearch(-podReach, podReach, smallestSwing / 10);
            return Look(mLevels.Threshold());
        case levels:
            return SearchLevels(seen);
        case check:
            if (seen.toggled) return TurnOn(seen);
            mFound = eFound::nothing;
    }
}

void cPodSearch::SearchLevels(tLogicActivity seen) {
    if (!mLevels.IsDone(seen, mActive)) return Look(mLevels.Threshold());
    // A logic signal has both its levels on one side of ground.
    const double top = mLevels.Top(), bottom = mLevels.Bottom();
    if (top - bottom < smallestSwing || (top > 0 && bottom < -smallestSwing / 10)) {
        mFound = eFound::nothing;
        return;
    }
    constexpr double step = 0.05;
    const double middle = std::round((top + bottom) / 2 / step) * step;
    // Levels of -0.9 and -1.7 V give a middle of -1.3 V, which is ECL. The comparison allows half
    // a step, as multiples of 0.05 are not exact in binary.
    mFamily = std::abs(middle - eclLevel) < step / 2 ? eLogicFamily::ecl : eLogicFamily::user;
    mPhase = check;
    Look(middle);
}

void cPodSearch::TurnOn(tLogicActivity seen) {
    mFound = eFound::signal;
    mActive = seen.toggled;
    // An input that nobody drives stays near ground, so a steady one counts as driven only beyond
    // the threshold: above a positive one, below a negative one.
    mDriven = seen.toggled | (mThreshold > 0 ? seen.high : ~seen.high & allBits);
    DebugPrintfMasked(debugPodSearch, "   turn pod ON: activeMask=%02x\n", mActive);
}

}  // namespace orvista
