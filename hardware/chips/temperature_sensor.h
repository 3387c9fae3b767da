#pragma once

// The board's temperature sensor.

#include <cstdint>
#include <string>

namespace orvista {

class cPellinTempSensor {
public:
    static constexpr float noReading = -256.0f;  // the sensor gave no data

    void SetUpSensor();
    float ReadTemperature();         // degrees Celsius
    std::string StatusText() const;  // configuration, identification, limits, status

    // The sensor's own formats.
    static float ToDegrees(std::uint16_t reading);
    static std::uint16_t FromLimit(float degrees);

private:
    std::uint8_t mConfiguration = 0;
    std::uint8_t mStatus = 0;
};

cPellinTempSensor& TemperatureSensor();

}  // namespace orvista
