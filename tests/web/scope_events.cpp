/*
 * Feeds a viewer's events to cVncScopeEvents and compares what arrives in the panel's queue.
 * Posted empties that queue into one line of text, running posted calls on the way, so no panel
 * thread is needed. The queue and the input locks are shared by the tests, which is why each
 * begins by resetting the locks and throwing away what is left in the queue.
 */
#include "web/remote_panel/scope_events.h"

#include <doctest/doctest.h>

#include <bit>
#include <chrono>
#include <limits>
#include <string>
#include <thread>
#include <vector>

#include "controls/engine.h"
#include "settings/catalogue.h"
#include "settings/channel/channel_controls.h"
#include "ui/input/front_panel_message.h"
#include "ui/input/input_locks.h"
#include "ui/input/keyboard_input.h"

using namespace orvista;
using vnc::tEvent;

namespace {

// What reached the panel's queue: "ENTRY turned 2, SOFTKEY1 0" with kinds as numbers; characters as theirs.
std::string Posted() {
    // Waits for nothing, so it ends with the queue empty. A call that is run here may post more,
    // which the same loop picks up behind what was waiting: two steps of the wheel give both calls
    // first, then both turns.
    std::string text;
    while (const auto message = QLocalMsg().Receive(std::chrono::nanoseconds(0))) {
        if (!text.empty()) text += ", ";
        if (message->type == eFpMsg::callAlone) {
            text += "call";
            message->callFn();
        } else if (message->type == eFpMsg::control) {
            text += message->control->Name() + " " + std::to_string(std::get<double>(message->ctrlValue));
        } else if (message->type == eFpMsg::character) {
            text += "character " + std::to_string(message->character);
        } else {
            text += std::string(TokenName(message->token)) + " " + std::to_string(static_cast<int>(message->type));
            if (message->value != noTurn) text += message->value == clockwise ? " right" : " left";
        }
    }
    return text;
}

tEvent Key(std::uint32_t symbol, bool pressed = true) {
    return {.type = tEvent::keyChanged, .key = {symbol, pressed}};
}
tEvent Pointer(std::uint32_t x, std::uint32_t y, std::uint32_t buttons) {
    return {.type = tEvent::pointerChanged, .pointer = {{x, y}, buttons}};
}
// The value travels as the two 32-bit halves of a double, in the order they have in memory.
// Command, first and second are cut to a byte each, so 255 is the highest that can be tested.
tEvent Panel(int command, int first, int second = 0, double value = 0) {
    const auto bits = std::bit_cast<std::array<std::uint32_t, 2>>(value);
    return {.type = tEvent::panelCommand,
            .panel = {static_cast<std::uint8_t>(command), static_cast<std::uint8_t>(first),
                      static_cast<std::uint8_t>(second), bits}};
}

}  // namespace

