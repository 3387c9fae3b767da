#pragma once

// AM, FM and FSK of the wave generator's signal. AM plays the modulating signal on the ASIC's second channel; FM and
// FSK are made by an engine in the FPGA that moves the step of the first one.

#include "hardware/generator/generator_settings.h"

namespace orvista {

class cWaveGenModulation {
public:
    // Writes only what differs. Call it after each SetWaveform, also to switch the modulation off.
    void Apply(const tWaveGenModulation& modulation);
    void SetEnabled(bool on);  // off: the plain carrier plays on

private:
    tWaveGenModulation mApplied;
};

cWaveGenModulation& WavegenModulation();

}  // namespace orvista
