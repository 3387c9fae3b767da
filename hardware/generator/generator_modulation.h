#pragma once

// AM, FM and FSK of the wave generator's signal. AM plays the modulating signal on the ASIC's second channel; FM and
// FSK are made by an engine in the FPGA that moves the step of the first one.

#include <array>
#include <cstdint>
#include <optional>
#include <utility>

#include "hardware/generator/generator_settings.h"
#include "registers/registers.h"

namespace orvista {

class cWaveGenModulation {
public:
    void Init();

    // Writes only what differs. Call it after each SetWaveform, also to switch the modulation off.
    void Apply(const tWaveGenModulation& modulation);
    void Stop();  // the plain carrier plays on

private:
    void ApplyAm(const tWaveGenModulation& modulation);
    void ApplyFm(const tWaveGenModulation& modulation);
    void ApplyFsk(const tWaveGenModulation& modulation);
    void LoadModulatingTable(eFgenSig shape, int symmetry);
    std::uint32_t SetGain(double step);  // of the carrier at this step, as flat as at its own; gives the config bit
    void Write(reg::Fpga number, std::uint32_t value);

    std::optional<eWgenMod> mActive;
    std::array<std::optional<std::uint32_t>, reg::fpga::count> mWritten;
    std::array<std::uint32_t, 1024> mGains{};                  // the FPGA's table, by the whole part of the step
    std::optional<std::pair<eFgenSig, int>> mModulatingTable;  // shape and symmetry in the FPGA's table
};

cWaveGenModulation& WavegenModulation();

}  // namespace orvista
