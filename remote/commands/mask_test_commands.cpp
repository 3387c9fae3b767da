/*
 * Carries out the `:MTESt` commands: making, loading and reading a mask, choosing when the test
 * ends, reading its counts and running test sequences. Many rows of `maskTestRows` go straight to
 * a control; handlers stand where a command has to choose a control, check several parameters or
 * call the mask test itself. The `Start` functions for sequences check their parameters, gather
 * them in a `tMaskSequence` and end in `Start`, while `Stop` ends the sequence and then the
 * acquisition. The counts come through `Counts`. The handlers keep no state of their own.
 */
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
    // The unit is looked up at each call, so the same command writes another control once
    // `:MTESt:AMASk:UNITs` has changed: 0.2 is 0.2 divisions or 0.2 seconds. The divisions and the
    // time are kept apart, and setting one here doesn't write the other.
    return maskTestAutoUnits == eAutoUnits::divisions ? maskTestAutoHorzDiv : maskTestAutoHorzTime;
}
// The same choice for the vertical direction, between divisions and volts.
cF64Ctrl& yTolerance() {
    return maskTestAutoUnits == eAutoUnits::divisions ? maskTestAutoVertDiv : maskTestAutoVertVolt;
}
// The template takes a function rather than a control, because which control is meant is known
// only when the command arrives.
template <cF64Ctrl& (*tolerance)()>
Happening SetTolerance(RemoteCall& call) {
    return SetSetting(tolerance(), call.Parameter(0));
}
template <cF64Ctrl& (*tolerance)()>
Happening ToleranceOf(RemoteCall& call) {
    return AnswerSetting(call, tolerance());
}

// The next command finds the mask there.
Happening CreateMask(RemoteCall&) {
    // Has to be read before the request below, while it can tell only of an earlier one.
    const bool isBusy = IsAutoMaskAwaited();  // with another program's mask, which is an error
    maskTestAutoCreate.Set();
    ResolveChanges(true);
    // Waits only for its own request. When another was already awaited, that wait is left as it
    // is.
    if (!isBusy) AwaitAutoMask();
    return Happening::success;
}

// Until when the test runs, with the number of waveforms or seconds that belong to it.
Happening SetRunUntil(RemoteCall& call) {
    const eMaskRunUntil until{call.Value(0)};
    // `limit` stays null for `FORever` and `SIGMa`, which take no number here; the sigma has its
    // own command, `:MTESt:RMODe:SIGMa`.
    cF64Ctrl* const limit = until == eMaskRunUntil::minTests  ? &maskTestRunUntilNumTests
                            : until == eMaskRunUntil::minTime ? &maskTestRunUntilTime
                                                              : nullptr;
    // Both checks come before the first `Set`, so a refused command changes neither the limit nor
    // the mode. `WAVeforms` alone lacks its number, and `FORever,5` has one too many.
    if (limit && !call.Given(1)) return Happening::missingParameter;
    if (!limit && call.Given(1)) return Happening::parameterNotAllowed;
    // The limit goes before the mode, so that the new mode doesn't start out with the number of an
    // earlier test.
    if (limit) limit->Set(call.Number(1));
    maskTestRunUntil.Set(until);
    return Happening::success;
}
// Gives one value or two: the mode, and for `WAVeforms` and `TIME` also the number that belongs to
// it. This mirrors the parameters that `SetRunUntil` takes.
Happening RunUntil(RemoteCall& call) {
    call.Answer(maskTestRunUntil.Get());
    if (maskTestRunUntil == eMaskRunUntil::minTests) return AnswerSetting(call, maskTestRunUntilNumTests);
    if (maskTestRunUntil == eMaskRunUntil::minTime) return AnswerSetting(call, maskTestRunUntilTime);
    return Happening::success;
}

Happening Regions(RemoteCall& call) {
    int used = 0;
    for (int region = 0; region < MaskRegionNumVertices.MuxCount(); ++region) {
        // A region without vertices is unused. The comparison adds 0 or 1, so regions with 4, 0
        // and 6 vertices give 2. Used regions needn't lie next to each other.
        used += MaskRegionNumVertices.Get(region) > 0;
    }
    call.Answer(used);
    return Happening::success;
}

// As files have it.
Happening TakeMask(RemoteCall& call) {
    // A fault of the load is passed on through `hooks::showMessage`, not through the returned
    // `Happening`.
    const tMaskLoad load = LoadMask(call.Text(0));
    if (load.fault.id != eMessage::none) hooks::showMessage(load.fault);
    return Happening::success;
}
Happening Mask(RemoteCall& call) {
    return AnswerBlock(call, MaskAsText());
}

