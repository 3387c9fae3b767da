#include "calibration/factor_fields.h"

#include <algorithm>
#include <array>
#include <cstdarg>
#include <cstdio>
#include <cstring>
#include <type_traits>

#include "hardware/frontend/calibration_factors.h"
#include "runtime/debug_output.h"
#include "runtime/file_system.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

[[gnu::format(printf, 1, 2)]] std::string Name(const char* format, ...) {
    char text[120];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    return text;
}

// Collects fields by the factors themselves, as they stand in FrameCal().
class cFieldList {
public:
    template <class T>
    void Add(const tFactor<T>& factor, std::string name) {
        constexpr eFactorType type = std::is_same_v<T, float>    ? eFactorType::real32
                                     : std::is_same_v<T, double> ? eFactorType::real64
                                                                 : eFactorType::integer;
        Append(&factor, sizeof factor, type, std::move(name));
    }
    void Add(const tCalLine& line, const std::string& name) {
        Add(line.B1, name + "(x^1)");
        Add(line.B0, name + "(x^0)");
    }
    void Add(const tCalParabola& parabola, const std::string& name) {
        Add(parabola.B2, name + "(x^2)");
        Add(parabola.B1, name + "(x^1)");
        Add(parabola.B0, name + "(x^0)");
    }
    void Append(const void* at, std::size_t size, eFactorType type, std::string name) {
        const auto* const block = reinterpret_cast<const char*>(&FrameCal());
        fields.push_back({std::move(name), type, std::size_t(static_cast<const char*>(at) - block), size});
    }

    std::vector<tFactorField> fields;
};

void AddHeader(cFieldList& list) {
    const tCalHeader& header = FrameCal().header;
    list.Add(header.size, "Calfactor structure size");
    list.Add(header.status, "Calibration Status");
    list.Add(header.revision, "Calibration Revision");
    list.Append(header.software, sizeof header.software + sizeof header.board, eFactorType::text, "SW Revision");
    list.Add(header.temperature, "Frame Temperature");
    list.Add(header.date, "Cal Date");
    list.Add(header.duration, "Calibration Time");
    for (int channel = 0; channel < 4; ++channel)
        for (int row = 0; row < 40; ++row)
            list.Append(&header.results[row][channel], sizeof(eCalResult), eFactorType::integer,
                        Name("Cal Status Channel %d Index %d", channel, row));
}

// --- By step. Those that are measured once for all channels stand there for the first one.

void OverVoltage(cFieldList& list, int) {
    list.Append(FrameCal().overVoltage, sizeof FrameCal().overVoltage, eFactorType::integer, "Over Voltage Value");
}

void Interpolator(cFieldList& list, int) {
    list.Add(FrameCal().interpolatorPreDelay, "Interp Pre Delay Val");
}

void ConverterSignals(cFieldList& list, int) {
    for (int n = 0; n < 4; ++n) {
        const tZirraCalibratorCal& cal = FrameCal().calibrator[n];
        const auto name = [&](const char* what) { return Name("Zirra Calibrator Chan %d %s", n + 1, what); };
        list.Add(cal.level, name("DC Offset"));
        list.Add(cal.dcGain, name("DC Gain Index"));
        list.Add(cal.dcVernier, name("DC Gain Vern"));
        list.Add(cal.acOffsetCode, name("AC Offset Val"));
        list.Add(cal.acGain, name("AC Gain Index"));
        list.Add(cal.acVernier, name("AC Gain Vern"));
    }
}

void Converters(cFieldList& list, int) {
    for (int chip = 0; chip < 2; ++chip) {
        for (const tZirraCalSet& set : FrameCal().converters.sets) {
            list.Add(set.sliceOffset[chip], "Zirra Slice 0 Offset");
            for (int slice = 0; slice < 32; ++slice) {
                list.Add(set.slices[chip][slice].gainDac, Name("Zirra Gain Dac %d", slice));
                list.Add(set.slices[chip][slice].offsetDac, Name("Zirra Offset Dac %d", slice));
                for (int weight = 0; weight < 13; ++weight)
                    list.Add(set.weights[chip][slice][weight], Name("Zirra Coef Slice %d Weight %d", slice, weight));
                list.Add(set.minorVernier[chip][slice], Name("Zirra Minor Vern %d", slice));
            }
            for (int k = 0; k < 8; ++k) list.Add(set.majorVernier[chip][k], Name("Zirra Major Vern %d", k));
        }
    }
}

