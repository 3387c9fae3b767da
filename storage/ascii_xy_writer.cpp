// The samples themselves as text: a file for each signal, a line for each point. Of serial buses the packets, a file
// for each of their lines. Beside all segments, a file of their measurements.

#include <algorithm>

#include "analysis/decode/packets.h"
#include "runtime/text_utilities.h"
#include "settings/measurement/installed_measurements.h"
#include "settings/measurement/results.h"
#include "storage/file_format.h"
#include "storage/sample_writers/ascii_value_writers.h"
#include "storage/saved_waveforms.h"

namespace orvista {
namespace {

// Collects everything in Prepare and writes it in Write, so Prepare must have succeeded before.
// While CopyShownWaveforms goes through the segments it calls back for the packets and measured
// values that belong to each. Write then puts out the measurements, the signals and the packets,
// in this order, and ends at the first failure.
class cPrintDvrAsciiXy : public cWaveformDvr {
public:
    using cWaveformDvr::cWaveformDvr;

    bool Prepare() override {
        const bool isMeasured = ctrl::CountActiveMeas() > 0;
        std::string measured;
        // Runs while the data of the given segment is current. The result tells CopyShownWaveforms
        // whether there are packets, apart from any waveforms.
        const auto takeMore = [&](int segment, double timeTag) {
            AppendPackets(timeTag);
            // Segment 3 adds "3," and its values. No line break is added here or behind the
            // titles, so both texts have to bring their own.
            if (isMeasured && segment > 0) measured += std::to_string(segment) + "," + MeasAnalyzerResults().Values();
            return !mPackets.empty();
        };
        if (!CopyShownWaveforms(mRequest, true, mWaveforms, takeMore)) return false;
        // The titles go in front once, and only when a row was collected: an empty mMeasurements
        // means that Write makes no such file.
        if (!measured.empty()) mMeasurements = "Segment," + MeasAnalyzerResults().Titles() + measured;
        return true;
    }

    bool Write(cPrintIo& port) override {
        if (!mMeasurements.empty() && !(port.Open("Meas") && port.Write(mMeasurements))) return false;
        cWaveformOutput output(port, mWaveforms);
        const auto writeWaveform = [&](tSavedWaveform& waveform) {
            // Segments 0 and 1 begin a file, later ones continue the one that is open. So all
            // segments of a signal must follow each other in mWaveforms, from 1 upwards.
            const bool isNewFile = waveform.segment <= 1;
            if (isNewFile && !(port.Open(waveform.name) && port.Write(Header(waveform)))) return false;
            // The time tag shifts only an axis in seconds; added to frequencies it would make them
            // wrong.
            const double offset = waveform.xUnit.first == eBaseUnits::second ? waveform.timeTag : 0;
            return output.Write(
                waveform, {.format = eTransferFormat::asciiXY, .ascii = {.fixedWidth = false, .timeOffset = offset}});
        };
        const auto writePackets = [&](const tPackets& packets) {
            return port.Open(packets.name) &&
                   port.Write("x-axis," + QuoteField(packets.name) + "\nsecond,\n" + packets.rows);
        };
        return std::ranges::all_of(mWaveforms, writeWaveform) && std::ranges::all_of(mPackets, writePackets);
    }

private:
    // Of a line of a serial bus: a row for each packet.
    struct tPackets {
        std::string name, rows;
    };

    // Behind those of the segments before.
    void AppendPackets(double timeTag) {
        const std::vector<tShownBusLine> lines = GetShownBusLines();
        // Keeps the rows collected so far. Lines are matched by their index, so their order has to
        // stay the same from segment to segment.
        mPackets.resize(lines.size());
        for (std::size_t i = 0; i < lines.size(); ++i) {
            mPackets[i].name = lines[i].name;
            const auto bus = GetDecodedBus(lines[i].bus);
            mPackets[i].rows += ListPackets(bus->lines[static_cast<std::size_t>(lines[i].line)],
                                            {.fixedWidth = false, .timeOffset = timeTag});
        }
    }

    static std::string Header(const tSavedWaveform& waveform) {
        const std::string x = FormatUnitsText(waveform.xUnit, eUnitSpelling::plainName);
        const std::string y = "," + FormatUnitsText(waveform.yUnit, eUnitSpelling::plainName);
        const auto name = [&](const char* kind) { return "," + QuoteField(waveform.name + kind); };
        const std::string points = "points/segment = " + std::to_string(waveform.readout.points) + "\n";
        // Pairs need two columns, and the unit of y twice, so that both header lines have as many
        // fields as the rows.
        const bool hasPairs = waveform.readout.valuesPerPoint == 2;
        return (waveform.segment > 0 ? points : "") + "x-axis" +
               (hasPairs ? name(" (min)") + name(" (max)") : name("")) + "\n" + x + y + (hasPairs ? y : "") + "\n";
    }

    std::vector<tSavedWaveform> mWaveforms;
    std::vector<tPackets> mPackets;
    std::string mMeasurements;
};

const cFileFormat format({.id = eSaveFormatId::asciiXy,
                          .kind = eFileKind::waveforms,
                          .extension = "csv",
                          .createWriter = MakeWriter<cPrintDvrAsciiXy>,
                          .isDeep = true,
                          .takesSegments = true,
                          .hasFilePerSignal = true});

}  // namespace
}  // namespace orvista
