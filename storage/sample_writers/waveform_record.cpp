#include "storage/sample_writers/waveform_record.h"

#include <algorithm>
#include <future>

#include "analysis/decode/packet_reader.h"
#include "controls/engine.h"
#include "hardware/records/signal_path.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_channels.h"
#include "settings/math/results.h"
#include "settings/timebase/run_control.h"

namespace orvista {
namespace {

using tSamples = std::vector<std::byte>;

// Enough that a client isn't woken up all the time, and few enough that it needn't wait for the first ones.
constexpr int pointsAtATime = 524'288;

bool IsRecordCurrent() {
    ctrl::ResolveCtrlSys();
    if (ctrl::isAcqRunning() || !RestsSigPath()) return ctrl::ResolveApplyAndRun();
    ctrl::PublishMathResults();
    return true;
}

// A pod as soon as one of its channels is.
bool IsShown(eChanId source) {
    if (!kDigitalBits.IsMember(source)) return ctrl::IsSourceOn(source);
    return ctrl::GetPodOnMask(kPod2Bits.IsMember(source) ? 1 : 0) != 0;
}

eRecordState ReadPackets(tPacketList& packets) {
    const auto bus = GetDecodedBus(IndexInKind(TransferSettings().source));
    const int lane = TransferSettings().lane;
    if (lane >= LinesOf(bus->protocol)) return eRecordState::notShown;
    packets = bus->lines[static_cast<std::size_t>(lane)];
    return eRecordState::ready;
}

}  // namespace

tTransferSettings& TransferSettings() {
    static tTransferSettings settings;
    return settings;
}

void SelectTransferSource(eChanId source) {
    tTransferSettings& settings = TransferSettings();
    settings.source = source;
    if (kDigitalSources.IsMember(source)) settings.isUnsigned = true;
    if (kDigitalBuses.IsMember(source) && settings.format == eTransferFormat::bytes)
        settings.format = eTransferFormat::words;
    const bool isBus = kSerialSources.IsMember(source);
    if (isBus || kFunctions.IsMember(source) || kReferences.IsMember(source)) settings.mode = ePointsMode::normal;
    if (isBus) {
        settings.format = eTransferFormat::asciiXY;
    } else if (settings.format == eTransferFormat::asciiXY) {
        settings.format = eTransferFormat::asciiY;
    }
}

eRecordState FetchWaveform(tDataReadout& readout) {
    if (!IsRecordCurrent()) return eRecordState::noData;
    const tTransferSettings& settings = TransferSettings();
    readout = {.source = settings.source,
               .window = settings.window,
               .mode = settings.mode,
               .points = ctrl::wavePoints.Requested(),
               .extremes = true,
               .busMembers = ctrl::MaskOfBus(settings.source),
               .decimation = settings.decimation};
    if (!IsShown(settings.source)) return eRecordState::notShown;
    if (kSerialSources.IsMember(settings.source)) {
        tPacketList packets;
        const eRecordState state = ReadPackets(packets);
        readout.points = static_cast<int>(packets.size());
        return state;
    }
    return PrepareDataReadout(readout) ? eRecordState::ready : eRecordState::noData;
}

eRecordState FetchPackets(tPacketList& packets) {
    if (!IsRecordCurrent()) return eRecordState::noData;
    return IsShown(TransferSettings().source) ? ReadPackets(packets) : eRecordState::notShown;
}

tPreamble MakePreamble(const tDataReadout& readout, const tTransferSettings& settings) {
    tPreamble preamble{.points = readout.points,
                       .count = readout.averages,
                       .xIncrement = readout.xIncrement,
                       .xOrigin = readout.xOrigin};
    if (IsDigital(readout.format) || kSerialSources.IsMember(readout.source)) return preamble;
    preamble.type = static_cast<int>(readout.acquisition);
    preamble.yOrigin = static_cast<float>(readout.yOrigin);
    preamble.yIncrement = static_cast<float>(readout.yIncrement);
    preamble.yReference = readout.yReference;
    const bool fromWords = readout.format == eReadoutFormat::codes16;
    const bool toWords = settings.format == eTransferFormat::words;
    if (fromWords && settings.format == eTransferFormat::bytes) preamble.yIncrement *= 256, preamble.yReference /= 256;
    if (!fromWords && toWords) preamble.yIncrement /= 256, preamble.yReference *= 256;
    const bool isCoded = toWords || settings.format == eTransferFormat::bytes;
    if (isCoded && !settings.isUnsigned) preamble.yReference -= toWords ? 32768 : 128;
    return preamble;
}

tTransferForm FormOf(const tTransferSettings& settings) {
    return {.format = settings.format,
            .isUnsigned = settings.isUnsigned,
            .mostSignificantFirst = settings.mostSignificantFirst,
            .ascii = {.terminator = ','}};
}

bool SendRecord(const tDataReadout& readout, cBlockXmtr& transmitter, const tByteSink& sink) {
    const auto read = [&readout](int first) {
        const int count = std::min(pointsAtATime, readout.points - first);
        tSamples samples = ReadReadoutData(readout, first, count);
        samples.resize(static_cast<std::size_t>(count) * readout.BytesPerPoint());  // zeros: no samples
        return samples;
    };
    tSamples samples = readout.points > 0 ? read(0) : tSamples{};
    for (int first = 0; first < readout.points;) {
        first += pointsAtATime;
        // Read ahead, while this part is sent. Whatever ends the transfer waits for it: the record may change after
        // that.
        constexpr auto besideUs = std::launch::async | std::launch::deferred;
        std::future<tSamples> next;
        if (first < readout.points) next = std::async(besideUs, read, first);
        if (!sink(transmitter.Convert(samples))) return false;
        if (next.valid()) samples = next.get();
    }
    return true;
}

}  // namespace orvista
