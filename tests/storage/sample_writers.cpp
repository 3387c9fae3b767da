/*
 * Sends records built from a formula through a block transmitter and turns the bytes back into
 * volts and times. Transfer gathers the bytes of one transfer, and CodeAt reads a code from them
 * by the transfer settings alone, so the first test compares what a receiving program would work
 * out with the formula itself. The second test compares text and real numbers with exact results.
 * The record has to exist, and PrepareDataReadout has to succeed, before a readout is sent.
 */
#include <cstring>

#include <doctest/doctest.h>

#include "storage/sample_writers/waveform_record.h"
#include "tests/analysis/record.h"

using namespace orvista;

namespace {

constexpr int count = 70'000;  // more than one piece

// Runs between -1 and 2 V with a hole at time 0, so that a sample without a value travels among
// the others.
double Signal(double time) {
    return time == 0 ? cRecord::noSample : 1.5 * std::sin(time * 300) + 0.5;
}

std::string Transfer(const tDataReadout& readout, const tTransferForm& form) {
    const auto transmitter = CreateBlockXmtr(readout, form);
    std::string data;
    CHECK(SendRecord(readout, *transmitter, [&](std::string_view bytes) { return data += bytes, true; }));
    // A total of 0 is not compared; any other has to be the number of bytes sent.
    if (transmitter->TotalBytes() > 0) CHECK(data.size() == transmitter->TotalBytes());
    return data;
}

// What a program makes of the bytes, from the preamble and the settings alone.
int CodeAt(const std::string& data, std::size_t i, const tTransferSettings& settings) {
    if (settings.format == eTransferFormat::bytes)
        return settings.isUnsigned ? static_cast<std::uint8_t>(data[i]) : static_cast<std::int8_t>(data[i]);
    const auto first = static_cast<std::uint8_t>(data[2 * i]), second = static_cast<std::uint8_t>(data[2 * i + 1]);
    // The bytes 12 34 (hex) give 0x1234 with the most significant first, else 0x3412.
    const int word = settings.mostSignificantFirst ? first << 8 | second : second << 8 | first;
    // Up to here word lies between 0 and 65535; the cast gives it its sign, so 0xFFFF becomes -1.
    return settings.isUnsigned ? word : static_cast<std::int16_t>(word);
}

}  // namespace

TEST_CASE("a transferred record gives the signal by its preamble, in every encoding") {
    InitSigSources();
    for (const eSampleFormat format : {eSampleFormat::codes8, eSampleFormat::codes16}) {
        const cRecord record({.format = format, .count = count, .refIndex = 10, .offset = 0.2}, Signal);
        tDataReadout readout{.source = eChanId::ch1};
        REQUIRE(PrepareDataReadout(readout));
        for (const eTransferFormat encoding : {eTransferFormat::bytes, eTransferFormat::words})
            for (const bool isUnsigned : {false, true})
                for (const bool mostSignificantFirst : {false, true}) {
                    const tTransferSettings settings{
                        .format = encoding, .isUnsigned = isUnsigned, .mostSignificantFirst = mostSignificantFirst};
                    const tPreamble scale = MakePreamble(readout, settings);
                    const std::string data = Transfer(readout, FormOf(settings));
                    // CodeAt does not check its index, so the size must be right before the loop:
                    // 70,000 bytes, or 140,000 as words.
                    REQUIRE(data.size() == count * (encoding == eTransferFormat::words ? 2 : 1));
                    for (std::size_t i = 0; i < count; i += 777) {
                        const double volts =
                            (CodeAt(data, i, settings) - scale.yReference) * scale.yIncrement + scale.yOrigin;
                        const double time = scale.xOrigin + static_cast<double>(i) * scale.xIncrement;
                        // An error of one code step is allowed, or 0.0404 V where the steps are
                        // finer.
                        REQUIRE(std::abs(volts - Signal(time)) <= std::max<double>(scale.yIncrement, 0.04 * 1.01));
                    }
                }
    }
}

TEST_CASE("samples as text and as real numbers") {
    InitSigSources();
    const cRecord record({.format = eSampleFormat::codes8, .count = 4, .refIndex = 1, .interval = 2.5e-7},
                         [](double time) { return time == 0 ? cRecord::noSample : 0.4; });
    tDataReadout readout{.source = eChanId::ch1};
    REQUIRE(PrepareDataReadout(readout));
    // A value takes 13 places here. The terminator stands between values but not after the last,
    // and the hole is sent as 9.9e37.
    CHECK(Transfer(readout, {.format = eTransferFormat::asciiY, .ascii = {.terminator = ','}}) ==
          "  4.00000e-01,  9.90000e+37,  4.00000e-01,  4.00000e-01");
    // The offset is added to the time: -250 ns + 1 s gives 0.99999975. In pairs, the last line
    // ends with a newline too.
    CHECK(Transfer(readout, {.format = eTransferFormat::asciiXY, .ascii = {.fixedWidth = false, .timeOffset = 1}}) ==
          "0.99999975,0.4\n1,9.9e+37\n1.00000025,0.4\n1.0000005,0.4\n");
    // The first line is 34 characters long: 19 for the time, a comma, 13 for the value and the
    // newline.
    CHECK(Transfer(readout, {.format = eTransferFormat::asciiXY}).substr(0, 34) ==
          "-2.500000000000e-07,  4.00000e-01\n");
    const std::string reals = Transfer(readout, {.format = eTransferFormat::reals});
    float values[4];
    REQUIRE(reals.size() == sizeof values);
    std::memcpy(values, reals.data(), sizeof values);
    CHECK(values[0] == doctest::Approx(0.4));
    CHECK(values[1] == 9.9e37f);
}
