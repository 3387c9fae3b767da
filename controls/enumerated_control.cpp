/*
 * Turns requests for an enumerated setting into values that its limits permit, and passes them to
 * menus, keys and setup files as plain numbers. SetValue, Step and RecallValue leave a request;
 * StandardCheck compares it with the allowed set and makes it the current value, keeps the old one
 * or finds a substitute. It relies on limits that are already adjusted. Each entry has its own
 * values, but all entries share one pair of sets unless the limits are muxed.
 */
#include "controls/enumerated_control.h"

#include <algorithm>

#include "controls/availability.h"
#include "controls/engine.h"
#include "controls/value_words.h"

namespace orvista::ctrl {

// Members are built in the order of their declaration: mUnlimited needs mCount, and mSets needs
// mSetCount. A table whose highest value is 3 with a count of 6 gives mCount 6, so 4 and 5 are
// values without a row. Beyond 128 values Accepts checks the range alone and ignores the sets.
cEnumBaseCtrl::cEnumBaseCtrl(const tHead& head, int unit, const tEnumerated& enumerated)
    : cCtrl(head, unit),
      mTable(enumerated.table),
      mCount(std::max(enumerated.count, HighestValue(enumerated.table) + 1)),
      mUnlimited(enumerated.unlimited || mCount > 128),
      mMayBeEmpty(enumerated.mayBeEmpty),
      mKeepsEmpty(enumerated.keepsEmpty),
      mOffersAllowed(enumerated.offersAllowed),
      mSetCount(Has(muxedLimits) ? cCtrl::Entries() : 1),
      mSets(new tSets[mSetCount]),
      mValues(new tValue[cCtrl::Entries()]) {
    const auto all = [&] {
        cValueSet values(std::min(mCount, 128) - 1);
        if (mTable.empty()) values.Invert();
        for (const tEnumEntry& entry : mTable) values.Add(entry.value);
        for (int value = HighestValue(mTable) + 1; value < mCount; ++value) values.Add(value);
        return values;
    };
    // An empty set in the definition means no restriction, so "nothing allowed" can't be declared;
    // only a limits routine can bring that about.
    mDeclared.allowed = enumerated.sets.allowed.IsEmpty() ? all() : enumerated.sets.allowed;
    mDeclared.offered = enumerated.sets.offered.IsEmpty() ? mDeclared.allowed : enumerated.sets.offered;
    cEnumBaseCtrl::DeclareLimits();
}

// All fields start equal, so HasChanged reports nothing until a different value becomes current.
void cEnumBaseCtrl::FillInitial(int entry, int value) {
    mValues[entry].current = value;
    mValues[entry].requested = mValues[entry].accepted = mValues[entry].initial = mValues[entry].previous = value;
}

bool cEnumBaseCtrl::SetValue(int value, int mux, const char* by) {
    if (!BeginSet(mux, by)) return false;
    mValues[Entry(mux)].requested = value;
    return EndSet(mux, by);
}

// An unlimited setting with mCount 0 has no upper end; with 200 it takes 0 to 199.
bool cEnumBaseCtrl::Accepts(int value, int mux) const {
    if (value == noValue) return mMayBeEmpty;
    return mUnlimited ? value >= 0 && (mCount == 0 || value < mCount) : AllowedSet(mux).IsMember(value);
}

// A refused request leaves `accepted` alone, so the last one that could be taken isn't lost. None
// that is requested while there were values to choose from has hadChoice set, and is kept.
eCheck cEnumBaseCtrl::StandardCheck() {
    const int entry = Entry(currentMux);
    tValue& value = mValues[entry];
    if (mOffersAllowed) OfferAllowed(entry);
    const int before = value.current;
    // What is empty because nothing could be chosen takes the first value that can.
    if (value.requested == noValue && !value.hadChoice && mMayBeEmpty && !mKeepsEmpty && !AllowedSet(entry).IsEmpty())
        value.requested = AllowedSet(entry).Next(0);
    if (Accepts(value.requested, entry)) {
        value.current = value.accepted = value.requested;
        return value.requested == before ? eCheck::unchanged : eCheck::stored;
    }
    // Only a value that can't stay is replaced: with 1 and 3 allowed and 0 requested, a current 3
    // stays but a current 2 becomes 1.
    if (!Accepts(before, entry) || (before == noValue && !mKeepsEmpty)) {
        const int first = mUnlimited ? 0 : mKeepsEmpty ? noValue : AllowedSet(entry).Next(0);
        // With nothing to choose the value stays, or becomes none where that is possible.
        value.current = first >= 0 ? first : mMayBeEmpty ? noValue : before;
    }
    if (value.current != before) return eCheck::coerced;
    // Refused means that the value is offered but can't be set now, absent that it isn't offered
    // either.
    return mUnlimited || OfferedSet(entry).IsMember(value.requested) ? eCheck::refused : eCheck::absent;
}

std::string cEnumBaseCtrl::FormatValue(unsigned, int, int mux) const {
    const int value = Value(mux);
    // The row is looked up first, so a table can give -1 a text of its own.
    if (const tEnumEntry* entry = FindEntry(mTable, value)) return MenuText(entry->text);
    return value == noValue ? std::string() : std::to_string(value);
}

bool cEnumBaseCtrl::HasChoice(int mux) const {
    return mUnlimited || AllowedSet(mux).Count() > 1;
}

bool cEnumBaseCtrl::SetToMin(int mux, const char* by) {
    return IsPresent() && (SetValue(mUnlimited ? 0 : AllowedSet(mux).Next(0), mux, by), true);
}

bool cEnumBaseCtrl::SetToMax(int mux, const char* by) {
    // Without a count this is -1 for an unlimited setting: there is no highest value, and the
    // method returns false.
    int highest = mUnlimited ? mCount - 1 : -1;
    for (int value = AllowedSet(mux).Next(0); value >= 0 && !mUnlimited; value = AllowedSet(mux).Next(value + 1))
        highest = value;
    return IsPresent() && highest >= 0 && (SetValue(highest, mux, by), true);
}

// Lines are kept only where values remain around them: of A, separator, withheld B, separator, C
// the menu shows A, separator, C.
std::vector<tChoice> cEnumBaseCtrl::Choices(int mux) const {
    std::vector<tChoice> choices;
    for (const tEnumEntry& entry : mTable) {
        const bool offered = !entry.IsValue() || mUnlimited || OfferedSet(mux).IsMember(entry.value);
        if (!offered || !EvaluateAvailRule(entry.rule)) continue;
        const auto isHeading = [](const tChoice& choice) { return choice.entry->value == tEnumEntry::headingLine; };
        // This must precede the test for separators, which looks at what is last once the empty
        // heading is gone.
        if (!entry.IsValue() && !choices.empty() && isHeading(choices.back())) choices.pop_back();  // of nothing
        // A line stands between values, not before the first one or another line.
        if (entry.value == tEnumEntry::separatorLine && (choices.empty() || !choices.back().entry->IsValue())) continue;
        choices.push_back({&entry, entry.IsValue() && Accepts(entry.value, mux), entry.value == Value(mux)});
    }
    while (!choices.empty() && !choices.back().entry->IsValue()) choices.pop_back();
    return choices;
}

bool cEnumBaseCtrl::Step(int steps, bool wrap, int mux, const char* by) {
    // With a table the steps follow its rows, not the numbers, and values without a row are passed
    // over.
    std::vector<int> values;
    for (int value = 0; mTable.empty() && value < mCount; ++value)
        if (Accepts(value, mux)) values.push_back(value);
    for (const tChoice& choice : Choices(mux))
        if (choice.allowed) values.push_back(choice.entry->value);
    if (values.empty()) return false;
    const int count = int(values.size());
    const int now = int(std::find(values.begin(), values.end(), Value(mux)) - values.begin());
    // A current value that isn't in the list counts as lying outside it: one step up takes the
    // first value, one step down the last.
    int next = now < count ? now + steps : steps > 0 ? steps - 1 : count + steps;
    // The remainder of a negative number is negative, hence the added count: of 4 values, -1
    // becomes 3.
    next = wrap ? ((next % count) + count) % count : std::clamp(next, 0, count - 1);
    SetValue(values[next], mux, by);
    return IsPresent();
}

cCtrl::tImage cEnumBaseCtrl::LimitsImage(int entry) const {
    const tSets& sets = mSets[SetEntry(entry)];
    return {{sets.allowed.Bits(), sets.allowed.HighBits(), sets.offered.Bits(), sets.offered.HighBits()}};
}

std::string cEnumBaseCtrl::RequestText(int entry) const {
    const int value = mValues[entry].requested;
    std::string text = "enum: " + std::to_string(value);
    if (const tEnumEntry* row = FindEntry(mTable, value)) text += " \"" + std::string(row->text.text) + "\"";
    return text;
}

std::string cEnumBaseCtrl::SavedForm(int value) const {
    const tEnumEntry* entry = FindEntry(mTable, value);
    return entry && *entry->keyword ? std::to_string(value) + ",\"" + entry->keyword + "\"" : std::to_string(value);
}

// `1,"on"`, `1`, or what the converter writes: `"on"`. Earlier software had other numbers: the word decides.
bool cEnumBaseCtrl::RecallValue(const std::string& text, eValueType type, int mux) {
    if (!CanConvert(type, eValueType::enumeration)) return false;
    const auto quote = text.find('"');
    const tEnumEntry* named = nullptr;
    // Without a quote, npos + 1 wraps to 0, and the test of the last character fails instead.
    if (quote + 1 < text.size() && text.back() == '"')
        named = FindEntry(mTable, std::string_view(text).substr(quote + 1, text.size() - quote - 2));
    int value = noValue;
    if (quote == 0) {
        if (!named) return false;
        value = named->value;
    } else {
        const auto word = ReadValueWord(text.substr(0, text.find(',')), type);
        if (!word) return false;
        value = int(word->integer);
        const tEnumEntry* own = FindEntry(mTable, value);
        // In a table where 1 is "peak" and 2 is "avg", `1,"avg"` gives 2. An unknown word leaves
        // the number as it is.
        if (named && (!own || std::string_view(own->keyword) != named->keyword)) value = named->value;
    }
    // Only the range is checked; whether the value is allowed is left to StandardCheck.
    if (value < noValue || (mCount > 0 && value >= mCount)) return false;
    mValues[Entry(mux)].requested = mValues[Entry(mux)].accepted = value;  // what a refused one gives way to
    EndRecall(Entry(mux));
    return true;
}

}  // namespace orvista::ctrl
