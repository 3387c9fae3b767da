// Where the instrument can be reached, and how it stands in the network: two panels of the I/O menu.

#include "ui/readouts/lan_panels.h"

#include <atomic>
#include <initializer_list>
#include <utility>
#include <vector>

#include "runtime/lan/lan_configuration.h"
#include "runtime/lan/network_address.h"
#include "runtime/platform_profile.h"
#include "settings/lan/lan_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/menus/menu_numbers.h"
#include "ui/messages/message_box.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;

enum class ePanel { none, overview, configuration };
std::atomic<ePanel> shown = ePanel::none;

// --- Words

std::string Title(const std::string& text) {
    return "\033fg" + text + "\033fd\n";
}

std::string StatusWord() {
    switch (lanStatus) {
        case eLanStatus::down:
            return "not configured";
        case eLanStatus::configuring:
            return "working";
        case eLanStatus::disconnected:
            return "cable disconnected";
        case eLanStatus::configError:
            return "LAN failure";
        case eLanStatus::addressConflict:
            return "duplicate ip address";
        case eLanStatus::leaseRenewFailed:
            return "dhcp renewal failed";
        case eLanStatus::configured:
        case eLanStatus::hostNameValid:
            return "configured";
        default:
            return "";
    }
}

std::string OrEmpty(std::uint32_t address) {
    return address ? AddressToText(address) : std::string();
}

// Names and values in two columns.
class cTable {
public:
    explicit cTable(std::vector<std::string> names) : mColumn(columnBehind(names) + tabWidth) {}
    std::string Line(const std::string& name, const std::string& value) const {
        return "\t" + filledUp(name, mColumn) + value + "\n";
    }

private:
    int mColumn;
};

// --- Panels

std::string ComposeIoOverview() {
    const cTable table({"Address:", "Control Ports:", "VISA address:", "Status:", "IP:", "Host name:", "Domain name:"});
    const tPlatformProfile& profile = PlatformProfile();
    const tLanConfig config = GetLanConfiguration();
    std::string text = Title("I/O Overview");
    text +=
        table.Line("Control Ports:", std::string(profile.gpib ? "GPIB, " : "") + "USB" + (profile.lan ? ", LAN" : "")) +
        "\n";
    if (profile.gpib) text += Title("GPIB:") + table.Line("Address:", instGpibAddr.FormatValue()) + "\n";
    text += Title("USB:") + table.Line("VISA address:", "") + "\n";  // nobody answers there
    if (profile.lan) {
        text += Title("LAN:") + table.Line("Status:", StatusWord()) + table.Line("IP:", OrEmpty(config.ip)) +
                table.Line("Host name:", GetLanHostNameText(config, true)) + table.Line("Domain name:", config.domainName) +
                table.Line("VISA address:", LanVisaAddress(config)) + "\n";
    }
    return text + "Web page: " + PageAddress(config);
}

std::string ComposeLanConfig() {
    const tLanConfig config = GetLanConfiguration();
    const auto onOff = [](bool isOn) { return isOn ? "On" : "Off"; };
    const char* const mode = config.ip == 0 ? "Not configured" : config.isAutomatic ? "Automatic" : "Manual";
    const std::vector<std::pair<std::string, std::string>> groups[] = {
        {{"MAC address:", config.macAddress}},
        {{"Config mode:", mode},
         {"Dynamic DNS:", onOff(false)},
         {"Multicast DNS:", onOff(mdnsState == eState::on)},
         {"NetBIOS:", onOff(false)}},
        {{"IP:", OrEmpty(config.ip)},
         {"Subnet mask:", OrEmpty(config.subnetMask)},
         {"Gateway:", OrEmpty(config.gateway)},
         {"DNS:", OrEmpty(config.nameServer1)}},
        {{"Host name:", GetLanHostNameText(config, true)}, {"Domain name:", config.domainName}},
        {{"IPv6 Global Address:", config.ipv6Global},
         {"IPv6 Local Address:", config.ipv6Local},
         {"IPv6 Gateway:", config.ipv6Gateway}}};
    std::vector<std::string> names;
    for (const auto& group : groups)
        for (const auto& [name, value] : group) names.push_back(name);
    const cTable table(names);
    std::string text = Title("Current LAN Configuration");
    for (const auto& group : groups) {
        text += "\n";
        for (const auto& [name, value] : group) text += table.Line(name, value);
    }
    text.pop_back();
    return text;
}

// --- The view

// Leaving the menu closes the panel.
bool IsShown() {
    if (menu != menus::io) shown = ePanel::none;
    return shown != ePanel::none;
}
const cRule isShown = rules::When(IsShown, {&menu});

tMessageBox Box() {
    return tMessageBox(shown == ePanel::overview ? ComposeIoOverview() : ComposeLanConfig(), kGraticule.width());
}
Rect Place(const View&) {
    return Box().FitInto({layout::messageLine.left, layout::messageLine.right, layout::messageLine.bottom, 21},
                         Align::centre);
}
void Draw(View& view) {
    Box().Draw(view.area);
}

View panel{.place = Place,
           .layer = eLayer::popUp,
           .rule = &isShown,
           .draw = Draw,
           .reads = {&lanStatus, &ip_publish, &hostName, &domainName, &mdnsState, &mdnsDescription, &instGpibAddr}};
const cViewList views{&panel};

void Toggle(ePanel wanted) {
    shown = shown == wanted ? ePanel::none : wanted;
    smUpdateView(panel);
}

}  // namespace

void toggleIoOverview(const Binding&) {
    Toggle(ePanel::overview);
}
void toggleLanConfig(const Binding&) {
    Toggle(ePanel::configuration);
}

}  // namespace orvista
