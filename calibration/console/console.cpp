/*
 * Turns a debug request in XML into a call of one word of one group, and the word's results into
 * XML again. DebugQuery() parses the text and finds the group, Run() picks a routine, a value to
 * write or the shared REFRESH, and GetResponse() prints what the word has left in the call. A
 * cDebugCall lives for one request and holds both arguments and results. The caller's answer is
 * written only on success and otherwise stays as it was.
 */
#include "calibration/console/console.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <pugixml.hpp>

#include "controls/engine.h"
#include "hardware/records/signal_path.h"

namespace orvista {
namespace {

// A group must be listed here to be found; the order is that of GRPNAMES.
constexpr const cDebugGrp* groups[] = {
    &sysGroup,           &settingsGroup,    &registerGroup,   &preampGroup,     &externalTriggerGroup,
    &frontPanelGroup,    &temperatureGroup, &converterGroup,  &statusPageGroup, &auxOutputGroup,
    &waveGeneratorGroup, &instrumentGroup,  &calibrationGroup};

// Owns its texts, because the XML document they come from ends with Parse().
struct tRequest {
    std::string group, word;
    cDebugCall::tTexts arguments;
};

// One root element with Grp, Fn and then P, in this order; others between them don't matter.
std::optional<tRequest> Parse(std::string_view text) {
    pugi::xml_document document;
    if (!document.load_buffer(text.data(), text.size())) return std::nullopt;
    const pugi::xml_node root = document.document_element();
    const auto isElement = [](const pugi::xml_node& node) { return node.type() == pugi::node_element; };
    // pugixml loads a text with several top-level elements without complaint, so they are counted
    // here.
    if (std::ranges::count_if(document.children(), isElement) != 1) return std::nullopt;
    // The search for Fn goes forward from Grp only. On an empty node pugixml's calls give empty
    // nodes again, so a missing root or Grp needs no test before this one.
    const pugi::xml_node group = root.child("Grp"), word = group.next_sibling("Fn");
    if (!group || !word) return std::nullopt;
    tRequest request{group.text().get(), word.text().get(), {}};
    // Of two arguments with the same N the later one counts.
    for (pugi::xml_node argument = word.next_sibling("P"); argument; argument = argument.next_sibling("P"))
        request.arguments[argument.attribute("N").value()] = argument.text().get();
    return request;
}

// The answer is one line, whatever the values hold: programs read it by lines.
void AppendText(pugi::xml_node& node, std::string_view value) {
    // Text with a "<" goes out as CDATA, where a character reference would not be read as one.
    // Line feeds are therefore put between the sections: "a<b", a line feed and "c" become CDATA
    // "a<b", &#10; and CDATA "c".
    const bool isMarkup = value.find('<') != std::string_view::npos;
    while (!value.empty()) {
        const std::size_t end = isMarkup ? std::min(value.find('\n'), value.size()) : value.size();
        if (end > 0)
            node.append_child(isMarkup ? pugi::node_cdata : pugi::node_pcdata)
                .set_value(std::string(value.substr(0, end)).c_str());
        if (end < value.size()) node.append_child(pugi::node_pcdata).set_value("\n");
        // Without a line feed, end is already the size, and one more would go past the end of the
        // view.
        value.remove_prefix(std::min(end + 1, value.size()));
    }
}

std::string GetResponse(const cDebugCall::tTexts& values) {
    pugi::xml_document document;
    pugi::xml_node root = document.append_child("Response");
    for (const auto& [name, value] : values) {
        pugi::xml_node node = root.append_child("P");
        node.append_attribute("N") = name.c_str();
        AppendText(node, value);
    }
    // pugixml delivers its output in pieces, hence the appending. The raw format adds no line
    // breaks of its own, so those met here come from the values.
    struct : pugi::xml_writer {
        std::string text;
        void write(const void* data, std::size_t size) override {
            for (const char c : std::string_view(static_cast<const char*>(data), size))
                c == '\n' ? text.append("&#10;") : c == '\r' ? text.append("&#13;") : text.append(1, c);
        }
    } writer;
    root.print(writer, "", pugi::format_raw);
    return writer.text;
}

// Words without a reader are left out: AUX_OUT answers PROBEOUT and USEROP, but not CALSIG.
bool Refresh(const cDebugGrp& group, cDebugCall& call) {
    for (const tDebugWord& value : group.words)
        if (value.read) call.SetResponse(value.word, value.read(call));
    return true;
}

bool Write(const tDebugWord& value, const cDebugCall& call) {
    const std::optional<double> wanted = call.GetNumber();
    // Written as a negated "inside", the test refuses NaN too, for which both comparisons are
    // false.
    if (!value.write || !wanted || !(*wanted >= value.lowest && *wanted <= value.highest)) return false;
    // The acquisition ends only once the value has passed, so a refused request doesn't disturb
    // it.
    EndAcquisition();
    value.write(call, *wanted);
    ctrl::ResolveChanges(false);
    return true;
}

// The group's check comes first and holds for REFRESH as well. A REFRESH of the group's own wins
// over the shared one, which needs at least one word with a reader.
bool Run(const cDebugGrp& group, const std::string& name, cDebugCall& call) {
    if (group.accepts && !group.accepts(call)) return false;
    const auto word = std::ranges::find(group.words, name, &tDebugWord::word);
    if (word != group.words.end()) return word->run ? word->run(call) : Write(*word, call);
    return name == "REFRESH" && std::ranges::any_of(group.words, [](const auto& value) { return value.read; }) &&
           Refresh(group, call);
}

constexpr tDebugWord sysWords[] = {
    {"GRPNAMES",
     [](cDebugCall& call) {
         std::string names;
         for (const cDebugGrp* group : DebugGroups()) names.append(names.empty() ? "" : ",").append(group->name);
         call.SetResponse("GRPNAMES", names);
         return true;
     }},
};

}  // namespace

constinit const cDebugGrp sysGroup{"SYS", sysWords};

std::span<const cDebugGrp* const> DebugGroups() {
    return groups;
}

// The view points into the call's own arguments, so it must not outlive the call.
std::string_view cDebugCall::GetArg(std::string_view name) const {
    const auto found = mArguments.find(name);
    return found == mArguments.end() ? std::string_view() : found->second;
}

// Reads as far as there are digits: "12ab" gives 12, and "x" gives 0. "-1" wraps to 4294967295,
// which callers that cast to int see as -1 again.
std::uint32_t cDebugCall::GetArgUInt(std::string_view name) const {
    return static_cast<std::uint32_t>(std::strtoul(std::string(GetArg(name)).c_str(), nullptr, 10));
}

bool cDebugCall::GetArgBool(std::string_view name) const {
    return GetArg(name) == "True";
}

std::optional<double> cDebugCall::GetNumber(std::string_view name) const {
    std::string_view text = GetArg(name);
    if (text == "True" || text == "False") return text == "True";
    const bool isHex = text.starts_with("0x");
    if (isHex) text.remove_prefix(2);
    double value = 0;
    std::uint64_t whole = 0;
    const char* end = text.data() + text.size();
    const auto read = isHex ? std::from_chars(text.data(), end, whole, 16) : std::from_chars(text.data(), end, value);
    // The whole text must be a number, so "5V" gives nothing, and neither does "0x" alone. "0x12"
    // gives 18.
    if (text.empty() || read.ec != std::errc() || read.ptr != end) return std::nullopt;
    return isHex ? static_cast<double>(whole) : value;
}

// 131072 stays "131072", but 1234567 becomes "1.23457e+06".
void cDebugCall::SetResponse(const std::string& name, double value) {
    char text[32];
    std::snprintf(text, sizeof text, "%g", value);
    mResponse[name] = text;
}

void cDebugCall::SetHex(const std::string& name, std::uint64_t value) {
    char text[24];
    std::snprintf(text, sizeof text, "0x%llx", static_cast<unsigned long long>(value));
    mResponse[name] = text;
}

void cDebugCall::AddName(std::string name) {
    // The index is used before it is raised: the first name is NAME0 with a COUNT of 1. Without
    // names there is no COUNT at all.
    mResponse["NAME" + std::to_string(mNames)] = std::move(name);
    mResponse["COUNT"] = std::to_string(++mNames);
}

eDebugResult DebugQuery(std::string_view request, std::string& answer) {
    const std::optional<tRequest> parsed = Parse(request);
    if (!parsed) return eDebugResult::syntaxError;
    const auto group = std::ranges::find(groups, parsed->group, &cDebugGrp::name);
    if (group == std::end(groups)) return eDebugResult::failed;
    cDebugCall call(parsed->arguments);
    if (!Run(**group, parsed->word, call)) return eDebugResult::failed;
    answer = GetResponse(call.Response());
    return eDebugResult::done;
}

}  // namespace orvista
