/*
 * Turns the board's identity into a profile of what the model has and how far its settings go.
 * MakePlatformProfile joins a row chosen by platform and a row chosen by bandwidth with the
 * board's own options, and the member functions work out limits that also depend on the input's
 * setting. The program shares one profile: its first use builds it from BoardId, and
 * IdentifyPlatform overwrites it in place.
 */
#include "runtime/platform_profile.h"

#include <algorithm>

namespace orvista {

namespace {

// Where the three platforms differ, whatever their channels and bandwidth.
constexpr struct {
    ePlatform platform;
    int digitalChannels, serialBuses, referenceMemories, maxSegments;
    bool equivalentTime, referenceClock, fullModel;  // full: all that the entry model lacks
} platforms[] = {
    {ePlatform::tarnik, 16, 2, 4, 2000, true, true, true},
    {ePlatform::brask, 16, 2, 2, 1000, false, false, true},
    {ePlatform::braskEntry, 8, 1, 2, 250, false, false, false},
};

// Faster models resolve shorter pulses and offer faster time bases.
constexpr struct {
    // The number in board.bandwidth is the index of the row, so the order of the rows matters.
    int megahertz;
    double secondsPerDivision, pulseWidth, transitionTime;
} speeds[] = {
    {100, 2e-9, 10e-9, 15e-9},
    {200, 1e-9, 5e-9, 10e-9},
    {500, 500e-12, 2e-9, 3e-9},
    {1000, 500e-12, 2e-9, 1e-9},
};
constexpr double slowestScale = 50, longestTime = 10;

// Ends of the fine offset range, where the front end's divider comes in: 200 mV a division, on the 50 ohm path of the
// fast models 100 mV. A hair above for rounding.
constexpr double fineOffset = 0.201, fastFineOffset = 0.101;

}  // namespace

tPlatformProfile MakePlatformProfile(const tBoardId& board) {
    const auto row = std::find_if(std::begin(platforms), std::end(platforms),
                                  [&](const auto& platform) { return platform.platform == board.platform; });
    // A platform without a row gets brask's, and profile.platform then says brask, too.
    const auto& platform = row == std::end(platforms) ? platforms[1] : *row;
    const auto& speed = speeds[std::clamp(static_cast<int>(board.bandwidth), 0, 3)];

    // The empty braces matter: gpib and usbDevice aren't set below and stay false.
    tPlatformProfile profile{};
    profile.platform = platform.platform;
    profile.analogChannels = board.fourChannels ? 4 : 2;
    profile.digitalChannels = board.logicInputs ? platform.digitalChannels : 0;
    profile.serialBuses = platform.serialBuses;
    profile.referenceMemories = platform.referenceMemories;
    // Four channels alone don't bring the second one: braskEntry stays at 1.
    profile.asics = board.fourChannels && platform.fullModel ? 2 : 1;

    profile.bandwidthMHz = speed.megahertz;
    profile.sampleRate = board.fourGigasamples ? 4e9 : 5e9;
    profile.maxSegments = platform.maxSegments;
    profile.equivalentTime = platform.equivalentTime;
    profile.referenceClock = platform.referenceClock;
    profile.segmentAnalysis = platform.fullModel;

    profile.waveGenerator = platform.fullModel;
    profile.measurementStatistics = platform.fullModel;
    profile.waveformSearch = platform.fullModel;
    profile.advancedTriggers = platform.fullModel;
    profile.lan = true;  // the computer's own

    profile.secondsPerDivision = {speed.secondsPerDivision, slowestScale};
    profile.pulseWidth = {speed.pulseWidth, longestTime};
    profile.transitionTime = {speed.transitionTime, longestTime};
    profile.filterBandwidth = {1, speed.megahertz * 1e6};
    return profile;
}

tRange tPlatformProfile::VoltsPerDivision(bool fiftyOhm) const {
    return {1e-3, fiftyOhm ? 1.0 : 5.0};
}

double tPlatformProfile::FineOffsetUpTo(bool fiftyOhm) const {
    // For example, 150 mV a division on a 1000 MHz brask is fine at 1 Mohm, with 2 V of offset,
    // but coarse at 50 ohm, with 50 V.
    return fiftyOhm && bandwidthMHz == 1000 && platform != ePlatform::tarnik ? fastFineOffset : fineOffset;
}

double tPlatformProfile::MaxOffset(double voltsPerDivision, bool fiftyOhm) const {
    const bool fine = voltsPerDivision < FineOffsetUpTo(fiftyOhm);
    // Tarnik has a third step below 10 mV a division: 5 mV allows 5 V, 100 mV allows 20 V and 500
    // mV allows 75 V.
    if (platform == ePlatform::tarnik) return voltsPerDivision < 0.01 ? 5 : fine ? 20 : 75;
    return fine ? 2 : 50;
}

namespace {

tPlatformProfile& TheProfile() {
    static tPlatformProfile profile = MakePlatformProfile(BoardId());
    return profile;
}

}  // namespace

const tPlatformProfile& PlatformProfile() {
    return TheProfile();
}

void IdentifyPlatform(const tBoardId& board) {
    SetBoardId(board);
    // References that PlatformProfile gave out before stay valid and show the new values. Nothing
    // locks the object, so this belongs before other threads read it.
    TheProfile() = MakePlatformProfile(board);
}

}  // namespace orvista
