#pragma once

// The latest values of a measurement, with the time of each. When it is full, the oldest one goes.

#include <chrono>
#include <cstddef>
#include <string>
#include <vector>

namespace orvista {

class cMeasHistory {
public:
    static constexpr std::size_t kLength = 2000;
    using tClock = std::chrono::steady_clock;
    struct tEntry {
        double value = 0;
        tClock::time_point time;
    };

    explicit cMeasHistory(std::string name, std::size_t length = kLength);

    const std::string& Name() const { return mName; }
    std::size_t Length() const { return mLength; }
    std::size_t Count() const { return mEntries.size(); }
    void Reset();
    void Resize(std::size_t length);  // empties it

    void Push(double value);
    const tEntry* Entry(std::size_t index) const;  // from the oldest on; null outside
    const tEntry* Maximum() const;                 // the first of equal ones; null when empty
    const tEntry* Minimum() const;

private:
    template <class Better>
    const tEntry* Best(const Better& better) const;

    std::string mName;
    std::size_t mLength;
    std::vector<tEntry> mEntries;
    std::size_t mOldest = 0;
};

}  // namespace orvista
