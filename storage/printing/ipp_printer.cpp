// Printers that speak IPP, by the program ippclient.

#include <cstring>

#include "runtime/clocks.h"
#include "runtime/external_process.h"
#include "runtime/os_threads.h"
#include "runtime/program_files.h"
#include "storage/printing/printer_connection.h"
#include "tools/ipp-client/printer_kind.h"

namespace orvista {
namespace {

// Its exit code; none when it had to be ended.
std::optional<int> Run(const tPrinterUrl& url, const tHostAddress& host, std::vector<std::string> what,
                       tGoesOn goesOn) {
    // The order is a contract with ippclient: time limit, host name, its address, port, path, then
    // the command with its own arguments. The address found before goes along with the name.
    std::vector<std::string> arguments{std::to_string(printerProgresses.count()), url.host, host.Text(),
                                       std::to_string(url.port), url.path};
    arguments.insert(arguments.end(), what.begin(), what.end());
    return RunAndWait(GetProgramFolder() + "/ippclient", arguments, printerFinishes, goesOn);
}

// Keeps the answer that the printer gave when it was found, so its name and page kind need no
// network.
class cIppPrinter final : public cPrinter {
public:
    cIppPrinter(tPrinterUrl url, const tHostAddress& host, const tIppPrinterKind& kind)
        : mUrl(std::move(url)), mHost(host), mKind(kind) {}

    std::string Name() const override { return mKind.name; }
    tPageKind PageKind() const override {
        // The same number also picks the entry of ippFormats, so that table, ePageLanguage and the
        // client's numbers must keep one order.
        return {.language = ePageLanguage(mKind.format), .hasColour = mKind.hasColour != 0};
    }

    // Many take one job at a time.
    bool Send(std::string_view document, tGoesOn goesOn) override {
        // The client gets the document by this file's name, so the file has to live through all
        // tries.
        const cMemoryFile file(document);
        if (!file) return false;
        const cDeadline patience(printerProgresses);
        for (;;) {
            const auto end = Run(mUrl, mHost, {"print", ippFormats[mKind.format], file.Name()}, goesOn);
            // Only a busy printer is tried again. The deadline is looked at between tries and
            // doesn't cut one short. A run that had to be ended has no exit code, which isn't
            // equal to 0 and so counts as failed.
            if (end != ippPrinterIsBusy || patience.Expired() || !goesOn()) return end == 0;
            Os::Sleep(std::chrono::milliseconds(500));
        }
    }

private:
    const tPrinterUrl mUrl;
    const tHostAddress mHost;
    const tIppPrinterKind mKind;
};

}  // namespace

tPrinter FindIppPrinter(std::string_view address, tGoesOn goesOn) {
    const auto url = ParsePrinterUrl(address, {.port = 631, .path = "/ipp/print"});
    const auto host = url ? FindHost(url->host, url->port, goesOn) : std::nullopt;
    const cMemoryFile answer;
    if (!host || !answer || Run(*url, *host, {"ask", answer.Name()}, goesOn) != 0) return nullptr;
    const std::string content = answer.Content();
    tIppPrinterKind kind;
    // The answer is the bytes of the struct itself, so both programs must be built with the same
    // layout of it. An answer of another size is refused before the copy.
    if (content.size() != sizeof kind) return nullptr;
    std::memcpy(&kind, content.data(), sizeof kind);
    return std::make_shared<cIppPrinter>(*url, *host, kind);
}

}  // namespace orvista
