#include "runtime/board_identity.h"

#include <cmath>
#include <cstdio>
#include <initializer_list>
#include <utility>

#include "board/bus.h"

namespace orvista {

namespace {

// Inputs of the board's converter.
enum eInput {
    channelsInput,
    bandwidthInput,
    sampleRateInput,
    gatingInput,
    revisionInput,
    familyInput,
    moduleInput,
    logicInput
};

std::string IdText(float volts, std::initializer_list<std::pair<int, const char*>> tags) {
    const int id = VoltsToId(volts);
    const char* tag = "[Unknown]";
    for (const auto& [known, name] : tags) {
        if (known == id) tag = name;
    }
    char text[64];
    std::snprintf(text, sizeof text, "%4fV Id: %d %s", static_cast<double>(volts), id, tag);
    return text;
}

ePlatform PlatformOf(int id) {
    switch (id) {
        case 1:
            return ePlatform::brask;
        case 2:
            return ePlatform::tarnik;
        case 3:
            return ePlatform::braskEntry;
        default:
            return ePlatform::unknown;
    }
}

tBoardId& TheBoard() {
    // Brask, four channels, 500 MHz, 5 GSa/s, REV2, with network and logic inputs.
    static tBoardId board = DecodeBoardId({0.23f, 0.69f, 0, 0, 1.25f, 0.23f, 0, 0});
    return board;
}

}  // namespace

int VoltsToId(float volts) {
    constexpr float nominal[] = {0.0f, 0.23f, 0.69f, 0.98f, 1.25f, 1.52f, 1.81f, 2.27f, 2.5f};
    for (int id = 0; id < 8; ++id) {
        if (volts < (nominal[id] + nominal[id + 1]) * 0.5f) return id;
    }
    return volts < 3.0f ? 8 : 0;  // above the reference the input isn't connected
}

tBoardId DecodeBoardId(const tBoardVoltages& volts) {
    tBoardId board;
    const auto id = [&](eInput input) { return VoltsToId(volts[input]); };
    board.platform = PlatformOf(id(familyInput));
    board.fourChannels = id(channelsInput) == 1;
    board.bandwidth = static_cast<eBandwidthClass>(id(bandwidthInput));
    board.fourGigasamples = id(sampleRateInput) == 1;
    board.gating = static_cast<eClockGating>(id(gatingInput));
    board.revision = static_cast<eBoardRev>(id(revisionInput));

    board.texts[0] = IdText(volts[channelsInput], {{0, "[2 Channel]"}, {1, "[4 Channel]"}});
    board.texts[1] = IdText(volts[bandwidthInput], {{0, "[100MHz]"}, {1, "[200MHz]"}, {2, "[500MHz]"}, {3, "[1GHz]"}});
    board.texts[2] = IdText(volts[sampleRateInput], {{0, "[5GSa]"}, {1, "[4GSa]"}});
    board.texts[3] =
        IdText(volts[gatingInput], {{0, "[Hoskar Gating]"}, {1, "[Acq Bd Gating]"}, {2, "[Ext. Oscillator]"}});
    board.texts[4] =
        IdText(volts[revisionInput],
               {{0, "[LP1]"}, {1, "[LP2]"}, {2, "[PP]"}, {3, "[FPR]"}, {4, "[REV2]"}, {5, "[REVX]"}, {6, "[REVXX]"}});
    if (board.platform != ePlatform::unknown) {
        board.texts[5] = IdText(volts[familyInput], {{1, "[Brask Perf]"}, {2, "[Tarnik]"}, {3, "[Brask Entry]"}});
    }
    if (board.platform == ePlatform::tarnik) {  // its two last inputs aren't wired; every one has logic inputs
        board.logicInputs = true;
        return board;
    }
    board.module = static_cast<eOptionModule>(id(moduleInput));
    board.logicInputs = id(logicInput) == 0;
    board.texts[6] = IdText(volts[moduleInput], {{0, "[LAN]"}, {1, "[GPIB]"}, {8, "[No Ext Mod]"}});
    board.texts[7] = IdText(volts[logicInput], {{0, "[MSO Rev A]"}});
    return board;
}

void SetBoardId(const tBoardId& board) {
    TheBoard() = board;
}

float ReadBoardAdc(int input) {
    constexpr float reference = 2.5f;
    return static_cast<float>(board::ReadAdc(input) >> 16) * reference / 1023;
}

tBoardVoltages ReadBoardVoltages() {
    tBoardVoltages volts;
    for (std::size_t input = 0; input < volts.size(); ++input) volts[input] = ReadBoardAdc(static_cast<int>(input));
    return volts;
}

const tBoardId& BoardId() {
    return TheBoard();
}

}  // namespace orvista
