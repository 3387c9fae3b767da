#pragma once

// What the instrument knows of each signal's samples. Every source has a few waveform buffers: one for each window that
// shows it, others for its record in acquisition memory. The signal path writes them; whoever reads or changes them
// from another thread halts the path first.

#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "controls/enumerations/acq_mode.h"
#include "controls/signal_sources.h"
#include "hardware/records/edge_database.h"
#include "hardware/setup/change_records.h"
#include "runtime/units.h"

namespace orvista {

enum class eWaveType : std::uint8_t {
    screenMain = 0,  // what a window shows and measures, at most 65,536 points; all sources have these two
    screenZoom = 1,
    laneMain = 2,  // second lane of a serial bus
    laneZoom = 3,
    memoryMain = 4,  // the record in acquisition memory, read through the driver: no sample array
    memoryZoom = 5,
    memoryLaneMain = 6,
    memoryLaneZoom = 7,
    memoryWhole = 8,  // analog channels: the main record, whole while a measurement asks for its acquisition
    packets = 9,      // serial buses: packet lists of both lanes in both windows, up to 12
    count = 13
};
constexpr bool IsScreenType(eWaveType type) {
    return type <= eWaveType::laneZoom;
}
constexpr bool IsMemoryType(eWaveType type) {
    return type >= eWaveType::memoryMain && type <= eWaveType::memoryWhole;
}
constexpr eWindow WindowOf(eWaveType type) {
    return type < eWaveType::memoryWhole && (static_cast<int>(type) & 1) ? eWindow::zoom : eWindow::main;
}

enum class eSampleFormat : std::uint8_t {
    codes8 = 1,     // a byte a sample
    points = 3,     // tWavePoint
    codes16 = 5,    // acquired: 256 x the 8-bit code, with its fraction
    bits = 6,       // a pod: 16 bits a sample, two for each digital channel (level, toggled)
    levels = 7,     // a pod: a byte a sample, one bit for each digital channel
    computed = 8,   // 16-bit codes of math functions and references
    busWords = 11,  // 32-bit words of a serial bus's decoder, with their sample indexes in the second array
    podWords = 13,  // 32 bits a sample: both pods, two bits for each digital channel
    podLevels = 14  // 16 bits a sample: both pods, one bit for each digital channel
};
int BytesPerSample(eSampleFormat format);

// Of 8-bit and 16-bit samples. Code 0 is a hole: there is no sample.
struct tCodeLimits {
    int largest;
    int smallest;
    int centre;
};
tCodeLimits CodeLimits(eSampleFormat format);

// One point of a reduced record: the samples that fell into it.
struct tWavePoint {
    std::uint8_t any = 0;
    std::uint8_t first = 0;  // the point's code; with dither that of any one
    std::uint8_t minimum = 0;
    std::uint8_t maximum = 0;
};
static_assert(sizeof(tWavePoint) == 4);

struct tWaveScale {
    double offset = 0;  // volts at the centre code
    double scale = 1;   // volts per code, negative when inverted
    int centre = 128;

    double Volts(double code) const { return (code - centre) * scale + offset; }
};

struct tWaveTime {
    double refTime = 0;     // seconds from the trigger to the reference sample
    double interval = 0;    // seconds between samples
    int refIndex = 0;       // place of the reference sample in the record
    int count = 0;          // samples in the record; 0: empty
    int first = 0;          // of the window's points, the first and last that the record covers; for records in
    int last = 0;           // acquisition memory, of that record's samples
    int screenSamples = 0;  // samples that fill the window
    double lateness = 0;    // by which the samples were taken later than these times, in seconds

