#include <map>
#include <set>

#include "remote/commands/command_tables.h"
#include "remote/commands/control_bridge.h"
#include "remote/transport/connection_parser.h"
#include "tests/areas/instrument.h"

using namespace orvista;

namespace {

const cCommandTree& Commands() {
    static const cCommandTree tree(MainCommands());
    return tree;
}

// A header as a program would send it: ":TRIGger[:EDGE]:SEQuence:EDGE<n>" is ":TRIGGER:SEQUENCE:EDGE1".
std::string Spelled(std::string_view header) {
    std::string text;
    bool isLeftOut = false, isAlias = false;
    for (std::size_t i = 0; i < header.size(); ++i) {
        const char c = header[i];
        if (c == ':' || c == '[') isAlias = false;
        if (c == '[') isLeftOut = true;
        if (c == '|') isAlias = true;
        if (!isLeftOut && !isAlias) text += c;
        if (c == ']') isLeftOut = false;
    }
    for (std::size_t n; (n = text.find("<n>")) != text.npos;) text.replace(n, 3, "1");
    return text;
}

struct tProgram {
    cJpStrdrvParser parser{Commands()};
    cJpStrdrvParser::tError error;

    std::string Ask(const std::string& message) {
        std::string answer;
        error = parser.ParseString(message, answer);
        if (answer.ends_with('\n')) answer.pop_back();
        return answer;
    }
};

ctrl::cCtrl& SettingOf(const CommandForm& form) {
    return form.family ? form.family->Member(std::max<int>(form.unit, 0)) : *form.control;
}

}  // namespace

TEST_CASE("The command set is complete") {
    struct tForms {
        int command = 0, query = 0, both = 0;
        bool operator==(const tForms&) const = default;
    };
    std::map<char, tForms> parts;
    for (const cCommandTree::Table table : MainCommands()) {
        for (const CommandRow& row : table) {
            const std::string_view header = row.header;
            const char part = header < ":ME" ? 'A' : header < ":SB" ? 'M' : header < ":TE" ? 'S' : 'T';
            const bool isCommand = row.command.kind != CommandForm::eKind::none;
            const bool isQuery = row.query.kind != CommandForm::eKind::none;
            ++(isCommand && isQuery ? parts[part].both : isCommand ? parts[part].command : parts[part].query);
        }
    }
    CHECK(parts['A'] == tForms{24, 41, 131});
    CHECK(parts['M'] == tForms{53, 33, 164});
    CHECK(parts['S'] == tForms{28, 32, 190});
    CHECK(parts['T'] == tForms{12, 26, 127});
}

TEST_CASE("What a query answers brings the setting back") {
    tInstrument instrument;
    tProgram program;
    const auto bringsBack = [&](const std::string& header, ctrl::cCtrl& setting) {
        const std::string answer = program.Ask(header + "?");
        CAPTURE(header);
        CAPTURE(answer);
        CHECK(program.error.text == "No Error");
        setting.Step(1, true);
        instrument.Resolve();
        program.Ask(header + " " + answer);
        CHECK(program.error.text == "No Error");
        CHECK(program.Ask(header + "?") == answer);
    };
    for (const cCommandTree::Table table : MainCommands()) {
        for (const CommandRow& row : table) {
            if (row.command.kind != CommandForm::eKind::control || row.query.kind != CommandForm::eKind::control)
                continue;
            const std::string header = Spelled(row.header);
            ctrl::cCtrl& setting = SettingOf(row.query);
            if (!setting.IsPresent() || (row.query.offeredBy && !isOffered(row.query))) continue;
            bringsBack(header, setting);
            // Each value of an enumeration has a word of its own.
            auto* const enumerated = dynamic_cast<ctrl::cEnumBaseCtrl*>(&setting);
            if (!enumerated || enumerated->Table().empty()) continue;
            std::set<std::string> answers;
            for (const tEnumEntry& entry : enumerated->Table()) {
                if (!entry.IsValue() || !enumerated->Accepts(entry.value)) continue;
                enumerated->SetValue(entry.value);
                instrument.Resolve();
                if (enumerated->Value() != entry.value) continue;
                bringsBack(header, setting);
                CHECK_MESSAGE(answers.insert(program.Ask(header + "?")).second, header);
            }
        }
    }
}

TEST_CASE("Lists of queries name commands that exist") {
    tInstrument instrument;
    tProgram program;
    for (const cCommandTree::Table table : MainCommands()) {
        for (const CommandRow& row : table) {
            if (row.query.kind != CommandForm::eKind::queryList) continue;
            program.Ask(Spelled(row.header) + "?");
            CHECK_MESSAGE(program.error.number != -113, row.header);
        }
    }
}
