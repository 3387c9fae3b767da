/*
 * Puts the counters of a serial bus decoder into one line of text for a menu. FrameCounts takes
 * the selected bus, picks a builder by its decoding mode and returns empty text for modes that
 * have none. A builder fetches the counters from SerialMgr, formats the numbers with Count and
 * Percent and hands them to Line, which shows OFF in place of the values while Counts says that
 * the bus isn't decoded.
 */
#include "ui/menus/bus_counts.h"

#include <array>
#include <cstdint>
#include <cstdio>
#include <optional>
#include <vector>

#include "hardware/serial/serial_manager.h"
#include "settings/serial/bus_routines.h"
#include "settings/serial/serial_controls.h"

namespace orvista {
namespace {

using namespace ctrl;

// The master switch, the switch of the bus and the decoder itself must agree. A bus that is
// switched on but not decoded reads as off.
bool Counts(int bus) {
    return serialDecodeMasterState && serialDecodeState.Get(bus) == eState::on && SerialMgr().IsDecoded(bus);
}

struct tField {
    const char* name;
    std::string value;
};

// The names stay while the bus is off: "WORDS: OFF   ERRORS: OFF".
std::string Line(bool isOn, const std::vector<tField>& fields) {
    std::string text;
    for (const tField& field : fields)
        text += (text.empty() ? "" : "   ") + std::string(field.name) + ": " + (isOn ? field.value : "OFF");
    return text;
}

std::string Percent(double part) {
    std::array<char, 16> text{};
    std::snprintf(text.data(), text.size(), "%3.1f%%", part);
    return text.data();
}

// The hardware stops at the highest number. What is a part of a total tells how large it is.
std::string Count(std::uint32_t count, int digits, std::optional<std::uint32_t> total = {}) {
    if (count == UINT32_MAX) return "OVERFLOW";
    std::string text = std::to_string(count);
    // Pads but doesn't cut: a number with more digits is shown whole. Without this test the
    // subtraction below would wrap around for it.
    if (text.size() < static_cast<std::size_t>(digits))
        text.insert(0, static_cast<std::size_t>(digits) - text.size(), '0');
    // A total of 0 gives 0.0% instead of a division by zero. 12 of 1200 with ten digits gives
    // "0000000012(1.0%)".
    return total ? text + "(" + Percent(*total == 0 ? 0 : 100.0 * count / *total) + ")" : text;
}

std::string CanCounts(int bus) {
    const tCanCounts counts = SerialMgr().GetCanCounters(bus);
    const std::uint32_t total = counts.frames + counts.overloads + counts.errors;
    // FRAMES shows the sum, but a frame counter that has stopped is passed on alone: with anything
    // added it would wrap to a small number and no longer read as OVERFLOW. 1180 frames, 12
    // overloads and 8 errors show 1200 frames, with shares of 1.0% and 0.7%.
    return Line(Counts(bus), {{"FRAMES", counts.frames == UINT32_MAX ? Count(counts.frames, 10) : Count(total, 10)},
                              {"OVLD", Count(counts.overloads, 9, total)},
                              {"ERR", Count(counts.errors, 9, total)},
                              {"LOAD", Percent(LoadInPercent(SerialMgr().GetCanLoad(bus)))}});
}

std::string FlexRayCounts(int bus) {
    const tFlexRayCounts counts = SerialMgr().GetFlexRayCounters(bus);
    // Null and sync frames are shares of the frame counter itself; unlike for CAN, nothing is
    // added to it.
    return Line(Counts(bus), {{"FRAMES", Count(counts.frames, 10)},
                              {"NULL", Count(counts.nullFrames, 10, counts.frames)},
                              {"SYNC", Count(counts.syncFrames, 10, counts.frames)}});
}

}  // namespace

std::string UartCounts(int bus) {
    const tUartCounts counts = SerialMgr().GetUartCounters(bus);
    return Line(Counts(bus), {{"RX FRAMES", Count(counts.received, 10)},
                              {"TX FRAMES", Count(counts.sent, 10)},
                              {"ERR", Count(counts.errors, 10, counts.received + counts.sent)}});
}

std::string A429Counts(int bus) {
    const tA429Counts counts = SerialMgr().GetA429Counters(bus);
    return Line(Counts(bus), {{"WORDS", Count(counts.words, 10)}, {"ERRORS", Count(counts.errors, 10)}});
}

std::string FrameCounts() {
    const int bus = static_cast<int>(serialBusSel.Get());
    switch (serialDecodeMode.Get(bus)) {
        case eSerialDecodeMode::can:
            return CanCounts(bus);
        case eSerialDecodeMode::flexRay:
            return FlexRayCounts(bus);
        case eSerialDecodeMode::uart:
            return UartCounts(bus);
        case eSerialDecodeMode::a429:
            return A429Counts(bus);
        // Listed instead of a default, so that the compiler can warn when a mode is added without
        // a decision here.
        case eSerialDecodeMode::off:
        case eSerialDecodeMode::i2c:
        case eSerialDecodeMode::spi:
        case eSerialDecodeMode::lin:
        case eSerialDecodeMode::i2s:
        case eSerialDecodeMode::m1553:
            break;
    }
    return {};
}

}  // namespace orvista
