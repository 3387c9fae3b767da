#include "hardware/serial/serial_routing.h"

#include <algorithm>

#include "hardware/chips/asic_access.h"
#include "hardware/chips/asic_interface.h"
#include "hardware/chips/fpga.h"
#include "hardware/frontend/trigger_source_table.h"

namespace orvista {
namespace {

constexpr int buses = 4;

// What rests for ever, for signals that a bus doesn't have.
constexpr std::uint32_t nothingIntoInput = 31, nothingIntoOutput = 36;

constexpr std::uint32_t allReset = 0x10F, decoderOn = 0x100, resets = 0xF;  // serDecodePcntrl
constexpr std::uint32_t externalOff = 30, externalOn = 14;                  // extSIPO1 to 4

std::optional<std::uint32_t> CodeOf(eChanId source, int comparator) {
    if (kAnalogSources.IsMember(source))
        return static_cast<std::uint32_t>(reg::firstComparator + ScopeInputOf(source, comparator));
    if (kDigitalBits.IsMember(source)) return static_cast<std::uint32_t>(BitOfDigital(source));
    if (source == eChanId::ext || source == eChanId::aux) return static_cast<std::uint32_t>(reg::externalInput);
    return std::nullopt;
}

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
    Hoskar().ChangeRef(asic, reg::serlOutCntrl, 1u << output, 1u << output);
}

std::optional<int> cSerialRouting::TakeOutput(int asic, std::uint32_t code) {
    if (mNextOutput[asic] >= reg::serialOutputs) return std::nullopt;
    const int output = mNextOutput[asic]++;
    SetOutput(asic, output, code);
    return output;
}

// By which code the last ASIC knows the source. The master's outputs are its digital inputs.
std::optional<std::uint32_t> cSerialRouting::CodeOnLastAsic(eChanId source, int comparator) {
    const std::optional<std::uint32_t> code = CodeOf(source, comparator);
    if (!code) return std::nullopt;
    TrigSources().UseSource(eTrigUser::serialDecode, source, comparator);
    if (!Hoskar().HasSlave()) return code;
    int& slot = mMasterSlots[Number(source)][comparator];
    if (slot == notRouted) slot = TakeOutput(masterAsic, *code).value_or(notRouted);
    if (slot == notRouted) return std::nullopt;
    return static_cast<std::uint32_t>(slot);
}

int cSerialRouting::AllocRoutingSlot(eChanId source, int comparator) {
    if (source == eChanId::none) return TakeOutput(LastAsic(), nothingIntoOutput).value_or(0);
    int& slot = mLastSlots[Number(source)][comparator];
    if (slot != notRouted) return slot;
    const std::optional<std::uint32_t> code = CodeOnLastAsic(source, comparator);
    if (code) slot = TakeOutput(LastAsic(), *code).value_or(notRouted);
    return std::max(slot, 0);
}

void cSerialRouting::SetSerialOutputSource(eChanId source, int line) {
    SetOutput(LastAsic(), line, CodeOnLastAsic(source, 0).value_or(nothingIntoOutput));
}

void cSerialRouting::RouteTriggerSource(eChanId source, reg::eDecoderInput first, int place) {
    const int input = static_cast<int>(first) + place;
    const reg::Field<> field = InputField(input);
    Hoskar().ChangeRef(LastAsic(), reg::serDecSrc1 + input / reg::decoderInputsEach, field.Mask(),
                       field(CodeOnLastAsic(source, 0).value_or(nothingIntoInput)));
}

int cSerialRouting::NextBus() {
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
    Fpga().ChangeReg(reg::fpga::serialDecoderBusSel, reg::FpgaBusReset(bus), 0);
    Hoskar().WriteRef(LastAsic(), reg::extSIPO1 + bus, externalOn);
    return bus;
}

void cSerialRouting::EnableBus(int bus) {
    const std::uint32_t held = Hoskar().ReadRef(LastAsic(), reg::serDecodePcntrl) & resets;
    Hoskar().WriteRef(LastAsic(), reg::serDecodePcntrl, (held | decoderOn) & ~(1u << bus));
}

void cSerialRouting::SetLogicStore(const tSerialLanes& lanes) {
    constexpr std::uint32_t pods = 0xF;
    Hoskar().ChangeRef(LastAsic(), reg::logic_store_config, ~pods, lanes.storeBits);
}

}  // namespace orvista
