#include "remote/engine/traffic_log.h"

#include <algorithm>

#include "remote/engine/character_classes.h"
#include "remote/engine/happening_table.h"

namespace orvista {
namespace {

void appendSymbol(std::string& text, int symbol) {
    switch (symbol) {
        case '\n':
            text += "<NL>";
            return;
        case eventEnd:
            text += "<END>";
            return;
        case eventNewlineEnd:
            text += "<NL+END>";
            return;
        case eventTrigger:
            text += "<GET>";
            return;
        case eventDeviceClear:
            text += "<DCAS>";
            return;
        case eventClosed:
            text += "<EOF>";
            return;
        default:
            text += symbol >= ' ' && symbol <= 255 && symbol != 127 ? static_cast<char>(symbol) : '$';
    }
}

bool standsAlone(int symbol) {
    return symbol == eventTrigger || symbol == eventDeviceClear;
}

}  // namespace

int cTrafficLog::read() {
    const int symbol = mStream.read();
    mKeptLast = false;
    if (!keeps()) return symbol;
    endBlock();
    const bool isEvent = symbol == '\n' || symbol > 255;
    if (symbol != eventUnterminated && symbol != eventInterrupted && (isEvent || !mIsConcealed)) {
        mKeptLast = mInputLength < capacity;
        keep(symbol);
    }
    return symbol;
}

void cTrafficLog::unread() {
    mStream.unread();
    if (mKeptLast) --mInputLength;
    mKeptLast = false;
}

std::size_t cTrafficLog::readBlock(char* data, std::size_t size) {
    const std::size_t count = mStream.readBlock(data, size);
    if (!keeps() || mIsConcealed) return count;
    if (mBlockSize == 0) keepText("<block, len = ");
    mBlockSize += count;
    return count;
}

bool cTrafficLog::write(std::string_view text) {
    if (keeps()) mOutput.append(mIsConcealed ? "***" : text.substr(0, capacity - std::min(capacity, mOutput.size())));
    return mStream.write(text);
}

void cTrafficLog::keep(int symbol) {
    if (mInputLength < capacity) mInput[mInputLength++] = static_cast<std::int16_t>(symbol);
}

void cTrafficLog::keepText(std::string_view text) {
    for (char c : text) keep(static_cast<unsigned char>(c));
}

void cTrafficLog::endBlock() {
    if (mBlockSize) keepText(std::to_string(mBlockSize) + " >");
    mBlockSize = 0;
}

// After an error nobody has looked for secrets, and a misspelled header may not be known to have one.
void cTrafficLog::hideUnparsed() {
    if (mError == Happening::success) return;
    constexpr std::string_view keyword = "PASS";
    const auto input = std::span(mInput).first(mInputLength);
    const auto found = std::search(input.begin(), input.end(), keyword.begin(), keyword.end(),
                                   [](int symbol, char letter) { return upcaseIfLetter(symbol) == letter; });
    if (found == input.end()) return;
    const std::size_t from = std::max(static_cast<std::size_t>(found - input.begin()) + keyword.size(), mErrorAt);
    const int last = input.back();
    const bool isEnded = last == '\n' || last > 255;
    if (from + isEnded >= mInputLength) return;
    mInputLength = from;
    keepText(" ***");
    if (isEnded) keep(last);
}

void cTrafficLog::conceal() {
    if (keeps() && !mIsConcealed) keepText(" ***");
    mIsConcealed = true;
    mKeptLast = false;
}

void cTrafficLog::reveal() {
    if (keeps() && mIsConcealed) keep(';');
    mIsConcealed = false;
}

void cTrafficLog::markError(Happening error) {
    if (mError != Happening::success) return;
    if (mInputLength == 0) keep(' ');
    mError = error;
    mErrorAt = mInputLength;
}

std::string_view cTrafficLog::renderInput() {
    mRendered.clear();
    if (!mIsOn) return mRendered;
    endBlock();
    hideUnparsed();
    for (std::size_t i = 0; i <= mInputLength; ++i) {
        if (mError != Happening::success && i == mErrorAt) mRendered += "<Err>";
        if (i < mInputLength) appendSymbol(mRendered, mInput[i]);
    }
    return mRendered;
}

void cTrafficLog::endOfMessage() {
    const bool isOnlyClosed = mInputLength == 1 && mInput[0] == eventClosed;
    if (keeps() && mInputLength && !isOnlyClosed && mReceiver) {
        endBlock();
        hideUnparsed();
        buildLines();
        mReceiver(mLines);
    }
    mInputLength = 0;
    mBlockSize = 0;
    mOutput.clear();
    mError = Happening::success;
    mIsConcealed = false;
    mKeptLast = false;
}

std::string& cTrafficLog::addLine(std::string_view start) {
    if (mLines.size() < maxLines) mLines.emplace_back();
    return mLines.back() = start;
}

void cTrafficLog::buildLines() {
    const tHappeningError* error = errorOf(mError);
    std::size_t markLine = 0, markColumn = 0;
    mLines.clear();
    addLine("> ");
    for (std::size_t i = 0; i < mInputLength; ++i) {
        const bool isAlone = standsAlone(mInput[i]);
        std::string& line = isAlone ? addLine("! ") : mLines.back();
        appendSymbol(line, mInput[i]);
        if (i + 1 == mErrorAt) {
            markLine = mLines.size();
            markColumn = line.size() - 1;
        }
        if (isAlone) addLine("> ");
    }
    if (mLines.back() == "> ") mLines.pop_back();
    if (error) {
        std::string mark = "? ";
        mark.resize(markColumn, ' ');
        mLines.insert(mLines.begin() + static_cast<std::ptrdiff_t>(markLine), mark + '^');
        addLine("? ") += std::to_string(error->number) + ", " + error->text;
    }
    if (!mOutput.empty()) addLine("< ") += mOutput;
    mLines.resize(std::min(mLines.size(), maxLines));
    for (std::string& line : mLines) line.resize(std::min(line.size(), lineWidth));
}

}  // namespace orvista
