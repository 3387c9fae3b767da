// The samples themselves in volts, as 32-bit real numbers; digital levels as bytes. A file holds one waveform after
// the other, each with its scale. All numbers have their least significant byte first.

#include <algorithm>
#include <cstring>

#include "hardware/setup/horizontal_axis.h"
#include "runtime/secure_store.h"
#include "storage/file_format.h"
#include "storage/saved_waveforms.h"

namespace orvista {
namespace {

#pragma pack(push, 1)
// Writes a file header, then for each waveform its header and its buffers, each buffer with a
// small header of its own. The records go out just as they lie in memory, so their field order,
// widths and packing are the file format. Prepare copies the waveforms and builds one header for
// each; Write works out the whole size first, as it stands at the very start, and then writes both
// lists in step.
struct tFileHeader {
    char cookie[4] = {'V', 'Q', '1', '0'};
    // In bytes, with this header included.
    std::int32_t fileSize = 0;
    std::int32_t waveforms = 0;
};
struct tWaveformHeader {
    // Must stay equal to the size of the record. Where doubles are aligned to 8 bytes, it would
    // grow from 140 to 144 without the packing.
    std::int32_t headerSize = 140;
    std::int32_t type = 0;
    std::int32_t buffers = 0;
    std::int32_t points = 0;  // of each buffer
    std::int32_t count = 0;   // of averages
    float xDisplayRange = 0;
    double xDisplayOrigin = 0;
    double xIncrement = 0;
    double xOrigin = 0;
    std::int32_t xUnits = 0;
    std::int32_t yUnits = 0;
    // The text fields have no initial value: HeaderOf must fill all four, or stray memory gets
    // into the file.
    char date[16];
    char time[16];
    char frame[24];  // model and serial number
    char label[16];
    double timeTag = 0;
    std::int32_t segment = 0;
};
struct tBufferHeader {
    std::int32_t headerSize = 12;
    std::int16_t type = 0;
    std::int16_t bytesPerPoint = 0;
    // Bytes of the samples that follow, without this header.
    std::int32_t size = 0;
};
#pragma pack(pop)
// Stops the build when a changed field no longer fits the sizes that are written into the headers.
static_assert(sizeof(tFileHeader) == 12 && sizeof(tWaveformHeader) == 140 && sizeof(tBufferHeader) == 12);

enum eWaveformType { normalWaveform = 1, peakWaveform = 2, averagedWaveform = 3, logicWaveform = 6 };
// The underlying type is that of the header's field, so that WriteBuffer can initialise it in
// braces without narrowing.
enum eBufferType : std::int16_t { normalBuffer = 1, maximumBuffer = 2, minimumBuffer = 3, logicBuffer = 6 };

std::int32_t UnitCode(const tUnit& unit) {
    switch (unit.first) {
        case eBaseUnits::volt:
        case eBaseUnits::voltPeakToPeak:
            return 1;
        case eBaseUnits::second:
            return 2;
        case eBaseUnits::constant:
            return 3;
        case eBaseUnits::ampere:
            return 4;
        case eBaseUnits::decibel:
            return 5;
        case eBaseUnits::hertz:
            return 6;
        // Units without a code of their own are written as 0.
        default:
            return 0;
    }
}

// The order of the tests matters. Digital levels come first, whatever their source. References
// count as averaged and functions as normal, even if their acquisition mode says otherwise. Of the
// rest, every mode but normal and peak detect counts as averaged.
int TypeOf(const tSavedWaveform& waveform) {
    const eChanId source = waveform.readout.source;
    if (IsDigital(waveform.readout.format)) return logicWaveform;
    if (kReferences.IsMember(source)) return averagedWaveform;
    if (kFunctions.IsMember(source) || waveform.readout.acquisition == eAcqMode::normal) return normalWaveform;
    return waveform.readout.acquisition == eAcqMode::peakDetect ? peakWaveform : averagedWaveform;
}

// Blanks behind the text, a zero at the end.
template <std::size_t size>
void Fill(char (&field)[size], std::string_view text) {
    std::memset(field, ' ', size - 1);
    // Longer text is cut: of 20 characters, a field of 16 keeps the first 15.
    std::memcpy(field, text.data(), std::min(text.size(), size - 1));
    field[size - 1] = 0;
}

template <class T>
std::string_view BytesOf(const T& record) {
    // The view points into the record itself, which must live until it is written. The bytes have
    // the order of the machine.
    return {reinterpret_cast<const char*>(&record), sizeof record};
}

// Of one value, not of a pair. Digital levels keep their width, all others become floats when they
// are written.
std::size_t BytesPerPoint(const tSavedWaveform& waveform) {
    return IsDigital(waveform.readout.format) ? BytesPerValue(waveform.readout.format) : sizeof(float);
}

tWaveformHeader HeaderOf(const tSavedWaveform& waveform, const std::string& frame) {
    const tDataReadout& readout = waveform.readout;
    tWaveformHeader header;
    header.type = TypeOf(waveform);
    header.buffers = readout.valuesPerPoint;
    header.points = readout.points;
    header.count = readout.averages;
    // The display range is that of the main window at the time of Prepare, so it is the same for
    // all waveforms of a file.
    const cDvrXAxis& axis = TimeDriver().Window(eWindow::main);
    header.xDisplayRange = static_cast<float>(axis.FullScale());
    header.xDisplayOrigin = axis.FromUnits(axis.ScrLeft());
    header.xIncrement = readout.xIncrement;
    header.xOrigin = readout.xOrigin;
    header.xUnits = UnitCode(waveform.xUnit);
    header.yUnits = UnitCode(waveform.yUnit);
    // Date and time stay blank.
    Fill(header.date, "");
    Fill(header.time, "");
    Fill(header.frame, frame);
    // This text ends right behind its last character, not at the end of the field: with 10
    // characters the zero stands at index 10. Text that is too long ends at index 23.
    header.frame[std::min(frame.size(), sizeof header.frame - 1)] = 0;
    Fill(header.label, waveform.name);
    header.timeTag = waveform.timeTag;
    header.segment = waveform.segment;
    return header;
}

// One buffer's samples: the minima or the maxima of pairs.
tSavedWaveform TakeBuffer(const tSavedWaveform& pairs, std::size_t which) {
    tSavedWaveform one = pairs;
    const std::size_t width = BytesPerValue(pairs.readout.format);
    // The number of points stays: it counts pairs, and each pair gives one value to each buffer.
    one.readout.valuesPerPoint = 1;
    one.samples.resize(pairs.samples.size() / 2);
    // Goes byte by byte, as values may have several. With 2 bytes per value and which = 1, byte 5
    // comes from (5 / 2 * 2 + 1) * 2 + 5 % 2 = 11, the last byte of the third pair's second value.
    for (std::size_t i = 0; i < one.samples.size(); ++i)
        one.samples[i] = pairs.samples[(i / width * 2 + which) * width + i % width];
    return one;
}

class cPrintDvrBin : public cWaveformDvr {
public:
    using cWaveformDvr::cWaveformDvr;

