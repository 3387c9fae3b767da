#pragma once

// Who wants acquisitions gives an order: Run, Single, a program's digitize, a step of an analysis. One order holds at a
// time, and the run mode tells which:
//
//     Give --> open --> captured   what it wanted is there; of Run only a full memory and a mask test know an end
//                  `--> stopped    by somebody, or because nobody wants it any more
//
// A newer order replaces it, before or after its end, and serves those who wait for the older one as well. So a wait
// ends with a record or with a stop, whoever comes between; and a run that programs wait for goes on as long as one of
// them does.

#include <chrono>
#include <climits>
#include <cstdint>
#include <optional>
#include <thread>
#include <vector>

#include "runtime/clocks.h"
#include "runtime/os_monitor.h"

namespace orvista {

enum class eOrderEnd : std::uint8_t { none, captured, stopped };

// What the last record was made for, and with.
struct tRecordOrigin {
    unsigned order = 0;        // 0: nobody's any more
    unsigned settings = 0;     // tDvrChanges::settings
    unsigned acquisition = 0;  // by the driver's count; of an average the first one
    bool isWhole = false;      // all that belongs into it has come
};

class cRecordUse;
class cRecordWait;

// From any thread.
class cOrders {
public:
    unsigned Give();           // its number; with the signal path halted, unless what it does shall go on
    void End(eOrderEnd how);   // the first end counts
    unsigned Present() const;  // the number of the last one
    bool IsCaptured() const;   // ... has ended by itself, though the run mode may not tell yet

    // On the signal path: a record is complete. Who waits for it is served when the path parks with it.
    void NoteRecord(unsigned acquisition, bool isWhole);
    bool IsAwaited(unsigned acquisition = UINT_MAX) const;  // by default: any that may come
    void Serve();
    bool IsServing() const;   // until he has had his turn
    void NoteInterruption();  // an acquisition begins anew

    tRecordOrigin Record() const;
    bool HasRecord() const;         // the present order has brought one; an older one is only a picture
    bool IsRecordUpToDate() const;  // ... with the settings as they are
    void DisownRecord();            // it is no answer to what is wanted now

    bool IsRecordInUse() const;  // by somebody who had waited for it (cRecordUse)
    bool IsRecordKept() const;   // ... so a run goes on behind that, unless it was ordered anew
    bool IsRecordMine() const;   // ... who is this thread
    // Before others' changes: who was interrupted too often comes first. False: he still does.
    bool AwaitPrecedence(std::chrono::nanoseconds limit) const;

private:
    friend class cRecordWait;
    friend class cRecordUse;
    friend class cWaitsAside;
    template <class Condition>
    bool IsAny(const Condition& condition) const;  // of the waits
    template <class Condition>
    bool IsAnyUse(const Condition& condition) const;
    bool IsOfPresent(const cRecordUse& use) const;

    mutable Os::cMonitor mMonitor;  // guards all of it, and the waits
    unsigned mPresent = 0;
    eOrderEnd mEnd = eOrderEnd::stopped;
    tRecordOrigin mRecord;
    std::vector<cRecordWait*> mWaits, mAside;
    std::vector<const cRecordUse*> mUses;
};

inline cOrders& Orders() {
    static cOrders orders;
    return orders;
}

// Somebody waits for a record: of this acquisition or a later one. What ends the wait is kept for him, however late he
// looks.
class cRecordWait {
public:
    explicit cRecordWait(unsigned from = 0);
    ~cRecordWait();
    cRecordWait(const cRecordWait&) = delete;
    cRecordWait& operator=(const cRecordWait&) = delete;

    eOrderEnd Wait(std::chrono::nanoseconds limit) const;  // none: the limit has passed
    int Interruptions() const;                             // since the start, or since it was last given precedence
    void SetPrecedence(bool on);

private:
    friend class cOrders;
    const unsigned mFrom;
    eOrderEnd mEnd = eOrderEnd::none;
    int mInterruptions = 0;
    bool mPrecedes = false;
};

// While the instrument calibrates itself nothing that it acquires is for those who wait. They go on waiting afterwards.
class cWaitsAside {
public:
    cWaitsAside();
    ~cWaitsAside();
    cWaitsAside(const cWaitsAside&) = delete;
    cWaitsAside& operator=(const cWaitsAside&) = delete;
};

// What a program asks behind its order belongs to that record, until its message ends or it pauses. Others' orders and
// changes wait for that.
class cRecordUse {
public:
    cRecordUse() = default;
    ~cRecordUse() { End(); }
    cRecordUse(const cRecordUse&) = delete;
    cRecordUse& operator=(const cRecordUse&) = delete;

    void Begin();  // of the present order's record
    void GoOn();
    void End();
    explicit operator bool() const { return mUntil.has_value(); }

private:
    friend class cOrders;
    std::optional<cDeadline> mUntil;
    unsigned mOrder = 0;
    std::thread::id mThread;
};

}  // namespace orvista
