/*
 * Carries the talk with the keyboard's controller over the UART. One thread puts the received
 * bytes together into messages and calls their handlers; those for answers store the data in tLink
 * and then signal an event, on which the asking thread waits. The event and the data are shared by
 * all questions, so a semaphore lets only one be open at a time. StartKeyboardLink must come
 * before FinishKeyboardStart, which needs the running thread to ask for the version. For an
 * update, SetKbUartMode stops the thread and RestoreKbUart starts it again.
 */
#include "hardware/panel/keyboard_link.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <vector>

#include "board/bus.h"
#include "hardware/panel/keyboard_errors.h"
#include "hardware/panel/keyboard_firmware.h"
#include "hardware/panel/panel_keys.h"
#include "hardware/screen/display_controller.h"
#include "registers/probe_devices.h"
#include "runtime/clocks.h"
#include "runtime/debug_output.h"
#include "runtime/error_log.h"
#include "runtime/os_sync.h"
#include "runtime/os_threads.h"
#include "runtime/platform_profile.h"
#include "runtime/scope_manager.h"
#include "runtime/services.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;

// Both also mean "ask again" to the functions that return the stored values.
constexpr int noVersion = 255, unknownRevision = 4;
constexpr int speedOfNormalFirmware = 115200;
constexpr int modeLine = 4;
// One more than the last channel, 3.
constexpr int muxOff = 4;

struct tLink {
    std::array<tKbHandler, std::size(kbMessageLength)> handlers;
    Os::cThread thread{"tKeyboard"};
    Os::cSemaphore request{"keyboard request", 1};  // one at a time, until its answer is there
    // While isLoading is set, SendKbMessage writes nothing, so no request gets between the boot
    // loader's commands.
    std::atomic<bool> enabled = false, isLoading = false;

    // Answers: written by the link's thread before it signals that they are there.
    std::atomic<int> version = noVersion;
    std::atomic<eKeyboard> board = eKeyboard::unknown;
    std::atomic<int> revision = unknownRevision;
    // fetchesBlock is true only while ReadI2c waits for the block, and lets the receiver accept
    // one.
    std::atomic<bool> i2cDone = false, fetchesBlock = false;
    std::array<std::uint8_t, 256> i2cData{};
};

tLink& Link() {
    static tLink link;
    return link;
}

// --- What the keyboard sends

void OnBoardInfo(std::span<const std::uint8_t> payload) {
    DebugPrintf("Keyboard Info: Board id %d, Board rev %d\n", payload[0], payload[1]);
    const auto id = static_cast<eKeyboard>(payload[0]);
    const bool known = id == eKeyboard::tarnik || id == eKeyboard::braskPerformance || id == eKeyboard::braskEntry;
    Link().board = known ? id : eKeyboard::unknown;
    // Revisions from 4 on count as unknown: 7 is stored as 4. Board and revision are both stored
    // before the signal, so one answer serves GetKbBoardId and GetKbBoardRev.
    Link().revision = std::min<int>(payload[1], unknownRevision);
    SignalKbAnswer();
}

void HandleOwnMessages() {
    SetKbHandler(eKbMessage::keyRow, OnKeyRowMsg);
    SetKbHandler(eKbMessage::knobStep, OnKnobMsg);
    SetKbHandler(eKbMessage::firmwareVersion, [](std::span<const std::uint8_t> payload) {
        Link().version = payload[0];
        SignalKbAnswer();
    });
    SetKbHandler(eKbMessage::boardInfo, OnBoardInfo);
    SetKbHandler(eKbMessage::errorReport, ReportKeyboardError);
    SetKbHandler(eKbMessage::lampRefresh, [](std::span<const std::uint8_t>) {
        if (ScopeMgr().IsUserInterfaceReady()) ResendLedGroups();
    });
    SetKbHandler(eKbMessage::i2cData, [](std::span<const std::uint8_t> payload) {
        // Copies the whole 256 bytes, however few were wanted; the payload must be that long.
        std::copy_n(payload.begin(), Link().i2cData.size(), Link().i2cData.begin());
        SignalKbAnswer();
    });
    SetKbHandler(eKbMessage::i2cResult, [](std::span<const std::uint8_t> payload) {
        Link().i2cDone = payload[0] == 1;
        SignalKbAnswer();
    });
}

// Handlers run on the link's thread. One that asked the keyboard and waited would hold up the very
// thread that has to bring the answer, until the time is over.
void DispatchKbMessage(eKbMessage message, std::span<const std::uint8_t> payload) {
    const tKbHandler& handler = Link().handlers[static_cast<int>(message)];
    if (handler) handler(payload);
}

