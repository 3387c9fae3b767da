#include "board/keyboard_controller.h"

#include <algorithm>

namespace board {
namespace {

using namespace orvista;

const Attach<KeyboardController> attach;

constexpr int modeLine = 4;
constexpr int speedOfNormalFirmware = 115200;
constexpr std::uint8_t firmwareVersion = 32, boardRevision = 3;

// Commands from the processor by their first byte; the bytes of each.
enum CommandByte : std::uint8_t {
    setLampGroup = 1,
    askVersion = 2,
    askBoard = 4,
    writeI2c = 8,
    readI2c = 9,
    fetchI2cData = 10,
};
constexpr std::size_t commandLength[] = {0, 3, 1, 2, 1, 3, 2, 3, 22, 6, 1};

// Messages to it.
enum MessageByte : std::uint8_t { keyRow = 1, knobStep = 2, version = 3, boardInfo = 4, i2cData = 9, i2cResult = 10 };

eKeyboard KeyboardOf(Platform platform) {
    if (platform == Platform::tarnik) return eKeyboard::tarnik;
    return platform == Platform::entry ? eKeyboard::braskEntry : eKeyboard::braskPerformance;
}

// People say RUN_STOP, ENTRY, CH1VOLT; the whole name tells a key from the push of a knob.
bool IsCalled(eToken token, const std::string& name) {
    const std::string_view whole = TokenName(token);
    return !whole.empty() && (whole == name || whole.substr(whole.find('_') + 1) == name);
}

// The place in the layout; of several with that name the one with the first token.
template <class Tokens>
int Find(const Tokens& tokens, const std::string& name, const char* kind) {
    int found = -1;
    for (int place = 0; place < static_cast<int>(tokens.size()); ++place) {
        if (!IsCalled(tokens[place], name)) continue;
        if (found < 0 || tokens[place] < tokens[found]) found = place;
    }
    if (found >= 0) return found;
    std::string known;
    for (const eToken token : tokens)
        if (const std::string_view whole = TokenName(token); !whole.empty())
            known += (known.empty() ? "" : ", ") + std::string(whole.substr(whole.find('_') + 1));
    throw CommandError("this panel has no " + std::string(kind) + " " + name + ", but " + known);
}

}  // namespace

KeyboardController::KeyboardController(Board& board)
    : mBoard(board), mId(KeyboardOf(board.model().platform)), mLayout(PanelLayout(mId)) {
    board.OnUart([this](std::span<const std::uint8_t> bytes) { Receive(bytes); });
    board.OnGpio(board.model().platform == Platform::tarnik ? 3 : 1, [this](bool high) { Restart(high); });
    board.OnCommand("key", "key press TRIGGER, key hold ACQUIRE 1200 (ms)", [this](Command& c) { return Key(c); });
    board.OnCommand("knob", "knob ENTRY +3 (clockwise)", [this](Command& c) { return Knob(c); });
    board.OnCommand("leds", "leds", [this](Command& c) { return Lamps(c); });
}

// Low holds it in reset; when the line rises, the other one chooses what it starts.
void KeyboardController::Restart(bool resetLine) {
    mReceived.clear();
    mLamps = {};
    mRuns = resetLine && mBoard.Gpio(modeLine);
    for (int row = 0; row < keyRows; ++row) {
        if (mRows[row]) SendRow(row);
    }
}

void KeyboardController::Receive(std::span<const std::uint8_t> bytes) {
    if (!mRuns || mBoard.UartSpeed() != speedOfNormalFirmware) return;
    for (const std::uint8_t byte : bytes) {
        if (mReceived.empty() && (byte == 0 || byte >= std::size(commandLength))) continue;
        mReceived.push_back(byte);
        if (mReceived.size() < commandLength[mReceived.front()]) continue;
        Obey(mReceived);
        mReceived.clear();
    }
}

void KeyboardController::Obey(std::span<const std::uint8_t> command) {
    switch (command[0]) {
        case setLampGroup:
            if (command[1] < lampGroups) mLamps[command[1]] = command[2];
            break;
        case askVersion:
            Send({version, firmwareVersion});
            break;
        case askBoard:
            Send({boardInfo, static_cast<std::uint8_t>(mId), boardRevision, 0});
            break;
        case writeI2c:
        case readI2c:
            Send({i2cResult, 0});  // nobody there: no probe is connected
            break;
        case fetchI2cData: {
            std::vector<std::uint8_t> message(258, 0xFF);
            message[0] = i2cData;
            mBoard.SendUart(message);
            break;
        }
    }
}

void KeyboardController::Send(std::initializer_list<std::uint8_t> bytes) {
    if (mRuns) mBoard.SendUart({bytes.begin(), bytes.size()});
}

void KeyboardController::SendRow(int row) {
    Send({keyRow, static_cast<std::uint8_t>(row), mRows[row], 0});
}

void KeyboardController::SetKey(int place, bool down) {
    const int row = place / keyColumns;
    const auto mask = static_cast<std::uint8_t>(1 << place % keyColumns);
    mRows[row] = down ? mRows[row] | mask : mRows[row] & ~mask;
    SendRow(row);
}

std::string KeyboardController::Key(Command& command) {
    const bool hold = command.Choice("press or hold", {"press", "hold"}) == 1;
    const int place = Find(mLayout.keys, command.Word("key"), "key");
    const int milliseconds = hold ? command.Whole("milliseconds", 1, 60000) : 0;
    command.Done();
    SetKey(place, true);
    const auto release = [this, place] { SetKey(place, false); };
    // A finger's time, whatever the board's clock does.
    if (hold && mBoard.ClockSpeed() > 0) {
        mBoard.After(FromSeconds(milliseconds * 1e-3 * mBoard.ClockSpeed()), release);
    } else {
        release();
    }
    return "";
}

std::string KeyboardController::Knob(Command& command) {
    const int knob = Find(mLayout.knobs, command.Word("knob"), "knob");
    const int steps = command.Whole("steps", -1000, 1000);
    command.Done();
    const eTurn turn = steps > 0 ? clockwise : counterClockwise;
    for (int step = 0; step < std::abs(steps); ++step) {
        Send({knobStep, static_cast<std::uint8_t>(turn << 6 | knob)});
    }
    return "";
}

// The names of those that shine.
std::string KeyboardController::Lamps(Command& command) const {
    command.Done();
    std::string text;
    for (int lamp = 0; lamp < lampCount; ++lamp) {
        const tLamp& place = mLayout.lamps[lamp];
        if (!place.IsFitted() || !(mLamps[place.group] & place.mask)) continue;
        text.append(text.empty() ? "" : " ").append(LampName(lamp));
    }
    return text.empty() ? "none" : text;
}

}  // namespace board
