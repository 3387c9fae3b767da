#pragma once

// The menus: a title and up to six softkeys, one row each. A menu stands in the file of its family:
//
//     const cMenu acquire({.id = eMenuId::acquire, .title = "Acquire Menu"},
//                         {{0, choice, &acqMode, "Acq Mode"},
//                          {1, number, &avgCount, "# Avgs", &isAveraging},
//                          {3, submenu, eMenuId::segments, "Segmented"}});
//
// A row's kind brings what the softkey does when it is pressed, what the entry knob does and how it is drawn. What a
// row's setting can't do now, or this instrument hasn't, needs no rule: such a softkey is dim or isn't there.

#include <array>
#include <initializer_list>
#include <optional>
#include <string>
#include <vector>

#include "controls/enumerations/trig_sweep.h"
#include "controls/menu_texts.h"
#include "controls/signal_sources.h"
#include "settings/ui/menu_ids.h"
#include "ui/input/key_bindings.h"
#include "ui/softkeys/choice_popup.h"

namespace orvista {

enum class eSoftkey : std::uint8_t {
    submenu,  // shows another menu
    action,   // does something
    onOff,    // a box that is checked or not
    choice,   // opens a list; the entry knob goes through it
    number,   // the entry knob turns it
};

struct tSoftkeyTarget {
    ctrl::Parent control{};  // of a family: the menu's unit, unless one is given
    eMenuId menu = eMenuId::none;
    tPressHandler press = nullptr;
    ctrl::cEnumCtrl<eChanId>* levelOf = nullptr;  // the trigger level of the signal that this setting names
    eTrigLevelSel level = eTrigLevelSel::normal;  // ... or one of its two
    bool onlyPossible = false;                    // its list leaves out what can't be chosen now, instead of dimming it

    constexpr tSoftkeyTarget(ctrl::cCtrl* control) : control(control) {}
    constexpr tSoftkeyTarget(ctrl::cFamily* family, int unit = -1) : control(family, unit) {}
    constexpr tSoftkeyTarget(eMenuId menu) : menu(menu) {}
    constexpr tSoftkeyTarget(tPressHandler press) : press(press) {}
};

inline tSoftkeyTarget LevelOf(ctrl::cEnumCtrl<eChanId>& source, eTrigLevelSel level = eTrigLevelSel::normal) {
    tSoftkeyTarget target(static_cast<ctrl::cCtrl*>(nullptr));
    target.levelOf = &source;
    target.level = level;
    return target;
}
inline tSoftkeyTarget OnlyPossible(tSoftkeyTarget choice) {
    choice.onlyPossible = true;
    return choice;
}

struct tSoftkey {
    int position = 0;  // 0 to 5; of several rows for one position the last one counts whose rule holds
    eSoftkey kind = eSoftkey::action;
    tSoftkeyTarget target;
    tMenuText label{};            // none: the setting's own
    const cRule* rule = nullptr;  // there while it holds

    // What few need.
    tMenuText second{};             // line of the label, of actions and menus
    const cRule* usable = nullptr;  // dim while it doesn't hold
    int value = 0;                  // of an action that needs one: a message's number
    tPressHandler turn = nullptr;   // by the entry knob; none: the setting's own steps
    // A number's second press, and a push of the knob, switch this one on. It makes the steps fine, or brings another
    // quantity: frequency, period.
    ctrl::Parent again{};
    tMenuText labelAgain{};  // while that one is on: "Width Fine"
    int digits = 0;          // of a number, when they are to be fewer than the setting's own
    bool isZeroed = false;   // of a number: a second press, and a push of the knob, set it to 0
    bool isLine = false;     // of a number: the line of a list, from its top on
    std::string (*labelText)(const tMenuText& label) = nullptr;  // what it says with the label
    std::string (*valueText)(const ctrl::cCtrl&) =
        nullptr;                                     // instead of the setting's own; of an action, a second line
    std::string (*choiceText)(int value) = nullptr;  // likewise, of each line of its list
    std::vector<tListLine> (*lines)() = nullptr;     // of a choice whose setting is no enumeration
    tPressHandler choose = nullptr;  // what a press does while a choice's list is open, or instead of switching a box
    std::vector<ctrl::Parent> reads{};  // further settings that these texts show
    // Of a list that shows what is on: its boxes; none for some. Of a single box: when its setting alone doesn't tell.
    std::optional<bool> (*isChecked)(int value) = nullptr;
    int entry = 0;  // its number for the entry knob, where others know it
    ctrl::cEnumBaseCtrl* master =
        nullptr;  // of a choice that is "Off" while this one isn't on: who uses it, wants that
};

class cMenu {
public:
    struct tHead {
        eMenuId id = eMenuId::off;
        int units = 1;                           // of a family: so many menus from this one on
        tMenuText title{};                       // # stands for the unit's number
        const cRule* rule = nullptr;             // can be shown while it holds
        eMenuId fallback = eMenuId::horizontal;  // else this one
        int (*unit)() = nullptr;                 // of a menu for several units: the one that is shown now
        std::vector<ctrl::Parent> unitReads{};   // the settings that decide that
        std::string (*summary)() = nullptr;      // stands beside the title: what the settings amount to
        std::vector<ctrl::Parent> summaryReads{};
        bool summaryCounts = false;  // it goes on by itself
    };
    cMenu(const tHead& head, std::initializer_list<tSoftkey> softkeys);

    const tHead& Head() const { return mHead; }
    const std::vector<tSoftkey>& Softkeys() const { return mSoftkeys; }
    int UnitOf(eMenuId menu) const;  // -1: its rows belong to none

private:
    tHead mHead;
    std::vector<tSoftkey> mSoftkeys;
};

ctrl::cCtrl* ControlOf(const ctrl::Parent& parent, int unit);  // of a family: this unit's, unless one is given

const cMenu* FindMenu(eMenuId menu);  // null for a menu without softkeys
bool IsMenuAvailable(eMenuId menu);   // can be shown now
std::string MenuTitle(eMenuId menu);
std::string MenuSummary(eMenuId menu);
bool DoesSummaryCount(eMenuId menu);
std::vector<ctrl::Parent> ReadsOfSummaries();  // of all menus

// A row as its menu shows it.
struct tShownSoftkey {
    const tSoftkey* row = nullptr;  // null: this position is empty
    ctrl::cCtrl* control = nullptr;
    int unit = -1;
    int entry = 0;  // number for the entry knob; 0: it doesn't turn this one

    bool IsUsable() const;
    bool AwaitsMaster() const;
    eMenuId Submenu() const;  // that it opens: of a family, the same unit's
    std::string Label() const;
    std::string Value() const;  // empty: the setting's own
    bool operator==(const tShownSoftkey&) const = default;
};
constexpr int softkeyCount = 6;
std::array<tShownSoftkey, softkeyCount> SoftkeysOf(eMenuId menu);

// What the entry knob turns by that number, whichever menu is shown; empty for one that doesn't exist.
tShownSoftkey SoftkeyOfEntry(int entry);

// All settings that decide which softkeys there are.
std::vector<ctrl::cCtrl*> SettingsOfMenus();

// Two menus with one number, and two softkeys with one entry.
std::vector<std::string> CheckMenus();

}  // namespace orvista
