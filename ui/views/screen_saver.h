#pragma once

namespace orvista {

// Ends the saver and begins its time anew. From any thread: input does it, and what wants to be seen.
void RestartScreenSaver();
// Likewise, and when this returns it isn't on the screen any more.
void HideScreenSaver();

}  // namespace orvista
