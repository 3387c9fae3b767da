/*
 * Edits texts on a running instrument by key and knob, and checks the text, the cursor and the
 * stored label list. Set only changes a setting; what depends on it, such as the open editor or
 * the selected channel, follows in ResolveChanges, so the steps are resolved before their outcome
 * is checked. The label list is called directly, and restarts show what it reads back from its
 * file.
 */
#include <doctest/doctest.h>

#include "runtime/file_system.h"
#include "settings/display/display_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/system/system_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "storage/label_list.h"
#include "tests/ui/running_instrument.h"
#include "ui/input/keyboard_input.h"

using namespace orvista;
using namespace orvista::ctrl;

TEST_CASE("Keyboard, knob and softkeys edit the same text") {
    constexpr int backspace = 8;
    struct tCase {
        eMenuId menu;
        cStringCtrl& text;
        std::string before;
        std::vector<int> keys;
        std::string after;
        int cursor;
    };
    // Typing overwrites unless Insert was pressed: ABC, one step right and x give AXC; three steps
    // left stop at 0, and Delete leaves XC. Labels turn to capitals and end at ten characters. In
    // an annotation End goes to the end of the line, and a letter typed there pushes the break
    // along. The cursor counts characters, not bytes: the last text has 12.
    const tCase cases[] = {
        {eMenuId::label, newLabel, "", {'d', 'a', 't', 'a', '*', 3, 'r', 0x20AC, '1'}, "DATAR1", 6},
        {eMenuId::label, newLabel, "ABCDEFGHI", {keyEnd, 'J', 'K', 'K'}, "ABCDEFGHIJ", 10},
        {eMenuId::label, newLabel, "ABC", {keyRight, 'x', keyLeft, keyLeft, keyLeft, keyDelete}, "XC", 0},
        {eMenuId::label, newLabel, "ABC", {keyEnd, backspace, backspace, keyInsert, keyHome, 'N', 'O'}, "NOA", 2},
        {eMenuId::saveFileName, newFile, "scope_0", {keyEnd, ' ', backspace, 'S', '/'}, "scope_s", 7},
        {eMenuId::screenSaverText, screenSaverText, "HI", {keyEnd, ' ', ' ', ' ', ' '}, "HI  ", 4},
        {eMenuId::annotationEditor,
         annotationText,
         "",
         {'a', 13, 'b', 'c', keyUp, keyEnd, keyInsert, '!'},
         "a!\rbc",
         2},
        {eMenuId::annotationEditor, annotationText, "Zn\rYXwo", {keyEnd, 'e', 'r', keyHome, 'S'}, "Sner\rYXwo", 1},
        {eMenuId::annotationEditor,
         annotationText,
         "Größe: 5 kΩ",
         {keyRight, keyRight, 'o', 's', keyEnd, '!'},
         "Grose: 5 kΩ!",
         12},
    };
    tRunningInstrument instrument;
    instrument.Act([&] {
        for (const tCase& each : cases) {
            // Neighbouring cases share a menu. Going through another one makes each open its
            // editor anew on its own text, without the Insert of the case before.
            menu.Set(eMenuId::horizontal);
            each.text.Set(each.before);
            ResolveChanges(false);
            menu.Set(each.menu);
            ResolveChanges(false);
            for (const int key : each.keys) {
                // True for refused characters too, such as the * in a label.
                CHECK(HandleCharInput(key));
                ResolveChanges(false);
            }
            CHECK(each.text.Get() == each.after);
            CHECK(outCharSelect == each.cursor);
        }

        // The knob: "DATA1" by Spell and Enter, from a text of one character.
        const auto press = [](cMntCtrl& action) {
            action.Set();
            ResolveChanges(false);
        };
        menu.Set(eMenuId::label);
        newLabel.Set("A");
        outCharSelect.Set(0);
        ResolveChanges(false);
        // Follows the character at the cursor: A is 0, so three steps lead to D, and 9 is J.
        CHECK(inCharSelect == 0);
        inCharSelect.Step(3);
        press(labelPosition);
        CHECK(newLabel.Get() == "D");
        inCharSelect.Set(9);
        ResolveChanges(false);
        press(labelPosition);
        press(labelPosition);  // behind the end: back to the first one
        CHECK(newLabel.Get() == "DJ");
        CHECK(outCharSelect == 0);
        CHECK(inCharSelect == 3);
        press(eraseLabel);
        CHECK(newLabel.Get() == "J");
    });
}

