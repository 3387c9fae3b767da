#pragma once

// Notes that run control, signal path, plot drivers and frame manager leave each other about the acquisition in
// progress. Any thread may read and write them.

#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>

namespace orvista {

enum class eRunFlag : std::uint8_t {
    digitalBusLists,
    serialDecode,
    math,
    quickMeasure,
    markers,
    segmentsPending,  // the stored segments are to be analysed
    measureAll,
    autoMaskRequested,
    waveformSearch,
    searchPending,        // the record that is shown wasn't searched for events yet
    statisticsIncrement,  // one more sample for the measurement statistics
    serialSearch,
    powerCalculate,
    switchingLoss,
    logIncrement,  // one more result for the measurement log of a math function
};

// What a plot slot's records and reducers are doing.
enum class ePlotMark : std::uint32_t {
    alternateRegion = 1u << 0,  // waits for processing: its record lies in the other half of memory, in unit buckets
    interpolated = 1u << 1,     // sin(x)/x
    highResolution = 1u << 2,
};

// One of the four plots: main and zoom window, each with its last acquisition.
class cBlkUsed {
public:
    bool Is(ePlotMark mark) const { return (mMarks.load() & static_cast<std::uint32_t>(mark)) != 0; }
    void Set(ePlotMark mark) { mMarks.fetch_or(static_cast<std::uint32_t>(mark)); }
    void Clear(ePlotMark mark) { mMarks.fetch_and(~static_cast<std::uint32_t>(mark)); }
    void Put(ePlotMark mark, bool on) { on ? Set(mark) : Clear(mark); }
    void Reset() { mMarks.store(0); }

private:
    std::atomic<std::uint32_t> mMarks{0};
};

class tRunState {
public:
    bool Is(eRunFlag flag) const { return (mFlags.load() & BitOf(flag)) != 0; }
    void Set(eRunFlag flag) { mFlags.fetch_or(BitOf(flag)); }
    void Clear(eRunFlag flag) { mFlags.fetch_and(~BitOf(flag)); }
    void Put(eRunFlag flag, bool on) { on ? Set(flag) : Clear(flag); }
    bool Take(eRunFlag flag) { return (mFlags.fetch_and(~BitOf(flag)) & BitOf(flag)) != 0; }  // read and clear
    // Something asks for the full analysis; else the quick one will do.
    bool NeedsFullPass() const;
    void Reset();  // the flags and plots as after start-up

    std::array<cBlkUsed, 4> plots;
    std::atomic<int> channelsPerChip{1};  // 1, 2 or 4 analog channels of a chip are on, and lie interleaved in memory

private:
    static constexpr std::uint64_t BitOf(eRunFlag flag) { return std::uint64_t{1} << static_cast<int>(flag); }
    std::atomic<std::uint64_t> mFlags{0};
};

tRunState& RunState();

}  // namespace orvista
