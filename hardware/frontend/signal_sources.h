#pragma once

// The numbers of all signals, and the sets of them that settings write and drivers read.

#include <atomic>
#include <bit>
#include <cstdint>
#include <initializer_list>
#include <string_view>

namespace orvista {

// clang-format off
enum class eChanId : std::int32_t {
    none = -1,
    ch1 = 0, ch2, ch3, ch4,
    ext, aux, line, wgen, wgenMod,  // only to trigger on: never displayed, never measured
    d0 = 9, d1, d2, d3, d4, d5, d6, d7, d8, d9, d10, d11, d12, d13, d14, d15,
    f1 = 25, f2, f3, f4,            // math functions
    b1 = 29, b2,                    // digital buses
    ser1 = 31, ser2, ser3, ser4,    // serial buses
    r1 = 35, r2, r3, r4,            // reference waveforms
};
// clang-format on

inline constexpr int kSources = 39;

enum class eSourceKind : std::uint8_t { analog, function, reference, digitalBit, serialBus, digitalBus, triggerInput };

constexpr int Number(eChanId source) {
    return static_cast<int>(source);
}
// Steps on within a kind: eChanId::d0 + 3 is d3.
constexpr eChanId operator+(eChanId source, int steps) {
    return eChanId{Number(source) + steps};
}
eSourceKind KindOf(eChanId source);
int IndexInKind(eChanId source);             // 0 for ch1, d0, f1, b1, ser1 and r1
std::string_view KeywordOf(eChanId source);  // "ch1", "d0", "ser1" ...: the name in saved setups
std::string_view LabelOf(eChanId source);    // "D0", "Math", "Ref 1" ...; analog channels have none

// A set of sources: one word, so it is copied, compared and exchanged between threads as a whole.
class cSourceSet {
public:
    constexpr cSourceSet() = default;
    constexpr cSourceSet(std::initializer_list<eChanId> sources) {
        for (eChanId s : sources) Add(s);
    }
    static constexpr cSourceSet Range(eChanId first, eChanId last) {
        cSourceSet set;
        for (eChanId s = first; s <= last; s = s + 1) set.Add(s);
        return set;
    }
    static constexpr cSourceSet FromBits(std::uint64_t bits) {
        cSourceSet set;
        set.mBits = bits & kAll;
        return set;
    }

    constexpr void Add(eChanId s) { mBits |= BitOf(s); }
    constexpr void Remove(eChanId s) { mBits &= ~BitOf(s); }
    constexpr void Put(eChanId s, bool in) { in ? Add(s) : Remove(s); }
    constexpr bool IsMember(eChanId s) const { return (mBits & BitOf(s)) != 0; }
    constexpr bool IsEmpty() const { return mBits == 0; }
    constexpr int Count() const { return std::popcount(mBits); }
    constexpr bool Intersects(cSourceSet other) const { return (mBits & other.mBits) != 0; }
    constexpr bool Includes(cSourceSet other) const { return (other.mBits & ~mBits) == 0; }
    constexpr std::uint64_t Bits() const { return mBits; }

    constexpr cSourceSet& operator|=(cSourceSet o) { return mBits |= o.mBits, *this; }
    constexpr cSourceSet& operator&=(cSourceSet o) { return mBits &= o.mBits, *this; }
    constexpr cSourceSet& operator-=(cSourceSet o) { return mBits &= ~o.mBits, *this; }
    friend constexpr cSourceSet operator|(cSourceSet a, cSourceSet b) { return a |= b; }
    friend constexpr cSourceSet operator&(cSourceSet a, cSourceSet b) { return a &= b; }
    friend constexpr cSourceSet operator-(cSourceSet a, cSourceSet b) { return a -= b; }
    constexpr bool operator==(const cSourceSet&) const = default;

    // for (eChanId source : set), in ascending order
    class iterator {
    public:
        constexpr explicit iterator(std::uint64_t rest) : mRest(rest) {}
        constexpr eChanId operator*() const { return eChanId{std::countr_zero(mRest)}; }
        constexpr iterator& operator++() { return mRest &= mRest - 1, *this; }
        constexpr bool operator==(const iterator&) const = default;

    private:
        std::uint64_t mRest;
    };
    constexpr iterator begin() const { return iterator{mBits}; }
    constexpr iterator end() const { return iterator{0}; }

private:
    static constexpr std::uint64_t kAll = (std::uint64_t{1} << kSources) - 1;
    static constexpr std::uint64_t BitOf(eChanId s) {
        const int n = Number(s);
        return n < 0 || n >= kSources ? 0 : std::uint64_t{1} << n;
    }
    std::uint64_t mBits = 0;
};

inline constexpr cSourceSet kAnalogSources = cSourceSet::Range(eChanId::ch1, eChanId::ch4);
inline constexpr cSourceSet kPod1Bits = cSourceSet::Range(eChanId::d0, eChanId::d7);
inline constexpr cSourceSet kPod2Bits = cSourceSet::Range(eChanId::d8, eChanId::d15);
inline constexpr cSourceSet kDigitalBits = kPod1Bits | kPod2Bits;
inline constexpr cSourceSet kDigitalBuses{eChanId::b1, eChanId::b2};
inline constexpr cSourceSet kDigitalSources = kDigitalBits | kDigitalBuses;
inline constexpr cSourceSet kSerialSources = cSourceSet::Range(eChanId::ser1, eChanId::ser4);
inline constexpr cSourceSet kFunctions = cSourceSet::Range(eChanId::f1, eChanId::f4);
inline constexpr cSourceSet kReferences = cSourceSet::Range(eChanId::r1, eChanId::r4);

// A set that one thread changes while others read it.
class cSharedSourceSet {
public:
    cSourceSet Get() const { return cSourceSet::FromBits(mBits.load()); }
    void Set(cSourceSet sources) { mBits.store(sources.Bits()); }
    void Add(cSourceSet sources) { mBits.fetch_or(sources.Bits()); }
    void Remove(cSourceSet sources) { mBits.fetch_and(~sources.Bits()); }
    void Put(eChanId source, bool in) { in ? Add({source}) : Remove({source}); }
    bool IsMember(eChanId source) const { return Get().IsMember(source); }

private:
    std::atomic<std::uint64_t> mBits{0};
};

// There is one of each. The settings write them, everybody else reads.
struct tSignalSources {
    cSharedSourceSet installed;  // what this instrument has, and references that hold data
    cSharedSourceSet available;  // what can be chosen to measure, search or compute with
    cSharedSourceSet displayed;  // what is switched on
    cSharedSourceSet needed;     // what an acquisition must capture: displayed, measured, computed with
    cSharedSourceSet trigger;    // what the trigger looks at
};
tSignalSources& SignalSources();

}  // namespace orvista
