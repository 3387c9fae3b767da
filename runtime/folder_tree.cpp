#include "runtime/folder_tree.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "runtime/file_system.h"
#include "runtime/path_names.h"
#include "runtime/storage_table.h"

namespace orvista {

namespace {

struct tFolder {
    std::string_view path;
    bool hidden, system;
};
constexpr tFolder instrumentFolders[] = {
    {tempFolder, false, false},      {"\\Corvane Flash\\selftest\\", true, false},
    {calFolder, true, true},         {"\\Secure\\help\\", true, true},
    {"\\Secure\\bin\\", true, true}, {"\\Secure\\orvista\\", true, true},
    {wfmMemFolder, true, true},      {"\\Corvane Flash\\LxiMdns\\", true, false},
};
constexpr tFolder updateFolders[] = {
    {"\\Corvane Flash\\tmp\\", true, true},
    {"\\Corvane Flash\\webupdate\\", true, true},
};
constexpr struct {
    std::string_view name;
    bool hidden;
} userFolders[] = {{"setups", false}, {"config", true}, {"data", true}, {"masks", false}, {"arb", false}};

constexpr unsigned setupCount = 10, maskCount = 4, arbCount = 4;

bool Create(const tFolder& folder, bool verbose) {
    return CreateFolder(folder.path, verbose, folder.hidden, folder.system) || DirectoryExists(folder.path);
}

bool Overwrite(const std::filesystem::path& file, std::uintmax_t size) {
    std::fstream stream(file, std::ios::in | std::ios::out | std::ios::binary);
    const std::string zeros(64 << 10, '\0');
    for (; size > 0 && stream; size -= std::min<std::uintmax_t>(size, zeros.size()))
        stream.write(zeros.data(), std::streamsize(std::min<std::uintmax_t>(size, zeros.size())));
    return bool(stream.flush());
}

}  // namespace

bool EraseUserData() {
    namespace fs = std::filesystem;
    std::error_code error;
    bool done = true;
    for (fs::recursive_directory_iterator next(HostPath(flashFolder), error), end; !error && next != end;
         next.increment(error)) {
        if (next->symlink_status().type() == fs::file_type::regular)
            done &= Overwrite(next->path(), next->file_size(error));
    }
    return DeleteDirectoryTree(flashFolder) && done && !error && CreateStartupFolders();
}

bool InitUserFolders(std::string_view root, bool verbose) {
    if (!IsKnownVolume(root)) return false;
    for (const auto& folder : userFolders) CreateFolder(JoinPath(root, folder.name), verbose, folder.hidden);
    for (unsigned n = 0; n < setupCount; ++n) CreateFile(MakeSetupPath(n), verbose);
    for (unsigned n = 0; n < maskCount; ++n) CreateFile(MakeMaskPath(n), verbose);
    for (unsigned n = 0; n < arbCount; ++n) CreateFile(MakeArbPath(n), verbose);
    return true;
}

void ResetUpdateFolders(bool clean) {
    for (const tFolder& folder : updateFolders) {
        if (clean) DeleteDirectoryTree(folder.path);
        Create(folder, false);
    }
}

bool CreateStartupFolders(bool verbose) {
    // A new instrument comes with a stick in it. Who pulls it out, by taking the folder away, starts without.
    if (std::error_code ignored; !DirectoryExists(secureFolder))
        std::filesystem::create_directory(HostPath("\\usb"), ignored);
    DeleteDirectoryTree(tempFolder);
    for (const tFolder& folder : instrumentFolders) {
        if (!Create(folder, verbose)) return false;
    }
    for (const tVolume& volume : ListVolumes()) RemoveUnfinishedFiles(volume.path);
    ResetUpdateFolders(false);
    return InitUserFolders(flashFolder, verbose);
}

}  // namespace orvista
