#pragma once

#include <random>
#include <vector>

#include "hardware/screen/rect.h"

namespace orvista {

// Stars stream to the right, and a ship wanders about the middle of the screen.
class cStarField {
public:
    void Step();
    void Draw() const;  // over the background of the drawing plane

private:
    struct tStar {
        int x, y, speed, size;
        unsigned char colour;
        bool isNew = true;  // it moves from the next step on
    };
    struct tPlace {
        int x, y;
        bool operator==(const tPlace&) const = default;
    };
    static constexpr tPlace middle{kScreenWidth / 2, kScreenHeight / 2};

    tStar NewStar();
    int Random(int count) { return std::uniform_int_distribution(0, count - 1)(mRandom); }

    std::mt19937 mRandom{std::random_device{}()};
    std::vector<tStar> mStars;
    tPlace mShip = middle, mTarget = middle;
};

}  // namespace orvista
