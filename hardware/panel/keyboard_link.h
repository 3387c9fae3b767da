#pragma once

// The link to the front panel's microcontroller: a UART for short binary messages, a reset line and a mode line.
// Its thread reads the messages and calls their handlers. A handler must not ask the keyboard anything: the answer
// would come through the thread that waits for it.

#include <cstdint>
#include <functional>
#include <span>

#include "registers/front_panel.h"

namespace orvista {

using tKbHandler = std::function<void(std::span<const std::uint8_t> payload)>;
void SetKbHandler(eKbMessage message, tKbHandler handler);  // before the link starts

// Puts the messages together. A byte that can't begin one is dropped, and so is the long block of I2C data when nobody
// asked for it: a garbled byte costs a message, not all that follow.
class cKbReceiver {
public:
    using tDispatch = std::function<void(eKbMessage, std::span<const std::uint8_t>)>;
    cKbReceiver(tDispatch dispatch, std::function<bool()> expectsBlock);
    void KbRxByte(std::uint8_t byte);
    void OnKbRxTimeout();  // 100 ms of silence: what was begun is given up
    bool IsCollecting() const { return mType != 0; }

private:
    tDispatch mDispatch;
    std::function<bool()> mExpectsBlock;
    std::uint8_t mType = 0;
    std::size_t mCount = 0;
    std::uint8_t mPayload[264];
};

void StartKeyboardLink();    // resets the keyboard and reads from it; doesn't wait until it is ready
void FinishKeyboardStart();  // waits for that and learns which keyboard it is
void StopKeyboardLink();

// The controller starts its boot loader, and nothing is sent to it but by who programs it (keyboard_firmware.h) until
// it runs its normal firmware again.
void SetKbUartMode();
void RestoreKbUart();
void ResetKeyboard();  // takes 230 ms, for which nobody waits here
// For service, one by one.
void SetKbSpeed(int bitsPerSecond);
enum class eKbLine { reset, mode };
void SetKbLine(eKbLine line, bool high);

bool IsKeyboardEnabled();  // false: it doesn't answer, or runs its boot loader
void SendKbMessage(std::span<const std::uint8_t> bytes);

// Sends a request and waits for its answer, while nobody else asks. The answer's handler tells that it is there.
bool AskKeyboard(std::span<const std::uint8_t> bytes);
void SignalKbAnswer();

// What the keyboard tells about itself; asked once, or anew with `refresh`.
int GetKbFirmwareVersion(bool refresh = false);  // 32 is 1.032; 255: no answer
eKeyboard GetKbBoardId(bool refresh = false);
int GetKbBoardRev(bool refresh = false);  // 4: unknown

void WriteKbControl(std::uint8_t value, std::uint8_t mask);
void SetKbControlBit(bool on);
void SetKbVersionCheck(bool on);

// I2C devices behind the keyboard: those of the probes, by channel behind a multiplexer. `device` is the write address.
struct tKbI2cPlace {
    int channel;
    std::uint8_t device;
    std::uint16_t offset;
    int offsetSize = 1;  // bytes
    bool selectMux = true;
};
bool I2cWrite(const tKbI2cPlace& place, std::span<const std::uint8_t> data);  // at most 16 bytes
bool I2cRead(const tKbI2cPlace& place, std::span<std::uint8_t> data);         // at most 256 bytes

}  // namespace orvista
