/*
 * Turns a function of time into codes in a shared waveform buffer, with matching scale and time
 * axis, and puts the buffer's earlier state back on destruction. The samples belong to the object,
 * so it must outlive whatever reads the buffer. Records on the same buffer may be nested if the
 * later one goes first, as scopes ensure.
 */
#pragma once

// A record of a known signal in a source's waveform buffer, as an acquisition would leave it there.

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <vector>

#include "hardware/records/waveform_buffers.h"

namespace orvista {

struct tRecordSetup {
    eChanId source = eChanId::ch1;
    eWaveType type = eWaveType::screenMain;
    eSampleFormat format = eSampleFormat::codes16;
    int count = 10'000;
    int refIndex = 5'000;  // the sample at time 0
    double interval = 1e-6;
    double range = 8;  // volts from the bottom to the top of the screen
    double offset = 0;
    bool inverted = false;
    eAcqMode mode = eAcqMode::normal;
};

// The signal gives volts at a time, or noSample.
class cRecord {
public:
    static constexpr double noSample = std::numeric_limits<double>::quiet_NaN();
    using tSignal = std::function<double(double)>;

    // The buffer is saved by the initializers, before the body changes it. Format, scale and time
    // then have to be set before the samples, because Store and Code read them.
    cRecord(const tRecordSetup& setup, const tSignal& signal)
        : buffer(*GetSigWaveBuffer(setup.source, setup.type)), mBefore(buffer), mSetup(setup) {
        const bool wide = setup.format == eSampleFormat::codes16 || setup.format == eSampleFormat::computed;
        // The screen is 51,200 codes high in the wide formats and 200 in the others: 8 V give
        // 156.25 uV or 40 mV per code.
        const double voltsPerCode = setup.range / (wide ? 51200 : 200) * (setup.inverted ? -1 : 1);
        buffer.format = setup.format;
        buffer.scale = {setup.offset, voltsPerCode, wide ? 32768 : 128};
        buffer.time = {0, setup.interval, setup.refIndex, setup.count, 0, setup.count - 1, setup.count};
        buffer.info.mode = setup.mode;
        mWords.assign(static_cast<std::size_t>(setup.count) + 1, 0);
        buffer.data = reinterpret_cast<std::byte*>(mWords.data());
        for (int i = 0; i < setup.count; ++i) Store(static_cast<std::size_t>(i), signal);
        buffer.ResetAnalysis();
        buffer.flags.Set(eWaveFlag::filled);
    }
    ~cRecord() {
        // The count of fills goes on upwards instead of returning to its saved number, so the
        // restored contents don't pass for a fill seen before.
        mBefore.fills = buffer.fills + 1;
        buffer = mBefore;
    }
    cRecord(const cRecord&) = delete;
    cRecord& operator=(const cRecord&) = delete;

    tWaveBuffer& buffer;

private:
    int Code(double volts) const {
        // Code 0 stands for a missing sample. This comes before the clamping, since NaN would pass
        // through it and has no integer value.
        if (std::isnan(volts)) return 0;
        const tCodeLimits limits =
            CodeLimits(buffer.format == eSampleFormat::points ? eSampleFormat::codes8 : buffer.format);
        const double code = std::round((volts - buffer.scale.offset) / buffer.scale.scale) + limits.centre;
        return static_cast<int>(std::clamp<double>(code, limits.smallest, limits.largest));
    }
    void Store(std::size_t i, const tSignal& signal) {
        const double time = buffer.time.TimeAt(static_cast<double>(i));
        if (buffer.format == eSampleFormat::codes8) {
            buffer.Codes8()[i] = static_cast<std::uint8_t>(Code(signal(time)));
        } else if (buffer.format == eSampleFormat::points) {
            constexpr int samples = 10;  // in a point
            std::array<int, samples> codes{};
            // Looks at ten moments from this sample towards the next, 0.1 us apart at the default
            // interval, so low and high span what the signal does in between.
            for (int k = 0; k < samples; ++k)
                codes[static_cast<std::size_t>(k)] = Code(signal(time + k * mSetup.interval / samples));
            const auto [low, high] = std::ranges::minmax(codes);
            const auto first = static_cast<std::uint8_t>(codes[0]);
            buffer.Points()[i] = {first, first, static_cast<std::uint8_t>(low), static_cast<std::uint8_t>(high)};
        } else {
            buffer.Codes16()[i] = static_cast<std::uint16_t>(Code(signal(time)));
        }
    }

    tWaveBuffer mBefore;
    const tRecordSetup mSetup;
    // The buffer's data points here; the destructor's body redirects it before these words are
    // freed.
    std::vector<std::uint32_t> mWords;
};

}  // namespace orvista
