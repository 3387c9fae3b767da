// Printers that a Windows host shares, by the program smbclient.

#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>

#include "runtime/external_process.h"
#include "storage/printing/printer_connection.h"

namespace orvista {
namespace {

// What another program reads as a file and no disk ever sees.
class cMemoryFile {
public:
    explicit cMemoryFile(std::string_view content) : mFile(memfd_create("orvista", MFD_CLOEXEC)) {
        while (mFile >= 0 && !content.empty()) {
            const ssize_t written = write(mFile, content.data(), content.size());
            if (written <= 0) return;
            content.remove_prefix(std::size_t(written));
        }
        mIsComplete = mFile >= 0;
    }
    ~cMemoryFile() {
        if (mFile >= 0) close(mFile);
    }
    cMemoryFile(const cMemoryFile&) = delete;
    cMemoryFile& operator=(const cMemoryFile&) = delete;

    bool IsComplete() const { return mIsComplete; }
    std::string Path() const { return "/proc/" + std::to_string(getpid()) + "/fd/" + std::to_string(mFile); }

private:
    const int mFile;
    bool mIsComplete = false;
};

class cSharedPrinter final : public cPrinter {
public:
    explicit cSharedPrinter(const tPrinterAddress& share) : mShare(share) {}

    std::string Name() const override { return {}; }
    tPageKind PageKind() const override { return {.language = ePageLanguage::postScript}; }
    bool Send(std::string_view document, tGoesOn goesOn) override {
        const cMemoryFile file(document);
        return file.IsComplete() && Run("print " + file.Path(), goesOn);
    }
    bool Answers(tGoesOn goesOn) const { return Run("queue", goesOn); }

private:
    bool Run(const std::string& command, tGoesOn goesOn) const {
        std::string service = mShare.address;
        std::ranges::replace(service, '\\', '/');
        const std::string account =
            "username = " + mShare.user + "\npassword = " + mShare.password + "\ndomain = " + mShare.domain + "\n";
        const cMemoryFile file(account);
        const auto limit = std::to_string(std::chrono::seconds(printerProgresses).count());
        std::vector<std::string> arguments{service, "-t", limit};
        if (mShare.user.empty()) {
            arguments.push_back("-N");
        } else {
            arguments.insert(arguments.end(), {"-A", file.Path()});
        }
        arguments.insert(arguments.end(), {"-c", command});
        return file.IsComplete() &&
               RunAndWait("smbclient", arguments, printerConnects + printerProgresses, goesOn) == 0;
    }

    const tPrinterAddress mShare;
};

}  // namespace

tPrinter FindSharedPrinter(const tPrinterAddress& share, tGoesOn goesOn) {
    const auto printer = std::make_shared<cSharedPrinter>(share);
    return printer->Answers(goesOn) ? printer : nullptr;
}

}  // namespace orvista
