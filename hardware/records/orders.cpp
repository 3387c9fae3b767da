/*
 * Keeps the present order, the last record, and the lists of those who wait for a record or use
 * one, all under one monitor. Waits and uses enter themselves and leave in their destructors, so
 * the lists hold plain pointers. A wait ends through End, together with the order, or through
 * Serve, which leaves the order open. Serve goes by what NoteRecord has stored, so NoteRecord
 * comes first.
 */
#include "hardware/records/orders.h"

#include <algorithm>
#include <utility>

#include "hardware/setup/change_records.h"
#include "runtime/action_turn.h"

namespace orvista {

static constexpr std::chrono::seconds pause(1);  // of a program that uses a record

template <class Condition>
bool cOrders::IsAny(const Condition& condition) const {
    return mMonitor.Read([&] { return std::ranges::any_of(mWaits, condition); });
}

// The waits aren't touched: those still open now end with the new order.
unsigned cOrders::Give() {
    return mMonitor.Alter([this] {
        mEnd = eOrderEnd::none;
        return ++mPresent;
    });
}

void cOrders::End(eOrderEnd how) {
    mMonitor.Alter([this, how] {
        if (mEnd != eOrderEnd::none) return;
        mEnd = how;
        // A wait that Serve has already ended keeps its record, even if the order is stopped
        // afterwards.
        for (cRecordWait* wait : mWaits)
            if (wait->mEnd == eOrderEnd::none) wait->mEnd = how;
    });
}

unsigned cOrders::Present() const {
    return mMonitor.Read([this] { return mPresent; });
}

bool cOrders::IsCaptured() const {
    return mMonitor.Read([this] { return mEnd == eOrderEnd::captured; });
}

void cOrders::NoteRecord(unsigned acquisition, bool isWhole) {
    // The record belongs to the order that is present at this moment, not to the one its
    // acquisition began under.
    mMonitor.Alter([=, this] { mRecord = {mPresent, DvrChanges().settings, acquisition, isWhole}; });
}

// A wait from 5 on is met by acquisition 5 or 7 but not by 4; the default is the largest number
// and meets any.
bool cOrders::IsAwaited(unsigned acquisition) const {
    return IsAny(
        [acquisition](const cRecordWait* wait) { return wait->mEnd == eOrderEnd::none && wait->mFrom <= acquisition; });
}

void cOrders::Serve() {
    mMonitor.Alter([this] {
        for (cRecordWait* wait : mWaits)
            if (wait->mEnd == eOrderEnd::none && wait->mFrom <= mRecord.acquisition) wait->mEnd = eOrderEnd::captured;
    });
}

// A served wait counts until its object is gone, as its end is never reset.
bool cOrders::IsServing() const {
    return IsAny([](const cRecordWait* wait) { return wait->mEnd == eOrderEnd::captured; });
}

void cOrders::NoteInterruption() {
    mMonitor.Alter([this] {
        for (cRecordWait* wait : mWaits) ++wait->mInterruptions;
    });
}

tRecordOrigin cOrders::Record() const {
    return mMonitor.Read([this] { return mRecord; });
}

bool cOrders::HasRecord() const {
    // Give raises the present number, so this turns false with a new order until NoteRecord is
    // called again.
    return mMonitor.Read([this] { return mRecord.order != 0 && mRecord.order == mPresent; });
}

bool cOrders::IsRecordUpToDate() const {
    return Record().settings == DvrChanges().settings;
}

void cOrders::DisownRecord() {
    mMonitor.Alter([this] { mRecord.order = 0; });
}

template <class Condition>
bool cOrders::IsAnyUse(const Condition& condition) const {
    // A use that has run out may still be in the list, so the deadline is checked here. mUntil has
    // a value for all in the list, because Begin and End change both under the monitor.
    const auto isIt = [&](const cRecordUse* use) { return !use->mUntil->Expired() && condition(*use); };
    return mMonitor.Read([&] { return std::ranges::any_of(mUses, isIt); });
}

// Reads the members without the monitor, so the caller has to hold it, as the conditions given to
// IsAnyUse do.
bool cOrders::IsOfPresent(const cRecordUse& use) const {
    return use.mOrder == mPresent && mRecord.order == mPresent;
}

// The served waits bridge the time between the end of a wait and the Begin of a use.
bool cOrders::IsRecordInUse() const {
    return IsServing() || IsAnyUse([](const cRecordUse&) { return true; });
}

bool cOrders::IsRecordKept() const {
    return IsAnyUse([this](const cRecordUse& use) { return IsOfPresent(use); });
}

bool cOrders::IsRecordMine() const {
    return IsAnyUse([this, thread = std::this_thread::get_id()](const cRecordUse& use) {
        return use.mThread == thread && IsOfPresent(use);
    });
}

bool cOrders::AwaitPrecedence(std::chrono::nanoseconds limit) const {
    const auto precedes = [](const cRecordWait* wait) { return wait->mPrecedes; };
    return mMonitor.Wait([&] { return std::ranges::none_of(mWaits, precedes); }, limit);
}

cRecordWait::cRecordWait(unsigned from) : mFrom(from) {
    Orders().mMonitor.Alter([this] {
        Orders().mWaits.push_back(this);
        // Without this a wait that comes after the end would miss it. Before the first order the
        // end is `stopped`, so a wait returns at once.
        mEnd = Orders().mEnd;  // the order may have ended just before
    });
}

cRecordWait::~cRecordWait() {
    // The wait may stand in either list, depending on whether a cWaitsAside exists.
    Orders().mMonitor.Alter([this] { std::erase(Orders().mWaits, this), std::erase(Orders().mAside, this); });
}

eOrderEnd cRecordWait::Wait(std::chrono::nanoseconds limit) const {
    Os::BeginWait("an acquisition");
    Orders().mMonitor.Wait([this] { return mEnd != eOrderEnd::none; }, limit);
    // Read again after the wait, so an end that comes just after the limit still counts.
    return Orders().mMonitor.Read([this] { return mEnd; });
}

int cRecordWait::Interruptions() const {
    return Orders().mMonitor.Read([this] { return mInterruptions; });
}

void cRecordWait::SetPrecedence(bool on) {
    Orders().mMonitor.Alter([this, on] {
        mPrecedes = on;
        mInterruptions = 0;
    });
}

cWaitsAside::cWaitsAside() {
    // End and Serve go through mWaits, so they pass over those set aside. Two of these objects
    // must not overlap: the second swap would bring the waits back.
    Orders().mMonitor.Alter([] { std::swap(Orders().mWaits, Orders().mAside); });
}

cWaitsAside::~cWaitsAside() {
    Orders().mMonitor.Alter([] { std::swap(Orders().mWaits, Orders().mAside); });
}

void cRecordUse::Begin() {
    Orders().mMonitor.Alter([this] {
        // Begin may be called again: the use is entered once, but gets a new deadline, order and
        // thread.
        if (!mUntil) Orders().mUses.push_back(this);
        mUntil = cDeadline(pause);
        mOrder = Orders().mPresent;
        mThread = std::this_thread::get_id();
    });
}

void cRecordUse::GoOn() {
    // Renews the deadline alone; the use stays with the order it began with. After End it does
    // nothing.
    if (mUntil) Orders().mMonitor.Alter([this] { mUntil = cDeadline(pause); });
}

void cRecordUse::End() {
    if (!mUntil) return;
    Orders().mMonitor.Alter([this] {
        std::erase(Orders().mUses, this);
        mUntil.reset();
    });
}

}  // namespace orvista
