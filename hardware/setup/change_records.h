#pragma once

// A setting marks what it is going to change. The drivers read the marks when they next arm or redraw, program only
// that, and clear them. Marks may come from any thread at any time.
//
// The mark comes first: an acquisition that runs ends there, with the settings that it began with, if its record is
// made with what changes. Nothing else ends it.

#include <array>
#include <atomic>
#include <cstdint>

#include "controls/signal_sources.h"

namespace orvista {

enum class eChange : std::uint32_t {
    none = 0,
    scale = 1u << 0,         // vertical scale, offset or range
    input = 1u << 1,         // probe attenuation, coupling, impedance, bandwidth limit, inversion
    timeRange = 1u << 2,     // time per division
    timePosition = 1u << 3,  // delay, reference point, edges of the window, or how the window is drawn
    sources = 1u << 4,       // a source went on or off
    computation = 1u << 5,   // what a math function computes
    autoRange = 1u << 6,     // the next computation of a math function chooses its scale
    store = 1u << 7,         // store mode, depth, decoder set-up
    acqMode = 1u << 8,       // normal, peak detect, averaging, high resolution and their values
    lastPlots = 1u << 9,     // the plots of the last acquisition
    timeMode = 1u << 10,     // normal, roll, XY; zoom
    runState = 1u << 11,
    skew = 1u << 12,  // channel skew, trigger delay
    trigger = 1u << 13,
    restart = 1u << 14,  // the acquisition must start anew
    segments = 1u << 15,
    maskTest = 1u << 16,
    label = 1u << 30,  // only texts; no plot depends on it
};
constexpr eChange operator|(eChange a, eChange b) {
    return eChange{static_cast<std::uint32_t>(a) | static_cast<std::uint32_t>(b)};
}
constexpr eChange operator&(eChange a, eChange b) {
    return eChange{static_cast<std::uint32_t>(a) & static_cast<std::uint32_t>(b)};
}
constexpr eChange operator-(eChange a, eChange b) {
    return eChange{static_cast<std::uint32_t>(a) & ~static_cast<std::uint32_t>(b)};
}

// Changes that move or reshape a plot.
inline constexpr eChange kPlotChanges = eChange::timeRange | eChange::timePosition | eChange::sources |
                                        eChange::computation | eChange::store | eChange::acqMode | eChange::lastPlots |
                                        eChange::timeMode | eChange::skew | eChange::segments;
inline constexpr eChange kVerticalChanges = eChange::scale | eChange::input | eChange::sources;

// Changes that no record is made with.
inline constexpr eChange kAroundRecords = eChange::runState | eChange::lastPlots | eChange::label;

class cChange {
public:
    void Mark(eChange kinds) {
        if (mOfRecords && (kinds - kAroundRecords) != eChange::none) mOfRecords(*this);
        mMask.fetch_or(static_cast<std::uint32_t>(kinds));
    }
    // Told before each change that records may be made with.
    void SetOfRecords(void (*change)(const cChange&)) { mOfRecords = change; }
    void Clear(eChange kinds) { mMask.fetch_and(~static_cast<std::uint32_t>(kinds)); }
    void Clear() { mMask.store(0); }
    eChange Take() { return eChange{mMask.exchange(0)}; }  // reads and clears in one step, so no mark gets lost
    eChange Get() const { return eChange{mMask.load()}; }
    bool Has(eChange anyOf) const { return (Get() & anyOf) != eChange::none; }
    bool IsAny() const { return mMask.load() != 0; }

private:
    std::atomic<std::uint32_t> mMask{0};
    void (*mOfRecords)(const cChange&) = nullptr;
};

enum class eWindow : std::uint8_t { main, zoom };
constexpr std::size_t Index(eWindow window) {
    return static_cast<std::size_t>(window);
}

// All change records. There is one set, from start to end.
class tDvrChanges {
public:
    tDvrChanges();

    cChange acquisition;      // what the next arm must program
    cChange lastAcquisition;  // the same for the record on the screen
    cChange trigger;
    cChange display;                        // how traces are drawn: ChangeDisplaySettings marks it
    std::array<cChange, 2> timebase;        // by window
    std::array<cChange, 2> lastScopePlots;  // by window: plots of the last acquisition
    std::array<cChange, 2> lastLogicPlots;

    // The record that a source's settings mark. All digital channels and buses share one, and so do the trigger inputs.
    cChange& Of(eChanId source);
    cChange& Timebase(eWindow window) { return timebase[Index(window)]; }
    // What changed for the samples of a source since they were last computed with.
    cChange& OfBuffer(eChanId source, eWindow window) { return mBuffers[Index(window)][Number(source)]; }

    void ClearLastPlots();

    // Counts how often something has changed that a record is made with, so each knows whether it is of today's.
    std::atomic<unsigned> settings = 1;

    // Something is going to change that the acquisition which runs is made with. The signal path fills this at start.
    void (*beforeRecordChanges)() = [] {};

    // The samples that a window shows of a source must be read or computed again. Who keeps them fills this at start.
    void (*samplesOutdated)(eChanId source, eWindow window) = [](eChanId, eWindow) {};

    // Before arming: what time bases, trigger and channels changed concerns the acquisition too.
    void Propagate(cSourceSet active);

    // After every resolve: takes the marks that settings made, and hands those of displayed sources to the plots and
    // buffers that depend on them. False when nothing had changed.
    bool UpdateSourceSets();

private:
    bool IsInRecords(eChanId owner) const;
    void MarkBuffer(eChanId source, eWindow window, eChange kinds);

    std::array<cChange, kSources> mSources;
    std::array<std::array<cChange, kSources>, 2> mBuffers;
    cSourceSet mDisplayedBefore;
};

tDvrChanges& DvrChanges();

}  // namespace orvista
