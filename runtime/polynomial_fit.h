#pragma once

#include <span>
#include <vector>

namespace orvista {

// Least-squares polynomial through measured points.
class cPolyFit {
public:
    static constexpr int maxOrder = 6;

    void Clear() { mX.clear(), mY.clear(); }
    void AddPoint(double x, double y) { mX.push_back(x), mY.push_back(y); }
    int GetCount() const { return static_cast<int>(mX.size()); }

    // Writes order + 1 coefficients, the constant first. False, and nothing written, for an order that it doesn't fit.
    // Too few points give the lower order that they determine, with zeros above it.
    bool Fit(int order, std::span<double> coefficients) const;

private:
    std::vector<double> mX;
    std::vector<double> mY;
};

// The x of a straight line's point.
inline double InvertLinear(double y, double offset, double gain) {
    return gain == 0 ? 0 : (y - offset) / gain;
}

}  // namespace orvista
