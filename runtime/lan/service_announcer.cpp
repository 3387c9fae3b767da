#include "runtime/lan/service_announcer.h"

#include <avahi-client/client.h>
#include <avahi-client/publish.h>
#include <avahi-common/alternative.h>
#include <avahi-common/domain.h>
#include <avahi-common/error.h>
#include <avahi-common/malloc.h>
#include <avahi-common/simple-watch.h>

#include <chrono>
#include <span>

#include "runtime/debug_output.h"
#include "runtime/handle_waiter.h"
#include "runtime/lan/lan_configuration.h"
#include "runtime/ports.h"
#include "runtime/run_settings.h"
#include "runtime/secure_store.h"
#include "runtime/version_info.h"

namespace orvista {
namespace {

constexpr int msToNextBus = 10000;  // while there is no message bus either
constexpr std::size_t longestName = AVAHI_LABEL_MAX - 1;

struct tService {
    const char* type;
    int port;
};
constexpr tService services[] = {{"_lxi._tcp", pagePort},
                                 {"_http._tcp", pagePort},
                                 {"_vxi-11._tcp", vxi11Port},
                                 {"_scpi-raw._tcp", socketPort},
                                 {"_scpi-telnet._tcp", telnetPort}};

int PollUntilStop(pollfd* handles, unsigned count, int ms, void*) {
    return Os::Poll(std::span(handles, count),
                    ms < 0 ? Os::forever : std::chrono::nanoseconds(std::chrono::milliseconds(ms)));
}

std::string Alternative(char* (*make)(const char*), const std::string& name) {
    char* const other = make(name.c_str());
    std::string text = other ? other : name;
    avahi_free(other);
    return text;
}

// Names that belong together, and whether somebody else turned out to have them. What the mDNS service tells only sets
// marks here; the thread acts on them afterwards.
class cEntries {
public:
    enum class eState { open, announced, taken };

    explicit cEntries(AvahiClient* client) : mGroup(avahi_entry_group_new(client, Note, this)) {}
    ~cEntries() {
        if (mGroup) avahi_entry_group_free(mGroup);
    }
    cEntries(const cEntries&) = delete;
    cEntries& operator=(const cEntries&) = delete;

    // `add` returns one of Avahi's error numbers, AVAHI_OK when all is in.
    template <class Add>
    void Announce(Add add) {
        mState = eState::open;
        if (!mGroup) return;
        avahi_entry_group_reset(mGroup);
        int error = add(mGroup);
        if (error == AVAHI_OK) error = avahi_entry_group_commit(mGroup);
        if (error == AVAHI_ERR_COLLISION)
            mState = eState::taken;
        else if (error != AVAHI_OK)
            DebugPrintf("mDNS: %s\n", avahi_strerror(error));
    }
    eState State() const { return mState; }

private:
    static void Note(AvahiEntryGroup*, AvahiEntryGroupState state, void* self) {
        eState& mine = static_cast<cEntries*>(self)->mState;
        if (state == AVAHI_ENTRY_GROUP_ESTABLISHED) mine = eState::announced;
        if (state == AVAHI_ENTRY_GROUP_COLLISION) mine = eState::taken;
    }

    eState mState = eState::open;
    AvahiEntryGroup* mGroup;
};

// The connection to the computer's mDNS service.
class cMdnsClient {
public:
    explicit cMdnsClient(AvahiSimplePoll* poll)
        : mClient(avahi_client_new(avahi_simple_poll_get(poll), AVAHI_CLIENT_NO_FAIL, Note, this, nullptr)) {}
    ~cMdnsClient() {
        Withdraw();
        if (mClient) avahi_client_free(mClient);
    }
    cMdnsClient(const cMdnsClient&) = delete;
    cMdnsClient& operator=(const cMdnsClient&) = delete;

    bool IsLost() const { return !mClient || mState == AVAHI_CLIENT_FAILURE; }

    void Announce(const cServiceAnnouncer::tWanted& wanted) {
        if (mState != AVAHI_CLIENT_S_RUNNING) return Withdraw();
        if (wanted != mWanted || !mHost) {
            Withdraw();
            mWanted = wanted;
            mNames = {wanted.hostName, wanted.serviceName};
            if (wanted.serviceName.empty()) return;
            mHost = std::make_unique<cEntries>(mClient);
            mServices = std::make_unique<cEntries>(mClient);
            AnnounceHost();
            AnnounceServices();
        }
        if (!mHost) return;
        // Each turn tries the next number; the mDNS service says when a name is free.
        while (mHost->State() == cEntries::eState::taken) {
            mNames.host = Alternative(avahi_alternative_host_name, mNames.host);
            AnnounceHost();
            AnnounceServices();  // they name the host
        }
        while (mServices->State() == cEntries::eState::taken) {
            mNames.service = Alternative(avahi_alternative_service_name, mNames.service);
            AnnounceServices();
        }
    }

