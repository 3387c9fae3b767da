/*
 * Writes a new program into the keyboard controller's flash over the UART and checks that it runs.
 * Program goes through a table of steps and ends at the first that fails; each step needs what the
 * ones before it have done. The loader's answers have no frame: Send drops old input, then Receive
 * waits for a fixed number of bytes. InitUart takes the UART away from the link's thread, and
 * Program gives it back by RestoreKbUart, whether the steps went well or not.
 */
#include "hardware/panel/keyboard_firmware.h"

#include <algorithm>
#include <array>
#include <string_view>
#include <vector>

#include "board/bus.h"
#include "hardware/panel/keyboard_link.h"
#include "registers/keyboard_loader.h"
#include "runtime/clocks.h"
#include "runtime/debug_output.h"
#include "runtime/os_threads.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;
using namespace loader;
using tPage = std::array<std::uint8_t, pageSize>;

// Program and vectors. Other pages of the flash stay empty.
constexpr int dataPages[] = {0, 1, 2, 3, 4, 5, 6, pages - 1};

// The version comes first, as the controller tells it.
constexpr auto image = [] {
    // Made at compile time. One running word fills the pages in the order of dataPages, so the
    // first byte of all is the low byte of kbImageVersion.
    std::array<tPage, std::size(dataPages)> made{};
    std::uint32_t word = kbImageVersion;
    for (tPage& page : made)
        for (std::uint8_t& byte : page) {
            byte = static_cast<std::uint8_t>(word);
            word = word * 1664525 + 1013904223;
            word ^= word >> 16;
        }
    return made;
}();
// The version has to fit into one byte: 256 would leave a 0 here, and the build would stop.
static_assert(image[0][0] == kbImageVersion);

std::uint32_t AddressOf(int page) {
    return flashStart + static_cast<std::uint32_t>(page) * pageSize;
}

std::array<std::uint8_t, 3> Command(eCommand command, std::uint32_t address) {
    // The address's low byte isn't sent, so it must be 0: 0xC100 goes out as 0xC1, 0.
    return {command, static_cast<std::uint8_t>(address >> 8), 0};
}

bool TellOutcome(bool good) {
    DebugPrintf(good ? "ok\n" : "failed\n");
    return good;
}

// Calls use(address, page, index) for each page with data, until one fails.
template <class Use>
bool ForEachDataPage(Use use) {
    // The place in the flash and the place in the image differ: the last entry, i = 7, belongs to
    // page pages - 1. After a failure nothing is printed here, because use has already told what
    // went wrong.
    for (std::size_t i = 0; i < std::size(dataPages); ++i)
        if (!use(AddressOf(dataPages[i]), image[i], i * pageSize)) return false;
    return TellOutcome(true);
}

}  // namespace

void cKbProgrammer::Send(std::span<const std::uint8_t> bytes) {
    // A late answer to an earlier command would otherwise be taken for the answer to this one.
    std::uint8_t stale[64];
    while (board::UartRead(stale, 0) > 0) {
    }
    board::UartWrite(bytes);
}

bool cKbProgrammer::Receive(std::span<std::uint8_t> answer, int limitMs) {
    const cDeadline deadline(std::chrono::milliseconds{limitMs});
    while (!answer.empty()) {
        // Rounded up, so that the last fraction of a millisecond doesn't become a wait of 0 and
        // the loop doesn't spin. A read may bring only some of the bytes; the next one asks for
        // the rest.
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(deadline.Left()).count();
        const std::size_t count = board::UartRead(answer, static_cast<int>(left));
        if (count == 0 && deadline.Expired()) return false;
        answer = answer.subspan(count);
    }
    return true;
}

