/*
 * Runs command messages through a parser without a connection and compares each answer and error
 * number with those a table expects. Building a tProgram also registers a reporter that holds the
 * parser's status; Check then hands its cases in order to Ask, which leaves the error in `error`.
 * The cases share one parser, so a setting made by one is still there for the next.
 */
#pragma once

#include <doctest/doctest.h>

#include <span>
#include <string>

#include "remote/commands/command_tables.h"
#include "remote/engine/happening_reports.h"
#include "remote/engine/status_module.h"
#include "remote/transport/connection_parser.h"
#include "remote/transport/remote_events.h"
#include "runtime/folder_tree.h"

namespace orvista {

// A message, what it answers, and the error that it leaves.
struct tMessageCase {
    const char *message, *answer = "";
    int error = 0;
};

// A remote program that sends its messages straight to the parser.
struct tProgram {
    static const cCommandTree& Commands() {
        static const cCommandTree tree(MainCommands());
        return tree;
    }

    cJpStrdrvParser parser;
    cJpStrdrvParser::tError error;

    cTeeReporter everybody{1};

    explicit tProgram(const cCommandTree& language = Commands()) : parser(language) {
        CreateStartupFolders();
        ConnectMessages();
        everybody.SetReporter(0, &parser.Status());
        SetHappeningReporter(&everybody);
    }
    // The registered reporter is a member of this object, so it is withdrawn before the member
    // goes.
    ~tProgram() { SetHappeningReporter(nullptr); }

    std::string Ask(const std::string& message) {
        std::string answer;
        error = parser.ParseString(message, answer);
        // Expected answers are written without their final newline.
        if (answer.ends_with('\n')) answer.pop_back();
        return answer;
    }

    void Check(std::span<const tMessageCase> cases) {
        for (const tMessageCase& each : cases) {
            CAPTURE(std::string(each.message));
            CHECK(Ask(each.message) == each.answer);
            CHECK(error.number == each.error);
        }
    }
};

}  // namespace orvista
