#pragma once

// The board's temperature sensor.

#include <cstdint>
#include <string>

namespace orvista {

class cPellinTempSensor {
public:
    static constexpr float noReading = -256.0f;  // the sensor gave no data

    void SetUpSensor();
    float ReadTemperature();  // degrees Celsius
    enum class eOption { oneShot = 2, resetsAlert = 3, alertIsHigh = 4, alerts = 5, isOff = 7 };
    void SetOption(eOption option, bool on);
    bool HasOption(eOption option) const { return mConfiguration >> static_cast<int>(option) & 1; }
    void SetResolution(int code);  // 0 to 3, the highest last
    int Resolution() const { return mStatus >> 5 & 3; }
    void DisableTimeOut(bool disabled);
    bool IsTimeOutDisabled() const { return mStatus >> 7 & 1; }
    void SetLimits(float lower, float upper);  // degrees Celsius; beyond them it raises its alert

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
