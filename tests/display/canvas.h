/*
 * Takes the place of the GUI drawing driver in tests and keeps what is drawn as one byte of colour
 * a pixel. Code that draws through the installed driver reaches FillRect, CopyRect or
 * DrawMonoImage, and the test reads the planes back with At or Rows. Fills are cut to the current
 * clip; copies and reads are not, so their rectangles must lie on the screen. The edges of a
 * rectangle are inclusive throughout.
 */
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "hardware/screen/drawing.h"

// GUI planes in plain memory, installed while the object lives.
class cCanvas : public orvista::cGuiDvr {
public:
    using Rect = orvista::Rect;

    cCanvas() { orvista::Install<orvista::cGuiDvr>(this); }
    ~cCanvas() override { orvista::Install<orvista::cGuiDvr>(nullptr); }

    std::uint8_t& At(int x, int y, int plane = 1) { return mPlanes[plane][y * orvista::kScreenWidth + x]; }

    void FillRect(const Rect& rect, std::uint8_t colour, int plane, bool force) override {
        // Colour 0 leaves the pixels as they are unless forced, which lets DrawMonoImage take 0 as
        // a transparent background.
        if (colour == 0 && !force) return;
        const Rect part = CommonRect(rect, MainClip());
        for (int y = part.top; y <= part.bottom; y++) {
            for (int x = part.left; x <= part.right; x++) At(x, y, plane) = colour;
        }
    }
    void CopyRect(const Rect& rect, int destination, int source) override {
        for (int y = rect.top; y <= rect.bottom; y++) {
            for (int x = rect.left; x <= rect.right; x++) At(x, y, destination) = At(x, y, source);
        }
    }
    void DrawMonoImage(const orvista::tMonoImage& image, std::uint8_t on, std::uint8_t off, const Rect& cell, int x0,
                       int y0, int plane) override {
        FillRect(cell, off, plane, false);
        for (int bit = 0; bit < image.width * image.height; bit++) {
            const int x = x0 + bit % image.width;
            const int y = y0 + bit / image.width;
            // Bits run from the top of each word, and rows follow one another without padding: bit
            // 33 is bit 30 of the second word.
            if (image.words[bit / 32] >> (31 - bit % 32) & 1) FillRect({x, x, y, y}, on, plane, false);
        }
    }

    // Rows of a rectangle as text: '.' for 0, '#' for 1 and so on.
    std::vector<std::string> Rows(const Rect& rect, const char* signs = ".#abcdefgh", int plane = 1) {
        std::vector<std::string> result;
        for (int y = rect.top; y <= rect.bottom; y++) {
            result.emplace_back();
            // A colour is an index into signs, so the ten default signs reach up to colour 9.
            for (int x = rect.left; x <= rect.right; x++) result.back() += signs[At(x, y, plane)];
        }
        return result;
    }

private:
    std::vector<std::uint8_t> mPlanes[orvista::kGuiPlanes] = {
        std::vector<std::uint8_t>(800 * 480), std::vector<std::uint8_t>(800 * 480),
        std::vector<std::uint8_t>(800 * 480), std::vector<std::uint8_t>(800 * 480),
        std::vector<std::uint8_t>(800 * 480)};
};
