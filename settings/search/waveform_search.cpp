// What is searched for in the acquired record, and when it is searched anew.
#include "settings/search/search_controls.h"

#include "analysis/search/waveform_search.h"
#include "controls/engine.h"
#include "hardware/records/analyzer.h"
#include "hardware/records/run_state.h"
#include "hardware/records/signal_path.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/display/display_controls.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/power/power_controls.h"
#include "settings/search/navigation.h"
#include "settings/search/packet_conditions.h"
#include "settings/search/searched_bus.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

namespace {

// The kinds that look at the waveform itself rather than at decoded packets. Besides forming the
// choice of kinds, the set decides which of the two update controls acts.
constexpr cSet<eSearchMode> waveformKinds{eSearchMode::edge, eSearchMode::pulseWidth, eSearchMode::edgeTransition,
                                          eSearchMode::runt};

// Once on is forbidden here, the mode follows to off through its dependency on this control.
void AdjSearchState(cCtrl&) {
    searchState.AllowAll();
    if (timeMode == eTimeMode::xy || pwrState) searchState.Forbid(eState::on);
}

// While the search is off the set has off as its sole member; while it is on, off isn't among the
// kinds. The offered values are then made to match the allowed ones.
void AdjSearchMode(cCtrl&) {
    searchMode.AllowOnly(searchState ? KindsOfSearch() : cSet{eSearchMode::off});
    searchMode.OfferAllowed();
}

// Written by EffSearchMode alone, and kept when the mode changes to off or to a waveform kind.
int searchedBus = 0;

void EffSearchMode(cCtrl&) {
    HaltSigPath();
    // Relies on the serial kinds following one another and standing above all other kinds in the
    // enumeration: serial1 gives bus 0 and serial3 gives bus 2.
    if (searchMode >= eSearchMode::serial1) searchedBus = int(searchMode.Get()) - int(eSearchMode::serial1);
}

// Shared by the sources of all four waveform kinds. The cast holds for channel controls, so it
// mustn't be given to a control of another type.
void AdjSearchWfmSrc(cCtrl& control) {
    auto& source = static_cast<cEnumCtrl<eChanId>&>(control);
    cSourceSet on;
    // Goes through the offered channels, not the allowed ones, or a channel once dropped for being
    // off could not return when it is turned on again.
    for (const eChanId channel : source.Offered())
        if (IsSourceOn(channel)) on.Add(channel);
    // May be empty when no analog channel is on; the source controls are declared to bear that.
    source.AllowOnly(on);
}

// Gathers the controls of the present kind into one description. It is used both to decide whether
// the search is active and to configure it, so the two can't disagree about the source.
tWaveSearch WantedSearch() {
    switch (searchMode) {
        case eSearchMode::edge:
            return {.kind = searchMode, .source = searchWfmEdgeSrc, .slope = searchWfmEdgeSlope};
        case eSearchMode::pulseWidth:
            // The bounds cross over: the maximum width is the bound for lessThan and the minimum
            // width the one for greaterThan. The range has two widths of its own.
            return {.kind = searchMode,
                    .source = searchWfmGlitchSrc,
                    .slope = searchWfmGlitchPolarity,
                    .qualifier = searchWfmGlitchMode,
                    .lessThan = searchWfmGlitchMaxWidth,
                    .greaterThan = searchWfmGlitchMinWidth,
                    .rangeMin = searchWfmGlitchRangeMinWidth,
                    .rangeMax = searchWfmGlitchRangeMaxWidth};
        case eSearchMode::edgeTransition:
            // A single time control fills both bounds, and the qualifier tells which of them
            // counts.
            return {.kind = searchMode,
                    .source = searchWfmEdgeTransSrc,
                    .slope = searchWfmEdgeTransSlope,
                    .qualifier = searchWfmEdgeTransQual,
                    .lessThan = searchWfmEdgeTransQualTime,
                    .greaterThan = searchWfmEdgeTransQualTime};
        case eSearchMode::runt:
            return {.kind = searchMode,
                    .source = searchWfmRuntSrc,
                    .slope = searchWfmRuntPolarity,
                    .qualifier = searchWfmRuntQual,
                    .lessThan = searchWfmRuntQualTime,
                    .greaterThan = searchWfmRuntQualTime};
        // These have no waveform to look at and get a default description. A new waveform kind
        // needs a case above, or it would end up without its settings.
        case eSearchMode::off:
        case eSearchMode::serial1:
        case eSearchMode::serial2:
        case eSearchMode::serial3:
        case eSearchMode::serial4:
            break;
    }
    return {};
}

bool IsBusShown() {
    // Negative for off and the waveform kinds, which the next line turns into false.
    const int bus = int(searchMode.Get()) - int(eSearchMode::serial1);
    // The lister counts buses from 1 and the search from 0: serial2 is bus 1 and needs the lister
    // at value 2, or at all.
    return bus >= 0 && (listerDisplay == eListerDisp::all || int(listerDisplay.Get()) == bus + 1);
}

// A packet search counts as active only while its bus is in the lister; a waveform search needs a
// source. One state is left allowed, so the control can't be set against this.
void AdjSearchActive(cCtrl&) {
    const bool active = WantedSearch().source != eChanId::none || IsBusShown();
    searchActive.AllowOnly({active ? eState::on : eState::off});
}

void EffSearchActive(cCtrl&) {
    // During a recall the navigation mode is left alone, so that this side effect doesn't override
    // what is being recalled.
    if (!CtrlSys().recalling) SyncNavigateMode(eNavigateMode::search, bool(searchActive));
}

void EffSearchConfig(cCtrl&) {
    HaltSigPath();
    // Both searches are configured every time, whichever kind is chosen, so that settings of an
    // earlier kind don't linger in the other one.
    SetWaveSearch(WantedSearch());
    // An empty packet search is handed over unless a bus is being searched and is shown in the
    // lister. The comparison relies again on the serial kinds being the highest.
    SetPacketSearch(searchActive && searchMode >= eSearchMode::serial1 ? PacketsOn(SearchedBus()) : tPacketSearch{});
}

// Returns early for serial kinds, which have their own update. Otherwise the signal path is halted
// before the analysis is requested and the search is started anew.
void EffSearchWfmUpdate(cCtrl&) {
    if (!searchActive || !waveformKinds.IsMember(searchMode)) return;
    HaltSigPath();
    Analyzer().RequestAnalysis();
    SearchAgain();
}

// The counterpart of EffSearchWfmUpdate. A change of searchConfig reaches both, and the opposite
// tests of the kind let at most one of them go on.
void EffSearchSerialUpdate(cCtrl&) {
    if (!searchActive || waveformKinds.IsMember(searchMode)) return;
    HaltSigPath();
    Analyzer().RequestAnalysis();
    SearchAgain();
}

}  // namespace

