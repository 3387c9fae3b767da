/*
 * Works the front panel of a running instrument by text commands and checks which menu, list and
 * setting result, and in places what the screen shows. Keys and knobs take effect some time after
 * the command is answered, so results are awaited with Becomes, while Act is used to prepare
 * settings directly. Pictures of screen parts are compared with earlier ones instead of with fixed
 * images. The last test needs no instrument: it goes through the table of menus and measures its
 * texts in two languages.
 */
#include <doctest/doctest.h>

#include <fstream>

#include "hardware/screen/screen_snapshot.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/file_system.h"
#include "runtime/path_names.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/digital/digital_controls.h"
#include "settings/display/display_controls.h"
#include "settings/marker/marker_controls.h"
#include "settings/math/math_controls.h"
#include "settings/search/search_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "storage/requests/file_browser.h"
#include "storage/requests/save_and_recall.h"
#include "tests/ui/running_instrument.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/messages/message_catalogue.h"
#include "ui/softkeys/choice_popup.h"
#include "ui/softkeys/short_names.h"
#include "ui/state/menu_state.h"
#include "ui/views/layout.h"

using namespace orvista;
using namespace std::chrono_literals;

namespace {

struct tPanel : tRunningInstrument {
    // "ok" means that the command was taken, not that its effect can be seen already.
    void Run(const std::string& command) { CHECK(board.Run(command) == "ok"); }
    // What a part of the screen shows, to tell whether it changes.
    std::vector<std::uint8_t> Picture(const Rect& part) {
        // The snapshot has one byte per pixel, row after row, so a pixel lies at y * 800 + x. All
        // four edges of the part belong to it, and it must lie within 800 x 480, as nothing checks
        // the index.
        std::vector<std::uint8_t> screen(800 * 480), pixels;
        REQUIRE(TakeSnapshot(screen));
        for (int y = part.top; y <= part.bottom; ++y) {
            for (int x = part.left; x <= part.right; ++x) pixels.push_back(screen[y * 800 + x]);
        }
        return pixels;
    }
};

}  // namespace

TEST_CASE("A softkey opens its list; presses and the entry knob go through it; another key closes it") {
    tPanel panel;
    panel.Run("key press TRIGGER");
    CHECK(Becomes([] { return ctrl::menu == eMenuId::trigger; }));
    const Rect softkey = layout::Softkey(0), above{20, 130, 400, 300};
    // As long as the first softkey looks like the last one, the menu isn't drawn; a picture taken
    // earlier would be no measure for the closed state.
    CHECK(Becomes([&] { return panel.Picture(softkey) != panel.Picture(layout::Softkey(5)); }));
    const auto closed = panel.Picture(softkey);

    panel.Run("key press SOFTKEY1");
    CHECK(Becomes([] { return IsChoicePopupOpen(&ctrl::trigMode); }));
    // Opening the list chooses nothing: the first press only shows where the setting stands.
    CHECK(ctrl::trigMode == eTrigMode::edge);
    // The list has the modes in the order edge, one other, pulse width, pattern. The knob goes two
    // on, the next press goes one on, and the knob goes one back.
    panel.Run("knob ENTRY +2");
    CHECK(Becomes([] { return ctrl::trigMode == eTrigMode::pulseWidth; }));
    panel.Run("key press SOFTKEY1");
    CHECK(Becomes([] { return ctrl::trigMode == eTrigMode::pattern; }));
    panel.Run("knob ENTRY -1");
    CHECK(Becomes([] { return ctrl::trigMode == eTrigMode::pulseWidth; }));
    CHECK(Becomes([&] { return panel.Picture(softkey) != closed; }));
    const auto opened = panel.Picture(above);

    panel.Run("key press SOFTKEY4");  // the qualifier: its list takes the place
    CHECK(Becomes([] { return IsChoicePopupOpen(&ctrl::glitchMode); }));
    panel.Run("key press MENU_OFF");  // closes the list, not the menu
    CHECK(Becomes([] { return !IsChoicePopupOpen(); }));
    // Compared with the picture taken while the list was open, this tells that the list has also
    // left the screen and not just the state.
    CHECK(Becomes([&] { return panel.Picture(above) != opened; }));
    CHECK(ctrl::menu == eMenuId::trigger);
    panel.Run("key press MENU_OFF");
    CHECK(Becomes([] { return ctrl::menu == eMenuId::off; }));

    panel.Run("key press TRIGGER");
    panel.Run("key press SOFTKEY1");
    CHECK(Becomes([] { return IsChoicePopupOpen(&ctrl::trigMode); }));
    PostCtrlMsg(ctrl::menu, double(eMenuId::horizontal));  // a program does it: the list goes with its menu
    CHECK(Becomes([] { return ctrl::menu == eMenuId::horizontal && !IsChoicePopupOpen(); }));

    // Decoding is switched on and resolved before the lister is set to serial1, then the menu is
    // resolved in a second pass.
    panel.Act([] {
        ctrl::serialDecodeMasterState.Set(eState::on);
        ctrl::serialDecodeState.Set(eState::on, 0);
        ctrl::ResolveChanges(false);
        ctrl::listerDisplay.Set(eListerDisp::serial1);
        ctrl::menu.Set(menus::listerSettings);
        ctrl::ResolveChanges(false);
    });
    panel.Run("key press SOFTKEY1");
    CHECK(Becomes([] { return IsChoicePopupOpen(&ctrl::listerDisplay); }));
    panel.Run("key press SOFTKEY2");  // scrolls the packets of what the first one has chosen
    CHECK(Becomes([] { return !IsChoicePopupOpen(); }, 3s));
}

