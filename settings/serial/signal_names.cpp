#include "settings/serial/signal_names.h"

#include <initializer_list>

#include "runtime/platform_profile.h"
#include "settings/serial/serial_controls.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista::ctrl {

namespace {

struct tSignalName {
    eChanId source;
    const char* name;
};

std::string NameIn(std::initializer_list<tSignalName> names, eChanId source) {
    for (const tSignalName& each : names)
        if (each.source == source) return each.name;
    return "";
}

const char* NameOf(SerialSignal signal) {
    constexpr const char* names[] = {"CAN_H", "CAN_L", "RX", "TX", "CAN_L-H", "CAN_H-L", "LIN"};
    return names[int(signal)];
}

std::string NameOnBus(int bus, eChanId source) {
    switch (serialDecodeMode.Get(bus)) {
        case eSerialDecodeMode::i2c:
            return NameIn({{i2cClkSrc.Get(bus), "SCL"}, {i2cDataSrc.Get(bus), "SDA"}}, source);
        case eSerialDecodeMode::spi: {
            const SpiFrameType frame = spiFrame.Get(bus);
            const char* select = frame == SpiFrameType::notChipSelect ? "~CS"
                                 : frame == SpiFrameType::chipSelect  ? "CS"
                                                                      : "";
            return NameIn({{spiClkSrc.Get(bus), "CLK"},
                           {spiMosiSrc.Get(bus), "MOSI"},
                           {spiMisoSrc.Get(bus), "MISO"},
                           {spiFrameSrc.Get(bus), select}},
                          source);
        }
        case eSerialDecodeMode::can:
            return NameIn({{canSrc.Get(bus), NameOf(canSignal.Get(bus))}}, source);
        case eSerialDecodeMode::lin:
            return NameIn({{linSrc.Get(bus), NameOf(linSignal.Get(bus))}}, source);
        case eSerialDecodeMode::flexRay:
            return NameIn({{frayEventSrc.Get(bus), "Flex"}}, source);
        case eSerialDecodeMode::uart:
            return NameIn({{uartRxSrc.Get(bus), "RX"}, {uartTxSrc.Get(bus), "TX"}}, source);
        case eSerialDecodeMode::i2s:
            return NameIn({{i2sSclkSrc.Get(bus), "SCLK"}, {i2sWsSrc.Get(bus), "WS"}, {i2sSdataSrc.Get(bus), "SDATA"}},
                          source);
        case eSerialDecodeMode::m1553:
            return NameIn({{m1553InputLow.Get(bus), "1553_"}}, source);
        case eSerialDecodeMode::a429:
            return NameIn({{a429Src.Get(bus), "429_"}}, source);
        case eSerialDecodeMode::off:
            break;
    }
    return "";
}

}  // namespace

std::string getSerialSignalName(eChanId source) {
    if (trigMode == eTrigMode::setupHold) return NameIn({{setupHoldClkSrc, "CLK"}, {setupHoldDataSrc, "DATA"}}, source);
    if (trigMode == eTrigMode::usb) return NameIn({{usbDpSrc, "D+"}, {usbDnSrc, "D-"}}, source);
    for (int bus = 0; serialDecodeMasterState && bus < PlatformProfile().serialBuses; ++bus) {
        if (serialDecodeState.Get(bus) != eState::on) continue;
        const std::string name = NameOnBus(bus, source);
        if (!name.empty()) return name + std::to_string(bus + 1);
    }
    return "";
}

}  // namespace orvista::ctrl
