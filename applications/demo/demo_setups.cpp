// Demonstrations: each plays a demo signal and sets the instrument up to show one feature with it.
#include "applications/demo/demo_setups.h"

#include <string>
#include <vector>

#include "applications/mask_test/mask_settings.h"
#include "applications/mask_test/mask_test.h"
#include "applications/power/demonstrations.h"
#include "controls/engine.h"
#include "controls/setting_list.h"
#include "hardware/records/signal_path.h"
#include "runtime/hooks/hooks.h"
#include "runtime/platform_profile.h"
#include "runtime/timer.h"
#include "settings/channel/channel_controls.h"
#include "settings/demo/demo_controls.h"
#include "settings/display/display_controls.h"
#include "settings/mask/mask_controls.h"
#include "settings/power/power_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/system/loan.h"
#include "settings/ui/ui_controls.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

namespace {

// One row of the tables below. Start plays the signal and then applies the texts one by one,
// letting the controls settle after each; StartAndTell also gives the message. A setting that
// depends on another one being in effect therefore belongs in a later text, not just further on in
// the same one.
struct tDemoSetup {
    eDemoSig signal;
    eMessage message;                    // tells what is shown
    std::vector<cSettingText> settings;  // each needs those before it in effect
};

// The bits that a pattern doesn't name are don't-cares.
std::string Padded(std::string pattern, std::size_t size) {
    // The pattern must not be longer than `size`, because the difference is unsigned and would
    // wrap around.
    return pattern.append(size - pattern.size(), 'X');
}

// Eleven bits are given and 21 don't-cares follow. It has to stand above the tables that use it,
// since objects of one source file are initialised in the order of their definitions.
const std::string canIdentifier = Padded("11111110000", 32);

// Names all 16 bits, so that a bit left on by the settings before goes off: OnlyBits(6, 9) turns
// on 6, 7, 8 and 9 and turns off the other twelve. The text ends with a space, so more settings
// can be appended directly.
std::string OnlyBits(int first, int last) {
    std::string text;
    for (int bit = 0; bit < 16; ++bit)
        text += "digitalBitState[" + std::to_string(bit) + "]=" + (bit >= first && bit <= last ? "on " : "off ");
    return text;
}

// clang-format off
using enum eDemoSig;

// The position in this table is the value of eAppDemoSerial, so both must keep the same order. The
// eye test is in that list but has no row here. Where digital channels are used, the first text
// turns them on and sets their size, and only the second chooses bits and positions. The SPI data
// are 64 characters: eight given bits and 56 zeros. In the rows with two buses, index 0 belongs to
// the first decoder and index 1 to the second, and the lister shows both.
const tDemoSetup serialSetups[] = {
    {i2c, eMessage::demoI2c,
     {"labels=on mainScale=0.0007 mainDelay=0.00165 traceInten=50 chan1Scale=1 chan1Offset=-0.7 chan1TrigLevel=1.25 "
     "chan2On=on chan2Scale=1 chan2Offset=2.6 chan2TrigLevel=1.25 trigMode=serial1 i2cTrig[0]=write7-2 i2cAddr[0]=41 "
     "i2cData[0]=1 i2cData2[0]=-1 serialDecodeMode[0]=i2c serialDecodeMasterState=on listerDisplay=serial1"}},
    {spi, eMessage::demoSpi,
     {"labels=on mainScale=0.001 mainDelay=0 traceInten=50 chan1On=off chan2On=off digitalState=on digitalTraceSize=large",
     OnlyBits(6, 9) +
          "digitalBitPosition[9]=7 digitalBitPosition[8]=6 digitalBitPosition[7]=5 digitalBitPosition[6]=4 "
          "spiMosiSrc[0]=d9 spiMisoSrc[0]=d8 spiClkSrc[0]=d7 spiFrameSrc[0]=d6 trigMode=serial1 spiData[0]=00000110" +
          std::string(56, '0') + " serialDecodeMode[0]=spi serialDecodeMasterState=on listerDisplay=serial1"}},
    {uart, eMessage::demoUart,
     {"labels=on mainScale=0.001 mainDelay=-0.0004 chan1Scale=1 chan1Offset=0 chan1TrigLevel=1.25 chan2On=on chan2Scale=1 "
     "chan2Offset=1.7 chan2TrigLevel=1.25 trigMode=serial1 uartParity[0]=odd uartBitRate[0]=b19_2k uartTrig[0]=txData "
     "uartDataQual[0]=equal uartData[0]=77 serialDecodeMode[0]=uart serialDecodeMasterState=on listerDisplay=serial1"}},
    {i2s, eMessage::demoI2s,
     {"labels=on mainScale=0.001 mainDelay=0 traceInten=50 chan1On=off chan2On=off digitalState=on digitalTraceSize=large",
     OnlyBits(7, 9) +
          "digitalBitPosition[9]=6 digitalBitPosition[8]=5 digitalBitPosition[7]=4 trigMode=serial1 i2sSclkSrc[0]=d8 "
     "i2sWsSrc[0]=d7 i2sSdataSrc[0]=d9 serialDecodeMode[0]=i2s serialDecodeMasterState=on listerDisplay=serial1"}},
    {can, eMessage::demoCan,
     {"labels=on mainScale=0.0001 trigMode=serial1 canTrig[0]=data canAddr[0]=" + canIdentifier +
          " serialDecodeMode[0]=can serialDecodeMasterState=on listerDisplay=serial1 chan1Scale=0.6 chan1Offset=-1.8 "
          "chan1TrigLevel=-1.5 traceInten=65"}},
    {lin, eMessage::demoLin,
     {"labels=on chan1Scale=0.6 chan1Offset=1.2 mainScale=0.001 chan1TrigLevel=1.15 traceInten=50 trigMode=serial1 "
     "linTrig[0]=id linFrameId[0]=33 linBitRate[0]=b19_2k serialDecodeMode[0]=lin serialDecodeMasterState=on "
     "listerDisplay=serial1"}},
    {flexRay, eMessage::demoFlexRay,
     {"labels=on mainScale=1.56e-6 mainDelay=-1.7e-6 traceInten=50 chan1Scale=0.5 chan1Offset=-0.2 chan1TrigLevel=-0.3 "
     "trigMode=serial1 fraySlotId[0]=1 frayChan[0]=a serialDecodeMode[0]=fray serialDecodeState[0]=on "
     "serialDecodeMasterState=on listerDisplay=serial1"}},
    {m1553Dual, eMessage::demoM1553,
     {"labels=on mainScale=4e-5 mainDelay=0.00016 traceInten=50 chan1Scale=0.7 chan1Offset=-0.2275 chan1TrigLevelHigh=0.23 "
     "chan1TrigLevelLow=-0.23 chan2On=on chan2Scale=0.7 chan2Offset=0.10175 chan2TrigLevelHigh=0.23 chan2TrigLevelLow=-0.23 "
     "trigMode=serial2 m1553Trigger[0]=rta11 m1553Trigger[1]=rta11 m1553Rta[0]=1 m1553Rta[1]=2 m1553Data[0]=011XXXXXXXX "
     "m1553Data[1]=0XXXXXXXXXX serialDecodeMode[0]=mil1553 serialDecodeMode[1]=mil1553 serialDecodeState[0]=on "
     "serialDecodeState[1]=on serialDecodeMasterState=on listerDisplay=all"}},
    {arinc, eMessage::demoArinc,
     {"labels=on mainScale=0.0002 mainDelay=0 traceInten=50 chan1Scale=1 chan1Offset=0 chan1TrigLevelHigh=1 "
     "chan1TrigLevelLow=-1 trigMode=serial1 trigSweepMode=normal a429Trigger[0]=wordStart a429Label=77 a429LabelMin=64 "
     "a429LabelMax=78 serialDecodeMode[0]=arinc429 serialDecodeState[0]=on serialDecodeMasterState=on listerDisplay=serial1"}},
    {canAndLin, eMessage::demoTwoBuses,
     {"labels=on mainScale=0.001 traceInten=50 trigMode=serial1 chan1Scale=1.2 chan1Offset=-4 chan1TrigLevel=-1.5 "
          "canTrig[0]=data canBitRate[0]=b250k canAddr[0]=" + canIdentifier +
          " chan2On=on chan2Scale=1.2 chan2Offset=2.4 chan2TrigLevel=1.15 linTrig[1]=id linSrc[1]=ch2 linFrameId[1]=33 "
          "linBitRate[1]=b19_2k serialDecodeMode[0]=can serialDecodeMode[1]=lin serialDecodeState[0]=on "
          "serialDecodeState[1]=on serialDecodeMasterState=on listerDisplay=all"}},
};

// The small model has its two lines on the demo outputs.
const tDemoSetup spiOfTwoLines{
    spi, eMessage::demoSpi,
    {"labels=on mainScale=0.001 mainDelay=0 traceInten=50 chan1Scale=1 chan1Offset=-0.7 chan1TrigLevel=1.25 chan2On=on "
     "chan2Scale=1 chan2Offset=2.6 chan2TrigLevel=1.25 serialDecodeMode[0]=spi spiClkSrc[0]=ch1 spiMosiSrc[0]=ch2 "
     "spiFrame[0]=timeout spiTimeout[0]=3e-5 trigMode=serial1 spiData[0]=00000110" + std::string(56, '0') +
     " serialDecodeMasterState=on listerDisplay=serial1"}};

// Shared by the two setup-and-hold demonstrations. The markers stand 40.5 ns apart at the same
// height, so they show a time only. The second demonstration moves the first marker to -20.5 ns in
// a text of its own, after this one has taken effect.
const std::string clockAndData =
    "mainScale=5e-8 chan1Scale=1.52 chan1Offset=0.494 chan1TrigLevel=1.78 chan2On=on chan2Scale=1.52 chan2Offset=4.921 "
    "chan2TrigLevel=1.8 measMode=cursor marker1X=-4.05e-8 marker2X=0 marker1Y=-5.58 marker2Y=-5.58";

// The position is the value of eAppDemoTrig. Rows may share a signal, as the last two do; they
// differ in what is set up for it. The runt row triggers on positive pulses that pass the low
// level, 0.325 V, but not the high one, 2.67 V, and last less than 200 ns.
const tDemoSetup triggerSetups[] = {
    {eDemoSig::runt, eMessage::demoRunt,
     {"mainScale=2e-7 mainDelay=-2.7e-8 dlydScale=1e-7 chan1Scale=0.7 chan1Offset=2 chan1TrigLevelHigh=2.67 "
     "chan1TrigLevelLow=0.325 chan1Vernier=on traceInten=65 trigMode=runt trigLevelSel=lo runtQual=lt runtPolarity=positive "
     "runtQualTime=2e-7"}},
    {eDemoSig::transitionViolation, eMessage::demoRiseTime,
     {"zoomMode=on mainScale=1e-6 dlydScale=2e-7 chan1Scale=1 chan1Offset=3.325 chan1TrigLevelHigh=2.75 chan1TrigLevelLow=0.5 "
     "trigMode=edgeTrans trigLevelSel=lo edgeTransQualTime=1e-7 edgeTransSlope=positive measMode=quickMeas meas1Src1=ch1 "
     "meas2Src1=ch1 nextMeasAlg=riseTime meas1Alg=riseTime"}},
    {eDemoSig::digitalBurst, eMessage::demoPulseWidth,
     {"zoomMode=on mainScale=5e-7 mainDelay=-1.53e-6 dlydScale=1e-7 chan1Scale=1 chan1Offset=3.225 chan1TrigLevel=0.81 "
     "traceInten=76 trigMode=pulse glitchMaxWidth=5e-8 measMode=quickMeas meas1Src1=ch1 meas2Src1=ch1 nextMeasAlg=posWidth "
     "meas1Alg=pkpk meas2Alg=posWidth"}},
    {eDemoSig::edgeThenEdge, eMessage::demoEdgeThenEdge,
     {"labels=on mainScale=1e-6 traceInten=50 chan1Scale=1 chan1Offset=1.8625 chan1TrigLevel=1.56 chan2On=on chan2Scale=1 "
     "chan2Offset=2.75 chan2TrigLevel=1.31 trigMode=edgeThenEdge delayTime=2e-6 delayEvents=3"}},
    {eDemoSig::fmBurst, eMessage::demoNthEdge,
     {"mainScale=1.48e-5 timeVernier=on chan1Scale=1 chan1Offset=0.975 chan1TrigLevel=0.588 traceInten=50 trigMode=nthEdge "
     "nthEdgeIdleTime=2e-5 nthEdgeEdgeNum=15 measMode=quickMeas meas1Src1=ch1 meas2Src1=ch1 nextMeasAlg=nPosPulses "
     "meas1Alg=nPosPulses"}},
    {eDemoSig::setupHold, eMessage::demoSetupHold1, {clockAndData}},
    {eDemoSig::setupHold, eMessage::demoSetupHold2, {clockAndData,
     "marker1X=-2.05e-8 trigMode=sah setupHoldSetupTime=3e-8 traceInten=75"}},
};

// Isn't in a list: SetUpForSignal starts it. In the normal sweep mode the scope waits for a
// trigger, so the one pulse stays on the screen instead of being replaced by untriggered sweeps.
// The display is cleared at the end, when the settings before it have been made.
const tDemoSetup singlePulse{eDemoSig::ringingPulseSingle, eMessage::demoSinglePulse,
                                 {"chan1Scale=0.5 chan1Offset=1.5 mainScale=2e-7 mainDelay=2e-7 chan1TrigLevel=1 "
                                 "traceInten=100 trigSweepMode=normal dispClear"}};

// Kept apart from the text below, because the digital channels must be on, and small, before eight
// of them are given their positions.
const std::string mixedSignals = "digitalState=on digitalTraceSize=small";
// Bit n stands at position n + 2, so bits 0 to 7 take 2 to 9. OnlyBits comes first and turns off
// the upper eight, which have no place here.
const std::string mixedSignalsAfterwards = OnlyBits(0, 7) +
    "digitalBus1State=on chan2On=on chan1Scale=0.62 chan1Offset=0 chan2Scale=0.5 chan2Offset=0.5 mainScale=2e-5 "
    "chan1TrigLevel=0.5 chan2TrigLevel=0.25 trigMode=pattern patnPattern=XXXXXXXXX01100111XXXXXXXXXXXXXXXXXXXXXX traceInten=50 "
    "digitalBitPosition[0]=2 digitalBitPosition[1]=3 digitalBitPosition[2]=4 digitalBitPosition[3]=5 digitalBitPosition[4]=6 "
    "digitalBitPosition[5]=7 digitalBitPosition[6]=8 digitalBitPosition[7]=9";

// The position is the value of eAppDemoMath. The function is turned on and given its operation one
// text before its scale, offset and measurements, because what a scale means depends on the
// operation: 31 for the FFT, but 1.2e-6 for the integral. The bus chart needs four texts, as the
// digital channels have to be set up before the function can plot them.
const tDemoSetup mathSetups[] = {
    {eDemoSig::updateRate, eMessage::demoFft,
     {"mainScale=2e-6 dlydScale=1e-6 dlydDelay=-5e-6 timeVernier=on chan1Scale=0.94 chan1Offset=0.188 chan1TrigLevel=1.01 "
     "chan1Vernier=on func1On=on func1Op=fft func1LockFreq=off func1Vernier=on func1LowPassBw=3.5e8 measMode=quickMeas ",
     "nextMeasSrc1=f1 meas1Src1=f1 meas2Src1=f1 meas3Src1=f1 func1Scale=31 func1Offset=19.38 func1FftSpan=5e7 func1FftCenter=2.6e7 meas1Alg=max meas2Alg=avgFs meas3Alg=xAtMaxY "
     "nextMeasAlg=avgFs"}},
    {eDemoSig::ringingPulse, eMessage::demoIntegrate,
     {"mainScale=1e-6 mainDelay=2e-8 chan1Scale=1 chan1Offset=1.5 chan1TrigLevel=1.41 func1On=on func1Op=integrate "
     "func1LowPassBw=3.5e8 func1Vernier=on measMode=quickMeas ",
     "nextMeasSrc1=f1 meas1Src1=f1 meas2Src1=f1 func1Scale=1.2e-6 func1Offset=9.75e-7 meas1Alg=max meas2Alg=min nextMeasAlg=min"}},
    {eDemoSig::am, eMessage::demoAbsolute,
     {"mainScale=5e-6 chan1On=off chan1Scale=2 chan1Offset=-7.025 chan1TrigLevel=0.28 chan2On=on chan2Scale=1.12 "
     "chan2Offset=2.506 chan2TrigLevel=0.3 chan2Vernier=on func1On=on func1Op=abs func1Src1=ch2 func1LowPassBw=3.5e8 "
     "func1Vernier=on measMode=quickMeas ",
     "nextMeasSrc1=f1 meas1Src1=ch2 meas2Src1=f1 func1Scale=0.86 func1Offset=0.268 nextMeasAlg=pkpk meas1Alg=pkpk meas2Alg=pkpk"}},
    {eDemoSig::ringingPulse, eMessage::demoLowPass,
     {"mainScale=2e-7 mainDelay=2e-8 chan1Scale=1 chan1Offset=1.0625 chan1TrigLevel=1.407 func1On=on func1Op=lpFilter "
     "func1LowPassBw=5e6 func1Vernier=on measMode=quickMeas ",
     "nextMeasSrc1=f1 meas1Src1=ch1 meas2Src1=f1 func1Offset=3.4117 nextMeasAlg=riseTime meas1Alg=riseTime meas2Alg=riseTime"}},
    {eDemoSig::fmBurst, eMessage::demoTrend,
     {"mainScale=1.4e-5 mainDelay=4.54e-5 timeVernier=on trigHoldoff=0.000115 chan1Scale=1 chan1Offset=0.662 "
     "chan1TrigLevel=0.8875 func1On=on func1Op=measTrend func1LowPassBw=3.5e8 func1Vernier=on measMode=quickMeas ",
     "nextMeasSrc1=f1 meas1Src1=f1 meas2Src1=f1 func1Scale=200000 func1Offset=700000 nextMeasAlg=max meas1Alg=min meas2Alg=max"}},
    {eDemoSig::mso, eMessage::demoBusChart,
     {mixedSignals, mixedSignalsAfterwards,
      "chan1On=off chan2On=off mainDelay=-8e-5 func1On=on func1Op=plotBus func1PlotBusYUnits=none func1PlotBusYinc=1",
      "func1Scale=65 func1Offset=115 measMode=quickMeas nextMeasSrc1=f1 nextMeasAlg=max meas1Src1=f1 meas1Alg=min "
      "meas2Src1=f1 meas2Alg=max"}},
};
const tDemoSetup analogAndDigital{eDemoSig::mso, eMessage::demoMixedSignals, {mixedSignals, mixedSignalsAfterwards}};

// The mask feature must be in effect before the mask's window is set, hence the second text.
// Infinite persistence lets the bits pile up into an eye, and the trigger on all bits brings each
// of them to the same place. The window begins at -3.5 us and, being 12 us wide, ends at 8.5 us, a
// little more than the 10 us that a bit lasts at 100 kbps.
const tDemoSetup arincEyeTest{
    eDemoSig::arinc, eMessage::demoEyeTest,
    {"mainScale=1e-6 mainDelay=2.5e-6 chan1Scale=1.2 chan1Offset=0.375 chan1BwLimit=on chan1TrigNRej=on chan1TrigLevelHigh=0.7 "
    "chan1TrigLevelLow=-0.7 chan1Vernier=on analyzeFeature=mask persistMode=infinite trigMode=serial1 trigNRej=off "
    "trigSweepMode=normal a429Trigger[0]=allBits a429Label=77 a429LabelMin=64 a429LabelMax=78 serialDecodeMode[0]=arinc429 "
    "serialDecodeState[0]=on serialDecodeMasterState=on listerDisplay=serial1",
    "maskTestY1=-4 maskTestY2=4 maskTestX=-3.5e-6 maskTestDeltaX=1.2e-5"}};
// The mask looks at channel 2. Channel 1 is hidden but still gets its scale and trigger level. As
// above, the window comes in a second text, after the mask feature.
const tDemoSetup eyeTest{
    eDemoSig::setupHold, eMessage::demoMask,
    {"mainScale=2e-8 mainDelay=4e-8 timeVernier=on chan1On=off chan1Scale=1 chan1Offset=-0.18 chan1TrigLevel=1.78 chan2On=on "
    "chan2Scale=0.8 chan2Offset=2.47 chan2TrigLevel=1.78 chan2Vernier=on traceInten=65 analyzeFeature=mask",
    "maskTestSrc=ch2 maskTestY1=0.5 maskTestX=-4.124e-8 maskTestDeltaX=1.6e-7"}};

// The position is the value of eAppDemoDvm. The first row starts with the high-frequency signal
// and with offset and trigger level 0, which is the state that MoveVoltmeterSignal returns to on
// every second move.
const tDemoSetup voltmeterSetups[] = {
    {eDemoSig::dvmFrequencyHigh, eMessage::demoAutoRange,
     {"mainScale=0.0005 mainDelay=0 chan1Scale=0.5 chan1Offset=0 chan1TrigLevel=0 chan2Scale=0.5 chan2Offset=0 chan2TrigLevel=0 "
     "edgeSrc=ch2 dvmsState=on dvmSrc=ch1 dvmMode=freq dvmsAutoRange=on transparentReadout=off"}},
    {eDemoSig::dvmVoltage, eMessage::demoVoltmeter,
     {"mainScale=0.0001 mainDelay=0 chan1Scale=0.5 chan1Offset=0 chan1TrigLevel=0 dvmsState=on dvmSrc=ch1 dvmMode=dc "
     "dvmsAutoRange=off transparentReadout=off"}},
};
// clang-format on

// --- How one starts

void Start(const tDemoSetup& setup) {
    // The signal has to come first: playing it begins the demonstration from the default setup,
    // which would undo settings made before. The texts can therefore name just what differs from
    // the defaults.
    PlayDemoSignal(setup.signal);
    SetUpDemonstration(setup.settings);
}

// For demonstrations that a user picks to learn from; those that are only to be set up call Start
// and show no message.
void StartAndTell(const tDemoSetup& setup) {
    Start(setup);
    TellDemonstration(setup.message);
}

// Declared ahead because the timer needs the function and the function stops the timer.
void MoveVoltmeterSignal();
Os::cTimer voltmeterTimer("dvmTimer", std::chrono::seconds(5), MoveVoltmeterSignal);

// The signal moves up and down beside the voltmeter, which finds its range anew.
void MoveVoltmeterSignal() {
    // Nobody stops the timer when the user goes on to something else. Each run therefore checks
    // that the list, the choice and the signal are still those of this demonstration, and ends the
    // timer if one of them isn't.
    const bool isOurs = appDemo == eAppDemo::voltmeter && appDemoDvm == eAppDemoDvm::autoRange;
    const bool isHigh = demoSignal == eDemoSig::dvmFrequencyHigh, isLow = demoSignal == eDemoSig::dvmFrequencyLow;
    if (!isOurs || (!isHigh && !isLow)) return voltmeterTimer.Stop();
    // The level belongs to the signal that comes next, not to the one that plays now. From the
    // high frequency at 0 the first move goes to the low one with offset and trigger level 2; the
    // next move goes back to 0.
    const double level = isHigh ? 2 : 0;
    hooks::postControl(demoSignal, double(isHigh ? eDemoSig::dvmFrequencyLow : eDemoSig::dvmFrequencyHigh));
    hooks::postControl(chanOffset[1], level);
    hooks::postControl(chanTrigLevel[1], level);
}

// --- The lists

bool IsChosen(eAppDemo list) {
    // While a setup is recalled, a changed list must not start a demonstration, as that would
    // replace the settings being recalled. The handlers of the five lists ask this before they
    // start something.
    return !CtrlSys().recalling && appDemo == list;
}

// Each model has its signals.
template <class E, std::size_t count>
void OfferWhatPlays(cEnumCtrl<E>& list, const tDemoSetup (&setups)[count]) {
    // The table's position is turned into the list's value, so a wrong order would forbid the
    // wrong demonstration. Choices beyond the end of the table, such as the eye test, aren't
    // touched here.
    for (std::size_t demo = 0; demo < count; ++demo)
        if (!DemoSignalsOfModel().IsMember(setups[demo].signal)) list.Forbid(E(demo));
    // Comes last because it offers what the calls before have left allowed.
    list.OfferAllowed();
}

// The eye of a bus, and the mask that it has to keep away from.
void StartEyeTest(const tDemoSetup& setup, const std::string& title, const std::vector<tMaskRegion>& regions) {
    Start(setup);
    // The acquisition ends before the mask is exchanged, and the test is turned on only when the
    // new mask is complete, so no waveform is held against a mixture of the old and the new one.
    EndAcquisition();
    MaskTest().SetRegions(regions);
    MaskTest().SetTitle(title);
    // Needs the regions and the title to be in place, since it carries over to the settings what
    // the mask test holds now.
    TakeMaskIntoSettings();
    maskTestState.Set(eState::on);
    // The test is in effect before the message appears.
    ResolveCtrlSys();
    TellDemonstration(setup.message);
}

void StartArincEyeTest() {
    // Used by the upper and the lower region, each of which needs one height for each of these
    // eight places. A place that comes twice makes a vertical edge: at 0.1667 the upper border
    // steps from 0.5781 to 0.9063.
    const std::vector<double> across{0, 0, 0.1667, 0.1667, 0.8333, 0.8333, 1, 1};
    // Region 0 closes off the top and region 2 the bottom; they mirror each other about 0.5, as
    // 0.5781 and 0.4219 show. Region 1 is the hexagon inside the eye, from 0.3021 to 0.6979 across
    // and from 0.2969 to 0.7031 in height. The signal has to pass between them.
    StartEyeTest(arincEyeTest, "ARINC429 100kbps Rx Eye Test",
                 {{0, across, {kMaskTop, 0.5781, 0.5781, 0.9063, 0.9063, 0.5781, 0.5781, kMaskTop}},
                  {1, {0.3021, 0.4063, 0.5938, 0.6979, 0.5938, 0.4063}, {0.5, 0.7031, 0.7031, 0.5, 0.2969, 0.2969}},
                  {2, across, {kMaskBottom, 0.4219, 0.4219, 0.0938, 0.0938, 0.4219, 0.4219, kMaskBottom}}});
}

bool IsEntryModel() {
    return PlatformProfile().platform == ePlatform::braskEntry;
}

void IniAppDemoSerial(cCtrl&) {
    using enum eAppDemoSerial;
    // These names are values of eAppDemoSerial: the `using enum` in the function hides the signals
    // of the same names outside. The eye test isn't among them, so the entry model doesn't offer
    // it. This precedes OfferWhatPlays, which ends by offering what is allowed.
    if (IsEntryModel()) appDemoSerial.AllowOnly({i2c, spi, uart, can, lin});
    OfferWhatPlays(appDemoSerial, serialSetups);
}
void EffAppDemoSerial(cCtrl&) {
    if (!IsChosen(eAppDemo::serial)) return;
    // Must return here, because the eye test has no row in serialSetups and would index past its
    // end.
    if (appDemoSerial == eAppDemoSerial::eyeTest) return StartArincEyeTest();
    // SPI on the entry model uses the two analog channels for clock and data. With no line left
    // for a frame signal, a pause of 30 us on the clock marks the frame.
    const bool hasTwoLines = IsEntryModel() && appDemoSerial == eAppDemoSerial::spi;
    StartAndTell(hasTwoLines ? spiOfTwoLines : serialSetups[int(appDemoSerial.Get())]);
}

void IniAppDemoAdvTrig(cCtrl&) {
    OfferWhatPlays(appDemoAdvTrig, triggerSetups);
}
void EffAppDemoAdvTrig(cCtrl&) {
    // The cast relies on the table having the order of the list. The same holds for the maths and
    // voltmeter lists.
    if (IsChosen(eAppDemo::advancedTrigger)) StartAndTell(triggerSetups[int(appDemoAdvTrig.Get())]);
}

void IniAppDemoAdvMath(cCtrl&) {
    OfferWhatPlays(appDemoAdvMath, mathSetups);
}
void EffAppDemoAdvMath(cCtrl&) {
    if (IsChosen(eAppDemo::advancedMath)) StartAndTell(mathSetups[int(appDemoAdvMath.Get())]);
}

void EffAppDemoDvm(cCtrl&) {
    if (!IsChosen(eAppDemo::voltmeter)) return;
    StartAndTell(voltmeterSetups[int(appDemoDvm.Get())]);
    // Started after the demonstration, whose signal MoveVoltmeterSignal looks for. If the user
    // changes to the plain voltmeter, the timer isn't stopped here but ends itself at its next
    // run.
    if (appDemoDvm == eAppDemoDvm::autoRange) voltmeterTimer.Start();
}

void IniAppDemoPower(cCtrl&) {
    // PSRR is measured by putting a stimulus on the supply, which takes the wave generator.
    if (!PlatformProfile().waveGenerator) appDemoPower.Forbid(eAppDemoPower::psrr);
    appDemoPower.OfferAllowed();
}
void EffAppDemoPower(cCtrl&) {
    // Left until the pending changes are done. The lambda captures nothing and reads the list when
    // it runs, so the choice at that moment counts.
    if (IsChosen(eAppDemo::power)) AfterChanges([] { DemonstratePowerAnalysis(appDemoPower); });
}

// A list begins with its first demonstration, also when that one was chosen before.
void EffAppDemo(cCtrl&) {
    // The handler can run without a new value; the demonstration that is shown must not start over
    // then.
    if (appDemo == appDemo.Previous()) return;
    // Setting the default changes nothing if the list stands there already, so Mark is needed to
    // have its handler run all the same. That handler finds IsChosen true, because appDemo has its
    // new value by now.
    const auto begin = [](auto& list) { list.SetToDefault(), list.Mark(); };
    if (appDemo == eAppDemo::serial) begin(appDemoSerial);
    if (appDemo == eAppDemo::advancedTrigger) begin(appDemoAdvTrig);
    if (appDemo == eAppDemo::advancedMath) begin(appDemoAdvMath);
    if (appDemo == eAppDemo::voltmeter) begin(appDemoDvm);
    if (appDemo == eAppDemo::power) begin(appDemoPower);
}

void EffDemoSetupMso(cCtrl&) {
    // Start doesn't look at the message, so none is given.
    Start({eDemoSig::mso, eMessage::none, {mixedSignals, mixedSignalsAfterwards}});
}
void EffDemoSetupMask(cCtrl&) {
    // A single hexagon, from 0.07 to 0.93 across and over the full height from 0 to 1, which the
    // signal must stay out of.
    StartEyeTest(eyeTest, "Eye Test", {{0, {0.07, 0.3, 0.7, 0.93, 0.7, 0.3}, {0.5, 1, 1, 0.5, 0, 0}}});
    // Follows the start of the test, so that the menu opens on a mask that is already set up.
    ShowDemonstrationIn(eMenuId::analyze);
}
void EffDemoSetupI2c(cCtrl&) {
    // Uses the row of the list but leaves the list alone, and shows no message.
    Start(serialSetups[int(eAppDemoSerial::i2c)]);
}

// For a cable from the generator's output; who has none finds the defaults.
const cSettingText storeDemo(
    "dispClear wavegenMode=fgen fgenSignal=square fgenFrequency=3500000 fgenAmplitude=3.3 fgenOffset=1.65 "
    "fgenDutyCycle=50 chan1Scale=1 chan1Offset=3.6 chan1ProbeAtten=1 chan1TrigLevel=1.65 traceInten=50 mainScale=1e-7 "
    "mainDelay=0 measMode=quickMeas nextMeasAlg=posWidth");
void EffDemoSetupStoreDemo(cCtrl&) {
    // Comes before the defaults are recalled, so that nothing given back can overwrite them.
    GiveBack();
    cCtrlEngineOperator::Get().RecallDefault(false);
    // The square of 3.3 V around 1.65 V runs from 0 to 3.3 V, with the trigger level in its
    // middle. At 3.5 MHz and half duty the measured positive width is about 143 ns, nearly one and
    // a half divisions.
    if (PlatformProfile().waveGenerator) storeDemo.Set();
    // Also opened on a model without a generator.
    menu.Set(eMenuId::measure);
}

}  // namespace

