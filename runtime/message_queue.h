#pragma once

// A bounded queue of messages between threads. Sending never waits.

#include <algorithm>
#include <cstddef>
#include <deque>
#include <optional>
#include <string>
#include <utility>

#include "runtime/os_monitor.h"

namespace orvista {

template <class Message>
class cMessageQueue {
public:
    cMessageQueue(std::string name, std::size_t capacity) : mName(std::move(name)), mCapacity(capacity) {}

    // False, with the queue unchanged, when it is full.
    bool Send(Message message) {
        return mMonitor.Alter([&] {
            if (mMessages.size() >= mCapacity) return false;
            mMessages.push_back(std::move(message));
            return true;
        });
    }

    // To the head: overtakes all that wait.
    bool SendUrgent(Message message) {
        return mMonitor.Alter([&] {
            if (mMessages.size() >= mCapacity) return false;
            mMessages.push_front(std::move(message));
            return true;
        });
    }

    // Nothing when the time is over or the calling thread is told to stop.
    std::optional<Message> Receive(std::chrono::nanoseconds limit = Os::forever) {
        std::optional<Message> message;
        mMonitor.Wait(
            [&] {
                if (mMessages.empty()) return false;
                message = std::move(mMessages.front());
                mMessages.pop_front();
                return true;
            },
            limit);
        return message;
    }

    // The first of those that are wanted now, without waiting; the others keep their order.
    template <class Predicate>
    std::optional<Message> Take(Predicate wanted) {
        return mMonitor.Alter([&]() -> std::optional<Message> {
            const auto found = std::find_if(mMessages.begin(), mMessages.end(), wanted);
            if (found == mMessages.end()) return {};
            std::optional<Message> message(std::move(*found));
            mMessages.erase(found);
            return message;
        });
    }

    std::optional<Message> Peek() const {  // a copy of the next message; it stays in the queue
        return mMonitor.Read([&] { return mMessages.empty() ? std::nullopt : std::optional(mMessages.front()); });
    }

    template <class Predicate>
    std::size_t RemoveIf(Predicate unwanted) {  // the others keep their order
        return mMonitor.Alter([&] { return std::erase_if(mMessages, unwanted); });
    }

    void Clear() {
        RemoveIf([](const Message&) { return true; });
    }
    std::size_t Count() const {
        return mMonitor.Read([&] { return mMessages.size(); });
    }
    const std::string& Name() const { return mName; }

private:
    const std::string mName;
    const std::size_t mCapacity;
    mutable Os::cMonitor mMonitor;
    std::deque<Message> mMessages;
};

}  // namespace orvista
