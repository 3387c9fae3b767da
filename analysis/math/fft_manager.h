#pragma once

// The power of a record's frequencies. Whoever analyses has it for himself.

#include <span>
#include <vector>

#include "controls/enumerations/math_function.h"

namespace orvista {

class cFftManager {
public:
    // At most as many samples as a screen record has. Their mean is taken away, and zeros follow until there are at
    // least twice as many, a power of 2. So the spectrum has one value for each of half that number of frequencies,
    // 0 first, and the last one just below half of the samples' rate. A sine of amplitude A that falls on one of them
    // gives (A / 2)^2 there, whatever the window. Empty when the signal path was halted.
    std::span<const float> ComputePower(std::span<const double> samples, eFftWinType window);
    // Samples with the zeros.
    static std::size_t LengthFor(std::size_t samples);

private:
    struct tComplexes {
        std::span<float> re, im;
    };
    void PrepareTurns(std::size_t length);
    void PrepareWork(std::size_t size);
    void PrepareWindow(eFftWinType window, std::size_t samples);
    void TransformQuarters(std::size_t length, std::size_t stride);
    bool Transform();

    std::vector<float> mTurnRe, mTurnIm;  // e^(-2 pi i k / length) of the transform's length
    std::vector<float> mWeights;
    eFftWinType mWindow{};
    std::vector<float> mMemory;
    tComplexes mWork, mNext;  // in this memory
    std::vector<float> mPower;
};
cFftManager& FftManager();

}  // namespace orvista
