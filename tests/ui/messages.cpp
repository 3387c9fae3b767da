/*
 * Checks messages from catalogue text to pixels. ExpandMessage and GetLocalText are compared as
 * strings and LayOutText as lines and widths, while messages shown through hooks::showMessage are
 * found again by reading display memory. The language and hooks::showMessage are shared state: the
 * cases here leave English selected, and those that put their own function in the hook put the old
 * one back. Key presses are handled on another thread, so their effects are polled with Becomes,
 * but a direct show or clear is checked at once.
 */
#include <doctest/doctest.h>

#include "controls/menu_texts.h"
#include "hardware/screen/display_registers.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/system/message_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/ui/ui_controls.h"
#include "tests/ui/running_instrument.h"
#include "ui/input/view_feedback.h"
#include "ui/menus/menu_table.h"
#include "ui/messages/help_texts.h"
#include "ui/messages/message_catalogue.h"
#include "ui/messages/message_test.h"
#include "ui/messages/text_layout.h"
#include "ui/status/status_area.h"
#include "ui/views/managed_views.h"

using namespace orvista;
using namespace std::chrono_literals;

namespace {

// How many pixels of a plane's row aren't see-through.
int Covered(int y, int plane) {
    // 200 words of four one-byte pixels make a row of 800. Row 405 of plane 3, for example, is
    // read from 4096 * 405 + 256 * 3 = 1659648.
    std::vector<std::uint32_t> row(200);
    ReadDisplayMemory(static_cast<std::uint32_t>(4096 * y + 256 * plane), row);
    int covered = 0;
    for (const std::uint32_t word : row) {
        // The order of the four bytes in a word doesn't matter, since they are only counted.
        for (int shift = 0; shift < 32; shift += 8) covered += (word >> shift & 0xFF) != colour::transparent;
    }
    return covered;
}

// lineRow crosses a message shown as a line, panelRow one shown in a panel, so the two rows tell
// which kind is on the screen.
constexpr int messagePlane = 3, lineRow = 405, panelRow = 220;

}  // namespace

TEST_CASE("Messages take their texts, other messages, and English where a language has none") {
    REQUIRE(SelectLanguage(Lang::english));
    // Texts are put in after the template is read and aren't searched again, so a file name that
    // looks like a placeholder comes out unchanged.
    CHECK(ExpandMessage({.id = eMessage::savingFile, .texts = {"{1} {M380}"}}) ==
          "Saving {1} {M380}.");  // a name is no markup
    CHECK(ExpandMessage({.id = eMessage::startupProblemsReload, .texts = {"x"}}) ==
          "Start-up: x\nReload the system firmware.");
    // The missing text leaves nothing in its place, hence the two spaces.
    CHECK(ExpandMessage({eMessage::probeFailed}) == "The probe on channel  is not supported.");
    // Without an id, the text itself is the message and its {1} stays. The µ comes out as the
    // single byte B5, its Latin-1 code, as the screen texts have it.
    CHECK(ExpandMessage({.texts = {"5 µs {1}"}}) == "5 \xB5s {1}");
    // A number that isn't in the catalogue gets the text of noHelp instead of failing.
    CHECK(GetLocalText(eMessage{1523}) == GetLocalText(eMessage::noHelp));
    REQUIRE(SelectLanguage(Lang::german));
    CHECK(GetLocalText(eMessage::fileNotFound) == "Datei nicht gefunden.");
    CHECK(GetLocalText(eMessage::storageProtected) == "Das Medium ist schreibgesch\xFCtzt.");
    // This text is nothing but its placeholder, so there is nothing to translate. The loop below
    // leaves out rows that begin with a brace for the same reason.
    CHECK(GetLocalText(eMessage::remoteError) == "{1}");
    for (const tMessageRow& row : AllMessages())
        if (row.text[0] != '{') CHECK_MESSAGE(GetLocalText(row.id) != row.text, row.text);  // all have a German one
    CHECK(MenuText("Edge") == "Flanke");
    CHECK(MenuText({"Current", "value"}) == "Aktuell");  // not the one that is measured
    // A language that can't be selected is refused and leaves the former one in force, which the
    // next check sees in the German text.
    CHECK_FALSE(SelectLanguage(Lang::thai));
    CHECK(GetLocalText(eMessage::fileNotFound) == "Datei nicht gefunden.");
    REQUIRE(SelectLanguage(Lang::english));
    CHECK(MenuText("Edge") == "Edge");
}

