// docs/remote-commands.md: its opening is written by hand, the commands by this file from the command tables.
// `UPDATE_DOCUMENTS=1 build/release/bin/test_remote -tc="The command reference*"` writes them anew.

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <sstream>
#include <string_view>
#include <vector>

#include "controls/action_control.h"
#include "controls/enumerated_control.h"
#include "controls/numeric_control.h"
#include "controls/text_control.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/control_bridge.h"
#include "remote/commands/measurements.h"
#include "remote/commands/setup_query_lists.h"
#include "settings/trigger/trigger_controls.h"
#include "tests/remote/program.h"
#include "tests/settings/instrument.h"
#include "ui/messages/help_texts.h"

using namespace orvista;

namespace {

// Splits the page: what stands before this text is kept as it is, and what starts here is
// replaced. Without it in the page, the whole page counts as the handwritten opening.
const std::string firstGenerated = "\n## Commands\n";

// CHANnel1, CHANnel2, CHANnel3 is CHANnel1-3.
std::string Listed(const std::vector<std::string>& words) {
    // Parts a word from the number at its end: CHANnel12 gives CHANnel and 12. A word without a
    // number gets -1, which keeps it out of the ranges below.
    const auto split = [](const std::string& word) {
        std::size_t digits = word.size();
        while (digits > 0 && std::isdigit(static_cast<unsigned char>(word[digits - 1]))) --digits;
        return std::pair(word.substr(0, digits), digits < word.size() ? std::stoi(word.substr(digits)) : -1);
    };
    std::string text;
    for (std::size_t i = 0; i < words.size(); ++i) {
        const auto [name, first] = split(words[i]);
        // A range grows while the next word has the same name and the next higher number, and each
        // word taken in moves `i` on so that it isn't listed again. For CHANnel1, CHANnel2,
        // CHANnel4 the result is "CHANnel1-2, CHANnel4": the gap starts a new entry.
        int last = first;
        while (first >= 0 && i + 1 < words.size() && split(words[i + 1]) == std::pair(name, last + 1)) ++last, ++i;
        text += (text.empty() ? "" : ", ") + name;
        if (first >= 0) text += std::to_string(first);
        if (last > first) text += "-" + std::to_string(last);
    }
    return text;
}

std::string Listed(Words table) {
    std::vector<std::string> words;
    for (const Word& word : table) words.emplace_back(word.keyword);
    return Listed(words);
}

// A unit without a usable name leaves plain "number". A name that ends with a slash is completed,
// so "V/" would read "number in V/div".
std::string NumberIn(const tUnit& unit) {
    std::string name = FormatUnitsText(unit, eUnitSpelling::plainSymbol);
    if (name.find(':') != name.npos) name.clear();  // a ratio
    if (name.ends_with("/")) name += "div";
    return name.empty() ? "number" : "number in " + name;
}

// What a command that only sets a setting takes, which is also what its query answers.
std::string ValuesOf(const ctrl::cCtrl& setting) {
    if (const auto* choice = dynamic_cast<const ctrl::cEnumBaseCtrl*>(&setting)) {
        // `words` gets the entries that the control accepts or a small enough set offers, `all`
        // every entry that is a value. The second is the fallback when the first holds nothing but
        // OFF.
        std::vector<std::string> words, all;
        const cValueSet& offered = choice->OfferedSet();
        const bool offersSome = offered.Count() < 32;  // not all units that there are
        for (const tEnumEntry& entry : choice->Table()) {
            if (!entry.IsValue()) continue;
            all.push_back(KeywordOf(entry));
            if (choice->Accepts(entry.value) || (offersSome && offered.IsMember(entry.value)))
                words.push_back(KeywordOf(entry));
        }
        return Listed(words == std::vector<std::string>{"OFF"} ? all : words);  // it can't always be switched on
    }
    if (const auto* number = dynamic_cast<const ctrl::cContCtrl*>(&setting)) return NumberIn(number->Format());
    return dynamic_cast<const ctrl::cStringCtrl*>(&setting) ? "string" : "";
}

// Alternatives for one parameter are joined with " or ", in the order of the calls below. Brackets
// around the result mark a parameter that may be left out.
std::string Accepted(const Parameter& parameter) {
    std::string text;
    const auto add = [&](bool isTaken, const std::string& what) {
        if (isTaken && !what.empty()) text += (text.empty() ? "" : " or ") + what;
    };
    add(parameter.number != eNumber::none, NumberIn(tUnit(parameter.unit)));
    add(parameter.boolean, "ON, OFF");
    add(parameter.string, "string");
    add(parameter.expression, "expression");
    add(parameter.block != nullptr, "block of data");
    // Compares the address of the table, not its words, so a copy of the same words would be
    // listed one by one. The match also drops whatever was gathered above.
    const bool isMeasured = parameter.words.data() == rows::measureWords.data();
    if (isMeasured) return parameter.isOptional ? "[sources]" : "sources";  // the page's beginning explains it
    add(!parameter.words.empty(), Listed(parameter.words));
    add(parameter.anyWord && parameter.words.empty(), "keyword");
    if (parameter.count > 1) text += ", up to " + std::to_string(parameter.count) + " times";
    return parameter.isOptional ? "[" + text + "]" : text;
}

// A family of settings is represented by one member: the row's unit, or member 0 where the unit is
// negative.
const ctrl::cCtrl* SettingOf(const CommandForm& form) {
    return form.family ? &form.family->Member(std::max<int>(form.unit, 0)) : form.control;
}

// Some commands read the setting's word themselves.
const ctrl::cCtrl* WordsFrom(const CommandRow& row) {
    if (std::string_view(row.header) == ":TRIGger:MODE") return &ctrl::trigMode;
    const Parameter* const first = row.command.UsedParameters().empty() ? nullptr : &row.command.UsedParameters()[0];
    // The row's own parameter says nothing useful if it takes any word but has neither a list nor
    // a number. The setting that the query reads then supplies the words, provided that the query
    // reads one directly.
    const bool isOpen = first && first->anyWord && first->words.empty() && first->number == eNumber::none;
    return isOpen && row.query.kind == CommandForm::eKind::control ? SettingOf(row.query) : nullptr;
}

// What other instruments of the family have.
bool IsAbsent(const CommandForm& form) {
    // Both kinds of row have no effect; `available` is what tells an absent command from one that
    // is merely accepted.
    return form.kind == CommandForm::eKind::ignored && form.available;
}

std::string Takes(const CommandForm& form) {
    if (IsAbsent(form)) return {};
    // With more than one division the setting's own unit or words aren't used, only "number".
    if (form.kind == CommandForm::eKind::control) return form.divisions > 1 ? "number" : ValuesOf(*SettingOf(form));
    std::string text;
    // A semicolon separates successive parameters, as " or " separates the alternatives within
    // one.
    for (const Parameter& parameter : form.UsedParameters()) text += (text.empty() ? "" : "; ") + Accepted(parameter);
    return text;
}

std::string Answers(const CommandForm& form) {
    // Must word a setting exactly as Takes does, because LineOf compares the two strings to write
    // "the same".
    if (form.kind == CommandForm::eKind::control) return form.divisions > 1 ? "number" : ValuesOf(*SettingOf(form));
    std::string text;
    for (const Words words : form.answers)
        if (!words.empty()) text += (text.empty() ? "" : "; ") + Listed(words);
    return text;
}

// Finds the first English text with this key. An empty result leads to the failing check in
// LineOf.
std::string HelpOf(const tHelpKey& key) {
    for (const tHelpText& help : HelpTexts(Lang::english))
        if (help.of == key) return help.text;
    return {};
}

bool IsSetupQuery(const CommandForm& form) {
    // Handlers are recognised by their address. Another one that answers with a setup has to be
    // added here, or its row needs a text of its own.
    constexpr Handler handlers[] = {MaskTestSetup, DemoSetup,    WavegenSetup,  MeasureSetup,     TimebaseSetup,
                                    DisplaySetup,  ChannelSetup, DigitalSetup,  AllChannelsSetup, BusSetup,
                                    FunctionSetup, TriggerSetup, SerialBusSetup};
    return form.kind == CommandForm::eKind::queryList || std::ranges::count(handlers, form.handler) > 0;
}

std::string WhatItDoes(const CommandRow& row) {
    // A text in the row wins over everything derived below. An empty one means that it is to be
    // derived; the pointer itself must not be null.
    if (*row.does) return row.does;
    using enum CommandForm::eKind;
    // The command is looked at before the query, and the first form that fits one of the tests
    // decides. A setting decides even if its help text is empty, so the query isn't tried after
    // it.
    for (const CommandForm& form : {row.command, row.query}) {
        if (form.kind == control) return form.family ? HelpOf(form.family) : HelpOf(form.control);
        if (form.handler == AddMeasurement) return HelpOf(eMeasType(form.selector));
        if (IsSetupQuery(form)) return "Answers with the commands that would bring these settings back.";
        // Has to come before the next test, which an absent command would pass as well.
        if (IsAbsent(form)) return "Not on these instruments.";
        if (form.kind == ignored) return "Accepted, without effect.";
    }
    return {};
}

// Where people look for commands: the first keywords that stand under a heading.
struct tHeading {
    const char* title;
    std::vector<std::string_view> roots;
};
// The order here is the order of the page, for headings and for the roots within them. Roots must
// be spelled as in the headers, capitals included, since they are looked up by exact match.
const tHeading headings[] = {
    {"Run control", {"RUN", "STOP", "SINGle", "DIGitize", "AUToscale"}},
    {"Channels", {"CHANnel", "EXTernal"}},
    {"Time base", {"TIMebase"}},
    {"Acquisition", {"ACQuire"}},
    {"Trigger", {"TRIGger"}},
    {"Measurements", {"MEASure"}},
    {"Cursors", {"MARKer"}},
    {"Waveform data", {"WAVeform"}},
    {"Math", {"FUNCtion"}},
    {"Reference waveforms", {"WMEMory"}},
    {"Digital channels", {"DIGital", "POD1", "POD2", "BUS", "ACTivity"}},
    {"Serial buses", {"SBUS"}},
    {"List of packets", {"LISTer"}},
    {"Search", {"SEARch"}},
    {"Display", {"DISPlay", "VIEW", "BLANk", "STATus", "CDISplay"}},
    {"Save and recall", {"SAVe", "RECall"}},
    {"Print", {"PRINt", "HARDcopy"}},
    {"Mask test", {"MTESt"}},
    {"Power analysis", {"POWer"}},
    {"Voltmeter", {"DVM"}},
    {"Wave generator", {"WGEN"}},
    {"Training signals", {"DEMO"}},
    {"Common commands", {"*"}},
    {"Status registers",
     {"AER", "TER", "OPERegister", "OPEE", "MTERegister", "MTEenable", "MTEE", "OVLRegister", "OVLenable",
      "PWRRegister", "PWRenable", "HWERegister", "HWEenable"}},
    {"System", {"SYSTem", "LXI", "VERSion", "SERial", "TEMPerature", "REBoot"}},
    {"Calibration and service", {"CALibrate", "TEST", "DEBug", "PEek", "POke"}},
};

// Cuts out the first keyword: in ":TRIGger:MODE" the search from position 1 stops at the colon at
// 8, which leaves the 7 characters of "TRIGger". Without a delimiter the rest of the header is
// taken. Headers that start with an asterisk all share the root "*". The header must not be empty.
std::string_view RootOf(std::string_view header) {
    if (header[0] == '*') return "*";
    return header.substr(1, header.find_first_of(":[<|", 1) - 1);
}

// A bare "|" would end the table cell and a newline the row. Both replacements are two characters
// long, and stepping over them keeps the "|" in "\|" from being found again without end.
std::string Cell(std::string text) {
    for (std::size_t at = 0; (at = text.find_first_of("|\n", at)) != text.npos; at += 2)
        text.replace(at, 1, text[at] == '|' ? "\\|" : ". ");
    return " " + text + " |";
}

std::string LineOf(const CommandRow& row) {
    const bool sets = row.command.kind != CommandForm::eKind::none;
    const bool asks = row.query.kind != CommandForm::eKind::none;
    const ctrl::cCtrl* const itsWords = sets ? WordsFrom(row) : nullptr;
    // A setting that can only be read takes nothing; its values belong in the column of answers.
    // Other rows without a command show what their query takes.
    const bool onlyReads = !sets && row.query.kind == CommandForm::eKind::control;
    const std::string takes = itsWords ? ValuesOf(*itsWords) : onlyReads ? "" : Takes(sets ? row.command : row.query);
    std::string answers = asks ? Answers(row.query) : "";
    // Two empty texts are equal too, but "the same" would then refer to nothing.
    if (sets && asks && takes == answers && !takes.empty()) answers = "the same";
    const std::string header = std::string(row.header) + (sets ? "" : "?"), does = WhatItDoes(row);
    // The check reports the row and goes on, so one run names all rows that lack a text.
    CHECK_MESSAGE(!does.empty(), header << " needs a text in its row");
    return "|" + Cell("`" + header + "`") + Cell(takes) + Cell(!asks ? "no query" : answers) + Cell(does) + "\n";
}

std::string Reference() {
    std::map<std::string_view, std::string> linesOf;  // by their first keyword
    // Rows with the same root are gathered in table order, even if they come from different
    // tables.
    for (const cCommandTree::Table table : MainCommands())
        for (const CommandRow& row : table) linesOf[RootOf(row.header)] += LineOf(row);
    std::string text = firstGenerated;
    for (const tHeading& heading : headings) {
        text += "\n### " + std::string(heading.title) +
                "\n\n| command | takes | its query answers | what it does |\n|---|---|---|---|\n";
        for (const std::string_view root : heading.roots) {
            text += linesOf[root];
            // Used roots are removed, so what remains after the loop has no heading. A root listed
            // a second time would add nothing.
            linesOf.erase(root);
        }
    }
    for (const auto& [root, lines] : linesOf) FAIL_CHECK(root << " stands under no heading");
    return text;
}

// A file that can't be opened reads as empty text.
std::string Read(const std::filesystem::path& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

// The first line in which two texts differ.
std::pair<std::string, std::string> FirstDifference(const std::string& a, const std::string& b) {
    std::istringstream left(a), right(b);
    // Two equal texts end in a pair of empty strings. If one text stops early, a marker takes the
    // place of its line: "a\nb" against "a" gives "b" and "(its end)".
    for (std::string x, y;;) {
        const bool isMore = bool(std::getline(left, x)), isMoreRight = bool(std::getline(right, y));
        if (!isMore && !isMoreRight) return {};
        if (!isMore) x = "(its end)";
        if (!isMoreRight) y = "(its end)";
        if (x != y) return {x, y};
    }
}

}  // namespace

// Builds the page anew in memory and compares it with the file, reporting the first line that
// differs. The opening is taken from the file itself, so handwritten changes there don't fail the
// test.
TEST_CASE("The command reference tells what the command tables say") {
    const tInstrument instrument;
    const std::filesystem::path path = "docs/remote-commands.md";
    const std::string written = Read(path), reference = Reference();
    const std::string opening = written.substr(0, written.find(firstGenerated));
    // The page was read before this opens and empties the file. The stream is a temporary that
    // closes at the end of the statement, so the next line reads the complete new text.
    if (std::getenv("UPDATE_DOCUMENTS")) std::ofstream(path) << opening << reference;
    const auto [is, shouldBe] = FirstDifference(Read(path), opening + reference);
    CHECK_MESSAGE(is == shouldBe, path.string(), " has\n", is, "\nwhere the commands say\n", shouldBe,
                  "\nThis writes it anew:\n",
                  "UPDATE_DOCUMENTS=1 build/release/bin/test_remote -tc=\"The command reference*\"");
}
