#pragma once

// What the acquisition ASIC can store: its store modes, and for a time across the screen the decimation and depth.

#include <cstdint>
#include <string>
#include <string_view>

#include "controls/enumerations/acq_mode.h"
#include "hardware/setup/ticks.h"

namespace orvista {

// How samples lie in acquisition memory. The numbers are those of the ASIC's store registers.
enum class eStoreMode : std::int8_t {
    none = -1,
    // Analog channels that share a converter: 1, 2 or 4. Plain samples, the same with any one of several kept, minimum
    // and maximum, 16 bits.
    oneNormal = 0,
    oneDecimated,
    onePeak,
    oneHighRes,
    twoNormal = 4,
    twoDecimated,
    twoPeak,
    twoHighRes,
    fourNormal = 8,
    fourDecimated,
    fourPeak,
    fourHighRes,
    oneRepetitive = 12,
    twoRepetitive,
    fourRepetitive,  // equivalent time
    onePod = 15,
    onePodGlitch,
    twoPods,
    twoPodsGlitch,
    oneLane = 19,
    oneLaneGlitch,
    twoLanes,
    twoLanesGlitch,
    fourLanes,
    fourLanesGlitch,  // serial buses
};

std::string_view StoreModeName(eStoreMode mode);  // "S_2C_HRM"
int ConfigFactor(eStoreMode mode);                // bytes that one time step of all its channels takes in memory
bool IsPeakMode(eStoreMode mode);
bool IsHighResMode(eStoreMode mode);
bool IsPlainMode(eStoreMode mode);                                   // analog, one byte a sample
bool IsDitheredMode(eStoreMode mode);                                // of these, any one of several
eStoreMode DitheredMode(eStoreMode mode, std::uint32_t decimation);  // where there are several; else the same
int ChannelsSharing(eStoreMode mode);                                // 1, 2 or 4 channels, pods or lanes
bool IsRepetitiveMode(eStoreMode mode);
// How the hardware hands over a reduced record: with minimum and maximum of each point, or with its mean in 16 bits.
eStoreMode MeasuredMode(eStoreMode mode, bool mean);

enum class eAcqKind : std::uint8_t { analog, digital, serial };

inline constexpr std::uint32_t kAcqMemory = 4'000'000;          // bytes of a normal acquisition
inline constexpr std::uint32_t kShortMemory = 100'000;          // samples while rolling, and of a segment at most
inline constexpr std::uint32_t kMemoryBytes = 4 * 1024 * 1024;  // the memory of a chip, which segments share

// The places of a record in equivalent time are so far apart, or a multiple or half of it.
inline constexpr tTicks kPlaceStep = ToTicks(10e-12);

struct tTimingRequest {
    eAcqKind kind = eAcqKind::analog;
    eAcqMode acqMode = eAcqMode::normal;
    int timebaseIndex = 0;
    tTicks screenTime = 0;  // across the window; 0: ten divisions of the time base step
    int sharing = 1;        // channels that share a converter, pods, or serial lanes
    bool fastClock = true;  // 5 GSa/s, else 4
    bool shortMemory = false;
    tTicks repetitive = 0;     // in equivalent time: the shortest window that needs a sample for each pixel
    tTicks beforeTrigger = 0;  // so long before it the window begins
    std::uint32_t leastDecimation = 1;
};

struct tTiming {
    eStoreMode mode = eStoreMode::none;
    std::uint32_t decimation = 1;
    std::uint32_t places = 1;    // of a record in equivalent time, between two samples of one acquisition
    std::uint32_t minDepth = 0;  // samples that fill the window
    std::uint32_t maxDepth = 0;
};

// Samples per second at decimation 1, and the time between them.
std::int64_t MaxSampleRate(eAcqKind kind, bool fastClock);
tTicks BaseSamplePeriod(eAcqKind kind, bool fastClock);

tTiming LookupTiming(const tTimingRequest& request);

}  // namespace orvista
