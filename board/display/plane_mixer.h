#pragma once

// Puts the screen together: GUI planes, marker lines, waveforms and grid, as 16-bit codes in the print buffer.
// Nothing is drawn before somebody asks for the print buffer.

#include <array>
#include <span>
#include <vector>

#include "board/display/gui_engine.h"
#include "board/display/waveform_plane.h"

namespace board {

class PlaneMixer : public Device {
public:
    explicit PlaneMixer(Board& board);

    void AddLayer(Layer layer, DrawLayer draw);

private:
    using Codes = std::span<std::uint16_t, screenWidth>;

    void Compose();
    void DrawWaveforms(bool withStoredTrace);
    void DrawStoredTrace();
    void StoreTrace();
    std::array<std::uint16_t, 256> BackColours() const;
    void BackPlane(int y, const std::array<std::uint16_t, 256>& codes, Codes line) const;
    void Waveforms(int y, Codes line) const;
    void LyingMarkers(int y, Codes line) const;
    void StandingMarkers(int y, Codes line) const;
    void FrontPlanes(int y, Codes line) const;
    std::uint16_t MarkerColour(int selector) const;

    Board& mBoard;
    GuiEngine& mGui;
    std::vector<std::pair<Layer, DrawLayer>> mLayers;  // from back to front
    WaveformPlane mWaveforms;
};

}  // namespace board
