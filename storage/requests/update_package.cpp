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
#include "settings/demo/demo_controls.h"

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
    const std::string file = readCabFile(path, "updateMsg.xml");
    if (!document.load_buffer(file.data(), file.size())) return {};
    const std::string running = getSoftwareVersion().substr(0, versionLength);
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
    if (!openForReading(path) || !fileExists(installService)) return false;
    const Os::cLetOthersAct others;
    constexpr int valid = 1;
    return RunAndWait(hostPath(installService), {"--validateOnly", hostPath(path)}, timeToJudge) == valid;
}

// A package that the web side has put there lies in its place already.
std::string PutIntoUpdateFolder(const std::string& path) {
    if (isSamePath(splitPath(path).folder, updateFolder)) return path;
    const bool isInScratchFolder = isSamePath(splitPath(path).folder, "\\Corvane Flash\\tmp\\");
    resetUpdateFolders(!isInScratchFolder);
    const std::string copy = joinPath(updateFolder, getFileName(path));
    return copyFile(path, copy) ? copy : std::string();
}

void ForgetSetups() {
    ctrl::EndDemonstration();
    ctrl::cCtrlEngineOperator::Get().RecallDefault(true);
    for (const char* setup : {"setup.scp", "setupBak.scp"}) deletePath(joinPath("\\Corvane Flash\\config\\", setup));
}

}  // namespace

bool isUpdatePackage(const std::string& path) {
    return hasExtension(path, "jzp") || cabContainsFile(path, "recipe.xml");
}

bool showInstallMessages(const std::string& path) {
    const std::string text = MessagesOf(path);
    const tMessage question{.id = eMessage::askInstallPackage, .type = MessageType::panelStays, .texts = {text}};
    return text.empty() || hooks::askUser(eDialog::question, question) != 0;
}

bool installUpdatePackage(const std::string& path) {
    hooks::showMessage({.id = eMessage::readingFile, .type = MessageType::lineStays, .texts = {shownPath(path)}});
    if (!IsValid(path)) {
        hooks::showMessage({eMessage::packageInvalid});
        return false;
    }
    const std::string copy = PutIntoUpdateFolder(path);
    if (!copy.empty()) clearReadOnly(copy);
    if (copy.empty() || !IsValid(copy) || !RunExternalProcess(hostPath(installService), {hostPath(copy)})) {
        if (copy != path) deletePath(copy);
        hooks::showMessage({eMessage::updateFailed});
        return false;
    }
    ForgetSetups();
    hooks::showMessage({.id = eMessage::updating, .type = MessageType::lineStays});
    return true;
}

}  // namespace orvista
