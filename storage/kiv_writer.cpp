// The shown channels and pods for programs that analyse logic: a head in words that describes each table, then the
// tables' samples. The lines of a serial bus can be named in it.

#include <algorithm>

#include "hardware/setup/horizontal_axis.h"
#include "runtime/platform_profile.h"
#include "settings/channel/sources.h"
#include "settings/system/system_controls.h"
#include "storage/file_format.h"
#include "storage/saved_waveforms.h"

namespace orvista {
namespace {

constexpr const char* rule = "# -------------------------------------------------\n";

template <class... Values>
std::string Text(const char* format, Values... values) {
    char text[160];
    // Cuts the text at 159 characters, so longer lines are put together outside. The values must
    // fit the format as for printf, so a std::string can't be passed.
    std::snprintf(text, sizeof text, format, values...);
    return text;
}

std::string Exact(double value) {
    return value == 0 ? "0" : Text("%.6e", value);
}

// From bit 0 up.
std::vector<const char*> LinesOf(eKivFormatId format) {
    switch (format) {
        case eKivFormatId::can:
            return {"CAN"};
        case eKivFormatId::i2c:
            return {"SCL", "SDA"};
        case eKivFormatId::lin:
            return {"LIN"};
        case eKivFormatId::uart:
            return {"TxRS232", "RxRS232"};
        case eKivFormatId::spi2:
            return {"CLK", "DATA"};
        case eKivFormatId::spi3:
            return {"CLK", "DATA", "CS"};
        case eKivFormatId::spi4:
            return {"CLK", "MOSI", "MISO", "CS"};
        case eKivFormatId::standard:
            break;
    }
    return {};
}

bool IsAnalog(const tSavedWaveform& waveform) {
    return kAnalogSources.IsMember(waveform.readout.source);
}

// A pair of peak detect is two rows.
int RowsOf(const tSavedWaveform& waveform) {
    return waveform.readout.points * waveform.readout.valuesPerPoint;
}
double PeriodOf(const tSavedWaveform& waveform) {
    return waveform.readout.xIncrement / waveform.readout.valuesPerPoint;
}

std::string RowsText(const tSavedWaveform& waveform, int rows) {
    // Adding 0.5 rounds to the nearest row: an origin of -1 us and a period of 1 ns give row 1000.
    // A trigger before the record becomes row 0, and the upper limit keeps the conversion within a
    // 32-bit int.
    const double trigger = -waveform.readout.xOrigin / PeriodOf(waveform);  // may lie before the record
    return Text("NUM_ROWS=%d\nTRIGGER_ROW=%d\n", rows, static_cast<int>(std::clamp(trigger + 0.5, 0.0, 2e9)));
}

// Its samples are signed words, whose 0 is the middle of the record's codes.
std::string AnalogTable(const tSavedWaveform& waveform) {
    const tDataReadout& readout = waveform.readout;
    const bool isWide = BytesPerValue(readout.format) == 2;
    // A step of an 8-bit code counts as 256 steps of a word, so the increment shrinks by as much:
    // code 129 is word 256, one original step above the middle code 128, which is word 0.
    const double increment = isWide ? readout.yIncrement : readout.yIncrement / 256;
    const std::string name = "Ch" + std::to_string(Number(readout.source) + 1);
    return "TABLE_BEGIN \"Scope Analog " + name + "\" ANALOG\nBYTE_ORDER=LITTLE_ENDIAN\n" +
           RowsText(waveform, RowsOf(waveform)) + "COLUMN \"" + name +
           "\" VALUE NBYTES=2 INTEGER WIDTH_BITS=16\nX_INC=" + Exact(PeriodOf(waveform)) +
           "\nX_ORG=" + Exact(readout.xOrigin) + "\nX_REF=0\nY_INC=" + Exact(increment) +
           "\nY_ORG=" + Exact(readout.Value(isWide ? 32768 : 128)) + "\nY_REF=0\nTABLE_END\n" + rule;
}

// Prepare sorts the shown waveforms into analog channels and pods, and Write puts out the head,
// the analog samples as words and then the digital rows. The head describes the tables in the same
// order as their samples follow, so a change to one needs the same change to the other.
class cPrintDvrKiv : public cWaveformDvr {
public:
    using cWaveformDvr::cWaveformDvr;

    bool Prepare() override {
        std::vector<tSavedWaveform> all;
        if (!CopyShownWaveforms(mRequest, false, all)) return false;
        for (tSavedWaveform& waveform : all) {
            // A waveform that is neither analog nor digital, such as a function, is dropped here.
            if (IsAnalog(waveform))
                mAnalog.push_back(std::move(waveform));
            else if (IsDigital(waveform.readout.format))
                mPods.push_back(std::move(waveform));
        }
        mLines = LinesOf(ctrl::kivFormat);
        // Real pods come first: channels are packed into digital rows only when no pod is shown
        // and the chosen bus has lines to name.
        if (mPods.empty() && !mLines.empty()) PackChannels();
        if (mAnalog.empty() && mPods.empty()) SetLastFileError(eFileError::noData);
        return !mAnalog.empty() || !mPods.empty();
    }

