#pragma once

// Two timers for triggers that depend on a time. A time below 25 ns comes from an oscillator that the start input
// starts, a longer one from the master clock; what remains is a delay line's.

#include <array>
#include <cstdint>

#include "hardware/trigger/trigger_block.h"
#include "registers/trigger_network.h"

namespace orvista {

class cHoskarTrigPatternBlock;

using reg::eTimerInput;  // what starts a timer

class cHoskarTrigTimerBlock : public cHoskarTrigBlock {
public:
    void Init() override {}
    void SetDefaults() override;
    void Write() override;

    // Times in seconds. Timer 1 alone passes what lasts longer, timer 2 alone what is shorter.
    void SetTimer1(eTimerInput input, double seconds);
    void SetTimer2(eTimerInput input, double seconds);
    void SetTimerPair(eTimerInput input, double shortest, double longest, bool inside);

    // The data may not move from `setup` before the clock edge until `hold` after it. Gives the seconds by which the
    // clock is delayed.
    double SetSetupHold(double setup, double hold, bool analogClockForDigitalData, cHoskarTrigPatternBlock& patterns);

    // For calibrations, which write it afterwards: one timer alone by its codes, from pattern 1 on; the clock's delay;
    // and the fine codes at which the master clock's phase passes.
    enum class eWay { internal1, internal2, fast, sync };
    void SelectWay(eWay way, std::uint32_t count, std::uint32_t fine);
    void SetLongDelay(std::uint32_t code) { mRegs.longDelay = code; }
    struct tPhase {
        int lowest, highest;
    };
    tPhase FindClockPhase();

    bool MeasureOscillator(double& hertz);

private:
    void SetTimer(int timer, eTimerInput input, double seconds);
    void ComputeInternalTimer(int timer, double seconds);
    void ComputeSyncTimer(int timer, double seconds);
    void StartSyncTimer(double seconds);
    void SelectInput(eTimerInput input);

    struct tRegisters {
        std::uint32_t paths = 0x8001, modes = 0x6001;  // triggerTimerMisc1 and 2
        std::array<std::uint32_t, 2> internalCount{}, internalFine{}, syncCount{}, syncFine{};
        std::uint32_t fastDelay = 5, longDelay = 0;
    };
    tRegisters mRegs;
    double mOscillator = 0;     // Hz; 0: to be measured
    bool mSyncStarted = false;  // the sync timers have run before
};

}  // namespace orvista
