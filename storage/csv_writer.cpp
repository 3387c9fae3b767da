// The shown signals as a table: a row for each time, a column for each signal. Signals over frequency get a table of
// their own behind it. Comma, tab or blank separate the fields; no value, no text.

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>

#include "analysis/core/measurement.h"
#include "hardware/records/analyzer.h"
#include "hardware/setup/horizontal_axis.h"
#include "runtime/number_text.h"
#include "runtime/text_utilities.h"
#include "settings/channel/sources.h"
#include "settings/timebase/timebase_controls.h"
#include "storage/file_format.h"
#include "storage/saved_waveforms.h"

namespace orvista {
namespace {

// Brings signals with records of different lengths onto common rows. For each segment, Prepare
// makes separate tables for signals over time and for spectra, and AddColumn chooses how a signal
// is read at the rows. All reading happens there, while the segment is current; Write only turns
// the finished tables into text, so it needs a successful Prepare. NaN marks a cell without a
// value, from the reading functions through to the empty field in the file.
constexpr double none = std::numeric_limits<double>::quiet_NaN();
// Text is gathered to about this many characters before it goes to the port, and progress is
// reported once in so many rows.
constexpr std::size_t pieceSize = 65536, rowsPerReport = 1000;

// Two digits more than the steps have.
double ResolutionOf(double step) {
    // A step of 0.002 has the logarithm -2.7, rounded down -3, which gives 0.00001. The step must
    // be above 0: from 0 would come 0, which in a column stands for whole numbers.
    return std::pow(10, std::floor(std::log10(step)) - 2);
}

struct tColumn {
    std::string name;
    tUnit unit;
    double resolution = 0;  // 0: whole numbers
    // As many as the table has rows, since AppendRow doesn't check the index.
    std::vector<double> values;
};

struct tTable {
    int segment = 0;
    double timeTag = 0;
    double origin = 0;
    double increment = 0;
    double start = 0;  // in the record, of what stands in the first row
    tUnit xUnit;
    std::size_t rows = 0;
    std::vector<tColumn> columns{};

