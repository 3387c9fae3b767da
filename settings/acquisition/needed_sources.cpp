// The sources that an acquisition must capture: those on the screen, and what measurements, functions and buses on the
// screen are made of.
#include "hardware/frontend/channel_configuration.h"
#include "hardware/records/signal_path.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/digital/digital_channels.h"
#include "settings/math/math_controls.h"
#include "settings/power/power_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"

namespace orvista::ctrl {

namespace {

cSourceSet SourcesOfFunction(eChanId function) {
    const int unit = IndexInKind(function);
    cSourceSet sources{funcSrc1[unit]};
    if (!funcSrc2[unit].IsEmpty()) sources.Add(funcSrc2[unit].Get());  // empty while the operator takes one source
    if (funcOp[unit] == eFiltType::busState && !funcPlotBusClock[unit].IsEmpty())
        sources.Add(funcPlotBusClock[unit].Get());
    for (const eChanId bus : sources& kDigitalBuses) sources |= BitsOfBus(bus);
    return sources;
}

// A function may compute with another one.
void AddSourcesOfFunctions(cSourceSet& sources) {
    cSourceSet before;
    do {
        before = sources;
        for (const eChanId function : before& kFunctions) sources |= SourcesOfFunction(function);
    } while (!(sources == before));
}

void EffNeededChan(cCtrl&) {
    // Measurements switch their sources on, so these are displayed, too.
    cSourceSet needed = SignalSources().displayed.Get() - kReferences;
    needed |= BitsOfDisplayedBuses();
    if (dvmsState && !dvmSrc.IsEmpty()) needed.Add(dvmSrc.Get());
    // The power at a supply's output is measured, not shown.
    if (pwrState && pwrAnalysisMode == ePwrAnls::efficiency) needed.Add(eChanId::f2);
    AddSourcesOfFunctions(needed);
    if (needed == SignalSources().needed.Get()) return;
    HaltSigPath();
    DvrChanges().acquisition.Mark(eChange::sources);
    SignalSources().needed.Set(needed);
    UpdateAdcModes();
}

}  // namespace

void IniAcqGroup(Group) {
    SignalSources().needed.Set({});
}

// clang-format off
cMntCtrl neededChan({
    .group = Group::acq, .index = 3, .name = "neededChan", .label = "Needed Chan",
    .dependsOn = {&serialDecodeMasterState, &serialDecodeState, &serialDecodeMode, &serialConfigHw,
                  &chanOn, &digitalYScale, &funcOn, &funcOp, &funcSrc1, &funcSrc2, &funcPlotBusClock,
                  &wfmMemMasterState, &wfmMemState, &pwrAnalysisMode, &dvmsState, &dvmSrc, &pwrState},
    .onChange = EffNeededChan,
});
// clang-format on

}  // namespace orvista::ctrl
