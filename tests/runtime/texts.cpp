/*
 * Checks the text helpers against small tables of input and result, with the edges of length,
 * emptiness and separators.
 */
#include <doctest/doctest.h>

#include "runtime/text_utilities.h"

using namespace orvista;

TEST_CASE("Numbers at the end of a name count on") {
    const struct {
        const char* from;
        // A result that would be longer leaves the text as it was: "run99" with 5 would need the 6
        // characters of "run100". Spaces after the number stay.
        std::size_t maxLength;
        const char* to;
    } cases[] = {
        {"run199", 10, "run200"}, {"run99", 10, "run100"}, {"run99", 5, "run99"}, {"run", 10, "run"}, {"", 10, ""},
        {"7 ", 5, "8 "},
    };
    for (const auto& c : cases) {
        std::string text = c.from;
        IncrementTextNumber(text, c.maxLength);
        CHECK(text == c.to);
    }
}

TEST_CASE("Texts compare, split and trim") {
    CHECK(StrCaseCmp("Setup_1", "sETUP_1") == 0);
    CHECK(StrCaseCmp("setup", "setup_1") < 0);
    CHECK(StrNCaseCmp("abcd", "ABCE", 3) == 0);
    CHECK(SplitFields("a,,b", ",") == std::vector<std::string>{"a", "", "b"});
    // Each character of the second argument separates by itself, not the pair as a whole.
    CHECK(SplitSkipEmpty("a, ,b ", ", ") == std::vector<std::string>{"a", "b"});
    std::string text = "xxaxx";
    TrimChar(text, eTrimSide::end, 'x');
    CHECK(text == "xxa");
    text = "xxx";
    TrimChar(text, eTrimSide::both, 'x');
    CHECK(text.empty());
}
