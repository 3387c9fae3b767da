// Serves the screen of a running instrument to VNC viewers. The instrument starts this program and ends it:
//
//     vncserver INSTANCE ADDRESS PORT

#include <netdb.h>
#include <signal.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <list>

#include "viewer_seat.h"

namespace {

using namespace orvista::vnc;
using namespace std::chrono_literals;
using tClock = std::chrono::steady_clock;

constexpr int mostViewers = 16;
constexpr auto framePeriod = 40ms;  // while the picture changes
constexpr auto quietPeriod = 70ms;  // while it doesn't
constexpr int framesUntilQuiet = 25;
constexpr auto longestFrame = 10s;  // an answer that takes longer was lost

int Listen(const char* address, const char* port) {
    addrinfo hints{};
    hints.ai_flags = AI_PASSIVE;
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    if (getaddrinfo(address, port, &hints, &found) != 0) return -1;
    const int listener = socket(found->ai_family, found->ai_socktype | SOCK_CLOEXEC, found->ai_protocol);
    const int on = 1;
    setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    const bool listens = bind(listener, found->ai_addr, found->ai_addrlen) == 0 && listen(listener, SOMAXCONN) == 0;
    freeaddrinfo(found);
    return listens ? listener : -1;
}

class cServer {
public:
    explicit cServer(cCoreLink& core) : mCore(core) {
        for (int i = 0; i < mostViewers; ++i) mSeats.emplace_back(mImage, core);
    }

    void Receive(int listener) {  // on a thread of its own
        for (;;) {
            const int viewer = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC);
            if (viewer < 0) {
                std::this_thread::sleep_for(100ms);
            } else if (std::ranges::none_of(mSeats, [&](cViewerSeat& seat) { return seat.Take(viewer); })) {
                close(viewer);
            }
        }
    }

    // Until the core sends another message than pictures.
    tControlMessage::eType ServePictures() {
        for (;;) {
            const auto message = mCore.Receive(AskForPicture());
            if (!message) continue;
            if (message->type == tControlMessage::frameReady) {
                TakePicture();
            } else if (message->type == tControlMessage::indicators) {
                ShowLamps(message->lamps);
            } else {
                return message->type;
            }
        }
    }

private:
    // How long there is nothing to do.
    std::chrono::milliseconds AskForPicture() {
        const auto now = tClock::now();
        if (mIsAsked && now - mAskedAt < longestFrame) return longestFrame;
        if (std::ranges::none_of(mSeats, &cViewerSeat::WantsPicture)) return 1h;
        const auto due = mAskedAt + (mFramesUnchanged < framesUntilQuiet ? framePeriod : quietPeriod);
        if (now < due) return std::chrono::ceil<std::chrono::milliseconds>(due - now);
        mIsAsked = mCore.Send({.type = tEvent::frameWanted, .key = {}});
        mAskedAt = now;
        return longestFrame;
    }

    void TakePicture() {
        mIsAsked = false;
        const bool differs = mImage.Take(mCore.Data());
        mFramesUnchanged = differs ? 0 : mFramesUnchanged + 1;
        for (cViewerSeat& seat : mSeats) seat.PictureTaken(differs);
    }

    void ShowLamps(tControlMessage::tLamps lamps) {
        const int shift = 8 * (lamps.group & 3);
        mLamps = (mLamps & ~(0xFFu << shift)) | std::uint32_t{lamps.bits} << shift;
        for (cViewerSeat& seat : mSeats) seat.ShowLamps(mLamps);
    }

    cCoreLink& mCore;
    cScreenImage mImage;
    std::list<cViewerSeat> mSeats;
    bool mIsAsked = false;
    tClock::time_point mAskedAt{};
    std::uint32_t mLamps = 0;
    int mFramesUnchanged = 0;
};

// This signal also comes when the core has died: one thread after the other.
void EndBySignal(const sigset_t& signals, pid_t parent, cCoreLink& core) {
    int signal = 0;
    sigwait(&signals, &signal);
    std::this_thread::sleep_for(100ms);
    if (getppid() != parent) core.RemoveNames();
    _exit(0);
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 4) {
        std::fprintf(stderr, "Usage: %s INSTANCE ADDRESS PORT\n", arguments[0]);
        return 2;
    }
    cCoreLink core(arguments[1]);
    if (!core.IsOpen()) {
        std::fprintf(stderr, "There is no instrument %s.\n", arguments[1]);
        return 1;
    }
    const int listener = Listen(arguments[2], arguments[3]);
    if (listener < 0) {
        std::fprintf(stderr, "VNC viewers can't connect: port %s of %s is in use.\n", arguments[3], arguments[2]);
        return 1;
    }
    signal(SIGPIPE, SIG_IGN);
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);
    rfbLogEnable(FALSE);
    rfbGetExtensionIterator();  // makes the library's own lock, which two first viewers at once could both make
    rfbReleaseExtensionIterator();

    cServer server(core);
    std::thread([&, parent = getppid()] { EndBySignal(signals, parent, core); }).detach();
    std::thread([&] { server.Receive(listener); }).detach();
    if (server.ServePictures() == tControlMessage::restart) execv(arguments[0], arguments);
    core.Send({.type = tEvent::stop, .key = {}});
    _exit(0);  // a viewer that hangs keeps its thread
}
