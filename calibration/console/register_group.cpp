// PEEKPOKE: registers of the acquisition ASICs, and with BLOCK=FPGA those of the front end, by name or number. ASIC is
// the slave with 1; CHAN, 0 to 3, chooses among the registers that each channel has.

#include <string>

#include "calibration/console/console.h"
#include "hardware/chips/asic_access.h"
#include "hardware/chips/fpga.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

// The comparison is exact, so a missing BLOCK or one spelt differently, such as "fpga", selects
// the ASIC registers.
bool IsFpga(const cDebugCall& call) {
    return call.GetArg("BLOCK") == "FPGA";
}

// Decides what GETLIST shows and also what PEEK and POKE may reach, as Find applies it to numbers
// as well as names.
template <class Row>
bool IsRegister(const Row& row) {
    // Tested at compile time, so the template also accepts a table whose rows have no kind; for
    // those only the name decides.
    if constexpr (requires { row.kind; })
        if (row.kind == reg::Kind::memory || row.kind == reg::Kind::port) return false;
    return !std::string_view(row.name).starts_with("reserved_");
}

// The number of the register NAME, which may be its number already.
template <class Id>
std::optional<Id> Find(const cDebugCall& call, int count) {
    const std::string_view name = call.GetArg("NAME");
    const std::optional<double> number = call.GetNumber("NAME");
    for (int i = 0; i < count; ++i) {
        const auto& row = reg::Row(static_cast<Id>(i));
        // A register's number is its index in the table. An empty number equals no index, so a
        // NAME that is no number can match by name only, and 2.5 matches nothing. A row that
        // IsRegister rejects is not found by its number either.
        if ((name == row.name || number == i) && IsRegister(row)) return static_cast<Id>(i);
    }
    return std::nullopt;
}

template <class Id>
void ListNames(cDebugCall& call, int count) {
    for (int i = 0; i < count; ++i)
        if (const auto& row = reg::Row(static_cast<Id>(i)); IsRegister(row)) call.AddName(row.name);
}

struct tPlace {
    reg::Asic id;
    int asic;
    eChanId channel;
};
// Gathers the register, chip and channel that ReadAsic and WriteAsic need, so that both can work
// without checks of their own.
std::optional<tPlace> FindInAsic(const cDebugCall& call) {
    const std::optional<reg::Asic> id = Find<reg::Asic>(call, reg::asicCount);
    const auto asic = static_cast<int>(call.GetArgUInt("ASIC")), channel = static_cast<int>(call.GetArgUInt("CHAN"));
    // ASIC and CHAN must both be in range, even though a given register uses only one of them. The
    // tests for negative numbers matter because an unsigned argument above the largest int turns
    // negative in the cast.
    if (!id || asic < 0 || asic >= Hoskar().AsicCount() || channel < 0 || channel >= PlatformProfile().analogChannels)
        return std::nullopt;
    return tPlace{*id, asic, eChanId::ch1 + channel};
}

// Chooses the access by the kind of register. Channel registers are addressed by channel and
// ignore the chip; the others are addressed by chip and ignore the channel. WriteAsic has to keep
// the same order of tests, or a value would be written by another route than it is read.
std::uint64_t ReadAsic(const tPlace& at) {
    if (reg::IsChannel(at.id)) return Hoskar().ReadChan(at.channel, at.id);
    if (reg::IsSlaveLink(at.id)) return Hoskar().ReadSlReg(at.asic, 0, at.id);
    if (reg::Row(at.id).size == reg::Size::w40) return Hoskar().ReadRef40(at.asic, at.id);
    return Hoskar().ReadRef(at.asic, at.id);
}

void WriteAsic(const tPlace& at, std::uint64_t value) {
    // Only registers of 40 bits get the whole value; the others get its low 32 bits. 0x1234567890
    // reaches them as 0x34567890.
    const auto word = static_cast<std::uint32_t>(value);
    if (reg::IsChannel(at.id)) return Hoskar().WriteChan(at.channel, at.id, word);
    if (reg::IsSlaveLink(at.id)) return Hoskar().WriteSlReg(at.asic, 0, at.id, word);
    if (reg::Row(at.id).size == reg::Size::w40) return Hoskar().WriteRef40(at.asic, at.id, value);
    Hoskar().WriteRef(at.asic, at.id, word);
}

bool List(cDebugCall& call) {
    IsFpga(call) ? ListNames<reg::Fpga>(call, reg::fpga::count) : ListNames<reg::Asic>(call, reg::asicCount);
    return true;
}

bool Peek(cDebugCall& call) {
    if (IsFpga(call)) {
        const std::optional<reg::Fpga> number = Find<reg::Fpga>(call, reg::fpga::count);
        if (number) call.SetHex("VALUE", Fpga().ReadReg(*number));
        return number.has_value();
    }
    const std::optional<tPlace> place = FindInAsic(call);
    if (place) call.SetHex("VALUE", ReadAsic(*place));
    return place.has_value();
}

bool Poke(cDebugCall& call) {
    const std::optional<double> value = call.GetNumber();
    // The limit is 40 bits, the widest register. A double holds integers of that size exactly, so
    // nothing is lost before the cast.
    if (!value || *value < 0 || *value > 0xffffffffff) return false;
    const auto word = static_cast<std::uint64_t>(*value);
    if (IsFpga(call)) {
        const std::optional<reg::Fpga> number = Find<reg::Fpga>(call, reg::fpga::count);
        if (!number || reg::Row(*number).access == reg::Access::ro) return false;
        Fpga().WriteReg(*number, static_cast<std::uint32_t>(word));
        return true;
    }
    const std::optional<tPlace> place = FindInAsic(call);
    // Read-only registers are refused before anything is written, just as in the FPGA branch
    // above.
    if (!place || reg::Row(place->id).access == reg::Access::ro) return false;
    WriteAsic(*place, word);
    return true;
}

constexpr tDebugWord words[] = {{"GETLIST", List}, {"PEEK", Peek}, {"POKE", Poke}};

}  // namespace

constinit const cDebugGrp registerGroup{"PEEKPOKE", words};

}  // namespace orvista
