/*
 * Turns a printer's id into something a job can print on. A table tells USB printers, which are
 * folders that receive numbered files, from network printers, which a service thread looks for.
 * Want leaves an address in the shared entries and wakes that thread; it searches without holding
 * the monitor and stores the result, for which Await lets jobs wait. A job's cPrinterPort gets its
 * printer in Open, collects the document in Write and sends it in Commit.
 */
#include "storage/printing/printers.h"

#include <algorithm>
#include <array>
#include <utility>

#include "runtime/file_system.h"
#include "runtime/os_sync.h"
#include "runtime/os_threads.h"
#include "runtime/path_names.h"
#include "runtime/services.h"
#include "storage/printing/network_printer.h"
#include "storage/spooler.h"

namespace orvista {

using namespace std::chrono_literals;

namespace {

struct tPort {
    ePrintDriverId id;
    const char* name;
    // Null marks a network printer; the functions below choose between the two kinds by it.
    const char* folder;  // of one on USB
};
constexpr tPort ports[] = {
    {ePrintDriverId::usbPrinter0, "LPT1:", "printer"},
    {ePrintDriverId::usbPrinter1, "LPT2:", "printer2"},
    {ePrintDriverId::networkPrinter0, "NETPRT0", nullptr},
    {ePrintDriverId::networkPrinter1, "NETPRT1", nullptr},
};
const tPort* PortOf(ePrintDriverId id) {
    const auto port = std::ranges::find(ports, id, &tPort::id);
    return port == std::end(ports) ? nullptr : port;
}

// --- A folder in place of a printer on USB

class cPrintFolder final : public cPrinter {
public:
    explicit cPrintFolder(const char* name) : mName(name) {}
    std::string Name() const override { return mName; }
    tPageKind PageKind() const override { return {}; }

    bool Send(std::string_view document, tGoesOn) override {
        const std::string folder = "\\" + mName;
        std::string path;
        // The empty path forces the first round. With print_1.pdf and print_2.pdf there, the loop
        // ends at print_3.pdf; a gap left by a deleted file is filled first.
        for (int number = 1; path.empty() || FileExists(path); ++number)
            path = JoinPath(folder, "print_" + std::to_string(number) + ".pdf");
        return WriteWholeFile(path, document);
    }

private:
    const std::string mName;
};

// Looks at the folder anew on each call, so a stick may come and go between calls.
tPrinter FindFolder(const tPort& port) {
    return DirectoryExists(std::string("\\") + port.folder) ? std::make_shared<cPrintFolder>(port.folder) : nullptr;
}

// --- Printers in the network

struct tNetworkPrinter {
    std::optional<tPrinterAddress> wanted;  // not looked for yet
    // True from Want until the result is stored. Together with an empty `wanted` it means that a
    // search is running.
    bool isBeingSetUp = false;
    tPrinter printer;
};

class cNetworkPrinters {
public:
    // Any thread.
    void Want(int number, const tPrinterAddress& address) {
        mMonitor.Alter([&] {
            const bool isAnywhere = !address.address.empty();
            // Replaces the whole entry, so the former printer is gone from here at once. An empty
            // address leaves an entry that is settled and has no printer.
            mPrinters[number] = {.wanted = isAnywhere ? std::optional(address) : std::nullopt,
                                 .isBeingSetUp = isAnywhere,
                                 .printer = nullptr};
        });
        Os::SignalEvent(Os::eEvent::setUpNetworkPrinter);
    }
    bool IsExpected(int number) {
        return mMonitor.Read([&] { return mPrinters[number].isBeingSetUp || mPrinters[number].printer; });
    }
    tPrinter Find(int number) {
        // Hands out a shared pointer: a job keeps its printer even if the entry is replaced while
        // it sends.
        return mMonitor.Read([&] { return mPrinters[number].printer; });
    }
    // Null can mean that goesOn said no, that the search found nobody, or that no printer is set
    // up.
    tPrinter Await(int number, tGoesOn goesOn) {
        const auto isSettled = [&] { return !mPrinters[number].isBeingSetUp; };
        while (!mMonitor.Wait(isSettled, 200ms))
            if (!goesOn()) return nullptr;
        return Find(number);
    }

    void Serve() {
        // The event doesn't tell which printer is meant, so all are looked at. One thread serves
        // them in turn: a slow search delays the next.
        while (Os::WaitForEvent(Os::eEvent::setUpNetworkPrinter))
            for (int number = 0; number < networkPrinters; ++number) SetUp(number);
    }

private:
    void SetUp(int number) {
        const auto take = [&] { return std::exchange(mPrinters[number].wanted, std::nullopt); };
        // Taking the address empties `wanted`. An address that arrives during the search is found
        // there in the next round.
        while (const std::optional<tPrinterAddress> address = mMonitor.Read(take)) {
            // Searching may take many seconds and is done outside the monitor, so that Want and
            // IsExpected needn't wait for it.
            const tPrinter printer = FindPrinter(*address, [] { return !Os::StopRequested(); });
            if (Os::StopRequested()) return;
            const bool isLatest = mMonitor.Alter([&] {
                tNetworkPrinter& own = mPrinters[number];
                // The result is out of date if another address has come in or the printer has been
                // taken away meanwhile. It is then dropped and not reported.
                if (own.wanted || !own.isBeingSetUp) return false;
                own = {.wanted = {}, .isBeingSetUp = false, .printer = printer};
                return true;
            });
            if (isLatest) ReportSetUp(number, printer != nullptr);
        }
    }

