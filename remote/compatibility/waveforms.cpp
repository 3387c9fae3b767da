#include "remote/commands/waveforms.h"

#include "remote/compatibility/choices.h"
#include "remote/compatibility/compatibility_tables.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;
using enum Happening;

constexpr std::int16_t math = std::int16_t(eChanId::f1);

// --- What is sent, and how

Happening SetSource(RemoteCall& call) {
    return ChooseWaveform(eChanId{call.Value(0)});
}
Happening Source(RemoteCall& call) {
    AnswerWord(call, shownSourceWords, Number(TransferSettings().source));
    return success;
}

bool IsText() {
    return TransferSettings().format == eTransferFormat::asciiY ||
           TransferSettings().format == eTransferFormat::asciiXY;
}

// Texts have no width: it counts from the next binary transfer on.
void SendBinary() {
    TransferSettings().format = EmulatedSettings().bytesPerPoint == 2 ? eTransferFormat::words : eTransferFormat::bytes;
}
int BytesPerPoint() {
    if (!IsText()) EmulatedSettings().bytesPerPoint = TransferSettings().format == eTransferFormat::words ? 2 : 1;
    return EmulatedSettings().bytesPerPoint;
}

// The row says how many bits the command counts by.
Happening SetWidth(RemoteCall& call) {
    const double bytes = call.Number(0) * call.Suffix(0) / 8;
    if (bytes != 1 && bytes != 2) return illegalValue;
    EmulatedSettings().bytesPerPoint = int(bytes);
    if (!IsText()) SendBinary();
    return success;
}
Happening Width(RemoteCall& call) {
    call.Answer(std::to_string(BytesPerPoint() * 8 / call.Suffix(0)));
    return success;
}
constexpr CommandRow WidthIn(const char* header, std::int16_t bits) {
    return {header, Set(SetWidth, Integer).Selects(bits), Get(Width).Selects(bits)};
}

enum eEncoding { ascii, signedHighFirst, unsignedHighFirst, signedLowFirst, unsignedLowFirst };
constexpr Word encodingWords[] = {{"ASCIi", ascii},
                                  {"RIBinary", signedHighFirst},
                                  {"RPBinary", unsignedHighFirst},
                                  {"SRIbinary", signedLowFirst},
                                  {"SRPbinary", unsignedLowFirst}};

Happening SetText(bool isWanted) {
    BytesPerPoint();  // before it can't be seen any more
    if (!isWanted && kSerialSources.IsMember(TransferSettings().source)) return settingsConflict;
    if (!isWanted) return SendBinary(), success;
    if (!IsText()) TransferSettings().format = eTransferFormat::asciiY;
    return success;
}

Happening SetEncoding(RemoteCall& call) {
    const eEncoding encoding = eEncoding(call.Value(0));
    const bool isSigned = encoding == signedHighFirst || encoding == signedLowFirst;
    if (isSigned && kDigitalSources.IsMember(TransferSettings().source)) return settingsConflict;
    const Happening result = SetText(encoding == ascii);
    if (encoding == ascii || result != success) return result;
    TransferSettings().isUnsigned = !isSigned;
    TransferSettings().mostSignificantFirst = encoding == signedHighFirst || encoding == unsignedHighFirst;
    return success;
}
Happening Encoding(RemoteCall& call) {
    const tTransferSettings& settings = TransferSettings();
    call.Answer(IsText()                        ? ascii
                : settings.mostSignificantFirst ? (settings.isUnsigned ? unsignedHighFirst : signedHighFirst)
                                                : (settings.isUnsigned ? unsignedLowFirst : signedLowFirst));
    return success;
}

constexpr Word binaryWords[] = {{"ASCii", 0}, {"BINary", 1}};
Happening SetBinary(RemoteCall& call) {
    return SetText(call.Value(0) == 0);
}
Happening IsBinary(RemoteCall& call) {
    call.Answer(int{!IsText()});
    return success;
}

constexpr Word signWords[] = {{"RI", 0}, {"RP", 1}};
constexpr Word byteOrderWords[] = {{"LSB", 0}, {"MSB", 1}};

Happening SetSign(RemoteCall& call) {
    if (call.Value(0) == 0 && kDigitalSources.IsMember(TransferSettings().source)) return settingsConflict;
    return Choose<&tTransferSettings::isUnsigned>(call);
}

// --- The scale. What a program can't choose here isn't taken.

Happening Refuse(RemoteCall&) {
    return unimplemented;
}
constexpr CommandForm notTaken = Set(Refuse, Real | AnyWord);

// Of the source that the header names, which is chosen by that.
template <Handler answer>
Happening OfSource(RemoteCall& call) {
    const Happening result = ChooseWaveform(eChanId{call.Suffix(0)});
    return result == success ? answer(call) : result;
}

