// The status pages "Hoskar ADC IF", "Hoskar LA IF" and "Hoskar IO".

#include "hardware/chips/asic_access.h"
#include "hardware/chips/asic_peripherals.h"
#include "hardware/chips/asic_status_page.h"

namespace orvista {
namespace {

// Values of the lanes, the highest first, eight a line.
template <class Value>
void AddLanes(cStatusLines& lines, const char* title, int count, Value value) {
    lines.Add("%s", title);
    // With 32 lanes the lines start at 24, 16, 8 and 0. The count must be a multiple of eight: 12
    // would show lanes 4 to 11 and drop the lowest four.
    for (int first = count - 8; first >= 0; first -= 8) {
        std::string row;
        // The highest lane stands leftmost, although the label gives the lowest first.
        for (int lane = first + 7; lane >= first; --lane) row += " " + std::to_string(value(lane));
        lines.Add(" %2d-%2d:%s", first, first + 7, row.c_str());
    }
}

void AddBits(cStatusLines& lines, const char* title, int count, std::uint32_t bits) {
    // The shift binds tighter than the mask, so lane 5 shows bit 5 of the word as 0 or 1.
    AddLanes(lines, title, count, [bits](int lane) { return bits >> lane & 1; });
}

// Calls `describe` once per ASIC with fresh lines and a reader bound to that ASIC, so a page lists
// registers without knowing which chip it reads. Each ASIC fills one cell of the table.
template <class Describe>
std::string MakePage(const char* title, Describe describe) {
    cHoskarPrintStatus page(title);
    page.BeginTable(1);
    for (int asic = 0; asic < Hoskar().AsicCount(); ++asic) {
        cStatusLines lines;
        describe(lines, [asic](reg::Asic id) { return Hoskar().ReadRef(asic, id); });
        page.AddCell(lines.Text());
    }
    page.EndTable();
    return page.Text();
}

}  // namespace

std::string ConverterPortPage() {
    return MakePage("Hoskar ADC IF", [](cStatusLines& lines, auto read) {
        lines.Add("%s", read(reg::ADC_coding) & 1 ? "Binary coded " : "Gray coded  ");
        // Here each lane has a register of its own, which takes 32 reads; the port settings below
        // hold a bit per lane in one word per port.
        AddLanes(lines, "Pipe indexByte select:", 32, [&](int lane) { return read(reg::ADCPipe_byte_select0 + lane); });
        for (int port = 0; port < 2; ++port) {
            const std::string number = std::to_string(port);
            // The joined title lives until the end of the statement, so its c_str() stays valid
            // throughout the call.
            AddBits(lines, ("Port Reverse  " + number).c_str(), 32, read(reg::ADCREVPORT0 + port));
            AddBits(lines, ("Port Mask     " + number).c_str(), 32, read(reg::ADCMASKPORT0 + port));
            AddBits(lines, ("Port Invert   " + number).c_str(), 32, read(reg::ADCINVPORT0 + port));
        }
    });
}

std::string LogicPortPage() {
    return MakePage("Hoskar LA IF", [](cStatusLines& lines, auto read) {
        AddLanes(lines, "Pipe byte select:", 16, [&](int lane) { return read(reg::LAPipe_byte_select0 + lane); });
        AddBits(lines, "Port Reverse  ", 16, read(reg::LAREVPORT));
        AddBits(lines, "Port Mask     ", 16, read(reg::LAMASKPORT));
        AddBits(lines, "Port Invert   ", 16, read(reg::LAINVPORT));
    });
}

std::string HoskarIoPage() {
    return MakePage("Hoskar IO", [](cStatusLines& lines, auto read) {
        for (const reg::Asic id : {reg::gpio_oe, reg::LVDS_tx_enable, reg::dac_power_down, reg::dac_mute,
                                   reg::dac_output_enable, reg::dac_probe_offset_enable})
            lines.Add("%24s: 0x%x", reg::Row(id).name, read(id));
        for (eDac dac = eDac::offset1; dac <= eDac::calibrator; dac = dac + 1) {
            // The value of eDac is the distance from dac_offset1, so these registers must lie in
            // the order of the enumeration.
            const reg::Asic id = reg::dac_offset1 + static_cast<int>(dac);
            lines.Add("%24s: 0x%x", reg::Row(id).name, read(id));
        }
    });
}

}  // namespace orvista
