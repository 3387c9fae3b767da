/*
 * Joins the thread of a VXI-11 client to the engine's thread through two buffers guarded by
 * mState. Receive and Trigger append parts to mInput, NextPart moves them one at a time into the
 * engine's own mPart, and Read and ReadBlock take symbols from there without the lock. Answers go
 * the other way: Write and EndMessage collect text in mWritten, HandOver passes it on to mAnswer,
 * and Send gives it out piecewise. Clear empties both buffers and sets mIsCleared, which tells the
 * engine to drop what it has already taken out.
 */
#include "remote/transport/vxi11_link.h"

#include <algorithm>
#include <utility>

namespace orvista {
namespace {

constexpr std::size_t mostInput = 1u << 20;    // before the client has to wait
constexpr std::size_t mostUnread = 16u << 20;  // of its answers, when its next command begins
constexpr std::size_t packet = 65536;          // collected before the client gets it
constexpr int answerWaits = 4;                 // bit of the status byte

}  // namespace

// --- The client's side

eVxiError cVxi11Link::Queue(tPart part, tWait limit) {
    return WaitFor(limit, [&] {
        // Tested before the part is added, so a queue at or below the limit takes a part of any
        // size, and one big message cannot block itself.
        if (mInputSize > mostInput) return false;
        if (mIsComplete) mInput.push_back({{}, eventInterrupted});  // else the engine notices it by itself
        if (LeftToRead()) DropAnswer();
        mInputSize += part.bytes.size();
        mInput.push_back(std::move(part));
        return true;
    });
}

eVxiError cVxi11Link::Receive(std::string_view data, bool isEnd, tWait limit) {
    return Queue({std::string(data), isEnd ? eventEnd : 0}, limit);
}

eVxiError cVxi11Link::Trigger(tWait limit) {
    return Queue({{}, eventTrigger}, limit);
}

eVxiError cVxi11Link::Send(const tReadRequest& request, tWait limit, std::string& data, std::uint32_t& reason) {
    const auto until = std::chrono::steady_clock::now() + limit;
    const auto isUnasked = [&] { return mWaitsForInput && mInput.empty(); };
    const auto give = [&] {
        // An unfinished answer goes out only once it fills the request: with 100 bytes there and
        // 200 asked for, the client waits for more or for the end.
        if (!mIsComplete && (!LeftToRead() || LeftToRead() < request.size)) return false;
        Give(request, data, reason);
        return true;
    };
    bool isGiven = false;
    const eVxiError result = WaitFor(limit, [&] { return (isGiven = give()) || isUnasked(); });
    if (result != eVxiError::none || isGiven) return result;
    // Nothing was asked, so nothing will come. The engine notes the error, and the client waits in vain.
    mState.Alter([&] {
        if (isUnasked()) mInput.push_back({{}, eventUnterminated});
    });
    return WaitFor(std::chrono::ceil<tWait>(until - std::chrono::steady_clock::now()), give);
}

void cVxi11Link::Give(const tReadRequest& request, std::string& data, std::uint32_t& reason) {
    std::size_t size = std::min(request.size, LeftToRead());
    const std::size_t stop =
        request.stopAt < 0 ? std::string::npos : mAnswer.find(static_cast<char>(request.stopAt), mGiven);
    reason = 0;
    // With "1.5\n" complete, 10 bytes asked for and a newline as stop character, stop is 3 and
    // size 4. The reason becomes stopCharacter and, as nothing is left, also end: 2 + 4 = 6.
    if (stop < mGiven + size) {
        size = stop + 1 - mGiven;
        reason |= stopCharacter;
    }
    if (size == request.size) reason |= allAskedFor;
    data.assign(mAnswer, mGiven, size);
    mGiven += size;
    if (LeftToRead()) return;
    if (mIsComplete) reason |= end;
    DropAnswer();
}

void cVxi11Link::DropAnswer() {
    mAnswer = {};
    mGiven = 0;
    mIsComplete = false;
    StatusByte().ClearBit(answerWaits);
}

void cVxi11Link::Clear() {
    mState.Alter([&] {
        if (mHasLeft) return;
        DropAnswer();
        mInput.clear();
        mInputSize = 0;
        // Set in the same step that empties the queue and reset by NextPart, so the engine drops
        // its old part and then meets the device clear event.
        mIsCleared = true;
        mInput.push_back({{}, eventDeviceClear});
        NotifyAbandoned(true);
    });
}

void cVxi11Link::Abort() {
    // Noted only while somebody waits; otherwise the next operation would end as aborted.
    mState.Alter([&] { mIsAborted = mIsWaiting; });
}

void cVxi11Link::Leave() {
    mState.Alter([&] {
        mHasLeft = true;
        NotifyAbandoned(true);
    });
}

// --- The engine's side

int cVxi11Link::Read() {
    if (std::exchange(mIsUnread, false)) return mLast;
    const bool isPlain = mPosition < mPlainEnd && !mIsCleared;
    return mLast = isPlain ? static_cast<unsigned char>(mPart.bytes[mPosition++]) : NextSymbol();
}

int cVxi11Link::NextSymbol() {
    do {
        // In a do loop this jumps to the condition, so the rest of the void part is skipped and
        // NextPart fetches another.
        if (mIsCleared) continue;
        if (mPosition < mPlainEnd) return static_cast<unsigned char>(mPart.bytes[mPosition++]);
        const int event = std::exchange(mPart.event, 0);
        if (mPosition < mPart.bytes.size()) {
            ++mPosition;
            return eventNewlineEnd;
        }
        if (event == eventDeviceClear || event == eventUnterminated || event == eventInterrupted) mWritten.clear();
        if (event) return event;
    } while (NextPart());
    return eventClosed;
}

bool cVxi11Link::NextPart() {
    mState.Alter([&] { mWaitsForInput = true; });
    mState.Wait([&] { return mIsClosed || mHasLeft || !mInput.empty(); });
    const bool isOpen = mState.Alter([&] {
        mWaitsForInput = false;
        mIsCleared = false;
        mPart = {};
        // A closed link stops even with input queued, while one that was left runs out of input
        // first.
        if (mIsClosed || mInput.empty()) return false;
        mPart = std::move(mInput.front());
        mInput.pop_front();
        mInputSize -= mPart.bytes.size();
        if (mPart.event == eventDeviceClear) NotifyAbandoned(mHasLeft);
        return true;
    });
    mPosition = 0;
    // "*IDN?\n" sent with an end has five plain bytes; the sixth and the end together become one
    // eventNewlineEnd in NextSymbol.
    mPlainEnd = mPart.bytes.size() - (mPart.event == eventEnd && mPart.bytes.ends_with('\n'));
    return isOpen;
}

std::size_t cVxi11Link::ReadBlock(char* data, std::size_t size) {
    std::size_t count = 0;
    if (mIsUnread && size > 0) {
        if (mLast > 255 && mLast != eventNewlineEnd) return 0;
        data[count++] = mLast == eventNewlineEnd ? '\n' : static_cast<char>(mLast);
        // NextSymbol has already taken the event out. As the newline goes into the block as a
        // byte, the end has to follow on its own.
        if (mLast == eventNewlineEnd) mPart.event = eventEnd;
        mIsUnread = false;
    }
    while (count < size && !mIsCleared) {
        const std::size_t part = mPart.bytes.copy(data + count, size - count, mPosition);
        mPosition += part;
        count += part;
        if (count < size && (mPart.event || !NextPart())) break;
    }
    return count;
}

bool cVxi11Link::Write(std::string_view text) {
    mWritten += text;
    return mWritten.size() < packet || HandOver(false) != eTaken::byNobody;
}

// Who sends on instead of reading gives up what there is.
void cVxi11Link::CatchUp() {
    mState.Wait([&] { return LeftToRead() <= mostUnread || !mInput.empty() || mHasLeft || mIsClosed; });
}

Happening cVxi11Link::EndMessage(bool answered) {
    if (mIsCleared) mWritten.clear();  // the client has given it up
    if (!answered || mIsCleared) return Happening::success;
    mWritten += '\n';
    return HandOver(true) == eTaken::tooLate ? Happening::queryInterrupted : Happening::success;
}

// Too late: the client has sent on without reading. What it reads now is to be the next answer.
cVxi11Link::eTaken cVxi11Link::HandOver(bool isComplete) {
    const std::string written = std::exchange(mWritten, {});
    return mState.Alter([&] {
        if (mIsCleared || mHasLeft) return eTaken::byNobody;
        // Parts that carry an event alone, such as a trigger, do not count as sending on.
        if (std::ranges::any_of(mInput, [](const tPart& part) { return !part.bytes.empty(); })) return eTaken::tooLate;
        mAnswer += written;
        mIsComplete = isComplete;
        StatusByte().SetBit(answerWaits);
        return eTaken::byClient;
    });
}

void cVxi11Link::Close() {
    mIsClosed = true;
    mState.WakeAll();
}

}  // namespace orvista
