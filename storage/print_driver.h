#pragma once

// What a save or print job wants, and the drivers that turn it into bytes. A driver first takes everything it needs
// from the instrument, at the moment of the request; then it writes, while the instrument goes on.

#include <memory>
#include <string>

#include "controls/enumerations/palette.h"
#include "controls/enumerations/save_format.h"
#include "storage/output_port.h"

namespace orvista {

struct tPrintRequest {
    ePrintDriverId driver = ePrintDriverId::none;
    ePalette palette = ePalette::colour;
    bool invertGrat = false;   // pictures: colours that print well
    bool factors = false;      // with a text of the instrument's settings
    bool allSegments = false;  // data: of a segmented acquisition
    int points = 0;            // data: at most so many of each signal; 0: all
    bool mayWait = false;      // data: for an acquisition, when there is none with the settings as they are
};

class cPrintDvr {
public:
    virtual ~cPrintDvr() = default;
    cPrintDvr() = default;
    cPrintDvr(const cPrintDvr&) = delete;
    cPrintDvr& operator=(const cPrintDvr&) = delete;

    // By who holds the action lock, with the signal path halted. False with the thread's last file error.
    virtual bool Prepare() = 0;
    virtual bool Write(cPrintIo& port) = 0;
};

// Null for what can't be written.
std::unique_ptr<cPrintDvr> createPrintDvr(const tPrintRequest& request);

// For drivers while they work: shows how much is done, from 0 to 1. False when the user has cancelled the job.
bool ContinueJob(double done);

}  // namespace orvista
