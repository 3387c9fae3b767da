// The XML form of a setup:
//
//     <setup prod="Orvista" ver="01.00.2025030100" srver="2.0">
//       <command_section />
//       <control_section>
//         <ctrl type="enum"><name>timeMode</name><val>0,"normal"</val></ctrl>
//         <ctrl type="f64"><name>mainScale</name><val>4547007122018943789</val></ctrl>
//         <ctrl type="i32"><name>uartDataLength</name><val muxpos="0">8</val><val muxpos="1">8</val></ctrl>
//
// Where something limited a value while the setup was saved, the attribute "asked" holds what comes back afterwards.
// Texts are UTF-8. One that no XML document can hold is written as hexadecimal digits, with the attribute form="hex".

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <cstring>
#include <optional>
#include <pugixml.hpp>
#include <sstream>

#include "controls/saved_controls.h"
#include "controls/value_words.h"
#include "runtime/debug_output.h"
#include "runtime/version_info.h"

namespace orvista::ctrl {

namespace {

constexpr const char* product = "Orvista";
constexpr const char* formatVersion = "2.0";
// Compared with the whole number at the front of "srver": 2 lets "2.0" and "2.7" in, but not
// "3.0". It must rise together with the number in formatVersion, or the program would refuse the
// setups it has just written.
constexpr int majorVersion = 2;

// Whether a text comes back as it was: valid UTF-8 without control characters.
bool FitsDocument(const std::string& text) {
    for (std::size_t at = 0; at < text.size();) {
        const auto lead = static_cast<unsigned char>(text[at]);
        if (lead < 0x20 || lead == 0x7F) return false;
        // How many bytes have to follow: a lead of C3 asks for 1. Stray continuation bytes, the
        // overlong leads C0 and C1, and leads from EF upwards give -1, so that their text is
        // written in hexadecimal digits.
        const int more = lead < 0x80 ? 0 : lead >= 0xC2 && lead < 0xE0 ? 1 : lead >= 0xE0 && lead < 0xEF ? 2 : -1;
        if (more < 0 || at + more >= text.size()) return false;
        for (int n = 1; n <= more; ++n)
            if ((static_cast<unsigned char>(text[at + n]) & 0xC0) != 0x80) return false;
        // E0 with less than A0 behind it would be an overlong form, ED with A0 or more half of a
        // surrogate pair; neither is valid UTF-8.
        if (lead == 0xE0 && static_cast<unsigned char>(text[at + 1]) < 0xA0) return false;
        if (lead == 0xED && static_cast<unsigned char>(text[at + 1]) >= 0xA0) return false;
        at += 1 + more;
    }
    return true;
}

std::string ToHex(const std::string& text) {
    std::string digits;
    for (const char c : text) {
        // The cast comes before the shift because a plain char may be negative and would then
        // index in front of the digits. A line feed becomes "0a".
        digits += "0123456789abcdef"[static_cast<unsigned char>(c) >> 4];
        digits += "0123456789abcdef"[c & 15];
    }
    return digits;
}

std::optional<std::string> FromHex(const std::string& digits) {
    std::string text;
    for (std::size_t at = 0; at < digits.size(); at += 2) {
        unsigned char byte = 0;
        const char* const end = digits.data() + std::min(at + 2, digits.size());
        // Both digits must have been read. With "0a1" the second round stops at 3 instead of 4,
        // and the whole text is refused; a character that is no hexadecimal digit has the same
        // effect.
        if (std::from_chars(digits.data() + at, end, byte, 16).ptr != digits.data() + at + 2) return {};
        text += char(byte);
    }
    return text;
}

void AddValue(pugi::xml_node control, const std::string& value, const std::string& asked, int muxpos) {
    pugi::xml_node val = control.append_child("val");
    if (muxpos >= 0) val.append_attribute("muxpos") = muxpos;
    // pugixml takes this text up to its first zero byte, so one inside the value would cut it
    // short. FitsDocument refuses control characters, and the hexadecimal form carries them.
    const bool fits = FitsDocument(value);
    if (!fits) val.append_attribute("form") = "hex";
    if (asked != value) val.append_attribute("asked") = asked.c_str();
    // An empty value still leaves its empty element, which reads back as an empty text;
    // RecallControl would report a missing one.
    if (!value.empty()) val.text() = (fits ? value : ToHex(value)).c_str();
}

}  // namespace

// One `ctrl` element.
struct tSavedControl {
    // Only a handle into the parsed document, which has to outlive it.
    pugi::xml_node node;
};

std::string cCtrlEngineOperator::WriteDocument() const {
    pugi::xml_document document;
    pugi::xml_node setup = document.append_child("setup");
    setup.append_attribute("prod") = product;
    setup.append_attribute("ver") = GetSoftwareVersion().c_str();
    setup.append_attribute("srver") = formatVersion;
    setup.append_child("command_section");
    pugi::xml_node section = setup.append_child("control_section");
    ForEachSaved([&](cCtrl& control) {
        // Otherwise there would be an element without values, which RecallControl reports as a
        // fault.
        if (control.SavedEntries() == 0) return;
        pugi::xml_node node = section.append_child("ctrl");
        node.append_attribute("type") = NameOf(control.ValueType());
        node.append_child("name").text() = control.Name().c_str();
        for (int entry = 0; entry < control.SavedEntries(); ++entry) {
            const auto [value, asked] = AsSaved(control, entry);
            AddValue(node, value, asked, control.IsMuxed() ? entry : -1);
        }
    });
    std::ostringstream text;
    document.save(text, " ", pugi::format_default, pugi::encoding_utf8);
    return text.str();
}

// Requests the values of one element. Returns why one of them couldn't be taken.
std::string cCtrlEngineOperator::RecallControl(const tSavedControl& saved) {
    const std::string name = saved.node.child_value("name");
    const auto type = TypeOfName(saved.node.attribute("type").value());
    if (name.empty() || !type) return name + ": Missing control name or type.";
    cCtrl* control = FindControl(name);
    if (!control) return name + ": Unrecognized control.";
    // No fault, as the setting exists but takes nothing from a setup. ForEachSaved leaves secret
    // ones out, and a file that names one all the same has no effect here.
    if (!IsRecalled(*control) || control->Has(secret) || !TakesPart(*control->mOwner)) return {};
    if (!CanConvert(*type, control->ValueType()))
        return name + ": Setting type (" + NameOf(*type) + ") cannot be converted to expected (" +
               NameOf(control->ValueType()) + ").";

    std::string fault = saved.node.child("val") ? "" : name + ": No value given.";
    for (pugi::xml_node val : saved.node.children("val")) {
        const int muxpos = control->IsMuxed() ? val.attribute("muxpos").as_int(0) : 0;
        // With two entries, positions 0 and 1 pass. A wrong one must not reach RecallValue, which
        // takes it as an index. The loop goes on, so the other positions are still requested, and
        // the last fault is the one returned.
        if (muxpos < 0 || muxpos >= control->Entries()) {
            fault = name + ": Value does not contain a valid mux position.";
            continue;
        }
        const std::string plain = val.text().get();
        const bool hex = std::strcmp(val.attribute("form").value(), "hex") == 0;
        const std::optional<std::string> text = hex ? FromHex(plain) : plain;
        if (!text || !control->RecallValue(*text, *type, muxpos))
            fault = name + "(" + std::to_string(muxpos) + "): No data to restore.";
        // Only collected here, with the type that the file names, because the value itself has
        // just been requested.
        if (const pugi::xml_attribute asked = val.attribute("asked"))
            mAsked.push_back({control, *type, muxpos, asked.value()});
    }
    return fault;
}

eSetupResult cCtrlEngineOperator::ReadDocument(const std::string& text) {
    pugi::xml_document document;
    // By default pugixml drops text that is nothing but blanks. This flag keeps it where it is the
    // only child, so a value of one space survives while the indentation between elements is still
    // dropped.
    constexpr unsigned keepBlanks = pugi::parse_default | pugi::parse_ws_pcdata_single;
    const pugi::xml_parse_result parsed = document.load_buffer(text.data(), text.size(), keepBlanks);
    const pugi::xml_node setup = document.child("setup");
    // This check and the next two return before anything is requested, so a refused document
    // changes no setting. A missing "prod" reads as an empty text and counts as another product; a
    // missing "srver" reads as 0 and passes.
    if (!parsed || !setup) {
        DebugPrintf("SR: (RecallSetupData) FAILURE: %s\n", parsed ? "Cannot find <setup> tag." : parsed.description());
        return eSetupResult::damaged;
    }
    if (std::strcmp(setup.attribute("prod").value(), product) != 0) {
        DebugPrintf("SR: (RecallSetupData) FAILURE: Product differs from expected.\n");
        return eSetupResult::otherProduct;
    }
    if (std::atoi(setup.attribute("srver").value()) > majorVersion) {
        DebugPrintf("SR: (RecallSetupData) FAILURE: Parser major version newer than current.\n");
        return eSetupResult::newerFormat;
    }
    // Commands come before the settings: the defaults are requested first and the document's
    // values replace them. The other way round they would wipe out what was just recalled.
    for (pugi::xml_node command : setup.child("command_section").children("cmd")) {
        const std::string name = command.text().get();
        if (name == "default" || name == "factory_default")
            RequestDefaults(name == "factory_default");
        else
            DebugPrintf("SR: (RecallSetupData) Unrecognized command: %s\n", name.c_str());
    }
    for (pugi::xml_node control : setup.child("control_section").children("ctrl")) {
        // A setting that can't be taken costs only itself: the fault goes to the debug output, the
        // rest is still read, and the result remains done.
        const std::string fault = RecallControl({control});
        if (!fault.empty()) DebugPrintf("SR: (RecallSetupData) %s\n", fault.c_str());
    }
    return eSetupResult::done;
}

}  // namespace orvista::ctrl
