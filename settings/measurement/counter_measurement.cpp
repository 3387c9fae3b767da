#include "settings/measurement/counter_measurement.h"

#include <algorithm>
#include <atomic>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

#include "hardware/meters/frequency_counter.h"
#include "hardware/records/analyzer.h"
#include "hardware/records/signal_path.h"
#include "hardware/setup/horizontal_axis.h"
#include "runtime/abort_service.h"
#include "runtime/action_turn.h"
#include "runtime/hooks/event_handlers.h"
#include "runtime/timer.h"
#include "settings/channel/sources.h"
#include "settings/timebase/run_control.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista::ctrl {

namespace {

using namespace std::chrono_literals;

// Signals that are slow to look at are slow to count.
double CounterGateTime() {
    return std::clamp(TimeDriver().Main().FullScale(), 0.1, 10.0);
}

void StartCounter(eChanId source) {
    CounterDriver().Start(source, CounterGateTime());
}

void Describe(eChanId source, tMeasResult& result) {
    result.unit = eBaseUnits::hertz;
    // With another coupling the level is counted from the signal's mean: no cursor can show it.
    if (source != eChanId::ext && trigCoup == eCoupling::dc) result.y1 = GetSourceTrigLevel(source);
}

struct tLastCount {
    eMeasStatus status = eMeasStatus::incomplete;
    double frequency = 0;
    double resolution = 1;
};

// A stopped instrument has no next pass in which to read the counter.
Os::cTimer laterLook("Counter strobe", 200ms, [] { Os::SignalEvent(Os::eEvent::counterStrobe); });
const cEventHandler lookAgain(Os::eEvent::counterStrobe, [] {
    laterLook.Stop();
    if (IsAcqRunning()) return eEventOutcome::nothing;
    HaltSigPath();
    Analyzer().RequestAnalysis();
    return eEventOutcome::apply;
});

// There is one counter for all: whose count it makes now, if anybody's. What programs ask for comes first, and among
// them who has come first.
std::mutex counterLock;
const tLastCount* countsFor = nullptr;

class cProgramsTurn {
public:
    cProgramsTurn() {
        const std::scoped_lock hold(counterLock);
        waiting.push_back(this);
        countsFor = nullptr;  // who counted begins anew
    }
    ~cProgramsTurn() {
        const std::scoped_lock hold(counterLock);
        std::erase(waiting, this);
    }
    cProgramsTurn(const cProgramsTurn&) = delete;
    cProgramsTurn& operator=(const cProgramsTurn&) = delete;

    bool HasCome() const {
        const std::scoped_lock hold(counterLock);
        return waiting.front() == this;
    }
    static bool IsAnybodys() { return !waiting.empty(); }  // with the lock

private:
    inline static std::vector<const cProgramsTurn*> waiting;
};

void ReadCounter(eChanId source, tLastCount& last) {
    const std::scoped_lock hold(counterLock);
    if (cProgramsTurn::IsAnybodys()) return;
    const bool isWanted = IsAcqRunning() || last.status == eMeasStatus::incomplete;  // else it stays with the record
    if (!countsFor && isWanted) {
        StartCounter(source);
        countsFor = &last;
    } else if (countsFor == &last) {
        double frequency = 0, resolution = 0;
        const cHoskarCounterDriver::eResult result = CounterDriver().GetResult(frequency, resolution);
        if (result != cHoskarCounterDriver::pending) countsFor = nullptr;
        if (result == cHoskarCounterDriver::measured && isWanted) last = {eMeasStatus::ok, frequency, resolution};
        if (result == cHoskarCounterDriver::noSignal && isWanted) last = {.status = eMeasStatus::noEdges};
    }
    if (!IsAcqRunning() && last.status == eMeasStatus::incomplete) laterLook.Start();
}

}  // namespace

tMeasCallback CountContinuously(eChanId source) {
    const auto last = std::make_shared<tLastCount>();
    if (const std::scoped_lock hold(counterLock); !cProgramsTurn::IsAnybodys()) {
        StartCounter(source);
        countsFor = last.get();
    }
    return [source, last](tMeasResult& result, const tWaveBuffer*, const tWaveBuffer*) {
        Describe(source, result);
        ReadCounter(source, *last);
        result.value = last->frequency;
        result.resolution = last->resolution;
        return last->status;
    };
}

eMeasStatus CountOnce(eChanId source, tMeasResult& result) {
    Describe(source, result);
    // Counting takes as long as the screen shows, up to 10 s: others act meanwhile.
    const auto wait = [&](std::chrono::milliseconds time) {
        const Os::cLetOthersAct others;
        std::atomic<bool> isAborted = false;
        std::optional<cAbortable> abortable;
        if (!others) abortable.emplace(isAborted);
        return Os::Sleep(time) && !others.IsInVain() && !isAborted;
    };
    const cProgramsTurn turn;
    while (!turn.HasCome())
        if (!wait(10ms)) return eMeasStatus::aborted;
    StartCounter(source);
    cHoskarCounterDriver::eResult outcome = cHoskarCounterDriver::pending;
    while (outcome == cHoskarCounterDriver::pending &&
           wait(std::chrono::milliseconds(CounterDriver().GetUpdatePeriodMs())))
        outcome = CounterDriver().GetResult(result.value, result.resolution);
    if (outcome == cHoskarCounterDriver::pending) return eMeasStatus::aborted;
    return outcome == cHoskarCounterDriver::noSignal ? eMeasStatus::noEdges : eMeasStatus::ok;
}

}  // namespace orvista::ctrl
