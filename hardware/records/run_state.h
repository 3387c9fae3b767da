#pragma once

// Notes that run control, signal path, plot drivers and frame manager leave each other about the acquisition in
// progress. Any thread may read and write them.

#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>

namespace orvista {

// The numbers are the flags' places in status pages.
enum class eRunFlag : std::uint8_t {
    xyIncomplete = 0,  // XY is on, but the last record lacks one of its two channels
    digitalBusLists = 1,
    frameDone = 2,
    serialDecode = 3,
    acquisitionComplete = 4,
    dataReady = 5,
    plotPending = 6,
    dataShown = 7,
    mainProcessed = 8,
    zoomProcessed = 9,
    showLastPlots = 10,
    recordHeld = 11,  // a stopped record may stay on the screen
    refreshRunning = 12,
    rearm = 13,
    dataPresent = 14,
    math = 15,
    triggerSeen = 16,
    quickMeasure = 17,
    markers = 18,
    hold = 19,
    segmentsPending = 20,  // the stored segments are to be analysed
    measureAll = 21,
    autoMaskRequested = 22,
    waveformSearch = 23,
    newRecord = 24,     // waits to be shown
    framesActive = 25,  // is shown
    secondStageDone = 26,
    recordReadable = 27,  // acquisition memory holds what the set-up says
    passComplete = 28,
    maskTest = 29,
    searchPending = 30,        // the record that is shown wasn't searched for events yet
    statisticsIncrement = 31,  // one more sample for the measurement statistics
    refreshWanted = 32,
    deepStopReady = 33,
    serialSearch = 34,
    powerCalculate = 36,
    switchingLoss = 39,
    runEnded = 40,      // by itself: nothing more is acquired until somebody starts a run
    logIncrement = 41,  // one more result for the measurement log of a math function
    count = 42
};

// What a plot slot's records and reducers are doing.
enum class ePlotMark : std::uint32_t {
    on = 1u << 0,
    alternateRegion = 1u << 1,  // waits for processing: its record lies in the other half of memory, in unit buckets
    lastShown = 1u << 2,
    lastPlaced = 1u << 3,
    interpolated = 1u << 5,  // sin(x)/x
    highResolution = 1u << 6,
    measPath = 1u << 7,  // programmed from a computed geometry
    minMaxPath = 1u << 8,
    pointPath = 1u << 9,
    peakShown = 1u << 10,
};

// One of the four plots: main and zoom window, each with its last acquisition.
class cBlkUsed {
public:
    bool Is(ePlotMark mark) const { return (mMarks.load() & static_cast<std::uint32_t>(mark)) != 0; }
    void Set(ePlotMark mark) { mMarks.fetch_or(static_cast<std::uint32_t>(mark)); }
    void Clear(ePlotMark mark) { mMarks.fetch_and(~static_cast<std::uint32_t>(mark)); }
    void Put(ePlotMark mark, bool on) { on ? Set(mark) : Clear(mark); }
    void Reset() { mMarks.store(0), samplesPerPixel.store(1.0); }

    std::atomic<double> samplesPerPixel{1.0};  // what the plot's reducers aim at

private:
    std::atomic<std::uint32_t> mMarks{0};
};

class tRunState {
public:
    tRunState();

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
