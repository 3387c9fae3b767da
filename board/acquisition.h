#pragma once

// One acquisition after the other: armed by a strobe, started by the trigger, finished when its time is over. Nothing
// runs meanwhile; the state follows from the clock when somebody looks, and between two looks a series may have brought
// many.

#include <limits>
#include <memory>
#include <optional>
#include <vector>

#include "board/acquisition_record.h"
#include "board/bucket_reducer.h"
#include "board/frame_manager.h"
#include "board/segment_memory.h"
#include "board/trigger_logic.h"

namespace board {

constexpr std::uint32_t analogRowBytes = 256, logicRowBytes = 128;  // of acquisition memory

// Where a record lies in an ASIC's acquisition memory: a ring in which the trigger's sample stands first.
struct Ring {
    std::uint32_t start = 0, length = 0;  // bytes
    bool Holds(std::uint32_t address) const { return address - start < length; }
};

// What an acquisition leaves behind, until the next one is finished.
struct FinishedRecord {
    AcquisitionRecord analog, logic;
    SerialCapture serial;
    Time begin = std::numeric_limits<Time>::min();                   // nothing was stored before: a roll began
    std::array<std::array<Ring, 2>, 2> analogRings{}, logicRings{};  // by ASIC and write port

    // What was made of it already: picture and measurement copy mostly want the same.
    struct Reduced {
        int channel;
        std::int64_t first;
        Buckets buckets;
        std::shared_ptr<Column[]> columns;
    };
    mutable std::vector<Reduced> reduced;

    // The sample that an address means, when each one takes `unit` bytes there. Plots step over all stored channels,
    // the memory pointer sees one channel alone.
    std::int64_t Sample(const AcquisitionRecord& side, const Ring& ring, std::int64_t address, int unit) const;
    bool IsWhole(const AcquisitionRecord& side) const {
        return begin == std::numeric_limits<Time>::min() && side.until == never;
    }
    bool IsStored(const AcquisitionRecord& side, Time time) const { return time >= begin && time < side.until; }
};

class Acquisition : public Device {
public:
    explicit Acquisition(Board& board);
    void Reset() override;

    // The last finished record, or the segment that the software has chosen; null before the first one. It stays as it
    // is.
    RecordPtr Last();

    // One that takes long enough to be watched while its samples come in; else null.
    RecordPtr Growing();

    // Asks it at each arming whether it begins, after those that were added before.
    void Add(Series& series) { mKnownSeries.push_back(&series); }

    // Told with the registers as they are at that moment. A new record is measured when it is finished and drawn with
    // the next frame, both for the current plots (main_cur, dlyd_cur); each further frame measures and draws it
    // `again`, for the last ones (main_last, dlyd_last).
    using Listener = std::function<void(const RecordPtr&, bool again)>;
    void OnMeasure(Listener listener) { mMeasures.push_back(std::move(listener)); }
    void OnDraw(Listener listener) { mDraws.push_back(std::move(listener)); }

    // Told of each trigger that its unit has found.
    void OnTrigger(std::function<void(Time)> listener) { mTriggerListeners.push_back(std::move(listener)); }

    void Update();  // up to now; every look at the acquisition does it

private:
    // Rolling is an acquisition that never ends: every frame shows the samples up to now.
    enum class State { idle, waiting, filling, rolling };

    void Arm();
    void Draw();
    void Stop(bool finish);
    static void Tell(const std::vector<Listener>& listeners, const RecordPtr& record, bool again);
    void Search();
    void Restart();  // the search, with the trigger's present setting
    void Begin(Time trigger, bool real);
    void Complete();
    void Finish(RecordPtr record);
    void Cut();
    bool Enabled() const;
    bool Endless() const;
    Time PostTrigger() const;
    Time Ready() const;    // from when on a trigger counts
    Time Holdoff() const;  // dead time after a trigger
    Time Late(int channel, const AcquisitionRecord& analog) const;
    RecordPtr Describe(Time trigger);
    void DescribeAnalog(FinishedRecord& record);
    void AddRepeated(AcquisitionRecord& analog);
    void DescribeLogic(FinishedRecord& record);
    std::uint64_t TriggerStatus(bool latched);
    std::uint64_t MeasureStatus(std::uint64_t written);
    std::uint64_t FirstEmptyColumn();

    Board& mBoard;
    PatchPanel& mPanel;
    AnalogFrontEnd& mFrontEnd;
    SerialDecoders& mDecoders;
    FrameManager& mFrames;
    std::vector<Listener> mMeasures, mDraws;
    std::vector<std::function<void(Time)>> mTriggerListeners;
    SegmentMemory mSegments;
    std::vector<Series*> mKnownSeries;

    State mState = State::idle;
    Time mArmedAt = 0, mEnabledAt = 0, mLastTrigger = never, mDoneAt = 0, mRollStart = 0;
    std::uint64_t mRollRate = 0;
    Time mAutoSince = never;
    std::optional<TriggerSearch> mSearch;
    unsigned mSearchedChanges = 0, mSearchedSettings = 0;
    Time mLag = 0;
    bool mAlternate = false;  // it is the other edge's turn

    Series* mSeries = nullptr;  // that the present acquisition belongs to
    RecordPtr mPassed;          // its last complete record, while the next one is on its way
    RecordPtr mFilling, mLast;
    bool mDrawn = true;                  // with the current plots' registers
    bool mDone = false, mAgain = false;  // what meas_config tells
    bool mTriggered = false, mTriggeredSinceRead = false;
    std::uint32_t mCount = 0;
    std::uint64_t mSeed = 0;

    RecordPtr mRepeated;  // the record in equivalent time, as far as it is filled
    unsigned mRepeatedChanges = 0;
};

}  // namespace board
