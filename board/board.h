#pragma once

// The simulated board: registers, memories and lines behind the bus, and the device models that answer there.
//
// A device model is a class that derives from Device, takes the board in its constructor and hooks itself to the
// registers and commands that it serves. One line in its source file attaches it:
//
//     const Attach<TriggerUnit> attach;
//
// Registers without a hook are plain storage. Every call into a device comes with the board's lock held: device models
// need no lock of their own, and must not call the functions of bus.h. Polls by the drivers sleep, so a model answers
// from the clock when it is asked; what must happen unasked is booked with After().

#include <chrono>
#include <functional>
#include <memory>
#include <mutex>
#include <span>
#include <typeindex>
#include <typeinfo>
#include <unordered_map>

#include "board/clock.h"
#include "board/command.h"
#include "board/model.h"
#include "registers/registers.h"

namespace board {

class Board;

class Device {
public:
    virtual ~Device() = default;
    virtual void Reset() {}  // the reset pulse of the ASICs; their registers are already clear
};

// Which copy of a register is meant. A write through the window of all ASICs arrives once for each ASIC, and one to
// both link ports once for each port.
struct Place {
    int asic = 0;
    int unit = 0;  // of a channel register its block (4: digital path), of a slave-link register its port
    bool operator==(const Place&) const = default;
};

class Board {
public:
    using WriteHandler = std::function<void(Place, std::uint64_t)>;
    using ReadHandler = std::function<std::uint64_t(Place)>;

    explicit Board(const Model& model);
    ~Board();
    Board(const Board&) = delete;
    Board& operator=(const Board&) = delete;

    const Model& Type() const { return mModel; }
    int Asics() const { return mModel.Asics(); }
    Place PlaceOf(int channel) const;  // where an analog channel's registers stand
    int ChannelAt(Place place) const;  // the other way round; -1 for the digital path

    // Another device, made when it is first asked for. Asking in a constructor settles the order.
    template <class T>
    T& Get() {
        return static_cast<T&>(
            Find(typeid(T), [](Board& board) -> std::unique_ptr<Device> { return std::make_unique<T>(board); }));
    }

    // ASIC registers. A write is stored first, then told to every handler; a read handler answers in place of the
    // store. A 40-bit register counts as written with its low word, and is read anew with its high byte. A memory tells
    // that it was written to, not where.
    std::uint64_t Value(Place place, reg::Asic id) const;
    std::uint64_t Value(reg::Asic id) const { return Value(Place{}, id); }
    std::int64_t Signed(Place place, reg::Asic id) const;  // extended from the register's highest bit
    void SetValue(Place place, reg::Asic id, std::uint64_t value);
    void OnWrite(reg::Asic id, WriteHandler handler);
    void OnRead(reg::Asic id, ReadHandler handler);

    // Memories behind the window, ports that take word after word, and the DDR memory in 32-bit words.
    std::span<std::uint8_t> Memory(int asic, reg::Asic id);
    void OnPort(reg::Asic id, std::function<void(int asic, std::span<const std::uint32_t>)> handler);
    std::span<std::uint32_t> Ddr(int asic);

    // FPGA registers, its memory-data FIFO and its interrupt sources (bits of interrupt_status).
    std::uint32_t Value(reg::Fpga number) const;
    void SetValue(reg::Fpga number, std::uint32_t value);
    void OnWrite(reg::Fpga number, std::function<void(std::uint32_t)> handler);
    void OnRead(reg::Fpga number, std::function<std::uint32_t()> handler);
    void OnFifo(std::function<void(std::span<std::uint32_t>)> handler);  // fills all it is given
    void Interrupt(int source);                                          // latches it
    void Hold(int source, bool on);                                      // ... again and again, while it is on

    // Other lines.
    void OnGpio(int line, std::function<void(bool high)> handler);
    void SetGpio(int line, bool high);  // driven by a device
    bool Gpio(int line) const;
    struct I2cDevice {
        std::function<bool(std::span<const std::uint8_t>)> write;  // first byte: register
        std::function<bool(std::uint8_t reg, std::span<std::uint8_t>)> read;
    };
    void OnI2c(std::uint8_t address, I2cDevice device);
    void OnUart(std::function<void(std::span<const std::uint8_t>)> handler);  // bytes from the processor
    void SendUart(std::span<const std::uint8_t> bytes);                       // bytes to it
    int UartSpeed() const;

    // Time. The clock may run faster than the world, or stand still (speed 0) and be moved on by hand.
    Time Now() const { return mClock.Now(); }
    double ClockSpeed() const { return mClock.Speed(); }
    void SetClockSpeed(double speed);
    void Advance(Time time);
    void After(Time delay, std::function<void()> action);
    // What a person does takes a person's time, whatever the clock does meanwhile.
    void AfterByHand(std::chrono::milliseconds delay, std::function<void()> action);

    // Socket commands. The handler's answer is sent back, "ok" for an empty one; help is the right form of the command.
    void OnCommand(const std::string& name, const std::string& help, std::function<std::string(Command&)> handler);
    void OnStatus(std::function<std::string()> part);  // a part of what "status" answers: "input ch1=sine"
    std::string Run(Command& command);                 // throws CommandError
    std::string Run(std::string_view line);  // the same for a line of text: gives "ok", a value or "error: ..."

    struct Parts;
    Parts& Inside() { return *mParts; }  // for the board's own files

    void ResetAsics();
    void RunDue();  // the actions whose time has come

private:
    Device& Find(const std::type_index& type, std::unique_ptr<Device> (*make)(Board&));

    Model mModel;
    Clock mClock;
    std::unique_ptr<Parts> mParts;
};

// Attaches a device model to every board: a static object in the model's source file.
struct AttachDevice {
    explicit AttachDevice(void (*make)(Board&));
};
template <class T>
struct Attach : AttachDevice {
    Attach() : AttachDevice([](Board& board) { board.Get<T>(); }) {}
};

// The board that is switched on, null when none is, and the lock that goes with it. For tests that look behind the bus.
Board* Powered();
std::unique_lock<std::mutex> Lock();

}  // namespace board
