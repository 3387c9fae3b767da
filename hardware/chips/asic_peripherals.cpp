/*
 * Drives what hangs on the acquisition ASIC besides its channels: external memory, converters and
 * input lanes. Memory is reached through a small window in the ASIC, which Transfer copies to or
 * from the memory while Read and Write hold the lock. Calibrate uses both, by way of
 * DdrReadWriteCheck, to find a gate delay at which data survives. The converter calls are plain
 * register writes and take no lock.
 */
#include "hardware/chips/asic_peripherals.h"

#include <algorithm>
#include <mutex>
#include <vector>

#include "hardware/chips/asic_access.h"
#include "registers/memory_access.h"
#include "runtime/debug_output.h"
#include "runtime/error_log.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;

// The most that one transfer moves; 600 words go as 256, 256 and 88.
constexpr std::size_t windowWords = 256;

}  // namespace

cHoskarExtMemory& ExtMemory() {
    static cHoskarExtMemory memory;
    return memory;
}

// The caller holds mLock, since window and registers are shared. The length register takes the
// count less one, 255 for a full window, so words must not be 0. Address and length have to stand
// before the operation is written.
void cHoskarExtMemory::Transfer(int asic, std::uint32_t address, std::size_t words, std::uint32_t operation) {
    Hoskar().WriteRef(asic, reg::ddr_block_ahb_addr, address);
    Hoskar().WriteRef(asic, reg::ddr_block_ahb_length, static_cast<std::uint32_t>(words - 1));
    Hoskar().WriteRef(asic, reg::ddr_block_operation, operation);
    if (!Hoskar().WaitRef(asic, reg::ddr_block_ahb_working, 0, 1, 20ms)) ReportHardwareError(eHardwareFault::ddrBusy);
}

void cHoskarExtMemory::Read(int asic, std::uint32_t address, std::span<std::uint32_t> words) {
    while (!words.empty()) {
        const auto block = words.first(std::min(words.size(), windowWords));
        // Locked for each block, not for the whole call, so other threads get their turn in
        // between. Addresses count words, not bytes.
        const std::scoped_lock lock(mLock);
        Transfer(asic, address, block.size(), reg::memoryToWindow);
        Hoskar().ReadBlock(asic, reg::ddr_buf_base, block);
        address += static_cast<std::uint32_t>(block.size());
        words = words.subspan(block.size());
    }
}

void cHoskarExtMemory::Write(int asic, std::uint32_t address, std::span<const std::uint32_t> words) {
    while (!words.empty()) {
        const auto block = words.first(std::min(words.size(), windowWords));
        const std::scoped_lock lock(mLock);
        // The window is filled before the transfer starts; Read does it the other way round.
        Hoskar().WriteBlock(asic, reg::ddr_buf_base, block);
        Transfer(asic, address, block.size(), reg::windowToMemory);
        address += static_cast<std::uint32_t>(block.size());
        words = words.subspan(block.size());
    }
}

// Overwrites the last 256 words of the memory. The pattern starts with 0x5555aaaa and 0xabab5454,
// so neighbouring words differ in most bits and depend on their position.
bool cHoskarExtMemory::DdrReadWriteCheck(int asic) {
    constexpr std::uint32_t scratch = (1u << 25) - windowWords;  // the memory's last words
    std::vector<std::uint32_t> written(windowWords), read(windowWords);
    for (std::size_t i = 0; i < written.size(); ++i)
        written[i] = (i % 2 ? 0xaaaa5555 : 0x5555aaaa) ^ static_cast<std::uint32_t>(i * 0x01010101);
    Write(asic, scratch, written);
    Read(asic, scratch, read);
    return read == written;
}

