/*
 * Keeps the table of menus and works out from it what each softkey shows, opens and turns. Each
 * cMenu enters itself by number while it is constructed; later calls look it up, find the unit
 * that it shows and turn its rows into tShownSoftkey values. Rows that take the entry knob are
 * numbered once, on first use, so that has to wait until all menus are constructed. Clashes are
 * collected on the way and make the service fail at its start.
 */
#include "ui/menus/menu_table.h"

#include <algorithm>

#include "controls/menu_texts/common.h"
#include "runtime/services.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/demo/demo_controls.h"
#include "settings/digital/digital_channels.h"
#include "settings/preferences/preference_controls.h"
#include "settings/system/loan.h"
#include "ui/state/menu_state.h"

namespace orvista {

namespace {

// A static within a function exists from its first use on. Menus in other files are constructed in
// no fixed order, and the first of them already needs the table.
std::array<const cMenu*, menuCount>& Menus() {
    static std::array<const cMenu*, menuCount> menus{};
    return menus;
}

// Two rows that claim one place: found while menus are built, reported at start.
std::vector<std::string>& Problems() {
    static std::vector<std::string> problems;
    return problems;
}

// Digital channels share the threshold of their pod.
ctrl::cCtrl* LevelCtrlOf(eChanId source, eTrigLevelSel level) {
    if (kDigitalBits.IsMember(source)) return &ctrl::PodOf(source).level;
    // Only analog channels have an upper and a lower level; for other sources a wish for one of
    // these ends at their single level.
    if (level == eTrigLevelSel::normal || !kAnalogSources.IsMember(source)) return ctrl::TrigLevelOf(source);
    return &(level == eTrigLevelSel::upper ? ctrl::chanTrigLevelHigh : ctrl::chanTrigLevelLow)[IndexInKind(source)];
}

// Null when the row has none now.
ctrl::cCtrl* TargetOf(const tSoftkeyTarget& target, int unit) {
    // The source is read at each call, so a level row turns another control as soon as its source
    // setting changes.
    return target.levelOf ? LevelCtrlOf(*target.levelOf, target.level) : ControlOf(target.control, unit);
}

bool TakesKnob(const tSoftkey& row) {
    return row.kind == eSoftkey::choice || row.kind == eSoftkey::number;
}

// --- Entries: softkeys that take the entry knob, numbered in the order of the menus.

struct tEntry {
    eMenuId menu = eMenuId::none;
    const tSoftkey* row = nullptr;
};

// Goes through the menus twice: rows that bring their own number are placed first, then the others
// fill the lowest places left. If 1 is taken by such a row and 2 is in directEntries, the first
// row without a number gets 3. Place 0 stays unused because it means that the knob doesn't turn
// the row.
std::vector<tEntry> NumberEntries() {
    std::vector<tEntry> entries(entryCount);
    const auto isTaken = [&](std::size_t number) {
        return entries[number].row || std::ranges::count(directEntries, static_cast<int>(number)) > 0;
    };
    const auto enter = [&](bool withNumber) {
        std::size_t next = 1;
        for (int menu = 0; menu < menuCount; ++menu) {
            if (!Menus()[menu]) continue;
            for (const tSoftkey& row : Menus()[menu]->Softkeys()) {
                if (!TakesKnob(row) || (row.entry > 0) != withNumber) continue;
                while (!withNumber && next < entries.size() && isTaken(next)) ++next;
                const std::size_t number = withNumber ? static_cast<std::size_t>(row.entry) : next;
                if (number >= entries.size()) {
                    Problems().push_back("no entry is left for \"" + std::string(row.label.text) + "\"");
                    continue;
                }
                // The later row takes the place all the same; the entry in Problems keeps this
                // from passing unnoticed.
                if (entries[number].row) Problems().push_back("two softkeys have entry " + std::to_string(number));
                entries[number] = {eMenuId{menu}, &row};
            }
        }
    };
    enter(true);
    enter(false);
    return entries;
}

const std::vector<tEntry>& Entries() {
    // Built once and never again, so a menu constructed after the first call would have no
    // entries. The pointers to rows stay valid because a menu doesn't change its softkeys.
    static const std::vector<tEntry> entries = NumberEntries();
    return entries;
}

int EntryOf(eMenuId menu, const tSoftkey& row) {
    if (!TakesKnob(row)) return 0;
    // Rows are compared by address, so the row has to be the menu's own and not a copy. The menu
    // counts too, since a family has the same rows under several numbers.
    const auto found = std::find_if(Entries().begin(), Entries().end(),
                                    [&](const tEntry& entry) { return entry.menu == menu && entry.row == &row; });
    return found == Entries().end() ? 0 : static_cast<int>(found - Entries().begin());
}

tShownSoftkey Show(eMenuId menu, const tSoftkey& row, int unit) {
    return {&row, TargetOf(row.target, unit), unit, EntryOf(menu, row)};
}

bool IsThere(const tSoftkey& row, int unit) {
    if (row.kind == eSoftkey::submenu && !FindMenu(row.target.menu)) return false;
    const ctrl::cCtrl* control = TargetOf(row.target, unit);
    const bool isSetting = row.kind == eSoftkey::onOff || TakesKnob(row);
    // An action or a submenu may lack a control, but a box, choice or number without one isn't
    // shown.
    return (control ? control->IsPresent() : !isSetting) && EvaluateAvailRule(row.rule, unit);
}

}  // namespace

// The table keeps the address of this object, so a menu has to stay where it was constructed for
// as long as the table is used. A family takes one place for each unit: with id 10 and two units,
// places 10 and 11 both lead here.
cMenu::cMenu(const tHead& head, std::initializer_list<tSoftkey> softkeys) : mHead(head), mSoftkeys(softkeys) {
    for (int unit = 0; unit < head.units; ++unit) {
        const int number = static_cast<int>(head.id) + unit;
        if (const cMenu* other = Menus()[number])
            Problems().push_back("menu " + std::to_string(number) + " is \"" + other->Head().title.text + "\" and \"" +
                                 head.title.text + "\"");
        Menus()[number] = this;
    }
}

int cMenu::UnitOf(eMenuId menu) const {
    if (mHead.unit) return mHead.unit();
    // In a family that starts at 10, menu 11 has unit 1. A single menu without a unit function
    // gives -1.
    return mHead.units > 1 ? static_cast<int>(menu) - static_cast<int>(mHead.id) : -1;
}

ctrl::cCtrl* ControlOf(const ctrl::Parent& parent, int unit) {
    if (!parent.family) return parent.control;
    // A unit fixed in the row goes before that of the menu. The clamp then turns -1 into the first
    // member, and unit 7 of a family of four into the last.
    if (parent.unit >= 0) unit = parent.unit;
    return &parent.family->Member(std::clamp(unit, 0, parent.family->Size() - 1));
}

const cMenu* FindMenu(eMenuId menu) {
    const int number = static_cast<int>(menu);
    return number >= 0 && number < menuCount ? Menus()[number] : nullptr;
}

bool IsMenuAvailable(eMenuId menu) {
    if (menu == eMenuId::off) return true;
    const cMenu* row = FindMenu(menu);
    return row && !IsMenuHiddenFromRemote(menu) && EvaluateAvailRule(row->Head().rule, row->UnitOf(menu));
}

std::string MenuTitle(eMenuId menu) {
    const cMenu* row = FindMenu(menu);
    std::string title = row ? MenuText(row->Head().title) : std::string();
    // Without a menu the title is empty and has no #, so row isn't null here. Units count from 0
    // but are shown from 1.
    if (const auto at = title.find('#'); at != title.npos) title.replace(at, 1, std::to_string(row->UnitOf(menu) + 1));
    return title;
}

// What has nothing to say tells that a demonstration runs, or a training signal.
std::string MenuSummary(eMenuId menu) {
    constexpr tMenuText leaving{"Another menu ends the demonstration"}, defaults{"Demo Mode - Default to Exit"},
        inStore{"Store Demo Mode"};
    const cMenu* row = FindMenu(menu);
    const std::string own = row && row->Head().summary ? row->Head().summary() : std::string();
    if (!own.empty()) return own;
    // The menu's own summary has gone first; of the demonstration texts, the warning goes before
    // the stored state.
    if (ctrl::demoModeWarning) return MenuText(ctrl::IsLent() ? leaving : defaults);
    return ctrl::storeDemoState ? MenuText(inStore) : "";
}

bool DoesSummaryCount(eMenuId menu) {
    const cMenu* row = FindMenu(menu);
    return row && row->Head().summaryCounts;
}

std::vector<ctrl::Parent> ReadsOfSummaries() {
    std::vector<ctrl::Parent> reads{&ctrl::demoModeWarning, &ctrl::storeDemoState};
    for (const cMenu* menu : Menus()) {
        if (menu) reads.insert(reads.end(), menu->Head().summaryReads.begin(), menu->Head().summaryReads.end());
    }
    return reads;
}

std::array<tShownSoftkey, softkeyCount> SoftkeysOf(eMenuId menu) {
    std::array<tShownSoftkey, softkeyCount> shown{};
    const cMenu* table = FindMenu(menu);
    if (!table) return shown;
    const int unit = table->UnitOf(menu);
    for (const tSoftkey& row : table->Softkeys()) {
        // Rows are written in their order, so a later one replaces an earlier one at the same
        // position. Menus rely on this when two rules hold together.
        if (IsThere(row, unit)) shown[static_cast<std::size_t>(row.position)] = Show(menu, row, unit);
    }
    return shown;
}

tShownSoftkey SoftkeyOfEntry(int entry) {
    // The range is tested before the table is read, and a number without a row also gives an empty
    // result.
    if (entry <= 0 || entry >= entryCount || !Entries()[static_cast<std::size_t>(entry)].row) return {};
    const auto& [menu, row] = Entries()[static_cast<std::size_t>(entry)];
    return Show(menu, *row, FindMenu(menu)->UnitOf(menu));
}

eMenuId tShownSoftkey::Submenu() const {
    const eMenuId first = row->target.menu;
    const cMenu* menu = FindMenu(first);
    const bool isFamily = menu && menu->Head().units > 1 && unit > 0;
    // From unit 2, a family that starts at 10 opens menu 12. Units 0 and -1 open the first.
    return isFamily ? eMenuId{static_cast<int>(first) + unit} : first;
}

bool tShownSoftkey::IsUsable() const {
    if (!row || !EvaluateAvailRule(row->usable, unit)) return false;
    if (row->kind == eSoftkey::submenu) return IsMenuAvailable(Submenu());
    // An action needs no choice of values. A choice with nothing to choose stays usable while its
    // master can still be switched on.
    return row->kind == eSoftkey::action || !control || control->HasChoice() || AwaitsMaster();
}

bool tShownSoftkey::AwaitsMaster() const {
    return row->master && row->master->Value() != 1 && row->master->Accepts(1);
}

std::string tShownSoftkey::Label() const {
    if (!row) return {};
    if (row->labelText) return row->labelText(row->label);
    // A row without a second setting gives a null pointer here, which the cast passes on, so the
    // next line falls through to the plain label.
    const auto* again = dynamic_cast<const ctrl::cEnumBaseCtrl*>(ControlOf(row->again, unit));
    if (*row->labelAgain.text && again && again->Value() == 1) return MenuText(row->labelAgain);
    if (*row->label.text) return MenuText(row->label);
    return control ? control->Label() : std::string();
}

std::string tShownSoftkey::Value() const {
    if (!row || !control) return {};
    // An empty text from the row counts as none, and the search goes on with the list and then the
    // choice's text.
    if (std::string text = row->valueText ? row->valueText(*control) : ""; !text.empty()) return text;
    if (row->lines) {
        for (const tListLine& line : row->lines())
            if (line.current) return line.text;
        return MenuText(text::none);
    }
    // The cast isn't checked: choiceText may be given only to rows whose control is an
    // enumeration.
    return row->choiceText ? row->choiceText(static_cast<const ctrl::cEnumBaseCtrl*>(control)->Value()) : "";
}

std::vector<ctrl::cCtrl*> SettingsOfMenus() {
    std::vector<ctrl::cCtrl*> settings;
    const auto collect = [&](const cMenu& menu, int unit) {
        if (menu.Head().rule) menu.Head().rule->CollectControls(settings, unit);
        for (const ctrl::Parent& read : menu.Head().unitReads) settings.push_back(ControlOf(read, unit));
        for (const tSoftkey& row : menu.Softkeys()) {
            // The source setting itself is collected, because changing it exchanges the control
            // behind the row.
            if (row.target.levelOf) settings.push_back(row.target.levelOf);
            if (row.rule) row.rule->CollectControls(settings, unit);
            if (row.usable) row.usable->CollectControls(settings, unit);
        }
    };
    constexpr int mostUnits = 4;
    for (const cMenu* menu : Menus()) {
        // Single menus go through all four units as well. The repeats that this brings are removed
        // below.
        for (int unit = 0; menu && unit < mostUnits; ++unit) collect(*menu, unit);
    }
    // std::unique drops only equal neighbours, so the pointers have to be sorted first.
    std::sort(settings.begin(), settings.end());
    settings.erase(std::unique(settings.begin(), settings.end()), settings.end());
    return settings;
}

std::vector<std::string> CheckMenus() {
    // Called for its effect: numbering the entries is what finds clashes among them. Clashes
    // between menus are already noted by the constructors.
    Entries();
    return Problems();
}

namespace {

// Any problem stops the start, but the message names only the first.
const cServiceEntry service({.place = eService::settings, .name = "menus", .start = [](std::string& error) {
                                 const std::vector<std::string> problems = CheckMenus();
                                 if (!problems.empty()) error = "A menu can't be right: " + problems.front() + ".";
                                 return problems.empty();
                             }});

}  // namespace

}  // namespace orvista
