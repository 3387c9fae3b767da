#pragma once

// The trigger network: pattern and edge detectors over 25 input bits, three resources made of them, timers and a
// sequencer. It isn't sampled. Between two crossings of its inputs nothing changes, so it is evaluated at each crossing
// and finds a 2 ns pulse within seconds of signal, at its exact instant.

#include <array>
#include <deque>
#include <vector>

#include "board/analog_front_end.h"
#include "board/serial/serial_decoders.h"
#include "board/trigger_timers.h"
#include "board/video_trigger.h"
#include "registers/trigger_network.h"

namespace board {

// The inputs: those of the bus (a digital one is set while its pin is BELOW its threshold), the line or generator
// signal or a serial decoder's match that comes in on its own way, and the sync pulses of a video signal.
constexpr int miscBit = reg::triggerInputs, videoBit = miscBit + 1, triggerBits = videoBit + 1;
constexpr int ComparatorBit(int channel, int comparator) {
    return reg::firstComparator + reg::ComparatorOf(channel, comparator);
}

struct TriggerSetup {
    struct Pattern {
        std::uint32_t enable = 0, phase = 0;
        bool alternate = false;
        Time delay = 0;  // of a trigger by one of its channels
    };
    struct Edges {
        std::uint32_t rising = 0, falling = 0;
    };
    struct Resource {
        std::array<reg::ResourcePath, 2> paths;
        bool either = false;
    };
    struct Sequence {
        std::uint32_t count = 1;
        reg::eSequenceFind find{};
        reg::eSequenceTrigger trigger{};
        reg::eSequenceReset reset{};
        bool restarts = false;  // a new find event starts the count again
    };

    std::array<Comparator, triggerBits> inputs;
    std::array<Pattern, 3> patterns;
    std::array<Edges, 2> edges;
    std::array<Resource, 3> resources;  // A, B, C
    reg::eXtrig trigger{};
    reg::eQualifier qualifier{};
    bool thirdPattern = false;  // has to hold, too
    bool miscFalls = false;
    bool positiveRunt = false, negativeRunt = false;
    TriggerTimers timers;
    Time clockDelay = 0, clockReport = 0;  // of the data's judgement, and of the instant that is told
    Sequence sequence;
    VideoSetup video;
};

TriggerSetup ReadTriggerSetup(const Board& board, AnalogFrontEnd& frontEnd, const PatchPanel& panel,
                              SerialDecoders& decoders);

// Whether the first pattern holds right now. Calibrations poll it thousands of times.
bool Pattern1Holds(const Board& board, AnalogFrontEnd& frontEnd);

// Walks the crossings of a set-up's inputs and finds triggers.
class TriggerSearch {
public:
    TriggerSearch(TriggerSetup setup, bool alternateEdge = false);

    // Looks for triggers from here on, where it is armed: the sequencer begins with the first event after that. What the
    // inputs did shortly before is followed as well, for pulses and idle times that began there.
    void Start(Time from);
    void SkipTo(Time from);  // armed as before, where there is too much to look at

    // The next trigger's instant as the hardware tells it, with the delays of its lines; never when there is none up to
    // `until`. The work is bounded: Reached() tells how far
    // the search has come, and the next call goes on there.
    Time Next(Time until);
    Time Reached() const { return mNow; }

private:
    struct Input {
        int bit;
        bool state;
        Time next;
    };
    struct Event {  // what an instant changes
        std::uint32_t rising, falling;
        std::array<bool, 3> before, after;  // the patterns
        std::array<bool, 2> edges;
    };

    bool IsInverted(int bit) const;  // set while the input is low
    bool Matches(int pattern, std::uint32_t bus) const;
    bool Rises(int resource, const Event& event) const;
    bool Holds(int resource, const Event& event) const;
    void UpdateVideo(const Event& event, Time at);
    void UpdateTimer(const Event& event, Time at);
    void UpdateRunts(const Event& event, Time at);
    void UpdateSequence(const Event& event, Time at);
    bool IsInGate(Time sinceEdge) const;
    bool Qualified(const Event& event, Time at);
    bool Fires(const Event& event, Time at);
    Time JudgeClock(const Event& event, Time at);
    Time ReportDelay(const Event& event) const;
    Time Step(Time at);  // handles what happens at this instant; gives the trigger that it makes
    Time NextInstant() const;
    void Refill(Time limit);

    TriggerSetup mSetup;
    std::vector<Input> mInputs;  // the bits that the set-up uses
    std::uint32_t mBus = 0;
    Time mArmed = 0, mFrom = 0, mNow = 0, mHorizon = 0;

    Time mTimerStart = never;
    bool mTimerRuns = false;  // its start condition still holds
    Time mRuntStart = never, mDipStart = never;
    bool mRunt = false;
    Time mLastEdge = never;
    std::deque<Time> mClocks;  // clock edges that are still to be judged
    bool mFound = false;
    Time mFoundAt = never;
    std::uint32_t mCounted = 0;
    bool mComplete = false;  // the sequence, by this very event
    bool mGate = false;
    VideoTrigger mVideo;
    bool mAlternate, mVideoFires = false;
};

}  // namespace board
