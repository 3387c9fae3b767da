/*
 * Serves the requests of the web pages over a local socket that keeps records apart. The server's
 * thread accepts connections and gives each a thread of its own, which reads records, runs the
 * command registered for a request and sends the answer. A text record comes ahead of the request
 * that it belongs to. When an answer announces a file, a print job on another thread writes it
 * through cWebPort into the same connection. The two threads take turns by the marks in cWebPeer:
 * the answer goes first, then the file, and only then is the next request read.
 */
#include "web/requests/web_link.h"

#include <fcntl.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <list>
#include <map>

#include "controls/engine.h"
#include "runtime/action_turn.h"
#include "runtime/clocks.h"
#include "runtime/handle_waiter.h"
#include "runtime/os_monitor.h"
#include "runtime/os_sync.h"
#include "runtime/run_settings.h"
#include "runtime/services.h"

namespace orvista {

using namespace std::chrono_literals;

// A connection. A file is sent by the thread that writes it, after the answer.
class cWebPeer {
public:
    explicit cWebPeer(int socket) : mSocket(socket) {}
    // Whoever still holds the peer, such as a job that is writing, keeps the number of the socket
    // from being used for another connection.
    ~cWebPeer() { close(mSocket); }
    cWebPeer(const cWebPeer&) = delete;
    cWebPeer& operator=(const cWebPeer&) = delete;

    int Socket() const { return mSocket; }

    // False when it has gone, or doesn't read for 10 s.
    template <class Record>
    bool Send(const Record& record) const {
        const cDeadline patience(10s);
        // On this kind of socket a record goes out whole or not at all, so any other result is an
        // error with its reason in errno. MSG_NOSIGNAL turns a vanished reader into an error
        // instead of a signal that would end the program.
        while (send(mSocket, &record, sizeof record, MSG_DONTWAIT | MSG_NOSIGNAL) != sizeof record) {
            pollfd handle{.fd = mSocket, .events = POLLOUT, .revents = 0};
            if (errno != EAGAIN || patience.Expired() || Os::StopRequested()) return false;
            Os::Poll({&handle, 1}, patience.Left());
        }
        return true;
    }

    // Called while the command still runs, before its answer, so the marks of an earlier file on
    // this connection can't release anybody too soon.
    void BeginFile() {
        mFile.Alter([&] { mIsAnswered = mIsWritten = mIsComplete = false; });
    }
    void LetFileGo() {
        mFile.Alter([&] { mIsAnswered = true; });
    }
    // Holds the job back until the answer is out, as the peer would otherwise get parts of the
    // file first. The limit frees the job if no answer is ever sent.
    bool WaitForAnswer() {
        return mFile.Wait([&] { return mIsAnswered; }, 10s);
    }
    void SetComplete() {
        mFile.Alter([&] { mIsComplete = true; });
    }
    // An empty part tells the peer that the file is complete, and is sent only after a Commit. The
    // mark for written is set in any case, since WaitForFile has no time limit and depends on it.
    void EndFile() {
        const bool isComplete = mFile.Read([&] { return mIsComplete; }) && Send(web::tFilePart{});
        mFile.Alter([&] { mIsWritten = true, mIsComplete = isComplete; });
    }
    bool WaitForFile() {  // false: it has no end
        return mFile.Wait([&] { return mIsWritten; }) && mFile.Read([&] { return mIsComplete; });
    }
    // Wakes a thread that waits for this socket, but leaves closing to the destructor, as others
    // may still use the number.
    void HangUp() const { shutdown(mSocket, SHUT_RDWR); }

    // How long it has asked for nothing; 0 while it is served.
    std::chrono::nanoseconds Idle() const {
        return mIsServed ? 0ns : std::chrono::steady_clock::now() - mServedLast.load();
    }
    // The time is set before the mark: in the other order Idle could see an unserved peer with the
    // time of its previous request and take it for long idle.
    void SetServed(bool isServed) {
        mServedLast = std::chrono::steady_clock::now();
        mIsServed = isServed;
    }

private:
    const int mSocket;
    std::atomic<bool> mIsServed = false;
    std::atomic<std::chrono::steady_clock::time_point> mServedLast = std::chrono::steady_clock::now();
    Os::cMonitor mFile;
    bool mIsAnswered = false, mIsWritten = false, mIsComplete = false;
};

namespace {

using tCommands = std::map<web::eRequest, std::function<tWebAnswer(const tWebRequest&)>>;
// Created at first use, because the cWebCommand objects of other source files are constructed
// before main in no fixed order.
tCommands& Commands() {
    static tCommands commands;
    return commands;
}

// --- The file of a save

class cWebPort : public cPrintIo {
public:
    cWebPort(std::shared_ptr<cWebPeer> peer, std::string part) : mPeer(std::move(peer)), mPart(std::move(part)) {
        mPeer->BeginFile();
    }

