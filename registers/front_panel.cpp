/*
 * Holds the tables that turn panel tokens and lamp numbers into names, and a keyboard's matrix
 * positions, knob numbers and lamp numbers into what it has there. The second keyboard's layout is
 * derived from the first one while compiling. The lookups at the end only read these constants, so
 * they need no set-up or order of calls, and what they return stays valid as long as the program
 * runs.
 */
#include "registers/front_panel.h"

namespace orvista {
namespace {

// Made from the same list as the start of eToken, in the same order, so a token's value is its
// index here.
constexpr std::string_view tokenNames[] = {
#define TOKEN(name) #name,
#include "registers/front_panel_tokens.inc"
#undef TOKEN
};

// By lamp number. 9, 10, 11 and 21 have no name in eLamp and carry their number instead.
constexpr std::string_view lampNames[lampCount] = {
    "CH1_KNOBS", "CH1",     "CH2_KNOBS", "CH2",        "CH3_KNOBS",   "CH3",           "CH4_KNOBS",
    "CH4",       "DIGITAL", "LAMP9",     "LAMP10",     "LAMP11",      "ANALYZE",       "MATH",
    "SINGLE",    "STOPPED", "RUNNING",   "SEARCH",     "ZOOM",        "WFM_INTENSITY", "WAVEGEN",
    "LAMP21",    "SERIAL",  "REFERENCE", "MUX_SERIAL", "MUX_DIGITAL", "MUX_MATH",      "MUX_REFERENCE"};

// clang-format off
constexpr tPanelLayout tarnik = {
    .keys = {
        HK_HORIZONTAL, HK_ZOOM, HK_SEARCH, HK_NAVIGATE, HK_NAV_LEFT, HK_NAV_STOP, HK_NAV_RIGHT, TOK_INVALID,
        HK_TRIGGER, HK_MODE_CPLG, HK_FORCE_TRIG, HK_RUN_STOP, HK_SINGLE, HK_DFLT_SETUP, HK_AUTOSCALE, TOK_INVALID,
        HK_ACQUIRE, HK_WFM_INTENSITY, HK_DISPLAY, HK_CURSORS, HK_MEASURE, HK_SAVE_RECALL, HK_PRINT, HK_CLEAR_DISP,
        HK_UTILITY, HK_QUICK_ACTION, HK_WAVEGEN, HK_ANALYZE, HK_SERIAL_DECODE, HK_DIGMODE, HK_MATH, HK_REF_WFM,
        HK_HELP, HK_LABEL, HK_CH1MODE, HK_CH2MODE, HK_CH3MODE, HK_CH4MODE, TOK_INVALID, TOK_INVALID,
        PK_TIMESDIV, PK_TIMEPOS, PK_TRIG_LEVEL, PK_WFM_INTENSITY, PK_ENTRY, PK_CURSORS_SEL, PK_MUX_SCALE, PK_MUX_POS,
        PK_CH1VOLT, PK_CH1POS, PK_CH2VOLT, PK_CH2POS, PK_CH3VOLT, PK_CH3POS, PK_CH4VOLT, PK_CH4POS,
        HK_MENU_OFF, SOFTKEY1, SOFTKEY2, SOFTKEY3, SOFTKEY4, SOFTKEY5, SOFTKEY6, TOK_INVALID,
    },
    .knobs = {
        HKNB_TIMESDIV, HKNB_TRIG_LEVEL, HKNB_ENTRY, HKNB_MUX_SCALE,
        HKNB_TIMEPOS, HKNB_WFM_INTENSITY, HKNB_CURSORS, HKNB_MUX_POS,
        HKNB_CH1VOLT, HKNB_CH2VOLT, HKNB_CH3VOLT, HKNB_CH4VOLT,
        HKNB_CH1POS, HKNB_CH2POS, HKNB_CH3POS, HKNB_CH4POS,
    },
    .lamps = {{
        {3, 0x08}, {1, 0x80}, {3, 0x04}, {1, 0x40}, {3, 0x02}, {1, 0x20}, {3, 0x01}, {1, 0x10},
        {2, 0x20}, {}, {0, 0x80}, {0, 0x40}, {1, 0x08}, {2, 0x40}, {0, 0x10}, {0, 0x08},
        {0, 0x04}, {0, 0x01}, {0, 0x02}, {}, {1, 0x02}, {1, 0x04}, {2, 0x10}, {2, 0x80},
        {2, 0x01}, {2, 0x02}, {2, 0x04}, {2, 0x08},
    }},
};

// The entry knob stands where the other keyboard has the intensity knob; there are fewer lamps.
constexpr tPanelLayout Brask() {
    tPanelLayout brask = tarnik;
    // Row 5 and column 3, counted from 0, give index 5 * 8 + 3 = 43, where tarnik has
    // PK_WFM_INTENSITY. Index 44 keeps its PK_ENTRY, so here two places give one token.
    brask.keys[5 * keyColumns + 3] = PK_ENTRY;
    brask.knobs[5] = HKNB_ENTRY;
    // Replaces the whole array. An empty entry has group = lampGroups, so IsFitted() is false for
    // it.
    brask.lamps = {{
        {}, {1, 0x80}, {}, {1, 0x40}, {}, {1, 0x20}, {}, {1, 0x10},
        {}, {0, 0x01}, {}, {}, {}, {}, {0, 0x10}, {0, 0x08},
        {0, 0x04}, {}, {}, {0, 0x20}, {0, 0x40}, {}, {}, {},
        {1, 0x01}, {1, 0x02}, {1, 0x04}, {1, 0x08},
    }};
    return brask;
}
constexpr tPanelLayout brask = Brask();
// clang-format on

}  // namespace

// The list ends with HKNB_CURSORS, 74; EVT_ACQ_DONE, 75, and all above it give an empty view.
std::string_view TokenName(eToken token) {
    return token < std::size(tokenNames) ? tokenNames[token] : std::string_view();
}

// Indexes without a check: lamp must be 0 to lampCount - 1.
std::string_view LampName(int lamp) {
    return lampNames[lamp];
}

// Every other value, eKeyboard::unknown included, gets the tarnik layout.
const tPanelLayout& PanelLayout(eKeyboard keyboard) {
    return keyboard == eKeyboard::braskPerformance || keyboard == eKeyboard::braskEntry ? brask : tarnik;
}

}  // namespace orvista
