/*
 * Selects the source of the sample clock and loads the phase-locked loop that multiplies it. SetUp
 * sets the source first, then shifts in the three loop words, then judges the lock by the latched
 * bit in interrupt_status. That bit has to be cleared before each look, since it also remembers an
 * unlock that is over.
 */
#include "hardware/chips/clocks_pll.h"

#include "hardware/chips/fpga.h"
#include "hardware/chips/settling_manager.h"
#include "registers/clocks.h"
#include "registers/interrupts.h"
#include "runtime/board_identity.h"
#include "runtime/debug_output.h"
#include "runtime/error_log.h"

namespace orvista {
namespace {

using namespace reg::fpga;

constexpr std::uint32_t pllBusy = 2;                                            // in serial_shifter_busy
constexpr std::uint32_t latchedUnlock = reg::InterruptMask(reg::pllBit) << 16;  // in interrupt_status

struct tPllWords {
    std::uint32_t r, control, n;
};

tPllWords WordsFor(bool fiveGigasamples, bool isGigahertzBoard) {
    if (!fiveGigasamples) return {0x300029, 0x2ff120, 15890};
    return isGigahertzBoard ? tPllWords{0x300009, 0x2ff120, 3862} : tPllWords{0x300029, 0x2ff120, 19974};
}

}  // namespace

cPellinClocks& Clocks() {
    static cPellinClocks clocks;
    return clocks;
}

void cPellinClocks::SetUp(int clockMode, bool fiveGigasamples) {
    if (BoardId().gating == eClockGating::externalOscillator) return;
    const tPllWords words = WordsFor(fiveGigasamples, BoardId().bandwidth == eBandwidthClass::ghz1);
    Fpga().ChangeReg(clock_mode, 0x10, fiveGigasamples ? 0x10 : 0);
    SetClockMode(clockMode);
    Settling().WaitMilliseconds(1);
    ProgramPll(words.r, words.control, words.n);
    Settling().WaitMilliseconds(1);
    // Clearing the latches first makes the read tell about now: the bit comes back only if the
    // loop is still unlocked.
    const auto unlocked = [] {
        Fpga().WriteReg(interrupt_status, 0xffff);
        return (Fpga().ReadReg(interrupt_status) & latchedUnlock) != 0;
    };
    if (!unlocked()) return;
    Settling().WaitMilliseconds(10);
    // Only a loop that is unlocked at both looks, 1 ms and 11 ms after programming, is reported.
    if (!unlocked()) return;
    DebugPrintf("PLL Not Locked after 11ms\n");
    ReportHardwareError(eHardwareFault::pllNotLocked);
}

// The words share one serial shifter, so each must be out before the next is written. If the
// shifter stays busy, the remaining words aren't sent.
std::uint32_t cPellinClocks::ProgramPll(std::uint32_t r, std::uint32_t control, std::uint32_t n) {
    const std::pair<reg::Fpga, std::uint32_t> words[] = {{clock_reg_R, r}, {clock_reg_ctrl, control}, {clock_reg_N, n}};
    for (const auto& [number, word] : words) {
        Fpga().WriteReg(number, word);
        if (!Fpga().WaitShifter(pllBusy)) break;
    }
    Fpga().WriteReg(interrupt_status, 0xffff);
    return Fpga().ReadReg(interrupt_status);
}

// The mode is used directly as an index and must be 0, 1 or 2. The relay bits are driven for 4 ms
// and then taken away, while the source bits stay.
void cPellinClocks::SetClockMode(int clockMode) {
    constexpr reg::ClockSource sources[] = {reg::ownClock, reg::clockPutOut, reg::clockFollowsInput};
    const reg::ClockSource source = sources[clockMode];
    const std::uint32_t value = (Fpga().ReadReg(clock_mode) & ~reg::clockSource) | source;
    Fpga().WriteReg(clock_mode, value | reg::RelayPulse(source));
    Settling().WaitMilliseconds(4);
    Fpga().WriteReg(clock_mode, value & ~reg::clockRelay);
}

bool cPellinClocks::IsLocked() const {
    Fpga().WriteReg(interrupt_status, reg::InterruptMask(reg::pllBit));  // comes back while it isn't
    return (Fpga().ReadReg(interrupt_status) & latchedUnlock) == 0;
}

}  // namespace orvista
