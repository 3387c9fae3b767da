// All trigger settings reach the hardware together, as one record.
#include <optional>

#include "hardware/records/signal_path.h"
#include "hardware/trigger/trigger_driver.h"
#include "settings/digital/digital_controls.h"
#include "settings/trigger/patterns.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista::ctrl {

namespace {

void TakeEdges(tTrigSetup& setup) {
    setup.edgeSrc = edgeSrc;
    setup.edgeSlope = edgeSlope;
    setup.edgeRandomMode = bool(edgeRandomMode);
    setup.nthEdgeSrc = nthEdgeSrc;
    setup.nthEdgeSlope = nthEdgeSlope;
    setup.nthEdgeIdleTime = nthEdgeIdleTime;
    setup.nthEdgeEdgeNum = nthEdgeEdgeNum;
    setup.edgeTransSrc = edgeTransSrc;
    setup.edgeTransSlope = edgeTransSlope;
    setup.edgeTransQual = edgeTransQual;
    setup.edgeTransQualTime = edgeTransQualTime;
    setup.setupHoldDataSrc = setupHoldDataSrc;
    setup.setupHoldClkSrc = setupHoldClkSrc;
    setup.setupHoldClkSlope = setupHoldClkSlope;
    setup.setupHoldSetupTime = setupHoldSetupTime;
    setup.setupHoldHoldTime = setupHoldHoldTime;
    setup.delayArmSrc = delayArmSrc;
    setup.delayArmSlope = delayArmSlope;
    setup.delayTrigSrc = delayTrigSrc;
    setup.delayTrigSlope = delayTrigSlope;
    setup.delayTime = delayTime;
    setup.delayEvents = delayEvents;
    setup.orData = orData;
}

void TakePulses(tTrigSetup& setup) {
    setup.glitchSrc = glitchSrc;
    setup.glitchPolarity = glitchPolarity;
    setup.glitchMode = glitchMode;
    setup.glitchMinWidth = glitchMinWidth;
    setup.glitchMaxWidth = glitchMaxWidth;
    setup.glitchRangeMinWidth = glitchRangeMinWidth;
    setup.glitchRangeMaxWidth = glitchRangeMaxWidth;
    setup.runtSrc = runtSrc;
    setup.runtPolarity = runtPolarity;
    setup.runtQual = runtQual;
    setup.runtQualTime = runtQualTime;
}

void TakePatterns(tTrigSetup& setup) {
    setup.patnPattern = patnPattern;
    setup.patnQual = patnQual;
    setup.seqPattern1 = seqPattern1;
    setup.seqPattern2 = seqPattern2;
    setup.seqE1Src = seqE1Src;
    setup.seqE1Slope = seqE1Slope;
    setup.seqE2Src = seqE2Src;
    setup.seqE2Slope = seqE2Slope;
    setup.seqFind = seqFind;
    setup.seqTrigger = seqTrigger;
    setup.seqReset = seqReset;
    setup.seqEventCount = seqEventCount;
    setup.seqTimeout = seqTimeout;
    for (int bit = 0; bit < digitalBus1BitState.MuxCount(); ++bit) {
        if (digitalBus1BitState.Get(bit) == eState::on) setup.busBits[0].Add(eChanId::d0 + bit);
        if (digitalBus2BitState.Get(bit) == eState::on) setup.busBits[1].Add(eChanId::d0 + bit);
    }
}

void TakeProtocols(tTrigSetup& setup) {
    setup.tvSrc = tvSrc;
    setup.tvPolarity = tvPolarity;
    setup.tvStd = tvStd;
    setup.tvMode = tvMode;
    setup.tvLine = tvLine;
    setup.tvGenTime = tvGenTime;
    setup.tvGenEdge = tvGenEdge;
    setup.tvHorzSyncEnable = bool(tvHorzSyncEnable);
    setup.tvHorzSync = tvHorzSync;
    setup.tvRawMode = bool(tvRawMode);
    setup.usbTrig = usbTrig;
    setup.usbBitRate = usbBitRate;
    setup.usbDpSrc = usbDpSrc;
    setup.usbDnSrc = usbDnSrc;
}

cSourceSet SequenceSources() {
    const cSourceSet pattern1 = patternToSourceSet(seqPattern1), edge1{seqE1Src};
    const cSourceSet pattern2 = patternToSourceSet(seqPattern2), edge2{seqE2Src};
    const cSourceSet ofFind[] = {pattern1, pattern1, edge1, pattern1 | edge1};
    const cSourceSet ofTrigger[] = {pattern2, pattern2, edge2, pattern2 | edge2, edge2, edge2};
    const cSourceSet ofReset[] = {{}, pattern1, pattern1, edge1, pattern1 | edge1, pattern2, pattern2, edge2, {}};
    return ofFind[int(seqFind.Get())] | ofTrigger[int(seqTrigger.Get())] | ofReset[int(seqReset.Get())];
}

// What the trigger looks at. A serial trigger tells it itself, and without a trigger the last sources stay in use.
std::optional<cSourceSet> TriggerSources() {
    switch (trigMode) {
        case eTrigMode::edge:
        case eTrigMode::xy:
            return cSourceSet{edgeSrc};
        case eTrigMode::pulseWidth:
            return cSourceSet{glitchSrc};
        case eTrigMode::pattern:
            return patternToSourceSet(patnPattern);
        case eTrigMode::tv:
            return cSourceSet{tvSrc};
        case eTrigMode::nthEdge:
            return cSourceSet{nthEdgeSrc};
        case eTrigMode::edgeTransition:
            return cSourceSet{edgeTransSrc};
        case eTrigMode::runt:
            return cSourceSet{runtSrc};
        case eTrigMode::setupHold:
            return cSourceSet{setupHoldDataSrc, setupHoldClkSrc};
        case eTrigMode::sequence:
            return SequenceSources();
        case eTrigMode::usb:
            return cSourceSet{usbDpSrc, usbDnSrc};
        case eTrigMode::anyEdge:
            return patternToSourceSet(orData);
        case eTrigMode::edgeThenEdge:
            return cSourceSet{delayArmSrc, delayTrigSrc};
        default:
            return {};
    }
}

void EffTrigConfig(cCtrl&) {
    DoDisableSigPath();
    tTrigSetup setup;
    setup.mode = trigMode;
    TakeEdges(setup);
    TakePulses(setup);
    TakePatterns(setup);
    TakeProtocols(setup);
    if (const auto sources = TriggerSources()) SignalSources().trigger.Set(*sources);
    TrigDriver().Apply(setup);
}

}  // namespace

