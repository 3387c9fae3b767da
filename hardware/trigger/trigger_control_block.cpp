#include "hardware/trigger/trigger_control_block.h"

#include <cmath>

#include "runtime/platform_profile.h"

namespace orvista {
namespace {

// holdoff_control
constexpr std::uint32_t endHoldoff = 1 << 1, enable = 1 << 2, longPulses = 1 << 3, restart = 1 << 5;

// trigMisc
constexpr std::uint32_t fromFpga = 1, inputBits = 7, inputFalls = 1 << 3, outputFalls = 1 << 9, outputBits = 7 << 10,
                        demoBits = 3u << 14;

// xtrig_qual_sel
constexpr std::uint32_t xtrigAndQualifier = 0xFF, xtrigDelay = 7 << 8, qualifierDelay = 7 << 11;

constexpr std::uint32_t SelectWord(eXtrig trigger, eQualifier qualifier) {
    return static_cast<std::uint32_t>(trigger) | static_cast<std::uint32_t>(qualifier) << 4;
}

constexpr void Replace(std::uint32_t& word, std::uint32_t mask, std::uint32_t value) {
    word = (word & ~mask) | (value & mask);
}

}  // namespace

void cHoskarTriggerControl::Init() {
    constexpr std::uint32_t holdoffMode = 1 << 5, chart = 2048, internalBus = 4;
    WriteReg(reg::holdoff_control, holdoffMode | longPulses);
    if (Hoskar().HasSlave()) {
        Hoskar().WriteRef(slaveAsic, reg::holdoff, 2);
        Hoskar().WriteRef(slaveAsic, reg::holdoffOfs, 0);
        for (const std::uint32_t step :
             {longPulses + 0u, longPulses | endHoldoff, longPulses + 0u, longPulses | enable})
            Hoskar().WriteRef(slaveAsic, reg::holdoff_control, step);
    }
    Hoskar().WriteRef(allAsics, reg::async_comp_control, 0);
    mMisc = 0;
    const std::uint32_t syncSpeed = PlatformProfile().bandwidthMHz < 1000 ? 1 : 2;
    mSelect = SelectWord(eXtrig::resourceC, eQualifier::always) | syncSpeed << 14;
    mRunt = noRunts;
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
    Replace(mSelect, xtrigAndQualifier | xtrigDelay | qualifierDelay,
            SelectWord(eXtrig::resourceC, eQualifier::always));
    mRunt = noRunts;
    SetAndQual(false);
    ChangeHoldoff(longPulses, longPulses);
}

void cHoskarTriggerControl::Write() {
    WriteReg(reg::trigMisc, mMisc);
    WriteReg(reg::xtrig_qual_sel, mSelect);
    WriteReg(reg::runtEnable, mRunt);
}

void cHoskarTriggerControl::Select(eXtrig trigger, eQualifier qualifier) {
    Replace(mSelect, xtrigAndQualifier, SelectWord(trigger, qualifier));
}

void cHoskarTriggerControl::SetXtrigDelay(int code) {
    Replace(mSelect, xtrigDelay, static_cast<std::uint32_t>(code) << 8);
}

void cHoskarTriggerControl::SetMiscInput(bool negativeSlope) {
    Replace(mMisc, inputBits | inputFalls, fromFpga | (negativeSlope ? inputFalls : 0));
}

void cHoskarTriggerControl::SetMiscOutput(eMiscOutput output, bool negativeSlope) {
    Replace(mMisc, outputBits | outputFalls,
            static_cast<std::uint32_t>(output) << 10 | (negativeSlope ? outputFalls : 0));
}

void cHoskarTriggerControl::SetAndQual(bool on) {
    WriteReg(reg::enableANDqual, on);
}

void cHoskarTriggerControl::AllowShortPulses() {
    ChangeHoldoff(longPulses, 0);
}

void cHoskarTriggerControl::SelectSerialTrigger(int bus) {
    const eXtrig trigger{static_cast<std::uint32_t>(eXtrig::serial1) + static_cast<std::uint32_t>(bus)};
    Select(trigger, eQualifier::always);
    Write();
    if (!Hoskar().HasSlave()) return;
    Hoskar().ChangeRef(slaveAsic, reg::xtrig_qual_sel, xtrigAndQualifier, SelectWord(trigger, eQualifier::always));
    Hoskar().ChangeRef(slaveAsic, reg::trigMisc, outputBits, static_cast<std::uint32_t>(eMiscOutput::xtrig) << 10);
}

void cHoskarTriggerControl::SetLogicTrigSel(eDemoSource source) {
    constexpr std::uint32_t modes[] = {0, 3, 1};
    Replace(mMisc, demoBits, modes[static_cast<int>(source)] << 14);
    Write();
}

void cHoskarTriggerControl::SetAutoTrigger(bool on) {
    const std::scoped_lock hold(mLock);
    mAuto = on;
    WriteAutoTrigger();
}

void cHoskarTriggerControl::ForceAutoTrigger(bool on) {
    const std::scoped_lock hold(mLock);
    mForceAuto = on;
    WriteAutoTrigger();
}

void cHoskarTriggerControl::WriteAutoTrigger() {
    Hoskar().WriteRef(allAsics, reg::auto_trigger, mAuto || mForceAuto);
}

void cHoskarTriggerControl::ChangeHoldoff(std::uint32_t mask, std::uint32_t value) {
    const std::scoped_lock hold(mLock);
    Hoskar().ChangeRef(masterAsic, reg::holdoff_control, mask, value);
}

void cHoskarTriggerControl::SwitchTrigger(bool on) {
    ChangeHoldoff(enable, on ? enable : 0);
}

void cHoskarTriggerControl::Rearm() {
    const std::scoped_lock hold(mLock);
    const std::uint32_t rest = Hoskar().ReadRef(masterAsic, reg::holdoff_control) & ~(endHoldoff | enable | restart);
    for (const std::uint32_t step : {rest, rest | endHoldoff, rest, rest | enable})
        WriteReg(reg::holdoff_control, step);
}

// Each holdoff lasts a little differently, so that the trigger doesn't fall into step with the signal.
void cHoskarTriggerControl::SetHoldoff(double seconds) {
    constexpr double perSecond = 2e8, latency = 30e-9, spread = 0.005;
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
