/*
 * Carries the drivers' accesses to one process-wide board under a single lock. They pass through
 * Enter(), which first lets the board catch up with what is due; UartRead() has a loop of its own
 * because it waits for bytes. PowerOn() builds the board from its configuration and starts a
 * thread that calls the interrupt handler while the line is active. PowerOff() ends that thread
 * before it destroys the board, so the thread needs no null test.
 */
#include "board/bus.h"

#include <chrono>
#include <condition_variable>
#include <fstream>
#include <optional>
#include <sstream>
#include <utility>
#include <vector>

#include "board/attendant.h"
#include "board/door.h"
#include "board/parts.h"
#include "board/workers.h"

namespace board {
namespace {

// The board that is on. The lock guards the board and the handler; the threads belong to it while it is on.
struct Power {
    std::mutex lock;
    std::condition_variable changed;  // a byte came, an interrupt is pending, or the board goes off
    std::unique_ptr<Board> board;
    std::unique_ptr<Attendant> attendant;
    std::thread interrupts;
    bool stop = false;
    void (*handler)() = nullptr;
};

Power& ThePower() {
    static Power power;
    return power;
}

// Enters the board with its lock, after what was due before this access. A board that is off answers nothing.
template <class Do>
auto Enter(Do act) -> decltype(act(*ThePower().board)) {
    Power& power = ThePower();
    // Not recursive: neither `act` nor what RunDue() calls may come back through Enter() or
    // Lock().
    const std::lock_guard guard(power.lock);
    // A value-initialised result: 0 for Read(), false for GetGpio(), plain void() for the writes.
    if (!power.board) return decltype(act(*power.board))();
    power.board->RunDue();
    return act(*power.board);
}

bool LineIsActive(const Board& board) {
    return !board.Gpio(0);
}

// The processor's side of the interrupt line: a level, so the handler is called again while it stays active.
void ServeInterrupts(Power& power) {
    std::unique_lock guard(power.lock);
    while (!power.stop) {
        if (!power.handler || !LineIsActive(*power.board)) {
            power.changed.wait(guard);
            continue;
        }
        // Copied, then called without the lock, so that the handler can use Read() and Write(),
        // which take the same lock. SetInterruptHandler() may change the field meanwhile.
        void (*const handler)() = power.handler;
        guard.unlock();
        handler();
        guard.lock();
        // A line still active after the handler gets a pause of up to 1 ms, which leaves the lock
        // to others and keeps this loop from spinning; a notification ends it early. The board
        // exists here even when `stop` was set during the call, since PowerOff() joins this thread
        // first.
        if (LineIsActive(*power.board)) power.changed.wait_for(guard, std::chrono::milliseconds(1));
    }
}

struct Line {
    int number;
    Command command;
};

std::vector<Line> ReadConfiguration(const std::string& path) {
    std::vector<Line> lines;
    // A file that can't be opened reads like an empty one: the board then gets the default model
    // and the one signal below.
    std::ifstream file(path);
    int number = 0;
    bool hasSignals = false;
    for (std::string text; std::getline(file, text);) {
        ++number;
        try {
            Command command(text, true);
            hasSignals |= command.Name() == "input" || command.Name() == "bus";
            if (!command.Empty()) lines.push_back({number, std::move(command)});
        } catch (const CommandError& fault) {
            throw CommandError("board.conf, line " + std::to_string(number) + ": " + fault.what());
        }
    }
    // So that the first screen shows something that triggers.
    if (!hasSignals) lines.push_back({0, Command("input ch1 square freq=5000 vpp=2", true)});
    return lines;
}

template <class Do>
void WithLineNumber(Line& line, Do act) {
    try {
        act(line.command);
    } catch (const CommandError& fault) {
        throw CommandError("board.conf, line " + std::to_string(line.number) + ": " + fault.what());
    }
}

std::unique_ptr<Board> Build(const std::string& root) {
    std::vector<Line> lines = ReadConfiguration(root + "/board.conf");
    Model model;
    bool known = false;
    // Two passes, because the Board is constructed from the model: its line may stand anywhere in
    // the file, and the others run in file order.
    for (Line& line : lines) {
        if (line.command.Name() != "model") continue;
        WithLineNumber(line, [&](Command& command) {
            if (std::exchange(known, true)) throw CommandError("the model is given twice; keep one of the lines");
            model = ReadModel(command);
        });
    }
    auto board = std::make_unique<Board>(model);
    for (Line& line : lines) {
        if (line.command.Name() == "model") continue;
        WithLineNumber(line, [&](Command& command) { board->Run(command); });
    }
    return board;
}

}  // namespace

// Takes no lock itself: hold Lock() from before this call until the pointer is no longer used,
// since PowerOff() destroys the board under that lock.
Board* Powered() {
    return ThePower().board.get();
}
std::unique_lock<std::mutex> Lock() {
    return std::unique_lock(ThePower().lock);
}

bool PowerOn(const std::string& root, std::string& error) {
    Power& power = ThePower();
    try {
        const std::lock_guard guard(power.lock);
        if (power.board) throw CommandError("the board is on already");
        auto board = Build(root);
        // Made before power.board is set, so a CommandError up to here leaves the board off.
        // Moving the unique_ptr below doesn't move the Board, so this reference stays valid.
        power.attendant = std::make_unique<Attendant>(*board, power.lock, root);
        board->Inside().wake = [&power] {
            power.changed.notify_all();
            if (power.attendant) power.attendant->Wake();
        };
        power.board = std::move(board);
        power.stop = false;
        power.interrupts = std::thread([&power] { ServeInterrupts(power); });
        return true;
    } catch (const CommandError& fault) {
        error = fault.what();
        return false;
    }
}

void PowerOff() {
    Power& power = ThePower();
    {
        const std::lock_guard guard(power.lock);
        if (!power.board || power.stop) return;
        power.stop = true;
        power.handler = nullptr;
        power.changed.notify_all();
    }
    // Joined without the lock, which the thread needs to wake up and leave its loop. The handler
    // must not call PowerOff(), as the thread would then join itself.
    power.interrupts.join();
    std::unique_ptr<Attendant> attendant;
    {
        const std::lock_guard guard(power.lock);
        power.board->Inside().wake = [&power] { power.changed.notify_all(); };
        // Moved out under the lock but destroyed after its release, because the attendant was
        // handed this same lock. The callback set above no longer touches it.
        attendant = std::move(power.attendant);
    }
    attendant.reset();
    const std::lock_guard guard(power.lock);
    power.board.reset();
    EndWorkers();
}

std::uint32_t Read(Window window, std::uint32_t offset, Width width) {
    return Enter([&](Board& board) { return Door::Read(board, window, offset, width); });
}

void Write(Window window, std::uint32_t offset, Width width, std::uint32_t value) {
    Enter([&](Board& board) { Door::Write(board, window, offset, width, value); });
}

void ReadBlock(Window window, std::uint32_t offset, std::span<std::uint32_t> words) {
    Enter([&](Board& board) { Door::ReadBlock(board, window, offset, words); });
}

void WriteBlock(Window window, std::uint32_t offset, std::span<const std::uint32_t> words) {
    Enter([&](Board& board) { Door::WriteBlock(board, window, offset, words); });
}

void ReadPort(Window window, std::uint32_t offset, std::span<std::uint32_t> words) {
    Enter([&](Board& board) { Door::ReadPort(board, window, offset, words); });
}

void WritePort(Window window, std::uint32_t offset, std::span<const std::uint32_t> words) {
    Enter([&](Board& board) { Door::WritePort(board, window, offset, words); });
}

std::uint32_t ReadAdc(int input) {
    constexpr double voltsPerCount = 2.5 / 1023;
    return Enter([&](Board& board) {
        const double count = StrapVoltage(board.Type(), input) / voltsPerCount;
        // Rounds to the nearest count: 1 V / (2.5 / 1023) = 409.2 becomes 409, returned as
        // 0x01990000.
        return static_cast<std::uint32_t>(count + 0.5) << 16;
    });
}

void SetGpio(int line, bool high) {
    Enter([&](Board& board) { Door::SetGpio(board, line, high); });
}

bool GetGpio(int line) {
    return Enter([&](Board& board) { return board.Gpio(line); });
}

void SetInterruptHandler(void (*handler)()) {
    Power& power = ThePower();
    const std::lock_guard guard(power.lock);
    // Kept while the board is off, until PowerOff() clears it. A call that ServeInterrupts() has
    // already prepared may still run the old handler after this returns.
    power.handler = handler;
    power.changed.notify_all();
}

bool I2cWrite(std::uint8_t address, std::span<const std::uint8_t> bytes) {
    return Enter([&](Board& board) { return Door::I2cWrite(board, address, bytes); });
}

bool I2cRead(std::uint8_t address, std::uint8_t reg, std::span<std::uint8_t> bytes) {
    return Enter([&](Board& board) { return Door::I2cRead(board, address, reg, bytes); });
}

void UartWrite(std::span<const std::uint8_t> bytes) {
    Enter([&](Board& board) { Door::UartWrite(board, bytes); });
}

std::size_t UartRead(std::span<std::uint8_t> bytes, int timeoutMs) {
    Power& power = ThePower();
    // A fixed deadline, so that wakes for other reasons don't lengthen the wait.
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(timeoutMs);
    std::unique_lock guard(power.lock);
    for (;;) {
        if (!power.board || power.stop) return 0;
        power.board->RunDue();
        if (const std::size_t count = Door::UartRead(*power.board, bytes)) return count;
        // Waiting releases the lock, so the board may be gone afterwards; both ways on from here
        // test for that. After a timeout, one last read catches bytes that came just as time ran
        // out.
        if (power.changed.wait_until(guard, end) == std::cv_status::timeout)
            return power.board ? Door::UartRead(*power.board, bytes) : 0;
    }
}

void SetUartSpeed(int baud) {
    Enter([&](Board& board) { Door::SetUartSpeed(board, baud); });
}

}  // namespace board
