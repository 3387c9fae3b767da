#pragma once

// The frame managers, which take acquisitions into frames and draw them.

#include <cstdint>

#include "registers/bit_field.h"

namespace reg {

// fm_strobe
constexpr std::uint32_t frameStart = 1, frameStartMainOnly = 2, frameStop = 4, frameDraw = 16;
constexpr std::uint32_t frameRearm = 0x1A008;          // pending plots come with their acquisition
constexpr std::uint32_t frameForgetsFailure = 0x4000;  // of the mask test

// fm_configC
constexpr std::uint32_t frameHold = 1, frameArm = 2, frameShowsMain = 8, frameShowsZoom = 0x10, frameRunsFree = 0x80,
                        frameJoinsPoints = 0x2000;
constexpr std::uint32_t frameTakesOne = 0x1000;  // acquisition; else a mask test may take many before the next stop

// fm_statusA
constexpr std::uint32_t frameShownZoom = 0x10, frameArmed = 0x20, frameDone = 0x4000;

// fm_statusC: 0 is idle
constexpr Field<> mainFrameState{0, 4}, zoomFrameState{4, 4}, frameCount{8, 2}, drawnCount{10, 2};

}  // namespace reg
