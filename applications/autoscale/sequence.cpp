/*
 * Runs the autoscale from the first look at the inputs to the settings that it proposes. Each
 * analog channel, pod and external input has a search object that moves its own scale or
 * threshold; tInputSearches steps them together, so that they share each wait. What they found
 * then passes through digital channels, traces, trigger source and sweep speed in this order,
 * since later steps need what earlier ones produced. The period is counted while the front ends
 * still stand as the searches left them. The abort flag is polled between looks and between
 * counts.
 */
#include "applications/autoscale/sequence.h"

#include <algorithm>
#include <atomic>
#include <vector>

#include "applications/autoscale/threshold_search.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/meters/frequency_counter.h"
#include "hardware/records/store_path.h"
#include "runtime/debug_output.h"
#include "runtime/number_rounding.h"
#include "runtime/os_threads.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

constexpr double lookTime = 0.11;  // seconds; more than a period of the slowest signals
// At 0.11 s each, 50 looks take at least 5.5 s, which bounds a search that does not end by itself.
// Halving needs far fewer: 9 looks bring the 16.2 V of a pod below 0.05 V.
constexpr int mostLooks = 50;
constexpr unsigned debugSequence = debugAutoscale | debugPodSearch | debugExternalSearch;

// Run/Stop, or a remote client that clears the device, ends the search.
std::atomic<bool> isAborted = false;
bool IsAborted() {
    return isAborted || Os::StopRequested();
}

// --- The search, on all inputs at once

struct tInputSearches {
    std::vector<cChannelSearch> channels;
    std::vector<cPodSearch> pods;
    std::vector<cExternalSearch> external;  // one or none

    explicit tInputSearches(const tAutoscaleRequest& request);
    bool Look();  // false when all have ended
    bool HasFound() const;
};

// Building a search already sets its first scale or threshold, so Look has to begin with a wait.
tInputSearches::tInputSearches(const tAutoscaleRequest& request) {
    for (const eChanId channel : request.sources& kAnalogSources) channels.emplace_back(channel);
    // One requested channel is enough to search its whole pod, as the eight share a threshold.
    // TakeDigital drops those that were not asked for.
    for (const int pod : {0, 1})
        if (request.sources.Intersects(pod == 0 ? kPod1Bits : kPod2Bits)) pods.emplace_back(pod, request.families[pod]);
    if (request.sources.IsMember(eChanId::ext)) external.emplace_back();
}

template <class Search>
bool IsSearching(const Search& search) {
    return search.Found() == eFound::searching;
}
// A search that has ended is not stepped again, so its threshold stays where it ended.
// CountTriggers relies on that for external and digital sources.
template <class Search, class Seen>
void StepAll(std::vector<Search>& searches, Seen seen) {
    for (Search& search : searches)
        if (IsSearching(search)) search.Step(seen(search));
}

// All inputs are read before the next look moves the first of them.
bool tInputSearches::Look() {
    const auto readChannels = [this] {
        std::array<tCodeExtremes, 4> codes;
        for (const cChannelSearch& search : channels)
            codes[Number(search.Channel())] = ReadCodeExtremes(search.Channel());
        return codes;
    };
    Settling().WaitSettled();
    readChannels();  // begins anew
    // Both results are dropped: what was seen while thresholds were still moving must not reach
    // Step.
    ReadDigitalActivity();
    ReadExternalActivity();
    Settling().Wait(lookTime);
    const auto codes = readChannels();
    const tLogicActivity digitalSeen = ReadDigitalActivity(), externalSeen = ReadExternalActivity();
    StepAll(channels, [&](const cChannelSearch& search) { return codes[Number(search.Channel())]; });
    StepAll(pods, [&](const cPodSearch&) { return digitalSeen; });
    StepAll(external, [&](const cExternalSearch&) { return externalSeen; });
    // Without any search this is false after one look, and the autoscale ends with nothing found.
    return std::any_of(channels.begin(), channels.end(), IsSearching<cChannelSearch>) ||
           std::any_of(pods.begin(), pods.end(), IsSearching<cPodSearch>) ||
           std::any_of(external.begin(), external.end(), IsSearching<cExternalSearch>);
}

// An external trigger alone shows nothing.
bool tInputSearches::HasFound() const {
    const auto isFound = [](const auto& search) { return search.Found() != eFound::nothing; };
    return std::any_of(channels.begin(), channels.end(), isFound) || std::any_of(pods.begin(), pods.end(), isFound);
}

