#pragma once

// tLocal, the user-interface thread. It brings the settings up, then serves the panel's messages and the results that
// other threads announce, holding the action lock meanwhile and never while it waits.

namespace orvista {

// For long operations and dialogs on this thread: serves what waits. With `wait` it stays until there was something;
// the action lock is free during that time. False when the instrument goes down.
bool ProcessLocalMsgs(bool wait);
bool IsLocalThread();  // called on it?

}  // namespace orvista
