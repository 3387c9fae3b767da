#pragma once

// Who looks at which comparator of the trigger path. The front end keeps those on that somebody uses.

#include <array>
#include <cstdint>
#include <functional>
#include <mutex>

#include "hardware/frontend/signal_sources.h"

namespace orvista {

enum class eTrigUser : std::uint8_t { mainTrigger, serialDecode, counter1 = 3, counter2, counter3, counter4 };
constexpr eTrigUser operator+(eTrigUser user, int steps) {
    return eTrigUser{static_cast<std::uint8_t>(static_cast<int>(user) + steps)};
}

// What the front end does for the trigger. It fills this in when it starts; until then its comparators stay as they are
// and no channel is inverted.
struct tTrigFrontEnd {
    // Comparator 0 has the high level, comparator 1 the low one. Told only when it changes.
    std::function<void(eChanId channel, int comparator, bool on)> switchComparator;
    // The channel's Invert setting: its trigger level is negated then.
    std::function<bool(eChanId channel)> isInverted;
};
tTrigFrontEnd& TrigFrontEnd();

class tTrigSourceTable {
public:
    // Changes take effect with WriteTrigSources.
    void MaskTrigSources(eTrigUser user);                                // it uses nothing any more
    void UseSource(eTrigUser user, eChanId source, int comparator = 0);  // besides those that it uses already
    void UseInputs(eTrigUser user, std::uint32_t inputs);                // bits of the trigger input bus
    void WriteTrigSources();

    bool IsUsed(eChanId channel, int comparator) const;

private:
    mutable std::mutex mLock;
    std::array<std::uint8_t, 8> mUsers{};  // by comparator input, a bit for each user
    std::uint8_t mDigitalUsers = 0;
    std::array<std::uint8_t, 8> mOn{};  // as the front end was told; 2: it wasn't yet
};

tTrigSourceTable& TrigSources();

}  // namespace orvista
