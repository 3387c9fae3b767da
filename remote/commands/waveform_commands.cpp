/*
 * Chooses a waveform and sends its record, with the scales needed to turn codes into times and
 * values. The setters leave their choices in TransferSettings and, for the number of points, in
 * wavePoints; the queries for data and scales fetch a record under these choices each time, so
 * programs have to choose before they ask. Samples go out as a block through a transmitter,
 * whereas a serial bus answers with a list of its packets.
 */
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

// asciiXY has no word here, which is why AnsweredFormat has to replace it before an answer is
// looked up.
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

Happening SetSource(RemoteCall& call) {
    return ChooseWaveform(eChanId{call.Value(0)});
}
Happening Source(RemoteCall& call) {
    const eChanId chosen = TransferSettings().source;
    // ChooseWaveform keeps a pod as its first bit, d0 or d8. Here that is turned back, so that
    // programs read the pod that they chose.
    call.Answer(chosen == eChanId::d0 ? pod1Source : chosen == eChanId::d8 ? pod2Source : chosen);
    return success;
}

Happening SetUnsigned(RemoteCall& call) {
    // Only a request for signed codes is refused; asking for unsigned ones succeeds with a digital
    // source too.
    if (call.Value(0) == 0 && kDigitalSources.IsMember(TransferSettings().source))
        return RefusalBecause(settingsConflict, "Digital waveforms are unsigned");
    TransferSettings().isUnsigned = call.Value(0) != 0;
    return success;
}
Happening IsUnsigned(RemoteCall& call) {
    call.Answer(TransferSettings().isUnsigned);
    return success;
}

// A bus's packets come as texts, too.
eTransferFormat AnsweredFormat() {
    // Programs see one ASCii format, whether the stored one is asciiY or asciiXY. Format and
    // Preamble both answer through here, so they agree.
    const eTransferFormat format = TransferSettings().format;
    return format == eTransferFormat::asciiXY ? eTransferFormat::asciiY : format;
}
Happening Format(RemoteCall& call) {
    call.Answer(static_cast<int>(AnsweredFormat()));
    return success;
}
Happening SetFormat(RemoteCall& call) {
    // With a bus as the source nothing is stored: ASCii is accepted because its packets are texts
    // anyway, and the other formats are refused.
    if (!kSerialSources.IsMember(TransferSettings().source)) return Choose<&tTransferSettings::format>(call);
    if (eTransferFormat{call.Value(0)} == eTransferFormat::asciiY) return success;
    return RefusalBecause(settingsConflict, "The packets of buses can only be ASC");
}

// --- The record

Happening HappeningOf(eRecordState state) {
    // A source that isn't shown gets an explanation, as the program can remedy that by showing it.
    // Missing data is reported plainly.
    if (state == eRecordState::notShown) return RefusalBecause(settingsConflict, "The waveform's source isn't shown");
    return state == eRecordState::noData ? noData : success;
}

Happening SetPoints(RemoteCall& call) {
    const bool isNumber = call.Kind(0) == eParamClass::number && call.Number(0) != 0;  // 0: a record without data
    if (isNumber && call.Number(0) < 0) return dataOutOfRange;
    // Number of points and decimation exclude each other: setting one puts the other back to its
    // initial value, here 1. This comes after the range check, so a refused number leaves both
    // alone.
    TransferSettings().decimation = 1;
    if (call.Kind(0) == eParamClass::minimum) return wavePoints.SetToMin(), success;
    // Zero and any limit word other than the minimum land here and bring back the initial number
    // of points.
    wavePoints.Set(isNumber ? static_cast<int>(call.Number(0)) : wavePoints.Initial(), quiet);
    return success;
}

Happening SetDecimation(RemoteCall& call) {
    if (call.Number(0) < 1) return dataOutOfRange;
    // The counterpart of SetPoints: a limit set earlier would otherwise go on thinning the record
    // along with the new decimation. A value below 1 has been refused by now.
    wavePoints.Set(wavePoints.Initial(), quiet);
    TransferSettings().decimation = static_cast<int>(call.Number(0));
    return success;
}
Happening Decimation(RemoteCall& call) {
    tDataReadout record;
    const Happening result = FetchRecord(record);
    // Tells the decimation of the record that was fetched, not the one in TransferSettings. The
    // answer is given before the result is returned, whatever that is.
    call.Answer(record.decimation);
    return result;
}

