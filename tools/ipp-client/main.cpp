// ippclient SECONDS HOST ADDRESS PORT PATH ask KIND: writes what the printer tells of itself.
// ippclient SECONDS HOST ADDRESS PORT PATH print FORMAT DOCUMENT
//
// A printer that makes no progress for so many seconds ends the program, whatever the library waits for. So does one
// that tells too much.

#include <cups/cups.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <string_view>

#include "tools/ipp-client/printer_kind.h"
#include "tools/own_limits.h"

namespace orvista {
namespace {

constexpr const char* requester = "orvista";

// One deleter for the three kinds of handle. unique_ptr doesn't call it for null, so a file that
// couldn't be opened needs no check here.
struct tCloser {
    void operator()(http_t* http) const { httpClose(http); }
    void operator()(ipp_t* message) const { ippDelete(message); }
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using tMessage = std::unique_ptr<ipp_t, tCloser>;
using tFile = std::unique_ptr<std::FILE, tCloser>;

// One connection to one printer, with an alarm that is set again at each step forward. The three
// texts are kept as pointers, so they must outlive the object; here they are the program's
// arguments.
class cPrinterLine {
public:
    cPrinterLine(unsigned seconds, const char* host, const char* address, const char* port, const char* path)
        : mSeconds(seconds), mHost(host), mPort(std::atoi(port)), mPath(path) {
        // Set before the first call that may wait, so that looking up and connecting are covered
        // too.
        Progress();
        // The library would ask for accounts at the terminal.
        cupsSetPasswordCB2([](const char*, http_t*, const char*, const char*, void*) -> const char* { return nullptr; },
                           nullptr);
        cupsSetUser(requester);
        // The connection goes to the given address, while the host's name is kept for the URI. If
        // it fails, mHttp stays null and Ask gives up at once.
        http_addrlist_t* const addresses = httpAddrGetList(address, AF_UNSPEC, port);
        mHttp.reset(httpConnect2(host, mPort, addresses, AF_UNSPEC, HTTP_ENCRYPTION_IF_REQUESTED, 1,
                                 int(seconds) * 1000, nullptr));
        httpAddrFreeList(addresses);
    }

    // The order counts: IPP wants the printer's URI right behind the character set and language,
    // which ippNewRequest puts first. Callers add their own attributes behind these.
    tMessage Request(ipp_op_t operation) const {
        tMessage request(ippNewRequest(operation));
        char uri[HTTP_MAX_URI];
        httpAssembleURI(HTTP_URI_CODING_ALL, uri, sizeof uri, "ipp", nullptr, mHost, mPort, mPath);
        ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_URI, "printer-uri", nullptr, uri);
        ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_NAME, "requesting-user-name", nullptr, requester);
        return request;
    }

    // Null when the printer has refused it, or doesn't answer.
    tMessage Ask(const tMessage& request, std::FILE* document = nullptr) {
        if (!mHttp) return nullptr;
        Progress();
        // The length is announced before the data, so it has to cover the message and the whole
        // document.
        const std::size_t length = ippLength(request.get()) + (document ? SizeOf(document) : 0);
        http_status_t status = cupsSendRequest(mHttp.get(), request.get(), mPath, length);
        char portion[32768];
        // Goes on while the printer wants more. 80000 bytes go out as 32768, 32768 and 14464, and
        // each portion renews the alarm, so a long document may take longer in all than the limit
        // for one step.
        while (status == HTTP_STATUS_CONTINUE && document) {
            const std::size_t size = std::fread(portion, 1, sizeof portion, document);
            if (size == 0) break;
            Progress();
            status = cupsWriteRequestData(mHttp.get(), portion, size);
        }
        if (status != HTTP_STATUS_CONTINUE && status != HTTP_STATUS_OK) return nullptr;
        // The printer gets the full time once more to answer.
        Progress();
        tMessage answer(cupsGetResponse(mHttp.get(), mPath));
        // IPP counts its successes from zero up to this code, so a job taken with some attributes
        // ignored is accepted too.
        const bool isAccepted = answer && ippGetStatusCode(answer.get()) <= IPP_STATUS_OK_EVENTS_COMPLETE;
        if (!isAccepted) std::fprintf(stderr, "Printer %s: %s\n", mHost, cupsLastErrorString());
        // Has to be read before the answer is moved out below. main asks for it when the request
        // has failed.
        mIsBusy = answer && ippGetStatusCode(answer.get()) == IPP_STATUS_ERROR_BUSY;
        return isAccepted ? std::move(answer) : nullptr;
    }