    bool Prepare() override {
        if (!CopyShownWaveforms(mRequest, false, mWaveforms)) return false;
        // Readers expect signals over time.
        std::erase_if(mWaveforms, [](const tSavedWaveform& waveform) { return IsSpectrum(waveform.readout.source); });
        // Checked after the spectra are gone: when nothing else is shown there is nothing to save.
        // Headers are made after this too, so that both lists keep the same indices.
        if (mWaveforms.empty()) return SetLastFileError(eFileError::noData), false;
        const std::string frame = GetModelNumber() + ":" + GetSerialNumber();
        for (const tSavedWaveform& waveform : mWaveforms) mHeaders.push_back(HeaderOf(waveform, frame));
        return true;
    }

    bool Write(cPrintIo& port) override {
        std::size_t size = sizeof(tFileHeader);
        for (const tSavedWaveform& waveform : mWaveforms) size += SizeOf(waveform);
        const tFileHeader header{.fileSize = static_cast<std::int32_t>(size),
                                 .waveforms = static_cast<std::int32_t>(mWaveforms.size())};
        if (!port.Open() || !port.Write(BytesOf(header))) return false;
        cWaveformOutput output(port, mWaveforms);
        for (std::size_t i = 0; i < mWaveforms.size(); ++i)
            if (!port.Write(BytesOf(mHeaders[i])) || !WriteBuffers(mWaveforms[i], port, output)) return false;
        return true;
    }

private:
    // Must add up what Write puts out for a waveform. 1000 analog points take 140 + 12 + 4000 =
    // 4152 bytes, 1000 pairs 140 + 2 * (12 + 4000) = 8164.
    static std::size_t SizeOf(const tSavedWaveform& waveform) {
        const std::size_t points = static_cast<std::size_t>(waveform.readout.points);
        return sizeof(tWaveformHeader) + static_cast<std::size_t>(waveform.readout.valuesPerPoint) *
                                             (sizeof(tBufferHeader) + points * BytesPerPoint(waveform));
    }

    static bool WriteBuffer(tSavedWaveform& waveform, eBufferType type, cPrintIo& port, cWaveformOutput& output) {
        // Announced before the samples are converted, so output.Write has to deliver exactly this
        // many bytes.
        const std::size_t size = static_cast<std::size_t>(waveform.readout.points) * BytesPerPoint(waveform);
        const tBufferHeader header{.type = type,
                                   .bytesPerPoint = static_cast<std::int16_t>(BytesPerPoint(waveform)),
                                   .size = static_cast<std::int32_t>(size)};
        return port.Write(BytesOf(header)) && output.Write(waveform, {.format = eTransferFormat::reals});
    }

    static bool WriteBuffers(tSavedWaveform& waveform, cPrintIo& port, cWaveformOutput& output) {
        if (waveform.readout.valuesPerPoint == 1)
            return WriteBuffer(waveform, IsDigital(waveform.readout.format) ? logicBuffer : normalBuffer, port, output);
        // The first value of a pair is the minimum, the second the maximum. Each half is a full
        // copy with one value per point, so WriteBuffer needs no case for pairs.
        tSavedWaveform minima = TakeBuffer(waveform, 0), maxima = TakeBuffer(waveform, 1);
        return WriteBuffer(minima, minimumBuffer, port, output) && WriteBuffer(maxima, maximumBuffer, port, output);
    }

    std::vector<tSavedWaveform> mWaveforms;
    // One for each of mWaveforms, in the same order.
    std::vector<tWaveformHeader> mHeaders;
};

const cFileFormat format({.id = eSaveFormatId::binary,
                          .kind = eFileKind::waveforms,
                          .extension = "bin",
                          .createWriter = MakeWriter<cPrintDvrBin>,
                          .isDeep = true,
                          .takesSegments = true});

}  // namespace
}  // namespace orvista
