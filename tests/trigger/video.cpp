/*
 * Feeds video signals of several standards into channel 2 and checks at which lines of the frame
 * the TV trigger fires. A table row gives the signal, the trigger settings and the places
 * expected; the loop plugs the signal in, applies a fresh setup, arms six times across a frame and
 * compares. A last part folds the triggers onto a single line to check the mode that takes all
 * lines, with and without raw mode.
 */
#include <doctest/doctest.h>

#include <string>

#include "tests/trigger/triggering_instrument.h"

using namespace orvista;

namespace {

struct tCase {
    std::string signal;
    double framesPerSecond;
    int lines;
    eTvStandard standard;
    eTvMode mode;
    int line;
    std::vector<double> expected;  // lines after the frame's beginning
    eSlope polarity = eSlope::negative;
};

}  // namespace

TEST_CASE("TV triggers come at the lines and fields of each standard") {
    using enum eTvStandard;
    using enum eTvMode;
    constexpr double ntscRate = 30000.0 / 1001;
    // A field's trigger comes at the end of the first long pulse: half a line after its start, less a pulse.
    constexpr double ntscPulse = 0.5 - 4.7e-6 * ntscRate * 525, palPulse = 0.5 - 4.7e-6 * 25 * 625;
    const tCase cases[] = {
        {"ntsc", ntscRate, 525, ntsc, lineField1, 10, {9}},
        {"ntsc", ntscRate, 525, ntsc, lineField1, 3, {2}},
        {"ntsc", ntscRate, 525, ntsc, lineField2, 20, {282}},
        {"ntsc", ntscRate, 525, ntsc, lineAlternate, 15, {14, 277}},
        {"ntsc", ntscRate, 525, ntsc, field1, 1, {3 + ntscPulse}},
        {"ntsc", ntscRate, 525, ntsc, allFields, 1, {3 + ntscPulse, 265.5 + ntscPulse}},
        {"ntsc sync=positive vpp=0.2 offset=0.5", ntscRate, 525, ntsc, lineField1, 100, {99}, eSlope::positive},
        {"ntsc", ntscRate, 525, ntsc, lineField1, 100, {}, eSlope::positive},
        {"pal", 25, 625, pal, lineField1, 1, {0}},
        {"pal", 25, 625, secam, lineField2, 400, {399}},
        {"pal", 25, 625, pal, lineAlternate, 100, {99, 412}},
        {"pal", 25, 625, pal, field2, 1, {312.5 + palPulse}},
        {"pal", 25, 625, p720at50, allLines, 1, {}},
        {"pal-m", ntscRate, 525, palM, lineField2, 300, {299}},
        // The third pulse of any kind after one of more than 20 us.
        {"ntsc", ntscRate, 525, generic, lineField1, 3, {4.5, 267}},
        {"480p60", 2 * ntscRate, 525, p480at60, line, 5, {4}},
        {"567p50", 50, 625, p567at50, line, 625, {624}},
        {"720p60", 60, 750, p720at60, line, 400, {399}},
        {"1080p24", 24, 1125, p1080at24, line, 1, {0}},
        {"1080p60", 60, 1125, p1080at60, line, 1125, {1124}},
        {"1080i50", 25, 1125, i1080at50, line, 600, {599}},
        {"1080i60", 30, 1125, i1080at60, allFields, 1, {0.5 - 0.59e-6 * 33750, 563 - 0.59e-6 * 33750}},
    };
    tTriggeringInstrument instrument;
    ChanFrontEnd(eChanId::ch2).mRange = 8 * 0.14;
    ChanFrontEnd(eChanId::ch2).mTrigLevel = -0.15;
    SetChanYScale(ChanFrontEnd(eChanId::ch2));
    for (const tCase& c : cases) {
        const std::string name =
            c.signal + " mode " + std::to_string(static_cast<int>(c.mode)) + " line " + std::to_string(c.line);
        CAPTURE(name);
        REQUIRE(instrument.Run("input ch2 video " + c.signal) == "ok");
        tTrigSetup setup;
        setup.mode = eTrigMode::tv;
        setup.tvSrc = eChanId::ch2;
        setup.tvPolarity = c.polarity;
        setup.tvStd = c.standard;
        setup.tvMode = c.mode;
        // The generic row's number counts pulses instead of lines. Its first long pulse ends at
        // 3.43, the next ones begin at 3.5, 4 and 4.5, and the third is the one expected.
        setup.tvLine = setup.tvGenEdge = c.line;
        setup.tvGenTime = 20e-6;
        TrigDriver().Apply(setup);
        const double frame = 1 / c.framesPerSecond, lineTime = frame / c.lines * 1e9;
        // The period is the frame here, so the six arms lie a sixth of a frame apart and both
        // fields get their turn.
        const std::vector<double> triggers = instrument.Triggers(6, frame);
        CHECK(triggers.empty() == c.expected.empty());
        std::vector<bool> seen(c.expected.size());
        for (const double trigger : triggers) {
            CAPTURE(trigger / lineTime);
            bool known = false;
            for (std::size_t i = 0; i < c.expected.size(); ++i) {
                // The remainder is signed and wraps at the frame's end: with PAL's 40 ms frame, a
                // trigger at 39999995 ns is -5 ns from place 0, not a whole frame away.
                const double distance = std::remainder(trigger - c.expected[i] * lineTime, frame * 1e9);
                if (std::abs(distance) > 10) continue;
                known = seen[i] = true;
            }
            CHECK(known);
        }
        // A trigger that kept to one field would pass the check above, but leave the other field's
        // place unseen.
        for (std::size_t i = 0; i < seen.size(); ++i) CHECK(seen[i]);
    }

    // Every line.
    REQUIRE(instrument.Run("input ch2 video ntsc") == "ok");
    tTrigSetup setup;
    setup.mode = eTrigMode::tv;
    setup.tvSrc = eChanId::ch2;
    setup.tvMode = allLines;
    // In seconds, unlike the loop's line time, which is in ns.
    const double lineTime = 1 / ntscRate / 525;
    for (const bool raw : {false, true}) {  // raw: the trigger level separates the pulses
        setup.tvRawMode = raw;
        TrigDriver().Apply(setup);
        const std::vector<double> triggers = instrument.Triggers(6, lineTime);
        CAPTURE(raw);
        // Needed because the loop below would pass with no triggers at all.
        REQUIRE(triggers.size() == 6);
        for (const double trigger : triggers) CHECK(std::abs(std::remainder(trigger, lineTime * 1e9)) < 10);
    }
}