void PlayDemoSignal(eDemoSig signal) {
    BeginDemonstration();
    // The signal is chosen before the generator goes into demo mode, so the mode finds the right
    // one.
    demoSignal.Set(signal);
    wavegenMode.Set(eWgMode::demo);
    demoModeWarning.Set(eState::on);
    transparentReadout.Set(eState::on);
    // Everything has to be settled before the texts of SetUpDemonstration build on it.
    ResolveCtrlSys();
}

void SetUpDemonstration(const std::vector<cSettingText>& settings) {
    // Read before the first step, because a text may set traceInten and the user's wish would be
    // lost.
    const int usersIntensity = traceInten.Requested();
    for (const cSettingText& step : settings) {
        step.Set();
        // Without this a step would meet the state from before the last one, and settings that
        // need it could be refused or changed.
        ResolveCtrlSys();
    }
    // With 40 from the user and 50 in a text, 50 is kept here, the control goes back to 40, and
    // ShowInDemonstration gets 50 for as long as the demonstration lasts. A text without an
    // intensity leaves both the same.
    const int intensity = traceInten;
    traceInten.Set(usersIntensity);
    ShowInDemonstration(traceInten, intensity);
}

void SetUpForSignal(eDemoSig signal) {
    // Other signals need no setup here and pass through without effect. The mixed signals go by
    // way of their control, whose handler does the work.
    if (signal == eDemoSig::ringingPulseSingle) StartAndTell(singlePulse);
    if (signal == eDemoSig::mso) demoSetupMso.Set();
}

