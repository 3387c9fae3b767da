#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <utility>

namespace orvista {

// Rows of coefficients with the right side at their end.
template <std::size_t unknowns>
using tEquations = std::array<std::array<double, unknowns + 1>, unknowns>;

// Leaves the solution in the last column. False when the equations don't determine it.
template <std::size_t unknowns>
bool Solve(tEquations<unknowns>& rows) {
    double largest = 0;
    for (const auto& row : rows)
        for (std::size_t i = 0; i < unknowns; ++i) largest = std::max(largest, std::abs(row[i]));
    for (std::size_t column = 0; column < unknowns; ++column) {
        std::size_t pivot = column;
        for (std::size_t row = column + 1; row < unknowns; ++row)
            if (std::abs(rows[row][column]) > std::abs(rows[pivot][column])) pivot = row;
        std::swap(rows[column], rows[pivot]);
        const double scale = rows[column][column];
        if (!(std::abs(scale) > 1e-10 * largest)) return false;
        for (double& value : rows[column]) value /= scale;
        for (std::size_t row = 0; row < unknowns; ++row) {
            const double factor = rows[row][column];
            if (row == column || factor == 0) continue;
            for (std::size_t i = column; i <= unknowns; ++i) rows[row][i] -= factor * rows[column][i];
        }
    }
    return true;
}

}  // namespace orvista
