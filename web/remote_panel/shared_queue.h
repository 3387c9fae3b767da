#pragma once

// Memory that two programs share by its name, and a queue of messages in it.

#include <fcntl.h>
#include <semaphore.h>
#include <sys/mman.h>
#include <unistd.h>

#include <array>
#include <atomic>
#include <chrono>
#include <cstdint>
#include <ctime>
#include <optional>
#include <string>

namespace orvista::vnc {

// One program sends, the other receives. Whatever the other one writes here, nothing outside the queue is touched.
template <class Message>
struct tSharedQueue {
    static constexpr std::uint32_t capacity = 32;

    void Init() { sem_init(&mWakes, 1, 0); }

    // False when it is full. One thread at a time.
    bool Send(const Message& message) {
        const std::uint32_t sent = mSent.load(std::memory_order_relaxed);
        if (sent - mTaken.load(std::memory_order_acquire) >= capacity) return false;
        mMessages[sent % capacity] = message;
        mSent.store(sent + 1, std::memory_order_release);
        Wake();
        return true;
    }

    void Wake() { sem_post(&mWakes); }  // lets the receiver look up from its wait

    // Nothing when the time is over or somebody woke it.
    std::optional<Message> Receive(std::chrono::milliseconds limit) {
        const auto end = std::chrono::steady_clock::now().time_since_epoch() + limit;
        const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(end);
        const timespec time{.tv_sec = static_cast<std::time_t>(seconds.count()),
                            .tv_nsec = static_cast<long>(std::chrono::nanoseconds(end - seconds).count())};
        sem_clockwait(&mWakes, CLOCK_MONOTONIC, &time);
        const std::uint32_t taken = mTaken.load(std::memory_order_relaxed);
        if (mSent.load(std::memory_order_acquire) == taken) return std::nullopt;
        const Message message = mMessages[taken % capacity];
        mTaken.store(taken + 1, std::memory_order_release);
        return message;
    }

private:
    sem_t mWakes;
    std::atomic<std::uint32_t> mSent, mTaken;
    std::array<Message, capacity> mMessages;
};

// Starts as zeros. Its owner removes the name at the end; whoever still uses the memory keeps it.
template <class Content>
class cSharedMemory {
public:
    enum eRole { owner, guest };

    cSharedMemory(const std::string& name, eRole role) : mName("/" + name), mRole(role) {
        if (role == owner) RemoveName();  // left behind by an instrument that was killed
        const int file = shm_open(mName.c_str(), role == owner ? O_CREAT | O_EXCL | O_RDWR : O_RDWR, 0600);
        if (file < 0) return;
        if (role == guest || ftruncate(file, sizeof(Content)) == 0) {
            void* memory = mmap(nullptr, sizeof(Content), PROT_READ | PROT_WRITE, MAP_SHARED, file, 0);
            if (memory != MAP_FAILED) mContent = static_cast<Content*>(memory);
        }
        close(file);
    }
    ~cSharedMemory() {
        if (mContent) munmap(mContent, sizeof(Content));
        if (mRole == owner) RemoveName();
    }
    void RemoveName() { shm_unlink(mName.c_str()); }
    cSharedMemory(const cSharedMemory&) = delete;
    cSharedMemory& operator=(const cSharedMemory&) = delete;

    explicit operator bool() const { return mContent != nullptr; }
    Content* operator->() const { return mContent; }
    Content& operator*() const { return *mContent; }

private:
    const std::string mName;
    const eRole mRole;
    Content* mContent = nullptr;
};

}  // namespace orvista::vnc
