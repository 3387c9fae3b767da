/*
 * Leads source signals through one or two ASICs to the serial decoders, and the decoders' words on
 * to four buses. A source becomes a code; where a master precedes the last ASIC, that code is put
 * on a master output, and the last ASIC sees the output's number instead. Outputs and buses are
 * handed out by counters that Restart sets back, so a configuration begins with Restart, then
 * routes sources and connects buses, and releases each bus with EnableBus. The slot tables
 * remember which output a source already has. The status page reads the registers, not these
 * tables.
 */
#include "hardware/serial/serial_routing.h"

#include <algorithm>

#include "hardware/chips/asic_access.h"
#include "hardware/chips/asic_interface.h"
#include "hardware/chips/asic_status_page.h"
#include "hardware/chips/fpga.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/frontend/trigger_source_table.h"

namespace orvista {
namespace {

constexpr int buses = 4;

// What rests for ever, for signals that a bus doesn't have.
constexpr std::uint32_t nothingIntoInput = 31, nothingIntoOutput = 36;

// Bits 0 to 3 each hold a bus in reset, and bit 8 stays set in whatever this code writes. After
// Restart the register is 0x10F; EnableBus(0) makes it 0x10E, and EnableBus(2) then 0x10A.
constexpr std::uint32_t allReset = 0x10F, decoderOn = 0x100, resets = 0xF;  // serDecodePcntrl
constexpr std::uint32_t externalOff = 30, externalOn = 14;                  // extSIPO1 to 4

// The comparator counts for analog channels only. A source that is no analog channel, digital bit
// or external input has no code, and callers must deal with the empty result.
std::optional<std::uint32_t> CodeOf(eChanId source, int comparator) {
    if (kAnalogSources.IsMember(source))
        return static_cast<std::uint32_t>(reg::firstComparator + ScopeInputOf(source, comparator));
    if (kDigitalBits.IsMember(source)) return static_cast<std::uint32_t>(BitOfDigital(source));
    if (source == eChanId::ext || source == eChanId::aux) return static_cast<std::uint32_t>(reg::externalInput);
    return std::nullopt;
}

// Several inputs share a register. This gives the place within it, and callers add input /
// decoderInputsEach to the first register's number; both need the same divisor, or the field would
// belong to another input.
constexpr reg::Field<> InputField(int input) {
    return {input % reg::decoderInputsEach * reg::decoderInputBits, reg::decoderInputBits};
}
constexpr reg::Field<> OutputField(int output) {
    return {output % reg::serialOutputsEach * reg::serialOutputBits, reg::serialOutputBits};
}

}  // namespace

cSerialRouting& SerialRouting() {
    static cSerialRouting routing;
    return routing;
}

int cSerialRouting::LastAsic() const {
    return Hoskar().HasSlave() ? slaveAsic : masterAsic;
}

void cSerialRouting::Build() {
    constexpr std::uint32_t firstFour = 0xF, allEight = 0xFF;
    if (Hoskar().HasSlave()) Hoskar().WriteRef(masterAsic, reg::serlOutCntrl, allEight);
    Hoskar().WriteRef(LastAsic(), reg::serlOutCntrl, firstFour);
    Hoskar().WriteRef(allAsics, reg::serDecSyncSel, 1);
    Hoskar().WriteRef(allAsics, reg::serDbnc, 0);
    // The same register gets 32 and then 21, so a single write of the final value would drop a
    // step.
    for (const std::uint32_t step : {32u, 21u}) Hoskar().WriteRef(allAsics, reg::serFIFO, step);
    Restart();
}

void cSerialRouting::Restart(int linesKept) {
    for (auto* slots : {&mMasterSlots, &mLastSlots}) slots->fill({notRouted, notRouted});
    mNextOutput = {};
    mNextOutput[LastAsic()] = linesKept;
    mNextBus = 0;
    for (int bus = 0; bus < buses; ++bus) {
        Hoskar().WriteRef(LastAsic(), reg::extSIPO1 + bus, externalOff);
        SetBusOutput(LastAsic(), static_cast<std::uint32_t>(reg::eBusOutput::none), bus);
        Fpga().ChangeReg(reg::fpga::serialDecoderBusSel, reg::FpgaBusReset(bus), reg::FpgaBusReset(bus));
    }
    Hoskar().WriteRef(LastAsic(), reg::serDecodePcntrl, allReset);
    SetLogicStore({});
}

void cSerialRouting::SetOutput(int asic, int output, std::uint32_t code) {
    const reg::Field<> field = OutputField(output);
    Hoskar().ChangeRef(asic, reg::serlOutputA + output / reg::serialOutputsEach, field.Mask(), field(code));
    // Enabled only after its code is set, so that a newly enabled output doesn't begin with the
    // source of an earlier routing.
    Hoskar().ChangeRef(asic, reg::serlOutCntrl, 1u << output, 1u << output);
}

std::optional<int> cSerialRouting::TakeOutput(int asic, std::uint32_t code) {
    if (mNextOutput[asic] >= reg::serialOutputs) return std::nullopt;
    const int output = mNextOutput[asic]++;
    SetOutput(asic, output, code);
    return output;
}

// Edge triggers work with the first one, and move its level by half the hysteresis. The second one is free unless the
// channel has two levels.
int cSerialRouting::ComparatorOf(eChanId source) {
    return kAnalogSources.IsMember(source) && !ChanFrontEnd(source).mSplitLevels ? 1 : 0;
}

// By which code the last ASIC knows the source. The master's outputs are its digital inputs.
std::optional<std::uint32_t> cSerialRouting::CodeOnLastAsic(eChanId source, int comparator) {
    const std::optional<std::uint32_t> code = CodeOf(source, comparator);
    if (!code) return std::nullopt;
    TrigSources().UseSource(eTrigUser::serialDecode, source, comparator);
    if (!Hoskar().HasSlave()) return code;
    // One master output serves all users of a source and comparator, FPGA lines and trigger inputs
    // alike. Its number is the new code: a channel on master output 2 is code 2 to the last ASIC.
    // If no output is left, the slot stays notRouted and the result is empty.
    int& slot = mMasterSlots[Number(source)][comparator];
    if (slot == notRouted) slot = TakeOutput(masterAsic, *code).value_or(notRouted);
    if (slot == notRouted) return std::nullopt;
    return static_cast<std::uint32_t>(slot);
}

int cSerialRouting::AllocRoutingSlot(eChanId source, int comparator) {
    if (source == eChanId::none) return TakeOutput(LastAsic(), nothingIntoOutput).value_or(0);
    if (comparator == ownComparator) comparator = ComparatorOf(source);
    // A second decoder that asks for the same source and comparator gets the line already taken.
    // Without a code or a free output the slot stays notRouted, and the result is 0.
    int& slot = mLastSlots[Number(source)][comparator];
    if (slot != notRouted) return slot;
    const std::optional<std::uint32_t> code = CodeOnLastAsic(source, comparator);
    if (code) slot = TakeOutput(LastAsic(), *code).value_or(notRouted);
    return std::max(slot, 0);
}

void cSerialRouting::SetSerialOutputSource(eChanId source, int line) {
    // The line isn't entered in mLastSlots, so AllocRoutingSlot for the same source takes a
    // further output of the last ASIC.
    SetOutput(LastAsic(), line, CodeOnLastAsic(source, ComparatorOf(source)).value_or(nothingIntoOutput));
}

void cSerialRouting::RouteTriggerSource(eChanId source, reg::eDecoderInput first, int place) {
    const int input = static_cast<int>(first) + place;
    const reg::Field<> field = InputField(input);
    Hoskar().ChangeRef(LastAsic(), reg::serDecSrc1 + input / reg::decoderInputsEach, field.Mask(),
                       field(CodeOnLastAsic(source, ComparatorOf(source)).value_or(nothingIntoInput)));
}

int cSerialRouting::NextBus() {
    // Gives 0, 1, 2, 3, and then 3 again for further requests, so that register numbers derived
    // from it stay in range.
    return std::min(mNextBus++, buses - 1);
}

void cSerialRouting::SetBusOutput(int asic, std::uint32_t value, int bus) {
    const reg::Field<> field = reg::BusOutput(bus);
    Hoskar().ChangeRef(asic, reg::serBusOutSelA + bus / 2, field.Mask(), field(value));
}

int cSerialRouting::ConnectBus(reg::eBusOutput decoder) {
    const int bus = NextBus();
    SetBusOutput(LastAsic(), static_cast<std::uint32_t>(decoder), bus);
    return bus;
}

int cSerialRouting::ConnectBus(reg::eFpgaDecoder decoder) {
    const int bus = NextBus();
    SetBusOutput(LastAsic(), static_cast<std::uint32_t>(reg::eBusOutput::fpgaBus1) + static_cast<std::uint32_t>(bus),
                 bus);
    const std::uint32_t select = reg::FpgaBusDecoder(bus).Mask();
    Fpga().ChangeReg(reg::fpga::serialDecoderBusSel, select, reg::FpgaBusDecoder(bus)(decoder));
    // The reset set by Restart is lifted only once the decoder is selected, so that the FPGA's bus
    // doesn't start with an earlier choice. The ASIC still holds its side of the bus until
    // EnableBus.
    Fpga().ChangeReg(reg::fpga::serialDecoderBusSel, reg::FpgaBusReset(bus), 0);
    Hoskar().WriteRef(LastAsic(), reg::extSIPO1 + bus, externalOn);
    return bus;
}

void cSerialRouting::EnableBus(int bus) {
    // Reading back which buses are still held lets this clear one bit and leave buses enabled
    // earlier as they are.
    const std::uint32_t held = Hoskar().ReadRef(LastAsic(), reg::serDecodePcntrl) & resets;
    Hoskar().WriteRef(LastAsic(), reg::serDecodePcntrl, (held | decoderOn) & ~(1u << bus));
}

void cSerialRouting::SetLogicStore(const tSerialLanes& lanes) {
    constexpr std::uint32_t pods = 0xF;
    Hoskar().ChangeRef(LastAsic(), reg::logic_store_config, ~pods, lanes.storeBits);
}

// ---- The status page

namespace {

std::string NumberedText(const char* name, std::uint32_t number) {
    return name + std::to_string(number);
}

std::string SourceText(std::uint32_t code, bool isOutput) {
    constexpr std::uint32_t external = reg::externalInput, demo = 31, received = 35, low = 36, high = 48, end = 64;
    constexpr const char* clocked[] = {"R CLK", "R DATA", "R CS", "G CLK", "G DATA", "G CS"};
    // The tests go upward, and each relies on the earlier ones having failed. Above externalInput
    // the codes name signals only for inputs: there 36 to 47 are a constant low and 48 to 63 a
    // constant high.
    if (code < reg::firstComparator) return NumberedText("D", code);
    if (code < external) return std::string(1, static_cast<char>('A' + (code - reg::firstComparator)));
    if (isOutput) return code == external ? "AUX" : "UNKNOWN";
    if (code == external) return "AUX TRIG";
    if (code < demo) return clocked[code - external - 1];
    if (code < received) return NumberedText("DEMO ", code - demo);
    return code == received             ? "RCVD DATA"
           : code < high && code >= low ? "LOGIC 0"
           : code < end                 ? "LOGIC 1"
                                        : "UNKNOWN?";
}

std::string InputText(int input) {
    constexpr const char* ofSpi[] = {"CLK", "DATA", "CS"};
    constexpr const char* others[] = {"CAN(1)",    "CAN(2)",     "LIN(1)",     "LIN(2)",     "FRAY CLK",  "FRAY DATA",
                                      "FRAY TIME", "UART(1) TX", "UART(1) RX", "UART(2) TX", "UART(2) RX"};
    // Inputs lie in three runs: pairs for I2C, triples for SPI, then single ones. An input 4 past
    // spiClock gives 4 / 3 + 1 = 2 and 4 % 3 = 1, so "SPI(2) DATA". The last table is indexed
    // unchecked and must keep the order of eDecoderInput from can on.
    const int spi = input - static_cast<int>(reg::eDecoderInput::spiClock);
    const int other = input - static_cast<int>(reg::eDecoderInput::can);
    if (spi < 0) return "I2C(" + std::to_string(input / 2 + 1) + (input % 2 == 0 ? ") CLK" : ") DATA");
    if (other < 0) return "SPI(" + std::to_string(spi / 3 + 1) + ") " + ofSpi[spi % 3];
    return others[other];
}

std::string BusText(std::uint32_t value) {
    constexpr const char* decoders[] = {"I2C(1)",  "I2C(2)",     "SPI(1)",     "SPI(2)",     "SPI(3)",    "SPI(4)",
                                        "CAN(1)",  "CAN(2)",     "LIN(1)",     "LIN(2)",     "FLEX",      "UART(1)",
                                        "UART(2)", "NEW SPI(1)", "NEW SPI(2)", "NEW SPI(3)", "NEW SPI(4)"};
    constexpr std::uint32_t video = 27, external = 28, end = 32;
    if (value < std::size(decoders)) return decoders[value];
    if (value == video) return "SDI VID";
    return value >= external && value < end ? NumberedText("EXT BUS ", value - external + 1) : "UNUSED";
}

}  // namespace

std::string cSerialRouting::DumpRoutingTables() const {
    cHoskarPrintStatus page("Routing Tables");
    page.BeginTable(3);
    for (int asic = 0; asic < Hoskar().AsicCount(); ++asic) {
        const auto read = [asic](reg::Asic id) { return Hoskar().ReadRef(asic, id); };
        cStatusLines input, output, port;
        for (int i = 0; i < static_cast<int>(reg::eDecoderInput::count); ++i)
            input.Add("%-12s: %s", InputText(i).c_str(),
                      SourceText(InputField(i).Of(read(reg::serDecSrc1 + i / reg::decoderInputsEach)), false).c_str());
        for (int i = 0; i < reg::serialOutputs; ++i)
            output.Add("Serial Port %d : %s%s", i + 1,
                       SourceText(OutputField(i).Of(read(reg::serlOutputA + i / reg::serialOutputsEach)), true).c_str(),
                       read(reg::serlOutCntrl) >> i & 1 ? " Enabled" : "");
        // A set bit here means that the bus is held, whereas a set bit in serlOutCntrl means that
        // the output is on.
        for (int bus = 0; bus < buses; ++bus)
            port.Add("Serial Bus Output Sel %d : %s%s", bus + 1,
                     BusText(reg::BusOutput(bus).Of(read(reg::serBusOutSelA + bus / 2))).c_str(),
                     read(reg::serDecodePcntrl) >> bus & 1 ? " In Reset" : "");
        for (int bus = 0; bus < buses; ++bus) port.Add("External SIPO %d : 0x%x", bus + 1, read(reg::extSIPO1 + bus));
        page.AddCell(input.Text());
        page.AddCell(output.Text());
        page.AddCell(port.Text());
    }
    page.EndTable();
    return page.Text();
}

}  // namespace orvista
