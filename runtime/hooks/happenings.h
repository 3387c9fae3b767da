#pragma once

#include <cstdint>

namespace orvista {

// The one result type of the remote side: 0 is success, everything else becomes an error in the connection's queue or
// a bit in its status registers. happening_table.cpp tells which.
enum class Happening : std::int16_t {
    success = 0,

    // What the engine finds wrong with a message.
    outOfMemory = -5,
    syntaxError = -6,
    executionError = -8,
    suffixNotAllowed = -9,
    queryError = -10,
    dataOutOfRange = -11,
    queryUnterminated = -12,
    queryInterrupted = -13,
    queryDeadlocked = -14,
    queryAfterIndefinite = -15,
    mnemonicTooLong = -16,
    invalidNumber = -17,
    invalidBlock = -18,
    invalidAfterHash = -19,
    invalidRadixDigit = -20,
    invalidString = -21,
    stringDataError = -22,
    tooManyDigits = -23,
    expressionError = -24,
    invalidExpression = -25,
    illegalKeyword = -27,
    noKeywords = -28,
    macroParameter = -30,
    invalidSuffix = -31,
    unknownKeyword = -32,
    undefinedHeader = -33,
    macroRedefinition = -34,
    illegalMacroLabel = -35,
    macroNotFound = -36,
    missingParameter = -37,
    parameterNotAllowed = -38,
    invalidCharacter = -39,
    noAnswerText = -40,
    invalidInsideMacro = -41,
    macroRecursion = -42,
    invalidSeparator = -43,
    valueOutOfRange = -45,
    numberNotAllowed = -46,
    keywordNotAllowed = -47,
    stringNotAllowed = -48,
    blockNotAllowed = -49,
    expressionNotAllowed = -50,
    tooMuchData = -52,
    suffixTooLong = -53,
    triggerNotAllowed = -54,
    notImplemented = -56,
    illegalValue = -57,
    exponentTooLarge = -58,
    suffixOutOfRange = -59,
    commandError = -64,
    dataTypeError = -65,
    macroExecutionError = -66,
    numericDataError = -67,
    badState = -78,

    // What handlers report.
    parameterError = 20,
    hardwareError = 21,
    dataCorrupt = 30,
    dataQuestionable = 31,
    hardwareMissing = 40,
    settingsConflict = 41,
    massStorageError = 50,
    missingMassStorage = 51,
    missingMedia = 52,
    corruptMedia = 53,
    mediaFull = 54,
    directoryFull = 55,
    fileNotFound = 56,
    fileNameError = 57,
    mediaProtected = 58,
    deviceError = 60,
    memoryError = 61,
    calibrationLost = 62,
    saveMemoryLost = 63,
    configurationLost = 64,
    storageFault = 70,
    selfTestFailed = 71,
    calibrationFailed = 72,
    softwareFault = 100,
    fileExists = 120,
    endOfFile = 121,
    readError = 122,
    writeError = 123,
    unknownFileType = 124,
    noDirectorySupport = 125,
    illegalOperation = 130,
    printCanceled = 131,
    printNotStarted = 132,
    invalidTraceFile = 133,
    compressionError = 134,
    noData = 135,
    unimplemented = 136,

    // What happens to the instrument: bits of the status registers.
    triggered = 301,
    armed = 302,
    operationComplete = 305,
    userActivity = 306,
    powerOn = 307,
    maskNewFailures = 310,
    maskTestEnded = 311,
    maskNoNewFailures = 312,
    maskTestStarted = 313,
    automaskDone = 314,
    overload = 320,  // of channel 1; those of the others follow
    running = 352,
    stopped = 353,
    clockLocked = 354,
    clockUnlocked = 355,
    powerSetupDone = 370,
    powerApplyDone = 371,
    powerDeskewDone = 372,

    // Signals between the parts of the engine; they never reach the queue.
    alreadyReported = -104,  // a handler has queued its own errors
    endOfInput = -103,       // the connection is closed, the string has ended
    deviceCleared = -102,    // the client gave up on its message
    busTrigger = -101,       // group execute trigger
    emptyUnit = -100,        // nothing between two separators
    indefiniteAnswer = -99,  // an answer without announced length went out; no other may follow it in its message
};

constexpr Happening operator+(Happening first, int n) {  // of channel n, counted from 0
    return static_cast<Happening>(static_cast<int>(first) + n);
}

// What may happen faster than anybody asks is counted: acquisitions that were ready for a trigger, and that had one.
struct tTriggerCounts {
    unsigned armed = 0, triggered = 0;
};

}  // namespace orvista
