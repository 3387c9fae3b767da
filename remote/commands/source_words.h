/*
 * Tables that turn a signal's keyword into its number, made so that they can be put together at
 * compile time. Several words may share a number, as FUNCtion, FUNCtion1 and MATH share 25. The
 * trigger commands cast such numbers to eChanId, so they have to stay equal to its values.
 */
#pragma once

// The words for signals that commands take, by kind. A command's own table joins those that it knows.

#include <algorithm>
#include <array>

#include "controls/signal_sources.h"
#include "remote/engine/parameters.h"

namespace orvista::rows {

// The size is the sum of the sizes, and copying goes from left to right, each table where the one
// before ended: 4 channel words and 4 analog ones give 8, the channels first.
template <std::size_t... counts>
constexpr auto Join(const std::array<Word, counts>&... kinds) {
    std::array<Word, (counts + ...)> all{};
    auto end = all.begin();
    ((end = std::copy(kinds.begin(), kinds.end(), end)), ...);
    return all;
}

// clang-format off
inline constexpr auto channelWords = std::to_array<Word>({
    {"CHANnel1", 0}, {"CHANnel2", 1}, {"CHANnel3", 2}, {"CHANnel4", 3},
});
inline constexpr auto analogWords = Join(channelWords, std::to_array<Word>({
    {"ANALog1", 0}, {"ANALog2", 1}, {"ANALog3", 2}, {"ANALog4", 3},
}));
inline constexpr auto externalWord = std::to_array<Word>({{"EXTernal", 4}});
inline constexpr auto digitalWords = std::to_array<Word>({
    {"DIGital0", 9}, {"DIGital1", 10}, {"DIGital2", 11}, {"DIGital3", 12},
    {"DIGital4", 13}, {"DIGital5", 14}, {"DIGital6", 15}, {"DIGital7", 16},
    {"DIGital8", 17}, {"DIGital9", 18}, {"DIGital10", 19}, {"DIGital11", 20},
    {"DIGital12", 21}, {"DIGital13", 22}, {"DIGital14", 23}, {"DIGital15", 24},
});
inline constexpr auto functionWords = std::to_array<Word>({
    {"FUNCtion", 25}, {"FUNCtion1", 25}, {"MATH", 25}, {"FUNCtion2", 26},
});
inline constexpr auto memoryWords = std::to_array<Word>({
    {"WMEMory1", 35}, {"WMEMory2", 36}, {"WMEMory3", 37}, {"WMEMory4", 38},
});
inline constexpr auto noSourceWord = std::to_array<Word>({{"NONE", -1}});
// clang-format on

}  // namespace orvista::rows