// Off isn't included; AdjSearchMode adds that case itself when the search is switched off.
cSet<eSearchMode> KindsOfSearch() {
    cSet<eSearchMode> kinds;
    if (PlatformProfile().waveformSearch) kinds = waveformKinds;
    // Two buses give serial1 and serial2. The count in the profile mustn't exceed the serial kinds
    // of the enumeration, as the number is converted unchecked.
    for (int bus = 0; bus < PlatformProfile().serialBuses; ++bus)
        kinds.Add(eSearchMode{int(eSearchMode::serial1) + bus});
    return kinds;
}

// Gives the remembered bus rather than deriving it from the mode, so callers get a usable index
// during a waveform search too.
int SearchedBus() {
    return searchedBus;
}

// clang-format off
cEnumCtrl<eState> searchState({
    .group = Group::search, .index = 0, .name = "searchState", .label = "Search State",
    .dependsOn = {&timeMode, &pwrState},
    .adjustLimits = AdjSearchState,
});
// Starts as off, the one value allowed until searchState is on.
cEnumCtrl<eSearchMode> searchMode({
    .group = Group::search, .index = 1, .name = "searchMode", .label = "Search Mode", .initial = eSearchMode::off,
    .dependsOn = {&searchState},
    .adjustLimits = AdjSearchMode, .onChange = EffSearchMode,
});
// Depends on chanOn, so turning a channel on or off updates the allowed sources. An empty choice
// is legal and is kept, which leaves an edge search without a source and thus inactive.
cEnumCtrl<eChanId> searchWfmEdgeSrc({
    .group = Group::search, .index = 44, .name = "searchWfmEdgeSrc", .label = "Edge Source", .initial = eChanId::ch1,
    .allowed = kAnalogSources, .mayBeEmpty = true, .keepsEmpty = true,
    .dependsOn = {&chanOn},
    .adjustLimits = AdjSearchWfmSrc,
});
// Takes either slope, unlike the edge transition search, which needs one direction.
cEnumCtrl<eSlope> searchWfmEdgeSlope({
    .group = Group::search, .index = 45, .name = "searchWfmEdgeSlope", .label = "Edge Slope",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive, eSlope::either},
});
cEnumCtrl<eChanId> searchWfmGlitchSrc({
    .group = Group::search, .index = 46, .name = "searchWfmGlitchSrc", .label = "Glitch Source",
    .initial = eChanId::ch1, .allowed = kAnalogSources, .mayBeEmpty = true, .keepsEmpty = true,
    .dependsOn = {&chanOn},
    .adjustLimits = AdjSearchWfmSrc,
});
cEnumCtrl<eSlope> searchWfmGlitchPolarity({
    .group = Group::search, .index = 47, .name = "searchWfmGlitchPolarity", .label = "Glitch Polarity",
    .initial = eSlope::positive, .values = polarityValues, .allowed = {eSlope::negative, eSlope::positive},
});
// Decides which of the four width controls below applies: one for lessThan, another for
// greaterThan, and a pair for inRange.
cEnumCtrl<eTimeQual> searchWfmGlitchMode({
    .group = Group::search, .index = 48, .name = "searchWfmGlitchMode", .label = "Glitch Mode",
    .initial = eTimeQual::lessThan, .allowed = {eTimeQual::lessThan, eTimeQual::greaterThan, eTimeQual::inRange},
});
// The bound for greaterThan. It isn't tied to searchWfmGlitchMaxWidth, since the two are never in
// force together.
cF64Ctrl searchWfmGlitchMinWidth({
    .group = Group::search, .index = 49, .name = "searchWfmGlitchMinWidth", .label = "Glitch Min Width",
    .initial = 20e-9, .limits = {2e-9, 10, 1e-9}, .digits = 15, .format = seconds,
    .dependsOn = {&searchWfmGlitchSrc},
});
cF64Ctrl searchWfmGlitchMaxWidth({
    .group = Group::search, .index = 50, .name = "searchWfmGlitchMaxWidth", .label = "Glitch Max Width",
    .initial = 30e-9, .limits = {2e-9, 10, 1e-9}, .digits = 15, .format = seconds,
    .dependsOn = {&searchWfmGlitchSrc},
});
// Tied to the upper end through below, as that one is tied back through above, so the range can't
// turn inside out. Its limits are coarser than those of the single widths: from 10 ns in steps of
// 5 ns, not from 2 ns in steps of 1 ns.
cF64Ctrl searchWfmGlitchRangeMinWidth({
    .group = Group::search, .index = 51, .name = "searchWfmGlitchRangeMinWidth", .label = "Glitch Range Min Width",
    .initial = 20e-9, .limits = {10e-9, 10, 5e-9}, .digits = 15, .format = seconds, .stepping = eStepping::digits,
    .below = &searchWfmGlitchRangeMaxWidth,
});
cF64Ctrl searchWfmGlitchRangeMaxWidth({
    .group = Group::search, .index = 52, .name = "searchWfmGlitchRangeMaxWidth", .label = "Glitch Range Max Width",
    .initial = 30e-9, .limits = {10e-9, 10, 5e-9}, .digits = 15, .format = seconds, .stepping = eStepping::digits,
    .above = &searchWfmGlitchRangeMinWidth,
});
cEnumCtrl<eChanId> searchWfmEdgeTransSrc({
    .group = Group::search, .index = 53, .name = "searchWfmEdgeTransSrc", .label = "Edge Transition Source",
    .initial = eChanId::ch1, .allowed = kAnalogSources, .mayBeEmpty = true, .keepsEmpty = true,
    .dependsOn = {&chanOn},
    .adjustLimits = AdjSearchWfmSrc,
});
cEnumCtrl<eSlope> searchWfmEdgeTransSlope({
    .group = Group::search, .index = 54, .name = "searchWfmEdgeTransSlope", .label = "Edge Transition Slope",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive},
});
cEnumCtrl<eTimeQual> searchWfmEdgeTransQual({
    .group = Group::search, .index = 55, .name = "searchWfmEdgeTransQual", .label = "Edge Transition Qualifier",
    .initial = eTimeQual::lessThan, .allowed = {eTimeQual::lessThan, eTimeQual::greaterThan},
});
// Kept when the qualifier changes, as both qualifiers share it: 20 ns as an upper bound becomes 20
// ns as a lower one.
cF64Ctrl searchWfmEdgeTransQualTime({
    .group = Group::search, .index = 56, .name = "searchWfmEdgeTransQualTime", .label = "Edge Transition Time",
    .initial = 20e-9, .limits = {2e-9, 10, 1e-9}, .digits = 15, .format = seconds,
});
cEnumCtrl<eChanId> searchWfmRuntSrc({
    .group = Group::search, .index = 57, .name = "searchWfmRuntSrc", .label = "Runt Source", .initial = eChanId::ch1,
    .allowed = kAnalogSources, .mayBeEmpty = true, .keepsEmpty = true,
    .dependsOn = {&chanOn},
    .adjustLimits = AdjSearchWfmSrc,
});
cEnumCtrl<eSlope> searchWfmRuntPolarity({
    .group = Group::search, .index = 58, .name = "searchWfmRuntPolarity", .label = "Runt Polarity",
    .initial = eSlope::positive, .values = polarityValues,
    .allowed = {eSlope::negative, eSlope::positive, eSlope::either},
});
// The one waveform qualifier that may be none, which is also where it starts.
cEnumCtrl<eTimeQual> searchWfmRuntQual({
    .group = Group::search, .index = 59, .name = "searchWfmRuntQual", .label = "Runt Qualifier",
    .initial = eTimeQual::none, .allowed = {eTimeQual::none, eTimeQual::lessThan, eTimeQual::greaterThan},
});
cF64Ctrl searchWfmRuntQualTime({
    .group = Group::search, .index = 60, .name = "searchWfmRuntQualTime", .label = "Runt Time", .initial = 20e-9,
    .limits = {2e-9, 10, 1e-9}, .digits = 15, .format = seconds,
});
// The dependencies are what AdjSearchActive reads: the mode, the lister and the source of each
// waveform kind. A new kind with a source of its own has to be added, or the state would go stale
// when that source changes.
cEnumCtrl<eState> searchActive({
    .group = Group::search, .index = 61, .name = "searchActive", .label = "Search Active", .attributes = adjustOnly,
    .dependsOn = {&searchMode, &listerDisplay, &searchWfmEdgeSrc, &searchWfmGlitchSrc, &searchWfmEdgeTransSrc,
                  &searchWfmRuntSrc},
    .adjustLimits = AdjSearchActive, .onChange = EffSearchActive,
});
// The list has to name every setting that goes into WantedSearch or the packet conditions,
// including the number bases and the decoding modes of the buses. One left out could be changed
// without the searches hearing of it, and since both updates hang on this control, no new search
// would follow either.
cMntCtrl searchConfig({
    .group = Group::search, .index = 62, .name = "searchConfig", .label = "Config Search",
    .dependsOn = {&serialDecodeMode, &i2cDecodeAddrMode, &uartBase, &searchI2sTrigWordSize, &i2sDecodeBase,
                  &m1553Base, &searchMode, &searchUartMode, &searchUartDataQual, &searchUartData, &searchSpiWordCnt,
                  &searchSpiBitData, &searchSpiMode, &searchI2cMode, &searchI2cAddr, &searchI2cDataQual,
                  &searchI2cData, &searchI2cData2, &searchCanMode, &searchCanSelToDef, &searchCanAddrMode,
                  &searchCanAddrLength, &searchCanAddr, &searchCanDataLength, &searchCanData, &searchLinMode,
                  &searchLinFrameId, &searchLinDataLength, &searchLinData, &searchI2sAudioChan, &searchI2sMode,
                  &searchI2sBase, &searchI2sData, &searchI2sRangeMin, &searchI2sRangeMax, &searchI2sBitsDefine,
                  &searchM1553Mode, &searchM1553Rta, &searchM1553Data, &searchFrayMode, &searchFrayFrameId,
                  &searchFrayCycNum, &searchFrayDataLength, &searchFrayData, &searchA429Mode, &searchA429Label,
                  &searchA429Data, &searchA429Sdi, &searchA429Ssm, &searchWfmEdgeSrc, &searchWfmEdgeSlope,
                  &searchWfmGlitchSrc, &searchWfmGlitchPolarity, &searchWfmGlitchMode, &searchWfmGlitchMinWidth,
                  &searchWfmGlitchMaxWidth, &searchWfmGlitchRangeMinWidth, &searchWfmGlitchRangeMaxWidth,
                  &searchWfmEdgeTransSrc, &searchWfmEdgeTransSlope, &searchWfmEdgeTransQual,
                  &searchWfmEdgeTransQualTime, &searchWfmRuntSrc, &searchWfmRuntPolarity, &searchWfmRuntQual,
                  &searchWfmRuntQualTime, &a429Format, &a429Base, &searchActive, &listerDisplay},
    .onChange = EffSearchConfig,
});
// Besides new settings, another segment, a change of run mode or moved measurement thresholds call
// for a new waveform search, as each can change what is found in the record.
cMntCtrl searchWfmUpdate({
    .group = Group::search, .index = 63, .name = "searchWfmUpdate", .label = "Update Wfm Search",
    .dependsOn = {&searchConfig, &indexSegment, &runMode, &measDefUpdateThresholds},
    .onChange = EffSearchWfmUpdate,
});
// Follows serialConfig instead of the segment and the thresholds, so a change to how the buses are
// decoded leads to a new packet search.
cMntCtrl searchSerialUpdate({
    .group = Group::search, .index = 64, .name = "searchSerialUpdate", .label = "Update Serial Search",
    .dependsOn = {&searchConfig, &runMode, &serialConfig},
    .onChange = EffSearchSerialUpdate,
});
// clang-format on

}  // namespace orvista::ctrl
