/*
 * Takes the trigger blocks from one set-up to the next. Apply masks the sources, stops the
 * trigger, resets the blocks, lets the mode fill them, writes them, enables the inputs they use
 * and starts again. Serial modes and the switched-off trigger leave that path early. The kept
 * set-up serves to apply it anew and to find the slope by which each channel triggers, and the
 * reported source and delays are what Lateness adds up.
 */
#include "hardware/trigger/trigger_driver.h"

#include "hardware/frontend/calibration_factors.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/frontend/trigger_source_table.h"
#include "hardware/meters/frequency_counter.h"
#include "hardware/setup/change_records.h"
#include "hardware/trigger/derived_setups.h"
#include "hardware/trigger/trigger_interpolator.h"
#include "runtime/services.h"

namespace orvista {
namespace {

const cServiceEntry service({
    .place = eService::hardware,
    .name = "trigger",
    .after = "front end",
    .start =
        [](std::string&) {
            TrigDriver().Init();
            TrigInterp().Configure();
            return true;
        },
    .stop = [] { CounterDriver().Stop(); },
});

bool IsSerial(eTrigMode mode) {
    // Relies on the four serial modes being neighbours in the enumeration.
    return mode >= eTrigMode::serial1 && mode <= eTrigMode::serial4;
}

}  // namespace

cHoskarTrigDriver& TrigDriver() {
    static cHoskarTrigDriver driver;
    return driver;
}

void cHoskarTrigDriver::Init() {
    TrigSources().Reset();
    for (cHoskarTrigBlock* block : Blocks()) block->Init();
    Hoskar().WriteRef(allAsics, reg::trigPortIO, 3);
    Hoskar().WriteRef(allAsics, reg::zt_acq_enable, 0);
    Hoskar().WriteRef(allAsics, reg::zt_src_chip, 1);
}

void cHoskarTrigDriver::Apply() {
    // Passes a copy, because the other Apply overwrites mSetup while it still uses its argument.
    Apply(tTrigSetup(mSetup));
}

void cHoskarTrigDriver::Apply(const tTrigSetup& wanted) {
    // Marked before the early returns, so that serial modes and off are noticed, too.
    DvrChanges().trigger.Mark(eChange::trigger);
    if (wanted.mode != eTrigMode::tv) mTv.Park();
    if (IsSerial(wanted.mode)) {  // the decoder's driver does the rest, and may have done so already
        // Just the flag changes here; the rest of mSetup waits for SelectSerialTrigger or a
        // decoder's own set-up.
        mSetup.serialTrig = true;
        return;
    }
    if (wanted.mode == eTrigMode::off) return TurnOff(wanted.edgeSrc);

    mSetup = DeriveSetup(wanted);
    TrigSources().MaskTrigSources(eTrigUser::mainTrigger);
    // Registers change one by one from here on, and a half-written set-up must not trigger.
    // SetDefaults already touches the hardware in the control block, so it has to come later than
    // this.
    DisableTrigger();
    for (cHoskarTrigBlock* block : Blocks()) block->SetDefaults();
    ProgramMode(mSetup);
    for (cHoskarTrigBlock* block : Blocks()) block->Write();
    // Known only after ProgramMode has filled the edge and pattern blocks.
    TrigSources().UseInputs(eTrigUser::mainTrigger, mEdges.UsedInputs() | mPatterns.UsedInputs());
    TrigSources().WriteTrigSources();
    CentreLevels();
    EnableTrigger();
}

void cHoskarTrigDriver::SelectSerialTrigger(std::optional<int> bus) {
    mSetup = {};
    // Stands for every bus. SourceSlope has no slope for serial modes, so CentreLevels takes the
    // channels back to uncentred levels.
    mSetup.mode = eTrigMode::serial1;
    mSetup.serialTrig = true;
    TrigSources().MaskTrigSources(eTrigUser::mainTrigger);
    DisableTrigger();
    for (cHoskarTrigBlock* block : Blocks()) block->SetDefaults();
    if (!bus) {
        // Without a bus the choice is kept in the control block and goes out with Write; with one,
        // SelectSerialTrigger writes on its own afterwards.
        mControl.Select(eXtrig::misc, eQualifier::always);
        mControl.SetSerialInput();
    }
    for (cHoskarTrigBlock* block : Blocks()) block->Write();
    if (bus) mControl.SelectSerialTrigger(*bus);
    TrigSources().WriteTrigSources();
    CentreLevels();
    EnableTrigger();
}

// Acquisitions come by themselves then. Pattern detector 1 goes on telling whether the source is above its level.
void cHoskarTrigDriver::TurnOff(eChanId source) {
    mSetup.serialTrig = false;
    // Every input stays connected, so that detector 1 can watch whichever source is asked for.
    TrigSources().UseInputs(eTrigUser::mainTrigger, kAllInputs);
    TrigSources().WriteTrigSources();
    mPatterns.SetDetectorSource(1, source, eSlope::positive);
    mPatterns.Write();
    ReportTrigDelay(eChanId::ch1, {});
}

void cHoskarTrigDriver::EnableTrigger() {
    mControl.SwitchTrigger(true);
    mSequence.RunOn();
}

void cHoskarTrigDriver::DisableTrigger() {
    mControl.SwitchTrigger(false);
    mSequence.RunOff();
}

void cHoskarTrigDriver::ForceTrigger() {
    // The register is left at 2, so the next call has to pass through 0 to make a step again.
    for (const std::uint32_t step : {0u, 2u}) Hoskar().WriteRef(masterAsic, reg::forceTrigReg, step);
}

tTrigStatus cHoskarTrigDriver::ReadTrigStatus(bool latched) const {
    const std::uint32_t status = Hoskar().ReadRef(masterAsic, latched ? reg::tb_status : reg::tb_status_nd);
    return {(status & reg::statusTriggered) != 0, (status & reg::statusArmed) != 0,
            reg::triggerState.Of(status) == reg::waitsForTrigger};
}

bool cHoskarTrigDriver::IsFired() const {
    // The status bit tells that pattern 1 is false, hence the comparison with 0.
    return (Hoskar().ReadRef(masterAsic, reg::tb_status) & reg::statusPattern1False) == 0;
}

void cHoskarTrigDriver::ReportTrigDelay(eChanId source, tTrigDelay delay, double programmed) {
    // Compared in ticks, so that differences too small to matter don't mark a new skew.
    const tTicks ticks = ToTicks(programmed);
    if (source == mSource && delay == mDelay && ticks == mProgrammed) return;
    mSource = source;
    mDelay = delay;
    mProgrammed = ticks;
    DvrChanges().acquisition.Mark(eChange::skew);
    DvrChanges().trigger.Mark(eChange::skew);
}

tTicks cHoskarTrigDriver::Lateness() const {
    // Sources other than channels have no skew of their own. A skew of 100 ticks, a found delay of
    // 30 and a programmed one of 500 make 570.
    const tTicks skew = kAnalogSources.IsMember(mSource) ? FrameCal().skew[Number(mSource)] : 0;
    return skew - mDelay.found + mProgrammed;
}

void cHoskarTrigDriver::CentreLevels() const {
    for (const eChanId channel : kAnalogSources) {
        tChanFrontEnd& input = ChanFrontEnd(channel);
        const std::optional<eSlope> slope = SourceSlope(channel);
        // A level is set again only if the slope differs from last time. No slope means that the
        // mode doesn't trigger by one particular edge of this channel.
        if (input.mTrigSlope == slope) continue;
        input.mTrigSlope = slope;
        SetChanTrigLevel(input);
    }
}

}  // namespace orvista
