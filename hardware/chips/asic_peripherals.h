#pragma once

// What sits beside the acquisition path in the ASIC: DDR memory, input ports and digital-to-analog converters.

#include <array>
#include <cstdint>
#include <span>
#include <string>

#include "registers/registers.h"
#include "runtime/os_sync.h"

namespace orvista {

// The DDR memory behind an ASIC, in 32-bit words. All transfers share one window, so all go through here.
class cHoskarExtMemory {
public:
    void Read(int asic, std::uint32_t address, std::span<std::uint32_t> words);
    void Write(int asic, std::uint32_t address, std::span<const std::uint32_t> words);

    // Waits for power, then finds the gate delay at which the memory reads back what was written.
    bool Calibrate(int asic);
    // Whether it does so now, with words that nobody uses.
    bool DdrReadWriteCheck(int asic);

private:
    void Transfer(int asic, std::uint32_t address, std::size_t words, std::uint32_t operation);

    Os::cLock mLock{"cHoskarExtMemory"};
};

cHoskarExtMemory& ExtMemory();

// The 18-bit converters of the front end, in the order of their registers.
// clang-format off
enum class eDac : int {
    offset1, offset2, offset3, offset4,
    probeOffset1, probeOffset2, probeOffset3, probeOffset4,
    externalTrigger, pod1, pod2, wavegenOffset, calibrator,
};
// clang-format on
constexpr eDac operator+(eDac dac, int steps) {
    return static_cast<eDac>(static_cast<int>(dac) + steps);
}

class cHoskarIO {
public:
    void SetUp();
    static constexpr std::uint32_t maxCode = 0x3ffff;
    void SetDac(eDac dac, std::uint32_t code);  // a code that the converter doesn't have changes nothing
    std::uint32_t GetDac(eDac dac) const;
    void EnableProbeOffset(int channel, bool on);
};

cHoskarIO& HoskarIO();

// Order, polarity and width of the converters' and the logic inputs' lines.
void SetUpInputPorts();

// Status pages of both and of the converters.
std::string ConverterPortPage();
std::string LogicPortPage();
std::string HoskarIoPage();

}  // namespace orvista
