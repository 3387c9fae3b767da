// Printers that a Windows host shares, by the program smbclient.

#include <algorithm>

#include "runtime/external_process.h"
#include "runtime/program_files.h"
#include "storage/printing/printer_connection.h"

namespace orvista {
namespace {

class cSharedPrinter final : public cPrinter {
public:
    // Keeps its own copy of address and account, since each command logs in anew.
    explicit cSharedPrinter(const tPrinterAddress& share) : mShare(share) {}

    std::string Name() const override { return {}; }
    tPageKind PageKind() const override { return {.language = ePageLanguage::postScript}; }
    bool Send(std::string_view document, tGoesOn goesOn) override {
        // The file must live until smbclient has read it; Run returns only after waiting for the
        // program.
        const cMemoryFile file(document);
        return file && Run("print " + file.Name(), goesOn);
    }
    // Listing the queue prints nothing, but succeeds only if share and account are accepted.
    bool Answers(tGoesOn goesOn) const { return Run("queue", goesOn); }

private:
    bool Run(const std::string& command, tGoesOn goesOn) const {
        std::string service = mShare.address;
        // "\\server\printer" becomes "//server/printer".
        std::ranges::replace(service, '\\', '/');
        const std::string account =
            "username = " + mShare.user + "\npassword = " + mShare.password + "\ndomain = " + mShare.domain + "\n";
        // The password goes by file, because arguments can be seen in the list of processes.
        const cMemoryFile file(account);
        if (!file) return false;
        const auto limit = std::to_string(std::chrono::seconds(printerProgresses).count());
        std::vector<std::string> arguments{service, "-t", limit};
        if (mShare.user.empty()) {
            // Without a user, -N keeps smbclient from asking for a password that nobody would
            // type.
            arguments.push_back("-N");
        } else {
            arguments.insert(arguments.end(), {"-A", file.Name()});
        }
        arguments.insert(arguments.end(), {"-c", command});
        // The whole run may take 3 + 10 = 13 seconds, somewhat more than the 10 given to smbclient
        // itself.
        return RunAndWait("smbclient", arguments, printerConnects + printerProgresses, goesOn) == 0;
    }

    const tPrinterAddress mShare;
};

}  // namespace

tPrinter FindSharedPrinter(const tPrinterAddress& share, tGoesOn goesOn) {
    const auto printer = std::make_shared<cSharedPrinter>(share);
    return printer->Answers(goesOn) ? printer : nullptr;
}

}  // namespace orvista
