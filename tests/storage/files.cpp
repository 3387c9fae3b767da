/*
 * Saves files from a running instrument into a folder that plays the USB stick, and checks
 * messages, names, contents and the number of files. The fixture stops the instrument with a trace
 * on the screen and collects the messages it shows. Settings are changed inside Act and take
 * effect with a resolve; the saving itself is done by a spooler, so a test must wait until that is
 * idle before it looks at the files. Failures come from a size limit on files, a cancel, bad names
 * or a removed folder.
 */
#include <sys/resource.h>

#include <csignal>
#include <filesystem>
#include <mutex>

#include <doctest/doctest.h>

#include "hardware/records/waveform_buffers.h"
#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"
#include "runtime/path_names.h"
#include "settings/channel/channel_controls.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "storage/requests/file_browser.h"
#include "storage/requests/save_and_recall.h"
#include "tests/ui/running_instrument.h"

using namespace orvista;

namespace {

constexpr std::uintmax_t noLimit = RLIM_INFINITY;

// Files of this program can't grow beyond that: as on a full medium.
void LimitFiles(std::uintmax_t bytes) {
    // Without this the signal would end the whole test program; ignored, it lets the write fail
    // with an error that the save can report.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit limit;
    // Only the soft limit is changed. The hard one is read and kept, since an ordinary process
    // that lowers it can't raise it again, and the limit has to be lifted after each case.
    getrlimit(RLIMIT_FSIZE, &limit);
    limit.rlim_cur = std::min<std::uintmax_t>(bytes, limit.rlim_max);
    setrlimit(RLIMIT_FSIZE, &limit);
}

struct tSavingInstrument : tRunningInstrument {
    // Guards the messages where the hook adds one and where Save reads the last.
    std::mutex lock;
    std::vector<eMessage> messages;

    tSavingInstrument() {
        std::filesystem::create_directory(board.root / "usb");
        hooks::showMessage = [this](const tMessage& message) {
            const std::scoped_lock guard(lock);
            messages.push_back(message.id);
        };
        // Stopping earlier could leave no trace to save.
        REQUIRE(Becomes([] { return GetSigWaveBuffer(eChanId::ch1, eWaveType::screenMain)->HasSamples(); }));
        Act([] {
            ctrl::saveRecallPath.Set("\\usb\\");
            ctrl::runMode.Set(eRunMode::stopped);
            // Names are then used as given, which lets a test replace a file on purpose.
            ctrl::autoIncrement.Set(eState::off);
            ctrl::ResolveChanges(false);
        });
    }
    // Limit and hook belong to the whole process and would outlive the fixture, even when a failed
    // REQUIRE leaves a test early. The old hook also holds a pointer to this object.
    ~tSavingInstrument() {
        LimitFiles(noLimit);
        hooks::showMessage = [](const tMessage&) {};
    }
    // As the panel saves it. The last message that was shown meanwhile, or none.
    eMessage Save(eSaveFormatId format, const std::string& name, bool cancelled = false) {
        messages.clear();
        Act([&] {
            ctrl::saveFormat.Set(format);
            ctrl::newFile.Set(name);
            ctrl::dataLengthMax.Set(eState::on);
            ctrl::ResolveChanges(false);
            // Format and name are resolved before the request goes out. A cancel follows within
            // the same Act and gets a resolve of its own.
            SendSaveRequest();
            if (cancelled) ctrl::printCancel.Set();
            ctrl::ResolveChanges(false);
        });
        // Until the spooler is idle, neither the files nor the list of messages is final.
        REQUIRE(Becomes([] { return !IsSpoolerBusy(); }));
        const std::scoped_lock guard(lock);
        return messages.empty() ? eMessage::none : messages.back();
    }
    // Counts every entry of the folder, so a leftover partial file shows up too.
    std::size_t Files() const {
        const std::filesystem::directory_iterator files(board.root / "usb");
        return static_cast<std::size_t>(std::distance(begin(files), end(files)));
    }
};

}  // namespace

