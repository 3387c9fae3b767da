/*
 * Sets up inputs in volts and compares the outcome with the board's model of the analog hardware.
 * Most cases fill in a tChanFrontEnd, call the SetChan functions that pass it on, and then read
 * the recipe or the comparators under board::Lock. Filling in fields alone changes nothing on the
 * board, so the calls have to come after it. The helpers count channels from 0: ch2 is channel 1.
 */
#include <doctest/doctest.h>

#include <algorithm>
#include <cmath>
#include <initializer_list>

#include "board/analog_front_end.h"
#include "hardware/chips/asic_peripherals.h"
#include "hardware/frontend/input_activity.h"
#include "hardware/frontend/preamp.h"
#include "hardware/setup/vertical_scale.h"
#include "runtime/os_threads.h"
#include "tests/frontend/front_end_board.h"

using namespace orvista;

namespace {

board::ChannelRecipe Recorded(const tFrontEndBoard& instrument, int channel) {
    const auto lock = board::Lock();
    return instrument->Get<board::AnalogFrontEnd>().Recipe(channel);
}
// The mean code that the converter gives for volts behind the coupling.
double Code(const tFrontEndBoard& instrument, int channel, double volts) {
    const board::ChannelRecipe recipe = Recorded(instrument, channel);
    return std::clamp(recipe.zero + recipe.gain * volts, 0.0, 255.0);
}
board::Comparator Trigger(const tFrontEndBoard& instrument, int channel, int comparator) {
    const auto lock = board::Lock();
    return instrument->Get<board::AnalogFrontEnd>().TriggerInput(channel, comparator);
}

// Between the steps of 1, 2 and 5, too, and at the borders of paths and gains.
constexpr double scales[] = {0.001,  0.0013, 0.002, 0.0031, 0.005, 0.0077, 0.01, 0.0128, 0.02, 0.031, 0.05, 0.074, 0.1,
                             0.1005, 0.101,  0.13,  0.2,    0.202, 0.31,   0.5,  0.743,  1,    1.7,   2,    3.3,   5};
// Two of these have just two channels, so the cases that go through the list use ch1 and ch2.
constexpr const char* models[] = {"model brask", "model brask bandwidth=1000", "model tarnik bandwidth=100 channels=2",
                                  "model entry channels=2"};

}  // namespace

TEST_CASE("codes are volts again, at every scale and offset") {
    for (const char* model : models) {
        tFrontEndBoard instrument(model);
        CAPTURE(model);
        tChanFrontEnd& input = ChanFrontEnd(eChanId::ch2);
        for (const bool fiftyOhm : {false, true}) {
            input.mImpedance = fiftyOhm ? eImpedance::fiftyOhm : eImpedance::oneMegohm;
            for (const double scale : scales) {
                if (scale > PlatformProfile().VoltsPerDivision(fiftyOhm).max) continue;
                const double reach = PlatformProfile().MaxOffset(scale, fiftyOhm);
                for (const double offset : {0.0, reach, -reach, 0.3 * reach}) {
                    for (const double probe : {1.0, 10.0}) {
                        input.mInvert = !input.mInvert;
                        input.mProbeAtten = probe;
                        // Range, offset and level are volts at the probe's tip. With scale 0.1 and
                        // probe 10 the range is 8 V; 3.5 divisions above an offset of 0 are 3.5 V
                        // there and 0.35 V at the input.
                        input.mRange = 8 * scale * probe;
                        input.mOffset = offset * probe;
                        SetChanYScale(input);
                        const tVerticalScale volts = WorkingScale(eChanId::ch2);
                        CAPTURE(fiftyOhm);
                        CAPTURE(scale);
                        CAPTURE(offset);
                        CAPTURE(input.mInvert);
                        for (const double division : {-3.5, 0.0, 3.5}) {
                            const double level = input.mOffset + division * scale * probe;
                            // The recipe knows nothing of the inversion, which lies in the working
                            // scale, so an inverted channel gets the level negated at its input.
                            const double code = Code(instrument, 1, (input.mInvert ? -level : level) / probe);
                            CHECK(std::abs(volts.Volts(code) - level) / input.mRange < 0.02);
                        }
                    }
                }
            }
        }
    }
}

