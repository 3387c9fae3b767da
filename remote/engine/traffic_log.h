#pragma once

#include <array>
#include <atomic>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "remote/engine/remote_transport.h"
#include "runtime/hooks/happenings.h"

namespace orvista {

// Stands between the engine and a connection and notes what goes through, one message at a time. Switched off it only
// passes on.
class cTrafficLog : public RemoteStream {
public:
    static constexpr std::size_t lineWidth = 120;
    static constexpr std::size_t maxLines = 20;
    using Receiver = std::function<void(std::span<const std::string> lines)>;

    explicit cTrafficLog(RemoteStream& stream) : mStream(stream) {}

    // Any thread may switch it; the switch works from the next symbol on.
    void SetOn(bool on) { mIsOn = on; }
    bool IsOn() const { return mIsOn; }
    // Notes messages also while it is off, for the receiver alone: errors get no notes then.
    void Trace() { mIsTraced = true; }
    // Gets each finished message as lines: "> " what came, "? " where and what the error was, "< " the answer, "! " a
    // device clear or trigger.
    void OnMessage(Receiver receiver) { mReceiver = std::move(receiver); }

    // The place of a message's first error is the symbol that was read last.
    void MarkError(Happening error);
    // What came of the message, on one line, with "<Err>" at the error. Empty when the log is off.
    std::string_view RenderInput();
    void EndOfMessage();

    // From here on this unit's input is a secret, a password for instance: only "***" is kept.
    void Conceal();
    void Reveal();

    int Read() override;
    void Unread() override;
    std::size_t ReadBlock(char* data, std::size_t size) override;
    bool MarksEnd() const override { return mStream.MarksEnd(); }
    void BeginAnswer() override { mStream.BeginAnswer(); }
    bool Write(std::string_view text) override;
    void CatchUp() override { mStream.CatchUp(); }
    void BreakOff() override { mStream.BreakOff(); }
    Happening EndMessage(bool answered) override { return mStream.EndMessage(answered); }

private:
    static constexpr std::size_t capacity = 80;

    bool Keeps() const { return mIsOn || mIsTraced; }
    void Keep(int symbol);
    void KeepText(std::string_view text);
    void KeepOutput(std::string_view text);
    void EndBlock();
    void HideUnparsed();
    void BuildLines();
    std::string& AddLine(std::string_view start);

    RemoteStream& mStream;
    std::atomic<bool> mIsOn = false;
    bool mIsTraced = false;
    bool mIsConcealed = false;
    std::array<std::int16_t, capacity> mInput{};
    std::size_t mInputLength = 0;
    bool mKeptLast = false;        // whether the latest Read() added a symbol, which Unread() takes back
    std::size_t mBlockSize = 0;    // of one that comes in
    std::size_t mBlockToCome = 0;  // of one that goes out
    std::string mOutput;
    std::size_t mErrorAt = 0;
    Happening mError = Happening::success;
    std::string mRendered;
    std::vector<std::string> mLines;
    Receiver mReceiver;
};

}  // namespace orvista
