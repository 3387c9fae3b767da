/*
 * Counts edges of a selected input while a gate is open, without doing anything at the edges
 * themselves. Control writes only note when the gate opened and closed; reads of status, edges or
 * time then search the signal over that span. The first read that finds a complete result keeps it
 * until the gate opens again, so the registers of one measurement agree.
 */
#include "board/counters.h"

#include <algorithm>
#include <cmath>

namespace board {

namespace {

using reg::eCounterStatus;

const Attach<Counters> attach;

constexpr int digitalInputs = 16;

// The first rise from here on; never when there is none up to `until`.
Time NextEdge(const Comparator& input, Time from, Time until) {
    // An input that is already high must fall first; its level at the start is no edge.
    const Time fall = input.StateAt(from) ? input.NextChange(from, true, until) : from;
    return fall == never ? never : input.NextChange(fall, false, until);
}

Comparator ClockInput(double frequency) {
    return {MakeSine({.frequency = frequency, .vpp = 2}), 0, 0};
}

}  // namespace

Counters::Counters(Board& board)
    : mBoard(board),
      mFrontEnd(board.Get<AnalogFrontEnd>()),
      mPanel(board.Get<PatchPanel>()),
      mDecoders(board.Get<SerialDecoders>()) {
    for (int unit = 0; unit < 4; ++unit) {
        board.OnWrite(reg::freq_cntr1 + 3 * unit, [this, unit](Place at, std::uint64_t word) {
            if (at.asic == 0) Control(unit, word);
        });
        board.OnRead(reg::status_cntr1 + unit,
                     [this, unit](Place) { return static_cast<std::uint64_t>(Read(mUnits[unit]).status); });
        board.OnRead(reg::trg_count_cntr1 + 3 * unit, [this, unit](Place) { return Read(mUnits[unit]).edges; });
        board.OnRead(reg::ref_count_cntr1 + 3 * unit, [this, unit](Place) {
            // Time expressed in ticks of the reference clock: 1 ms at 156.25 MHz reads 156250. The
            // count stops at the largest 32-bit value instead of wrapping.
            const double count = Seconds(Read(mUnits[unit]).time) * ReferenceClock();
            return static_cast<std::uint64_t>(std::min(std::round(count), 4294967295.0));
        });
    }
}

void Counters::Control(int number, std::uint64_t word) {
    Unit& unit = mUnits[number];
    const bool was = (unit.control & reg::counterGate) != 0, is = (word & reg::counterGate) != 0;
    unit.control = word;
    // Only the change from closed to open starts a measurement. Writing the gate bit again while
    // it is open keeps the edges and the opening time.
    if (is && !was) {
        Select(unit, reg::counterInput.Of(word));
        unit.opened = mBoard.Now();
        unit.closed = never;
        unit.counts = false;
        unit.result = {};
    }
    if (!is && was) unit.closed = mBoard.Now();
}

void Counters::Select(Unit& unit, int input) {
    const int signal = input - reg::firstCounterSignal;
    unit.triggers = signal == reg::triggerSignal || signal == reg::prescaledTriggerSignal;
    unit.divider = signal == reg::prescaledTriggerSignal ? 8 : 1;
    unit.input = {};
    // Remembers the front end's state that this input was taken from, so Follow and Close can tell
    // whether it is out of date.
    unit.changes = mFrontEnd.Changes();
    if (input < digitalInputs) unit.input = mFrontEnd.DigitalInput(input);
    for (int channel = 0; channel < mBoard.Type().channels; ++channel)
        for (int comparator = 0; comparator < 2; ++comparator)
            if (input == reg::CounterInputOfComparator(reg::ComparatorOf(channel, comparator)))
                unit.input = mFrontEnd.TriggerInput(channel, comparator);
    if (input == reg::counterExternal) unit.input = mFrontEnd.ExternalInput();
    if (signal == reg::masterClockSignal) unit.input = ClockInput(200e6);
    if (signal == reg::oscillatorSignal) unit.input = ClockInput(TimerOscillator(mFrontEnd.BoardErrors()));
}

bool Counters::HasEdge(const Unit& unit, Time until) const {
    return unit.triggers ? Count(unit, until).edges > 0 : NextEdge(unit.input, unit.opened, until) != never;
}

// A gate that has seen no edge yet sees those of a signal that comes only now.
void Counters::Follow(Unit& unit) {
    // Once an edge was seen the input stays fixed. Before that, a changed front end means
    // selecting anew, and the gate counts as opened now, so that the idle time before does not
    // enter the result.
    const Time now = mBoard.Now();
    unit.counts = unit.counts || HasEdge(unit, now);
    if (unit.counts || unit.changes == mFrontEnd.Changes()) return;
    Select(unit, reg::counterInput.Of(unit.control));
    unit.opened = now;
}

EdgeCount Counters::Count(const Unit& unit, Time until) const {
    if (!unit.triggers) return CountEdges(unit.input, unit.opened, until);
    // The first thousand triggers tell the rate of the others.
    constexpr std::uint64_t enough = 1000;
    TriggerSearch search(ReadTriggerSetup(mBoard, mFrontEnd, mPanel, mDecoders));
    search.Start(unit.opened);
    EdgeCount count;
    // Ends at a thousand triggers, at the end of the span, or after ten searches that found
    // nothing, which bounds the work when triggers are rare.
    for (int patience = 10; count.edges < enough && patience > 0 && search.Reached() < until;) {
        const Time at = search.Next(until);
        if (at == never) {
            --patience;
            continue;
        }
        if (count.edges++ == 0) count.first = at;
        count.last = at;
    }
    // A thousand triggers span 999 periods. If they cover 999000 ticks, the period is 1000; with
    // 5500 ticks left, 5 more are added and the last moves on by 5000.
    if (count.edges == enough && count.last > count.first) {
        const double period = static_cast<double>(count.last - count.first) / static_cast<double>(enough - 1);
        const double more = std::floor(static_cast<double>(until - count.last) / period);
        count.edges += static_cast<std::uint64_t>(more);
        count.last += static_cast<Time>(more * period);
    }
    return count;
}

const Counters::Result& Counters::Read(Unit& unit) {
    // A closed gate without a complete result is evaluated again at each read, as the edge that
    // ends it may still come.
    if (unit.opened == never || unit.result.status == eCounterStatus::complete) return unit.result;
    if (unit.closed == never) {
        Follow(unit);
        unit.result.status = unit.counts ? eCounterStatus::counting : eCounterStatus::noSignal;
    } else {
        unit.result = Close(unit);
    }
    return unit.result;
}

// A closed gate stays open for the input until its next edge, so that whole periods are counted. Where none came any
// more, that is one of the signal that is there now.
Counters::Result Counters::Close(const Unit& unit) {
    const Time now = mBoard.Now();
    const EdgeCount inside = Count(unit, unit.closed);
    if (inside.edges == 0) return {eCounterStatus::noSignal, 0, 0};
    const double period =
        inside.edges > 1 ? static_cast<double>(inside.last - inside.first) / static_cast<double>(inside.edges - 1) : 0;
    if (unit.triggers) {
        // Triggers do not wait for a closing edge; the time follows from their mean period. Only
        // full groups of the divider count: 1005 triggers by 8 make 125 periods, timed as 1000
        // triggers.
        const auto periods = static_cast<std::uint64_t>(inside.edges) / static_cast<std::uint64_t>(unit.divider);
        return {eCounterStatus::complete, periods,
                static_cast<Time>(period * static_cast<double>(periods * unit.divider))};
    }
    // Rises at 10, 20 and 30 with the gate closed at 35 and the next rise at 40 give 3 edges in 30
    // ticks, thus 3 whole periods.
    Time end = NextEdge(unit.input, unit.closed, now);
    if (end == never && unit.changes != mFrontEnd.Changes()) {
        Unit present;
        Select(present, reg::counterInput.Of(unit.control));
        // Edges of the present signal count only from when the front end changed, and not before
        // the gate closed.
        end = NextEdge(present.input, std::max(unit.closed, mFrontEnd.ChangedAt()), now);
    }
    if (end == never) return {eCounterStatus::counting, 0, 0};
    return {eCounterStatus::complete, inside.edges, end - inside.first};
}

}  // namespace board
