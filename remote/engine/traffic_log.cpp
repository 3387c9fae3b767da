/*
 * Passes reads and writes on to the wrapped stream and keeps a short copy of one message and its
 * answer. Input is kept as symbols, so that events have their place among the characters, while
 * output is kept as readable text; blocks appear only by their length. An error is remembered as a
 * position in the input. At the end of the message the copy becomes lines for the receiver, and
 * everything is reset for the next one.
 */
#include "remote/engine/traffic_log.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "remote/engine/character_classes.h"
#include "remote/engine/happening_table.h"

namespace orvista {
namespace {

void AppendSymbol(std::string& text, int symbol) {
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
            // Control characters and events without a name of their own become a dollar sign.
            text += symbol >= ' ' && symbol <= 255 && symbol != 127 ? static_cast<char>(symbol) : '$';
    }
}

// By the head of a block, which is written before its bytes: "#800001000".
std::optional<std::size_t> AnnouncedBlock(std::string_view text) {
    // The head must be the end of the text. In "#800001000" the digit 8 says that eight digits
    // follow, these are 00001000, and the block has 1000 bytes. If the digit and the number of
    // digits differ, it's ordinary text.
    const std::size_t head = text.rfind('#');
    if (head == text.npos || text.size() < head + 3) return {};
    const std::string_view digits = text.substr(head + 2);
    std::size_t size = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), size);
    const bool isHead = error == std::errc() && end == digits.data() + digits.size() &&
                        text[head + 1] == static_cast<char>('0' + digits.size());
    return isHead ? std::optional(size) : std::nullopt;
}

bool StandsAlone(int symbol) {
    return symbol == eventTrigger || symbol == eventDeviceClear;
}

}  // namespace

int cTrafficLog::Read() {
    const int symbol = mStream.Read();
    mKeptLast = false;
    if (!Keeps()) return symbol;
    // The next symbol shows that the block is over, so its length can be written now.
    EndBlock();
    const bool isEvent = symbol == '\n' || symbol > 255;
    // Newlines and events are kept even in a secret unit, so that the end of the message can still
    // be seen.
    if (symbol != eventUnterminated && symbol != eventInterrupted && (isEvent || !mIsConcealed)) {
        // Has to be found out before Keep(), which silently drops a symbol when the buffer is
        // full. Otherwise Unread() would take away an older one.
        mKeptLast = mInputLength < capacity;
        Keep(symbol);
    }
    return symbol;
}

void cTrafficLog::Unread() {
    mStream.Unread();
    if (mKeptLast) --mInputLength;
    mKeptLast = false;
}

std::size_t cTrafficLog::ReadBlock(char* data, std::size_t size) {
    const std::size_t count = mStream.ReadBlock(data, size);
    if (!Keeps() || mIsConcealed) return count;
    // A block may come in several pieces. The first opens the note, the sizes add up, and
    // EndBlock() closes it: 600 and 400 give "<block, len = 1000 >".
    if (mBlockSize == 0) KeepText("<block, len = ");
    mBlockSize += count;
    return count;
}

bool cTrafficLog::Write(std::string_view text) {
    if (Keeps()) KeepOutput(mIsConcealed ? "***" : text);
    return mStream.Write(text);
}

void cTrafficLog::KeepOutput(std::string_view text) {
    // Bytes of a block announced earlier are taken off first, so that a '#' among them isn't taken
    // for a head. After a head for 1000, writes of 600 and 401 leave only the last character as
    // text.
    const std::size_t ofBlock = std::min(mBlockToCome, text.size());
    mBlockToCome -= ofBlock;
    text.remove_prefix(ofBlock);
    const std::optional<std::size_t> block = AnnouncedBlock(text);
    if (block) text = text.substr(0, text.rfind('#'));
    for (const char c : text)
        if (mOutput.size() < capacity) AppendSymbol(mOutput, static_cast<unsigned char>(c));
    if (!block) return;
    mBlockToCome = *block;
    mOutput += "<block, len = " + std::to_string(*block) + " >";
}

void cTrafficLog::Keep(int symbol) {
    if (mInputLength < capacity) mInput[mInputLength++] = static_cast<std::int16_t>(symbol);
}

void cTrafficLog::KeepText(std::string_view text) {
    for (char c : text) Keep(static_cast<unsigned char>(c));
}

void cTrafficLog::EndBlock() {
    if (mBlockSize) KeepText(std::to_string(mBlockSize) + " >");
    mBlockSize = 0;
}

