// The status page "Trigger Interpolator".

#include "hardware/chips/asic_access.h"
#include "hardware/chips/asic_status_page.h"
#include "hardware/trigger/trigger_interpolator.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

// A run of bits in a register, counted from bit 0. Names are padded to one length within a
// register, so that the colons line up.
struct tField {
    const char* name;
    int low, width;  // one bit is a truth value
};

// Gathers the lines of the page in the order of the calls, headings and registers alike.
class cPage {
public:
    explicit cPage(bool detail) : mDetail(detail) {}

    void Add(reg::Asic id, std::initializer_list<tField> fields = {}, int asic = masterAsic) {
        // Read once, so that the line in hex and the fields below it show the same moment.
        const std::uint32_t value = Hoskar().ReadRef(asic, id);
        if (asic == masterAsic)
            mLines.Add(" %s = 0x%x", reg::Row(id).name, value);
        else
            mLines.Add(" hoskar %d %s = 0x%x", asic, reg::Row(id).name, value);
        if (!mDetail) return;
        for (const tField& field : fields) {
            // Shifts the field down and masks its width, which must stay below 32. For 0x4520, low
            // 8 and width 6, the shift gives 0x45 and the mask 0x3f leaves 0x5.
            const std::uint32_t part = value >> field.low & ((1u << field.width) - 1);
            if (field.width == 1)
                mLines.Add("   %s : %s", field.name, part ? "true" : "false");
            else
                mLines.Add("   %s : 0x%x", field.name, part);
        }
    }
    cStatusLines& Lines() { return mLines; }

private:
    const bool mDetail;
    cStatusLines mLines;
};

}  // namespace

// Reads the registers anew at each call; without detail there is one line for each, with it the
// named fields follow.
std::string cHoskarTrigInterp::StatusText(bool detail) const {
    cPage page(detail);
    // The same list that page.Add writes to, so headings land between the registers.
    cStatusLines& lines = page.Lines();
    lines.Add("*********  Trigger Interpolator Settings *********");
    // The limit lies midway between 4 and 5 GSa/s, so the rate need not match exactly.
    lines.Add("   mSampleRate: %s", PlatformProfile().sampleRate > 4.5e9 ? "5GSA" : "4GSA");
    lines.Add("*** registers ***");
    page.Add(reg::interpStyle, {{"flash interpolation", 0, 1}, {"v2 flash gates     ", 1, 1}});
    page.Add(
        reg::fastTIcntrl,
        {{"fiSettleCnt   ", 0, 8}, {"fiFastPreDelay", 8, 6}, {"useFastTIcal  ", 14, 1}, {"fastTICalRst  ", 15, 1}});
    for (const reg::Asic id : {reg::delayFIgates, reg::fiStlCnt, reg::tixPerFclk}) page.Add(id);
    // Both overrides share a layout: nine bits of value, and bit 9 for the automatic one.
    for (const reg::Asic id : {reg::fi_range_override, reg::fi_wide_override})
        page.Add(id, {{"cpuVal    ", 0, 9}, {"useAutoVal", 9, 1}});
    for (const reg::Asic id :
         {reg::fi_wide_target, reg::fi_bias_scale, reg::fi_result_adjust, reg::fi_range_max_num_averages,
          reg::fi_bias_max_num_averages, reg::fi_smoothed_range, reg::fi_smoothed_bias, reg::fi_range_num_avg,
          reg::fi_bias_num_avg, reg::fi_range_decay_time, reg::fi_bias_decay_time, reg::fi_range_decay_scale,
          reg::fi_bias_decay_scale, reg::fi_range_decay_floor, reg::fi_bias_decay_floor})
        page.Add(id);
    page.Add(reg::fi_config, {{"fi_range_average_enable         ", 0, 1},
                              {"fi_bias_average_enable          ", 1, 1},
                              {"fi_trig_resets_range_decay_count", 2, 1},
                              {"fi_trig_resets_bias_decay_count ", 3, 1}});
    // This register is shown for each chip by number; the line of the master goes without one.
    for (int asic = 0; asic < Hoskar().AsicCount(); ++asic)
        page.Add(reg::fi_transmit, {{"fi_rx_enable", 5, 1}, {"fi_tx_enable", 6, 1}}, asic);
    for (const reg::Asic id : {reg::fiCoarseTrig, reg::fiFineTrig, reg::fiCalResult, reg::fiWide}) page.Add(id);
    return lines.Text();
}

}  // namespace orvista
