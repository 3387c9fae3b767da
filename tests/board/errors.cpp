// A board that differs from its model: what the command takes, and that the front end follows.

#include "board/errors.h"

#include <doctest/doctest.h>

#include "board/analog_front_end.h"

using namespace board;

namespace {

struct DriftingBoard {
    Board board;
    AnalogFrontEnd& frontEnd;

    explicit DriftingBoard(Platform platform = Platform::brask)
        : board(Model{platform}), frontEnd(board.Get<AnalogFrontEnd>()) {
        board.SetClockSpeed(0);
    }
    ChannelRecipe After(const std::string& line, int channel = 0) {
        CHECK(board.Run(line) == "ok");
        return frontEnd.Recipe(channel);
    }
};

}  // namespace

TEST_CASE("errors move the channel that they name, add up, and go away again") {
    DriftingBoard drifting;
    const ChannelRecipe exact = drifting.frontEnd.Recipe(1);
    CHECK(drifting.After("errors ch2 gain=3", 1).gain == doctest::Approx(1.03 * exact.gain));
    const ChannelRecipe both = drifting.After("errors ch2 offset=-12", 1);
    CHECK(both.gain == doctest::Approx(1.03 * exact.gain));
    CHECK(both.zero - 128 == doctest::Approx(1.03 * (exact.zero - 128 - 0.012 * exact.gain)));
    CHECK(drifting.frontEnd.Recipe(0).gain == exact.gain);
    CHECK(drifting.board.Run("status").find("errors=set ch2.gain=3 ch2.offset=-12") != std::string::npos);
    const ChannelRecipe again = drifting.After("errors none", 1);
    CHECK(again.gain == exact.gain);
    CHECK(again.zero == exact.zero);
}

TEST_CASE("a seed draws within the model's limits, and always the same") {
    for (const auto& [platform, percent] : {std::pair{Platform::brask, 3.0}, {Platform::tarnik, 1.0}}) {
        DriftingBoard drifting(platform);
        const double exact = drifting.frontEnd.Recipe(0).gain;
        double least = 0, most = 0;
        for (int seed = 0; seed < 200; ++seed) {
            const double off = 100 * (drifting.After("errors seed=" + std::to_string(seed)).gain / exact - 1);
            least = std::min(least, off);
            most = std::max(most, off);
        }
        CHECK(most == doctest::Approx(percent).epsilon(0.1));
        CHECK(least == doctest::Approx(-percent).epsilon(0.1));
        CHECK(drifting.After("errors seed=5").gain == DriftingBoard(platform).After("errors seed=5").gain);
    }
}

TEST_CASE("a wrong line of errors is refused with what is right") {
    DriftingBoard drifting;
    for (const char* line : {"errors", "errors ch5 gain=3", "errors ch1", "errors ch1 seed=3", "errors gain=3",
                             "errors none ch1", "errors seed=1.5", "errors ch1 gain=x"}) {
        CAPTURE(line);
        const std::string answer = drifting.board.Run(line);
        CHECK(answer.starts_with("error: "));
        CHECK(answer.find("Right is: errors seed=7") != std::string::npos);
        CHECK(drifting.board.Run("status").find("errors=none") != std::string::npos);
    }
}
