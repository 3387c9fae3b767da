/*
 * Fills the memory shared with the VNC server program and tells it when a new screen is there. The
 * constructor sets up both queues and the sizes that describe the picture. Then CopyScreen puts in
 * the picture, refreshes the colours if needed and sends a message, in this order, so that the
 * server finds both in place.
 */
#include "web/remote_panel/vnc_server_manager.h"

#include <algorithm>

#include "hardware/screen/drawing.h"
#include "hardware/screen/palettes.h"
#include "hardware/screen/screen_snapshot.h"

namespace orvista {

using namespace vnc;

cVncServerManager::cVncServerManager(const std::string& instance)
    : mData(sharedDataName + instance, mData.owner),
      mEvents(eventQueueName + instance, mEvents.owner),
      mControl(controlQueueName + instance, mControl.owner) {
    if (!IsOpen()) return;
    mEvents->Init();
    mControl->Init();
    mData->size = sizeof(tSharedData);
    mData->width = screenWidth;
    mData->height = screenHeight;
    mData->bitsPerPixel = 8;
    // Counted from the size field itself up to frameBytes, so it includes its own bytes.
    mData->colourMapSize = offsetof(tSharedData, frameBytes) - offsetof(tSharedData, colourMapSize);
    mData->colours = static_cast<std::uint32_t>(mData->colourMap.size());
    mData->hasColourMap = 1;
    mData->frameBytes = static_cast<std::uint32_t>(mData->frame.size());
}

void cVncServerManager::Describe(const std::string& instrument) {
    instrument.copy(mData->description.data(), mData->description.size() - 1);
}

// Filling the traces' grades counts as a change of colours, too.
void cVncServerManager::CopyColours() {
    if (GuiDvr().ColourVersion() == mColourVersion) return;
    GuiDvr().SelectPalette(currentPalette);
    // Read again, because the selection may have raised it; with the older number the next screen
    // would copy the same colours once more.
    mColourVersion = GuiDvr().ColourVersion();
    std::array<Rgb, 256> colours;
    GuiDvr().GetPalette(currentPalette, colours);
    std::ranges::transform(colours, mData->colourMap.begin(), [](Rgb rgb) {
        return tSharedData::tColour{rgb.red, rgb.green, rgb.blue};
    });
}

void cVncServerManager::CopyScreen() {
    if (!TakeSnapshot(mData->frame)) return;
    CopyColours();
    tControlMessage ready{.type = tControlMessage::frameReady, .frame = {}};
    ready.frame.changed[0] = {0, screenWidth - 1, screenHeight - 1, 0};
    ready.frame.count = 1;
    Send(ready);
}

void cVncServerManager::Send(const tControlMessage& message) {
    // Any thread may send, so one message is finished before the next begins.
    const std::scoped_lock lock(mSendLock);
    mControl->Send(message);
}

}  // namespace orvista
