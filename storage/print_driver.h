#pragma once

// What a save or print job wants, and the drivers that turn it into bytes. A driver first takes everything it needs
// from the instrument, at the moment of the request; then it writes, while the instrument goes on.

#include <memory>
#include <string>

#include "controls/enumerations/palette.h"
#include "controls/enumerations/save_format.h"
#include "storage/output_port.h"

namespace orvista {

class cPrintDvr;
struct tPrintRequest;
using tWriterFactory = std::unique_ptr<cPrintDvr> (*)(const tPrintRequest& request);

struct tPrintRequest {
    tWriterFactory createWriter = nullptr;
    bool isLong = false;  // worth a softkey that ends it
    ePalette palette = ePalette::colour;
    bool invertGrat = false;   // pictures: colours that print well
    bool factors = false;      // with a text of the instrument's settings
    bool formFeed = false;     // prints: that text begins a new page
    bool landscape = false;    // prints
    bool allSegments = false;  // data: of a segmented acquisition
    int points = 0;            // data: at most so many of each signal; 0: all
    bool mayWait = false;      // a program's: of a record of the present order, not of an older trace
};

class cPrintDvr {
public:
    virtual ~cPrintDvr() = default;
    cPrintDvr() = default;
    cPrintDvr(const cPrintDvr&) = delete;
    cPrintDvr& operator=(const cPrintDvr&) = delete;

    // First, by programs, however long it takes: until there is a record of the present order. Others act meanwhile,
    // and save, too. False with the thread's last file error.
    virtual bool Await() { return true; }
    // By who holds the action lock, with the signal path halted. False with the thread's last file error.
    virtual bool Prepare() = 0;
    // The settings in words, for who has room for them. False: they get a file of their own.
    virtual bool TakeSettings(const std::string&) { return false; }
    virtual bool Write(cPrintIo& port) = 0;
};

// `MakeWriter<cPrintDvrCsv, ','>`
template <class Driver, auto... options>
std::unique_ptr<cPrintDvr> MakeWriter(const tPrintRequest& request) {
    return std::make_unique<Driver>(request, options...);
}

// For drivers while they work: shows how much is done, from 0 to 1. False when the user has cancelled the job.
bool ContinueJob(double done);

}  // namespace orvista
