// The program that people start: loads the instrument's core from beside itself and calls its one entry.

#include <dlfcn.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>

#include "runtime/core_entry.h"

int main(int count, char** arguments) {
    // The link gives the program's own path, whatever the working directory or the first argument
    // is.
    const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
    // RTLD_NOW resolves the functions at once, so a missing one shows here and not in a later
    // call.
    void* core = dlopen((program.parent_path() / "libBrevon.so").c_str(), RTLD_NOW);
    if (!core) {
        std::fprintf(stderr, "The instrument's core can't be loaded: %s\n", dlerror());
        return orvista::exitFailed;
    }
    const auto launch = reinterpret_cast<decltype(&LaunchOrvista)>(dlsym(core, "LaunchOrvista"));
    if (!launch) {
        std::fprintf(stderr, "The instrument's core has no entry: %s\n", dlerror());
        return orvista::exitFailed;
    }
    // The core gets the arguments without the program's name.
    const int result = launch(count - 1, arguments + 1);
    dlclose(core);
    if (result != orvista::exitRestart) return result;
    // Replaces this process, with the arguments unchanged; it returns only on failure.
    execv(program.c_str(), arguments);
    std::perror("The instrument can't start again");
    return orvista::exitFailed;
}