bool cKbProgrammer::SetKeyboardBaudRate() {
    Send({{keepSpeed}});
    Os::Sleep(10ms);
    // Not by Send, which would throw away the answer to the first command. Both answers are
    // awaited together, and the second must repeat raiseSpeed.
    board::UartWrite({{raiseSpeed}});
    std::uint8_t answer[2];
    if (!Receive(answer, 250)) {
        DebugPrintf("Sending 2 times set baud rate command to force 2 bytes return failed.\n");
        return false;
    }
    if (answer[1] == raiseSpeed) return true;
    DebugPrintfMasked(debugKeyboardLink, "Baud rate setting failed, received 0x%.2X, expecting 0x%.2X\n", answer[1],
                      raiseSpeed);
    return false;
}

bool cKbProgrammer::CheckBootVersion() {
    DebugPrintf("Checking microcontroller boot version...\n");
    Send({{tellVersion}});
    std::uint8_t answer[8];
    if (!Receive(answer, 200)) {
        DebugPrintf("Failed to get microcontroller boot version.\n");
        return false;
    }
    // The eight characters have no terminator, so the string is made from their range.
    const std::string version(std::begin(answer), std::end(answer));
    DebugPrintf("Microcontroller boot version %s\n", version.c_str());
    if (version.starts_with("VER")) return true;
    DebugPrintf("Invalid microcontroller boot version format [%s]\n", version.c_str());
    return false;
}

bool cKbProgrammer::InitUart() {
    constexpr int zerosForSpeed = 16;  // by which the loader measures it
    DebugPrintf("  Initializing UART...");
    // This stops the link's thread, which would otherwise read the loader's answers.
    SetKbUartMode();
    board::SetUartSpeed(firstSpeed);
    for (int i = 0; i < zerosForSpeed; ++i) {
        Send({{0}});
        Os::Sleep(20ms);
    }
    bool good = SetKeyboardBaudRate();
    if (good) {
        // Only now, as the answer to the speed command still came at the old speed. The question
        // for the version is the first exchange at the new one and so tests it too.
        board::SetUartSpeed(workingSpeed);
        good = CheckBootVersion();
    }
    DebugPrintf(good ? " ok\n" : " failed\n");
    return good;
}

bool cKbProgrammer::ReadStatus() {
    Send({{readStatus}});
    std::uint8_t status[2];
    if (!Receive(status, 500)) {
        DebugPrintf("Get status timeout\n");
        return false;
    }
    // Both bytes must match exactly, so a flash that is still locked counts as a failure, even if
    // the controller is ready.
    if (status[0] == ready && status[1] == unlocked) return true;
    DebugPrintfMasked(debugKeyboardLink,
                      "Failed check status\nRead   status SRD = 0x%.2X, SRD1 = 0x%.2X\n"
                      "Expect status SRD = 0x%.2X, SRD1 = 0x%.2X\n",
                      status[0], status[1], ready, unlocked);
    return false;
}

// What takes longer than ten steps has failed.
bool cKbProgrammer::AwaitReady(int stepMs) {
    // It sleeps before it asks. With steps of 200 ms that makes 2 s, and up to 7 s if the
    // controller never answers, since each ReadStatus then waits another 500 ms.
    for (int i = 0; i < 10; ++i) {
        Os::Sleep(std::chrono::milliseconds{stepMs});
        if (ReadStatus()) return true;
    }
    return false;
}

bool cKbProgrammer::Unlock() {
    DebugPrintf("  Unlocking flash memory... ");
    Send({{clearStatus}});
    Os::Sleep(10ms);
    std::vector<std::uint8_t> command{checkId};
    command.insert(command.end(), idCheck.begin(), idCheck.end());
    Send(command);
    // No answer to the ID is awaited; whether it was accepted shows in the status.
    return TellOutcome(ReadStatus());
}

bool cKbProgrammer::EraseAll() {
    DebugPrintf("  Erasing flash memory... ");
    Send({{eraseAll, eraseConfirmed}});
    const bool good = AwaitReady(200);
    if (good) Os::Sleep(10ms);
    return TellOutcome(good);
}