Happening Preamble(RemoteCall& call) {
    tDataReadout record;
    if (const Happening result = FetchRecord(record); result != success) return result;
    const tPreamble values = MakePreamble(record, TransferSettings());
    // Programs tell the ten values apart only by their place, so the order must stay: these four
    // whole numbers, then three for x and three for y.
    for (const int value : {int(AnsweredFormat()), values.type, values.points, values.count}) call.Answer(value);
    call.Answer(values.xIncrement);
    call.Answer(values.xOrigin);
    // The x reference, the same constant as in XReference. With it, point 500 at an increment of
    // 1E-9 and an origin of -5E-7 lies at (500 - 0) x 1E-9 - 5E-7 = 0 s, the trigger.
    call.Answer(0);
    call.Answer(values.yIncrement);
    call.Answer(values.yOrigin);
    call.Answer(values.yReference);
    return success;
}

Happening XReference(RemoteCall& call) {
    call.Answer(0);
    return success;
}

// While the memory fills, those that have come so far.
Happening SegmentCount(RemoteCall& call) {
    // Both conditions are needed: when stopped, or with segments switched off, the answer is the
    // number held by acqSegments.
    const bool fills = IsAcqRunning() && segmentedState != eSegmentedMode::off;
    call.Answer(std::to_string(fills ? SegTimeTags().CurrentSegment() : acqSegments.Get()));
    return success;
}

// A row with none in the second place can only be asked. Where a setting takes words, setter and
// query share one word table, so what is answered can be sent back as it is.
constexpr CommandRow waveformRows[] = {
    {":WAVeform:BYTeorder", Set(Choose<&tTransferSettings::mostSignificantFirst>, OneOf(byteOrderWords)),
     Get(Chosen<&tTransferSettings::mostSignificantFirst>, OneOf(byteOrderWords)), "Which byte of a WORD comes first."},
    {":WAVeform:COUNt", none, Get(WaveformScale<&tPreamble::count>),
     "How many acquisitions the record was averaged from."},
    {":WAVeform:DATA", none, Get(WaveformData),
     "The record as a block, in the chosen format; `:WAVeform:PREamble?` tells times and volts. In Peak Detect each "
     "point of a channel has two values, its lowest and its highest: value i belongs to point i/2, rounded down. Of a "
     "serial bus it has the times and texts of the fields on the screen, 4800 of a line at most."},
    {":WAVeform:FORMat", Set(SetFormat, OneOf(formatWords)), Get(Format, OneOf(formatWords)),
     "BYTE and WORD are codes, ASCii is volts."},
    {":WAVeform:POINts", Set(SetPoints, Integer.OrLimit()), Get(WaveformPoints),
     "How many points `:WAVeform:DATA?` brings at most. Fewer points of a spectrum have the largest of those that they "
     "stand for."},
    {":WAVeform:POINts:DECimation", Set(SetDecimation, Integer), Get(Decimation),
     "Every how many points `:WAVeform:DATA?` brings one."},
    {":WAVeform:POINts:MODE", Set(Choose<&tTransferSettings::mode>, OneOf(pointsModeWords)),
     Get(Chosen<&tTransferSettings::mode>, OneOf(pointsModeWords)),
     "NORMal: the points that are measured. RAW and MAXimum: all samples, when stopped."},
    {":WAVeform:PREamble", none, Get(Preamble),
     "Format, type, points, count, x increment, x origin, x reference, y increment, y origin, y reference: a point's "
     "time is (index - x reference) x increment + x origin, its value likewise."},
    {":WAVeform:SEGMented:COUNt", none, Get(SegmentCount), "How many segments were captured."},
    {":WAVeform:SEGMented:TTAG", none, Control(indexedTimeTag),
     "When the segment that is shown was triggered, after the first one."},
    {":WAVeform[:SETup]", none, QueryList(":WAV:UNS?;VIEW?;BYT?;FORM?;POIN?;SOUR?;SOUR:SUBS?;")},
    {":WAVeform:SOURce", Set(SetSource, OneOf(sourceWords)), Get(Source, OneOf(sourceWords)),
     "The signal whose record is read."},
    {":WAVeform:SOURce:SUBSource", Set(Choose<&tTransferSettings::lane>, OneOf(laneWords)),
     Get(Chosen<&tTransferSettings::lane>, OneOf(laneWords)),
     "Of a serial bus with two lines: SUB0 is Rx or MOSI, SUB1 Tx or MISO."},
    {":WAVeform:TYPE", none, Get(WaveformScale<&tPreamble::type>, OneOf(typeWords)), "How the record was acquired."},
    {":WAVeform:UNSigned", Set(SetUnsigned, Boolean), Get(IsUnsigned),
     "Whether codes are without a sign. `:WAVeform:PREamble?` tells the middle in either case."},
    {":WAVeform:VEXPand", Control(expandMode),
     "Whether traces grow away from their ground or from the middle of the screen when their scale changes."},
    {":WAVeform:VIEW", Set(Choose<&tTransferSettings::window>, OneOf(viewWords)),
     Get(Chosen<&tTransferSettings::window>, OneOf(viewWords)), "The record of the whole screen, or that of the zoom."},
    {":WAVeform:XINCrement", none, Get(WaveformScale<&tPreamble::xIncrement>),
     "From one point to the next, in seconds. These and the next ones stand in `:WAVeform:PREamble?`, too."},
    {":WAVeform:XORigin", none, Get(WaveformScale<&tPreamble::xOrigin>),
     "The time of the first point: a mean, of High Resolution or Average, stands for the middle of its samples."},
    {":WAVeform:XREFerence", none, Get(XReference), "The point that it belongs to: 0."},
    {":WAVeform:YINCrement", none, Get(WaveformScale<&tPreamble::yIncrement>), "From one code to the next, in volts."},
    {":WAVeform:YORigin", none, Get(WaveformScale<&tPreamble::yOrigin>), "The voltage of the reference code."},
    {":WAVeform:YREFerence", none, Get(WaveformScale<&tPreamble::yReference>), "The code in the middle of the screen."},
};

}  // namespace

