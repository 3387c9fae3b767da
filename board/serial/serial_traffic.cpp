// "bus can line=ch1 123:DE.AD": real traffic of a serial bus on the instrument's inputs.

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "board/patch_panel.h"
#include "registers/bus_frames.h"

namespace board {

namespace {

using reg::BusFormat;
using reg::BusKind;
using reg::eBus;

// Turns a typed bus command into repeating voltages on the instrument's inputs. Set reads the
// format, the inputs of the lines and the frames, which are encoded into steps of line levels
// timed in quarter bits. Drawing strings steps and pauses together on one time axis and draws a
// signal per connected line from it, so the lines stay in step. Plugging comes last, so a command
// refused for its format, frames or length leaves the inputs as they were.
constexpr const char* usage =
    "bus i2c scl=ch1 sda=ch2 50w:A5.01 50r:12 | spi clk=d0 mosi=d1 miso=d2 cs=d3 A5.01/FF.7E width=8 order=msb "
    "edge=rising | can line=ch1 123:DE.AD 18DA00F1x:01 123:r4 | lin line=ch1 21:01.02 wake std=1 | uart rx=ch1 tx=ch2 "
    "48.69 t48 bits=8 parity=none order=lsb | i2s sclk=d0 ws=d1 sdata=d2 -5/17 width=8 align=i2s | flexray line=ch1 "
    "17:3:DE.AD channel=a | m1553 line=ch1 c0843+d1234 | a429 line=ch1 115:2:6ABCD:3 (all: rate= gap= low= high=; a "
    "fault behind a frame: 123:01!crc)";

// True means the second word; fallback tells which of the two holds when the option is missing.
bool IsSecond(Command& command, const char* name, const char* first, const char* second, bool fallback) {
    const std::string value = command.Text(name, fallback ? second : first);
    if (value != first && value != second)
        throw CommandError(std::string(name) + " must be " + first + " or " + second);
    return value == second;
}

int Whole(Command& command, const char* name, int fallback, int lowest, int highest) {
    const double value = command.Number(name, fallback, lowest, highest);
    if (value != std::floor(value)) throw CommandError(std::string(name) + " must be a whole number");
    return static_cast<int>(value);
}

BusFormat ReadFormat(Command& command, eBus bus) {
    BusFormat format{.bus = bus};
    switch (bus) {
        case eBus::spi:
            format.width = Whole(command, "width", 8, 4, 16);
            format.turnsOrder = IsSecond(command, "order", "msb", "lsb", false);
            format.fallingEdge = IsSecond(command, "edge", "rising", "falling", false);
            break;
        case eBus::lin:
            format.linStandard = Whole(command, "std", 1, 1, 2);
            break;
        case eBus::uart: {
            format.width = Whole(command, "bits", 8, 5, 9);
            // Turned is relative to the bus's usual order. A UART sends its lowest bit first, so
            // order=msb gives true here, the reverse of SPI above.
            format.turnsOrder = !IsSecond(command, "order", "msb", "lsb", true);
            const std::string parity = command.Text("parity", "none");
            // The check must come first, as the choice below would take an unknown word for odd.
            if (parity != "none" && parity != "even" && parity != "odd")
                throw CommandError("parity must be none, even or odd");
            format.parity = parity == "none"   ? reg::eParity::none
                            : parity == "even" ? reg::eParity::even
                                               : reg::eParity::odd;
            break;
        }
        case eBus::i2s: {
            format.width = Whole(command, "width", 8, 4, 32);
            const std::string align = command.Text("align", "i2s");
            if (align != "i2s" && align != "lj" && align != "rj") throw CommandError("align must be i2s, lj or rj");
            format.alignment = align == "i2s"  ? reg::eAlignment::i2s
                               : align == "lj" ? reg::eAlignment::left
                                               : reg::eAlignment::right;
            break;
        }
        case eBus::flexRay:
            format.channelB = IsSecond(command, "channel", "a", "b", false);
            break;
        case eBus::i2c:
        case eBus::can:
        case eBus::m1553:
        case eBus::a429:
            break;
    }
    return format;
}

// All lines of a bus over their common period, which begins with a rest.
class Drawing {
public:
    // An edge takes 2% of a bit but at most 20 ns: 2 ns at 10 Mbit/s, 20 ns from 1 Mbit/s
    // downwards. It is thus over within a quarter bit.
    Drawing(const BusFormat& format, double low, double high)
        : mQuarter(0.25 / format.rate),
          mEdge(std::min(0.02 / format.rate, 20e-9)),
          mMiddle((low + high) / 2),
          mLow(low),
          mHigh(high),
          mThreeLevels(reg::KindOf(format.bus).threeLevels) {}

    void Hold(const reg::BusLevels& levels, double seconds) {
        mSteps.push_back({mEnd, levels});
        mEnd += seconds;
    }
    void Add(const std::vector<reg::BusStep>& steps) {
        for (const reg::BusStep& step : steps) Hold(step.levels, step.quarters * mQuarter);
    }
    double Period() const { return mEnd; }

