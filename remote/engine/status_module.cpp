#include "remote/engine/status_module.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "remote/engine/remote_transport.h"

namespace orvista {
namespace {

// The bit of the standard event register that a class of errors sets; -1 for none.
int StandardEventBit(int number) {
    if (number > 0) return 3;
    constexpr int bits[] = {-1, 5, 4, 3, 2, 7, 6, 1, 0};  // by hundreds: -99 to 0, -199 to -100, ...
    const int hundreds = -number / 100;
    return hundreds < static_cast<int>(std::size(bits)) ? bits[hundreds] : 1;
}

}  // namespace

std::string_view cStatusModule::tErrorQueueEntry::NoteText() const {
    switch (noteState) {
        case eNote::kept:
            return {note.data(), noteLength};
        case eNote::noRoom:
            return "(Not enough room for explanatory text)";
        default:
            return {};
    }
}

cStatusModule::cStatusModule() {
    for (int i = 0; i < static_cast<int>(eRegister::count); ++i) {
        const tShrRegisterDesc& description = DescriptionOf(eRegister(i));
        mRegisters[i] = {.positiveFilter = description.positiveFilter,
                         .negativeFilter = description.negativeFilter,
                         .enable = description.enable};
    }
}

void cStatusModule::SetStatusByte(cStatusByte* statusByte) {
    const std::lock_guard lock(mLock);
    mStatusByte = statusByte;
    if (!mStatusByte) return;
    for (int i = 1; i < static_cast<int>(eRegister::count); ++i) UpdateSummary(eRegister(i));
    SetCondition(eRegister::statusByte, errorAvailableBit, mCount > 0);
}

void cStatusModule::OnError(std::function<void(int, const char*)> notify) {
    const std::lock_guard lock(mLock);
    mNotify = std::move(notify);
}

void cStatusModule::Report(Happening code) {
    Report(code, {});
}

bool cStatusModule::Report(Happening code, std::string_view note) {
    const bool fits = note.size() <= maxNoteLength;
    const tHappeningError* error = ErrorOf(code);
    {
        const std::lock_guard lock(mLock);
        if (!fits) DropNotes();
        if (const tHappeningBit* bit = BitOf(code)) Change(*bit);
        if (error) QueueError(*error, fits ? note : std::string_view());
    }
    if (error && mNotify) mNotify(error->number, error->text);
    return fits;
}

// Who has counted later may be faster.
void cStatusModule::FollowTriggers(const tTriggerCounts& now, bool reports) {
    const std::lock_guard lock(mLock);
    const auto follow = [&](unsigned& told, unsigned count, Happening code) {
        if (static_cast<int>(count - told) <= 0) return;
        told = count;
        if (reports) Change(*BitOf(code));
    };
    follow(mTold.triggered, now.triggered, Happening::triggered);
    follow(mTold.armed, now.armed, Happening::armed);
}

void cStatusModule::Change(const tHappeningBit& change) {
    using eEffect = tHappeningBit::eEffect;
    if (change.effect == eEffect::event) {
        SetEvent(change.target, 1 << change.bit);
    } else {
        SetCondition(change.target, change.bit, change.effect == eEffect::setCondition);
    }
}

void cStatusModule::SetEvent(eRegister which, int bits) {
    At(which).event |= static_cast<std::uint16_t>(bits);
    UpdateSummary(which);
}

void cStatusModule::SetCondition(eRegister which, int bit, bool state) {
    if (which == eRegister::statusByte) {
        if (mStatusByte) state ? mStatusByte->SetBit(bit) : mStatusByte->ClearBit(bit);
        return;
    }
    tRegister& changed = At(which);
    const int mask = 1 << bit;
    const bool wasSet = changed.condition & mask;
    changed.condition = static_cast<std::uint16_t>(state ? changed.condition | mask : changed.condition & ~mask);
    const int filter = state ? changed.positiveFilter : changed.negativeFilter;
    if (wasSet != state && filter & mask) SetEvent(which, mask);
}

void cStatusModule::UpdateSummary(eRegister which) {
    const tShrRegisterDesc& description = DescriptionOf(which);
    SetCondition(description.parent, description.bitInParent, At(which).event & At(which).enable);
}

void cStatusModule::QueueError(const tHappeningError& error, std::string_view note) {
    if (mCount < queueDepth) {
        const bool isLastPlace = mCount == queueDepth - 1;
        tErrorQueueEntry& entry = mQueue[(mOldest + mCount++) % queueDepth];
        entry.error = isLastPlace ? &queueOverflow : &error;
        entry.code = error.code;
        KeepNote(entry, entry.error->takesNote ? note : std::string_view());
    }
    if (const int bit = StandardEventBit(error.number); bit >= 0) SetEvent(eRegister::standardEvent, 1 << bit);
    SetCondition(eRegister::statusByte, errorAvailableBit, true);
}

void cStatusModule::KeepNote(tErrorQueueEntry& entry, std::string_view note) {
    entry.noteState = note.empty()                                              ? eNote::none
                      : mNoteLength + static_cast<int>(note.size()) <= noteRoom ? eNote::kept
                                                                                : eNote::noRoom;
    entry.noteLength = 0;
    if (entry.noteState != eNote::kept) return;
    entry.noteLength = static_cast<std::uint8_t>(note.copy(entry.note.data(), entry.note.size()));
    mNoteLength += entry.noteLength;
}

void cStatusModule::DropNotes() {
    for (tErrorQueueEntry& entry : mQueue) entry.noteState = eNote::none;
    mNoteLength = 0;
}

int cStatusModule::PopError(std::span<char> text, Happening* code) {
    int number = 0;
    bool wasLast = false;
    {
        const std::lock_guard lock(mLock);
        if (code) *code = Happening::success;
        if (mCount == 0) {
            std::snprintf(text.data(), text.size(), "No error");
            return 0;
        }
        tErrorQueueEntry& entry = mQueue[mOldest];
        const std::string_view note = entry.NoteText();
        std::snprintf(text.data(), text.size(), "%s%s%.*s", entry.error->text, note.empty() ? "" : ";",
                      static_cast<int>(note.size()), note.data());
        if (code) *code = entry.code;
        number = entry.error->number;
        if (entry.noteState == eNote::kept) mNoteLength -= entry.noteLength;
        mOldest = (mOldest + 1) % queueDepth;
        wasLast = --mCount == 0;
        if (wasLast) EmptyQueue();
    }
    if (wasLast && mNotify) mNotify(0, "");
    return number;
}

void cStatusModule::EmptyQueue() {
    mCount = 0;
    mNoteLength = 0;
    SetCondition(eRegister::statusByte, errorAvailableBit, false);
}

int cStatusModule::GetQueueCount() const {
    const std::lock_guard lock(mLock);
    return mCount;
}

void cStatusModule::ClearStatus() {
    bool hadErrors = false;
    {
        const std::lock_guard lock(mLock);
        hadErrors = mCount > 0;
        if (hadErrors) EmptyQueue();
        // A register stands after the one it reports to, so from the end no bit comes back.
        for (int i = static_cast<int>(eRegister::count) - 1; i > 0; --i) {
            mRegisters[i].event = 0;
            UpdateSummary(eRegister(i));
        }
    }
    if (hadErrors && mNotify) mNotify(0, "");
}

void cStatusModule::SetEnable(eRegister which, int mask) {
    const std::lock_guard lock(mLock);
    if (which == eRegister::statusByte) {
        if (mStatusByte) mStatusByte->SetEnable(mask);
        return;
    }
    At(which).enable = static_cast<std::uint16_t>(mask);
    UpdateSummary(which);
}

int cStatusModule::GetEnable(eRegister which) const {
    const std::lock_guard lock(mLock);
    if (which == eRegister::statusByte) return mStatusByte ? mStatusByte->Enable() : 0;
    return At(which).enable;
}

void cStatusModule::SetPositiveFilter(eRegister which, int mask) {
    const std::lock_guard lock(mLock);
    At(which).positiveFilter = static_cast<std::uint16_t>(mask);
}

int cStatusModule::GetPositiveFilter(eRegister which) const {
    const std::lock_guard lock(mLock);
    return At(which).positiveFilter;
}

void cStatusModule::SetNegativeFilter(eRegister which, int mask) {
    const std::lock_guard lock(mLock);
    At(which).negativeFilter = static_cast<std::uint16_t>(mask);
}

int cStatusModule::GetNegativeFilter(eRegister which) const {
    const std::lock_guard lock(mLock);
    return At(which).negativeFilter;
}

int cStatusModule::GetCondition(eRegister which) const {
    const std::lock_guard lock(mLock);
    if (which == eRegister::statusByte) return mStatusByte ? mStatusByte->Read() : 0;
    return At(which).condition;
}

int cStatusModule::ReadEvent(eRegister which) {
    const std::lock_guard lock(mLock);
    if (which == eRegister::statusByte) return mStatusByte ? mStatusByte->Read() : 0;
    const int events = std::exchange(At(which).event, 0);
    UpdateSummary(which);
    return events;
}

bool cStatusModule::TestCondition(Happening code) const {
    using eEffect = tHappeningBit::eEffect;
    const tHappeningBit* bit = BitOf(code);
    if (!bit || bit->effect == eEffect::event) return false;
    const bool isSet = GetCondition(bit->target) & 1 << bit->bit;
    return isSet == (bit->effect == eEffect::setCondition);
}

void cTeeReporter::SetReporter(int connection, cStatusModule* reporter) {
    const std::lock_guard lock(mLock);
    mClients.at(connection) = {reporter, ++mLastNumber};
}

void cTeeReporter::Report(Happening code) {
    const std::lock_guard lock(mLock);
    for (const tClient& client : mClients) {
        if (client.reporter) client.reporter->Report(code);
    }
}

void cTeeReporter::FollowTriggers(const tTriggerCounts& now) {
    const std::lock_guard lock(mLock);
    for (const tClient& client : mClients) {
        if (client.reporter) client.reporter->FollowTriggers(now);
    }
}

unsigned cTeeReporter::ClientOf(const cStatusModule* reporter) {
    const std::lock_guard lock(mLock);
    const auto found = std::ranges::find(mClients, reporter, &tClient::reporter);
    return reporter && found != mClients.end() ? found->number : 0;
}

void cTeeReporter::ReportTo(unsigned client, Happening code, std::string_view note) {
    const std::lock_guard lock(mLock);
    const auto found = std::ranges::find(mClients, client, &tClient::number);
    if (client != 0 && found != mClients.end() && found->reporter) found->reporter->Report(code, note);
}

}  // namespace orvista
