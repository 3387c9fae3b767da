/*
 * Builds a command tree from each of four faulty tables and expects the constructor to throw, with
 * a message that begins with the header of the row at fault.
 */
#include <doctest/doctest.h>

#include <stdexcept>

#include "tests/remote/bench_commands.h"

using namespace orvista;
using namespace orvista::rows;

namespace {

Happening Run(RemoteCall&) {
    return Happening::success;
}

// Rows one and two may share :A:B, as one sets and the other gets. Row four asks for :A:B? again,
// so it is the one named.
constexpr CommandRow twice[] = {{":A:B", Set(Run)}, {":A:B", Get(Run)}, {":A[:X]:B", Set(Run)}, {":A:B|C", Get(Run)}};
constexpr CommandRow unknown[] = {{":NOTHing<n>:B", Set(Run)}};
// POW is the short form of POWer and also a second name of POINt.
constexpr CommandRow ambiguous[] = {{":POWer", Set(Run)}, {":POINt", Set(Run)}, {":POINt|POW", Get(Run)}};
constexpr CommandRow defaults[] = {{":A[:B]", Set(Run)}, {":A[:C]", Get(Run)}};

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
