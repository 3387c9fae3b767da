// The short form of the last setup, for an instrument whose flash memory is slow: a line "qs Orvista 2.000000", then
// for each value a byte that tells its type and the value as it lies in memory: 4 or 8 bytes, texts with a closing zero
// byte. It is read by the software that wrote it; anything else comes up on the backup.

#include <charconv>
#include <cstring>

#include "controls/saved_controls.h"
#include "controls/value_words.h"

namespace orvista::ctrl {

namespace {

const std::string header = "qs Orvista 2.000000\n";

int SizeOf(eValueType type) {
    return type == eValueType::i64 || type == eValueType::ui64 || type == eValueType::f64 ? 8 : 4;
}

// The value's bits. SavedValue writes them in decimal, with an enumeration's keyword behind.
std::uint64_t BitsOf(const std::string& saved) {
    std::int64_t bits = 0;
    if (std::from_chars(saved.data(), saved.data() + saved.size(), bits).ec == std::errc()) return std::uint64_t(bits);
    std::uint64_t high = 0;
    std::from_chars(saved.data(), saved.data() + saved.size(), high);
    return high;
}

std::string TextOf(eValueType type, std::uint64_t bits) {
    if (type == eValueType::ui32 || type == eValueType::ui64) return std::to_string(bits);
    return std::to_string(SizeOf(type) == 4 ? std::int64_t(std::int32_t(bits)) : std::int64_t(bits));
}

}  // namespace

std::string cCtrlEngineOperator::WriteQuick() const {
    std::string content = header;
    ForEachSaved([&](cCtrl& control) {
        for (int entry = 0; entry < control.Entries(); ++entry) {
            const std::string saved = AsSaved(control, entry).value;
            content += char(control.ValueType());
            if (control.ValueType() == eValueType::text) {
                content.append(saved.c_str(), saved.find('\0') == saved.npos ? saved.size() : saved.find('\0'));
                content += '\0';
            } else {
                const std::uint64_t bits = BitsOf(saved);
                content.append(reinterpret_cast<const char*>(&bits), SizeOf(control.ValueType()));
            }
        }
    });
    return content;
}

eSetupResult cCtrlEngineOperator::ReadQuick(const std::string& content) {
    struct tEntry {
        cCtrl* control;
        int mux;
        std::string text;
    };
    std::vector<tEntry> entries;
    std::size_t at = header.size();
    bool fits = content.starts_with(header);
    ForEachSaved([&](cCtrl& control) {
        const eValueType type = control.ValueType();
        for (int mux = 0; fits && mux < control.Entries(); ++mux) {
            const std::size_t start = at + 1;
            at = type == eValueType::text ? content.find('\0', start) : start + SizeOf(type);
            fits = start < content.size() && content[start - 1] == char(type) && at <= content.size();
            if (!fits) return;
            std::uint64_t bits = 0;
            if (type != eValueType::text) std::memcpy(&bits, content.data() + start, SizeOf(type));
            entries.push_back(
                {&control, mux, type == eValueType::text ? content.substr(start, at++ - start) : TextOf(type, bits)});
        }
    });
    // All or nothing: a value in another one's place would be worse than none.
    if (!fits || at != content.size()) return eSetupResult::damaged;
    for (const tEntry& entry : entries)
        if (IsRecalled(*entry.control) && TakesPart(*entry.control->mOwner))
            entry.control->RecallValue(entry.text, entry.control->ValueType(), entry.mux);
    return eSetupResult::done;
}

}  // namespace orvista::ctrl
