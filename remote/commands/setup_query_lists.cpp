/*
 * Builds the lists of queries whose answers together restore a subsystem, and hands each list to
 * the call's AnswerSettings. The hardware profile and the current settings decide which queries go
 * in, so that a list fits the instrument as it is set now. Lists for channels, pods and buses are
 * written for the first unit and rewritten for the one in the header. The order within a list is
 * the order in which the settings come back, so a setting that alters others has to stand before
 * them.
 */
#include "remote/commands/setup_query_lists.h"

#include <string>
#include <string_view>

#include "remote/commands/command_tree.h"
#include "runtime/platform_profile.h"
#include "settings/display/display_controls.h"
#include "settings/math/math_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista {
namespace {

using namespace ctrl;

// Turns the queries of the first one of several units, "CHAN1", into those of another one.
std::string ForUnit(std::string_view queries, std::string_view unit, int number) {
    // The unit must end in exactly one digit, which the number replaces: "CHAN1" and 3 give
    // "CHAN3", "DIG0" and 12 give "DIG12". The search goes on behind the inserted name. Otherwise
    // it would find "CHAN1" again and never end when the number is 1.
    std::string changed(queries);
    const std::string name = std::string(unit.substr(0, unit.size() - 1)) + std::to_string(number);
    for (std::size_t at = 0; (at = changed.find(unit, at)) != std::string::npos; at += name.size()) {
        changed.replace(at, unit.size(), name);
    }
    return changed;
}

// clang-format off
// Between what all functions have. Each may change the scale, which comes last; another g(t) also the frequencies.
const char* FunctionQueries(eFiltType function) {
    // The caller puts ":FUNC:" in front, so each list begins with a query relative to it. Whatever
    // lies in a deeper branch starts again from the root with a colon.
    switch (function) {
        case eFiltType::add:
        case eFiltType::subtract:
        case eFiltType::multiply:
        case eFiltType::divide:
        case eFiltType::powerMultiply:
            return "SOUR1?;SOUR2?;";
        case eFiltType::integrate:
            return "SOUR1?;:FUNC:INT:IOFF?;";
        case eFiltType::fft:
            return "SOUR1?;:FUNC:FFT:SPAN?;CENT?;WIND?;VTYP?;";
        case eFiltType::lowPass:
            return "SOUR1?;:FUNC:FREQ:LOWP?;";
        case eFiltType::highPass:
            return "SOUR1?;:FUNC:FREQ:HIGH?;";
        case eFiltType::linear:
            return "SOUR1?;:FUNC:LIN:GAIN?;OFFS?;";
        case eFiltType::measTrend:
            return "SOUR1?;SOUR2?;:FUNC:TREN:MEAS?;";
        case eFiltType::busTiming:
            return "SOUR1?;:FUNC:BUS:YOR?;YINC?;YUN?;YINC?;";
        case eFiltType::busState:
            return "SOUR1?;:FUNC:BUS:YOR?;YINC?;YUN?;YINC?;;CLOC?;SLOP?;";
        case eFiltType::none:
            // Without an operator, both sources and the settings of FFT and integral are asked
            // for.
            return "SOUR1?;SOUR2?;:FUNC:FFT:SPAN?;CENT?;WIND?;VTYP?;:FUNC:INT:IOFF?;";
        case eFiltType::differentiate:
        case eFiltType::squareRoot:
        case eFiltType::square:
        case eFiltType::absolute:
        case eFiltType::commonLogarithm:
        case eFiltType::naturalLogarithm:
        case eFiltType::exponential:
        case eFiltType::tenToThe:
        case eFiltType::measLog:
        case eFiltType::magnify:
            break;
    }
    // Functions of one source that have no parameters of their own end here.
    return "SOUR1?;";
}
// clang-format on

}  // namespace

std::string QueriesBelow(std::string_view header, std::span<const CommandRow> rows, const std::string& number) {
    using enum CommandForm::eKind;
    // Both the command and the query of a row must pass this: what can only be set has no answer,
    // and what can only be asked could not be restored.
    const auto keeps = [](const CommandForm& form) { return form.kind == control || form.kind == handler; };
    std::string queries;
    for (const CommandRow& row : rows) {
        const std::string_view name = row.header;
        if (!name.starts_with(header) || !keeps(row.command) || !keeps(row.query)) continue;
        // The header has to end where a keyword ends. "AB" takes "AB:C" and "AB[:C]", with an
        // optional keyword, but not "ABC:D".
        if (const char next = name.substr(header.size()).front(); next != ':' && next != '[') continue;
        queries += ShortHeader(name, number) + "?;";
    }
    return queries;
}

Happening MaskTestSetup(RemoteCall& call) {
    // A query without a leading colon stays in the branch of the one before it: behind RMOD:TIME?
    // the queries WAV? and SIGM? belong to RMOD. Moving one to another place can change what it
    // asks for.
    return call.AnswerSettings(
        ":MTES:SOUR?;ENAB?;LOCK?;:MTES:AMAS:SOUR?;UNIT?;XDEL?;YDEL?;:MTES:SCAL:X1?;XDEL?;Y1?;Y2?;BIND?;"
        ":MTES:RMOD?;RMOD:TIME?;WAV?;SIGM?;:MTES:RMOD:FACT:STOP?;PRIN?;SAVE?;");
}

