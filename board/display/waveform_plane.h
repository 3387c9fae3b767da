#pragma once

// Where the plotters draw. The mixer calls each layer when somebody looks at the screen, from back to front; the GUI
// planes 1 to 3 and the marker lines lie over all of them, the grid and plane 0 behind.
//
//     board.Get<PlaneMixer>().AddLayer(Layer::traces, [this](WaveformPlane& plane) { Draw(plane); });

#include <array>
#include <cstdint>
#include <functional>
#include <span>

namespace board {

// The codes of the composed screen: below 256 a palette index, from 4096 on the brightness of an analog channel.
constexpr std::uint16_t TraceCode(int channel, int level) {  // level 1 to 255
    return static_cast<std::uint16_t>(4096 + 256 * channel + level);
}

// The graticule's pixels, in panel coordinates. A pixel of 0 shows what lies behind.
class WaveformPlane {
public:
    static constexpr int left = 17, right = 656, top = 21, bottom = 418;
    static constexpr int width = right - left + 1, height = bottom - top + 1;

    static constexpr bool Inside(int x, int y) { return x >= left && x <= right && y >= top && y <= bottom; }

    std::uint16_t& At(int x, int y) { return mCodes[static_cast<std::size_t>((y - top) * width + x - left)]; }
    std::uint16_t At(int x, int y) const { return mCodes[static_cast<std::size_t>((y - top) * width + x - left)]; }
    void Set(int x, int y, std::uint16_t code) {
        if (Inside(x, y)) At(x, y) = code;
    }
    void Clear() { mCodes.fill(0); }
    std::span<std::uint16_t> Codes() { return mCodes; }
    std::span<const std::uint16_t> Codes() const { return mCodes; }
    void Cover(const WaveformPlane& front) {
        for (std::size_t i = 0; i < mCodes.size(); ++i) mCodes[i] = front.mCodes[i] != 0 ? front.mCodes[i] : mCodes[i];
    }

private:
    std::array<std::uint16_t, static_cast<std::size_t>(width) * height> mCodes{};
};

enum class Layer : std::uint8_t {
    storedTrace,
    maskArea,
    persistence,
    afterglow,
    functionsBehind,  // references, while a channel lies over them
    traces,           // analog and digital channels, in their stacking order
    functions,
    maskErrors,
};

using DrawLayer = std::function<void(WaveformPlane&)>;

}  // namespace board
