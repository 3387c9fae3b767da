// What a probe's calibration found, kept for the next time when this probe is plugged into this channel.
#pragma once

namespace orvista::ctrl {

bool WriteProbeCalFile(int unit);

// True when there is one for the probe that is plugged in; then its factors and offset are those of the file.
bool ReadProbeCalFile(int unit);

// Older software kept the same as lines of text: turns such a file into the present form.
void ConvertProbeCalText(int unit);

}  // namespace orvista::ctrl