Happening DemoSetup(RemoteCall& call) {
    return call.AnswerSettings(":DEMO:FUNC?;OUTP?;");
}

// The load comes first: it would change the voltages.
Happening WavegenSetup(RemoteCall& call) {
    if (!PlatformProfile().waveGenerator) return Happening::hardwareMissing;
    return call.AnswerSettings(":WGEN:OUTP:LOAD?;:WGEN:FUNC?;OUTP?;FREQ?;VOLT?;VOLT:OFFS?;");
}

Happening MeasureSetup(RemoteCall& call) {
    return call.AnswerSettings(PlatformProfile().measurementStatistics ? ":MEAS:SOUR?;STAT?;" : ":MEAS:SOUR?;");
}

Happening TimebaseSetup(RemoteCall& call) {
    // Asked first, so the zoom's list wins over the test for XY below. POS? stands twice, first
    // for MAIN and then for WIND.
    if (IsZoomAsked()) return call.AnswerSettings(":TIM:MODE?;REF?;MAIN:RANG?;POS?;:TIM:WIND:RANG?;POS?;");
    return call.AnswerSettings(timeMode == eTimeMode::xy ? ":TIM:MODE?;" : ":TIM:MODE?;REF?;MAIN:RANG?;POS?;");
}

Happening DisplaySetup(RemoteCall& call) {
    return call.AnswerSettings(labels ? ":DISP:LAB?;VECT?;PERS?;" : ":DISP:VECT?;PERS?;");
}

// Attenuation, coupling and impedance come first: they scale and limit range and offset, so behind these they would
// change or refuse what the message brings back.
Happening ChannelSetup(RemoteCall& call) {
    // The suffix counts from 0, so it is compared with the number of channels as it is, and 1 is
    // added for the header.
    if (call.Suffix(0) >= PlatformProfile().analogChannels) return Happening::hardwareMissing;
    const char* const queries = labels
                                    ? ":CHAN1:PROB?;COUP?;IMP?;RANG?;OFFS?;DISP?;BWL?;INV?;LAB?;UNIT?;PROB:SKEW?;STYP?;"
                                    : ":CHAN1:PROB?;COUP?;IMP?;RANG?;OFFS?;DISP?;BWL?;INV?;UNIT?;PROB:SKEW?;STYP?;";
    return call.AnswerSettings(ForUnit(queries, "CHAN1", call.Suffix(0) + 1));
}

Happening AllChannelsSetup(RemoteCall& call) {
    std::string queries;
    for (int channel = 1; channel <= PlatformProfile().analogChannels; ++channel) {
        // Each channel's part begins with a colon and ends with a semicolon, so the parts can be
        // joined without anything between them.
        queries += ForUnit(":CHAN1:COUP?;IMP?;RANG?;OFFS?;DISP?;BWL?;INV?;", "CHAN1", channel);
    }
    return call.AnswerSettings(queries);
}

// Behind the last channel come the pods.
Happening DigitalSetup(RemoteCall& call) {
    constexpr int firstPod = 16;
    // Suffixes 0 to 15 are digital channels, 16 is POD1 and 17 is POD2. Channel headers count from
    // 0 like the suffix, so only pods need the 1 added.
    if (const int pod = call.Suffix(0) - firstPod; pod >= 0) {
        if (pod > PlatformProfile().LastPod()) return Happening::hardwareMissing;
        return call.AnswerSettings(ForUnit(":POD1:DISP?;THR?;", "POD1", pod + 1));
    }
    if (call.Suffix(0) >= PlatformProfile().digitalChannels) return Happening::hardwareMissing;
    return call.AnswerSettings(ForUnit(":DIG0:DISP?;THR?;LAB?;POS?;", "DIG0", call.Suffix(0)));
}

Happening BusSetup(RemoteCall& call) {
    if (!PlatformProfile().HasDigitalChannels()) return Happening::hardwareMissing;
    return call.AnswerSettings(ForUnit(":BUS1:DISP?;LAB?;MASK?;", "BUS1", call.Suffix(0) + 1));
}

Happening FunctionSetup(RemoteCall& call) {
    // The function's own queries go between the sources of g(t) and the scale. For an FFT the
    // middle reads ":FUNC:SOUR1?;:FUNC:FFT:SPAN?;" and so on, and the colon before the last FUNC
    // leads back out of the FFT branch.
    return call.AnswerSettings(std::string(":FUNC:OPER?;DISP?;:FUNC:GOFT:OPER?;SOUR1?;SOUR2?;:FUNC:") +
                               FunctionQueries(funcOp[0]) + ":FUNC:RANG?;OFFS?;");
}

}  // namespace orvista
