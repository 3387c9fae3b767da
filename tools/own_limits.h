#pragma once

// What programs that take foreign data allow themselves, so that no file and no printer can make them do more.

#include <sys/resource.h>

#include <cstdio>

namespace orvista {

inline void LimitProcessor(rlim_t seconds) {
    const rlimit limit{seconds, seconds};
    setrlimit(RLIMIT_CPU, &limit);
}

// Beyond what the program has already: sanitizers reserve terabytes.
inline void LimitMemory(rlim_t bytes) {
    unsigned long pages = 0;
    if (std::FILE* const own = std::fopen("/proc/self/statm", "re")) {
        if (std::fscanf(own, "%lu", &pages) != 1) pages = 0;
        std::fclose(own);
    }
    const rlimit limit{pages * 4096 + bytes, pages * 4096 + bytes};
    if (pages > 0) setrlimit(RLIMIT_AS, &limit);
}

// While it lives, nothing can be opened: no file, no pipe, no connection.
class cOpensNothing {
public:
    cOpensNothing() {
        getrlimit(RLIMIT_NOFILE, &mBefore);
        const rlimit none{0, mBefore.rlim_max};
        setrlimit(RLIMIT_NOFILE, &none);
    }
    ~cOpensNothing() { setrlimit(RLIMIT_NOFILE, &mBefore); }
    cOpensNothing(const cOpensNothing&) = delete;
    cOpensNothing& operator=(const cOpensNothing&) = delete;

private:
    rlimit mBefore{};
};

}  // namespace orvista
