// Where the instrument can be reached, and how it stands in the network: two panels of the I/O menu.

#include "ui/readouts/lan_panels.h"

#include <atomic>
#include <initializer_list>
#include <string>
#include <vector>

#include "controls/menu_texts/common.h"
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

// Box() takes whatever isn't overview for the configuration, so none must have been ruled out by
// IsShown before a text is composed.
enum class ePanel { none, overview, configuration };
std::atomic<ePanel> shown = ePanel::none;

// --- Words

std::string Title(const tMenuText& text) {
    // The newline belongs to the title, so the lines that follow begin on their own line. Without
    // it the first row of a block would run on behind its title.
    return "\033fg" + MenuText(text) + "\033fd\n";
}

// Two states share the word "configured". A state that isn't listed gives an empty text, and the
// Status row then keeps its name with nothing behind it.
tMenuText StatusWord() {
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

// Address 0 stands for none. The row stays in the table with an empty value instead of showing a
// row of zeros.
std::string OrEmpty(std::uint32_t address) {
    return address ? AddressToText(address) : std::string();
}

// Names and values in two columns; one without a name is an empty line.
struct tLine {
    // A line is one of three things: a title, a name with its value, or empty. Table() looks at
    // the title first, so a name or value beside a title isn't written.
    tMenuText name{};
    std::string value{};
    tMenuText title{};  // instead: the lines below it belong together
};
std::string Name(const tLine& line) {
    return MenuText(line.name) + ":";
}
// Goes over the lines twice. The first pass collects the names to find one column behind the
// widest, and the second writes the rows, so the values line up across blocks with different
// titles. Titles and empty lines have no name and add just ":" to the measuring, too short to push
// the column out.
std::string Table(const std::vector<tLine>& lines) {
    std::vector<std::string> names;
    for (const tLine& line : lines) names.push_back(Name(line));
    const int column = ColumnBehind(names) + tabWidth;
    std::string text;
    for (const tLine& line : lines) {
        if (*line.title.text) {
            text += Title(line.title);
            continue;
        }
        // The name is filled up to the common column before the value follows. A line without a
        // name skips this and leaves its newline alone, which makes the gap between two blocks.
        if (*line.name.text) text += "\t" + FilledUp(Name(line), column) + line.value;
        text += "\n";
    }
    return text;
}

// --- Panels

std::string ComposeIoOverview() {
    const tPlatformProfile& profile = PlatformProfile();
    // Taken once, so that the address, names and VISA address in the text come from the same
    // configuration.
    const tLanConfig config = GetLanConfiguration();
    // USB is named in each case, the other two as the profile has them: with both this reads
    // "GPIB, USB, LAN", with neither just "USB".
    std::vector<tLine> lines{
        {"Control Ports", std::string(profile.gpib ? "GPIB, " : "") + "USB" + (profile.lan ? ", LAN" : "")}, {}};
    // Appends a block at the end. Blocks close with an empty tLine, which keeps a gap before the
    // next title or the web page line.
    const auto add = [&](std::initializer_list<tLine> more) { lines.insert(lines.end(), more); };
    if (profile.gpib) add({{.title = "GPIB:"}, {"Address", instGpibAddr.FormatValue()}, {}});
    add({{.title = "USB:"}, {"VISA address", ""}, {}});  // nobody answers there
    if (profile.lan)
        add({{.title = "LAN:"},
             {"Status", MenuText(StatusWord())},
             {"IP", OrEmpty(config.ip)},
             {"Host name", GetLanHostNameText(config, true)},
             {"Domain name", config.domainName},
             {"VISA address", LanVisaAddress(config)},
             {}});
    return Title("I/O Overview") + Table(lines) + MenuText("Web page") + ": " + PageAddress(config);
}

std::string ComposeLanConfig() {
    const tLanConfig config = GetLanConfiguration();
    const auto onOff = [](bool isOn) { return MenuText(isOn ? text::on : text::off); };
    // The address is asked first: an automatic configuration that has no address yet reads "Not
    // configured", not "Automatic".
    const tMenuText mode = config.ip == 0 ? "Not configured" : config.isAutomatic ? "Automatic" : "Manual";
    // Of the three on/off rows just Multicast DNS follows a control. Dynamic DNS and NetBIOS are
    // written as off whatever the settings are.
    std::string text = Table({{.title = "Current LAN Configuration"},
                              {},
                              {"MAC address", config.macAddress},
                              {},
                              {"Config mode", MenuText(mode)},
                              {"Dynamic DNS", onOff(false)},
                              {"Multicast DNS", onOff(mdnsState == eState::on)},
                              {"NetBIOS", onOff(false)},
                              {},
                              {"IP", OrEmpty(config.ip)},
                              {"Subnet mask", OrEmpty(config.subnetMask)},
                              {"Gateway", OrEmpty(config.gateway)},
                              {"DNS", OrEmpty(config.nameServer1)},
                              {},
                              {"Host name", GetLanHostNameText(config, true)},
                              {"Domain name", config.domainName},
                              {},
                              {"IPv6 Global Address", config.ipv6Global},
                              {"IPv6 Local Address", config.ipv6Local},
                              {"IPv6 Gateway", config.ipv6Gateway}});
    // Table() ends its last row with a newline too, which would add an empty line to the box. The
    // table has fixed rows, so there is a character to take away.
    text.pop_back();
    return text;
}

// --- The view

// Leaving the menu closes the panel.
bool IsShown() {
    // The rule changes the state it asks about. Without this reset the panel would still be chosen
    // when the user comes back to the I/O menu, and would open again by itself.
    if (menu != menus::io) shown = ePanel::none;
    return shown != ePanel::none;
}
const cRule isShown = rules::When(IsShown, {&menu});

// Composes the text anew at each call. Place() and Draw() both come here, so that the size and the
// drawing follow the same text and the same greatest width.
tMessageBox Box() {
    return tMessageBox(shown == ePanel::overview ? ComposeIoOverview() : ComposeLanConfig(), kGraticule.Width());
}
Rect Place(const View&) {
    return Box().FitInto({layout::messageLine.left, layout::messageLine.right, layout::messageLine.bottom, 21},
                         Align::centre);
}
void Draw(View& view) {
    Box().Draw(view.area);
}

// The list under reads names the controls from which the two texts are made. When a row with
// another control is added to either panel, that control belongs here as well.
View panel{.place = Place,
           .layer = eLayer::popUp,
           .rule = &isShown,
           .draw = Draw,
           .reads = {&lanStatus, &ip_publish, &hostName, &domainName, &mdnsState, &mdnsDescription, &instGpibAddr}};
const cViewList views{&panel};

// The key of the open panel closes it; the other key changes over at once, without a step in which
// none is shown. The variable isn't a control and the rule names just the menu, so the view has to
// be told of the change here.
void Toggle(ePanel wanted) {
    shown = shown == wanted ? ePanel::none : wanted;
    SmUpdateView(panel);
}

}  // namespace

void ToggleIoOverview(const Binding&) {
    Toggle(ePanel::overview);
}
void ToggleLanConfig(const Binding&) {
    Toggle(ePanel::configuration);
}

}  // namespace orvista
