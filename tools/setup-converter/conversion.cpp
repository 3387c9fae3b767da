/*
 * Turns a setup of the old software into a document for today's. Run goes through the table of old
 * controls group by group, and Write chooses by a control's form how its stored bytes become a
 * name, a type and a text. Some settings have split, merged or come to depend on the trigger mode,
 * so the writers look up other controls in the old setup itself and not in what has been written.
 * Values for which there is no word today are mostly left out.
 */
#include "conversion.h"

#include <algorithm>
#include <bit>
#include <cstdio>

#include "progress.h"
#include "words.h"

namespace orvista::converter {

namespace {

using tText = std::optional<std::string>;
using tValues = cOldSetup::tValues;

// What was one value for all buses is written this many times.
constexpr int buses = 4;

std::string Quoted(std::string_view word) {
    return '"' + std::string(word) + '"';
}

// Nothing when today's software has no such value.
tText FindWord(const tWords& words, int value) {
    if (value == 0xFF && words.ofMinusOne) return words.ofMinusOne;
    std::string_view left = words.fromZero;
    for (; value > 0; --value) {
        const auto blank = left.find(' ');
        if (blank == std::string_view::npos) return {};
        left.remove_prefix(blank + 1);
    }
    return value < 0 ? tText() : tText(left.substr(0, left.find(' ')));
}

// The highest byte comes first: 01 02 gives 258. Without the cast a byte from 0x80 on could be
// negative and fill all higher bits with ones.
std::uint64_t Number(std::string_view bytes) {
    std::uint64_t number = 0;
    for (const char c : bytes) number = number << 8 | static_cast<unsigned char>(c);
    return number;
}

const char* TypeOf(const tOldControl& control) {
    if (control.words == &hexDigits && std::string_view(control.name) == "canHexDataValue") return "i32";
    switch (control.stored) {
        case eStored::byte:
            return "enum";
        case eStored::int16:
        case eStored::int32:
            return "i32";
        case eStored::uint32:
            return "ui32";
        case eStored::real:
            return "f64";
        default:
            return "str";
    }
}

tText TextOf(const tOldControl& control, const std::string& value) {
    switch (control.stored) {
        case eStored::byte: {
            // A control stored as a byte must have its table of words.
            const tText word = FindWord(*control.words, static_cast<unsigned char>(value[0]));
            return word ? tText(Quoted(*word)) : tText();
        }
        case eStored::int16:
            // The narrow cast brings the sign back: FF FE is 65534 as read, and is written as -2.
            return std::to_string(static_cast<std::int16_t>(Number(value)));
        case eStored::int32:
        case eStored::uint32:
            return std::to_string(static_cast<std::int32_t>(Number(value)));
        case eStored::real: {
            char text[32];
            // Six significant digits: 0.0012345678 is written as 0.00123457.
            std::snprintf(text, sizeof text, "%g", std::bit_cast<double>(Number(value)));
            return text;
        }
        default:
            return value;
    }
}

struct tBits {
    int count;
    std::uint64_t bits;
};

// Byte 6 holds the highest bit in use, so 7 there means eight bits. A wide pattern has its low
// half in bytes 8 to 11 and its high half in 12 to 15; otherwise the first four bytes are all. The
// count is capped at what was read, so that no shift goes beyond it. Needs seven bytes at least.
tBits BitsOf(std::string_view pattern) {
    const bool isWide = pattern[5] != 0 && pattern.size() == 16;
    const int highest = static_cast<unsigned char>(pattern[6]);
    if (isWide) return {std::min(highest + 1, 64), Number(pattern.substr(12, 4)) << 32 | Number(pattern.substr(8, 4))};
    return {std::min(highest + 1, 32), Number(pattern.substr(0, 4))};
}

// Writes one group after the other.
class cConversion {
public:
    explicit cConversion(const cOldSetup& setup) : mSetup(setup) {}

    // Controls that the old setup lacks are skipped. mGroup is a member because the writers use it
    // for names and for looking up neighbours. The document is moved out at the end, so an object
    // serves for one run.
    cSetupDocument Run() {
        for (mGroup = 0; mGroup < int(oldGroups.size()); ++mGroup)
            for (const tOldControl& control : oldGroups[std::size_t(mGroup)].rows)
                if (const tValues* values = mSetup.Find(mGroup, control.index)) Write(control, *values);
        return std::move(mDocument);
    }

private:
    void Write(const tOldControl& control, const tValues& values);
    void WriteValue(const tOldControl& control, const tValues& values);
    void WriteList(const tOldControl& control, const tValues& values);
    void WriteJoined(const tOldControl& control, tValues values);
    void WriteOneEach(const tOldControl& control, const tValues& values);
    void WriteTrigMode(int mode);
    void WriteDecodeMode(int mode);
    tText Pattern(int control) const;
    tText EdgePattern(int control) const;

