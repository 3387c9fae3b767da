// The status page "Front End Regs": what each preamp is set to, by the images of its registers.

#include <cstdio>
#include <cstring>
#include <mutex>
#include <vector>

#include "hardware/chips/asic_status_page.h"
#include "hardware/frontend/preamp.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

constexpr const char* stageA[] = {"1", "/6", "2", "/3"};
constexpr double gainA[] = {1, 1 / 6.0, 2, 1 / 3.0};
constexpr const char* trigPaths[] = {"DC", "10 Hz AC", "50 KHz LFR", "50 KHz LFR"};
constexpr const char* tarnikRanges[] = {"+/-75 V", "+/-20 V", "?", "+/-5 V"};
constexpr const char* braskRanges[] = {"+/-50 V", "+/-2 V", "?", "?"};
// From the highest bit down; each field ends at this one.
struct tRegisterField {
    const char* name;
    int low;
};
const std::vector<tRegisterField> registerFields[] = {
    {{"X2", 11}, {"DV6", 10}, {"X16", 9}, {"F1", 8}, {"AU", 7}, {"X26", 6}, {"TLR", 5}, {"TAC", 4}, {"ADDR", 0}},
    {{"M2", 8}, {"M1", 4}, {"ADDR", 0}},
    {{"DP", 6}, {"DHR", 5}, {"DBL", 4}, {"TBL", 3}, {"ADDR", 0}},
    {{"LF", 4}, {"THR", 3}, {"ADDR", 0}},
    {{"VG", 4}, {"ADDR", 0}},
    {{"L1", 4}, {"TE1", 3}, {"ADDR", 0}},
    {{"L2", 4}, {"TE2", 3}, {"ADDR", 0}},
    {{"HY", 6}, {"T7", 5}, {"T6", 4}, {"T5", 3}, {"ADDR", 0}}};

// The names, and below each its value.
void AddFields(cStatusLines& lines, const std::vector<tRegisterField>& fields, int word) {
    std::string names, values;
    int end = 12;
    for (const auto& [name, low] : fields) {
        char value[16];
        const auto width = static_cast<int>(std::strlen(name));
        std::snprintf(value, sizeof value, " %*x", width, static_cast<unsigned>(word >> low & ((1 << (end - low)) - 1)));
        names.append(" ").append(name);
        values += value;
        end = low;
    }
    lines.Add(" %s\n %s", names.c_str(), values.c_str());
}

const char* OnOff(bool on) {
    return on ? "ON" : "OFF";
}

const char* CompOutText(int mode) {
    switch (mode) {
        case 0:
            return "500mV/low gain (hi gain OFF)";
        case 1:
            return "1V/med gain";
        case 2:
            return "1V/low gain";
        case 5:
            return "1V/high gain (hi gain ON)";
        default:
            return "not defined";
    }
}

}  // namespace

std::string cRuxel::StatusText(bool withRegisters) const {
    const std::scoped_lock hold(mLock);
    const bool fiftyOhm = mFiftyOhm.value_or(false), tarnik = BoardId().platform == ePlatform::tarnik;
    const bool tenToOne = fiftyOhm && PlatformProfile().bandwidthMHz == 1000;
    namespace chip = reg::preamp;
    const int a = Get(chip::stageA), b = Get(chip::stageB), c = Get(chip::stageC);
    cStatusLines lines;
    lines.Add("Ruxel input:  %s", Get(chip::auxiliaryInput) ? "AUX"
                                  : Get(chip::directInput)  ? "G1 (Div 1)"
                                                            : "G2 (Div 25)");
    lines.Add("Atten:  DIV %s", !mDivided.value_or(false) ? "1" : tenToOne ? "10" : "25");
    lines.Add("Imp:  %s", fiftyOhm ? "50 Ohm" : "1M Ohm");
    lines.Add("Coupling:  %s", mControl & chip::dcCoupling ? "DC" : "AC");
    lines.Add("OSR (%s):  %s", tarnik ? "Tarnik" : "Brask",
              (tarnik ? tarnikRanges : braskRanges)[mControl & chip::offsetRange]);
    lines.Add("Offset DAC:  0x%x", mOffsetCode);
    lines.Add("Preamp gain A:  %s", stageA[a]);
    lines.Add("Preamp gain B:  %s", b ? "1.6" : "1");
    lines.Add("Preamp gain C:  %s", c ? "2.6" : "1");
    lines.Add("Preamp gain A*B*C = %g", gainA[a] * (b ? 1.6 : 1) * (c ? 2.6 : 1));
    const int vernier = Get(chip::vernier), peaking = Get(chip::peaking), flatness = Get(chip::flatness),
              hysteresis = Get(chip::hysteresis);
    lines.Add("Vernier gain (X1 to X2):  0x%x (%g)", vernier, 1 + vernier / 255.0);
    lines.Add("BW Limit:  %s", OnOff(Get(chip::limitsSignal)));
    lines.Add("Peaking dac (+/-15%%):  0x%x (%.1f%%)", peaking, peaking * 0.47619 - 15);
    lines.Add("Flatness (+/-15%%):  0x%x (%.1f%%)", flatness, 15 - flatness * 0.117647);
    lines.Add("Trig path coupling:  %s", trigPaths[Get(chip::triggerCoupling)]);
    lines.Add("Trig path:  %s", Get(chip::rejectsHighFrequencies) ? "50 KHz HFR"
                                : Get(chip::limitsTrigger)        ? "20 MHz BWL"
                                                                  : "Full bw");
    for (int i = 0; i < 2; ++i)
        lines.Add("Trig comp #%d:  %s", i + 1, Get(chip::ComparatorOn(i)) ? "ENABLED" : "DISABLED");
    for (int i = 0; i < 2; ++i)
        lines.Add("Trig comp #%d trig level:  0x%x", i + 1, Get(chip::CoarseLevel(i)) << 8 | Get(chip::FineLevel(i)));
    lines.Add("Trig comp output:  %s", CompOutText(Get(chip::comparatorOutput)));
    lines.Add("Trig hyst (0 to 1.5):  0x%x (%.2f)", hysteresis, hysteresis * 0.0238095);
    for (int reg = 0; reg < 8; ++reg) {
        lines.Add("reg %d:  0x%03x", reg, mRegs[reg]);
        if (withRegisters) AddFields(lines, registerFields[reg], mRegs[reg]);
    }
    lines.Add("ctrl reg:  0x%02x", mControl);
    return lines.Text();
}

std::string FrontEndStatusPage(bool withRegisters) {
    const int channels = PlatformProfile().analogChannels;
    std::string head, cells;
    for (int i = 0; i < channels; ++i) {
        const cRuxel* preamp = Preamp(eChanId::ch1 + i);
        head += "<TH class=table_header2>CHAN " + std::to_string(i + 1);
        cells += "<TD><PRE>" + (preamp ? preamp->StatusText(withRegisters) : "") + "</PRE>";
    }
    return "<TABLE cellSpacing=2 cellPadding=2 rules=box border=1 frame=box><TBODY><TR><TH class=table_header1 "
           "colspan=" +
           std::to_string(channels) + ">Front End Regs</TR>\n<TR>" + head + "</TR>\n<TR>" + cells +
           "</TR></TBODY></TABLE>\n";
}

}  // namespace orvista
