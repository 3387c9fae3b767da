/*
 * Turns generator settings into register writes for channel R and the output stage, and keeps
 * channel G's signal for the second demo output. SetWaveform makes a table, plays it and derives
 * gain, range and noise from the stored settings; EnableOutput then puts the demo outputs and the
 * relay in their state. Signals from elsewhere begin with BeginOtherSignal, which empties
 * mSettings, and without settings EnableOutput keeps the relay off. mStandingSignalPending says
 * that channel G has to be loaded anew before it can serve as the probe compensation.
 */
#include "hardware/generator/wave_generator.h"

#include <algorithm>

#include "hardware/chips/asic_access.h"
#include "hardware/generator/arbitrary_waveform.h"
#include "hardware/generator/demo_patterns.h"
#include "hardware/generator/output_stage.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

constexpr auto R = eGenChannel::R, G = eGenChannel::G;

constexpr double fiftyOhmFactor = 2.006;             // what an output of 50 ohm loses to such a load
constexpr double squareFilter = false;               // its tables serve every shape
constexpr double levelSpan = 850, noiseSpan = 1023;  // codes of a full scale, and of all noise

// Up to this frequency the FPGA helps with finer steps.
constexpr double preciseUpTo = 6000;

bool IsPrecise(const tWavegenSettings& settings) {
    return settings.frequency <= preciseUpTo && !settings.modulationOn;
}

}  // namespace

cHoskarArb& WavegenDriver() {
    static cHoskarArb driver;
    return driver;
}

// The assignment forgets the settings and marks the standing signal as pending, so that
// EnableOutput(false) loads channel G again after the block's reset.
void cHoskarArb::Init() {
    *this = {};
    GeneratorBlock().ResetAll();
    WavegenOutputStage().SetSafeState();
    EnableOutput(false);
}

// A second count means a table of two points: each becomes a segment of its own, repeated by its
// count. A square of 1 kHz with 20 % duty has the counts 20000 and 80000. Otherwise both segments
// span the whole table, which must hold at least one code, or last would be -1.
void cHoskarArb::PlayTable(const tWaveformTable& table) {
    cGeneratorBlock& block = GeneratorBlock();
    const int last = static_cast<int>(table.codes.size()) - 1;
    block.WriteSamples(R, table.codes);
    if (table.count2 != 0)
        block.SetSegments(R, 0, 0, 1, 1);
    else
        block.SetSegments(R, 0, last, 0, last);
    block.SetFrameCounts(R, table.count1, table.count2);
}

void cHoskarArb::SetWaveform(const tWavegenSettings& settings) {
    // The table's change is taken for the arbitrary shape alone; under another shape it isn't
    // asked for here.
    const bool arbChanged = settings.shape == eFgenSig::arbitrary && ArbMgr().TakeTableChanged();
    if (!mRebuild && !arbChanged && mSettings == settings) return;

    cGeneratorBlock& block = GeneratorBlock();
    const bool isNew = mRebuild || !mSettings || mSettings->shape != settings.shape;
    // A new signal counts as coming from 0 Hz, so its levels are written after its frequency.
    const double before = isNew ? 0 : mSettings->frequency;
    // While another signal plays, the output can be on with its relay off. EnableOutput has to run
    // once more when mSettings is there again.
    const bool hasOtherOutput = mOutputOn && !mSettings;
    mSettings = settings;
    mRebuild = false;
    if (isNew) {
        DemoPattern().Stop();
        SetFirstOutput(eFirstOutput::nothing);
        SetSecondRole(eSecondRole::standing);
        block.ResetChannel(R);
    }
    const tWaveformTable table = MakeTable(settings, ArbMgr().Table());
    PlayTable(table);

    // A higher frequency needs more gain: what is smaller comes first, so that the signal never exceeds its levels.
    const bool falls = settings.frequency < before;
    if (falls) ApplyLevels();
    mInterpolates = table.interpolate;
    mIsPrecise = table.count2 == 0 && IsPrecise(settings);
    mFrequencyStep = block.SetFrequencyStep(R, table.step, mInterpolates, mIsPrecise);
    if (!falls) ApplyLevels();

    if (settings.demonstrationActive) {
        SetFirstOutput(eFirstOutput::R);
        SetSecondRole(eSecondRole::level);
        constexpr std::uint32_t middle = 256;
        if (settings.shape == eFgenSig::dc) block.Write(R, reg::R_WFM_OFFSET_ADJ, middle);
        // The demonstration changes both channels, so the next call builds everything again even
        // with equal settings, and channel G is reloaded when it next has to stand.
        mRebuild = mStandingSignalPending = true;
    }
    if (hasOtherOutput) EnableOutput(true);
}

