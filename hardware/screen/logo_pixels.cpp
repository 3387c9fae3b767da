/*
 * Turns the letter picture kLogo into palette entries, row by row from the top left. LogoPixels
 * walks it in squares of step x step pixels, Strongest picks one letter for each and ColourOf
 * gives its entry.
 */
#include "hardware/screen/logo.h"
#include "hardware/screen/palettes.h"

namespace orvista {
namespace {

std::uint8_t ColourOf(char letter) {
    constexpr std::uint8_t kGreys[] = {54, 61, 7, 73, 75, colour::text};
    if (letter >= 'a' && letter <= 'f') return kGreys[letter - 'a'];
    if (letter == 'y') return colour::autostore;
    if (letter == 'Y') return colour::channel[0];
    return letter == 'g' ? 64 : colour::background;
}

// Of several pixels the one that says most: yellow, then the lightest, then the grid.
char Strongest(int left, int top, int step) {
    // Greys rank from 2 for 'a' to 7 for 'f', above the grid's 1 and below both yellows.
    const auto weight = [](char letter) {
        return letter == 'Y' ? 20 : letter == 'y' ? 19 : letter == 'g' ? 1 : letter == '.' ? 0 : letter - 'a' + 2;
    };
    char strongest = '.';
    for (int y = top; y < top + step; ++y)
        for (int x = left; x < left + step; ++x)
            if (const char letter = kLogo[y * kLogoWidth + x]; weight(letter) > weight(strongest)) strongest = letter;
    return strongest;
}

}  // namespace

std::vector<std::uint8_t> LogoPixels(int step) {
    std::vector<std::uint8_t> pixels;
    // step has to be at least 1. Squares that would reach past the edge are left out.
    for (int y = 0; y + step <= kLogoHeight; y += step)
        for (int x = 0; x + step <= kLogoWidth; x += step) pixels.push_back(ColourOf(Strongest(x, y, step)));
    return pixels;
}

}  // namespace orvista
