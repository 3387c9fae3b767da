/*
 * Selects the trigger and its qualifier and runs the holdoff, the trigger switch and the automatic
 * trigger. The selection, misc and runt words are collected in memory and reach the master ASIC in
 * Write, while the holdoff, the AND qualifier and the automatic trigger act at once. After Init,
 * changes to holdoff_control are made under mLock, so that a setting and an acquisition thread
 * can't undo each other's bits.
 */
#include "hardware/trigger/trigger_control_block.h"

#include <cmath>

#include "runtime/platform_profile.h"

namespace orvista {

using namespace reg;

namespace {

constexpr std::uint32_t selectBits = xtrigSelect.Mask() | qualifierSelect.Mask();

constexpr std::uint32_t SelectWord(eXtrig trigger, eQualifier qualifier) {
    return xtrigSelect(trigger) | qualifierSelect(qualifier);
}

}  // namespace

// Replaces the base version because the sync speed is chosen here alone; SetDefaults just carries
// it over.
void cHoskarTriggerControl::Init() {
    constexpr std::uint32_t chart = 2048, internalBus = 4;
    WriteReg(reg::holdoff_control, holdoffRestart | longPulsesOnly);
    if (Hoskar().HasSlave()) {
        Hoskar().WriteRef(slaveAsic, reg::holdoff, 2);
        Hoskar().WriteRef(slaveAsic, reg::holdoffOfs, 0);
        // The slave's holdoff goes through the same pulse of holdoffEnd as in Rearm and then stays
        // switched on.
        for (const std::uint32_t step :
             {longPulsesOnly + 0u, longPulsesOnly | holdoffEnd, longPulsesOnly + 0u, longPulsesOnly | triggerOn})
            Hoskar().WriteRef(slaveAsic, reg::holdoff_control, step);
    }
    Hoskar().WriteRef(allAsics, reg::async_comp_control, 0);
    mMisc = 0;
    const std::uint32_t syncSpeed = PlatformProfile().bandwidthMHz < 1000 ? 1 : 2;
    mSelect = SelectWord(eXtrig::resourceC, eQualifier::always) | triggerSyncSpeed(syncSpeed);
    mRunt = 0;
    Write();
    SetAutoTrigger(false);
    Hoskar().WriteRef(allAsics, reg::internBus_control, internalBus);
    SetAndQual(false);
    Hoskar().WriteRef(allAsics, reg::multiChip_cntrl, 0);
    for (const reg::Asic id : {reg::fiDlyCnt, reg::delayFIgates, reg::fiStlCnt}) WriteReg(id, 0);
    Hoskar().WriteRef(allAsics, reg::chartModeCntl, chart);
    SetHoldoff(60e-9);
    Rearm();
}

void cHoskarTriggerControl::SetDefaults() {
    // Keeps the sync speed but drops the xtrig delay, which Select would leave alone. The misc
    // word isn't reset either.
    mSelect = (mSelect & triggerSyncSpeed.Mask()) | SelectWord(eXtrig::resourceC, eQualifier::always);
    mRunt = 0;
    // This and the holdoff change reach the hardware before Write, so the driver stops the trigger
    // first.
    SetAndQual(false);
    ChangeHoldoff(longPulsesOnly, longPulsesOnly);
}

void cHoskarTriggerControl::Write() {
    WriteReg(reg::trigMisc, mMisc);
    WriteReg(reg::xtrig_qual_sel, mSelect);
    WriteReg(reg::runtEnable, mRunt);
}

void cHoskarTriggerControl::Select(eXtrig trigger, eQualifier qualifier) {
    mSelect = (mSelect & ~selectBits) | SelectWord(trigger, qualifier);
}

void cHoskarTriggerControl::SetXtrigDelay(int code) {
    mSelect = Replace(mSelect, xtrigDelay, static_cast<std::uint32_t>(code));
}

void cHoskarTriggerControl::SetMiscInput(bool negativeSlope) {
    // The slope bit is cleared first, or a falling slope from an earlier mode would remain.
    mMisc = Replace(mMisc & ~miscInputFalls, miscInput, miscFromFpga) | (negativeSlope ? miscInputFalls : 0);
}

void cHoskarTriggerControl::SetSerialInput() {
    mMisc = Replace(mMisc & ~miscInputFalls, miscInput, miscFromDecoders);
}

void cHoskarTriggerControl::SetAndQual(bool on) {
    WriteReg(reg::enableANDqual, on);
}

void cHoskarTriggerControl::AllowShortPulses() {
    ChangeHoldoff(longPulsesOnly, 0);
}

void cHoskarTriggerControl::SelectSerialTrigger(int bus) {
    // Buses count from 0, so bus 0 gives serial1.
    const eXtrig trigger{static_cast<std::uint32_t>(eXtrig::serial1) + static_cast<std::uint32_t>(bus)};
    Select(trigger, eQualifier::always);
    // Writes by itself, since the driver calls this after the blocks have been written. The
    // slave's registers are changed by field, as their other bits aren't kept here.
    Write();
    if (!Hoskar().HasSlave()) return;
    Hoskar().ChangeRef(slaveAsic, reg::xtrig_qual_sel, selectBits, SelectWord(trigger, eQualifier::always));
    Hoskar().ChangeRef(slaveAsic, reg::trigMisc, miscOutput.Mask(), miscOutput(eMiscOutput::xtrig));
}

void cHoskarTriggerControl::SetAutoTrigger(bool on) {
    const std::scoped_lock hold(mLock);
    Hoskar().WriteRef(allAsics, reg::auto_trigger, on);
}

void cHoskarTriggerControl::ChangeHoldoff(std::uint32_t mask, std::uint32_t value) {
    const std::scoped_lock hold(mLock);
    Hoskar().ChangeRef(masterAsic, reg::holdoff_control, mask, value);
}

void cHoskarTriggerControl::SwitchTrigger(bool on) {
    ChangeHoldoff(triggerOn, on ? triggerOn : 0);
}

void cHoskarTriggerControl::Rearm() {
    // The lock spans the read and all four writes. ChangeHoldoff can't be used inside, because it
    // would take the same non-recursive mutex again.
    const std::scoped_lock hold(mLock);
    const std::uint32_t rest =
        Hoskar().ReadRef(masterAsic, reg::holdoff_control) & ~(holdoffEnd | triggerOn | holdoffRestart);
    // holdoffEnd goes low, high and low again to end a running holdoff, and only then is the
    // trigger switched on.
    for (const std::uint32_t step : {rest, rest | holdoffEnd, rest, rest | triggerOn})
        WriteReg(reg::holdoff_control, step);
}

// Each holdoff lasts a little differently, so that the trigger doesn't fall into step with the signal.
void cHoskarTriggerControl::SetHoldoff(double seconds) {
    // Counts are 5 ns long. For 1 ms the offset is 5 us, or 1000 counts, and the base is 1 ms -
    // 2.5 us - 30 ns, or 199494 counts, so the spread lies evenly around the wanted time.
    constexpr double perSecond = 2e8, latency = 30e-9, spread = 0.005;
    // Rounds to the nearest count. Times below the latency would turn negative, which must not be
    // cast to unsigned, so they become 0.
    const auto count = [](double time) { return static_cast<std::uint32_t>(std::max(time * perSecond + 0.5, 0.0)); };
    const std::uint32_t base = count(seconds - seconds * spread / 2 - latency), offset = count(seconds * spread);
    const std::scoped_lock hold(mLock);
    // The larger part first: between the two writes the holdoff is never too short.
    const bool longer = mHoldoff < seconds;
    if (longer) WriteReg(reg::holdoff, base);
    WriteReg(reg::holdoffOfs, offset);
    if (!longer) WriteReg(reg::holdoff, base);
    mHoldoff = seconds;
}

}  // namespace orvista
