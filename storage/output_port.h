#pragma once

// Where a job's bytes go.

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/file_system.h"

namespace orvista {

// Pages for printers.
enum class ePageLanguage { pdf, postScript, raster };
struct tPageKind {
    ePageLanguage language = ePageLanguage::pdf;
    bool hasColour = true;
};

class cPrintIo {
public:
    virtual ~cPrintIo() = default;
    // What is written from now on. Some formats write several files; each has its part's name. Ones without a name
    // are the output itself.
    virtual bool Open(std::string_view part = {}, std::string_view extension = {}) = 0;
    virtual bool Write(std::string_view bytes) = 0;
    virtual tPageKind PageKind() const { return {}; }  // that it takes, once it is open
    // All is written. Until then, and without it, what was there before stays as it was.
    virtual bool Commit() = 0;
    virtual std::string Files() const { return {}; }  // what the user finds then, in words; empty: no files
};

// A file, and "name_part" beside it for each part. Parts that would have one name get numbers.
class cPrintFileIo : public cPrintIo {
public:
    explicit cPrintFileIo(std::string path) : mPath(std::move(path)) {}

    bool Open(std::string_view part, std::string_view extension) override;
    bool Write(std::string_view bytes) override;
    bool Commit() override;
    std::string Files() const override;

private:
    std::string PathOf(std::string_view part, std::string_view extension) const;

    struct tOutput {
        std::string path;
        std::unique_ptr<cNewFile> file{};
    };
    std::string mPath;
    std::vector<tOutput> mFiles;
};

}  // namespace orvista