    // The period repeats, so the line begins at the level of its last step, and a change at time 0
    // ramps from there. Needs at least one step.
    SignalPtr Line(std::size_t line) const {
        int level = mSteps.back().levels[line];
        std::vector<Point> points{{0, Volts(level)}};
        for (const auto& [start, levels] : mSteps) {
            if (levels[line] == level) continue;
            // A change takes two points. From 0 V to 5 V at 1 us with a 20 ns edge, they are 0 V
            // at 1 us and 5 V at 1.02 us. At time 0 the first one is already there.
            if (start > 0) points.push_back({start, Volts(level)});
            level = levels[line];
            points.push_back({start + mEdge, Volts(level)});
        }
        return MakeDrawn(std::move(points), mEnd);
    }

private:
    double Volts(int level) const {
        // With three levels the sign decides: low=-5 high=5 puts a 0 at 0 V.
        if (!mThreeLevels) return level != 0 ? mHigh : mLow;
        return level == 0 ? mMiddle : level > 0 ? mHigh : mLow;
    }

    struct Step {
        double start;
        reg::BusLevels levels;
    };
    double mQuarter, mEdge, mMiddle, mLow, mHigh, mEnd = 0;
    bool mThreeLevels;
    std::vector<Step> mSteps;
};

class SerialTraffic : public Device {
public:
    explicit SerialTraffic(Board& board) : mPanel(board.Get<PatchPanel>()) {
        board.OnCommand("bus", usage, [this](Command& command) { return Set(command); });
    }

private:
    std::string Set(Command& command) {
        std::vector<const char*> names;
        for (const BusKind& kind : reg::BusKinds()) names.push_back(kind.name);
        // The index of the chosen name becomes the eBus, so BusKinds must list the buses in the
        // enumerators' order.
        const auto bus = static_cast<eBus>(command.Choice("protocol", names));
        const BusKind& kind = reg::KindOf(bus);
        constexpr double slowest = 10, fastest = 50e6, longest = 10, mostVolts = 100;
        BusFormat format = ReadFormat(command, bus);
        format.rate = command.Number("rate", kind.rate, slowest, fastest);
        // I2S frames join without a pause, as its clock runs on. Elsewhere the gap defaults to 20
        // bits, 40 us at 500 kbit/s.
        const bool pauses = bus != eBus::i2s;
        const double gap =
            pauses ? command.Number("gap", 20 / format.rate, kind.shortestGap / format.rate, longest) : 0;
        const double low = command.Number("low", kind.low, -mostVolts, mostVolts),
                     high = command.Number("high", kind.high, -mostVolts, mostVolts);

        // -1 marks a line that is not connected. A null name ends the lines of a bus that has
        // fewer than four.
        std::array<int, 4> inputs{-1, -1, -1, -1};
        for (std::size_t line = 0; line < inputs.size() && kind.lines[line]; ++line) {
            const std::string input = command.Text(kind.lines[line], "");
            if (input.empty()) continue;
            inputs[line] = mPanel.Find(input);
            // The input just stored is counted too, so one is normal and two is a clash.
            if (std::count(inputs.begin(), inputs.end(), inputs[line]) > 1)
                throw CommandError("two lines can't share the input " + input);
        }
        if (std::ranges::max(inputs) < 0) throw CommandError("at least one of the bus's lines must be on an input");

        std::vector<reg::EncodedFrame> frames;
        // The empty fallback ends the loop once the words run out.
        for (std::string text = command.Word("first frame"); !text.empty(); text = command.Word("frame", "")) try {
                frames.push_back(reg::EncodeFrame(format, text));
            } catch (const std::invalid_argument& fault) {
                throw CommandError(fault.what());
            }
        command.Done();
        Drawing drawing(format, low, high);
        // As the period repeats, the pause ahead of the first frame follows the last one, hence
        // the start at frames.back(). A frame's longestGap is in quarter bits, negative for no
        // limit: 6 at 1 Mbit/s cuts a 20 us gap to 1.5 us.
        for (const reg::EncodedFrame* before = &frames.back(); const reg::EncodedFrame& frame : frames) {
            const double longestGap = before->longestGap < 0 ? gap : before->longestGap / 4.0 / format.rate;
            if (pauses) drawing.Hold(reg::LevelsAtRest(format), std::min(gap, longestGap));
            drawing.Add(frame.steps);
            before = &frame;
        }
        if (drawing.Period() > 1000) throw CommandError("these frames take longer than 1000 seconds");
        for (std::size_t line = 0; line < inputs.size(); ++line)
            if (inputs[line] >= 0)
                mPanel.Plug(inputs[line], std::string(kind.name) + "." + kind.lines[line], drawing.Line(line),
                            command.AtRest());
        return "";
    }

    PatchPanel& mPanel;
};

const Attach<SerialTraffic> attach;

}  // namespace

}  // namespace board