    double TimeAt(double index) const { return refTime + (index - refIndex) * interval; }
    double IndexAt(double time) const { return interval > 0 ? (time - refTime) / interval + refIndex : 0; }
    double SampledAt(double index) const { return TimeAt(index) + lateness; }
    double Start() const { return TimeAt(0); }
    double End() const { return TimeAt(count); }  // just after the last sample
};

enum class eWaveFlag : std::uint16_t {
    complete = 0x1000,  // holds a full acquisition
    fresh = 0x2000,     // not yet analysed
    valid = 0x4000,     // the samples may be used
    fixed = 0x8000,     // window operations leave the record alone; for computed ones: the computation was not finished
    usable = 0x5000,    // valid and complete
    filled = 0x7000     // and fresh
};

constexpr eWaveFlag operator|(eWaveFlag a, eWaveFlag b) {
    return static_cast<eWaveFlag>(static_cast<int>(a) | static_cast<int>(b));
}

class cWaveFlags {
public:
    cWaveFlags() = default;
    cWaveFlags(const cWaveFlags& other) : mBits(other.mBits.load()) {}
    cWaveFlags& operator=(const cWaveFlags& other) { return mBits.store(other.mBits.load()), *this; }

    bool Has(eWaveFlag all) const { return (mBits.load() & Bits(all)) == Bits(all); }
    void Set(eWaveFlag flags) { mBits.fetch_or(Bits(flags)); }
    void Clear(eWaveFlag flags) { mBits.fetch_and(static_cast<std::uint16_t>(~Bits(flags))); }
    void Put(eWaveFlag flags, bool on) { on ? Set(flags) : Clear(flags); }

private:
    static constexpr std::uint16_t Bits(eWaveFlag flags) { return static_cast<std::uint16_t>(flags); }
    std::atomic<std::uint16_t> mBits{0};
};

// How the record was acquired.
struct tWaveAcqInfo {
    eAcqMode mode = eAcqMode::normal;
    int averages = 1;
    int segment = 0;
    double sampling = 0;  // seconds between the samples that the record's points are made of
    double codeStep = 1;  // 8-bit codes that a step of the converter takes; more where a function magnifies it
};

// What the level analysis found. It goes stale with every fill. Levels count in measurement codes: -2048 to 2047, 16
// sample codes of 16 bits each.
struct tWaveLevels {
    std::int16_t mMaxCode = 0;
    std::int16_t mTopCode = 0;
    std::int16_t mBaseCode = 0;
    std::int16_t mMinCode = 0;
    std::int32_t mMaxIndex = 0;
    std::int32_t mMinIndex = 0;
    std::uint32_t mLevelFlags = 128;  // not computed
    double mVoltsPerCode = 0;
    double mOffsetVolts = 0;

    // Thresholds, as sample codes and in volts; all three volts 0: there are none.
    std::uint16_t mUpperCode = 0;
    std::uint16_t mMiddleCode = 0;
    std::uint16_t mLowerCode = 0;
    double mUpperLevel = 0;
    double mMiddleLevel = 0;
    double mLowerLevel = 0;

    // Histogram over the high byte of the samples, and the extremes in 16-bit codes.
    bool mHistValid = false;
    std::uint16_t mRawTop = 0;
    std::uint16_t mRawBase = 0;
    std::uint16_t mRawMin = 0;
    std::uint16_t mRawMax = 0;
    std::int32_t mRawMinIndex = -1;
    std::int32_t mRawMaxIndex = -1;
    std::uint32_t mHistCount = 0;
    std::array<std::uint32_t, 256> mHistogram{};
};

// Samples that were made holes because the probe or the converter clipped them.
enum eClipping : std::uint32_t {
    clampsLooked = 8,  // it was done for this fill
    clampedHigh = 16,
    clampedLow = 32,
    clippedHigh = 64,
    clippedLow = 128,
    sourceClipped = 256,  // of a computed record: its source left the converter's range
    sourceFaster = 512    // of a computed record: its source is faster than the points, whose edges tell nothing of it
};

struct tWaveBuffer {
    eChanId source = eChanId::none;
    eWaveType type = eWaveType::screenMain;
    eSampleFormat format = eSampleFormat::points;
    cWaveFlags flags;
    tWaveAcqInfo info;
    tWaveScale scale;
    tWaveTime time;
    tWaveLevels levels;
    std::uint32_t clipping = 0;           // eClipping
    std::uint32_t fills = 0;              // counts up with each new content, for those who keep what they made of it
    std::byte* data = nullptr;            // the first sample; null for records in acquisition memory
    std::uint32_t* secondData = nullptr;  // sample indexes of a bus's words
    cChange* change = nullptr;            // what changed since the buffer was computed with
    tMeasDb* edges = nullptr;             // null for sources without
    tMeasDbStats* edgeStats = nullptr;

