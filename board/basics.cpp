// What the board answers by itself: identities, the DDR transfer block, interrupts, the FPGA's timer, the temperature.

#include <algorithm>
#include <cstring>

#include "board/parts.h"
#include "registers/interrupts.h"
#include "registers/memory_access.h"

namespace board {
namespace {

// The window takes and gives blocks of up to 256 words; the ASIC moves them at once.
void MoveDdrBlock(Board& board, int asic, std::uint64_t operation) {
    const std::span<std::uint8_t> window = board.Memory(asic, reg::ddr_buf_base);
    const std::span<std::uint32_t> memory = board.Ddr(asic);
    const std::uint64_t first = board.Value({asic}, reg::ddr_block_ahb_addr);
    // An address past the end of the DDR memory moves nothing. Returning here also keeps
    // memory.size() - first from wrapping below zero.
    if (first >= memory.size()) return;
    // The length register holds one less than the number of words: 255 asks for 256 words, 1024
    // bytes. The window's size and the memory left after `first` lower that, so neither copy runs
    // over an end.
    const std::uint64_t words = std::min(
        {board.Value({asic}, reg::ddr_block_ahb_length) + 1, std::uint64_t{window.size() / 4}, memory.size() - first});
    if (operation == reg::memoryToWindow) std::memcpy(window.data(), &memory[first], words * 4);
    if (operation == reg::windowToMemory) std::memcpy(&memory[first], window.data(), words * 4);
}

// The trigger interpolator's window, which moves with its pre-delay. In the middle setting it lies a little too late.
int InterpolatorEnd(const Board& board) {
    // The pre-delay stands in bits 8 to 13. 16 gives 420, 0 gives 500 and 63 gives 185, each step
    // up moving the end 5 earlier.
    const int preDelay = static_cast<int>(board.Value(reg::fastTIcntrl) >> 8 & 63);
    return std::clamp(420 - 5 * (preDelay - 16), 0, 511);
}

}  // namespace

void InstallAsicBasics(Board& board) {
    board.OnRead(reg::fiWide, [&board](Place) { return static_cast<std::uint64_t>(InterpolatorEnd(board)); });
    board.OnRead(reg::fiCalResult,
                 [&board](Place) { return static_cast<std::uint64_t>(std::max(InterpolatorEnd(board) - 150, 0)); });
    // The write to the operation register starts the copy, so address and length have to be in
    // place before it.
    board.OnWrite(reg::ddr_block_operation,
                  [&board](Place at, std::uint64_t operation) { MoveDdrBlock(board, at.asic, operation); });
}

// Runs when the board is built and again in ResetAsics() after the registers are cleared.
// SetValue() goes straight to the store, so no write handler hears of these values.
void SetAsicRest(Board& board) {
    constexpr std::pair<reg::Asic, std::uint32_t> rest[] = {
        {reg::revision, 1},           {reg::hoskar_id_A, 0x486f736b},       {reg::hoskar_id_B, 0x61722121},
        {reg::ahb_power_ok, 2},       {reg::ahb_compblk_control, 1u << 27}, {reg::clock_lock_status, 1},
        {reg::ti_cal_result, 0xc000},  // ready and valid
        {reg::font_status, 0x41},      // 32 free words, ready
        {reg::syncTimerDelayMin, 60}, {reg::syncTimerDelayMax, 84},
    };
    for (int asic = 0; asic < board.Asics(); ++asic) {
        for (const auto& [id, value] : rest) board.SetValue({asic}, id, value);
        board.SetValue({asic}, reg::sys_params, asic == 0);
        board.SetValue({asic}, reg::B_output_control, 3);  // nothing on the demo outputs, and every pin for itself
        for (int pin = 0; pin < 16; ++pin) board.SetValue({asic}, reg::ladata_demo_sel0 + pin, 21);
    }
}

namespace {

using namespace reg::fpga;

// Derives both status registers and the interrupt line from the latched sources, so it has to run
// after each change to `interrupts`, `lasting` or the mask. With sources 0 and 2 latched and only
// 2 unmasked, interrupt_status reads 0x00050004: latched in the upper half, open in the lower.
void ShowInterrupts(Board& board) {
    const std::uint32_t latched = board.Inside().interrupts;
    const std::uint32_t open = latched & board.Value(interrupt_mask);
    board.SetValue(interrupt_status, latched << 16 | open);
    board.SetValue(immediate_status, board.Inside().lasting);
    board.SetGpio(0, open == 0);  // low is active
    if (open != 0 && board.Inside().wake) board.Inside().wake();
}

// A 16-bit reading, most significant byte first: the magnitude in steps of 1/32 degree from bit 2 on.
void InstallTemperature(Board& board) {
    constexpr std::uint8_t address = 0x49;
    auto registers = std::make_shared<std::array<std::uint16_t, 8>>();
    // 35 degrees become 35 * 32 << 2 = 4480, or 0x1180. The upper limit of the command, 100, gives
    // 12800 and still fits the 16 bits.
    const auto set = [registers](int degrees) { (*registers)[0] = static_cast<std::uint16_t>(degrees * 32 << 2); };
    set(35);
    board.OnCommand("temperature", "temperature 39 (degrees Celsius of the frame, 0 to 100)", [set](Command& command) {
        const int degrees = command.Whole("temperature", 0, 100);
        command.Done();
        set(degrees);
        return std::string();
    });
    (*registers)[4] = 1;  // data available
    (*registers)[7] = 0x5911;
    const auto isWord = [](std::uint8_t reg) { return reg != 1 && reg != 4; };
    Board::I2cDevice sensor;
    sensor.write = [registers, isWord](std::span<const std::uint8_t> bytes) {
        if (bytes.size() < 2) return bytes.size() == 1;  // selects a register only
        const std::uint8_t reg = bytes[0];
        // Registers 1 to 4 can be written; the temperature in 0 and the value in 7 can't.
        if (reg < 1 || reg > 4) return false;
        const bool word = isWord(reg) && bytes.size() > 2;
        (*registers)[reg] = word ? static_cast<std::uint16_t>(bytes[1] << 8 | bytes[2]) : bytes[1];
        // Bit 0 of register 4 stays set whatever is written, so data keeps counting as available.
        if (reg == 4) (*registers)[reg] |= 1;
        return true;
    };
    // Word registers give their high byte first, so 35 degrees read as 0x11, 0x80; registers 1 and
    // 4 give one byte. What the caller asks beyond that is filled with zeros.
    sensor.read = [registers, isWord](std::uint8_t reg, std::span<std::uint8_t> bytes) {
        if (reg >= registers->size() || bytes.empty()) return false;
        const std::uint16_t value = (*registers)[reg];
        std::fill(bytes.begin(), bytes.end(), std::uint8_t{0});
        bytes[0] = static_cast<std::uint8_t>(isWord(reg) ? value >> 8 : value);
        if (bytes.size() > 1) bytes[1] = static_cast<std::uint8_t>(isWord(reg) ? value : 0);
        return true;
    };
    board.OnI2c(address, std::move(sensor));
}

// A voltage that stands on the generator's socket from outside
std::string Overload(Board& board, Command& command) {
    command.Choice("output", {"wavegen"});
    const bool ends = command.Takes("off");
    command.Done();
    board.Hold(reg::generatorOverloadBit, !ends);
    return "";
}

// The button at the rear that opens a sealed calibration
std::string Press(Board& board, Command& command) {
    command.Choice("button", {"calibration"});
    command.Done();
    board.Interrupt(reg::calibrationButtonBit);
    return "";
}

}  // namespace

// `source` is a bit number from 0 to 15: ShowInterrupts() shifts the latched bits up by 16, and
// higher ones would fall out.
void Board::Interrupt(int source) {
    mParts->interrupts |= 1u << source;
    ShowInterrupts(*this);
}

// Switching on also latches the source at once. Switching off leaves it latched until a write to
// interrupt_status clears it.
void Board::Hold(int source, bool on) {
    const std::uint32_t mask = 1u << source;
    mParts->lasting = on ? mParts->lasting | mask : mParts->lasting & ~mask;
    if (on) mParts->interrupts |= mask;
    ShowInterrupts(*this);
}

void InstallFpgaBasics(Board& board) {
    constexpr std::pair<Fpga, std::uint32_t> rest[] = {
        {fpga_id, 0x02000000},         {code_revision, 0x02000000},  // 2.0
        {clk25MHz_count, 400},         {overvoltage_data, 0x78787878}, {overvoltage_null, 0x78787878},
        {overvoltage_ch1_avg, 4},      {overvoltage_ch2_avg, 4},       {overvoltage_ch3_avg, 4},
        {overvoltage_ch4_avg, 4},      {memdata_status, 0x400},        // empty
        {build_time, 1420070400},      {build_machine_A, 0x73696d75},  // "simulated board "
        {build_machine_B, 0x6c617465}, {build_machine_C, 0x6420626f},  {build_machine_D, 0x61726420},
    };
    for (const auto& [number, value] : rest) board.SetValue(number, value);
    ShowInterrupts(board);
    // The new mask is already stored when the handler runs, so a source latched earlier can pull
    // the line low now.
    board.OnWrite(interrupt_mask, [&board](std::uint32_t) { ShowInterrupts(board); });
    // Ones written here acknowledge sources, but held ones come straight back: latched 0b11, held
    // 0b10, written 0b11 leaves 0b10. ShowInterrupts() then replaces the written value, which was
    // stored in the register first.
    board.OnWrite(interrupt_status, [&board](std::uint32_t served) {
        board.Inside().interrupts = (board.Inside().interrupts & ~served) | board.Inside().lasting;
        ShowInterrupts(board);
    });
    board.OnWrite(hoskar_control, [&board](std::uint32_t value) {
        if (value == 0) board.ResetAsics();
    });
    board.OnRead(probe_power, [&board] { return board.Value(probe_power) & ~1u; });  // bit 0 would be a fault
    // A write of any value restarts the count. It follows the board's clock, so it runs faster
    // when that does, and wraps after 2^32 microseconds, about 71 minutes.
    auto start = std::make_shared<Time>(board.Now());
    board.OnWrite(timer, [&board, start](std::uint32_t) { *start = board.Now(); });
    board.OnRead(timer, [&board, start] { return static_cast<std::uint32_t>((board.Now() - *start) / microsecond); });
    InstallTemperature(board);
}

void InstallBoardCommands(Board& board) {
    board.OnCommand(
        "model", "a line 'model brask channels=4' in board.conf, read when the board is switched on",
        [](Command&) -> std::string { throw CommandError("the model can't change while the board is on"); });
    board.OnCommand("clock", "clock speed=20 (1 is real time)", [&board](Command& command) -> std::string {
        constexpr double notGiven = 0, slowest = 0.001;
        const double speed = command.Number("speed", notGiven, notGiven, 1000);
        command.Done();
        // 0 stands for no speed given, and the answer is then the current one.
        if (speed == notGiven) {
            char text[32];
            std::snprintf(text, sizeof text, "speed=%g", board.ClockSpeed());
            return text;
        }
        if (speed < slowest) throw CommandError("the clock can't be slower than 0.001");
        board.SetClockSpeed(speed);
        return "";
    });
    board.OnCommand("overload", "overload wavegen, until overload wavegen off",
                    [&board](Command& command) { return Overload(board, command); });
    board.OnCommand("button", "button calibration", [&board](Command& command) { return Press(board, command); });
    board.OnCommand("status", "status", [&board](Command& command) {
        command.Done();
        char speed[32];
        std::snprintf(speed, sizeof speed, " clock=%g", board.ClockSpeed());
        std::string text = "model=" + Describe(board.Type()) + speed;
        // The parts are asked anew for each status command, in the order in which OnStatus() added
        // them.
        for (const auto& part : board.Inside().status) text += " " + part();
        return text;
    });
}

}  // namespace board
