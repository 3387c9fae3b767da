/*
 * Tests the voltmeter in two halves: its arithmetic on made-up results, without an instrument, and
 * its settings on a whole one. For the auto range a simulated channel closes the loop: it turns
 * volts into codes, the auto range answers with a new range, and the channel applies it before the
 * next result. The reader is fed results by hand, so that age, scale and mode can be checked one
 * at a time.
 */
#include <algorithm>
#include <cmath>

#include "settings/acquisition/voltmeter_range.h"
#include "settings/acquisition/voltmeter_reading.h"
#include "tests/settings/instrument.h"

using namespace orvista;
using namespace orvista::ctrl;

namespace {

// A channel with a signal between two voltages, and limits as the settings have them.
struct tRangedChannel {
    // Both are in volts at the input and stay fixed; only the range changes while the auto range
    // works.
    double bottom, top;
    tChannelRange range;

    tVerticalScale Volts() const { return {range.scale / tVerticalScale::kCodesPerDivision, range.offset}; }
    // Codes end at 1 and 255, so a signal beyond the screen reads as the nearest end, and the auto
    // range can't see how far out it lies. The higher voltage comes first.
    tCodeExtremes Codes() const {
        const auto code = [this](double volts) { return int(std::clamp(std::round(Volts().Code(volts)), 1.0, 255.0)); };
        return {code(top), code(bottom)};
    }
    static double MostOffset(double scale) { return PlatformProfile().MaxOffset(scale); }
    // The last pair reaches six divisions to either side of the offset: with 1 V per division and
    // an offset of 2 V it is -4 V to 8 V.
    tRangeLimits Limits() const {
        const double most = MostOffset(range.scale), reach = 6 * range.scale;
        return {{1e-3, 5}, {-most, most}, {range.offset - reach, range.offset + reach}, MostOffset};
    }
    // The bound comes from the wanted scale, not from the present one, since the largest offset
    // depends on the scale.
    void Set(const tChannelRange& wanted) {
        const double most = MostOffset(wanted.scale);
        range = wanted;
        range.offset = std::clamp(wanted.offset, -most, most);
    }
};

}  // namespace

TEST_CASE("The voltmeter's auto range finds every signal from everywhere, and leaves it alone then") {
    const struct {
        double bottom, top;
    } signals[] = {{0, 0}, {0.7, 0.7}, {-5, -5}, {20, 20}, {-20, -20}, {-0.01, 0.01}, {-1, 1}, {0, 3.3}, {-15, 15}};
    for (const auto& signal : signals) {
        for (const double scale : {1e-3, 5e-3, 0.037, 0.2, 1.0, 5.0}) {
            // A fraction of the largest offset at that scale, so -1 and 1 start at the very ends.
            for (const double place : {-1.0, -0.1, 0.0, 0.1, 1.0}) {
                for (const bool hasMean : {false, true}) {
                    tRangedChannel channel{signal.bottom, signal.top, {}};
                    channel.Set({scale, place * tRangedChannel::MostOffset(scale), 0});
                    cAutoRange autoRange;
                    // Number of the last result that changed the range. As 100 results are fed, a
                    // value of at most 26 also proves that the range then rests for at least 74
                    // results and doesn't swing to and fro.
                    int last = 0;
                    for (int result = 1; result <= 100; ++result) {
                        const tVerticalScale volts = channel.Volts();
                        const double mean = (signal.bottom + signal.top) / 2;
                        const auto next = autoRange.Next(channel.Codes(), volts, channel.range, channel.Limits(),
                                                         hasMean ? std::optional(mean) : std::nullopt);
                        if (next) channel.Set(*next), last = result;
                    }
                    CAPTURE(signal.top);
                    CAPTURE(scale);
                    CAPTURE(place);
                    CAPTURE(hasMean);
                    CHECK(last <= 26);
                    CHECK(!IsCutOffAbove(channel.Codes().highest));
                    CHECK(!IsCutOffBelow(channel.Codes().lowest));
                    // A constant voltage has no height to fill the screen with, and with a known
                    // mean a small height is accepted too.
                    if (signal.top > signal.bottom && !hasMean) {
                        CHECK(channel.Codes().highest - channel.Codes().lowest >= 40);
                    }
                }
            }
        }
    }
}

