#include "storage/saved_waveforms.h"

#include <algorithm>

#include "analysis/decode/decode_pass.h"
#include "analysis/decode/packet_reader.h"
#include "analysis/math/math_pass.h"
#include "hardware/records/orders.h"
#include "hardware/records/signal_path.h"
#include "hardware/records/waveform_buffers.h"
#include "runtime/file_system.h"
#include "runtime/platform_profile.h"
#include "runtime/text_utilities.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_channels.h"
#include "settings/serial/protocols.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista {
namespace {

bool IsPod(eChanId source) {
    return source == eChanId::d0 || source == eChanId::d8;
}

bool IsShown(eChanId source) {
    return IsPod(source) ? ctrl::IsPodOn(source == eChanId::d8) && ctrl::GetPodOnMask(source == eChanId::d8) != 0
                         : ctrl::IsSourceOn(source);
}

cSourceSet AllShown() {
    cSourceSet shown = SignalSources().displayed.Get();
    for (const tShownBusLine& line : GetShownBusLines()) shown.Add(eChanId::ser1 + line.bus);
    return shown;
}

// The trace that the user sees, whatever it was acquired for.
bool HaltWithTrace() {
    HaltSigPath();
    ctrl::ResolveAndApply();
    if (!ctrl::IsAcqRunning()) return RequestSigPathReprocess();
    ComputeMath(), RunSoftwareDecode();  // the halt may have come before them
    return true;
}

// Segments can be shown one after the other while nothing is acquired. Who may wait gets a complete run of them.
void StopWithSegments(bool mayWait) {
    HaltSigPath();
    ctrl::ResolveAndApply();
    if (!ctrl::IsAcqRunning()) return;
    if (!ctrl::StopCapturedRun() && mayWait) ctrl::AcquireOnce();
    ctrl::runMode.Set(eRunMode::stopped);
    ctrl::ResolveAndApply();
}

}  // namespace

std::vector<eChanId> GetShownWaveforms(bool withBuses) {
    using enum eChanId;
    std::vector<eChanId> shown;
    for (const eChanId source : {ch1, ch2, ch3, ch4, d0, d8, f1, b1, b2, r1, r2, r3, r4}) {
        if (kDigitalBuses.IsMember(source) && !withBuses) continue;
        if (IsShown(source)) shown.push_back(source);
    }
    return shown;
}

std::string NameOfSaved(eChanId source) {
    if (IsPod(source)) return source == eChanId::d0 ? "D0-D7" : "D8-D15";
    return (kDigitalBuses.IsMember(source) ? "BUS_" : "") + ctrl::GetSourceLabel(source);
}

std::vector<tShownBusLine> GetShownBusLines() {
    std::vector<tShownBusLine> shown;
    for (int bus = 0; bus < PlatformProfile().serialBuses; ++bus) {
        if (ctrl::DecodeRowCount(bus) == 0) continue;
        std::vector<std::string> names = SplitFields(ctrl::ProtocolOf(bus).label, "|");  // the last line's is first
        for (int line = 0; line < LinesOf(ctrl::ProtocolOf(bus).mode); ++line, names.pop_back())
            shown.push_back({bus, line, "SBUS" + std::to_string(bus + 1) + "_" + names.back()});
    }
    return shown;
}

cSet<eKivFormatId> KivFormatsOfShown() {
    using enum eKivFormatId;
    int signals = 0;
    for (const eChanId source : GetShownWaveforms(false))
        signals += IsPod(source) ? 8 : kAnalogSources.IsMember(source) ? 1 : 0;
    cSet<eKivFormatId> possible{standard};
    constexpr std::pair<eKivFormatId, int> lines[] = {{can, 1},  {lin, 1},  {i2c, 2}, {uart, 2},
                                                      {spi2, 2}, {spi3, 3}, {spi4, 4}};
    for (const auto& [format, needed] : lines)
        if (signals >= needed) possible.Add(format);
    return possible;
}

std::optional<tSavedWaveform> DescribeWaveform(eChanId source, ePointsMode mode, int points) {
    tSavedWaveform waveform{
        .name = NameOfSaved(source),
        .readout = {
            .source = source, .mode = mode, .points = points, .extremes = true, .busMembers = ctrl::MaskOfBus(source)}};
    if (!PrepareDataReadout(waveform.readout)) return {};
    if (const tSigSource* record = GetSigSourceRecord(source)) {
        waveform.xUnit = record->xUnit;
        waveform.yUnit = IsDigital(waveform.readout.format) ? eBaseUnits::blank : record->yUnit;
    }
    return waveform;
}

