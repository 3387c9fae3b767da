/*
 * Chooses how a record is stored: from the kind of acquisition, the time base step and the sharing
 * of converters it derives store mode, decimation, depth and, in equivalent time, the places
 * between samples. LookupTiming leads: it takes a mode, raises the decimation until ten divisions
 * fit in memory, and then may switch to a repetitive mode. The other functions classify modes or
 * convert them by arithmetic on their numbers, so the order of the enumeration and of the mode
 * table must stay in step.
 */
#include "hardware/setup/timing_table.h"

#include <array>

#include "hardware/setup/horizontal_axis.h"

namespace orvista {
namespace {

struct tStoreMode {
    std::string_view name;
    std::uint8_t factor;   // bytes of a time step
    std::uint8_t sharing;  // channels, pods or lanes
};

// By number of the mode.
constexpr std::array<tStoreMode, 25> kModes{{
    {"S_1C_NORM", 1, 1},      {"S_1C_LFD", 1, 1},    {"S_1C_BM", 4, 1},       {"S_1C_HRM", 2, 1},
    {"S_2C_NORM", 2, 2},      {"S_2C_LFD", 2, 2},    {"S_2C_BM", 8, 2},       {"S_2C_HRM", 4, 2},
    {"S_4C_NORM", 4, 4},      {"S_4C_LFD", 4, 4},    {"S_4C_BM", 16, 4},      {"S_4C_HRM", 8, 4},
    {"S_1C_RR", 1, 1},        {"S_2C_RR", 2, 2},     {"S_4C_RR", 4, 4},       {"L_1P_NORM", 1, 1},
    {"L_1P_GLITCH", 2, 1},    {"L_2P_NORM", 2, 2},   {"L_2P_GLITCH", 4, 2},   {"SER_1L_NORM", 2, 1},
    {"SER_1L_GLITCH", 4, 1},  {"SER_2L_NORM", 4, 2}, {"SER_2L_GLITCH", 8, 2}, {"SER_4L_NORM", 8, 4},
    {"SER_4L_GLITCH", 16, 4},
}};

// Stands in for none and for numbers beyond the table. Its factor of 1 keeps the division of the
// memory size valid.
constexpr tStoreMode kBadMode{"bad type", 1, 1};

const tStoreMode& Row(eStoreMode mode) {
    const int number = static_cast<int>(mode);
    return number >= 0 && number < static_cast<int>(kModes.size()) ? kModes[number] : kBadMode;
}

// The twelve modes made of three groups of four; the repetitive ones lie outside.
bool IsAnalogMode(eStoreMode mode) {
    return mode >= eStoreMode::oneNormal && mode <= eStoreMode::fourHighRes;
}

// The remainder of an analog mode's number divided by 4, so the order counts.
enum eVariant { normalStore, decimatedStore, peakStore, highResStore };

// Keeps the group and swaps the remainder: twoDecimated is 5, 5 / 4 * 4 is 4, and with peakStore
// it becomes 6, twoPeak.
eStoreMode Variant(eStoreMode mode, eVariant variant) {
    return eStoreMode{static_cast<std::int8_t>(static_cast<int>(mode) / 4 * 4 + variant)};
}

bool IsVariant(eStoreMode mode, eVariant variant) {
    // The range must be tested too: onePod is 15, which by its remainder of 3 alone would pass for
    // high resolution.
    return IsAnalogMode(mode) && Variant(mode, variant) == mode;
}

// Expects a sharing of at least 1; 3 counts as 4. Two channels in high resolution give 4 * 1 + 3 =
// 7, twoHighRes.
eStoreMode ModeFor(const tTimingRequest& request) {
    const int step = request.sharing > 2 ? 2 : request.sharing - 1;  // 0, 1, 2 for 1, 2, 4
    switch (request.kind) {
        case eAcqKind::digital:
            return step ? eStoreMode::twoPods : eStoreMode::onePod;
        case eAcqKind::serial:
            // Each lane mode is followed by its glitch mode, hence two numbers a step: 19, 21, 23.
            return eStoreMode{static_cast<std::int8_t>(static_cast<int>(eStoreMode::oneLane) + 2 * step)};
        case eAcqKind::analog:
            break;
    }
    const int variant = request.acqMode == eAcqMode::peakDetect       ? peakStore
                        : request.acqMode == eAcqMode::highResolution ? highResStore
                                                                      : normalStore;
    return eStoreMode{static_cast<std::int8_t>(4 * step + variant)};
}

// 1, 2, 4, 8, 20, 40, 80, 200 ... : what the store divider is given.
std::uint32_t NextDecimation(std::uint32_t decimation) {
    // Needs at least 1 to start from, since 0 doubled stays 0 and the search in LookupTiming would
    // not end.
    if (decimation < 8) return decimation * 2;
    std::uint32_t digit = decimation;
    while (digit % 10 == 0) digit /= 10;
    // After 8, 80 or 800 comes 20, 200 or 2000: 80 / 4 * 10 = 200. The others double.
    return digit == 8 ? decimation / 4 * 10 : decimation * 2;
}

bool Fits(std::uint32_t decimation, eStoreMode mode, std::uint32_t maxDepth, tTicks screen, tTicks basePeriod) {
    // The decimation must be a multiple of the number of sharing channels; a single channel in
    // peak mode needs an even one as well.
    const int step = IsPeakMode(mode) && ChannelsSharing(mode) == 1 ? 2 : ChannelsSharing(mode);
    // Widened to 64 bits before multiplying, as depth times decimation times period soon passes 32
    // bits.
    return decimation % step == 0 && screen <= static_cast<tTicks>(maxDepth) * decimation * basePeriod;
}

// A record that is drawn by interpolation needs samples beyond both edges of the window, or the trace ends before them.
constexpr std::uint32_t kBesideWindow = 20;

// Into how many places the time between two samples is divided, so that each pixel of the window has one: no more than
// needed, since each is filled by an acquisition of its own. 1: the samples are close enough, or the memory wouldn't
// reach back to the window.
std::uint32_t PlacesFor(const tTimingRequest& request, tTicks screen, tTicks period, tTicks maxDepth) {
    constexpr tTicks coarse = kPlaceStep, fine = kPlaceStep / 2;
    constexpr tTicks most = 65000;  // of a record
    std::uint32_t places = 1;
    // Stops once 640 places span no more than the shortest window. With a period of 640 ticks and
    // a window of 32,000, 10 places of 64 ticks span 40,960, still too much; 20 places of 32 span
    // 20,480 and end the search.
    for (std::uint32_t n = 1; request.repetitive < cDvrXAxis::kPixels * (period / places) && period / n >= fine; ++n) {
        const tTicks step = period / n;
        // Only divisors that leave whole ticks count, at a multiple of 32 ticks or at exactly 16.
        // Thus 8 places of 80 ticks are passed over.
        if (period % n != 0 || (step % coarse != 0 && step != fine)) continue;
        // A larger n only makes the step smaller and both quotients larger, so there is no point
        // in going on; the last n that passed stands.
        if (screen / step > most || request.beforeTrigger / step >= maxDepth) break;
        places = n;
    }
    return places;
}

}  // namespace

std::string_view StoreModeName(eStoreMode mode) {
    return Row(mode).name;
}
int ConfigFactor(eStoreMode mode) {
    return Row(mode).factor;
}
int ChannelsSharing(eStoreMode mode) {
    return Row(mode).sharing;
}
bool IsPeakMode(eStoreMode mode) {
    return IsVariant(mode, peakStore);
}
bool IsHighResMode(eStoreMode mode) {
    return IsVariant(mode, highResStore);
}
bool IsPlainMode(eStoreMode mode) {
    return IsVariant(mode, normalStore) || IsDitheredMode(mode);
}
bool IsDitheredMode(eStoreMode mode) {
    return IsVariant(mode, decimatedStore);
}
eStoreMode DitheredMode(eStoreMode mode, std::uint32_t decimation) {
    // With four channels sharing, a decimation of 4 leaves the mode alone, while 8 allows the
    // decimated one.
    const bool hasChoice = decimation > static_cast<std::uint32_t>(ChannelsSharing(mode));
    return IsPlainMode(mode) && hasChoice ? Variant(mode, decimatedStore) : mode;
}
bool IsRepetitiveMode(eStoreMode mode) {
    return mode >= eStoreMode::oneRepetitive && mode <= eStoreMode::fourRepetitive;
}

// Repetitive modes go back to the group of their channels: twoRepetitive with mean gives 4 * 1 + 3
// = 7, twoHighRes. Pods and lanes take their glitch mode whatever mean says, and modes already
// reduced stay as they are.
eStoreMode MeasuredMode(eStoreMode mode, bool mean) {
    if (IsRepetitiveMode(mode)) {
        const int step = static_cast<int>(mode) - static_cast<int>(eStoreMode::oneRepetitive);
        return eStoreMode{static_cast<std::int8_t>(4 * step + (mean ? highResStore : peakStore))};
    }
    if (IsPlainMode(mode)) return Variant(mode, mean ? highResStore : peakStore);
    switch (mode) {
        case eStoreMode::onePod:
            return eStoreMode::onePodGlitch;
        case eStoreMode::twoPods:
            return eStoreMode::twoPodsGlitch;
        case eStoreMode::oneLane:
            return eStoreMode::oneLaneGlitch;
        case eStoreMode::twoLanes:
            return eStoreMode::twoLanesGlitch;
        case eStoreMode::fourLanes:
            return eStoreMode::fourLanesGlitch;
        default:
            return mode;
    }
}

std::int64_t MaxSampleRate(eAcqKind kind, bool fastClock) {
    const std::int64_t analog = fastClock ? 5'000'000'000 : 4'000'000'000;
    return kind == eAcqKind::analog ? analog : analog / 2;
}

// A whole number of ticks for each rate: 640 at 5 GSa/s, 800 at 4, and twice that for digital and
// serial.
tTicks BaseSamplePeriod(eAcqKind kind, bool fastClock) {
    return ToTicks(1.0 / static_cast<double>(MaxSampleRate(kind, fastClock)));
}

tTiming LookupTiming(const tTimingRequest& request) {
    const tTicks basePeriod = BaseSamplePeriod(request.kind, request.fastClock);
    const tTicks step = TimebaseStep(request.timebaseIndex) * cDvrXAxis::kDivisions;

    tTiming timing;
    timing.decimation = request.leastDecimation;
    timing.mode = ModeFor(request);
    timing.maxDepth = kAcqMemory / ConfigFactor(timing.mode);
    if (request.shortMemory) timing.maxDepth = std::min(timing.maxDepth, kShortMemory);
    // Tested against all ten divisions, even if the window is shorter. At 100 us per division one
    // plain channel at 5 GSa/s needs 3.2e9 ticks; 4,000,000 samples of 640 ticks reach 2.56e9, so
    // the decimation becomes 2.
    while (!Fits(timing.decimation, timing.mode, timing.maxDepth, step, basePeriod))
        timing.decimation = NextDecimation(timing.decimation);

    const tTicks screen = request.screenTime > 0 ? std::min(request.screenTime, step) : step;
    if (request.repetitive > 0 && IsPlainMode(timing.mode))
        timing.places = PlacesFor(request, screen, basePeriod * timing.decimation, timing.maxDepth);
    // The groups 0, 4 and 8 divided by 4 give 0, 1 and 2, the offset from oneRepetitive.
    if (timing.places > 1)
        timing.mode = eStoreMode{
            static_cast<std::int8_t>(static_cast<int>(eStoreMode::oneRepetitive) + static_cast<int>(timing.mode) / 4)};
    const tTicks period = basePeriod * timing.decimation / timing.places;
    // Rounded up, so that a last partial period still gets its sample. A window of 16,000 ticks at
    // a period of 640 takes 25 samples, and 45 with those beside it.
    const auto samples = static_cast<std::uint32_t>((screen + period - 1) / period);
    timing.minDepth = samples < cDvrXAxis::kPixels ? samples + kBesideWindow : samples;
    return timing;
}

}  // namespace orvista
