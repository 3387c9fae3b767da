#include "remote/commands/capabilities.h"

#include <strings.h>

#include <cstdio>

#include "runtime/lan/lan_configuration.h"
#include "runtime/lan/network_address.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/calibration/calibration_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/lan/lan_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_mode.h"

namespace orvista {
namespace {

using namespace ctrl;

std::string Number(double value) {
    char text[32];
    std::snprintf(text, sizeof text, "%g", value);
    return text;
}
template <class Control>
std::string Maximum(const Control& control) {
    return Number(control.GetLimits().max);
}
template <class Control>
std::string Minimum(const Control& control) {
    return Number(control.GetLimits().min);
}

// "SPI,CAN": those whose condition holds.
struct tFeature {
    const char* name;
    bool isThere = true;
};
std::string List(std::initializer_list<tFeature> features) {
    std::string text;
    for (const tFeature& feature : features) {
        if (feature.isThere) text += (text.empty() ? "" : ",") + std::string(feature.name);
    }
    return text;
}

bool HasTrigger(eTrigMode mode) {
    return GetTrigModes().IsMember(mode);
}

struct tCapability {
    const char* key;
    std::string (*value)();
};

constexpr tCapability capabilities[] = {
    {"ACQ:FEAT", [] { return std::string("RTIM,ETIM,PEAK,HIRE,INT,THR"); }},
    {"ANAL:FEAT", [] { return std::string(); }},
    {"CHAN:FEAT",
     [] {
         return List({{"PSK,PROT,ONEM,BWL"}, {"FIFT", chanImpedance[0].Offered().IsMember(eImpedance::fiftyOhm)}});
     }},
    {"CHAN:BAND", [] { return Number(PlatformProfile().bandwidthMHz * 1e6); }},
    {"CHAN:BWL", [] { return Number(25e6); }},
    {"CHAN:OFFS:MAX", [] { return Maximum(chanOffset[0]); }},
    {"CHAN:OFFS:MIN", [] { return Minimum(chanOffset[0]); }},
    {"CHAN:SCAL:MAX", [] { return Maximum(chanScale[0]); }},
    {"CHAN:SCAL:MIN", [] { return Minimum(chanScale[0]); }},
    {"COUN:CHAN", [] { return std::to_string(PlatformProfile().analogChannels); }},
    {"COUN:FUNC", [] { return std::string("2"); }},
    {"COUN:MEM", [] { return std::string("10"); }},
    {"COUN:POD", [] { return std::to_string(PlatformProfile().digitalChannels / 8); }},
    {"IO:LAN:STAT:NETB", [] { return std::string("Off"); }},
    {"IO:LAN:ADDR:IP", [] { return AddressToText(GetLanConfiguration().ip); }},
    {"IO:LAN:ADDR:MAC", MacAddress},
    {"IO:LAN:NAME:DOM", [] { return GetLanConfiguration().domainName; }},
    {"IO:LAN:NAME:HOST", [] { return GetLanHostNameText(GetLanConfiguration(), true); }},
    {"LANG", [] { return std::string("VOSK"); }},
    {"POD:SIZE", [] { return std::string(PlatformProfile().HasDigitalChannels() ? "8" : "0"); }},
    {"RPAN:FEAT",
     [] {
         return List({{"REF_CLK", acqRefSignalMode.Offered().IsMember(eAcqRefSignalMode::input)},
                      {"CAL_OUT", auxOutput.Offered().IsMember(eAuxOutSel::triggerOutput)}});
     }},
    {"SDEC:FEAT",
     [] {
         return List({{"SER", serialDecodeMode != eSerialDecodeMode::off}, {"IIC,SPI,CAN,LIN"}});
     }},
    {"STAT:FEAT", [] { return std::string("HWER"); }},
    {"TIM:SCAL:MAX", [] { return Maximum(mainScale); }},
    {"TIM:SCAL:MIN", [] { return Minimum(mainScale); }},
    {"TIM:POS:MAX", [] { return Maximum(mainDelay); }},
    {"TIM:POS:MIN", [] { return Minimum(mainDelay); }},
    {"TRIG:FEAT",
     [] {
         return List({{"COUP,EXT,AUX"},
                      {"CAN_PATT", canTrig.Offered().IsMember(CanTrigger::idAndData)},
                      {"LIN_ID", linTrig.Offered().IsMember(LinTrigger::id)}});
     }},
    {"TRIG:MOD",
     [] {
         return List({{"EDGE,DUR,GLIT,PATT,TV"},
                      {"SEQ", HasTrigger(eTrigMode::sequence)},
                      {"CAN,IIC,LIN,SPI"},
                      {"USB", HasTrigger(eTrigMode::usb)},
                      {"NthEDGE", HasTrigger(eTrigMode::nthEdge)}});
     }},
    {"WAV:FEAT", [] { return std::string("DEC,MODE"); }},
};

}  // namespace

std::optional<std::string> CapabilityOf(std::string_view key) {
    const std::string wanted(key);
    for (const tCapability& capability : capabilities) {
        if (strcasecmp(wanted.c_str(), capability.key) == 0) return capability.value();
    }
    return std::nullopt;
}

}  // namespace orvista
