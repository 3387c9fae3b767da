#include "board/counters.h"

#include <algorithm>
#include <cmath>

namespace board {

namespace {

const Attach<Counters> attach;

Comparator ClockInput(double frequency) {
    return {MakeSine({.frequency = frequency, .vpp = 2}), 0, 0};
}

}  // namespace

Counters::Counters(Board& board)
    : mBoard(board), mFrontEnd(board.Get<AnalogFrontEnd>()), mPanel(board.Get<PatchPanel>()) {
    for (int unit = 0; unit < 4; ++unit) {
        board.OnWrite(reg::freq_cntr1 + 3 * unit, [this, unit](Place at, std::uint64_t word) {
            if (at.asic == 0) Control(unit, word);
        });
        board.OnRead(reg::status_cntr1 + unit,
                     [this, unit](Place) { return static_cast<std::uint64_t>(Read(mUnits[unit]).status); });
        board.OnRead(reg::trg_count_cntr1 + 3 * unit, [this, unit](Place) { return Read(mUnits[unit]).edges; });
        board.OnRead(reg::ref_count_cntr1 + 3 * unit, [this, unit](Place) {
            const double count = Seconds(Read(mUnits[unit]).time) * ReferenceClock();
            return static_cast<std::uint64_t>(std::min(std::round(count), 4294967295.0));
        });
    }
}

void Counters::Control(int number, std::uint64_t word) {
    Unit& unit = mUnits[number];
    const bool was = (unit.control & 1) != 0, is = (word & 1) != 0;
    unit.control = word;
    if (is && !was) {
        Select(unit, static_cast<int>(word >> 4 & 63));
        unit.opened = mBoard.Now();
        unit.closed = never;
    }
    if (!is && was) unit.closed = mBoard.Now();
}

void Counters::Select(Unit& unit, int input) {
    constexpr int comparators = 16, external = 20, triggers = 22, masterClock = 26, oscillator = 29, prescaled = 31,
                  moreComparators = 32;
    unit.triggers = input == triggers || input == prescaled;
    unit.divider = input == prescaled ? 8 : 1;
    unit.input = {};
    int comparator = -1;
    if (input < comparators) unit.input = mFrontEnd.DigitalInput(input);
    if (input >= comparators && input < comparators + 4) comparator = input - comparators;
    if (input >= moreComparators && input < moreComparators + 4) comparator = 4 + input - moreComparators;
    if (comparator >= 0) unit.input = mFrontEnd.TriggerInput(3 - comparator / 2, comparator % 2);
    if (input == external) unit.input = mFrontEnd.ExternalInput();
    if (input == masterClock) unit.input = ClockInput(200e6);
    if (input == oscillator) unit.input = ClockInput(300e6);
}

EdgeCount Counters::Count(const Unit& unit, Time until) const {
    if (!unit.triggers) return CountEdges(unit.input, unit.opened, until);
    // The first thousand triggers tell the rate of the others.
    constexpr std::uint64_t enough = 1000;
    TriggerSearch search(ReadTriggerSetup(mBoard, mFrontEnd, mPanel));
    search.Start(unit.opened);
    EdgeCount count;
    for (int patience = 10; count.edges < enough && patience > 0 && search.Reached() < until;) {
        const Time at = search.Next(until);
        if (at == never) {
            --patience;
            continue;
        }
        if (count.edges++ == 0) count.first = at;
        count.last = at;
    }
    if (count.edges == enough && count.last > count.first) {
        const double period = static_cast<double>(count.last - count.first) / static_cast<double>(enough - 1);
        const double more = std::floor(static_cast<double>(until - count.last) / period);
        count.edges += static_cast<std::uint64_t>(more);
        count.last += static_cast<Time>(more * period);
    }
    return count;
}

// A closed gate stays open for the input until its next edge, so that whole periods are counted.
Counters::Result Counters::Read(const Unit& unit) const {
    if (unit.opened == never) return {};
    const Time now = mBoard.Now();
    if (unit.closed == never) return {Count(unit, now).edges > 0 ? Result::counting : Result::noSignal, 0, 0};
    const EdgeCount inside = Count(unit, unit.closed);
    if (inside.edges == 0) return {Result::noSignal, 0, 0};
    const double period =
        inside.edges > 1 ? static_cast<double>(inside.last - inside.first) / static_cast<double>(inside.edges - 1) : 0;
    if (unit.triggers) {
        const auto periods = static_cast<std::uint64_t>(inside.edges) / static_cast<std::uint64_t>(unit.divider);
        return {Result::complete, periods, static_cast<Time>(period * static_cast<double>(periods * unit.divider))};
    }
    const bool high = unit.input.StateAt(unit.closed);
    const Time fall = high ? unit.input.NextChange(unit.closed, true, now) : unit.closed;
    const Time end = fall == never ? never : unit.input.NextChange(fall, false, now);
    if (end == never) return {Result::counting, 0, 0};
    return {Result::complete, inside.edges, end - inside.first};
}

}  // namespace board
