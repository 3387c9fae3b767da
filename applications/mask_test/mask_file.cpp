/*
 * Turns masks into text and back, and checks the remote commands that such a text may carry.
 * Reading goes line by line: cReader checks the identifier, takes the title, finds the setup
 * section, whose beginning limits the search for regions, and then collects the regions. A faulty
 * region is left out while the others are kept, and one faulty line is remembered for the user.
 * The setup lines are only collected here; IsMaskSetup judges one of them at a time.
 */
#include "applications/mask_test/mask_file.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <utility>

#include "runtime/text_utilities.h"

namespace orvista {
namespace {

constexpr std::string_view identifier = "MASK_FILE_R93ZZ", blanks = " \t\r\n", separators = " \t,\r\n";

// --- Writing

std::string Coordinate(double value) {
    // The two ends are exact marker values, not heights, so they are compared for equality and
    // written as words that ReadCoordinate knows. Other values are clamped so that their digits
    // fit into the buffer: -1e9 takes 15 characters.
    if (value == kMaskTop) return "   MAX";
    if (value == kMaskBottom) return "   MIN";
    char text[40];
    std::snprintf(text, sizeof text, "% 6.3f", std::clamp(value, -1e9, 1e9));
    return text;
}

// On one line: a line break would begin another section.
std::string OneLine(std::string text) {
    // The comparison is unsigned so that bytes from 0x80 on, as in UTF-8, are kept. A blank title
    // is replaced because the reader skips blank lines and would take the first region's header
    // for the title.
    std::ranges::replace_if(
        text, [](char c) { return static_cast<unsigned char>(c) < ' ' || c == 0x7F; }, ' ');
    return text.find_first_not_of(' ') == text.npos ? "Mask" : text;
}

// --- Reading

bool Contains(std::string_view line, std::string_view word) {
    const auto same = [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); };
    return std::search(line.begin(), line.end(), word.begin(), word.end(), same) != line.end();
}

// The lines are views into the text, which must outlive them. A line ends at its first carriage
// return, and a line break at the very end adds no empty line: "a\r\n" gives just "a".
std::vector<std::string_view> SplitLines(std::string_view text) {
    std::vector<std::string_view> lines;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find('\n'), text.size());
        std::string_view line = text.substr(0, end);
        lines.push_back(line.substr(0, std::min(line.find('\r'), line.size())));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return lines;
}

// The next word of a line, without comments; empty at its end.
std::string_view NextWord(std::string_view& line) {
    for (;;) {
        line.remove_prefix(std::min(line.find_first_not_of(separators), line.size()));
        if (line.starts_with("//")) return line = {};
        if (!line.starts_with("/*")) break;
        const std::size_t end = line.find("*/", 2);
        line.remove_prefix(end == line.npos ? line.size() : end + 2);
    }
    const std::size_t end = std::min(line.find_first_of(" \t,\r\n/", 1), line.size());
    const std::string_view word = line.substr(0, end);
    line.remove_prefix(end);
    return word;
}

// from_chars refuses a leading plus, so it is removed first. A number at the beginning is enough:
// "0.5V" reads as 0.5. Infinity, NaN and overflow don't count as numbers, and without MAX or MIN
// in the word there is no value.
std::optional<double> ReadCoordinate(std::string_view word) {
    if (word.starts_with('+')) word.remove_prefix(1);
    double value = 0;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
    if (error == std::errc() && end != word.data() && std::isfinite(value)) return value;
    if (Contains(word, "MAX")) return kMaskTop;
    return Contains(word, "MIN") ? std::optional(kMaskBottom) : std::nullopt;
}

std::optional<int> ReadCount(std::string_view line) {
    const std::string_view word = NextWord(line);
    int value = 0;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
    return error == std::errc() && end == word.data() + word.size() ? std::optional(value) : std::nullopt;
}

// The whole line is searched, comments included, because WriteMaskFile puts these words into a
// comment.
bool IsHeader(std::string_view line) {
    return Contains(line, "Region Number") || Contains(line, "Middle Polygon") || Contains(line, "Polygon Number");
}

