#pragma once

// What several files of this folder, and the panel, share.

#include <vector>

#include "controls/control.h"

namespace orvista::ctrl {

// Whether the signal is made of two levels, so that it can be set by them.
bool FgenSignalHasLevels();
// Whether load and signal have room for the levels of a logic family's preset.
bool CanPresetLevels(const cCtrl& preset);

// On-change: the arbitrary waveform takes over frequency and levels.
void FollowGenerator(cCtrl& control);
// The generator takes over frequency and levels of the arbitrary waveform that was just loaded, and plays it.
void ApplyLoadedArb();
// Its points, from -1 to 1.
std::vector<double> ArbShape();
void SetArbShape(const std::vector<double>& shape);
// Its points survive a power cycle once they are written: while nobody acts on the instrument, and at its end.
bool SaveArbIfChanged();

}  // namespace orvista::ctrl
