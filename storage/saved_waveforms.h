#pragma once

// Signals as data files take them from the instrument.

#include <functional>
#include <optional>
#include <vector>

#include "controls/enumerations/save_format.h"
#include "controls/value_set.h"
#include "storage/print_driver.h"
#include "storage/sample_writers/block_transmitters.h"

namespace orvista {

struct tSavedWaveform {
    std::string name;  // the signal's label
    tUnit xUnit = eBaseUnits::second;
    tUnit yUnit = eBaseUnits::volt;
    int segment = 0;     // from 1; 0: the acquisition isn't segmented
    double timeTag = 0;  // seconds from the first segment's trigger to this one's
    tDataReadout readout;
    std::vector<std::byte> samples{};  // all of the readout's
};

// Those on the screen. Pods are named by their first channel.
std::vector<eChanId> GetShownWaveforms(bool withBuses);
std::string NameOfSaved(eChanId source);
struct tShownBusLine {
    int bus, line;
    std::string name;  // "SBUS1_RX"
};
std::vector<tShownBusLine> GetShownBusLines();
// Buses that a logic file can be made for: each needs as many signals as it has lines.
cSet<eKivFormatId> KivFormatsOfShown();

// With at most so many points, 0: all. Nothing when there is no data.
std::optional<tSavedWaveform> DescribeWaveform(eChanId source, ePointsMode mode, int points = 0);
// With its samples: it outlives the record.
std::optional<tSavedWaveform> CopyWaveform(eChanId source, ePointsMode mode, int points = 0);

// For programs: until there is a record of these sources, or none of them needs one. Without any: of all that is shown.
bool AwaitWaveforms(const tPrintRequest& request, cSourceSet wanted = {});

// Whose driver these are.
class cWaveformDvr : public cPrintDvr {
public:
    explicit cWaveformDvr(const tPrintRequest& request) : mRequest(request) {}
    bool Await() override { return AwaitWaveforms(mRequest); }

protected:
    const tPrintRequest mRequest;
};

// Shows one segment after the other and calls `take` with its number and time tag; once, with zeros, when only the
// selected one is wanted. False as soon as `take` says so, or with the thread's last file error.
using tTakeSegment = std::function<bool(int segment, double timeTag)>;
bool ForEachSegment(const tPrintRequest& request, const tTakeSegment& take);

// The samples of all shown signals, deep ones of a stopped instrument: all segments of the first signal, then those of
// the next. `takeMore` takes what else a format wants of each; true: there was something. False with the thread's last
// file error.
bool CopyShownWaveforms(const tPrintRequest& request, bool withBuses, std::vector<tSavedWaveform>& waveforms,
                        const tTakeSegment& takeMore = {});

// Writes them to the port and tells how far the job is.
class cWaveformOutput {
public:
    cWaveformOutput(cPrintIo& port, const std::vector<tSavedWaveform>& waveforms);
    bool Write(tSavedWaveform& waveform, const tTransferForm& form);

private:
    cPrintIo& mPort;
    double mAll = 0, mDone = 0;  // bytes of samples
};

}  // namespace orvista
