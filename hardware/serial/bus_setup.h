#pragma once

// What the settings ask of the serial buses: one record for each, with a block for each protocol, of which the bus's
// own one counts. The fields are named like the settings whose values they carry. Times are in seconds, rates in bits
// per second. Patterns have a character for each bit, 0, 1 or X (any), in the order of the wire unless told otherwise;
// they may be longer than what counts of them.

#include <array>
#include <string>

#include "controls/enumerations/bit_order.h"
#include "controls/enumerations/bit_rate.h"
#include "controls/enumerations/qualifier_type.h"
#include "controls/enumerations/serial_a429.h"
#include "controls/enumerations/serial_bus.h"
#include "controls/enumerations/serial_can_lin.h"
#include "controls/enumerations/serial_flexray.h"
#include "controls/enumerations/serial_i2c_spi.h"
#include "controls/enumerations/serial_i2s.h"
#include "controls/enumerations/serial_m1553.h"
#include "controls/enumerations/serial_uart.h"
#include "controls/enumerations/slope.h"
#include "controls/signal_sources.h"

namespace orvista {

struct tBusSignal {
    eChanId source = eChanId::none;
    bool inverted = false;  // the channel shows it turned over

    friend bool operator==(const tBusSignal&, const tBusSignal&) = default;
};

constexpr int anyValue = -1;  // of an address, an identifier or a byte

struct tI2cBus {
    tBusSignal clock, data;
    SerialI2CTrigType trigger = SerialI2CTrigType::start;
    int address = anyValue, firstData = anyValue, secondData = anyValue;
    QualifierType dataQualifier = QualifierType::equal;
};

struct tSpiBus {
    SpiFrameType frame = SpiFrameType::notChipSelect;
    tBusSignal clock, mosi, miso, chipSelect;
    eSpiTrigOrSearchType trigger = eSpiTrigOrSearchType::mosi;
    eSlope clockSlope = eSlope::positive;
    eBitOrder bitOrder = eBitOrder::msbFirst;
    double timeout = 1e-6;  // of the clock: ends a frame
    int wordSize = 8;
    int dataLength = 8;  // of the pattern, in bits; both are those of the line that triggers
    std::string data;
};

struct tCanBus {
    SerialSignal signal = SerialSignal::canLowMinusHigh;
    tBusSignal source;
    CanTrigger trigger = CanTrigger::startOfFrame;
    int bitRate = 125000;
    SampleLocation samplePoint = SampleLocation::percent75;
    int idLength = 11;
    std::string id;  // lowest bit first
    int dataBytes = 4;
    std::string data;
};

struct tLinBus {
    tBusSignal source;
    LinTrigger trigger = LinTrigger::sync;
    int bitRate = 19200;
    LinStandard standard = LinStandard::lin1_3;
    SyncBreakLengthSelect syncBreak = SyncBreakLengthSelect::atLeast13;
    SampleLocation samplePoint = SampleLocation::percent60;
    int frameId = anyValue;
    int dataBytes = 4;
    std::string data;
};

struct tFlexRayBus {
    tBusSignal source;
    BitRateSelect bitRate = BitRateSelect::b10M;  // 2.5, 5 or 10 Mb/s
    eFrayChan channel = eFrayChan::a;
    eFrayTrigger trigger = eFrayTrigger::frame;
    eFrayError error = eFrayError::all;
    eFrayFrame frameType = eFrayFrame::all;
    int cycleBase = anyValue, cycleRepetition = 1;
    int slotId = anyValue;
    eFrayEvent event = eFrayEvent::wakeUp;
    int bssSlot = 0;  // 0: of any frame
};

struct tUartBus {
    tBusSignal rx, tx;
    int bitRate = 19200;
    UartParity parity = UartParity::none;
    UartPolarity polarity = UartPolarity::idleLow;
    eBitOrder bitOrder = eBitOrder::lsbFirst;
    int dataBits = 8;
    UartTrigger trigger = UartTrigger::rxStart;
    int data = 0;
    QualifierType dataQualifier = QualifierType::equal;
    int burstCount = 0;  // 0: counts no bytes
    double idleTime = 10e-3;
};

struct tI2sBus {
    tBusSignal clock, wordSelect, data;
    int txWordSize = 8, rxWordSize = 8, triggerWordSize = 8;
    eI2sDataAlignment alignment = eI2sDataAlignment::standard;
    eI2sWsPolarity wordSelectPolarity = eI2sWsPolarity::left;
    eSlope clockSlope = eSlope::positive;
    eI2sAudioChan channel = eI2sAudioChan::either;
    eI2sTrigger trigger = eI2sTrigger::equal;
    std::string value, rangeMin, rangeMax;
};

struct tM1553Bus {
    tBusSignal source;
    eM1553Trigger trigger = eM1553Trigger::dataStart;
    int rta = anyValue;
    std::string data;  // 11 bits behind the address
};

struct tA429Bus {
    tBusSignal source;
    eA429SigType signal = eA429SigType::differential;
    int bitRate = 100000;
    eA429Format format = eA429Format::labelSdiDataSsm;
    eA429Trigger trigger = eA429Trigger::wordStart;
    int label = anyValue, labelMin = 0, labelMax = 255;
    std::string data, ssm, sdi;
};

struct tSerialBusConfig {
    bool decodes = false;
    bool triggers = false;
    eSerialDecodeMode mode = eSerialDecodeMode::off;  // off, too, when it does neither

    tI2cBus i2c;
    tSpiBus spi;
    tCanBus can;
    tLinBus lin;
    tFlexRayBus flexRay;
    tUartBus uart;
    tI2sBus i2s;
    tM1553Bus m1553;
    tA429Bus a429;
};

using tSerialBusConfigs = std::array<tSerialBusConfig, serialBusSlots>;

}  // namespace orvista
