#pragma once

// The instrument with its user-interface thread, on a board of its own. Remote control is there when it gets ports.

#include <algorithm>
#include <string>

#include "controls/engine.h"
#include "runtime/clocks.h"
#include "runtime/folder_tree.h"
#include "runtime/os_sync.h"
#include "runtime/os_threads.h"
#include "runtime/platform_profile.h"
#include "runtime/run_settings.h"
#include "runtime/services.h"
#include "tests/board/powered_board.h"

namespace orvista {

// Polls what another thread is to bring about.
template <class Condition>
bool Becomes(Condition condition, std::chrono::milliseconds limit = std::chrono::seconds(10)) {
    const cDeadline deadline(limit);
    while (!condition()) {
        if (deadline.Expired()) return false;
        Os::Sleep(std::chrono::milliseconds(2));
    }
    return true;
}

struct tRunningInstrument {
    PoweredBoard board;

    explicit tRunningInstrument(int portOffset = 0, const std::string& model = "model brask")
        : board(model), mServices(Services(portOffset != 0)) {
        SetRunSettings({.root = board.root.string(), .portOffset = portOffset});
        board.Run("clock speed=100");  // relays take their time
        IdentifyPlatform(DecodeBoardId(ReadBoardVoltages()));
        REQUIRE(CreateStartupFolders());
        Start();
    }
    ~tRunningInstrument() { mServices.Stop(); }

    void Start() {
        std::string error;
        REQUIRE_MESSAGE(mServices.Start(error), error);
        Os::SignalEvent(Os::eEvent::localThreadStart);
        REQUIRE(Os::WaitForEvent(Os::eEvent::userInterfaceUp, std::chrono::seconds(30)));
        Act([] {});
    }
    void Restart() {
        mServices.Stop();
        Start();
    }
    // As a remote command would: with the action lock.
    template <class Action>
    void Act(Action action) {
        const Os::cSemaphoreGuard lock(Os::ActionSem(), std::chrono::seconds(20));
        REQUIRE(static_cast<bool>(lock));
        action();
    }

private:
    static std::vector<tService> Services(bool withRemote) {
        std::vector<tService> services = RegisteredServices();
        std::erase_if(services, [withRemote](const tService& service) {
            return (service.place == eService::remote && !withRemote) || service.place == eService::vnc ||
                   service.place == eService::web;
        });
        return services;
    }
    cServiceSequence mServices;
};

}  // namespace orvista
