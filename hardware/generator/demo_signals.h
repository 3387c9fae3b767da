#pragma once

// The demonstration signals: the wave generator plays them on the two demo outputs, and the serial buses' traffic comes
// out of the ASIC's memory. They take the place of the generator's own waveform. Call it with the action lock held.

#include <array>
#include <optional>

#include "controls/enumerations/demo_signal.h"

namespace orvista {

struct tDemoDetails {
    double phase = 0;          // of sinePhase, degrees
    double clockRate = 1e6;    // of updateRate, Hz
    std::uint32_t clocks = 1;  // of updateRate, until the next glitch
    double frequency = 1000;   // of psrr
    double outputGain = 1;     // of psrr: the second signal
};

class cDemoSignals {
public:
    // The same one again only takes the details over.
    void Set(eDemoSig signal, const tDemoDetails& details = {});
    void SendPulse();                                  // of ringingPulseSingle, once the output is on
    void SetSpecialOutput(int mode);                   // 0, 1: sines; 2, 3: levels
    void Forget() { mSignal.reset(), mSpecial = -1; }  // something else plays

private:
    void Play(const tDemoDetails& details, bool isNew);

    std::optional<eDemoSig> mSignal;
    int mSpecial = -1;
};

cDemoSignals& DemoSignals();

}  // namespace orvista
