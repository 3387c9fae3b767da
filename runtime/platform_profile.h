#pragma once

// What this model has and where its limits are. Whoever would ask "which platform is this?" asks here instead.

#include "runtime/board_identity.h"

namespace orvista {

struct tRange {
    double min, max;
};

struct tPlatformProfile {
    ePlatform platform;

    // Inputs. Sources count from 0 for the analog channels, 9 for the digital ones, 31 for serial buses, 35 for
    // references.
    int analogChannels;
    int digitalChannels;  // 0 without logic inputs
    int serialBuses;
    int referenceMemories;
    int asics;  // 2: the second one serves channels 3 and 4
    bool HasSlave() const { return asics > 1; }
    bool IsFourChannel() const { return analogChannels == 4; }
    bool HasDigitalChannels() const { return digitalChannels > 0; }
    int LastDigitalSource() const { return digitalChannels + 8; }
    int LastPod() const { return digitalChannels / 8 - 1; }
    bool HasFiftyOhm() const { return platform != ePlatform::braskEntry; }  // else channels always have 1 Mohm

    // Acquisition.
    int bandwidthMHz;
    double sampleRate;  // of one converter, samples a second
    int maxSegments;
    bool equivalentTime;
    bool referenceClock;
    bool segmentAnalysis;

    // Functions.
    bool waveGenerator;
    bool measurementStatistics;
    bool waveformSearch;    // for edges, pulses, transitions and runts; serial search always
    bool advancedTriggers;  // runt, transition time, edge then edge, and pattern qualifiers besides Entered
    bool lan, gpib, usbDevice;

    // Limits of settings.
    tRange secondsPerDivision;
    tRange pulseWidth;       // seconds, pulse width and runt triggers
    tRange transitionTime;   // seconds
    tRange filterBandwidth;  // Hz, of the math filters

    // At the input connector, without a probe.
    tRange VoltsPerDivision(bool fiftyOhm) const;
    double MaxOffset(double voltsPerDivision, bool fiftyOhm = false) const;  // either sign
    double FineOffsetUpTo(bool fiftyOhm) const;  // V/div; above it the offset is wide and coarse
};

tPlatformProfile MakePlatformProfile(const tBoardId& board);
// The board's identity decides it, once the start has read that.
const tPlatformProfile& PlatformProfile();
void IdentifyPlatform(const tBoardId& board);

}  // namespace orvista
