// The status page "HoskarArb": what the generator's registers hold, in words.

#include <cstdio>

#include "hardware/chips/asic_access.h"
#include "hardware/chips/asic_status_page.h"
#include "hardware/generator/wave_generator.h"

namespace orvista {
namespace {

// A fixed-point number with so many bits behind the point: 0x200 with 10 bits gives 0.5, 0x40000
// with 18 bits gives 1. The shift needs fewer than 32 bits.
double FromFixed(std::uint32_t value, int bits) {
    return value / static_cast<double>(1u << bits);
}

// The registers are read one after the other while the text grows, so the values needn't belong to
// one moment. The font tag opened in the first line is closed in the last one; lines added here
// belong between them.
std::string ChannelText(eGenChannel channel, const char* colour) {
    const auto value = [channel](reg::Asic ofR) { return GeneratorBlock().Read(channel, ofR); };
    constexpr const char* sources[] = {"DC-1", "DC-2", "DC 1&2 Alt", "ARB"};
    cStatusLines lines;
    lines.Add("<font color=%s><u><b>Output controls</b></u>", colour);
    // The mask keeps the index within the four names, whatever the register holds.
    lines.Add("Output     : %s", sources[value(reg::R_output_control) & 3]);
    // Read without the channel, so the sections of both channels show the same register.
    lines.Add("Arb WfmRun : %u (G2-G1-R2-R1)", Hoskar().ReadRef(masterAsic, reg::wfm_run));
    lines.Add("   RunMode : %u (0-Cont,1-Single)", value(reg::R_mode_sel));
    lines.Add("DC-Mux En  : %u", value(reg::R_dc_mux_cnt_en));
    lines.Add("   Load    : 0x%x", value(reg::R_dc_mux_load));
    lines.Add("<u><b>Waveform</b></u>");
    lines.Add("Wfm1 repeat: %u\nWfm2 repeat: %u", value(reg::R_wfm_frame_point1), value(reg::R_wfm_frame_point2));
    lines.Add("Amp Gain   : 0x%x (%f)", value(reg::R_WFM_AMP_ADJ), FromFixed(value(reg::R_WFM_AMP_ADJ), 10));
    lines.Add("Offset     : 0x%x", value(reg::R_WFM_OFFSET_ADJ));
    lines.Add("Interp Fact: 0x%x (%f)", value(reg::R_WFM_FREQ_ADJ), FromFixed(value(reg::R_WFM_FREQ_ADJ), 18));
    lines.Add("Vert-Interp: %u (on/off)", value(reg::R_chan_interp_on));
    lines.Add("<u><b>Start-Stop address</b></u>");
    lines.Add("Start1     : %u\nStop1      : %u", value(reg::R_ARB_start1), value(reg::R_ARB_stop1));
    lines.Add("Start2     : %u\nStop2      : %u", value(reg::R_ARB_start2), value(reg::R_ARB_stop2));
    lines.Add("<u><b>Noise</b></u>");
    lines.Add("Gain       : 0x%x (%f)", value(reg::R_noise_gain), FromFixed(value(reg::R_noise_gain), 10));
    lines.Add("Run        : %u", value(reg::R_noise_prbs_run));
    lines.Add("HRM        : %u (must be zero!)", value(reg::R_hrm_mode));
    lines.Add("HRM-run    : %u (must be zero!)", value(reg::R_noise_prbs_hrm_run));
    lines.Add("<u><b>DC Mux</b></u>");
    lines.Add("DC1        : %u\nDC2        : %u", value(reg::R_DC_offset_reg1), value(reg::R_DC_offset_reg2));
    lines.Add("High (t)   : 0x%x\nLow  (t)   : 0x%x", value(reg::R_dc_mux_reg_val), value(reg::R_dc_mux_reg_val_off));
    lines.Add("Src Select : %u (0-Counter)", value(reg::R_src_sel));
    lines.Add("<u><b>Amplitude Modulation</b></u>");
    lines.Add("Enabled    : %u\nOffset     : %u</font>", value(reg::R_wfm_select), value(reg::R_wfm_am_offset));
    return lines.Text();
}

// The B registers are read straight from the master ASIC, without a channel. Here, too, the first
// line opens the font tag and the last closes it.
std::string FirstOutputText() {
    const auto value = [](reg::Asic id) { return Hoskar().ReadRef(masterAsic, id); };
    cStatusLines lines;
    lines.Add("<font color=BLUE><u><b>Blue</b></u>");
    lines.Add("Output     : %u (0=Alt,1=R,2=G,3=Q512)", value(reg::B_output_control));
    lines.Add("DC Mux En  : %u\n   Load    : 0x%x", value(reg::B_dc_mux_cnt_en), value(reg::B_dc_mux_load));
    lines.Add("DC1        : %u\nDC2        : %u", value(reg::B_DC_offset_reg1), value(reg::B_DC_offset_reg2));
    lines.Add("High (t)   : 0x%x\nLow (t)    : 0x%x", value(reg::B_dc_mux_reg_val), value(reg::B_dc_mux_reg_val_off));
    lines.Add("Src Select : %u (0-Counter)</font>", value(reg::B_src_sel));
    return lines.Text();
}

}  // namespace

std::string WavegenStatusPage(bool all) {
    std::string text = "<center>=== Hoskar Arb (Master) ===</center>\n" + ChannelText(eGenChannel::R, "RED") +
                       ChannelText(eGenChannel::G, "GREEN") + FirstOutputText();
    if (!all) return text;
    text += "\n<u><b>All</b></u>\n";
    // Counts through the enumeration, both ends included, so the listing follows the order of the
    // ids, and a register placed outside these two isn't shown.
    for (int id = reg::R_wfm_frame_point1; id <= reg::B_dc_mux_reg_val_off; ++id) {
        const auto place = static_cast<reg::Asic>(id);
        char line[64], value[16];
        // Made a text first, so that the next line can align it to the right together with its 0x.
        // The longest, 0xffffffff, fills the ten places.
        std::snprintf(value, sizeof value, "0x%x", Hoskar().ReadRef(masterAsic, place));
        // Twenty places for the name, three for the colon, ten for the value and the line break
        // make 34 characters; a name of up to 49 still fits.
        std::snprintf(line, sizeof line, "%20s : %10s\n", reg::Row(place).name, value);
        text += line;
    }
    return text;
}

}  // namespace orvista
