#pragma once

// The serial registers of a converter chip: 32 slices that sample in turn, with the converters, verniers and correction
// tables that make them alike.

#include <array>
#include <cstdint>

namespace reg::converter {

// adc_serial_control: a register's number from bit 1 on, and bit 0 while it takes bits from adc_serial_data, the lowest
// first. The chip takes them over when bit 0 falls.
constexpr std::uint32_t shifts = 1;
constexpr std::uint32_t Select(int number) {
    return static_cast<std::uint32_t>(number) << 1;
}

enum Number { misc20, control, corrections, sliceWords = 4, auxA, auxB, misc78, registers };
constexpr int bits[registers] = {20, 532, 9472, 0, 385, 7, 7, 78};

struct Field {
    int position, width;
};

// Slice s samples after slice s - 1. The registers have them in another order, by the vernier that they share.
constexpr int slices = 32, majorVerniers = 8;
constexpr std::array<int, majorVerniers> majorOrder{2, 6, 0, 4, 1, 5, 3, 7};
constexpr std::array<int, majorVerniers> majorPlaces = [] {
    std::array<int, majorVerniers> places{};
    for (int i = 0; i < majorVerniers; ++i) places[majorOrder[i]] = i;
    return places;
}();
constexpr int PlaceOf(int slice) {
    return 4 * majorPlaces[slice % majorVerniers] + slice / majorVerniers;
}

// The control register
constexpr Field modeA{0, 1}, noDutyCorrection{5, 1}, monitorDll{6, 1}, settingF{8, 5}, inputs{28, 8};
constexpr Field globalGain1{524, 4}, globalGain0{528, 4};
constexpr Field MajorVernier(int number) {
    return {36 + 5 * majorPlaces[number], 5};
}
constexpr Field MinorVernier(int slice) {
    return {76 + 6 * PlaceOf(slice), 6};
}
constexpr Field OffsetDac(int slice) {
    return {268 + 4 * PlaceOf(slice), 4};
}
constexpr int middleOffset = 8;
constexpr Field GainDac(int slice) {
    return {396 + 4 * PlaceOf(slice), 4};
}

// Which of its inputs a slice samples: a bit of `inputs` for those that share a major vernier, in the order of these.
// 1: the first one. Chips with four inputs have the third and fourth one at their even slices.
constexpr int InputOf(std::uint32_t word, int slice, bool hasFourInputs) {
    const bool isFirst = (word >> majorPlaces[slice % majorVerniers] & 1) != 0;
    return (hasFourInputs && slice % 2 == 0 ? 2 : 0) + (isFirst ? 0 : 1);
}

// The correction tables: what three of a slice's twelve raw bits add to its sample, in eighths of a code.
constexpr int groups = 4, groupCodes = 8, sampleZero = 1024;
constexpr Field Correction(int slice, int group, int code) {
    constexpr int first[groups] = {0, 48, 120, 208}, width[groups] = {6, 9, 11, 11};
    constexpr int places[groupCodes] = {1, 0, 3, 2,
                                        5, 7, 4, 6};  // the entries stand in the order 1, 0, 3, 2, 6, 4, 7, 5
    return {296 * PlaceOf(slice) + first[group] + width[group] * places[code], width[group]};
}

// Where adc_capture puts a chip's successive samples, in the DDR memory behind the ASIC.
constexpr std::uint32_t captureWord = 0x1800000;

}  // namespace reg::converter
