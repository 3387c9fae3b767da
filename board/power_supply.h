#pragma once

// A power supply on the bench, with all that probes find on it: the mains at its input, its switch, its output, and
// what it lets through of a disturbance. 1 A is 1 V at the connector. It can be switched off and on, and its load can
// change; each happens once, shortly after the command, so that an instrument that waits sees it.

#include <array>
#include <vector>

#include "board/board.h"
#include "board/patch_panel.h"

namespace board {

struct SupplyValues {
    double mains = 230, frequency = 50;  // V rms, Hz
    double current = 1, lag = 0;         // A rms of the fundamental, degrees
    std::array<double, 41> harmonics{};  // % of the fundamental, from the second on

    double switching = 100e3, duty = 40;        // Hz, % of the period with the switch on
    double swing = 0, swingFrequency = 1e3;     // points of the duty cycle to both sides, Hz
    double bus = 100, peak = 2, edge = 200e-9;  // V, A, s
    double rds = 0.1;                           // ohm

    double output = 12, ripple = 0.05, load = 5;  // V, V peak to peak, A
    double rejection = 30, corner = 1e3;          // dB, Hz

    double inrush = 10, start = 0.05, rise = 0.01;  // A, s, s
    double hold = 0.02, fall = 0.01;                // s
    double dip = 0.5, recover = 50e-6;              // V, s
};

class PowerSupply : public Device {
public:
    explicit PowerSupply(Board& board);

private:
    enum class Happening { on, off, load };
    struct Event {
        Happening what;
        Time at, end;
        double load;  // from then on
    };

    std::string Set(Command& command);
    void Add(Happening what, double load);
    void Connect();

    Board& mBoard;
    PatchPanel& mPanel;
    SupplyValues mValues;
    bool mIsOn = true;
    // Those that a record may still show, and what was before them.
    std::vector<Event> mEvents;
    bool mWasOn = true;
    double mFirstLoad = mValues.load;
};

}  // namespace board