TEST_CASE("A held softkey explains the present choice, in the user's language; files don't") {
    tRunningInstrument instrument;
    const auto shown = hooks::showMessage;
    std::string told;
    // The text is expanded inside the hook, in the language of that moment, so told holds what the
    // user would have read.
    hooks::showMessage = [&](const tMessage& message) { told = ExpandMessage(message); };
    // Opens the menu, then asks for the help of one of its keys, all under the action lock. told
    // isn't cleared between calls, but the text expected from each call differs from the one
    // before, so a call that shows nothing fails.
    const auto hold = [&](eMenuId menu, eToken softkey) {
        instrument.Act([&] {
            ctrl::menu.Set(menu);
            ctrl::ResolveChanges(false);
            Views().showHelp(softkey);
        });
        return told;
    };
    // The choice is only set here; ResolveChanges in the next hold brings it into force before the
    // help text is made.
    instrument.Act([] { ctrl::acqMode.Set(eAcqMode::peakDetect); });
    CHECK(hold(eMenuId::acquire, SOFTKEY1).starts_with("Acq Mode: Peak Det\nEach point keeps the lowest"));
    CHECK(hold(eMenuId::channel1, SOFTKEY3).starts_with("BW Limit\nKeeps fast noise out"));
    // The text of a softkey that opens a menu lists the entries of that menu, so a change to those
    // entries changes this string too.
    CHECK(hold(eMenuId::utility, SOFTKEY3) ==
          "Options\nOpens a menu: Preferences, Autoscale, Screen Saver, Rear Panel, Clock, Language. Back returns.");
    CHECK(hold(eMenuId::measure, SOFTKEY3).starts_with("Add Measurement\nMeasures what Source and Type say."));
    CHECK(hold(eMenuId::start, SOFTKEY1).starts_with("Getting Started\nThe first steps"));
    CHECK(hold(eMenuId::utility, PK_MUX_SCALE).starts_with("Shared Scale\nOf the digital"));  // also while there is none
    CHECK(hold(eMenuId::hostName, SOFTKEY6) == "Softkey not used.");
    const std::string settings = hooks::describeSettings();
    REQUIRE(SelectLanguage(Lang::german));
    CHECK(hooks::describeSettings() == settings);  // files have one language
    CHECK(hold(eMenuId::acquire, SOFTKEY1).starts_with("Erfassung: Spitzenwert\nJeder Punkt beh\xE4lt"));
    // The name of a panel key stays as it is in German, and just the explanation is translated.
    CHECK(hold(eMenuId::acquire, HK_SINGLE).starts_with("Single\nWartet auf einen Trigger"));
    REQUIRE(SelectLanguage(Lang::english));
    // The lambda refers to told, a local variable, so it must not stay in the hook after this
    // case.
    hooks::showMessage = shown;

    for (const tHelpText& text : HelpTexts(Lang::english)) {
        CAPTURE(text.text);
        // One text for a key, neither none nor two, in both languages: a text added in English
        // needs its German partner.
        CHECK(std::ranges::count(HelpTexts(Lang::english), text.of, &tHelpText::of) == 1);
        CHECK(std::ranges::count(HelpTexts(Lang::german), text.of, &tHelpText::of) == 1);
        // Texts for no menu or for a whole menu belong to no softkey position. The others must
        // name a softkey that exists and can be pressed, so moving a softkey means moving its help
        // text too.
        if (text.of.menu == eMenuId::off || text.of.number == tHelpKey::wholeMenu) continue;
        REQUIRE(FindMenu(text.of.menu));
        CHECK(std::ranges::any_of(FindMenu(text.of.menu)->Softkeys(), [&](const tSoftkey& softkey) {
            return softkey.position == text.of.number && softkey.target.press;
        }));
    }
}

TEST_CASE("Each message fits the screen, in each language") {
    // English comes last so that it stays selected for the cases that follow.
    for (const Lang language : {Lang::german, Lang::english}) {
        REQUIRE(SelectLanguage(language));
        // The fault comes back as text, so a failing check prints which message is at fault.
        CHECK(FindMessageFault(false) == "");
    }
}

