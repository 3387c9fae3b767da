/*
 * Lets viewers and browsers see and operate the instrument through two helper programs, a VNC
 * server and a bridge for the page. StartVnc creates the panel and its thread. There Serve waits
 * for the user interface, starts both programs and then loops: it takes an event from the server,
 * answers requests for the screen or the lamps, passes input on to cVncScopeEvents and looks after
 * programs that have ended. Other threads reach the panel through mirrorLeds and
 * RestartRemotePanel under panelLock, and StopVnc ends the thread before it destroys the panel.
 */
#include "web/remote_panel/remote_panel.h"

#include <netdb.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <memory>

#include "hardware/panel/panel_keys.h"
#include "runtime/clocks.h"
#include "runtime/debug_output.h"
#include "runtime/external_process.h"
#include "runtime/file_system.h"
#include "runtime/lan/lan_configuration.h"
#include "runtime/os_sync.h"
#include "runtime/os_threads.h"
#include "runtime/platform_profile.h"
#include "runtime/ports.h"
#include "runtime/run_settings.h"
#include "runtime/services.h"
#include "web/remote_panel/scope_events.h"
#include "web/remote_panel/vnc_server_manager.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;
using vnc::tControlMessage;
using vnc::tEvent;

// The root belongs to one instrument at a time, so its number names what the instrument shares with its VNC server.
std::string InstanceName() {
    struct stat root {};
    stat(RunSettings().root.c_str(), &root);
    // Device and inode stay the same whichever path or link leads to the folder, so two spellings
    // of one root give one name.
    return "-" + std::to_string(root.st_dev) + "-" + std::to_string(root.st_ino);
}

// Where this computer reaches what listens for the instrument.
std::string OwnAddress() {
    const std::string& address = RunSettings().listenAddress;
    // The wildcard addresses only make sense for listening. A client on this computer connects to
    // the loopback address of the same family instead.
    return address == "0.0.0.0" ? "127.0.0.1" : address == "::" ? "::1" : address;
}

std::string AddressInUrl() {
    const std::string address = OwnAddress();
    // An IPv6 address needs brackets in a URL, or its colons would run into the one before the
    // port: "::1" becomes "[::1]".
    return address.find(':') == std::string::npos ? address : "[" + address + "]";
}

// --- Programs beside the core

bool Answers(int port) {
    addrinfo hints{};
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    if (getaddrinfo(OwnAddress().c_str(), std::to_string(port).c_str(), &hints, &found) != 0) return false;
    const int client = socket(found->ai_family, found->ai_socktype | SOCK_CLOEXEC, found->ai_protocol);
    // A connection that is accepted is proof enough that somebody listens. It is closed again
    // without a byte sent.
    const bool answers = connect(client, found->ai_addr, found->ai_addrlen) == 0;
    freeaddrinfo(found);
    close(client);
    return answers;
}

// Serves a port. Started again when it fails, unless that is at once: another time it would fare no better.
class cServerProgram {
public:
    cServerProgram(int port, std::string program, std::vector<std::string> arguments)
        : mPort(port), mProgram(std::move(program)), mArguments(std::move(arguments)) {}

    void Start() {
        mSinceStart.StartFromZero();
        // Asked before the launch, because a stranger on this port would later make IsReady true
        // in place of our program.
        mHasFailed = Answers(mPort);
        if (mHasFailed) return void(DebugPrintf("Port %d is in use\n", mPort));
        mHasFailed = !mRunning.Start(mProgram, mArguments);
        // Set after the result of the launch, so that WaitForPage on another thread doesn't take
        // the first start for done too early.
        mIsStarted = true;
    }
    void KeepRunning() {
        if (mHasFailed || mRunning.IsRunning()) return;
        constexpr double soonSeconds = 5;
        // The time counts from the latest start. A program that ends after 3 seconds stays down,
        // one that ends after a minute is started again and gets a new 5 seconds. Once this is
        // true, KeepRunning does nothing more.
        mHasFailed = mSinceStart.GetElapsedSeconds() < soonSeconds;
        DebugPrintf("%s has ended\n", mProgram.c_str());
        if (!mHasFailed) Start();
    }
    bool HasFailed() const { return mHasFailed; }
    bool IsReady() const { return mIsStarted && !mHasFailed && Answers(mPort); }

private:
    const int mPort;
    const std::string mProgram;
    const std::vector<std::string> mArguments;
    cCompanionProgram mRunning;
    cStopWatch mSinceStart;
    std::atomic<bool> mIsStarted = false, mHasFailed = false;
};

// --- The panel

class cRemotePanel {
public:
    bool IsOpen() const { return mManager.IsOpen(); }
    void Serve();  // tVnc
    void WakeUp() { mManager.WakeReceiver(); }
    void Restart() { mManager.Send({.type = tControlMessage::restart, .frame = {}}); }
    void SendLamps();
    bool WaitForPage(std::chrono::seconds limit) const;  // false when it can't be served

private:
    void Handle(const tEvent& event);
    void Quit();

    // Members are initialised in the order of their declaration: the manager and the server's
    // arguments need this name, and both programs need mProgramFolder, so these must stay ahead of
    // them.
    const std::string mInstance = InstanceName();
    cVncServerManager mManager{mInstance};
    cVncScopeEvents mScopeEvents;

    const std::string mProgramFolder = GetProgramFolder();
    cServerProgram mServer{
        PortOfThisRun(vncPort),
        mProgramFolder + "/vncserver",
        {mInstance, RunSettings().listenAddress, std::to_string(PortOfThisRun(vncPort))},
    };
    cServerProgram mBridge{
        PortOfThisRun(pagePort),
        "/usr/bin/python3",  // the one that has the bridge
        {mProgramFolder + "/page/bridge.py", RunSettings().listenAddress, std::to_string(PortOfThisRun(pagePort)),
         OwnAddress(), std::to_string(PortOfThisRun(vncPort)), RunSettings().root},
    };
};