    // A job may open several files, but only one goes to the peer: the one with the wanted name
    // or, without a name, the first.
    bool Open(std::string_view part, std::string_view) override {
        mIsWanted = mPart.empty() ? mFiles == 0 : part == mPart;
        ++mFiles;
        return mPeer->WaitForAnswer();
    }
    // Collects bytes until a record is full and sends it. The bytes of files that aren't wanted
    // are dropped and reported as written, so the job goes on to the one that is.
    bool Write(std::string_view bytes) override {
        while (mIsWanted && !bytes.empty()) {
            const std::size_t count = std::min(bytes.size(), sizeof mNext.data - mNext.length);
            std::memcpy(mNext.data + mNext.length, bytes.data(), count);
            mNext.length = static_cast<std::uint16_t>(mNext.length + count);
            bytes.remove_prefix(count);
            if (mNext.length == sizeof mNext.data && !Flush()) return false;
        }
        return true;
    }
    // Sends what remains in the last, partly filled record. Without the mark set here EndFile
    // reports the file as broken off.
    bool Commit() override {
        if (mNext.length > 0 && !Flush()) return false;
        mPeer->SetComplete();
        return true;
    }

private:
    bool Flush() {
        const bool isSent = mPeer->Send(mNext);
        mNext = {};
        if (!isSent) SetLastFileError(eFileError::writeFailed);
        return isSent;
    }

    const std::shared_ptr<cWebPeer> mPeer;
    const std::string mPart;
    web::tFilePart mNext;
    int mFiles = 0;
    bool mIsWanted = true;
};

// --- Requests

// As a remote program's command. Nothing when the instrument ends.
std::optional<tWebAnswer> Run(const std::function<tWebAnswer(const tWebRequest&)>& command,
                              const tWebRequest& request) {
    const Os::cSemaphoreGuard action(Os::ActionSem());
    if (!action) return std::nullopt;
    const Os::cActionTurn turn;
    tWebAnswer answer = command(request);
    // Done while the lock is still held, so the next action finds the changes resolved.
    if (!answer.onlyTells) ctrl::ResolveChanges(true);
    return answer;
}

// The whole record is sent however short the text is, as records are told apart by their size.
// Longer text is cut.
bool SendText(const cWebPeer& peer, const std::string& text) {
    web::tText record;
    text.copy(record.text, sizeof record.text - 1);
    return peer.Send(record);
}

// False ends the connection.
bool Answer(const std::shared_ptr<cWebPeer>& peer, const web::tMessage& message, std::string& text) {
    const auto command = Commands().find(web::eRequest{message.request});
    // An unknown request gets no answer, but the connection stays.
    if (command == Commands().end()) return true;
    // The text is moved out, so it serves this request alone and can't slip into the next.
    const auto answer = Run(command->second, {message.first, message.second, std::exchange(text, {}), peer});
    if (!answer) return false;
    if (!answer->isSent) return true;
    if (!peer->Send(web::tMessage{0, answer->result, answer->value})) return false;
    if (answer->text && !SendText(*peer, *answer->text)) return false;
    if (!answer->hasFile) return true;
    peer->LetFileGo();
    return peer->WaitForFile();  // the peer of a file that isn't complete sees the connection close
}

void Serve(const std::shared_ptr<cWebPeer>& peer) {
    std::string text;
    while (Os::WaitReadable(peer->Socket())) {
        // One byte more than the longest record: a longer one then shows a size that fits neither
        // kind, instead of being cut to look like a text.
        char record[sizeof(web::tText) + 1];
        const ssize_t size = recv(peer->Socket(), record, sizeof record, MSG_DONTWAIT);
        if (size == sizeof(web::tText)) {
            text.assign(record, strnlen(record, sizeof(web::tText)));
        } else if (size == sizeof(web::tMessage)) {
            web::tMessage message;
            std::memcpy(&message, record, sizeof message);
            peer->SetServed(true);
            const bool goesOn = Answer(peer, message, text);
            peer->SetServed(false);
            if (!goesOn) break;
        } else {
            break;  // it has gone, or speaks another language
        }
    }
    // The peer learns of the end at once, although the socket is closed only when the last holder
    // lets go.
    peer->HangUp();
}

// --- The socket

struct tConnection {
    explicit tConnection(std::shared_ptr<cWebPeer> served) : peer(std::move(served)) {}

