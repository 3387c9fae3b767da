#include "remote/transport/remote_events.h"

#include <algorithm>
#include <atomic>
#include <memory>

#include "remote/engine/happening_reports.h"
#include "remote/engine/status_module.h"
#include "remote/transport/connection_parser.h"
#include "runtime/hooks/hooks.h"
#include "runtime/platform_profile.h"
#include "runtime/services.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista {
namespace {

using enum Happening;

std::atomic<bool> clockIsLocked = true;

struct tMessageError {
    int message;
    Happening error;
};

// What the panel would say to a user, as remote programs learn it.
constexpr tMessageError messageErrors[] = {
    {289, mediaProtected},   {292, invalidString},    {293, dataOutOfRange},   {294, dataOutOfRange},
    {295, settingsConflict}, {296, parameterError},   {302, illegalOperation}, {304, massStorageError},
    {309, readError},        {310, writeError},       {312, endOfFile},        {313, fileExists},
    {314, fileNotFound},     {315, massStorageError}, {319, fileNameError},    {327, missingMedia},
    {331, mediaProtected},   {342, notImplemented},   {353, outOfMemory},      {354, outOfMemory},
    {356, noData},           {360, printCanceled},    {361, printNotStarted},  {363, outOfMemory},
    {365, printCanceled},    {372, hardwareError},    {382, compressionError}, {383, invalidTraceFile},
    {461, hardwareMissing},  {601, illegalOperation}, {1184, noData},
    {1384, fileNameError},
};

// False for messages that are the user's all the same.
bool BecomesError(const tMessage& message) {
    if (!RunsRemoteCommand()) return false;
    const auto* const row = std::find_if(std::begin(messageErrors), std::end(messageErrors),
                                         [&](const tMessageError& known) { return known.message == message.number; });
    return row != std::end(messageErrors) && RemReportToCurrent(row->error);
}

// Clients make errors faster than the panel shows them, so only the latest one waits for it.
struct tShownError {
    std::atomic<const char*> latest = nullptr;
    std::atomic<bool> isPosted = false;
};

void Show(const std::shared_ptr<tShownError>& error) {
    constexpr int remoteError = 359;  // a message
    if (error->isPosted.exchange(true)) return;
    const std::shared_ptr<void> post(nullptr, [error](void*) { error->isPosted = false; });  // also when nobody took it
    const auto show = [error, post] {
        error->isPosted = false;
        hooks::showMessage({.number = remoteError, .texts = {error->latest.load()}});
    };
    hooks::postCall(show, {});
}

void ReportEvent(eRemoteEvent event) {
    const auto happening = static_cast<Happening>(event);
    if (happening == clockLocked || happening == clockUnlocked) clockIsLocked = happening == clockLocked;
    RemReportHappening(happening);
}

// Before other threads run: any of them may have something to tell.
const cServiceEntry eventLink({
    .place = eService::settings,
    .name = "remote events",
    .start =
        [](std::string&) {
            hooks::remoteEvent = ReportEvent;
            return true;
        },
});

}  // namespace

void ConnectMessages() {
    hooks::showMessage = [panel = hooks::showMessage](const tMessage& message) {
        if (!BecomesError(message)) panel(message);
    };
}

void ShowErrorsOf(cStatusModule& client) {
    client.onError([shown = std::make_shared<tShownError>()](int number, const char* text) {
        if (!IsRemoteControlThread() || (number >= 0 && number < 100)) return;
        shown->latest = text;
        Show(shown);
    });
}

void ReportStatusConditions(cStatusModule& status) {
    status.Report(ctrl::runMode == eRunMode::stopped ? stopped : running);
    if (PlatformProfile().referenceClock) status.Report(clockIsLocked ? clockLocked : clockUnlocked);
}

}  // namespace orvista
