/*
 * Routes calls between the store of registers, the hooks that device models set on it, the clock
 * and the text commands. Building a board installs the board's own hooks first and then makes the
 * attached devices, which reach each other through Find(). Value() and SetValue() touch only the
 * store, so a handler can use them on its own register without being called again. Booked actions
 * wait by due time until RunDue(), called directly or by Advance(), takes them out.
 */
#include "board/board.h"

#include <algorithm>
#include <stdexcept>

#include "board/parts.h"

namespace board {
namespace {

// A static inside the function exists as soon as the first AttachDevice needs it, whatever order
// the static objects of the source files are built in.
std::vector<void (*)(Board&)>& Attached() {
    static std::vector<void (*)(Board&)> list;
    return list;
}

}  // namespace

AttachDevice::AttachDevice(void (*make)(Board&)) {
    Attached().push_back(make);
}

Board::Board(const Model& model) : mModel(model), mParts(std::make_unique<Parts>()) {
    mParts->asics.resize(Asics());
    InstallAsicBasics(*this);
    InstallFpgaBasics(*this);
    InstallBoardCommands(*this);
    SetAsicRest(*this);
    // Last, so that device constructors find the ASIC registers at rest and can replace the
    // board's own read handlers.
    for (auto make : Attached()) make(*this);
}

Board::~Board() {
    while (!mParts->devices.empty()) mParts->devices.pop_back();  // the last made may use the earlier ones
}

Device& Board::Find(const std::type_index& type, std::unique_ptr<Device> (*make)(Board&)) {
    // The null entry marks a device under construction: if its constructor leads back to the same
    // type, the second call finds it and throws instead of recursing without end.
    const auto [entry, isNew] = mParts->byType.emplace(type, nullptr);
    if (!isNew) {
        if (!entry->second) throw std::logic_error(std::string("devices need each other: ") + type.name());
        return *entry->second;
    }
    std::unique_ptr<Device> device = make(*this);
    Device& made = *device;
    // Looked up anew, because devices made inside make() have added entries of their own. Those
    // are in the list already, so this one comes after them and is destroyed before them.
    mParts->byType[type] = &made;
    mParts->devices.push_back(std::move(device));
    return made;
}

// The ASIC registers have their rest values before the first Reset() runs. The FPGA's registers
// and the hooks stay as they are.
void Board::ResetAsics() {
    for (AsicFile& asic : mParts->asics) asic.Clear();
    SetAsicRest(*this);
    for (auto& device : mParts->devices) device->Reset();
}

Place Board::PlaceOf(int channel) const {
    const reg::ChannelPlace place = reg::PlaceOfChannel(channel, Asics());
    return {place.asic, place.block};
}

int Board::ChannelAt(Place place) const {
    for (int channel = 0; channel < 4; ++channel)
        if (PlaceOf(channel) == place) return channel;
    return -1;
}

std::uint64_t Board::Value(Place place, reg::Asic id) const {
    return mParts->asics.at(place.asic).At(id, place.unit);
}

std::int64_t Board::Signed(Place place, reg::Asic id) const {
    // Shifts the register's highest bit up to bit 63 and back down with its sign: in an 8-bit
    // register 0xFE is shifted by 56 each way and gives -2.
    const int unused = 64 - reg::Row(id).bits;
    return static_cast<std::int64_t>(Value(place, id) << unused) >> unused;
}

void Board::SetValue(Place place, reg::Asic id, std::uint64_t value) {
    mParts->asics.at(place.asic).At(id, place.unit) = value;
}

void Board::OnWrite(reg::Asic id, WriteHandler handler) {
    // Write handlers add up in the order of registration, while a second OnRead() for a register
    // replaces the first.
    mParts->writes.at(id).push_back(std::move(handler));
}
void Board::OnRead(reg::Asic id, ReadHandler handler) {
    mParts->reads.at(id) = std::move(handler);
}
std::span<std::uint8_t> Board::Memory(int asic, reg::Asic id) {
    return mParts->asics.at(asic).Memory(id);
}
std::span<std::uint32_t> Board::Ddr(int asic) {
    return mParts->asics.at(asic).Ddr();
}

void Board::OnPort(reg::Asic id, std::function<void(int, std::span<const std::uint32_t>)> handler) {
    mParts->ports[id] = std::move(handler);
}

std::uint32_t Board::Value(reg::Fpga number) const {
    return mParts->fpga.at(number);
}
void Board::SetValue(reg::Fpga number, std::uint32_t value) {
    mParts->fpga.at(number) = value;
}

void Board::OnWrite(reg::Fpga number, std::function<void(std::uint32_t)> handler) {
    mParts->fpgaWrites.at(number).push_back(std::move(handler));
}

void Board::OnRead(reg::Fpga number, std::function<std::uint32_t()> handler) {
    mParts->fpgaReads.at(number) = std::move(handler);
}

void Board::OnFifo(std::function<void(std::span<std::uint32_t>)> handler) {
    mParts->fifo = std::move(handler);
}

void Board::OnGpio(int line, std::function<void(bool)> handler) {
    mParts->gpioHandlers.at(line) = std::move(handler);
}
void Board::SetGpio(int line, bool high) {
    mParts->gpio.at(line) = high;
}
bool Board::Gpio(int line) const {
    return mParts->gpio.at(line);
}
void Board::OnI2c(std::uint8_t address, I2cDevice device) {
    mParts->i2c[address] = std::move(device);
}
void Board::OnUart(std::function<void(std::span<const std::uint8_t>)> handler) {
    mParts->uart = std::move(handler);
}
int Board::UartSpeed() const {
    return mParts->uartSpeed;
}

void Board::SendUart(std::span<const std::uint8_t> bytes) {
    mParts->uartToCpu.insert(mParts->uartToCpu.end(), bytes.begin(), bytes.end());
    if (mParts->wake) mParts->wake();
}

void Board::SetClockSpeed(double speed) {
    mClock.SetSpeed(speed);
    // The real time until the next booked action changes with the speed, so whoever waits for it
    // must reckon again.
    if (mParts->wake) mParts->wake();
}

void Board::After(Time delay, std::function<void()> action) {
    mParts->actions.emplace(Now() + delay, std::move(action));
    if (mParts->wake) mParts->wake();
}

void Board::AfterByHand(std::chrono::milliseconds delay, std::function<void()> action) {
    mParts->byHand.emplace(std::chrono::steady_clock::now() + delay, std::move(action));
    if (mParts->wake) mParts->wake();
}

void Board::RunDue() {
    auto& byHand = mParts->byHand;
    // Each action is taken out before it runs, so it may book others. The loop looks at the
    // earliest entry anew and also runs those already due.
    while (!byHand.empty() && byHand.begin()->first <= std::chrono::steady_clock::now())
        byHand.extract(byHand.begin()).mapped()();
    auto& actions = mParts->actions;
    while (!actions.empty() && actions.begin()->first <= Now()) actions.extract(actions.begin()).mapped()();
}

// Action by action, so that each finds the clock at its own time.
void Board::Advance(Time time) {
    // With the clock standing still at 0 and actions at 3 and 7, Advance(10) moves by 3, 4 and 3.
    // A running clock may already be past a target, hence the lower limit of 0.
    const Time end = Now() + time;
    const auto& actions = mParts->actions;
    while (!actions.empty() && actions.begin()->first <= end) {
        mClock.Advance(std::max<Time>(actions.begin()->first - Now(), 0));
        RunDue();
    }
    mClock.Advance(std::max<Time>(end - Now(), 0));
}

void Board::OnCommand(const std::string& name, const std::string& help, std::function<std::string(Command&)> handler) {
    mParts->commands[name] = {help, std::move(handler)};
}

void Board::OnStatus(std::function<std::string()> part) {
    mParts->status.push_back(std::move(part));
}

std::string Board::Run(Command& command) {
    const auto found = mParts->commands.find(command.Name());
    if (found == mParts->commands.end()) {
        std::string known;
        for (const auto& [name, entry] : mParts->commands) known += (known.empty() ? "" : ", ") + name;
        throw CommandError("unknown command '" + command.Name() + "'; the board knows " + known);
    }
    // All that it changes comes at once, and what follows follows that, however long the computer takes.
    const Clock::Instant instant(mClock);
    try {
        return found->second.handler(command);
    } catch (const CommandError& fault) {
        throw CommandError(std::string(fault.what()) + ". Right is: " + found->second.help);
    }
}

std::string Board::Run(std::string_view line) {
    try {
        Command command(line, false);
        const std::string answer = command.Empty() ? "" : Run(command);
        return answer.empty() ? "ok" : answer;
    } catch (const std::exception& fault) {  // whatever a line brings about, the board stays on
        return std::string("error: ") + fault.what();
    }
}

}  // namespace board