void OffsetDac(cFieldList& list, int channel) {
    list.Add(FrameCal().channels[channel].offsetCoeff, Name("Chan %d offset dac", channel + 1));
}

void OffsetRange(cFieldList& list, int channel) {
    constexpr const char* ranges[] = {"5V (Tarnik), 2V (Brask)", "20V (Tarnik), 50V (Brask)", "75V (Tarnik only)"};
    for (int range = 0; range < 3; ++range)
        list.Add(FrameCal().channels[channel].offsetRange[range],
                 Name("Chan %d offset range %s", channel + 1, ranges[range]));
}

void AdcModes(cFieldList& list, int channel) {
    for (int mode = 0; mode < 2; ++mode)
        list.Add(FrameCal().channels[channel].adcCoeff[mode],
                 Name("Chan %d adc factors, %d-chan mode ([%d]) (V, ratio)", channel + 1, mode + 1, mode));
}

constexpr const char* paths[2][2] = {{"1M ohm, /1", "1M ohm, /25"}, {"50 ohm, /1", "50 ohm, /10"}};

void Flatness(cFieldList& list, int channel) {
    for (int impedance = 0; impedance < 2; ++impedance)
        for (int divider = 0; divider < 2; ++divider)
            list.Add(FrameCal().channels[channel].flatness[impedance][divider],
                     Name("Chan %d flatness %s", channel + 1, paths[impedance][divider]));
}

void Preamp(cFieldList& list, int channel) {
    constexpr const char* preampPaths[2][2] = {{"/1, 1M ohm", "/25, 1M ohm"}, {"/1, 50 ohm", "/10, 50 ohm"}};
    const tChanCal& cal = FrameCal().channels[channel];
    list.Add(cal.vernGain, Name("Chan %d gain vernier", channel + 1));
    for (int limited = 0; limited < 2; ++limited) {
        for (int impedance = 0; impedance < 2; ++impedance) {
            for (int divider = 0; divider < 2; ++divider) {
                for (int gain = 0; gain < 16; ++gain) {
                    const std::string where = Name("%s, bwLimit %s, preamp gain [%d]", preampPaths[impedance][divider],
                                                   limited ? "on" : "off", gain);
                    list.Add(cal.maxRange[limited][impedance][divider][gain],
                             Name("Chan %d fullscale range %s", channel + 1, where.c_str()));
                    list.Add(cal.offsetError[limited][impedance][divider][gain],
                             Name("Chan %d offset error for %s", channel + 1, where.c_str()));
                }
            }
        }
    }
}

void Attenuators(cFieldList& list, int channel) {
    for (int impedance = 0; impedance < 2; ++impedance)
        for (int divider = 0; divider < 2; ++divider)
            list.Add(
                FrameCal().channels[channel].attenCoeff[impedance][divider],
                Name("Chan %d path offset (B0) and gain ratio (B1) for %s", channel + 1, paths[impedance][divider]));
}

void TriggerDac(cFieldList& list, int channel) {
    const tChanCal& cal = FrameCal().channels[channel];
    for (int trigger = 0; trigger < 2; ++trigger)
        for (int msb = 0; msb < 12; ++msb)
            list.Add(cal.trigMsb[trigger][msb],
                     Name("Chan %d trigger %d msb dac, msb setting [%d]", channel + 1, trigger + 1, msb));
    for (int trigger = 0; trigger < 2; ++trigger)
        list.Add(cal.trigLsbCoeff[trigger], Name("Chan %d trigger %d lsb dac", channel + 1, trigger + 1));
}

