#pragma once

// Saves and prints, one job at a time. What a job shows is taken at once; then it is written on the thread tSpooler
// while the instrument goes on. A job that fails or is cancelled leaves the files as they were, and says why.

#include <functional>

#include "runtime/hooks/messages.h"
#include "storage/print_driver.h"

namespace orvista {

enum class eJobResult {
    done,    // or on its way
    busy,    // another job runs
    failed,  // the user, or the program whose command it was, has been told why
};

// What the user is told about a job.
struct tJobMessages {
    eMessage working = eMessage::savingFile, done = eMessage::fileSaved;
    eMessage failed = eMessage::none;  // none: what has failed with the file
};

struct tPrintJob {
    tPrintRequest request;
    std::unique_ptr<cPrintIo> port;
    std::string name{};  // that messages call it by
    tJobMessages messages{};
    std::function<void()> ended{};  // by the spooler's thread: the next job may begin
};

// Both by who holds the action lock, and both may leave the signal path halted: end with ResolveChanges.
eJobResult StartPrintJob(tPrintJob job);
// Returns when all is written, as remote programs expect it.
eJobResult RunPrintJob(tPrintJob job);

bool IsSpoolerBusy();
void AbortPrintJob();
bool IsPrintAborted();

}  // namespace orvista
