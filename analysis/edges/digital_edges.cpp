/*
 * Finds the level changes of a digital channel in records with one or two bits a channel.
 * cLogicSamples brings both formats to one state for each sample and searches them, with a look at
 * the halt request now and then. For the edges around a reference, FindTransitions feeds a
 * cTransitionWindow from the record's start until that has enough, and GetLogicEdges copies the
 * best three into the source. FindNthDigitalEdge counts edges of one direction from the start
 * instead.
 */
#include "analysis/edges/digital_edges.h"

#include <cstdlib>
#include <vector>

#include "hardware/records/signal_path.h"

namespace orvista {
namespace {

// What a digital channel did in each sample.
class cLogicSamples {
public:
    static constexpr int toggled = 2;  // the level changed within the sample
    static constexpr int none = -1;

    // An unsuitable or empty buffer gets a count of 0, so searches end at once and At is not
    // reached. The buffer is held by reference and must outlive this object.
    explicit cLogicSamples(const tMeasSource& source)
        : mBuffer(*source.buffer),
          mLine(IndexInKind(source.source) % 8),
          mCount(mBuffer.HasSamples() && mBuffer.data &&
                         (mBuffer.format == eSampleFormat::bits || mBuffer.format == eSampleFormat::levels)
                     ? mBuffer.time.count
                     : 0) {}

    int Count() const { return mCount; }
    int At(int index) const {
        const auto i = static_cast<std::size_t>(index);
        if (mBuffer.format == eSampleFormat::levels) return mBuffer.Codes8()[i] >> mLine & 1;
        const std::uint16_t word = mBuffer.Codes16()[i];
        return word == 0xAAAA ? none : word >> 2 * mLine & 3;
    }
    // The next sample from an index on that fulfils the condition; Count() when there is none, or on a halt.
    template <class Condition>
    int Find(int from, const Condition& condition) const {
        for (; from < mCount; ++from) {
            if (condition(At(from))) return from;
            if (from % 10'000 == 0 && IsSigPathHaltRequested()) return mCount;
        }
        return mCount;
    }

private:
    const tWaveBuffer& mBuffer;
    const int mLine;
    const int mCount;
};

// Toggled samples and missing ones don't show a settled level.
bool IsClean(int state) {
    return state == 0 || state == 1;
}

struct tTransition {
    int at;
    bool rising;
};

// Up to four transitions, the third one at or behind the reference as soon as the record has so many.
class cTransitionWindow {
public:
    explicit cTransitionWindow(int reference) : mReference(reference) {}
    // While the third of four lies before the reference, the first is dropped and the window moves
    // on. Once complete, it takes no more.
    void Push(int at, bool rising) {
        if (IsComplete()) return;
        mKept.push_back({at, rising});
        if (mKept.size() == 4 && mKept[2].at < mReference) mKept.erase(mKept.begin());
    }
    bool IsComplete() const { return mKept.size() == 4; }
    // Those nearest to the reference.
    std::vector<tTransition> BestThree() {
        // The nearer of the two middle ones shall have a neighbour on both sides. With the
        // reference at 100 and transitions at 40, 90, 105 and 200, 105 is nearer than 90, so 40
        // goes.
        if (IsComplete()) mKept.erase(Distance(2) < Distance(1) ? mKept.begin() : mKept.begin() + 3);
        return mKept;
    }

private:
    int Distance(std::size_t i) const { return std::abs(mKept[i].at - mReference); }
    const int mReference;
    std::vector<tTransition> mKept;
};

// Walks from one settled level to the next. States 0 0 1 give a rising transition at index 2, and
// so do 0 0 2 1, where the change lies within the sample before the settled one. With 0 2 2 0 the
// level is back where it was: a pulse, rising at 1 and falling at 2.
void FindTransitions(const cLogicSamples& samples, cTransitionWindow& window) {
    int at = samples.Find(0, IsClean);
    while (at < samples.Count() && !window.IsComplete()) {
        const int level = samples.At(at);
        const int change = samples.Find(at, [&](int state) { return state != cLogicSamples::none && state != level; });
        if (change == samples.Count()) return;
        const int next = samples.Find(change, IsClean);
        const bool rising = level == 0;
        if (next < samples.Count() && samples.At(next) == level) {  // a pulse within the samples between
            window.Push(change, rising);
            window.Push(next - 1, !rising);
        } else {
            // If the record ends or a halt comes before the level settles, the place where the
            // change began has to do.
            window.Push(next == samples.Count() ? change : next > change ? next - 1 : next, rising);
        }
        at = next;
    }
}

}  // namespace

tLogicState LogicStateAt(const tMeasSource& source, int sample) {
    const cLogicSamples samples(source);
    if (sample < 0 || sample >= samples.Count()) return {};
    const int state = samples.At(sample);
    if (state == cLogicSamples::none) return {};
    return {true, (state & 1) != 0, (state & cLogicSamples::toggled) != 0};
}

// Without transitions edgeCount is 0, while selectedEdge and firstRising keep their former values;
// look at the count first.
void GetLogicEdges(tMeasSource& source) {
    tWaveLevels& levels = source.buffer->levels;
    levels.mVoltsPerCode = levels.mOffsetVolts = levels.mMiddleLevel = 0.5;
    source.edgeCount = 0;
    cTransitionWindow window(source.Reference());
    FindTransitions(cLogicSamples(source), window);
    int nearest = -1;
    for (const tTransition& transition : window.BestThree()) {
        const int distance = std::abs(transition.at - source.Reference());
        // Of two equally near edges the earlier one stays selected.
        if (nearest < 0 || distance < nearest) {
            nearest = distance;
            source.selectedEdge = source.edgeCount;
        }
        if (source.edgeCount == 0) source.firstRising = transition.rising;
        // With a single threshold there is just the middle crossing; -1 marks the outer ones as
        // absent.
        source.edges[static_cast<std::size_t>(source.edgeCount++)] = {-1, transition.at, -1};
    }
}

// For n = 2 the states 0 1 0 0 1 give 4: low at 0, high at 1, low at 2, high at 4. A toggled
// sample ends the wait for a change as well, a missing one doesn't.
int FindNthDigitalEdge(const tMeasSource& source, int n) {
    const cLogicSamples samples(source);
    const int before = n < 0 ? 1 : 0;
    int at = 0;
    for (int left = std::abs(n); left > 0; --left) {
        at = samples.Find(at, [&](int state) { return state == before; });
        at = samples.Find(at, [&](int state) { return state != before && state != cLogicSamples::none; });
    }
    // A halted search also ends at Count(), so the halt is asked for first; otherwise it would
    // pass for a record without the edge.
    if (IsSigPathHaltRequested()) return kSearchHalted;
    return n == 0 || at >= samples.Count() ? kNoCrossing : at;
}

}  // namespace orvista