void TriggerGain(cFieldList& list, int channel) {
    constexpr const char* limits[] = {" (default), bwLimit off (bw limit 0)", ", bwLimit on (bw limit 1)",
                                      ", hfReject on (bw limit 2)"};
    for (int trigger = 0; trigger < 2; ++trigger)
        for (int limit = 0; limit < 3; ++limit)
            list.Add(FrameCal().channels[channel].trigGain[trigger][limit],
                     Name("Chan %d trigger %d hf gain ratio%s", channel + 1, trigger + 1, limits[limit]));
}

void TriggerHfOffset(cFieldList& list, int channel) {
    constexpr const char* limits[] = {"(default, V), bwLimit off (bw limit 0)", "(V), bwLimit on (bw limit 1)",
                                      "(V), hfReject on (bw limit 2)"};
    for (int trigger = 0; trigger < 2; ++trigger)
        for (int limit = 0; limit < 3; ++limit)
            list.Add(FrameCal().channels[channel].trigHfOffset[trigger][limit],
                     Name("Chan %d trigger %d hf offset %s", channel + 1, trigger + 1, limits[limit]));
}

void TriggerLfOffset(cFieldList& list, int channel) {
    constexpr const char* couplings[] = {"dc", "ac", "lfReject"};
    for (int trigger = 0; trigger < 2; ++trigger)
        for (int coupling = 0; coupling < 3; ++coupling)
            list.Add(FrameCal().channels[channel].trigLfOffset[trigger][coupling],
                     Name("Chan %d trigger %d lf offset (default, V), trig coupling %s", channel + 1, trigger + 1,
                          couplings[coupling]));
}

void TriggerVernierOffset(cFieldList& list, int channel) {
    for (int trigger = 0; trigger < 2; ++trigger)
        for (int limited = 0; limited < 2; ++limited)
            list.Add(FrameCal().channels[channel].trigDcVernOffset[trigger][limited],
                     Name("Chan %d trigger %d coup dc vernier offset, bwLimit %s", channel + 1, trigger + 1,
                          limited ? "on" : "off"));
}

void Hysteresis(cFieldList& list, int channel) {
    for (int reject = 0; reject < 2; ++reject)
        list.Add(FrameCal().channels[channel].hysteresis[reject],
                 Name("Chan %d hysteresis, %s", channel + 1, reject ? "nReject" : "normal"));
}

void Timers(cFieldList& list, int) {
    const tTrigTimerCal& cal = FrameCal().trigTimer;
    list.Add(cal.syncPeriodSelect, "Sync Timer Pd Sel");
    list.Add(cal.syncClick, "Sync Timer per counter click");
    list.Add(cal.syncFineCode, "Sync Timer Fine Dac");
    list.Add(cal.syncZeroTime, "Sync Timer Zero Time");
    list.Add(cal.syncMinFineCode, "Sync Timer Min Fine Dac");
    list.Add(cal.oscillator, "Int Timer Osc Freq");
    list.Add(cal.zeroTime1, "Int Timer Zero Time 1");
    list.Add(cal.zeroTime2, "Int Timer Zero Time 2");
    list.Add(cal.fineGain1, "Int Timer Fine Gain 1");
    list.Add(cal.fineGain2, "Int Timer Fine Gain 2");
    list.Add(cal.zeroFastPath, "Int Timer Zero Fast Path");
    list.Add(cal.fastPathGain, "Int Timer Fast Path Gain");
}

void SetupAndHold(cFieldList& list, int) {
    const tTrigTimerCal& cal = FrameCal().trigTimer;
    list.Add(cal.setupHoldZero, "S&H Zero With Long Delay");
    list.Add(cal.tromboneGain, "S&H Trombone Delay Gain");
    list.Add(cal.longDelayGain, "S&H Long Delay Gain");
    list.Add(cal.dataPathOffset, "S&H Data Path Offset");
    list.Add(cal.clockPathOffset, "S&H Clock Path Offset");
}

void Pattern(cFieldList& list, int) {
    list.Add(FrameCal().pattern.deltaT, "Pattern Delay Dac");
    list.Add(FrameCal().pattern.trombone, "Trombone Delay Dac");
    list.Add(FrameCal().pattern.xtrigDelay, "Pattern Xtrig Delay Setting");
}