TEST_CASE("Mouse and keyboard of a viewer press softkeys, turn the entry knob and type") {
    ResetFpInDeviceLocks();
    Posted();
    // One bit for each button, as the RFB protocol has them; the wheel counts as two buttons.
    constexpr std::uint32_t left = 1, right = 4, up = 8, down = 16;
    // A softkey let go on itself soon gives 0, then 1; let go elsewhere it ends with 3. A right
    // click gives a single 2 and nothing on release. A press beside the softkeys posts no key,
    // even if it ends on one. Typed symbols are X11's: 0xFF0D is Return and 0xFFB7 the keypad's 7,
    // and releasing a character posts nothing.
    const struct {
        const char* what;
        std::vector<tEvent> events;
        std::string posted;
    } cases[] = {
        {"click", {Pointer(7, 441, 0), Pointer(7, 441, left), Pointer(8, 442, 0)}, "SOFTKEY1 0, SOFTKEY1 1"},
        {"last pixel", {Pointer(792, 478, left), Pointer(792, 478, 0)}, "SOFTKEY6 0, SOFTKEY6 1"},
        {"change of mind",
         {Pointer(150, 450, left), Pointer(300, 450, left), Pointer(300, 450, 0)},
         "SOFTKEY2 0, SOFTKEY2 3"},
        {"beside the softkeys", {Pointer(300, 200, left), Pointer(20, 450, 0)}, "call, call"},
        {"right click", {Pointer(280, 450, right), Pointer(280, 450, 0)}, "SOFTKEY3 2"},
        {"wheel",
         {Pointer(1, 1, up), Pointer(1, 1, 0), Pointer(1, 1, down), Pointer(1, 1, 0)},
         "call, call, HKNB_ENTRY 5 right, HKNB_ENTRY 5 left"},
        {"typed",
         {Key('t'), Key('t', false), Key(0xFF0D), Key(0xFF08), Key(0xFFB7), Key(0xFF52)},
         "character 116, character 13, character 8, character 55, character " + std::to_string(keyUp)},
    };
    for (const auto& row : cases) {
        CAPTURE(row.what);
        // A new viewer for each row, so that no button stays held from the row before.
        cVncScopeEvents viewer;
        for (const tEvent& event : row.events) viewer.Handle(event);
        CHECK(Posted() == row.posted);
    }
    cVncScopeEvents viewer;  // who holds a softkey wants to read what it does
    viewer.Handle(Pointer(7, 441, left));
    // Long enough to count as holding: the 2 comes, and the release then gives 3 instead of 1.
    std::this_thread::sleep_for(std::chrono::milliseconds(1200));
    viewer.Handle(Pointer(7, 441, 0));
    CHECK(Posted() == "SOFTKEY1 0, SOFTKEY1 2, SOFTKEY1 3");
}

TEST_CASE("Commands to the panel press any key and turn any knob; what makes no sense does nothing") {
    ResetFpInDeviceLocks();
    Posted();
    // Commands name a setting by group and index, which the engine can look up once it knows the
    // catalogue.
    ctrl::cCtrlEngineOperator::Get().Start(ctrl::Catalogue());
    const int group = static_cast<int>(ctrl::Group::chan2);
    const int scale = ctrl::chanScale[1].Index();
    // Commands 0, 1 and 2 go through a call, which is posted even when nothing comes of it, as for
    // key 35 or a value that is no number. For knob 28 the second number picks the channel from
    // zero: 2 turns channel 3, 4 turns none. Knob 22 presses HK_MATH before it turns the shared
    // knob. Commands 6, 8 and 10 name a token and post directly, but 6 refuses a knob, and 10
    // refuses a key or an unknown direction.
    const struct {
        tEvent event;
        const char* posted;
    } cases[] = {
        {Panel(0, 3), "call, HK_RUN_STOP 0, HK_RUN_STOP 1"},
        {Panel(0, 0), "call"},
        {Panel(0, 35), "call"},
        {Panel(1, 8), "call, HKNB_TIMESDIV 5 right"},
        {Panel(1, 27), "call"},
        {Panel(1, 28, 2), "call, HKNB_CH3VOLT 5 left"},
        {Panel(1, 28, 4), "call"},
        {Panel(1, 22, 1), "call, HK_MATH 0, HK_MATH 1, HKNB_MUX_SCALE 5 right"},
        {Panel(2, group, scale, 0.5), "call, chan2Scale 0.500000"},
        {Panel(2, group, scale, std::numeric_limits<double>::quiet_NaN()), "call"},
        {Panel(2, 255, scale, 0.5), "call"},
        {Panel(6, HK_ZOOM), "HK_ZOOM 0"},
        {Panel(8, HK_ZOOM), "HK_ZOOM 2"},
        {Panel(6, HKNB_ENTRY), ""},
        {Panel(10, HKNB_ENTRY, clockwise), "HKNB_ENTRY 5 right"},
        {Panel(10, HKNB_ENTRY, 3), ""},
        {Panel(10, HK_ZOOM, clockwise), ""},
        {Panel(200, HK_ZOOM), ""},
    };
    for (const auto& row : cases) {
        CAPTURE(int(row.event.panel.command));
        CAPTURE(int(row.event.panel.first));
        cVncScopeEvents().Handle(row.event);
        CHECK(Posted() == row.posted);
    }
}
