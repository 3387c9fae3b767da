/*
 * Holds the fixed knowledge about happenings: which error number and text belong to a code, which
 * register bit it changes, and how the status registers are chained. Errors and bits are sorted by
 * code and searched by bisection through Find; the registers are indexed directly by eRegister.
 * The compiler checks the sorting and the number of registers, but not whether the rows of the
 * registers are in the right order. Nothing here changes at run time, so lookups need no lock and
 * the pointers they return stay valid.
 */
#include "remote/engine/happening_table.h"

#include <algorithm>
#include <iterator>

namespace orvista {
namespace {

using enum Happening;

// Sorted by the value of the code, not by the number that the client reads, which is why 112 and
// 113 stand before 104. A new row has to go where its code belongs. Several codes may share a
// number: badState, notImplemented, noAnswerText and noKeywords all read as -310, so a number
// doesn't lead back to one code. Every row with a negative number takes a note; of the positive
// ones, only illegalOperation and noData do.
constexpr tHappeningError errors[] = {
    {Happening(-88), -321, "Out of memory", true},
    {Happening(-84), -310, "System error", true},
    {Happening(-83), -310, "System error", true},
    {Happening(-82), -310, "System error", true},
    {Happening(-81), -310, "System error", true},
    {Happening(-80), -310, "System error", true},
    {badState, -310, "System error", true},
    {numericDataError, -120, "Numeric data error", true},
    {macroExecutionError, -272, "Macro execution error", true},
    {dataTypeError, -104, "Data type error", true},
    {commandError, -100, "Command error", true},
    {suffixOutOfRange, -114, "Header suffix out of range", true},
    {exponentTooLarge, -123, "Exponent too large", true},
    {illegalValue, -224, "Illegal parameter value", true},
    {notImplemented, -310, "System error", true},
    {triggerNotAllowed, -105, "GET not allowed", true},
    {suffixTooLong, -134, "Suffix too long", true},
    {tooMuchData, -223, "Too much data", true},
    {expressionNotAllowed, -178, "Expression data not allowed", true},
    {blockNotAllowed, -168, "Block data not allowed", true},
    {stringNotAllowed, -158, "String data not allowed", true},
    {keywordNotAllowed, -148, "Character data not allowed", true},
    {numberNotAllowed, -128, "Numeric data not allowed", true},
    {valueOutOfRange, -222, "Data out of range", true},
    {invalidSeparator, -103, "Invalid separator", true},
    {macroRecursion, -276, "Macro recursion error", true},
    {invalidInsideMacro, -183, "Invalid inside macro definition", true},
    {noAnswerText, -310, "System error", true},
    {invalidCharacter, -101, "Invalid character", true},
    {parameterNotAllowed, -108, "Parameter not allowed", true},
    {missingParameter, -109, "Missing parameter", true},
    {macroNotFound, -278, "Macro header not found", true},
    {illegalMacroLabel, -273, "Illegal macro label", true},
    {macroRedefinition, -277, "Macro redefinition not allowed", true},
    {undefinedHeader, -113, "Undefined header", true},
    {unknownKeyword, -113, "Undefined header", true},
    {invalidSuffix, -131, "Invalid suffix", true},
    {macroParameter, -181, "Invalid outside macro definition", true},
    {noKeywords, -310, "System error", true},
    {illegalKeyword, -224, "Illegal parameter value", true},
    {Happening(-26), -171, "Invalid expression", true},
    {invalidExpression, -171, "Invalid expression", true},
    {expressionError, -170, "Expression error", true},
    {tooManyDigits, -124, "Too many digits", true},
    {stringDataError, -150, "String data error", true},
    {invalidString, -151, "Invalid string data", true},
    {invalidRadixDigit, -121, "Invalid character in number", true},
    {invalidAfterHash, -101, "Invalid character", true},
    {invalidBlock, -161, "Invalid block data", true},
    {invalidNumber, -121, "Invalid character in number", true},
    {mnemonicTooLong, -112, "Program mnemonic too long", true},
    {queryAfterIndefinite, -440, "Query UNTERMINATED after indefinite response", true},
    {queryDeadlocked, -430, "Query DEADLOCKED", true},
    {queryInterrupted, -410, "Query INTERRUPTED", true},
    {queryUnterminated, -420, "Query UNTERMINATED", true},
    {dataOutOfRange, -222, "Data out of range", true},
    {queryError, -400, "Query error", true},
    {suffixNotAllowed, -138, "Suffix not allowed", true},
    {executionError, -200, "Execution error", true},
    {syntaxError, -102, "Syntax error", true},
    {outOfMemory, -321, "Out of memory", true},
    {parameterError, -220, "Parameter error", true},
    {hardwareError, -240, "Hardware error", true},
    {dataCorrupt, -230, "Data corrupt or stale", true},
    {dataQuestionable, -231, "Data questionable", true},
    {hardwareMissing, -241, "Hardware missing", true},
    {settingsConflict, -221, "Settings conflict", true},
    {massStorageError, -250, "Mass storage error", true},
    {missingMassStorage, -251, "Missing mass storage", true},
    {missingMedia, -252, "Missing media", true},
    {corruptMedia, -253, "Corrupt media", true},
    {mediaFull, -254, "Media full", true},
    {directoryFull, -255, "Directory full", true},
    {fileNotFound, -256, "File name not found", true},
    {fileNameError, -257, "File name error", true},
    {mediaProtected, -258, "Media protected", true},
    {deviceError, -300, "Device specific error", true},
    {memoryError, -311, "Memory error", true},
    {calibrationLost, -313, "Calibration memory lost", true},
    {saveMemoryLost, -314, "Save/recall memory lost", true},
    {configurationLost, -315, "Configuration memory lost", true},
    {storageFault, -320, "Storage fault", true},
    {selfTestFailed, -330, "Self-test failed", true},
    {calibrationFailed, -340, "Calibration failed", true},
    {softwareFault, 10, "Software Fault Occurred", false},
    {fileExists, 100, "File Exists", false},
    {endOfFile, 101, "End-O-File Found", false},
    {readError, 102, "Read Error", false},
    {writeError, 103, "Write Error", false},
    {unknownFileType, 112, "Unknown File Type", false},
    {noDirectorySupport, 113, "Directory Not Supported", false},
    {illegalOperation, 104, "Illegal Operation", true},
    {printCanceled, 105, "Print Canceled", false},
    {printNotStarted, 106, "Print Initialization Failed", false},
    {invalidTraceFile, 107, "Invalid Trace File", false},
    {compressionError, 108, "Compression Error", false},
    {noData, 109, "No Data For Operation", true},
    {unimplemented, 666, "Unimplemented", false},
};

constexpr auto event = tHappeningBit::eEffect::event;
// Conditions come in pairs of codes that share a bit: running sets bit 3 of the operation register
// and stopped clears it. A code that sets a condition without a partner to clear it would leave
// the bit standing.
constexpr auto comes = tHappeningBit::eEffect::setCondition;
constexpr auto goes = tHappeningBit::eEffect::clearCondition;

// Sorted by code like the errors. The bit has to agree with the masks in the table of registers,
// or the happening is recorded nowhere that a client is told of: the overload rows use bits 0 to 4
// and 6 to 10, which is just the mask 0x07DF. There is no row for overload + 5, and bit 5 is
// missing from that mask as well.
constexpr tHappeningBit bits[] = {
    {triggered, event, 0, eRegister::trigger},
    {armed, event, 0, eRegister::armed},
    {operationComplete, event, 0, eRegister::standardEvent},
    {userActivity, event, 6, eRegister::standardEvent},
    {powerOn, event, 7, eRegister::standardEvent},
    {Happening(308), event, 0, eRegister::message},
    {maskNewFailures, event, 1, eRegister::maskTest},
    {maskTestEnded, event, 0, eRegister::maskTest},
    {maskNoNewFailures, event, 9, eRegister::maskTest},
    {maskTestStarted, event, 8, eRegister::maskTest},
    {automaskDone, event, 10, eRegister::maskTest},
    {Happening(315), event, 1, eRegister::operationBit8},
    {Happening(316), event, 0, eRegister::operationBit8},
    {overload, event, 0, eRegister::overload},
    {overload + 1, event, 1, eRegister::overload},
    {overload + 2, event, 2, eRegister::overload},
    {overload + 3, event, 3, eRegister::overload},
    {overload + 4, event, 4, eRegister::overload},
    {overload + 6, event, 6, eRegister::overload},
    {overload + 7, event, 7, eRegister::overload},
    {overload + 8, event, 8, eRegister::overload},
    {overload + 9, event, 9, eRegister::overload},
    {overload + 10, event, 10, eRegister::overload},
    {Happening(350), comes, 0, eRegister::operation},
    {Happening(351), goes, 0, eRegister::operation},
    {running, comes, 3, eRegister::operation},
    {stopped, goes, 3, eRegister::operation},
    {clockLocked, comes, 12, eRegister::hardware},
    {clockUnlocked, goes, 12, eRegister::hardware},
    {Happening(360), comes, 0, eRegister::hardware},
    {Happening(361), goes, 0, eRegister::hardware},
    {Happening(362), comes, 1, eRegister::hardware},
    {Happening(363), goes, 1, eRegister::hardware},
    {powerSetupDone, event, 0, eRegister::power},
    {powerApplyDone, event, 1, eRegister::power},
    {powerDeskewDone, event, 2, eRegister::power},
};

// In the order of eRegister.
constexpr tShrRegisterDesc registers[] = {
    {eRegister::statusByte, -1, 0x7FFF, 0, 0},     {eRegister::statusByte, 0, 0x0001, 0, 0x0001},
    {eRegister::statusByte, 1, 0, 0, 0},           {eRegister::statusByte, 2, 0, 0, 0},
    {eRegister::statusByte, 4, 0, 0, 0},           {eRegister::statusByte, 5, 0x007F, 0, 0x00FF},
    {eRegister::statusByte, 7, 0x08A8, 0, 0x08A8}, {eRegister::operation, 5, 0x0001, 0, 0x0001},
    {eRegister::operation, 7, 0x0007, 0, 0x0007},  {eRegister::operation, 8, 0, 0, 0},
    {eRegister::operation, 9, 0x0703, 0, 0x0703},  {eRegister::operation, 10, 0, 0, 0},
    {eRegister::operation, 11, 0x07DF, 0, 0x07DF}, {eRegister::operation, 12, 0x1003, 0, 0x1001},
};
// Guards the count only; two rows that have changed places would still compile and give each
// register the other's parent and masks. The status byte names itself as its parent with bit -1,
// because nothing is above it. The operation register starts with 0x08A8, bits 3, 5, 7 and 11:
// running, armed, power and overload. Bits 9 and 12, where mask test and hardware report, are left
// out. The hardware register lets bits 0, 1 and 12 raise events, but enables only 0 and 12. No
// register starts with a negative filter, so a condition that goes raises no event until that is
// changed.
static_assert(std::size(registers) == static_cast<std::size_t>(eRegister::count));

// Works for each table whose rows have a member named code. lower_bound gives the first row that
// isn't below the code, which may be a different one or the end of the table; both mean that the
// code isn't listed, and the result is null.
template <typename T, std::size_t n, typename Code>
const T* Find(const T (&table)[n], Code code) {
    const T* found = std::ranges::lower_bound(table, code, {}, &T::code);
    return found != std::end(table) && found->code == code ? found : nullptr;
}

// Bisection in an unsorted table would miss rows without any sign of it, so a misplaced row stops
// the build here. Equal neighbours count as sorted: a code entered twice compiles, and Find gives
// the first of its rows.
static_assert(std::ranges::is_sorted(errors, {}, &tHappeningError::code));
static_assert(std::ranges::is_sorted(bits, {}, &tHappeningBit::code));

}  // namespace

// The value is used as an index without a check, so it has to be a real register and not
// eRegister::count.
const tShrRegisterDesc& DescriptionOf(eRegister which) {
    return registers[static_cast<int>(which)];
}

const tHappeningError* ErrorOf(Happening code) {
    return Find(errors, code);
}

const tHappeningBit* BitOf(Happening code) {
    return Find(bits, code);
}

// Goes by the number that the client reads, from -199 to -100. A syntaxError with -102 is inside
// and a settingsConflict with -221 is not. Macro errors fall on both sides: invalidInsideMacro has
// -183, macroRecursion has -276. Codes that aren't in the table give false.
bool IsCommandError(Happening code) {
    const tHappeningError* error = ErrorOf(code);
    return error && error->number <= -100 && error->number >= -199;
}

}  // namespace orvista