TEST_CASE("a save that fails tells why and leaves the file as it was") {
    tSavingInstrument instrument;
    // The file with _1 is there because asciiXy adds a channel number to the name: "kept" is
    // written as kept_1.csv.
    REQUIRE(WriteWholeFile("\\usb\\kept.csv", "old"));
    REQUIRE(WriteWholeFile("\\usb\\kept_1.csv", "old"));
    REQUIRE(WriteWholeFile("\\usb\\kept.png", "old"));
    using enum eSaveFormatId;
    const struct {
        eSaveFormatId format;
        const char* name;
        eMessage message;
        std::uintmax_t space = noLimit;
        bool cancelled = false;
    } cases[] = {
        {csv, "kept", eMessage::storageFails, 100'000}, {asciiXy, "kept", eMessage::storageFails, 100'000},
        {png, "kept", eMessage::storageFails, 1000},    {asciiXy, "kept", eMessage::canceled, noLimit, true},
        {csv, "a:b", eMessage::invalidFileName},        {png, "none\\kept", eMessage::invalidFileName},
    };
    for (const auto& c : cases) {
        CAPTURE(c.name);
        CAPTURE(int(c.format));
        // The limit holds for the save alone; it is lifted again before the files are checked.
        LimitFiles(c.space);
        CHECK(instrument.Save(c.format, c.name, c.cancelled) == c.message);
        LimitFiles(noLimit);
        // Three as before: a failed save has neither removed a file nor left a new one behind.
        CHECK(instrument.Files() == 3);
        for (const char* kept : {"\\usb\\kept.csv", "\\usb\\kept_1.csv", "\\usb\\kept.png"})
            CHECK(ReadWholeFile(kept) == "old");
    }
    CHECK(instrument.Save(png, "kept") == eMessage::none);
    // Larger than the 1000 bytes granted above, so that case did run into its limit.
    CHECK(GetFileSize("\\usb\\kept.png") > 1000);
    // This comes last, since nothing can be saved once the folder is gone.
    std::filesystem::remove_all(instrument.board.root / "usb");
    CHECK(instrument.Save(png, "kept") == eMessage::noStorageDevice);
}

TEST_CASE("a person saves the trace that is there, a program what the last order has brought") {
    tSavingInstrument instrument;
    instrument.board.Run("input ch1 dc offset=2");  // no trigger comes any more
    // A constant voltage gives no edge, so in normal sweep the single run waits in vain and is
    // stopped without a new record. The resolve in between is needed for the run to start at all;
    // otherwise only the stop would be seen.
    instrument.Act([] {
        ctrl::trigSweepMode.Set(eTrigSweepMode::normal);
        ctrl::runMode.Set(eRunMode::single);
        ctrl::ResolveChanges(false);
        ctrl::runMode.Set(eRunMode::stopped);
        ctrl::ResolveChanges(false);
    });
    CHECK(instrument.Save(eSaveFormatId::csv, "seen") == eMessage::none);
    CHECK(instrument.Files() == 1);
    instrument.Act([] {
        // The old trace is still on the screen, yet a program asked for the result of its last
        // order, and that has brought none.
        CHECK(SaveFile("\\usb\\asked.csv", eWaitForFile::yes) == eJobResult::failed);
        ctrl::ResolveChanges(false);
    });
    CHECK(instrument.messages == std::vector{eMessage::noData});
    CHECK(instrument.Files() == 1);
}

