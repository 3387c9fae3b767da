/*
 * Drives the temperature sensor over I2C. The setters change a copy of the configuration or status
 * byte and write the whole byte, so bits they do not name keep what was last written here.
 * SetUpSensor brings both bytes and the limits to a starting state; ReadTemperature polls for
 * data, pausing on the board's clock, and converts the reading.
 */
#include "hardware/chips/temperature_sensor.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>

#include "board/bus.h"
#include "hardware/chips/settling_manager.h"

namespace orvista {
namespace {

constexpr std::uint8_t address = 0x49;
enum eRegister : std::uint8_t {
    temperature = 0,
    configuration = 1,
    upperLimit = 2,
    lowerLimit = 3,
    status = 4,
    identity = 7
};
constexpr std::uint8_t dataAvailable = 1;

std::uint8_t ReadByte(eRegister reg) {
    std::array<std::uint8_t, 1> bytes{};
    // A failed read gives 0, which ReadTemperature takes for a sensor without data yet.
    return board::I2cRead(address, reg, bytes) ? bytes[0] : 0;
}

std::uint16_t ReadWord(eRegister reg) {
    std::array<std::uint8_t, 2> bytes{};
    // The high byte comes first: 0x0c, then 0x80 make 0x0c80.
    return board::I2cRead(address, reg, bytes) ? static_cast<std::uint16_t>(bytes[0] << 8 | bytes[1]) : 0;
}

void WriteByte(eRegister reg, std::uint8_t value) {
    // The register's number leads the data in the same transfer.
    const std::array<std::uint8_t, 2> bytes{reg, value};
    board::I2cWrite(address, bytes);
}

void WriteWord(eRegister reg, std::uint16_t value) {
    const std::array<std::uint8_t, 3> bytes{reg, static_cast<std::uint8_t>(value >> 8),
                                            static_cast<std::uint8_t>(value)};
    board::I2cWrite(address, bytes);
}

}  // namespace

cPellinTempSensor& TemperatureSensor() {
    static cPellinTempSensor sensor;
    return sensor;
}

// Bit 2 weighs 1/32 degree; negative readings are complements.
float cPellinTempSensor::ToDegrees(std::uint16_t reading) {
    // The cast makes bit 15 the sign before the shift drops the two lowest bits: 0x0c80 becomes
    // 800, thus 25 degrees, and 0xff80 becomes -32, thus -1.
    return static_cast<float>(static_cast<std::int16_t>(reading) >> 2) / 32.0f;
}

// Limits know quarter degrees: bit 14 weighs 128, bit 5 a quarter.
std::uint16_t cPellinTempSensor::FromLimit(float degrees) {
    // Parts of a quarter are cut off, and the size ends at 0x3ff quarters, 255.75 degrees, so that
    // it never reaches the sign bit. 80 degrees are 320 quarters, written as 0x2800, which
    // ToDegrees turns back into 80.
    const int quarters = std::min(static_cast<int>(std::fabs(degrees) * 4), 0x3ff);
    // For -5 degrees, 20 quarters give 640, and its negative is 0xfd80.
    return static_cast<std::uint16_t>(degrees < 0 ? -(quarters << 5) : quarters << 5);
}

void cPellinTempSensor::SetUpSensor() {
    constexpr std::uint8_t alertReset = 0x08, alertAndPowerDown = 0xb0, resolution = 0x60;
    // Clears power down, alerts and alert polarity, bits 7, 5 and 4, and sets bit 3. The one-shot
    // bit stays as an earlier SetOption left it.
    mConfiguration = static_cast<std::uint8_t>((mConfiguration & ~alertAndPowerDown) | alertReset);
    WriteByte(configuration, mConfiguration);
    mStatus = static_cast<std::uint8_t>(mStatus & ~resolution);
    WriteByte(status, mStatus);
    SetLimits(5, 80);
}

void cPellinTempSensor::SetOption(eOption option, bool on) {
    // The values of eOption are bit positions: `alerts` is 5 and gives the mask 0x20.
    const int bit = 1 << static_cast<int>(option);
    mConfiguration = static_cast<std::uint8_t>(on ? mConfiguration | bit : mConfiguration & ~bit);
    WriteByte(configuration, mConfiguration);
}

void cPellinTempSensor::SetResolution(int code) {
    // Code bits above the lowest two are dropped, so they cannot spill into the time-out bit: 5
    // acts as 1.
    mStatus = static_cast<std::uint8_t>((mStatus & ~0x60) | (code & 3) << 5);
    WriteByte(status, mStatus);
}

void cPellinTempSensor::DisableTimeOut(bool disabled) {
    mStatus = static_cast<std::uint8_t>((mStatus & 0x7f) | disabled << 7);
    WriteByte(status, mStatus);
}

void cPellinTempSensor::SetLimits(float lower, float upper) {
    WriteWord(upperLimit, FromLimit(upper));
    WriteWord(lowerLimit, FromLimit(lower));
}

float cPellinTempSensor::ReadTemperature() {
    constexpr int mostWaits = 24;
    // Looks up to 25 times with 24 pauses of 5 ms between them, so a sensor without data costs
    // about 120 ms before noReading is returned.
    for (int waits = 0; !(ReadByte(status) & dataAvailable); ++waits) {
        if (waits == mostWaits) return noReading;
        Settling().WaitMilliseconds(5);
    }
    return ToDegrees(ReadWord(temperature));
}

std::string cPellinTempSensor::StatusText() const {
    // These values come from the sensor, whereas the brackets behind the configuration and status
    // titles show the copies held here.
    const unsigned config = ReadByte(configuration), id = ReadWord(identity), state = ReadByte(status);
    const unsigned upper = ReadWord(upperLimit), lower = ReadWord(lowerLimit);
    char text[1400];
    // The arguments must match the conversions of the joined text in number and order; a line
    // added above needs its argument at the same place below. Output beyond the buffer is cut off.
    std::snprintf(text, sizeof text,
                  "\nConfiguration register [0x%X] = 0x%X\n"
                  "   One Shot        = %d\n   Alert reset     = %d\n   Alert polarity  = %d\n"
                  "   Alert enable    = %d\n   Full power down = %d\n"
                  "\nID Register (%d) = 0x%04X\n"
                  "   Die revision    = 0x%1X\n   Product ID      = 0x%02X\n   Manufacturer ID = 0x%02X\n"
                  "\nUpper temperature limit [0x%04X][%.2fC]\nLower temperature limit [0x%04X][%.2fC]\n"
                  "\nControl/Status register [0x%X] = 0x%1X\n"
                  "   Data available flag          = %d\n   Temperature low flag         = %d\n"
                  "   Temperature high flag        = %d\n   Temperature alert pin status = %d\n"
                  "   Temperature resolution       = %d\n   Time out disabled            = %d\n",
                  mConfiguration, config, config >> 2 & 1, config >> 3 & 1, config >> 4 & 1, config >> 5 & 1,
                  config >> 7 & 1, identity, id, id & 0xf, id >> 4 & 0xf, id >> 8, upper,
                  ToDegrees(static_cast<std::uint16_t>(upper)), lower, ToDegrees(static_cast<std::uint16_t>(lower)),
                  mStatus, state, state & 1, state >> 1 & 1, state >> 2 & 1, state >> 3 & 1, state >> 5 & 3,
                  state >> 7 & 1);
    return text;
}

}  // namespace orvista
