/*
 * Gives remote programs the voltmeter's settings and its readings. The settings go straight to
 * their controls through the table, while the two readings pass through FirstReading, which may
 * wait up to a second for a measurement, and then through Answer, which turns a number or its
 * absence into text.
 */
#include <chrono>
#include <optional>

#include "controls/engine.h"
#include "remote/commands/command_tables.h"
#include "runtime/action_turn.h"
#include "runtime/clocks.h"
#include "runtime/number_text.h"
#include "runtime/os_threads.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/acquisition/voltmeter_reading.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

void Answer(RemoteCall& call, std::optional<double> value, double resolution, int digits) {
    // Without a value the answer is still a number, far above any real reading, so that programs
    // can parse it as usual.
    call.Answer(value ? RemFormatNumberText(*value, resolution, digits) : "9.9E+37");
}

// After a change the first reading takes a moment.
tVoltmeterReading FirstReading() {
    ResolveCtrlSys();
    // The state is tested again on each turn, since others may act during the wait and switch the
    // voltmeter off. If it is off from the start, there is no wait.
    for (const cDeadline deadline(std::chrono::seconds(1)); dvmsState && !deadline.Expired();) {
        if (VoltmeterReading().status != eVoltmeterStatus::noReading) break;
        // Lives until the end of the turn, so others can act during the sleep. Without it, or when
        // it is in vain, waiting on would bring nothing.
        const Os::cLetOthersAct others;
        if (!others || others.IsInVain()) break;
        Os::Sleep(std::chrono::milliseconds(5));
    }
    // Read afresh, however the loop ended. After a timeout it may still hold no reading, so
    // callers must cope with that.
    return VoltmeterReading();
}

// The number that the screen shows.
Happening Current(RemoteCall& call) {
    const tVoltmeterReading reading = FirstReading();
    const bool isFrequency = reading.mode == eDvmModes::frequency;
    // The resolution must suit the unit: in frequency mode the one in volts would round wrongly.
    Answer(call, reading.Shown(), isFrequency ? reading.frequencyResolution : reading.resolution, 3);
    return Happening::success;
}

Happening Frequency(RemoteCall& call) {
    const tVoltmeterReading reading = FirstReading();
    // Doesn't look at the mode, so the frequency can be asked for beside a voltage.
    Answer(call, reading.ShownFrequency(), reading.frequencyResolution, 5);
    return Happening::success;
}

constexpr CommandRow voltmeterRows[] = {
    {":DVM:ARANge", Control(dvmsAutoRange)},
    {":DVM:CURRent", Get(Current), "What the voltmeter reads, in the unit of its mode."},
    {":DVM:ENABle", Control(dvmsState), "Switches the voltmeter on. It needs the normal time mode."},
    {":DVM:FREQuency", Get(Frequency), "The frequency of its signal, with five digits."},
    {":DVM:MODE", Control(dvmMode),
     "The constant part (DC), the effective value with it (DCRMs) or without it (ACRMs), or the frequency."},
    {":DVM:SOURce", Control(dvmSrc), "The channel that it reads."},
};

}  // namespace

constinit const cCommandTree::Table voltmeterCommands = voltmeterRows;

}  // namespace orvista
