#pragma once

#include <array>
#include <cstdint>

namespace orvista {

// The twelve lines that the hardware draws over the waveforms: 0 to 5 lie, 6 to 11 stand.
class cMarkerLines {
public:
    void Set(int marker, int position, int last, int first, std::uint8_t colour, std::uint32_t pattern, int length);
    void Clear(int marker);
    void Reset();

private:
    std::array<std::uint32_t, 6> mExtents{};  // of each pair of lines, as last written
};

}  // namespace orvista
