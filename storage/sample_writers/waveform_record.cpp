#include "storage/sample_writers/waveform_record.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <memory>
#include <thread>
#include <utility>

#include "analysis/decode/packet_reader.h"
#include "controls/engine.h"
#include "hardware/records/signal_path.h"
#include "runtime/clocks.h"
#include "runtime/os_threads.h"
#include "runtime/services.h"
#include "runtime/work_queue.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_channels.h"
#include "settings/math/results.h"
#include "settings/timebase/run_control.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;

// As they are sent: enough that a client isn't woken up all the time, and few enough to stay in a processor's cache.
constexpr std::size_t pieceBytes = 512 << 10, firstBytes = 128 << 10;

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
    const tTransferSettings& settings = TransferSettings();
    ctrl::ResolveCtrlSys();
    if (!IsShown(settings.source)) return eRecordState::notShown;
    if (!ctrl::HoldReferences({settings.source}) && !ctrl::AwaitRecord()) return eRecordState::noData;
    readout = {.source = settings.source,
               .window = settings.window,
               .mode = settings.mode,
               .points = ctrl::wavePoints.Requested(),
               .extremes = true,
               .busMembers = ctrl::MaskOfBus(settings.source),
               .decimation = settings.decimation};
    if (kSerialSources.IsMember(settings.source)) {
        tPacketList packets;
        const eRecordState state = ReadPackets(packets);
        readout.points = static_cast<int>(packets.size());
        return state;
    }
    return PrepareDataReadout(readout) ? eRecordState::ready : eRecordState::noData;
}

eRecordState FetchPackets(tPacketList& packets) {
    ctrl::ResolveCtrlSys();
    if (!IsShown(TransferSettings().source)) return eRecordState::notShown;
    return ctrl::AwaitRecord() ? ReadPackets(packets) : eRecordState::noData;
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

namespace {

std::unique_ptr<cWorkQueue> readsAhead;  // while the service runs
std::atomic<bool> isReadAhead = false;   // for one program at a time: another one may take its pieces slowly

const cServiceEntry service({
    .place = eService::analysis,
    .name = "read ahead",
    .start =
        [](std::string&) {
            readsAhead = std::make_unique<cWorkQueue>("sReadAhead");
            return readsAhead->Start();
        },
    .stop = [] { readsAhead.reset(); },
});

// A record in pieces, as they are sent. Each is made while those before go out; who takes no more still waits for the
// last one, since the record may change after that.
class cPieces {
public:
    cPieces(const tDataReadout& readout, cBlockXmtr& transmitter) : mReadout(readout), mTransmitter(transmitter) {
        if (Count() == 1 || !readsAhead || isReadAhead.exchange(true)) return;
        mReadsAhead = readsAhead->Add([this] { ReadAhead(); });
        if (!mReadsAhead) isReadAhead = false;
    }
    ~cPieces() {
        if (!mReadsAhead) return;
        mMonitor.Alter([&] { mIsOver = true; });
        mMonitor.WaitThroughStop([&] { return mHasEnded; });
        isReadAhead = false;
    }
    cPieces(const cPieces&) = delete;
    cPieces& operator=(const cPieces&) = delete;

    int Count() const { return 1 + (std::max(mReadout.points - mFirstPoints, 0) + mPoints - 1) / mPoints; }

    // One after the other; valid until the next one.
    std::string_view At(int number) {
        if (number == 0 || !mReadsAhead) {
            Make(number);
        } else {
            mMonitor.Alter([&] { mSent = number; });
            // Who sleeps is woken up on the processor of the other one, and then both wait for it.
            for (const cDeadline soon(2ms); mMade <= number && !soon.Expired();) std::this_thread::yield();
            mMonitor.WaitThroughStop([&] { return mMade > number; });
        }
        return PlaceOf(number).bytes;
    }

private:
    struct tPiece {
        std::string text;
        std::vector<std::byte> samples;
        std::string_view bytes;
    };
    // So many that most records need each only once: memory that another core has just sent takes long to fill again.
    static constexpr int places = 8;

    // Whole rows of the converter's samples.
    int PointsIn(std::size_t bytes) const {
        constexpr std::size_t row = 64, widthOfTexts = 16;
        const std::size_t points = static_cast<std::size_t>(std::max(mReadout.points, 1));
        const std::size_t width = std::max<std::size_t>(mTransmitter.TotalBytes() / points, 1);
        return static_cast<int>(bytes / (mTransmitter.TotalBytes() == 0 ? widthOfTexts : width) / row * row);
    }
    tPiece& PlaceOf(int number) { return mPlaces[static_cast<std::size_t>(number % places)]; }
    void Make(int number) {
        const int first = number == 0 ? 0 : mFirstPoints + (number - 1) * mPoints;
        const int count = std::min(number == 0 ? mFirstPoints : mPoints, mReadout.points - first);
        tPiece& piece = PlaceOf(number);
        piece.samples = ReadReadoutData(mReadout, first, count, std::move(piece.samples));
        piece.samples.resize(static_cast<std::size_t>(count) * mReadout.BytesPerPoint());  // zeros: no samples
        piece.bytes = mTransmitter.Convert(piece.samples, piece.text);
        mMonitor.Alter([&] { mMade = number + 1; });
    }
    void ReadAhead() {
        for (int number = 1; number < Count(); ++number) {
            const auto isNext = [&] { return mIsOver || (mMade == number && number < mSent + places); };
            if (!mMonitor.Wait(isNext) || mIsOver) break;
            Make(number);
        }
        mMonitor.Alter([&] { mHasEnded = true; });
    }

    const tDataReadout& mReadout;
    cBlockXmtr& mTransmitter;
    const int mPoints = PointsIn(pieceBytes), mFirstPoints = PointsIn(firstBytes);
    std::array<tPiece, places> mPlaces;
    Os::cMonitor mMonitor;
    int mSent = 0;
    std::atomic<int> mMade = 0;
    std::atomic<bool> mIsOver = false;
    bool mHasEnded = false, mReadsAhead = false;
};

}  // namespace

bool SendRecord(const tDataReadout& readout, cBlockXmtr& transmitter, const tByteSink& sink) {
    cPieces pieces(readout, transmitter);
    for (int i = 0; i < pieces.Count(); ++i)
        if (!sink(pieces.At(i))) return false;
    return true;
}

}  // namespace orvista
