#include "hardware/frontend/probe_controller.h"

#include <algorithm>
#include <array>

#include "hardware/panel/keyboard_link.h"
#include "runtime/debug_output.h"
#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_threads.h"

namespace orvista {

using namespace reg::probe;
using namespace std::chrono_literals;

bool cProbeController::Read(std::uint8_t first, std::span<std::uint8_t> values) const {
    return I2cRead({.channel = mChannel, .device = controller, .offset = first}, values);
}

bool cProbeController::Write(std::uint8_t first, std::span<const std::uint8_t> values) const {
    return I2cWrite({.channel = mChannel, .device = controller, .offset = first}, values);
}

bool cProbeController::ReadMemory(std::uint16_t place, std::span<std::uint8_t> values) const {
    return I2cRead({.channel = mChannel, .device = longMemory, .offset = place, .offsetSize = 2}, values);
}

int cProbeController::ErrorCheck() const {
    std::uint8_t found = 0;
    if (!Read(errors, {&found, 1})) {
        DebugPrintf("%s i2c error in ErrorCheck\n", mType.name);
        return 2;
    }
    if (found & errorDefaults) DebugPrintf("Factory default restored\n");
    if (found & mType.failureBits) return 1;
    return found & (errorReading | errorWriting) ? 2 : 0;
}

bool cProbeController::ReadVersion(std::uint8_t reg, tVersion& version) const {
    std::uint8_t bytes[2];
    if (!Read(reg, bytes)) return false;
    version = {bytes[0], bytes[1]};
    return true;
}

bool cProbeController::Acknowledges(std::uint8_t reg) const {
    std::uint8_t value;
    return Read(reg, {&value, 1});
}

// The last two bytes are the version; the rest must be whole words, and not more than fits.
bool cProbeController::ReadFile(tFirmware& firmware) const {
    const std::string path = "\\Secure\\orvista\\fpga\\" + std::string(mType.firmware);
    if (!FileExists(path)) return false;
    const std::uint64_t size = GetFileSize(path);
    if (size <= 2 || size % 2 != 0 || size - 2 > largestFirmware) {
        DebugPrintf("%s file size is %d\n", path.c_str(), static_cast<int>(size));
        return false;
    }
    const auto content = ReadWholeFile(path);
    if (!content || content->size() != size) {
        DebugPrintf("Failed to open %s\n", path.c_str());
        return false;
    }
    firmware.data = content->substr(0, size - 2);
    firmware.version = {static_cast<std::uint8_t>((*content)[size - 2]),
                        static_cast<std::uint8_t>((*content)[size - 1])};
    return true;
}

cProbeController::eState cProbeController::State() const {
    tVersion version;
    std::uint8_t boots = 0;
    if (!ReadVersion(versionMajor, version) || !Read(bootState, {&boots, 1})) return eState::fails;
    DebugPrintf(mType.name == std::string_view("LCAP") ? "%s version %d.%d\n" : "%s fw ver %d.%d\n", mType.name,
                version.major, version.minor);
    tFirmware firmware;
    if (!ReadFile(firmware)) return boots == 0 ? eState::works : eState::fails;
    DebugPrintf("%s version %d.%d\n", mType.firmware, firmware.version.major, firmware.version.minor);
    return boots == 0 && firmware.version <= version ? eState::works : eState::needsFirmware;
}

bool cProbeController::BringUpToDate() const {
    const cLockFrontPanel lock;
    hooks::startProgress({eMessage::updating});
    tFirmware firmware;
    const bool done = ReadFile(firmware) && UpgradeFirmware(firmware);
    hooks::endProgress({done ? eMessage::none : eMessage::probeUpdateFailed});
    return done;
}

bool cProbeController::EnterBootLoader() const {
    for (int attempt = 0; attempt < 3; ++attempt) {
        if (!Acknowledges(bootState)) continue;
        if (!Write(enterBoot, 1)) return false;
        Os::Sleep(1s);
        return Acknowledges(bootState);
    }
    return false;
}

bool cProbeController::WriteFirmware(const std::string& data) const {
    constexpr std::uint8_t start[] = {2, 0};
    if (!Write(loadAddress, start)) return false;
    for (int address = firmwareStart; address <= firmwareEnd; address += firmwareStep) {
        if (!Acknowledges(stepErased)) return false;
        hooks::setProgress(30 * address / firmwareEnd);
    }
    if (!Write(loadAddress, start)) return false;
    for (std::size_t written = 0; written < data.size(); written += transferSize) {
        std::array<std::uint8_t, transferSize> block{};
        const std::size_t size = std::min<std::size_t>(transferSize, data.size() - written);
        for (std::size_t i = 0; i < size; ++i) block[i] = static_cast<std::uint8_t>(data[written + (i ^ 1)]);
        if (!Write(firmwareData, std::span(block).first(size)) || !Acknowledges(stepWritten)) return false;
        hooks::setProgress(30 + static_cast<int>(65 * (written + size) / data.size()));
    }
    return true;
}

bool cProbeController::UpgradeFirmware(const tFirmware& firmware) const {
    tVersion version;
    if (!EnterBootLoader() || !ReadVersion(bootVersion, version)) return false;
    DebugPrintf("%s bootloader version %d.%d\n", mType.name, version.major, version.minor);
    std::uint8_t checksum = 0;
    if (!WriteFirmware(firmware.data) || !Read(firmwareChecksum, {&checksum, 1})) return false;
    if (checksum != 0) {
        DebugPrintf("%s Checksum 0x%x\n", mType.name, checksum);
        return false;
    }
    if (!Acknowledges(startApplication)) return false;
    hooks::setProgress(95);
    Os::Sleep(1s);
    hooks::setProgress(98);
    if (!Acknowledges(bootState) || !Write(leaveBoot, 1) || !ReadVersion(versionMajor, version)) return false;
    if (version != firmware.version) {
        DebugPrintf("%s upgrade version error %d.%d\n", mType.name, version.major, version.minor);
        return false;
    }
    return ErrorCheck() == 0;
}

}  // namespace orvista
