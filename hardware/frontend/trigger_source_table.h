#pragma once

// Who looks at which comparator of the trigger path. The front end keeps those on that somebody uses.

#include <array>
#include <cstdint>
#include <mutex>
#include <optional>

#include "controls/signal_sources.h"

namespace orvista {

enum class eTrigUser : std::uint8_t { mainTrigger, serialDecode, counter1 = 3, counter2, counter3, counter4 };
constexpr eTrigUser operator+(eTrigUser user, int steps) {
    return eTrigUser{static_cast<std::uint8_t>(static_cast<int>(user) + steps)};
}

class tTrigSourceTable {
public:
    void Reset();  // nobody uses anything, and the next write sets every comparator

    // Changes take effect with WriteTrigSources.
    void MaskTrigSources(eTrigUser user);                                // it uses nothing any more
    void UseSource(eTrigUser user, eChanId source, int comparator = 0);  // besides those that it uses already
    void UseInputs(eTrigUser user, std::uint32_t inputs);                // bits of the trigger input bus
    void WriteTrigSources(bool all = false);                             // else those that have changed

    bool IsUsed(eChanId channel, int comparator) const;
    bool IsUsedBy(eTrigUser user, int input) const;  // of the 8 comparator inputs (ScopeInputOf)

private:
    mutable std::mutex mLock;
    std::array<std::uint8_t, 8> mUsers{};    // by comparator input, a bit for each user
    std::array<std::optional<bool>, 8> mOn;  // what was written; comparators of channels without preamp stay open
};

tTrigSourceTable& TrigSources();

}  // namespace orvista
