/*
 * Feeds the engine from a text in memory, symbol by symbol or in blocks, and gathers what it
 * writes in the caller's string.
 */
#include "remote/engine/string_stream.h"

#include <algorithm>

namespace orvista {

void cStringStream::SetOutput(std::string& output, std::size_t limit) {
    output.clear();
    mOutput = &output;
    mLimit = limit;
}

int cStringStream::Read() {
    const std::size_t at = mPosition++;
    return at < mInput.size() ? static_cast<unsigned char>(mInput[at]) : static_cast<int>(eventClosed);
}

std::size_t cStringStream::ReadBlock(char* data, std::size_t size) {
    if (mPosition >= mInput.size()) return 0;
    const std::size_t count = mInput.copy(data, size, mPosition);
    mPosition += count;
    return count;
}

bool cStringStream::Write(std::string_view text) {
    // With a limit of 10 and 8 characters there, 2 more fit. std::min keeps the difference from
    // wrapping when the string is already longer.
    if (mOutput) mOutput->append(text.substr(0, mLimit - std::min(mLimit, mOutput->size())));
    return true;
}

Happening cStringStream::EndMessage(bool answered) {
    if (answered) Write("\n");
    return Happening::success;
}

}  // namespace orvista
