/*
 * Checks the text form of masks and the statistics of mask tests. A mask goes through
 * WriteMaskFile() and ReadMaskFile() and must come back the same, while texts put together from
 * head and Region() show what the reader keeps of a faulty file and which line it names.
 * IsMaskSetup() decides about whole lines of setup commands. TestsForSigma() and SigmaOf() are
 * checked against fixed numbers.
 */
#include "applications/mask_test/mask_file.h"
#include "applications/mask_test/sigma.h"

#include <doctest/doctest.h>

using namespace orvista;

namespace {

const std::string head = "mask_file_r93zz\n\n  // by hand\n";

std::string Region(const std::string& number, const std::string& count = "3", const std::string& more = "") {
    return "/* Region Number */ " + number + "\n/* Number of Vertices */ " + count +
           "\n 0, MAX\n\n 0.5 /* dent */ 0.25 // comment\n 1,max\n" + more + "\n";
}

}  // namespace

TEST_CASE("A mask file reads back as it was written") {
    // The heights are binary fractions, so the regions can be compared exactly after the way
    // through text. The line break in the title would break the file's lines and comes back as a
    // blank.
    const tMaskFile mask{
        "Eye\nsetup",
        {{0, {0, 0.5, 1}, {kMaskTop, 0.75, kMaskTop}}, {7, {0, 0.5, 1}, {kMaskBottom, -0.125, kMaskBottom}}},
        {{0, ":TIM:SCAL 1"}, {0, ":TRIG:MODE EDGE"}}};
    const tMaskReading read = ReadMaskFile(WriteMaskFile(mask));
    REQUIRE(read.mask);
    CHECK(read.faultyLine == 0);
    CHECK(read.mask->title == "Eye setup");
    CHECK(read.mask->regions == mask.regions);
    REQUIRE(read.mask->setup.size() == 2);
    CHECK(read.mask->setup[1].commands == ":TRIG:MODE EDGE");
}

TEST_CASE("Of a file by hand all sound regions load, and the first faulty line is named") {
    const struct {
        std::string text;
        std::size_t regions;
        int line;
    } files[] = {
        {head + Region("1") + Region("2"), 2, 0},
        {head + Region("1") + Region("9") + Region("3"), 2, 11},
        {head + Region("1") + Region("1"), 1, 11},
        {head + Region("1") + Region("x"), 1, 11},
        {head + Region("2", "4") + Region("3"), 1, 11},
        {head + Region("2", "2") + Region("3"), 1, 9},
        {head + Region("2", "99999999999") + Region("3"), 1, 5},
        {head + Region("1") + "setup\n:TIM:SCAL 1\n", 1, 13},
        {head + Region("0"), 0, 4},
        {head, 0, 4},
        {"MASK_FILE_R93ZZ\n\n", 0, 3},
        {"Eye\n" + Region("1"), 0, 1},
        {"", 0, 1},
    };
    for (const auto& [text, regions, line] : files) {
        CAPTURE(text);
        const tMaskReading read = ReadMaskFile(text);
        // When no region is sound there is no mask at all, which counts as 0 here.
        CHECK((read.mask ? read.mask->regions.size() : 0) == regions);
        CHECK(read.faultyLine == line);
    }
}

TEST_CASE("The setup of a mask file reaches only what belongs to a mask") {
    // REF without a colon stays in the subsystem before it, and the semicolon within the quotes
    // doesn't start a command. Case and a leading colon don't matter.
    for (const char* line : {":TIM:SCAL 1;REF CENT;:CHAN2:LAB \"a; b\"", "trigger:mode edge",
                             ":SBUS1:MODE CAN;:mtest:enab 1", "  :FUNC1:DISP 1;"})
        CHECK_MESSAGE(IsMaskSetup(line), line);
    // One foreign command refuses the whole line, wherever it stands and whatever blank, tab or
    // empty command comes before it. TIMX shows that a name has to match as a whole.
    for (const char* line :
         {":SAVE:IMAG \"x\"", "*RST", ":TIM:SCAL 1;*RST", ":TIM:SCAL 1; :SYST:PRES", "SYST:PRES",
          ":TIM:SCAL 1;\t:DISK:DEL \"x\"", ":CHAN1:LAB \"a;:SYST:PRES\"", ":TIMX:SCAL 1", ";:SYST:PRES"})
        CHECK_MESSAGE(!IsMaskSetup(line), line);
}

TEST_CASE("Sigma tells how rare failures are, and how many tests that takes") {
    // From sigma 8 on the counts exceed 32 bits, hence the 64-bit type.
    const std::pair<double, std::uint64_t> tests[] = {
        {0.1, 1},    {1.1, 2},      {3, 15},          {3.05, 1},           {5, 4299},
        {6, 294319}, {7, 52660508}, {8, 24900406809}, {9, 31383969528714}, {9.3, 321685687669321}};
    for (const auto& [sigma, count] : tests) CHECK(TestsForSigma(sigma) == count);
    // Failures come first, then tests. Without a failure the result is still finite, and when each
    // test fails it is 0.
    CHECK(SigmaOf(0, 741) == 4.5);
    CHECK(SigmaOf(15, 100) == 2.5);
    CHECK(SigmaOf(1, 1) == 0);
}
