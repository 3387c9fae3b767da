/*
 * Brings up a simulated board with its wave generator for the tests and hands out the signals at
 * its outputs. The constructor's order matters: the platform is identified first, because
 * StartAsics takes the number of ASICs from its profile, and the generator and modulation drivers
 * are initialised once the chips are running.
 */
#pragma once

// An instrument's generator with its board, and what comes out of it.

#include "board/patch_panel.h"
#include "hardware/chips/asic_startup.h"
#include "hardware/chips/fpga.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/generator/generator_modulation.h"
#include "hardware/generator/wave_generator.h"
#include "runtime/platform_profile.h"
#include "tests/board/powered_board.h"

namespace orvista {

struct tGeneratingBoard : PoweredBoard {
    explicit tGeneratingBoard(const std::string& model = "model brask") : PoweredBoard(model) {
        IdentifyPlatform(DecodeBoardId(ReadBoardVoltages()));
        SetDefaultFactors(FrameCal());
        Run("clock speed=1000");  // relays take their time
        Fpga().Init(true);
        StartAsics(PlatformProfile().asics);
        WavegenDriver().Init();
        WavegenModulation().Init();
    }
    // Runs before the base class is destroyed, so the FPGA is shut down while the board still has
    // power.
    ~tGeneratingBoard() { Fpga().ShutDown(); }

    // The lock is held for the look-up only; the caller evaluates the signal without it.
    board::SignalPtr At(board::Output output) const {
        const auto lock = board::Lock();
        return board::Powered()->Get<board::PatchPanel>().At(output);
    }

    // As the settings do it.
    void Play(const tWavegenSettings& settings, const tWaveGenModulation& modulation = {}) const {
        WavegenDriver().SetWaveform(settings);
        WavegenDriver().EnableOutput(true);
        WavegenModulation().Apply(modulation);
    }
};

}  // namespace orvista