void ReadKeyboard() {
    constexpr int silenceMs = 100;
    // Made anew at each start of the thread, so no half message is left from before a reset.
    cKbReceiver receiver(DispatchKbMessage, [] { return Link().fetchesBlock.load(); });
    std::uint8_t block[32];
    while (!Os::StopRequested()) {
        const std::size_t count = board::UartRead(block, silenceMs);
        // A silence ends a message that is incomplete. It is also the longest that a quiet line
        // delays the look at a stop request.
        if (count == 0) {
            receiver.OnKbRxTimeout();
            if (Os::StopRequested()) return;
            Os::YieldCpu();
        }
        for (const std::uint8_t byte : std::span(block, count)) receiver.KbRxByte(byte);
    }
}

// --- What it is asked

bool AwaitAnswer() {
    // The event doesn't tell which answer came, so callers judge by the stored data.
    if (Os::WaitForEvent(Os::eEvent::keyboardAnswer, 1000ms)) return true;
    DebugPrintf("WaitForKeyboardEvent FAILED\n");
    return false;
}

// Sends a request and waits for its answer, while nobody else asks.
bool Ask(std::span<const std::uint8_t> bytes) {
    // Reset before sending: afterwards it could wipe out a quick answer, and without it a late
    // answer to an earlier request would end this wait. The caller must hold Link().request.
    Os::ResetEvent(Os::eEvent::keyboardAnswer);
    SendKbMessage(bytes);
    return AwaitAnswer();
}
bool Ask(eKbCommand command) {
    const std::uint8_t byte = command;
    // Takes the semaphore itself, so it mustn't be called by someone who holds it already.
    return AskKeyboard({&byte, 1});
}

bool TransferI2c(std::span<const std::uint8_t> command) {
    // Cleared first, so that the success of an earlier transfer can't count for this one.
    Link().i2cDone = false;
    return Ask(command) && Link().i2cDone;
}

bool WriteI2c(std::uint8_t device, std::uint16_t offset, int offsetSize, std::span<const std::uint8_t> data) {
    // Always 22 bytes: four of head, room for 16 of data, then the two sizes. More data would run
    // into the sizes; I2cWrite refuses it. A one-byte offset 0x12 goes as 0, 0x12.
    std::array<std::uint8_t, 22> command{kbWriteI2c, device, static_cast<std::uint8_t>(offset >> 8),
                                         static_cast<std::uint8_t>(offset)};
    if (offsetSize == 1) command[2] = 0;
    std::copy(data.begin(), data.end(), command.begin() + 4);
    command[20] = static_cast<std::uint8_t>(offsetSize);
    command[21] = static_cast<std::uint8_t>(data.size());
    return TransferI2c(command);
}

// The offset's first byte comes first here, also when it is the only one.
bool ReadI2c(const tKbI2cPlace& place, std::span<std::uint8_t> data) {
    const bool isLong = place.offsetSize == 2;
    // The count goes as one less, so that 256 fits into a byte as 255. No data at all would also
    // become 255, which is why I2cRead refuses it. A one-byte offset 0x12 goes as 0x12, 0 and a
    // long one 0x1234 as 0x12, 0x34.
    const std::uint8_t command[] = {kbReadI2c,
                                    place.device,
                                    static_cast<std::uint8_t>(isLong ? place.offset >> 8 : place.offset),
                                    static_cast<std::uint8_t>(isLong ? place.offset : 0),
                                    static_cast<std::uint8_t>(data.size() - 1),
                                    static_cast<std::uint8_t>(place.offsetSize)};
    // The first request has the controller read the device and tell the result; the second fetches
    // what it has read.
    if (!TransferI2c(command)) return false;
    const std::uint8_t fetch = kbFetchI2cData;
    // Set before the question, because the block may come at once.
    Link().fetchesBlock = true;
    const bool fetched = Ask({&fetch, 1});
    Link().fetchesBlock = false;
    if (!fetched) return false;
    std::copy_n(Link().i2cData.begin(), data.size(), data.begin());
    return true;
}

// Channel n for n below 4, none for muxOff.
bool SelectI2cMuxChannel(int n) {
    // The mask travels as a one-byte offset without data. Channel 2 gives 1 << 2 = 4, muxOff gives
    // 0.
    const bool done = WriteI2c(reg::probe::multiplexer, n < muxOff ? 1 << n : 0, 1, {});
    if (!done && n == muxOff) DebugPrintf("The probe multiplexer can't be switched off.\n");
    return done;
}