void ExternalTrigger(cFieldList& list, int) {
    constexpr const char* offOn[] = {"Off", "On"};
    for (int noise = 0; noise < 2; ++noise)
        for (int hf = 0; hf < 2; ++hf)
            for (int dc = 0; dc < 2; ++dc)
                for (int lfOff = 0; lfOff < 2; ++lfOff)
                    list.Add(FrameCal().extTrigZero[noise][hf][dc][lfOff],
                             Name("ExtTrig 0V Daccode NRej = %s HFRej = %s Coup = %s LFRej = %s", offOn[noise],
                                  offOn[hf], dc ? "DC" : "AC", offOn[1 - lfOff]));
}

void DigitalThreshold(cFieldList& list, int) {
    for (int pod = 0; pod < 2; ++pod) list.Add(FrameCal().podZero[pod], Name("Pod %d Threshold Center DAC", pod));
}

void WaveGenerator(cFieldList& list, int) {
    constexpr const char* filters[] = {"Square Filter", "Sine Filter"};
    const tWaveGenCal& cal = FrameCal().waveGen;
    list.Add(cal.calibrator, "WaveGen Calibrator Dac");
    for (int filter = 0; filter < 2; ++filter) {
        for (int range = 0; range < 8; ++range) {
            const std::string where = Name("%s : Atten %d", filters[filter], range);
            list.Add(cal.amplitude[filter][range], "WaveGen Sys Ampl: " + where);
            list.Add(cal.zeroVolts[filter][range], "WaveGen Zero Volts: " + where);
            list.Add(cal.offset[filter][range], "WaveGen Offset: " + where);
        }
    }
}

constexpr const char* slopes[] = {"neg", "pos", "alt", "bi"};

void ChannelDelays(cFieldList& list, int) {
    const auto add = [&](const tI32(&delays)[5][4], const char* kind) {
        for (int source = 0; source < 5; ++source) {
            const std::string name = source < 4 ? Name("Analog chan %d", source + 1) : "Ext trig";
            for (int slope = 0; slope < 4; ++slope)
                list.Add(delays[source][slope], Name("%s %s delay, %s slope", name.c_str(), kind, slopes[slope]));
        }
    };
    const tTrigDelayCal& cal = FrameCal().trigDelays;
    add(cal.edge, "edge path");
    add(cal.timeout, "timeout");
    add(cal.sequence, "seq edge");
    add(cal.runt, "runt");
    for (const int slope : {1, 0}) list.Add(cal.setupHold[slope], Name("Setup & hold delay, %s slope", slopes[slope]));

    const tPatternDelayCal& patterns = FrameCal().patternDelays;
    constexpr const char* sequences[] = {"Seq P1 Ent, P2 Ent", "Seq P1 Ent, P2 Exit", "Seq P1 Ent, P2 & E2",
                                         "Seq P1 Ent, P2&E2, P1&E1"};
    for (int slope = 0; slope < 2; ++slope) {
        list.Add(patterns.pattern[slope], Name("Ch 1 Pattern Delay, %s slope", slopes[slope]));
        list.Add(patterns.patternMixed[slope], Name("Ch 1 Pattern Delay, mixed, %s slope", slopes[slope]));
        list.Add(patterns.state[slope], Name("Ch 1 State Delay, %s slope", slopes[slope]));
        list.Add(patterns.timerMixed[slope], Name("Ch 1 Timer Delay, mixed, %s slope", slopes[slope]));
    }
    for (int n = 0; n < 4; ++n) list.Add(patterns.sequence[n], sequences[n]);
}

void Skews(cFieldList& list, int) {
    for (int n = 0; n < 4; ++n) list.Add(FrameCal().skew[n], Name("Chan %d chan-chan skew", n + 1));
    for (int n = 0; n < 4; ++n) list.Add(FrameCal().fixedSkew[n], Name("Chan %d fixed chan-chan skew", n + 1));
}

