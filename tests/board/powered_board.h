#pragma once

// A board that is on for one test, in a folder of its own.

#include <doctest/doctest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include "board/board.h"
#include "board/bus.h"

struct PoweredBoard {
    std::filesystem::path root;

    // The lines of its board.conf; none starts the instrument as it comes.
    explicit PoweredBoard(const std::string& configuration = "") {
        char name[] = "/tmp/board-XXXXXX";
        root = mkdtemp(name);
        if (!configuration.empty()) std::ofstream(root / "board.conf") << configuration;
        std::string error;
        REQUIRE_MESSAGE(board::PowerOn(root.string(), error), error);
    }
    ~PoweredBoard() {
        board::PowerOff();
        std::filesystem::remove_all(root);
    }
    board::Board* operator->() const { return board::Powered(); }  // not while threads of the core use the bus
    std::string Run(const std::string& line) const {
        const auto lock = board::Lock();
        return board::Powered()->Run(line);
    }
};