// clang-format off
cMntCtrl trigConfig({
    .group = Group::trig, .index = 80, .name = "trigConfig", .label = "Config Trigger",
    .dependsOn = {&trigMode, &edgeSrc, &edgeSlope, &edgeRandomMode, &glitchSrc, &glitchPolarity, &glitchMode,
                  &glitchMinWidth, &glitchMaxWidth, &glitchRangeMinWidth, &glitchRangeMaxWidth, &nthEdgeSrc,
                  &nthEdgeSlope, &nthEdgeIdleTime, &nthEdgeEdgeNum, &tvSrc, &tvPolarity, &tvStd, &tvMode, &tvLine,
                  &tvGenTime, &tvGenEdge, &tvHorzSyncEnable, &tvHorzSync, &tvRawMode, &patnPattern, &patnQual,
                  &seqPattern1, &seqPattern2, &seqE1Src, &seqE1Slope, &seqE2Src, &seqE2Slope, &seqFind, &seqTrigger,
                  &seqReset, &seqEventCount, &seqTimeout, &usbTrig, &usbBitRate, &usbDpSrc, &usbDnSrc, &edgeTransSrc,
                  &edgeTransSlope, &edgeTransQual, &edgeTransQualTime, &runtSrc, &runtPolarity, &runtQual,
                  &runtQualTime, &setupHoldDataSrc, &setupHoldClkSrc, &setupHoldClkSlope, &setupHoldSetupTime,
                  &setupHoldHoldTime, &delayArmSrc, &delayArmSlope, &delayTrigSrc, &delayTrigSlope, &delayTime,
                  &delayEvents, &orData, &digitalBus1BitState, &digitalBus2BitState},
    .onChange = EffTrigConfig,
});
// clang-format on

}  // namespace orvista::ctrl
