/*
 * Brings a simulated board and the drivers' shared records into a state in which a test can
 * acquire, and sets some of the shared settings back at the end. A test sets its windows, has the
 * registers programmed from the factors calculated for them, and then starts an acquisition, which
 * ends with the screen and measurement buffers filled. Each step works on what the one before has
 * left, so the order matters. The last record can afterwards be drawn again in other windows.
 */
#pragma once

// An instrument that acquires: the registers of a simulated board, written by the drivers from the records that
// settings fill. The test has the board's clock in its hand.

#include "hardware/acquisition/trigger_delays.h"
#include "hardware/chips/asic_access.h"
#include "hardware/chips/asic_startup.h"
#include "hardware/chips/fpga.h"
#include "hardware/records/acquisition_rows.h"
#include "hardware/records/measurement_readback.h"
#include "hardware/records/measurement_window.h"
#include "hardware/records/run_state.h"
#include "hardware/records/store_path.h"
#include "hardware/setup/acquisition_factors.h"
#include "hardware/setup/vertical_scale.h"
#include "runtime/platform_profile.h"
#include "tests/board/powered_board.h"

namespace orvista {

struct tAcquiringBoard : PoweredBoard {
    static constexpr double voltsPerCode = 1 / 476.2;

    explicit tAcquiringBoard(const std::string& configuration) : PoweredBoard(configuration) {
        SetBoardId(DecodeBoardId(ReadBoardVoltages()));
        IdentifyPlatform(BoardId());
        Fpga().Init(true);
        StartAsics(PlatformProfile().asics);
        {
            // With speed 0 the board's time moves on by what Pass adds, so results don't depend on
            // how fast the test runs.
            const auto lock = board::Lock();
            (*this)->SetClockSpeed(0);
        }
        for (int channel = 0; channel < PlatformProfile().analogChannels; ++channel) {
            SetWorkingScale(eChanId::ch1 + channel, {voltsPerCode, 0});
            // Gain 1, no hysteresis, trigger levels near 0 V.
            for (const std::uint32_t word :
                 {0x100, 0x007, 0x001 | 8 << 4 | 8 << 8, 0x005 | 8 | 19 << 4, 0x006 | 8 | 19 << 4})
                Fpga().WriteReg(reg::fpga::fe_chan1_control + channel, word | 0x41 << 12);
            Hoskar().WriteRef(masterAsic, reg::dac_offset1 + channel, 131017);
        }
        Hoskar().WriteRef(masterAsic, reg::dac_pod1, 112'872);  // 1.4 V
        Hoskar().WriteRef(masterAsic, reg::dac_pod2, 112'872);
        // A rising edge on channel 1.
        const std::pair<reg::Asic, std::uint32_t> trigger[] = {
            {reg::pat1_enable, 1 << 22}, {reg::pat1_phase, 0},        {reg::pat1_control, 0},   {reg::pat2_enable, 0},
            {reg::pat3_enable, 0},       {reg::edge1_pos, 0},         {reg::edge2_pos, 0},      {reg::enableANDqual, 0},
            {reg::pat1TrmbnDelay, 0},    {reg::resourceC, 0x0D},      {reg::holdoff, 0},        {reg::holdoffOfs, 0},
            {reg::auto_trigger, 0},      {reg::xtrig_qual_sel, 0x60}, {reg::holdoff_control, 4}};
        for (const auto& [id, value] : trigger) Hoskar().WriteRef(masterAsic, id, value);

        SigWaveBufMgr().Allocate(65536, 65536, 65536, 4800);
        InitSigSources();
        RunState().Reset();
        InitStorePath();
        ScopeMemory().Init();
        LogicMemory().Init();
        InitMeasurement();
        AcqSetup().SetRunMode(eRunMode::running);
    }
    // These settings outlive the board, and the next test finds them as they are left here. Time
    // mode, reference, segments and dither are not among them: a test that changes those has to
    // set them back itself.
    ~tAcquiringBoard() {
        AcqSetup().SetRunMode(eRunMode::stopped);
        AcqSetup().SetAcqMode(eAcqMode::normal);
        AcqSetup().SetZoom(false);
        Fpga().ShutDown();
        SigWaveBufMgr().Release();
    }

    // A screen is ten divisions wide, so a scale of 1e-6 gives a window of 10 us. The reference
    // stays as it was, while a call without a delay sets the delay to 0.
    void SetWindow(eWindow window, double scale, double delay = 0) {
        cDvrXAxis& axis = TimeDriver().Window(window);
        axis.SetTimePerDiv(scale);
        axis.SetFullScale(scale * 10);
        axis.SetDelay(delay);
        axis.Apply();
    }
    // What a change of settings makes the drivers write.
    void Program(cSourceSet sources) {
        // The factors come first, since the store path and the delays below are taken from them.
        CalculateFactors(sources);
        for (eAcqKind kind : {eAcqKind::analog, eAcqKind::digital}) ProgramStorePath(AcqFactors().Of(kind));
        ScopeMemory().ProgramWriteRows();
        LogicMemory().ProgramWriteRows();
        cTriggerDelays delays;
        const cDvrAcqFactors& record = AcqFactors().analog.IsOn() ? AcqFactors().analog : AcqFactors().digital;
        delays.Write(ComputeDelays(record, TimeDriver().Main(), 0, 0));
        ProgramMeasurement();
    }
    // False when the given time was too short for the measurement to finish; the buffers are then
    // not filled.
    bool Acquire(double seconds) {
        LatchFactors();
        // Cleared before the strobe, or the end of an earlier measurement would pass for the end
        // of this one.
        ClearMeasurementDone();
        Hoskar().WriteSlReg(allAsics, 2, reg::fm_strobe, 1);
        Pass(seconds);
        if (!IsMeasurementDone(LastAcqFactors())) return false;
        AcquireScales();
        ReadMeasurementCopies(eFill::acquired);
        FillScreenBuffers(eFill::acquired);
        FillMeasBuffers(eFill::acquired);
        return true;
    }
    // The record once more, in the windows as they are now.
    bool Redraw() {
        ClearMeasurementDone();
        Hoskar().WriteSlReg(allAsics, 2, reg::fm_strobe, 16);
        // The check goes by the factors of the record that was taken, as Program may have
        // calculated others for new windows since.
        if (!IsMeasurementDone(LastAcqFactors()) || !IsLastPlotMeasured()) return false;
        ReadMeasurementCopies(eFill::redrawn);
        FillScreenBuffers(eFill::redrawn);
        FillMeasBuffers(eFill::redrawn);
        return true;
    }
    void Pass(double seconds) {
        const auto lock = board::Lock();
        (*this)->Advance(board::FromSeconds(seconds));
    }
};

}  // namespace orvista
