#pragma once

// The wave generator: settings in, a signal at the front socket out. The ASIC plays a table from its waveform memory;
// the output stage behind it makes volts of it. Call it with the action lock held.
//
//     WavegenDriver().SetWaveform(settings);   // writes only what differs
//     WavegenDriver().EnableOutput(true);
//     WavegenModulation().Apply(modulation);   // after each SetWaveform

#include <optional>
#include <string>

#include "hardware/generator/generator_block.h"
#include "hardware/generator/waveform_synthesis.h"

namespace orvista {

class cHoskarArb {
public:
    void Init();  // nothing comes out; the probe compensation's square starts

    void SetWaveform(const tWavegenSettings& settings);
    void EnableOutput(bool on);
    bool IsOn() const { return mOutputOn; }
    const std::optional<tWavegenSettings>& Settings() const { return mSettings; }  // nothing while a demo signal plays

    // A voltage from outside stands on the socket. The output must be off then.
    bool GetOverload();

    // As last written: the gain, 1 for full scale, and the table's points in 10 ns.
    double AmplitudeGain() const { return mAmplitudeGain; }
    double FrequencyStep() const { return mFrequencyStep; }
    // The plain carrier again, after the FPGA or channel G has changed it.
    void RestoreCarrier();

    // For signals that come out of the demo outputs instead of the front socket: they write their tables to the block
    // themselves. Channel G has a standing signal otherwise, which is the probe compensation.
    enum class eSecondRole { standing, plays, level };  // what channel G gives to the second demo output
    enum class eFirstOutput { R = 0, G = 1, nothing = 3 };
    void BeginOtherSignal();  // takes the place of the settings' waveform until the next SetWaveform
    struct tPlay {
        std::uint32_t count1 = 1, count2 = 0;
        bool once = false;
    };
    void StartChannel(std::uint32_t runBits, const tPlay& r, const std::optional<tPlay>& g = {});
    void SetSecondRole(eSecondRole role);
    void SetFirstOutput(eFirstOutput output);

    // Steady levels to calibrate the output stage with: lowest, zero, highest, and just below the lowest.
    void SetCalibrationLevel(int level);

private:
    void ApplyLevels();
    void PlayTable(const tWaveformTable& table);
    void StartStandingSignal();
    void ApplySecondRole();
    void ApplyFirstOutput();

    std::optional<tWavegenSettings> mSettings;  // of the waveform that plays; none: another signal
    bool mRebuild = true;
    bool mOutputOn = false, mStandingSignalPending = true;
    eSecondRole mSecondRole = eSecondRole::level;
    eFirstOutput mFirstOutput = eFirstOutput::nothing;
    double mAmplitudeGain = 0, mFrequencyStep = 0;
    bool mInterpolates = false, mIsPrecise = false;
};

cHoskarArb& WavegenDriver();

std::string WavegenStatusPage(bool all);  // what the registers hold, in words

}  // namespace orvista
