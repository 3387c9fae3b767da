#pragma once

#include <algorithm>

namespace orvista {

// Panel pixels, all four edges inside; y grows downwards, so bottom >= top. The order of the members is the order in
// which all layout tables list them.
struct Rect {
    int left = 0;
    int right = -1;
    int bottom = -1;
    int top = 0;

    constexpr int Width() const { return right - left + 1; }
    constexpr int Height() const { return bottom - top + 1; }
    constexpr bool empty() const { return right < left || bottom < top; }
    constexpr bool Contains(int x, int y) const { return x >= left && x <= right && y >= top && y <= bottom; }
    constexpr bool Contains(const Rect& r) const { return Contains(r.left, r.top) && Contains(r.right, r.bottom); }
    constexpr bool operator==(const Rect&) const = default;
};

inline constexpr int kScreenWidth = 800;
inline constexpr int kScreenHeight = 480;
inline constexpr Rect kScreen{0, kScreenWidth - 1, kScreenHeight - 1, 0};

// The grid: 10 x 8 divisions of 64 columns; what lies above are status lines, below it menus.
inline constexpr Rect kGraticule{17, 656, 418, 21};

// The common part of two rectangles; empty when they don't touch.
constexpr Rect CommonRect(const Rect& a, const Rect& b) {
    return {std::max(a.left, b.left), std::min(a.right, b.right), std::min(a.bottom, b.bottom), std::max(a.top, b.top)};
}

// True when they overlap; only then is the common part written.
constexpr bool IntersectRect(const Rect& a, const Rect& b, Rect* common = nullptr) {
    const Rect both = CommonRect(a, b);
    if (both.empty()) return false;
    if (common) *common = both;
    return true;
}

// Centres a box in an area. The result is written in any case; false when the box is larger than the area.
constexpr bool CenterRect(int width, int height, const Rect& area, Rect& result) {
    result.left = area.left + (area.Width() - width) / 2;
    result.right = result.left + width - 1;
    result.top = area.top + (area.Height() - height) / 2;
    result.bottom = result.top + height - 1;
    return width <= area.Width() && height <= area.Height();
}

}  // namespace orvista