// Good for one Read, which moves the mask out. The lines point into the caller's text, but the
// title and the setup are copied, so the result doesn't depend on it.
class cReader {
public:
    explicit cReader(std::string_view text) : mLines(SplitLines(text)) {}

    tMaskReading Read() {
        if (mLines.empty() || !Contains(mLines[0], identifier)) return Fail(0);
        std::size_t line = 1;
        while (line < mLines.size() && IsBlank(line)) ++line;
        if (line == mLines.size()) return Fail(line);
        mMask.title = mLines[line];
        TrimChar(mMask.title, eTrimSide::both, ' ');
        // This must come before ReadRegions, which stops at the mEnd that is found here.
        FindSetup(line + 1);
        ReadRegions(line + 1);
        if (mMask.regions.empty()) return Fail(mEnd);
        PutTopFirst();
        return {std::move(mMask), mFaultyLine};
    }

private:
    bool IsBlank(std::size_t line) const { return mLines[line].find_first_not_of(blanks) == std::string_view::npos; }
    void Note(std::size_t line) {
        if (mFaultyLine == 0) mFaultyLine = static_cast<int>(line) + 1;
    }
    tMaskReading Fail(std::size_t line) {
        Note(line);
        return {{}, mFaultyLine};
    }

    void FindSetup(std::size_t line) {
        mEnd = mLines.size();
        std::size_t stop = 0;
        for (; line < mLines.size(); ++line) {
            // Looked for first, since "end_setup" contains "setup", too. With "setup" at index 10
            // and "end_setup" at 13, the lines at 11 and 12 are kept, numbered 12 and 13. If
            // either is missing, nothing is kept, but the regions are still read.
            if (Contains(mLines[line], "end_setup")) {
                stop = line;
                break;
            }
            if (mEnd == mLines.size() && Contains(mLines[line], "setup")) mEnd = line;
        }
        if ((stop != 0) != (mEnd != mLines.size())) Note(mLines.size());  // it has no end, or no beginning
        for (std::size_t i = mEnd + 1; i < stop; ++i)
            if (!IsBlank(i)) mMask.setup.push_back({static_cast<int>(i) + 1, std::string(mLines[i])});
    }

    void ReadRegions(std::size_t line) {
        while (line < mEnd) {
            const std::size_t header = line++;
            if (!IsHeader(mLines[header])) continue;
            const std::optional<int> number = ReadCount(mLines[header]);
            // Numbers are 1 to 8 in the file and 0 to 7 inside. Of two regions with the same
            // number the first one stays. The points of a refused region pass by as lines that
            // aren't headers.
            if (!number || *number < 1 || *number > kMaskRegions || Has(*number - 1)) {
                Note(header);
                continue;
            }
            line = ReadRegion(*number - 1, line);
        }
    }
    bool Has(int number) const {
        return std::ranges::find(mMask.regions, number, &tMaskRegion::number) != mMask.regions.end();
    }

    // Returns the line behind it.
    std::size_t ReadRegion(int number, std::size_t line) {
        const std::optional<int> count =
            line < mEnd && Contains(mLines[line], "of vertices") ? ReadCount(mLines[line]) : std::nullopt;
        if (!count || *count < 1 || *count > kMaskVertices) return Note(line), line;
        tMaskRegion region{number, {}, {}};
        const std::size_t wanted = static_cast<std::size_t>(*count);
        std::size_t unreadable = 0;
        for (++line; line < mEnd && !IsHeader(mLines[line]); ++line) {
            std::string_view rest = mLines[line];
            const std::string_view first = NextWord(rest);
            const std::optional<double> x = ReadCoordinate(first), y = ReadCoordinate(NextWord(rest));
            // Only remembered for now: a strange line matters if points are missing in the end,
            // and is then the likeliest cause. Blank lines and those with only a comment don't
            // count.
            if ((!x || !y) && !first.empty() && unreadable == 0) unreadable = line;
            if (!x || !y) continue;
            if (region.x.size() == wanted) return Note(line), line;  // too many of them
            region.x.push_back(*x);
            region.y.push_back(*y);
        }
        if (region.x.size() == wanted)
            mMask.regions.push_back(std::move(region));
        else
            Note(unreadable != 0 ? unreadable : line);
        return line;
    }

