#include "remote/commands/command_tree.h"

#include <algorithm>
#include <stdexcept>

#include "remote/engine/keywords.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

// Keywords that carry a number: "<n>" in a header. The value of a number counts from the first one's.
struct tSuffixFamily {
    std::string_view keyword;
    int first, last;
    int value;                 // -1: the numbers are only spellings of the same thing
    bool alsoWithout = false;  // the keyword alone means the first one
    int (*count)() = nullptr;  // that this instrument has
};
constexpr tSuffixFamily families[] = {
    {"BIT", 0, 15, 0},
    {"BUS", 1, 2, 0},
    {"CH", 1, 4, 0},
    {"CHANnel", 1, 4, 0},
    {"DIGital", 0, 15, 0},
    {"EDGE", 1, 2, 1},
    {"FUNCtion", 1, 2, -1, true},
    {"INPUT", 1, 2, 0},
    {"MEAS", 1, 4, 1},
    {"PATTern", 1, 2, 1},
    {"REF", 1, 4, 8},
    {"SBUS", 1, 2, 0, true, [] { return PlatformProfile().serialBuses; }},
    {"WMEMory", 1, 4, 0},
};

const tSuffixFamily& FamilyOf(std::string_view keyword) {
    const auto* family = std::ranges::find(families, keyword, &tSuffixFamily::keyword);
    if (family == std::end(families)) throw std::invalid_argument("no numbers are known for " + std::string(keyword));
    return *family;
}

// Takes the text up to one of the delimiters out of `rest`; the delimiter stays.
std::string_view TakeUntil(std::string_view& rest, std::string_view delimiters) {
    const std::string_view taken = rest.substr(0, rest.find_first_of(delimiters));
    rest.remove_prefix(taken.size());
    return taken;
}

void Push(tHeaderPath& path, std::int16_t suffix) {
    if (suffix >= 0 && path.suffixCount < tParsedCommand::maxSuffixes) path.suffixes[path.suffixCount++] = suffix;
}

}  // namespace

std::string ShortHeader(std::string_view header, const std::string& number) {
    std::string text;
    bool isLeftOut = false;  // a default keyword, or another name for the same
    for (std::size_t i = 0; i < header.size(); ++i) {
        if (header[i] == '[' || header[i] == '|') isLeftOut = true;
        if (header[i] == ']' || header[i] == ':') isLeftOut = isLeftOut && i > 0 && header[i - 1] == '[';
        if (header.substr(i, 3) == "<n>") {
            text += number;
            i += 2;
        } else if (!isLeftOut && header[i] != ']' && IsInShortForm(header[i])) {
            text += header[i];
        }
    }
    return text;
}

cCommandTree::cCommandTree(std::span<const Table> tables) : mNodes(2) {
    for (const Table table : tables) {
        for (const CommandRow& row : table) {
            try {
                AddRow(row);
            } catch (const std::invalid_argument& error) {
                throw std::invalid_argument(std::string("Command ") + row.header + ": " + error.what());
            }
        }
    }
}

void cCommandTree::AddRow(const CommandRow& row) {
    std::string_view rest = row.header;
    int node = rest.starts_with('*') ? commonRoot : mainRoot;
    int element = none;
    while (!rest.empty()) {
        const bool isDefault = rest.front() == '[';
        rest.remove_prefix(isDefault ? 2 : 1);  // "[:", ":" or "*"
        if (element != none) {
            if (mElements[element].child == none) mElements[element].child = AddNode();
            node = mElements[element].child;
        }
        element = AddSegment(node, TakeUntil(rest, isDefault ? "]" : "[:"), isDefault);
        if (isDefault) rest.remove_prefix(1);
    }
    if (element == none) throw std::invalid_argument("no keyword");
    const auto place = [](const CommandForm*& slot, const CommandForm& form) {
        if (form.kind == CommandForm::eKind::none) return;
        int parameters = 0;
        for (const Parameter& parameter : form.UsedParameters()) parameters += parameter.count;
        if (parameters > tParsedCommand::maxParameters) throw std::invalid_argument("too many parameters");
        if (slot) throw std::invalid_argument("stands twice");
        slot = &form;
    };
    place(mElements[element].command, row.command);
    place(mElements[element].query, row.query);
}

