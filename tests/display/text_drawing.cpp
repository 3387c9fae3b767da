/*
 * Draws signs, texts and boxes on a canvas and compares pixels, end positions and widths with
 * worked-out values. GetTextWidth is the yardstick: drawing must end where it says, and a
 * shortened text must report the width it measures. In font 1 the capitals used here are 9 pixels
 * wide, which explains most numbers in the tables. A language font has to be installed before its
 * number can be used and is removed again at the end of its test.
 */
#include "hardware/screen/text_drawing.h"

#include <doctest/doctest.h>

#include <vector>

#include "tests/display/canvas.h"

using namespace orvista;

namespace {

using Rows = std::vector<std::string>;

int Width(char code, int font) {
    return GetCharWidth(static_cast<std::uint8_t>(code), font);
}

// A language font of two two-byte signs, 0xB0A1 and 0xB0A2: a block of 3 x 2 and a missing one.
std::vector<std::uint8_t> LanguageFont() {
    std::vector<std::uint8_t> block = {2, 0, 0xA1, 0xB0, 5, 16, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0};
    block.insert(block.end(), {0, 0, 0, 0, 3, 2, 1, 0, 5, 0, 0, 0});
    block.insert(block.end(), {0xFF, 0xFF, 0xFF, 0xFF, 0, 0, 0, 0, 0, 0, 0, 0});
    block.insert(block.end(), {0, 0, 0, 0xFC});
    return block;
}

}  // namespace

TEST_CASE("a sign stands on its line, and the background fills its cell") {
    cCanvas canvas;
    // 50 is the bottom row of the cell, which reaches up to 36, and the return value is the next
    // sign's x: 100 + 9.
    CHECK(DrawChar('L', 1, 2, 100, 50, 1, 1) == 109);
    // Colours 0, 1 and 2 become ?, # and ., so a hole in the background would show as a question
    // mark.
    const Rows drawn = canvas.Rows({100, 108, 50, 36}, "?#.");
    const Rows wanted = {".........", ".........", ".#.......", ".#.......", ".#.......",
                         ".#.......", ".#.......", ".#.......", ".#.......", ".#.......",
                         ".#.......", ".#######.", ".........", ".........", "........."};
    CHECK(drawn == wanted);
    CHECK(canvas.At(99, 50) == 0);
    CHECK(canvas.At(109, 50) == 0);
}

TEST_CASE("escape codes change the font, are skipped or end the text") {
    // The strings are split after \x1b because a hex escape takes in every hex digit that follows,
    // and an f would become part of it.
    const struct {
        std::string_view text;
        int font;
        int width;
    } cases[] = {
        {"AB", 1, 18},
        {"A\x1b"
         "fsW\x1b"
         "fdA",
         1, 18 + Width('W', 3)},
        {"\x1b"
         "fdA",
         2, Width('A', 2)},  // nothing to go back to
        {"\x1b"
         "fg\x1b"
         "fsW\x1b"
         "fdA\x1b"
         "fdA",
         1, Width('W', 3) + Width('A', 2) + 9},
        {"\x1b"
         "h\xb0"
         "A",
         1, Width('\xb0', 0) + 9},
        {"\x1b"
         "M253;A",
         1, 9},
        {"\x1b"
         "M25",
         1, 0},
        {"\x1b"
         "bA\x1b",
         1, 9},
        {{"A\x1b\0B", 4}, 1, 9},
        {"\x01", 1, 9},  // the sign for what is missing
        {"A", 15, 0},
        {"", 1, 0},
    };
    // In the table, fg takes font 2, fs font 3, and fd goes back one step, so changes nest. M runs
    // to its semicolon; without one it swallows the rest and the width is 0.
    for (const auto& c : cases) {
        CAPTURE(c.text);
        CHECK(GetTextWidth(c.font, c.text) == c.width);
        cCanvas canvas;
        CHECK(DrawText(c.text, 1, 0, 10, 30, c.font, 1) == 10 + c.width);
    }
    std::string deep;
    for (int i = 0; i < 14; i++)
        deep +=
            "\x1b"
            "fg";
    for (int i = 0; i < 14; i++)
        deep +=
            "\x1b"
            "fd";
    CHECK(GetTextWidth(1, deep + "A") == 9);
}

