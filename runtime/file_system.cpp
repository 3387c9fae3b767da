#include "runtime/file_system.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <filesystem>
#include <map>
#include <mutex>

#include "runtime/debug_output.h"
#include "runtime/path_names.h"
#include "runtime/run_settings.h"
#include "runtime/text_utilities.h"

namespace orvista {

namespace {

namespace fs = std::filesystem;

thread_local eFileError lastError = eFileError::none;

bool Fail(eFileError error) {
    lastError = error;
    return false;
}

bool FailWith(int error, eFileError otherwise = eFileError::storage) {
    switch (error) {
        case ENOENT:
        case ENOTDIR:
            return Fail(eFileError::notFound);
        case EROFS:
        case EACCES:
        case EPERM:
            return Fail(eFileError::readOnly);
        case EBADF:
            return Fail(eFileError::badFile);
        case ENOMEM:
            return Fail(eFileError::outOfMemory);
        case EISDIR:
        case ENOTEMPTY:
        case EEXIST:
        case EINVAL:
        case ENAMETOOLONG:
            return Fail(eFileError::illegalOperation);
        default:
            return Fail(otherwise);
    }
}

bool FailToWrite() {
    const bool isFull = errno == ENOSPC || errno == EDQUOT || errno == EFBIG;
    return Fail(isFull ? eFileError::storage : eFileError::writeFailed);
}

bool Check(const std::error_code& error) {
    return !error || FailWith(error.value());
}

// The name as it is written in the folder; the given one when there is none.
std::string FindName(const std::string& folder, const std::string& name) {
    struct stat status;
    if (lstat((folder + "/" + name).c_str(), &status) == 0) return name;
    std::error_code error;
    for (const fs::directory_entry& entry : fs::directory_iterator(folder, error)) {
        std::string other = entry.path().filename().string();
        if (StrCaseCmp(other, name) == 0) return other;
    }
    return name;
}

// Links aren't followed: they could lead anywhere.
std::string Resolve(const std::vector<std::string>& names) {
    std::string host = RunSettings().root;
    for (const std::string& name : names) {
        host += "/" + FindName(host, name);
        struct stat status;
        if (lstat(host.c_str(), &status) == 0 && S_ISLNK(status.st_mode)) {
            Fail(eFileError::illegalOperation);
            return {};
        }
    }
    return host;
}

// For changes: the volumes themselves, and what lies beside them, belong to the instrument.
std::string ResolveForChange(std::string_view path) {
    const auto names = pathNames(path);
    if (names && names->size() > 1) return Resolve(*names);
    Fail(eFileError::illegalOperation);
    return {};
}

bool GetStatus(std::string_view path, struct stat& status) {
    const std::string host = HostPath(path);
    return !host.empty() && (lstat(host.c_str(), &status) == 0 || FailWith(errno));
}

// Hidden and system are marks of the instrument's own folders. Whoever creates those sets them at each start.
std::mutex attributeLock;
std::map<std::string, tFileAttributes>& Attributes() {
    static std::map<std::string, tFileAttributes> attributes;
    return attributes;
}

tFileAttributes AttributesOf(const std::string& host, const struct stat& status) {
    tFileAttributes attributes;
    {
        const std::scoped_lock lock(attributeLock);
        const auto found = Attributes().find(host);
        if (found != Attributes().end()) attributes = found->second;
    }
    attributes.hidden = attributes.hidden || fs::path(host).filename().string().starts_with('.');
    attributes.readOnly = (status.st_mode & S_IWUSR) == 0;
    return attributes;
}

bool IsReadOnly(const std::string& host) {
    struct stat status;
    return lstat(host.c_str(), &status) == 0 && S_ISREG(status.st_mode) && (status.st_mode & S_IWUSR) == 0;
}

std::string TemporaryBeside(const std::string& target) {
    static std::atomic<unsigned> count = 0;
    return target.substr(0, target.rfind('/') + 1) + ".new-" + std::to_string(getpid()) + "-" + std::to_string(++count);
}

}  // namespace

eFileError LastFileError() {
    return lastError;
}
void SetLastFileError(eFileError error) {
    lastError = error;
}

bool isValidPath(std::string_view path) {
    return !path.empty() && pathNames(path).has_value();
}

std::string HostPath(std::string_view path) {
    const auto names = path.empty() ? std::nullopt : pathNames(path);
    if (names) return Resolve(*names);
    Fail(eFileError::illegalOperation);
    return {};
}

bool fileExists(std::string_view path) {
    struct stat status;
    return GetStatus(path, status);
}

bool directoryExists(std::string_view path) {
    struct stat status;
    return GetStatus(path, status) && S_ISDIR(status.st_mode);
}

std::uint64_t getFileSize(std::string_view path) {
    struct stat status;
    return GetStatus(path, status) && S_ISREG(status.st_mode) ? static_cast<std::uint64_t>(status.st_size) : 0;
}

std::uint64_t getFreeSpace(std::string_view path) {
    const auto names = pathNames(path);
    struct statvfs volume;
    if (!names || names->empty() || statvfs(Resolve({names->front()}).c_str(), &volume) != 0) return 0;
    return static_cast<std::uint64_t>(volume.f_bavail) * volume.f_frsize;
}

tFileAttributes getAttributes(std::string_view path) {
    struct stat status;
    return GetStatus(path, status) ? AttributesOf(HostPath(path), status) : tFileAttributes();
}

bool setHiddenAndSystem(std::string_view path, bool hidden, bool system) {
    if (!fileExists(path)) return false;
    const std::scoped_lock lock(attributeLock);
    if (hidden || system) {
        Attributes()[HostPath(path)] = {hidden, system, false};
    } else {
        Attributes().erase(HostPath(path));
    }
    return true;
}

bool clearReadOnly(std::string_view path) {
    struct stat status;
    if (!GetStatus(path, status)) return false;
    return chmod(HostPath(path).c_str(), (status.st_mode & 07777) | S_IWUSR) == 0 || FailWith(errno);
}

bool createFolder(std::string_view path, bool verbose, bool hidden, bool system) {
    bool created = false;
    if (!directoryExists(path)) {
        if (verbose) debugPrintf("\n      creating %.*s", static_cast<int>(path.size()), path.data());
        const std::string host = HostPath(path);
        std::error_code error;
        created = !host.empty() && fs::create_directories(host, error);
        if (!created) return Check(error) && false;
    }
    setHiddenAndSystem(path, hidden, system);
    return created;
}

bool createFile(std::string_view path, bool verbose, bool hidden, bool system) {
    bool created = false;
    if (!fileExists(path)) {
        if (verbose) debugPrintf("\n      creating %.*s", static_cast<int>(path.size()), path.data());
        created = WriteWholeFile(path, "");
        if (!created) return false;
    }
    setHiddenAndSystem(path, hidden, system);
    return created;
}

bool copyFile(std::string_view from, std::string_view to) {
    const tFile source = OpenForReading(from);
    if (!source) return false;
    if (isSamePath(from, to)) return true;
    cNewFile target(to);
    std::vector<char> block(1 << 20);
    while (target) {
        const std::size_t size = std::fread(block.data(), 1, block.size(), source.get());
        if (size == 0) return std::ferror(source.get()) ? Fail(eFileError::readFailed) : target.Commit();
        if (!target.Write(block.data(), size)) return false;
    }
    return false;
}

bool moveFile(std::string_view from, std::string_view to) {
    const std::string source = ResolveForChange(from), target = ResolveForChange(to);
    if (source.empty() || target.empty()) return false;
    if (IsReadOnly(source) || IsReadOnly(target)) return Fail(eFileError::readOnly);
    if (std::rename(source.c_str(), target.c_str()) == 0) return true;
    return errno == EXDEV ? copyFile(from, to) && deletePath(from) : FailWith(errno);
}

bool deletePath(std::string_view path) {
    const std::string host = ResolveForChange(path);
    if (host.empty()) return false;
    if (IsReadOnly(host)) return Fail(eFileError::readOnly);
    return std::remove(host.c_str()) == 0 || FailWith(errno);
}

bool deleteDirectoryTree(std::string_view path) {
    const auto names = pathNames(path);
    if (!names || names->empty()) return Fail(eFileError::illegalOperation);
    const std::string host = Resolve(*names);
    std::error_code error;
    if (!host.empty()) fs::remove_all(host, error);
    return !host.empty() && Check(error);
}

tFile OpenForReading(std::string_view path) {
    const std::string host = HostPath(path);
    struct stat status;
    if (host.empty()) return nullptr;
    if (lstat(host.c_str(), &status) == 0 && !S_ISREG(status.st_mode)) {  // a pipe or a socket would block
        Fail(eFileError::badFile);
        return nullptr;
    }
    tFile file(std::fopen(host.c_str(), "rbe"));
    if (!file) FailWith(errno);
    return file;
}

std::optional<std::string> ReadWholeFile(std::string_view path, std::size_t maxSize) {
    const tFile file = OpenForReading(path);
    if (!file) return {};
    std::string content;
    char block[65536];
    while (const std::size_t size = std::fread(block, 1, sizeof block, file.get())) {
        if (content.size() + size > maxSize) {
            Fail(eFileError::outOfMemory);
            return {};
        }
        content.append(block, size);
    }
    if (std::ferror(file.get())) {
        Fail(eFileError::readFailed);
        return {};
    }
    return content;
}

bool WriteWholeFile(std::string_view path, std::string_view content) {
    cNewFile file(path);
    return file && file.Write(content) && file.Commit();
}

cNewFile::cNewFile(std::string_view path) : mTarget(ResolveForChange(path)) {
    if (mTarget.empty()) return;
    if (IsReadOnly(mTarget)) {
        Fail(eFileError::readOnly);
        return;
    }
    mTemporary = TemporaryBeside(mTarget);
    mFile.reset(std::fopen(mTemporary.c_str(), "wbxe"));
    if (!mFile) FailWith(errno);
    // What lies in the secure volume, passwords among it, is nobody else's business.
    if (mFile && StrCaseCmp(pathNames(path)->front(), "Secure") == 0) fchmod(fileno(mFile.get()), S_IRUSR | S_IWUSR);
}

cNewFile::~cNewFile() {
    if (mFile) unlink(mTemporary.c_str());
}

bool cNewFile::Write(const void* data, std::size_t size) {
    if (!mFile) return Fail(eFileError::writeFailed);
    return std::fwrite(data, 1, size, mFile.get()) == size || FailToWrite();
}

bool cNewFile::Commit() {
    if (!mFile) return Fail(eFileError::badFile);
    const bool written = std::fflush(mFile.get()) == 0 && !std::ferror(mFile.get()) && fsync(fileno(mFile.get())) == 0;
    if (!written) return FailToWrite();
    if (std::rename(mTemporary.c_str(), mTarget.c_str()) != 0) return FailWith(errno);
    mFile.reset();
    return true;
}

std::optional<std::vector<tFolderEntry>> ReadFolder(std::string_view path) {
    const std::string host = HostPath(path);
    if (host.empty()) return {};
    std::vector<tFolderEntry> entries;
    std::error_code error;
    fs::directory_iterator next(host, error);
    for (; !error && next != fs::directory_iterator(); next.increment(error)) {
        struct stat status;
        const std::string file = next->path().string();
        if (lstat(file.c_str(), &status) != 0 || !(S_ISREG(status.st_mode) || S_ISDIR(status.st_mode))) continue;
        const bool folder = S_ISDIR(status.st_mode);
        entries.push_back({next->path().filename().string(), folder,
                           folder ? 0 : static_cast<std::uint64_t>(status.st_size), status.st_mtime,
                           AttributesOf(file, status)});
    }
    if (!Check(error)) return {};
    std::sort(entries.begin(), entries.end(), [](const tFolderEntry& a, const tFolderEntry& b) {
        return a.folder != b.folder ? a.folder : StrCaseCmp(a.name, b.name) < 0;
    });
    return entries;
}

std::string getProgramFolder() {
    std::error_code error;
    return fs::read_symlink("/proc/self/exe", error).parent_path().string();
}

}  // namespace orvista
