/*
 * Takes text commands from clients of a Unix socket and, between them, runs the board's actions
 * when they fall due, all in one thread. Serve sleeps in poll until a client, a newcomer, Wake or
 * the next action needs it; Answer gathers bytes into lines and sends back what the board replies.
 * The board and mStop are used under mLock, which is never held during poll. The client list needs
 * no lock, as only this thread touches it until the destructor has joined it.
 */
#include "board/attendant.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cmath>
#include <cstring>
#include <vector>

#include "board/parts.h"

namespace board {
namespace {

using namespace std::chrono_literals;

constexpr std::size_t longestLine = 1 << 20;  // a signal of many drawn points
constexpr std::size_t readAtOnce = 65536;
constexpr std::size_t mostClients = 32;

// A socket's address holds 107 characters, less than many paths: the folder goes in by its descriptor.
class SocketPlace {
public:
    // The address leads through this descriptor, so it works only while the object lives.
    explicit SocketPlace(const std::string& root) : mFolder(open(root.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC)) {
        if (mFolder < 0) throw CommandError("the board can't open its folder " + root + ": " + std::strerror(errno));
        mAddress.sun_family = AF_UNIX;
        std::snprintf(mAddress.sun_path, sizeof mAddress.sun_path, "/proc/self/fd/%d/board.sock", mFolder);
    }
    ~SocketPlace() { close(mFolder); }
    const char* Path() const { return mAddress.sun_path; }
    int With(int (*call)(int, const sockaddr*, socklen_t), int socket) const {
        return call(socket, reinterpret_cast<const sockaddr*>(&mAddress), sizeof mAddress);
    }

private:
    int mFolder;
    sockaddr_un mAddress{};
};

int NewSocket() {
    return socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
}

int Listen(const std::string& root) {
    const SocketPlace place(root);
    // A connection succeeds only if somebody listens; a socket file left behind by a dead process
    // refuses it and may be replaced.
    const int probe = NewSocket();
    const bool taken = place.With(connect, probe) == 0;
    close(probe);
    if (taken) throw CommandError("another board is on at " + root + "; give this one a folder of its own");
    struct stat old;
    // Only a socket is removed. A file of another kind stays, and bind then fails with an error.
    if (lstat(place.Path(), &old) == 0 && S_ISSOCK(old.st_mode)) unlink(place.Path());
    const int listener = NewSocket();
    // The mode is set before the name exists, so that there is no moment in which others could connect.
    if (fchmod(listener, 0600) == 0 && place.With(bind, listener) == 0 && listen(listener, 8) == 0) return listener;
    // Copied first, since close may change errno.
    const std::string reason = std::strerror(errno);
    close(listener);
    throw CommandError("the board can't open " + root + "/board.sock: " + reason);
}

}  // namespace

Attendant::Attendant(Board& board, std::mutex& lock, const std::string& root)
    : mBoard(board),
      mLock(lock),
      mPath(root + "/board.sock"),
      mListener(Listen(root)),
      mWake(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {
    // The destructor doesn't run when a constructor throws, so the listener has to be closed here.
    // The thread starts last because Serve uses the members at once.
    if (mWake < 0) {
        const std::string reason = std::strerror(errno);
        close(mListener);
        throw CommandError("the board can't open a handle to wait with: " + reason);
    }
    mThread = std::thread([this] { Serve(); });
}

Attendant::~Attendant() {
    {
        const std::lock_guard guard(mLock);
        mStop = true;
    }
    // Without this the thread could sleep on in poll for up to a minute before it sees mStop.
    // Descriptors are closed only after the join, when nobody polls them any more.
    Wake();
    mThread.join();
    for (const auto& [client, line] : mClients) close(client);
    close(mListener);
    close(mWake);
    unlink(mPath.c_str());
}

void Attendant::Wake() {
    const std::uint64_t one = 1;
    if (write(mWake, &one, sizeof one) < 0) return;  // full: it is awake
}

// Needs mLock. Board time is scaled by the clock's speed: an action 2 s ahead at speed 0.5 gives
// 4000 ms. At speed 0 such actions set no limit, while byHand runs on real time. Rounding up keeps
// poll from returning just before the moment and spinning; overdue work gives 0.
int Attendant::MillisecondsToNext() {
    const auto& actions = mBoard.Inside().actions;
    const auto& byHand = mBoard.Inside().byHand;
    double wait = 60'000;
    if (!actions.empty() && mBoard.ClockSpeed() > 0)
        wait = std::min(wait, Seconds(actions.begin()->first - mBoard.Now()) / mBoard.ClockSpeed() * 1000);
    if (!byHand.empty()) {
        const std::chrono::duration<double, std::milli> left = byHand.begin()->first - std::chrono::steady_clock::now();
        wait = std::min(wait, left.count());
    }
    return static_cast<int>(std::ceil(std::max(wait, 0.0)));
}

void Attendant::Serve() {
    for (;;) {
        // Built anew each round, as clients come and go: place 0 is the wake handle, 1 the
        // listener, and clients follow from 2.
        std::vector<pollfd> places = {{mWake, POLLIN, 0}, {mListener, POLLIN, 0}};
        for (const auto& [client, line] : mClients) places.push_back({client, POLLIN, 0});
        int wait;
        {
            const std::lock_guard guard(mLock);
            if (mStop) return;
            mBoard.RunDue();
            wait = MillisecondsToNext();
        }
        if (poll(places.data(), places.size(), wait) <= 0) continue;
        std::uint64_t count;
        // Reading resets the counter; otherwise poll would return at once forever.
        if (places[0].revents && read(mWake, &count, sizeof count) < 0) continue;
        // Clients come before newcomers, so one that leaves frees its place under the limit, and
        // its descriptor's number is out of the map before accept4 can reuse it.
        for (std::size_t i = 2; i < places.size(); ++i) {
            if (!places[i].revents || Answer(places[i].fd)) continue;
            close(places[i].fd);
            mClients.erase(places[i].fd);
        }
        if (places[1].revents) Accept();
    }
}

void Attendant::Accept() {
    const int client = accept4(mListener, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK);
    // Too many open files, most likely. The client stays in the queue, so looking again at once would never end.
    if (client < 0 && errno != EAGAIN && errno != ECONNABORTED) std::this_thread::sleep_for(50ms);
    if (client < 0) return;
    if (mClients.size() < mostClients)
        mClients.emplace(client, "");
    else
        close(client);
}

// False tells Serve to close the client: it hung up, failed, sent too long a line or didn't take
// its answers.
bool Attendant::Answer(int client) {
    char bytes[readAtOnce];
    const ssize_t count = read(client, bytes, sizeof bytes);
    if (count <= 0) return count < 0 && (errno == EAGAIN || errno == EINTR);
    std::string& line = mClients[client];
    line.append(bytes, static_cast<std::size_t>(count));
    std::string answers;
    // One read may hold several lines or a part of one: "a\nb" runs "a" and keeps "b" for the next
    // read. The view points into the line, so the erase has to wait until Run is done.
    for (std::size_t end; (end = line.find('\n')) != std::string::npos; line.erase(0, end + 1)) {
        std::string_view text(line.data(), end);
        if (!text.empty() && text.back() == '\r') text.remove_suffix(1);
        // Taken for each command, so that other threads get their turn between two of them.
        const std::lock_guard guard(mLock);
        answers += mBoard.Run(text) + "\n";
    }
    // Complete lines are gone by now, so this measures only the unfinished rest.
    const bool tooLong = line.size() > longestLine;
    if (tooLong) answers += "error: a line may have up to " + std::to_string(longestLine) + " characters\n";
    // A client that doesn't read its answers is dropped rather than waited for.
    return send(client, answers.data(), answers.size(), MSG_NOSIGNAL) == static_cast<ssize_t>(answers.size()) &&
           !tooLong;
}

}  // namespace board
