// Memory sticks and network folders that come and go while the instrument runs.
#include <algorithm>
#include <mutex>

#include "runtime/hooks/hooks.h"
#include "runtime/named_timers.h"
#include "runtime/services.h"
#include "runtime/storage_table.h"
#include "settings/system/system_controls.h"

namespace orvista::ctrl {
namespace {

using namespace std::chrono_literals;

// Sorted, without those that are always there.
std::vector<std::string> PresentDevices() {
    std::vector<std::string> names;
    for (const tVolume& volume : listVolumes())
        if (volume.kind == eVolumeKind::usb || volume.kind == eVolumeKind::network)
            names.push_back(getVolumeName(volume.path));
    std::ranges::sort(names);
    return names;
}

struct tKnown {
    std::mutex lock;
    std::vector<std::string> devices;
};
tKnown& Known() {
    static tKnown known;
    return known;
}

void Look() {
    const std::vector<std::string> present = PresentDevices();
    {
        const std::scoped_lock lock(Known().lock);
        if (Known().devices == present) return;
    }
    hooks::postControl(deviceChange, {});
}

// Whether the lists differ.
bool reportDeviceChanges(const std::vector<std::string>& known, const std::vector<std::string>& present, eMessage isNew,
                         eMessage isGone) {
    std::vector<std::string> changed;
    std::ranges::set_symmetric_difference(known, present, std::back_inserter(changed));
    for (const std::string& name : changed) {
        const bool wasThere = std::ranges::binary_search(known, name);
        hooks::showMessage({.id = wasThere ? isGone : isNew, .texts = {"\"" + name + "\""}});
    }
    return !changed.empty();
}

void EffDeviceChange(cCtrl&) {
    const std::vector<std::string> present = PresentDevices();
    const std::scoped_lock lock(Known().lock);
    if (!reportDeviceChanges(Known().devices, present, eMessage::storageConnected, eMessage::storageRemoved)) return;
    Known().devices = present;
    // A folder that has gone is left for another one, and each list shows which devices there are.
    saveRecallPath.Mark(), fileExplorerPath.Mark(), remoteLogFilePath.Mark();
    saveRecallReadDir.Mark(), fileExplorerReadDir.Mark(), remoteLogReadDir.Mark();
}

const cServiceEntry service({.place = eService::spooler,
                             .name = "storage devices",
                             .start =
                                 [](std::string&) {
                                     Known().devices = PresentDevices();
                                     namedTimers().GetOrCreate("sStorageDevices", Look, 1s).Start();
                                     return true;
                                 },
                             .stop = [] { namedTimers().Remove("sStorageDevices"); }});

}  // namespace

// clang-format off
cMntCtrl deviceChange({
    .group = Group::sys, .index = 0, .name = "deviceChange", .label = "device Change",
    .onChange = EffDeviceChange,
});
// clang-format on

}  // namespace orvista::ctrl
