#pragma once

// A record with fewer points than it has samples, for programs, files and whoever can't use them all. Records in
// acquisition memory are read as far as they are needed.

#include <cstddef>
#include <vector>

#include "hardware/records/waveform_buffers.h"

namespace orvista {

// Points `first` and following, each made of `size` samples, in the record's format. Of peaks the lowest and highest
// stay, of acquired 16-bit samples their mean, of a spectrum the largest, of all others the first one. Fewer when the
// record ends; an incomplete last group is no point. Who reads piece by piece gives the last one's memory back as
// `room`.
std::vector<std::byte> ReadGrouped(const tWaveBuffer& record, std::size_t size, std::size_t first, std::size_t count,
                                   std::vector<std::byte> room = {});
// A mean and the largest stand for the middle of their samples, all others for the first one: so much later is the
// point's time.
double TimeInGroup(const tWaveBuffer& record, int size);

// The first `count` groups as points of a window have them: with their extremes, and digital ones with their changes.
std::vector<std::byte> ReadAsPoints(const tWaveBuffer& record, std::size_t size, std::size_t count);

}  // namespace orvista