    tAnnouncedNames Names() const {
        const bool isAnnounced =
            mHost && mHost->State() == cEntries::eState::announced && mServices->State() == cEntries::eState::announced;
        return isAnnounced ? mNames : tAnnouncedNames{};
    }

private:
    static void Note(AvahiClient*, AvahiClientState state, void* self) {
        static_cast<cMdnsClient*>(self)->mState = state;
    }

    void Withdraw() {
        mServices.reset();
        mHost.reset();
    }

    std::string HostInDomain() const { return mNames.host + ".local"; }

    // A record of its own: the computer keeps its name, and the address leads back to that.
    void AnnounceHost() {
        mHost->Announce([this](AvahiEntryGroup* group) {
            AvahiAddress address{};
            address.proto = AVAHI_PROTO_INET;
            address.data.ipv4.address = mWanted.address;
            return avahi_entry_group_add_address(group, mWanted.interfaceIndex, AVAHI_PROTO_INET,
                                                 AVAHI_PUBLISH_NO_REVERSE, HostInDomain().c_str(), &address);
        });
    }

    void AnnounceServices() {
        const std::string model = "Model=" + GetModelNumber(), serial = "SerialNumber=" + GetSerialNumber(),
                          version = "FirmwareVersion=" + GetSoftwareVersion(),
                          maker = "Manufacturer=" + BuildIdentityString().substr(0, BuildIdentityString().find(','));
        AvahiStringList* const texts =
            avahi_string_list_new("txtvers=1", maker.c_str(), model.c_str(), serial.c_str(), version.c_str(), nullptr);
        mServices->Announce([&](AvahiEntryGroup* group) {
            int error = AVAHI_OK;
            for (const tService& service : services) {
                if (error != AVAHI_OK) break;
                const auto port = static_cast<std::uint16_t>(PortOfThisRun(service.port));
                error = avahi_entry_group_add_service_strlst(group, mWanted.interfaceIndex, AVAHI_PROTO_INET,
                                                             AvahiPublishFlags{}, mNames.service.c_str(), service.type,
                                                             nullptr, HostInDomain().c_str(), port, texts);
            }
            return error;
        });
        avahi_string_list_free(texts);
    }

    AvahiClientState mState = AVAHI_CLIENT_CONNECTING;
    AvahiClient* mClient;  // tells its state while it is made
    cServiceAnnouncer::tWanted mWanted;
    tAnnouncedNames mNames;
    std::unique_ptr<cEntries> mHost, mServices;
};

}  // namespace

void cServiceAnnouncer::Announce(const tLanConfig& config) {
    const bool isOn = config.isMdnsOn && config.ip != 0;
    const std::scoped_lock lock(mLock);
    mWanted = isOn ? tWanted{config.mdnsHostWanted, config.serviceName.substr(0, longestName), config.ip,
                             config.interfaceIndex}
                   : tWanted{};
    if (mPoll) {
        avahi_simple_poll_wakeup(mPoll);
    } else if (isOn) {
        mPoll = avahi_simple_poll_new();
        if (mPoll) mThread.Start([this] { Serve(); });
    }
}

void cServiceAnnouncer::Stop() {
    mThread.Stop();
    const std::scoped_lock lock(mLock);
    if (mPoll) avahi_simple_poll_free(mPoll);
    mPoll = nullptr;
    mNames = {};
}

tAnnouncedNames cServiceAnnouncer::Names() const {
    const std::scoped_lock lock(mLock);
    return mNames;
}

void cServiceAnnouncer::Serve() {
    avahi_simple_poll_set_func(mPoll, PollUntilStop, nullptr);
    std::unique_ptr<cMdnsClient> client;
    while (!Os::StopRequested()) {
        if (!client || client->IsLost()) client = nullptr, client = std::make_unique<cMdnsClient>(mPoll);
        tWanted wanted;
        {
            const std::scoped_lock lock(mLock);
            wanted = mWanted;
        }
        if (!client->IsLost()) client->Announce(wanted);
        {
            const std::scoped_lock lock(mLock);
            mNames = client->Names();
        }
        avahi_simple_poll_iterate(mPoll, client->IsLost() ? msToNextBus : -1);
    }
}

cServiceAnnouncer& ServiceAnnouncer() {
    static cServiceAnnouncer announcer;
    return announcer;
}

}  // namespace orvista
