/*
 * Turns the link's row and knob messages into key state and tokens, and lamp requests into
 * messages back to the keyboard. Key rows are stored as atomics on the link's thread before
 * keysChanged is called, so DecodeKey can read them on another thread without a lock. Lamp bits
 * are a copy of what was last sent, guarded by lampLock. Tokens and lamp places are looked up in
 * the current layout, so UsePanelLayout changes what the same row and column mean.
 */
#include "hardware/panel/panel_keys.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <bit>
#include <mutex>

#include "hardware/panel/keyboard_link.h"
#include "runtime/debug_output.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_sync.h"
#include "runtime/run_settings.h"

namespace orvista {

// The empty function lets OnKeyRowMsg call this without a check before anyone has set it; null
// must not be stored here.
constinit std::atomic<void (*)()> keysChanged{[] {}};
std::function<void()> mirrorLeds = [] {};

namespace {

struct tPanel {
    std::atomic<const tPanelLayout*> layout = &PanelLayout(eKeyboard::tarnik);
    std::array<std::atomic<std::uint8_t>, keyRows> rows{};  // bit n: the key of column n is down

    Os::cLock lampLock{"panel lamps"};
    std::array<std::uint8_t, lampGroups> lamps{};
};

tPanel& Panel() {
    static tPanel panel;
    return panel;
}

// With the lock: the last one sent must be the last one stored.
void SetLedGroup(int group, std::uint8_t bits) {
    Panel().lamps[group] = bits;
    const std::uint8_t command[] = {kbSetLampGroup, static_cast<std::uint8_t>(group), bits};
    SendKbMessage(command);
    // Runs with the lamp lock still held, and once for each group sent, so SetAllLeds calls it
    // lampGroups times.
    mirrorLeds();
}

}  // namespace

void UsePanelLayout(eKeyboard keyboard) {
    Panel().layout = &PanelLayout(keyboard);
}
const tPanelLayout& UsedPanelLayout() {
    return *Panel().layout.load();
}

void OnKeyRowMsg(std::span<const std::uint8_t> payload) {
    if (payload[0] >= keyRows) {
        DebugPrintfMasked(debugKeyboardLink, "Invalid key row %d\n", payload[0]);
        return;
    }
    Panel().rows[payload[0]] = payload[1];
    keysChanged.load()();
}

void OnKnobMsg(std::span<const std::uint8_t> payload) {
    // The low six bits are the knob and the top two the direction: 0x43 is knob 3 with turn 1.
    const int knob = payload[0] & 0x3F;
    const auto turn = static_cast<eTurn>(payload[0] >> 6);
    if (knob >= panelKnobs || (turn != clockwise && turn != counterClockwise)) {
        DebugPrintf("Invalid knob info %d\n", payload[0]);
        return;
    }
    const eToken token = Panel().layout.load()->knobs[knob];
    DebugPrintfMasked(debugKeyboardLink, "%s turn %s\n", TokenName(token).data(), turn == clockwise ? "CW" : "CCW");
    hooks::postKnob(token, turn);
}

bool IsAnyKeyDown() {
    return std::any_of(Panel().rows.begin(), Panel().rows.end(), [](const auto& row) { return row != 0; });
}

eToken DecodeKey() {
    int found = -1;
    for (int row = 0; row < keyRows; ++row) {
        const std::uint8_t columns = Panel().rows[row];
        if (columns == 0) continue;
        // A second row in use, or two bits in one row, means several keys. If row 2 alone holds
        // 0x08, found becomes 2 * keyColumns + 3.
        if (found >= 0 || !std::has_single_bit(columns)) return TOK_INVALID;
        found = row * keyColumns + std::countr_zero(columns);
    }
    if (found < 0) return TOK_INVALID;
    eToken token = Panel().layout.load()->keys[found];
    // Mirrors the softkeys end for end: SOFTKEY1 becomes SOFTKEY6 and the other way round.
    if (RunSettings().invertedSoftkeys && token >= SOFTKEY1 && token <= SOFTKEY6)
        token = eToken(SOFTKEY1 + SOFTKEY6 - token);
    DebugPrintfMasked(debugKeyboardLink, "Key %s returned\n", TokenName(token).data());
    return token;
}

void SetLed(eLamp lamp, bool on) {
    const tLamp& place = Panel().layout.load()->lamps[lamp];
    if (!place.IsFitted()) return;
    const std::scoped_lock lock(Panel().lampLock);
    // Lamps share their group's byte, so the neighbours' bits are kept. A byte that stays the same
    // isn't sent.
    const std::uint8_t before = Panel().lamps[place.group];
    const std::uint8_t bits = on ? before | place.mask : before & ~place.mask;
    if (bits != before) SetLedGroup(place.group, bits);
}

bool IsLedOn(eLamp lamp) {
    const tLamp& place = Panel().layout.load()->lamps[lamp];
    const std::scoped_lock lock(Panel().lampLock);
    return place.IsFitted() && (Panel().lamps[place.group] & place.mask) != 0;
}

void SetAllLeds(bool on) {
    const std::scoped_lock lock(Panel().lampLock);
    for (int group = 0; group < lampGroups; ++group) SetLedGroup(group, on ? 0xFF : 0);
}

void ResendLedGroups() {
    const std::scoped_lock lock(Panel().lampLock);
    for (int group = 0; group < lampGroups; ++group) SetLedGroup(group, Panel().lamps[group]);
}

}  // namespace orvista
