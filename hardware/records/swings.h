#pragma once

namespace orvista {

// A signal on its way between two levels, from one side of their middle to the other. Neither noise nor overshoot makes
// a swing. `percent`: how far from the middle that is.
class cSwings {
public:
    cSwings(int low, int high, int percent = 25)
        : mLow((low + high) / 2 - (high - low) * percent / 100),
          mHigh((low + high) / 2 + (high - low) * percent / 100) {}

    bool IsHigh() const { return mIsHigh; }
    bool Take(int code) {  // true: it has swung
        if (mIsHigh ? code > mLow : code < mHigh) return false;
        mIsHigh = !mIsHigh;
        return true;
    }

private:
    const int mLow, mHigh;
    bool mIsHigh = false;
};

}  // namespace orvista
