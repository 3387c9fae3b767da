// Which settings only one build of the software has. In the other one they are as those of an absent group.
#include "settings/builds.h"

#include "runtime/build_variant.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/current_probe_controls.h"
#include "settings/demo/demo_controls.h"
#include "settings/lan/lan_controls.h"
#include "settings/marker/marker_controls.h"
#include "settings/power/power_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/system/system_controls.h"
#include "settings/ui/ui_controls.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

namespace {

// An entry names either a single setting or a whole family, such as chanRSense with one member per
// channel. A setting that both builds have belongs in neither list.
const std::initializer_list<Parent> ofTheCurrentBuild = {
    &chanProbeFindSignal,
    &chanTesselZoomIn,
    &chanTesselClampState,
    &chanRSenseModule,
    &chanPClampVolt,
    &chanNClampVolt,
    &chanRSense,
    &tesselProbeA1Src,
    &tesselProbeA2Src,
    &tesselProbeB1Src,
    &tesselProbeB2Src,
    &tesselProbeConfigPrompt,
    &demoSetupWgenStart,
    &demoSetupWgenNext,
    &demoSetupWgenStop,
    &demoWgenAutoDemo,
    &ip_publish,
    &markerDfltLocation,
    &pwrEffIo,
    &pwrWgenImp,
    &pwrWgenAmp,
    &userIdnString,
    &remoteLogState,
    &remoteLogDest,
    &remoteLogScreenDisp,
    &remoteLogFileType,
    &remoteLogReadDir,
    &remoteLogSelectFile,
    &remoteLogFilePath,
    &remoteLogFileName,
    &remoteLogWriteMode,
    &remoteLogPublish,
    &remoteLogTransparent,
    &wgenModAmFreqVern,
    &wgenModFmFreqVern,
    &wgenModFmDevVern,
    &wgenModFskHopFreqVern,
    &wgenModFskRateVern,
    &arbSaveInternalMem,
};
const std::initializer_list<Parent> ofTheEarlierBuild = {&tcpKeepAlive, &tcpKeepAliveTime, &lanDevSettingsId,
                                                         &mdnsHostname};

}  // namespace

// Collects what this build must do without. StartCatalogue calls it once the engine has started
// and leaves out each setting that it returns. The pointers lead to global settings, so the caller
// owns nothing.
std::vector<cCtrl*> SettingsOfOtherBuild() {
    std::vector<cCtrl*> settings;
    // The choice is crossed on purpose: a build with the later settings gets the list of the
    // earlier build, and the other way round. Swapped, each build would lose its own settings.
    for (const Parent& each : BuildVariant().hasLaterSettings ? ofTheEarlierBuild : ofTheCurrentBuild) {
        if (each.control) settings.push_back(each.control);
        // A family is spread into its members, one pointer for each unit; for an entry without a
        // family the test ends the loop before Size() is called.
        for (int unit = 0; each.family && unit < each.family->Size(); ++unit)
            settings.push_back(&each.family->Member(unit));
    }
    return settings;
}

}  // namespace orvista::ctrl