// --- What is shown, and where

cSourceSet TakeDigital(const tInputSearches& found, const tAutoscaleRequest& request, tAutoscaleResult& result) {
    cSourceSet driven, active;
    for (const cPodSearch& pod : found.pods) {
        if (pod.Found() != eFound::signal) continue;
        result.pods[pod.Pod()] = {pod.Family(), pod.Threshold()};
        driven |= pod.Driven();
        active |= pod.Active();
    }
    // Driven channels are shown, but only those that toggle are returned, as a steady one could
    // not trigger.
    result.sources |= request.sources & (request.onlyDisplayed ? kDigitalBits : driven);
    return active & request.sources;
}

// The signal must leave the hysteresis below the level, too: a flat trace has it around its middle.
double TrigLevelFor(const cChannelSearch& found, double scale) {
    constexpr double hysteresis = 0.4;  // divisions
    // At 0.1 V a division, a signal from -0.03 to 0.03 V is flat, being less than 0.1 V high. Its
    // level becomes 0.02 V, the hysteresis reaches down to -0.02 V, and the signal crosses both.
    const bool flat = found.Top() - found.Bottom() < 2.5 * hysteresis * scale;
    return found.Middle() + (flat ? hysteresis / 2 * scale : 0);
}

void PlaceTraces(const tInputSearches& found, const tAutoscaleRequest& request, tAutoscaleResult& result) {
    std::vector<const cChannelSearch*> shown;
    for (const cChannelSearch& search : found.channels)
        if (request.onlyDisplayed || search.Found() != eFound::nothing) shown.push_back(&search);
    // Counts the channels that TakeDigital has put into the result, so that must have run before.
    const int digital = (result.sources & kDigitalBits).Count() + request.busRows;
    const tTraceLayout layout = LayoutAnalogTraces(shown, digital, request.fastDebug);
    result.digitalSize = layout.digitalSize;
    for (std::size_t i = 0; i < shown.size(); ++i) {
        const eChanId channel = shown[i]->Channel();
        const auto relocate = request.fastDebug ? RelocateGrounded : RelocateScopeChan;
        const tTracePlace place = relocate(*shown[i], layout.analog[i]);
        result.channels[Number(channel)] = place;
        result.trigLevels[Number(channel)] = TrigLevelFor(*shown[i], place.scale);
        result.sources.Add(channel);
    }
}

// --- Trigger and time base

// A signal that is placed by its ground may look flat; another one triggers better.
const cChannelSearch* ChannelToTrigger(const tInputSearches& found, const tAutoscaleResult& result) {
    const cChannelSearch* first = nullptr;
    for (const cChannelSearch& search : found.channels) {
        if (search.Found() != eFound::signal) continue;
        // At 1 V a division, 0.6 V is taken at once, while 0.3 V is kept only in case no higher
        // one follows.
        if (search.Top() - search.Bottom() > result.channels[Number(search.Channel())].scale / 2) return &search;
        if (!first) first = &search;
    }
    return first;
}

// None when there are only levels.
eChanId ChooseTrigger(const tInputSearches& found, cSourceSet activeDigital, const tAutoscaleResult& result) {
    if (result.externalLevel) return eChanId::ext;
    if (const cChannelSearch* channel = ChannelToTrigger(found, result)) {
        DebugPrintfMasked(debugAutoscale, "CHAN%u active to trigger\n", Number(channel->Channel()) + 1);
        tChanFrontEnd& input = ChanFrontEnd(channel->Channel());
        // This level is for the counter, with the front end as the search left it; trigLevels
        // belongs to the scale that will be shown.
        input.mTrigLevel = channel->Middle();
        SetChanTrigLevel(input);
        return channel->Channel();
    }
    eChanId highest = eChanId::none;
    for (const eChanId bit : activeDigital) highest = bit;
    return highest;
}

