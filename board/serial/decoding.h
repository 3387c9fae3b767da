#pragma once

// What a serial decoder makes of its lines. A decoder steps over the crossings of its comparators; of lines that repeat
// it decodes one period, and all times are whole periods more. Long records, triggers and counters read the same table.

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "board/comparators.h"

namespace board {

// What hangs on a decoder's input.
struct Tap {
    Comparator comparator;
    bool inverted = false;
};

// A line as its decoder sees it, for a stretch of time: its level at the start, then when it changes.
class BusLine {
public:
    BusLine(const Tap& tap, Time from, Time to, std::size_t most);

    bool At(Time t) const { return mFirst != (Passed(t) % 2 != 0); }
    Time Next(Time after) const;                   // change; never when there is none
    Time Next(bool level, Time after) const;       // to this level
    Time AfterRest(Time from, Time length) const;  // when it falls after it has been high for so long
    bool IsComplete() const { return mComplete; }
    Time End() const { return mChanges.empty() ? never : mChanges.back(); }

private:
    std::size_t Passed(Time t) const;  // changes up to t, that one included

    bool mFirst, mComplete = true;
    std::vector<Time> mChanges;
    mutable std::size_t mPlace = 0;  // decoders mostly go forward
};

struct BusWord {
    Time at;
    std::uint32_t word;
};

// What the counters count.
enum class eBusEvent { frame, second, third, ackError, stuffError, kinds };

struct Decoded {
    std::vector<BusWord> words;
    std::vector<Time> matches;  // of the trigger
    std::array<std::vector<Time>, static_cast<std::size_t>(eBusEvent::kinds)> events;
    std::vector<std::pair<Time, Time>> busy;

    void Word(Time at, std::uint32_t word) { words.push_back({at, word}); }
    void Match(Time at) { matches.push_back(at); }
    void Count(Time at, eBusEvent event) { events[static_cast<std::size_t>(event)].push_back(at); }
};

struct DecoderModel {
    std::vector<Tap> taps;
    std::function<void(std::span<const BusLine>, Time from, Time to, Decoded&)> decode;  // null: the decoder is off
    Time foresight = 0;  // how much later than its end an item may be known
    Time bit = 1;
    std::optional<std::uint32_t> restWord{};  // tells at a record's start that the bus is at rest; the others have none
    bool hasHalves = false;                   // UART: a word is two halves, one for each line
    Time past = 0;                            // how long before a match something may have begun that matters for it
};

class SerialDecoding {
public:
    explicit SerialDecoding(DecoderModel model);

    // The words from one time on, up to another: until `take` has enough.
    void Words(Time from, Time to, const std::function<bool(const BusWord&)>& take) const;
    std::optional<std::uint32_t> WordBefore(Time t) const;
    Time NextMatch(Time after, Time limit) const;

    // After one time, up to another.
    std::uint64_t Count(eBusEvent event, Time from, Time to) const;
    Time Busy(Time from, Time to) const;

    bool IsOn() const { return mModel.decode != nullptr; }
    bool HasHalves() const { return mModel.hasHalves; }
    std::optional<std::uint32_t> RestWord() const { return mModel.restWord; }
    Time Bit() const { return mModel.bit; }
    double Period() const { return mPeriod; }  // 0: its lines don't repeat together

private:
    struct Stretch {
        Time from = 0, to = 0;
        Decoded decoded;
    };
    bool Decode(Stretch& stretch, Time runIn, std::size_t most) const;
    bool Repeats() const;  // then mPart is one period from time 0 on
    const Decoded& Part(Time from, Time to) const;
    template <class Measure>
    std::uint64_t Sum(Time from, Time to, Measure measure) const;

    DecoderModel mModel;
    double mPeriod = 0;
    Time mRunIn = 0, mMatchRunIn = 0;  // from where on words are right, and matches
    mutable std::optional<bool> mRepeats;
    mutable std::optional<Stretch> mPart, mSearched;  // for words and counts; for matches, not always complete
};

// Pulses at the instants at which the decoder finds what it triggers on.
SignalPtr MakeMatchLine(std::shared_ptr<const SerialDecoding> decoding);

}  // namespace board