    // Of an area below and one above, which files may have in either order.
    void PutTopFirst() {
        // cMaskRegions accepts an upper area only as number 0. An area below with 0 and one above
        // with 1 therefore swap numbers; their places in the list stay, as cMaskRegions sorts them
        // anyway.
        if (mMask.regions.size() != 2) return;
        tMaskRegion &first = mMask.regions[0], &second = mMask.regions[1];
        if (first.y[0] == kMaskBottom && second.y[0] == kMaskTop && first.number < second.number)
            std::swap(first.number, second.number);
    }

    std::vector<std::string_view> mLines;
    std::size_t mEnd = 0;  // of the regions
    tMaskFile mMask;
    int mFaultyLine = 0;
};

}  // namespace

// Numbers are written from 1, and the words in the comments are those that the reader searches
// for. The setup section appears only if it has lines.
std::string WriteMaskFile(const tMaskFile& mask) {
    std::string text = std::string(identifier) + "\n\n" + OneLine(mask.title) + "\n";
    for (const tMaskRegion& region : mask.regions) {
        text += "\n/* Region Number */ " + std::to_string(region.number + 1) + "\n/* Number of Vertices */ " +
                std::to_string(region.x.size()) + "\n";
        for (std::size_t i = 0; i < region.x.size(); ++i)
            text += "     " + Coordinate(region.x[i]) + ", " + Coordinate(region.y[i]) + "\n";
    }
    if (mask.setup.empty()) return text;
    text += "\nsetup\n";
    for (const tMaskFile::tSetupLine& line : mask.setup) text += line.commands + "\n";
    return text + "end_setup\n";
}

tMaskReading ReadMaskFile(std::string_view text) {
    return cReader(text).Read();
}

// What stands between quotes is looked at, too: it is better to refuse a strange label than to be talked into a
// command.
bool IsMaskSetup(std::string_view commands) {
    constexpr std::string_view roots[] = {"MTES", "MTEST",   "TIM",  "TIMEBASE", "TRIG", "TRIGGER", "CHAN", "CHANNEL",
                                          "ACQ",  "ACQUIRE", "DISP", "DISPLAY",  "WGEN", "SBUS",    "FUNC", "FUNCTION"};
    // Goes through the units between semicolons. In "TIM:SCAL 1;RANG 2;:TRIG:LEV 0", TIM and TRIG
    // are checked, while RANG stays below TIM. An empty unit is skipped before isFirst is used up,
    // so the first real unit is checked even without a colon.
    for (bool isFirst = true; !commands.empty();) {
        const std::size_t end = std::min(commands.find(';'), commands.size());
        std::string_view unit = commands.substr(0, end);
        commands.remove_prefix(std::min(end + 1, commands.size()));
        // Whatever the parser takes for a blank.
        while (!unit.empty() && static_cast<unsigned char>(unit[0]) <= ' ') unit.remove_prefix(1);
        if (unit.empty()) continue;
        if (unit.starts_with('*')) return false;
        if (!std::exchange(isFirst, false) && !unit.starts_with(':')) continue;  // stays where the one before was
        if (unit.starts_with(':')) unit.remove_prefix(1);
        std::string root;
        // The root ends at the first character that isn't a letter, so "chan1:scal" gives CHAN. It
        // must equal an entry in full: TIMEB is refused, and so is a unit that begins with a
        // digit.
        for (const char letter : unit) {
            if (!std::isalpha(static_cast<unsigned char>(letter))) break;
            root += static_cast<char>(std::toupper(static_cast<unsigned char>(letter)));
        }
        if (std::ranges::find(roots, root) == std::end(roots)) return false;
    }
    return true;
}

}  // namespace orvista
