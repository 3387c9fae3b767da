/*
 * Takes the ASICs from reset to checked, clocked chips. StartAsics runs the helpers in a fixed
 * order and gathers their verdicts in one bool, so a failed check prints its line and the next
 * step still runs. Hoskar().SetUp gets the number of ASICs before the loops over AsicCount() and
 * the questions to HasSlave() that the later steps depend on. Register overrides from a text file
 * are handed to Hoskar() before the defaults are applied.
 */
#include "hardware/chips/asic_startup.h"

#include <charconv>
#include <cstdlib>
#include <optional>
#include <sstream>
#include <string>

#include "hardware/chips/asic_access.h"
#include "hardware/chips/asic_peripherals.h"
#include "hardware/chips/fpga.h"
#include "hardware/chips/settling_manager.h"
#include "registers/chip_sync.h"
#include "runtime/debug_output.h"
#include "runtime/error_log.h"
#include "runtime/file_system.h"

namespace orvista {
namespace {

// The FPGA's own registers are put in a known state first. Then the control level goes 1, 0, 1
// with a microsecond after each: the leading 1 guarantees a falling edge even if the line was
// already at 0.
void ResetAsics() {
    using namespace reg::fpga;
    for (const reg::Fpga number : {dvm_sample_run, throttle_config, mod_arb_config}) Fpga().WriteReg(number, 0);
    Fpga().WriteReg(line_trigger_mode, 1);
    Settling().WaitMicroseconds(20);
    for (const std::uint32_t level : {1, 0, 1}) {
        Fpga().WriteReg(hoskar_control, level);
        Settling().WaitMicroseconds(1);
    }
}

// Goes through all three constants before it looks at the role, so one call can print several
// mismatches. Bit 0 of sys_params must be set on the master and clear on the slave; a slave with
// the bit set gives true against false and fails.
bool CheckIdentity(int asic) {
    bool good = true;
    const auto check = [&](reg::Asic id, std::uint32_t expected, const char* message) {
        const std::uint32_t value = Hoskar().ReadRef(asic, id);
        if (value == expected) return;
        good = false;
        DebugPrintf(message, value);
    };
    check(reg::revision, 1, "ERROR: Hoskar revision is an unexpected value: %d\n");
    check(reg::hoskar_id_A, 0x486f736b, "ERROR: Hoskar idA is an unexpected value: 0x%x\n");
    check(reg::hoskar_id_B, 0x61722121, "ERROR: Hoskar idB is an unexpected value: 0x%x\n");
    const bool isMaster = (Hoskar().ReadRef(asic, reg::sys_params) & 1) != 0;
    if (isMaster == (asic == masterAsic)) return good;
    DebugPrintf(asic == masterAsic ? "ERROR: hoskar master is not configured as a master\n"
                                   : "ERROR: hoskar slave is not configured as a slave\n");
    return false;
}

bool SynchroniseAsics() {
    // A single ASIC has nobody to synchronise with, so both sync registers get 0.
    const std::uint32_t syncConfig = Hoskar().HasSlave() ? reg::syncsWithOthers | reg::syncPulse(2) : 0;
    Hoskar().WriteRef(allAsics, reg::prog_config, reg::progIsFast | reg::progCycle(7));
    Settling().WaitMicroseconds(10);
    Hoskar().WriteRef(allAsics, reg::prog_sync_config, syncConfig);
    Settling().WaitMicroseconds(5);
    Hoskar().WriteRef(allAsics, reg::prog_busy_tgt, 6);
    bool good = true;
    for (int asic = 0; asic < Hoskar().AsicCount(); ++asic) good &= CheckIdentity(asic);
    Hoskar().WriteRef(allAsics, reg::chip_sync_enab, 255);
    Hoskar().WriteRef(allAsics, reg::chip_sync_config, syncConfig);
    // The ids count from 1 in a pair, master 1 and slave 2; a lone ASIC gets 0.
    for (int asic = 0; asic < Hoskar().AsicCount(); ++asic)
        Hoskar().WriteRef(asic, reg::chip_id, Hoskar().HasSlave() ? static_cast<std::uint32_t>(asic + 1) : 0);
    return good;
}

// The clocks that the ASICs make of the sample clock, and hand on to each other and to the logic inputs.
void SetUpClocks() {
    using namespace std::chrono_literals;
    // Gives master and slave different values for one register and leaves out the slave where
    // there is none.
    const auto both = [](std::uint32_t master, reg::Asic id, std::uint32_t slave) {
        Hoskar().WriteRef(masterAsic, id, master);
        if (Hoskar().HasSlave()) Hoskar().WriteRef(slaveAsic, id, slave);
    };
    Hoskar().WriteRef(allAsics, reg::iclkInitialized, 1);
    for (const std::uint32_t reset : {2, 0}) Hoskar().WriteRef(allAsics, reg::resetReg_iclk, reset);
    Settling().WaitMicroseconds(25);
    both(4, reg::LAClkRootCtrl, 0);
    Hoskar().WriteRef(allAsics, reg::LA_enable, 31);

    Hoskar().WriteRef(allAsics, reg::mclk_sync_config, 0);
    both(13, reg::zoror_control, 31);
    both(0, reg::zoror_pll_control, 0);
    Settling().WaitMicroseconds(100);
    // 13 becomes 9, so only bit 2 drops, and that after the 100 microseconds in which both ASICs
    // had their settings. The lock is awaited from here, for up to 100 ms.
    Hoskar().WriteRef(masterAsic, reg::zoror_control, 9);
    if (!Hoskar().WaitRef(masterAsic, reg::clock_lock_status, 1, 1, 100ms))
        ReportHardwareError(eHardwareFault::clockTreeNotLocked);
}

// All three patterns are written before the first is read back, so a register that merely repeats
// its neighbour is caught too. Invalidate stands between write and read so that the comparison is
// with the chip and not with a remembered value. The caller's text ends the message and has to
// bring the line break.
bool TestScratch(int asic, reg::Asic first, const char* rest) {
    constexpr std::uint32_t patterns[] = {0x38, 0x77, 0xff};
    for (int i = 0; i < 3; ++i) {
        Hoskar().WriteRef(asic, first + i, patterns[i]);
        Hoskar().Invalidate(asic, first + i);
    }
    for (int i = 0; i < 3; ++i) {
        const std::uint32_t value = Hoskar().ReadRef(asic, first + i);
        if (value == patterns[i]) continue;
        DebugPrintf("Expected 0x%02X got 0x%x%s", patterns[i], value, rest);
        return false;
    }
    return true;
}

// An x makes the number hexadecimal and reading starts behind it: "0x1F" gives 31, "42" gives 42.
// The whole text has to be used up, so "12z", a bare "0x" and a number beyond 32 bits all give
// nothing.
std::optional<std::uint32_t> ToValue(const std::string& text) {
    const std::size_t x = text.find_first_of("xX");
    const char* start = text.data() + (x == std::string::npos ? 0 : x + 1);
    const char* end = text.data() + text.size();
    std::uint32_t value = 0;
    const auto [stop, fault] = std::from_chars(start, end, value, x == std::string::npos ? 10 : 16);
    return fault == std::errc() && stop == end ? std::optional(value) : std::nullopt;
}

}  // namespace

bool StartAsics(int asics) {
    ResetAsics();
    Hoskar().SetUp(asics);
    ReadHoskarInitFile();
    ReadUramOverride();
    bool good = true;
    // The &= doesn't short-circuit: after one failure the other ASICs are still calibrated and the
    // later tests still run.
    for (int asic = 0; asic < asics; ++asic) good &= ExtMemory().Calibrate(asic);
    Hoskar().ResetToDefaults();
    good &= SynchroniseAsics();
    SetUpClocks();
    good &= TestIclkRegisters();
    good &= TestStoreRegisters();
    HoskarIO().SetUp();
    SetUpInputPorts();
    return good;
}

void ReadHoskarInitFile() {
    constexpr std::size_t largest = 1 << 20;
    if (const auto text = ReadWholeFile("\\usb\\hoskarInit.txt", largest)) ParseHoskarInit(*text);
}

// Pairs are split at white space, so line breaks have no meaning. The first unknown name or
// unreadable number ends the parse, but the overrides made before it stay. A last name without a
// number is ignored.
void ParseHoskarInit(std::string_view text) {
    DebugPrintf("Parsing Hoskar Init Register Files\n");
    std::istringstream words{std::string(text)};
    for (std::string name, number; words >> name >> number;) {
        const auto id = reg::FindAsic(name);
        if (!id) {
            DebugPrintf("Cannot find register %s.  Aborting file parse\n", name.c_str());
            return;
        }
        const auto value = ToValue(number);
        if (!value) {
            DebugPrintf("Cannot read %s as the value of %s.  Aborting file parse\n", number.c_str(), name.c_str());
            return;
        }
        DebugPrintf("Setting Register: %s (index %u) to 0x%x\n", name.c_str(), static_cast<unsigned>(*id), *value);
        Hoskar().Override(*id, *value);
    }
}

// The choice counts from 1 and the banners from 0, so 3 prints "Master A Slave B". A missing file,
// or text that doesn't start with a number, gives 0.
int ReadUramOverride() {
    constexpr const char* banners[] = {"Master A Slave A", "Master B Slave A", "Master A Slave B", "Master B Slave B"};
    const auto text = ReadWholeFile("\\Secure\\cal\\hoskacqram.txt", 100);
    const int choice = text ? std::atoi(text->c_str()) : 0;
    if (choice >= 1 && choice <= 4) DebugPrintf("###### URAM OVERRIDE:  %s #####\n", banners[choice - 1]);
    return choice;
}

bool TestIclkRegisters() {
    bool good = true;
    for (int asic = 0; asic < Hoskar().AsicCount(); ++asic) good &= TestScratch(asic, reg::SPARE_iclkreg0, "\n");
    return good;
}

// Unlike the iclk test, this one stops at the first ASIC that fails, and its message names that
// ASIC.
bool TestStoreRegisters() {
    for (int asic = 0; asic < Hoskar().AsicCount(); ++asic) {
        const std::string rest = " Hoskar " + std::to_string(asic) + " (Master = 0, Slave = 1)\n";
        if (TestScratch(asic, reg::SPARE_storereg0, rest.c_str())) continue;
        DebugPrintf("Continuing as if there weren't a problem\n");
        return false;
    }
    return true;
}

}  // namespace orvista