// After an error nobody has looked for secrets, and a misspelled header may not be known to have one.
void cTrafficLog::HideUnparsed() {
    // Safe to repeat: when RenderInput() has already shortened the input, the call at the end of
    // the message gives the same text again.
    if (mError == Happening::success) return;
    constexpr std::string_view keyword = "PASS";
    const auto input = std::span(mInput).first(mInputLength);
    const auto found = std::search(input.begin(), input.end(), keyword.begin(), keyword.end(),
                                   [](int symbol, char letter) { return UpcaseIfLetter(symbol) == letter; });
    if (found == input.end()) return;
    // Never cuts before the error's place, so that its mark stays valid. "PASSW 'abc'" and a
    // newline, with the error at 5, becomes "PASSW ***" and the newline.
    const std::size_t from = std::max(static_cast<std::size_t>(found - input.begin()) + keyword.size(), mErrorAt);
    const int last = input.back();
    const bool isEnded = last == '\n' || last > 255;
    if (from + isEnded >= mInputLength) return;
    mInputLength = from;
    KeepText(" ***");
    if (isEnded) Keep(last);
}

void cTrafficLog::Conceal() {
    if (Keeps() && !mIsConcealed) KeepText(" ***");
    mIsConcealed = true;
    // The last symbol in the buffer is now a star, which Unread() must not take back.
    mKeptLast = false;
}

void cTrafficLog::Reveal() {
    // The separator was read while the unit was still concealed and is missing from the copy.
    if (Keeps() && mIsConcealed) Keep(';');
    mIsConcealed = false;
}

void cTrafficLog::MarkError(Happening error) {
    // Only the first error of a message counts.
    if (mError != Happening::success) return;
    EndBlock();
    // The mark needs a symbol to stand under.
    if (mInputLength == 0) Keep(' ');
    mError = error;
    mErrorAt = mInputLength;
}

std::string_view cTrafficLog::RenderInput() {
    mRendered.clear();
    if (!mIsOn) return mRendered;
    EndBlock();
    HideUnparsed();
    // Goes one step past the last symbol, because the error may be behind it.
    for (std::size_t i = 0; i <= mInputLength; ++i) {
        if (mError != Happening::success && i == mErrorAt) mRendered += "<Err>";
        if (i < mInputLength) AppendSymbol(mRendered, mInput[i]);
    }
    return mRendered;
}

void cTrafficLog::EndOfMessage() {
    // A connection that just closes is no message.
    const bool isOnlyClosed = mInputLength == 1 && mInput[0] == eventClosed;
    if (Keeps() && mInputLength && !isOnlyClosed && mReceiver) {
        EndBlock();
        HideUnparsed();
        BuildLines();
        mReceiver(mLines);
    }
    mInputLength = 0;
    mBlockSize = 0;
    mBlockToCome = 0;
    mOutput.clear();
    mError = Happening::success;
    mIsConcealed = false;
    mKeptLast = false;
}

std::string& cTrafficLog::AddLine(std::string_view start) {
    // When all lines are used the last one is overwritten. The reference that comes back holds
    // only until the next call, since the vector may move its strings.
    if (mLines.size() < maxLines) mLines.emplace_back();
    return mLines.back() = start;
}

void cTrafficLog::BuildLines() {
    const tHappeningError* error = ErrorOf(mError);
    std::size_t markLine = 0, markColumn = 0;
    mLines.clear();
    AddLine("> ");
    for (std::size_t i = 0; i < mInputLength; ++i) {
        const bool isAlone = StandsAlone(mInput[i]);
        std::string& line = isAlone ? AddLine("! ") : mLines.back();
        AppendSymbol(line, mInput[i]);
        if (i + 1 == mErrorAt) {
            // The number of lines so far is the index just below the current one, where the mark
            // is put in. For "> *IDX" with the error at the X the column is 5: a question mark,
            // four blanks and '^'.
            markLine = mLines.size();
            markColumn = line.size() - 1;
        }
        if (isAlone) AddLine("> ");
    }
    // A trigger or device clear at the end has opened a line that stayed empty.
    if (mLines.back() == "> ") mLines.pop_back();
    if (error) {
        std::string mark = "? ";
        mark.resize(markColumn, ' ');
        mLines.insert(mLines.begin() + static_cast<std::ptrdiff_t>(markLine), mark + '^');
        AddLine("? ") += std::to_string(error->number) + ", " + error->text;
    }
    if (!mOutput.empty()) AddLine("< ") += mOutput;
    // Inserting the mark goes round the bound in AddLine().
    mLines.resize(std::min(mLines.size(), maxLines));
    for (std::string& line : mLines) line.resize(std::min(line.size(), lineWidth));
}

}  // namespace orvista