int cCommandTree::AddSegment(int node, std::string_view segment, bool isDefault) {
    const std::vector<tSpelling> spellings = SpellingsOf(segment);
    int element = none;
    for (const tSpelling& spelling : spellings) {
        const tKeyword* known = FindKeyword(node, spelling.text);
        if (!known) continue;
        if (element != none && element != known->element) {
            throw std::invalid_argument(spelling.text + " means two things");
        }
        element = known->element;
    }
    if (element == none) {
        element = static_cast<int>(mElements.size());
        mElements.emplace_back();
    }
    std::vector<tKeyword>& keywords = mNodes[node].keywords;
    for (const tSpelling& spelling : spellings) {
        if (FindKeyword(node, spelling.text)) continue;
        const auto place = std::ranges::lower_bound(keywords, spelling.text, {}, &tKeyword::text);
        keywords.insert(place, {spelling.text, element, spelling.suffix, spelling.count});
    }
    if (isDefault) {
        int& defaultElement = mNodes[node].defaultElement;
        if (defaultElement != none && defaultElement != element) {
            throw std::invalid_argument(std::string(segment) + " is a second default keyword");
        }
        defaultElement = element;
        mNodes[node].defaultSuffix = spellings.front().suffix;
    }
    return element;
}

int cCommandTree::AddNode() {
    mNodes.emplace_back();
    return static_cast<int>(mNodes.size()) - 1;
}

std::vector<cCommandTree::tSpelling> cCommandTree::SpellingsOf(std::string_view segment) {
    std::vector<tSpelling> spellings;
    const auto add = [&spellings](std::string_view keyword, const std::string& number, int suffix,
                                  int (*count)() = nullptr) {
        std::string shortForm, longForm;
        for (char c : keyword) {
            if (IsInShortForm(c)) shortForm += c;
            longForm += UpperCase(c);
        }
        spellings.push_back({shortForm + number, static_cast<std::int16_t>(suffix), count});
        if (longForm != shortForm) spellings.push_back({longForm + number, static_cast<std::int16_t>(suffix), count});
    };
    while (!segment.empty()) {
        std::string_view keyword = TakeUntil(segment, "|");
        segment.remove_prefix(segment.empty() ? 0 : 1);
        if (!keyword.ends_with("<n>")) {
            add(keyword, {}, noSuffix);
            continue;
        }
        keyword.remove_suffix(3);
        const tSuffixFamily& family = FamilyOf(keyword);
        if (family.alsoWithout) add(keyword, {}, family.value);
        for (int n = family.first; n <= family.last; ++n) {
            add(keyword, std::to_string(n), family.value < 0 ? noSuffix : family.value + n - family.first,
                family.count);
        }
    }
    return spellings;
}

const cCommandTree::tKeyword* cCommandTree::FindKeyword(int node, std::string_view text) const {
    const std::vector<tKeyword>& keywords = mNodes[node].keywords;
    const auto found = std::ranges::lower_bound(keywords, text, {}, &tKeyword::text);
    return found != keywords.end() && found->text == text ? &*found : nullptr;
}

int cCommandTree::FindBelow(tHeaderPath& path, std::string_view keyword) const {
    const int suffixCount = path.suffixCount;
    for (int node = path.node; node != none;) {
        if (const tKeyword* found = FindKeyword(node, keyword)) {
            Push(path, found->suffix);
            path.isMissing |= found->count && found->suffix >= found->count();
            return found->element;
        }
        Push(path, mNodes[node].defaultSuffix);
        const int element = mNodes[node].defaultElement;
        node = element == none ? none : mElements[element].child;
    }
    path.suffixCount = suffixCount;
    return none;
}

int cCommandTree::FindElement(tHeaderPath& path, std::string_view keyword) const {
    const int element = FindBelow(path, keyword);
    if (element != none || !keyword.ends_with('1')) return element;
    // Where there is only one, it may be called number 1.
    keyword.remove_suffix(1);
    if (keyword.empty() || (keyword.back() >= '0' && keyword.back() <= '9')) return none;
    return FindBelow(path, keyword);
}

const CommandForm* cCommandTree::FindForm(int element, bool isQuery, tHeaderPath& path) const {
    while (element != none) {
        const tElement& place = mElements[element];
        if (const CommandForm* form = isQuery ? place.query : place.command) return form;
        if (place.child == none) break;
        Push(path, mNodes[place.child].defaultSuffix);
        element = mNodes[place.child].defaultElement;
    }
    return nullptr;
}

}  // namespace orvista
