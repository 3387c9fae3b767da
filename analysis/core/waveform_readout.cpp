/*
 * Picks the record that answers a readout request and hands out its samples in a few plain
 * formats. PrepareDataReadout comes first: it chooses the record, settles decimation and number of
 * points, and fills in the scaling. ReadReadoutData then relies on these fields and can be called
 * for one part after the other, counting in decimated points. Inverted channels are turned upright
 * on the way, so the scaling has a positive increment to match.
 */
#include "analysis/core/waveform_readout.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "hardware/records/deep_reader.h"
#include "hardware/records/sample_conversion.h"
#include "hardware/setup/acquisition_factors.h"

namespace orvista {
namespace {

const tWaveBuffer* WithSamples(eChanId source, eWaveType type) {
    const tWaveBuffer* buffer = GetSigWaveBuffer(source, type);
    return buffer && buffer->HasSamples() ? buffer : nullptr;
}

// Acquisition memory only has the last acquisition, as it was taken.
bool IsAveraged(const tWaveBuffer& record) {
    return record.info.mode == eAcqMode::averaging && !IsMemoryType(record.type);
}

// Looks for a record on screen and one in acquisition memory, and weighs them up unless the mode
// is normal. In zoom each search falls back to the main window by itself. Null when neither has
// samples.
const tWaveBuffer* ChooseRecord(const tDataReadout& readout) {
    const bool zoom = readout.window == eWindow::zoom;
    const auto find = [&](eWaveType main, eWaveType second) {
        const tWaveBuffer* buffer = zoom ? WithSamples(readout.source, second) : nullptr;
        return buffer ? buffer : WithSamples(readout.source, main);
    };
    const tWaveBuffer* shown = find(eWaveType::screenMain, eWaveType::screenZoom);
    if (readout.mode == ePointsMode::normal) return shown;
    const tWaveBuffer* deep = find(eWaveType::memoryMain, eWaveType::memoryZoom);
    // With one of the two there is no choice, whatever the mode asks for.
    if (!deep || !shown) return deep ? deep : shown;
    const bool hasHoles = IsRepetitiveMode(LastAcqFactors().analog.mAcqConfig);  // where the others had their samples
    // An average can't be had from memory, so maximum keeps it even when more points are wanted;
    // raw gives it up unless the single acquisition would have holes.
    if (IsAveraged(*shown) && (readout.mode == ePointsMode::maximum || hasHoles)) return shown;
    // In maximum mode the deep record must really be longer: if 500 points are wanted and the
    // screen has 1000, the screen's record will do.
    const bool wantsMore = readout.points == 0 || readout.points > shown->time.count;
    return readout.mode == ePointsMode::raw || (wantsMore && deep->time.count > shown->time.count) ? deep : shown;
}

// Records of bus words have no readout format; none makes PrepareDataReadout fail for them.
eReadoutFormat FormatOf(eSampleFormat format) {
    switch (format) {
        case eSampleFormat::codes8:
        case eSampleFormat::points:
            return eReadoutFormat::codes8;
        case eSampleFormat::codes16:
        case eSampleFormat::computed:
            return eReadoutFormat::codes16;
        case eSampleFormat::bits:
        case eSampleFormat::levels:
            return eReadoutFormat::levels8;
        case eSampleFormat::podWords:
        case eSampleFormat::podLevels:
            return eReadoutFormat::levels16;
        case eSampleFormat::busWords:
            break;
    }
    return eReadoutFormat::none;
}

// A view into the same bytes, not a copy: writing through it changes them, and it ends with them.
// Bytes that don't fill a whole T at the end are left out.
template <class T>
std::span<T> As(std::vector<std::byte>& bytes) {
    return {reinterpret_cast<T*>(bytes.data()), bytes.size() / sizeof(T)};
}

// `first` and `count` are in groups of `decimation` samples, not in samples of the record.
std::vector<std::byte> Read(const tDataReadout& readout, int first, int count, std::vector<std::byte> room = {}) {
    return ReadGrouped(*readout.record, static_cast<std::size_t>(readout.decimation), static_cast<std::size_t>(first),
                       static_cast<std::size_t>(count), std::move(room));
}

template <class T>
std::vector<std::byte> ToBytes(std::span<const T> values) {
    const std::span<const std::byte> bytes = std::as_bytes(values);
    return {bytes.begin(), bytes.end()};
}

// Codes of an inverted channel fall while its signal rises.
template <class T>
T Upright(T code, bool inverted) {
    // Negation wraps around in the unsigned type, which mirrors codes about the middle: in 8 bits
    // 100 becomes 156 and 128 stays. 0 stays 0 too, so a hole is still a hole.
    return inverted ? static_cast<T>(-code) : code;
}

// Turns the codes in place, so `room` can go straight through to the caller.
template <class T>
std::vector<std::byte> ReadCodes(const tDataReadout& readout, int first, int count, std::vector<std::byte> room) {
    std::vector<std::byte> codes = Read(readout, first, count, std::move(room));
    if (readout.record->scale.scale < 0)
        for (T& code : As<T>(codes)) code = Upright(code, true);
    return codes;
}

std::vector<std::byte> ReadPoints(const tDataReadout& readout, int first, int count) {
    const bool inverted = readout.record->scale.scale < 0;
    std::vector<std::byte> points = Read(readout, first, count);
    std::vector<std::uint8_t> codes;
    for (const tWavePoint& point : As<tWavePoint>(points)) {
        if (readout.valuesPerPoint == 2) {
            // Turning upright swaps the extremes: 100 to 120 becomes 136 to 156, so the old
            // maximum has to give the new minimum. The lower value comes first in each pair either
            // way.
            codes.push_back(Upright(inverted ? point.maximum : point.minimum, inverted));
            codes.push_back(Upright(inverted ? point.minimum : point.maximum, inverted));
        } else {
            codes.push_back(Upright(point.first, inverted));
        }
    }
    return ToBytes(std::span<const std::uint8_t>(codes));
}

std::vector<std::byte> ReadPod(const tDataReadout& readout, int first, int count) {
    std::vector<std::byte> samples = Read(readout, first, count);
    const std::span<std::uint16_t> levels = As<std::uint16_t>(samples);
    // The packed bits go into the memory the samples came from, hence the copy as input.
    PackPodBits(levels, std::vector<std::uint16_t>(levels.begin(), levels.end()), {}, false);
    // From here on a pod's point is one byte: the low half of each packed word.
    const std::vector<std::uint8_t> bytes(levels.begin(), levels.end());
    return ToBytes(std::span<const std::uint8_t>(bytes));
}

// T is the width of a sample in the record. Both widths are brought to 32 bits for PackBusBits,
// whose last argument tells it which one they had.
template <class T>
std::vector<std::byte> ReadBus(const tDataReadout& readout, int first, int count) {
    std::vector<std::byte> read = Read(readout, first, count);
    const std::vector<std::uint32_t> samples(As<T>(read).begin(), As<T>(read).end());
    std::vector<std::uint16_t> values(samples.size());
    PackBusBits(values, samples, readout.busMembers, sizeof(T) == 2);
    return ToBytes(std::span<const std::uint16_t>(values));
}

}  // namespace

// Turns the request into the answer within the same struct: `points` and `decimation` are limits
// on entry and results on return. To ask again, set them anew.
bool PrepareDataReadout(tDataReadout& readout) {
    readout.record = ChooseRecord(readout);
    readout.format = readout.record ? FormatOf(readout.record->format) : eReadoutFormat::none;
    if (readout.format == eReadoutFormat::none) {
        readout.points = 0;
        return false;
    }
    const tWaveBuffer& record = *readout.record;
    const int all = record.time.count;
    const int wanted = readout.points > 0 ? std::min(readout.points, all) : all;
    // No more than the record has, so that a large decimation still leaves one point.
    const int atLeast = std::min(readout.decimation, all);
    // The smallest that leaves no more than wanted or, if a larger one does as well, that one: it reaches the end.
    readout.decimation = std::max({atLeast, all / (wanted + 1) + 1, all / std::max(wanted, 1)});
    readout.points = all / readout.decimation;
    // The acquisition was set to averaging, but memory holds a single one, so it is described as
    // normal with one average.
    const bool isSingle = record.info.mode == eAcqMode::averaging && !IsAveraged(record);
    readout.acquisition = isSingle ? eAcqMode::normal : record.info.mode;
    readout.averages = isSingle ? 1 : record.info.averages;
    const bool hasPeaks = record.format == eSampleFormat::points && record.info.mode == eAcqMode::peakDetect;
    // Two values a point need both the request and a record with peaks; otherwise `extremes` has
    // no effect.
    readout.valuesPerPoint = readout.extremes && hasPeaks ? 2 : 1;
    readout.xIncrement = record.time.interval * readout.decimation;
    readout.xOrigin = record.time.Start() + TimeInGroup(record, readout.decimation);
    const bool analog = readout.format == eReadoutFormat::codes8 || readout.format == eReadoutFormat::codes16;
    // The sign went into the codes. About a centre of 128, code 100 at -0.02 lies 0.56 above the
    // offset, and so does its upright form 156 at 0.02.
    readout.yIncrement = analog ? std::abs(record.scale.scale) : 1;
    readout.yOrigin = analog ? record.scale.offset : 0;
    readout.yReference = analog ? record.scale.centre : 0;
    return true;
}

std::vector<std::byte> ReadReadoutData(const tDataReadout& readout, int first, int count, std::vector<std::byte> room) {
    // Cuts the count at the last point. After a failed preparation `points` is 0, so nothing is
    // left to read.
    count = std::min(count, readout.points - first);
    if (!readout.record || first < 0 || count <= 0) return {};
    switch (readout.record->format) {
        case eSampleFormat::codes8:
            // The code formats make use of `room`; the other branches leave it alone.
            return ReadCodes<std::uint8_t>(readout, first, count, std::move(room));
        case eSampleFormat::codes16:
        case eSampleFormat::computed:
            return ReadCodes<std::uint16_t>(readout, first, count, std::move(room));
        case eSampleFormat::points:
            return ReadPoints(readout, first, count);
        case eSampleFormat::levels:
            return Read(readout, first, count);
        case eSampleFormat::bits:
            return ReadPod(readout, first, count);
        case eSampleFormat::podWords:
            return ReadBus<std::uint32_t>(readout, first, count);
        case eSampleFormat::podLevels:
            return ReadBus<std::uint16_t>(readout, first, count);
        case eSampleFormat::busWords:
            break;
    }
    return {};
}

}  // namespace orvista