TEST_CASE("Lists leave what a menu tells beside its title") {
    tPanel panel;
    // A strip of 19 rows, 421 to 439, right of the menu's title.
    const Rect line{230, 792, 439, 421};
    panel.Run("input ch1 dc offset=3");  // counters of a silent bus stand still
    panel.Act([] {
        ctrl::serialDecodeMode.Set(eSerialDecodeMode::can, 0);
        ctrl::ResolveCtrlSys(true);
    });
    const auto empty = panel.Picture(line);
    panel.Run("key press SERIAL_DECODE");
    CHECK(Becomes([&] { return panel.Picture(line) != empty; }));
    // The line may still be changing after its first pixels appear; the picture that serves as the
    // measure is taken once it has settled.
    Os::Sleep(1s);
    const auto told = panel.Picture(line);
    for (const char* softkey : {"SOFTKEY1", "SOFTKEY2"}) {
        panel.Run(std::string("key press ") + softkey);
        CHECK(Becomes([] { return IsChoicePopupOpen(); }));
        Os::Sleep(300ms);  // it is drawn
        // Without the pause before it this would pass at once, before the list had a chance to
        // cover the line.
        CHECK(Becomes([&] { return panel.Picture(line) == told; }, 1s));
    }
}

TEST_CASE("Who goes through the list of digital channels chooses the one that the position knob moves") {
    tPanel panel;
    panel.Run("key press DIGMODE");
    panel.Run("key press SOFTKEY1");
    panel.Run("knob ENTRY -14");
    // Both settings have to follow the list, the chosen channel and the one that the position knob
    // moves.
    CHECK(Becomes([] { return ctrl::selDigChan == eChanId::d1 && ctrl::digitalChanSelect == eChanId::d1; }));
    // Index 1 is d1. The check is relative, so it doesn't depend on where the channel stands at
    // the start.
    const int before = ctrl::digitalBitPosition.Get(1);
    panel.Run("knob MUX_POS +1");
    CHECK(Becomes([&] { return ctrl::digitalBitPosition.Get(1) == before + 1; }));
}

