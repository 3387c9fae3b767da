#pragma once

// How this run of the instrument was started.

#include <span>
#include <string>

#include "runtime/build_variant.h"

namespace orvista {

struct tRunSettings {
    std::string root = "instrument";  // the folder that holds the instrument's volumes
    int portOffset = 0;               // added to every port, so that several instruments run side by side
    std::string listenAddress = "127.0.0.1";
    const tBuildVariant* build = &buildVariants[0];

    // For bring-up and service.
    bool trace = false;             // debug texts on the console, too
    bool traceSettings = false;     // ... with those of the settings
    bool builtInTexts = false;      // menu texts without the language files
    bool quickSave = false;         // the last setup is kept in its short form
    bool invertedSoftkeys = false;  // the panel's softkeys are wired in reverse
    bool oldAdcStartup = false;
    bool disableDcc = false;                                   // the converters' duty-cycle correction
    bool monitorDll = false;                                   // the converters' delay loops
    bool sliceId = false, sliceId1 = false, sliceId2 = false;  // patterns of the converters' slices
    int calibrationChannel = 0;                                // 1 to 4: only this one is calibrated; 0: all
};

enum class eCommandLine { run, help, refused };
// The arguments follow the program's name. For help and refused, message says what to print.
eCommandLine ParseCommandLine(std::span<const char* const> arguments, tRunSettings& settings, std::string& message);

const tRunSettings& RunSettings();
void SetRunSettings(const tRunSettings& settings);  // at the start, before any other thread
int PortOfThisRun(int port);                        // the port that this instrument uses in place of the usual one

}  // namespace orvista
