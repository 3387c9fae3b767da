#pragma once

// The FPGA's sampling logic for the voltmeter: every now and then it sums up some codes of each converter quarter, and
// keeps the sums until somebody reads them.

#include <vector>

#include "board/converter_activity.h"

namespace board {

class Voltmeter : public Device {
public:
    explicit Voltmeter(Board& board);

private:
    static constexpr int wordsPerSample = 5;  // how many codes, then the sums of the quarters

    void Run(std::uint32_t mode);
    std::int64_t Samples();  // taken until now, also those that were read
    std::uint32_t Status();
    std::uint32_t Pop();
    void Compute(Time at);

    Board& mBoard;
    AnalogFrontEnd& mFrontEnd;
    ConverterActivity& mConverters;
    int mAsic = 0;
    Time mStart = 0, mEnd = 0, mInterval = 0;  // the end is `never` while it runs
    std::uint32_t mWindow = 0;
    std::int64_t mNext = 0;  // the sample whose words are read now
    int mWord = 0;
    std::array<std::uint32_t, wordsPerSample> mWords{};
    AcquisitionRecord mRecord;
    std::vector<std::uint8_t> mCodes;
};

}  // namespace board
