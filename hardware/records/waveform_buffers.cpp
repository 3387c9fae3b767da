/*
 * Holds the signal sources, their waveform buffers and the arrays with the samples. A static table
 * makes the buffers once, and GetSigWaveBuffer finds one by the place of its type in the list of
 * its kind; digital channels and buses that are stored together lead to the buffers of one owner.
 * The arrays belong to SigWaveBufMgr: Allocate and Release change them and then link the buffers
 * anew, as InitSigSources does too. The rest judges or marks what the buffers hold: holes, swings
 * too fast for the points, and validity.
 */
#include "hardware/records/waveform_buffers.h"

#include <algorithm>
#include <atomic>
#include <bit>

#include "hardware/records/swings.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

using enum eWaveType;
// The order within a list is the index of the buffer: the table is built by it and
// GetSigWaveBuffer searches by it, so both must see the same list.
constexpr eWaveType kAnalogTypes[] = {screenMain, screenZoom, memoryMain, memoryZoom, memoryWhole};
constexpr eWaveType kScreenTypes[] = {screenMain, screenZoom};
constexpr eWaveType kDigitalTypes[] = {screenMain, screenZoom, memoryMain, memoryZoom};
constexpr eWaveType kBusTypes[] = {screenMain, screenZoom,    laneMain,       laneZoom,
                                   memoryMain, memoryZoom,    memoryLaneMain, memoryLaneZoom,
                                   packets,    eWaveType{10}, eWaveType{11},  eWaveType{12}};

eSampleFormat FirstFormat(eSourceKind kind) {
    switch (kind) {
        case eSourceKind::function:
        case eSourceKind::reference:
            return eSampleFormat::computed;
        case eSourceKind::digitalBit:
            return eSampleFormat::bits;
        case eSourceKind::serialBus:
            return eSampleFormat::busWords;
        case eSourceKind::digitalBus:
            return eSampleFormat::podWords;
        default:
            return eSampleFormat::points;
    }
}

// Digital channels are stored by pod, the digital buses both at once: the first of them owns the buffers.
eChanId BufferOwner(eChanId source) {
    // d5 leads to d0, d12 to d8. An owner is of the same kind as its source; GetSigWaveBuffer
    // relies on that when it takes the place from the source's kind.
    if (kPod1Bits.IsMember(source)) return eChanId::d0;
    if (kPod2Bits.IsMember(source)) return eChanId::d8;
    return kDigitalBuses.IsMember(source) ? eChanId::b1 : source;
}

// Its lists are filled once and not resized later, so pointers to the buffers stay good and can
// serve as keys.
struct tSourceTable {
    std::array<tSigSource, kSources> sources;
    std::array<std::atomic<int>, kSources> shownPoints{};
    std::array<std::vector<tWaveBuffer>, kSources> buffers;  // in the order of the kind's types

    // Runs inside the first call of Table(), so nothing called from here may come back to Table().
    tSourceTable() {
        for (int i = 0; i < kSources; ++i) {
            const eChanId source{i};
            const eSourceKind kind = KindOf(source);
            sources[i] = {source, kind, NameOf(source), eBaseUnits::volt, eBaseUnits::second};
            // A source that shares keeps an empty list, so a lookup has to go through BufferOwner
            // first.
            if (BufferOwner(source) != source) continue;
            for (eWaveType type : WaveTypesOf(kind)) buffers[i].push_back(MakeBuffer(source, type));
        }
    }
    static std::string NameOf(eChanId source) {
        const int index = IndexInKind(source);
        switch (KindOf(source)) {
            case eSourceKind::analog:
                return "channel" + std::to_string(index + 1);
            case eSourceKind::function:
                return "function" + std::to_string(index + 1);
            case eSourceKind::reference:
                return "ref waveform " + std::to_string(index + 1);
            case eSourceKind::digitalBit:
                return "bit" + std::to_string(index);
            case eSourceKind::digitalBus:
                return "logic bus " + std::to_string(index + 1);
            case eSourceKind::serialBus:
                return "decoded bus " + std::to_string(index + 1);
            case eSourceKind::triggerInput:
                break;
        }
        return {};
    }
    static tWaveBuffer MakeBuffer(eChanId source, eWaveType type) {
        tWaveBuffer buffer;
        buffer.source = source;
        buffer.type = type;
        buffer.format = FirstFormat(KindOf(source));
        buffer.change = &DvrChanges().OfBuffer(source, WindowOf(type));
        if (IsScreenType(type)) {
            buffer.edges = AnswerEdgeDb(source, WindowOf(type));
            buffer.edgeStats = AnswerEdgeStats(source, WindowOf(type));
        } else if (type == memoryWhole) {
            buffer.edges = FullRecordEdgeDb(source);
        }
        return buffer;
    }
};

