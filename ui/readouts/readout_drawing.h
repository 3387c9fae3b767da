#pragma once

// What the readouts around the grid share. All draw on the drawing plane.

#include <cstdint>
#include <string>

#include "controls/menu_texts.h"
#include "controls/signal_sources.h"
#include "hardware/screen/rect.h"

namespace orvista {

inline constexpr tMenuText outOf{"of", "so many"};
std::string OutOf(const std::string& number, int count);  // "3 of 12"

inline constexpr int plainFont = 0, fixedFont = 1, boldFont = 2, symbolFont = 3;

// The name of a panel on a shaded band, between two caps.
void DrawTitleBar(const std::string& title, const Rect& bar);
// A panel of the right side, empty but for its title. Returns what is left below.
Rect DrawPanel(const Rect& rect, const std::string& title);

// Of readouts that may have no box behind them: each text then keeps the traces away from itself.
std::uint8_t BehindText();

// One line of text; what doesn't fit is shortened. Behind it, colour 0 leaves what is there.
void DrawLeft(std::string text, const Rect& line, std::uint8_t colour, int font = plainFont, std::uint8_t behind = 0);
void DrawRight(std::string text, const Rect& line, std::uint8_t colour, int font = plainFont, std::uint8_t behind = 0);
void DrawCentred(std::string text, const Rect& line, std::uint8_t colour, int font = plainFont);

// Why a bus that is switched on has no packets: a sentence, while no new record comes by itself. Else nothing.
std::string ReasonForNoPackets(int bus);

// A signal as its short sign: "1", "D7", "S2". With escape codes: the signs have fonts of their own.
std::string SourceSymbol(eChanId source);

// A signal's label beside its row, as near as the column allows. One that is being edited is inverted.
inline constexpr int labelWidth = 96;  // of the widest
void DrawLabel(const std::string& text, int row, const Rect& column, std::uint8_t colour, bool isEdited = false);

// Its sign in a box of its colour; one that is off only has the outline. Returns the column behind the box.
int DrawSourceBadge(eChanId source, int left, int bottom, bool isOn = true, const std::string& suffix = {});
int SourceBadgeWidth(eChanId source, const std::string& suffix = {});

}  // namespace orvista