TEST_CASE("A grey softkey's list is only read; a mode that waits for its key brings it on") {
    tPanel panel;
    panel.Run("key press CURSORS");
    CHECK(Becomes([] { return ctrl::markerMode == eMarkerMode::manual; }));
    panel.Run("key press SOFTKEY2");  // one channel is on: no other source
    CHECK(Becomes([] { return IsChoicePopupOpen(&ctrl::marker1Src); }));
    panel.Run("knob ENTRY +1");
    panel.Run("key press SOFTKEY2");
    panel.Run("key press PK_ENTRY");
    CHECK(Becomes([] { return !IsChoicePopupOpen(); }));
    // The turn and the second press went to the list, which could change nothing, and didn't slip
    // through to the mode behind it.
    CHECK(ctrl::markerMode == eMarkerMode::manual);
    panel.Run("knob ENTRY +1");  // the knob still has what it had
    CHECK(Becomes([] { return ctrl::markerMode == eMarkerMode::trackWaveform; }));

    panel.Run("key press CURSORS");
    CHECK(Becomes([] { return ctrl::markerMode == eMarkerMode::off; }));
    panel.Run("key press SOFTKEY1");
    // The softkey brings back the mode used last, trackWaveform, and not manual, with which the
    // test began.
    CHECK(Becomes([] { return ctrl::markerMode == eMarkerMode::trackWaveform; }));
    panel.Run("key press SEARCH");
    panel.Run("key press SEARCH");
    // The second press leaves the search off but its menu open, so the knob can bring the search
    // on from there.
    CHECK(Becomes([] { return ctrl::searchMode == eSearchMode::off && ctrl::menu == eMenuId::search; }));
    panel.Run("knob ENTRY +1");
    CHECK(Becomes([] { return ctrl::searchMode == eSearchMode::edge; }));
}

TEST_CASE("The Math menu goes with its operator; the span of a spectrum has round numbers") {
    tPanel panel;
    PostCtrlMsg(ctrl::funcOp[0], double(eFiltType::fft));
    PostCtrlMsg(ctrl::funcFftSpan[0], 25e6);
    PostCtrlMsg(ctrl::menu, double(eMenuId::math));
    CHECK(Becomes([] { return ctrl::menu == eMenuId::math && ctrl::funcFftSpan[0] == 25e6; }));
    panel.Run("key press SOFTKEY4");
    // The span begins at 25 MHz, which is not a 1-2-5 value; the first step down reaches 20 MHz
    // and then goes on in that row.
    for (const double span : {20e6, 10e6, 5e6}) {
        panel.Run("knob ENTRY -1");
        CHECK(Becomes([=] { return ctrl::funcFftSpan[0] == span; }));
    }
    panel.Run("key press SOFTKEY6");
    CHECK(Becomes([] { return ctrl::menu == menus::mathMore; }));
    PostCtrlMsg(ctrl::funcOp[0], double(eFiltType::add));  // which has no more
    // The submenu has nothing to offer for a sum, so the instrument must go back to the main Math
    // menu by itself.
    CHECK(Becomes([] { return ctrl::menu == eMenuId::math; }));
}

TEST_CASE("Each channel has the same menu; the entry knob turns what the menu had last") {
    tPanel panel;
    panel.Run("key press CH2MODE");
    panel.Run("key press SOFTKEY3");
    CHECK(Becomes([] { return ctrl::chanBwLimit[1] == eBwLimit::on; }));
    // The menu is shared, but its settings go by channel: index 1 is channel 2, and channel 1 must
    // stay as it was.
    CHECK(ctrl::chanBwLimit[0] == eBwLimit::off);
    panel.Run("key press SOFTKEY6");
    panel.Run("key press SOFTKEY3");  // skew
    // menuEntryIn holds the number of the entry that the knob works on; the address of its control
    // tells both the setting and the channel.
    CHECK(Becomes([] { return SoftkeyOfEntry(int(ctrl::menuEntryIn.Get())).control == &ctrl::chanSkew[1]; }));
    panel.Run("knob ENTRY +1");
    CHECK(Becomes([] { return ctrl::chanSkew[1] > 0; }));
    panel.Run("key press MODE_CPLG");
    CHECK(Becomes([] { return ctrl::menu == eMenuId::modeCoupling; }));
    panel.Run("key press CH2MODE");
    panel.Run("key press SOFTKEY6");
    // SOFTKEY3 isn't pressed again: the menu has remembered that skew had the knob.
    CHECK(Becomes([] { return SoftkeyOfEntry(int(ctrl::menuEntryIn.Get())).control == &ctrl::chanSkew[1]; }));
}