// A share that a program computes is right: it has no failures of later tests.
tMaskStatistics Counts(RemoteCall& call) {
    // The queries for failures, tests and time all read through this function, so a change in how
    // the statistics are fetched reaches the three of them.
    return call.ReadTogether<tMaskStatistics>([] { return MaskTest().Statistics(); });
}

// Without a channel, those of the mask's source.
Happening Failures(RemoteCall& call) {
    // The word's number and the source's value are both used as a channel index from 0. The check
    // below therefore covers both: on an instrument with two analog channels, index 2 gives
    // `hardwareMissing`. It must stay ahead of the access to `failed`, where a negative number
    // would turn into a huge index.
    const int channel = call.Given(0) ? call.Value(0) : maskTestSrc.Value();
    if (channel < 0 || channel >= PlatformProfile().analogChannels) return Happening::hardwareMissing;
    call.Answer(Counts(call).failed[static_cast<std::size_t>(channel)]);
    return Happening::success;
}
Happening Tests(RemoteCall& call) {
    call.Answer(Counts(call).tested);
    return Happening::success;
}
Happening TestTime(RemoteCall& call) {
    call.Answer(Counts(call).seconds);
    return Happening::success;
}

Happening Enable(RemoteCall& call) {
    // Switching on where masks can't be tested is accepted and leaves the setting alone. Switching
    // off goes to `SetSetting` in either case.
    return call.Value(0) && !CanTestMasks() ? Happening::success : SetSetting(maskTestState, call.Parameter(0));
}

// --- Test sequences

using eKind = tMaskSequence::eKind;

// The common end of the handlers that start a sequence. They check the parameters, and
// `StartMaskSequence` decides whether the sequence can run now; its refusal is reported as a
// settings conflict.
Happening Start(const tMaskSequence& sequence) {
    return StartMaskSequence(sequence) ? Happening::success : Happening::settingsConflict;
}
// For sequences without parameters. The row's `Selects` holds the `eKind`, so another such
// sequence needs only a row.
Happening StartOther(RemoteCall& call) {
    return Start({.kind = eKind{call.Suffix(0)}});
}
Happening StartCan(RemoteCall& call) {
    constexpr int slowest = 10'000, fastest = 4'000'000, fastData = 5'000'000;
    const int rate = int(call.Number(0));
    // Both ends of the range belong to it, and 5,000,000 is allowed as a single value beyond it:
    // 4,000,000 passes, 4,500,000 is refused and 5,000,000 passes again.
    if ((rate < slowest || rate > fastest) && rate != fastData) return Happening::dataOutOfRange;
    return Start({.kind = eKind{call.Suffix(0)}, .bitRate = rate});
}

// Compares the number before it becomes an `int`, since converting a double that doesn't fit is
// undefined in C++.
bool IsBus(double number) {
    return number >= 1 && number <= 2;
}
bool IsFlexRayRate(double rate) {
    // Comparing doubles with `==` is exact here, as whole numbers of this size have an exact
    // double. A rate that is only near one of the three is refused.
    return rate == 2'500'000 || rate == 5'000'000 || rate == 10'000'000;
}
Happening StartFlexRay1(RemoteCall& call) {
    // The rate comes first and the bus second. Both are checked ahead of the conversions in the
    // next line, which then can't overflow.
    if (!IsFlexRayRate(call.Number(0)) || !IsBus(call.Number(1))) return Happening::illegalValue;
    return Start({.kind = eKind::flexRay1, .bitRate = int(call.Number(0)), .bus = int(call.Number(1))});
}
// The number 1 is never read: `StartFlexRay4` tells `ALL` from a number by the kind of the
// parameter.
constexpr Word allFrames[] = {{"ALL", 1}};
Happening StartFlexRay4(RemoteCall& call) {
    // The frame stands between rate and bus, so the bus is parameter 2 here and not 1 as in
    // `StartFlexRay1`.
    if (!IsFlexRayRate(call.Number(0)) || !IsBus(call.Number(2))) return Happening::illegalValue;
    // `ALL` becomes frame 0. FlexRay numbers its frames from 1, so 0 is free for this meaning.
    const int frame = call.Kind(1) == eParamClass::number ? int(call.Number(1)) : 0;
    return Start({.kind = eKind::flexRay4, .bitRate = int(call.Number(0)), .bus = int(call.Number(2)), .frame = frame});
}
// The level comes first and the bus second, and only the bus is checked. No bit rate is passed,
// since MIL-STD-1553 has a fixed one of 1 Mbit/s.
Happening StartMil1553(RemoteCall& call) {
    if (!IsBus(call.Number(1))) return Happening::illegalValue;
    return Start({.kind = eKind::mil1553, .bus = int(call.Number(1)), .level = call.Number(0)});
}
// The sequence ends before the acquisition is stopped. `RunControl` gets the same call and reads
// the 1 that the row selects; `:MTESt:STARt` selects 0 for it.
Happening Stop(RemoteCall& call) {
    EndMaskSequence();
    return RunControl(call);
}
Happening Sequence(RemoteCall& call) {
    call.Answer(MaskSequenceCommand());
    return Happening::success;
}
Happening TakeClearsOnDelay(RemoteCall& call) {
    SetClearsOnDelay(call.Value(0) != 0);
    return Happening::success;
}
Happening AnswerClearsOnDelay(RemoteCall& call) {
    call.Answer(ClearsOnDelay());
    return Happening::success;
}

