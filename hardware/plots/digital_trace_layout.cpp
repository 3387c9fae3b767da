/*
 * Places the sixteen digital traces on the screen and tells the logic plotters which of them to
 * draw. Each trace is drawn in a slot, and unselected traces on the same rows share one.
 * FindTraceSlot decides this for the slot registers, the enables and the line map alike, so the
 * three must be worked out from the same settings and the same displayed set. MapDigitalTraces
 * does so and writes them together, while ProgramRecords describes only what the records hold.
 */
#include "hardware/plots/digital_trace_layout.h"

#include <algorithm>
#include <span>

#include "hardware/records/plot_registers.h"
#include "hardware/screen/display_registers.h"
#include "registers/trace_plotters.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

constexpr int kSlots = 16;

int IndexOf(eChanId bit) {
    return Number(bit) - Number(eChanId::d0);
}

const tTraceRows& RowsOf(const tDisplaySettings& settings, eChanId bit, eWindow window = eWindow::main) {
    return settings.digitalRows[Index(window)][IndexOf(bit)];
}

bool IsPlaced(const tTraceRows& rows) {
    // The line above the top must exist, because MakeLineMap may begin a slot there, and the
    // bottom must lie within the map.
    return rows.top > 0 && rows.bottom > rows.top && rows.bottom < kScreenLines;
}

void MapTrace(tLineMap& map, const tTraceRows& rows, int slot) {
    map[rows.top] |= reg::lineBeginsSlot | reg::lineTop | reg::slotOfLine(slot);
    for (int line = rows.top + 1; line < rows.bottom - 1; ++line) map[line] |= reg::lineInside;
    for (int line = std::max(rows.bottom - 1, rows.top + 1); line <= rows.bottom; ++line) map[line] |= reg::lineBottom;
}

std::uint32_t SlotsOf(const tDisplaySettings& settings, cSourceSet displayed, cSourceSet stored) {
    std::uint32_t slots = 0;
    for (const eChanId bit : displayed& stored)
        if (IsPlaced(RowsOf(settings, bit))) slots |= 1u << FindTraceSlot(settings, displayed, bit);
    return slots;
}

// The plotters of one kind of acquisition. Digital traces belong to the master.
void EnableSlots(std::uint32_t slots, bool last) {
    WriteMaster(last ? reg::tdb_enab_last : reg::tdb_enab_cur, slots);
    WriteSlave(last ? reg::tdb_enab_last : reg::tdb_enab_cur, 0);
    // Current uses bits 0 and 2, last bits 1 and 3; as the mask, this keeps one from switching off
    // the other's plotters.
    const std::uint32_t plots = last ? 10 : 5;
    Hoskar().ChangeRef(masterAsic, reg::xl_pix_plot_enable, plots, slots != 0 ? plots : 0);
    if (Hoskar().HasSlave()) Hoskar().ChangeRef(slaveAsic, reg::xl_pix_plot_enable, plots, 0);
}

bool StoresGlitches(const cDvrAcqFactors& record) {
    // Rests on the numbering of the acquisition configurations: even values count as storing
    // glitches.
    return record.IsOn() && static_cast<int>(record.mAcqConfig) % 2 == 0;
}

std::uint32_t MemoryResolution(const cDvrAcqFactors& record) {
    if (!record.IsOn()) return 0;
    const bool fast = PlatformProfile().sampleRate > 4.5e9;
    const tTicks steps = record.mSamplePeriod / BaseSamplePeriod(eAcqKind::digital, fast);
    // Capped at 2047 to keep bit 11 for the fast platform: 4 steps give 4, or 0x804 there.
    return static_cast<std::uint32_t>(std::min<tTicks>(steps, 2047)) | (fast ? 0x800 : 0);
}

}  // namespace

int FindTraceSlot(const tDisplaySettings& settings, cSourceSet displayed, eChanId bit) {
    // The selected trace never shares, so it can be told apart from others on its rows.
    if (bit == settings.selectedDigital || !displayed.IsMember(bit)) return IndexOf(bit);
    for (const eChanId other : displayed& kDigitalBits)
        if (other != settings.selectedDigital && RowsOf(settings, other) == RowsOf(settings, bit))
            return IndexOf(other);
    return IndexOf(bit);
}