template <class Transfer>
bool ThroughMux(const tKbI2cPlace& place, Transfer transfer) {
    // Held from the selection to the switching off, so that nobody else can change the channel in
    // between.
    const Os::cSemaphoreGuard request(Link().request, 5s);
    if (!request || (place.selectMux && !SelectI2cMuxChannel(place.channel))) return false;
    const bool done = transfer();
    // Also after a failed transfer. Whether this works doesn't change the result.
    if (place.selectMux) SelectI2cMuxChannel(muxOff);
    return done;
}

// --- Start

cDeadline& ReadyAt() {
    // When the keyboard can be spoken to after its last reset. PulseReset only sets the time; who
    // needs the keyboard sleeps for what is left of it.
    static cDeadline ready(0ms);
    return ready;
}

int ResetLine() {
    return PlatformProfile().platform == ePlatform::tarnik ? 3 : 1;
}

void PulseReset() {
    // The mode line must have its level before this, as it chooses between firmware and boot
    // loader. Old input is dropped while the controller is held in reset, so nothing from before
    // it is read later.
    board::SetGpio(ResetLine(), false);
    Os::Sleep(10ms);
    std::uint8_t stale[64];
    while (board::UartRead(stale, 0) > 0) {
    }
    board::SetGpio(ResetLine(), true);
    ReadyAt() = cDeadline(230ms);
}

bool CheckKbFirmwareVersion() {
    int version = GetKbFirmwareVersion();
    // No answer: one reset and a second try. The version is still noVersion, so the call asks
    // again. A keyboard that answers with another version isn't reset here.
    if (version == noVersion) {
        ResetKeyboard();
        Os::Sleep(ReadyAt().Left());
        version = GetKbFirmwareVersion();
    }
    if (version == kbImageVersion) {
        DebugPrintf("Keyboard firmware version %d... ok\n", version);
        return true;
    }
    DebugPrintf("Keyboard firmware version mismatch, %d (binary) vs %d (keyboard)\n", kbImageVersion, version);
    return false;
}

bool UpdateFirmware() {
    DispDvr().ShowUpdateMessage(false);
    return cKbProgrammer().Program();
}

const cServiceEntry service({
    .place = eService::hardware,
    .name = "front panel",
    .start = [](std::string&) { return StartKeyboardLink(), true; },
    .stop = StopKeyboardLink,
});

}  // namespace

void SetKbHandler(eKbMessage message, tKbHandler handler) {
    Link().handlers[static_cast<int>(message)] = std::move(handler);
}

cKbReceiver::cKbReceiver(tDispatch dispatch, std::function<bool()> expectsBlock)
    : mDispatch(std::move(dispatch)), mExpectsBlock(std::move(expectsBlock)) {}

void cKbReceiver::KbRxByte(std::uint8_t byte) {
    if (!IsCollecting()) {
        const bool isBlock = byte == static_cast<int>(eKbMessage::i2cData);
        // Outside a message a byte is taken as a type, and one beyond the table is skipped. The
        // block's type counts only when a block is expected: a stray byte would otherwise swallow
        // the messages after it as payload.
        if (byte < std::size(kbMessageLength) && (!isBlock || mExpectsBlock())) mType = byte;
        mCount = 0;
        return;
    }
    mPayload[mCount++] = byte;
    if (mCount < kbMessageLength[mType]) return;
    const auto type = static_cast<eKbMessage>(mType);
    // Ready for the next message before the handler runs. The payload lies in the receiver's own
    // buffer, which the next message overwrites, so a handler must copy what it wants to keep.
    mType = 0;
    mDispatch(type, {mPayload, mCount});
}

void cKbReceiver::OnKbRxTimeout() {
    if (IsCollecting()) DebugPrintfMasked(debugKeyboardLink, "Time out\n");
    // Otherwise the next message's first bytes would be taken for the missing end of this one.
    mType = 0;
}

void ResetKeyboard() {
    DebugPrintfMasked(debugKeyboardLink, "Reseting keyboard...\n");
    board::SetGpio(modeLine, true);
    PulseReset();
}

void SetKbUartMode() {
    DebugPrintf("Setting UART mode...\n");
    // Sending is blocked and the thread stopped before the reset, so that neither disturbs the
    // loader.
    Link().isLoading = true;
    Link().enabled = false;
    Link().thread.Stop();
    board::SetGpio(modeLine, false);
    PulseReset();
    Os::Sleep(ReadyAt().Left());
}

