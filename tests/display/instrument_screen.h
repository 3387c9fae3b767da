#pragma once

#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>

#include "board/bus.h"
#include "hardware/acquisition/asic_access.h"
#include "hardware/display/display_driver.h"
#include "hardware/display/gui_planes.h"
#include "hardware/display/screen_snapshot.h"

// A board of its own, switched on, with the display drivers started on it.
class cInstrumentScreen {
public:
    cInstrumentScreen() {
        std::string error;
        std::string root = (std::filesystem::temp_directory_path() / "orvista-screen-XXXXXX").string();
        if (!mkdtemp(root.data())) throw std::runtime_error("no temporary folder");
        mRoot = root;
        if (!board::PowerOn(root, error)) throw std::runtime_error(error);
        orvista::Hoskar().SetUp(2);
        orvista::Install(&gui);
        orvista::Install(&display);
        display.Init();
        gui.Init();
    }
    ~cInstrumentScreen() {
        orvista::Install(static_cast<orvista::cGuiDvr*>(nullptr));
        orvista::Install(static_cast<orvista::cDispDvr*>(nullptr));
        board::PowerOff();
        std::filesystem::remove_all(mRoot);
    }

    orvista::cHoskarGuiDvr gui;
    orvista::cHoskarDispDvr display;

private:
    std::filesystem::path mRoot;
};
