#include "hardware/records/orders.h"

#include <algorithm>
#include <vector>

#include "hardware/setup/change_records.h"
#include "runtime/action_turn.h"
#include "runtime/os_monitor.h"

namespace orvista {
namespace {

struct tOrders {
    Os::cMonitor monitor;  // guards all of it, and the waits
    unsigned present = 0;
    eOrderEnd end = eOrderEnd::stopped;
    tRecordOrigin record;
    std::vector<cRecordWait*> waits;
};

tOrders& All() {
    static tOrders orders;
    return orders;
}

}  // namespace

unsigned cOrders::Give() {
    return All().monitor.Alter([] {
        All().end = eOrderEnd::none;
        return ++All().present;
    });
}

void cOrders::End(eOrderEnd how) {
    All().monitor.Alter([how] {
        if (All().end != eOrderEnd::none) return;
        All().end = how;
        for (cRecordWait* wait : All().waits)
            if (wait->mEnd == eOrderEnd::none) wait->mEnd = how;
    });
}

unsigned cOrders::Present() const {
    return All().monitor.Read([] { return All().present; });
}

bool cOrders::IsCaptured() const {
    return All().monitor.Read([] { return All().end == eOrderEnd::captured; });
}

void cOrders::NoteRecord(unsigned acquisition, bool isWhole) {
    All().monitor.Alter([=] { All().record = {All().present, DvrChanges().settings, acquisition, isWhole}; });
}

bool cOrders::IsAwaited(unsigned acquisition) const {
    return All().monitor.Read([acquisition] {
        return std::ranges::any_of(All().waits, [acquisition](const cRecordWait* wait) {
            return wait->mEnd == eOrderEnd::none && wait->mFrom <= acquisition;
        });
    });
}

void cOrders::Serve() {
    All().monitor.Alter([] {
        for (cRecordWait* wait : All().waits)
            if (wait->mEnd == eOrderEnd::none && wait->mFrom <= All().record.acquisition)
                wait->mEnd = eOrderEnd::captured;
    });
}

bool cOrders::IsServing() const {
    return All().monitor.Read([] {
        return std::ranges::any_of(All().waits,
                                   [](const cRecordWait* wait) { return wait->mEnd == eOrderEnd::captured; });
    });
}

void cOrders::NoteInterruption() {
    All().monitor.Alter([] {
        for (cRecordWait* wait : All().waits) ++wait->mInterruptions;
    });
}

tRecordOrigin cOrders::Record() const {
    return All().monitor.Read([] { return All().record; });
}

bool cOrders::HasRecord() const {
    return All().monitor.Read([] { return All().record.order != 0 && All().record.order == All().present; });
}

bool cOrders::IsRecordUpToDate() const {
    return Record().settings == DvrChanges().settings;
}

void cOrders::DisownRecord() {
    All().monitor.Alter([] { All().record.order = 0; });
}

void cOrders::AwaitPrecedence(std::chrono::nanoseconds limit) const {
    const auto isFree = [] {
        return std::ranges::none_of(
            All().waits, [](const cRecordWait* wait) { return wait->mPrecedes || wait->mEnd == eOrderEnd::captured; });
    };
    All().monitor.Wait(isFree, limit);
}

cRecordWait::cRecordWait(unsigned from) : mFrom(from) {
    All().monitor.Alter([this] {
        All().waits.push_back(this);
        mEnd = All().end;  // the order may have ended just before
    });
}

cRecordWait::~cRecordWait() {
    All().monitor.Alter([this] { std::erase(All().waits, this); });
}

eOrderEnd cRecordWait::Wait(std::chrono::nanoseconds limit) const {
    Os::BeginWait("an acquisition");
    All().monitor.Wait([this] { return mEnd != eOrderEnd::none; }, limit);
    return All().monitor.Read([this] { return mEnd; });
}

int cRecordWait::Interruptions() const {
    return All().monitor.Read([this] { return mInterruptions; });
}

void cRecordWait::SetPrecedence(bool on) {
    All().monitor.Alter([this, on] {
        mPrecedes = on;
        mInterruptions = 0;
    });
}

}  // namespace orvista
