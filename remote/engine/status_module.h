#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <mutex>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "remote/engine/happening_table.h"
#include "runtime/hooks/happenings.h"

namespace orvista {

class cStatusByte;

// One connection's errors and status registers. Whatever happens is reported here, by the connection's own thread and
// by the rest of the instrument.
class cStatusModule {
public:
    static constexpr int queueDepth = 30;
    static constexpr int maxNoteLength = 80;
    static constexpr int noteRoom = 511;  // for the notes of all queued errors together

    cStatusModule();

    // The status byte of the client that has connected, or null. A module without one works, but reads 0 there.
    void SetStatusByte(cStatusByte* statusByte);
    // Called with the number and text of every error, and with 0 when the last one has been read. It may not report
    // back here.
    void OnError(std::function<void(int number, const char* text)> notify);

    void Report(Happening code);
    // The note tells where the error is. A note that is too long takes all notes out of the queue; false then.
    bool Report(Happening code, std::string_view note);
    // Reports what has been counted since this connection last heard of it; or only takes note of it.
    void FollowTriggers(const tTriggerCounts& now, bool reports = true);

    // The oldest error: its number, and its text and note, cut to the buffer and terminated. 0 and "No error" when
    // there is none.
    int PopError(std::span<char> text, Happening* code = nullptr);
    int GetQueueCount() const;
    // Empties the queue and all event registers. Masks stay.
    void ClearStatus();

    void SetEnable(eRegister which, int mask);
    int GetEnable(eRegister which) const;
    void SetPositiveFilter(eRegister which, int mask);
    int GetPositiveFilter(eRegister which) const;
    void SetNegativeFilter(eRegister which, int mask);
    int GetNegativeFilter(eRegister which) const;
    int GetCondition(eRegister which) const;
    // Reading clears it, but not the status byte.
    int ReadEvent(eRegister which);
    // Whether the state that a happening tells of holds now.
    bool TestCondition(Happening code) const;

private:
    enum class eNote : std::uint8_t { none, kept, noRoom };

    static constexpr int errorAvailableBit = 2;  // of the status byte
    static constexpr tHappeningError queueOverflow{Happening::success, -350, "Queue overflow", false};

    struct tErrorQueueEntry {
        const tHappeningError* error = nullptr;
        Happening code{};
        eNote noteState = eNote::none;
        std::uint8_t noteLength = 0;
        std::array<char, maxNoteLength> note{};

        std::string_view NoteText() const;
    };

    struct tRegister {
        std::uint16_t condition = 0;
        std::uint16_t event = 0;
        std::uint16_t positiveFilter = 0;
        std::uint16_t negativeFilter = 0;
        std::uint16_t enable = 0;
    };

    tRegister& At(eRegister which) { return mRegisters[static_cast<int>(which)]; }
    const tRegister& At(eRegister which) const { return mRegisters[static_cast<int>(which)]; }

    void Change(const tHappeningBit& change);
    void SetEvent(eRegister which, int bits);
    void SetCondition(eRegister which, int bit, bool state);
    void UpdateSummary(eRegister which);
    void QueueError(const tHappeningError& error, std::string_view note);
    void KeepNote(tErrorQueueEntry& entry, std::string_view note);
    void DropNotes();
    void EmptyQueue();

    mutable std::mutex mLock;
    std::array<tErrorQueueEntry, queueDepth> mQueue;
    int mOldest = 0;
    int mCount = 0;
    int mNoteLength = 0;
    std::array<tRegister, static_cast<int>(eRegister::count)> mRegisters;
    tTriggerCounts mTold;
    cStatusByte* mStatusByte = nullptr;
    std::function<void(int, const char*)> mNotify;
};

// Tells every connection what happens to the instrument.
class cTeeReporter {
public:
    explicit cTeeReporter(int connections) : mClients(connections) {}

    // Null when the connection ends.
    void SetReporter(int connection, cStatusModule* reporter);
    void Report(Happening code);
    void FollowTriggers(const tTriggerCounts& now);
    // Who has this reporter now, by a number that no later client has. 0: nobody.
    unsigned ClientOf(const cStatusModule* reporter);
    void ReportTo(unsigned client, Happening code, std::string_view note);  // it may have gone meanwhile

private:
    struct tClient {
        cStatusModule* reporter = nullptr;
        unsigned number = 0;
    };

    std::recursive_mutex mLock;  // whoever is told may report in turn
    std::vector<tClient> mClients;
    unsigned mLastNumber = 0;
};

}  // namespace orvista
