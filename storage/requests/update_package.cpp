#include "storage/requests/update_package.h"

#include <pugixml.hpp>

#include "controls/engine.h"
#include "controls/menu_texts.h"
#include "runtime/action_turn.h"
#include "runtime/external_process.h"
#include "runtime/file_system.h"
#include "runtime/folder_tree.h"
#include "runtime/hooks/hooks.h"
#include "runtime/package_reader.h"
#include "runtime/path_names.h"
#include "runtime/version_info.h"
#include "settings/system/loan.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;

constexpr std::string_view installService = "\\Secure\\bin\\orvistaInstallService";
constexpr std::string_view updateFolder = "\\Corvane Flash\\webupdate\\";
constexpr auto timeToJudge = 60s;

constexpr struct {
    std::string_view meaning;
    tMenuText text;
} kinds[] = {
    {"ADVM_UPGRADE_MSG_DOWNGRADE", "The software can't go back to an earlier version afterwards."},
    {"ADVM_UPGRADE_MSG_FEATURE", "Some functions will work in another way."},
    {"ADVM_UPGRADE_MSG_REOMTE", "Some remote commands will work in another way."},
};

// Of those that were written for versions above this one, a line each.
std::string MessagesOf(const std::string& path) {
    constexpr std::size_t versionLength = 5;  // "02.39"
    pugi::xml_document document;
    const std::string file = ReadCabFile(path, "updateMsg.xml");
    if (!document.load_buffer(file.data(), file.size())) return {};
    const std::string running = GetSoftwareVersion().substr(0, versionLength);
    std::string text;
    for (const pugi::xml_node& message : document.child("InstallMessages").children("InstallMessage")) {
        if (running >= std::string(message.attribute("version").value()).substr(0, versionLength)) continue;
        for (const auto& kind : kinds) {
            if (kind.meaning != message.attribute("msgMeaning").value()) continue;
            const std::string more = message.text().get();
            text += MenuText(kind.text) + (more.empty() ? "" : " " + more) + "\n";
        }
    }
    return text;
}

bool IsValid(const std::string& path) {
    if (!OpenForReading(path) || !FileExists(installService)) return false;
    const Os::cLetOthersAct others;
    constexpr int valid = 1;
    return RunAndWait(HostPath(installService), {"--validateOnly", HostPath(path)}, timeToJudge) == valid;
}

// A package that the web side has put there lies in its place already.
std::string PutIntoUpdateFolder(const std::string& path) {
    if (IsSamePath(SplitPath(path).folder, updateFolder)) return path;
    const bool isInScratchFolder = IsSamePath(SplitPath(path).folder, "\\Corvane Flash\\tmp\\");
    ResetUpdateFolders(!isInScratchFolder);
    const std::string copy = JoinPath(updateFolder, GetFileName(path));
    return CopyFile(path, copy) ? copy : std::string();
}

void ForgetSetups() {
    ctrl::GiveBack();
    ctrl::cCtrlEngineOperator::Get().RecallDefault(true);
    for (const char* setup : {"setup.scp", "setupBak.scp"}) DeletePath(JoinPath("\\Corvane Flash\\config\\", setup));
}

}  // namespace

bool IsUpdatePackage(const std::string& path) {
    return HasExtension(path, "jzp") || CabContainsFile(path, "recipe.xml");
}

bool ShowInstallMessages(const std::string& path) {
    const std::string text = MessagesOf(path);
    const tMessage question{.id = eMessage::askInstallPackage, .type = MessageType::panelStays, .texts = {text}};
    return text.empty() || hooks::askUser(eDialog::question, question) != 0;
}

bool InstallUpdatePackage(const std::string& path) {
    hooks::showMessage({.id = eMessage::readingFile, .type = MessageType::lineStays, .texts = {ShownPath(path)}});
    if (!IsValid(path)) {
        hooks::showMessage({eMessage::packageInvalid});
        return false;
    }
    const std::string copy = PutIntoUpdateFolder(path);
    if (!copy.empty()) ClearReadOnly(copy);
    if (copy.empty() || !IsValid(copy) || !RunExternalProcess(HostPath(installService), {HostPath(copy)})) {
        if (copy != path) DeletePath(copy);
        hooks::showMessage({eMessage::updateFailed});
        return false;
    }
    ForgetSetups();
    hooks::showMessage({.id = eMessage::updating, .type = MessageType::lineStays});
    return true;
}

}  // namespace orvista