TEST_CASE("what is told as saved are the files that are there") {
    tSavingInstrument instrument;
    std::string told;
    // The hook refers to a local variable, so it is replaced before the test ends.
    hooks::endProgress = [&told](const tMessage& message) { told = message.texts[0]; };
    // The comma makes the save run first, and Save waits for the spooler; what is returned is the
    // text told by then.
    const auto save = [&](eSaveFormatId format) { return instrument.Save(format, "new"), told; };
    CHECK(save(eSaveFormatId::png) == "new.png");
    CHECK(save(eSaveFormatId::asciiXy) == "new_1.csv");
    instrument.Act([] {
        // Units count from zero, so these are the second and third channel, and three files
        // follow. A list that long names only its first and last file.
        for (const int unit : {1, 2}) ctrl::chanOn[unit].Set(eState::on);
        ctrl::runMode.Set(eRunMode::running);
        ctrl::ResolveChanges(false);
    });
    REQUIRE(Becomes([] { return GetSigWaveBuffer(eChanId::ch3, eWaveType::screenMain)->HasSamples(); }));
    CHECK(save(eSaveFormatId::asciiXy) == "new_1.csv, ..., new_3.csv");
    hooks::endProgress = [](const tMessage&) {};
}

TEST_CASE("pictures that the instrument takes by itself keep their format, and each gets a new file") {
    tSavingInstrument instrument;  // without automatic numbers
    // This sets the picture format. The setup saves in the loop change the save format, but the
    // pictures must stay bitmaps.
    instrument.Save(eSaveFormatId::bitmap24, "fail");
    for (int i = 0; i < 2; ++i) {
        instrument.Save(eSaveFormatId::setup, "fail");
        instrument.Act([] { CHECK((CanSavePicture() && SavePicture())); });
        REQUIRE(Becomes([] { return !IsSpoolerBusy(); }));
    }
    for (const char* file : {"fail.bmp", "fail1.bmp", "fail2.bmp", "fail.scp"})
        CHECK(GetFileSize(std::string("\\usb\\") + file) > 100);
    // One bitmap saved by hand, two pictures with numbers, and a single setup, which the second
    // round has replaced.
    CHECK(instrument.Files() == 4);
}

TEST_CASE("a file lies in the folder that somebody has chosen for it, or the save says why not") {
    tSavingInstrument instrument;
    using enum eSaveFormatId;
    // Without a format the choice holds for every kind of file; with one, the others may still go
    // elsewhere, as the csv does below.
    const auto choose = [&](const std::string& folder, std::optional<eSaveFormatId> only = {}) {
        instrument.Act([&] { CHECK(ChooseFolder(folder, only)); });
    };
    choose("\\Temp\\", png);  // on the panel
    CHECK(instrument.Save(png, "new") == eMessage::notInThisFolder);
    CHECK(instrument.Files() == 0);
    CHECK(instrument.Save(csv, "new") == eMessage::none);
    CHECK(instrument.Files() == 1);
    choose(std::string(setupsFolder));  // by a program
    for (const eSaveFormatId format : {png, csv, setup})
        CHECK(instrument.Save(format, "other") == eMessage::notInThisFolder);
    // Only a setup with a name of the instrument's own pattern belongs in that folder.
    CHECK(instrument.Save(setup, "setup_7") == eMessage::fileSaved);
    CHECK(GetFileSize(MakeSetupPath(7)) > 0);
    // A refused folder leaves the earlier choice in force, as the next save shows.
    instrument.Act([] { CHECK_FALSE(ChooseFolder("\\Secure\\")); });
    CHECK(instrument.Save(png, "other") == eMessage::notInThisFolder);
    instrument.Act([] { CHECK(SavePicture()); });  // nobody has sent it
    REQUIRE(Becomes([] { return !IsSpoolerBusy(); }));
    CHECK(instrument.Files() == 2);
}

