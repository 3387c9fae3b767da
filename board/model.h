#pragma once

// Which instrument the board is, and the identification voltages that follow from it.

#include "board/command.h"

namespace board {

enum class Platform { tarnik, brask, entry };

struct Model {
    Platform platform = Platform::brask;
    int channels = 4;      // analog
    int bandwidth = 500;   // MHz
    int samplesPerNs = 5;  // 5 or 4 GSa/s
    int digital = 16;      // digital channels
    int module = 0;        // option module: 0 LAN, 1 GPIB, 2 none
    int Asics() const { return platform == Platform::entry || channels == 2 ? 1 : 2; }
};

// "model brask channels=4 bandwidth=500 rate=5 digital=16 module=lan"
Model ReadModel(Command& command);
std::string Describe(const Model& model);

double StrapVoltage(const Model& model, int input);

}  // namespace board
