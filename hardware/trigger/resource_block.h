#pragma once

// Three resources, each made of one or two detector outputs. The trigger control takes them as trigger and qualifier;
// the sequencer takes A to find, C to trigger and B to start over.

#include <array>

#include "hardware/trigger/trigger_block.h"
#include "registers/trigger_network.h"

namespace orvista {

enum class eResource : std::uint8_t { A, B, C };
using reg::eDetector;

class cHoskarTrigResourceBlock : public cHoskarTrigBlock {
public:
    using enum reg::eResourceOutput;

    void SetDefaults() override { mWords = {}; }
    void Write() override;

    // It follows one detector; what else was set is forgotten.
    void SelectInput(eResource resource, eDetector input, bool inverted = false);
    // Two detectors together.
    void Combine(eResource resource, reg::eResourceOutput output, eDetector first, eDetector second,
                 bool inverted = false);

private:
    std::array<std::uint32_t, 3> mWords{};
};

}  // namespace orvista