TEST_CASE("What a bus names has no label of its own") {
    tRunningInstrument instrument;
    instrument.Act([] {
        CHECK(labelChan.Allows(eChanId::ch2));
        CHECK(!labelChan.Allows(eChanId::r1));  // empty
        trigMode.Set(eTrigMode::usb);
        usbDpSrc.Set(eChanId::ch1);
        usbDnSrc.Set(eChanId::ch2);
        // ch1 and ch2 now belong to the bus, so a selection can't stay there.
        ResolveChanges(false);
        CHECK(!labelChan.Allows(eChanId::ch1));
        CHECK(labelChan == eChanId::ch3);
    });
}

TEST_CASE("No annotation goes on below its box") {
    tRunningInstrument instrument;
    instrument.Act([] {
        menu.Set(eMenuId::annotationEditor);
        ResolveChanges(false);
        for (int line = 0; line < 20; ++line) {
            HandleCharInput('W');
            HandleCharInput(13);
            ResolveChanges(false);
        }
        // A copy, as the control gets another text below. The loop types 40 characters, of which
        // fewer than 30 fit.
        const std::string full = annotationText;
        CHECK(full.size() < 30);
        // Brings in more lines than typing could; End must still go no further than the typed text
        // reached.
        annotationText.Set(std::string(40, '\n'));
        ResolveChanges(false);
        HandleCharInput(keyEnd);
        ResolveChanges(false);
        CHECK(outCharSelect <= int(full.size()));
    });
}

TEST_CASE("The label list keeps the names that were used last") {
    tRunningInstrument instrument;
    const std::string path = "\\Corvane Flash\\config\\labelList.txt";
    const std::string first = ReadWholeFile(path).value_or("");
    CHECK(first.starts_with("1MHZ\n1KHZ\n"));
    CHECK(first.ends_with("\nWE_\nWR_\n"));
    CHECK(std::ranges::count(first, '\n') == 75);

    // Becomes DATA0, which moves to the end as the name used last.
    LabelMgr().AddLabel("data7");  // DATA0 is known
    LabelMgr().AddLabel("R1");
    LabelMgr().AddLabel("R1");  // characters before the digits don't hide it
    LabelMgr().AddLabel("");
    const std::string used = ReadWholeFile(path).value_or("");
    CHECK(used.starts_with("1KHZ\n"));  // the oldest one had to go
    CHECK(used.ends_with("\nWR_\nDATA0\nR1\n"));
    CHECK(std::ranges::count(used, '\n') == 75);

    // The length is given because the string would otherwise end at its zero.
    for (const std::string& bad : {std::string("A\0B\n", 4), std::string("\xFF\xFE\x01"), std::string("\n \n")})
        CHECK(!LabelMgr().Replace(bad));
    CHECK(LabelMgr().File() == used);
    // Taken, but tidied: capitals, no carriage returns, the second CLK1 dropped, the long name cut
    // to ten characters.
    CHECK(LabelMgr().Replace("clk1\r\nCLK2\nclk1\na name that is too long\n"));
    instrument.Restart();
    CHECK(LabelMgr().File() == "CLK1\nCLK2\nA NAME THA\n");

    // Nothing in this file is usable, so the next start returns to the first list.
    CHECK(WriteWholeFile(path, "\x01\x02"));
    instrument.Restart();
    CHECK(LabelMgr().File() == first);
}
