#include "runtime/lan/host_name_lookup.h"

#include <arpa/inet.h>
#include <arpa/nameser.h>
#include <resolv.h>
#include <unistd.h>

#include <algorithm>
#include <cctype>
#include <functional>
#include <random>
#include <vector>

#include "runtime/clocks.h"
#include "runtime/handle_waiter.h"
#include "runtime/lan/lan_monitor.h"
#include "runtime/lan/network_address.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;

constexpr auto timeToAnswer = 2s;
constexpr int tries = 2;
constexpr std::uint16_t nameServerPort = 53;

using tPacket = std::vector<unsigned char>;

class cQuery {
public:
    cQuery(std::uint32_t server, std::function<bool()> isWanted) : mIsWanted(std::move(isWanted)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(nameServerPort);
        address.sin_addr.s_addr = server;
        if (mSocket >= 0 && connect(mSocket, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) Close();
    }
    ~cQuery() { Close(); }
    cQuery(const cQuery&) = delete;
    cQuery& operator=(const cQuery&) = delete;

    // The records of that type; empty when nobody answers.
    std::vector<std::string> Ask(const std::string& name, ns_type type) const {
        tPacket question(512);
        const int size = res_mkquery(ns_o_query, name.c_str(), ns_c_in, type, nullptr, 0, nullptr, question.data(),
                                     static_cast<int>(question.size()));
        if (mSocket < 0 || size < 0) return {};
        question.resize(static_cast<std::size_t>(size));
        std::random_device random;
        question[0] = static_cast<unsigned char>(random());
        question[1] = static_cast<unsigned char>(random());
        for (int attempt = 0; attempt < tries; ++attempt) {
            if (send(mSocket, question.data(), question.size(), 0) < 0) return {};
            if (const tPacket answer = Receive(question); !answer.empty()) return RecordsOf(answer, type);
        }
        return {};
    }

private:
    void Close() {
        if (mSocket >= 0) close(mSocket);
        mSocket = -1;
    }

    tPacket Receive(const tPacket& question) const {
        for (const cDeadline deadline(timeToAnswer); !deadline.Expired() && mIsWanted();) {
            constexpr std::chrono::nanoseconds slice = 100ms;
            if (!Os::WaitReadable(mSocket, std::min(deadline.Left(), slice))) continue;
            tPacket answer(1500);
            const ssize_t size = recv(mSocket, answer.data(), answer.size(), 0);
            if (size < 0) return {};  // nobody serves there
            answer.resize(static_cast<std::size_t>(size));
            if (size >= NS_HFIXEDSZ && std::equal(question.begin(), question.begin() + 2, answer.begin()))
                return answer;
        }
        return {};
    }

    static std::vector<std::string> RecordsOf(const tPacket& answer, ns_type type) {
        std::vector<std::string> found;
        ns_msg message;
        if (ns_initparse(answer.data(), static_cast<int>(answer.size()), &message) != 0) return found;
        for (int number = 0; number < ns_msg_count(message, ns_s_an); ++number) {
            ns_rr record;
            if (ns_parserr(&message, ns_s_an, number, &record) != 0) break;
            if (ns_rr_type(record) != type) continue;
            char text[NS_MAXDNAME] = "";
            if (type == ns_t_a && ns_rr_rdlen(record) == 4) {
                inet_ntop(AF_INET, ns_rr_rdata(record), text, sizeof text);
            } else if (type == ns_t_ptr) {
                ns_name_uncompress(ns_msg_base(message), ns_msg_end(message), ns_rr_rdata(record), text, sizeof text);
            }
            found.emplace_back(text);
        }
        return found;
    }

    std::function<bool()> mIsWanted;
    int mSocket = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
};

// The name goes to the screen and into answers.
bool IsHostName(const std::string& name) {
    return !name.empty() && std::ranges::all_of(name, [](unsigned char c) {
        return std::isalnum(c) || c == '-' || c == '.' || c == '_';
    });
}

}  // namespace

void cHostNameLookup::Start() {
    mRequests.Clear();
    mThread.Start([this] { Serve(); });
}

void cHostNameLookup::Stop() {
    mThread.Stop();
    Cancel();
}

void cHostNameLookup::Launch(std::uint32_t address, std::uint32_t server) {
    const std::scoped_lock lock(mLock);
    mName = AddressToText(address);
    mRequests.Clear();
    mRequests.Send({++mNumber, address, server});
}

void cHostNameLookup::Cancel() {
    const std::scoped_lock lock(mLock);
    mName.clear();
    ++mNumber;
}

std::string cHostNameLookup::Name() const {
    const std::scoped_lock lock(mLock);
    return mName;
}

void cHostNameLookup::Serve() {
    while (const auto request = mRequests.Receive()) {
        const std::string name = Resolve(*request);
        {
            const std::scoped_lock lock(mLock);
            if (request->number != mNumber) continue;
            mName = name;
        }
        PostNetworkEvent(eNetworkEvent::hostNameFound);
    }
}

std::string cHostNameLookup::Resolve(const tRequest& request) const {
    const bool isKnown = request.server != 0 && !IsLoopback(request.address);
    const std::string name = isKnown ? FindConfirmed(request) : std::string();
    return name.empty() ? AddressToText(request.address) : name;
}

// Anybody can claim any name for an address; whose name it is says the name's own record.
std::string cHostNameLookup::FindConfirmed(const tRequest& request) const {
    const cQuery query(request.server, [&] { return request.number == mNumber && !Os::StopRequested(); });
    std::string reverse;
    for (int octet = 3; octet >= 0; --octet) reverse += std::to_string(Octet(request.address, octet)) + ".";
    for (const std::string& name : query.Ask(reverse + "IN-ADDR.ARPA", ns_t_ptr)) {
        if (!IsHostName(name)) continue;
        const std::vector<std::string> addresses = query.Ask(name, ns_t_a);
        if (std::ranges::find(addresses, AddressToText(request.address)) != addresses.end()) return name;
    }
    return {};
}

cHostNameLookup& HostNameLookup() {
    static cHostNameLookup lookup;
    return lookup;
}

}  // namespace orvista
