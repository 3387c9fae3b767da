#include "runtime/lan/lan_configuration.h"

#include <netdb.h>

#include <algorithm>
#include <cctype>
#include <mutex>
#include <optional>

#include "runtime/build_variant.h"
#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"
#include "runtime/lan/computer_network.h"
#include "runtime/lan/host_name_lookup.h"
#include "runtime/lan/lan_monitor.h"
#include "runtime/lan/network_address.h"
#include "runtime/lan/service_announcer.h"
#include "runtime/ports.h"
#include "runtime/run_settings.h"
#include "runtime/secure_store.h"
#include "runtime/services.h"

namespace orvista {
namespace {

constexpr std::string_view choicesFile = "\\Corvane Flash\\config\\networkSettings.xml";

// What the user has applied.
struct tChoices {
    bool isAutomatic = true;
    std::uint32_t ip = 0;    // of the computer's addresses, the one that the instrument stands for; 0: any
    std::string hostName{};  // empty: the default one, as the next
    std::string serviceName{};
    bool isMdnsOn = true;
};

std::mutex stateLock;
tChoices choices;
std::string mdnsHostName;  // where it is another one
int lastInterface = 0;     // where the instrument answered last

// --- Where the instrument answers

struct tListening {
    bool isEverywhere = false;
    std::uint32_t address = 0;
};
tListening Listening() {
    const std::string& listens = RunSettings().listenAddress;
    if (const auto address = TextToAddress(listens)) return {*address == 0, *address};
    addrinfo hints{};
    hints.ai_flags = AI_PASSIVE;
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    if (getaddrinfo(listens.c_str(), "0", &hints, &found) != 0) return {};
    tListening listening;
    if (found->ai_family == AF_INET) {
        listening.address = reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr.s_addr;
    } else {
        listening.isEverywhere =
            IN6_IS_ADDR_UNSPECIFIED(&reinterpret_cast<const sockaddr_in6*>(found->ai_addr)->sin6_addr);
    }
    freeaddrinfo(found);
    return listening;
}

struct tPlace {
    const tNetworkInterface* interface = nullptr;
    tNetworkInterface::tIpv4 at{};
};

tPlace PlaceOf(const std::vector<tNetworkInterface>& interfaces, std::uint32_t address) {
    for (const tNetworkInterface& interface : interfaces) {
        if (const auto* held = interface.Find(address)) return {&interface, *held};
        if (interface.isLoopback && IsLoopback(address) && !interface.addresses.empty())
            return {&interface, {address, interface.addresses.front().mask}};  // it answers for all of them
    }
    return {};
}

// Of an instrument that answers everywhere: by which interface the others will reach it. One whose cable was pulled
// counts until another one is found.
const tNetworkInterface* MainInterface(const std::vector<tNetworkInterface>& interfaces) {
    const auto find = [&](auto fits) -> const tNetworkInterface* {
        const auto found = std::ranges::find_if(
            interfaces, [&](const tNetworkInterface& each) { return !each.addresses.empty() && fits(each); });
        return found == interfaces.end() ? nullptr : &*found;
    };
    const std::string preferred = InterfaceOfDefaultRoute();
    const auto* found = find([&](const auto& each) { return each.isRunning && each.name == preferred; });
    if (!found) found = find([](const auto& each) { return each.isRunning && !each.isLoopback; });
    if (!found) found = find([](const auto& each) { return each.index == lastInterface; });
    return found ? found : find([](const auto& each) { return each.isLoopback; });
}

tPlace FindPlace(const std::vector<tNetworkInterface>& interfaces) {
    const tListening listening = Listening();
    tPlace place;
    if (!listening.isEverywhere) {
        place = PlaceOf(interfaces, listening.address);
    } else {
        if (!choices.isAutomatic && choices.ip != 0) place = PlaceOf(interfaces, choices.ip);
        if (!place.interface) place.interface = MainInterface(interfaces);
        if (place.interface && place.at.address == 0) place.at = place.interface->addresses.front();
    }
    if (place.interface) {
        lastInterface = place.interface->index;
    } else {
        const auto last = std::ranges::find(interfaces, lastInterface, &tNetworkInterface::index);
        if (last != interfaces.end()) place.interface = &*last;
    }
    return place;
}

bool AnswersAt(std::uint32_t address) {
    const tListening listening = Listening();
    if (!listening.isEverywhere) return address == listening.address;
    const std::vector<tNetworkInterface> interfaces = ReadNetworkInterfaces();
    const tPlace place = PlaceOf(interfaces, address);
    return place.interface && place.interface->isRunning;
}

// --- What is kept

tChoices ReadChoices() {
    tChoices read;
    cXmlDatabase texts("networkConfig");
    if (!texts.Load(ReadWholeFile(choicesFile).value_or(""))) return read;
    read.isAutomatic = texts.Get("dhcp") != "false";
    read.ip = TextToAddress(texts.Get("ipAddress")).value_or(0);
    read.hostName = texts.Get("hostName");
    read.serviceName = texts.Get("serviceName");
    read.isMdnsOn = texts.Get("mdns") != "false";
    return read;
}

bool Save(const tLanConfig& config) {
    const std::vector<tNetworkInterface> interfaces = ReadNetworkInterfaces();
    const auto here = std::ranges::find(interfaces, config.interfaceIndex, &tNetworkInterface::index);
    const auto word = [](bool is) { return is ? "true" : "false"; };
    const std::pair<const char*, std::string> values[] = {
        {"dhcp", word(config.isAutomatic)},
        {"ipAddress", AddressToText(config.ip)},
        {"subnet", AddressToText(config.subnetMask)},
        {"gateway", AddressToText(config.gateway)},
        {"dnsServer", AddressToText(config.nameServer1)},
        {"hostName", config.hostName},
        {"domainName", config.domainName},
        {"adapterName", here == interfaces.end() ? "" : here->name},
        {"mdns", word(config.isMdnsOn)},
        {"serviceName", config.serviceName},
    };
    cXmlDatabase texts("networkConfig");
    for (const auto& [name, value] : values) texts.Set(name, value);
    return ReplaceWholeFile(choicesFile, texts.Document());
}

// Before anybody asks; the monitor is started with the settings.
const cServiceEntry service({.place = eService::settings,
                             .name = "LAN",
                             .start =
                                 [](std::string&) {
                                     const std::scoped_lock lock(stateLock);
                                     choices = ReadChoices();
                                     mdnsHostName.clear();
                                     lastInterface = 0;
                                     return true;
                                 },
                             .stop = nullptr});

}  // namespace

tLanConfig GetLanConfiguration() {
    const std::vector<tNetworkInterface> interfaces = ReadNetworkInterfaces();
    const tNameService names = ReadNameService();
    tLanConfig config;
    {
        const std::scoped_lock lock(stateLock);
        const tPlace place = FindPlace(interfaces);
        if (place.interface) {
            config.interfaceIndex = place.interface->index;
            config.isLinkUp = place.interface->isRunning;
            config.ip = place.at.address;
            config.subnetMask = place.at.mask;
            config.gateway = ReadGateway(place.interface->name);
            config.ipv6Local = place.interface->ipv6Local;
            config.ipv6Global = place.interface->ipv6Global;
            config.ipv6Gateway = ReadIpv6Gateway(place.interface->name);
            config.macAddress = place.interface->macAddress;
        }
        config.isAutomatic = choices.isAutomatic;
        config.hostName = choices.hostName;
        config.serviceName = choices.serviceName;
        config.isMdnsOn = choices.isMdnsOn;
        config.mdnsHostWanted = mdnsHostName;
    }
    if (!names.servers.empty()) config.nameServer1 = names.servers[0];
    if (names.servers.size() > 1) config.nameServer2 = names.servers[1];
    config.domainName = names.domain.substr(0, 51);
    if (config.hostName.empty()) config.hostName = DefaultHostName();
    if (config.serviceName.empty()) config.serviceName = MakeDefaultServiceName();
    if (config.mdnsHostWanted.empty()) config.mdnsHostWanted = config.hostName;
    config.dnsHostName = HostNameLookup().Name(config.ip).substr(0, 51);
    const tAnnouncedNames announced = ServiceAnnouncer().Names();
    if (config.isMdnsOn && !announced.host.empty()) config.mdnsHostName = announced.host + ".local.";
    config.mdnsServiceName = config.isMdnsOn && !announced.service.empty() ? announced.service : config.serviceName;
    if (std::string own = ReadSecureValue("macAddress"); !own.empty()) {
        std::ranges::replace(own, ':', '-');
        std::ranges::transform(own, own.begin(), [](unsigned char c) { return char(std::tolower(c)); });
        config.macAddress = own;
    }
    return config;
}

bool ApplyLanConfiguration(const tLanConfig& wanted) {
    PostNetworkEvent(eNetworkEvent::configuring);
    const std::uint32_t present = GetLanConfiguration().ip;
    if (!wanted.isAutomatic && wanted.ip != present && !AnswersAt(wanted.ip)) {
        PostNetworkEvent(eNetworkEvent::configError);
        return false;
    }
    {
        const std::scoped_lock lock(stateLock);
        choices = {.isAutomatic = wanted.isAutomatic,
                   .ip = wanted.isAutomatic ? 0 : wanted.ip,
                   .hostName = wanted.hostName,
                   .serviceName = wanted.serviceName,
                   .isMdnsOn = wanted.isMdnsOn};
    }
    if (!Save(GetLanConfiguration())) hooks::showMessage({eMessage::storageFails});
    ReportLanState();
    return true;
}

void KeepGivenAddress() {
    if (!BuildVariant().keepsGivenAddress) return;
    tLanConfig config = GetLanConfiguration();
    if (config.ip == 0 || !config.isAutomatic) return;  // an address that was applied stays
    {
        const std::scoped_lock lock(stateLock);
        config.serviceName = choices.serviceName;  // the default one follows the model
    }
    Save(config);
}

void SetMdnsHostName(const std::string& name) {
    {
        const std::scoped_lock lock(stateLock);
        if (name == mdnsHostName) return;
        mdnsHostName = name;
    }
    ReportLanState();
}

std::string DefaultHostName() {
    std::string digits;
    for (const char c : GetSerialNumber())
        if (c >= '0' && c <= '9') digits += c;
    if (digits.empty()) return "orvista";
    return "orvista-" + digits.substr(digits.size() - std::min<std::size_t>(digits.size(), 8));
}

std::string MakeDefaultServiceName() {
    return "Vantrel " + GetModelNumber() + " Orvista - " + GetSerialNumber();
}

std::string GetLanHostNameText(const tLanConfig& config, bool preferConfigured) {
    const std::string& name = config.dnsHostName;
    const std::size_t dot = name.find('.');
    const bool isName = !name.empty() && std::isalpha(static_cast<unsigned char>(name.front()));
    if (isName && dot != std::string::npos) return name.substr(0, dot);
    return preferConfigured ? config.hostName : name;
}

std::string MacAddress() {
    return GetLanConfiguration().macAddress;
}

std::string LanVisaAddress(const tLanConfig& config) {
    return config.ip ? "TCPIP0::" + AddressToText(config.ip) + "::INSTR" : std::string();
}

std::string PageAddress(const tLanConfig& config) {
    return config.ip ? "http://" + AddressToText(config.ip) + ":" + std::to_string(PortOfThisRun(pagePort)) + "/"
                     : std::string();
}

}  // namespace orvista