// These words belong to `:MTESt:RUMode`, as command and as query. `:MTESt:RMODe` sets the same
// control without this table, so a word added here doesn't reach it.
constexpr Word runUntilWords[] = {{"FORever", int(eMaskRunUntil::forever)},
                                  {"WAVeforms", int(eMaskRunUntil::minTests)},
                                  {"TIME", int(eMaskRunUntil::minTime)},
                                  {"SIGMa", int(eMaskRunUntil::minSigma)}};

// Several headers lead to one control: `:MTESt:SOURce` and `:MTESt:AMASk:SOURce` to `maskTestSrc`,
// `:MTESt:RUMode:SOFailure` and `:MTESt:RMODe:FACTion:STOP` to `maskTestStopOnError`. For the
// tolerances `Sets` names the control in divisions, although the handler may write the one in
// seconds or volts. The sequence rows that share a handler differ in the `eKind` they select, so a
// row with `StartCan` or `StartOther` can't do without `Selects`. `:MTESt:AFIT` and
// `:MTESt:ALIGNFIT` are accepted and ignored.
constexpr CommandRow maskTestRows[] = {
    {":MTESt:AFIT|ALIGNFIT", Ignored(Boolean.Optional()), none},
    {":MTESt:ALL", Control(maskTestAllChans)},
    {":MTESt:AMASk:CREate", Set(CreateMask), none,
     "Makes a mask around the signal and tests it. The next command finds it there."},
    {":MTESt:AMASk:SAVE|STORe", Set(SaveMask, (String | Integer).Optional()), none, "The same as `:SAVe:MASK`."},
    {":MTESt:AMASk:SOURce", Control(maskTestSrc), "The same as `:MTESt:SOURce`."},
    {":MTESt:AMASk:UNITs", Control(maskTestAutoUnits)},
    {":MTESt:AMASk:XDELta", Set(SetTolerance<xTolerance>, Real.OrLimit()).Sets(maskTestAutoHorzDiv),
     Get(ToleranceOf<xTolerance>),
     "How far the automatic mask keeps away to both sides; `:MTESt:AMASk:UNITs` says in what."},
    {":MTESt:AMASk:YDELta", Set(SetTolerance<yTolerance>, Real.OrLimit()).Sets(maskTestAutoVertDiv),
     Get(ToleranceOf<yTolerance>), "How far the automatic mask keeps away upwards and downwards."},
    {":MTESt:AVERage", Set(SetAveraging, Boolean), Get(IsAveraging), "Averaging, or the normal acquisition."},
    {":MTESt:AVERage:COUNt", Control(avgCount)},
    {":MTESt:CHANnel", Get(AllChannelsSetup)},
    {":MTESt:COUNt:FWAVeforms", none, Get(Failures).Takes(OneOf(analogWords).Optional()),
     "How many waveforms have failed."},
    {":MTESt:COUNt:RESet", Control(maskTestResetStats), none},
    {":MTESt:COUNt:TIME", none, Get(TestTime), "For how many seconds the test has run."},
    {":MTESt:COUNt:WAVeforms", none, Get(Tests),
     "How many waveforms were tested. What lies beyond the screen, or is narrower than a 640th of it, isn't compared."},
    {":MTESt:DATA", Set(TakeMask, Block), Get(Mask), "The mask, as a mask file."},
    {":MTESt:DELete", Control(maskTestClear), none},
    {":MTESt:ENABle", Set(Enable, Boolean), Control(maskTestState)},
    {":MTESt:ISENabled", none, QueryList(":MTES:ENAB?;")},
    {":MTESt:LOCK", Control(maskTestSrcLock)},
    {":MTESt:NREGions", Get(Regions), "How many regions the mask has."},
    {":MTESt:RMODe", Control(maskTestRunUntil),
     "When the test ends. Waveforms that the hardware compares at that moment still count."},
    {":MTESt:RMODe:FACTion:ENABle", Control(maskTestAllowOnError),
     "Whether the mask test may do something when a waveform fails."},
    {":MTESt:RMODe:FACTion:MEASure", Control(maskTestMeasOnError)},
    {":MTESt:RMODe:FACTion:PRINt", Control(maskTestPrintOnError)},
    {":MTESt:RMODe:FACTion:SAVE", Control(maskTestSaveOnError)},
    {":MTESt:RMODe:FACTion:STOP", Control(maskTestStopOnError)},
    {":MTESt:RMODe:SIGMa", Control(maskTestRunUntilSigma)},
    {":MTESt:RMODe:TIME", Control(maskTestRunUntilTime), "For how long the test runs."},
    {":MTESt:RMODe:WAVeforms", Control(maskTestRunUntilNumTests), "How many waveforms are tested."},
    {":MTESt:RUMode", Set(SetRunUntil, OneOf(runUntilWords), Real.Optional()), Get(RunUntil, OneOf(runUntilWords)),
     "The same as `:MTESt:RMODe`, with the number of waveforms or seconds."},
    {":MTESt:RUMode:SOFailure", Control(maskTestStopOnError)},
    {":MTESt:SCALe:BIND", Control(maskTestBindY), "Whether Y1 and Y2 keep their limits when the probe changes."},
    {":MTESt:SCALe:X1", Control(maskTestX), "The time where the mask has its X of 0."},
    {":MTESt:SCALe:XDELta", Control(maskTestDeltaX), "The time from there to where the mask has its X of 1."},
    {":MTESt:SCALe:Y1", Control(maskTestY1), "The voltage where the mask has its Y of 0."},
    {":MTESt:SCALe:Y2", Control(maskTestY2), "The voltage where the mask has its Y of 1."},
    {":MTESt[:SETup]", Get(MaskTestSetup)},
    {":MTESt:SOURce", Control(maskTestSrc), "The channel that is tested."},
    {":MTESt:STARt", Set(RunControl).Selects(0), "The same as `:RUN`."},
    {":MTESt:STOP", Set(Stop).Selects(1), "The same as `:STOP`; it also ends a test sequence."},
    {":MTESt:TITLe", none, Control(maskTitle), "The name of the mask."},
    {":MTESt:TRIGger:SOURce", Control(edgeSrc), "The same as `:TRIGger:SOURce`."},
    {":MTESt:TSEQuence", none, Get(Sequence), "The command of the test sequence that runs."},
    {":MTESt:TSEQuence:CAN:HIGH", Set(StartCan, Integer).Selects(int(eKind::canHigh)), none,
     "Lays the eye of CAN_H with this bit rate under the mask and tests it, until `:MTESt:STOP`."},
    {":MTESt:TSEQuence:CAN:LOW", Set(StartCan, Integer).Selects(int(eKind::canLow)), none,
     "Lays the eye of CAN_L with this bit rate under the mask and tests it, until `:MTESt:STOP`."},
    {":MTESt:TSEQuence:CODelay", Set(TakeClearsOnDelay, Boolean), Get(AnswerClearsOnDelay),
     "Whether the picture starts anew when the delay moves the mask."},
    {":MTESt:TSEQuence:DLOGger", Set(StartOther).Selects(int(eKind::dataLogger)), none,
     "Saves each acquisition in a new file, until `:MTESt:STOP`."},
    {":MTESt:TSEQuence:FLEXray:TP1", Set(StartFlexRay1, Integer, Integer), none,
     "The eye of FlexRay: bit rate and serial bus."},
    {":MTESt:TSEQuence:FLEXray:TP4", Set(StartFlexRay4, Integer, Integer | OneOf(allFrames), Integer), none,
     "The eye of the FlexRay frames with a number: bit rate, number or ALL, serial bus."},
    {":MTESt:TSEQuence:FSWeep", Set(StartOther).Selects(int(eKind::frequencySweep)), none,
     "Sweeps the generator from 100 Hz to 10 kHz and charts the frequency at channel 1."},
    {":MTESt:TSEQuence:M1553", Set(StartMil1553, Real, Integer), none,
     "The eye of MIL-STD-1553: trigger level and serial bus."},
};

}  // namespace

// The rows have internal linkage in the unnamed namespace; this table is how they are reached from
// elsewhere. `constinit` guarantees that it is there before code that runs at start-up.
constinit const cCommandTree::Table maskTestCommands = maskTestRows;

}  // namespace orvista
