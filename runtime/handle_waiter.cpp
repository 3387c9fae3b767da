#include "runtime/handle_waiter.h"

#include <algorithm>
#include <cerrno>
#include <utility>

#include "runtime/clocks.h"

namespace orvista {

namespace Os {

int Poll(std::span<pollfd> handles, std::chrono::nanoseconds limit) {
    std::vector<pollfd> all(handles.begin(), handles.end());
    all.push_back({StopHandle(), POLLIN, 0});  // a handle of -1 is ignored
    const cDeadline deadline(limit == forever ? std::chrono::nanoseconds(0) : limit);
    int ready;
    do {
        const std::chrono::nanoseconds left = deadline.Left();
        const timespec time{left.count() / 1'000'000'000, left.count() % 1'000'000'000};
        ready = ppoll(all.data(), all.size(), limit == forever ? nullptr : &time, nullptr);
    } while (ready < 0 && errno == EINTR);
    if (ready <= 0 || all.back().revents) return 0;
    std::copy(all.begin(), all.end() - 1, handles.begin());
    return ready;
}

bool WaitReadable(int handle, std::chrono::nanoseconds limit) {
    pollfd entry{handle, POLLIN, 0};
    return Poll({&entry, 1}, limit) > 0;
}

}  // namespace Os

cHandleWaitThread::cHandleWaitThread(const std::string& name, std::vector<int> handles, Callback callback)
    : mHandles(std::move(handles)), mCallback(std::move(callback)), mThread(name) {}

void cHandleWaitThread::Resume() {
    mThread.Start([this] { Run(); });
}

void cHandleWaitThread::Stop() {
    mThread.Stop();
}

void cHandleWaitThread::Run() {
    std::vector<pollfd> handles;
    for (const int handle : mHandles) handles.push_back({handle, POLLIN, 0});
    while (!handles.empty() && !Os::StopRequested()) {
        if (Os::Poll(handles) == 0) continue;
        const auto ready = std::find_if(handles.begin(), handles.end(), [](const pollfd& h) { return h.revents != 0; });
        if ((ready->revents & POLLNVAL) || !mCallback(ready->fd)) handles.erase(ready);
    }
}

}  // namespace orvista
