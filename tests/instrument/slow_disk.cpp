// Loaded into the instrument: a disk that takes 2.5 s for a file, as long as there is a file "slow" in the root.
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cstdio>
#include <string>

extern "C" int fsync(int file) {
    char place[4096] = "";
    const std::string link = "/proc/self/fd/" + std::to_string(file);
    struct stat status;
    if (readlink(link.c_str(), place, sizeof place - 1) < 0 || fstat(file, &status) != 0) return -1;
    for (std::string folder = place; folder.size() > 1; folder.resize(folder.rfind('/'))) {
        if (S_ISREG(status.st_mode) && access((folder + "/slow").c_str(), F_OK) == 0) usleep(2'500'000);
        if (folder.rfind('/') == 0) break;
    }
    return static_cast<int>(syscall(SYS_fsync, file));
}