    bool OfSpectra() const { return xUnit.first == eBaseUnits::hertz; }
    double X(std::size_t row) const { return origin + static_cast<double>(row) * increment; }
    // X is what the file shows, this is where the record is read. They differ in XY: if the record
    // begins at -5 ms, the first row shows 0 and is read at -5 ms.
    double TimeInRecord(std::size_t row) const { return X(row) - origin + start; }
};

tTable MakeTable(bool ofSpectra, int rows, const tWaveTime& time) {
    tTable table{.xUnit = ofSpectra ? eBaseUnits::hertz : eBaseUnits::second, .rows = static_cast<std::size_t>(rows)};
    double end = 0;
    if (ofSpectra) {
        table.origin = time.Start();
        end = time.End();
    } else if (ctrl::timeMode == eTimeMode::xy) {
        // The origin stays 0, so that times count from the start of the record.
        end = time.End() - time.Start();
    } else {
        const cDvrXAxis& axis = TimeDriver().Window(eWindow::main);
        table.origin = axis.FromUnits(axis.ScrLeft());  // where records begin, too
        end = axis.FromUnits(axis.ScrRight());
    }
    // Divided by the rows, not by the steps between them: 1000 rows over 10 ms are 10 us apart,
    // and the last one stands at 9.99 ms.
    table.increment = (end - table.origin) / static_cast<double>(table.rows);
    table.start = ctrl::timeMode == eTimeMode::xy ? time.Start() : table.origin;
    return table;
}

// On the line between the samples.
std::vector<double> MeasureValues(eChanId source, const tTable& table) {
    std::vector<double> values(table.rows, none);
    tMeasDefinition definition{.type = eMeasType::valueAtTime, .source1 = source, .anyWindow = true};
    tMeasResult result;
    // The result refers to the definition, so that changing the time below is enough for the next
    // measurement.
    result.definition = &definition;
    for (std::size_t row = 0; row < table.rows; ++row) {
        definition.time = table.TimeInRecord(row);
        Analyzer().DoMeasurement(result);
        // Values from kNoMeasValue upwards mean that there is none; the cell stays empty.
        if (result.value < kNoMeasValue) values[row] = result.value;
    }
    return values;
}

// Of a spectrum each row has the largest of the points that lie nearest to it.
std::vector<double> SpectrumValues(eChanId source, const tTable& table) {
    const tSavedWaveform spectrum = CopyWaveform(source, ePointsMode::normal).value();
    const double last = static_cast<double>(table.rows) - 1;
    std::vector<double> values(table.rows, none);
    for (std::size_t i = 0; i < static_cast<std::size_t>(spectrum.readout.points); ++i) {
        std::uint16_t code = 0;
        std::memcpy(&code, &spectrum.samples[i * sizeof code], sizeof code);
        // Code 0 stands for a point without a value.
        if (code == 0) continue;
        const double frequency = spectrum.readout.xOrigin + static_cast<double>(i) * spectrum.readout.xIncrement;
        // With rows every 100 Hz from 0, a point at 260 Hz goes to row 3. Points beyond the table
        // count for its first or last row.
        const double row = std::clamp(std::round((frequency - table.origin) / table.increment), 0.0, last);
        double& value = values[static_cast<std::size_t>(row)];
        // fmax passes over a NaN, so the first point replaces the empty cell. With std::max it
        // would stay empty.
        value = std::fmax(value, spectrum.readout.Value(code));
    }
    return values;
}

// The levels of a pod's shown channels.
std::vector<double> PodValues(eChanId source, const tTable& table) {
    const tSavedWaveform pod = CopyWaveform(source, ePointsMode::normal).value();
    // Clears the bits of hidden channels: when only the lower four are shown, 181 becomes 5.
    const unsigned shown = ctrl::GetPodOnMask(source == eChanId::d8 ? 1 : 0);
    const double last = static_cast<double>(pod.samples.size()) - 1;
    std::vector<double> values(table.rows, none);
    for (std::size_t row = 0; row < table.rows; ++row) {
        const double sample = std::round((table.X(row) - pod.readout.xOrigin) / pod.readout.xIncrement);
        // One sample beyond either end still takes the outermost one, which allows for rounding.
        // Of 1000 samples, position 1000 reads sample 999, and position 1001 leaves the cell
        // empty.
        if (sample < -1 || sample > last + 1) continue;
        const double nearest = std::clamp(sample, 0.0, last);
        values[row] = std::to_integer<unsigned>(pod.samples[static_cast<std::size_t>(nearest)]) & shown;
    }
    return values;
}

void AddColumn(tTable& table, eChanId source) {
    const std::optional<tSavedWaveform> record = DescribeWaveform(source, ePointsMode::normal);
    // A signal without a record gets no column; AddTables drops a table that has none at all.
    if (!record) return;
    const bool isPod = IsDigital(record->readout.format);
    // Pods are recognised by their format before anything else. Their values are bit patterns,
    // which must not be interpolated, hence the resolution 0 as well.
    const auto valuesOf = isPod ? PodValues : IsSpectrum(source) ? SpectrumValues : MeasureValues;
    table.columns.push_back({.name = record->name,
                             .unit = record->yUnit,
                             .resolution = isPod ? 0 : ResolutionOf(record->readout.yIncrement),
                             .values = valuesOf(source, table)});
}

class cPrintDvrCsv : public cWaveformDvr {
public:
    cPrintDvrCsv(const tPrintRequest& request, char separator) : cWaveformDvr(request), mSeparator(separator) {}

    bool Prepare() override {
        const bool isDone = ForEachSegment(mRequest, [this](int segment, double timeTag) {
            AddTables(segment, timeTag);
            return ContinueJob(0);
        });
        // When the job was stopped, the error isn't replaced by this one.
        if (isDone && !HasValues()) SetLastFileError(eFileError::noData);
        return isDone && HasValues();
    }

