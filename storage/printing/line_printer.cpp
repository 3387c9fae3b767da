// Printers that take PostScript as it comes, on a socket or by the line printer protocol.

#include <unistd.h>

#include "storage/printing/printer_connection.h"

namespace orvista {
namespace {

class cSocketPrinter : public cPrinter {
public:
    explicit cSocketPrinter(const tHostAddress& host) : mHost(host) {}
    std::string Name() const override { return {}; }
    tPageKind PageKind() const override { return {.language = ePageLanguage::postScript}; }

protected:
    const tHostAddress mHost;
};

class cRawPrinter final : public cSocketPrinter {
public:
    using cSocketPrinter::cSocketPrinter;
    // The network takes a whole page for a printer that reads nothing: it is printed when the printer has read it to
    // its end, and hangs up.
    bool Send(std::string_view document, tGoesOn goesOn) override {
        cPrinterConnection line(mHost, goesOn);
        return line && line.Write(document) && line.End();
    }
};

class cLinePrinter final : public cSocketPrinter {
public:
    cLinePrinter(const tHostAddress& host, std::string queue) : cSocketPrinter(host), mQueue(std::move(queue)) {}

    bool Send(std::string_view document, tGoesOn goesOn) override {
        constexpr char receiveJob = 2, controlFile = 2, dataFile = 3;
        const std::string data = "dfA001orvista";
        const std::string control =
            "Horvista\nPorvista\nJorvista\nl" + data + "\nU" + data + "\nNorvista\n";  // l: as it stands
        cPrinterConnection line(mHost, goesOn);
        const auto isTaken = [&] { return line.Read() == '\0'; };
        const auto command = [&](char code, const std::string& text) {
            return line.Write(code + text + "\n") && isTaken();
        };
        const auto file = [&](char code, const std::string& name, std::string_view content) {
            return command(code, std::to_string(content.size()) + " " + name) && line.Write(content) &&
                   line.Write(std::string_view("", 1)) && isTaken();
        };
        return line && command(receiveJob, mQueue) && file(controlFile, "cfA001orvista", control) &&
               file(dataFile, data, document);
    }

private:
    const std::string mQueue;
};

}  // namespace

tPrinter FindRawPrinter(std::string_view address, tGoesOn goesOn) {
    const auto url = ParsePrinterUrl(address, {.port = 9100, .path = ""});
    const auto host = url ? FindHost(url->host, url->port, goesOn) : std::nullopt;
    return host ? std::make_shared<cRawPrinter>(*host) : nullptr;
}

tPrinter FindLinePrinter(std::string_view address, tGoesOn goesOn) {
    const auto url = ParsePrinterUrl(address, {.port = 515, .path = "/lp"});
    const auto host = url ? FindHost(url->host, url->port, goesOn) : std::nullopt;
    return host ? std::make_shared<cLinePrinter>(*host, url->path.substr(1)) : nullptr;
}

}  // namespace orvista