void cRemotePanel::Serve() {
    // Nothing has been started yet when this wait fails, so there is nothing to quit either.
    if (!Os::WaitForEvent(Os::eEvent::userInterfaceUp)) return;
    mManager.Describe(GetLanConfiguration().serviceName);
    mServer.Start();
    mBridge.Start();
    while (!Os::StopRequested()) {
        // The limit also sets how often the programs are looked after and a request to stop is
        // noticed while no events come. WakeUp cuts the wait short.
        if (const auto event = mManager.Receive(500ms)) Handle(*event);
        mServer.KeepRunning();
        mBridge.KeepRunning();
    }
    Quit();
}

void cRemotePanel::Handle(const tEvent& event) {
    if (event.type == tEvent::frameWanted) {
        mManager.CopyScreen();
    } else if (event.type == tEvent::indicatorsWanted) {
        SendLamps();
    } else {
        mScopeEvents.Handle(event);
    }
}

// The server says farewell to its viewers; one that doesn't answer is ended with its program.
void cRemotePanel::Quit() {
    mManager.Send({.type = tControlMessage::quit, .frame = {}});
    for (const cDeadline patience(500ms); !patience.Expired();) {
        // Other events that arrive during the farewell are taken from the queue and dropped. The
        // short waits let the deadline be checked in between.
        const auto event = mManager.Receive(100ms);
        if (event && event->type == tEvent::stop) return;
    }
}

void cRemotePanel::SendLamps() {
    // Lamps fill the bits from 0 upwards and must end before bit 28, where the properties of the
    // panel begin.
    static_assert(vnc::panelHasFourChannels >= lampCount);
    const auto& knobs = UsedPanelLayout().knobs;
    const bool hasIntensityKnob = std::ranges::find(knobs, HKNB_WFM_INTENSITY) != knobs.end();
    std::uint32_t bits = (PlatformProfile().analogChannels == 4) << vnc::panelHasFourChannels |
                         hasIntensityKnob << vnc::panelHasIntensityKnob;
    for (int lamp = 0; lamp < lampCount; ++lamp) bits |= IsLedOn(eLamp(lamp)) << lamp;
    for (std::uint8_t group = 0; group < 4; ++group) {
        tControlMessage message{.type = tControlMessage::indicators, .frame = {}};
        // Each message carries eight of the 32 bits. Lamp 10, for example, is bit 2 of group 1.
        message.lamps = {group, static_cast<std::uint8_t>(bits >> 8 * group)};
        mManager.Send(message);
    }
}

bool cRemotePanel::WaitForPage(std::chrono::seconds limit) const {
    for (const cDeadline patience(limit); !patience.Expired(); Os::Sleep(10ms)) {
        // Failure is looked at first, so a program that can't run ends the wait at once instead of
        // using up the limit.
        if (mServer.HasFailed() || mBridge.HasFailed()) return false;
        if (mBridge.IsReady() && mServer.IsReady()) return true;
    }
    return true;  // on a busy computer it comes later
}

// --- Service

std::mutex panelLock;
// Null while the service isn't running, which is how lamp changes and restarts know that there is
// nobody to tell. The mutex isn't recursive: code that holds it must not switch a lamp, since
// mirrorLeds takes it too.
std::unique_ptr<cRemotePanel> panel;
Os::cThread tVnc("tVnc");

bool StartVnc(std::string& error) {
    const std::scoped_lock lock(panelLock);
    panel = std::make_unique<cRemotePanel>();
    // The panel must exist before the thread starts, since Serve is called through this pointer.
    // Without shared memory no thread is started.
    if (panel->IsOpen() && tVnc.Start([] { panel->Serve(); })) return true;
    error = "There is no shared memory for viewers of the screen.";
    panel.reset();
    return false;
}

void StopVnc() {
    // The request comes before the wake-up, or the loop could wake, see no request and wait again.
    // The lock is taken only after the thread has been stopped, so lamp changes elsewhere don't
    // wait for the farewell.
    tVnc.RequestStop();
    panel->WakeUp();
    tVnc.Stop();
    const std::scoped_lock lock(panelLock);
    panel.reset();
}

std::string Address() {
    // Needs a successful StartVnc before it, and may block for the whole 10 seconds.
    if (!panel->WaitForPage(10s)) return "no screen for browsers and viewers, since its programs have ended";
    return "screen on http://" + AddressInUrl() + ":" + std::to_string(PortOfThisRun(pagePort));
}

const cServiceEntry vncService(
    {.place = eService::vnc, .name = "tVnc", .start = StartVnc, .stop = StopVnc, .address = Address});

// Before there are threads that switch lamps.
const cServiceEntry lampLink({
    .place = eService::settings,
    .name = "remote panel's lamps",
    .start =
        [](std::string&) {
            mirrorLeds = [] {
                const std::scoped_lock lock(panelLock);
                // A change that comes before the panel exists is not lost for good, because
                // SendLamps sends the state of all lamps each time.
                if (panel) panel->SendLamps();
            };
            return true;
        },
});

}  // namespace

void RestartRemotePanel() {
    const std::scoped_lock lock(panelLock);
    // The lock keeps StopVnc from destroying the panel during the call. Only a message is sent;
    // the programs beside the core are not started anew from here.
    if (panel) panel->Restart();
}

}  // namespace orvista
