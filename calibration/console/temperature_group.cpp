// TEMP_SENSOR: the board's temperature sensor.

#include "calibration/console/console.h"
#include "hardware/chips/temperature_sensor.h"

namespace orvista {
namespace {

using eOption = cPellinTempSensor::eOption;

// The option is a template argument, so that each row of the table can name a plain function. The
// answer is 1 or 0, converted from bool.
template <eOption option>
double Read(const cDebugCall&) {
    return TemperatureSensor().HasOption(option);
}
template <eOption option>
void Write(const cDebugCall&, double on) {
    // Any value other than 0 switches the option on.
    TemperatureSensor().SetOption(option, on != 0);
}

// Degrees Celsius from LOW to HIGH.
bool SetLimits(cDebugCall& call) {
    constexpr double lowest = -255, highest = 255;
    const std::optional<double> low = call.GetNumber("LOW"), high = call.GetNumber("HIGH");
    // The condition is written as a negated whole so that a NaN, which fails every comparison, is
    // refused as well. LOW must be strictly below HIGH: 20 and 80 pass, 80 and 80 do not. Nothing
    // reaches the sensor unless both limits are given and valid.
    if (!low || !high || !(*low >= lowest && *low < *high && *high <= highest)) return false;
    TemperatureSensor().SetLimits(static_cast<float>(*low), static_cast<float>(*high));
    return true;
}

// Rows with a handler return their own success; rows with read and write members describe a value.
// TEMP_RES and DISABLE_TO have lambdas because the sensor offers methods of their own for them
// instead of an eOption.
constexpr tDebugWord words[] = {
    {"GET_TEMP",
     [](cDebugCall& call) {
         const float degrees = TemperatureSensor().ReadTemperature();
         call.SetResponse("TEMP", static_cast<double>(degrees));
         // TEMP is answered even when the sensor gave no reading. Only the return value tells the
         // two cases apart, so the marker must not be taken for a temperature.
         return degrees != cPellinTempSensor::noReading;
     }},
    {.word = "ONE_SHOT", .read = Read<eOption::oneShot>, .write = Write<eOption::oneShot>},
    {.word = "ALERT", .read = Read<eOption::alerts>, .write = Write<eOption::alerts>},
    {.word = "POLARITY", .read = Read<eOption::alertIsHigh>, .write = Write<eOption::alertIsHigh>},
    {.word = "POW_MODE", .read = Read<eOption::isOff>, .write = Write<eOption::isOff>},  // 1: off
    {"SET_LIMITS", SetLimits},
    {.word = "TEMP_RES",
     .read = [](const cDebugCall&) -> double { return TemperatureSensor().Resolution(); },
     .write = [](const cDebugCall&, double code) { TemperatureSensor().SetResolution(static_cast<int>(code)); },
     .highest = 3},
    {.word = "DISABLE_TO",
     .read = [](const cDebugCall&) -> double { return TemperatureSensor().IsTimeOutDisabled(); },
     .write = [](const cDebugCall&, double disabled) { TemperatureSensor().DisableTimeOut(disabled != 0); }},
    {.word = "RESET_ALERT", .read = Read<eOption::resetsAlert>, .write = Write<eOption::resetsAlert>},
    {"DUMP",
     [](cDebugCall& call) {
         call.SetResponse("TEXT", TemperatureSensor().StatusText());
         return true;
     }},
};

}  // namespace

constinit const cDebugGrp temperatureGroup{"TEMP_SENSOR", words};

}  // namespace orvista
