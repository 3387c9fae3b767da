/*
 * Keeps the last sense code and adaptor state of each channel, as told by the keyboard's messages,
 * and fetches new ones on request. A request notes the channel it asks for and waits in
 * AskKeyboard; the handler on the link's thread stores the value, then signals if that channel was
 * awaited. A sense message nobody awaited goes to probeChanged instead. The probe's memory and
 * adaptor are reached over I2C through the same link.
 */
#include "hardware/panel/probe_sense.h"

#include "hardware/panel/keyboard_link.h"
#include "runtime/debug_output.h"
#include "runtime/os_threads.h"

namespace orvista {

using namespace reg::probe;
using namespace std::chrono_literals;

cProbes& Probes() {
    static cProbes probes;
    return probes;
}

void cProbes::HandleMessages(std::function<void(int)> probeChanged) {
    mProbeChanged = std::move(probeChanged);
    SetKbHandler(eKbMessage::probeSense, [this](std::span<const std::uint8_t> payload) { OnProbeSenseMsg(payload); });
    SetKbHandler(eKbMessage::probeAdaptor,
                 [this](std::span<const std::uint8_t> payload) { OnAdaptorStateMsg(payload); });
}

bool cProbes::HasContacts(int channel) const {
    return channel >= 0 && channel < channels && IsKeyboardEnabled() && GetKbBoardId() != eKeyboard::braskEntry;
}

std::uint16_t cProbes::GetProbeSense(int channel, bool refresh) {
    DebugPrintfMasked(debugKeyboardLink, "cProbes::GetProbeSense\n");
    if (!HasContacts(channel)) return openCode;
    // The unread mark can't be mistaken for a code, as messages carry ten bits at most. So the
    // first call asks even without refresh.
    if (refresh || mSense[channel] == unread) {
        DebugPrintfMasked(debugKeyboardLink, "cProbes::RequestProbeSense\n");
        const std::uint8_t command[] = {kbAskProbeSense, static_cast<std::uint8_t>(channel)};
        // Noted before the request goes out, or a quick answer would be taken for a change.
        mSenseAsked = channel;
        if (!AskKeyboard(command)) mSense[channel] = openCode;
        mSenseAsked = -1;
    }
    return mSense[channel];
}

std::uint8_t cProbes::GetProbeAdaptorState(int channel, bool refresh) {
    DebugPrintfMasked(debugKeyboardLink, "cProbes::GetProbeAdaptorState\n");
    if (!HasContacts(channel)) return 0;
    // Without refresh this is the last state told, 0 if there was none.
    if (refresh) {
        DebugPrintfMasked(debugKeyboardLink, "cProbes::RequestProbeAdaptorState\n");
        const auto number = static_cast<std::uint8_t>(channel);
        const std::uint8_t commands[] = {kbAskProbeAdaptor, number, 0, kbAskProbeAdaptor, number, 1};
        mAdaptor[channel] = 0;
        mAdaptorAsked = channel;
        if (!AskKeyboard(commands)) mAdaptor[channel] = 0;
        mAdaptorAsked = -1;
    }
    return mAdaptor[channel];
}

// A change that comes while another channel is asked is news all the same.
void cProbes::OnProbeSenseMsg(std::span<const std::uint8_t> payload) {
    // Low byte first: 0x34, 0x0A make the word 0x0A34, which is channel 2 with code 0x234. Two
    // bits of channel can't exceed the array.
    const int word = payload[1] << 8 | payload[0], channel = word >> 10 & 3;
    mSense[channel] = static_cast<std::uint16_t>(word & 0x3FF);
    DebugPrintfMasked(debugKeyboardLink, "Update ChanId %d, Probe sense 0x%.3X\n", channel + 1, word & 0x3FF);
    // The exchange clears the mark, so one message answers a request and the next one for this
    // channel counts as a change.
    if (int asked = channel; mSenseAsked.compare_exchange_strong(asked, -1)) {
        DebugPrintfMasked(debugKeyboardLink, "Send probe sense event\n");
        SignalKbAnswer();
    } else {
        DebugPrintfMasked(debugKeyboardLink, "call chanProbeIntHandler\n");
        if (mProbeChanged) mProbeChanged(channel);
    }
}

void cProbes::OnAdaptorStateMsg(std::span<const std::uint8_t> payload) {
    const int channel = payload[0] & 0x3F, state = payload[0] >> 6;
    DebugPrintfMasked(debugKeyboardLink, "Channel %d, Probe adaptor state 0x%.1X\n", channel, state);
    // Six bits can name up to channel 63, so this guards the array.
    if (channel >= channels) return;
    mAdaptor[channel] = static_cast<std::uint8_t>(state);
    if (int asked = channel; mAdaptorAsked.compare_exchange_strong(asked, -1)) {
        DebugPrintfMasked(debugKeyboardLink, "Send probe adaptor state event\n");
        SignalKbAnswer();
    }
}

bool cProbes::ReadEeprom(int channel, std::span<std::uint8_t, memorySize> memory, std::uint8_t device) {
    // The short memory is addressed with one byte from 0, others with two bytes from
    // longMemoryStart.
    const bool isShort = device == shortMemory;
    return I2cRead({.channel = channel,
                    .device = device,
                    .offset = static_cast<std::uint16_t>(isShort ? 0 : longMemoryStart),
                    .offsetSize = isShort ? 1 : 2},
                   memory);
}

bool cProbes::ResetProbeIf(int channel) {
    const auto write = [channel](std::uint16_t reg, std::uint8_t value) {
        return I2cWrite({.channel = channel, .device = adaptor, .offset = reg}, {&value, 1});
    };
    // Bit 0 of both registers goes low, and after 100 ms that of register 3 goes high again;
    // register 1 keeps 0xFE. A failed write ends it before the wait.
    if (!write(1, 0xFE) || !write(3, 0xFE)) return false;
    Os::Sleep(100ms);
    return write(3, 0xFF);
}

}  // namespace orvista
