#include "analysis/core/waveform_readout.h"

#include <algorithm>
#include <cmath>

#include "hardware/acquisition/sample_readout.h"
#include "hardware/display/sample_conversion.h"

namespace orvista {
namespace {

const tWaveBuffer* WithSamples(eChanId source, eWaveType type) {
    const tWaveBuffer* buffer = GetSigWaveBuffer(source, type);
    return buffer && buffer->HasSamples() ? buffer : nullptr;
}

const tWaveBuffer* ChooseRecord(const tDataReadout& readout) {
    const bool zoom = readout.window == eWindow::zoom;
    const auto find = [&](eWaveType main, eWaveType second) {
        const tWaveBuffer* buffer = zoom ? WithSamples(readout.source, second) : nullptr;
        return buffer ? buffer : WithSamples(readout.source, main);
    };
    const tWaveBuffer* shown = find(eWaveType::screenMain, eWaveType::screenZoom);
    if (readout.mode == ePointsMode::normal) return shown;
    const tWaveBuffer* deep = find(eWaveType::memoryMain, eWaveType::memoryZoom);
    if (!deep || !shown) return deep ? deep : shown;
    const bool wantsMore = readout.points == 0 || readout.points > shown->time.count;
    return readout.mode == ePointsMode::raw || (wantsMore && deep->time.count > shown->time.count) ? deep : shown;
}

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

// Every n-th sample of the record.
template <class T>
std::vector<T> Pick(const tDataReadout& readout, int first, int count) {
    const tWaveBuffer& record = *readout.record;
    const auto step = static_cast<std::size_t>(readout.decimation);
    std::vector<T> picked;
    picked.reserve(static_cast<std::size_t>(count));
    if (!IsMemoryType(record.type)) {
        const std::span<const T> samples = record.Samples<T>();
        for (std::size_t i = step * static_cast<std::size_t>(first); count-- > 0 && i < samples.size(); i += step)
            picked.push_back(samples[i]);
        return picked;
    }
    const std::size_t block = std::max<std::size_t>(65536 / step, 1);  // points
    while (count > 0) {
        const std::size_t wanted = std::min(block, static_cast<std::size_t>(count));
        const std::int64_t from = static_cast<std::int64_t>(first) * readout.decimation;
        const std::vector<T> samples = ReadSamples<T>(record, from, wanted * step);
        for (std::size_t i = 0; i < samples.size(); i += step) picked.push_back(samples[i]);
        if (samples.size() < wanted * step) break;
        first += static_cast<int>(wanted);
        count -= static_cast<int>(wanted);
    }
    return picked;
}

template <class T>
std::vector<std::byte> ToBytes(std::span<const T> values) {
    const std::span<const std::byte> bytes = std::as_bytes(values);
    return {bytes.begin(), bytes.end()};
}

// Codes of an inverted channel fall while its signal rises.
template <class T>
T Upright(T code, bool inverted) {
    return inverted ? static_cast<T>(-code) : code;
}

template <class T>
std::vector<std::byte> ReadCodes(const tDataReadout& readout, int first, int count) {
    std::vector<T> codes = Pick<T>(readout, first, count);
    const bool inverted = readout.record->scale.scale < 0;
    for (T& code : codes) code = Upright(code, inverted);
    return ToBytes(std::span<const T>(codes));
}

std::vector<std::byte> ReadPoints(const tDataReadout& readout, int first, int count) {
    const bool inverted = readout.record->scale.scale < 0;
    std::vector<std::uint8_t> codes;
    for (const tWavePoint& point : Pick<tWavePoint>(readout, first, count)) {
        if (readout.valuesPerPoint == 2) {
            codes.push_back(Upright(inverted ? point.maximum : point.minimum, inverted));
            codes.push_back(Upright(inverted ? point.minimum : point.maximum, inverted));
        } else {
            codes.push_back(Upright(point.first, inverted));
        }
    }
    return ToBytes(std::span<const std::uint8_t>(codes));
}

std::vector<std::byte> ReadPod(const tDataReadout& readout, int first, int count) {
    const std::vector<std::uint16_t> samples = Pick<std::uint16_t>(readout, first, count);
    std::vector<std::uint16_t> levels(samples.size());
    PackPodBits(levels, samples, {}, false);
    const std::vector<std::uint8_t> bytes(levels.begin(), levels.end());
    return ToBytes(std::span<const std::uint8_t>(bytes));
}

std::vector<std::byte> ReadBus(const tDataReadout& readout, int first, int count) {
    const bool plain = readout.record->format == eSampleFormat::podLevels;
    std::vector<std::uint32_t> samples;
    if (plain) {
        const std::vector<std::uint16_t> levels = Pick<std::uint16_t>(readout, first, count);
        samples.assign(levels.begin(), levels.end());
    } else {
        samples = Pick<std::uint32_t>(readout, first, count);
    }
    std::vector<std::uint16_t> values(samples.size());
    PackBusBits(values, samples, readout.busMembers, plain);
    return ToBytes(std::span<const std::uint16_t>(values));
}

}  // namespace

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
    readout.decimation = (all + wanted - 1) / wanted;
    readout.points = all / readout.decimation;
    readout.acquisition = record.info.mode;
    readout.averages = record.info.averages;
    const bool hasPeaks = record.format == eSampleFormat::points && record.info.mode == eAcqMode::peakDetect;
    readout.valuesPerPoint = readout.extremes && hasPeaks ? 2 : 1;
    readout.xIncrement = record.time.interval * readout.decimation;
    readout.xOrigin = record.time.Start();
    const bool analog = readout.format == eReadoutFormat::codes8 || readout.format == eReadoutFormat::codes16;
    readout.yIncrement = analog ? std::abs(static_cast<double>(record.scale.scale)) : 1;
    readout.yOrigin = analog ? record.scale.offset : 0;
    readout.yReference = analog ? record.scale.centre : 0;
    return true;
}

std::vector<std::byte> ReadReadoutData(const tDataReadout& readout, int first, int count) {
    count = std::min(count, readout.points - first);
    if (!readout.record || first < 0 || count <= 0) return {};
    switch (readout.record->format) {
        case eSampleFormat::codes8:
            return ReadCodes<std::uint8_t>(readout, first, count);
        case eSampleFormat::codes16:
        case eSampleFormat::computed:
            return ReadCodes<std::uint16_t>(readout, first, count);
        case eSampleFormat::points:
            return ReadPoints(readout, first, count);
        case eSampleFormat::levels:
            return ToBytes(std::span<const std::uint8_t>(Pick<std::uint8_t>(readout, first, count)));
        case eSampleFormat::bits:
            return ReadPod(readout, first, count);
        case eSampleFormat::podWords:
        case eSampleFormat::podLevels:
            return ReadBus(readout, first, count);
        case eSampleFormat::busWords:
            break;
    }
    return {};
}

}  // namespace orvista
