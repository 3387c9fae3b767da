/*
 * Turns the words of a model command into a checked Model, writes a Model back as text, and gives
 * the voltage that each identification input shows for it. Platform and module serve as indexes
 * into several tables here, so the order of the names, of the choices in Read and of the number
 * tables in StrapVoltage must agree.
 */
#include "board/model.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace board {
namespace {

// Indexed by the value of Platform.
constexpr const char* platforms[] = {"tarnik", "brask", "entry"};
constexpr const char* modules[] = {"lan", "gpib", "none"};

// The resistor dividers' voltages; the instrument reads their numbers back.
constexpr std::array<double, 9> idVolts = {0.0, 0.23, 0.69, 0.98, 1.25, 1.52, 1.81, 2.27, 2.5};

int OneOf(Command& command, const std::string& name, int fallback, std::initializer_list<int> allowed) {
    const double value = command.Number(name, fallback);
    const auto found = std::find(allowed.begin(), allowed.end(), static_cast<int>(value));
    if (found != allowed.end() && *found == value) return *found;
    std::string text;
    for (int choice : allowed) text += (text.empty() ? "" : ", ") + std::to_string(choice);
    throw CommandError(name + " must be one of " + text);
}

Model Read(Command& command) {
    Model model;
    // Read first, because defaults and allowed values below depend on it.
    model.platform = static_cast<Platform>(command.Choice("platform", {"tarnik", "brask", "entry"}));
    const bool entry = model.platform == Platform::entry;
    model.channels = OneOf(command, "channels", 4, {2, 4});
    model.bandwidth = OneOf(command, "bandwidth", entry ? 200 : 500, {100, 200, 500, 1000});
    model.samplesPerNs = OneOf(command, "rate", 5, {4, 5});
    const int digital = entry ? 8 : 16;
    const bool optional = model.platform != Platform::tarnik;
    // Digital channels are there in full or not at all: 0 or 8 on entry, 0 or 16 on brask. On
    // tarnik 16 is the one value allowed.
    model.digital = optional ? OneOf(command, "digital", digital, {0, digital}) : OneOf(command, "digital", 16, {16});
    const std::string module = command.Text("module", "lan");
    const auto found = std::find(std::begin(modules), std::end(modules), module);
    if (found == std::end(modules)) throw CommandError("module must be lan, gpib or none");
    model.module = static_cast<int>(found - std::begin(modules));
    command.Done();
    return model;
}

}  // namespace

// Adds a complete, valid command to the message of a failed one.
Model ReadModel(Command& command) {
    try {
        return Read(command);
    } catch (const CommandError& fault) {
        throw CommandError(std::string(fault.what()) +
                           ". Right is: model brask channels=4 bandwidth=500 rate=5 digital=16 module=lan");
    }
}

// The same words and order that ReadModel takes, so the text can be given back after "model".
std::string Describe(const Model& model) {
    return std::string(platforms[static_cast<int>(model.platform)]) + " channels=" + std::to_string(model.channels) +
           " bandwidth=" + std::to_string(model.bandwidth) + " rate=" + std::to_string(model.samplesPerNs) +
           " digital=" + std::to_string(model.digital) + " module=" + modules[model.module];
}

double StrapVoltage(const Model& model, int input) {
    // Numbers of steps in idVolts, by platform and by module: brask gives step 1, 0.23 V, and no
    // module gives step 8, 2.5 V.
    constexpr int familyIds[] = {2, 1, 3};
    constexpr int moduleIds[] = {0, 1, 8};
    constexpr int revision2 = 4;
    switch (input) {
        case 0:
            // A comparison serves as the index: false is step 0, true is step 1.
            return idVolts[model.channels == 4];
        case 1:
            // Thresholds from the top down: 1000 gives step 3, 500 step 2 (0.69 V), 200 step 1 and
            // 100 step 0.
            return idVolts[model.bandwidth >= 1000 ? 3 : model.bandwidth >= 500 ? 2 : model.bandwidth >= 200];
        case 2:
            return idVolts[model.samplesPerNs == 4];
        case 4:
            return idVolts[revision2];
        case 5:
            return idVolts[familyIds[static_cast<int>(model.platform)]];
        case 6:
            return idVolts[moduleIds[model.module]];
        case 7:
            return idVolts[model.digital == 0];
        default:
            // Input 3 ends here as well.
            return 0;
    }
}

}  // namespace board