// Splits the amplitude between range and gain: the stage names a full scale, and the gain makes up
// the rest. With an amplitude equal to the full scale, a sine gets 850 / 1018 = 0.835 before
// flatness, so that its wider codes span as much as a square's. Needs mSettings to be filled.
void cHoskarArb::ApplyLevels() {
    const tWavegenSettings& settings = *mSettings;
    const bool isNoise = settings.shape == eFgenSig::noise;
    const double load = settings.load == eFgenImp::fiftyOhm ? fiftyOhmFactor : 1;
    const double amplitude = settings.shape == eFgenSig::dc ? 0 : settings.amplitude * load;
    const double offset = settings.offset * load, noise = settings.noiseLevel * load;
    const tShapeCodes& codes = ShapeCodes(settings.shape);
    const double flatness = FlatnessCorrection(settings.shape, settings.frequency);
    // Moves shapes whose zero isn't code -1. Before flatness, a gaussian pulse of 1 V needs 219 /
    // 728 = 0.30 V, a sine 0.
    const double shift = (-codes.zero - 1) * flatness * amplitude / codes.span;

    cPellinWaveGen& stage = WavegenOutputStage();
    const double fullScale = stage.GetFullScale(squareFilter, noise + amplitude, offset, codes.offsetLimit);
    // For the noise shape the amplitude goes into the noise gain below instead.
    const double gain = isNoise ? 1 : amplitude * levelSpan / (codes.span * fullScale) * flatness;
    const auto writeRange = [&] {
        stage.ApplyOutput(squareFilter, noise + amplitude, offset, shift, codes.offsetLimit);
    };
    // Down before up.
    const bool falls = gain < GeneratorBlock().AmplitudeGain(R);
    if (!falls) writeRange();
    GeneratorBlock().SetAmplitudeGain(R, gain);
    if (falls) writeRange();
    // RestoreCarrier writes this value, capped at 1, and not the one from above.
    mAmplitudeGain = std::min(gain, 1.0);
    GeneratorBlock().SetNoiseGain(R, (isNoise ? amplitude : noise) * levelSpan / (fullScale * noiseSpan));
}

// The registers may no longer hold what was last written, hence Invalidate before the same values
// go out again. The pending flag is set before the role, since SetSecondRole reloads channel G
// only when it is set.
void cHoskarArb::RestoreCarrier() {
    if (!mSettings) return;
    for (const reg::Asic id : {reg::R_WFM_AMP_ADJ, reg::R_WFM_FREQ_ADJ}) Hoskar().Invalidate(masterAsic, id);
    GeneratorBlock().SetAmplitudeGain(R, mAmplitudeGain);
    GeneratorBlock().SetFrequencyStep(R, mFrequencyStep, mInterpolates, mIsPrecise);
    GeneratorBlock().Write(R, reg::R_wfm_select, 0);
    mStandingSignalPending = true;
    SetSecondRole(eSecondRole::standing);
}

// Switching off also overwrites the stored roles, so a later switching on starts from standing and
// nothing unless they have been set again. The relay needs both the output on and settings.
void cHoskarArb::EnableOutput(bool on) {
    if (on) {
        ApplySecondRole();
        ApplyFirstOutput();
        GeneratorBlock().Run();
    } else {
        SetSecondRole(eSecondRole::standing);
        SetFirstOutput(eFirstOutput::nothing);
        constexpr std::uint32_t standingSignal = 4;
        GeneratorBlock().Run(standingSignal);
    }
    mOutputOn = on;
    if (!mSettings && on) WavegenOutputStage().ReapplyOutput();
    WavegenOutputStage().SetOutputRelay(on && mSettings);
}

bool cHoskarArb::GetOverload() {
    return WavegenOutputStage().IsOverloaded();
}

void cHoskarArb::SetSecondRole(eSecondRole role) {
    mSecondRole = role;
    ApplySecondRole();
}

