/*
 * Keeps a text setting with separate strings for each entry. A new text is first stored as
 * requested; the check then filters and shortens it, and puts the result in current. Setting and
 * recalling both start from that request, while a substitute changes only what is shown.
 */
#include "controls/text_control.h"

#include <cctype>
#include <cstring>
#include <mutex>

namespace orvista::ctrl {

namespace {

// Other threads read texts while they change.
std::mutex textLock;

}  // namespace

cStringCtrl::cStringCtrl(const Definition& d, int unit)
    : cCtrl(Head(d, eKind::text, eValueType::text), unit),
      mCharacters(d.characters),
      mLength(d.length),
      mBytes(d.bytes),
      mValues(new tValue[Entries()]) {
    for (int entry = 0; entry < Entries(); ++entry) {
        // Without a unit each entry has its own initial text; with one, all entries start with
        // that unit's.
        const char* text = d.initial[unit < 0 ? entry : unit];
        mValues[entry] = {text, text, text, text, {}};
    }
}

std::string cStringCtrl::Get(int mux) const {
    const std::lock_guard lock(textLock);
    return mValues[Entry(mux)].current;
}

void cStringCtrl::Put(const std::string& value, int mux) {
    const std::lock_guard lock(textLock);
    mValues[Entry(mux)].current = value;
}

void cStringCtrl::SetSubstitute(const std::string& text, int mux) {
    {
        const std::lock_guard lock(textLock);
        if (mValues[Entry(mux)].substitute == text) return;
        mValues[Entry(mux)].substitute = text;
    }
    // Outside the lock, which isn't recursive: a call back to Shown() from here would block.
    GuiMark();
}

std::string cStringCtrl::Shown(int mux) const {
    const std::lock_guard lock(textLock);
    const tValue& value = mValues[Entry(mux)];
    return value.substitute.empty() ? value.current : value.substitute;
}

bool cStringCtrl::Set(const std::string& value, int mux, const char* by) {
    if (!BeginSet(mux, by)) return false;
    mValues[Entry(mux)].requested = value;
    return EndSet(mux, by);
}

char cStringCtrl::Fitting(char wanted) const {
    const auto code = static_cast<unsigned char>(wanted);
    // The wanted case is tried first: with "ABC" allowed, 'b' becomes 'B'. Zero is ruled out
    // because strchr would find it at the end of the list.
    for (const char c : {wanted, char(std::islower(code) ? std::toupper(code) : std::tolower(code))})
        if (c && (!mCharacters || std::strchr(mCharacters, c))) return c;
    return 0;
}

eCheck cStringCtrl::StandardCheck() {
    const int entry = Entry(currentMux);
    const std::string& requested = mValues[entry].requested;
    std::string text;
    for (const char c : requested)
        if (const char fitting = Fitting(c)) text += fitting;
    // Noted before shortening. With length 4 and '?' not allowed, "ab?cde" becomes "abcde", then
    // "abcd", and counts as coerced.
    const bool coerced = text.size() != requested.size() || (mLength > 0 && int(text.size()) > mLength);
    if (mLength > 0 && int(text.size()) > mLength) text.resize(mLength);
    // Compared after filtering, so a request that comes down to the present text stores nothing.
    const bool same = text == mValues[entry].current;
    if (!same) Put(text, entry);
    if (coerced) return same ? eCheck::coercedUnchanged : eCheck::coerced;
    return same ? eCheck::unchanged : eCheck::stored;
}

std::string cStringCtrl::FormatValue(unsigned, int, int mux) const {
    // Only the readout is masked; SavedValue() gives the real text, which SaveSecrets() needs.
    return Has(secret) ? "***" : Get(mux);
}

bool cStringCtrl::RecallValue(const std::string& text, eValueType type, int mux) {
    // Another type is refused before the request is touched.
    if (type != eValueType::text) return false;
    mValues[Entry(mux)].requested = text;
    EndRecall(Entry(mux));
    return true;
}

std::string cStringCtrl::RequestText(int entry) const {
    const std::string& text = mValues[entry].requested;
    if (!mBytes) return "string: \"" + text + "\"";
    std::string numbers = "string: {";
    // Shows at most ten numbers; "AB" gives {65,66}, and a longer text ends in dots.
    for (std::size_t at = 0; at < text.size() && at < 10; ++at)
        numbers += (at ? "," : "") + std::to_string(int(text[at]));
    return numbers + (text.size() > 10 ? "...}" : "}");
}

}  // namespace orvista::ctrl
