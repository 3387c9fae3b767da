// The rear output: pulses that tell what happens inside, and what the instrument calibrates itself with: a level, a
// sine, or a square wave by the ASIC's counters.

#include <array>

#include "board/mask_comparator.h"
#include "board/pulse_train.h"
#include "registers/preamp.h"

namespace board {

namespace {

using namespace reg;

// What the rear output carries, and where a square wave in its place has its clock from
enum RearOutput : std::uint32_t { triggers = 0, failures = 3, generatorSync = 4, reference = 6, sine = 7 };
enum Port : std::uint64_t { steadyClock, sampleClock };

constexpr Time pulseDelay = 30 * nanosecond;  // behind the trigger

class CalibrationPort : public Device {
public:
    explicit CalibrationPort(Board& board) : mBoard(board), mPanel(board.Get<PatchPanel>()) {
        board.OnWrite(fpga::ext_aux_mode, [this](std::uint32_t) { Renew(); });
        for (const Asic id : {calPortSel, cal_freq, cal_dutyCycle})
            board.OnWrite(id, [this](Place at, std::uint64_t) {
                if (at.asic == 0) Renew();
            });
        board.Get<Acquisition>().OnTrigger([this](Time at) { mTriggers.Give(at + pulseDelay); });
        board.Get<MaskComparator>().OnFailure([this](Time at) { mFailures.Give(at + pulseDelay); });
        mPanel.SetOutput(Output::calibrator, mTriggers.Output());
    }
    void Reset() override { Renew(); }

private:
    using State = std::array<std::uint64_t, 4>;

    // The registers are written far more often than they change.
    void Renew() {
        const State state{(mBoard.Value(fpga::ext_aux_mode) & rearOutputMask) >> rearOutputShift,
                          mBoard.Value(calPortSel), mBoard.Value(cal_freq), mBoard.Value(cal_dutyCycle)};
        if (state == mState) return;
        mState = state;
        const auto [output, port, period, high] = state;
        const bool plays = port <= sampleClock && high > 0;
        if (!plays && output == generatorSync)
            return mPanel.DeriveOutput(Output::calibrator, Output::generatorSync,
                                       [](const SignalPtr& sync) { return sync; });
        mPanel.SetOutput(Output::calibrator, plays ? Square(port, period, high) : Selected(output));
    }

    SignalPtr Square(std::uint64_t port, std::uint64_t period, std::uint64_t high) const {
        constexpr double volts = 0.6, edge = 0.5e-9;
        const double clock = port == steadyClock ? 200e6 : mBoard.Type().samplesPerNs == 5 ? 156.25e6 : 125e6;
        const double ticks = static_cast<double>(period) + 2;
        if (static_cast<double>(high) >= ticks) return MakeConstant(volts);
        return MakeTrapezoid({clock / ticks, 0, volts, static_cast<double>(high) / ticks, edge});
    }

    SignalPtr Selected(std::uint64_t output) const {
        if (output == triggers) return mTriggers.Output();
        if (output == failures) return mFailures.Output();
        const Model& model = mBoard.Type();
        if (output == reference) return MakeConstant(model.channels == 4 ? 4.98 : 4.99);
        if (output == sine) return MakeSine({.frequency = 97.3e6, .vpp = 0.36});
        return MakeConstant(0);
    }

    Board& mBoard;
    PatchPanel& mPanel;
    PulseTrain mTriggers, mFailures;
    State mState{};
};

const Attach<CalibrationPort> attach;

}  // namespace

}  // namespace board
