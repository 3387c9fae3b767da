/*
 * Checks which of a converter chip's slices sample which channel. Each slice first sends its own
 * number, then the chips go back to normal and one input at a time gets a voltage. The two
 * captures are compared sample by sample, which works because both begin at the same slice.
 */
#include <doctest/doctest.h>

#include <cstdlib>

#include "hardware/frontend/converter_chip.h"
#include "tests/frontend/front_end_board.h"

using namespace orvista;

TEST_CASE("a chip's slices sample in turn, each its own channel") {
    const struct {
        const char* model;
        cSourceSet on;
    } cases[] = {
        {"model brask", {eChanId::ch1, eChanId::ch4}},
        {"model brask", kAnalogSources},
        {"model tarnik channels=2", {eChanId::ch2}},
        {"model entry", {eChanId::ch2, eChanId::ch3}},
        {"model entry", kAnalogSources},
        {"model entry channels=2", {eChanId::ch1, eChanId::ch2}},
    };
    for (const auto& [model, on] : cases) {
        CAPTURE(model);
        tFrontEndBoard instrument(model);
        instrument.Run("input ch2 open");
        Zirra().ApplyChannels(on);
        for (int chip = 0; chip < Zirra().ChipCount(); ++chip) {
            Zirra().ProgramSliceId();
            const std::vector<std::uint8_t> slices = Zirra().Capture(chip, 320);
            // Slice numbers wrap at 32: a capture that begins with 30 goes on with 31, 0, 1.
            for (std::size_t i = 0; i < slices.size(); ++i) CHECK(slices[i] == (slices[0] + i) % 32);
            Zirra().ProgramChips();
            for (const eChanId channel : on) {
                CAPTURE(channel);
                const std::string input = "input ch" + std::to_string(Number(channel) + 1);
                instrument.Run(input + " dc offset=2");  // two divisions
                const std::vector<std::uint8_t> codes = Zirra().Capture(chip, slices.size());
                instrument.Run(input + " open");
                const tSampleTurn turn = Zirra().TurnOf(channel);
                for (std::size_t i = 0; i < codes.size(); ++i) {
                    const bool isOwn = turn.chip == chip && slices[i] % turn.step == turn.first;
                    // A division is 25 codes, so two of them above the middle of 128 give 178;
                    // samples of another channel or chip have to stay at 128.
                    CHECK(std::abs(codes[i] - (isOwn ? 178 : 128)) < 5);
                }
            }
        }
    }
}
