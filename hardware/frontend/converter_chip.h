#pragma once

// The converter chips behind the preamps, one for each acquisition ASIC. The 32 slices of a chip sample in turn; what
// makes them alike stands in FrameCal().converters and is programmed here.

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "controls/signal_sources.h"
#include "hardware/frontend/calibration_block.h"

namespace orvista {

class cZirraChip;

// Where a channel's samples stand among those of a chip, counted from slice 0.
struct tSampleTurn {
    int chip, first, step;
};

class cZirra {
public:
    cZirra();
    ~cZirra();

    void Init();  // once the ASICs answer
    void Release();

    // Chooses the chips' inputs and the set of factors that goes with them. Writes only what changes.
    void ApplyChannels(const cSourceSet& acquired);
    void ApplyFactors();  // these have changed; before the first channels are known it has time
    void ProgramChips();  // with the factors as they are now
    // Slice s gives code s, whatever its input; with the inputs as they are, or all slices at the first one.
    void ProgramSliceId(bool withInputs = true);

    // So many successive samples of a chip, as its slices give them; the first one may be of any slice.
    std::vector<std::uint8_t> Capture(int chip, std::size_t samples) const;
    static constexpr std::size_t mostSamples = 4'000'000;

    int ChipCount() const { return static_cast<int>(mChips.size()); }
    bool IsFourInputChip() const { return mHasFourInputs; }
    double SampleRate() const { return mSampleRate; }
    tZirraCalSet& GetCalSet() const;
    bool IsShared() const { return mCalSet == 1; }  // two channels of a pair are on
    tSampleTurn TurnOf(eChanId channel) const;      // one that is on

    std::string StatusText(int chip) const;

private:
    // The first ones are those of a chip with two inputs, the others of one with four.
    enum class eInputs : std::uint8_t {
        first,
        second,
        both,
        firstAndThird,
        firstAndFourth,
        secondAndThird,
        secondAndFourth,
        all
    };
    static std::uint32_t WordFor(eInputs inputs);
    std::array<eInputs, 2> InputsFor(const cSourceSet& acquired, bool isShared) const;
    template <class SliceCode>
    void ProgramPattern(SliceCode codeOf, bool withInputs = true);

    std::vector<std::unique_ptr<cZirraChip>> mChips;
    std::array<eInputs, 2> mInputs{};
    int mCalSet = 0;
    bool mHasFourInputs = false, mIsProgrammed = false;
    double mSampleRate = 5e9;
};

cZirra& Zirra();
std::string ConverterStatusPage();  // of all chips, as a web page's table

}  // namespace orvista
