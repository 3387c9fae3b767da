/*
 * Gives access to the FPGA's registers and to the FIFO with stored samples, and switches the probe
 * power. Register traffic passes through ReadReg and WriteReg, which look up the offset in the
 * register table; ChangeReg adds a lock for registers that threads share. Init has to run before
 * interrupts can arrive, as it masks them, registers the handlers and only then installs the entry
 * function. The FIFO methods adapt to the FPGA's version, because older ones report only whether
 * the FIFO is empty. The remaining methods render the state as text for service.
 */
#include "hardware/chips/fpga.h"

#include <algorithm>
#include <cmath>
#include <cstdarg>
#include <cstdio>

#include "board/bus.h"
#include "hardware/chips/asic_status_page.h"
#include "hardware/chips/fpga_interrupts.h"
#include "hardware/chips/settling_manager.h"
#include "runtime/board_identity.h"
#include "runtime/build_variant.h"
#include "runtime/clocks.h"
#include "runtime/debug_output.h"
#include "runtime/error_log.h"
#include "runtime/file_system.h"
#include "runtime/os_threads.h"

namespace orvista {
namespace {

using namespace reg::fpga;
using namespace std::chrono_literals;

constexpr std::uint32_t preampBusy = 1;  // in serial_shifter_busy; bit 1 is the PLL's

// Declared separately because GCC doesn't accept the attribute at this place in a definition.
std::string Format(const char* format, ...) __attribute__((format(printf, 1, 2)));
std::string Format(const char* format, ...) {
    char text[256];
    va_list values;
    va_start(values, format);
    std::vsnprintf(text, sizeof text, format, values);
    va_end(values);
    return text;
}

// Each bit takes three characters, from bit 15 down, so that the marks stand under the two-letter
// heads of InterruptText.
std::string BitRow(const char* name, std::uint32_t bits, const char* note) {
    std::string row = name;
    for (int bit = 15; bit >= 0; --bit) row += bits >> bit & 1 ? " * " : " - ";
    return row + "   // Note: " + note + "\n";
}

std::string InterruptText(const cPellinFpga& fpga) {
    const std::uint32_t status = fpga.ReadReg(interrupt_status);
    std::string text = "Interrupt Status:\n        C4 C3 C2 C1  -  -  -  -  -  -  - CM Pr Pl Ho FG\n";
    text += BitRow("Mask    ", fpga.ReadReg(interrupt_mask), "This is the interrupt mask set by the CPU");
    text += BitRow("Status  ", status, "This should be Latched LOGIC AND Mask");
    text += BitRow("Latched ", status >> 16, "This is the current (latched) state of all interrupts");
    text += BitRow("Current ", fpga.ReadReg(immediate_status), "This is the non-latched state of all interrupts");
    text += board::GetGpio(0) ? "Currently the GPIO0 status is high, FPGA interrupt not active\n\n"
                              : "Currently the GPIO0 status is low, FPGA interrupt active\n\n";
    text += "Over voltage averages:\n";
    for (int channel = 0; channel < 4; ++channel) {
        const double average = fpga.ReadReg(overvoltage_ch1_avg + channel);
        // The register holds a mean square in steps of 1/256, so the root comes before the scale:
        // 256 gives 0.19 V and 1024 gives 0.38 V.
        text += Format("Channel %d: %fV\n", channel + 1, std::sqrt(average * 0.00390625) * 0.19);
    }
    return text + "\n";
}

}  // namespace

cPellinFpga& Fpga() {
    static cPellinFpga fpga;
    return fpga;
}

void cPellinFpga::Init(bool watchPll) {
    DebugPrintf("Initializing FPGA...\n");
    const std::uint32_t revision = ReadReg(code_revision);
    // Major version in the top byte, minor in the lowest: 0x02000005 becomes "02.05".
    mVersion = Format("%02d.%02d", revision >> 24, revision & 0xff);
    DebugPrintString(VersionText());

    const int clock = static_cast<int>(ReadReg(clk25MHz_count));
    // A count outside the range is reported, but the initialisation continues.
    if (clock < 395 || clock > 405) {
        DebugPrintf("FPGA Clock Count = %d, expecting between 395 and 405\n", clock);
        ReportHardwareError(eHardwareFault::fpgaClock);
    }
    const std::uint32_t type = ReadReg(fpga_id) >> 24;
    if ((type == 1 || type == 3) && !IsVersion(1, 99)) NoteStartupProblem(eStartupProblem::fpgaNotCurrent);

    WriteReg(interrupt_mask, 0);
    // Does nothing on the first start, when no handler is registered yet; on a later one it quiets
    // those that are still there. No handler is enabled in Init itself.
    Interrupts().CallIndexedHandlers(eInterrupt::all, false);
    RegisterFpgaInterrupts(watchPll);
    board::SetInterruptHandler(FpgaInterruptEntry);

    constexpr std::uint32_t idleStream = 27;
    WriteReg(memdata_fifo_sel, idleStream);
    WriteReg(search_enab, 0);
    ChangeReg(memdata_serial, 0xf, 1);
    WriteReg(search_bitEn, 0xffff);
    WriteReg(lsByteSel, 0x76543210);
    WriteReg(msByteSel, 0xfedcba98);
    DebugPrintString(SearchSetupText());
}

void cPellinFpga::ShutDown() {
    // The entry goes first, so no interrupt can reach the handlers while they are being released.
    board::SetInterruptHandler(nullptr);
    Interrupts().Release();
}

std::uint32_t cPellinFpga::ReadReg(reg::Fpga number) const {
    return board::Read(board::Window::fpga, reg::Row(number).offset, board::Width::word);
}

// Writes to read-only registers are dropped without a message. The range test relies on the order
// of the enumerators: whatever is placed between fg_control and ext_aux_mode waits for the
// preamp's shifter.
void cPellinFpga::WriteReg(reg::Fpga number, std::uint32_t value) {
    if (reg::Row(number).access == reg::Access::ro) return;
    if (number >= fg_control && number <= ext_aux_mode) WaitShifter(preampBusy);
    board::Write(board::Window::fpga, reg::Row(number).offset, board::Width::word, value);
}

// Read and write happen under one lock; otherwise two threads that change different bits could
// undo each other's work. With mask 0xf and value 1, 0x35 becomes 0x31. A plain WriteReg to the
// same register isn't covered by the lock.
void cPellinFpga::ChangeReg(reg::Fpga number, std::uint32_t mask, std::uint32_t value) {
    const std::scoped_lock lock(mChangeLock);
    WriteReg(number, (ReadReg(number) & ~mask) | (value & mask));
}

// The usual case, a free shifter, costs one read. Otherwise it polls every 10 microseconds for up
// to 100 ms.
bool cPellinFpga::WaitShifter(std::uint32_t busyBits) {
    if (!(ReadReg(serial_shifter_busy) & busyBits)) return true;
    const cDeadline deadline(100ms);
    while (!deadline.Expired()) {
        Os::BusyWait(10us);
        if (!(ReadReg(serial_shifter_busy) & busyBits)) return true;
    }
    ReportHardwareError(eHardwareFault::acquisitionTimeout);
    return false;
}

// The minor number counts only when the majors are equal: 2.00 satisfies 1.99, while 1.41 doesn't
// satisfy 1.48.
bool cPellinFpga::IsVersion(int major, int minor) const {
    const std::uint32_t revision = ReadReg(code_revision);
    const int own = static_cast<int>(revision >> 24);
    return own > major || (own == major && static_cast<int>(revision & 0xff) >= minor);
}

bool cPellinFpga::IsMemdataFifoEmpty() const {
    return (ReadReg(memdata_status) & (IsVersion(1, 48) ? 0x400 : 1)) != 0;
}

// From 1.48 on the low ten bits hold the level and 0x400 means empty. Before that only "empty" is
// known, so 1 stands for at least one word and readers advance word by word.
int cPellinFpga::MemdataFifoLevel() const {
    if (IsVersion(1, 48)) return static_cast<int>(ReadReg(memdata_status) & 0x3ff);
    return IsMemdataFifoEmpty() ? 0 : 1;
}

// Gives the samples up to a millisecond in two steps. When none come, the registers are saved as a
// page, to show the state at the time of the failure.
bool cPellinFpga::WaitForFifo(const char* caller) const {
    if (!IsMemdataFifoEmpty()) return true;
    Settling().WaitMicroseconds(500);
    if (!IsMemdataFifoEmpty()) return true;
    DebugPrintf("%s: waiting another 500us\n", caller);
    Settling().WaitMicroseconds(500);
    if (!IsMemdataFifoEmpty()) return true;
    WriteStatusPage();
    DebugPrintf("%s: fifo is empty\n", caller);
    return false;
}

std::uint32_t cPellinFpga::ReadMemdataWord() {
    if (!WaitForFifo("ReadMemdataFifo()")) return 0;
    return board::Read(board::Window::fpga, fifoWord, board::Width::word);
}

std::size_t cPellinFpga::ReadMemdataFifo(std::span<std::uint32_t> words) {
    if (words.empty() || !WaitForFifo("ReadMemdataFifo(uint32*, int32)")) {
        std::fill(words.begin(), words.end(), 0);
        return 0;
    }
    std::size_t done = 0;
    if (words.size() > 8 && IsVersion(1, 41)) {
        constexpr std::size_t chunk = 8192;  // others get at the bus in between
        // The burst takes whole groups of 8 and leaves the last 8 to 15 words to the loop below:
        // for 100 words it takes 88 and leaves 12. From 9 to 15 words the burst is 0 and
        // everything goes through the loop.
        const std::size_t burst = (words.size() / 8 - 1) * 8;
        for (; done < burst; done += std::min(chunk, burst - done))
            board::ReadBlock(board::Window::fpga, fifoBurst, words.subspan(done, std::min(chunk, burst - done)));
    }
    // Takes only what the level says is there, and asks again until the request is met or the FIFO
    // is empty.
    while (done < words.size()) {
        const std::size_t ready = std::min<std::size_t>(MemdataFifoLevel(), words.size() - done);
        if (ready == 0) break;
        board::ReadPort(board::Window::fpga, fifoWord, words.subspan(done, ready));
        done += ready;
    }
    std::fill(words.begin() + static_cast<std::ptrdiff_t>(done), words.end(), 0);
    return done;
}

// The interrupt is off during the cycle, so that the drop in power isn't taken for a fault. Bit 0
// of probe_power, read 1 ms after switching on, decides whether the power is good; without good
// power, or on an lp1 board, the interrupt stays off.
void cPellinFpga::ProbePowerOn() {
    Interrupts().CallIndexedHandlers(eInterrupt::probePower, false);
    WriteReg(probe_power, 0);
    Settling().WaitMilliseconds(80);
    WriteReg(probe_power, 4);
    Settling().WaitMilliseconds(1);
    mProbePowerGood = (ReadReg(probe_power) & 1) == 0;
    if (mProbePowerGood && BoardId().revision != eBoardRev::lp1)
        Interrupts().CallIndexedHandlers(eInterrupt::probePower, true);
}

// Doesn't read the result as ProbePowerOn does: the power counts as good, and a remaining fault
// shows when the interrupt is enabled again after 80 ms, whose service then shuts the power off.
void cPellinFpga::ProbePowerRestart() {
    Interrupts().CallIndexedHandlers(eInterrupt::probePower, false);
    WriteReg(probe_power, 0);
    Settling().WaitMilliseconds(80);
    WriteReg(probe_power, 4);
    mProbePowerGood = true;
    Settling().WaitMilliseconds(80);
    Interrupts().ClearPendingHandlers(eInterrupt::probePower);
    Interrupts().CallIndexedHandlers(eInterrupt::probePower, true);
}

void cPellinFpga::ProbePowerShutOff() {
    Interrupts().CallIndexedHandlers(eInterrupt::probePower, false);
    mProbePowerGood = false;
    WriteReg(probe_power, 2);
}

std::string cPellinFpga::VersionText() const {
    constexpr const char* types[] = {"Test board", "Two channels", "Four channels", "Entry board"};
    const std::uint32_t type = ReadReg(fpga_id) >> 24;
    const std::uint32_t revision = ReadReg(code_revision);
    std::string machine;
    // Four registers with four characters each, highest byte first. The c_str() below ends the
    // name at the first zero byte, so the padding of a short name isn't printed.
    for (int word = 0; word < 4; ++word)
        for (int shift = 24; shift >= 0; shift -= 8)
            machine += static_cast<char>(ReadReg(build_machine_A + word) >> shift & 0xff);
    return Format("****\nFPGA Type: %s\nVer: %d.%03d %s\n", type < 4 ? types[type] : "Unkonwn", revision >> 24,
                  revision & 0xff, revision & 0x100 ? "Prototype" : "Released") +
           "Build Time: " + FormatDateTime("%a %b %d %X %Y", ToLocalDateTime(ReadReg(build_time))) +
           "\nBuild Machine: " + machine.c_str() + "\n****\n";
}

std::string cPellinFpga::SearchSetupText() const {
    constexpr reg::Fpga setup[] = {search_enab, memdata_serial, search_bitEn, lsByteSel, msByteSel, serial_dump_size_a};
    const bool isWhole = BuildVariant().printsDumpSize;
    std::string text = "FPGA search setup:\n";
    // The last entry, the dump size, is left out on variants that don't print it, and the name
    // column is then 21 wide instead of 26.
    for (const reg::Fpga number : std::span(setup).first(std::size(setup) - (isWhole ? 0 : 1))) {
        const std::string name = std::string("fpga_") + reg::Row(number).name;
        text += Format("%*s: 0x%08x\n", isWhole ? 26 : 21, name.c_str(), ReadReg(number));
    }
    return text;
}

std::string cPellinFpga::StatusText() const {
    std::string text = VersionText() + InterruptText(*this) + std::string(79, '*') + "\n";
    text += Format("%20s:     hex    :    dec     :   bin\n", "Register");
    // Walks the enumerators as plain numbers, so they have to run from 0 to count without gaps.
    for (int number = 0; number < count; ++number) {
        // Reading some registers takes what they hold: a status page must not eat voltmeter samples.
        const auto id = static_cast<reg::Fpga>(number);
        const std::uint32_t value = id == dvm_sram_read ? 0 : ReadReg(id);
        text += Format("%20s: 0x%08x : %10u : ", reg::Row(id).name, value, value);
        for (int bit = 31; bit >= 0; --bit) {
            text += value >> bit & 1 ? '1' : '0';
            if (bit % 4 == 0) text += ' ';
        }
        text += '\n';
    }
    return text;
}

void cPellinFpga::WriteStatusPage() const {
    WriteStatusFile("\\temp\\fpgaRegs.html", "Pellin Fpga Regs", "<PRE>\n" + StatusText() + "</PRE>");
}

}  // namespace orvista