std::optional<tSavedWaveform> CopyWaveform(eChanId source, ePointsMode mode, int points) {
    std::optional<tSavedWaveform> copy = DescribeWaveform(source, mode, points);
    if (!copy) return {};
    tDataReadout& readout = copy->readout;
    copy->samples = ReadReadoutData(readout, 0, readout.points);
    copy->samples.resize(static_cast<std::size_t>(readout.points) * readout.BytesPerPoint());  // zeros: no samples
    readout.record = nullptr;                                                                  // it changes from now on
    return copy;
}

bool AwaitWaveforms(const tPrintRequest& request, cSourceSet wanted) {
    if (request.allSegments) StopWithSegments(true);
    if (request.allSegments && ctrl::acqSegments >= 1) return true;
    if (wanted.IsEmpty()) wanted = AllShown();
    if (wanted.IsEmpty() || ctrl::HoldReferences(wanted)) return true;
    if (ctrl::HoldPresentRecord(ctrl::eNextRecord::ifItComes)) return true;
    SetLastFileError(eFileError::noData);
    return false;
}

bool ForEachSegment(const tPrintRequest& request, const tTakeSegment& take) {
    if (request.allSegments) StopWithSegments(false);
    const int segments = ctrl::acqSegments;
    if (!request.allSegments || segments < 1) {
        const bool isThere = request.mayWait || HaltWithTrace();  // programs have awaited it
        if (!isThere) SetLastFileError(eFileError::noData);
        return isThere && take(0, 0);
    }
    const int selected = ctrl::indexSegment;
    bool goesOn = true;
    for (int segment = 1; segment <= segments && goesOn; ++segment) {
        ctrl::indexSegment.Set(segment);
        const bool isThere = ctrl::HoldPresentRecord();
        if (!isThere) SetLastFileError(eFileError::noData);
        goesOn = isThere && take(segment, ctrl::indexedTimeTag);
    }
    ctrl::indexSegment.Set(selected);
    ctrl::HoldPresentRecord();
    return goesOn;
}

bool CopyShownWaveforms(const tPrintRequest& request, bool withBuses, std::vector<tSavedWaveform>& waveforms,
                        const tTakeSegment& takeMore) {
    bool hasMore = false;
    const ePointsMode mode = ctrl::IsStoppedRecordViewable() ? ePointsMode::maximum : ePointsMode::normal;
    const bool isDone = ForEachSegment(request, [&](int segment, double timeTag) {
        for (const eChanId source : GetShownWaveforms(withBuses)) {
            std::optional<tSavedWaveform> copy = CopyWaveform(source, mode, request.points);
            if (!copy) continue;
            copy->segment = segment;
            copy->timeTag = timeTag;
            waveforms.push_back(std::move(*copy));
        }
        if (takeMore && takeMore(segment, timeTag)) hasMore = true;
        return ContinueJob(0);
    });
    std::ranges::stable_sort(waveforms, {}, [](const tSavedWaveform& waveform) { return waveform.readout.source; });
    const bool hasData = !waveforms.empty() || hasMore;
    if (isDone && !hasData) SetLastFileError(eFileError::noData);
    return isDone && hasData;
}

cWaveformOutput::cWaveformOutput(cPrintIo& port, const std::vector<tSavedWaveform>& waveforms) : mPort(port) {
    for (const tSavedWaveform& waveform : waveforms) mAll += static_cast<double>(waveform.samples.size());
}

bool cWaveformOutput::Write(tSavedWaveform& waveform, const tTransferForm& form) {
    constexpr std::size_t pointsAtATime = 10'000;
    const auto transmitter = CreateBlockXmtr(waveform.readout, form);
    std::string text;
    const std::size_t piece = pointsAtATime * waveform.readout.BytesPerPoint();
    for (std::span<std::byte> left = waveform.samples; !left.empty();) {
        const std::span<std::byte> next = left.first(std::min(piece, left.size()));
        left = left.subspan(next.size());
        if (!mPort.Write(transmitter->Convert(next, text))) return false;
        mDone += static_cast<double>(next.size());
        if (!ContinueJob(mDone / mAll)) return false;
    }
    return true;
}

}  // namespace orvista