    std::string NameOf(const tOldControl& control) const {
        return oldGroups[std::size_t(mGroup)].prefix + std::string(control.name);
    }
    void AddText(const tOldControl& control, const tText& text) {
        if (text) mDocument.Add("str", NameOf(control), *text);
    }
    // Asked of the old setup, so it doesn't matter whether the trigger's group has been written
    // yet.
    int TrigMode() const { return mSetup.FirstByte(group::trigger, 0); }

    const cOldSetup& mSetup;
    cSetupDocument mDocument;
    int mGroup = 0;
};

// Whether the trigger decoded a serial bus. Its settings are those of the second bus today.
bool IsSerial(int trigMode) {
    constexpr int serial[] = {6, 10, 11, 13, 15, 16, 17, 18};
    return std::ranges::find(serial, trigMode) != std::end(serial);
}

// The old setup kept one pattern for several triggers; these two modes decide under which of
// today's names it is written.
constexpr int patternTrigger = 3, timedPatternTrigger = 8;

void cConversion::Write(const tOldControl& control, const tValues& values) {
    const int first = mSetup.FirstByte(mGroup, control.index);
    switch (control.form) {
        case eForm::value:
            return WriteValue(control, values);
        case eForm::list:
            return WriteList(control, values);
        case eForm::busValue:
            // An empty list is passed on as it is, since it has no front to repeat.
            return WriteList(control, values.empty() ? values : tValues(buses, values.front()));
        case eForm::joinedLists:
            return WriteJoined(control, values);
        case eForm::oneEach:
            return WriteOneEach(control, values);
        case eForm::partOfAnother:
            return;
        case eForm::timeMode:  // two of its modes were the zoomed display
            // Modes 1 and 2 switch the zoom on, other known modes switch it off, and an unknown
            // one says nothing about it. The mode itself is then written as well.
            if (FindWord(timeMode, first))
                mDocument.Add("enum", "zoomMode", first == 1 || first == 2 ? "\"on\"" : "\"off\"");
            return WriteValue(control, values);
        case eForm::trigMode:
            return WriteTrigMode(first);
        case eForm::edgeSource:  // these triggers had the same source
            for (const char* name : {"edgeSrc", "glitchSrc", "tvSrc", "nthEdgeSrc"})
                if (const tText word = FindWord(sources, first)) mDocument.Add("enum", name, Quoted(*word));
            return;
        case eForm::patternQualifier:
            if (TrigMode() != patternTrigger) return WriteValue(control, values);
            // For this trigger the stored qualifier is ignored.
            return mDocument.Add("enum", control.name, "\"entered\"");
        case eForm::pattern:
            return AddText(control, Pattern(control.index));
        case eForm::busPattern:
            if (const tText pattern = Pattern(control.index))
                mDocument.AddList("str", control.name, std::vector<tText>(buses, pattern));
            return;
        case eForm::timedPattern:
            // This and the edge pattern exclude each other by the trigger mode.
            if (TrigMode() == timedPatternTrigger) AddText(control, Pattern(control.index));
            return;
        case eForm::edgePattern:
            if (TrigMode() != timedPatternTrigger) AddText(control, EdgePattern(control.index));
            return;
        case eForm::decodeMode:
            return WriteDecodeMode(first);
    }
}

// Only the first value counts; a value without a word leaves the setting out altogether.
void cConversion::WriteValue(const tOldControl& control, const tValues& values) {
    if (values.empty()) return;
    if (const tText text = TextOf(control, values.front())) mDocument.Add(TypeOf(control), NameOf(control), *text);
}

void cConversion::WriteList(const tOldControl& control, const tValues& values) {
    if (values.empty()) Tell("AddMuxedCtrl: " + NameOf(control) + ": zero length mux vector.");
    std::vector<tText> texts;
    // A value without a word keeps its place as an empty entry, so that those behind it keep their
    // index.
    for (const std::string& value : values) texts.push_back(TextOf(control, value));
    mDocument.AddList(TypeOf(control), NameOf(control), texts);
}

// Takes its values as a copy, to which it appends those of the other control. If the setup lacks
// that one, nothing is written, rather than half a list.
void cConversion::WriteJoined(const tOldControl& control, tValues values) {
    const tValues* const others = mSetup.Find(mGroup, control.other);
    if (!others) return;
    values.insert(values.end(), others->begin(), others->end());
    WriteList(control, values);
    if (std::string_view(control.name) == "digitalBitState") {
        // Today there is a switch for all digital channels together; it is on if any single one
        // was.
        const bool isAnyOn = std::ranges::any_of(values, [](const std::string& value) { return value[0] != 0; });
        mDocument.Add("enum", "digitalState", isAnyOn ? "\"on\"" : "\"off\"");
    }
}

// Two values of one old control become two settings whose names differ in their digit: src1 would
// be followed by src2. Further values are ignored.
void cConversion::WriteOneEach(const tOldControl& control, const tValues& values) {
    std::string name = control.name;
    for (std::size_t i = 0; i < std::min<std::size_t>(values.size(), 2); ++i) {
        if (const tText text = TextOf(control, values[i])) mDocument.Add(TypeOf(control), name, *text);
        std::ranges::replace(name, '1', '2');
    }
}

void cConversion::WriteTrigMode(int mode) {
    // A serial trigger is named by its bus; which protocol it was goes into the decode modes.
    const tText word = IsSerial(mode) ? "serial2" : FindWord(trigModes, mode);
    if (word) mDocument.Add("enum", "trigMode", Quoted(*word));
}

// The old software decoded one bus, and the trigger perhaps another one.
void cConversion::WriteDecodeMode(int mode) {
    const tText shown = FindWord(trigModes, mode);
    if (!shown) return;
    const std::string state = mSetup.FirstByte(mGroup, 19) > 0 ? "\"on\"" : "\"off\"";
    std::vector<tText> modes{Quoted(*shown)}, states{state};
    mDocument.Add("enum", "serialDecodeMasterState", state);
    mDocument.Add("enum", "serialBusSel", "\"serial1\"");
    const tText triggering = FindWord(trigModes, TrigMode());
    const bool isSame = triggering == shown;
    if (IsSerial(TrigMode()) && !isSame) {
        modes.push_back(Quoted(*triggering));
        states.push_back("\"off\"");
    }
    if (triggering) mDocument.AddList("enum", "serialDecodeMode", modes);
    // Trigger and display share the first bus here, whereas WriteTrigMode names serial2 for each
    // serial trigger.
    if (IsSerial(TrigMode()) && isSame) mDocument.Add("enum", "trigMode", "\"serial1\"");
    mDocument.AddList("enum", "serialDecodeState", states);
}

// A character for each bit, from the lowest one on. The mask stands behind the pattern.
tText cConversion::Pattern(int control) const {
    const tValues* const values = mSetup.Find(mGroup, control);
    const tValues* const masks = mSetup.Find(mGroup, control + 1);
    if (!values || values->empty() || !masks || masks->empty()) return {};
    const tBits value = BitsOf(values->front()), mask = BitsOf(masks->front());
    std::string text;
    // With value 001, mask 011 and three bits the text is "10X": bit 0 is one, bit 1 is zero and
    // bit 2 isn't masked in. The number of characters comes from the value, not from the mask.
    for (int i = 0; i < value.count; ++i) text += mask.bits >> i & 1 ? value.bits >> i & 1 ? '1' : '0' : 'X';
    return text;
}

// The bit that has the edge and the kind of edge stand behind pattern and mask, at the next two
// indices. With "10X", position 1 and edge 1 the text is "1RX".
tText cConversion::EdgePattern(int control) const {
    tText text = Pattern(control);
    const int position = mSetup.FirstByte(mGroup, control + 2), edge = mSetup.FirstByte(mGroup, control + 3);
    if (!text || position < 0 || edge < 0) return {};
    constexpr int none = 32;
    // A position equal to the length appends the letter; one beyond it would make replace throw,
    // so the pattern is then left as it is.
    if (position != none && position <= int(text->size()))
        text->replace(std::size_t(position), 1, 1, edge == 0 ? 'F' : edge == 1 ? 'R' : 'X');
    return text;
}

}  // namespace

cSetupDocument Convert(const cOldSetup& setup) {
    return cConversion(setup).Run();
}

}  // namespace orvista::converter