TEST_CASE("the comparators switch where the trigger level is set") {
    constexpr struct {
        eCoupling coupling;
        eBwLimit bwLimit, hfReject;
        eNRejLimit noiseReject;
    } paths[] = {{eCoupling::dc, eBwLimit::off, eBwLimit::off, eNRejLimit::off},
                 {eCoupling::dc, eBwLimit::on, eBwLimit::off, eNRejLimit::on},
                 {eCoupling::ac, eBwLimit::off, eBwLimit::on, eNRejLimit::off},
                 {eCoupling::lfReject, eBwLimit::off, eBwLimit::off, eNRejLimit::on}};
    for (const char* model : models) {
        tFrontEndBoard instrument(model);
        CAPTURE(model);
        tChanFrontEnd& input = ChanFrontEnd(eChanId::ch1);
        for (const auto& path : paths) {
            CAPTURE(&path - paths);
            input.mTrigCoupling = path.coupling;
            input.mBwLimit = path.bwLimit;
            input.mHfReject = path.hfReject;
            input.mNoiseReject = path.noiseReject;
            SetChanBwLimit(input);
            SetChanHfReject(input);
            SetChanTrigCoupling(input);
            for (const double scale : scales) {
                if (scale < 0.01) continue;
                for (const eSlope slope : {eSlope::positive, eSlope::negative, eSlope::either}) {
                    // With three slopes a scale, each slope meets the other polarity at the next
                    // scale.
                    input.mInvert = !input.mInvert;
                    input.mRange = 8 * scale;
                    input.mOffset = -2.5 * scale;
                    // Without its DC part, a signal lies around 0 V.
                    const double centre = path.coupling == eCoupling::dc ? input.mOffset : 0;
                    // Three divisions above the centre: at scale 0.1 that is 0.05 V with DC
                    // coupling, where the offset is -0.25 V, and 0.3 V with the others.
                    input.mTrigLevel = centre + 3 * scale;
                    input.mTrigSlope = slope;
                    SetChanYScale(input);
                    CAPTURE(scale);
                    CAPTURE(slope);
                    CAPTURE(input.mInvert);
                    const double sign = input.mInvert ? -1 : 1;
                    for (const int comparator : {0, 1}) {
                        const board::Comparator trigger = Trigger(instrument, 0, comparator);
                        // With either slope, comparator 0 takes the rising edge and comparator 1
                        // the falling one; otherwise both watch the same edge.
                        const bool rising = slope == eSlope::either ? comparator == 0 : slope == eSlope::positive;
                        // The thresholds are volts at the input. On an inverted channel a rising
                        // trace is a falling input, so the other threshold counts, negated: a
                        // level of 0.05 V on a rising slope needs falls near -0.05 V.
                        const double level = sign * (rising == !input.mInvert ? trigger.rises : trigger.falls);
                        CHECK(std::abs(level - input.mTrigLevel) / scale < 0.1);
                        const double width = path.noiseReject == eNRejLimit::on ? 0.8 : 0.4;
                        // doctest adds 1 to the magnitude before it applies epsilon, so 0.05
                        // allows about 0.07 divisions around 0.4 and 0.09 around 0.8.
                        CHECK((trigger.rises - trigger.falls) / scale == doctest::Approx(width).epsilon(0.05));
                    }
                }
            }
        }
    }
}

TEST_CASE("AC coupling takes the mean away and keeps the rest") {
    tFrontEndBoard instrument("model brask");
    tChanFrontEnd& input = ChanFrontEnd(eChanId::ch1);
    instrument.Run("input ch1 square freq=1000 vpp=0.4 offset=0.7");
    for (const eCoupling coupling : {eCoupling::ac, eCoupling::dc}) {
        input.mCoupling = coupling;
        input.mRange = 1.6;
        // The square wave swings between 0.5 and 0.9 V. AC coupling removes its mean of 0.7 V, so
        // the offset that centres it is 0 there.
        input.mOffset = coupling == eCoupling::ac ? 0 : 0.7;
        SetChanCoupling(input);
        SetChanYScale(input);
        // Ten periods of 1 kHz, taken from the recipe's signal, which is already behind the
        // coupling.
        const board::Range volts = Recorded(instrument, 0).signal->Extremes(0, board::second / 100);
        const auto shown = [&](double level) { return WorkingScale(eChanId::ch1).Volts(Code(instrument, 0, level)); };
        CHECK(shown(volts.min) == doctest::Approx(input.mOffset - 0.2).epsilon(0.02));
        CHECK(shown(volts.max) == doctest::Approx(input.mOffset + 0.2).epsilon(0.02));
    }
}

