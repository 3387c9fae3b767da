#include "board/acquisition_record.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

#include "board/code_vectors.h"

namespace board {

namespace {

std::uint8_t ToCode(double value) {
    return static_cast<std::uint8_t>(std::clamp(value + 0.5, double{lowestCode}, double{highestCode}));
}

}  // namespace

StoreFormat FormatOf(int mode) {
    constexpr StoreFormat modes[] = {
        {Element::code, 1, 1},      {Element::code, 1, 1},   {Element::peak, 4, 4},      {Element::mean, 2, 2},
        {Element::code, 1, 2},      {Element::code, 1, 2},   {Element::peak, 4, 8},      {Element::mean, 2, 4},
        {Element::code, 1, 4},      {Element::code, 1, 4},   {Element::peak, 4, 16},     {Element::mean, 2, 8},
        {Element::code, 1, 1},      {Element::code, 1, 2},   {Element::code, 1, 4},      {Element::pod, 1, 1},
        {Element::podGlitch, 2, 2}, {Element::pod, 1, 2},    {Element::podGlitch, 2, 4}, {Element::serial, 2, 2},
        {Element::serial, 4, 4},    {Element::serial, 2, 4}, {Element::serial, 4, 8},    {Element::serial, 2, 8},
        {Element::serial, 4, 16},
    };
    return mode >= 0 && mode < static_cast<int>(std::size(modes)) ? modes[mode] : StoreFormat{Element::none, 1, 1};
}

void AcquisitionRecord::Rows(int channel, std::int64_t row, std::size_t count, std::uint8_t* codes) const {
    const ChannelRecipe& recipe = channels[channel];
    const Signal& signal = *recipe.signal;
    const float zero = static_cast<float>(recipe.zero), gain = static_cast<float>(recipe.gain);
    alignas(64) LevelRow levels;
    Chances chances(NoiseRowAt(NoiseKind::uniform, ~seed, row), period / converterPeriod);
    Instants times{TimeOf(channel, row * rowLength), period, converterPeriod, dithered ? &chances : nullptr};
    for (const std::uint8_t* end = codes + count * rowLength; codes != end; codes += rowLength, ++row) {
        const float* noise = NoiseRowAt(NoiseKind::uniform, Seed(channel), row).values.data();
        if (dithered) chances.row = NoiseRowAt(NoiseKind::uniform, ~seed, row).values.data();
        if (signal.Levels(times, levels))
            DigitiseLevel(zero + gain * levels[0], noise, codes);
        else
            DigitiseRow(levels.data(), noise, zero, gain, codes);
        times.first += period * rowLength;
    }
}

void AcquisitionRecord::Interleave(int channel, std::int64_t first, std::span<std::uint8_t> codes) const {
    const auto step = static_cast<std::int64_t>(parts.size()), end = first + static_cast<std::int64_t>(codes.size());
    const auto before = [step](std::int64_t sample) { return sample / step - (sample % step < 0 ? 1 : 0); };
    std::ranges::fill(codes, std::uint8_t{0});
    std::vector<std::uint8_t> own;
    for (std::int64_t part = 0; part < step; ++part) {
        if (!parts[static_cast<std::size_t>(part)]) continue;
        const std::int64_t from = before(first - part - 1) + 1, until = before(end - part - 1) + 1;
        own.resize(static_cast<std::size_t>(until - from));
        parts[static_cast<std::size_t>(part)]->Codes(channel, from, own);
        auto place = static_cast<std::size_t>(from * step + part - first);
        for (const std::uint8_t code : own) codes[std::exchange(place, place + parts.size())] = code;
    }
}

void AcquisitionRecord::Codes(int channel, std::int64_t first, std::span<std::uint8_t> codes) const {
    if (!channels[channel].signal) return std::fill(codes.begin(), codes.end(), 0), void();
    if (!parts.empty()) return Interleave(channel, first, codes);
    for (std::size_t done = 0; done < codes.size();) {
        const std::int64_t sample = first + static_cast<std::int64_t>(done), row = sample >> 6;
        const std::size_t skip = static_cast<std::size_t>(sample - (row << 6));
        std::size_t count = std::min(rowLength - skip, codes.size() - done);
        if (count == rowLength) {
            const std::size_t rows = (codes.size() - done) / rowLength;
            Rows(channel, row, rows, &codes[done]);
            count = rows * rowLength;
        } else {
            CodeRow part;
            Rows(channel, row, 1, part.data());
            std::memcpy(&codes[done], &part[skip], count);
        }
        done += count;
    }
}

Column AcquisitionRecord::Peak(int channel, std::int64_t first, std::int64_t count) const {
    const ChannelRecipe& recipe = channels[channel];
    if (!recipe.signal) return {0, 0, 0, 0};
    const Time start = TimeOf(channel, first), end = TimeOf(channel, first + count) - converterPeriod;
    const Range volts = recipe.signal->Extremes(start, std::max(start, end));
    const std::uint64_t random = Mix(seed, static_cast<std::uint64_t>(first));  // one for all channels
    const Time other = start + static_cast<Time>(random % static_cast<std::uint64_t>(count * period));
    const auto code = [&](double level, double noise) { return ToCode(recipe.zero + recipe.gain * level + noise); };
    // Many samples of the converter stand behind each element, so its extremes have met the noise's, too.
    const Column peak{code(recipe.signal->Level(other), 0), code(recipe.signal->Level(start), 0), code(volts.min, -1),
                      code(volts.max, 1)};
    return peak;
}

std::uint16_t AcquisitionRecord::Mean(int channel, std::int64_t first, std::int64_t count) const {
    const ChannelRecipe& recipe = channels[channel];
    if (!recipe.signal) return 0;
    // A mean stands in the middle of what it is made of: an edge at the trigger stays there in every mode.
    const Time length = count * period, start = TimeOf(channel, first), from = start - period / 2;
    const double volts =
        length <= converterPeriod ? recipe.signal->Level(start) : recipe.signal->Average(from, from + length);
    const double samples = std::max(1.0, static_cast<double>(length) / static_cast<double>(converterPeriod));
    const double noise = NoiseRowAt(NoiseKind::uniform, Seed(channel), first >> 6).values[first & (rowLength - 1)];
    const double code = recipe.zero + recipe.gain * volts + noise / std::sqrt(samples);
    return static_cast<std::uint16_t>(std::clamp(code, double{lowestCode}, double{highestCode}) * 256 + 0.5);
}

std::uint8_t AcquisitionRecord::Pod(int pod, std::int64_t sample) const {
    std::uint8_t value = 0;
    for (int i = 0; i < 8; ++i) {
        const DigitalRecipe& bit = bits[pod * 8 + i];
        if (bit.signal && bit.signal->Level(std::min(trigger + sample * period, until)) > bit.threshold)
            value |= 1 << i;
    }
    return value;
}

std::uint16_t AcquisitionRecord::PodGlitch(int pod, std::int64_t first, std::int64_t count) const {
    std::uint16_t value = 0;
    for (int i = 0; i < 8; ++i) {
        const DigitalRecipe& bit = bits[pod * 8 + i];
        if (!bit.signal) continue;
        const Time start = std::min(trigger + first * period, until);
        const Range volts = bit.signal->Extremes(start, std::min(start + count * period, until));
        if (bit.signal->Level(start) > bit.threshold) value |= 1 << (2 * i);
        if (volts.min <= bit.threshold && volts.max > bit.threshold) value |= 2 << (2 * i);
    }
    return value;
}

}  // namespace board