TEST_CASE("a chosen file stays chosen when others come and go") {
    tSavingInstrument instrument;
    // The control holds an index into the list, not a name. When a new file shifts the entries,
    // the index has to move along.
    const auto chosen = [] { return GetFileBrowser().list.GetEntry(ctrl::saveRecallSelectFile).name; };
    instrument.Save(eSaveFormatId::setup, "middle");
    instrument.Act([] {
        const cFsDirList& list = GetFileBrowser().list;
        for (int n = 0; n < list.GetCount(); ++n)
            if (list.GetEntry(n).name == "middle.scp") ctrl::saveRecallSelectFile.Set(n);
        ctrl::ResolveChanges(false);
    });
    REQUIRE(chosen() == "middle.scp");
    instrument.Save(eSaveFormatId::setup, "before");
    CHECK(chosen() == "middle.scp");
    // Removed without the instrument's knowledge; the next save brings the list up to date, and
    // the choice falls back to the folder itself.
    std::filesystem::remove(instrument.board.root / "usb/middle.scp");
    instrument.Save(eSaveFormatId::setup, "after");
    CHECK(GetFileBrowser().list.GetEntry(ctrl::saveRecallSelectFile).type == cFsDirList::eEntry::thisFolder);
}

TEST_CASE("a chosen file is replaced, and the names of the instrument's own files stay there") {
    tSavingInstrument instrument;
    const auto choose = [&](const char* folder, const std::string& name) {
        instrument.Act([&] {
            ctrl::saveRecallPath.Set(folder);
            // The path is resolved first, so that the list searched below is that of the new
            // folder.
            ctrl::ResolveChanges(false);
            const cFsDirList& list = GetFileBrowser().list;
            for (int n = 0; n < list.GetCount(); ++n)
                if (list.GetEntry(n).name == name) ctrl::saveRecallSelectFile.Set(n);
            ctrl::ResolveChanges(false);
        });
    };
    REQUIRE(WriteWholeFile("\\usb\\Größe der Spannung am Eingang.scp", "old"));
    instrument.Save(eSaveFormatId::setup, "pic_09");
    instrument.Act([] {
        ctrl::autoIncrement.Set(eState::on);
        ctrl::newFile.Set("pic_09");
        ctrl::ResolveChanges(false);
    });
    CHECK(BuildSavePath().path == "\\usb\\pic_10.scp");
    choose("\\usb\\", "pic_09.scp");
    // A chosen file is meant to be replaced, so its number isn't raised although automatic numbers
    // are on.
    CHECK(BuildSavePath().path == "\\usb\\pic_09.scp");
    choose("\\usb\\", "Größe der Spannung am Eingang.scp");  // which can't be entered
    CHECK(BuildSavePath().path == "\\usb\\Größe der Spannung am Eingang.scp");
    choose("\\usb\\", "pic_09.scp");
    choose("\\Corvane Flash\\setups\\", "setup_3.scp");
    CHECK(BuildSavePath().path == "\\Corvane Flash\\setups\\setup_3.scp");
    // Choosing the folder itself drops the chosen file. The entered name counts again, and setup_3
    // has left no trace in it.
    choose("\\usb\\", ".");
    CHECK(BuildSavePath().path == "\\usb\\pic_10.scp");
}

TEST_CASE("the next name has a number that no file has yet") {
    tSavingInstrument instrument;
    // A number that is still ahead of all files stays, otherwise the one after the highest is
    // taken: pic_09 becomes pic_13 because of pic_12, and pic_x has no number. The count of digits
    // is kept. A name of 20 letters gives up its last one for the number, and after 999999999
    // counting starts anew, past last_0.
    const struct {
        const char *name, *next;
    } cases[] = {{"scope_0", "scope_0"},
                 {"scope", "scope1"},
                 {"pic_09", "pic_13"},
                 {"PIC_20", "PIC_20"},
                 {"xy_1", "xy_2"},
                 {"a_name_of_20_letters", "a_name_of_20_letter3"},
                 {"last_999999999", "last_000000001"},
                 {"pic_000000001", "pic_000000013"}};
    for (const char* file : {"pic_09.png", "pic_12.png", "pic_x.png", "xy_1_2.csv", "a_name_of_20_letter2.png",
                             "last_999999999.png", "last_0.png"})
        REQUIRE(WriteWholeFile(std::string("\\usb\\") + file, "x"));
    for (const auto& c : cases) CHECK(NextAutoIncrementName("\\usb\\", c.name) == c.next);
}
