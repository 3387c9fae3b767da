#pragma once

// Who wants acquisitions gives an order: Run, Single, a program's digitize, a step of an analysis. One order holds at a
// time, and the run mode tells which:
//
//     Give --> open --> captured   what it wanted is there; of Run only a full memory and a mask test know an end
//                  `--> stopped    by somebody, or because nobody wants it any more
//
// A newer order replaces it, before or after its end, and serves those who wait for the older one as well. So a wait
// ends with a record or with a stop, whoever comes between; and behind it only who finds his own order there still may
// stop it.

#include <chrono>
#include <climits>
#include <cstdint>

namespace orvista {

enum class eOrderEnd : std::uint8_t { none, captured, stopped };

// What the last record was made for, and with.
struct tRecordOrigin {
    unsigned order = 0;        // 0: nobody's any more
    unsigned settings = 0;     // tDvrChanges::settings
    unsigned acquisition = 0;  // by the driver's count; of an average the first one
    bool isWhole = false;      // all that belongs into it has come
};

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

    // Before others' changes: who has his record takes it first, and so does who was interrupted too often.
    void AwaitPrecedence(std::chrono::nanoseconds limit) const;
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

}  // namespace orvista
