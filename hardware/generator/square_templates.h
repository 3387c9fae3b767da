#pragma once

#include <array>
#include <cstdint>
#include <string>

namespace orvista {

// Edges and the shortest pulses of squares, 5 ns a value. They are steeper than what comes out.
struct tSquareTemplates {
    using tEdge = std::array<std::int16_t, 10>;
    using tPulse = std::array<std::int16_t, 20>;
    tEdge rising{-419, -426, -477, -460, -204, 202, 458, 475, 424, 417};
    tEdge falling{417, 424, 475, 458, 202, -204, -460, -477, -426, -419};
    // 20, 30 and 40 ns; upwards, then downwards.
    // clang-format off
    std::array<tPulse, 3> up{{
        {-417, -426, -468, -468, -209, 203, 509, 509, 203, -209, -468, -468, -426, -417, -426, -426, -426, -426, -426, -426},
        {-417, -426, -468, -468, -205, 203, 467, 467, 467, 467, 203, -205, -468, -468, -426, -417, -426, -426, -426, -426},
        {-417, -426, -468, -468, -205, 203, 467, 467, 416, 416, 467, 467, 203, -205, -468, -468, -426, -417, -426, -426},
    }};
    std::array<tPulse, 3> down{{
        {416, 424, 467, 467, 207, -205, -511, -511, -205, 207, 467, 467, 424, 416, 424, 424, 424, 424, 424, 424},
        {416, 424, 467, 467, 203, -205, -468, -468, -468, -468, -205, 203, 467, 467, 424, 416, 424, 424, 424, 424},
        {416, 424, 467, 467, 203, -205, -468, -468, -417, -417, -468, -468, -205, 203, 467, 467, 424, 416, 424, 424},
    }};
    // clang-format on
};
tSquareTemplates& SquareTemplates();

// As text, a section for each template, and from \temp\SQ_Template.txt: what stands there replaces the template. False
// without that file.
std::string WriteSquareTemplates();
bool LoadSquareTemplates();

}  // namespace orvista