tSourceTable& Table() {
    static tSourceTable table;
    return table;
}

// The variable exists for its initializer, which hangs the function into DvrChanges() during
// static initialization; the comma makes the value true. A trigger input has no buffer, hence the
// check for null.
[[maybe_unused]] const bool told = (
    DvrChanges().samplesOutdated =
        [](eChanId source, eWindow window) {
            tWaveBuffer* buffer = GetSigWaveBuffer(source, window == eWindow::main ? screenMain : screenZoom);
            if (buffer) buffer->flags.Clear(eWaveFlag::usable);
        },
    true);

template <class Action>
void ForEachBuffer(cSourceSet sources, const Action& action) {
    // Goes by the source itself, not by its owner: a whole pod in the set visits its shared
    // buffers once, and a set with d3 alone visits none.
    for (eChanId source : sources)
        for (tWaveBuffer& buffer : Table().buffers[Number(source)]) action(buffer);
}

void LinkArrays() {
    // References have samples of their own: reference_records.h.
    ForEachBuffer(cSourceSet::Range(eChanId::ch1, eChanId::r4) - kReferences, [](tWaveBuffer& buffer) {
        // Has to be repeated whenever an array is assigned or freed, as its storage may move. For
        // kinds other than serial buses secondData becomes null.
        buffer.data = reinterpret_cast<std::byte*>(SigWaveBufMgr().GetLaneArray(buffer.source, buffer.type).data());
        buffer.secondData = SigWaveBufMgr().GetSecondLaneArray(buffer.source, buffer.type).data();
    });
}

}  // namespace

// Allocate counts on these sizes: digital channels and functions get one 32-bit word for two
// samples, analog channels a whole word for each.
int BytesPerSample(eSampleFormat format) {
    switch (format) {
        case eSampleFormat::codes8:
        case eSampleFormat::levels:
            return 1;
        case eSampleFormat::codes16:
        case eSampleFormat::bits:
        case eSampleFormat::computed:
        case eSampleFormat::podLevels:
            return 2;
        default:
            return 4;
    }
}

tCodeLimits CodeLimits(eSampleFormat format) {
    const bool wide = format == eSampleFormat::codes16 || format == eSampleFormat::computed;
    // The wide limits are the 8-bit ones times 256, as in 255 * 256 = 65280. Code 0 stays free in
    // both: GetWaveBufferHoles takes it for a hole.
    return wide ? tCodeLimits{65280, 256, 32768} : tCodeLimits{255, 1, 128};
}

std::span<const eWaveType> WaveTypesOf(eSourceKind kind) {
    switch (kind) {
        case eSourceKind::analog:
            return kAnalogTypes;
        case eSourceKind::function:
        case eSourceKind::reference:
            return kScreenTypes;
        case eSourceKind::digitalBit:
        case eSourceKind::digitalBus:
            return kDigitalTypes;
        case eSourceKind::serialBus:
            return kBusTypes;
        case eSourceKind::triggerInput:
            break;
    }
    return {};
}

void tWaveBuffer::ResetAnalysis() {
    levels = {};
    clipping = 0;
    ++fills;
    if (edges) edges->Reset();
    if (edgeStats) edgeStats->Reset();
}

tSigSource* GetSigSourceRecord(eChanId source) {
    return KindOf(source) == eSourceKind::triggerInput ? nullptr : &Table().sources[Number(source)];
}

bool IsSpectrum(eChanId source) {
    const tSigSource* record = GetSigSourceRecord(source);
    return record && record->xUnit.first == eBaseUnits::hertz;
}

tWaveBuffer* GetSigWaveBuffer(eChanId source, eWaveType type) {
    const std::span<const eWaveType> types = WaveTypesOf(KindOf(source));
    const auto place = std::find(types.begin(), types.end(), type);
    if (place == types.end()) return nullptr;
    return &Table().buffers[Number(BufferOwner(source))][static_cast<std::size_t>(place - types.begin())];
}

