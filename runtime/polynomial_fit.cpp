/*
 * Fits a polynomial by solving the normal equations: Fit sums the powers of x and their products
 * with y over the points, and Eliminate then clears one column after another until the right side
 * holds the coefficients.
 */
#include "runtime/polynomial_fit.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace orvista {

namespace {

constexpr int maxRows = cPolyFit::maxOrder + 1;
using tMatrix = std::array<std::array<double, maxRows + 1>, maxRows>;  // the last used column holds the right side

// Gauss-Jordan with partial pivoting. False when the equations don't determine column and all after it.
bool Eliminate(tMatrix& matrix, int rows, int column) {
    int pivot = column;
    for (int row = column + 1; row < rows; ++row) {
        if (std::fabs(matrix[row][column]) > std::fabs(matrix[pivot][column])) pivot = row;
    }
    std::swap(matrix[column], matrix[pivot]);
    // A copy, as the loop below turns this element into 1 in its first step.
    const double scale = matrix[column][column];
    if (scale == 0) return false;
    for (int i = column; i <= rows; ++i) matrix[column][i] /= scale;
    for (int row = 0; row < rows; ++row) {
        const double factor = matrix[row][column];
        if (row == column || factor == 0) continue;
        for (int i = column; i <= rows; ++i) matrix[row][i] -= factor * matrix[column][i];
    }
    return true;
}

}  // namespace

bool cPolyFit::Fit(int order, std::span<double> coefficients) const {
    const int rows = order + 1;
    if (order < 0 || order > maxOrder || coefficients.size() < static_cast<std::size_t>(rows)) return false;

    std::array<double, 2 * maxOrder + 1> powerSums{};
    tMatrix matrix{};
    for (std::size_t point = 0; point < mX.size(); ++point) {
        double power = 1;
        for (int k = 0; k <= 2 * order; ++k, power *= mX[point]) {
            // The sum for k = 0 counts the points. The points (0, 1) and (1, 3) give the sums 2,
            // 1, 1 and the right side 4, 3, which solve to 1 + 2x.
            powerSums[k] += power;
            if (k <= order) matrix[k][rows] += power * mY[point];
        }
    }
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < rows; ++column) matrix[row][column] = powerSums[row + column];
    }

    // A single point (2, 5) with order 1 stops at the second column and gives 5 and 0. Without
    // points all coefficients are 0.
    int solved = 0;
    while (solved < rows && Eliminate(matrix, rows, solved)) ++solved;
    for (int k = 0; k < rows; ++k) coefficients[k] = k < solved ? matrix[k][rows] : 0;
    return true;
}

}  // namespace orvista
