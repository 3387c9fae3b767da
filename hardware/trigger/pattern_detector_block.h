#pragma once

// Three pattern detectors. Each is true while all inputs that it looks at have their wanted levels.

#include <array>
#include <cstdint>
#include <string_view>

#include "hardware/frontend/trigger_inputs.h"
#include "hardware/trigger/trigger_block.h"

namespace orvista {

// Channels and digital inputs reach the detectors at different times, so a pattern with both uses one for each.
enum class ePatternPart : std::uint8_t { all, analog, digital };

class cHoskarTrigPatternBlock : public cHoskarTrigBlock {
public:
    void SetDefaults() override;
    void Write() override;
    // Pattern modes delay the detectors; without this call Write leaves the coarse delay out.
    void AllowDelay() { mNoQualifier = false; }

    // The detectors are 1, 2 and 3. True while the source is above its level, with the negative slope below. With the
    // alternating one it changes at each trigger.
    void SetDetectorSource(int detector, eChanId source, eSlope slope, int comparator = 0);
    // The 0 and 1 of a pattern text, besides what the detector looks at already.
    void SetFromPattern(int detector, std::string_view pattern, ePatternPart part);
    void LoadPattern(int detector, std::string_view pattern);  // nothing else than all of it
    void SetDeltaT(int detector, int code);                    // coarse delay, 0 to 3
    void SetTrombone(int detector, int code);                  // fine delay, 0 to 63
    void SetEnterExit(int detector);                           // it is told when the pattern is left

    // Delays a detector until it is as late as the edge path.
    void ApplyPatternDelay(int detector, double wanted);  // in seconds
    double ProgrammedDelay(int detector) const;           // in seconds, by the calibration
    static double LongestDelay();

    std::uint32_t UsedInputs() const;

private:
    struct tDetector {
        std::uint32_t enable = 0, phase = 0, control = 0, trombone = 0;
    };
    tDetector& Detector(int number) { return mDetectors[number - 1]; }

    std::array<tDetector, 3> mDetectors;
    bool mNoQualifier = true;
};

}  // namespace orvista
