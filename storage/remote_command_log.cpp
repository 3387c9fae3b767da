#include "storage/remote_command_log.h"

#include <algorithm>
#include <deque>
#include <mutex>

#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"
#include "runtime/lan/lan_configuration.h"
#include "runtime/lan/network_address.h"
#include "runtime/secure_store.h"
#include "runtime/version_info.h"
#include "settings/system/system_controls.h"

namespace orvista {
namespace {

constexpr std::size_t linesKept = 80, lineWidth = 239;

struct tRemoteLog {
    std::mutex lock;
    std::deque<std::string> screen;
    int lineCount = 0;
    tFile file;
};

tRemoteLog& Log() {
    static tRemoteLog remoteLog;
    return remoteLog;
}

std::string Numbered(int number, const std::string& line) {
    char start[16];
    const int length = std::snprintf(start, sizeof start, "%8d: ", number);
    std::string text = start + line.substr(0, lineWidth - static_cast<std::size_t>(length));
    // Errors stand out by their mark.
    if (line.starts_with('?')) text[static_cast<std::size_t>(length)] = '!';
    return text;
}

// Whose commands these are.
void WriteInstrumentReport(std::FILE* file) {
    const std::string line(75, '-');
    std::fprintf(file, ">>> %s\n", line.c_str());
    std::fprintf(file, ">>> Date & Time   : %d/%d/%d %d:%02d\n", ctrl::year.Get(), int(ctrl::month.Get()) + 1,
                 ctrl::day.Get(), ctrl::hour.Get(), ctrl::minute.Get());
    std::fprintf(file, ">>> Model Number  : %s\n", GetModelNumber().c_str());
    std::fprintf(file, ">>> Serial Number : %s\n", GetSerialNumber().c_str());
    std::fprintf(file, ">>> Firmware      : %s\n", GetSoftwareVersionText(true).c_str());
    const tLanConfig lan = GetLanConfiguration();
    std::fprintf(file, ">>> LAN VISA      : %s\n", LanVisaAddress(lan).c_str());
    std::fprintf(file, ">>> LAN IP        : %s\n", lan.ip ? AddressToText(lan.ip).c_str() : "");
    std::fprintf(file, ">>> %s\n\n", line.c_str());
}

void SwitchOff() {
    hooks::postControl(ctrl::remoteLogState, static_cast<int>(eState::off));
    hooks::postCall([] { hooks::showMessage({.id = eMessage::noRoomForLog, .type = MessageType::panelWaits}); }, {});
}

}  // namespace

void WriteRemoteLog(std::span<const std::string> lines) {
    const eRemLogDest destination = ctrl::remoteLogDest;
    const bool toFile = destination != eRemLogDest::screen, toScreen = destination != eRemLogDest::file;
    if (toFile && GetFreeSpace(ctrl::remoteLogFilePath.Get()) == 0) return SwitchOff();
    {
        const std::scoped_lock lock(Log().lock);
        for (const std::string& line : lines) {
            const std::string text = Numbered(++Log().lineCount, line);
            if (toFile && Log().file) std::fprintf(Log().file.get(), "%s\n", text.c_str());
            if (!toScreen) continue;
            Log().screen.push_back(text);
            if (Log().screen.size() > linesKept) Log().screen.pop_front();
        }
        if (Log().file) std::fflush(Log().file.get());
    }
    if (toScreen) hooks::postControl(ctrl::remoteLogPublish, {});
}

std::vector<std::string> GetRemoteLogLines(std::size_t wanted) {
    const std::scoped_lock lock(Log().lock);
    const auto& screen = Log().screen;
    return {screen.end() - static_cast<std::ptrdiff_t>(std::min(wanted, screen.size())), screen.end()};
}

void ClearRemoteLogLines() {
    const std::scoped_lock lock(Log().lock);
    Log().screen.clear();
    Log().lineCount = 0;
}

bool OpenRemoteLogFile(const std::string& path, bool append) {
    const std::scoped_lock lock(Log().lock);
    Log().file = OpenForLog(path, append);
    if (Log().file && !append) WriteInstrumentReport(Log().file.get());
    return Log().file != nullptr;
}

void CloseRemoteLogFile() {
    const std::scoped_lock lock(Log().lock);
    Log().file.reset();
}

}  // namespace orvista
