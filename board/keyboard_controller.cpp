/*
 * Plays the controller of the front panel at the far end of the UART. Receive passes bytes to the
 * loader and, while the firmware runs, gathers them into commands that Obey answers. The commands
 * key and knob change the panel's state and send what it would report, leds shows the lamps that
 * were switched on, and keyboard changes the firmware's version. Restart decides from two GPIO
 * lines whether firmware or loader runs. Nearly all messages leave through Send, which is silent
 * unless the firmware runs.
 */
#include "board/keyboard_controller.h"

#include <algorithm>
#include <set>

namespace board {
namespace {

using namespace orvista;

const Attach<KeyboardController> attach;

constexpr int modeLine = 4;
constexpr int speedOfNormalFirmware = 115200;
constexpr std::uint8_t boardRevision = 3;

eKeyboard KeyboardOf(Platform platform) {
    if (platform == Platform::tarnik) return eKeyboard::tarnik;
    return platform == Platform::entry ? eKeyboard::braskEntry : eKeyboard::braskPerformance;
}

// People say RUN_STOP, ENTRY, CH1VOLT; the whole name tells a key from the push of a knob.
bool IsCalled(eToken token, const std::string& name) {
    // Only the part up to the first underscore may be left out, so RUN_STOP stays whole. Without
    // an underscore, npos + 1 is 0 and the name is compared as it is. Tokens without a name match
    // nothing.
    const std::string_view whole = TokenName(token);
    return !whole.empty() && (whole == name || whole.substr(whole.find('_') + 1) == name);
}

// Short, unless that is another one's name, too.
template <class Tokens>
std::string NameOf(eToken token, const Tokens& tokens) {
    const std::string whole(TokenName(token)), name = whole.substr(whole.find('_') + 1);
    // Only smaller tokens matter, because Find prefers the smallest: the name given here leads
    // back to this token.
    return std::ranges::any_of(tokens, [&](eToken other) { return other < token && IsCalled(other, name); }) ? whole
                                                                                                             : name;
}

// The place in the layout; of several with that name the one with the first token.
template <class Tokens>
int Find(const Tokens& tokens, const std::string& name, const char* kind) {
    int found = -1;
    for (int place = 0; place < static_cast<int>(tokens.size()); ++place) {
        if (!IsCalled(tokens[place], name)) continue;
        // The strict comparison keeps the first place when one token stands in several.
        if (found < 0 || tokens[place] < tokens[found]) found = place;
    }
    if (found >= 0) return found;
    std::string known;
    // The set sorts the tokens and drops those that occur twice in the layout.
    for (const eToken token : std::set(tokens.begin(), tokens.end()))
        if (token != TOK_INVALID) known += (known.empty() ? "" : ", ") + NameOf(token, tokens);
    throw CommandError("this panel has no " + std::string(kind) + " " + name + ", but " + known);
}

}  // namespace

// Members are initialized in the order of their declaration: mId must come before mLayout, and
// mLoader before mVersion.
KeyboardController::KeyboardController(Board& board)
    : mBoard(board),
      mProbes(board.Get<Probes>()),
      mId(KeyboardOf(board.Type().platform)),
      mLayout(PanelLayout(mId)),
      mLoader([&board](std::span<const std::uint8_t> bytes) { board.SendUart(bytes); }),
      mVersion(mLoader.Version()) {
    mProbes.OnSense([this](int channel) { SendSense(channel); });
    board.OnUart([this](std::span<const std::uint8_t> bytes) { Receive(bytes); });
    board.OnGpio(board.Type().platform == Platform::tarnik ? 3 : 1, [this](bool high) { Restart(high); });
    board.OnCommand("key", "key press TRIGGER, key hold ACQUIRE 1200 (ms)", [this](Command& c) { return Key(c); });
    board.OnCommand("knob", "knob ENTRY +3 (clockwise)", [this](Command& c) { return Knob(c); });
    board.OnCommand("keyboard", "keyboard firmware=31, or keyboard firmware=31 worn (its flash takes nothing new)",
                    [this](Command& c) { return Firmware(c); });
    board.OnCommand("leds", "leds", [this](Command& c) { return Lamps(c); });
}

// Low holds it in reset; when the line rises, the other one chooses what it starts.
void KeyboardController::Restart(bool resetLine) {
    // Half a command from before the reset must not be completed by bytes that come after it.
    mReceived.clear();
    mLamps = {};
    mVersion = mLoader.Version();
    // The firmware needs both lines high and a flash that isn't erased. With the mode line low the
    // loader starts instead.
    mRuns = resetLine && mBoard.Gpio(modeLine) && mVersion != KeyboardLoader::erased;
    mLoader.Restart(resetLine && !mBoard.Gpio(modeLine));
    // Keys may have gone up and down meanwhile.
    for (int row = 0; row < keyRows; ++row)
        if (mUsed[row]) SendRow(row);
}

void KeyboardController::Receive(std::span<const std::uint8_t> bytes) {
    // The loader gets the bytes at any speed, the firmware below only at its own.
    mLoader.Receive(bytes, mBoard.UartSpeed());
    if (!mRuns || mBoard.UartSpeed() != speedOfNormalFirmware) return;
    for (const std::uint8_t byte : bytes) {
        // At the start of a command, 0 and unknown codes are skipped. This also keeps the index
        // into kbCommandLength within the table.
        if (mReceived.empty() && (byte == 0 || byte >= std::size(kbCommandLength))) continue;
        mReceived.push_back(byte);
        // The length leaves out the code itself: a command of length 2 is complete with its third
        // byte.
        if (mReceived.size() <= kbCommandLength[mReceived.front()]) continue;
        Obey(mReceived);
        mReceived.clear();
    }
}

void KeyboardController::Obey(std::span<const std::uint8_t> command) {
    switch (command[0]) {
        case kbSetLampGroup:
            if (command[1] < lampGroups) mLamps[command[1]] = command[2];
            break;
        case kbAskVersion:
            // The version found at the last start, which may differ from what the loader holds by
            // now.
            Send(eKbMessage::firmwareVersion, {mVersion});
            break;
        case kbAskBoardInfo:
            Send(eKbMessage::boardInfo, {static_cast<std::uint8_t>(mId), boardRevision, 0});
            break;
        case kbAskProbeSense:
            SendSense(command[1]);
            break;
        case kbAskProbeAdaptor:
            if (command[1] < PatchPanel::analog && mId != eKeyboard::braskEntry)
                Send(eKbMessage::probeAdaptor, {command[1], 0, 0});
            break;
        case kbWriteI2c: {  // device, two bytes of offset, 16 of data, both their lengths
            // An offset of 0x1234 comes as 0x12, 0x34; one of a single byte stands in the second
            // place.
            const int offset = command[20] == 2 ? command[2] << 8 | command[3] : command[3];
            // The length is tested first, so that the data can't run into the two length bytes
            // behind them.
            const bool done = command[21] <= 16 && mProbes.Write(command[1], offset, command.subspan(4, command[21]));
            Send(eKbMessage::i2cResult, {done});
            break;
        }
        case kbReadI2c: {  // an offset of one byte stands in the first one here
            const int offset = command[5] == 2 ? command[2] << 8 | command[3] : command[2];
            // Bytes that the read doesn't fill reach the host as 0xFF. The result goes out now,
            // the data only when kbFetchI2cData asks for them.
            mFetched.fill(0xFF);
            // The command carries the count less one: 15 asks for 16 bytes.
            const bool done = mProbes.Read(command[1], offset, std::span(mFetched).first(command[4] + 1));
            Send(eKbMessage::i2cResult, {done});
            break;
        }
        case kbFetchI2cData: {
            std::vector<std::uint8_t> message(1 + kbMessageLength[int(eKbMessage::i2cData)], 0xFF);
            message[0] = std::uint8_t(eKbMessage::i2cData);
            std::copy(mFetched.begin(), mFetched.end(), message.begin() + 1);
            // Needs no test of mRuns, because Receive calls Obey only while the firmware runs.
            mBoard.SendUart(message);
            break;
        }
    }
}

void KeyboardController::Send(eKbMessage type, std::initializer_list<std::uint8_t> payload) {
    std::vector<std::uint8_t> message{static_cast<std::uint8_t>(type)};
    message.insert(message.end(), payload);
    // Keys, knobs and probes call this at any time; what happens during a reset is dropped here.
    if (mRuns) mBoard.SendUart(message);
}

void KeyboardController::SendRow(int row) {
    Send(eKbMessage::keyRow, {static_cast<std::uint8_t>(row), mRows[row], 0});
}

// The entry keyboard has no sense contacts.
void KeyboardController::SendSense(int channel) {
    if (channel >= PatchPanel::analog || mId == eKeyboard::braskEntry) return;
    // The code must stay below 1024, or it would run into the channel. Channel 2 with code 0x155
    // makes 0x955, sent as 0x55, 0x09.
    const int word = channel << 10 | mProbes.SenseCode(channel);
    Send(eKbMessage::probeSense, {static_cast<std::uint8_t>(word), static_cast<std::uint8_t>(word >> 8), 0});
}

void KeyboardController::SetKey(int place, bool down) {
    const int row = place / keyColumns;
    // One bit for each column in a byte, so a row can't have more than 8 of them.
    const auto mask = static_cast<std::uint8_t>(1 << place % keyColumns);
    mRows[row] = down ? mRows[row] | mask : mRows[row] & ~mask;
    // Marks the row for Restart, which sends the state of used rows again.
    mUsed[row] = true;
    SendRow(row);
}

std::string KeyboardController::Key(Command& command) {
    const bool hold = command.Choice("press or hold", {"press", "hold"}) == 1;
    const int place = Find(mLayout.keys, command.Word("key"), "key");
    const int milliseconds = hold ? command.Whole("milliseconds", 1, 60000) : 0;
    command.Done();
    SetKey(place, true);
    const auto release = [this, place] { SetKey(place, false); };
    // A press sends the row twice, down and up, within this call. A hold leaves the key down until
    // the timer calls release, which has its own copy of place.
    hold ? mBoard.AfterByHand(std::chrono::milliseconds(milliseconds), release) : release();
    return "";
}

std::string KeyboardController::Knob(Command& command) {
    const int knob = Find(mLayout.knobs, command.Word("knob"), "knob");
    const int steps = command.Whole("steps", -1000, 1000);
    command.Done();
    const eTurn turn = steps > 0 ? clockwise : counterClockwise;
    for (int step = 0; step < std::abs(steps); ++step) {
        // One message for each step, with the direction from bit 6 upwards, so knob numbers must
        // stay below 64. Zero steps send nothing.
        Send(eKbMessage::knobStep, {static_cast<std::uint8_t>(turn << 6 | knob)});
    }
    return "";
}

// What another version changes, the controller finds at its next start.
std::string KeyboardController::Firmware(Command& command) {
    constexpr double notGiven = -1;
    const bool isWorn = command.Takes("worn");
    const double version = command.Number("firmware", notGiven, notGiven, KeyboardLoader::erased);
    command.Done();
    // Without a version this is a question. It is answered from the loader, so a version just set
    // shows before the restart that makes mVersion follow.
    if (version == notGiven) return "firmware=" + std::to_string(mLoader.Version());
    mLoader.SetVersion(static_cast<std::uint8_t>(version), isWorn);
    return "";
}

// The names of those that shine.
std::string KeyboardController::Lamps(Command& command) const {
    command.Done();
    std::string text;
    for (int lamp = 0; lamp < lampCount; ++lamp) {
        const tLamp& place = mLayout.lamps[lamp];
        // A lamp shines if its bit is set in the byte that kbSetLampGroup last wrote for its
        // group; a restart clears them all.
        if (!place.IsFitted() || !(mLamps[place.group] & place.mask)) continue;
        text.append(text.empty() ? "" : " ").append(LampName(lamp));
    }
    return text.empty() ? "none" : text;
}

}  // namespace board
