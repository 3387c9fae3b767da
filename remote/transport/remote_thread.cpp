#include "remote/transport/remote_thread.h"

#include <exception>
#include <memory>
#include <mutex>
#include <system_error>

#include "remote/transport/languages.h"
#include "remote/transport/parser_manager.h"
#include "remote/transport/remote_events.h"
#include "remote/transport/string_driver.h"
#include "runtime/debug_output.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_sync.h"
#include "runtime/platform_profile.h"
#include "runtime/ports.h"
#include "runtime/run_settings.h"
#include "runtime/services.h"
#include "settings/preferences/preference_controls.h"
#include "settings/system/system_controls.h"

namespace orvista {
namespace {

std::mutex managerLock;
std::unique_ptr<cJpParserMgr> manager;
std::shared_ptr<cStringDriverPlaces> stringDrivers;

void FollowSettings() {
    const std::scoped_lock lock(managerLock);
    if (!manager) return;
    manager->SetLanguage(static_cast<int>(ctrl::remoteLang.Get()));
    manager->SetTrace(ctrl::remoteLogState == eState::on);
}

}  // namespace

bool StartRemote(std::string& error) {
    tRemoteLanguages languages;
    try {
        languages = RemoteLanguages();
    } catch (const std::exception& fault) {
        error = std::string("A remote command can't be right: ") + fault.what();
        return false;
    }
    ConnectMessages();
    hooks::remoteSettingsChanged = FollowSettings;
    hooks::openStringDriver = [](bool takesLock) { return std::make_unique<cStrDrvRem>(stringDrivers, takesLock); };
    // No device of this computer can play the instrument on these buses.
    if (PlatformProfile().gpib) DebugPrintf("gpib_open_pci() failed.\n");
    const bool isFirst = RunSettings().portOffset == 0;
    try {
        manager = std::make_unique<cJpParserMgr>(languages, tRemotePorts{.listenAddress = RunSettings().listenAddress,
                                                                         .telnet = PortOfThisRun(telnetPort),
                                                                         .socket = PortOfThisRun(socketPort),
                                                                         .vxi11 = PortOfThisRun(vxi11Port),
                                                                         .registersVxi11 = isFirst});
    } catch (const std::system_error& fault) {
        error = std::string("Remote programs can't be served: ") + fault.what() + ".";
        return false;
    }
    stringDrivers = manager->StringDrivers();
    FollowSettings();
    return true;
}

void KillRemote() {
    std::unique_ptr<cJpParserMgr> leaving;  // last of all, since its clients' commands may still change settings
    const std::scoped_lock lock(managerLock);
    leaving.swap(manager);
}

namespace {

std::string Address() {
    return manager && manager->SocketPort() ? "SCPI on port " + std::to_string(manager->SocketPort()) : "";
}

const cServiceEntry remoteService(
    {.place = eService::remote, .name = "tRemote", .start = StartRemote, .stop = KillRemote, .address = Address});

}  // namespace

}  // namespace orvista
