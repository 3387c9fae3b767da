/*
 * Owns both drivers and publishes them through Install.
 */
#include "hardware/screen/display_start.h"

#include <memory>

#include "hardware/screen/display_driver.h"
#include "hardware/screen/gui_planes.h"

namespace orvista {
namespace {

std::unique_ptr<cHoskarGuiDvr> gGui;
std::unique_ptr<cHoskarDispDvr> gDisplay;

}  // namespace

void StartDisplay() {
    gGui = std::make_unique<cHoskarGuiDvr>();
    gDisplay = std::make_unique<cHoskarDispDvr>();
    Install<cGuiDvr>(gGui.get());
    Install<cDispDvr>(gDisplay.get());
    // Comes after both installs, because it clears a plane through GuiDvr().
    gDisplay->Init();
    gGui->Init();
}

void StopDisplay() {
    // Withdraws the pointers first, so that Installed never refers to a destroyed driver.
    Install<cDispDvr>(nullptr);
    Install<cGuiDvr>(nullptr);
    gDisplay.reset();
    gGui.reset();
}

}  // namespace orvista
