#include "old_setup.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <numeric>

#include "progress.h"

namespace orvista::converter {

namespace {

constexpr std::size_t largestBlock = 5120, blockHeader = 8, prefixSize = 10;
constexpr int firstNoGroup = 25, absentGroup = 19;

int Word(std::string_view bytes, std::size_t at) {
    return static_cast<unsigned char>(bytes[at]) << 8 | static_cast<unsigned char>(bytes[at + 1]);
}

// A field of the text header. Empty when there is none.
std::string ReadField(std::istream& file) {
    constexpr std::size_t longest = 118;
    std::string field;
    for (char c; file.get(c);) {
        if (c == '|') return field;
        if (field.size() == longest) break;
        field += c;
    }
    return {};
}

template <class Number, class Convert>
std::optional<Number> ToNumber(const std::string& text, Convert convert) {
    char* end = nullptr;
    const Number number = convert(text.c_str(), &end);
    return end == text.c_str() ? std::nullopt : std::optional(number);
}

// Leaves the file behind the header.
bool SkipTextHeader(std::istream& file) {
    const std::string size = ReadField(file), magic = ReadField(file), version = ReadField(file);
    const auto bytes = ToNumber<long>(size, [](const char* text, char** end) { return std::strtol(text, end, 10); });
    const auto number = ToNumber<double>(version, std::strtod);
    if (!bytes || !magic.starts_with("scp") || !number || !(*number >= 1 && *number < 2)) return false;
    const long filler = *bytes - long(size.size() + magic.size() + version.size() + 3);
    if (filler > std::numeric_limits<int>::max()) return false;
    if (filler > 0) file.ignore(filler);
    return file.good();
}

std::string ReadUpTo(std::istream& file, std::size_t size) {
    std::string bytes(size, '\0');
    file.read(bytes.data(), std::streamsize(size));
    bytes.resize(std::size_t(file.gcount()));
    return bytes;
}

bool IsSetupBlock(std::string_view read) {
    if (read.size() < blockHeader) return false;
    const std::size_t size = std::size_t(Word(read, 0));
    if (size > read.size() || read[3] != 1 || Word(read, 4) != 28 || Word(read, 6) != 42) return false;
    return std::accumulate(read.begin(), read.begin() + std::ptrdiff_t(size), 0u,
                           [](unsigned sum, char c) { return sum + static_cast<unsigned char>(c); }) %
               256 ==
           0;
}

std::size_t SizeOf(eStored stored) {
    switch (stored) {
        case eStored::byte:
            return 1;
        case eStored::int16:
            return 2;
        case eStored::int32:
        case eStored::uint32:
            return 4;
        case eStored::real:
        case eStored::pattern:
            return 8;
        case eStored::widePattern:
            return 16;
        case eStored::text:
            break;
    }
    return 0;
}

void Store(cOldSetup::tValues& values, eStored stored, std::string_view bytes) {
    if (stored == eStored::text)
        values.emplace_back(bytes.substr(0, bytes.find('\0')));
    else if (bytes.size() >= SizeOf(stored))
        values.emplace_back(bytes.substr(0, SizeOf(stored)));
}

}  // namespace

// What is left of a block. Whoever asks for more than there is gets nothing, and so does everybody afterwards.
class cBytes {
public:
    explicit cBytes(std::string_view bytes) : mLeft(bytes) {}

    std::string_view Take(std::size_t size) {
        mIsWhole = mIsWhole && size <= mLeft.size();
        if (!mIsWhole) return {};
        const std::string_view taken = mLeft.substr(0, size);
        mLeft.remove_prefix(size);
        return taken;
    }
    int TakeByte() {
        const std::string_view byte = Take(1);
        return byte.empty() ? 0 : static_cast<unsigned char>(byte[0]);
    }
    std::size_t TakeWord() {
        const std::string_view word = Take(2);
        return word.empty() ? 0 : std::size_t(Word(word, 0));
    }
    bool IsWhole() const { return mIsWhole; }

private:
    std::string_view mLeft;
    bool mIsWhole = true;
};

std::optional<cOldSetup> cOldSetup::Read(std::istream& file, const std::string& name) {
    const bool hasHeader = SkipTextHeader(file);
    if (!hasHeader) {
        Tell("No Header, will try to load data");
        file.clear();
        file.seekg(0);
    } else if (ReadUpTo(file, prefixSize).size() < prefixSize) {
        Tell("Header size incorrect in " + name);
        return {};
    }
    const std::string block = ReadUpTo(file, largestBlock);
    Tell("Checking File");
    if (!IsSetupBlock(block)) {
        Tell(hasHeader ? "No file " + name + " or incompatible file"
                       : "Failed trying to load the file that had no header");
        return {};
    }
    cOldSetup setup;
    if (setup.ReadRecords(std::string_view(block).substr(0, std::size_t(Word(block, 0))))) return setup;
    Tell("Retrieve data failed");
    return {};
}

bool cOldSetup::ReadRecords(std::string_view block) {
    cBytes bytes(block);
    bytes.Take(blockHeader);
    for (bool isFirst = true;; isFirst = false) {
        const int group = bytes.TakeByte();
        if (!bytes.IsWhole()) return false;
        if (group >= firstNoGroup) return !isFirst;
        if (group == absentGroup) {
            Tell("Cannot convert, Illegal group");
            return false;
        }
        if (!ReadRecord(bytes, group)) return false;
    }
}

bool cOldSetup::ReadRecord(cBytes& bytes, int group) {
    const int index = bytes.TakeByte();
    const tOldGroup& owner = oldGroups[std::size_t(group)];
    if (index >= owner.controls) {
        Tell("Cannot convert, Illegal controls");
        return false;
    }
    const auto control = std::ranges::find(owner.rows, index, &tOldControl::index);
    const bool isKnown = control != owner.rows.end();
    tValues* const values = isKnown ? &mValues[{group, index}] : nullptr;
    if (isKnown && control->isList) {
        bytes.Take(2);
        const std::size_t count = bytes.TakeWord(), size = bytes.TakeWord();
        for (std::size_t i = 0; i < count && bytes.IsWhole(); ++i) {
            bytes.Take(2);
            const std::string_view value = bytes.Take(size);
            if (bytes.IsWhole()) Store(*values, control->stored, value);
        }
    } else {
        const std::string_view value = bytes.Take(bytes.TakeWord());
        if (isKnown && bytes.IsWhole()) Store(*values, control->stored, value);
    }
    return bytes.IsWhole();
}

const cOldSetup::tValues* cOldSetup::Find(int group, int control) const {
    const auto found = mValues.find({group, control});
    return found == mValues.end() ? nullptr : &found->second;
}

int cOldSetup::FirstByte(int group, int control) const {
    const tValues* const values = Find(group, control);
    return values && !values->empty() && !values->front().empty() ? static_cast<unsigned char>(values->front()[0]) : -1;
}

}  // namespace orvista::converter
