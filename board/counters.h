#pragma once

// The four reciprocal counters: edges of an input while a gate is open, and the reference clock between them.

#include "board/trigger_logic.h"
#include "registers/frequency_counters.h"

namespace board {

class Counters : public Device {
public:
    explicit Counters(Board& board);
    void Reset() override { mUnits = {}; }

private:
    struct Result {
        reg::eCounterStatus status = reg::eCounterStatus::idle;
        std::uint64_t edges = 0;
        Time time = 0;
    };
    struct Unit {
        std::uint64_t control = 0;
        Time opened = never, closed = never;
        Comparator input;       // what the control word selected when the gate opened
        bool triggers = false;  // counts what the trigger network finds
        int divider = 1;
        unsigned changes = 0;  // of the front end, up to that one
        bool counts = false;   // it has seen an edge
        Result result;         // once it is complete
    };

    void Control(int unit, std::uint64_t word);
    void Select(Unit& unit, int input);
    bool HasEdge(const Unit& unit, Time until) const;
    void Follow(Unit& unit);
    EdgeCount Count(const Unit& unit, Time until) const;
    const Result& Read(Unit& unit);
    Result Close(const Unit& unit);
    double ReferenceClock() const { return mBoard.Type().samplesPerNs == 5 ? 156.25e6 : 125e6; }

    Board& mBoard;
    AnalogFrontEnd& mFrontEnd;
    PatchPanel& mPanel;
    SerialDecoders& mDecoders;
    std::array<Unit, 4> mUnits;
};

}  // namespace board
