#pragma once

// Which board this is: eight voltages, each set by a resistor divider, read once at the start.

#include <array>
#include <string>

namespace orvista {

enum class ePlatform : int { tarnik = 0, brask = 1, braskEntry = 2, unknown = 3 };

// Later revisions have higher numbers: callers compare with "at least".
enum class eBoardRev : int { lp1, lp2, pp, fpr, rev2, revX, revXX, unknown };

enum class eBandwidthClass : int { mhz100, mhz200, mhz500, ghz1, unknown };
enum class eClockGating : int { asic, acquisitionBoard, externalOscillator, unknown };
enum class eOptionModule : int { lan = 0, gpib = 1, none = 8, unknown = 9 };

// A voltage outside a field's list leaves a number without a name in it.
struct tBoardId {
    ePlatform platform = ePlatform::unknown;
    bool fourChannels = false;
    eBandwidthClass bandwidth = eBandwidthClass::unknown;
    bool fourGigasamples = false;  // else five
    eClockGating gating = eClockGating::unknown;
    eBoardRev revision = eBoardRev::unknown;
    eOptionModule module = eOptionModule::unknown;  // not fitted to a Tarnik, as the next
    bool logicInputs = false;
    // As read, in the order channels, bandwidth, sample rate, gating, revision, platform, module, logic inputs:
    // "1.250000V Id: 4 [REV2]".
    std::array<std::string, 8> texts;
};

using tBoardVoltages = std::array<float, 8>;  // by input of the board's converter

int VoltsToId(float volts);
tBoardId DecodeBoardId(const tBoardVoltages& volts);

float ReadBoardAdc(int input);  // volts
tBoardVoltages ReadBoardVoltages();

const tBoardId& BoardId();  // of this instrument; before it was read, of the one that the board is by default
void SetBoardId(const tBoardId& board);

}  // namespace orvista