// Standing with nothing pending writes nothing, so a method that disturbs channel G has to set the
// flag.
void cHoskarArb::ApplySecondRole() {
    constexpr std::uint32_t dcLevel = 0, memory = 3;
    if (mSecondRole == eSecondRole::standing && mStandingSignalPending) StartStandingSignal();
    if (mSecondRole != eSecondRole::standing)
        GeneratorBlock().Write(G, reg::R_output_control, mSecondRole == eSecondRole::plays ? memory : dcLevel);
}

// The probe compensation: 1 kHz of two levels with short ramps between them.
void cHoskarArb::StartStandingSignal() {
    cGeneratorBlock& block = GeneratorBlock();
    mStandingSignalPending = false;
    block.ResetChannel(G);
    block.SetFrameCounts(G, 1, 0);
    // The entry model's output adds 31 codes itself.
    constexpr int half = 400, high = 371, ownShift = 31;
    // The 800 points play a thousand times a second, half of them at 371 and half at 0, or at 340
    // and -31 on the entry model. Interpolation draws each change of level over one point, 1.25
    // us.
    const int shift = PlatformProfile().platform == ePlatform::braskEntry ? ownShift : 0;
    std::vector<std::int16_t> codes(2 * half, static_cast<std::int16_t>(-shift));
    std::fill_n(codes.begin(), half, static_cast<std::int16_t>(high - shift));
    block.WriteSamples(G, codes);
    block.SetSegments(G, 0, 2 * half - 1, 0, 2 * half - 1);
    constexpr double step = 2 * half * 1000 / cGeneratorBlock::stepsPerSecond;
    block.SetFrequencyStep(G, step, true);
    block.SetAmplitudeGain(G, 1);
}

void cHoskarArb::SetFirstOutput(eFirstOutput output) {
    mFirstOutput = output;
    ApplyFirstOutput();
}

void cHoskarArb::ApplyFirstOutput() {
    if (mFirstOutput == eFirstOutput::nothing) Hoskar().WriteRef(masterAsic, reg::B_dc_mux_cnt_en, 0);
    // The register's codes aren't the enum's values: R is 0 there and 1 here, G is 1 there and 2
    // here.
    const std::uint32_t source = mFirstOutput == eFirstOutput::R ? 1 : mFirstOutput == eFirstOutput::G ? 2 : 3;
    Hoskar().WriteRef(masterAsic, reg::B_output_control, source);
}

// The next SetWaveform then takes its signal as new, resets channel R and, if the output is on,
// runs EnableOutput for the relay.
void cHoskarArb::BeginOtherSignal() {
    mSettings.reset();
    mRebuild = true;
}

// Stores the roles without writing them; EnableOutput(true) brings them to the outputs. The
// channels in use are reset and stopped before the run bits are written.
void cHoskarArb::StartChannel(std::uint32_t runBits, const tPlay& r, const std::optional<tPlay>& g) {
    cGeneratorBlock& block = GeneratorBlock();
    mFirstOutput = eFirstOutput::R;
    mSecondRole = g ? eSecondRole::plays : eSecondRole::level;
    mStandingSignalPending = true;
    const auto prepare = [&block](eGenChannel channel, const tPlay& play) {
        block.ResetChannel(channel);
        block.SetAmplitudeGain(channel, 1);
        block.SetFrameCounts(channel, play.count1, play.count2);
        block.Write(channel, reg::R_mode_sel, play.once);
        block.StopChannel(channel);
    };
    prepare(R, r);
    if (g) prepare(G, *g);
    block.SetRunBits(runBits);
}

// Levels 0 to 3 give the codes -426, -1, 424 and -511; other numbers are clamped to the nearest of
// these. Channel R plays a single point with step 0 and gain 1, which makes the level steady.
void cHoskarArb::SetCalibrationLevel(int level) {
    const tShapeCodes& codes = ShapeCodes(eFgenSig::square);
    const int levels[] = {codes.min, codes.zero, codes.max, -511};
    BeginOtherSignal();
    mStandingSignalPending = true;
    cGeneratorBlock& block = GeneratorBlock();
    SetFirstOutput(eFirstOutput::G);
    block.Run(0);
    block.ResetChannel(R);
    block.SetFrameCounts(R, 1, 0);
    block.SetRunBits(1);
    block.SetAmplitudeGain(R, 1);
    block.WriteSample(R, 0, static_cast<std::int16_t>(levels[std::clamp(level, 0, 3)]));
    block.SetFrequencyStep(R, 0, false);
    block.SetSegments(R, 0, 0, 0, 0);
    block.Run();
}

}  // namespace orvista
