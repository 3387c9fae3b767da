#pragma once

// Where the instrument stands in the network. Addresses, link and name server are those of the computer, at the place
// where the instrument answers; the instrument never changes them. Its own are the names, and what the user chose.

#include <cstdint>
#include <string>

namespace orvista {

struct tLanConfig {
    bool isAutomatic = true;  // the user wants the addresses from the network
    std::uint32_t ip = 0;     // as in runtime/lan/network_address.h; 0: none
    std::uint32_t subnetMask = 0;
    std::uint32_t gateway = 0;
    std::uint32_t nameServer1 = 0;
    std::uint32_t nameServer2 = 0;
    std::string ipv6Local, ipv6Global, ipv6Gateway;
    std::string macAddress;  // "00-30-d3-01-02-03"

    std::string hostName;  // as the user wants it
    std::string domainName;
    std::string dnsHostName;  // as the name server has it, else the address

    bool isMdnsOn = true;
    std::string serviceName, mdnsHostWanted;    // as the user wants them
    std::string mdnsHostName, mdnsServiceName;  // as they are announced

    // Not part of what is shown.
    int interfaceIndex = 0;  // 0: it answers nowhere
    bool isLinkUp = true;
};

// From any thread.
tLanConfig GetLanConfiguration();
// Takes over what is the instrument's: names, the user's choices, and which of the computer's addresses it stands for.
// False, and all stays, when it doesn't answer at that address.
bool ApplyLanConfiguration(const tLanConfig& wanted);
// For the earlier build: the file of network settings has the address that the network gives. By who holds no lock.
void KeepGivenAddress();

// The host name for mDNS alone; empty: the same as elsewhere.
void SetMdnsHostName(const std::string& name);

std::string DefaultHostName();
std::string MakeDefaultServiceName();

// The short name by which others reach it: as the name server has it, else the configured one or the address.
std::string GetLanHostNameText(const tLanConfig& config, bool preferConfigured);

std::string MacAddress();  // as "00-30-d3-01-02-03"; the interface's, until the factory gives it one
std::string LanVisaAddress(const tLanConfig& config);  // "TCPIP0::192.168.1.20::INSTR"; empty without an address
std::string PageAddress(const tLanConfig& config);     // of the instrument's own page, for browsers

}  // namespace orvista
