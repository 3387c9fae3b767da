/*
 * Holds what the FPGA's serial decoders have in common: connecting input lines, the shared pattern
 * trigger, the event counters, and the base class that configures and reports a decoder. Each
 * protocol's class supplies its control word, trigger and register list, and Configure calls on
 * them in a fixed order. The table rows that the protocols register let MakeFpgaDecoder find them
 * without knowing their classes. The line, bus and counter source registers are shared by all
 * units, so changes to them touch only the caller's own bits.
 */
#include "hardware/serial/fpga_serial_decoders.h"

#include "hardware/chips/asic_interface.h"
#include "hardware/chips/asic_status_page.h"
#include "hardware/serial/decode_setup.h"
#include "hardware/serial/fpga/decoder_parts.h"
#include "hardware/serial/serial_routing.h"
#include "hardware/trigger/trigger_driver.h"
#include "runtime/platform_profile.h"

namespace orvista {

using namespace reg::fpga;

void TurnLine(int line, bool inverted) {
    Fpga().ChangeReg(serialDecoderMain, reg::LineInverted(line), inverted ? reg::LineInverted(line) : 0);
}

std::uint32_t ConnectLine(const tBusSignal& signal, bool inverted, int comparator) {
    const int line = SerialRouting().AllocRoutingSlot(signal.source, comparator);
    // The slot's number is also the line's number, so it must be allotted first. A line without a
    // source is turned whatever the caller asks, which gives an unused UART direction the same
    // setting for both polarities.
    TurnLine(line, inverted || signal.source == eChanId::none);
    return Word(line);
}

tTrigSetup OwnTrigger(eTrigMode mode) {
    tTrigSetup setup;
    setup.mode = mode;
    setup.serialTrig = true;
    return setup;
}

// ---- The pattern trigger that they share

void StartPattern(std::uint32_t decoder, int bits, const reg::BitPattern& pattern, std::uint32_t options) {
    // The pattern trigger stays in reset while its three pairs of words are exchanged, so it can't
    // compare with a mixture of the old and new pattern. The last write starts it for the given
    // decoder.
    Fpga().WriteReg(trigControl, reg::patternReset);
    for (int i = 0; i < 3; ++i) {
        Fpga().WriteReg(trigDataPhA + i, pattern.value[static_cast<std::size_t>(i)]);
        Fpga().WriteReg(trigDataEnA + i, pattern.enable[static_cast<std::size_t>(i)]);
    }
    Fpga().WriteReg(trigControl,
                    reg::patternOn | reg::patternDecoder(decoder) | reg::triggerPatternBits(Word(bits)) | options);
}

// ---- Event counters: a source for each of a group's three

void CountEvents(int bus, std::uint32_t source, std::initializer_list<int> counters) {
    // Each counter's source has a field of 4 bits, of which 3 are used, and a group has three of
    // them. Bus 1 and counter 2 give 12 + 2 * 4 = 20, so bits 20 to 22 change.
    constexpr int groupBits = 12, counterBits = 4;
    constexpr std::uint32_t sourceMask = 7;
    const int group = bus % 2 * groupBits;
    const std::uint32_t before = Fpga().ReadReg(eventCntSrc);
    for (const int counter : counters) {
        const int low = group + counter * counterBits;
        Fpga().ChangeReg(eventCntSrc, sourceMask << low, source << low);
    }
    if (Fpga().ReadReg(eventCntSrc) != before) ResetEventCounter(bus);  // what they hold are another protocol's
}

tEventCounts ReadEventCounters(int bus) {
    const reg::Fpga first = bus % 2 == 0 ? grp1Cntr1Val : grp2Cntr1Val;
    return {Fpga().ReadReg(first), Fpga().ReadReg(first + 1), Fpga().ReadReg(first + 2)};
}

void ResetEventCounter(int bus) {
    // The reset is a pulse: 1 clears the group and 0 lets it count again.
    for (const std::uint32_t step : {1u, 0u}) Fpga().WriteReg(bus % 2 == 0 ? eventCntrCntrl : eventCntrCntrl_2, step);
}

void StartFpgaDecoders() {
    constexpr std::uint32_t allDriven = 0xF0, allBusesReset = 0x10101010, noEvents = 0x111000;
    Fpga().WriteReg(serialDecoderMain, allDriven);
    Fpga().WriteReg(serialDecoderBusSel, allBusesReset);
    Fpga().WriteReg(eventCntSrc, noEvents);
}

// ---- What all decoders do

cPellinFpgaSerialDecode::cPellinFpgaSerialDecode(int instance, tPlace place) : mInstance(instance), mPlace(place) {
    // A new decoder stays off until Configure has given it a bus.
    SetDisabled(true);
}

std::string cPellinFpgaSerialDecode::GetName() const {
    return std::string(mPlace.name) + " (FPGA)" + std::to_string(mInstance + 1);
}

void cPellinFpgaSerialDecode::SetDisabled(bool disabled) {
    Fpga().ChangeReg(mPlace.control, mPlace.disabled, disabled ? mPlace.disabled : 0);
}

int cPellinFpgaSerialDecode::Configure(const tSerialBusConfig& config, int bus, eBusLine) {
    // The decoder must be off while its registers change. SetupDecode runs before the control word
    // is written, and that word still carries the disabled bit, so nothing decodes until the
    // output and the trigger are connected too. The last step clears only that bit. A bus that
    // just triggers gets no ASIC bus and returns onlyTriggers.
    SetDisabled(true);
    Fpga().WriteReg(mPlace.control, SetupDecode(config, bus) | mPlace.disabled);
    int output = tDecoderOutput::onlyTriggers;
    if (config.decodes) {
        output = SerialRouting().ConnectBus(mPlace.decoder);
        SerialRouting().EnableBus(output);
    }
    if (config.triggers) {
        TrigDriver().SelectSerialTrigger();
        SetupTrigger(config);
    }
    SetDisabled(false);
    return output;
}

std::string cPellinFpgaSerialDecode::Summary() const {
    // A disabled decoder's other fields are left out, since they may come from an earlier bus.
    if ((Fpga().ReadReg(mPlace.control) & mPlace.disabled) != 0) return "Disabled\n";
    cStatusLines lines;
    lines.Add("Enabled");
    for (const tSection& section : Sections()) {
        lines.Add("%s", section.title);
        const std::uint32_t word = Fpga().ReadReg(section.control);
        for (const auto& [label, field] : section.fields) lines.Add("  %-14s: %u", label, field.Of(word));
    }
    return lines.Text();
}

std::string cPellinFpgaSerialDecode::Registers() const {
    cStatusLines lines;
    for (const reg::Fpga number : RegisterList()) lines.Add("%s: 0x%x", reg::Row(number).name, Fpga().ReadReg(number));
    return lines.Text();
}

std::unique_ptr<cPellinFpgaSerialDecode> MakeFpgaDecoder(eSerialDecodeMode protocol, int instance) {
    // Instances run from 0 to the row's count less one. The serial manager tries more than that
    // and drops the nulls.
    const tFpgaDecoder* const found = cFpgaDecoders::Find(protocol);
    return found && instance >= 0 && instance < found->count ? found->make(instance) : nullptr;
}

// ---- The routing page

std::string FpgaSerialPage() {
    // The position is the decoder's number as the bus selection register gives it, so the order
    // must not change. Numbers from 11 on show as Unknown.
    constexpr const char* names[] = {"UART",   "I2S",     "LIN",       "UART2", "LIN2",  "1553",
                                     "1553 2", "FlexRay", "FlexRay 2", "A429",  "A429 2"};
    const std::uint32_t lines = Fpga().ReadReg(serialDecoderMain), buses = Fpga().ReadReg(serialDecoderBusSel);
    cStatusLines page;
    page.Add("FPGA Serial");
    page.Add("serial decode drive   : 0x%x", lines & 0xFF);
    page.Add("input phase selection : 0x%x", lines >> 8 & 0xFF);
    for (int bus = 0; bus < 4; ++bus) {
        const auto decoder = static_cast<std::size_t>(reg::FpgaBusDecoder(bus).Of(buses));
        page.Add("bus%d select = %s%s", bus + 1, decoder < std::size(names) ? names[decoder] : "Unknown",
                 buses & reg::FpgaBusReset(bus) ? " In Reset" : "");
    }
    for (const reg::Fpga number : {serialDecoderMain, serialDecoderBusSel, eventCntSrc})
        page.Add("%s: 0x%x", reg::Row(number).name, Fpga().ReadReg(number));
    return page.Text();
}

}  // namespace orvista
