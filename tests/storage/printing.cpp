// What comes onto a printer's page, and where printers are looked for.
#include <doctest/doctest.h>

#include "storage/printing/page.h"
#include "storage/printing/printer_connection.h"

using namespace orvista;

// The page is 2295 wide and 2970 high. A picture of 800 by 480 would be 2400 wide at three times
// its size, so the width limits it: 480 * 2295 / 800 = 1377. One of 4590 is halved, but 3060 isn't
// shrunk, although it is wider than the page.
TEST_CASE("a picture is as large as the page allows, at most three times its size") {
    const struct {
        int width, height, printedWidth, printedHeight;
    } cases[] = {
        {800, 480, 2295, 1377},  {100, 50, 300, 150},                                 // enlarged
        {2295, 100, 2295, 100},  {1836, 480, 1836, 480},     {3060, 900, 3060, 900},  // nearly fits: stays as it is
        {4590, 1000, 2295, 500}, {480, 2970 * 2, 240, 2970},
    };
    for (const auto& [width, height, printedWidth, printedHeight] : cases) {
        const tPrintedSize size = PrintedSizeOf(width, height, false);
        CAPTURE(width);
        CHECK(size.width == printedWidth);
        CHECK(size.height == printedHeight);
    }
    // With true there is room for the full factor of three.
    CHECK(PrintedSizeOf(800, 480, true).width == 2400);
}

TEST_CASE("an empty page isn't ended") {
    // NewPage tells whether it has ended a page, and does so only if something was printed since
    // the last one. The 80 line ends spill over by themselves, which makes three pages with the
    // first.
    cPage page({}, false);
    CHECK_FALSE(page.NewPage());
    CHECK(page.PrintText("first\n"));
    CHECK(page.NewPage());
    CHECK_FALSE(page.NewPage());
    CHECK(page.PrintText(std::string(80, '\n')));  // more lines than a page has
    CHECK(page.Finish().find("/Count 3\n") != std::string::npos);
}

TEST_CASE("printers are named by as much as isn't usual") {
    // Fills in what a text leaves out; a lone slash counts as no path.
    const tPrinterUrl usual{.port = 631, .path = "/ipp/print"};
    const struct {
        const char* text;
        const char* host;  // null: no address
        int port;
        const char* path;
    } cases[] = {
        {"ipp://10.0.0.7:8631/queue/a", "10.0.0.7", 8631, "/queue/a"},
        {"printer", "printer", 631, "/ipp/print"},
        {"ipp://printer/", "printer", 631, "/ipp/print"},
        {"printer:99999", nullptr, 0, nullptr},
        {"printer:x", nullptr, 0, nullptr},
        {"ipp:///a", nullptr, 0, nullptr},
    };
    for (const auto& [text, host, port, path] : cases) {
        CAPTURE(text);
        const auto url = ParsePrinterUrl(text, usual);
        REQUIRE(url.has_value() == (host != nullptr));
        if (!url) continue;
        CHECK(url->host == host);
        CHECK(url->port == port);
        CHECK(url->path == path);
    }
}