    Os::cMonitor mMonitor;
    std::array<tNetworkPrinter, networkPrinters> mPrinters;
    // Declared last and so destroyed first, before the monitor and the entries that Serve uses.
    Os::cThread mThread{"sNetworkPrintConfig"};

public:
    bool Start() {
        return mThread.Start([this] { Serve(); });
    }
    void Stop() {
        // The thread is stopped first, or SetUp could put a printer back into the cleared entries.
        mThread.Stop();
        mPrinters = {};
    }
};
cNetworkPrinters& NetworkPrinters() {
    static cNetworkPrinters printers;
    return printers;
}
// Only for network printers. Their ids must follow one another, as NetworkPrinter in the header
// also assumes.
int NumberOf(ePrintDriverId id) {
    return int(id) - int(ePrintDriverId::networkPrinter0);
}

// --- What a job writes to

class cPrinterPort final : public cPrintIo {
public:
    explicit cPrinterPort(ePrintDriverId id) : mId(id) {}

    bool Open(std::string_view, std::string_view) override {
        // Waits while a network printer is still being set up, until the job is no longer wanted.
        return (mPrinter = AwaitPrinter(mId, IsJobWanted)) != nullptr;
    }
    tPageKind PageKind() const override { return mPrinter ? mPrinter->PageKind() : tPageKind(); }
    bool Write(std::string_view bytes) override { return mDocument += bytes, true; }
    bool Commit() override {
        constexpr double drawn = 0.5;  // the rest takes as long as the printer does
        // Nothing has reached the printer before this point, so a job given up earlier leaves
        // nothing on paper.
        return mPrinter && ContinueJob(drawn) && mPrinter->Send(mDocument, IsJobWanted);
    }

private:
    static bool IsJobWanted() { return !IsPrintAborted() && !Os::StopRequested(); }

    const ePrintDriverId mId;
    tPrinter mPrinter;
    std::string mDocument;
};

const cServiceEntry service({
    .place = eService::spooler,
    .name = "sNetworkPrintConfig",
    .start = [](std::string&) { return NetworkPrinters().Start(); },
    .stop = [] { NetworkPrinters().Stop(); },
});

}  // namespace

tPrinter FindPrinter(const tPrinterAddress& address, tGoesOn goesOn) {
    const std::string& text = address.address;
    // A scheme decides alone: if that printer doesn't answer, no other way is tried.
    if (text.starts_with(shareStart)) return FindSharedPrinter(address, goesOn);
    if (text.starts_with("ipp://")) return FindIppPrinter(text, goesOn);
    if (text.starts_with("lpd://")) return FindLinePrinter(text, goesOn);
    if (text.starts_with("socket://")) return FindRawPrinter(text, goesOn);
    // A port this far behind belongs to a longer address, as IPP printers have it.
    constexpr std::size_t lastColonOfRaw = 6;
    const std::size_t colon = text.find(':');
    tPrinter printer;
    if (colon == text.npos || colon <= lastColonOfRaw) printer = FindRawPrinter(text, goesOn);
    // goesOn is asked again, so that giving up during one search doesn't begin the next.
    if (!printer && goesOn()) printer = FindIppPrinter(text, goesOn);
    if (!printer && goesOn()) printer = FindLinePrinter(text, goesOn);
    return printer;
}

std::string GetPrinterPortName(ePrintDriverId id) {
    const tPort* port = PortOf(id);
    return port ? port->name : "";
}

bool IsPrinterConnected(ePrintDriverId id) {
    const tPort* port = PortOf(id);
    return port && (port->folder ? FindFolder(*port) != nullptr : NetworkPrinters().IsExpected(NumberOf(id)));
}

std::optional<std::string> GetPrinterName(ePrintDriverId id) {
    const tPort* port = PortOf(id);
    // Find and not Await: asking for a name never waits for a search.
    const tPrinter printer = !port ? nullptr : port->folder ? FindFolder(*port) : NetworkPrinters().Find(NumberOf(id));
    return printer ? std::optional(printer->Name()) : std::nullopt;
}

cSet<ePalette> PalettesOf(ePrintDriverId id) {
    const tPort* port = PortOf(id);
    if (!port) return {};
    const tPrinter printer = port->folder ? nullptr : NetworkPrinters().Find(NumberOf(id));
    // Colour is ruled out only by a network printer that has been found; folders and printers not
    // yet known offer both palettes.
    if (printer && !printer->PageKind().hasColour) return {ePalette::grey};
    return {ePalette::colour, ePalette::grey};
}

tPrinter AwaitPrinter(ePrintDriverId id, tGoesOn goesOn) {
    const tPort* port = PortOf(id);
    if (!port) return nullptr;
    return port->folder ? FindFolder(*port) : NetworkPrinters().Await(NumberOf(id), goesOn);
}

void SetUpNetworkPrinter(int number, const tPrinterAddress& address) {
    // The number is used as an index as it is and must be from 0 to networkPrinters - 1.
    NetworkPrinters().Want(number, address);
}

std::unique_ptr<cPrintIo> MakePrinterPort(ePrintDriverId id) {
    return std::make_unique<cPrinterPort>(id);
}

std::vector<std::string> UsbPrinters() {
    std::vector<std::string> names;
    // The order is that of the table, which must therefore list the folders sorted.
    for (const tPort& port : ports)
        if (port.folder && FindFolder(port)) names.emplace_back(port.folder);
    return names;
}

}  // namespace orvista
