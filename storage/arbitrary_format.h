#pragma once

namespace orvista {

// Which column of a file becomes the arbitrary waveform: for the next recall alone, counted from 1. Without it the
// user is asked when there are several signals, and programs get the second one, or the only one.
void SetArbColumn(int column);

}  // namespace orvista
