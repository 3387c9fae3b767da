/*
 * Holds the constant descriptions of the probes and finds them by sense resistance, model text or
 * id. Three tables share the work: senseRows for what a resistor tells, smartProbes for probes
 * with a memory, and a list for other firms that is built on first use. The lookups return
 * references or pointers into these tables, which stay valid while the program runs; whoever needs
 * to change a probe copies it first.
 */
#include "hardware/frontend/probe_tables.h"

#include <cmath>
#include <limits>

#include "registers/probe_devices.h"

namespace orvista {
namespace {

using enum eProbeId;

struct tSenseRow {
    double ohms;  // negative: found in another way
    tProbe probe;
};

constexpr std::array<double, 4> Always(double attenuation) {
    return {attenuation, attenuation, attenuation, attenuation};
}

// Leaves the model empty and the unit and offset unset, so such a probe says nothing of them.
tProbe Passive(eProbeId id, double attenuation) {
    return {.id = id, .hasList = true, .attenuations = Always(attenuation), .impedance = eImpedance::oneMegohm};
}

// clang-format off
const tSenseRow senseRows[] = {
    {-1, {.id = unknown, .supported = false}},
    {1e9, {.id = none}},
    {reg::probe::interruptOhms, {.id = interrupt}},
    {reg::probe::unchangedOhms, {.id = unchanged}},
    {reg::probe::unityOhms, Passive(passive1, 1)},
    {reg::probe::tenOhms, Passive(passive10, 10)},
    {reg::probe::hundredOhms, Passive(passive100, 100)},
    {reg::probe::memoryOhms, {.id = memory}},
    {reg::probe::controllerOhms, {.id = longMemory}},
    {reg::probe::otherFirmOhms, {.id = otherFirm}},
    {-1, {.id = supplyFault, .supported = false}},
};

// What the memory adds: serial number and offset.
const tProbe smartProbes[] = {
    {.id = active, .hasMemory = true, .canCalibrate = true, .hasList = true, .model = "ACTIVE-10",
     .attenuations = Always(10), .impedance = eImpedance::fiftyOhm, .unit = eBaseUnits::volt, .offset = tProbeOffset{}},
    {.id = heads, .hasMemory = true, .canCalibrate = true, .hasHeads = true, .model = "HEADS-10",
     .impedance = eImpedance::fiftyOhm, .unit = eBaseUnits::volt, .offset = tProbeOffset{}},
    {.id = clamp, .hasMemory = true, .canCalibrate = true, .hasList = true, .model = "AMPS-10",
     .attenuations = Always(10), .impedance = eImpedance::fiftyOhm, .unit = eBaseUnits::ampere,
     .offset = tProbeOffset{}},
    {.id = unityGain, .hasMemory = true, .canCalibrate = true, .hasList = true, .model = "RAIL-1",
     .impedance = eImpedance::fiftyOhm, .unit = eBaseUnits::volt, .inputResistance = 50e3, .offset = tProbeOffset{}},
    {.id = smart, .hasMemory = true, .canCalibrate = true, .hasList = true, .model = "K7736R",
     .attenuations = {2, 10, 10, 10}, .impedance = eImpedance::fiftyOhm, .unit = eBaseUnits::volt,
     .offset = tProbeOffset{}},
    {.id = currentFirst, .hasMemory = true, .hasList = true, .model = "K7714R-A",
     .impedance = eImpedance::oneMegohm, .unit = eBaseUnits::ampere},
    {.id = currentSecond, .hasMemory = true, .hasList = true, .model = "K7714R-B",
     .impedance = eImpedance::oneMegohm, .unit = eBaseUnits::ampere},
    {.id = current, .hasMemory = true, .hasList = true, .model = "K7714R",
     .impedance = eImpedance::oneMegohm, .unit = eBaseUnits::ampere},
};
// clang-format on

// All of them may be used with a 10:1 head; the user sets what differs.
std::array<tProbe, 15> MakeOtherFirms() {
    std::array<tProbe, 15> probes;
    for (int i = 0; i < 15; ++i) {
        // The ids from p6245 on must be consecutive: entry 3 gets the id p6245 + 3, and
        // OtherFirmsProbe subtracts p6245 again to find it.
        const eProbeId id{int(p6245) + i};
        // probeIdValues is indexed by the id's number, so its entries have to stand in the order
        // of eProbeId for the model text to match.
        probes[i] = {.id = id,
                     .isAdapter = true,
                     .canCalibrate = true,
                     .model = probeIdValues[int(id)].text.text,
                     .attenuations = Always(10),
                     .impedance = eImpedance::fiftyOhm,
                     .unit = id == tcp202 ? eBaseUnits::ampere : eBaseUnits::volt,
                     .offset = tProbeOffset{.b1 = 0.8333}};
    }
    return probes;
}

const tProbe& SenseRowOf(eProbeId id) {
    for (const tSenseRow& row : senseRows)
        if (row.probe.id == id) return row.probe;
    return UnknownProbe();
}

}  // namespace

const tProbe& FindProbeByResistance(double ohms) {
    // The unknown probe is the answer when no row comes nearer, as with an infinite resistance.
    const tSenseRow* nearest = &senseRows[0];
    double distance = std::numeric_limits<double>::max();
    for (const tSenseRow& row : senseRows) {
        // Rows with negative ohms are not found by resistance. On a tie the earlier row stays: 1e9
        // gives distance 0 at the row of none, and no later row can replace it.
        if (row.ohms < 0 || std::abs(row.ohms - ohms) >= distance) continue;
        nearest = &row;
        distance = std::abs(row.ohms - ohms);
    }
    return nearest->probe;
}

const tProbe& UnknownProbe() {
    // Relies on the unknown probe being the first row of senseRows; a new row must not go before
    // it.
    return senseRows[0].probe;
}

const tProbe& SupplyFaultProbe() {
    return SenseRowOf(supplyFault);
}

// The whole text must match, so "K7714R" does not find the row of "K7714R-A".
const tProbe* FindProbeByModel(std::string_view model) {
    for (const tProbe& probe : smartProbes)
        if (probe.model == model) return &probe;
    return nullptr;
}

const tProbe& OtherFirmsProbe(eProbeId id) {
    static const std::array<tProbe, 15> probes = MakeOtherFirms();
    // An id outside the range gets the entry of p6245 instead of an index beyond the array.
    return probes[id >= p6245 && id <= last ? int(id) - int(p6245) : 0];
}

// Goes through the other firms' range, then the probes with a memory, then the sense rows; an id
// found in none of them gives the unknown probe.
const tProbe& FindProbeByKind(eProbeId id) {
    if (id >= p6245 && id <= last) return OtherFirmsProbe(id);
    for (const tProbe& probe : smartProbes)
        if (probe.id == id) return probe;
    return SenseRowOf(id);
}

// The head is an index: 3 and 4 both give 20. A number outside 0 to 8 gives 1, which changes
// nothing when multiplied.
double ProbeHeadFactor(int head) {
    constexpr double factors[] = {1, 10, 10, 20, 20, 40, 40, 100, 100};
    return head >= 0 && head < static_cast<int>(std::size(factors)) ? factors[head] : 1;
}

}  // namespace orvista
