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

Happening setSource(RemoteCall& call) {
    return ChooseWaveform(eChanId{call.value(0)});
}
Happening source(RemoteCall& call) {
    AnswerWord(call, shownSourceWords, Number(TransferSettings().source));
    return success;
}

bool isText() {
    return TransferSettings().format == eTransferFormat::asciiY ||
           TransferSettings().format == eTransferFormat::asciiXY;
}

// Texts have no width: it counts from the next binary transfer on.
void sendBinary() {
    TransferSettings().format = EmulatedSettings().bytesPerPoint == 2 ? eTransferFormat::words : eTransferFormat::bytes;
}
int bytesPerPoint() {
    if (!isText()) EmulatedSettings().bytesPerPoint = TransferSettings().format == eTransferFormat::words ? 2 : 1;
    return EmulatedSettings().bytesPerPoint;
}

// The row says how many bits the command counts by.
Happening setWidth(RemoteCall& call) {
    const double bytes = call.number(0) * call.suffix(0) / 8;
    if (bytes != 1 && bytes != 2) return illegalValue;
    EmulatedSettings().bytesPerPoint = int(bytes);
    if (!isText()) sendBinary();
    return success;
}
Happening width(RemoteCall& call) {
    call.answer(std::to_string(bytesPerPoint() * 8 / call.suffix(0)));
    return success;
}
constexpr CommandRow widthIn(const char* header, std::int16_t bits) {
    return {header, set(setWidth, Integer).selects(bits), get(width).selects(bits)};
}

enum eEncoding { ascii, signedHighFirst, unsignedHighFirst, signedLowFirst, unsignedLowFirst };
constexpr Word encodingWords[] = {{"ASCIi", ascii},
                                  {"RIBinary", signedHighFirst},
                                  {"RPBinary", unsignedHighFirst},
                                  {"SRIbinary", signedLowFirst},
                                  {"SRPbinary", unsignedLowFirst}};

Happening setText(bool isWanted) {
    bytesPerPoint();  // before it can't be seen any more
    if (!isWanted && kSerialSources.IsMember(TransferSettings().source)) return settingsConflict;
    if (!isWanted) return sendBinary(), success;
    if (!isText()) TransferSettings().format = eTransferFormat::asciiY;
    return success;
}

Happening setEncoding(RemoteCall& call) {
    const eEncoding encoding = eEncoding(call.value(0));
    const bool isSigned = encoding == signedHighFirst || encoding == signedLowFirst;
    if (isSigned && kDigitalSources.IsMember(TransferSettings().source)) return settingsConflict;
    const Happening result = setText(encoding == ascii);
    if (encoding == ascii || result != success) return result;
    TransferSettings().isUnsigned = !isSigned;
    TransferSettings().mostSignificantFirst = encoding == signedHighFirst || encoding == unsignedHighFirst;
    return success;
}
Happening encoding(RemoteCall& call) {
    const tTransferSettings& settings = TransferSettings();
    call.answer(isText()                        ? ascii
                : settings.mostSignificantFirst ? (settings.isUnsigned ? unsignedHighFirst : signedHighFirst)
                                                : (settings.isUnsigned ? unsignedLowFirst : signedLowFirst));
    return success;
}

constexpr Word binaryWords[] = {{"ASCii", 0}, {"BINary", 1}};
Happening setBinary(RemoteCall& call) {
    return setText(call.value(0) == 0);
}
Happening isBinary(RemoteCall& call) {
    call.answer(int{!isText()});
    return success;
}

constexpr Word signWords[] = {{"RI", 0}, {"RP", 1}};
constexpr Word byteOrderWords[] = {{"LSB", 0}, {"MSB", 1}};

Happening setSign(RemoteCall& call) {
    if (call.value(0) == 0 && kDigitalSources.IsMember(TransferSettings().source)) return settingsConflict;
    return choose<&tTransferSettings::isUnsigned>(call);
}

// --- The scale. What a program can't choose here isn't taken.

Happening refuse(RemoteCall&) {
    return unimplemented;
}
constexpr CommandForm notTaken = set(refuse, Real | AnyWord);

// Of the source that the header names, which is chosen by that.
template <Handler answer>
Happening ofSource(RemoteCall& call) {
    const Happening result = ChooseWaveform(eChanId{call.suffix(0)});
    return result == success ? answer(call) : result;
}

