#include "applications/mask_test/mask_settings.h"
#include "applications/mask_test/mask_store.h"
#include "applications/mask_test/mask_test.h"
#include "applications/mask_test/test_sequences.h"
#include "controls/engine.h"
#include "remote/commands/blocks.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/control_bridge.h"
#include "remote/commands/keyword_tables.h"
#include "remote/commands/setup_query_lists.h"
#include "remote/commands/shared_handlers.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/mask/mask_controls.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

// How far the waveform may leave an automatic mask: in divisions, or in seconds and volts.
cF64Ctrl& xTolerance() {
    return maskTestAutoUnits == eAutoUnits::divisions ? maskTestAutoHorzDiv : maskTestAutoHorzTime;
}
cF64Ctrl& yTolerance() {
    return maskTestAutoUnits == eAutoUnits::divisions ? maskTestAutoVertDiv : maskTestAutoVertVolt;
}
template <cF64Ctrl& (*tolerance)()>
Happening setTolerance(RemoteCall& call) {
    ResolveCtrlSys();
    return SetSetting(tolerance(), call.parameter(0));
}
template <cF64Ctrl& (*tolerance)()>
Happening toleranceOf(RemoteCall& call) {
    ResolveCtrlSys();
    return AnswerSetting(call, tolerance());
}

// The next command finds the mask there.
Happening createMask(RemoteCall&) {
    const bool isBusy = IsAutoMaskAwaited();  // with another program's mask, which is an error
    maskTestAutoCreate.Set();
    ResolveChanges(true);
    if (!isBusy) AwaitAutoMask();
    return Happening::success;
}

// Until when the test runs, with the number of waveforms or seconds that belong to it.
Happening setRunUntil(RemoteCall& call) {
    const eMaskRunUntil until{call.value(0)};
    cF64Ctrl* const limit = until == eMaskRunUntil::minTests  ? &maskTestRunUntilNumTests
                            : until == eMaskRunUntil::minTime ? &maskTestRunUntilTime
                                                              : nullptr;
    if (limit && !call.given(1)) return Happening::missingParameter;
    if (!limit && call.given(1)) return Happening::parameterNotAllowed;
    if (limit) limit->Set(call.number(1));
    maskTestRunUntil.Set(until);
    return Happening::success;
}
Happening runUntil(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(maskTestRunUntil.Get());
    if (maskTestRunUntil == eMaskRunUntil::minTests) return AnswerSetting(call, maskTestRunUntilNumTests);
    if (maskTestRunUntil == eMaskRunUntil::minTime) return AnswerSetting(call, maskTestRunUntilTime);
    return Happening::success;
}

Happening regions(RemoteCall& call) {
    ResolveCtrlSys();
    int used = 0;
    for (int region = 0; region < MaskRegionNumVertices.MuxCount(); ++region) {
        used += MaskRegionNumVertices.Get(region) > 0;
    }
    call.answer(used);
    return Happening::success;
}

// As files have it.
Happening takeMask(RemoteCall& call) {
    const tMaskLoad load = LoadMask(call.text(0));
    if (load.fault.id != eMessage::none) hooks::showMessage(load.fault);
    return Happening::success;
}
Happening mask(RemoteCall& call) {
    return answerBlock(call, MaskAsText());
}

// A share that a program computes is right: it has no failures of later tests.
tMaskStatistics Counts(RemoteCall& call) {
    return call.readTogether<tMaskStatistics>([] { return MaskTest().Statistics(); });
}

// Without a channel, those of the mask's source.
Happening failures(RemoteCall& call) {
    ResolveCtrlSys();
    const int channel = call.given(0) ? call.value(0) : maskTestSrc.Value();
    if (channel < 0 || channel >= PlatformProfile().analogChannels) return Happening::hardwareMissing;
    call.answer(Counts(call).failed[static_cast<std::size_t>(channel)]);
    return Happening::success;
}
Happening tests(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(Counts(call).tested);
    return Happening::success;
}
Happening testTime(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(Counts(call).seconds);
    return Happening::success;
}

Happening enable(RemoteCall& call) {
    return call.value(0) && !CanTestMasks() ? Happening::success : SetSetting(maskTestState, call.parameter(0));
}

// --- Test sequences

using eKind = tMaskSequence::eKind;