    bool Write(cPrintIo& port) override {
        std::string head = std::string("CORVANE_BINARY_DATA\nHEADER_BEGIN\n") + rule;
        for (const tSavedWaveform& waveform : mAnalog) head += AnalogTable(waveform);
        if (!port.Open() || !port.Write(head + DigitalTable() + "HEADER_END\n")) return false;
        cWaveformOutput output(port, mAnalog);
        // The head has already promised these tables, so a failure here ends the file instead of
        // skipping one.
        for (tSavedWaveform& waveform : mAnalog)
            if (!output.Write(waveform, {.format = eTransferFormat::words, .isUnsigned = false})) return false;
        return port.Write(DigitalRows());
    }

private:
    // The levels of the shown channels, a bit each, as their comparators see them.
    void PackChannels() {
        int rows = mAnalog.empty() ? 0 : RowsOf(mAnalog.front());
        // The shortest channel sets the number of rows, so the loops below don't read past the end
        // of any samples.
        for (const tSavedWaveform& waveform : mAnalog) rows = std::min(rows, RowsOf(waveform));
        mPacked.assign(static_cast<std::size_t>(rows), '\0');
        // Bits follow the order of the shown channels, not their numbers, and a byte has room for
        // eight. If only channels 2 and 4 are shown, they become bits 0 and 1.
        for (std::size_t bit = 0; bit < mAnalog.size() && bit < 8; ++bit) {
            const tDataReadout& readout = mAnalog[bit].readout;
            const double level = ctrl::GetSourceTrigLevel(readout.source);
            const std::size_t width = BytesPerValue(readout.format);
            for (std::size_t row = 0; row < mPacked.size(); ++row) {
                // Wide codes have their low byte first: the bytes 0x34 and 0x12 make 0x1234.
                int code = std::to_integer<int>(mAnalog[bit].samples[row * width]);
                if (width == 2) code |= std::to_integer<int>(mAnalog[bit].samples[row * 2 + 1]) << 8;
                // A sample exactly at the level counts as low.
                if (readout.Value(code) > level) mPacked[row] = static_cast<char>(mPacked[row] | 1 << bit);
            }
        }
    }

    int DigitalRowCount() const {
        if (mPods.empty()) return static_cast<int>(mPacked.size());
        // Pods of different length are cut to the shortest, since a row needs a byte from each of
        // them.
        return std::ranges::min(mPods, {}, RowsOf).readout.points;
    }

    std::string DigitalTable() const {
        // Without digital data the head has no digital table, and DigitalRows is empty as well.
        if (mPods.empty() && mPacked.empty()) return {};
        // Trigger row and period come from the first waveform and stand for the whole table.
        const tSavedWaveform& first = mPods.empty() ? mAnalog.front() : mPods.front();
        const int channels = PlatformProfile().analogChannels;
        const std::string packed = channels > 2 ? "CH1-CH4" : "CH1-CH2";
        std::string text = "TABLE_BEGIN \"Scope Digital Data\" DIGITAL\nBYTE_ORDER=LITTLE_ENDIAN\n" +
                           RowsText(first, DigitalRowCount()) + Text("TIME_SOURCE PERIOD=%.3e\n", PeriodOf(first));
        // Packed data has only as many bits as channels are shown, so lines beyond them get no
        // label. A pod has eight, and the labels go to the first pod alone.
        const std::size_t bits = mPods.empty() ? mAnalog.size() : 8;
        for (std::size_t bit = 0; bit < mLines.size() && bit < bits; ++bit) {
            text += "LABEL \"" + std::string(mLines[bit]) + "\" CHANNELS = \"" + (mPods.empty() ? packed : first.name) +
                    "[" + std::to_string(bit) + "]\"\n";
        }
        // Packed rows are one column of one byte, of which the width names the bits that count: 4
        // on a model with more than two channels, otherwise 2.
        if (mPods.empty())
            text += "COLUMN \"" + packed + Text("\" VALUE NBYTES=1 INTEGER WIDTH_BITS=%d\n", channels > 2 ? 4 : 2);
        for (const tSavedWaveform& pod : mPods)
            text += "COLUMN \"" + pod.name + "\" VALUE NBYTES=1 INTEGER WIDTH_BITS=8\n";
        return text + "TABLE_END\n" + rule;
    }

    // A byte for each column of a row.
    std::string DigitalRows() const {
        if (mPods.empty()) return mPacked;
        std::string rows;
        const auto count = static_cast<std::size_t>(DigitalRowCount());
        rows.reserve(count * mPods.size());
        // The columns are interleaved in the order of the head: two pods give first[0], second[0],
        // first[1], second[1] and so on. It takes one byte per sample.
        for (std::size_t row = 0; row < count; ++row)
            for (const tSavedWaveform& pod : mPods) rows += static_cast<char>(pod.samples[row]);
        return rows;
    }

    std::vector<tSavedWaveform> mAnalog, mPods;
    std::vector<const char*> mLines;  // of the bus that the file is made for
    // A byte for each row; stays empty while there are pods.
    std::string mPacked;
};

const cFileFormat format({.id = eSaveFormatId::kiv,
                          .kind = eFileKind::waveforms,
                          .extension = "kiv",
                          .createWriter = MakeWriter<cPrintDvrKiv>,
                          .isDeep = true});

}  // namespace
}  // namespace orvista
