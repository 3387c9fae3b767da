// WAVE_GEN: the wave generator, without its settings.

#include "calibration/console/console.h"
#include "hardware/generator/generator_block.h"
#include "hardware/generator/output_stage.h"
#include "hardware/generator/square_templates.h"
#include "hardware/generator/wave_generator.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista {
namespace {

template <class Text>
bool Tell(cDebugCall& call, const Text& text) {
    call.SetResponse("TEXT", text);
    return true;
}

// Plays the settings' signal anew, changed by `change`. False while another one plays.
template <class Change>
bool PlayAgain(Change change) {
    // Without settings there is nothing to repeat, and the callers see false.
    if (!WavegenDriver().Settings()) return false;
    // The copy is taken before BeginOtherSignal, and the change is made to it alone. If the change
    // is refused, the signal that is playing and the driver's own settings stay as they were.
    tWavegenSettings settings = *WavegenDriver().Settings();
    if (!change(settings)) return false;
    WavegenDriver().BeginOtherSignal();
    WavegenDriver().SetWaveform(settings);
    ctrl::fgenAmplitude.Expect(ctrl::forced);  // set again, they count again
    ctrl::fgenOffset.Expect(ctrl::forced);
    return true;
}

// An argument that is missing or no number keeps the present value, so AMPLITUDE can be changed
// without repeating OFFSET.
bool SetVertical(cDebugCall& call) {
    const std::optional<double> amplitude = call.GetNumber("AMPLITUDE"), offset = call.GetNumber("OFFSET");
    return PlayAgain([&](tWavegenSettings& settings) {
        settings.amplitude = amplitude.value_or(settings.amplitude);
        settings.offset = offset.value_or(settings.offset);
        // The limits depend on load and shape, so they are taken from the settings being played.
        // Both values are checked, even when only one was given, and a value equal to a limit
        // passes.
        const ctrl::Limits amplitudes = GetAmplitudeLimits(settings.load, settings.shape),
                           offsets = GetOffsetLimits(settings.load, settings.shape);
        return settings.amplitude >= amplitudes.min && settings.amplitude <= amplitudes.max &&
               settings.offset >= offsets.min && settings.offset <= offsets.max;
    });
}

bool LoadTemplates(cDebugCall&) {
    if (!LoadSquareTemplates()) return false;
    // The result is ignored on purpose of the return value: loading counts as success even if no
    // signal of the settings is playing that could be started again with the new templates.
    PlayAgain([](tWavegenSettings&) { return true; });
    return true;
}

// The points that channel R plays, or with CHAN=G those of G.
bool TellTable(cDebugCall& call) {
    // Anything other than exactly "G", including no CHAN at all, means R.
    const eGenChannel channel = call.GetArg("CHAN") == "G" ? eGenChannel::G : eGenChannel::R;
    std::string codes;
    // The separator is left out while the string is still empty, that is, before the first code.
    // Codes -5, 0 and 12 give "-5,0,12"; a segment without points gives an empty answer.
    for (const std::int16_t code : GeneratorBlock().FirstSegment(channel))
        codes.append(codes.empty() ? "" : ",").append(std::to_string(code));
    call.SetResponse("CODES", codes);
    return true;
}

// Each of these is read for channel R and answered under its name in the register table, so a
// further register needs only an entry here.
constexpr reg::Asic levels[] = {reg::R_DC_offset_reg1, reg::R_DC_offset_reg2, reg::R_dc_mux_reg_val,
                                reg::R_dc_mux_reg_val_off};
bool TellLevels(cDebugCall& call) {
    for (const reg::Asic id : levels) call.SetResponse(reg::Row(id).name, GeneratorBlock().Read(eGenChannel::R, id));
    return true;
}

// CONTROL and SET_WFM_DAC_LEVELS act on the driver directly, past the settings. They therefore
// call Expect(forced) on wavegenMode afterwards, as PlayAgain does for amplitude and offset.
constexpr tDebugWord words[] = {
    {.word = "CONTROL",
     .read = [](const cDebugCall&) -> double { return WavegenDriver().IsOn(); },
     .write =
         [](const cDebugCall&, double on) {
             WavegenDriver().EnableOutput(on != 0);
             ctrl::wavegenMode.Expect(ctrl::forced);
         }},
    {"VERTICAL", SetVertical},
    {"HOSKAR_ARB_STATUS", [](cDebugCall& call) { return Tell(call, WavegenStatusPage(true)); }},
    {"ARB_WFM_TABLE", TellTable},
    {"PRINT_TEMPLATE", [](cDebugCall& call) { return Tell(call, WriteSquareTemplates()); }},
    {"TWEAK_TEMPLATE", LoadTemplates},  // from \temp\SQ_Template.txt
    {.word = "SET_WFM_DAC_LEVELS",      // lowest, zero, highest, just below the lowest
     .write =
         [](const cDebugCall&, double level) {
             WavegenDriver().SetCalibrationLevel(static_cast<int>(level));
             ctrl::wavegenMode.Expect(ctrl::forced);
         },
     .highest = 3},
    {"GET_WFM_DAC_LEVELS", TellLevels},
    {"GET_PROBE_COMP",  // the gain of the square wave for probes
     [](cDebugCall& call) {
         // Taken from generator channel G, the same place that SET_PROBE_COMP writes, so a gain
         // set there can be checked here.
         call.SetResponse("VALUE", GeneratorBlock().AmplitudeGain(eGenChannel::G));
         return true;
     }},
    {.word = "SET_PROBE_COMP",
     .write = [](const cDebugCall&, double gain) { GeneratorBlock().SetAmplitudeGain(eGenChannel::G, gain); }},
};

}  // namespace

constinit const cDebugGrp waveGeneratorGroup{"WAVE_GEN", words};

}  // namespace orvista
