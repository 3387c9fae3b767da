#pragma once

#include <cstdint>
#include <vector>

#include "hardware/screen/drawing.h"

namespace orvista {

enum class eGraticule : std::uint8_t { full, millivolts, ire, logFrequency };

struct tGraticule {
    eGraticule type = eGraticule::full;
    bool halves = false;  // of a full one: a grid for the main window and one for the zoom window below it
    double startHz = 10;  // of the logarithmic axis
    double endHz = 10e6;
    bool operator==(const tGraticule&) const = default;
};

// The grid as a picture of 640 x 398 pixels.
class cGraticuleImage {
public:
    explicit cGraticuleImage(const tGraticule& graticule);
    tMonoImage Image() const;

private:
    void Light(int x, int y);
    void LyingLine(int y, int step = 1);
    void StandingLine(int x, int step = 1);
    void Ticks(int row, int end);
    void Halves();
    void Label(const char* text, int right, int y);
    void LabelLines(int step, const char* unit);
    void LogarithmicLines(const tGraticule& graticule);

    std::vector<std::uint32_t> mWords;
};

// Draws the grid, or what of it lies in a strip. On plane 0 the hardware shows it in its own brightness.
// With colour::none behind it, what the strip shows between the lines stays.
void DrawGraticule(const Rect& strip = kGraticule, int plane = 0, std::uint8_t behind = colour::transparent);
void SetGraticule(const tGraticule& graticule);  // what DrawGraticule draws from now on

}  // namespace orvista