TEST_CASE("an overload saves the 50 ohm input, and only that") {
    tFrontEndBoard instrument("model brask");
    const auto isFiftyOhm = [](eChanId channel) {
        return Preamp(channel)->StatusText(false).find("50 Ohm") != std::string::npos;
    };
    for (const eChanId channel : {eChanId::ch3, eChanId::ch4}) {
        ChanFrontEnd(channel).mImpedance = eImpedance::fiftyOhm;
        SetChanYScale(ChanFrontEnd(channel));
        REQUIRE(isFiftyOhm(channel));
    }
    CHECK(instrument.Run("input ch4 dc offset=-4.9") == "ok");
    CHECK(instrument.Run("input ch3 sine freq=1000 vpp=18") == "ok");
    // The input isn't switched by the command itself, so this waits for up to 1000 sleeps of 1 ms
    // and stops as soon as ch3 has changed.
    for (int i = 0; i < 1000 && isFiftyOhm(eChanId::ch3); ++i) Os::Sleep(std::chrono::milliseconds(1));
    CHECK_FALSE(isFiftyOhm(eChanId::ch3));
    CHECK(isFiftyOhm(eChanId::ch4));
    // Of bits 12 to 15 just the top one stays set, now that ch4 alone of the two is left at 50
    // ohms.
    CHECK((Fpga().ReadReg(reg::fpga::interrupt_mask) & 0xf000) == 0x8000);
}

TEST_CASE("the inputs without a preamp switch at their levels") {
    for (const char* model : {"model brask", "model tarnik"}) {
        tFrontEndBoard instrument(model);
        CAPTURE(model);
        const auto middle = [](const board::Comparator& input) { return (input.rises + input.falls) / 2; };
        tChanFrontEnd& external = ChanFrontEnd(eChanId::ext);
        for (const double range : {8.0, 1.6}) {
            external.mProbeAtten = 10;
            external.mRange = 10 * range;
            // For a range of 8 this is -56 V at the tip, which the divider by 10 turns into -5.6 V
            // at the connector.
            external.mTrigLevel = -0.7 * external.mRange;
            SetChanTrigLevel(external);
            const auto lock = board::Lock();
            CHECK(middle(instrument->Get<board::AnalogFrontEnd>().ExternalInput()) ==
                  doctest::Approx(-0.7 * range).epsilon(0.001));
        }
        ChanFrontEnd(eChanId::d3).mTrigLevel = 1.4;
        ChanFrontEnd(eChanId::d12).mTrigLevel = -2;
        SetChanTrigLevel(ChanFrontEnd(eChanId::d3));
        SetChanTrigLevel(ChanFrontEnd(eChanId::d12));
        const auto lock = board::Lock();
        board::AnalogFrontEnd& inputs = instrument->Get<board::AnalogFrontEnd>();
        // The level set on d3 is looked for at input 0 and that of d12 at input 15: a level
        // reaches other inputs than its own.
        CHECK(middle(inputs.DigitalInput(0)) == doctest::Approx(1.4).epsilon(0.001));
        CHECK(middle(inputs.DigitalInput(15)) == doctest::Approx(-2).epsilon(0.001));
    }
}

TEST_CASE("a channel uses other factors while its neighbour shares the converter") {
    tFrontEndBoard instrument("model brask");
    // The entry that counts while ch3 shares its converter with ch4. It has to differ from the one
    // used otherwise, or the DAC would show no change.
    FrameCal().channels[2].adcCoeff[1] = {0.01, 1};
    const auto offset = [](cSourceSet acquired) {
        SignalSources().needed.Set(acquired);
        UpdateAdcModes();
        return HoskarIO().GetDac(eDac::offset3);
    };
    const std::uint32_t alone = offset({eChanId::ch2, eChanId::ch3});
    CHECK(offset({eChanId::ch3, eChanId::ch4}) != alone);
    CHECK(offset({eChanId::ch3}) == alone);
    // The set is no part of the instrument, so it is emptied here and not left to the next case.
    SignalSources().needed.Set({});
}

TEST_CASE("who shows the digital channels' activity takes none of it from programs") {
    tFrontEndBoard instrument("model brask");
    const auto isToggled = [](const tLogicActivity& activity) { return (activity.toggled >> 2 & 1) != 0; };
    ReadDigitalActivity();
    instrument.Run("input d2 square freq=100000 vpp=3 offset=1.5");
    Os::Sleep(std::chrono::milliseconds(5));
    CHECK(isToggled(ShownDigitalActivity()));
    instrument.Run("input d2 dc offset=0");
    // Drops the edges between the last look and the end of the square wave, so that the next call
    // reports only what came after.
    ShownDigitalActivity();
    CHECK(!isToggled(ShownDigitalActivity()));
    // Looking at the shown activity took nothing from this record: the program still gets the
    // edges once, and its second read finds none.
    CHECK(isToggled(ReadDigitalActivity()));
    CHECK(!isToggled(ReadDigitalActivity()));
}
