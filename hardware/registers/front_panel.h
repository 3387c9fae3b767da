#pragma once

// The front panel's keys, knobs and lamps: their tokens, and how the keyboard board numbers them. The driver and the
// board share these tables.

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

namespace orvista {

// Where an input message comes from. Up to the last knob these are the panel's own; events of the instrument follow.
enum eToken : std::uint8_t {
    SOFTKEY1,
    SOFTKEY2,
    SOFTKEY3,
    SOFTKEY4,
    SOFTKEY5,
    SOFTKEY6,
    // Hard keys
    HK_CH1MODE,
    HK_CH2MODE,
    HK_CH3MODE,
    HK_CH4MODE,
    HK_DIGMODE,
    HK_LABEL,
    HK_AUTOSCALE,
    HK_SAVE_RECALL,
    HK_MATH,
    HK_PRINT,
    HK_UTILITY,
    HK_CURSORS,
    HK_MEASURE,
    HK_TRIGGER,
    HK_FORCE_TRIG,
    HK_ACQUIRE,
    HK_DISPLAY,
    HK_RUN_STOP,
    HK_MODE_CPLG,
    HK_SINGLE,
    HK_HORIZONTAL,
    HK_SEARCH,
    HK_ZOOM,
    HK_NAVIGATE,
    HK_NAV_LEFT,
    HK_NAV_STOP,
    HK_NAV_RIGHT,
    HK_DFLT_SETUP,
    HK_WFM_INTENSITY,
    HK_QUICK_ACTION,
    HK_WAVEGEN,
    HK_ANALYZE,
    HK_SERIAL_DECODE,
    HK_REF_WFM,
    HK_HELP,
    HK_CLEAR_DISP,
    HK_MENU_OFF,
    // Pushes of knobs
    PK_ENTRY,
    PK_CH1POS,
    PK_CH2POS,
    PK_CH3POS,
    PK_CH4POS,
    PK_CH1VOLT,
    PK_CH2VOLT,
    PK_CH3VOLT,
    PK_CH4VOLT,
    PK_TRIG_LEVEL,
    PK_CURSORS_SEL,
    PK_TIMEPOS,
    PK_TIMESDIV,
    PK_WFM_INTENSITY,
    PK_MUX_SCALE,
    PK_MUX_POS,
    // Turns of knobs
    HKNB_CH1POS,
    HKNB_CH2POS,
    HKNB_CH3POS,
    HKNB_CH4POS,
    HKNB_CH1VOLT,
    HKNB_CH2VOLT,
    HKNB_CH3VOLT,
    HKNB_CH4VOLT,
    HKNB_ENTRY,
    HKNB_TIMESDIV,
    HKNB_TIMEPOS,
    HKNB_TRIG_LEVEL,
    HKNB_MUX_SCALE,
    HKNB_MUX_POS,
    HKNB_WFM_INTENSITY,
    HKNB_CURSORS,
    // Events
    EVT_ACQ_DONE,
    EVT_PLL,
    EVT_INSTRUMENT,
    EVT_CH1PROBE,
    EVT_CH2PROBE,
    EVT_CH3PROBE,
    EVT_CH4PROBE,  // another probe
    EVT_CH1PROBE_INT,
    EVT_CH2PROBE_INT,
    EVT_CH3PROBE_INT,
    EVT_CH4PROBE_INT,  // its interrupt
    EVT_CH1OVERLOAD = 93,
    EVT_CH2OVERLOAD,
    EVT_CH3OVERLOAD,
    EVT_CH4OVERLOAD,
    EVT_EXT_OVERLOAD,
    EVT_PROBE_POWER,
    EVT_WAVEGEN_OVERLOAD,
    // Requests of other threads
    TOK_CONTROL,
    TOK_CALL,
    TOK_VIEW,
    TOK_CHARACTER,
    TOK_INVALID = 254,
};
inline constexpr int tokenCount = 104;
constexpr bool IsPanelToken(int token) {
    return token <= HKNB_CURSORS;
}
constexpr bool IsKnobTurn(int token) {
    return token >= HKNB_CH1POS && token <= HKNB_CURSORS;
}

// The name of a panel token: "HK_RUN_STOP"; empty for the others. Without what stands before the first "_" it is what
// people call the key or knob.
std::string_view TokenName(eToken token);

// The keyboard sends keys as rows and columns of a matrix, and turns by the knob's number.
inline constexpr int keyRows = 8, keyColumns = 8, panelKnobs = 16;
struct tPanelLayout {
    std::array<eToken, keyRows * keyColumns> keys;
    std::array<eToken, panelKnobs> knobs;
};

// Keyboards by the number that they tell.
enum class eKeyboard : std::uint8_t { tarnik = 0, braskPerformance = 1, braskEntry = 7, unknown = 9 };
constexpr bool IsBraskKeyboard(eKeyboard keyboard) {
    return keyboard == eKeyboard::braskPerformance || keyboard == eKeyboard::braskEntry;
}
// On a Brask keyboard the intensity knob stands where the entry knob is, and acts as that.
const tPanelLayout& PanelLayout(eKeyboard keyboard);

}  // namespace orvista
