/*
 * Gives open files a name under /proc that other processes can open, and keeps files in memory for
 * them.
 */
#include "runtime/program_files.h"

#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>

namespace orvista {

std::string NameForPrograms(const tFile& file) {
    return "/proc/" + std::to_string(getpid()) + "/fd/" + std::to_string(fileno(file.get()));
}

cMemoryFile::cMemoryFile(std::string_view content) {
    const int handle = memfd_create("orvista", MFD_CLOEXEC);
    if (handle >= 0) mFile.reset(fdopen(handle, "w+b"));
    // Flushed at once, as a program that opens the name sees nothing of this stream's buffer.
    const bool isComplete = mFile && std::fwrite(content.data(), 1, content.size(), mFile.get()) == content.size() &&
                            std::fflush(mFile.get()) == 0;
    if (!isComplete) mFile.reset();
}

std::string cMemoryFile::Content() const {
    // The descriptor knows the size even after another program has written. Needs an open file.
    std::string content(static_cast<std::size_t>(std::max(0l, lseek(fileno(mFile.get()), 0, SEEK_END))), '\0');
    std::rewind(mFile.get());
    content.resize(std::fread(content.data(), 1, content.size(), mFile.get()));
    return content;
}

}  // namespace orvista
