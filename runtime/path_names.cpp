/*
 * Builds, splits and compares the paths of user files. One table ties each folder of numbered
 * files to its prefix, extension and last number, and serves both the makers of these paths and
 * IsUserFileName(). SplitPath() cuts a path without judging it; PathNames() resolves and checks
 * its names, and IsSamePath() compares the results.
 */
#include "runtime/path_names.h"

#include <algorithm>

#include "runtime/text_utilities.h"

namespace orvista {

namespace {

constexpr std::string_view separators = "\\/:";
constexpr std::size_t longestName = 255;

struct tNumberedFiles {
    std::string_view folder, prefix, extension;
    char lastNumber;
};
// The path makers choose their entry by its index, so the order matters.
constexpr tNumberedFiles numberedFiles[] = {
    {setupsFolder, "setup_", "scp", '9'},
    {masksFolder, "mask_", "msk", '3'},
    {arbFolder, "arb_", "csv", '3'},
};

// For setups, 3 gives "setup_3.scp" in their folder. The number is used as it is; lastNumber
// counts only in IsUserFileName().
std::string NumberedPath(const tNumberedFiles& kind, unsigned n) {
    return std::string(kind.folder).append(kind.prefix).append(std::to_string(n)).append(".").append(kind.extension);
}

// Names that every volume can store, also a USB stick's.
bool IsStorableName(std::string_view name) {
    const auto refused = [](char c) {
        // Without the cast, bytes from 0x80 on would be negative where char is signed, and names
        // with UTF-8 letters would be refused as control characters.
        return static_cast<unsigned char>(c) < ' ' || c == 0x7F ||
               std::string_view("<>\"|?*:").find(c) != std::string_view::npos;
    };
    return name.size() <= longestName && std::none_of(name.begin(), name.end(), refused);
}

}  // namespace

std::string MakeSetupPath(unsigned n) {
    return NumberedPath(numberedFiles[0], n);
}
std::string MakeMaskPath(unsigned n) {
    return NumberedPath(numberedFiles[1], n);
}
std::string MakeArbPath(unsigned n) {
    return NumberedPath(numberedFiles[2], n);
}
std::string MakeWfmMemPath(unsigned n) {
    return std::string(wfmMemFolder) + "wfm_mem_" + std::to_string(n) + ".h5";
}

bool IsUserFileName(std::string_view folder, std::optional<std::string_view> name,
                    std::optional<std::string_view> extension) {
    for (const tNumberedFiles& kind : numberedFiles) {
        if (!IsSamePath(folder, kind.folder)) continue;
        // Without a name only the folder is in question, and an extension alone is refused.
        if (!name) return !extension;
        // Leaves room for exactly one digit: "SETUP_7" passes, "setup_10" doesn't.
        if (name->size() != kind.prefix.size() + 1 || StrNCaseCmp(*name, kind.prefix, kind.prefix.size()) != 0)
            return false;
        if (name->back() < '0' || name->back() > kind.lastNumber) return false;
        return !extension || StrCaseCmp(*extension, kind.extension) == 0;
    }
    return false;
}

tPathParts SplitPath(std::string_view path) {
    const std::size_t start = path.find_last_of(separators) + 1;  // 0 without a separator
    const std::string_view name = path.substr(start);
    const std::size_t dot = name.find_last_of('.');
    // The last dot decides: "a.tar.gz" has the base "a.tar" and the extension "gz". Without a dot
    // the base is the whole name. The parts are views into the path and must not outlive its text.
    return {path.substr(0, start), name, name.substr(0, dot),
            dot == std::string_view::npos ? std::string_view() : name.substr(dot + 1)};
}

std::string_view GetFileName(std::string_view path) {
    return SplitPath(path).name;
}

std::string ShownName(std::string_view name) {
    std::string shown = ForScreen(name);
    std::ranges::replace_if(
        shown, [](unsigned char sign) { return sign < ' '; }, unprintable);
    return shown;
}

std::string_view GetBaseName(std::string_view path) {
    return SplitPath(path).base;
}

std::string_view GetExtension(std::string_view path, bool withoutDot) {
    const tPathParts parts = SplitPath(path);
    // Counts from the end of the base to keep the dot, or back from the end of the name to drop
    // it: "a.txt" gives ".txt" from 1 or "txt" from 2.
    return parts.name.substr(withoutDot ? parts.name.size() - parts.extension.size() : parts.base.size());
}

bool HasExtension(std::string_view path, std::string_view extension) {
    return StrCaseCmp(GetExtension(path), extension) == 0;
}

std::string ShownPath(std::string_view path) {
    const bool isOnFlash = StrNCaseCmp(path, flashFolder, flashFolder.size()) == 0;
    return isOnFlash ? "\\User Files\\" + ShownName(path.substr(flashFolder.size())) : ShownName(path);
}

std::string JoinPath(std::string_view folder, std::string_view name) {
    std::string path(folder);
    // An empty folder gets a separator too, so the result begins with a backslash.
    if (!path.ends_with('\\') && !path.ends_with('/')) path += '\\';
    return path.append(name);
}

// Resolves a path by its text alone: "a/./b\..\c" gives "a" and "c". Separators at the start leave
// no trace. A drive such as "C:" makes the result empty, as a colon isn't storable.
std::optional<std::vector<std::string>> PathNames(std::string_view path) {
    std::vector<std::string> names;
    for (std::string& name : SplitSkipEmpty(path, "\\/")) {
        if (name == ".") continue;
        if (name == "..") {
            // A path that climbs above its start has no names to give, which differs from an empty
            // list.
            if (names.empty()) return {};
            names.pop_back();
        } else if (IsStorableName(name)) {
            names.push_back(std::move(name));
        } else {
            return {};
        }
    }
    return names;
}

bool IsSamePath(std::string_view a, std::string_view b) {
    const auto first = PathNames(a), second = PathNames(b);
    // Paths that can't be resolved equal nothing, not even themselves.
    return first && second &&
           std::equal(first->begin(), first->end(), second->begin(), second->end(),
                      [](const std::string& x, const std::string& y) { return StrCaseCmp(x, y) == 0; });
}

}  // namespace orvista