TEST_CASE("A setup is saved to a file chosen from a list, and comes back from there") {
    tPanel panel;
    // The setting holds a position in the browser's list, so the name is looked up afresh on each
    // try.
    const auto fileIs = [](const std::string& name) {
        return Becomes([&] { return GetFileBrowser().list.GetEntry(ctrl::saveRecallSelectFile).name == name; });
    };
    panel.Run("key press SAVE_RECALL");
    panel.Run("key press SOFTKEY1");
    panel.Run("key press SOFTKEY2");
    CHECK(Becomes([] { return IsChoicePopupOpen(&ctrl::saveRecallSelectFile); }));
    // The first two entries are folders, so setup_3.scp stands at position 2 + 3 = 5.
    panel.Run("knob ENTRY +5");  // behind the folder itself and the one above
    CHECK(fileIs("setup_3.scp"));
    const double saved = ctrl::mainScale;
    panel.Run("key press SOFTKEY6");
    CHECK(Becomes([] { return GetFileSize(MakeSetupPath(3)) > 0; }));

    panel.Run("knob TIMESDIV +2");
    // The time scale has to differ from the saved one first, or the recall would prove nothing.
    CHECK(Becomes([&] { return ctrl::mainScale < saved; }));
    panel.Run("key press SAVE_RECALL");
    panel.Run("key press SOFTKEY2");
    // No file is chosen this time: the recall uses the selection left from saving.
    panel.Run("key press SOFTKEY6");
    CHECK(Becomes([&] { return ctrl::mainScale == saved; }));
}

TEST_CASE("The list of folders shows where a picture goes, also when only setups fit into the one before") {
    tPanel panel;
    const std::string setups = ctrl::saveRecallPath.Get();
    panel.Run("key press SAVE_RECALL");
    panel.Run("key press SOFTKEY1");
    CHECK(Becomes([] { return ctrl::menu == eMenuId::save; }));
    // Opening the Save menu alone must not move the path; only the choice of another format may do
    // that.
    CHECK(ctrl::saveRecallPath.Get() == setups);
    panel.Run("key press SOFTKEY1");
    panel.Run("knob ENTRY +3");
    CHECK(Becomes([] { return GetFileBrowser().list.GetFolder() == "\\usb\\"; }));
    // The folder shown in the list and the folder that saving would use are worked out separately
    // and have to agree.
    CHECK(IsSamePath(ParentFolder(BuildSavePath().path), "\\usb\\"));
    const cFsDirList& list = GetFileBrowser().list;
    // The selection rests on the entry of the folder itself, not on one of its files.
    CHECK(Becomes([&] { return list.GetEntry(ctrl::saveRecallSelectFile).type == cFsDirList::eEntry::thisFolder; }));
}

TEST_CASE("The Save menu tells the name that the file will get, with and without increment") {
    tPanel panel;
    // Written directly into the directory behind the stick, so that the name scope_0 is taken. The
    // stream is a temporary, and the file is closed at the end of this statement.
    std::ofstream(panel.board.root / "usb" / "scope_0.png") << "there";
    panel.Act([] {
        ctrl::saveFormat.Set(eSaveFormatId::png);
        ctrl::newFile.Set("scope_0");
        ctrl::ResolveCtrlSys();
    });
    const Rect line{230, 792, 439, 421};
    const auto empty = panel.Picture(line);
    panel.Run("key press SAVE_RECALL");
    panel.Run("key press SOFTKEY1");
    CHECK(Becomes([&] { return ctrl::menu == eMenuId::save && panel.Picture(line) != empty; }));
    // scope_0.png exists, so with increment the next free number is told.
    CHECK(GetFileName(BuildSavePath().path) == "scope_1.png");
    Os::Sleep(300ms);  // it is drawn
    const auto next = panel.Picture(line);
    panel.Run("key press SOFTKEY4");
    CHECK(Becomes([&] { return panel.Picture(line) != next; }));
    // Without increment the name stays as entered, even though such a file is there.
    CHECK(GetFileName(BuildSavePath().path) == "scope_0.png");
}