tLineMap MakeLineMap(const tDisplaySettings& settings, cSourceSet displayed, bool zoom) {
    tLineMap map{};
    displayed &= kDigitalBits;
    for (const eWindow window : {eWindow::main, eWindow::zoom}) {
        if (window == eWindow::zoom && !zoom) break;
        for (const eChanId bit : displayed) {
            const tTraceRows& rows = RowsOf(settings, bit, window);
            const int slot = FindTraceSlot(settings, displayed, bit);
            // A trace that uses another's slot adds nothing; the owner of the slot maps the lines
            // for all of them.
            if (!IsPlaced(rows) || slot != IndexOf(bit)) continue;
            const eChanId selected = settings.selectedDigital;
            const bool isBelow =
                bit != selected && displayed.IsMember(selected) && RowsOf(settings, selected, window) == rows;
            if (isBelow)
                map[rows.top - 1] |= reg::lineBeginsSlot | reg::slotOfLine(slot);
            else
                MapTrace(map, rows, slot);
        }
    }
    return map;
}

void cLogicPlotController::SetUp() {
    WriteAllAsics(reg::xl_trace_run_speed, 1);
    WriteAllAsics(reg::xl_block_trace_plot_req, 0);
    WriteAllAsics(reg::xl_force_final_state_plot, 0);
    WriteAllAsics(reg::xl_pix_plot_enable, 0);
    WriteAllAsics(reg::xl_num_aux_logic_ports_cur, 0);
    WriteAllAsics(reg::xl_num_aux_logic_ports_last, 0);
    // Empty sets switch off every slot, clear the line map and give each bit its own slot.
    MapDigitalTraces({}, {}, {}, false);
}

void cLogicPlotController::ProgramRecords(const cDvrAcqFactors& current, const cDvrAcqFactors& last) {
    const auto pods = [](const cDvrAcqFactors& record) {
        // Pod 1 has bit 2 and pod 2 bit 0, with the last record one bit higher: both pods in both
        // records give 15.
        return (record.mSources.Intersects(kPod1Bits) ? 4u : 0u) | (record.mSources.Intersects(kPod2Bits) ? 1u : 0u);
    };
    WriteMaster(reg::xl_acq_ram_info,
                pods(current) | pods(last) << 1 | (StoresGlitches(current) ? 16 : 0) | (StoresGlitches(last) ? 32 : 0));
    WriteMaster(reg::xl_acq_ram_res_cur, MemoryResolution(current));
    WriteMaster(reg::xl_acq_ram_res_last, MemoryResolution(last));
}

void cLogicPlotController::HideLastTraces() {
    EnableSlots(0, true);
}

void cLogicPlotController::MapDigitalTraces(cSourceSet displayed, cSourceSet current, cSourceSet last, bool zoom) {
    // One copy serves all steps, so a change of settings meanwhile can't make slots and line map
    // disagree.
    const tDisplaySettings settings = GetDisplaySettings();
    displayed &= kDigitalBits;
    for (int pair = 0; pair < kSlots / 2; ++pair) {
        const auto slot = [&](int bit) {
            return static_cast<std::uint32_t>(FindTraceSlot(settings, displayed, eChanId::d0 + bit));
        };
        // The registers begin with the highest pair.
        const int place = kSlots / 2 - 1 - pair;
        // The odd bit takes the upper four bits. Without sharing, pair 0 writes 0x10 to the last
        // register and pair 7 writes 0xFE to the first.
        WriteAllAsics(reg::tdb_bit1514_cur + place, slot(2 * pair + 1) << 4 | slot(2 * pair));
        WriteAllAsics(reg::tdb_bit1514_last + place, slot(2 * pair + 1) << 4 | slot(2 * pair));
    }
    EnableSlots(SlotsOf(settings, displayed, last), true);
    EnableSlots(SlotsOf(settings, displayed, current), false);
    const bool hasSelected = displayed.IsMember(settings.selectedDigital);
    WriteMaster(reg::selected_tdb,
                hasSelected ? reg::digitalSelected | reg::selectedDigital(IndexOf(settings.selectedDigital)) : 0);
    const tLineMap map = MakeLineMap(settings, displayed, zoom);
    // The whole map is written, so lines of traces that moved or went away are cleared too.
    Hoskar().WriteBlock(masterAsic, reg::li_base, std::span<const std::uint8_t>(map));
}

}  // namespace orvista
