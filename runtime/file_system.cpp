/*
 * Does the file work below the root in RunSettings. Instrument paths are split by PathNames and
 * turned into host paths by Resolve, which refuses links; writing, moving and deleting a file go
 * through ResolveForChange, which also refuses a bare volume. Fail notes the reason of a failure
 * for the thread and returns false. New content goes to a temporary file that cNewFile renames
 * over the target in Commit, and RemoveUnfinishedFiles clears what was left behind. Between
 * HurryWriting and FinishWriting, Commit doesn't wait for the disk and leaves that to
 * FinishWriting.
 */
#include "runtime/file_system.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <filesystem>
#include <map>
#include <mutex>
#include <utility>

#include "runtime/action_turn.h"
#include "runtime/debug_output.h"
#include "runtime/path_names.h"
#include "runtime/run_settings.h"
#include "runtime/text_utilities.h"

namespace orvista {

namespace {

namespace fs = std::filesystem;

// RemoveUnfinishedFiles has the same prefix in its pattern; the two must change together.
constexpr char unfinishedPrefix[] = ".new-";

// Success doesn't clear it, so it has a meaning only after a call that failed.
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
        case ENXIO:  // a pipe without a reader, a socket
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

// errno must still be that of the failed call, so nothing may come between the two.
bool FailToWrite() {
    const bool isFull = errno == ENOSPC || errno == EDQUOT || errno == EFBIG;
    return Fail(isFull ? eFileError::storage : eFileError::writeFailed);
}

bool Check(const std::error_code& error) {
    return !error || FailWith(error.value());
}

// The name as it is written in the folder; the given one when there is none.
std::string FindName(const std::string& folder, const std::string& name) {
    // The exact name is tried first: it spares reading the folder, and wins when two names differ
    // in case alone.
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
    // With root /r and the names Vol and setup.txt, a file written SETUP.TXT gives
    // /r/Vol/SETUP.TXT. Each name is looked up in the folder found so far. No names give the root
    // itself.
    std::string host = RunSettings().root;
    for (const std::string& name : names) {
        host += "/" + FindName(host, name);
        struct stat status;
        // A name that doesn't exist yet passes, as new files need it.
        if (lstat(host.c_str(), &status) == 0 && S_ISLNK(status.st_mode)) {
            Fail(eFileError::illegalOperation);
            return {};
        }
    }
    return host;
}

// For changes: the volumes themselves, and what lies beside them, belong to the instrument.
std::string ResolveForChange(std::string_view path) {
    const auto names = PathNames(path);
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
    // A leading dot hides a file, too, whatever the table says. readOnly isn't taken from the
    // table at all but from the owner's write permission.
    attributes.hidden = attributes.hidden || fs::path(host).filename().string().starts_with('.');
    attributes.readOnly = (status.st_mode & S_IWUSR) == 0;
    return attributes;
}

// rename and remove ask for the rights of the folder, not of the file, so the callers must look at
// the file's mark themselves. Folders and missing files don't count as read-only.
bool IsReadOnly(const std::string& host) {
    struct stat status;
    return lstat(host.c_str(), &status) == 0 && S_ISREG(status.st_mode) && (status.st_mode & S_IWUSR) == 0;
}

std::string FolderOf(const std::string& host) {
    return host.substr(0, host.rfind('/') + 1);
}

// The name of a file is kept by its folder: until that is on the disk, too, a power cut takes the file back.
bool KeepNamesIn(const std::string& folder) {
    const int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    const bool isKept = handle >= 0 && (fsync(handle) == 0 || errno == EINVAL);  // some sticks have nothing to wait for
    // close may change errno, and FailToWrite still needs the one from open or fsync.
    const int reason = errno;
    if (handle >= 0) close(handle);
    errno = reason;
    return isKept || FailToWrite();
}

// What has its name but may not be on the disk yet.
struct tHurry {
    std::mutex lock;
    bool isOn = false;
    std::vector<std::string> files;
};
tHurry& Hurry() {
    static tHurry hurry;
    return hurry;
}

bool Leaves(const std::string& file) {
    const std::scoped_lock lock(Hurry().lock);
    if (Hurry().isOn) Hurry().files.push_back(file);
    return Hurry().isOn;
}

// None for what isn't a file: a pipe or a device could keep its reader for ever.
tFile OpenedFile(int handle, const char* mode) {
    struct stat status;
    if (handle < 0) return FailWith(errno), nullptr;
    // Asks the open handle, not the path, so the answer is about the very file that will be used.
    // On refusal the handle is closed here; otherwise the stream owns it.
    if (fstat(handle, &status) == 0 && S_ISREG(status.st_mode)) return tFile(fdopen(handle, mode));
    close(handle);
    return Fail(eFileError::badFile), nullptr;
}

// Locked as long as somebody writes it, so that RemoveUnfinishedFiles leaves it alone.
std::FILE* CreateBeside(const std::string& target, std::string& name) {
    static std::atomic<unsigned> count = 0;
    int handle = -1;
    do {  // a killed instrument may have left some, and have had this process's number
        // For example .new-812-3 for process 812 and a count of 3. It lies in the target's folder
        // because rename can't cross file systems.
        name = FolderOf(target) + unfinishedPrefix + std::to_string(getpid()) + "-" + std::to_string(++count);
        handle = open(name.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
    } while (handle < 0 && errno == EEXIST);
    if (handle < 0) return nullptr;
    // The lock goes with the handle, also when the process is killed, which is how a leftover is
    // told from a file in work.
    flock(handle, LOCK_SH | LOCK_NB);
    return fdopen(handle, "wb");
}

}  // namespace

eFileError LastFileError() {
    return lastError;
}
void SetLastFileError(eFileError error) {
    lastError = error;
}

bool IsValidPath(std::string_view path) {
    return !path.empty() && PathNames(path).has_value();
}

std::string HostPath(std::string_view path) {
    const auto names = path.empty() ? std::nullopt : PathNames(path);
    if (names) return Resolve(*names);
    Fail(eFileError::illegalOperation);
    return {};
}

// When nothing is there, this leaves notFound as the last error; callers for whom that is no fault
// have to put the old one back.
bool FileExists(std::string_view path) {
    struct stat status;
    return GetStatus(path, status);
}

bool DirectoryExists(std::string_view path) {
    struct stat status;
    return GetStatus(path, status) && S_ISDIR(status.st_mode);
}

std::uint64_t GetFileSize(std::string_view path) {
    struct stat status;
    return GetStatus(path, status) && S_ISREG(status.st_mode) ? static_cast<std::uint64_t>(status.st_size) : 0;
}

std::uint64_t GetFreeSpace(std::string_view path) {
    const auto names = PathNames(path);
    struct statvfs volume;
    // Only the volume, the first name, is looked at, so the rest of the path needn't exist. 1000
    // free blocks of 4096 bytes give 4096000.
    if (!names || names->empty() || statvfs(Resolve({names->front()}).c_str(), &volume) != 0) return 0;
    return static_cast<std::uint64_t>(volume.f_bavail) * volume.f_frsize;
}

tFileAttributes GetAttributes(std::string_view path) {
    struct stat status;
    return GetStatus(path, status) ? AttributesOf(HostPath(path), status) : tFileAttributes();
}

bool SetHiddenAndSystem(std::string_view path, bool hidden, bool system) {
    if (!FileExists(path)) return false;
    const std::scoped_lock lock(attributeLock);
    if (hidden || system) {
        Attributes()[HostPath(path)] = {hidden, system, false};
    } else {
        Attributes().erase(HostPath(path));
    }
    return true;
}

bool ClearReadOnly(std::string_view path) {
    struct stat status;
    if (!GetStatus(path, status)) return false;
    // The mask drops the file type and keeps the permissions: 0444 becomes 0644.
    return chmod(HostPath(path).c_str(), (status.st_mode & 07777) | S_IWUSR) == 0 || FailWith(errno);
}

bool CreateFolder(std::string_view path, bool verbose, bool hidden, bool system) {
    bool created = false;
    if (!DirectoryExists(path)) {
        if (verbose) DebugPrintf("\n      creating %.*s", static_cast<int>(path.size()), path.data());
        const std::string host = HostPath(path);
        std::error_code error;
        created = !host.empty() && fs::create_directories(host, error);
        if (!created) return Check(error) && false;
        KeepNamesIn(FolderOf(host));
    }
    SetHiddenAndSystem(path, hidden, system);
    return created;
}

bool CreateFile(std::string_view path, bool verbose, bool hidden, bool system) {
    bool created = false;
    if (!FileExists(path)) {
        if (verbose) DebugPrintf("\n      creating %.*s", static_cast<int>(path.size()), path.data());
        created = WriteWholeFile(path, "");
        if (!created) return false;
    }
    SetHiddenAndSystem(path, hidden, system);
    return created;
}

bool CopyFile(std::string_view from, std::string_view to) {
    const tFile source = OpenForReading(from);
    if (!source) return false;
    if (IsSamePath(from, to)) return true;
    const Os::cLetOthersAct others;
    cNewFile target(to);
    std::vector<char> block(1 << 20);
    while (target) {
        const std::size_t size = std::fread(block.data(), 1, block.size(), source.get());
        // No bytes means the end or a fault, and Commit comes only at the end: a copy that breaks
        // off leaves the old target in place.
        if (size == 0) return std::ferror(source.get()) ? Fail(eFileError::readFailed) : target.Commit();
        if (!target.Write(block.data(), size)) return false;
    }
    return false;
}

bool MoveFile(std::string_view from, std::string_view to) {
    const std::string source = ResolveForChange(from), target = ResolveForChange(to);
    if (source.empty() || target.empty()) return false;
    if (IsReadOnly(source) || IsReadOnly(target)) return Fail(eFileError::readOnly);
    if (std::rename(source.c_str(), target.c_str()) == 0) return KeepNamesIn(FolderOf(target));
    // Between two file systems rename gives EXDEV. The source is deleted only after the copy is
    // committed; if that deletion fails, both exist and the result is false.
    return errno == EXDEV ? CopyFile(from, to) && DeletePath(from) : FailWith(errno);
}

bool SetAside(std::string_view path) {
    const std::string kept = std::string(path) + ".damaged";
    // Makes room for one damaged file per name: an older one is dropped, and it doesn't matter if
    // there is none.
    DeletePath(kept);
    if (!MoveFile(path, kept)) return false;
    DebugPrintf("%.*s can't be used. It is kept as %s.\n", static_cast<int>(path.size()), path.data(), kept.c_str());
    return true;
}

bool DeletePath(std::string_view path) {
    const std::string host = ResolveForChange(path);
    if (host.empty()) return false;
    if (IsReadOnly(host)) return Fail(eFileError::readOnly);
    return std::remove(host.c_str()) == 0 || FailWith(errno);
}

bool DeleteDirectoryTree(std::string_view path) {
    const auto names = PathNames(path);
    // Unlike DeletePath this accepts a bare volume, though not the root, and doesn't ask for
    // read-only marks. A tree that isn't there counts as deleted, as remove_all reports no error
    // for it.
    if (!names || names->empty()) return Fail(eFileError::illegalOperation);
    const std::string host = Resolve(*names);
    std::error_code error;
    if (!host.empty()) fs::remove_all(host, error);
    return !host.empty() && Check(error);
}

tFile OpenForReading(std::string_view path) {
    const std::string host = HostPath(path);
    if (host.empty()) return nullptr;
    // O_NONBLOCK lets the open of a pipe return at once, and OpenedFile then refuses it.
    // O_NOFOLLOW covers a link put there after Resolve looked.
    const int handle = open(host.c_str(), O_RDONLY | O_NONBLOCK | O_NOFOLLOW | O_NOCTTY | O_CLOEXEC);
    return OpenedFile(handle, "rb");
}

tFile OpenForLog(std::string_view path, bool append) {
    const std::string host = ResolveForChange(path);
    if (host.empty()) return nullptr;
    // Not blocking: a pipe without a reader would wait for one.
    const int start = append ? O_APPEND : 0;
    const int handle =
        open(host.c_str(), O_WRONLY | O_CREAT | O_NONBLOCK | O_NOFOLLOW | O_NOCTTY | O_CLOEXEC | start, 0666);
    tFile file = OpenedFile(handle, append ? "a" : "w");
    // Emptied here instead of with O_TRUNC, so that OpenedFile has first made sure it is a regular
    // file; fdopen with "w" doesn't truncate.
    if (file && !append && ftruncate(handle, 0) != 0) return FailToWrite(), nullptr;
    return file;
}

std::optional<std::string> ReadWholeFile(std::string_view path, std::size_t maxSize) {
    const tFile file = OpenForReading(path);
    if (!file) return {};
    std::string content;
    char block[65536];
    while (const std::size_t size = std::fread(block, 1, sizeof block, file.get())) {
        // Checked before the block is added, so content never exceeds maxSize; a file of just
        // maxSize bytes is still read.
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
    const Os::cLetOthersAct others;
    cNewFile file(path);
    return file && file.Write(content) && file.Commit();
}

bool ReplaceWholeFile(std::string_view path, std::string_view content) {
    const eFileError before = lastError;  // a file that isn't there yet is no fault
    // What exists but can't be opened for reading gets another name first; should that fail, the
    // write is still tried.
    if (FileExists(path) && !OpenForReading(path)) SetAside(path);
    lastError = before;
    return WriteWholeFile(path, content);
}

cNewFile::cNewFile(std::string_view path) : mTarget(ResolveForChange(path)) {
    if (mTarget.empty()) return;
    Os::BeginWait("a file");
    // Refused at once: the rename in Commit would replace a read-only file without asking.
    if (IsReadOnly(mTarget)) {
        Fail(eFileError::readOnly);
        return;
    }
    mFile.reset(CreateBeside(mTarget, mTemporary));
    if (!mFile) FailWith(errno);
    // What lies in the secure volume, passwords among it, is nobody else's business.
    if (mFile && StrCaseCmp(PathNames(path)->front(), "Secure") == 0) fchmod(fileno(mFile.get()), S_IRUSR | S_IWUSR);
}

cNewFile::~cNewFile() {
    if (mFile) unlink(mTemporary.c_str());
}

bool cNewFile::Write(const void* data, std::size_t size) {
    if (!mFile) return Fail(eFileError::writeFailed);
    // fwrite may just fill the buffer, so a full disk can show as late as the flush in Commit.
    return std::fwrite(data, 1, size, mFile.get()) == size || FailToWrite();
}

bool cNewFile::Commit() {
    if (!mFile) return Fail(eFileError::badFile);
    // Asked once, so that file and folder are treated alike even if FinishWriting ends the hurry
    // meanwhile.
    const bool isLeft = Leaves(mTarget);
    // Outside a hurry the content must be on the disk before the rename; the other way round a
    // power cut could leave the target's name on an incomplete file. The folder is synced last, as
    // it then holds the new name.
    const bool written =
        std::fflush(mFile.get()) == 0 && !std::ferror(mFile.get()) && (isLeft || fsync(fileno(mFile.get())) == 0);
    if (!written) return FailToWrite();
    if (std::rename(mTemporary.c_str(), mTarget.c_str()) != 0) return FailWith(errno);
    mFile.reset();
    return isLeft || KeepNamesIn(FolderOf(mTarget));
}

void HurryWriting() {
    const std::scoped_lock lock(Hurry().lock);
    Hurry().isOn = true;
}

void FinishWriting() {
    // Held to the end: a Commit that comes meanwhile waits in Leaves, then finds the hurry over
    // and syncs its file itself.
    const std::scoped_lock lock(Hurry().lock);
    Hurry().isOn = false;
    for (const std::string& file : std::exchange(Hurry().files, {})) {
        const int handle = open(file.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
        if (handle < 0) continue;
        fsync(handle);
        close(handle);
        KeepNamesIn(FolderOf(file));
    }
}

void RemoveUnfinishedFiles(std::string_view folder) {
    std::error_code error;
    std::vector<std::string> unfinished;
    for (fs::recursive_directory_iterator next(HostPath(folder), fs::directory_options::skip_permission_denied, error),
         end;
         !error && next != end; next.increment(error)) {
        const std::string name = next->path().filename().string();
        unsigned process = 0, count = 0;
        int length = 0;
        // %n is reached only when both numbers were read: .new-812-3 gives 10, its whole length,
        // and is taken; .new-812-3.txt gives 10 of 14 and stays.
        std::sscanf(name.c_str(), ".new-%u-%u%n", &process, &count, &length);
        if (length > 0 && name.size() == std::size_t(length)) unfinished.push_back(next->path().string());
    }
    // Removed after the walk, so that the folders don't change while the iterator is in them.
    for (const std::string& file : unfinished) {
        const int handle = open(file.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
        if (handle >= 0 && flock(handle, LOCK_EX | LOCK_NB) == 0) unlink(file.c_str());
        if (handle >= 0) close(handle);
    }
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
        // Links, pipes and devices are left out, as is what vanished since the folder was read.
        if (lstat(file.c_str(), &status) != 0 || !(S_ISREG(status.st_mode) || S_ISDIR(status.st_mode))) continue;
        const bool folder = S_ISDIR(status.st_mode);
        entries.push_back({next->path().filename().string(), folder,
                           folder ? 0 : static_cast<std::uint64_t>(status.st_size), status.st_mtime,
                           AttributesOf(file, status)});
    }
    // A folder read halfway gives nothing rather than a part.
    if (!Check(error)) return {};
    std::sort(entries.begin(), entries.end(), [](const tFolderEntry& a, const tFolderEntry& b) {
        return a.folder != b.folder ? a.folder : StrCaseCmp(a.name, b.name) < 0;
    });
    return entries;
}

std::string GetProgramFolder() {
    std::error_code error;
    return fs::read_symlink("/proc/self/exe", error).parent_path().string();
}

}  // namespace orvista