    bool Write(cPrintIo& port) override {
        if (!port.Open()) return false;
        std::string text;
        std::size_t done = 0, all = 0;
        for (const tTable& table : mTables) all += table.rows;
        const tTable* above = nullptr;
        for (const tTable& table : mTables) {
            // Segments of signals over time alone share one header. When spectra are shown too,
            // the tables alternate, and each gets its header again.
            if (!above || above->OfSpectra() != table.OfSpectra()) AppendHeader(table, text);
            above = &table;
            for (std::size_t row = 0; row < table.rows; ++row, ++done) {
                AppendRow(table, row, text);
                // Also asked at the very first row, so that a job can be stopped before anything
                // but the header is made.
                if (done % rowsPerReport == 0 && !ContinueJob(static_cast<double>(done) / static_cast<double>(all)))
                    return false;
                if (text.size() < pieceSize) continue;
                if (!port.Write(text)) return false;
                text.clear();
            }
        }
        // What is left since the last full piece.
        return port.Write(text);
    }

private:
    void AddTables(int segment, double timeTag) {
        std::vector<eChanId> sources = GetShownWaveforms(false);
        // Stable, so that the columns keep the order of the shown signals within both groups.
        const auto spectra =
            std::stable_partition(sources.begin(), sources.end(), [](eChanId s) { return !IsSpectrum(s); });
        for (const std::span<const eChanId> group :
             {std::span(sources.begin(), spectra), std::span(spectra, sources.end())}) {
            if (group.empty()) continue;
            const tWaveBuffer* first = GetSigWaveBuffer(group.front(), eWaveType::screenMain);
            tTable table = MakeTable(group.data() != sources.data(), RowsFor(group), first->time);
            table.segment = segment;
            table.timeTag = timeTag;
            for (const eChanId source : group) AddColumn(table, source);
            if (!table.columns.empty()) mTables.push_back(std::move(table));
        }
    }

    // As many as wanted, but none between the samples of the longest record.
    int RowsFor(std::span<const eChanId> sources) const {
        int most = 0;
        for (const eChanId source : sources)
            most = std::max(most, GetSigWaveBuffer(source, eWaveType::screenMain)->time.count);
        // With a longest record of 500 points, 1000 wanted rows become 500, and so does 0, which
        // means no wish.
        return mRequest.points > 0 ? std::min(mRequest.points, most) : most;
    }

    // Columns alone aren't enough: a table whose cells are all empty counts as no data.
    bool HasValues() const {
        const auto isValue = [](double value) { return !std::isnan(value); };
        return std::ranges::any_of(mTables, [&](const tTable& table) {
            return std::ranges::any_of(
                table.columns, [&](const tColumn& column) { return std::ranges::any_of(column.values, isValue); });
        });
    }

    void AppendHeader(const tTable& table, std::string& text) const {
        // Compared by address, so the table must be passed as the element of mTables and not as a
        // copy. The line then stands once, at the top of the file.
        if (table.segment == 1 && &table == &mTables.front())
            text += "points/segment = " + std::to_string(table.rows) + "\n";
        text += "x-axis";
        for (const tColumn& column : table.columns) text += mSeparator + QuoteField(column.name, mSeparator);
        text += "\n" + FormatUnitsText(table.xUnit, eUnitSpelling::plainName);
        for (const tColumn& column : table.columns)
            text += mSeparator + FormatUnitsText(column.unit, eUnitSpelling::plainName);
        text += '\n';
    }

    void AppendRow(const tTable& table, std::size_t row, std::string& text) const {
        const double resolution = ResolutionOf(table.increment);
        // A row at 2 us in a segment with the time tag 1 ms is written as 1.002 ms. Frequencies
        // aren't shifted.
        const double offset = table.OfSpectra() ? 0 : table.timeTag;
        text += FormatNumber(table.X(row) + offset, resolution, maxNumberDigits, resultText);
        for (const tColumn& column : table.columns) {
            text += mSeparator;
            const double value = column.values[row];
            // Leaves only after the separator is written, or the values behind an empty cell would
            // slip into the wrong column.
            if (std::isnan(value)) continue;
            text += column.resolution == 0 ? std::to_string(static_cast<int>(value))
                                           : FormatNumber(value, column.resolution, maxNumberDigits, resultText);
        }
        text += '\n';
    }

    const char mSeparator;
    std::vector<tTable> mTables;
};

// One writer serves all three formats; the separator is handed to it as a template argument.
const cFileFormat formats[]{
    cFileFormat({.id = eSaveFormatId::csv,
                 .kind = eFileKind::waveforms,
                 .extension = "csv",
                 .createWriter = MakeWriter<cPrintDvrCsv, ','>,
                 .takesSegments = true}),
    cFileFormat({.id = eSaveFormatId::txt,
                 .kind = eFileKind::waveforms,
                 .extension = "txt",
                 .createWriter = MakeWriter<cPrintDvrCsv, '\t'>,
                 .onPanel = false,
                 .takesSegments = true}),
    cFileFormat({.id = eSaveFormatId::prn,
                 .kind = eFileKind::waveforms,
                 .createWriter = MakeWriter<cPrintDvrCsv, ' '>,
                 .onPanel = false,
                 .takesSegments = true}),
};

}  // namespace
}  // namespace orvista
