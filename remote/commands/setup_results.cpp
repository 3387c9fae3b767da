/*
 * Translates the outcome of saving or recalling a setup into the error that a command reports, and
 * gives the current setup as a single line.
 */
#include "remote/commands/setup_results.h"

namespace orvista {

Happening HappeningOf(ctrl::eSetupResult result) {
    using enum ctrl::eSetupResult;
    switch (result) {
        case done:
            return Happening::success;
        case busy:
            return Happening::settingsConflict;
        case missing:
            return Happening::fileNotFound;
        case unreadable:
        case notWritten:
            return Happening::massStorageError;
        case damaged:
        case otherProduct:
        case newerFormat:
            // A file that was read but can't be used as a setup gets the common answer below.
            break;
    }
    return Happening::unknownFileType;
}

// Between its elements a setup has line breaks and indentation, within texts neither.
std::string SetupInOneLine() {
    std::string setup = ctrl::cCtrlEngineOperator::Get().SaveSetupToString();
    bool isIndentation = false;
    // The flag lasts from a line break through the spaces behind it: "a", a line break and "  b c"
    // become "ab c", where the space within the text stays.
    std::erase_if(setup, [&](char c) { return isIndentation = c == '\n' || (isIndentation && c == ' '); });
    return setup;
}

}  // namespace orvista
