// Memory sticks, network folders and printers that come and go while the instrument runs.
#include <algorithm>
#include <mutex>
#include <utility>

#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"
#include "runtime/services.h"
#include "runtime/storage_table.h"
#include "runtime/timer.h"
#include "settings/system/system_controls.h"
#include "storage/printing/printers.h"
#include "storage/requests/print_request.h"

namespace orvista::ctrl {
namespace {

using namespace std::chrono_literals;

// By their names, sorted; without those that are always there.
struct tDevices {
    std::vector<std::string> storage, printers;
    bool operator==(const tDevices&) const = default;
};
tDevices PresentDevices() {
    tDevices present{.storage = {}, .printers = UsbPrinters()};
    for (const tVolume& volume : ListVolumes())
        if (volume.kind == eVolumeKind::usb || volume.kind == eVolumeKind::network)
            present.storage.push_back(GetVolumeName(volume.path));
    std::ranges::sort(present.storage);
    return present;
}

struct tKnown {
    std::mutex lock;
    tDevices devices;
};
tKnown& Known() {
    static tKnown known;
    return known;
}

void Look() {
    const tDevices present = PresentDevices();
    std::vector<std::string> added;
    {
        const std::scoped_lock lock(Known().lock);
        if (Known().devices == present) return;
        std::ranges::set_difference(present.storage, Known().devices.storage, std::back_inserter(added));
    }
    hooks::postControl(deviceChange, {});
    // Who pulls a stick out while it is written takes a part of a file along.
    for (const std::string& name : added) RemoveUnfinishedFiles("\\" + name);
}

// Whether the lists differ.
bool ReportDeviceChanges(const std::vector<std::string>& known, const std::vector<std::string>& present, eMessage isNew,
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
    const tDevices present = PresentDevices();
    const std::scoped_lock lock(Known().lock);
    const tDevices known = std::exchange(Known().devices, present);
    if (ReportDeviceChanges(known.printers, present.printers, eMessage::printerConnected, eMessage::printerRemoved))
        ChooseUsablePrinter();
    if (!ReportDeviceChanges(known.storage, present.storage, eMessage::storageConnected, eMessage::storageRemoved))
        return;
    // A folder that has gone is left for another one, and each list shows which devices there are.
    saveRecallPath.Mark(), fileExplorerPath.Mark(), remoteLogFilePath.Mark();
    saveRecallReadDir.Mark(), fileExplorerReadDir.Mark(), remoteLogReadDir.Mark();
}

Os::cTimer timer("sStorageDevices", 1s, Look);

const cServiceEntry service({.place = eService::spooler,
                             .name = "storage devices",
                             .start =
                                 [](std::string&) {
                                     Known().devices = PresentDevices();
                                     timer.Start();
                                     return true;
                                 },
                             .stop = [] { timer.End(); }});

}  // namespace

// clang-format off
cMntCtrl deviceChange({
    .group = Group::sys, .index = 0, .name = "deviceChange", .label = "device Change",
    .onChange = EffDeviceChange,
});
// clang-format on

}  // namespace orvista::ctrl
