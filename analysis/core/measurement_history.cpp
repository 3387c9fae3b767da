/*
 * A ring in a vector: Push appends until mLength values are there, then overwrites the oldest one,
 * and Entry turns an age into a place. mOldest stays 0 until the vector is full, so one formula
 * serves both phases.
 */
#include "analysis/core/measurement_history.h"

#include <algorithm>
#include <utility>

namespace orvista {

// At least 1, since a full ring takes mOldest modulo the length.
cMeasHistory::cMeasHistory(std::string name, std::size_t length)
    : mName(std::move(name)), mLength(std::max<std::size_t>(length, 1)) {}

void cMeasHistory::Reset() {
    mEntries.clear();
    mOldest = 0;
}

void cMeasHistory::Resize(std::size_t length) {
    Reset();
    mLength = std::max<std::size_t>(length, 1);
}

void cMeasHistory::Push(double value) {
    const tEntry entry{value, tClock::now()};
    if (mEntries.size() < mLength) {
        mEntries.push_back(entry);
    } else {
        mEntries[mOldest] = entry;
        // With length 3, the fourth value replaces slot 0 and mOldest becomes 1, where the second
        // value stands.
        mOldest = (mOldest + 1) % mLength;
    }
}

const cMeasHistory::tEntry* cMeasHistory::Entry(std::size_t index) const {
    return index < mEntries.size() ? &mEntries[(mOldest + index) % mEntries.size()] : nullptr;
}

template <class Better>
const cMeasHistory::tEntry* cMeasHistory::Best(const Better& better) const {
    // Null when empty; the loop then doesn't run.
    const tEntry* best = Entry(0);
    for (std::size_t i = 1; i < Count(); ++i)
        if (better(Entry(i)->value, best->value)) best = Entry(i);
    return best;
}

const cMeasHistory::tEntry* cMeasHistory::Maximum() const {
    return Best([](double value, double best) { return value > best; });
}

const cMeasHistory::tEntry* cMeasHistory::Minimum() const {
    return Best([](double value, double best) { return value < best; });
}

}  // namespace orvista
