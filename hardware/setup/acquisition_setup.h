#pragma once

// What the settings ask of an acquisition, and what the drivers made of it (rates, counts, times). There are two
// records: the settings write the working one while the signal path is halted; before each arm it is copied to the
// latched one, by which everybody reads the finished acquisition.

#include <array>
#include <cstdint>

#include "controls/enumerations/acq_mode.h"
#include "controls/enumerations/run_mode.h"
#include "controls/enumerations/segmented_mode.h"
#include "controls/enumerations/time_mode.h"
#include "hardware/setup/change_records.h"
#include "hardware/setup/timing_table.h"

namespace orvista {

// The routine that runs on the signal path, as the driver chose it.
enum class eAcqRoutine : std::uint8_t {
    idle,
    normal,
    peakDetect,
    highResolution,
    averaging,
    segmented,
    segmentedAveraging,
    roll,
    xy
};

class tAcqSetup {
public:
    explicit tAcqSetup(cChange& change) : mChange(&change) {}
    tAcqSetup(const tAcqSetup&) = delete;
    void CopyFrom(const tAcqSetup& other);  // marks what differs in this record's changes
    cChange& Changes() const { return *mChange; }

    // Written by settings. A value that differs marks its change.
    void SetRunMode(eRunMode mode);
    void SetTimeMode(eTimeMode mode) { Set(mSettings.timeMode, mode, eChange::timeMode); }
    void SetZoom(bool on) { Set(mSettings.zoom, on, eChange::timeMode); }
    void SetAcqMode(eAcqMode mode) { Set(mSettings.acqMode, mode, eChange::acqMode); }
    void SetAvgCount(int count) { Set(mSettings.avgCount, count, eChange::acqMode); }
    void SetRealtime(bool on) { Set(mSettings.realtime, on, eChange::acqMode); }
    void SetDither(bool on) { Set(mSettings.dither, on, eChange::acqMode); }
    void SetSegmented(eSegmentedMode mode);
    void SetSegmentCount(int count);  // 1: not segmented
    void SetIndexSegment(int index);  // the segment that is shown, from 0

    eRunMode RunMode() const { return mSettings.runMode; }
    bool IsRunning() const;  // running, single, digitize or single digitize
    eTimeMode TimeMode() const { return mSettings.timeMode; }
    bool IsZoomOn() const { return mSettings.zoom; }
    eAcqMode AcqMode() const { return mSettings.acqMode; }
    int AvgCount() const { return mSettings.avgCount; }
    // Where samples would be too far apart, many acquisitions fill a record in equivalent time.
    bool IsRepetitive() const { return !mSettings.realtime && TimeMode() == eTimeMode::normal && !IsSegmented(); }
    bool HasDither() const { return mSettings.dither; }  // keeps any one of several samples, not the first
    bool IsSegmented() const { return mSettings.segmented != eSegmentedMode::off && mSettings.segmentCount > 1; }
    bool IsCircular() const { return mSettings.segmented == eSegmentedMode::circular; }  // the oldest make room
    int SegmentCount() const { return mSettings.segmentCount; }
    int IndexSegment() const { return mSettings.indexSegment; }

    // Written by the drivers: the record in acquisition memory, and the reduced ones that windows show and measure.
    struct tRecord {
        double sampleRate = 0;  // samples per second; 0 when this kind is not acquired
        std::int64_t points = 0;
        double startTime = 0;  // seconds from the trigger to the first sample, and to the end of the last
        double endTime = 0;
        bool operator==(const tRecord&) const = default;
    };
    tRecord& Record(eAcqKind kind) { return mRecords[static_cast<int>(kind)]; }
    const tRecord& Record(eAcqKind kind) const { return mRecords[static_cast<int>(kind)]; }
    tRecord& MeasRecord(eAcqKind kind, eWindow window) { return mMeas[Index(window)][static_cast<int>(kind)]; }
    const tRecord& MeasRecord(eAcqKind kind, eWindow window) const {
        return mMeas[Index(window)][static_cast<int>(kind)];
    }

    double GetAnalogSampleRate() const { return Record(eAcqKind::analog).sampleRate; }
    double GetDigitalSampleRate() const { return Record(eAcqKind::digital).sampleRate; }
    std::int64_t GetAnalogPoints() const { return Record(eAcqKind::analog).points; }
    std::int64_t GetDigitalPoints() const { return Record(eAcqKind::digital).points; }
    double GetMeasSampleRate(eWindow window) const;    // of the first kind that is acquired
    std::int64_t GetMeasPoints(eWindow window) const;  // the larger of analog and digital

    eAcqRoutine Routine() const { return mRoutine; }
    void SetRoutine(eAcqRoutine routine) { mRoutine = routine; }

private:
    struct tSettings {
        eRunMode runMode = eRunMode::stopped;
        eTimeMode timeMode = eTimeMode::normal;
        eAcqMode acqMode = eAcqMode::normal;
        eSegmentedMode segmented = eSegmentedMode::off;
        bool zoom = false;
        bool dither = false;
        int avgCount = 16;
        bool realtime = true;
        int segmentCount = 1;
        int indexSegment = 0;
    };
    template <class T>
    void Set(T& setting, T value, eChange kind) {
        if (setting == value) return;
        mChange->Mark(kind);
        setting = value;
    }

    cChange* mChange;
    tSettings mSettings;
    std::array<tRecord, 3> mRecords;
    std::array<std::array<tRecord, 3>, 2> mMeas;
    eAcqRoutine mRoutine = eAcqRoutine::idle;
};

tAcqSetup& AcqSetup();      // the working record
tAcqSetup& LastAcqSetup();  // that of the record on the screen

}  // namespace orvista
