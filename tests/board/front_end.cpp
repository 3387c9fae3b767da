/*
 * Programs the front end with register words worked out from a scale, an offset and a trigger
 * level, then checks that the model turns those words back into the same setting. Setting does the
 * sum in one direction: it picks range, vernier and comparator codes and writes them. The test
 * then reads gain, zero and the two trigger levels from the front end. One board serves for the
 * whole list, so each setting also has to replace the one before it.
 */
#include "board/analog_front_end.h"

#include <doctest/doctest.h>

#include <algorithm>
#include <cmath>

#include "board/door.h"

using namespace board;

namespace {

// What the drivers make of a scale, an offset and a trigger level with the default calibration factors of the
// four-channel model, in volts at the connector.
struct Setting {
    double scale, offset, level;
    int magnify = 1;

    void Program(Board& board, AnalogFrontEnd& frontEnd) {
        constexpr double ranges[] = {0.05, 0.08,  0.08,  0.129, 0.129, 0.208, 0.262, 0.262,
                                     0.42, 0.482, 0.482, 0.779, 0.957, 1.255, 1.55,  2.5};
        constexpr int stages[] = {0xA40, 0x840, 0x240, 0xA00, 0x040, 0x800, 0x200, 0xE40,
                                  0x000, 0xC40, 0x640, 0xE00, 0x440, 0xC00, 0x600, 0x400};
        constexpr double levels[] = {0.54598, 0.45811,  0.37094,  0.28328,  0.19698,  0.10919,
                                     0.02576, -0.06219, -0.14816, -0.23574, -0.32277, -0.41038};
        const double full = 8 * scale;
        const bool wide = full > 1.6079;
        const double divider = wide ? 0.04 : 1, error = wide ? 0.010977 : 0;
        // Takes the smallest range that holds the full screen of 8 divisions. At 0.1 V a division
        // that is 0.8 V, which gets the range of 0.957 V.
        int gain = 0;
        while (gain < 15 && ranges[gain] < full * divider) ++gain;
        double vernier = ranges[gain] / (full * divider);
        // The vernier reaches less than a factor of two; the rest is left to magnification. At 1
        // mV the factor is 0.05 / 0.008 = 6.25, which becomes a magnification of 4 and a vernier
        // of 1.5625, code 143.
        for (magnify = 1; vernier >= 2; vernier /= 2) magnify *= 2;
        const int code = static_cast<int>(std::min(255.0, -254.5 + 255 * vernier));
        const double step = (wide ? 12.83 : 1) * -4.03e-5;
        // The step is negative, so a higher offset gives a higher code. The 0.5 rounds, as the
        // cast cuts off.
        const auto offsetCode = static_cast<std::uint32_t>(-error / step - 5.28 / -4.03e-5 - offset / step + 0.5);

        const double volts =
            0.019 + 3e-8 * code * code + (level - offset) * 0.42 / ranges[gain] * divider;  // at the comparator
        // The levels fall, so the search stops at the first one below the wanted voltage and the
        // fine code counts down from the one before. The voltage must therefore not be above the
        // first level. For 0.0630 V it stops at 6, and fine is (0.0630 - 0.1092) * -2770 = 128.
        int coarse = 0;
        while (coarse < 11 && levels[coarse] >= volts) ++coarse;
        const int fine = static_cast<int>((volts - levels[coarse - 1]) * -2770);

        const std::uint32_t control = (wide ? 0x40 : 0x41) << 12;
        // The pulse goes first; the words after it repeat the relay byte without the pulse bits,
        // so the relay's state holds.
        frontEnd.Write(0, control | (wide ? 0x80 : 0x30) << 12);  // the relay's pulse
        frontEnd.Write(0, control | stages[gain] | 0x100);
        frontEnd.Write(0, control | 4 | code << 4);
        frontEnd.Write(0, control | 1 | (coarse + 1) << 4);
        frontEnd.Write(0, control | 5 | 8 | fine << 4);
        frontEnd.Write(0, control | 7 | 39 << 6);
        Door::Write(board, Window::asicMaster, reg::Row(reg::dac_offset1).offset, Width::word, offsetCode);
    }
};

}  // namespace

TEST_CASE("a scale and an offset give 25 codes a division, and the trigger level is where it was set") {
    Board board{Model{}};
    board.SetClockSpeed(0);
    AnalogFrontEnd& frontEnd = board.Get<AnalogFrontEnd>();
    // Copied, because Program sets the magnification, which the checks need afterwards.
    for (Setting setting : {Setting{1e-3, 0, 1e-3},
                            {2e-3, 0.5, 0.502},
                            {5e-3, 0, -5e-3},
                            {12.3e-3, -0.1, -0.09},
                            {50e-3, 0, 0.1},
                            {0.1, 1.9, 2},
                            {0.2, 0, 0},
                            {0.3, 7, 7.5},
                            {1, -20, -18},
                            {5, 0, -10}}) {
        CAPTURE(setting.scale);
        CAPTURE(setting.offset);
        setting.Program(board, frontEnd);
        const ChannelRecipe& recipe = frontEnd.Recipe(0);
        // The front end gives only its own share of the gain: at 1 mV and a magnification of 4
        // that is 6.25 codes a division.
        CHECK(recipe.gain * setting.scale * setting.magnify == doctest::Approx(25).epsilon(0.006));
        // The offset voltage belongs in the middle of the screen, code 128. The error is taken as
        // seen after magnification: a twentieth of a division, and 0.6 for rounding.
        CHECK(std::abs(recipe.zero + recipe.gain * setting.offset - 128) * setting.magnify < 0.05 * 25 + 0.6);
        const Comparator& trigger = frontEnd.TriggerInput(0, 0);
        // The trigger has one level for rising and one for falling, and the level that was set
        // lies halfway between them.
        CHECK(std::abs((trigger.rises + trigger.falls) / 2 - setting.level) < 0.05 * setting.scale);
        CHECK((trigger.rises - trigger.falls) / setting.scale / setting.magnify == doctest::Approx(0.41).epsilon(0.02));
    }
}
