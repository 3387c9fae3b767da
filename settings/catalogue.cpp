// All settings of the instrument, group by group: start reading here. A group's settings are named in its
// <area>_controls.h; their rows stand in the source files beside that header, those of the panel's state in ui/state/.
#include "settings/catalogue.h"

#include "controls/engine.h"
#include "runtime/platform_profile.h"
#include "runtime/services.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/builds.h"
#include "settings/calibration/calibration_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/demo/demo_controls.h"
#include "settings/digital/digital_controls.h"
#include "settings/lan/lan_controls.h"
#include "settings/mask/mask_controls.h"
#include "settings/math/math_controls.h"

namespace orvista::ctrl {

namespace {

// The distance from chan1 is the channel's number from 0, so chan1 to chan4 must stay consecutive
// in Group. On a model with two channels chan2 gives 1 < 2 and is present, while chan3 gives 2 < 2
// and is not. The rows of all four stay in the table in either case.
bool HasChannel(Group group) {
    return group - Group::chan1 < PlatformProfile().analogChannels;
}
// Takes a group only because the rows' present functions share one signature. The digital channels
// form a single group, so the answer comes from the profile alone.
bool HasDigitalChannels(Group) {
    return PlatformProfile().HasDigitalChannels();
}
// Unlike channels and memories, the number of functions is fixed here and doesn't come from the
// profile. func1 and func2 give 0 and 1 and are present; func3 and func4 give 2 and 3 and are
// absent, although they have rows. Whoever raises the number should look at the recall entry too,
// which only the row of func1 has.
bool HasFunction(Group group) {
    return group - Group::func1 < 2;
}
// Counts like HasChannel, from wfmMem1. With two memories in the profile wfmMem2 gives 1 and is
// present, wfmMem3 gives 2 and is not. The table has rows up to wfmMem4, so a profile with a
// larger number gets no further groups from it.
bool HasReferenceMemory(Group group) {
    return group - Group::wfmMem1 < PlatformProfile().referenceMemories;
}

// What a setting's limits need is settled before it: identity before attenuation, attenuation before scale.
const std::initializer_list<Parent> channelOrder = {&chanOn,
                                                    &chanTekProbe,
                                                    &chanProbeChg,
                                                    &chanSingleButtonMode,
                                                    &chanRSenseModule,
                                                    &chanRSense,
                                                    &chanPClampVolt,
                                                    &chanNClampVolt,
                                                    &chanProbeInt,
                                                    &chanProbeId,
                                                    &chanProbeSerialNumber,
                                                    &chanProbeHead,
                                                    &chanProbeDiffMode,
                                                    &chanLcapTevraMode,
                                                    &chanProbeAttenUnits,
                                                    &chanProbeAtten,
                                                    &chanProbeAttenDecibel,
                                                    &chanProbeAttenIndex,
                                                    &chanProbeCheckOk,
                                                    &chanProbeCheckCancel,
                                                    &chanProbeCheck,
                                                    &chanTesselZoomIn,
                                                    &chanProbeConfig,
                                                    &chanUnits,
                                                    &chanProtect,
                                                    &chanCoupling,
                                                    &chanImpedance,
                                                    &chanScale,
                                                    &chanRange,
                                                    &chanTesselClampState,
                                                    &chanOffset,
                                                    &chanPosition,
                                                    &chanTekOffset,
                                                    &chanTekPosition,
                                                    &chanBwLimit,
                                                    &chanInvert,
                                                    &chanTrigNRej,
                                                    &chanTrigHfRej,
                                                    &chanTrigCoup,
                                                    &chanTrigLevel,
                                                    &chanTrigLevelHigh,
                                                    &chanTrigLevelLow,
                                                    &chanYScale,
                                                    &chanTrigScale,
                                                    &chanLabel,
                                                    &chanSkew,
                                                    &chanVernier,
                                                    &chanOverload,
                                                    &chanClearOverload,
                                                    &chanBadProbe,
                                                    &chanClearBadProbe,
                                                    &chanProbeCal,
                                                    &chanProbeFindSignal,
                                                    &chanProbeCaled};
// One list serves all four function groups, as its entries name families and not the setting of
// one group. The rule of the channels' order holds here as well: operator and sources come first,
// because scale, range and offset rest on what is computed and from which signal. The vertical
// type of an FFT therefore also stands before the scale. Put a new setting behind those that its
// limits read; its index plays no part in this place.
const std::initializer_list<Parent> functionOrder = {&funcOn,
                                                     &funcOp,
                                                     &funcMeasTrend,
                                                     &funcSrc1,
                                                     &funcSrc2,
                                                     &funcAutoscaleDone,
                                                     &funcPreset,
                                                     &funcFftVertType,
                                                     &funcPlotBusYUnits,
                                                     &funcPlotBusYOrg,
                                                     &funcPlotBusYinc,
                                                     &funcLinearGain,
                                                     &funcLinearOffset,
                                                     &funcScale,
                                                     &funcRange,
                                                     &funcOffset,
                                                     &funcLockFreq,
                                                     &funcFftSpan,
                                                     &funcFftCenter,
                                                     &funcFftWindow,
                                                     &funcFftResolution,
                                                     &funcLowPassBw,
                                                     &funcHighPassBw,
                                                     &funcOffsetCorrect,
                                                     &funcMlogClear,
                                                     &funcMlogMaxLength,
                                                     &funcMlogMinTime,
                                                     &funcPlotBusClock,
                                                     &funcPlotBusSlope,
                                                     &funcInstall,
                                                     &funcLabel,
                                                     &funcVernier,
                                                     &funcConfigX,
                                                     &funcErrorMsg};

// clang-format off
const tGroupRow groups[] = {
    {.id = Group::pref, .name = "Pref"},
    {.id = Group::time, .name = "Time"},
    {.id = Group::trig, .name = "Trig"},
    {.id = Group::chanSystem, .name = "ChanSystem"},
    {.id = Group::chan1, .name = "Chan1", .order = channelOrder, .present = HasChannel, .recall = RclChanGroup},
    {.id = Group::chan2, .name = "Chan2", .order = channelOrder, .present = HasChannel, .recall = RclChanGroup},
    {.id = Group::chan3, .name = "Chan3", .order = channelOrder, .present = HasChannel, .recall = RclChanGroup},
    {.id = Group::chan4, .name = "Chan4", .order = channelOrder, .present = HasChannel, .recall = RclChanGroup},
    {.id = Group::chanExt, .name = "ChanExt",
     .order = {&chanExtProbeAttenUnits, &chanExtProbeAtten, &chanExtProbeAttenDecibel, &chanExtProbeAttenIndex,
               &chanExtUnits, &chanExtRange, &chanExtCoupling, &chanExtTrigLevel, &chanExtTrigScale},
     .recall = RclChanGroup},
    {.id = Group::digital, .name = "Digital",
     .order = {&digitalBitSelect, &digitalBitState, &digitalBitLabel, &digitalPod0State, &digitalPod0LogicFamily,
               &digitalPod0UserLevel, &digitalPod0Level, &digitalPod1State, &digitalPod1LogicFamily,
               &digitalPod1UserLevel, &digitalPod1Level, &digitalBusSelect, &digitalBus1State, &digitalBus1BitState,
               &digitalBus1Base, &digitalBus1Label, &digitalBus2State, &digitalBus2BitState, &digitalBus2Base,
               &digitalBus2Label, &digitalAutoState, &digitalState, &digitalYScale, &digitalChanSelect,
               &digitalTraceSize, &digitalBitPosition, &digitalComputeOrder, &digitalSelectByOrder,
               &digitalSelectByPosition, &digitalAtPosition, &digitalConfigPosition},
     .present = HasDigitalChannels, .initialise = IniDigitalGroup},
    {.id = Group::func1, .name = "Func1", .order = functionOrder, .present = HasFunction, .recall = RclFuncGroup},
    {.id = Group::func2, .name = "Func2", .order = functionOrder, .present = HasFunction},
    {.id = Group::func3, .name = "Func3", .order = functionOrder, .present = HasFunction},
    {.id = Group::func4, .name = "Func4", .order = functionOrder, .present = HasFunction},
    {.id = Group::wfmMemSystem, .name = "WfmMemSystem"},
    {.id = Group::wfmMem1, .name = "WfmMem1", .present = HasReferenceMemory},
    {.id = Group::wfmMem2, .name = "WfmMem2", .present = HasReferenceMemory},
    {.id = Group::wfmMem3, .name = "WfmMem3", .present = HasReferenceMemory},
    {.id = Group::wfmMem4, .name = "WfmMem4", .present = HasReferenceMemory},
    {.id = Group::meas, .name = "Meas"},
    {.id = Group::marker, .name = "Marker"},
    {.id = Group::cal, .name = "Cal",
     .order = {&userCal, &calRunningState, &auxOutput, &cableCalRefSrc, &cableCalTestSrc, &cableCal}},
    {.id = Group::acq, .name = "Acq",
     .order = {&acqMode, &avgCount, &dither, &dvmsState, &dvmSrc, &neededChan, &wantedSegments, &acqSegments,
               &indexSegment, &indexedTimeTag, &realtime, &pllEvent, &pllEventClear, &acqRefSignalMode, &acqComplete,
               &calcPathSkews, &updateRate, &acqXConfig, &acqSampleRate,
               &dataSampleRate, &measSampleRate, &digitalSampleRate, &acqPoints, &digitalAcqPoints, &wavePoints,
               &acqYConfig, &analyzeSegments, &analyzeSegmentsState, &dvmMode, &dvmsAutoRange, &dvmReset, &dvmConfig,
               &dvmPublish},
     .initialise = IniAcqGroup},
    {.id = Group::disp, .name = "Disp"},
    {.id = Group::io, .name = "IO",
     .order = {&defaultLan, &lanStatus, &instGpibAddr, &hostName, &autoNetworkConfig, &ip, &subnetMask,
               &gatewayIp, &dns1Ip, &mdnsDescription, &mdnsState, &ipSelect, &ipFieldSelect, &ipFieldValue,
               &domainName, &lanUserName, &lanPassword, &configLan, &lanIdentify, &ip_publish},
     .initialise = IniIoGroup},
    {.id = Group::test, .name = "Test"},
    {.id = Group::maskTest, .name = "Mask Test", .order = {&maskTestAutoCreateCancel}},
    {.id = Group::sys, .name = "Sys"},  // 5 and 6 are free
    {.id = Group::msg, .name = "Msg"},
    {.id = Group::waveGen, .name = "WaveGen"},
    {.id = Group::search, .name = "Search"},
    {.id = Group::ui, .name = "UI", .recalled = eGroupRecall::onRequest},
    {.id = Group::serial, .name = "Serial"},
    {.id = Group::power, .name = "Power"},
    {.id = Group::demo, .name = "Demo",
     .order = {&demoSetupStoreDemo, &demoWgenAutoDemo, &demoSetupWgenStart, &demoSetupWgenNext, &demoSetupWgenStop,
               &demoSetupMso, &demoSetupI2c, &demoSetupMask, &miscSignal, &demoSignal, &demoPhase, &demoWfmClkRate,
               &demoWfmGlitchRate, &demoPsrrFreq, &demoPsrrAmpGain, &demoUpdateRate, &demoModeWarning,
               &wavegenEzDemoActive, &chanUnitsOverride, &chanExtUnitsOverride, &chanProbeAttenOverride,
               &chanExtProbeAttenOverride, &appDemoSerial, &appDemoAdvTrig, &appDemoAdvMath, &appDemoPower,
               &appDemoDvm, &appDemo}},
};
// clang-format on

bool StartCatalogue(std::string& error) {
    // The engine gets the whole table and answers with a list of problems, where an empty list
    // means success. At this point the settings of both builds are still in it. That is why the
    // orders above can name settings that one build lacks, such as chanRSense, demoWgenAutoDemo or
    // ip_publish, without asking which build is running.
    const std::vector<std::string> problems = cCtrlEngineOperator::Get().Start(groups);
    if (!problems.empty()) {
        // Only the first problem is told, and front() is valid because the list was just found not
        // to be empty. The text is a sentence that ends with the problem, so a problem has to read
        // well after the colon and needs no full stop of its own.
        error = "A setting can't be right: " + problems.front() + ".";
        // Leaves before the loop below: after a failed start no setting is left out, and the
        // caller has the reason in error. On success error stays as it was, so the result tells
        // the outcome, not the text.
        return false;
    }
    // Has to follow Start, since it takes settings out of a catalogue that the engine already
    // knows. A family comes as its single members, so a setting that exists per channel is left
    // out for every channel, also for those that this model hasn't got. With the later settings in
    // the build, it is tcpKeepAlive, tcpKeepAliveTime, lanDevSettingsId and mdnsHostname that go.
    for (cCtrl* setting : SettingsOfOtherBuild()) setting->LeaveOut();
    return true;
}
// Counterpart of StartCatalogue at the end of the service. It returns nothing, so a save that
// fails can't be reported from here.
void SaveLastSetup() {
    cCtrlEngineOperator::Get().SaveIfDirty();
}

// Nothing else in this file calls StartCatalogue or SaveLastSetup: they are handed over here, and
// the object needs no other use than its construction. That happens during static initialisation,
// and within one file in the order of definition, so the table, which stands above, is already
// complete by then. Keep it above. The place, not the position in the file, says which service
// this is.
const cServiceEntry settingsService(
    {.place = eService::settings, .name = "settings", .start = StartCatalogue, .stop = SaveLastSetup});

}  // namespace

// A view of the table, not a copy; the array lives as long as the program. It also holds the rows
// of groups that this model lacks, so a reader has to ask a row's present function where it has
// one. Don't call it while static objects of other files are being constructed: the order between
// files isn't fixed, and the table might not be filled yet.
std::span<const tGroupRow> Catalogue() {
    return groups;
}

}  // namespace orvista::ctrl
