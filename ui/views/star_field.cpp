/*
 * Moves and draws stars and a ship: Step advances all of them by one frame and Draw paints the
 * present state without changing it, so a caller alternates the two.
 */
#include "ui/views/star_field.h"

#include <algorithm>
#include <utility>

#include "hardware/screen/palettes.h"
#include "hardware/screen/text_drawing.h"

namespace orvista {
namespace {

constexpr int mostStars = 100;
constexpr int wanderWidth = 400, wanderHeight = 240;

void Fill(int left, int top, int width, int height, std::uint8_t ink) {
    FillRect({left, left + width - 1, top + height - 1, top}, ink, kDrawingPlane);
}

// A saucer that carries two engines.
void DrawShip(int x, int y) {
    constexpr std::uint8_t hull = 75, shade = 73, glow = colour::channel[1];
    Fill(x - 26, y - 3, 30, 5, hull);
    Fill(x - 20, y - 6, 18, 3, hull);
    Fill(x - 14, y - 8, 6, 2, colour::text);
    Fill(x - 20, y + 2, 18, 2, shade);
    Fill(x + 2, y + 1, 16, 4, shade);
    for (const int engine : {y - 10, y + 9}) {
        Fill(x + 6, engine, 26, 4, hull);
        Fill(x + 4, engine, 2, 4, glow);
    }
    Fill(x + 14, y - 6, 3, 7, shade);
    Fill(x + 14, y + 5, 3, 4, shade);
}

}  // namespace

cStarField::tStar cStarField::NewStar() {
    constexpr std::uint8_t colours[] = {colour::text, colour::channel[0], colour::channel[1], colour::channel[2],
                                        colour::channel[3]};
    // Speeds from 2 to 10 give sizes from 1 to 3, so that faster stars look nearer: speed 7 gives
    // (7 - 2) / 3 + 1 = 2.
    const int speed = Random(9) + 2, size = (speed - 2) / 3 + 1;
    return {.x = Random(speed - 1) + size - 1,
            .y = 2 + Random(kScreenHeight - 4),
            .speed = speed,
            .size = size,
            .colour = colours[Random(std::size(colours))]};
}

void cStarField::Step() {
    std::erase_if(mStars, [](tStar& star) {
        if (!std::exchange(star.isNew, false)) star.x += star.speed;
        return star.x + star.size > kScreenWidth;
    });
    if (mStars.size() < mostStars && Random(2) == 1) mStars.push_back(NewStar());
    // Once the ship arrives it picks a new place, at most 200 pixels to the side and 120 up or
    // down from the middle. It goes one pixel a step in each direction: a target 5 right and 2
    // down takes 2 diagonal steps and 3 straight ones.
    if (mShip == mTarget) {
        mTarget = {middle.x + Random(wanderWidth) - wanderWidth / 2,
                   middle.y + Random(wanderHeight) - wanderHeight / 2};
    }
    mShip.x += std::clamp(mTarget.x - mShip.x, -1, 1);
    mShip.y += std::clamp(mTarget.y - mShip.y, -1, 1);
}

void cStarField::Draw() const {
    for (const tStar& star : mStars) {
        Fill(star.x, star.y, star.size, 1, star.colour);
        if (star.size > 1) Fill(star.x + star.size / 2, star.y - star.size / 2, 1, star.size, star.colour);
    }
    DrawShip(mShip.x, mShip.y);
}

}  // namespace orvista