TEST_CASE("The message test tells its outcome") {
    tRunningInstrument instrument;
    const auto shown = hooks::showMessage;
    std::string told;
    hooks::showMessage = [&](const tMessage& message) { told = ExpandMessage(message); };
    const struct {
        eTestMsgType kind;
        eMessage message;
        std::string outcome;
    } cases[] = {
        {eTestMsgType::automatic, eMessage::none, "Message test passed."},
        {eTestMsgType::numbersOnly, eMessage::none, "Message test passed."},
        {eTestMsgType::manual, eMessage::noSignalFound, GetLocalText(eMessage::noSignalFound)},
        {eTestMsgType::manual, eMessage{1523}, "Invalid test selection."},
        {eTestMsgType::print, eMessage::none, "Invalid print configuration."},
    };
    for (const auto& [kind, message, outcome] : cases) {
        // The first two cases expect the same words. Without clearing, the second would pass on
        // what the first one left.
        told.clear();
        instrument.Act([&] {
            ctrl::selectMsgTest.Set(kind);
            ctrl::selectMsgMeaning.Set(static_cast<int>(message));
            // The selections are in force before the test is started. The second ResolveChanges
            // runs it, so its outcome is already in told when Act returns.
            ctrl::ResolveChanges(false);
            ctrl::runMsgTest.Set();
            ctrl::ResolveChanges(false);
        });
        CHECK(told == outcome);
    }
    hooks::showMessage = shown;
}

TEST_CASE("Texts break at spaces, and inside a word only when it is wider than a line") {
    // Joins the pieces of a line and ends it with a bar. Spaces between words belong to no piece,
    // so "one two" on one line reads "onetwo|".
    const auto words = [](const std::vector<tTextLine>& lines) {
        std::string all;
        for (const tTextLine& line : lines) {
            for (const tTextPiece& piece : line.pieces) all += piece.text;
            all += '|';
        }
        return all;
    };
    const int wide = GetTextWidth(0, "one two");
    CHECK(words(LayOutText("one two three", wide)) == "onetwo|three|");
    CHECK(words(LayOutText("one\n\ntwo", wide)) == "one||two|");
    // The escape sequences cut "two." into two pieces, between which no line may break, so the
    // whole word moves down. The literal is split after \x1b because the f that follows is a
    // hexadecimal digit and would be taken into the escape.
    CHECK(words(LayOutText("one \x1b"
                           "fgtw\x1b"
                           "fdo.",
                           wide - 8)) == "one|two.|");
    for (const tTextLine& line : LayOutText(std::string(200, 'W'), wide)) CHECK(line.width <= wide);
    // However many line ends a text has, the layout stops at mostTextLines.
    CHECK(LayOutText(std::string(1000, '\n'), wide).size() == mostTextLines);
    // Tab stops are 22 pixels apart: x starts at the first, and y at the second, since x is
    // narrower than one stop.
    const auto tabbed = LayOutText("\tx\ty", 200);
    CHECK(tabbed[0].pieces[0].x == 22);
    CHECK(tabbed[0].pieces[1].x == 44);
}

