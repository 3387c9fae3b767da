#include "remote/transport/remote_events.h"

#include <atomic>
#include <chrono>
#include <memory>
#include <mutex>
#include <string>

#include "controls/refused_setting.h"
#include "hardware/acquisition/acquisition_driver.h"
#include "remote/commands/possible_values.h"
#include "remote/engine/happening_reports.h"
#include "remote/engine/status_module.h"
#include "remote/transport/connection_parser.h"
#include "runtime/hooks/hooks.h"
#include "runtime/platform_profile.h"
#include "runtime/services.h"
#include "settings/timebase/timebase_controls.h"
#include "ui/messages/message_catalogue.h"

namespace orvista {
namespace {

using enum Happening;

std::atomic<bool> clockIsLocked = true;

// These alone would help nobody.
constexpr bool NeedsReason(Happening error) {
    return error == settingsConflict || error == parameterError || error == massStorageError || error == dataCorrupt ||
           error == noData || error == executionError || error == fileNameError || error == hardwareError ||
           error == calibrationFailed;
}
constexpr bool SaysMoreThanItsError(eMessage message) {
    return message != eMessage::noData && message != eMessage::invalidFileName &&
           message != eMessage::calibrationFailed;
}

// Of the error that this thread reports now. A message says it all to the panel's user.
struct tReason {
    std::string_view text;
    bool isMessage = false;
};
thread_local tReason reason;

// What the panel would say to a user, the command's program learns as an error, with what would be possible or else the
// message. False for notes.
bool BecomesError(const tMessage& message) {
    const Happening error = ErrorOf(message.id);
    if (error == success || !RunsRemoteCommand()) return false;
    const ctrl::cCtrl* const refused = ctrl::RefusedSetting();
    std::string why = refused ? WhyRefused(*refused) : std::string();
    const bool isMessage = why.empty() && NeedsReason(error) && SaysMoreThanItsError(message.id);
    if (isMessage) why = EnglishText(message);
    reason = {why, isMessage};
    const bool isReported = RemReportToCurrent(error, why);
    reason = {};
    return isReported;
}

// Clients make errors faster than the panel shows them, so only the latest one waits for it.
class cShownError {
public:
    void Set(std::string text) {
        const std::scoped_lock lock(mLock);
        mLatest = std::move(text);
    }
    std::string Latest() const {
        const std::scoped_lock lock(mLock);
        return mLatest;
    }
    std::atomic<bool> isPosted = false;

private:
    mutable std::mutex mLock;
    std::string mLatest;
};

void Show(const std::shared_ptr<cShownError>& error) {
    if (error->isPosted.exchange(true)) return;
    const std::shared_ptr<void> post(nullptr, [error](void*) { error->isPosted = false; });  // also when nobody took it
    const auto show = [error, post] {
        error->isPosted = false;
        hooks::showMessage({.id = eMessage::remoteError, .texts = {error->Latest()}});
    };
    hooks::postCall(show, {});
}

// Clients that wait for a request for service. Who asks is told of all that was counted until then.
void TellTriggers(bool isLast) {
    using tClock = std::chrono::steady_clock;
    constexpr std::chrono::milliseconds pause(10);
    static std::atomic<tClock::time_point> next{};
    const tClock::time_point now = tClock::now();
    if (!isLast && now < next.load()) return;
    next = now + pause;
    RemReportTriggers(AcqDriver().CountTriggers());
}

void ReportEvent(Happening happening) {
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
            hooks::tellTriggers = TellTriggers;
            return true;
        },
});

}  // namespace

void ConnectMessages() {
    hooks::messageLater = [panel = hooks::showMessage] {
        return [panel, client = RunsRemoteCommand() ? CurrentClient() : 0](const tMessage& message) {
            panel(message);
            RemReportTo(client, ErrorOf(message.id), EnglishText(message));
        };
    };
    hooks::showMessage = [panel = hooks::showMessage](const tMessage& message) {
        if (!BecomesError(message)) panel(message);
    };
}

void ShowErrorsOf(cStatusModule& client) {
    client.OnError([shown = std::make_shared<cShownError>()](int number, const char* text) {
        if (!IsRemoteControlThread() || (number >= 0 && number < 100)) return;
        const std::string why(reason.text);
        shown->Set(reason.isMessage ? why : why.empty() ? text : text + (": " + why));
        Show(shown);
    });
}

void ReportStatusConditions(cStatusModule& status) {
    status.FollowTriggers(AcqDriver().CountTriggers(), false);
    status.Report(ctrl::runMode == eRunMode::stopped ? stopped : running);
    if (PlatformProfile().referenceClock) status.Report(clockIsLocked ? clockLocked : clockUnlocked);
}

}  // namespace orvista
