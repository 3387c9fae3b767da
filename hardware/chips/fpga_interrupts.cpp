/*
 * Passes the FPGA's one interrupt line on to a handler for each source. FpgaInterruptEntry reads
 * the status, the dispatcher finds the handler in its table, and the handler's Service posts a key
 * event or calls one of the InterruptActions. Most sources are turned off in their own service and
 * have to be enabled again from elsewhere; turning a handler on or off clears its latched bits and
 * changes its part of the shared mask. The table has a lock, which is never held while a handler
 * runs.
 */
#include "hardware/chips/fpga_interrupts.h"

#include <utility>

#include "hardware/chips/asic_access.h"
#include "hardware/chips/fpga.h"
#include "registers/front_panel.h"
#include "registers/interrupts.h"
#include "runtime/debug_output.h"
#include "runtime/hooks/hooks.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

using namespace reg::fpga;

class cPllInterrupt : public cPellinFpgaInterrupt {
public:
    cPllInterrupt() : cPellinFpgaInterrupt(reg::InterruptMask(reg::pllBit)) {}
    void Service() override {
        // The latch comes back as long as the loop is unlocked, so leaving this on would raise the
        // interrupt again and again.
        Enable(false);
        hooks::postKey(EVT_PLL);
    }
};

class cFunctionGenInterrupt : public cPellinFpgaInterrupt {
public:
    cFunctionGenInterrupt() : cPellinFpgaInterrupt(reg::InterruptMask(reg::generatorOverloadBit)) {}
    void Service() override {
        Enable(false);
        hooks::postKey(EVT_WAVEGEN_OVERLOAD);
    }
};

class cProbePowerInterrupt : public cPellinFpgaInterrupt {
public:
    cProbePowerInterrupt() : cPellinFpgaInterrupt(reg::InterruptMask(reg::probePowerBit)) {}
    // The registers are printed before the shut-off changes them. ProbePowerShutOff goes back
    // through the dispatcher to disable this very handler, which works because services run
    // without the dispatcher's lock.
    void Service() override {
        DebugPrintf("ProbeInterruptHandler\n");
        DebugPrintf("  Probe Power: 0x%x\n", Fpga().ReadReg(probe_power));
        DebugPrintf("  Int. Mask  : 0x%x\n", Fpga().ReadReg(interrupt_mask));
        DebugPrintf("  Int. Status: 0x%x\n", Fpga().ReadReg(interrupt_status));
        DebugPrintf("  Int. Immed.: 0x%x\n", Fpga().ReadReg(immediate_status));
        Fpga().ProbePowerShutOff();
        hooks::postKey(EVT_PROBE_POWER);
    }
};

// Stays on: another input may be overloaded next.
class cChanOvlInterrupt : public cPellinFpgaInterrupt {
public:
    cChanOvlInterrupt() : cPellinFpgaInterrupt(reg::channelOverloads) {}
    void Service() override {
        const std::uint32_t status = Fpga().ReadReg(interrupt_status);
        for (int channel = 0; channel < PlatformProfile().analogChannels; ++channel) {
            // One bit per channel, upwards from firstOverloadBit, and the key events run in the
            // same order. Several inputs can be served in one call; bits of channels that the
            // model lacks are passed over.
            if (!(status >> (reg::firstOverloadBit + channel) & 1)) continue;
            InterruptActions().switchToOneMegohm(eChanId::ch1 + channel);
            hooks::postKey(EVT_CH1OVERLOAD + channel);
        }
    }
};

class cCalProtectInetrrupt : public cPellinFpgaInterrupt {
public:
    cCalProtectInetrrupt() : cPellinFpgaInterrupt(0x0010) {}
    void Service() override {
        Enable(false);
        InterruptActions().calibrationButton();
    }
};

// Writes back exactly the bits it read, so an event that arrives during the services stays active
// for the next interrupt.
void ServiceAsicInterrupt() {
    const std::uint32_t active = Hoskar().ReadRef(masterAsic, reg::interrupt_active);
    if (active & 0x40) Interrupts().DispatchHandler(eInterrupt::asicBit6);
    if (active & 0x20) Interrupts().DispatchHandler(eInterrupt::asicBit5);
    Hoskar().WriteRef(masterAsic, reg::interrupt_clear, active);
}

}  // namespace

