#include "analysis/decode/packets.h"
#include "controls/engine.h"
#include "hardware/acquisition/segment_times.h"
#include "remote/commands/blocks.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/keyword_tables.h"
#include "remote/commands/waveforms.h"
#include "remote/engine/happening_reports.h"
#include "remote/engine/remote_transport.h"
#include "runtime/hooks/hooks.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/sources.h"
#include "settings/preferences/preference_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;
using enum Happening;

constexpr Word formatWords[] = {{"BYTE", int(eTransferFormat::bytes)},
                                {"WORD", int(eTransferFormat::words)},
                                {"ASCii", int(eTransferFormat::asciiY)}};
constexpr Word byteOrderWords[] = {{"LSBFirst", 0}, {"MSBFirst", 1}};
constexpr Word pointsModeWords[] = {
    {"NORMal", int(ePointsMode::normal)}, {"MAXimum", int(ePointsMode::maximum)}, {"RAW", int(ePointsMode::raw)}};
constexpr Word laneWords[] = {{"SUB0", 0}, {"SUB1", 1}};
constexpr Word viewWords[] = {{"MAIN", int(eWindow::main)}, {"WINDow", int(eWindow::zoom)}};
constexpr Word typeWords[] = {{"NORMal", int(eAcqMode::normal)},
                              {"PEAK", int(eAcqMode::peakDetect)},
                              {"AVERage", int(eAcqMode::averaging)},
                              {"HIREsolution", int(eAcqMode::highResolution)}};

// --- What is sent, and how

Happening setSource(RemoteCall& call) {
    return ChooseWaveform(eChanId{call.value(0)});
}
Happening source(RemoteCall& call) {
    const eChanId chosen = TransferSettings().source;
    call.answer(chosen == eChanId::d0 ? pod1Source : chosen == eChanId::d8 ? pod2Source : chosen);
    return success;
}

Happening setUnsigned(RemoteCall& call) {
    if (call.value(0) == 0 && kDigitalSources.IsMember(TransferSettings().source))
        return RefusalBecause(settingsConflict, "Digital waveforms are unsigned");
    TransferSettings().isUnsigned = call.value(0) != 0;
    return success;
}
Happening isUnsigned(RemoteCall& call) {
    call.answer(TransferSettings().isUnsigned);
    return success;
}

// A bus's packets come as texts, too.
eTransferFormat AnsweredFormat() {
    const eTransferFormat format = TransferSettings().format;
    return format == eTransferFormat::asciiXY ? eTransferFormat::asciiY : format;
}
Happening format(RemoteCall& call) {
    call.answer(static_cast<int>(AnsweredFormat()));
    return success;
}
Happening setFormat(RemoteCall& call) {
    if (!kSerialSources.IsMember(TransferSettings().source)) return choose<&tTransferSettings::format>(call);
    if (eTransferFormat{call.value(0)} == eTransferFormat::asciiY) return success;
    return RefusalBecause(settingsConflict, "The packets of buses can only be ASC");
}

// --- The record

Happening HappeningOf(eRecordState state) {
    if (state == eRecordState::notShown) return RefusalBecause(settingsConflict, "The waveform's source isn't shown");
    return state == eRecordState::noData ? noData : success;
}

Happening setPoints(RemoteCall& call) {
    const bool isNumber = call.kind(0) == eParamClass::number && call.number(0) != 0;  // 0: a record without data
    if (isNumber && call.number(0) < 0) return dataOutOfRange;
    TransferSettings().decimation = 1;
    if (call.kind(0) == eParamClass::minimum) return wavePoints.SetToMin(), success;
    wavePoints.Set(isNumber ? static_cast<int>(call.number(0)) : wavePoints.Initial(), quiet);
    return success;
}

Happening setDecimation(RemoteCall& call) {
    if (call.number(0) < 1) return dataOutOfRange;
    wavePoints.Set(wavePoints.Initial(), quiet);
    TransferSettings().decimation = static_cast<int>(call.number(0));
    return success;
}
Happening decimation(RemoteCall& call) {
    tDataReadout record;
    const Happening result = FetchRecord(record);
    call.answer(record.decimation);
    return result;
}

Happening preamble(RemoteCall& call) {
    tDataReadout record;
    if (const Happening result = FetchRecord(record); result != success) return result;
    const tPreamble values = MakePreamble(record, TransferSettings());
    for (const int value : {int(AnsweredFormat()), values.type, values.points, values.count}) call.answer(value);
    call.answer(values.xIncrement);
    call.answer(values.xOrigin);
    call.answer(0);
    call.answer(values.yIncrement);
    call.answer(values.yOrigin);
    call.answer(values.yReference);
    return success;
}

Happening xReference(RemoteCall& call) {
    call.answer(0);
    return success;
}

// While the memory fills, those that have come so far.
Happening segmentCount(RemoteCall& call) {
    ResolveCtrlSys();
    const bool fills = isAcqRunning() && segmentedState != eSegmentedMode::off;
    call.answer(std::to_string(fills ? SegTimeTags().CurrentSegment() : acqSegments.Get()));
    return success;
}

