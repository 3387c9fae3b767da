#pragma once

// The steps of a calibration. Each measures something of the board, and writes what it found into FrameCal() (or
// FactoryCal()), where the drivers read it at once. The manager runs them, and brings the old factors back when one
// fails.

#include <span>
#include <string_view>

#include "hardware/frontend/calibration_block.h"

namespace orvista {

struct tCalStep {
    const char* name;  // in log and status; service people start the step by it
    enum { perChannel, once } repeat = perChannel;
    enum { everyone, factoryOnly } who = everyone;  // factory: instruments with digital channels
    eCalResult (*run)(int channel) = nullptr;       // 0 to 3
};

std::span<const tCalStep> CalSteps();     // of a full run, in its order; a row's number is that in the status table
std::span<const tCalStep> SingleSteps();  // that only run by name

// To be asked by whatever takes longer than a tenth of a second: moves the progress on, and serves panel and dialog.
// False: somebody has cancelled. End with eCalResult::aborted, and leave the hardware as it may stay.
bool CalProgressTick();

}  // namespace orvista
