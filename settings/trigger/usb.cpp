/*
 * Sets up the trigger on USB packets and bus states. One limits routine serves both data lines and
 * keeps them to channels that this model has and no two-level bus holds; it depends on the trigger
 * mode because a bus that triggers holds its channels too. The row at the end passes the sources
 * to the common trigger routines and the conditions to the driver's record.
 */
#include "runtime/platform_profile.h"
#include "settings/serial/protocols.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_sources.h"
#include "settings/trigger/trigger_types.h"

namespace orvista::ctrl {

namespace {

// The external input helps out where there are no digital ones.
void AdjUsbSrc(cCtrl& control) {
    auto& source = static_cast<cEnumCtrl<eChanId>&>(control);
    const cSourceSet sources = OnThisModel(
        PlatformProfile().HasDigitalChannels() ? kTriggerSources : kAnalogSources | cSourceSet{eChanId::ext});
    source.OfferOnly(sources);
    source.AllowOnly(sources - BusLevelSources());
    // Only D- gives way: with D+ on ch1, D- can't take ch1. usbDnSrc depends on usbDpSrc for this;
    // a ban the other way as well would make each depend on the other.
    if (&source == &usbDnSrc) source.Forbid(usbDpSrc);
}

}  // namespace

// clang-format off
cEnumCtrl<BitRateSelect> usbBitRate({
    .group = Group::trig, .index = 67, .name = "usbBitRate", .label = "USB Baud", .initial = BitRateSelect::b12M,
    .allowed = {BitRateSelect::b1_5M, BitRateSelect::b12M},
});
cEnumCtrl<UsbTrigger> usbTrig({
    .group = Group::trig, .index = 68, .name = "usbTrig", .label = "USB Trigger",
    .initial = UsbTrigger::startOfPacket,
    .allowed = {UsbTrigger::startOfPacket, UsbTrigger::endOfPacket, UsbTrigger::resetComplete, UsbTrigger::suspend,
                UsbTrigger::exitSuspend},
});
cEnumCtrl<eChanId> usbDpSrc({
    .group = Group::trig, .index = 69, .name = "usbDpSrc", .label = "USB D+ Source", .initial = eChanId::ch1,
    .allowed = kBusSignals, .mayBeEmpty = true,
    .dependsOn = {&busSignals, &trigMode},
    .adjustLimits = AdjUsbSrc,
});
cEnumCtrl<eChanId> usbDnSrc({
    .group = Group::trig, .index = 70, .name = "usbDnSrc", .label = "USB D- Source", .initial = eChanId::ch2,
    .allowed = kBusSignals, .mayBeEmpty = true,
    .dependsOn = {&usbDpSrc, &busSignals, &trigMode},
    .adjustLimits = AdjUsbSrc,
});

const cTriggerTypes usbType({
    {eTrigMode::usb,
     {.signs = {'*'}, .lines = {{&usbDpSrc, nullptr, "D+"}, {&usbDnSrc, nullptr, "D-"}}, .busesBeside = 0,
      .conditions = {{&tTrigSetup::usbTrig, usbTrig}, {&tTrigSetup::usbBitRate, usbBitRate},
                    {&tTrigSetup::usbDpSrc, usbDpSrc}, {&tTrigSetup::usbDnSrc, usbDnSrc}}}},
});
// clang-format on

}  // namespace orvista::ctrl
