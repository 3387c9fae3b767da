// The addresses, as they are and as they are being edited, and the entry of their four numbers.
#include "settings/lan/address_entry.h"

#include <algorithm>
#include <array>

#include "runtime/lan/lan_configuration.h"
#include "runtime/lan/network_address.h"

namespace orvista::ctrl {

namespace {

constexpr Limits anyAddress{0, 0xFFFFFFFF, 1};
constexpr unsigned address = notRecalled | noLimitMessage;

constexpr std::uint32_t Dotted(int a, int b, int c, int d) {
    return std::uint32_t(a) | std::uint32_t(b) << 8 | std::uint32_t(c) << 16 | std::uint32_t(d) << 24;
}

// The octets whose ones all stand on the left. They must stay in ascending order for the binary
// searches.
constexpr int maskOctets[] = {0, 128, 192, 224, 240, 248, 252, 254, 255};

// The knob goes from one that a mask can have to the next.
int NextMaskOctet(int from, int to) {
    // Finds the first mask octet that isn't below the wanted one; there is one, as the field ends
    // at 255. Upwards it is taken: 248 to 249 gives 252. Downwards, the one before it is taken
    // unless it matches: 248 to 247 gives 240.
    const auto next = std::ranges::lower_bound(maskOctets, to);
    return to > from || *next == to ? *next : *std::prev(next);
}

void AdjIpSelect(cCtrl&) {
    ipSelect.AllowAll();
    // An entry that has no address control is forbidden too, since IsIpSelectAllowed asks for one.
    for (const tEnumEntry& entry : ipSelectValues)
        if (!IsIpSelectAllowed(eIpSelect(entry.value))) ipSelect.Forbid(eIpSelect(entry.value));
}

// Sets the field with byPartner, so that EffIpFieldValue takes the number as shown and not as
// entered, and doesn't write it back.
void ShowOctet() {
    if (const cUi32Ctrl* selected = GetIpCtrlOfSelect(ipSelect))
        ipFieldValue.Set(Octet(*selected, ipFieldSelect), byPartner);
}

// Another address starts at its first number. Octet 0 is named outright, so the result doesn't
// rest on the reset of ipFieldSelect having taken effect.
void EffIpSelect(cCtrl&) {
    ipFieldSelect.SetToDefault();
    if (const cUi32Ctrl* selected = GetIpCtrlOfSelect(ipSelect)) ipFieldValue.Set(Octet(*selected, 0), byPartner);
}
void EffIpFieldSelect(cCtrl&) {
    ShowOctet();
}
void EffIpFieldValue(cCtrl&) {
    cUi32Ctrl* selected = GetIpCtrlOfSelect(ipSelect);
    if (!selected || ipFieldValue.Is(byPartner)) return;
    int value = ipFieldValue;
    if (selected == &subnetMask) {
        // The mask's present octet tells which way the knob went. The field is then set again to
        // show the number that was taken.
        value = NextMaskOctet(Octet(subnetMask, ipFieldSelect), value);
        ipFieldValue.Set(value, byPartner);
    }
    // Here byPartner keeps EffAddress from showing the octet once more, and tells ChkSubnetMask
    // that a single octet was edited.
    selected->Set(WithOctet(*selected, ipFieldSelect, value), byPartner);
}
// By its octet or as a whole: both show the same.
void EffAddress(cCtrl& changed) {
    if (&changed == GetIpCtrlOfSelect(ipSelect) && !changed.Is(byPartner)) ShowOctet();
}

eCheck ChkSubnetMask(cCtrl&) {
    const int edited = subnetMask.Is(byPartner) ? ipFieldSelect.Get() : 3;
    subnetMask.Request(CoerceSubnetMask(subnetMask.Requested(), edited));
    return subnetMask.StandardCheck();
}

template <std::uint32_t tLanConfig::*field>
void IniAddress(cCtrl& control) {
    // The cast is unchecked, so this routine may only initialise a cUi32Ctrl.
    static_cast<cUi32Ctrl&>(control).Preset(GetLanConfiguration().*field);
}

}  // namespace

cUi32Ctrl* GetIpCtrlOfSelect(eIpSelect select) {
    // The value of the selection is the index, so the order here has to follow eIpSelect. A value
    // past the end gives null, which callers must check for.
    constexpr std::array addresses{&ip, &subnetMask, &gatewayIp, &dns1Ip};
    const auto index = static_cast<std::size_t>(select);
    return index < addresses.size() ? addresses[index] : nullptr;
}

// The name server is the user's choice in any case, the others come from the network while that is wanted.
bool IsIpSelectAllowed(eIpSelect select) {
    return GetIpCtrlOfSelect(select) && (select == eIpSelect::dns1Ip || autoNetworkConfig == eState::off);
}

std::uint32_t CoerceSubnetMask(std::uint32_t mask, int octet) {
    std::array<int, 4> octets{};
    for (int i = 0; i < 4; ++i) octets[std::size_t(i)] = Octet(mask, i);
    const auto complete = [](int& value) {
        if (!std::ranges::binary_search(maskOctets, value)) value = 255;
    };
    const auto start = octets.begin() + octet;
    complete(*start);
    for (auto next = start + 1; next < octets.end(); ++next) {
        complete(*next);
        if (next[-1] != 255) *next = 0;
    }
    for (auto next = start; next-- != octets.begin();) {
        complete(*next);
        if (next[1] != 0) *next = 255;
    }
    return Dotted(octets[0], octets[1], octets[2], octets[3]);
}

// clang-format off
cEnumCtrl<eIpSelect> ipSelect({
    .group = Group::io, .index = 2, .name = "ipSelect", .label = "IP Select",
    .allowed = {eIpSelect::ip, eIpSelect::subnetMask, eIpSelect::gatewayIp, eIpSelect::dns1Ip}, .mayBeEmpty = true,
    .attributes = notRecalled | recalledAtPowerOn, .dependsOn = {&autoNetworkConfig},
    .adjustLimits = AdjIpSelect, .onChange = EffIpSelect,
});
cI32Ctrl ipFieldSelect({
    .group = Group::io, .index = 3, .name = "ipFieldSelect", .label = "IP Field Select",
    .limits = {0, 3, 1}, .attributes = notRecalled,
    .onChange = EffIpFieldSelect,
});
// NextMaskOctet relies on these limits: above 255 its search would find nothing.
cI32Ctrl ipFieldValue({
    .group = Group::io, .index = 4, .name = "ipFieldValue", .label = "IP Field Value",
    .limits = {0, 255, 1}, .attributes = notRecalled,
    .onChange = EffIpFieldValue,
});
cUi32Ctrl ip({
    .group = Group::io, .index = 5, .name = "ip", .label = "IP", .initial = Dotted(169, 254, 254, 254),
    .limits = anyAddress, .digits = 12, .format = blankUnit, .attributes = address,
    .initialise = IniAddress<&tLanConfig::ip>, .onChange = EffAddress,
});
// The one address with a check of its own, since not every number is a mask.
cUi32Ctrl subnetMask({
    .group = Group::io, .index = 6, .name = "subnetMask", .label = "Subnet Mask", .initial = Dotted(255, 255, 248, 0),
    .limits = anyAddress, .digits = 12, .format = blankUnit, .attributes = address,
    .initialise = IniAddress<&tLanConfig::subnetMask>, .check = ChkSubnetMask, .onChange = EffAddress,
});
cUi32Ctrl gatewayIp({
    .group = Group::io, .index = 7, .name = "gatewayIp", .label = "Gateway IP", .initial = Dotted(169, 254, 254, 254),
    .limits = anyAddress, .digits = 12, .format = blankUnit, .attributes = address,
    .initialise = IniAddress<&tLanConfig::gateway>, .onChange = EffAddress,
});
cUi32Ctrl dns1Ip({
    .group = Group::io, .index = 8, .name = "dns1Ip", .label = "DNS 1 IP",
    .limits = anyAddress, .digits = 12, .format = blankUnit, .attributes = address,
    .initialise = IniAddress<&tLanConfig::nameServer1>, .onChange = EffAddress,
});
cUi32Ctrl ip_publish({  // the address in use; `ip` may be being edited
    .group = Group::io, .index = 20, .name = "ip_publish", .label = "IP Publish",
    .initial = Dotted(169, 254, 254, 254),
    .limits = anyAddress, .digits = 12, .format = blankUnit, .attributes = address,
    .initialise = IniAddress<&tLanConfig::ip>,
});
// clang-format on

}  // namespace orvista::ctrl
