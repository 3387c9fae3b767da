#pragma once

// Every probe that the instrument can recognise. One more is a row in probe_tables.cpp.

#include <array>
#include <optional>
#include <string>
#include <string_view>

#include "controls/enumerations/impedance.h"
#include "controls/enumerations/probe_id.h"
#include "runtime/units.h"

namespace orvista {

// An offset that is added in the probe: its converter, from -1 to 1, gives b0 - b1 x volts at the connector.
struct tProbeOffset {
    double b0 = 0, b1 = 1;
    double resolution = 5e-5, step = 0.03125;
};

struct tProbe {
    eProbeId id = eProbeId::none;
    bool supported = true;
    bool hasMemory = false;
    bool isAdapter = false;  // of another firm's probes
    bool canCalibrate = false;
    bool hasHeads = false;  // its factor also depends on the head
    bool hasList = false;   // the factors below are the only ones
    std::string model{}, serial = "<NA>";
    std::array<double, 4> attenuations{1, 1, 1, 1};  // rising; the last one repeats
    std::optional<eImpedance> impedance{};           // of the input that it needs
    std::optional<eBaseUnits> unit{};
    double inputResistance = 1e6;
    std::optional<tProbeOffset> offset{};
};

// The probe whose sense resistor is nearest to this one.
const tProbe& FindProbeByResistance(double ohms);
const tProbe& UnknownProbe();
const tProbe& SupplyFaultProbe();

// Of a probe with a memory, by the model that it tells; null for one that nobody knows.
const tProbe* FindProbeByModel(std::string_view model);

// Of another firm's, by the number that the user chose.
const tProbe& OtherFirmsProbe(eProbeId id);

// By its number alone, as a setup tells it.
const tProbe& FindProbeByKind(eProbeId id);

// How much more the head of a probe divides.
double ProbeHeadFactor(int head);

}  // namespace orvista
