#pragma once

// What the ASIC plays for the digital demonstrations: lines of serial traffic out of its DDR memory, or the samples of
// the wave generator on its own digital inputs. Call it with the action lock held.

#include <cstdint>
#include <span>
#include <vector>

#include "controls/enumerations/demo_signal.h"

namespace orvista {

class cHoskarDemoPattern {
public:
    void Init();
    void Stop();

    // Each byte is a step, its bits 0 to 3 are the lines. They come out of the demo outputs, or replace D6 to D9.
    enum class eRoute { outputs, digitalInputs };
    void StartSerial(std::span<const std::uint8_t> steps, double stepsPerSecond, eRoute route);
    // Bits 0 to 7 of channel R's samples are D0 to D7.
    void StartLogic();
    bool IsRunning() const { return mRunning; }

private:
    bool mRunning = false;
};

cHoskarDemoPattern& DemoPattern();

// The traffic of a bus's demo signal.
struct tDemoStream {
    std::vector<std::uint8_t> steps;
    double stepsPerSecond = 0;
};
tDemoStream MakeDemoStream(eDemoSig signal, bool isEntryModel);
// Of buses with three levels, which the generator plays itself: -1 to 1 for each point.
std::vector<double> MakeDemoLevels(eDemoSig signal, int points, double pointTime);

}  // namespace orvista
