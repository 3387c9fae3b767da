/*
 * Edits the text that the open menu enters, one character at a time, from the keyboard, the knob
 * or the softkeys. GetCharEntryContext finds the menu's table entry, which names the text, the
 * characters it takes and what Enter does. Changes to single characters go through Take, which
 * trims and checks the text, stores it and then moves the cursor, outCharSelect. That control and
 * inCharSelect, the character at the cursor, follow the texts, so their ranges fit the text that
 * stands there now. The rest serves channel labels: which sources can have one, and the library of
 * labels to pick from.
 */
#include "ui/state/text_entry.h"

#include <algorithm>
#include <cctype>

#include "controls/engine.h"
#include "runtime/hooks/hooks.h"
#include "runtime/services.h"
#include "runtime/text_utilities.h"
#include "settings/channel/sources.h"
#include "settings/display/display_controls.h"
#include "settings/label_characters.h"
#include "settings/lan/lan_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/serial/protocols.h"
#include "settings/serial/signal_names.h"
#include "settings/system/system_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"
#include "storage/label_list.h"
#include "ui/input/keyboard_input.h"
#include "ui/input/press_handlers.h"
#include "ui/menus/files.h"
#include "ui/readouts/annotation.h"

namespace orvista {
namespace {

using namespace ctrl;

// Makes a plain function without arguments out of a control, since the enter field of a context
// holds a function pointer and can't carry the control itself.
template <auto& action>
void Press() {
    action.Set();
}
void SaveFile() {
    OnSaveFile({});
}
void ShowSaver() {
    screenSaverState.Set(ScreenSaverState::shown);
}

// Macros rather than constants, because only literals that stand side by side are joined into one
// string. They are undefined again after the tables.
#define SMALL "abcdefghijklmnopqrstuvwxyz"
#define CAPITALS "ABCDEFGHIJKLMNOPQRSTUVWXYZ"
#define DIGITS "0123456789"
constexpr const char* signsOfPasswords = "`~!@#$%^&*()-=_+[]\\;',./{}|:\"<>?" CAPITALS SMALL DIGITS " ";
constexpr const char* signsOfAnnotations = " \r" CAPITALS SMALL DIGITS "`~!@#$%^&*()-=_+[]\\;',./{}|:\"<>?";

// Where the number of blanks at the end is 0, the blank must be the last of the characters:
// AdjInCharSelect keeps the knob off it by shortening the range by one. An entry without an action
// leaves the keyboard's Enter without effect, except in the annotation, where Enter types a line
// break.
const tCharEntryContext contexts[] = {
    {eMenuId::label, &newLabel, "New Label", labelCharacters, -1, Press<labelEnter>},
    {eMenuId::saveFileName, &newFile, "File Name", SMALL DIGITS "_ ", 0, SaveFile},
    {eMenuId::screenSaverText, &screenSaverText, "Text", labelCharacters, 2, ShowSaver},
    {eMenuId::hostName, &hostName, "Host Name", SMALL DIGITS "- ", 0, Press<configLan>},
    {eMenuId::remoteLogFileName, &remoteLogFileName, "File Name", SMALL DIGITS "_ ", 0},
    {eMenuId::annotationEditor, &annotationText, "Annotation", signsOfAnnotations},
};
// The softkey chooses which one the menu enters; by its value.
const tCharEntryContext ofPrinter[] = {
    {eMenuId::networkPrinter, &networkPrintDomain, "Domain", "~!@#$%^&()-_'{}." SMALL DIGITS " ", 0,
     Press<networkPrintConfig>},
    {eMenuId::networkPrinter, &networkPrintUsername, "Username", SMALL DIGITS "-_. ", -1, Press<networkPrintConfig>},
    {eMenuId::networkPrinter, &networkPrintPwd, "Password", signsOfPasswords, -1, Press<networkPrintConfig>},
    {eMenuId::networkPrinter, &networkPrintAddress, "Address", "~!@#$%^&()-_'{}:" SMALL DIGITS "/\\. ", -1,
     Press<networkPrintConfig>},
};
#undef SMALL
#undef CAPITALS
#undef DIGITS

// --- What all ways of editing do

char OtherCase(char c) {
    // The functions of cctype are undefined for negative values, which a plain char above 127 can
    // have. Signs without a case, such as digits, come back unchanged.
    const auto letter = static_cast<unsigned char>(c);
    return static_cast<char>(std::islower(letter) ? std::toupper(letter) : std::tolower(letter));
}

// A password that was applied can't be read any more, not even letter by letter: what is typed begins a new one.
bool IsForgotten(const tCharEntryContext& entry) {
    return entry.text == &networkPrintPwd && networkPrintPwdApplied;
}
// A byte for each sign.
std::string TextOf(const tCharEntryContext& entry) {
    return IsForgotten(entry) ? std::string() : ForScreen(entry.text->Get());
}

// Behind the text, and from there on, stands nothing.
int LastPlace(const tCharEntryContext& entry, const std::string& text) {
    // An annotation may hold more characters than have a place on the screen, so its last place
    // can lie before the end of the text.
    return entry.text == &annotationText ? LastPlaceInAnnotation(text) : static_cast<int>(text.size());
}

// False, and nothing changed, when there is no room for it.
bool Take(const tCharEntryContext& entry, std::string text, int cursor) {
    if (entry.blanksAtEnd >= 0) {
        // With 2 blanks allowed, "ab" and five blanks has its last sign at 1, so end is 4 and two
        // blanks stay. In a text of blanks alone the search gives npos, and adding 1 wraps it to
        // 0, so that just the allowed blanks are left.
        const std::size_t end = text.find_last_not_of(' ') + 1 + std::size_t(entry.blanksAtEnd);
        if (text.size() > end) text.resize(end);
    }
    // How many characters lie behind the last place. A change that raises this number is refused,
    // as it would push something out of sight; a text that already hides some can still be edited
    // as long as it hides no more.
    const auto hidden = [&](const std::string& each) { return int(each.size()) - LastPlace(entry, each); };
    // The capacity counts the stored form, which can differ in length from the one on the screen,
    // so the text is converted before it is measured.
    const std::string kept = FromScreen(text, entry.text->Get());
    if (int(kept.size()) > entry.Capacity() || hidden(text) > hidden(TextOf(entry))) {
        hooks::showMessage({eMessage::valueLimited});
        return false;
    }
    // The new text goes in before the mark of an applied password is lifted. In the other order
    // TextOf would for a moment give out the applied password.
    entry.text->Set(kept);
    if (IsForgotten(entry)) networkPrintPwdApplied.Set(eState::off);
    // Last, because the cursor's upper limit comes from the length of the text: after a character
    // is added, its new place exists only once the text is stored.
    outCharSelect.Set(cursor);
    return true;
}

// What stands there, or the end of the text.
void PutCharacter(const tCharEntryContext& entry, char character, int step) {
    std::string text = TextOf(entry);
    const int cursor = outCharSelect;
    // A cursor behind the text appends, so the same call overwrites and extends. The knob passes a
    // step of 0 and stays on the place, typing passes 1 and moves on.
    cursor < int(text.size()) ? void(text[std::size_t(cursor)] = character) : text.push_back(character);
    Take(entry, text, cursor + step);
}

// --- The keyboard

void TypeCharacter(const tCharEntryContext& entry, int code) {
    if (code < 0 || code > 255) return;  // a key without a character, such as Shift
    auto character = static_cast<char>(code);
    const auto takes = [&](char c) { return c && entry.characters.find(c) != std::string_view::npos; };
    // A menu that takes one case accepts the other too: "A" typed into a file name becomes "a". If
    // neither case is among the characters, the message follows and the text stays as it is.
    if (!takes(character)) character = OtherCase(character);
    // Where no blank may end the text, a typed one is refused in the middle as well, although the
    // characters list it.
    const bool isBlankAtAll = character == ' ' && entry.blanksAtEnd == 0;
    if (!takes(character) || isBlankAtAll) return hooks::showMessage({eMessage::invalidText});
    std::string text = TextOf(entry);
    const bool isAtEndOfLine = outCharSelect < int(text.size()) && text[std::size_t(outCharSelect)] == '\r';
    // Overwriting a line break with a letter would join two lines, so there the letter is inserted
    // even in overwrite mode. Only another line break replaces a line break.
    const bool replaces = keyboardEditMode != eKbEditMode::insert && !(isAtEndOfLine && character != '\r');
    if (replaces) return PutCharacter(entry, character, 1);
    // The cursor is held to the size of the text, since an iterator behind the end would be
    // invalid.
    text.insert(text.begin() + std::min(outCharSelect.Get(), int(text.size())), character);
    Take(entry, text, outCharSelect + 1);
}

void EraseCharacter(const tCharEntryContext& entry, int place) {
    // Asked before the place is checked: an applied password reads as empty, so any place would be
    // refused and it could not be cleared from here.
    if (IsForgotten(entry)) return void(networkPrintClearPwd.Set());
    std::string text = TextOf(entry);
    // Backspace on the first character asks for place -1 and Delete at the end asks for the size;
    // both do nothing.
    if (place < 0 || place >= int(text.size())) return;
    text.erase(std::size_t(place), 1);
    // The cursor goes to the erased place. Backspace at 3 erases 2 and lands on 2, while Delete
    // stays where it is.
    Take(entry, text, place);
}

// The same column of a line above or below.
int PlaceInNextLine(const std::string& text, int cursor, int step) {
    const std::vector<tAnnotationLine> lines = LinesOfAnnotation(text);
    const auto line =
        std::ranges::find_if(lines, [&](const tAnnotationLine& each) { return cursor < each.first + each.length; });
    // A cursor behind the last character lies in none of the lines and counts as being in the last
    // one. This needs at least one line, also for an empty text.
    const int now = line == lines.end() ? int(lines.size()) - 1 : int(line - lines.begin());
    const int next = std::clamp(now + step, 0, int(lines.size()) - 1);
    const tAnnotationLine& target = lines[std::size_t(next)];
    // Only the last line has a place behind its last character; in the others that place is
    // already the start of the next line. With lines of 5 characters from 0 and 2 from 5, Down
    // from 3 gives 5 + min(3, 2) = 7, and Up from 7 gives 0 + min(2, 4) = 2.
    const int last = next == int(lines.size()) - 1 ? target.length : target.length - 1;
    return target.first + std::min(cursor - lines[std::size_t(now)].first, last);
}

int EndOfLine(const tCharEntryContext& entry, const std::string& text, int cursor, bool first) {
    if (entry.text != &annotationText) return first ? 0 : int(text.size());
    const int size = int(text.size());
    for (const tAnnotationLine& line : LinesOfAnnotation(text)) {
        const int end = line.first + line.length;
        // With lines of 5 characters from 0 and 2 from 5, a cursor at 3 gets 0 for Home and 4 for
        // End. A cursor at 7, behind the text, belongs to the second line and gets 5 and 7.
        if (cursor < end || end == size) return first ? line.first : end == size ? size : end - 1;
    }
    // Reached when the lines end before both the cursor and the text do; the cursor then stays.
    return cursor;
}

void PressKey(const tCharEntryContext& entry, int key) {
    constexpr int backspace = 8, tab = 9, enter = 13, escape = 27;
    const std::string text = TextOf(entry);
    const int cursor = outCharSelect;
    switch (key) {
        case keyLeft:
            return void(outCharSelect.Set(std::max(cursor - 1, 0)));
        case keyRight:
            return void(outCharSelect.Set(std::min(cursor + 1, LastPlace(entry, text))));
        case keyHome:
        case keyEnd:
            return void(outCharSelect.Set(EndOfLine(entry, text, cursor, key == keyHome)));
        case keyUp:
        case keyDown:
            // A text of one line has nothing above or below, but the key still counts as taken.
            if (entry.text == &annotationText) outCharSelect.Set(PlaceInNextLine(text, cursor, key == keyUp ? -1 : 1));
            return;
        case keyPageUp:
        case keyPageDown:
            return;
        case keyInsert:
            return void(keyboardEditMode.Step(1, true));
        case keyDelete:
            return EraseCharacter(entry, cursor);
        case backspace:
            return EraseCharacter(entry, cursor - 1);
        case tab:
            // The selection decides which of the printer's texts GetCharEntryContext returns, so
            // Tab changes the text that the next key edits.
            if (entry.menu == eMenuId::networkPrinter) networkPrintCtrlSel.Step(1, true);
            return;
        case enter:
            return entry.text == &annotationText ? TypeCharacter(entry, '\r') : entry.enter ? entry.enter() : void();
        case escape:
        case keyEscape:
            return ReturnToPreviousMenu();
        default:
            return TypeCharacter(entry, key);
    }
}

// Takes all keys but the softkeys' own, so that none of them starts an acquisition meanwhile.
bool EnterText(int key) {
    const tCharEntryContext* entry = GetCharEntryContext(menu);
    // False hands the key back to the caller: when the menu enters no text, and for the twelve
    // function keys. Other keys count as taken even if they change nothing.
    if (!entry || (key >= keyF1 && key < keyF1 + 12)) return false;
    PressKey(*entry, key);
    return true;
}

const cServiceEntry service({.place = eService::panel, .name = "text entry", .start = [](std::string&) {
                                 enterText = EnterText;
                                 return true;
                             }});

// --- The cursor and the character at it

void FollowTexts(cCtrl& control) {
    // The tables are walked once at the start, so that a text added there is followed without
    // being named in dependsOn.
    for (const tCharEntryContext& entry : contexts) control.Follow(*entry.text);
    for (const tCharEntryContext& entry : ofPrinter) control.Follow(*entry.text);
}

// A menu that opens begins with the first character.
void AdjOutCharSelect(cCtrl&) {
    static const cStringCtrl* edited = nullptr;
    const tCharEntryContext* entry = GetCharEntryContext(menu);
    const cStringCtrl* text = entry ? entry->text : nullptr;
    if (entry) outCharSelect.SetRange(0, LastPlace(*entry, TextOf(*entry)));
    // The exchange runs on each adjustment, also with null for a menu without a text. That is why
    // leaving a menu and opening it again puts the cursor back to 0, as does changing to another
    // of the printer's texts.
    if (std::exchange(edited, text) != text) outCharSelect.Preset(0);
}

// It shows what stands at the cursor, until it is set itself. Behind the end that is a blank, also where none can be
// chosen.
void AdjInCharSelect(cCtrl&) {
    const tCharEntryContext* entry = GetCharEntryContext(menu);
    if (!entry) return;
    const std::string text = TextOf(*entry);
    const auto cursor = std::size_t(outCharSelect.Get());
    const char character = cursor < text.size() ? text[cursor] : ' ';
    // With a to z, the digits, "_" and a blank there are 38 characters. If no blank may end the
    // text, highest is 36, the "_", and the blank at 37 can't be chosen.
    const int count = int(entry->characters.size()), highest = count - (entry->blanksAtEnd == 0 ? 2 : 1);
    int shown = FindCharIndex(character, entry->characters);
    // A text may hold capitals that the menu's characters lack; the knob then starts from the same
    // letter in the other case.
    if (shown == count) shown = FindCharIndex(OtherCase(character), entry->characters);
    // Behind the text the range is widened to take in the blank that is shown there, 37 in the
    // example of 38 characters.
    inCharSelect.SetRange(0, cursor < text.size() ? highest : std::max(highest, shown));
    // A value that was set and isn't quiet must survive this step, because EffInCharSelect writes
    // it into the text next.
    if (!inCharSelect.WasSet() || inCharSelect.Is(quiet)) inCharSelect.Preset(std::min(shown, highest + 1));
}

// A value that merely mirrors the character at the cursor must not be written back, or moving the
// cursor would change the text; hence the same test as in AdjInCharSelect.
void EffInCharSelect(cCtrl&) {
    const tCharEntryContext* entry = GetCharEntryContext(menu);
    if (!entry || !inCharSelect.WasSet() || inCharSelect.Is(quiet)) return;
    PutCharacter(*entry, entry->characters[std::size_t(inCharSelect.Get())], 0);
}

// To the next character; from the end back to the first one.
void EffLabelPosition(cCtrl&) {
    const tCharEntryContext* entry = GetCharEntryContext(menu);
    if (!entry) return;
    const int cursor = outCharSelect;
    // A full text has no free place behind it. With a capacity of 20 and 20 characters the cursor
    // goes from 19 back to 0; with 3 characters it still reaches 3, where the next one is added.
    const bool goesOn = cursor < std::min(entry->Capacity() - 1, int(TextOf(*entry).size()));
    outCharSelect.Set(goesOn ? cursor + 1 : 0);
}

// Behind the end it writes a blank.
void EffAnnotationNextChar(cCtrl&) {
    const tCharEntryContext* entry = GetCharEntryContext(menu);
    if (!entry) return;
    const std::string text = TextOf(*entry);
    const int cursor = outCharSelect;
    // The blank goes through Take, so in a full annotation the message appears and the cursor
    // stays.
    cursor < int(text.size()) ? void(outCharSelect.Set(cursor + 1)) : PutCharacter(*entry, ' ', 1);
}

void EffAnnotationPrevChar(cCtrl&) {
    const tCharEntryContext* entry = GetCharEntryContext(menu);
    // From the first place it goes round to the last one, which lies behind the text if the text
    // fits.
    if (entry) outCharSelect.Set(outCharSelect > 0 ? outCharSelect - 1 : LastPlace(*entry, TextOf(*entry)));
}

void EffEraseLabel(cCtrl&) {
    if (const tCharEntryContext* entry = GetCharEntryContext(menu)) EraseCharacter(*entry, outCharSelect);
}

// --- Labels

// What a serial bus names has its label from there.
void AdjLabelChan(cCtrl&) {
    cSourceSet sources = SignalSources().installed.Get() & (kAnalogSources | kDigitalBits);
    sources.Add(eChanId::f1);
    for (const eChanId memory : kReferences)
        if (wfmMemLoaded[IndexInKind(memory)] == eState::on) sources.Add(memory);
    // Goes through a copy, since sources loses members in the loop.
    for (const eChanId source : cSourceSet(sources))
        if (!GetSerialSignalName(source).empty()) sources.Remove(source);
    labelChan.AllowOnly(sources);
    labelChan.OfferAllowed();
}

// The next one is ready for the next channel: after "DATA1" comes "DATA2".
void EffLabelEnter(cCtrl&) {
    const cLockFrontPanel lock;
    std::string label = newLabel;
    SetSourceLabel(labelChan, label);
    // The label is copied into the closure here, before its number is raised, so the library gets
    // the one that was entered. Adding it waits until the changes are over.
    AfterChanges([label] { LabelMgr().AddLabel(label); });
    const int digits = TrailingDigitsStart(label, -1);
    if (digits < 0) return;
    // Blanks behind the number are cut off, so that the digits are the last characters when the
    // number is raised.
    label.resize(label.find_last_not_of(' ') + 1);
    IncrementTextNumber(label, labelLength);
    newLabel.Set(label);
}

// The library's place is where the label stands in it, or would: names that are added move the others.
void AdjPredefLabel(cCtrl&) {
    const std::vector<std::string> labels = LabelMgr().Sorted();
    const int last = std::max(int(labels.size()) - 1, 0);
    predefLabel.SetRange(0, last);
    if (predefLabel.WasSet() && !predefLabel.Is(quiet)) return;
    // With the labels ACK, CLK and DATA, "BUS" gives 1, where it would be put in. "ZZZ" gives 3,
    // behind the list, and is held to 2. The search needs the list in ascending order.
    predefLabel.Preset(std::min(int(std::ranges::lower_bound(labels, newLabel.Get()) - labels.begin()), last));
}

// Serves both predefLabel and predefEnter, and control is the one that changed. Turning through
// the library thus fills in the label at once, and predefEnter fetches it again after it was
// edited.
void EffPredefEnter(cCtrl& control) {
    const std::vector<std::string> labels = LabelMgr().Sorted();
    const auto place = std::size_t(predefLabel.Get());
    // An empty library still leaves predefLabel at 0, which the last test turns away.
    if (menu != eMenuId::label || !control.WasSet() || control.Is(quiet) || place >= labels.size()) return;
    // The label first, then the cursor: the range of outCharSelect depends on the text.
    newLabel.Set(labels[place]);
    outCharSelect.Set(int(labels[place].size()));
}

void EffDefaultLabel(cCtrl&) {
    // Whether to stay quiet is read now and kept in the closure, because the control's state may
    // be another one when the closure runs.
    AfterChanges([isQuiet = defaultLabel.Is(quiet)] {
        const cLockFrontPanel lock;
        const eMessage outcome = LabelMgr().ResetToDefaults() ? eMessage::defaultLabelsLoaded : eMessage::storageFails;
        if (!isQuiet) hooks::showMessage({outcome});
    });
}

}  // namespace

// The pointer leads into a constant table and stays valid. For the printer the order of ofPrinter
// must match the values of networkPrintCtrlSel; a value beyond the table gives null.
const tCharEntryContext* GetCharEntryContext(eMenuId menu) {
    if (menu == eMenuId::networkPrinter) {
        const auto selected = std::size_t(networkPrintCtrlSel.Get());
        return selected < std::size(ofPrinter) ? &ofPrinter[selected] : nullptr;
    }
    const auto found = std::ranges::find(contexts, menu, &tCharEntryContext::menu);
    return found == std::end(contexts) ? nullptr : found;
}

// A zero character counts as a blank. In "abc", "b" gives 1 and "z" gives 3, because npos is cut
// to the length.
int FindCharIndex(char character, std::string_view text) {
    return static_cast<int>(std::min(text.find(character ? character : ' '), text.size()));
}

}  // namespace orvista

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eChanId> labelChan({
    .group = Group::ui, .index = 2, .name = "labelChan", .label = "Label Chan", .initial = eChanId::ch1,
    .allowed = kAnalogSources | kDigitalSources | kReferences | cSourceSet{eChanId::f1}, .mayBeEmpty = true,
    .dependsOn = {&busSignals, &trigMode, &wfmMemLoaded},
    .adjustLimits = AdjLabelChan,
    .onChange = [](cCtrl&) { outCharSelect.SetToDefault(); },
});
cMntCtrl labelEnter({
    .group = Group::ui, .index = 3, .name = "labelEnter", .label = "Label Enter",
    .onlyWhenSet = true, .onChange = EffLabelEnter,
});
// It follows newLabel, so typing a label moves the place in the library along. The upper limit is
// replaced by AdjPredefLabel with the real number of labels less one.
cI32Ctrl predefLabel({
    .group = Group::ui, .index = 4, .name = "predefLabel", .label = "PreDef Label", .limits = {0, 74, 1},
    .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&newLabel, &menuEntryIn},
    .adjustLimits = AdjPredefLabel, .onChange = EffPredefEnter,
});
cMntCtrl predefEnter({
    .group = Group::ui, .index = 5, .name = "predefEnter", .label = "PreDef Enter",
    .onlyWhenSet = true, .onChange = EffPredefEnter,
});
cStringCtrl newLabel({
    .group = Group::ui, .index = 6, .name = "newLabel", .label = "New Label", .initial = "NO_LBL",
    .characters = labelCharacters, .length = labelLength,
});
// The control accepts more than the menu offers, such as capitals, so a name set elsewhere can
// hold characters that the knob doesn't reach.
cStringCtrl newFile({
    .group = Group::ui, .index = 7, .name = "newFile", .label = "New File", .initial = "scope_0",
    .characters = "abcdefghijklmnopqrstuvwxyz0123456789_ABCDEFGHIJKLMNOPQRSTUVWXYZ/\\:,.-+=~!@#$%^&()[]{};' ",
    .length = 20,
});
// The limits given here hold until AdjOutCharSelect sets them from the text. It depends on
// networkPrintPwdApplied because an applied password reads as empty, which changes the range.
cI32Ctrl outCharSelect({
    .group = Group::ui, .index = 8, .name = "outCharSelect", .label = "Out Char Select", .limits = {0, 0, 1},
    .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&menu, &networkPrintCtrlSel, &networkPrintPwdApplied},
    .initialise = FollowTexts, .adjustLimits = AdjOutCharSelect,
});
// Depends on outCharSelect, so that moving the cursor shows the character at the new place.
cI32Ctrl inCharSelect({
    .group = Group::ui, .index = 9, .name = "inCharSelect", .label = "In Char Select", .limits = {0, 0, 1},
    .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&menu, &outCharSelect, &labelChan, &labelEnter, &networkPrintCtrlSel, &networkPrintPwdApplied},
    .initialise = FollowTexts, .adjustLimits = AdjInCharSelect, .onChange = EffInCharSelect,
});
cMntCtrl labelPosition({
    .group = Group::ui, .index = 10, .name = "labelPosition", .label = "Label Position",
    .onlyWhenSet = true, .onChange = EffLabelPosition,
});
cMntCtrl eraseLabel({
    .group = Group::ui, .index = 11, .name = "eraseLabel", .label = "Erase Label",
    .onlyWhenSet = true, .onChange = EffEraseLabel,
});
cMntCtrl defaultLabel({
    .group = Group::ui, .index = 12, .name = "defaultLabel", .label = "Default Label",
    .onlyWhenSet = true, .onChange = EffDefaultLabel,
});
cMntCtrl annotationNextChar({
    .group = Group::ui, .index = 94, .name = "annotationNextChar", .label = "Annotation Next Char",
    .onlyWhenSet = true, .onChange = EffAnnotationNextChar,
});
cMntCtrl annotationPrevChar({
    .group = Group::ui, .index = 95, .name = "annotationPrevChar", .label = "Annotation Prev Char",
    .onlyWhenSet = true, .onChange = EffAnnotationPrevChar,
});
// clang-format on

}  // namespace orvista::ctrl
