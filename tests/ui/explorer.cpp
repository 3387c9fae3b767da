#include <doctest/doctest.h>

#include "runtime/file_system.h"
#include "settings/system/system_controls.h"
#include "storage/label_list.h"
#include "storage/requests/file_browser.h"
#include "storage/requests/open_file.h"
#include "tests/ui/running_instrument.h"
#include "ui/status/status_area.h"

using namespace orvista;
using namespace orvista::ctrl;

namespace {

bool IsListed(const cCtrl& browser, const std::string& name) {
    const cFsDirList& list = GetFileBrowser(browser).list;
    for (int n = 0; n < list.getCount(); ++n)
        if (list.getEntry(n).name == name) return true;
    return false;
}

}  // namespace

TEST_CASE("A memory stick that comes or goes is told, and all file lists show it") {
    tRunningInstrument instrument;
    constexpr std::chrono::seconds soon(3);
    for (const bool comes : {true, false}) {
        comes ? createFolder("\\usb2\\") : deleteDirectoryTree("\\usb2");
        const eMessage message = comes ? eMessage::storageConnected : eMessage::storageRemoved;
        CHECK(Becomes([&] { return getStatusMsgId() == message; }, soon));
        instrument.Act([&] {
            for (const cCtrl* browser : {&saveRecallPath, &fileExplorerPath, &remoteLogFilePath})
                CHECK(IsListed(*browser, "\\usb2\\") == comes);
        });
        if (!comes) continue;
        instrument.Act([] {  // this folder will go
            fileExplorerPath.Set("\\usb2\\");
            ResolveChanges(false);
            CHECK(fileExplorerPath.Get() == "\\usb2\\");
        });
    }
    CHECK(fileExplorerPath.Get() == "\\usb\\");
}

TEST_CASE("What the explorer can't open it says, and nothing changes") {
    const struct {
        const char* name;
        std::string content;
        eMessage message;
    } cases[] = {
        {"notes.doc", "text", eMessage::unknownFileType},
        {"picture.scp", "\x89PNG\r\n\x1a\n", eMessage::fileDamaged},
        {"labelList.txt", "\x01\xFF\x80zzz", eMessage::fileNotLoaded},
        {"splashscreen.png", "\x89PNG\r\n\x1a\nIHDR", eMessage::fileNotLoaded},
        {"SPLASHSCREEN.BMP", "BM", eMessage::fileNotLoaded},
        {"K7736R.bin", "", eMessage::fileNotLoaded},
        {"empty.gpb", "\n\r\n", eMessage::fileNotLoaded},
    };
    tRunningInstrument instrument;
    instrument.Act([&] {
        const std::string labels = LabelMgr().File();
        for (const auto& each : cases) {
            CAPTURE(each.name);
            const std::string path = std::string("\\usb\\") + each.name;
            REQUIRE(writeWholeFile(path, each.content));
            hooks::clearMessage(MessageType::all, eMessage::none);
            openFileByType(path);
            CHECK(getStatusMsgId() == each.message);
            CHECK(fileExists(path));
        }
        CHECK(LabelMgr().File() == labels);

        // What came by the web lies in Temp, and has done its work.
        REQUIRE(writeWholeFile("\\Temp\\LABELLIST.TXT", "MINE\nYOURS\n"));
        openFileByType("\\Temp\\LABELLIST.TXT");
        CHECK(getStatusMsgId() == eMessage::fileLoaded);
        CHECK(LabelMgr().File() == "MINE\nYOURS\n");
        CHECK_FALSE(fileExists("\\Temp\\LABELLIST.TXT"));
    });
}