TEST_CASE("A frequency stays valid for two periods, at least for 18 results") {
    // Two periods of 0.1 Hz last 20 s, those of 0.5 Hz 4 s; the 16 s between them make 100
    // results. At 10 Hz two periods take only 0.2 s, so the minimum of 18 holds.
    const struct {
        double frequency;
        int validFor;
    } cases[] = {{0.1, 126}, {0.5, 26}, {10, 18}, {1e6, 18}};
    for (const auto& each : cases) {
        CAPTURE(each.frequency);
        cVoltmeterReader reader;
        tMeterResults results{.highest = 150, .lowest = 100, .frequency = each.frequency};
        reader.Take(results, {}, eDvmModes::acRms);
        CHECK(!reader.Reading().ShownFrequency());  // none was counted yet
        results.isFresh = true;
        reader.Take(results, {}, eDvmModes::acRms);
        results.isFresh = false;
        int count = 0;
        // Feeds the same results, no longer fresh, until the frequency vanishes. The bound of 1000
        // ends the loop if it never does.
        for (; reader.Reading().ShownFrequency() && count < 1000; ++count) reader.Take(results, {}, eDvmModes::acRms);
        // The result that takes the frequency away is counted as well: at 10 Hz it survives 18 and
        // goes with the 19th.
        CHECK(count == each.validFor + 1);
    }
}

TEST_CASE("Codes become volts at the probe's tip, with their fractions, in every mode") {
    // Code 128 stands for the offset, so a mean of 130.5 is 2.5 codes or 0.1 V at 0.04 V per code.
    // The mean square exceeds the squared mean by 9, which agrees with an AC part of 3 codes or
    // 0.12 V.
    const tMeterResults results{
        .highest = 140, .lowest = 120, .mean = 130.5, .meanSquare = 130.5 * 130.5 + 9, .acRms = 3};
    // A negative scale turns the sign of a DC value but must leave both RMS values positive. The
    // offset of 2 V adds to the mean and not to the AC part.
    const tVerticalScale upright{0.04, 0}, inverted{-0.04, 0}, shifted{0.04, 2};
    const struct {
        eDvmModes mode;
        const tVerticalScale& scale;
        double value;
    } cases[] = {
        {eDvmModes::acRms, upright, 0.12},
        {eDvmModes::acRms, inverted, 0.12},
        {eDvmModes::dc, upright, 0.1},
        {eDvmModes::dc, inverted, -0.1},
        {eDvmModes::dc, shifted, 2.1},
        {eDvmModes::dcRms, upright, std::hypot(0.1, 0.12)},
        {eDvmModes::dcRms, inverted, std::hypot(0.1, 0.12)},
        {eDvmModes::dcRms, shifted, std::hypot(2.1, 0.12)},
    };
    for (const auto& each : cases) {
        cVoltmeterReader reader;
        reader.Take(results, each.scale, each.mode);
        CHECK(reader.Reading().value == doctest::Approx(each.value));
    }
}

// Each text is applied to a freshly reset instrument. Auto range needs a channel that the trigger
// doesn't use and that isn't inverted, and it goes off as well when such a conflict arises later.
// AC coupling removes the DC part, so that mode gives way to acRms while the frequency stays
// available.
TEST_CASE("What the voltmeter can do follows coupling, time mode, trigger and inversion") {
    tInstrument instrument;
    const struct {
        const char *set, *then;
    } cases[] = {
        {"dvmsState=on dvmMode=dc", "dvmsState=on dvmMode=dc"},
        {"dvmMode=dc chan1Coupling=ac", "dvmMode=acRms"},
        {"dvmMode=freq chan1Coupling=ac", "dvmMode=freq"},
        {"dvmsState=on timeMode=roll", "dvmsState=off"},
        {"dvmsState=on timeMode=xy", "dvmsState=off"},
        {"dvmsAutoRange=on", "dvmsAutoRange=off"},  // the trigger uses channel 1
        {"dvmSrc=ch2 dvmsAutoRange=on", "dvmsAutoRange=on"},
        {"dvmSrc=ch2 dvmsAutoRange=on edgeSrc=ch2", "dvmsAutoRange=off"},
        {"dvmSrc=ch2 dvmsAutoRange=on chan2Invert=on", "dvmsAutoRange=off"},
        {"dvmSrc=ch2 dvmsAutoRange=on dvmSrc=ch1", "dvmsAutoRange=off"},
    };
    for (const auto& each : cases) {
        instrument.Reset();
        CAPTURE(std::string(each.set));
        instrument.Set(each.set);
        instrument.Check(each.then);
    }
}