    bool IsBusy() const { return mIsBusy; }

private:
    // Replaces the alarm that was running. Nobody handles the signal, so its default ends the
    // program in the middle of any wait.
    void Progress() const { alarm(mSeconds); }
    // Leaves the file at its beginning, from where Ask reads it.
    static std::size_t SizeOf(std::FILE* file) {
        std::fseek(file, 0, SEEK_END);
        const long size = std::ftell(file);
        std::rewind(file);
        return static_cast<std::size_t>(size);
    }

    const unsigned mSeconds;
    const char* const mHost;
    const int mPort;
    const char* const mPath;
    bool mIsBusy = false;
    std::unique_ptr<http_t, tCloser> mHttp;
};

tIppPrinterKind KindOf(ipp_t* attributes) {
    const auto find = [&](const char* name) { return ippFindAttribute(attributes, name, IPP_TAG_ZERO); };
    const auto contains = [&](const char* name, const char* value) {
        ipp_attribute_t* const attribute = find(name);
        return attribute && ippContainsString(attribute, value);
    };
    // Places in ippFormats; the order there and these numbers must change together.
    constexpr int pdf = 0, postScript = 1, raster = 2;
    const auto takes = [&](int format) { return contains("document-format-supported", ippFormats[format]); };
    // PDF is preferred, then raster. PostScript is what remains, even if the printer doesn't list
    // it.
    tIppPrinterKind kind{.format = takes(pdf) ? pdf : takes(raster) ? raster : postScript};
    // A raster printer has colour if it takes sRGB pages; the others say so themselves, and one
    // that says nothing counts as without.
    kind.hasColour = kind.format == raster ? contains("pwg-raster-document-type-supported", "srgb_8")
                                           : ippGetBoolean(find("color-supported"), 0) != 0;
    if (const char* name = ippGetString(find("printer-info"), 0, nullptr))
        std::strncpy(kind.name, name, sizeof kind.name - 1);
    return kind;
}

bool AskForKind(cPrinterLine& printer, const char* answer) {
    const tMessage attributes = printer.Ask(printer.Request(IPP_OP_GET_PRINTER_ATTRIBUTES));
    // Opened once the attributes are there, so a printer that doesn't answer leaves an earlier
    // file as it was.
    const tFile file(attributes ? std::fopen(answer, "wb") : nullptr);
    if (!file) return false;
    const tIppPrinterKind kind = KindOf(attributes.get());
    // Flushed here because the closer drops the result of fclose, where a full disk would
    // otherwise go unnoticed.
    return std::fwrite(&kind, sizeof kind, 1, file.get()) == 1 && std::fflush(file.get()) == 0;
}

// Succeeds when the printer has taken the job and hasn't already given it up. The printing itself
// isn't awaited. Attributes of the operation come before those of the job, as IPP orders its
// groups.
bool Print(cPrinterLine& printer, const char* format, const char* document) {
    const tFile file(std::fopen(document, "rb"));
    const tMessage request = printer.Request(IPP_OP_PRINT_JOB);
    ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_NAME, "job-name", nullptr, requester);
    ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_MIMETYPE, "document-format", nullptr, format);
    ippAddString(request.get(), IPP_TAG_JOB, IPP_TAG_KEYWORD, "media", nullptr, "na_letter_8.5x11in");
    const tMessage answer = file ? printer.Ask(request, file.get()) : nullptr;
    if (!answer) return false;
    const int state = ippGetInteger(ippFindAttribute(answer.get(), "job-state", IPP_TAG_ENUM), 0);
    return state != IPP_JSTATE_ABORTED && state != IPP_JSTATE_CANCELED;
}

}  // namespace
}  // namespace orvista

int main(int count, char** arguments) {
    const std::string_view what = count > 6 ? arguments[6] : "";
    if (!(what == "ask" && count == 8) && !(what == "print" && count == 9)) {
        std::fputs("usage: ippclient SECONDS HOST ADDRESS PORT PATH (ask KIND | print FORMAT DOCUMENT)\n", stderr);
        return 1;
    }
    // 64 MiB on top of what is in use, set before anything from the printer can arrive.
    orvista::LimitMemory(64 << 20);
    orvista::cPrinterLine printer(unsigned(std::atoi(arguments[1])), arguments[2], arguments[3], arguments[4],
                                  arguments[5]);
    const bool isDone = what == "ask" ? orvista::AskForKind(printer, arguments[7])
                                      : orvista::Print(printer, arguments[7], arguments[8]);
    // The caller can tell a printer that is busy from one that has failed by the exit code.
    return isDone ? 0 : printer.IsBusy() ? orvista::ippPrinterIsBusy : 1;
}