TEST_CASE("Segments are analysed by a softkey that is dim while there is nothing to add up") {
    tPanel panel;
    // Softkeys count from 0 here, so this is the fourth one.
    const auto canAnalyze = [] { return SoftkeysOf(eMenuId::segments)[3].IsUsable(); };
    panel.Run("input ch1 sine freq=1e5 vpp=4");
    panel.Act([] {
        ctrl::segmentedState.Set(eSegmentedMode::on);
        ctrl::runMode.Set(eRunMode::single);
        ctrl::ResolveChanges(false);
    });
    CHECK(Becomes([] { return ctrl::acqSegments == 2; }));
    // Two segments are there, but without persistence the softkey stays dim; infinite persistence
    // alone makes it usable.
    CHECK_FALSE(canAnalyze());
    panel.Act([] {
        ctrl::persistMode.Set(ePersistMode::infinite);
        ctrl::ResolveChanges(false);
    });
    CHECK(Becomes(canAnalyze));
}

// What a row says in the present language has room on its softkey.
static void CheckRoom(const tSoftkey& row) {
    // Ten pixels of the width stay free, and 18 more go to the symbol beside the text: in the
    // upper line for rows that the knob turns, in the lower line for those that lead to a submenu.
    const int room = layout::Softkey(0).Width() - 10, knob = 18;
    const bool turns = row.kind == eSoftkey::choice || row.kind == eSoftkey::number;
    CHECK(GetTextWidth(0, MenuText(row.label)) <= room - (turns ? knob : 0));
    CHECK(GetTextWidth(0, MenuText(row.second)) <= room - (row.kind == eSoftkey::submenu ? knob : 0));
    // The cast gives null when the row has no control or one without a table of values; there is
    // nothing more to measure then.
    const auto* choice = dynamic_cast<const ctrl::cEnumBaseCtrl*>(ControlOf(row.target.control, 0));
    // Rows with a text function of their own don't show the table's texts either.
    if (row.kind != eSoftkey::choice || !choice || row.valueText || row.choiceText) return;
    for (const tEnumEntry& value : choice->Table()) {
        if (!value.IsValue()) continue;
        CAPTURE(std::string(value.text.text));
        // Values are measured in their brief form, and without room for a symbol.
        CHECK(GetTextWidth(0, MenuText(BriefText(value.text))) <= room);
    }
}

TEST_CASE("All menus can be read and lead somewhere") {
    CHECK(CheckMenus().empty());
    for (const int entry : directEntries) CHECK_FALSE(SoftkeyOfEntry(entry).row);  // the knob works on something else
    // English comes last and so is the language that stays selected after the test.
    for (const Lang language : {Lang::german, Lang::english}) {
        REQUIRE(SelectLanguage(language));
        CAPTURE(int(language));
        for (int number = 0; number < menuCount; ++number) {
            const cMenu* menu = FindMenu(eMenuId{number});
            // The numbers have gaps; a number without a menu is no mistake here.
            if (!menu) continue;
            CAPTURE(std::string(menu->Head().title.text));
            CHECK(GetTextWidth(2, MenuText(menu->Head().title)) <= layout::menuTitle.Width());
            for (const tSoftkey& row : menu->Softkeys()) {
                CAPTURE(std::string(row.label.text));
                CHECK(row.label.text[0] != '\0');
                CheckRoom(row);
                // The inner parentheses are needed, since doctest can't take an expression with &&
                // apart.
                CHECK((row.position >= 0 && row.position < softkeyCount));
                // FindMenu gives null for an unknown number, so a submenu softkey that leads
                // nowhere shows up here.
                if (row.kind == eSoftkey::submenu) CHECK(FindMenu(row.target.menu) != nullptr);
            }
        }
    }
}
