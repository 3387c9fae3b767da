#include "remote/transport/string_driver.h"

#include <optional>

#include "remote/engine/happening_reports.h"
#include "remote/engine/happening_table.h"
#include "remote/engine/query_list.h"
#include "remote/transport/remote_events.h"
#include "runtime/abort_service.h"
#include "runtime/action_turn.h"
#include "runtime/os_sync.h"
#include "runtime/work_queue.h"

namespace orvista {
namespace {

// While a command lends the action lock, errors are those of others.
class cOwnTurn : public Os::cActionTurn {
    void Interrupt() override {
        mPort = ExchangeActionPort(nullptr);
        ClearAbort();
    }
    void GoOn() override { ExchangeActionPort(mPort); }
    bool IsInVain() const override { return cWorkQueue::IsUnwanted(); }

    cStatusModule* mPort = nullptr;
};

}  // namespace

cStringDriverPlaces::cStringDriverPlaces(const cCommandTree& language, std::shared_ptr<cTeeReporter> everybody)
    : mEverybody(std::move(everybody)) {
    for (auto& parser : mParsers) parser = std::make_unique<cJpStrdrvParser>(language);
}

cJpStrdrvParser* cStringDriverPlaces::Claim() {
    const auto* const place = mParsers.Claim();
    if (!place) return nullptr;
    cJpStrdrvParser& parser = **place;
    parser.Status().ClearStatus();
    mEverybody->SetReporter(static_cast<int>(mParsers.IndexOf(*place)), &parser.Status());
    ReportStatusConditions(parser.Status());
    return &parser;
}

void cStringDriverPlaces::Release(cJpStrdrvParser& parser) {
    for (const auto& place : mParsers) {
        if (place.get() != &parser) continue;
        mEverybody->SetReporter(static_cast<int>(mParsers.IndexOf(place)), nullptr);
        mParsers.Release(place);
    }
}

void cStringDriverPlaces::SetTrace(bool on) {
    for (const auto& parser : mParsers) parser->SetTrace(on);
}

cStrDrvRem::cStrDrvRem(std::shared_ptr<cStringDriverPlaces> places, bool takesLock)
    : mPlaces(std::move(places)), mTakesLock(takesLock), mParser(mPlaces ? mPlaces->Claim() : nullptr) {
    if (!mParser) Fail(Happening::deviceError);
}

cStrDrvRem::~cStrDrvRem() {
    if (mParser) mPlaces->Release(*mParser);
}

bool cStrDrvRem::Fail(Happening code) {
    const tHappeningError& error = *ErrorOf(code);
    mError = {code, error.number, error.text};
    return false;
}

bool cStrDrvRem::ParseStr(std::string_view command, std::string* answer) {
    std::optional<Os::cSemaphoreGuard> action;
    if (mTakesLock) action.emplace(Os::ActionSem());
    const bool mayAct = !action || (*action && Os::IsStillWanted());  // others may have come before
    if (!mParser || !mayAct) return Fail(Happening::deviceError);
    std::optional<cOwnTurn> turn;
    if (action) turn.emplace();
    std::string unwanted;
    mError = mParser->ParseString(command, answer ? *answer : unwanted);
    if (mTakesLock) ClearAbort();
    return mError.code == Happening::success;
}

bool cStrDrvRem::Query(std::string_view queries, std::string& commands) {
    std::string answers;
    commands.clear();
    if (!ParseStr(queries, &answers)) return false;
    const Happening result = answers.empty() ? Happening::noData : SettingsText(queries, answers, commands);
    return result == Happening::success || Fail(result);
}

}  // namespace orvista
