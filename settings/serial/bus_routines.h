// What the settings of the protocols have in common, and how they reach the decoders.
#pragma once

#include <functional>

#include "controls/controls.h"
#include "controls/enumerations/bw_limit.h"
#include "controls/enumerations/serial_a429.h"
#include "controls/enumerations/serial_i2s.h"
#include "controls/enumerations/serial_uart.h"
#include "controls/record_fields.h"
#include "controls/rows_for.h"
#include "hardware/serial/bus_setup.h"
#include "hardware/serial/decode_setup.h"
#include "hardware/serial/serial_manager.h"
#include "settings/serial/protocols.h"

namespace orvista::ctrl {

// --- Signals

// Limits routine of all sources: those of one bus differ, the first in its protocol's row choosing first.
void AdjBusSource(cCtrl& source);
// Whether a bus finds enough inputs for it that no bus before has taken.
bool HasSourcesFor(const tProtocol& protocol, int bus);
// The small model, and two channels without digital ones: MISO has no input of its own.
bool HasFewBusInputs();

// --- To the decoders

// The settings of a protocol, as its decoder and those who read its words want them. Its file registers them.
struct tBusFields {
    cCtrlList::tSettings settings;
    std::function<void(tSerialBusConfig&, int bus)> configure;
    tRecordFields<tBusDecodeSetup> toRead;

    template <class Block>
    tBusFields(Block tSerialBusConfig::*block, const tRecordFields<Block>& fields,
               const tRecordFields<tBusDecodeSetup>& toRead = {})
        : settings(SettingsOf(fields)),
          configure([=](tSerialBusConfig& config, int bus) { CopyFields(fields, config.*block, bus); }),
          toRead(toRead) {}
};
using cBusFields = cRowsFor<eSerialDecodeMode, tBusFields>;

tBusSignal SignalFrom(eChanId source);

// --- Values

// The user's rate shows a fixed one while that is chosen: it is always the one that counts.
template <cI32Ctrl& userRate, auto& choice, const Limits& rates>
void AdjUserRate(cCtrl&) {
    userRate.SetLimits(rates);
    if (const int rate = BitsPerSecond(choice)) userRate.Pin(rate);
}

// Of a UART's characters; a ninth bit is chosen beside them.
int HighestUartData(int dataLength);
// Of the triggers and searches for data, those with and those without a ninth bit.
void ForbidOtherUartData(cEnumCtrl<UartTrigger>& choice, int dataLength);

// An I2S condition compares samples with one word, or with the ends of a range. These are entered one at a time, by
// such names.
cSet<eI2sBitsDefine> WordsOf(eI2sTrigger condition);
struct tI2sEnds {
    eI2sBitsDefine lowest, highest;
};
tI2sEnds EndsOf(eI2sTrigger range);
// Signed numbers of so many bits. Nothing is less than the lowest one, or greater than the highest one.
Limits LimitsOfWord(int bits, eI2sTrigger condition = eI2sTrigger::equal);

struct tBitRange {
    int first, last;
};
tBitRange DataBitsOf(eA429Format format);
// Some formats count the other fields as data.
cSet<eA429SelToDef> FieldsOf(eA429Format format);

// --- Actions

void EffSerialCountReset(cCtrl& action);
double LoadInPercent(const tCanLoad& load);

// For a bus's automatic setup: expects a 10:1 probe on the channel. Returns its index.
int PrepareBusChannel(eChanId source);
void ShowAndTrigger(eSerialDecodeMode mode, int bus, eNRejLimit noiseReject);

}  // namespace orvista::ctrl