TEST_CASE("a language brings its font, and a damaged one is refused") {
    const std::vector<std::uint8_t> block = LanguageFont();
    // Each shorter piece, down to the empty one, must be refused without using up a number: the
    // whole block still gets 5 below.
    for (std::size_t size = 0; size < block.size(); size++) CHECK(InstallFont(std::span(block).first(size)) == kNoFont);
    const int font = InstallFont(block);
    REQUIRE(font == 5);
    CHECK(FontEscape(font) ==
          "\x1b"
          "f1");
    CHECK(GetTextWidth(font, "A\xb0\xa1") == Width('A', 0) + 5);
    CHECK(GetTextWidth(font, "\xb0\xa2") == 9);  // missing
    CHECK(GetTextWidth(font, "\xb0") >= 0);      // cut in two
    cCanvas canvas;
    DrawText("\xb0\xa1", 1, 0, 10, 30, font, 1);
    CHECK(canvas.Rows({10, 14, 30, 28}) == Rows{".....", ".###.", ".###."});
    UninstallFont(font);
    CHECK(GetTextWidth(font, "\xb0\xa1") == 9);
}

TEST_CASE("a text is placed in its rectangle and never leaves it") {
    const Rect rect{100, 199, 139, 110};
    const struct {
        Align across, down;
        int end, bottom;
    } cases[] = {
        {Align::start, Align::start, 100 + 4 + 18, 110 + 2 + 14},
        {Align::centre, Align::centre, 149 - 9 + 18, 124 + 7},
        {Align::end, Align::end, 199 - 4 + 1, 139 - 2},
        {Align::startFrom, Align::startFrom, 100 + 20 + 18, 110 + 2 + 14},
    };
    for (const auto& c : cases) {
        cCanvas canvas;
        // Margins are 4 across and 2 down, LL is 18 wide and its cell 15 high. Align::end returns
        // 196, one past the last pixel 195; startFrom replaces the margin of 4 with the 20 given
        // here.
        const tTextPlace place{c.across, c.down, 1, true, true, 20, 1};
        CHECK(DrawTextInRect("LL", rect, place, 1, 2, 1, 1) == c.end);
        CHECK(canvas.At(c.end - 1, c.bottom) == 2);
        CHECK(canvas.At(c.end - 1, c.bottom + 1) == 0);
    }
    cCanvas canvas;
    const Rect small{300, 349, 119, 110};
    // The text is wider than the 50 pixels and its cell higher than the 10 rows, so it is cut both
    // ways, while the background fills exactly the rectangle.
    DrawTextInRect("much too long for this", small, {}, 1, 2, 1, 1);
    for (int y = 0; y < kScreenHeight; y++) {
        for (int x = 0; x < kScreenWidth; x++) REQUIRE((canvas.At(x, y) != 0) == small.Contains(x, y));
    }
    CHECK(canvas.MainClip() == kScreen);
}

TEST_CASE("a text is shortened to a width and its font changes stay in pairs") {
    const std::string ellipsis =
        "\x1b"
        "fl\x9f\x1b"
        "fd";
    const struct {
        std::string text;
        int width, atLeast;
        std::string result;
    } cases[] = {
        {"ABCDE", 45, 0, "ABCDE"},
        {"ABCDE", 44, 0, "ABC" + ellipsis},
        {"ABCDE", 36, 0, "ABC" + ellipsis},
        {"ABCDE", 35, 0, "AB" + ellipsis},
        {"ABCDE", 9, 0, ellipsis},
        {"ABCDE", 8, 0, ""},
        {"ABCDE", 8, 2, "AB" + ellipsis},
        {"ABCD\x1b"
         "fsW\x1b"
         "fdE",
         27, 0,
         "AB" + ellipsis +
             "\x1b"
             "fs\x1b"
             "fd"},
        {"", 5, 0, ""},
    };
    for (const auto& c : cases) {
        CAPTURE(c.text);
        CAPTURE(c.width);
        std::string text = c.text;
        // The ellipsis is 9 wide: at 44, ABCD with it would need 45, so ABC remains. A least count
        // of 2 keeps AB although 27 exceeds 8. Font changes behind the cut stay without their
        // signs, which keeps fs and fd paired.
        const int width = FitTextToWidth(text, 1, c.width, c.atLeast);
        CHECK(text == c.result);
        CHECK(width == GetTextWidth(1, text));
    }
}

TEST_CASE("boxes have mirrored corners, lit from the top left") {
    cCanvas canvas;
    // The characters stand for colours 0 to 4: 2 lights the top and left, 3 shades the right and
    // bottom, 1 fills, and 4 shows outside the corners.
    DrawFramedBox({10, 19, 17, 10}, false, {2, 3, 1, 4}, 1, 1);
    CHECK(canvas.Rows({10, 19, 17, 10}, " -ldb") == Rows{"bbllllllbb", "bl------lb", "l--------d", "l--------d",
                                                         "l--------d", "l--------d", "bl------db", "bbddddddbb"});
    DrawFramedBox({30, 33, 13, 10}, true, {2, 3, 1, 4}, 1, 3);  // no room for its corners
    CHECK(canvas.Rows({30, 33, 13, 10}, " -ldb") == Rows{"dddl", "d--l", "d--l", "llll"});
}
