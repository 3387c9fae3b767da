#include "remote/transport/vxi11_device.h"

#include <algorithm>
#include <random>
#include <utility>

namespace orvista {
namespace {

using namespace std::chrono_literals;

constexpr std::size_t mostLinks = 64;
constexpr std::size_t mostInput = 1u << 20;      // before a client has to wait
constexpr std::size_t mostAnswers = 256u << 20;  // unread, of all clients; more than the longest one
constexpr std::size_t packet = 65536;            // collected before clients get it
constexpr cVxi11Device::tWait longestPause = 1s;  // within a message, while others wait
constexpr int answerWaits = 4;                   // bit of the status byte

}  // namespace

// --- Links

template <class Condition>
eVxiError cVxi11Device::WaitFor(tLink link, tWait limit, Condition condition) {
    eVxiError result = eVxiError::timeout;
    const auto look = [&] {
        const auto found = mLinks.find(link);
        if (found == mLinks.end()) {
            result = eVxiError::unknownLink;
        } else if (found->second.isAborted) {
            result = eVxiError::aborted;
        } else if (condition(found->second)) {
            result = eVxiError::none;
        } else {
            found->second.isWaiting = true;
        }
        return result != eVxiError::timeout;
    };
    mState.Wait(look, limit);
    mState.Alter([&] {
        const auto found = mLinks.find(link);
        if (found != mLinks.end()) found->second.isWaiting = found->second.isAborted = false;
    });
    return result;
}

eVxiError cVxi11Device::CreateLink(tLink& link) {
    return mState.Alter([&] {
        if (mLinks.size() == mostLinks) return eVxiError::outOfResources;
        // Nobody can guess another client's link.
        std::random_device random;
        do link = random() >> 1;
        while (link == 0 || mLinks.contains(link));
        mLinks[link];
        return eVxiError::none;
    });
}

eVxiError cVxi11Device::DestroyLink(tLink link) {
    return mState.Alter([&] {
        const auto found = mLinks.find(link);
        if (found == mLinks.end()) return eVxiError::unknownLink;
        DropAnswer(found->second);
        mLinks.erase(found);
        if (mLockedBy == link) mLockedBy = 0;
        if (mSender == link) {
            mInput.push_back({{}, eventDeviceClear});  // ends half a message
            notifyAbandoned(true);
        }
        return eVxiError::none;
    });
}

// Who began a message and says no more can't keep the others out.
void cVxi11Device::EndHalfMessage() {
    const bool isSilent = mWaitsForInput && mInput.empty() && std::chrono::steady_clock::now() - mLastInput > longestPause;
    if (isSilent) mInput.push_back({{}, eventDeviceClear});
}

eVxiError cVxi11Device::Send(tLink link, tPart part, tWait limit) {
    const auto until = std::chrono::steady_clock::now() + limit;
    const auto send = [&](tLinkState& state) {
        if (mSender && mSender != link) EndHalfMessage();
        if ((mSender && mSender != link) || mInputSize > mostInput) return false;
        mSender = link;
        if (state.waiting()) {
            DropAnswer(state);
            mInput.push_back({{}, eventInterrupted});
        }
        mInputSize += part.bytes.size();
        mInput.push_back(std::move(part));
        mLastInput = std::chrono::steady_clock::now();
        return true;
    };
    for (;;) {
        const auto left = std::chrono::ceil<tWait>(until - std::chrono::steady_clock::now());
        const eVxiError result = WaitFor(link, std::clamp(left, tWait(0), longestPause / 4), send);
        if (result != eVxiError::timeout || left <= longestPause / 4) return result;
    }
}

eVxiError cVxi11Device::Write(tLink link, std::string_view data, bool isEnd, tWait limit) {
    return Send(link, {std::string(data), isEnd ? eventEnd : 0}, limit);
}

eVxiError cVxi11Device::Trigger(tLink link, tWait limit) {
    return Send(link, {{}, eventTrigger}, limit);
}

eVxiError cVxi11Device::Read(tLink link, const tReadRequest& request, tWait limit, std::string& data,
                             std::uint32_t& reason) {
    const auto until = std::chrono::steady_clock::now() + limit;
    const auto hasAnswer = [&](const tLinkState& state) {
        return state.isComplete || (state.waiting() && state.waiting() >= request.size);
    };
    const auto give = [&](tLinkState& state) {
        if (!hasAnswer(state)) return false;
        Give(state, request, data, reason);
        return true;
    };
    bool isUnasked = false;
    const eVxiError result = WaitFor(link, limit, [&](tLinkState& state) {
        isUnasked = !hasAnswer(state) && IsIdleFor(link);
        return isUnasked || give(state);
    });
    if (result != eVxiError::none || !isUnasked) return result;
    // Nothing was asked, so nothing will come. The engine notes the error, and the client waits in vain.
    mState.Alter([&] {
        if (!IsIdleFor(link)) return;
        mSender = link;
        mInput.push_back({{}, eventUnterminated});
    });
    return WaitFor(link, std::chrono::ceil<tWait>(until - std::chrono::steady_clock::now()), give);
}

void cVxi11Device::Give(tLinkState& link, const tReadRequest& request, std::string& data, std::uint32_t& reason) {
    std::size_t size = std::min(request.size, link.waiting());
    const std::size_t stop =
        request.stopAt < 0 ? std::string::npos : link.answer.find(static_cast<char>(request.stopAt), link.given);
    reason = 0;
    if (stop < link.given + size) {
        size = stop + 1 - link.given;
        reason |= stopCharacter;
    }
    if (size == request.size) reason |= allAskedFor;
    data.assign(link.answer, link.given, size);
    link.given += size;
    mAnswerSize -= size;
    if (link.waiting()) return;
    if (link.isComplete) reason |= end;
    DropAnswer(link);
}

void cVxi11Device::DropAnswer(tLinkState& link) {
    mAnswerSize -= link.waiting();
    link.answer.clear();
    link.given = 0;
    link.isComplete = false;
    ShowAnswerWaits();
}

void cVxi11Device::ShowAnswerWaits() {
    if (mAnswerSize) {
        statusByte().setBit(answerWaits);
    } else {
        statusByte().clearBit(answerWaits);
    }
}

eVxiError cVxi11Device::Clear(tLink link) {
    return mState.Alter([&] {
        const auto found = mLinks.find(link);
        if (found == mLinks.end()) return eVxiError::unknownLink;
        DropAnswer(found->second);
        if (mSender && mSender != link) return eVxiError::none;
        mSender = link;
        mInput.clear();
        mInputSize = 0;
        mIsCleared = true;
        mInput.push_back({{}, eventDeviceClear});
        notifyAbandoned(true);
        return eVxiError::none;
    });
}

eVxiError cVxi11Device::ReadStatusByte(tLink link, std::uint32_t& byte) {
    return mState.Read([&] {
        const auto found = mLinks.find(link);
        if (found == mLinks.end()) return eVxiError::unknownLink;
        const int own = found->second.waiting() ? 1 << answerWaits : 0;
        byte = static_cast<std::uint32_t>((statusByte().poll() & ~(1 << answerWaits)) | own);
        return eVxiError::none;
    });
}

eVxiError cVxi11Device::Abort(tLink link) {
    return mState.Alter([&] {
        const auto found = mLinks.find(link);
        if (found == mLinks.end()) return eVxiError::unknownLink;
        found->second.isAborted = found->second.isWaiting;
        return eVxiError::none;
    });
}

eVxiError cVxi11Device::MayUse(tLink link, tWait limit) {
    const eVxiError result = WaitFor(link, limit, [&](const tLinkState&) { return !mLockedBy || mLockedBy == link; });
    return result == eVxiError::timeout ? eVxiError::lockedByAnother : result;
}

eVxiError cVxi11Device::Lock(tLink link, tWait limit) {
    const eVxiError result = WaitFor(
        link, limit, [&](const tLinkState&) { return (!mLockedBy && (mLockedBy = link)) || mLockedBy == link; });
    return result == eVxiError::timeout ? eVxiError::lockedByAnother : result;
}

eVxiError cVxi11Device::Unlock(tLink link) {
    return mState.Alter([&] {
        if (!mLinks.contains(link)) return eVxiError::unknownLink;
        if (mLockedBy != link) return eVxiError::notLocked;
        mLockedBy = 0;
        return eVxiError::none;
    });
}

// --- The engine's side

int cVxi11Device::read() {
    if (std::exchange(mIsUnread, false)) return mLast;
    const bool isPlain = mPosition < mPlainEnd && !mIsCleared;
    return mLast = isPlain ? static_cast<unsigned char>(mPart.bytes[mPosition++]) : nextSymbol();
}

int cVxi11Device::nextSymbol() {
    do {
        if (mIsCleared) continue;
        if (mPosition < mPlainEnd) return static_cast<unsigned char>(mPart.bytes[mPosition++]);
        const int event = std::exchange(mPart.event, 0);
        if (mPosition < mPart.bytes.size()) {
            ++mPosition;
            return eventNewlineEnd;
        }
        if (event == eventDeviceClear || event == eventUnterminated || event == eventInterrupted) {
            mAnswer.clear();
            StartMessage();
        }
        if (event) return event;
    } while (nextPart());
    return eventClosed;
}

bool cVxi11Device::nextPart() {
    mIsInMessage |= mPosition > mMessageStart;
    mState.Alter([&] {
        mWaitsForInput = true;
        if (mIsInMessage || !mInput.empty()) return;
        mSender = 0;
        notifyAbandoned(false);
    });
    const bool isOpen = mState.Wait([&] { return mIsClosed || !mInput.empty(); }) && !mIsClosed;
    mState.Alter([&] {
        mWaitsForInput = false;
        mIsInMessage &= !mIsCleared;
        mIsCleared = false;
        mPart = {};
        if (!isOpen) return;
        mPart = std::move(mInput.front());
        mInput.pop_front();
        mInputSize -= mPart.bytes.size();
        if (mPart.event == eventDeviceClear) notifyAbandoned(false);
    });
    mPosition = mMessageStart = 0;
    mPlainEnd = mPart.bytes.size() - (mPart.event == eventEnd && mPart.bytes.ends_with('\n'));
    return isOpen;
}

std::size_t cVxi11Device::readBlock(char* data, std::size_t size) {
    std::size_t count = 0;
    if (mIsUnread && size > 0) {
        if (mLast > 255 && mLast != eventNewlineEnd) return 0;
        data[count++] = mLast == eventNewlineEnd ? '\n' : static_cast<char>(mLast);
        if (mLast == eventNewlineEnd) mPart.event = eventEnd;
        mIsUnread = false;
    }
    while (count < size && !mIsCleared) {
        const std::size_t part = mPart.bytes.copy(data + count, size - count, mPosition);
        mPosition += part;
        count += part;
        if (count < size && (mPart.event || !nextPart())) break;
    }
    return count;
}

bool cVxi11Device::write(std::string_view text) {
    mAnswer += text;
    return mAnswer.size() < packet || HandOver(false);
}

Happening cVxi11Device::endMessage(bool answered) {
    StartMessage();
    if (mIsCleared) mAnswer.clear();  // the client has given it up
    if (!answered || mIsCleared) return Happening::success;
    mAnswer += '\n';
    // The client sent on without reading.
    const bool isInterrupted = mState.Alter([&] {
        const auto sender = mLinks.find(mSender);
        const bool hasMore =
            std::any_of(mInput.begin(), mInput.end(), [](const tPart& part) { return !part.bytes.empty(); });
        if (hasMore && sender != mLinks.end()) DropAnswer(sender->second);
        return hasMore;
    });
    if (isInterrupted) {
        mAnswer.clear();
        return Happening::queryInterrupted;
    }
    HandOver(true);
    return Happening::success;
}

// Gives the answer to the link that asked. False when there is nobody to take it.
bool cVxi11Device::HandOver(bool isComplete) {
    const std::string answer = std::exchange(mAnswer, {});
    return mState.Alter([&] {
        const auto sender = mLinks.find(mSender);
        if (mIsCleared || sender == mLinks.end()) return false;
        MakeRoom(answer.size());
        if (!mLinks.contains(mSender)) return false;
        sender->second.answer += answer;
        sender->second.isComplete = isComplete;
        mAnswerSize += answer.size();
        ShowAnswerWaits();
        return true;
    });
}

// Others wait for the action lock, so there is no time for those who don't read: the one with the most has to start
// anew.
void cVxi11Device::MakeRoom(std::size_t size) {
    while (mAnswerSize > 0 && mAnswerSize + size > mostAnswers) {
        const auto most = std::ranges::max_element(mLinks, {}, [](const auto& link) { return link.second.waiting(); });
        DropAnswer(most->second);
        mLinks.erase(most);
    }
}

void cVxi11Device::close() {
    mIsClosed = true;
    mState.WakeAll();
}

}  // namespace orvista
