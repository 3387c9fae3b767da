#pragma once

// Programs an acquisition as the settings want it, arms the hardware and tells when the record is complete. Memory
// rows, store path, measurement copies, frames and triggers have drivers of their own; ask those for what is theirs.

#include <array>
#include <atomic>
#include <cstdint>
#include <mutex>
#include <optional>

#include "controls/signal_sources.h"
#include "hardware/acquisition/trigger_delays.h"
#include "runtime/hooks/happenings.h"

namespace orvista {

// Those who ask whether something was acquired since they last did. Each has a count of its own.
enum class eAcqCounter : std::uint8_t { status, analysis, maskTest, segments, programs, count };

class cPellinAcqDriver {
public:
    void Init();  // once the ASICs answer

    // For settings, with the signal path halted.
    void SetUpdateRate(double perSecond);  // triggers don't come faster; 0 or less: no limit
    // All that the next acquisition needs: rates, depths and windows for SignalSources().needed, AcqSetup() and
    // TimeDriver(); store path, memory rows and delays; and the routine that the signal path will run.
    void ApplyXConfig();

    cSourceSet GetAcqSources() const;  // what an acquisition stores: analog and digital channels, serial buses
    std::uint32_t TakeTriggerCount(eAcqCounter reader);  // acquisitions since its last question
    bool HasRecord() const { return mHasRecord; }        // something was acquired since the start
    unsigned CountArmings() const { return mArmings; }   // the last acquisition's number
    // Each acquisition counts once, as soon as a trigger finds it ready, and has its trigger.
    tTriggerCounts CountTriggers();
    // Now, or as soon as an acquisition of the present order is ready for it: while the path waits, the triggers are
    // counted all the time.
    void ForceTrigger();
    unsigned NextTriggered();  // the number of the first one whose trigger is still to come
    // Somebody waits for the record whose trigger has come. Where one needs many: also between them, or not.
    bool BringsAwaitedRecord(bool alsoBetweenTriggers);
    // The present acquisition serves the new order as well: its arming is told anew, and a forced trigger stays.
    void ServeOrder();

    // For the acquisition routines, on the signal path.
    // The front end has settled; an unfinished acquisition is forgotten. Or its record goes on, if it needs many.
    void Arm(bool goesOn = false);
    void Drop();         // the one that was armed last, if it isn't finished
    void NoteSegment();  // one is complete, and the next one was armed by itself
    void Redraw();       // has the last record drawn and copied anew
    void NoteRecord() { mHasRecord = true; }
    void ForgetRecord();  // its picture was cleared, or the memory lost it

private:
    void ProgramDelays();
    void LookAtTrigger();
    std::uint32_t& PeekTriggerCount(eAcqCounter reader);

    cTriggerDelays mDelays;
    std::atomic<bool> mHasRecord = false;
    std::atomic<unsigned> mArmings = 0;
    std::optional<unsigned> mFirst;  // the acquisition with which the present record has begun
    bool mIsSegmented = false;       // it has many triggers, of which some have come:
    bool mHasSegments = false;
    std::mutex mCountLock;  // also keeps the trigger's status and the acquisition that it is of together
    enum class eSeen : std::uint8_t { nothing, ready, all } mSeen = eSeen::all;
    tTriggerCounts mTriggers;
    unsigned mForcedOrder = 0;  // whose next acquisition needn't wait for its trigger
    std::array<std::uint32_t, std::size_t(eAcqCounter::count)> mCounts{};
};

cPellinAcqDriver& AcqDriver();

}  // namespace orvista