// clang-format off
// --- Lists to choose from
cEnumCtrl<eAppDemo> appDemo({
    .group = Group::demo, .index = 12, .name = "appDemo", .label = "App Demo",
    .initial = eAppDemo::none, .attributes = notRecalled,
    .onChange = EffAppDemo,
});
// Like the other lists it isn't recalled with a setup, so a stored setup doesn't bring a
// demonstration with it. The initial value is the one that EffAppDemo begins with.
cEnumCtrl<eAppDemoSerial> appDemoSerial({
    .group = Group::demo, .index = 13, .name = "appDemoSerial", .label = "App Demo Serial",
    .initial = eAppDemoSerial::i2c, .attributes = notRecalled,
    .initialise = IniAppDemoSerial, .onChange = EffAppDemoSerial,
});
cEnumCtrl<eAppDemoTrig> appDemoAdvTrig({
    .group = Group::demo, .index = 14, .name = "appDemoAdvTrig", .label = "App Demo Adv Trig",
    .initial = eAppDemoTrig::runt, .attributes = notRecalled,
    .initialise = IniAppDemoAdvTrig, .onChange = EffAppDemoAdvTrig,
});
cEnumCtrl<eAppDemoMath> appDemoAdvMath({
    .group = Group::demo, .index = 15, .name = "appDemoAdvMath", .label = "App Demo Adv Math",
    .initial = eAppDemoMath::fft, .attributes = notRecalled,
    .initialise = IniAppDemoAdvMath, .onChange = EffAppDemoAdvMath,
});
// What it offers depends on the generator alone; the signals of its demonstrations aren't checked
// against the model.
cEnumCtrl<eAppDemoPower> appDemoPower({
    .group = Group::demo, .index = 16, .name = "appDemoPower", .label = "App Demo Power",
    .initial = eAppDemoPower::advisory, .attributes = notRecalled,
    .initialise = IniAppDemoPower, .onChange = EffAppDemoPower,
});
cEnumCtrl<eAppDemoDvm> appDemoDvm({
    .group = Group::demo, .index = 17, .name = "appDemoDvm", .label = "App Demo DVM",
    .initial = eAppDemoDvm::autoRange, .attributes = notRecalled,
    .onChange = EffAppDemoDvm,
});

// --- Single ones
cMntCtrl demoSetupStoreDemo({
    .group = Group::demo, .index = 11, .name = "demoSetupStoreDemo", .label = "Demo Setup Store Demo",
    .onlyWhenSet = true, .onChange = EffDemoSetupStoreDemo,
});
// Set by SetUpForSignal too, not only from outside.
cMntCtrl demoSetupMso({
    .group = Group::demo, .index = 31, .name = "demoSetupMso", .label = "Demo Setup MSO",
    .onlyWhenSet = true, .onChange = EffDemoSetupMso,
});
cMntCtrl demoSetupI2c({
    .group = Group::demo, .index = 32, .name = "demoSetupI2c", .label = "Demo Setup I2C",
    .onlyWhenSet = true, .onChange = EffDemoSetupI2c,
});
cMntCtrl demoSetupMask({
    .group = Group::demo, .index = 33, .name = "demoSetupMask", .label = "Demo Setup Mask",
    .onlyWhenSet = true, .onChange = EffDemoSetupMask,
});
// clang-format on

}  // namespace orvista::ctrl
