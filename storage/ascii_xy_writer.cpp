// The samples themselves as text: a file for each signal, a line for each point. Of serial buses the packets, a file
// for each of their lines. Beside all segments, a file of their measurements.

#include <algorithm>

#include "runtime/text_utilities.h"
#include "settings/measurement/results.h"
#include "storage/file_format.h"
#include "storage/saved_waveforms.h"

namespace orvista {
namespace {

class cPrintDvrAsciiXy : public cPrintDvr {
public:
    explicit cPrintDvrAsciiXy(const tPrintRequest& request) : mRequest(request) {}

    bool Prepare() override {
        if (mRequest.allSegments) mMeasurements = SegmentMeasurements();
        return CopyShownWaveforms(mRequest, true, mWaveforms, &mPackets);
    }

    bool Write(cPrintIo& port) override {
        if (!mMeasurements.empty() && !(port.Open("Meas") && port.Write(mMeasurements))) return false;
        cWaveformOutput output(port, mWaveforms);
        const auto writeWaveform = [&](tSavedWaveform& waveform) {
            const bool isNewFile = waveform.segment <= 1;
            if (isNewFile && !(port.Open(waveform.name) && port.Write(Header(waveform)))) return false;
            return output.Write(waveform, {.format = eTransferFormat::asciiXY,
                                           .ascii = {.fixedWidth = false, .timeOffset = waveform.timeTag}});
        };
        const auto writePackets = [&](const tSavedPackets& packets) {
            return port.Open(packets.name) &&
                   port.Write("x-axis," + QuoteField(packets.name) + "\nsecond,\n" + packets.rows);
        };
        return std::ranges::all_of(mWaveforms, writeWaveform) && std::ranges::all_of(mPackets, writePackets);
    }

private:
    // Their analysis has added one row for each segment.
    static std::string SegmentMeasurements() {
        const cMeasAnalyzerResults& results = MeasAnalyzerResults();
        if (results.StatsRow(0).empty()) return {};
        std::string text = "Segment," + results.StatsHeader();
        int segment = 0;
        for (std::string row; !(row = results.StatsRow(segment)).empty();)
            text += std::to_string(++segment) + "," + row;
        return text;
    }

    static std::string Header(const tSavedWaveform& waveform) {
        const std::string x = FormatUnitsText(waveform.xUnit, eUnitSpelling::plainName);
        const std::string y = "," + FormatUnitsText(waveform.yUnit, eUnitSpelling::plainName);
        const auto name = [&](const char* kind) { return "," + QuoteField(waveform.name + kind); };
        const std::string points = "points/segment = " + std::to_string(waveform.readout.points) + "\n";
        const bool hasPairs = waveform.readout.valuesPerPoint == 2;
        return (waveform.segment > 0 ? points : "") + "x-axis" +
               (hasPairs ? name(" (min)") + name(" (max)") : name("")) + "\n" + x + y + (hasPairs ? y : "") + "\n";
    }

    const tPrintRequest mRequest;
    std::vector<tSavedWaveform> mWaveforms;
    std::vector<tSavedPackets> mPackets;
    std::string mMeasurements;
};

const cFileFormat format({.id = eSaveFormatId::asciiXy,
                          .kind = eFileKind::waveforms,
                          .extension = "csv",
                          .createWriter = MakeWriter<cPrintDvrAsciiXy>,
                          .isDeep = true,
                          .hasFilePerSignal = true});

}  // namespace
}  // namespace orvista