constexpr CommandRow waveformRows[] = {
    {":WAVeform:BYTeorder", set(choose<&tTransferSettings::mostSignificantFirst>, words(byteOrderWords)),
     get(chosen<&tTransferSettings::mostSignificantFirst>, words(byteOrderWords)), "Which byte of a WORD comes first."},
    {":WAVeform:COUNt", none, get(waveformScale<&tPreamble::count>),
     "How many acquisitions the record was averaged from."},
    {":WAVeform:DATA", none, get(waveformData),
     "The record as a block, in the chosen format; `:WAVeform:PREamble?` tells times and volts. In Peak Detect each "
     "point has two values, its lowest and its highest: value i belongs to point i/2, rounded down. Of a serial bus it "
     "has the times and texts of the fields on the screen, 4800 of a line at most."},
    {":WAVeform:FORMat", set(setFormat, words(formatWords)), get(format, words(formatWords)),
     "BYTE and WORD are codes, ASCii is volts."},
    {":WAVeform:POINts", set(setPoints, Integer.orLimit()), get(waveformPoints),
     "How many points `:WAVeform:DATA?` brings at most. Fewer points of a spectrum have the largest of those that they "
     "stand for."},
    {":WAVeform:POINts:DECimation", set(setDecimation, Integer), get(decimation),
     "Every how many points `:WAVeform:DATA?` brings one."},
    {":WAVeform:POINts:MODE", set(choose<&tTransferSettings::mode>, words(pointsModeWords)),
     get(chosen<&tTransferSettings::mode>, words(pointsModeWords)),
     "NORMal: the points that are measured. RAW and MAXimum: all samples, when stopped."},
    {":WAVeform:PREamble", none, get(preamble),
     "Format, type, points, count, x increment, x origin, x reference, y increment, y origin, y reference: a point's "
     "time is (index - x reference) x increment + x origin, its value likewise."},
    {":WAVeform:SEGMented:COUNt", none, get(segmentCount), "How many segments were captured."},
    {":WAVeform:SEGMented:TTAG", none, control(indexedTimeTag),
     "When the segment that is shown was triggered, after the first one."},
    {":WAVeform[:SETup]", none, queryList(":WAV:UNS?;VIEW?;BYT?;FORM?;POIN?;SOUR?;SOUR:SUBS?;")},
    {":WAVeform:SOURce", set(setSource, words(sourceWords)), get(source, words(sourceWords)),
     "The signal whose record is read."},
    {":WAVeform:SOURce:SUBSource", set(choose<&tTransferSettings::lane>, words(laneWords)),
     get(chosen<&tTransferSettings::lane>, words(laneWords)),
     "Of a serial bus with two lines: SUB0 is Rx or MOSI, SUB1 Tx or MISO."},
    {":WAVeform:TYPE", none, get(waveformScale<&tPreamble::type>, words(typeWords)), "How the record was acquired."},
    {":WAVeform:UNSigned", set(setUnsigned, Boolean), get(isUnsigned),
     "Whether codes are without a sign. `:WAVeform:PREamble?` tells the middle in either case."},
    {":WAVeform:VEXPand", control(expandMode),
     "Whether traces grow away from their ground or from the middle of the screen when their scale changes."},
    {":WAVeform:VIEW", set(choose<&tTransferSettings::window>, words(viewWords)),
     get(chosen<&tTransferSettings::window>, words(viewWords)), "The record of the whole screen, or that of the zoom."},
    {":WAVeform:XINCrement", none, get(waveformScale<&tPreamble::xIncrement>),
     "From one point to the next, in seconds. These and the next ones stand in `:WAVeform:PREamble?`, too."},
    {":WAVeform:XORigin", none, get(waveformScale<&tPreamble::xOrigin>),
     "The time of the first point: a mean, of High Resolution or Average, stands for the middle of its samples."},
    {":WAVeform:XREFerence", none, get(xReference), "The point that it belongs to: 0."},
    {":WAVeform:YINCrement", none, get(waveformScale<&tPreamble::yIncrement>), "From one code to the next, in volts."},
    {":WAVeform:YORigin", none, get(waveformScale<&tPreamble::yOrigin>), "The voltage of the reference code."},
    {":WAVeform:YREFerence", none, get(waveformScale<&tPreamble::yReference>), "The code in the middle of the screen."},
};

}  // namespace

constinit const cCommandTree::Table waveformCommands = waveformRows;

Happening ChooseWaveform(eChanId source) {
    if (source == pod1Source || kPod1Bits.IsMember(source)) source = eChanId::d0;
    if (source == pod2Source || kPod2Bits.IsMember(source)) source = eChanId::d8;
    if (!IsInstalled(source)) return WhyMissing(source);
    const int pod = source == eChanId::d8 ? 1 : 0;
    if (kDigitalBits.IsMember(source) && GetPodOnMask(pod) == 0) SetSourceShown(pod ? pod2Source : pod1Source, true);
    SelectTransferSource(source);
    return success;
}

Happening FetchRecord(tDataReadout& record) {
    return HappeningOf(FetchWaveform(record));
}

Happening waveformPoints(RemoteCall& call) {
    tDataReadout record;
    call.answer(FetchWaveform(record) == eRecordState::ready ? record.points : 0);
    return success;
}

namespace {

Happening packets(RemoteCall& call) {
    tPacketList list;
    if (const Happening result = HappeningOf(FetchPackets(list)); result != success) return result;
    if (!GetDecodedBus(IndexInKind(TransferSettings().source))->isInRecord)
        hooks::showMessage({eMessage::busNotInRecord});
    return answerList(call, ListPackets(list, {}));
}

}  // namespace

Happening waveformData(RemoteCall& call) {
    if (kSerialSources.IsMember(TransferSettings().source)) return packets(call);
    tDataReadout record;
    if (const Happening result = FetchRecord(record); result != success) return result;
    call.answerBy([record](RemoteStream& out) {
        const auto transmitter = createBlockXmtr(record, FormOf(TransferSettings()));
        const auto send = [&out](std::string_view bytes) { return out.write(bytes); };
        const bool isSent = send(blockHead(transmitter->TotalBytes())) && SendRecord(record, *transmitter, send);
        return isSent ? success : queryError;
    });
    return success;
}

}  // namespace orvista
