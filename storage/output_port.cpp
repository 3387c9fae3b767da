/*
 * Puts a job's output into one or more new files beside the chosen path. Open finds a path that
 * this job doesn't have yet and adds the file to a list; Write goes to the last file of that list.
 * Commit then finishes the files in the order in which they were opened and stops at the first
 * that fails.
 */
#include "storage/output_port.h"

#include <algorithm>

#include "runtime/path_names.h"

namespace orvista {
namespace {

// Part names are labels, which may hold anything.
std::string AsFileName(std::string_view part) {
    // Whatever isn't in this list becomes an underscore, so "A/B 1" turns into "A_B_1". Two
    // different labels can thus give one name.
    constexpr std::string_view allowed = "abcdefghijklmnopqrstuvwxyz0123456789_ABCDEFGHIJKLMNOPQRSTUVWXYZ~!#-+.";
    std::string name(part);
    std::ranges::replace_if(
        name, [&](char c) { return allowed.find(c) == allowed.npos; }, '_');
    return name;
}

}  // namespace

std::string cPrintFileIo::PathOf(std::string_view part, std::string_view extension) const {
    const tPathParts target = SplitPath(mPath);
    if (extension.empty()) extension = target.extension;
    // The output itself keeps the path exactly as the user gave it.
    if (part.empty() && extension == target.extension) return mPath;
    const std::string base = std::string(target.base) + (part.empty() ? "" : "_" + AsFileName(part));
    const auto isTaken = [&](const std::string& path) {
        return std::ranges::any_of(mFiles, [&](const tOutput& other) { return IsSamePath(other.path, path); });
    };
    const std::string ending = "." + std::string(extension);
    std::string path = JoinPath(target.folder, base + ending);
    // With the target "out.csv" and the part "A" twice, the first gets "out_A.csv" and the second
    // "out_A_2.csv".
    for (int i = 2; isTaken(path); ++i) path = JoinPath(target.folder, base + "_" + std::to_string(i) + ending);
    return path;
}

bool cPrintFileIo::Open(std::string_view part, std::string_view extension) {
    tOutput output{.path = PathOf(part, extension)};
    output.file = std::make_unique<cNewFile>(output.path);
    // A file that couldn't be created doesn't get into the list.
    if (!*output.file) return false;
    mFiles.push_back(std::move(output));
    return true;
}

bool cPrintFileIo::Write(std::string_view bytes) {
    return !mFiles.empty() && mFiles.back().file->Write(bytes);
}

bool cPrintFileIo::Commit() {
    return std::ranges::all_of(mFiles, [](const tOutput& output) { return output.file->Commit(); });
}

std::string cPrintFileIo::Files() const {
    if (mFiles.empty()) return {};
    const auto nameOf = [](const tOutput& output) { return ShownName(GetFileName(output.path)); };
    const std::string first = nameOf(mFiles.front());
    // One file gives "a", two give "a, b", and from three on only the ends are named: "a, ..., d".
    return mFiles.size() == 1 ? first : first + (mFiles.size() > 2 ? ", ..., " : ", ") + nameOf(mFiles.back());
}

}  // namespace orvista
