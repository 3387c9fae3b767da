/*
 * Drives a running instrument through the file system of a memory stick and looks at what its file
 * lists, status message and screen make of it. Files and folders are written first, then a path is
 * set or a file opened inside Act, and the message or the stored state is compared. The status
 * message is shared by all steps, so some tests clear it before the step whose message they judge.
 */
#include <doctest/doctest.h>

#include "hardware/screen/display_controller.h"
#include "hardware/screen/screen_snapshot.h"
#include "runtime/file_system.h"
#include "settings/system/system_controls.h"
#include "settings/ui/ui_controls.h"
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
    for (int n = 0; n < list.GetCount(); ++n)
        if (list.GetEntry(n).name == name) return true;
    return false;
}

}  // namespace

TEST_CASE("A memory stick that comes or goes is told, and all file lists show it") {
    tRunningInstrument instrument;
    constexpr std::chrono::seconds soon(3);
    // The order matters: the second pass removes the folder in which the first one has left the
    // file explorer.
    for (const bool comes : {true, false}) {
        comes ? CreateFolder("\\usb2\\") : DeleteDirectoryTree("\\usb2");
        const eMessage message = comes ? eMessage::storageConnected : eMessage::storageRemoved;
        CHECK(Becomes([&] { return GetStatusMsgId() == message; }, soon));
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
    // The explorer stood in the folder that went, so it has fallen back to the first stick.
    CHECK(fileExplorerPath.Get() == "\\usb\\");
}

TEST_CASE("Folders and files of a stick can be chosen whatever letters their names have") {
    tRunningInstrument instrument;
    const std::string folder = "\\usb\\Prüflinge\\";
    CreateFolder(folder);
    REQUIRE(WriteWholeFile(folder + "Größe 1.scp", "x"));
    instrument.Act([&] {
        hooks::clearMessage(MessageType::all, eMessage::none);
        for (cStringCtrl* path : {&saveRecallPath, &fileExplorerPath, &remoteLogFilePath}) {
            path->Set(folder);
            ResolveChanges(false);
            CHECK(path->Get() == folder);
        }
        // The file is the last entry of its folder's list, hence count - 1; the path checked next
        // proves that it was the right one.
        saveRecallSelectFile.Set(GetFileBrowser().list.GetCount() - 1);
        ResolveChanges(false);
        CHECK(GetFileBrowser().SelectedPath() == folder + "Größe 1.scp");
        // The suggested name loses its extension, and "ö" and "ß" become one underscore each,
        // while the space stays.
        CHECK(newFile.Get() == "Gr__e 1");
        CHECK(GetStatusMsgId() == eMessage::none);
    });
}

TEST_CASE("What the explorer can't open it says, and nothing changes") {
    // The first row fails by its name, the others by content that doesn't fit the name, such as a
    // PNG signature in a .scp file.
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
            REQUIRE(WriteWholeFile(path, each.content));
            // Several rows in turn expect fileNotLoaded; without clearing, the message of the row
            // before would pass for the new one.
            hooks::clearMessage(MessageType::all, eMessage::none);
            OpenFileByType(path);
            CHECK(GetStatusMsgId() == each.message);
            CHECK(FileExists(path));
        }
        // The garbled labelList.txt was refused as a whole: no label has changed.
        CHECK(LabelMgr().File() == labels);

        // What came by the web lies in Temp, and has done its work.
        REQUIRE(WriteWholeFile("\\Temp\\LABELLIST.TXT", "MINE\nYOURS\n"));
        OpenFileByType("\\Temp\\LABELLIST.TXT");
        CHECK(GetStatusMsgId() == eMessage::fileLoaded);
        CHECK(LabelMgr().File() == "MINE\nYOURS\n");
        CHECK_FALSE(FileExists("\\Temp\\LABELLIST.TXT"));
    });
}

TEST_CASE("The user's own picture stands on the screen while the instrument starts, until it is removed") {
    constexpr int width = 100, height = 40;
    tRunningInstrument instrument;
    const auto open = [&](const char* path) {
        instrument.Act([&] { OpenFileByType(path); });
        CHECK(GetStatusMsgId() == eMessage::fileLoaded);
    };
    // Red less the mean of green and blue at the middle of the screen: the picture's {250, 5, 5}
    // gives 250 - 5 = 245, any grey gives 0.
    const auto redness = [] {
        DispDvr().ShowSplashScreen();
        cBitmap screen;
        REQUIRE(TakeSnapshot(screen, {}));
        const Rgb middle = screen.GetPixel(kScreenWidth / 2, kScreenHeight / 2);
        return middle.red - (middle.green + middle.blue) / 2;
    };
    cBitmap picture;
    REQUIRE(picture.Create(width, height, 24));
    picture.FillRect({0, width - 1, height - 1, 0}, {0, {250, 5, 5}});
    const auto file = picture.Data();
    // The size is passed along because a bitmap contains zero bytes, which would end a plain C
    // string.
    REQUIRE(WriteWholeFile("\\usb\\splashscreen.bmp", {reinterpret_cast<const char*>(file.data()), file.size()}));
    // An empty file will do here: the name alone asks for the removal.
    REQUIRE(WriteWholeFile("\\usb\\splashscreenremove", ""));
    open("\\usb\\splashscreen.bmp");
    CHECK(redness() > 100);
    open("\\usb\\splashscreenremove");
    CHECK(redness() < 100);
}