    bool IsValid() const { return flags.Has(eWaveFlag::valid); }
    bool HasSamples() const { return IsValid() && time.count > 0; }
    // The samples as the format has them. Empty for records in acquisition memory.
    template <class T>
    std::span<T> Samples() const {
        return {reinterpret_cast<T*>(data), data ? static_cast<std::size_t>(time.count) : 0};
    }
    std::span<std::uint8_t> Codes8() const { return Samples<std::uint8_t>(); }
    std::span<std::uint16_t> Codes16() const { return Samples<std::uint16_t>(); }
    std::span<tWavePoint> Points() const { return Samples<tWavePoint>(); }
    std::span<std::uint32_t> Words() const { return Samples<std::uint32_t>(); }

    void ResetAnalysis();  // levels, edges and statistics; run before each fill, and after changing samples
};

struct tSigSource {
    eChanId source = eChanId::none;
    eSourceKind kind = eSourceKind::analog;
    std::string name;
    tUnit yUnit = eBaseUnits::volt;
    tUnit xUnit = eBaseUnits::second;
};

// Null for trigger inputs and for what doesn't exist.
tSigSource* GetSigSourceRecord(eChanId source);
bool IsSpectrum(eChanId source);  // over frequency, not time
// Null when the source has no such buffer. The bits of a pod share their buffers, and so do the two digital buses.
tWaveBuffer* GetSigWaveBuffer(eChanId source, eWaveType type);
std::span<const eWaveType> WaveTypesOf(eSourceKind kind);

// Points that the main window has of a source since its last fill. May be asked while the signal path fills records.
int GetShownPoints(eChanId source);
void SetShownPoints(eChanId source, int points);

// Starts all records anew, and fills the sets of installed and available sources with what this model has.
void InitSigSources();

// The sample arrays. They are allocated once, before the signal path starts.
class cPellinSigWaveBufMgr {
public:
    // Points of a screen record, samples of the digital buses, words of a serial bus, entries of a packet list.
    void Allocate(std::size_t mainLength, std::size_t podLength, std::size_t busLength, std::size_t decodeLength);
    void Release();

    std::span<std::uint32_t> GetLaneArray(eChanId source, eWaveType type);        // empty when there is none
    std::span<std::uint32_t> GetSecondLaneArray(eChanId source, eWaveType type);  // serial buses only
    int GetSampleCount(eChanId source) const;  // samples that a screen record of the source can hold

private:
    struct tArrays {
        std::array<std::vector<std::uint32_t>, static_cast<std::size_t>(eWaveType::count)> first;
        std::array<std::vector<std::uint32_t>, static_cast<std::size_t>(eWaveType::count)> second;
        int samples = 0;
    };
    void Give(eChanId source, std::size_t words, std::size_t samples);
    std::array<tArrays, kSources> mArrays;
};
cPellinSigWaveBufMgr& SigWaveBufMgr();

// When a new record comes: what was computed with the buffers so far counts as done.
void ClearBufferChanges(cSourceSet sources);

int GetWaveBufferHoles(const tWaveBuffer& buffer);  // points without a sample
// How often the signal goes from one side of its middle to the other, and what one sample of each point tells of that.
struct tSwings {
    int all = 0;
    int told = 0;
};
tSwings CountSwings(std::span<const tWavePoint> points, std::uint8_t tWavePoint::*sample);
// These samples alone would show another frequency.
bool IsFasterThanPoints(const tWaveBuffer& buffer);

// When an acquisition ends without new data.
void InvalidateScreenBuffers();
void InvalidateMeasBuffers();

}  // namespace orvista
