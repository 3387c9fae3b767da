#pragma once

namespace orvista {

// Menus that more than their own softkeys know. The others have numbers of their own between these, up to 140.
enum class eMenuId : int {
    off = 0,
    start = 1,
    dialog = 3,
    channel1 = 4,  // 4 to 7
    externalInput = 8,
    probe1 = 9,        // 9 to 12
    probeCheck1 = 13,  // 13 to 16
    digital = 17,
    math = 20,
    cursors = 23,
    cursorUnits = 24,
    measure = 25,
    acquire = 26,
    display = 27,
    modeCoupling = 28,
    saveRecall = 29,
    horizontal = 30,  // always available: what comes up when another menu can't
    label = 31,
    trigger = 32,
    tvTrigger = 34,
    i2cSignals = 35,
    spiSignals = 36,
    spiBits = 37,
    canSignals = 42,
    canBits = 43,
    analyze = 54,
    serialDecode = 56,
    save = 62,
    saveAs = 63,
    saveFileName = 64,
    saveDetails = 65,
    recall = 66,
    defaultOrErase = 67,
    utility = 68,
    fileExplorer = 70,
    autoscale = 72,
    screenSaverText = 74,
    hostName = 79,
    demonstrations = 82,
    guidedDemos = 83,
    demoSteps = 84,
    cancel = 86,
    networkPrinter = 87,
    segments = 90,
    i2sSignals = 95,
    i2sBits = 98,
    linBits = 99,
    reference = 100,
    search = 103,
    searchCan = 106,
    searchLin = 107,
    searchI2s = 108,
    searchFlexRay = 109,
    remoteLog = 111,
    remoteLogFileName = 112,
    navigate = 113,
    training = 114,
    waveGenerator = 115,
    a429Bits = 125,
    searchA429Bits = 126,
    powerPrompt = 136,
    annotationEditor = 138,
    none = 143,
};
constexpr int menuCount = 141;

// What the entry knob adjusts. The softkeys are numbered at start; few entries have a fixed number.
enum class eEntryInputDeviceId : int {
    none = 0,
    predefinedLabel = 156,
};
constexpr int entryCount = 1000;

enum class ScreenSaverState : int { off, waiting, shown };

// Pictures of a bus configuration: they follow from its settings.
enum class eSpiCfgId : int {};
enum class eI2sCfgId : int {};

}  // namespace orvista
