#pragma once

// How the words of the serial buses are to be read. There are two records: the settings write the working one; it is
// copied to the latched one before each arm, by which a finished record is read for as long as it is shown.

#include <array>
#include <optional>

#include "controls/enumerations/bit_order.h"
#include "controls/enumerations/bus_base.h"
#include "controls/enumerations/lister.h"
#include "controls/enumerations/serial_a429.h"
#include "controls/enumerations/serial_bus.h"
#include "controls/enumerations/serial_i2c_spi.h"
#include "controls/enumerations/serial_i2s.h"
#include "hardware/setup/change_records.h"

namespace orvista {

// Where the words of a decoder arrive: which of the ASIC's bus outputs has them, and in which lane they are stored.
struct tDecoderOutput {
    static constexpr int none = 100;          // no decoder
    static constexpr int onlyTriggers = 999;  // one that delivers no words
    int bus = none;
    int lane = 0;

    bool HasWords() const { return bus != none && bus != onlyTriggers; }
    friend bool operator==(const tDecoderOutput&, const tDecoderOutput&) = default;
};

struct tBusDecodeSetup {
    eSerialDecodeMode protocol = eSerialDecodeMode::off;  // also of a bus that only triggers

    eAddrModeSelect i2cAddress = eAddrModeSelect::bits7;
    int spiWordSize = 8;
    eBitOrder spiBitOrder = eBitOrder::msbFirst;
    bool linParity = true;  // identifiers are shown with their parity bits
    int uartDataBits = 8;
    eBitOrder uartBitOrder = eBitOrder::lsbFirst;
    std::optional<int> uartFrameId;  // the character that begins a frame
    eBusBase uartBase = eBusBase::hex;
    int i2sTxWordSize = 8, i2sRxWordSize = 8;
    eBusBase i2sBase = eBusBase::decimal;
    eBusBase m1553Base = eBusBase::hex;
    eBusBase a429Base = eBusBase::hex;
    eA429Format a429Format = eA429Format::labelSdiDataSsm;
    int a429BitRate = 100000;

    // Written by the serial manager. SPI has a second decoder, for MISO.
    tDecoderOutput output, secondOutput;

    friend bool operator==(const tBusDecodeSetup&, const tBusDecodeSetup&) = default;
};

class tSerialDecodeSetup {
public:
    static constexpr int allBuses = serialBusSlots;  // as the lister's bus

    explicit tSerialDecodeSetup(cChange& change) : mChange(&change) {}
    tSerialDecodeSetup(const tSerialDecodeSetup&) = delete;
    void CopyFrom(const tSerialDecodeSetup& other);  // marks what differs in this record's changes

    // A value that differs marks its change.
    void SetDecodeOn(int bus, bool on) { Set(mDecodeOn[bus], on); }
    void SetListerOn(bool on) { Set(mListerOn, on); }
    void SetBusesSetUp(int lanes) { Set(mBusesSetUp, lanes); }

    bool DecodeOn(int bus) const { return mDecodeOn[bus]; }
    bool IsAnyOn() const { return mDecodeOn != std::array<bool, serialBusSlots>{}; }
    bool ListerOn() const { return mListerOn; }
    int BusesSetUp() const { return mBusesSetUp; }  // lanes in which words are stored: 0, 1, 2 or 4

    std::array<tBusDecodeSetup, serialBusSlots> buses;
    int listerBus = 0;  // from 0, or allBuses
    eListerTimeFormat listerTimeFormat = eListerTimeFormat::trigger;

private:
    template <class T>
    void Set(T& setting, T value) {
        if (setting == value) return;
        mChange->Mark(eChange::store);
        setting = value;
    }

    cChange* mChange;
    std::array<bool, serialBusSlots> mDecodeOn{};
    bool mListerOn = false;
    int mBusesSetUp = 0;
};

tSerialDecodeSetup& DecodeSetup();      // the working record
tSerialDecodeSetup& LastDecodeSetup();  // that of the record on the screen

}  // namespace orvista
