#pragma once

// The controls of the old binary setups, and what they have become.

#include <array>
#include <cstdint>
#include <span>

namespace orvista::converter {

// The names of the values 0, 1, 2 and so on, with a blank between them, and that of -1.
struct tWords {
    const char* fromZero;
    const char* ofMinusOne = nullptr;
};

enum class eStored : std::uint8_t { byte, int16, int32, uint32, real, text, pattern, widePattern };

// How an old control is written.
enum class eForm : std::uint8_t {
    value,
    list,
    busValue,     // the same for each of the four buses
    joinedLists,  // its list and that of another control
    oneEach,      // its first value, and its second one under the name with a 2
    partOfAnother,
    timeMode,
    trigMode,
    edgeSource,
    patternQualifier,
    pattern,  // with the mask, which follows it
    busPattern,
    timedPattern,
    edgePattern,
    decodeMode,
};

struct tOldControl {
    int index;
    const char* name;  // behind the prefix of its group
    eStored stored;
    eForm form;
    const tWords* words = nullptr;
    bool isList = false;  // as a record; nothing in the file tells it
    int other = 0;        // that a list is joined with
};

struct tOldGroup {
    int controls = 0;  // with those that have no successor
    std::span<const tOldControl> rows;
    const char* prefix = "";
};

extern const std::array<tOldGroup, 25> oldGroups;

namespace group {
constexpr int timeBase = 1, trigger = 2, digital = 7, acquisition = 16;
}

}  // namespace orvista::converter
