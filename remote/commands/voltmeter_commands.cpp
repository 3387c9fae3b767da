#include <optional>

#include "remote/commands/command_tables.h"
#include "runtime/number_text.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/acquisition/voltmeter_reading.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

void Answer(RemoteCall& call, std::optional<double> value, double resolution, int digits) {
    call.answer(value ? remFormatNumberText(*value, resolution, digits) : "9.9E+37");
}

// The number that the screen shows.
Happening current(RemoteCall& call) {
    const tVoltmeterReading reading = VoltmeterReading();
    const bool isFrequency = reading.mode == eDvmModes::frequency;
    Answer(call, reading.Shown(), isFrequency ? reading.frequencyResolution : reading.resolution, 3);
    return Happening::success;
}

Happening frequency(RemoteCall& call) {
    const tVoltmeterReading reading = VoltmeterReading();
    Answer(call, reading.ShownFrequency(), reading.frequencyResolution, 5);
    return Happening::success;
}

constexpr CommandRow voltmeterRows[] = {
    {":DVM:ARANge", control(dvmsAutoRange)}, {":DVM:CURRent", get(current).atAnyTime()},
    {":DVM:ENABle", control(dvmsState)},     {":DVM:FREQuency", get(frequency).atAnyTime()},
    {":DVM:MODE", control(dvmMode)},         {":DVM:SOURce", control(dvmSrc)},
};

}  // namespace

constinit const cCommandTree::Table voltmeterCommands = voltmeterRows;

}  // namespace orvista
