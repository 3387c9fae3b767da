// The log of remote commands.
#include <optional>

#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"
#include "runtime/storage_table.h"
#include "settings/system/system_controls.h"
#include "storage/file_error_messages.h"
#include "storage/remote_command_log.h"
#include "storage/requests/request_attributes.h"

namespace orvista::ctrl {
namespace {

bool WritesFile(eRemLogDest destination) {
    return destination != eRemLogDest::screen;
}

std::string LogPath() {
    return remoteLogFilePath.Get() + remoteLogFileName.Get() + ".txt";
}

// A user is asked before a file starts anew; programs know what they do.
bool MayStart() {
    const bool startsFile = remoteLogWriteMode == eRemLogWriteMode::create && remoteLogDest.Allows(eRemLogDest::file);
    const bool isByUser = !remoteLogState.Is(byPartner) && !remoteLogState.Is(quiet);
    return !startsFile || !isByUser || hooks::askUser(eDialog::question, {eMessage::askOverwriteLog});
}

// What is logged goes on to where it began, or ends.
eCheck ChkRemoteLogState(cCtrl&) {
    struct tTarget {
        eRemLogDest destination;
        std::string path;
        bool operator==(const tTarget&) const = default;
    };
    static std::optional<tTarget> target;
    const tTarget now{remoteLogDest, WritesFile(remoteLogDest) ? LogPath() : ""};
    if (remoteLogState.Requested() == eState::on) {
        const bool goesOn = remoteLogState == eState::on && target ? *target == now : MayStart();
        if (goesOn) target = now;
        if (!goesOn) remoteLogState.Request(eState::off);
    }
    if (remoteLogState.Requested() == eState::off) target.reset();
    return remoteLogState.StandardCheck();
}

void EffRemoteLogState(cCtrl&) {
    CloseRemoteLogFile();
    const bool isNew = remoteLogWriteMode == eRemLogWriteMode::create;
    if (remoteLogState) {
        if (WritesFile(remoteLogDest) && !OpenRemoteLogFile(LogPath(), !isNew)) {
            remoteLogState.Set(eState::off);
            if (DirectoryExists(LogPath())) return hooks::showMessage({eMessage::isFolder});
            ReportFileError();
            return;
        }
        if (remoteLogDest != eRemLogDest::file && isNew) ClearRemoteLogLines(), remoteLogPublish.Mark();
        remoteLogScreenDisp.Set(eState::on);
    }
    hooks::remoteSettingsChanged();
}

void AdjRemoteLogDest(cCtrl&) {
    remoteLogDest.AllowAll();
    if (!IsWritableUserPath(LogPath())) remoteLogDest.AllowOnly({eRemLogDest::screen});
}

}  // namespace

// clang-format off
cEnumCtrl<eState> remoteLogState({  // goes off when its target changes
    .group = Group::sys, .index = 65, .name = "remoteLogState", .label = "Remote Log State",
    .attributes = notRecalled, .dependsOn = {&remoteLogDest, &remoteLogFilePath, &remoteLogFileName},
    .check = ChkRemoteLogState, .onChange = EffRemoteLogState,
});
cEnumCtrl<eRemLogDest> remoteLogDest({
    .group = Group::sys, .index = 66, .name = "remoteLogDest", .label = "Remote Log Destination",
    .initial = eRemLogDest::fileAndScreen, .attributes = notRecalled | recalledAtPowerOn | noBounceBack,
    .dependsOn = {&remoteLogFilePath, &remoteLogFileName, &remoteLogReadDir},
    .adjustLimits = AdjRemoteLogDest,
});
cEnumCtrl<eRemLogWriteMode> remoteLogWriteMode({
    .group = Group::sys, .index = 67, .name = "remoteLogWriteMode", .label = "Remote Log Write Mode",
    .attributes = notRecalled | recalledAtPowerOn,
});
cMntCtrl remoteLogPublish({
    .group = Group::sys, .index = 68, .name = "remoteLogPublish", .label = "Remote Log Publish",
    .onChange = [](cCtrl& publish) { publish.GuiMark(); },
});
cEnumCtrl<eState> remoteLogScreenDisp({
    .group = Group::sys, .index = 69, .name = "remoteLogScreenDisp", .label = "Remote Log Screen Disp",
    .attributes = notRecalled | recalledAtPowerOn,
});
cEnumCtrl<eState> remoteLogTransparent({
    .group = Group::sys, .index = 70, .name = "remoteLogTransparent", .label = "Remote Log Transparent",
    .initial = eState::on, .attributes = notRecalled | recalledAtPowerOn,
});
cStringCtrl remoteLogFileName({
    .group = Group::sys, .index = 73, .name = "remoteLogFileName", .label = "Remote Log File Name",
    .initial = "scpi_log", .characters = pathCharacters, .length = 21, .attributes = notRecalled | recalledAtPowerOn,
});
// clang-format on

}  // namespace orvista::ctrl