int GetShownPoints(eChanId source) {
    return KindOf(source) == eSourceKind::triggerInput ? 0 : Table().shownPoints[Number(BufferOwner(source))].load();
}
void SetShownPoints(eChanId source, int points) {
    Table().shownPoints[Number(BufferOwner(source))] = points;
}

void InitSigSources() {
    const tPlatformProfile& model = PlatformProfile();
    cSourceSet installed{eChanId::f1, eChanId::f2};
    for (int i = 0; i < model.analogChannels; ++i) installed.Add(eChanId::ch1 + i);
    for (int i = 0; i < model.digitalChannels; ++i) installed.Add(eChanId::d0 + i);
    if (model.HasDigitalChannels()) installed |= kDigitalBuses;
    for (int i = 0; i < model.serialBuses; ++i) installed.Add(eChanId::ser1 + i);
    cSourceSet available = installed;
    for (int i = 0; i < model.referenceMemories; ++i) available.Add(eChanId::r1 + i);
    // References are installed once they hold data, which may have been loaded before this.
    SignalSources().installed.Set(installed | (SignalSources().installed.Get() & kReferences));
    SignalSources().available.Set(available);

    // References are left out, since their samples may be there already. The others lose flag,
    // time base and analysis together, so that no part describes samples that no longer count as
    // filled.
    ForEachBuffer(available - kReferences, [](tWaveBuffer& buffer) {
        buffer.flags.Clear(eWaveFlag::filled);
        buffer.time = {};
        buffer.ResetAnalysis();
    });
    LinkArrays();
}

cPellinSigWaveBufMgr& SigWaveBufMgr() {
    static cPellinSigWaveBufMgr manager;
    return manager;
}

void cPellinSigWaveBufMgr::Give(eChanId source, std::size_t words, std::size_t samples) {
    tArrays& arrays = mArrays[Number(source)];
    // What GetSampleCount answers. It differs from the words of the array, which are half as many
    // for 16-bit samples.
    arrays.samples = static_cast<int>(samples);
    for (eWaveType type : kScreenTypes) arrays.first[static_cast<std::size_t>(type)].assign(words, 0);
}

void cPellinSigWaveBufMgr::Allocate(std::size_t mainLength, std::size_t podLength, std::size_t busLength,
                                    std::size_t decodeLength) {
    // Assigning can move the arrays, so spans and data pointers taken earlier are no longer good,
    // and nobody may be reading the buffers meanwhile.
    const tPlatformProfile& model = PlatformProfile();
    for (int i = 0; i < model.analogChannels; ++i) Give(eChanId::ch1 + i, mainLength, mainLength);
    // One array for each pod, with the words rounded up: 1001 samples need 501.
    for (int i = 0; i < model.digitalChannels; i += 8) Give(eChanId::d0 + i, (mainLength + 1) / 2, mainLength);
    if (model.HasDigitalChannels()) Give(eChanId::b1, podLength, podLength);
    // 1000 samples become 1024 here, in 512 words.
    const std::size_t functionLength = std::bit_ceil(mainLength);  // a Fourier transform fits
    for (eChanId function : {eChanId::f1, eChanId::f2}) Give(function, functionLength / 2, functionLength);
    for (int i = 0; i < model.serialBuses; ++i) {
        tArrays& arrays = mArrays[Number(eChanId::ser1 + i)];
        arrays.samples = static_cast<int>(busLength);
        for (std::size_t type = 0; type < arrays.first.size(); ++type) {
            // Types from packets on are lists, with twice as many words in the first array as in
            // the second. Of the others just the screen types get arrays.
            const bool list = eWaveType(type) >= packets;
            if (!list && !IsScreenType(eWaveType(type))) continue;
            arrays.first[type].assign(list ? 2 * decodeLength : busLength, 0);
            arrays.second[type].assign(list ? decodeLength : busLength, 0);
        }
    }
    LinkArrays();
}

void cPellinSigWaveBufMgr::Release() {
    // Sample counts become 0 with this, and linking then replaces the pointers into the freed
    // arrays.
    mArrays = {};
    LinkArrays();
}

std::span<std::uint32_t> cPellinSigWaveBufMgr::GetLaneArray(eChanId source, eWaveType type) {
    if (KindOf(source) == eSourceKind::triggerInput || type >= eWaveType::count) return {};
    return mArrays[Number(BufferOwner(source))].first[static_cast<std::size_t>(type)];
}