// Takes one ASIC at a time: allAsics would lie outside the table of names. It also overwrites the
// scratch area once for each setting.
bool cHoskarExtMemory::Calibrate(int asic) {
    constexpr const char* names[] = {"Master", "Slave", "Expansion 2", "Expansion 3"};
    constexpr int settings = 16;
    const auto fail = [&](const char* why) {
        DebugPrintf("Hoskar DDR2 cal failed: %s\n", why);
        return false;
    };
    if (!Hoskar().WaitRef(asic, reg::ahb_power_ok, 2, 2, 10ms)) {
        ReportHardwareError(eHardwareFault::ddrPowerUp);
        return fail("no power");
    }
    if (!Hoskar().WaitRef(asic, reg::ahb_compblk_control, 1u << 27, 1u << 27, 10ms)) {
        ReportHardwareError(eHardwareFault::ddrCalibration);
        return fail("the pads are not compensated");
    }
    DebugPrintf("Hoskar %s DDR2 Regulate GDS\n", names[asic]);
    int first = 0, length = 0;  // the longest run of settings that work
    std::string good = "GoodGds:";
    for (int setting = 0, run = 0; setting < settings; ++setting) {
        Hoskar().WriteRef(asic, reg::ddr_gate_delay, static_cast<std::uint32_t>(setting));
        run = DdrReadWriteCheck(asic) ? run + 1 : 0;
        if (run > 0) good += " " + std::to_string(setting);
        // Only a longer run replaces the best one, so of two equal runs the lower settings win.
        if (run > length) {
            length = run;
            first = setting - run + 1;
        }
    }
    DebugPrintf("%s\n", good.c_str());
    if (length == 0) return fail("no gate delay works");
    // The middle of the run leaves room on both sides. If settings 5 to 10 work, first is 5 and
    // length 6, so 8 is written.
    Hoskar().WriteRef(asic, reg::ddr_gate_delay, static_cast<std::uint32_t>(first + length / 2));
    return true;
}

cHoskarIO& HoskarIO() {
    static cHoskarIO io;
    return io;
}

void cHoskarIO::SetUp() {
    constexpr std::uint32_t lowCode = 4095, everyConverter = 4095;
    Hoskar().WriteRef(allAsics, reg::dac_power_down, 0);
    // The codes are set while the converters are still muted, so that the outputs start from a
    // known value once they are enabled.
    for (eDac dac = eDac::offset1; dac <= eDac::calibrator; dac = dac + 1) SetDac(dac, lowCode);
    Hoskar().WriteRef(allAsics, reg::dac_mute, 0);
    Hoskar().WriteRef(allAsics, reg::dac_output_enable, everyConverter);
    Hoskar().WriteRef(masterAsic, reg::LVDS_tx_enable, 32);
    if (Hoskar().HasSlave()) Hoskar().WriteRef(slaveAsic, reg::LVDS_tx_enable, 0);
    for (const reg::Asic id : {reg::ieee_1588_config, reg::ieee_1588_trigger_enable, reg::ieee_1588_aux_out_enable})
        Hoskar().WriteRef(allAsics, id, 0);
    Hoskar().WriteRef(allAsics, reg::ieee_1588_timestamp_reset, 1);
}

void cHoskarIO::SetDac(eDac dac, std::uint32_t code) {
    // A code that is too high is ignored, not limited, and the converter keeps its old one. The
    // registers must follow each other in the order of eDac.
    if (code <= maxCode) Hoskar().WriteRef(masterAsic, reg::dac_offset1 + static_cast<int>(dac), code);
}

std::uint32_t cHoskarIO::GetDac(eDac dac) const {
    return Hoskar().ReadRef(masterAsic, reg::dac_offset1 + static_cast<int>(dac));
}

void cHoskarIO::EnableProbeOffset(int channel, bool on) {
    Hoskar().ChangeRef(masterAsic, reg::dac_probe_offset_enable, 1u << channel, on ? 1u << channel : 0);
}

void SetUpInputPorts() {
    // Reverses the order within each group of four: lanes 0, 1, 2, 3 select 3, 2, 1, 0, and lane 4
    // selects 7.
    for (std::uint32_t lane = 0; lane < 32; ++lane)
        Hoskar().WriteRef(allAsics, reg::ADCPipe_byte_select0 + lane, lane ^ 3);
    Hoskar().WriteRef(allAsics, reg::ADCINVPORT0, 255);
    Hoskar().WriteRef(allAsics, reg::ADCINVPORT1, 255);
}

}  // namespace orvista