void RestoreKbUart() {
    board::SetUartSpeed(speedOfNormalFirmware);
    ResetKeyboard();
    Os::Sleep(ReadyAt().Left());
    // Sending is allowed only after the firmware has had its time to start. The link counts as
    // enabled even after a failed update; FinishKeyboardStart then sets it to the outcome.
    Link().isLoading = false;
    Link().enabled = true;
    Link().thread.Start(ReadKeyboard);
}

void SetKbSpeed(int bitsPerSecond) {
    board::SetUartSpeed(bitsPerSecond);
}

void SetKbLine(eKbLine line, bool high) {
    board::SetGpio(line == eKbLine::mode ? modeLine : ResetLine(), high);
}

void StartKeyboardLink() {
    DebugPrintfMasked(debugKeyboardLink, "Initializing keyboard UART...\n");
    // The handlers must be there before the thread that calls them.
    HandleOwnMessages();
    board::SetUartSpeed(speedOfNormalFirmware);
    ResetKeyboard();
    Link().board = eKeyboard::unknown;  // it may be another one than before
    Link().enabled = true;
    Link().thread.Start(ReadKeyboard);
}

void FinishKeyboardStart() {
    Os::Sleep(ReadyAt().Left());
    // The update runs only when the check has failed, and its result then decides.
    Link().enabled = CheckKbFirmwareVersion() || UpdateFirmware();
    if (!IsKeyboardEnabled()) return NoteStartupProblem(eStartupProblem::frontPanelMissing);
    UsePanelLayout(GetKbBoardId(true));
    SetAllLeds(false);  // what a keyboard shows that was just reset
    SetKbControlBit(false);
    SetKbVersionCheck(true);
}

void StopKeyboardLink() {
    Link().thread.Stop();
}

bool IsKeyboardEnabled() {
    return Link().enabled;
}

void SendKbMessage(std::span<const std::uint8_t> bytes) {
    // Dropped without notice while loading; a question then fails after its second of waiting.
    if (!Link().isLoading) board::UartWrite(bytes);
}

bool AskKeyboard(std::span<const std::uint8_t> bytes) {
    const Os::cSemaphoreGuard request(Link().request, 5s);
    return request && Ask(bytes);
}

void SignalKbAnswer() {
    Os::SignalEvent(Os::eEvent::keyboardAnswer);
}

int GetKbFirmwareVersion(bool refresh) {
    if (refresh || Link().version == noVersion) {
        // Forgotten first, so that a question without an answer returns noVersion and not an old
        // value.
        Link().version = noVersion;
        Ask(kbAskVersion);
    }
    DebugPrintfMasked(debugKeyboardLink, "Keyboard firmware version 1.%.3d\n", Link().version.load());
    return Link().version;
}

eKeyboard GetKbBoardId(bool refresh) {
    // Without a keyboard this is the answer, and nothing is sent.
    if (!IsKeyboardEnabled()) return eKeyboard::tarnik;
    if (refresh || Link().board == eKeyboard::unknown) {
        Link().board = eKeyboard::unknown;
        Ask(kbAskBoardInfo);
    }
    return Link().board;
}

int GetKbBoardRev(bool refresh) {
    // A disabled keyboard isn't asked; the last known revision is returned.
    if (IsKeyboardEnabled() && (refresh || Link().revision == unknownRevision)) {
        Link().revision = unknownRevision;
        Ask(kbAskBoardInfo);
    }
    return Link().revision;
}

void WriteKbControl(std::uint8_t value, std::uint8_t mask) {
    const std::uint8_t command[] = {kbWriteControl, value, mask};
    SendKbMessage(command);
}

void SetKbControlBit(bool on) {
    WriteKbControl(on, 1);
}

void SetKbVersionCheck(bool on) {
    const std::uint8_t command[] = {kbVersionCheck, on};
    SendKbMessage(command);
}

bool I2cWrite(const tKbI2cPlace& place, std::span<const std::uint8_t> data) {
    if (data.size() > 16) return false;
    return ThroughMux(place, [&] { return WriteI2c(place.device, place.offset, place.offsetSize, data); });
}

bool I2cRead(const tKbI2cPlace& place, std::span<std::uint8_t> data) {
    if (data.empty() || data.size() > Link().i2cData.size()) return false;
    return ThroughMux(place, [&] { return ReadI2c(place, data); });
}

}  // namespace orvista