std::span<std::uint32_t> cPellinSigWaveBufMgr::GetSecondLaneArray(eChanId source, eWaveType type) {
    if (KindOf(source) != eSourceKind::serialBus || type >= eWaveType::count) return {};
    return mArrays[Number(source)].second[static_cast<std::size_t>(type)];
}

int cPellinSigWaveBufMgr::GetSampleCount(eChanId source) const {
    return KindOf(source) == eSourceKind::triggerInput ? 0 : mArrays[Number(BufferOwner(source))].samples;
}

void ClearBufferChanges(cSourceSet sources) {
    for (eChanId source : sources)
        for (eWaveType type : kScreenTypes) {
            tWaveBuffer* buffer = GetSigWaveBuffer(source, type);
            if (!buffer) continue;
            // The flag puts the clearing off by one call: the buffer keeps its change marks and
            // fresh this time but loses fixed, so the next call clears them unless it is set
            // again.
            if (!buffer->flags.Has(eWaveFlag::fixed)) {  // else its computation is still to be finished
                buffer->change->Clear();
                buffer->flags.Clear(eWaveFlag::fresh);
            }
            buffer->flags.Clear(eWaveFlag::fixed);
        }
}

int GetWaveBufferHoles(const tWaveBuffer& buffer) {
    // A buffer that isn't valid counts as nothing but holes, one for each sample of its source.
    if (!buffer.IsValid()) return SigWaveBufMgr().GetSampleCount(buffer.source);
    switch (buffer.format) {
        case eSampleFormat::codes8:
            return static_cast<int>(std::ranges::count(buffer.Codes8(), 0));
        case eSampleFormat::points:
            return static_cast<int>(std::ranges::count(buffer.Points(), 0, &tWavePoint::maximum));
        case eSampleFormat::codes16:
        case eSampleFormat::computed:
            return static_cast<int>(std::ranges::count(buffer.Codes16(), 0));
        default:
            return 0;  // digital samples have no code for a hole
    }
}

tSwings CountSwings(std::span<const tWavePoint> points, std::uint8_t tWavePoint::*sample) {
    int low = 255, high = 0;
    for (const tWavePoint& point : points) {
        // A hole has 0 as its minimum and would pull the low level down, so it is taken as 255
        // here.
        low = std::min<int>(low, point.minimum ? point.minimum : 255);
        high = std::max<int>(high, point.maximum);
    }
    // With codes from 50 to 200 the middle is 125: one asks for 88 and 162, the other for 110 and
    // 140. The nearer levels make up for seeing a single sample of each point.
    cSwings all(low, high), told(low, high, 10);  // which has no extremes, but is as good where the signal is slow
    tSwings counts;
    for (const tWavePoint& point : points) {
        if (point.minimum == 0) continue;
        // While the signal is high its minimum can swing it back, while it is low its maximum. A
        // point makes at most one swing. With a flat signal the levels coincide and each point
        // counts in both, so it is the comparison of the two counts that tells something.
        counts.all += all.Take(all.IsHigh() ? point.minimum : point.maximum);
        counts.told += told.Take(point.*sample);
    }
    return counts;
}

bool IsFasterThanPoints(const tWaveBuffer& buffer) {
    if (buffer.format != eSampleFormat::points) return (buffer.clipping & sourceFaster) != 0;
    const tSwings swings = CountSwings(buffer.Points(), &tWavePoint::first);
    // With 100 swings in the extremes, 80 told ones mean faster, as 81 is below 90; with 95 the
    // points still follow the signal.
    return swings.told + 1 < 0.9 * swings.all;  // the last point may hold the first half of one
}

namespace {

// Analog and serial data are gone. The digital buses keep theirs, as data of an earlier acquisition.
void Invalidate(bool (*ofThese)(eWaveType)) {
    // Functions and references are in neither set and keep their flags.
    ForEachBuffer(kAnalogSources | kDigitalBits | kSerialSources, [&](tWaveBuffer& buffer) {
        if (ofThese(buffer.type)) buffer.flags.Clear(eWaveFlag::usable);
    });
    ForEachBuffer(kDigitalBuses, [&](tWaveBuffer& buffer) {
        if (ofThese(buffer.type)) buffer.flags.Clear(eWaveFlag::valid);
    });
}

}  // namespace

void InvalidateScreenBuffers() {
    Invalidate(IsScreenType);
}

void InvalidateMeasBuffers() {
    Invalidate(IsMemoryType);
}

}  // namespace orvista
