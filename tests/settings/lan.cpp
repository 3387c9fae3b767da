/*
 * Checks the rules for subnet masks and host names directly, then edits addresses through the
 * settings of a running instrument. Entered values stay apart from the configuration in use until
 * an action applies them, so the last test compares both after each stage.
 */
#include "runtime/lan/lan_configuration.h"
#include "runtime/lan/network_address.h"
#include "settings/lan/address_entry.h"
#include "settings/lan/lan_actions.h"
#include "tests/settings/instrument.h"

using namespace orvista;
using namespace ctrl;

TEST_CASE("A subnet mask stays one, whichever of its numbers is entered") {
    const struct {
        const char* entered;
        int octet;
        const char* mask;
    } cases[] = {
        {"255.255.7.0", 2, "255.255.255.0"},
        {"255.255.100.0", 2, "255.255.255.0"},
        {"255.240.255.0", 1, "255.240.0.0"},
        {"0.255.255.0", 3, "255.255.255.0"},
        {"0.255.255.0", 0, "0.0.0.0"},
        {"255.255.0.128", 3, "255.255.255.128"},
        {"255.255.255.254", 3, "255.255.255.254"},
        {"240.0.0.0", 1, "240.0.0.0"},
        {"128.192.0.0", 1, "255.192.0.0"},
    };
    for (const auto& each : cases) {
        CAPTURE(each.entered);
        CHECK(AddressToText(CoerceSubnetMask(TextToAddress(each.entered).value(), each.octet)) == each.mask);
    }
}

TEST_CASE("A host name begins with a letter and doesn't end with a hyphen") {
    // The empty name is accepted too.
    for (const char* name : {"scope", "scope-2", "s", "orvista-12345678", ""}) CHECK(IsValidHostName(name));
    for (const char* name : {"2scope", "-scope", "scope-", "-"}) CHECK_FALSE(IsValidHostName(name));
}

TEST_CASE("Addresses are edited number by number, and nothing counts before it is applied") {
    tInstrument instrument;
    // Each step is resolved before the next, since the address chosen decides which numbers there
    // are to select, and the number selected decides where the value goes.
    const auto turn = [](eIpSelect address, int octet, int value) {
        ipSelect.Set(address);
        ResolveCtrlSys();
        ipFieldSelect.Set(octet);
        ResolveCtrlSys();
        ipFieldValue.Set(value);
        ResolveCtrlSys();
    };
    const std::uint32_t used = GetLanConfiguration().ip;
    // While the network is configured automatically, the address can't be chosen for editing.
    CHECK_FALSE(ipSelect.Allows(eIpSelect::ip));
    autoNetworkConfig.Set(eState::off);
    ResolveCtrlSys();
    ip.Set(*TextToAddress("10.1.2.3"));
    subnetMask.Set(*TextToAddress("255.255.255.0"));
    turn(eIpSelect::ip, 3, 77);
    // The mask rule applies here as well: 240 as number 1 clears the 255 after it.
    turn(eIpSelect::subnetMask, 1, 240);
    CHECK(AddressToText(ip) == "10.1.2.77");
    CHECK(AddressToText(subnetMask) == "255.240.0.0");
    ip.Set(*TextToAddress("10.9.8.7"));  // as a whole: the softkeys show its numbers
    turn(eIpSelect::ip, 1, 9);
    CHECK(AddressToText(ip) == "10.9.8.7");
    CHECK(GetLanConfiguration().ip == used);

    // The instrument doesn't answer there: it says so, and what was entered stays.
    instrument.messages.clear();
    configLan.Set();
    ResolveChanges(false);
    CHECK(instrument.messages == std::vector{eMessage::notAvailable});
    CHECK(AddressToText(ip) == "10.9.8.7");
    // A refused configuration leaves the one in use as it was, although autoNetworkConfig is off
    // by now.
    CHECK(GetLanConfiguration().isAutomatic);

    hostName.Set(" ");  // refused
    ResolveCtrlSys();
    CHECK(hostName.Get() == DefaultHostName());
    hostName.Set("my-scope");
    // Unlike the refused attempt above, this does change the configuration in use: isAutomatic
    // goes from true to false.
    defaultLan.Set();
    ResolveChanges(false);
    CHECK(ip == used);
    CHECK(hostName.Get() == DefaultHostName());
    CHECK_FALSE(GetLanConfiguration().isAutomatic);
    CHECK_FALSE(GetLanConfiguration().isMdnsOn);
}
