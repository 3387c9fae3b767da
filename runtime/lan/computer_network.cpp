#include "runtime/lan/computer_network.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <linux/if_packet.h>
#include <net/if.h>
#include <net/route.h>

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <memory>
#include <sstream>

#include "runtime/lan/network_address.h"

namespace orvista {
namespace {

tNetworkInterface& Entry(std::vector<tNetworkInterface>& all, const ifaddrs& found) {
    const auto known = std::ranges::find(all, found.ifa_name, &tNetworkInterface::name);
    if (known != all.end()) return *known;
    constexpr unsigned running = IFF_UP | IFF_RUNNING;
    all.push_back({.name = found.ifa_name,
                   .index = static_cast<int>(if_nametoindex(found.ifa_name)),
                   .isLoopback = (found.ifa_flags & IFF_LOOPBACK) != 0,
                   .isRunning = (found.ifa_flags & running) == running,
                   .addresses = {},
                   .ipv6Local = {},
                   .ipv6Global = {},
                   .macAddress = {}});
    return all.back();
}

std::uint32_t Ipv4Of(const sockaddr* address) {
    return address ? reinterpret_cast<const sockaddr_in*>(address)->sin_addr.s_addr : 0;
}

void TakeIpv6(tNetworkInterface& interface, const sockaddr* address) {
    const in6_addr& bytes = reinterpret_cast<const sockaddr_in6*>(address)->sin6_addr;
    std::string& text = IN6_IS_ADDR_LINKLOCAL(&bytes) ? interface.ipv6Local : interface.ipv6Global;
    char written[INET6_ADDRSTRLEN] = "";
    if (text.empty() && !IN6_IS_ADDR_LOOPBACK(&bytes)) text = inet_ntop(AF_INET6, &bytes, written, sizeof written);
}

void TakeMacAddress(tNetworkInterface& interface, const sockaddr* address) {
    const auto& hardware = *reinterpret_cast<const sockaddr_ll*>(address);
    if (hardware.sll_halen != 6) return;
    const unsigned char* byte = hardware.sll_addr;
    char text[18];
    std::snprintf(text, sizeof text, "%2.2x-%2.2x-%2.2x-%2.2x-%2.2x-%2.2x", byte[0], byte[1], byte[2], byte[3], byte[4],
                  byte[5]);
    interface.macAddress = text;
}

struct tRoute {
    std::string interface;
    std::uint32_t gateway = 0;
};
// Those to everywhere, the preferred one first.
std::vector<tRoute> DefaultRoutes() {
    std::vector<std::pair<int, tRoute>> found;
    std::ifstream routes("/proc/net/route");
    std::string line;
    std::getline(routes, line);  // the columns' names
    while (std::getline(routes, line)) {
        char interface[IFNAMSIZ] = "";
        unsigned destination = 0, gateway = 0, flags = 0, mask = 0;
        int metric = 0;
        const int fields = std::sscanf(line.c_str(), "%15s %x %x %x %*d %*d %d %x", interface, &destination, &gateway,
                                       &flags, &metric, &mask);
        if (fields == 6 && destination == 0 && mask == 0 && (flags & RTF_UP) && !(flags & RTF_REJECT))
            found.push_back({metric, {interface, gateway}});
    }
    std::ranges::stable_sort(found, {}, &std::pair<int, tRoute>::first);
    std::vector<tRoute> sorted;
    for (auto& [metric, route] : found) sorted.push_back(std::move(route));
    return sorted;
}

}  // namespace

const tNetworkInterface::tIpv4* tNetworkInterface::Find(std::uint32_t address) const {
    const auto found = std::ranges::find(addresses, address, &tIpv4::address);
    return found == addresses.end() ? nullptr : &*found;
}

std::vector<tNetworkInterface> ReadNetworkInterfaces() {
    std::vector<tNetworkInterface> all;
    ifaddrs* list = nullptr;
    if (getifaddrs(&list) != 0) return all;
    const std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> owner(list, freeifaddrs);
    for (const ifaddrs* found = list; found; found = found->ifa_next) {
        tNetworkInterface& interface = Entry(all, *found);
        if (!found->ifa_addr) continue;
        const int family = found->ifa_addr->sa_family;
        if (family == AF_INET) interface.addresses.push_back({Ipv4Of(found->ifa_addr), Ipv4Of(found->ifa_netmask)});
        if (family == AF_INET6) TakeIpv6(interface, found->ifa_addr);
        if (family == AF_PACKET) TakeMacAddress(interface, found->ifa_addr);
    }
    return all;
}

std::string InterfaceOfDefaultRoute() {
    const std::vector<tRoute> routes = DefaultRoutes();
    return routes.empty() ? std::string() : routes.front().interface;
}

std::uint32_t ReadGateway(const std::string& interface) {
    const std::vector<tRoute> routes = DefaultRoutes();
    const auto found = std::ranges::find(routes, interface, &tRoute::interface);
    return found == routes.end() ? 0 : found->gateway;
}

std::string ReadIpv6Gateway(const std::string& interface) {
    std::ifstream routes("/proc/net/ipv6_route");
    std::string target, length, source, sourceLength, next, metric, references, uses, flags, name;
    while (routes >> target >> length >> source >> sourceLength >> next >> metric >> references >> uses >> flags >>
           name) {
        const bool isDefault = length == "00" && next.find_first_not_of('0') != std::string::npos;
        if (!isDefault || name != interface || next.size() != 32) continue;
        in6_addr address{};
        for (std::size_t byte = 0; byte < 16; ++byte)
            address.s6_addr[byte] = static_cast<std::uint8_t>(std::stoul(next.substr(2 * byte, 2), nullptr, 16));
        char text[INET6_ADDRSTRLEN] = "";
        return inet_ntop(AF_INET6, &address, text, sizeof text);
    }
    return {};
}

tNameService ReadNameService() {
    tNameService found;
    std::ifstream file("/etc/resolv.conf");
    for (std::string line; std::getline(file, line);) {
        std::istringstream words(line);
        std::string key, value;
        if (!(words >> key >> value)) continue;
        if (key == "nameserver") {
            if (const auto server = TextToAddress(value)) found.servers.push_back(*server);
        } else if (key == "domain" || key == "search") {
            found.domain = value == "." ? "" : value;  // of several the last one holds
        }
    }
    return found;
}

}  // namespace orvista