constinit const cCommandTree::Table waveformCommands = waveformRows;

Happening ChooseWaveform(eChanId source) {
    // Digital channels are sent by pods, so a single bit stands for its whole pod: bit d3 becomes
    // d0, and d12 becomes d8. This has to happen before the checks below, which expect one of
    // these two.
    if (source == pod1Source || kPod1Bits.IsMember(source)) source = eChanId::d0;
    if (source == pod2Source || kPod2Bits.IsMember(source)) source = eChanId::d8;
    // Leaves before anything is shown or selected, so a missing source keeps the earlier choice.
    if (!IsInstalled(source)) return WhyMissing(source);
    const int pod = source == eChanId::d8 ? 1 : 0;
    // A pod with no channel on is switched on as a whole; if even one is on, the user's selection
    // stays. The test for digital bits is needed because pod is 0 for analog sources too.
    if (kDigitalBits.IsMember(source) && GetPodOnMask(pod) == 0) SetSourceShown(pod ? pod2Source : pod1Source, true);
    SelectTransferSource(source);
    return success;
}

Happening FetchRecord(tDataReadout& record) {
    // Turns the record's state into an error for those queries that can't answer without data.
    // WaveformPoints calls FetchWaveform itself because it can.
    return HappeningOf(FetchWaveform(record));
}

Happening WaveformPoints(RemoteCall& call) {
    tDataReadout record;
    // A record that isn't ready counts as 0 points and not as an error, so programs can ask before
    // they fetch data.
    call.Answer(FetchWaveform(record) == eRecordState::ready ? record.points : 0);
    return success;
}

namespace {

// Needs a serial bus as the source, since IndexInKind looks up the bus by it. WaveformData makes
// sure of that.
Happening Packets(RemoteCall& call) {
    tPacketList list;
    if (const Happening result = HappeningOf(FetchPackets(list)); result != success) return result;
    // Only a message on the side: the list is answered all the same.
    if (!GetDecodedBus(IndexInKind(TransferSettings().source))->isInRecord)
        hooks::showMessage({eMessage::busNotInRecord});
    return AnswerList(call, ListPackets(list, {}));
}

}  // namespace

Happening WaveformData(RemoteCall& call) {
    if (kSerialSources.IsMember(TransferSettings().source)) return Packets(call);
    tDataReadout record;
    // Fetched before the answer is begun, so that a missing record is still reported as an
    // ordinary error and no block head goes out.
    if (const Happening result = FetchRecord(record); result != success) return result;
    // The function keeps its own copy of the record, as the local one ends with this call. The
    // form, in contrast, is taken from TransferSettings when the function runs.
    call.AnswerBy([record](RemoteStream& out) {
        const auto transmitter = CreateBlockXmtr(record, FormOf(TransferSettings()));
        const auto send = [&out](std::string_view bytes) { return out.Write(bytes); };
        // The head tells the length, so the transmitter must know its total before the first byte
        // is sent. If the head can't be written, the record isn't tried, and either failure ends
        // in queryError.
        const bool isSent = send(BlockHead(transmitter->TotalBytes())) && SendRecord(record, *transmitter, send);
        return isSent ? success : queryError;
    });
    return success;
}

}  // namespace orvista
