#pragma once

// The numbers of all signals, and the sets of them that settings write and drivers read.

#include <cstdint>
#include <mutex>

#include "controls/enumeration.h"
#include "controls/value_set.h"

#include "controls/enumeration.h"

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
inline constexpr tEnumEntry chanIdValues[] = {
    {eChanId::ch1, "1", "ch1", "CHANnel1"},
    {eChanId::ch2, "2", "ch2", "CHANnel2"},
    {eChanId::ch3, "3", "ch3", "CHANnel3"},
    {eChanId::ch4, "4", "ch4", "CHANnel4"},
    {eChanId::ext, "E", "ext", "EXTernal"},
    {eChanId::aux, "Aux", "aux"},
    {eChanId::line, "Line Trigger", "line", "LINE"},
    {eChanId::wgen, "WaveGen Trigger", "wgen", "WGEN"},
    {eChanId::wgenMod, "WaveGen Modulation Trigger", "wgenMod", "WMOD"},
    {eChanId::d0, "D0", "d0", "DIGital0"},
    {eChanId::d1, "D1", "d1", "DIGital1"},
    {eChanId::d2, "D2", "d2", "DIGital2"},
    {eChanId::d3, "D3", "d3", "DIGital3"},
    {eChanId::d4, "D4", "d4", "DIGital4"},
    {eChanId::d5, "D5", "d5", "DIGital5"},
    {eChanId::d6, "D6", "d6", "DIGital6"},
    {eChanId::d7, "D7", "d7", "DIGital7"},
    {eChanId::d8, "D8", "d8", "DIGital8"},
    {eChanId::d9, "D9", "d9", "DIGital9"},
    {eChanId::d10, "D10", "d10", "DIGital10"},
    {eChanId::d11, "D11", "d11", "DIGital11"},
    {eChanId::d12, "D12", "d12", "DIGital12"},
    {eChanId::d13, "D13", "d13", "DIGital13"},
    {eChanId::d14, "D14", "d14", "DIGital14"},
    {eChanId::d15, "D15", "d15", "DIGital15"},
    {eChanId::f1, "Math", "f1", "FUNCtion"},
    {eChanId::f2, "g(t)", "f2", "GOFT"},
    {eChanId::f3, "Function 3", "f3"},
    {eChanId::f4, "Function 4", "f4"},
    {eChanId::b1, "BUS1", "b1", "BUS1"},
    {eChanId::b2, "BUS2", "b2", "BUS2"},
    {eChanId::ser1, "S1", "ser1", "SBUS1"},
    {eChanId::ser2, "S2", "ser2", "SBUS2"},
    {eChanId::ser3, "S3", "ser3", "SBUS3"},
    {eChanId::ser4, "S4", "ser4", "SBUS4"},
    {eChanId::r1, "Ref 1", "R1", "WMEMory1"},
    {eChanId::r2, "Ref 2", "R2", "WMEMory2"},
    {eChanId::r3, "Ref 3", "R3", "WMEMory3"},
    {eChanId::r4, "Ref 4", "R4", "WMEMory4"},
};
// clang-format on
constexpr tEnumTable Values(eChanId) {
    return chanIdValues;
}

enum class eSourceKind : std::uint8_t { analog, function, reference, digitalBit, serialBus, digitalBus, triggerInput };

constexpr int Number(eChanId source) {
    return static_cast<int>(source);
}
// Steps on within a kind: eChanId::d0 + 3 is d3.
constexpr eChanId operator+(eChanId source, int steps) {
    return eChanId{Number(source) + steps};
}
eSourceKind KindOf(eChanId source);
int IndexInKind(eChanId source);  // 0 for ch1, d0, f1, b1, ser1 and r1

using cSourceSet = cSet<eChanId>;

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
    cSourceSet Get() const;
    void Set(const cSourceSet& sources);
    void Put(eChanId source, bool in);
    bool IsMember(eChanId source) const { return Get().IsMember(source); }

private:
    mutable std::mutex mLock;
    cSourceSet mSources;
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
