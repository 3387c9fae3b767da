// What the pages show of the instrument and its network, and what they change there.

#include <initializer_list>
#include <pugixml.hpp>
#include <sstream>

#include "calibration/calibration_manager.h"
#include "runtime/file_system.h"
#include "runtime/lan/lan_configuration.h"
#include "runtime/lan/network_address.h"
#include "runtime/platform_profile.h"
#include "runtime/secure_store.h"
#include "runtime/version_info.h"
#include "settings/lan/lan_actions.h"
#include "settings/lan/lan_controls.h"
#include "storage/screen_image.h"
#include "ui/input/key_bindings.h"
#include "ui/input/keyboard_input.h"
#include "ui/menus/calibration_status.h"
#include "ui/messages/help_texts.h"
#include "web/remote_panel/remote_panel.h"
#include "web/requests/screen_pictures.h"
#include "web/requests/web_link.h"

namespace orvista {
namespace {

using namespace ctrl;
using enum web::eRequest;

// Makes one element with a child for each pair, in the order given. The XML library escapes
// characters such as & and < in the values, so names chosen by users can't break the text. An
// empty value still gets its child.
std::string Element(const char* name, std::initializer_list<std::pair<const char*, std::string>> values) {
    pugi::xml_document document;
    pugi::xml_node root = document.append_child(name);
    for (const auto& [key, value] : values) root.append_child(key).text().set(value.c_str());
    std::ostringstream text;
    root.print(text, "", pugi::format_raw);
    return text.str();
}
std::string OnOff(bool isOn) {
    return isOn ? "ON" : "OFF";
}

tWebAnswer ScopeInfo(const tWebRequest&) {
    // Taken once, so that all the elements below describe the same state of the network.
    const tLanConfig config = GetLanConfiguration();
    const tPlatformProfile& profile = PlatformProfile();
    return {.text = Element("ScopeInfo", {{"MODEL", GetModelNumber()},
                                          {"SERIAL", GetSerialNumber()},
                                          {"TITLE", MakeDefaultServiceName()},
                                          {"SERIES", "Orvista"},
                                          {"IMAGE", ""},
                                          {"fwREV", GetSoftwareVersion()},
                                          {"CHANS", std::to_string(profile.analogChannels)},
                                          {"DIGS", std::to_string(profile.digitalChannels)},
                                          {"DDESC", MakeDefaultServiceName()},
                                          {"DMDESC", config.mdnsServiceName},
                                          {"DHNAME", DefaultHostName()},
                                          {"VISALAN", LanVisaAddress(config)},
                                          {"MAC", config.macAddress},
                                          {"VISAUSB", ""},
                                          {"VEXO", ""},
                                          {"DNS2IP", config.nameServer2 ? AddressToText(config.nameServer2) : ""},
                                          {"DNS3IP", ""},
                                          {"DHCPIP", ""},
                                          {"DOMAIN", config.domainName},
                                          {"RHN", config.mdnsHostName},
                                          {"DNSHN", config.dnsHostName},
                                          {"NBIOS", OnOff(false)},
                                          {"IPV6LOCAL", config.ipv6Local},
                                          {"IPV6GLOBAL", config.ipv6Global}})};
}

// The password stays here.
tWebAnswer LanInfo(const tWebRequest&) {
    // The names of the elements that can be changed are the ones that ModifyConfiguration looks
    // for, so both have to be altered together. Without a first name server DNS_STA says OFF,
    // while DNS1IP is still written.
    const tLanConfig config = GetLanConfiguration();
    return {.text = Element("LanInfo", {{"HOSTNAME", config.hostName},
                                        {"DESC", config.serviceName},
                                        {"GPIB_ADDR", std::to_string(instGpibAddr)},
                                        {"DNS_STA", OnOff(config.nameServer1 != 0)},
                                        {"DNS1IP", AddressToText(config.nameServer1)},
                                        {"IP", AddressToText(config.ip)},
                                        {"SN_MASK", AddressToText(config.subnetMask)},
                                        {"GATEWAY", AddressToText(config.gateway)},
                                        {"GPIB_CTRL", OnOff(PlatformProfile().gpib)},
                                        {"USB_CTRL", OnOff(PlatformProfile().usbDevice)},
                                        {"LAN_CTRL", OnOff(PlatformProfile().lan)},
                                        {"AUTO_IP_STA", OnOff(config.isAutomatic)},
                                        {"MDNS_STA", OnOff(config.isMdnsOn)},
                                        {"MDNS_DESC", config.mdnsServiceName},
                                        {"PWD", ""}})};
}

// Elements that say "nc" stay as they are.
tWebAnswer ModifyConfiguration(const tWebRequest& request) {
    pugi::xml_document document;
    // Only text that can't be parsed is refused. If the LanInfo element is missing, the library
    // returns an empty node, in which no child is found, and no value changes.
    if (!document.load_buffer(request.text.data(), request.text.size())) return {.result = 1};
    const auto take = [&, info = document.child("LanInfo")](const char* name, auto set) {
        const pugi::xml_node element = info.child(name);
        // A missing element is skipped just as one with "nc" is. An element that is there but
        // empty isn't skipped: its empty text is passed on as the new value.
        if (const std::string value = element.text().get(); element && value != "nc") set(value);
    };
    // Makes the function that sets one address. Text that isn't an address leaves the control as
    // it was, and the other elements are still taken.
    const auto to = [](cUi32Ctrl& address) {
        return [&address](const std::string& value) {
            if (const auto number = TextToAddress(value)) address.Set(*number, quiet);
        };
    };
    // Only "ON" in capitals switches on; any other text that arrives here switches off.
    const auto toState = [](cEnumCtrl<eState>& state) {
        return [&state](const std::string& value) { state.Set(value == "ON" ? eState::on : eState::off, quiet); };
    };
    take("HOSTNAME", [](const std::string& value) { hostName.Set(value, quiet); });
    take("GPIB_ADDR", [](const std::string& value) { instGpibAddr.Set(std::atoi(value.c_str()), quiet); });
    take("DNS1IP", to(dns1Ip));
    take("IP", to(ip));
    take("SN_MASK", to(subnetMask));
    take("GATEWAY", to(gatewayIp));
    take("AUTO_IP_STA", toState(autoNetworkConfig));
    take("MDNS_STA", toState(mdnsState));
    take("MDNS_DESC", [](const std::string& value) { mdnsDescription.Set(value, quiet); });
    take("PWD", [](const std::string& value) { lanPassword.Set(value, quiet); });
    // Has to come last, when all the controls above hold their new values.
    configLan.Set();
    return {};
}

// 0 and 1 switch the identification off and on and get no answer, so the peer mustn't wait for
// one. From 2 on the request only asks for the state, and that is answered.
tWebAnswer Identify(const tWebRequest& request) {
    if (request.first >= 2) return {.value = lanIdentify ? 1u : 0u};
    lanIdentify.Set(request.first ? eState::on : eState::off, quiet);
    return {.isSent = false};
}

// The peer has to look at the result before the value: 0 is also the number of a picture, and a
// failure has 0 there too.
tWebAnswer Image(const tWebRequest& request) {
    const auto number = StoreScreenPicture(request.first > 0);
    return {.result = number ? 0u : 1u, .value = number.value_or(0)};
}

// Each line holds a name and its value with a bar between them, and the page splits the text at
// these.
tWebAnswer CalibrationReport(const tWebRequest&) {
    std::string text = std::string("Calibration|") + (CalMgr().IsProtected() ? "Protected," : "Unprotected,") +
                       "\nResults|" + GetCalResultText();
    // While the date is 0, both lines that depend on a user calibration are left out.
    if (CalMgr().GetCalDate() != 0) {
        text += "\nUser Cal date|" + GetCalDateText() + "\n&Delta;T since last User Cal|" + GetCalTempDeltaText(false);
    }
    return {.text = text};
}

// Returns the keys, the present value of what a knob turns, and the help text, parted by line
// ends. For a token that isn't a knob's turn, or a knob that turns nothing now, the value is empty
// but its line end stays, so the parts keep their places. As it changes nothing, Run is told not
// to resolve changes.
tWebAnswer PanelHelp(const tWebRequest& request) {
    // Tested before the number is cut to 8 bits; otherwise 256 would pass as token 0.
    if (request.first > HKNB_CURSORS) return {.result = 1, .onlyTells = true};
    const eToken token{static_cast<std::uint8_t>(request.first)};
    const cCtrl* turned = IsKnobTurn(token) ? TurnedBy(token) : nullptr;
    return {.text = KeysOf(token) + "\n" + (turned ? turned->FormatValue() : "") + "\n" + FindHelpText(token),
            .onlyTells = true};
}

// Short commands stand here in full. Where a function returns nothing, the comma runs it first and
// then makes the answer. A result of 0 means yes or done: checkPassword gives 0 when the text sent
// ahead of the request equals the password, and isLanConfigured gives 0 when the LAN is
// configured. networkStatus answers 1 whatever the state.
const cWebCommand commands[] = {
    {scopeInfo, ScopeInfo},
    {lanInfo, LanInfo},
    {identify, Identify},
    {image, Image},
    {calibrationReport, CalibrationReport},
    {modifyConfiguration, ModifyConfiguration},
    {networkStatus, [](const tWebRequest&) { return tWebAnswer{.result = 1}; }},
    {checkPassword,
     [](const tWebRequest& request) { return tWebAnswer{.result = request.text == lanPassword.Get() ? 0u : 1u}; }},
    {web::eRequest::restartRemotePanel,
     [](const tWebRequest&) { return orvista::RestartRemotePanel(), tWebAnswer{.isSent = false}; }},
    {isLanConfigured, [](const tWebRequest&) { return tWebAnswer{.result = IsLanConfigured() ? 0u : 1u}; }},
    {panelHelp, PanelHelp},
    {resetLan, [](const tWebRequest&) { return defaultLan.Set(), tWebAnswer{}; }},
};

}  // namespace
// Returns nothing if there is no picture or it can't be written. The counter needs no lock of its
// own, as CheckSave and Image both run as commands under the action lock.
std::optional<std::uint32_t> StoreScreenPicture(bool onWhite) {
    static std::uint32_t next = 0;
    // Counted on even if the picture fails afterwards. The first ten calls get 0 to 9, and the
    // eleventh gets 0 again and replaces the oldest file.
    const std::uint32_t number = next++ % 10;
    const std::string picture = GetScreenImage({.onWhite = onWhite});
    const std::string path = "\\Temp\\image" + std::to_string(number) + ".png";
    if (picture.empty() || !WriteWholeFile(path, picture)) return {};
    return number;
}

}  // namespace orvista