Happening pointFormat(RemoteCall& call) {
    tDataReadout record;
    const Happening result = FetchRecord(record);
    const bool isPairs = eAcqMode{MakePreamble(record, TransferSettings()).type} == eAcqMode::peakDetect;
    call.answer(isPairs ? "ENV" : "Y");
    return result;
}
Happening pointOffset(RemoteCall& call) {
    tDataReadout record;
    call.answer("0");
    return FetchRecord(record);
}
Happening horizontalOffset(RemoteCall& call) {
    ResolveCtrlSys();
    return AnswerSetting(call, mainDelay);
}

constexpr Handler xIncrement = waveformScale<&tPreamble::xIncrement>, xOrigin = waveformScale<&tPreamble::xOrigin>,
                  yIncrement = waveformScale<&tPreamble::yIncrement>, yOrigin = waveformScale<&tPreamble::yOrigin>,
                  yReference = waveformScale<&tPreamble::yReference>;

constexpr CommandRow waveformRows[] = {
    {":CURVe", get(waveformData)},
    {":DATa:ENCdg", set(setEncoding, words(encodingWords)), get(encoding, words(encodingWords))},
    {":DATa:SOUrce", set(setSource, words(shownSourceWords)), get(source)},
    {":DATa:STARt", notTaken, get(answerOne)},
    {":DATa:STOP", notTaken, get(waveformPoints)},
    widthIn(":DATa:WIDth", 8),
    widthIn(":WFMPre:BIT_Nr", 1),
    {":WFMPre:BN_Fmt", set(setSign, words(signWords)), get(chosen<&tTransferSettings::isUnsigned>, words(signWords))},
    widthIn(":WFMPre:BYT_Nr", 8),
    {":WFMPre:BYT_Or", set(choose<&tTransferSettings::mostSignificantFirst>, words(byteOrderWords)),
     get(chosen<&tTransferSettings::mostSignificantFirst>, words(byteOrderWords))},
    {":WFMPre:CH<n>:NR_Pt", notTaken, get(ofSource<waveformPoints>)},
    {":WFMPre:CH<n>:PT_Fmt", notTaken, get(ofSource<pointFormat>)},
    {":WFMPre:CH<n>:PT_Off", notTaken, get(answerZero)},
    {":WFMPre:CH<n>:XINcr", notTaken, get(ofSource<xIncrement>)},
    {":WFMPre:CH<n>:XZEro", notTaken, get(ofSource<xOrigin>)},
    {":WFMPre:CH<n>:YMUlt", notTaken, get(ofSource<yIncrement>)},
    {":WFMPre:CH<n>:YOFf", notTaken, get(ofSource<yReference>)},
    {":WFMPre:CH<n>:YZEro", notTaken, get(ofSource<yOrigin>)},
    {":WFMPre:ENCdg", set(setBinary, words(binaryWords)), get(isBinary, words(binaryWords))},
    {":WFMPre:MATH:NR_Pt", notTaken, get(ofSource<waveformPoints>).selects(math)},
    {":WFMPre:MATH:PT_Fmt", notTaken, get(ofSource<pointFormat>).selects(math)},
    {":WFMPre:MATH:PT_Off", notTaken, get(answerZero)},
    {":WFMPre:MATH:XINcr", notTaken, get(ofSource<xIncrement>).selects(math)},
    {":WFMPre:MATH:XZEro", notTaken, get(ofSource<xOrigin>).selects(math)},
    {":WFMPre:MATH:YMUlt", notTaken, get(ofSource<yIncrement>).selects(math)},
    {":WFMPre:MATH:YOFf", notTaken, get(ofSource<yReference>).selects(math)},
    {":WFMPre:MATH:YZEro", notTaken, get(ofSource<yOrigin>).selects(math)},
    {":WFMPre:NR_Pt", notTaken, get(waveformPoints)},
    {":WFMPre:PT_Fmt", notTaken, get(pointFormat)},
    {":WFMPre:PT_Off", ignored(Real), get(pointOffset)},
    {":WFMPre:XINcr", notTaken, get(xIncrement)},
    {":WFMPre:XMUlt", notTaken, get(xIncrement)},
    {":WFMPre:XOFf", notTaken, get(horizontalOffset)},
    {":WFMPre:XZEro", notTaken, get(xOrigin)},
    {":WFMPre:YMUlt", notTaken, get(yIncrement)},
    {":WFMPre:YOFf", notTaken, get(yReference)},
    {":WFMPre:YZEro", notTaken, get(yOrigin)},
};

}  // namespace

constinit const cCommandTree::Table emulatedWaveforms = waveformRows;

}  // namespace orvista
