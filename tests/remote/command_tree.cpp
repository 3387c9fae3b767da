#include <doctest/doctest.h>

#include <stdexcept>

#include "tests/remote/bench_commands.h"

using namespace orvista;
using namespace orvista::rows;

namespace {

Happening run(RemoteCall&) {
    return Happening::success;
}

constexpr CommandRow twice[] = {{":A:B", set(run)}, {":A:B", get(run)}, {":A[:X]:B", set(run)}, {":A:B|C", get(run)}};
constexpr CommandRow unknown[] = {{":NOTHing<n>:B", set(run)}};
constexpr CommandRow ambiguous[] = {{":POWer", set(run)}, {":POINt", set(run)}, {":POINt|POW", get(run)}};
constexpr CommandRow defaults[] = {{":A[:B]", set(run)}, {":A[:C]", get(run)}};

}  // namespace

TEST_CASE("a command table that can't be right stops the start and names the row") {
    const struct {
        std::span<const CommandRow> table;
        const char* message;
    } cases[] = {
        {twice, "Command :A:B|C: stands twice"},
        {unknown, "Command :NOTHing<n>:B: no numbers are known for NOTHing"},
        {ambiguous, "Command :POINt|POW: POW means two things"},
        {defaults, "Command :A[:C]: C is a second default keyword"},
    };
    for (const auto& [table, message] : cases) {
        CAPTURE(message);
        CHECK_THROWS_WITH_AS(cCommandTree({table}), message, std::invalid_argument);
    }
}
