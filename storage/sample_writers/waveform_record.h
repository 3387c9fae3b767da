#pragma once

// A waveform on its way out: what remote programs have chosen to get, the scale that tells what its codes mean, and
// the data.

#include <functional>

#include "storage/sample_writers/block_transmitters.h"

namespace orvista {

// Shared by all connections.
struct tTransferSettings {
    eChanId source = eChanId::ch1;  // a pod: its first channel
    int lane = 0;                   // of a serial bus that has two
    eWindow window = eWindow::main;
    ePointsMode mode = ePointsMode::normal;
    int decimation = 1;
    eTransferFormat format = eTransferFormat::bytes;
    bool isUnsigned = true;
    bool mostSignificantFirst = true;
};
tTransferSettings& TransferSettings();
// Changes what doesn't go with the new source: digital levels have no sign, and a bus more than eight channels.
void SelectTransferSource(eChanId source);

enum class eRecordState { ready, noData, notShown };
// The chosen source's record, as the settings are now: of a new acquisition while the instrument runs. With the action
// lock; end with ResolveChanges.
eRecordState FetchWaveform(tDataReadout& readout);

// Of a serial bus, likewise, what is decoded of it. Only UART and SPI have a second lane.
eRecordState FetchPackets(tPacketList& packets);

// The data's scale in the chosen encoding: value = (code - yReference) * yIncrement + yOrigin.
struct tPreamble {
    int type = 0;  // as eAcqMode; digital levels 0
    int points = 0;
    int count = 1;  // of averages
    double xIncrement = 0, xOrigin = 0;
    float yIncrement = 1, yOrigin = 0;
    int yReference = 0;
};
tPreamble MakePreamble(const tDataReadout& readout, const tTransferSettings& settings);

tTransferForm FormOf(const tTransferSettings& settings);

// Sends the record through the transmitter. What can't be read any more goes as points without a sample, so that the
// announced length holds. False when the sink has refused a piece.
using tByteSink = std::function<bool(std::string_view bytes)>;
bool SendRecord(const tDataReadout& readout, cBlockXmtr& transmitter, const tByteSink& sink);

}  // namespace orvista
