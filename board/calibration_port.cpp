// The rear output, from which the instrument calibrates itself: a level, a sine, or a square wave by the ASIC's
// counters.

#include <array>

#include "board/patch_panel.h"
#include "registers/calibration_port.h"

namespace board {

namespace {

using namespace reg;

class CalibrationPort : public Device {
public:
    explicit CalibrationPort(Board& board) : mBoard(board), mPanel(board.Get<PatchPanel>()) {
        board.OnWrite(fpga::ext_aux_mode, [this](std::uint32_t) { Renew(); });
        for (const Asic id : {calPortSel, cal_freq, cal_dutyCycle})
            board.OnWrite(id, [this](Place at, std::uint64_t) {
                if (at.asic == 0) Renew();
            });
    }
    void Reset() override { Renew(); }

private:
    using State = std::array<std::uint64_t, 4>;

    // The registers are written far more often than they change.
    void Renew() {
        const State state{rearOutput.Of(mBoard.Value(fpga::ext_aux_mode)), mBoard.Value(calPortSel),
                          mBoard.Value(cal_freq), mBoard.Value(cal_dutyCycle)};
        if (state == mState) return;
        mState = state;
        const auto port = static_cast<eCalPort>(state[1]);
        const bool plays = (port == eCalPort::steadyClock || port == eCalPort::sampleClock) && state[3] > 0;
        if (!plays && eRearOutput(state[0]) == eRearOutput::generatorSync)
            return mPanel.DeriveOutput(Output::calibrator, Output::generatorSync,
                                       [](const SignalPtr& sync) { return sync; });
        mPanel.SetOutput(Output::calibrator, plays ? Square(port, state[2], state[3]) : Steady(eRearOutput(state[0])));
    }

    SignalPtr Square(eCalPort port, std::uint64_t period, std::uint64_t high) const {
        constexpr double volts = 0.6, edge = 0.5e-9;
        const double sampleClock = mBoard.model().samplesPerNs == 5 ? 156.25e6 : 125e6;
        const double clock = port == eCalPort::sampleClock ? sampleClock : steadyCalClock;
        const double ticks = static_cast<double>(period) + shortestCalPeriod;
        if (static_cast<double>(high) >= ticks) return MakeConstant(volts);
        return MakeTrapezoid({clock / ticks, 0, volts, static_cast<double>(high) / ticks, edge});
    }

    SignalPtr Steady(eRearOutput output) const {
        const Model& model = mBoard.model();
        if (output == eRearOutput::reference) return MakeConstant(model.channels == 4 ? 4.98 : 4.99);
        if (output == eRearOutput::sine) return MakeSine({.frequency = 97.3e6, .vpp = 0.36});
        return MakeConstant(0);
    }

    Board& mBoard;
    PatchPanel& mPanel;
    State mState{};
};

const Attach<CalibrationPort> attach;

}  // namespace

}  // namespace board