Happening start(const tMaskSequence& sequence) {
    return StartMaskSequence(sequence) ? Happening::success : Happening::settingsConflict;
}
Happening startOther(RemoteCall& call) {
    return start({.kind = eKind{call.suffix(0)}});
}
Happening startCan(RemoteCall& call) {
    constexpr int slowest = 10'000, fastest = 4'000'000, fastData = 5'000'000;
    const int rate = int(call.number(0));
    if ((rate < slowest || rate > fastest) && rate != fastData) return Happening::dataOutOfRange;
    return start({.kind = eKind{call.suffix(0)}, .bitRate = rate});
}

bool IsBus(double number) {
    return number >= 1 && number <= 2;
}
bool IsFlexRayRate(double rate) {
    return rate == 2'500'000 || rate == 5'000'000 || rate == 10'000'000;
}
Happening startFlexRay1(RemoteCall& call) {
    if (!IsFlexRayRate(call.number(0)) || !IsBus(call.number(1))) return Happening::illegalValue;
    return start({.kind = eKind::flexRay1, .bitRate = int(call.number(0)), .bus = int(call.number(1))});
}
constexpr Word allFrames[] = {{"ALL", 1}};
Happening startFlexRay4(RemoteCall& call) {
    if (!IsFlexRayRate(call.number(0)) || !IsBus(call.number(2))) return Happening::illegalValue;
    const int frame = call.kind(1) == eParamClass::number ? int(call.number(1)) : 0;
    return start({.kind = eKind::flexRay4, .bitRate = int(call.number(0)), .bus = int(call.number(2)), .frame = frame});
}
Happening startMil1553(RemoteCall& call) {
    if (!IsBus(call.number(1))) return Happening::illegalValue;
    return start({.kind = eKind::mil1553, .bus = int(call.number(1)), .level = call.number(0)});
}
Happening stop(RemoteCall& call) {
    EndMaskSequence();
    return runControl(call);
}
Happening sequence(RemoteCall& call) {
    call.answer(MaskSequenceCommand());
    return Happening::success;
}
Happening takeClearsOnDelay(RemoteCall& call) {
    SetClearsOnDelay(call.value(0) != 0);
    return Happening::success;
}
Happening answerClearsOnDelay(RemoteCall& call) {
    call.answer(ClearsOnDelay());
    return Happening::success;
}

constexpr Word runUntilWords[] = {{"FORever", int(eMaskRunUntil::forever)},
                                  {"WAVeforms", int(eMaskRunUntil::minTests)},
                                  {"TIME", int(eMaskRunUntil::minTime)},
                                  {"SIGMa", int(eMaskRunUntil::minSigma)}};

