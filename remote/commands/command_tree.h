#pragma once

#include <array>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "remote/commands/command_row.h"
#include "remote/engine/remote_call.h"

namespace orvista {

// Where in the tree a header has come to, and what the numbers in its keywords stand for.
struct tHeaderPath {
    int node = 0;
    int suffixCount = 0;
    std::array<std::int16_t, tParsedCommand::maxSuffixes> suffixes{};
    bool isMissing = false;  // a number that this instrument doesn't have
};

// A row's header as programs write it, in short: ":CHAN2:PROB:HEAD" of ":CHANnel<n>:PROBe:HEAD[:TYPE]".
std::string ShortHeader(std::string_view header, const std::string& number);

// The keywords of one language, made from its command rows at start. A row that can't be right throws an
// std::invalid_argument that names it: a keyword that means two things, a header that stands twice, an unknown family.
class cCommandTree {
public:
    using Table = std::span<const CommandRow>;
    static constexpr int none = -1;

    explicit cCommandTree(std::span<const Table> tables);
    cCommandTree(std::initializer_list<Table> tables) : cCommandTree(std::span(tables.begin(), tables.size())) {}

    static constexpr int mainRoot = 0;    // headers that begin with ":"
    static constexpr int commonRoot = 1;  // headers that begin with "*"

    // Looks an upper-case keyword up, below the path and in its default keywords. Adds what the keywords on the way
    // stand for, but doesn't move the path. The result is an element, or none.
    int FindElement(tHeaderPath& path, std::string_view keyword) const;
    // The node below an element, or none.
    int ChildOf(int element) const { return mElements[element].child; }
    // The element's command or query, or the first one among its default keywords. Null for a form that doesn't exist.
    const CommandForm* FindForm(int element, bool isQuery, tHeaderPath& path) const;

private:
    static constexpr std::int16_t noSuffix = -1;

    struct tKeyword {
        std::string text;  // one spelling, in upper case
        int element;
        std::int16_t suffix;
        int (*count)();  // of the family, on this instrument; null: whoever is named says it
    };
    struct tNode {
        std::vector<tKeyword> keywords{};  // sorted by text
        int defaultElement = none;
        std::int16_t defaultSuffix = noSuffix;
    };
    struct tElement {
        int child = none;
        const CommandForm* command = nullptr;
        const CommandForm* query = nullptr;
    };
    struct tSpelling {
        std::string text;
        std::int16_t suffix;
        int (*count)() = nullptr;
    };

    void AddRow(const CommandRow& row);
    int AddSegment(int node, std::string_view segment, bool isDefault);
    int AddNode();
    static std::vector<tSpelling> SpellingsOf(std::string_view segment);
    const tKeyword* FindKeyword(int node, std::string_view text) const;
    int FindBelow(tHeaderPath& path, std::string_view keyword) const;

    std::vector<tNode> mNodes;
    std::vector<tElement> mElements;
};

}  // namespace orvista
