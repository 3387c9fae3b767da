#pragma once

// The board has one interrupt line. Each source behind it has a handler under a number; a handler reports with a key
// message and leaves the work to the user-interface thread.

#include <array>
#include <cstdint>
#include <functional>
#include <memory>

#include "controls/signal_sources.h"
#include "runtime/os_sync.h"

namespace orvista {

enum class eInterrupt : int {
    pll = 1,
    asicBit6 = 2,  // of the acquisition ASIC's own interrupts
    asicBit5 = 3,
    probePower = 10,
    channelOverload = 13,
    functionGenerator = 14,
    calProtect = 15,
    all = 16,
};

class cInterrupt {
public:
    virtual ~cInterrupt() = default;
    virtual void Enable(bool on) = 0;
    virtual void ClearPending() = 0;
    virtual void Service() = 0;
};

// A handler of some bits of interrupt_mask and interrupt_status.
class cPellinFpgaInterrupt : public cInterrupt {
public:
    explicit cPellinFpgaInterrupt(std::uint32_t sourceBits) : mSourceBits(sourceBits) {}
    void Enable(bool on) override;
    void ClearPending() override;

private:
    const std::uint32_t mSourceBits;
};

class cInterruptDispatcher {
public:
    void RegisterHandler(eInterrupt number, std::unique_ptr<cInterrupt> handler);  // an entry that is taken stays
    void CallIndexedHandlers(eInterrupt number, bool enable);
    void ClearPendingHandlers(eInterrupt number);
    void DispatchHandler(eInterrupt number);
    void Release();  // turns every handler off

private:
    template <class Do>
    void ForHandlers(eInterrupt number, Do act);

    Os::cLock mLock{"cInterruptDispatcher"};
    std::array<std::shared_ptr<cInterrupt>, 16> mHandlers;
};

cInterruptDispatcher& Interrupts();

void RegisterFpgaInterrupts(bool watchPll);
void FpgaInterruptEntry();  // what the interrupt line calls

// What interrupts ask of objects beside and above. Their owners fill these before they enable the handlers.
struct tInterruptActions {
    std::function<void(eChanId)> switchToOneMegohm = [](eChanId) {};  // saves an overloaded 50 ohm input
    std::function<void()> calibrationButton = [] {};                  // at the rear: opens a sealed calibration
};
tInterruptActions& InterruptActions();

}  // namespace orvista