// Clearing comes before the mask is opened, so an event latched while the source was off doesn't
// interrupt at once. The mask is shared by all handlers, hence ChangeReg with its lock.
void cPellinFpgaInterrupt::Enable(bool on) {
    ClearPending();
    Fpga().ChangeReg(interrupt_mask, mSourceBits, on ? mSourceBits : 0);
}

void cPellinFpgaInterrupt::ClearPending() {
    Fpga().WriteReg(interrupt_status, mSourceBits);
}

// The first handler for a number stays; a second one is destroyed. Registering again after another
// Init therefore changes nothing.
void cInterruptDispatcher::RegisterHandler(eInterrupt number, std::unique_ptr<cInterrupt> handler) {
    const std::scoped_lock lock(mLock);
    if (number < eInterrupt::all && !mHandlers[static_cast<int>(number)])
        mHandlers[static_cast<int>(number)] = std::move(handler);
}

// Handlers are called without the lock: a service may turn itself off or wait for the hardware.
template <class Do>
void cInterruptDispatcher::ForHandlers(eInterrupt number, Do act) {
    // The copies share ownership, so a handler that Release takes out of the table meanwhile lives
    // until its call is over.
    std::array<std::shared_ptr<cInterrupt>, 16> chosen;
    {
        const std::scoped_lock lock(mLock);
        for (int i = 0; i < 16; ++i)
            if (number == eInterrupt::all || static_cast<int>(number) == i) chosen[i] = mHandlers[i];
    }
    for (const auto& handler : chosen)
        if (handler) act(*handler);
}

void cInterruptDispatcher::CallIndexedHandlers(eInterrupt number, bool enable) {
    ForHandlers(number, [enable](cInterrupt& handler) { handler.Enable(enable); });
}

void cInterruptDispatcher::ClearPendingHandlers(eInterrupt number) {
    ForHandlers(number, [](cInterrupt& handler) { handler.ClearPending(); });
}

void cInterruptDispatcher::DispatchHandler(eInterrupt number) {
    // Unlike enabling and clearing, service is for one number at a time: "all" is ignored, and so
    // is a number without a handler.
    if (number < eInterrupt::all) ForHandlers(number, [](cInterrupt& handler) { handler.Service(); });
}

void cInterruptDispatcher::Release() {
    // Sources are masked while their handlers still exist. This call takes the lock itself, so it
    // has to stand before the lock below.
    CallIndexedHandlers(eInterrupt::all, false);
    const std::scoped_lock lock(mLock);
    mHandlers = {};
}

cInterruptDispatcher& Interrupts() {
    static cInterruptDispatcher dispatcher;
    return dispatcher;
}

tInterruptActions& InterruptActions() {
    static tInterruptActions actions;
    return actions;
}

void RegisterFpgaInterrupts(bool watchPll) {
    // Without a PLL to watch, its slot stays empty and dispatching to it does nothing.
    if (watchPll) Interrupts().RegisterHandler(eInterrupt::pll, std::make_unique<cPllInterrupt>());
    Interrupts().RegisterHandler(eInterrupt::channelOverload, std::make_unique<cChanOvlInterrupt>());
    Interrupts().RegisterHandler(eInterrupt::probePower, std::make_unique<cProbePowerInterrupt>());
    Interrupts().RegisterHandler(eInterrupt::functionGenerator, std::make_unique<cFunctionGenInterrupt>());
    Interrupts().RegisterHandler(eInterrupt::calProtect, std::make_unique<cCalProtectInetrrupt>());
}

// The lower half of the status holds the latched bits that the mask lets through; 0 means there is
// nothing to serve. Several sources can be served in one pass: 0x000c runs the PLL's handler and
// then the probe power's, and 0x000c is written back at the end.
void FpgaInterruptEntry() {
    const std::uint32_t status = Fpga().ReadReg(interrupt_status) & 0xffff;
    if (status == 0) return;
    if (status & 0x0001) Interrupts().DispatchHandler(eInterrupt::functionGenerator);
    if (status & 0x0004) Interrupts().DispatchHandler(eInterrupt::pll);
    if (status & 0x0008) Interrupts().DispatchHandler(eInterrupt::probePower);
    if (status & reg::channelOverloads) Interrupts().DispatchHandler(eInterrupt::channelOverload);
    if (status & 0x0002) ServiceAsicInterrupt();
    if (status & 0x0010) Interrupts().DispatchHandler(eInterrupt::calProtect);
    // Only what was served: an overload that came meanwhile still has to disconnect its input.
    Fpga().WriteReg(interrupt_status, status);
}

}  // namespace orvista
