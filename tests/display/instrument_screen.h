/*
 * Gives a test a running display: it makes a temporary folder, powers a board on it, sets up the
 * chips and starts the display drivers, in that order. The references to the two drivers are
 * fetched after that.
 */
#pragma once

#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>

#include "board/bus.h"
#include "hardware/chips/asic_access.h"
#include "hardware/screen/display_controller.h"
#include "hardware/screen/display_start.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/screen_snapshot.h"

// A board of its own, switched on, with the display drivers started on it.
class cInstrumentScreen {
private:
    struct tDrivers {  // started before the references below are taken
        tDrivers() {
            std::string error;
            // mkdtemp replaces the X's of root in place, so PowerOn and remove_all get the real
            // name.
            if (!mkdtemp(root.data())) throw std::runtime_error("no temporary folder");
            if (!board::PowerOn(root, error)) throw std::runtime_error(error);
            orvista::Hoskar().SetUp(2);
            orvista::StartDisplay();
        }
        ~tDrivers() {
            // Taken down in reverse: the drivers stop while the board still has power, and the
            // folder goes last.
            orvista::StopDisplay();
            board::PowerOff();
            std::filesystem::remove_all(root);
        }
        std::string root = (std::filesystem::temp_directory_path() / "orvista-screen-XXXXXX").string();
    };
    tDrivers mDrivers;

public:
    orvista::cGuiDvr& gui = orvista::GuiDvr();
    orvista::cDispDvr& display = orvista::DispDvr();
};
