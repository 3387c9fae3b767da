#pragma once

namespace orvista {

// Viewers are disconnected and may come again. Does nothing while nobody serves them.
void RestartRemotePanel();

}  // namespace orvista
