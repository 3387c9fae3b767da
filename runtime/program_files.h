#pragma once

// Files for other programs, and for libraries that open files themselves. These names lead them to what is open here,
// whatever lies at its path meanwhile.

#include <string>
#include <string_view>

#include "runtime/file_system.h"

namespace orvista {

std::string NameForPrograms(const tFile& file);  // good as long as the file is open

// A file that no disk ever sees.
class cMemoryFile {
public:
    explicit cMemoryFile(std::string_view content = {});

    explicit operator bool() const { return mFile != nullptr; }  // it has its whole content
    std::string Name() const { return NameForPrograms(mFile); }
    std::string Content() const;  // what a program has written

private:
    tFile mFile;
};

}  // namespace orvista
