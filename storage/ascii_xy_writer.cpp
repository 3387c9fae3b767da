// The samples themselves as text: a file for each signal, a line for each point.

#include <algorithm>

#include "storage/file_format.h"
#include "storage/saved_waveforms.h"

namespace orvista {
namespace {

class cPrintDvrAsciiXy : public cPrintDvr {
public:
    explicit cPrintDvrAsciiXy(const tPrintRequest& request) : mRequest(request) {}

    bool Prepare() override { return CopyShownWaveforms(mRequest, true, mWaveforms); }

    bool Write(cPrintIo& port) override {
        cWaveformOutput output(port, mWaveforms);
        return std::ranges::all_of(mWaveforms, [&](tSavedWaveform& waveform) {
            const bool isNewFile = waveform.segment <= 1;
            if (isNewFile && !(port.Open(waveform.name) && port.Write(Header(waveform)))) return false;
            return output.Write(waveform, {.format = eTransferFormat::asciiXY,
                                           .ascii = {.fixedWidth = false, .timeOffset = waveform.timeTag}});
        });
    }

private:
    static std::string Header(const tSavedWaveform& waveform) {
        const std::string x = formatUnitsText(waveform.xUnit, eUnitSpelling::plainName);
        const std::string y = "," + formatUnitsText(waveform.yUnit, eUnitSpelling::plainName);
        const auto name = [&](const char* kind) { return "," + QuoteField(waveform.name + kind, ','); };
        const std::string points = "points/segment = " + std::to_string(waveform.readout.points) + "\n";
        const bool hasPairs = waveform.readout.valuesPerPoint == 2;
        return (waveform.segment > 0 ? points : "") + "x-axis" +
               (hasPairs ? name(" (min)") + name(" (max)") : name("")) + "\n" + x + y + (hasPairs ? y : "") + "\n";
    }

    const tPrintRequest mRequest;
    std::vector<tSavedWaveform> mWaveforms;
};

const cFileFormat format({.id = eSaveFormatId::asciiXy,
                          .kind = eFileKind::waveforms,
                          .extension = "csv",
                          .createWriter = MakeWriter<cPrintDvrAsciiXy>,
                          .isDeep = true,
                          .hasFilePerSignal = true});

}  // namespace
}  // namespace orvista