bool cKbProgrammer::ReadPage(std::uint32_t address, std::span<std::uint8_t> page) {
    Send(Command(readPage, address));
    // The limit holds for the whole page. After a failure the page may be partly filled.
    if (Receive(page, 6000)) return true;
    DebugPrintf("failed to read memory at 0x%.4X\n", address);
    return false;
}

bool cKbProgrammer::BlankCheck() {
    DebugPrintf("  Blank checking... ");
    // Goes through all pages, not only those with data: VerifyAll doesn't read the others, so this
    // is the one check that they are empty. Erased bytes read 0xFF.
    for (int number = 0; number < pages; ++number) {
        tPage page;
        if (!ReadPage(AddressOf(number), page)) return false;
        const auto written = std::ranges::find_if(page, [](std::uint8_t byte) { return byte != 0xFF; });
        if (written == page.end()) continue;
        const auto place = static_cast<std::uint32_t>(written - page.begin());
        DebugPrintf("failed at 0x%.4X, read value 0x%.2X\n", AddressOf(number) + place, *written);
        return false;
    }
    return TellOutcome(true);
}

bool cKbProgrammer::WriteAll() {
    DebugPrintf("  Writing memory... ");
    return ForEachDataPage([this](std::uint32_t address, const tPage& page, std::size_t index) {
        DebugPrintfMasked(debugKeyboardLink, "Writing address 0x%.4X, from binary index 0x%.2zX\n", address, index);
        Send(Command(programPage, address));
        // The page's bytes follow their command at once; how it went is then asked through the
        // status.
        board::UartWrite(page);
        if (AwaitReady(500)) return true;
        DebugPrintf("failed at 0x%.4X\n", address);
        return false;
    });
}

bool cKbProgrammer::VerifyAll() {
    DebugPrintf("  Verifying memory... ");
    return ForEachDataPage([this](std::uint32_t address, const tPage& page, std::size_t index) {
        DebugPrintfMasked(debugKeyboardLink, "Verifying address 0x%.2X, from binary index 0x%.2zX\n", address, index);
        tPage read;
        if (!ReadPage(address, read)) return false;
        // Stops at the first difference, so the message gives the lowest address that is wrong.
        const auto [wrong, right] = std::ranges::mismatch(read, page);
        if (wrong == read.end()) return true;
        DebugPrintf("failed at 0x%.4X, read value 0x%.2X, actual value 0x%.2X\n",
                    address + static_cast<std::uint32_t>(wrong - read.begin()), *wrong, *right);
        return false;
    });
}

bool cKbProgrammer::Program() {
    constexpr struct {
        const char* name;
        bool (cKbProgrammer::*run)();
    } steps[] = {
        {"initUART", &cKbProgrammer::InitUart},      {"MicroCIdCheck", &cKbProgrammer::Unlock},
        {"EraseAll", &cKbProgrammer::EraseAll},      {"BlankCheck", &cKbProgrammer::BlankCheck},
        {"ProgramMemory", &cKbProgrammer::WriteAll}, {"VerifyMemory", &cKbProgrammer::VerifyAll},
    };
    DebugPrintf("Programming keyboard firmware...\n");
    for (const auto& step : steps) {
        if ((this->*step.run)()) continue;
        DebugPrintf("Unsucessful programming of the keyboard (%s failed)\n", step.name);
        // The controller is reset out of its loader here too, whatever its flash holds by now.
        RestoreKbUart();
        return false;
    }
    RestoreKbUart();
    // Asked anew, as the version stored by the link may be that of the old firmware.
    const int version = GetKbFirmwareVersion(true);
    DebugPrintf("New keyboard firmware version 1.%.3d... ", version);
    if (version == kbImageVersion) return TellOutcome(true);
    DebugPrintf(
        "failed\nUnsucessful programming of the keyboard (Final version check failed), 1.%.3d (binary) vs "
        "1.%.3d (keyboard)\n",
        kbImageVersion, version);
    return false;
}

}  // namespace orvista
