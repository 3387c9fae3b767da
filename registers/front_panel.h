#pragma once

// The front panel's keys, knobs and lamps: their tokens, and how the keyboard board numbers them. The driver and the
// board share these tables.

#include <array>
#include <cstdint>
#include <string_view>

namespace orvista {

// Where an input message comes from: the panel's own keys and knobs, then events of the instrument, then requests of
// other threads.
enum eToken : std::uint8_t {
#define TOKEN(name) name,
#include "registers/front_panel_tokens.inc"
#undef TOKEN
    EVT_ACQ_DONE,
    EVT_PLL,
    EVT_INSTRUMENT,
    EVT_CH1PROBE,           // to 4: another probe
    EVT_CH1PROBE_INT = 82,  // to 4: the probe's own interrupt
    EVT_CH1OVERLOAD = 93,   // to 5, the external input
    EVT_PROBE_POWER = 98,
    EVT_WAVEGEN_OVERLOAD,
    TOK_CONTROL,
    TOK_CALL,
    TOK_CHARACTER,
    TOK_INVALID = 254,
};
inline constexpr int tokenCount = 103;
static_assert(HKNB_CURSORS == 74 && EVT_PLL == 76 && TOK_CHARACTER == tokenCount - 1);

constexpr bool IsPanelToken(int token) {
    return token <= HKNB_CURSORS;
}
constexpr bool IsKnobTurn(int token) {
    return token >= HKNB_CH1POS && token <= HKNB_CURSORS;
}
constexpr eToken operator+(eToken first, int n) {  // of channel n, counted from 0: HK_CH1MODE + n
    return static_cast<eToken>(static_cast<int>(first) + n);
}
std::string_view TokenName(eToken token);  // "HK_RUN_STOP"; empty for all that isn't on the panel

enum eTurn : std::uint8_t { noTurn = 0, clockwise = 1, counterClockwise = 2 };

// Keyboards by the number that they tell.
enum class eKeyboard : std::uint8_t { tarnik = 0, braskPerformance = 1, braskEntry = 7, unknown = 9 };

// Lamps by the numbers that the keyboard test and the panel's views use. A keyboard hasn't all of them.
enum eLamp : std::uint8_t {
    lampCh1Knobs = 0,  // to 4, every second number
    lampCh1 = 1,       // likewise
    lampDigital = 8,
    lampAnalyze = 12,
    lampMath = 13,
    lampSingle = 14,
    lampStopped = 15,  // the red one of Run/Stop
    lampRunning = 16,  // the green one
    lampSearch = 17,
    lampZoom = 18,
    lampWfmIntensity = 19,
    lampWaveGen = 20,
    lampSerial = 22,
    lampReference = 23,
    lampMuxSerial = 24,  // what the shared scale and position knobs work on
    lampMuxDigital = 25,
    lampMuxMath = 26,
    lampMuxReference = 27,
};
inline constexpr int lampCount = 28, lampGroups = 4;
std::string_view LampName(int lamp);

struct tLamp {
    int group = lampGroups;  // this one: not fitted
    std::uint8_t mask = 0;
    bool IsFitted() const { return group < lampGroups; }
};

// The keyboard tells a key by row and column of a matrix, and a turn by the knob's number.
inline constexpr int keyRows = 8, keyColumns = 8, panelKnobs = 16;
struct tPanelLayout {
    std::array<eToken, keyRows * keyColumns> keys;
    std::array<eToken, panelKnobs> knobs;
    std::array<tLamp, lampCount> lamps;
};
const tPanelLayout& PanelLayout(eKeyboard keyboard);

// Messages of the keyboard and commands to it, by their first byte. Each has so many bytes behind it.
enum class eKbMessage : std::uint8_t {
    keyRow = 1,
    knobStep = 2,
    firmwareVersion = 3,
    boardInfo = 4,
    probeSense = 5,
    probeAdaptor = 6,
    errorReport = 7,
    lampRefresh = 8,  // it has lost its lamps
    i2cData = 9,
    i2cResult = 10,
};
inline constexpr std::size_t kbMessageLength[] = {0, 3, 1, 1, 3, 3, 1, 3, 1, 257, 1};

enum eKbCommand : std::uint8_t {
    kbSetLampGroup = 1,
    kbAskVersion = 2,
    kbVersionCheck = 3,
    kbAskBoardInfo = 4,
    kbAskProbeAdaptor = 5,
    kbAskProbeSense = 6,
    kbWriteControl = 7,
    kbWriteI2c = 8,
    kbReadI2c = 9,
    kbFetchI2cData = 10,
};
inline constexpr std::size_t kbCommandLength[] = {0, 2, 0, 1, 0, 2, 1, 2, 21, 5, 0};

}  // namespace orvista