constexpr CommandRow maskTestRows[] = {
    {":MTESt:AFIT|ALIGNFIT", ignored(Boolean.optional()), none},
    {":MTESt:ALL", control(maskTestAllChans)},
    {":MTESt:AMASk:CREate", set(createMask), none,
     "Makes a mask around the signal and tests it. The next command finds it there."},
    {":MTESt:AMASk:SAVE|STORe", set(saveMask, (String | Integer).optional()), none, "The same as `:SAVe:MASK`."},
    {":MTESt:AMASk:SOURce", control(maskTestSrc), "The same as `:MTESt:SOURce`."},
    {":MTESt:AMASk:UNITs", control(maskTestAutoUnits)},
    {":MTESt:AMASk:XDELta", set(setTolerance<xTolerance>, Real.orLimit()).sets(maskTestAutoHorzDiv),
     get(toleranceOf<xTolerance>),
     "How far the automatic mask keeps away to both sides; `:MTESt:AMASk:UNITs` says in what."},
    {":MTESt:AMASk:YDELta", set(setTolerance<yTolerance>, Real.orLimit()).sets(maskTestAutoVertDiv),
     get(toleranceOf<yTolerance>), "How far the automatic mask keeps away upwards and downwards."},
    {":MTESt:AVERage", set(setAveraging, Boolean), get(isAveraging), "Averaging, or the normal acquisition."},
    {":MTESt:AVERage:COUNt", control(avgCount)},
    {":MTESt:CHANnel", get(allChannelsSetup)},
    {":MTESt:COUNt:FWAVeforms", none, get(failures).takes(words(analogWords).optional()),
     "How many waveforms have failed."},
    {":MTESt:COUNt:RESet", control(maskTestResetStats), none},
    {":MTESt:COUNt:TIME", none, get(testTime), "For how many seconds the test has run."},
    {":MTESt:COUNt:WAVeforms", none, get(tests),
     "How many waveforms were tested. What lies beyond the screen, or is narrower than a 640th of it, isn't compared."},
    {":MTESt:DATA", set(takeMask, Block), get(mask), "The mask, as a mask file."},
    {":MTESt:DELete", control(maskTestClear), none},
    {":MTESt:ENABle", set(enable, Boolean), control(maskTestState)},
    {":MTESt:ISENabled", none, queryList(":MTES:ENAB?;")},
    {":MTESt:LOCK", control(maskTestSrcLock)},
    {":MTESt:NREGions", get(regions), "How many regions the mask has."},
    {":MTESt:RMODe", control(maskTestRunUntil),
     "When the test ends. Waveforms that the hardware compares at that moment still count."},
    {":MTESt:RMODe:FACTion:ENABle", control(maskTestAllowOnError),
     "Whether the mask test may do something when a waveform fails."},
    {":MTESt:RMODe:FACTion:MEASure", control(maskTestMeasOnError)},
    {":MTESt:RMODe:FACTion:PRINt", control(maskTestPrintOnError)},
    {":MTESt:RMODe:FACTion:SAVE", control(maskTestSaveOnError)},
    {":MTESt:RMODe:FACTion:STOP", control(maskTestStopOnError)},
    {":MTESt:RMODe:SIGMa", control(maskTestRunUntilSigma)},
    {":MTESt:RMODe:TIME", control(maskTestRunUntilTime), "For how long the test runs."},
    {":MTESt:RMODe:WAVeforms", control(maskTestRunUntilNumTests), "How many waveforms are tested."},
    {":MTESt:RUMode", set(setRunUntil, words(runUntilWords), Real.optional()), get(runUntil, words(runUntilWords)),
     "The same as `:MTESt:RMODe`, with the number of waveforms or seconds."},
    {":MTESt:RUMode:SOFailure", control(maskTestStopOnError)},
    {":MTESt:SCALe:BIND", control(maskTestBindY), "Whether Y1 and Y2 keep their limits when the probe changes."},
    {":MTESt:SCALe:X1", control(maskTestX), "The time where the mask has its X of 0."},
    {":MTESt:SCALe:XDELta", control(maskTestDeltaX), "The time from there to where the mask has its X of 1."},
    {":MTESt:SCALe:Y1", control(maskTestY1), "The voltage where the mask has its Y of 0."},
    {":MTESt:SCALe:Y2", control(maskTestY2), "The voltage where the mask has its Y of 1."},
    {":MTESt[:SETup]", get(maskTestSetup)},
    {":MTESt:SOURce", control(maskTestSrc), "The channel that is tested."},
    {":MTESt:STARt", set(runControl).selects(0), "The same as `:RUN`."},
    {":MTESt:STOP", set(stop).selects(1), "The same as `:STOP`; it also ends a test sequence."},
    {":MTESt:TITLe", none, control(maskTitle), "The name of the mask."},
    {":MTESt:TRIGger:SOURce", control(edgeSrc), "The same as `:TRIGger:SOURce`."},
    {":MTESt:TSEQuence", none, get(sequence), "The command of the test sequence that runs."},
    {":MTESt:TSEQuence:CAN:HIGH", set(startCan, Integer).selects(int(eKind::canHigh)), none,
     "Lays the eye of CAN_H with this bit rate under the mask and tests it, until `:MTESt:STOP`."},
    {":MTESt:TSEQuence:CAN:LOW", set(startCan, Integer).selects(int(eKind::canLow)), none,
     "Lays the eye of CAN_L with this bit rate under the mask and tests it, until `:MTESt:STOP`."},
    {":MTESt:TSEQuence:CODelay", set(takeClearsOnDelay, Boolean), get(answerClearsOnDelay),
     "Whether the picture starts anew when the delay moves the mask."},
    {":MTESt:TSEQuence:DLOGger", set(startOther).selects(int(eKind::dataLogger)), none,
     "Saves each acquisition in a new file, until `:MTESt:STOP`."},
    {":MTESt:TSEQuence:FLEXray:TP1", set(startFlexRay1, Integer, Integer), none,
     "The eye of FlexRay: bit rate and serial bus."},
    {":MTESt:TSEQuence:FLEXray:TP4", set(startFlexRay4, Integer, Integer | words(allFrames), Integer), none,
     "The eye of the FlexRay frames with a number: bit rate, number or ALL, serial bus."},
    {":MTESt:TSEQuence:FSWeep", set(startOther).selects(int(eKind::frequencySweep)), none,
     "Sweeps the generator from 100 Hz to 10 kHz and charts the frequency at channel 1."},
    {":MTESt:TSEQuence:M1553", set(startMil1553, Real, Integer), none,
     "The eye of MIL-STD-1553: trigger level and serial bus."},
};

}  // namespace

constinit const cCommandTree::Table maskTestCommands = maskTestRows;

}  // namespace orvista