    std::shared_ptr<cWebPeer> peer;
    // Declared after the peer, so it is destroyed first.
    Os::cThread thread{"tWebPeer"};
};

class cWebServer {
public:
    bool Start() {
        mFolder = open(RunSettings().root.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC);
        mSocket = socket(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
        sockaddr_un address{};
        address.sun_family = AF_UNIX;
        // The path goes through the open folder, because sun_path has room for about a hundred
        // characters and the root's own path may be longer.
        std::snprintf(address.sun_path, sizeof address.sun_path, "/proc/self/fd/%d/%s", mFolder, name);
        // A socket file left by an earlier run would make bind fail.
        unlinkat(mFolder, name, 0);
        fchmod(mSocket, S_IRUSR | S_IWUSR);  // before it has a name
        return bind(mSocket, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0 &&
               listen(mSocket, most) == 0 && mThread.Start([this] { Listen(); });
    }

    void Stop() {
        // The listening thread goes first: it alone changes the list while it runs, which is why
        // the list has no lock.
        mThread.Stop();
        mConnections.clear();
        unlinkat(mFolder, name, 0);
        close(mSocket);
        close(mFolder);
    }

private:
    static constexpr const char* name = "web.sock";
    static constexpr std::size_t most = 8;

    void Listen() {
        while (Os::WaitReadable(mSocket)) {
            const int client = accept4(mSocket, nullptr, nullptr, SOCK_CLOEXEC);
            // Too many open files, most likely. The client stays in the queue.
            if (client < 0 && errno != EAGAIN && errno != ECONNABORTED) Os::Sleep(std::chrono::milliseconds(50));
            if (client < 0) continue;
            const auto peer = std::make_shared<cWebPeer>(client);
            // Without a place the peer is dropped here, which closes the connection.
            if (!FindPlace()) continue;
            tConnection& connection = mConnections.emplace_back(peer);
            connection.thread.Start([peer] { Serve(peer); });
        }
    }

    // Who comes waits for those who are just leaving, and until somebody only hangs there.
    bool FindPlace() {
        for (const cDeadline limit(2s); !limit.Expired() && !Os::StopRequested(); Os::Sleep(10ms)) {
            mConnections.remove_if([](const tConnection& each) { return !each.thread.IsRunning(); });
            if (mConnections.size() < most || EndIdle()) return true;
        }
        return false;
    }

    bool EndIdle() {
        // Called only with a full list, so there is an element to find. Peers being served count
        // as 0: with 0, 0.4 s and 3 s the third is ended, while with 0.4 s as the longest nobody
        // is and FindPlace tries again.
        const auto idle =
            std::ranges::max_element(mConnections, {}, [](const tConnection& each) { return each.peer->Idle(); });
        if (idle->peer->Idle() < 1s) return false;
        idle->peer->HangUp();
        mConnections.erase(idle);  // waits for its thread
        return true;
    }

    int mFolder = -1, mSocket = -1;
    std::list<tConnection> mConnections;
    Os::cThread mThread{"tWeb"};
};
cWebServer& Server() {
    static cWebServer server;
    return server;
}

const cServiceEntry service({.place = eService::web,
                             .name = "tWeb",
                             .start =
                                 [](std::string& error) {
                                     if (Server().Start()) return true;
                                     error = "The instrument's pages can't be served.";
                                     return false;
                                 },
                             .stop = [] { Server().Stop(); }});

}  // namespace

cWebCommand::cWebCommand(web::eRequest code, std::function<tWebAnswer(const tWebRequest&)> run) {
    // If a code is registered twice, the first function stays.
    Commands().emplace(code, std::move(run));
}

std::unique_ptr<cPrintIo> MakeWebPort(std::shared_ptr<cWebPeer> peer, std::string part) {
    return std::make_unique<cWebPort>(std::move(peer), std::move(part));
}

void EndWebFile(cWebPeer& peer) {
    peer.EndFile();
}

}  // namespace orvista
