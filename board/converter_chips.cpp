/*
 * Plays the converter chips' serial registers and their sample capture. Bits shifted in gather
 * beside the selected register and replace it only at a later control write. A capture turns
 * registers and error rows into a description of each slice, kept until either changes, and then
 * writes the slices' codes interleaved into the ASIC's memory.
 */
#include "board/converter_chips.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "board/code_vectors.h"

namespace board {

using namespace reg::converter;

namespace {

const Attach<ConverterChips> attach;

// Of each slice, of each of its raw bits, and of the slices that share a major vernier
const ErrorRow gainError{"slicegain", "%", ErrorRow::chip, {3}};
const ErrorRow zeroError{"slicezero", "codes", ErrorRow::chip, {4}};
const ErrorRow lateError{"slicelate", "ps", ErrorRow::chip, {4}};
const ErrorRow bitError{"slicebits", "%", ErrorRow::chip, {0.5}};
const ErrorRow clockError{"clocklate", "ps", ErrorRow::chip, {25}};

// From 19 on, each weight is less than the sum of those below it (3 + 6 + 12 = 21), so different
// raw words can stand for the same level. The correction tables turn them back into codes.
constexpr std::array<double, 12> bitWeights{3, 6, 12, 19, 30, 46, 69, 111, 184, 306, 506, 788};  // eighths of a code
constexpr double gainStep = 1 / 64.0, offsetStep = 1.753;                                        // of the slices' DACs
constexpr double majorStep = 3.28125, minorStep = 0.40625;                                       // ps
constexpr double noise = 0.6;                                                                    // codes rms

// Each chip wakes up with its slices at another place.
constexpr std::uint64_t firstOfSliceZero[] = {13, 26};

// The lowest bit comes first: 1, 0, 1 is 5.
int Number(const std::vector<std::uint8_t>& bits, Field field) {
    int number = 0;
    for (int i = 0; i < field.width; ++i) number |= bits[field.position + i] << i;
    return number;
}
// Two's complement: in a field of 3 bits, 5 is not below 4 and becomes 5 - 8 = -3.
int Signed(const std::vector<std::uint8_t>& bits, Field field) {
    const int number = Number(bits, field), range = 1 << field.width;
    return number < range / 2 ? number : number - range;
}

}  // namespace

ConverterChips::ConverterChips(Board& board)
    : mBoard(board), mFrontEnd(board.Get<AnalogFrontEnd>()), mErrors(board.Get<Errors>()), mChips(board.Asics()) {
    for (Chip& chip : mChips)
        for (int i = 0; i < registers; ++i) chip.registers[i].resize(bits[i]);
    // Errors are part of the slices' descriptions, so a change makes those of all chips stale.
    mErrors.OnChange([this] {
        for (Chip& chip : mChips) chip.isKnown = false;
    });
    board.OnWrite(reg::adc_serial_control, [this](Place at, std::uint64_t control) {
        Select(mChips[at.asic], static_cast<std::uint32_t>(control));
    });
    board.OnWrite(reg::adc_serial_data, [this](Place at, std::uint64_t bit) {
        Chip& chip = mChips[at.asic];
        // Takes at most one bit more than the register holds. That surplus bit is enough to make
        // the length differ, so Select drops a transfer that was too long, and the vector stays
        // bounded.
        if (chip.shifted.size() <= chip.registers[chip.selected].size()) chip.shifted.push_back(bit & 1);
    });
    board.OnRead(reg::adc_serial_data, [this](Place at) -> std::uint64_t {
        Chip& chip = mChips[at.asic];
        const std::vector<std::uint8_t>& bits = chip.registers[chip.selected];
        return chip.read < bits.size() ? bits[chip.read++] : 0;
    });
    board.OnWrite(reg::adc_capture, [this](Place at, std::uint64_t samples) { Capture(at.asic, samples); });
}

void ConverterChips::Select(Chip& chip, std::uint32_t control) {
    // The bits belong to the register selected so far, so they must be stored before the selection
    // changes. Only a transfer of exactly the register's length is taken; a shorter or longer one
    // leaves it as it was.
    if ((control & shifts) == 0 && chip.shifted.size() == chip.registers[chip.selected].size()) {
        chip.registers[chip.selected].swap(chip.shifted);
        chip.isKnown = false;
    }
    chip.selected = static_cast<int>(control >> 1 & (registers - 1));
    chip.shifted.clear();
    chip.read = 0;
}

ConverterChips::Slice ConverterChips::Describe(int asic, int slice) const {
    const auto& settings = mChips[asic].registers[control];
    const auto& tables = mChips[asic].registers[corrections];
    const bool hasFourInputs = mBoard.Asics() == 1 && mBoard.Type().platform == Platform::entry;
    const auto error = [&](const ErrorRow& row, int item) { return mErrors.Of(row, asic, item); };
    Slice result;
    result.channel = 2 * asic + InputOf(static_cast<std::uint32_t>(Number(settings, inputs)), slice, hasFourInputs);
    result.gain = 1 + error(gainError, slice) / 100 + gainStep * Signed(settings, GainDac(slice));
    result.zero = error(zeroError, slice) + offsetStep * (Number(settings, OffsetDac(slice)) - middleOffset);
    // Slices with the same remainder by majorVerniers share a clock error and a major vernier and
    // move together; the minor vernier moves one slice alone. Major 2 and minor -1 add 2 * 3.28125
    // - 0.40625 = 6.15625 ps.
    const double late = error(clockError, slice % majorVerniers) + error(lateError, slice) +
                        majorStep * Signed(settings, MajorVernier(slice % majorVerniers)) +
                        minorStep * Signed(settings, MinorVernier(slice));
    result.late = std::llround(late * 1e-12 * static_cast<double>(second));
    for (int bit = 0; bit < 12; ++bit)
        result.weights[bit] = static_cast<float>(bitWeights[bit] * (1 + error(bitError, 16 * slice + bit) / 100));

    int table[groups][groupCodes];
    for (int group = 0; group < groups; ++group)
        for (int code = 0; code < groupCodes; ++code)
            table[group][code] = Number(tables, Correction(slice, group, code));
    // Tabulates the code of every raw word, so that a capture needs one lookup per sample. Each
    // three bits pick an entry of their group: raw 2586 takes entries 2, 3, 0 and 5. The sum is in
    // eighths of a code, so 1027 above sampleZero becomes 128.
    for (int raw = 0; raw < 4096; ++raw) {
        const int sum = table[0][raw & 7] + table[1][raw >> 3 & 7] + table[2][raw >> 6 & 7] + table[3][raw >> 9];
        result.codes[raw] = static_cast<std::uint8_t>(std::clamp((sum - sampleZero) / 8, 0, 255));
    }
    return result;
}

// Row by row of a slice's samples: these are evenly spaced.
void ConverterChips::Capture(int asic, std::uint64_t samples) {
    Chip& chip = mChips[asic];
    // Describing a slice fills 4096 codes, so it is done only for the first capture after a
    // change.
    if (!std::exchange(chip.isKnown, true))
        for (int slice = 0; slice < slices; ++slice) chip.slices[slice] = Describe(asic, slice);

    const std::span<std::uint32_t> memory = mBoard.Ddr(asic).subspan(captureWord);
    auto* codes = reinterpret_cast<std::uint8_t*>(memory.data());
    // A sample takes one byte, so a request for more than the memory holds is cut to its size in
    // bytes.
    const std::uint64_t count = std::min<std::uint64_t>(samples, memory.size_bytes());
    const Time period = mBoard.Type().samplesPerNs == 5 ? 640 : 800, start = mBoard.Now();
    // The counter gives each capture noise of its own.
    const std::uint64_t seed = Mix(++mSeed, static_cast<std::uint64_t>(asic));
    for (int number = 0; number < slices; ++number) {
        const Slice& slice = chip.slices[number];
        const ChannelRecipe input =
            slice.channel < mBoard.Type().channels ? mFrontEnd.Recipe(slice.channel) : ChannelRecipe{MakeConstant(0)};
        // In eighths of a code, as the bit weights are. The slice's gain turns about code 128: an
        // input zero of 138 with gain 1.1 and no offset gives 8 * (10 * 1.1 + 128) = 1112.
        const auto zero = static_cast<float>(8 * ((input.zero - 128) * slice.gain + 128 + slice.zero));
        const auto gain = static_cast<float>(8 * input.gain * slice.gain);
        // On ASIC 0 slice 0 takes samples 13, 45, 77 and so on, and slice 19 begins at sample 0.
        const std::uint64_t first = (firstOfSliceZero[asic] + static_cast<std::uint64_t>(number)) % slices;
        const std::uint64_t rowSeed = Mix(seed, static_cast<std::uint64_t>(number));
        std::int64_t row = 0;
        for (std::uint64_t sample = first; sample < count; ++row) {
            alignas(64) LevelRow levels;
            alignas(32) std::array<std::uint32_t, rowLength> raw;
            const Time time = start + static_cast<Time>(sample) * period + slice.late;
            // When Levels returns true, its first level stands for the whole row.
            if (input.signal->Levels({time, slices * period}, levels)) levels.fill(levels[0]);
            const NoiseRow& random = NoiseRowAt(NoiseKind::normal, rowSeed, row);
            ApproximateRow(levels.data(), random.values.data(), zero, gain, 8 * 3 * noise, slice.weights.data(),
                           raw.data());
            // The last row is computed in full, but only samples below count are stored.
            for (int i = 0; i < rowLength && sample < count; ++i, sample += slices) codes[sample] = slice.codes[raw[i]];
        }
    }
}

}  // namespace board
