// Printers that speak IPP, by the library of the Common UNIX Printing System.

#include <cups/cups.h>

#include <algorithm>

#include "runtime/clocks.h"
#include "runtime/debug_output.h"
#include "runtime/os_threads.h"
#include "storage/printing/printer_connection.h"

namespace orvista {
namespace {

constexpr double look = 0.5;  // seconds
constexpr std::size_t portion = 32768;
constexpr const char* requester = "orvista";

struct tCupsCloser {
    void operator()(http_t* http) const { httpClose(http); }
    void operator()(ipp_t* message) const { ippDelete(message); }
};
using tMessage = std::unique_ptr<ipp_t, tCupsCloser>;

class cIppConnection {
public:
    cIppConnection(const tPrinterUrl& url, const tHostAddress& host, tGoesOn goesOn) : mUrl(url), mGoesOn(goesOn) {
        // The library would ask for accounts at the terminal. What it is told holds for this thread.
        cupsSetPasswordCB2([](const char*, http_t*, const char*, const char*, void*) -> const char* { return nullptr; },
                           nullptr);
        cupsSetUser(requester);
        const std::string address = host.Text(), port = std::to_string(url.port);
        http_addrlist_t* const addresses = httpAddrGetList(address.c_str(), AF_UNSPEC, port.c_str());
        const auto limit = std::chrono::milliseconds(printerConnects).count();
        mHttp.reset(httpConnect2(url.host.c_str(), url.port, addresses, AF_UNSPEC, HTTP_ENCRYPTION_IF_REQUESTED, 1,
                                 int(limit), nullptr));
        httpAddrFreeList(addresses);
        if (mHttp) httpSetTimeout(mHttp.get(), look, MayWait, this);
    }

    tMessage Request(ipp_op_t operation) const {
        tMessage request(ippNewRequest(operation));
        char uri[HTTP_MAX_URI];
        httpAssembleURI(HTTP_URI_CODING_ALL, uri, sizeof uri, "ipp", nullptr, mUrl.host.c_str(), mUrl.port,
                        mUrl.path.c_str());
        ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_URI, "printer-uri", nullptr, uri);
        ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_NAME, "requesting-user-name", nullptr, requester);
        return request;
    }

    // Null when the printer has refused it, or doesn't answer.
    tMessage Ask(const tMessage& request, std::string_view document = {}) {
        if (!mHttp) return nullptr;
        Progress();
        const std::size_t length = ippLength(request.get()) + document.size();
        http_status_t status = cupsSendRequest(mHttp.get(), request.get(), mUrl.path.c_str(), length);
        while (status == HTTP_STATUS_CONTINUE && !document.empty()) {
            if (!mGoesOn()) return nullptr;
            const std::string_view next = document.substr(0, portion);
            status = cupsWriteRequestData(mHttp.get(), next.data(), next.size());
            document.remove_prefix(next.size());
            Progress();
        }
        if (status != HTTP_STATUS_CONTINUE && status != HTTP_STATUS_OK) return nullptr;
        tMessage answer(cupsGetResponse(mHttp.get(), mUrl.path.c_str()));
        const bool isAccepted = answer && ippGetStatusCode(answer.get()) <= IPP_STATUS_OK_EVENTS_COMPLETE;
        if (!isAccepted) debugPrintf("Printer %s: %s\n", mUrl.host.c_str(), cupsLastErrorString());
        mIsBusy = answer && ippGetStatusCode(answer.get()) == IPP_STATUS_ERROR_BUSY;
        return isAccepted ? std::move(answer) : nullptr;
    }

    bool IsBusy() const { return mIsBusy; }  // it has refused, but won't for long

private:
    void Progress() { mDeadline = cDeadline(printerProgresses); }
    static int MayWait(http_t*, void* connection) {
        const auto& own = *static_cast<cIppConnection*>(connection);
        return own.mGoesOn() && !own.mDeadline.Expired();
    }

    const tPrinterUrl& mUrl;
    const tGoesOn mGoesOn;
    cDeadline mDeadline{printerProgresses};
    bool mIsBusy = false;
    std::unique_ptr<http_t, tCupsCloser> mHttp;
};

class cIppPrinter final : public cPrinter {
public:
    cIppPrinter(tPrinterUrl url, const tHostAddress& host, ipp_t* attributes) : mUrl(std::move(url)), mHost(host) {
        const auto find = [&](const char* name) { return ippFindAttribute(attributes, name, IPP_TAG_ZERO); };
        const auto contains = [&](const char* name, const char* value) {
            ipp_attribute_t* const attribute = find(name);
            return attribute && ippContainsString(attribute, value);
        };
        if (const char* name = ippGetString(find("printer-info"), 0, nullptr)) mName = name;
        if (contains("document-format-supported", "application/pdf")) {
            mFormat = "application/pdf";
            mPage = {.language = ePageLanguage::pdf, .hasColour = ippGetBoolean(find("color-supported"), 0) != 0};
        } else if (contains("document-format-supported", "image/pwg-raster")) {
            mFormat = "image/pwg-raster";
            mPage = {.language = ePageLanguage::raster,
                     .hasColour = contains("pwg-raster-document-type-supported", "srgb_8")};
        } else {
            mFormat = "application/postscript";
            mPage = {.language = ePageLanguage::postScript,
                     .hasColour = ippGetBoolean(find("color-supported"), 0) != 0};
        }
    }

    std::string Name() const override { return mName; }
    tPageKind PageKind() const override { return mPage; }

    // Many take one job at a time.
    bool Send(std::string_view document, tGoesOn goesOn) override {
        const cDeadline patience(printerProgresses);
        bool isBusy = false;
        while (!SendOnce(document, goesOn, isBusy)) {
            if (!isBusy || patience.Expired() || !goesOn()) return false;
            Os::Sleep(std::chrono::milliseconds(500));
        }
        return true;
    }

private:
    bool SendOnce(std::string_view document, tGoesOn goesOn, bool& isBusy) const {
        cIppConnection printer(mUrl, mHost, goesOn);
        const tMessage request = printer.Request(IPP_OP_PRINT_JOB);
        ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_NAME, "job-name", nullptr, requester);
        ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_MIMETYPE, "document-format", nullptr, mFormat);
        ippAddString(request.get(), IPP_TAG_JOB, IPP_TAG_KEYWORD, "media", nullptr, "na_letter_8.5x11in");
        const tMessage answer = printer.Ask(request, document);
        isBusy = printer.IsBusy();
        if (!answer) return false;
        const int state = ippGetInteger(ippFindAttribute(answer.get(), "job-state", IPP_TAG_ENUM), 0);
        return state != IPP_JSTATE_ABORTED && state != IPP_JSTATE_CANCELED;
    }

    const tPrinterUrl mUrl;
    const tHostAddress mHost;
    std::string mName;
    const char* mFormat = nullptr;
    tPageKind mPage;
};

}  // namespace

tPrinter FindIppPrinter(std::string_view address, tGoesOn goesOn) {
    const auto url = ParsePrinterUrl(address, {.port = 631, .path = "/ipp/print"});
    const auto host = url ? FindHost(url->host, url->port, goesOn) : std::nullopt;
    if (!host) return nullptr;
    cIppConnection printer(*url, *host, goesOn);
    const tMessage request = printer.Request(IPP_OP_GET_PRINTER_ATTRIBUTES);
    const tMessage attributes = printer.Ask(request);
    return attributes ? std::make_shared<cIppPrinter>(*url, *host, attributes.get()) : nullptr;
}

}  // namespace orvista
