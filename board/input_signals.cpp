/*
 * Holds the list of signal words and the readers that build a synthetic signal from a command's
 * values. InputSignals objects append their rows to one shared list, which All hands out. A row
 * has either a make function, which reads its own values and returns the signal, or an output of
 * the instrument. The small helpers keep defaults and ranges equal for all shapes.
 */
#include "board/input_signals.h"

#include <algorithm>
#include <iterator>

namespace board {

namespace {

// A local static, since InputSignals objects in several source files may append to it before main,
// in no fixed order.
std::vector<InputSignal>& Known() {
    static std::vector<InputSignal> known;
    return known;
}

double Frequency(Command& command) {
    return command.Number("freq", 1000, 1e-3, 2e9);
}

// With the default offset of 1.65, logic inputs get 0 to 3.3 V.
double Vpp(Command& command, bool logic) {
    return command.Number("vpp", logic ? 3.3 : 1, 1e-6, 1000);
}

double Offset(Command& command, bool logic) {
    return command.Number("offset", logic ? 1.65 : 0, -1000, 1000);
}

double Phase(Command& command) {
    return command.Number("phase", 0, -360, 360);
}

double Edge(Command& command) {
    return command.Number("edge", 1e-9, 1e-12, 1000);
}

SignalPtr MakeShape(Command& command, bool logic, double duty, double edge) {
    const double half = Vpp(command, logic) / 2, middle = Offset(command, logic);
    return MakeTrapezoid({Frequency(command), middle - half, middle + half, duty, edge, Phase(command)});
}

SignalPtr ReadSine(Command& command, bool logic) {
    return MakeSine({Frequency(command), Vpp(command, logic), Offset(command, logic), Phase(command)});
}

SignalPtr ReadSquare(Command& command, bool logic) {
    return MakeShape(command, logic, command.Number("duty", 50, 0.001, 99.999) / 100, Edge(command));
}

SignalPtr ReadTriangle(Command& command, bool logic) {
    // The lowest frequency has a period of 1000 s, so an edge of 1e9 s leaves no room for a flat
    // top at any frequency.
    return MakeShape(command, logic, 0.5, 1e9);
}

SignalPtr ReadPulse(Command& command, bool logic) {
    // The width as a part of the period: 1e-6 s at 1000 Hz is 0.001. The default width is refused
    // from 1 MHz upwards. MakeShape reads freq again and must get the same value.
    const double part = command.Number("width", 1e-6, 1e-12, 1000) * Frequency(command);
    if (part >= 1) throw CommandError("the width must be shorter than the period, 1/freq");
    return MakeShape(command, logic, part, Edge(command));
}

SignalPtr ReadNoise(Command& command, bool logic) {
    return MakeNoise(Vpp(command, logic), Offset(command, logic),
                     static_cast<std::uint64_t>(command.Number("seed", 1, 0, 1e9)));
}

SignalPtr ReadVideo(Command& command, bool logic) {
    const std::string name = command.Word("standard", videoStandards[0]);
    // The position in videoStandards is what MakeVideo receives, so the order of that table
    // matters.
    const auto* const found = std::find(std::begin(videoStandards), std::end(videoStandards), name);
    if (found == std::end(videoStandards))
        throw CommandError("there is no video standard '" + name + "', but ntsc, pal, 720p60 and others");
    const std::string sync = command.Text("sync", "negative");
    if (sync != "negative" && sync != "positive") throw CommandError("sync must be negative or positive");
    return MakeVideo(
        {static_cast<int>(found - videoStandards), Vpp(command, logic), Offset(command, logic), sync == "positive"});
}

SignalPtr ReadDc(Command& command, bool logic) {
    return MakeConstant(Offset(command, logic));
}

// Takes no values and gives 0 V to logic inputs too, unlike dc with its default of 1.65 V there.
SignalPtr ReadOpen(Command&, bool) {
    return MakeConstant(0);
}

// The last four rows leave make null, so a user of the list must look at output before calling it.
const InputSignals signals{{"sine", "freq=1250 vpp=2 offset=0 phase=0", ReadSine},
                           {"square", "duty=50 edge=1e-9", ReadSquare},
                           {"triangle", "", ReadTriangle},
                           {"pulse", "width=1e-6", ReadPulse},
                           {"noise", "vpp=1 seed=1", ReadNoise},
                           {"video", "ntsc sync=negative", ReadVideo},
                           {"dc", "offset=0.3", ReadDc},
                           {"open", "", ReadOpen},
                           {.word = "compensation", .output = Output::compensation},
                           {.word = "demo", .output = Output::demo},
                           {.word = "wavegen", .output = Output::wavegen},
                           {.word = "calibrator", .output = Output::calibrator}};

}  // namespace

// Appending may move the rows, so pointers into All() hold only until the next object is
// constructed.
InputSignals::InputSignals(std::initializer_list<InputSignal> signals) {
    Known().insert(Known().end(), signals);
}

const std::vector<InputSignal>& InputSignals::All() {
    return Known();
}

}  // namespace board