TEST_CASE("A message appears at once, disappears in time or with the next key, and leaves what it covered") {
    tRunningInstrument instrument;
    const auto show = [](const tMessage& message) { hooks::showMessage(message); };
    show({eMessage::noSignalFound});
    CHECK(Covered(lineRow, messagePlane) > 50);
    show({.id = eMessage::analyzingSegments, .type = MessageType::panelStays});  // takes the line away
    CHECK(Covered(lineRow, messagePlane) == 0);
    CHECK(Covered(panelRow, messagePlane) > 50);
    // Clearing needs the id of the message that is shown. A late clear for an older message
    // therefore can't take away a newer one.
    hooks::clearMessage(MessageType::panelStays, eMessage::noSignalFound);  // another one
    CHECK(GetStatusMsgId() == eMessage::analyzingSegments);
    hooks::clearMessage(MessageType::panelStays, eMessage::analyzingSegments);
    CHECK(Covered(panelRow, messagePlane) == 0);
    CHECK(GetStatusMsgId() == eMessage::none);

    show({.type = MessageType::panel, .texts = {"For a moment"}, .duration = 300ms});
    CHECK(Covered(panelRow, messagePlane) > 50);
    // Nobody clears this one; it has to go by itself when its 300 ms are over.
    CHECK(Becomes([] { return Covered(panelRow, messagePlane) == 0; }, 2s));

    // doctest runs the case from its start for each SUBCASE, so every one of them begins with a
    // new instrument and an empty message plane.
    SUBCASE("a key takes it away, and works") {
        show({.id = eMessage::analyzingSegments, .type = MessageType::panelStays});
        instrument.board.Run("key press RUN_STOP");
        CHECK(Becomes([] { return ctrl::runMode == eRunMode::stopped; }));
        CHECK(Covered(panelRow, messagePlane) == 0);
    }
    SUBCASE("one that waits keeps the key for itself") {
        show({.id = eMessage::noRoomForLog, .type = MessageType::panelWaits});
        instrument.board.Run("key press RUN_STOP");
        CHECK(Becomes([] { return Covered(panelRow, messagePlane) == 0; }));
        // Checked after the panel has gone, when the key has been dealt with: the first press was
        // used up for closing, and the second one stops the instrument.
        CHECK(ctrl::runMode == eRunMode::running);
        instrument.board.Run("key press RUN_STOP");
        CHECK(Becomes([] { return ctrl::runMode == eRunMode::stopped; }));
    }
    SUBCASE("a help text goes with the key, which works; Back only closes it") {
        const auto covers = [] { return Covered(panelRow, messagePlane) > 50; };
        instrument.board.Run("key press HELP");
        // The first round closes the text with MENU_OFF, the second with RUN_STOP. The menu that
        // HELP opened must survive both, or SOFTKEY1 would have no text to show in the second
        // round.
        for (const char* const key : {"key press MENU_OFF", "key press RUN_STOP"}) {
            instrument.board.Run("key press SOFTKEY1");
            CHECK(Becomes(covers));
            CHECK_FALSE(FilterForMessages({SOFTKEY1, eFpMsg::keyRepeat}));  // of one that is held
            CHECK(covers());
            instrument.board.Run(key);
            CHECK(Becomes([&] { return !covers(); }));
        }
        CHECK(Becomes([] { return ctrl::runMode == eRunMode::stopped; }));
        CHECK(ctrl::menu == eMenuId::start);
    }
    SUBCASE("the entry knob scrolls one that is longer than its panel") {
        // A long first line above forty short ones makes 41 lines, so that scrolling by a few
        // lines must change the pixels near the top.
        std::string text = "first line ends here";
        for (int line = 0; line < 40; ++line) text += "\nx";
        show({.type = MessageType::panelStays, .texts = {text}});
        const int before = Covered(75, messagePlane);
        // The message takes over the entry knob a little after it appears. Turning the knob before
        // that would not reach the message.
        CHECK(Becomes([] { return int(ctrl::menuEntryIn.Get()) == 428; }));
        const auto firstRow = [] {
            std::vector<std::uint32_t> row(200);
            ReadDisplayMemory(4096 * 76 + 256 * messagePlane, row);
            return row;
        };
        const auto unscrolled = firstRow();
        instrument.board.Run("knob ENTRY +3");
        CHECK(Becomes([&] { return firstRow() != unscrolled; }));
        // Scrolling moves the text but not the panel, which still covers as much of this row as
        // before.
        CHECK(Covered(75, messagePlane) == before);
        instrument.board.Run("key press RUN_STOP");
        // When the panel goes, the knob must be given back as well.
        CHECK(Becomes([] { return Covered(75, messagePlane) == 0 && int(ctrl::menuEntryIn.Get()) != 428; }));
        CHECK(Becomes([] { return ctrl::runMode == eRunMode::stopped; }));
    }
    SUBCASE("progress fills its bar and ends with a message") {
        hooks::startProgress({.id = eMessage::savingFile, .texts = {"a.png"}});
        hooks::setProgress(50);
        instrument.board.Run("key press RUN_STOP");  // doesn't take it away
        // Waiting for the key's effect first makes sure that it was handled, so the panel checked
        // next has really outlived it.
        CHECK(Becomes([] { return ctrl::runMode == eRunMode::stopped; }));
        CHECK(Covered(panelRow, messagePlane) > 50);
        hooks::endProgress({eMessage::fileSaved});
        CHECK(Covered(panelRow, messagePlane) == 0);
        CHECK(GetStatusMsgId() == eMessage::fileSaved);
    }
    // runMode belongs to the controls, not to this instrument object, so the stop that some
    // subcases leave is undone here.
    instrument.Act([] {
        ctrl::runMode.Set(eRunMode::running);
        ctrl::ResolveChanges(false);
    });
}
