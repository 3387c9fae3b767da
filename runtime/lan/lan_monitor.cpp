#include "runtime/lan/lan_monitor.h"

#include <linux/netlink.h>
#include <linux/rtnetlink.h>
#include <sys/socket.h>
#include <unistd.h>

#include <mutex>
#include <optional>

#include "runtime/handle_waiter.h"
#include "runtime/lan/host_name_lookup.h"
#include "runtime/lan/lan_configuration.h"
#include "runtime/lan/network_address.h"
#include "runtime/lan/service_announcer.h"
#include "runtime/os_sync.h"
#include "runtime/services.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;

Os::cThread tLan("tLan");

struct tState {
    std::uint32_t address = 0, nameServer = 0;
    int interfaceIndex = 0;
    bool isLinkUp = true, isConfigured = false;
    bool operator==(const tState&) const = default;
};
std::mutex reportLock;
std::optional<tState> reported;

tState StateOf(const tLanConfig& config) {
    const bool isFault = config.ip == 0 || !config.isLinkUp || (config.isAutomatic && IsLinkLocal(config.ip));
    return {config.ip, config.nameServer1, config.interfaceIndex, config.isLinkUp, !isFault};
}

// False: it is as it was.
bool Report(bool evenIfSame) {
    const std::scoped_lock lock(reportLock);
    const tLanConfig config = GetLanConfiguration();
    const tState state = StateOf(config);
    if (!evenIfSame && reported == state) return false;
    const bool wasLinkUp = reported ? reported->isLinkUp : state.isLinkUp;
    reported = state;
    ServiceAnnouncer().Announce(config);
    if (state.isConfigured) {
        if (!wasLinkUp) PostNetworkEvent(eNetworkEvent::connected);
        PostNetworkEvent(eNetworkEvent::configured);
        HostNameLookup().Launch(config.ip, config.nameServer1 ? config.nameServer1 : config.nameServer2);
        return true;
    }
    HostNameLookup().Cancel();
    PostNetworkEvent(!state.isLinkUp              ? eNetworkEvent::disconnected
                     : IsLinkLocal(state.address) ? eNetworkEvent::leaseRenewalFailed
                                                  : eNetworkEvent::configError);
    return true;
}

int OpenChangeSocket() {
    const int changes = socket(AF_NETLINK, SOCK_RAW | SOCK_CLOEXEC | SOCK_NONBLOCK, NETLINK_ROUTE);
    sockaddr_nl address{};
    address.nl_family = AF_NETLINK;
    address.nl_groups = RTMGRP_LINK | RTMGRP_IPV4_IFADDR | RTMGRP_IPV4_ROUTE;
    if (changes >= 0 && bind(changes, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0) return changes;
    if (changes >= 0) close(changes);
    return -1;
}

// What has changed doesn't matter, only that something has.
void ReadEmpty(int socket) {
    char message[4096];
    while (recv(socket, message, sizeof message, 0) > 0) {
    }
}

// Where the kernel doesn't tell, it is asked once a second.
void Follow() {
    const int changes = OpenChangeSocket();
    KeepGivenAddress();
    while (!Os::StopRequested()) {
        if (changes < 0) {
            if (!Os::Sleep(1s)) break;
        } else {
            if (!Os::WaitReadable(changes) || !Os::Sleep(20ms)) continue;  // changes come in groups
            ReadEmpty(changes);
        }
        if (Report(false)) KeepGivenAddress();
    }
    if (changes >= 0) close(changes);
}

const cServiceEntry service({.place = eService::settings,
                             .name = "LAN monitor",
                             .start =
                                 [](std::string&) {
                                     QNetworkEvent().Clear();
                                     const std::scoped_lock lock(reportLock);
                                     reported.reset();
                                     return true;
                                 },
                             .stop =
                                 [] {
                                     tLan.Stop();
                                     HostNameLookup().Stop();
                                     ServiceAnnouncer().Stop();
                                 }});

}  // namespace

cMessageQueue<eNetworkEvent>& QNetworkEvent() {
    static cMessageQueue<eNetworkEvent> queue("qNetworkEvent", 16);
    return queue;
}

void PostNetworkEvent(eNetworkEvent event) {
    QNetworkEvent().Send(event);
    Os::SignalEvent(Os::eEvent::lanChanged);
}

void StartLan() {
    HostNameLookup().Start();
    ReportLanState();
    tLan.Start(Follow);
}

void ReportLanState() {
    Report(true);
}

}  // namespace orvista
