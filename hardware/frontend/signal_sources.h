#pragma once

// The numbers of all signals, and the sets of them that settings write and drivers read.

#include <atomic>
#include <bit>
#include <cstdint>
#include <initializer_list>
#include <string_view>

#include "settings/enumeration.h"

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

// clang-format off
inline constexpr tEnumEntry sourceValues[] = {  // in the order of the menus
    {eChanId::ch1, {2700, "Ch 1"}, "ch1", "CHANnel1"},
    {eChanId::ch2, {2701, "Ch 2"}, "ch2", "CHANnel2"},
    {eChanId::ch3, {2702, "Ch 3"}, "ch3", "CHANnel3"},
    {eChanId::ch4, {2703, "Ch 4"}, "ch4", "CHANnel4"},
    {eChanId::f1, {2704, "Math"}, "f1", "FUNCtion1"},
    {eChanId::f2, {2705, "g(t)"}, "f2", "FUNCtion2"},
    {eChanId::f3, {2706, "Function 3"}, "f3", "FUNCtion3"},
    {eChanId::f4, {2707, "Function 4"}, "f4", "FUNCtion4"},
    {eChanId::r1, {2708, "Ref 1"}, "R1", "WMEMory1"},
    {eChanId::r2, {2709, "Ref 2"}, "R2", "WMEMory2"},
    {eChanId::r3, {2710, "Ref 3"}, "R3", "WMEMory3"},
    {eChanId::r4, {2711, "Ref 4"}, "R4", "WMEMory4"},
    {eChanId::ext, {2712, "E"}, "ext", "EXTernal"},
    {eChanId::aux, {2713, "Aux"}, "aux", "AUX"},
    {eChanId::line, {2714, "Line Trigger"}, "line", "LINE"},
    {eChanId::wgen, {2715, "WaveGen Trigger"}, "wgen", "WGEN"},
    {eChanId::wgenMod, {2716, "WaveGen Modulation Trigger"}, "wgenMod", "WMOD"},
    {eChanId::d15, {2717, "D15"}, "d15", "DIGital15"},
    {eChanId::d14, {2718, "D14"}, "d14", "DIGital14"},
    {eChanId::d13, {2719, "D13"}, "d13", "DIGital13"},
    {eChanId::d12, {2720, "D12"}, "d12", "DIGital12"},
    {eChanId::d11, {2721, "D11"}, "d11", "DIGital11"},
    {eChanId::d10, {2722, "D10"}, "d10", "DIGital10"},
    {eChanId::d9, {2723, "D9"}, "d9", "DIGital9"},
    {eChanId::d8, {2724, "D8"}, "d8", "DIGital8"},
    {eChanId::d7, {2725, "D7"}, "d7", "DIGital7"},
    {eChanId::d6, {2726, "D6"}, "d6", "DIGital6"},
    {eChanId::d5, {2727, "D5"}, "d5", "DIGital5"},
    {eChanId::d4, {2728, "D4"}, "d4", "DIGital4"},
    {eChanId::d3, {2729, "D3"}, "d3", "DIGital3"},
    {eChanId::d2, {2730, "D2"}, "d2", "DIGital2"},
    {eChanId::d1, {2731, "D1"}, "d1", "DIGital1"},
    {eChanId::d0, {2732, "D0"}, "d0", "DIGital0"},
    {eChanId::b1, {2733, "BUS1"}, "b1", "BUS1"},
    {eChanId::b2, {2734, "BUS2"}, "b2", "BUS2"},
    {eChanId::ser1, {2735, "S1"}, "ser1", "SBUS1"},
    {eChanId::ser2, {2736, "S2"}, "ser2", "SBUS2"},
    {eChanId::ser3, {2737, "S3"}, "ser3", "SBUS3"},
    {eChanId::ser4, {2738, "S4"}, "ser4", "SBUS4"},
};
// clang-format on
constexpr tEnumTable Values(eChanId) { return sourceValues; }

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