// Steps that aren't here have no factors, or complete those of another step.
constexpr struct {
    std::string_view step;
    void (*add)(cFieldList& list, int channel);
    bool onLastChannel = false;  // measured when all channels are calibrated
} factors[] = {
    {"Over voltage", OverVoltage},
    {"Hoskar Interpolator", Interpolator},
    {"Zirra Calibrator", ConverterSignals},
    {"Zirra", Converters},
    {"Offset Dac Gain", OffsetDac},
    {"Offset Range", OffsetRange},
    {"Two Chan Offset", AdcModes},
    {"Dc Loop Flatness", Flatness},
    {"Gain Vernier Offset (PreampCal)", Preamp},
    {"Atten Gain and Offset", Attenuators},
    {"Trigger Dac Gain", TriggerDac},
    {"Trigger Bandwidth Gain", TriggerGain},
    {"Trigger Bandwidth Offset", TriggerHfOffset},
    {"Trigger Coupling Offset", TriggerLfOffset},
    {"Trigger Gain Vernier Offset", TriggerVernierOffset},
    {"Trigger Hysteresis", Hysteresis},
    {"Hoskar Trig Time Qual", Timers},
    {"Hoskar Setup and Hold", SetupAndHold},
    {"Hoskar Pattern Trig", Pattern},
    {"External Trigger", ExternalTrigger},
    {"Digital Threshold", DigitalThreshold},
    {"Wave Gen", WaveGenerator},
    {"Channel Delays", ChannelDelays, true},
    {"Analog Channel Skews", Skews, true},
};

void AddFactorsOf(const tCalStep& step, int channel, cFieldList& list) {
    const auto found =
        std::ranges::find(factors, std::string_view(step.name), [](const auto& row) { return row.step; });
    if (found == std::end(factors)) return;
    if (!found->onLastChannel || channel == PlatformProfile().analogChannels - 1) found->add(list, channel);
}

// --- Text

template <class T>
T Read(const tFactorField& field) {
    T value;
    std::memcpy(&value, reinterpret_cast<const char*>(&FrameCal()) + field.offset, sizeof value);
    return value;
}

std::string Line(const tFactorField& field) {
    char text[256];
    const auto print = [&](const char* format, auto value) {
        std::snprintf(text, sizeof text, format, value, field.name.c_str());
        return std::string(text);
    };
    if (field.type == eFactorType::real32) return print("%40e :: %s\n", double{Read<float>(field)});
    if (field.type == eFactorType::real64) return print("%40e :: %s\n", Read<double>(field));
    if (field.type == eFactorType::text) return print("%80s :: %s\n", FrameCal().header.software);
    if (field.size == sizeof(std::uint64_t)) return print("%40llu :: %s\n", Read<unsigned long long>(field));
    return print("%40d :: %s\n", field.size == sizeof(std::uint16_t) ? Read<std::uint16_t>(field) : Read<int>(field));
}

}  // namespace

std::vector<tFactorField> FactorsOf(const tCalStep& step, int channel) {
    cFieldList list;
    AddFactorsOf(step, channel, list);
    return std::move(list.fields);
}

std::vector<tFactorField> FactorFields() {
    cFieldList list;
    AddHeader(list);
    for (int channel = 0; channel < 4; ++channel)
        for (const tCalStep& step : CalSteps())
            if (step.repeat == tCalStep::perChannel || channel == 0) AddFactorsOf(step, channel, list);
    return std::move(list.fields);
}

bool CheckFactorFields(const std::vector<tFactorField>& fields) {
    std::array<bool, sizeof(tFrameCal)> isNamed{};
    for (const tFactorField& field : fields) std::fill_n(isNamed.begin() + field.offset, field.size, true);
    if (std::ranges::find(isNamed, false) == isNamed.end()) return true;
    for (std::size_t byte = 0; byte < isNamed.size(); ++byte) {
        if (isNamed[byte]) continue;
        const tFactorField* before = nullptr;
        for (const tFactorField& field : fields)
            if (field.offset < byte && (!before || field.offset > before->offset)) before = &field;
        DebugPrintf("Error in ASCII Cal file after field: %s\n", before ? before->name.c_str() : "");
    }
    return false;
}

bool WriteFactorsAsText() {
    std::string text;
    for (const tFactorField& field : FactorFields()) text += Line(field);
    return WriteWholeFile("\\Secure\\cal\\framecal.txt", text);
}

}  // namespace orvista
