#pragma once

// The network of this computer, as its kernel and its files tell it. Nothing here changes it.

#include <cstdint>
#include <string>
#include <vector>

namespace orvista {

struct tNetworkInterface {
    struct tIpv4 {
        std::uint32_t address = 0, mask = 0;
    };

    std::string name;
    int index = 0;
    bool isLoopback = false;
    bool isRunning = false;  // it is on, and its cable is plugged in
    std::vector<tIpv4> addresses;
    std::string ipv6Local, ipv6Global;
    std::string macAddress;  // "00-30-d3-01-02-03"

    const tIpv4* Find(std::uint32_t address) const;  // null: it doesn't hold that one
};
std::vector<tNetworkInterface> ReadNetworkInterfaces();

// The interface by which this computer reaches the world, and the routers there.
std::string InterfaceOfDefaultRoute();
std::uint32_t ReadGateway(const std::string& interface);
std::string ReadIpv6Gateway(const std::string& interface);

struct tNameService {
    std::vector<std::uint32_t> servers;
    std::string domain;
};
tNameService ReadNameService();

}  // namespace orvista