// Counts periods of the source for a while, and until the last of them has ended.
unsigned CountTriggers(int milliseconds) {
    constexpr eCounterUnit unit = eCounterUnit::autoscale;
    const auto isCounting = [] { return CounterDriver().ReadStatus(unit) > eCounterStatus::noSignal; };
    CounterDriver().StopUnit(unit);
    CounterDriver().ArmUnit(unit);
    Settling().WaitMilliseconds(milliseconds);
    CounterDriver().StopUnit(unit);
    // A stopped unit may still wait for the end of its last period. It gets up to twice the
    // counting time, so 20 ms after 10 ms; if it is not complete by then, the count is 0.
    for (int waited = 0; isCounting() && waited < 2 * milliseconds && !IsAborted(); waited += 5)
        Settling().WaitMilliseconds(5);
    const unsigned count =
        CounterDriver().ReadStatus(unit) == eCounterStatus::complete ? CounterDriver().ReadTriggerCount(unit) : 0;
    DebugPrintfMasked(debugSequence, "countTriggers(%ums) = %u\n", static_cast<unsigned>(milliseconds), count);
    return count;
}

// 0 when nothing triggers.
double PeriodOf(eChanId source) {
    constexpr unsigned enough = 4;
    Settling().WaitSettled();
    CounterDriver().ConfigureSource(eCounterUnit::autoscale, source);
    unsigned count = 0;
    // A longer count follows only while there were fewer than 4 periods: 100 Hz gives about 1 in
    // 10 ms, then about 5 in 50 ms, and the 250 ms are spared. The last count stands, even below
    // 4.
    for (const int milliseconds : {10, 50, 250})
        if (count < enough && !IsAborted()) count = CountTriggers(milliseconds);
    double frequency = 0, resolution = 0;
    if (count > 0) CounterDriver().ComputeFrequency(eCounterUnit::autoscale, frequency, resolution);
    return frequency > 0 ? 1 / frequency : 0;
}

double SweepSpeed(const tAutoscaleRequest& request, eChanId source) {
    const tRange limits = PlatformProfile().secondsPerDivision;
    const double period = source == eChanId::none ? 0 : PeriodOf(source);
    // A period of 1 ms gives 1 ms * 1.8 / 10 = 180 us a division. Going up to a table step, not
    // down, keeps the 1.8 periods on the screen unless limits.max cuts in.
    if (period > 0) {
        const double periods = request.fastDebug ? 3.5 : 1.8, divisions = 10;  // at least so many on the screen
        return std::clamp(TableStep(TableStepAtOrAbove(period * periods / divisions)), limits.min, limits.max);
    }
    constexpr double fastest = 5e-9, slowest = 10e-6, forLevels = 100e-6;
    if (request.fastDebug) return forLevels;
    // Without a period the present speed is kept if it lies within 5 ns and 10 us; 1 ms becomes 10
    // us.
    return std::clamp(TableStep(TableStepAtOrAbove(request.mainScale)), std::max(fastest, limits.min), slowest);
}

}  // namespace

cAbortable AutoscaleMayAbort() {
    return cAbortable(isAborted);
}

// The result should come in fresh: sources is only added to, and pods and externalLevel are
// written just where there is a signal. It stays untouched when nothing is found or the looks are
// aborted.
eAutoscaleEnd ExecuteAutoscale(const tAutoscaleRequest& request, tAutoscaleResult& result) {
    const char* mode = request.fastDebug ? "MFG-MODE" : "NOT mfg mode";
    DebugPrintfMasked(debugSequence, "\n** AUTOSCALE BEGIN (%s) **************************\n", mode);
    tInputSearches found(request);
    for (int looks = 0; looks < mostLooks && !IsAborted() && found.Look();) ++looks;
    if (IsAborted()) return eAutoscaleEnd::aborted;
    if (!found.HasFound()) {
        DebugPrintfMasked(debugSequence, "** AUTOSCALE END (nothing found) ******************************\n");
        return eAutoscaleEnd::nothingFound;
    }

    for (const cExternalSearch& external : found.external)
        if (external.Found() == eFound::signal) result.externalLevel = external.Threshold();
    const cSourceSet activeDigital = TakeDigital(found, request, result);
    PlaceTraces(found, request, result);
    const eChanId trigger = ChooseTrigger(found, activeDigital, result);
    result.mainScale = SweepSpeed(request, trigger);
    const cSourceSet analog = result.sources & kAnalogSources;
    result.trigSource = trigger != eChanId::none ? trigger : analog.IsEmpty() ? eChanId::ch1 : *analog.begin();
    DebugPrintfMasked(debugSequence, "** AUTOSCALE END (%s) ***************************************\n", mode);
    // An abort may have cut the counting short, so the sweep speed can be wrong although the
    // result is filled.
    return IsAborted() ? eAutoscaleEnd::aborted : eAutoscaleEnd::found;
}

}  // namespace orvista