Happening pointFormat(RemoteCall& call) {
    tDataReadout record;
    const Happening result = FetchRecord(record);
    const bool isPairs = eAcqMode{MakePreamble(record, TransferSettings()).type} == eAcqMode::peakDetect;
    call.Answer(isPairs ? "ENV" : "Y");
    return result;
}
Happening PointOffset(RemoteCall& call) {
    tDataReadout record;
    call.Answer("0");
    return FetchRecord(record);
}
Happening HorizontalOffset(RemoteCall& call) {
    return AnswerSetting(call, mainDelay);
}

constexpr Handler xIncrement = WaveformScale<&tPreamble::xIncrement>, xOrigin = WaveformScale<&tPreamble::xOrigin>,
                  yIncrement = WaveformScale<&tPreamble::yIncrement>, yOrigin = WaveformScale<&tPreamble::yOrigin>,
                  yReference = WaveformScale<&tPreamble::yReference>;

constexpr CommandRow waveformRows[] = {
    {":CURVe", Get(WaveformData)},
    {":DATa:ENCdg", Set(SetEncoding, OneOf(encodingWords)), Get(Encoding, OneOf(encodingWords))},
    {":DATa:SOUrce", Set(SetSource, OneOf(shownSourceWords)), Get(Source)},
    {":DATa:STARt", notTaken, Get(AnswerOne)},
    {":DATa:STOP", notTaken, Get(WaveformPoints)},
    WidthIn(":DATa:WIDth", 8),
    WidthIn(":WFMPre:BIT_Nr", 1),
    {":WFMPre:BN_Fmt", Set(SetSign, OneOf(signWords)), Get(Chosen<&tTransferSettings::isUnsigned>, OneOf(signWords))},
    WidthIn(":WFMPre:BYT_Nr", 8),
    {":WFMPre:BYT_Or", Set(Choose<&tTransferSettings::mostSignificantFirst>, OneOf(byteOrderWords)),
     Get(Chosen<&tTransferSettings::mostSignificantFirst>, OneOf(byteOrderWords))},
    {":WFMPre:CH<n>:NR_Pt", notTaken, Get(OfSource<WaveformPoints>)},
    {":WFMPre:CH<n>:PT_Fmt", notTaken, Get(OfSource<pointFormat>)},
    {":WFMPre:CH<n>:PT_Off", notTaken, Get(AnswerZero)},
    {":WFMPre:CH<n>:XINcr", notTaken, Get(OfSource<xIncrement>)},
    {":WFMPre:CH<n>:XZEro", notTaken, Get(OfSource<xOrigin>)},
    {":WFMPre:CH<n>:YMUlt", notTaken, Get(OfSource<yIncrement>)},
    {":WFMPre:CH<n>:YOFf", notTaken, Get(OfSource<yReference>)},
    {":WFMPre:CH<n>:YZEro", notTaken, Get(OfSource<yOrigin>)},
    {":WFMPre:ENCdg", Set(SetBinary, OneOf(binaryWords)), Get(IsBinary, OneOf(binaryWords))},
    {":WFMPre:MATH:NR_Pt", notTaken, Get(OfSource<WaveformPoints>).Selects(math)},
    {":WFMPre:MATH:PT_Fmt", notTaken, Get(OfSource<pointFormat>).Selects(math)},
    {":WFMPre:MATH:PT_Off", notTaken, Get(AnswerZero)},
    {":WFMPre:MATH:XINcr", notTaken, Get(OfSource<xIncrement>).Selects(math)},
    {":WFMPre:MATH:XZEro", notTaken, Get(OfSource<xOrigin>).Selects(math)},
    {":WFMPre:MATH:YMUlt", notTaken, Get(OfSource<yIncrement>).Selects(math)},
    {":WFMPre:MATH:YOFf", notTaken, Get(OfSource<yReference>).Selects(math)},
    {":WFMPre:MATH:YZEro", notTaken, Get(OfSource<yOrigin>).Selects(math)},
    {":WFMPre:NR_Pt", notTaken, Get(WaveformPoints)},
    {":WFMPre:PT_Fmt", notTaken, Get(pointFormat)},
    {":WFMPre:PT_Off", Ignored(Real), Get(PointOffset)},
    {":WFMPre:XINcr", notTaken, Get(xIncrement)},
    {":WFMPre:XMUlt", notTaken, Get(xIncrement)},
    {":WFMPre:XOFf", notTaken, Get(HorizontalOffset)},
    {":WFMPre:XZEro", notTaken, Get(xOrigin)},
    {":WFMPre:YMUlt", notTaken, Get(yIncrement)},
    {":WFMPre:YOFf", notTaken, Get(yReference)},
    {":WFMPre:YZEro", notTaken, Get(yOrigin)},
};

}  // namespace

constinit const cCommandTree::Table emulatedWaveforms = waveformRows;

}  // namespace orvista
