#pragma once

// The front-end FPGA: its registers by name, its start-up check, and the FIFO through which stored samples arrive.

#include <atomic>
#include <cstdint>
#include <span>
#include <string>

#include "registers/registers.h"
#include "runtime/os_sync.h"

namespace orvista {

class cPellinFpga {
public:
    // Checks clock and version, then takes over the interrupt line. An external oscillator has no PLL to watch.
    void Init(bool watchPll);
    void ShutDown();

    std::uint32_t ReadReg(reg::Fpga number) const;
    // Registers that feed the front end's shift registers wait until those are free.
    void WriteReg(reg::Fpga number, std::uint32_t value);
    // Changes bits of a register that several threads may change.
    void ChangeReg(reg::Fpga number, std::uint32_t mask, std::uint32_t value);
    bool WaitShifter(std::uint32_t busyBits);  // false, with a hardware fault, when it stays busy

    bool IsVersion(int major, int minor) const;              // this one or a later one
    const std::string& Version() const { return mVersion; }  // "02.00"

    // Samples from the acquisition memory, in 32-bit words. What didn't come is zero.
    bool IsMemdataFifoEmpty() const;
    int MemdataFifoLevel() const;                                 // words that can be read at once
    std::size_t ReadMemdataFifo(std::span<std::uint32_t> words);  // how many came
    std::uint32_t ReadMemdataWord();

    void ProbePowerOn();
    void ProbePowerRestart();
    void ProbePowerShutOff();
    bool IsProbePowerGood() const { return mProbePowerGood; }

    std::string VersionText() const;
    std::string SearchSetupText() const;
    std::string StatusText() const;  // interrupts, over-voltage averages and every register
    void WriteStatusPage() const;    // the same as a web page, in the Temp folder

private:
    bool WaitForFifo(const char* caller) const;

    Os::cLock mChangeLock{"cPellinFpga"};
    std::string mVersion;
    std::atomic<bool> mProbePowerGood = false;
};

cPellinFpga& Fpga();

}  // namespace orvista
