#pragma once

// The instrument's software exists in two builds. Where the earlier one does something differently, it is asked here;
// "--build earlier" starts it.

#include <string_view>

namespace orvista {

struct tBuildVariant {
    std::string_view name;

    bool hasLaterSettings;      // settings/builds.cpp lists them
    bool numbersProbeModules;   // their settings count as a group before those of the channels
    bool hasLaterMeasurements;  // bit rate, and those of a current probe's two ranges
    bool scalesPower;           // a product of volts and amperes begins at the scale that shows most of it
    bool beginsWithSquareWave;  // as the arbitrary waveform; else with two points at 0
    bool ordersSegmentsByTime;  // in memory that is filled in circles; else as they lie there
    int quietMsBeforeSave;      // without input, before a changed setup is kept
    bool announcedAfterReset;   // by mDNS, after the LAN's settings were reset
    bool keepsGivenAddress;     // in the file of network settings; else only what somebody has applied
    bool printsDumpSize;        // with the set-up of the FPGA's search
    bool fpgaTriggersOnSpi;     // where there is one ASIC; else that one does, which gets the signals directly
    bool explainsProbeCheck;    // can be asked for with a current probe, and says why that one isn't checked
};

inline constexpr tBuildVariant buildVariants[] = {
    {.name = "current",
     .hasLaterSettings = true,
     .numbersProbeModules = true,
     .hasLaterMeasurements = true,
     .scalesPower = true,
     .beginsWithSquareWave = true,
     .ordersSegmentsByTime = true,
     .quietMsBeforeSave = 1900,
     .announcedAfterReset = false,
     .keepsGivenAddress = false,
     .printsDumpSize = true,
     .fpgaTriggersOnSpi = true,
     .explainsProbeCheck = true},
    {.name = "earlier",
     .hasLaterSettings = false,
     .numbersProbeModules = false,
     .hasLaterMeasurements = false,
     .scalesPower = false,
     .beginsWithSquareWave = false,
     .ordersSegmentsByTime = false,
     .quietMsBeforeSave = 1800,
     .announcedAfterReset = true,
     .keepsGivenAddress = true,
     .printsDumpSize = false,
     .fpgaTriggersOnSpi = false,
     .explainsProbeCheck = false},
};

// The one that this run was started as.
const tBuildVariant& BuildVariant();

}  // namespace orvista
