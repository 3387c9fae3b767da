#pragma once

// Long loops over samples, shared with the computer's other cores: the board's chips work side by side, too.

#include <functional>

namespace board {

// Calls work(0) to work(parts - 1), some of them on other threads, and returns when all are done. Waking these takes
// some 20 us.
void SideBySide(int parts, const std::function<void(int)>& work);

void EndWorkers();  // the other threads, until they are needed again

}  // namespace board
