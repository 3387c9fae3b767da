/*
 * Checks how the instrument keeps its files on a host: its own paths are mapped into one root
 * folder, files are replaced whole or not at all, and the secure store, directory list, archive
 * readers and self-test log build on that. Cases that touch files start with a cTestRoot, which
 * points the run settings at a new temporary folder, has the start-up tree created there and
 * undoes both at the end. Results are read through the library and, with std::filesystem, past it.
 * fsync is replaced for the whole test program, so that tests can see which directories were
 * synced.
 */
#include <doctest/doctest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <thread>

#include "runtime/directory_list.h"
#include "runtime/error_log.h"
#include "runtime/file_system.h"
#include "runtime/folder_tree.h"
#include "runtime/package_reader.h"
#include "runtime/path_names.h"
#include "runtime/run_settings.h"
#include "runtime/secure_store.h"
#include "runtime/self_test.h"
#include "runtime/storage_table.h"

using namespace orvista;
namespace fs = std::filesystem;

namespace {

std::vector<std::string> onDisk;  // what would be there after a power cut, by its path

}  // namespace

// In place of the system's.
extern "C" int fsync(int file) {
    // Linux shows the path of an open file as a link in /proc/self/fd. Only a synced directory
    // counts, because a new or renamed entry is sure to last once its directory is synced; syncing
    // the file itself adds nothing here.
    const fs::path place = fs::read_symlink("/proc/self/fd/" + std::to_string(file));
    if (fs::is_directory(place))
        for (const auto& entry : fs::directory_iterator(place)) onDisk.push_back(entry.path());
    return 0;
}

namespace {

// An instrument's root of its own, with a file beside it that nothing may reach.
class cTestRoot {
public:
    cTestRoot() : mBefore(RunSettings()) {
        // mkdtemp replaces the six X in its argument, which therefore has to be an array that can
        // be written to.
        char name[] = "/tmp/orvista-files-XXXXXX";
        mFolder = mkdtemp(name);
        std::ofstream(mFolder / "outside.txt") << "private";
        tRunSettings settings = mBefore;
        settings.root = mFolder / "root";
        SetRunSettings(settings);
        REQUIRE(CreateStartupFolders());
    }
    ~cTestRoot() {
        SetRunSettings(mBefore);
        fs::remove_all(mFolder);
    }
    fs::path Root() const { return mFolder / "root"; }

private:
    tRunSettings mBefore;
    fs::path mFolder;
};

// Lists what the host has, dot files included, without the library's path rules. A
// directory_iterator has no specified order, so the names are sorted for comparing.
std::vector<std::string> HostFiles(const fs::path& folder) {
    std::vector<std::string> names;
    for (const auto& entry : fs::directory_iterator(folder)) names.push_back(entry.path().filename());
    std::sort(names.begin(), names.end());
    return names;
}

}  // namespace

TEST_CASE("A first start creates the tree, a later one keeps what people saved") {
    const cTestRoot root;
    CHECK(HostFiles(root.Root()) == std::vector<std::string>{"Corvane Flash", "Secure", "Temp"});
    CHECK(HostFiles(root.Root() / "Corvane Flash/setups").size() == 10);
    CHECK(HostFiles(root.Root() / "Corvane Flash/arb") ==
          std::vector<std::string>{"arb_0.csv", "arb_1.csv", "arb_2.csv", "arb_3.csv"});

    REQUIRE(WriteWholeFile(MakeSetupPath(3), "mine"));
    REQUIRE(WriteWholeFile("\\Temp\\old.txt", "gone"));
    // An interrupted write leaves a name of this form. The next start removes it and empties Temp,
    // but keeps the saved setup.
    std::ofstream(root.Root() / "Secure/cal/.new-1-1") << "half a file";
    REQUIRE(CreateStartupFolders());
    CHECK(ReadWholeFile("\\corvane flash/SETUPS\\Setup_3.SCP") == "mine");
    CHECK_FALSE(FileExists("\\Temp\\old.txt"));
    CHECK(HostFiles(root.Root() / "Secure/cal").empty());
    CHECK(GetAttributes("\\secure\\CAL").system);
}

TEST_CASE("What is saved outlives a power cut") {
    const cTestRoot root;
    fs::create_directory(root.Root() / "usb");
    const auto isKept = [&](const char* name) {
        return std::ranges::count(onDisk, (root.Root() / "usb" / name).string()) > 0;
    };
    onDisk.clear();
    REQUIRE(WriteWholeFile("\\usb\\saved.txt", "mine"));
    CHECK(isKept("saved.txt"));
    REQUIRE(MoveFile("\\usb\\saved.txt", "\\usb\\moved.txt"));
    CHECK(isKept("moved.txt"));
    REQUIRE(CreateFolder("\\usb\\folder"));
    CHECK(isKept("folder"));
}

TEST_CASE("Unfinished files go at the start, from every volume, and never stand in the way") {
    const cTestRoot root;
    const fs::path stick = root.Root() / "usb";
    fs::create_directories(stick / "folder");
    // These names carry the number of this very process, as if the system had given it out again.
    // Neither the next write nor the clean-up at the start may stumble over them.
    const std::string own = ".new-" + std::to_string(getpid()) + "-";
    for (int i = 0; i < 2000; ++i) std::ofstream(stick / (own + std::to_string(i))) << "half a file";
    REQUIRE(WriteWholeFile("\\usb\\saved.txt", "mine"));

    cNewFile beingWritten("\\usb\\folder\\other.txt");
    REQUIRE(beingWritten.Write("whole"));
    // Begins like an unfinished file but has no numbers after it, so the start must leave it
    // alone. The open beingWritten has to come through the start as well, or its Commit would
    // fail.
    std::ofstream(stick / ".new-ideas") << "a user's";
    REQUIRE(CreateStartupFolders());
    CHECK(HostFiles(stick) == std::vector<std::string>{".new-ideas", "folder", "saved.txt"});
    CHECK(beingWritten.Commit());
}

TEST_CASE("An identity that can't be used isn't lost") {
    const cTestRoot root;
    const fs::path store = root.Root() / "Secure/orvista/store.xml";
    const auto isTold = [] { return StartupProblems() >> int(eStartupProblem::identityInvalid) & 1; };
    OpenSecureStore();
    const std::string serial = GetSerialNumber(), whole = *ReadWholeFile("\\Secure\\orvista\\store.xml");
    CHECK_FALSE(isTold());

    fs::rename(store, store.string() + ".away");
    // A directory in the store's place is there but can't be read, which is not the same as a
    // first start: writes are refused, the instrument counts as sealed, and the old identity
    // returns with the file.
    fs::create_directory(store);  // something that nobody can read
    OpenSecureStore();
    CHECK(isTold());
    CHECK_FALSE(WriteSecureValue("serialNumber", "other"));
    CHECK(IsInstrumentSealed());
    fs::remove(store);
    fs::rename(store.string() + ".away", store);
    OpenSecureStore();
    CHECK(GetSerialNumber() == serial);

    // A store that can be read but is cut in half is given up: the serial number is a new one, and
    // the old bytes are kept beside it as .damaged.
    std::ofstream(store) << whole.substr(0, whole.size() / 2);
    OpenSecureStore();
    CHECK(GetSerialNumber() != serial);
    CHECK(ReadWholeFile("\\Secure\\orvista\\store.xml.damaged") == whole.substr(0, whole.size() / 2));
}

TEST_CASE("No path leads out of the root") {
    const cTestRoot root;
    // Seen from Temp, ../.. is the folder above the root, where outside.txt lies. So
    // /Temp/up/outside.txt leads out without containing any dots of its own, and the link on usb
    // points at the file directly.
    fs::create_symlink("../..", root.Root() / "Temp/up");
    fs::create_directory(root.Root() / "usb");
    fs::create_symlink("../../outside.txt", root.Root() / "usb/link.txt");
    for (const char* path : {"\\..\\outside.txt", "\\usb\\..\\..\\outside.txt", "/Temp/up/outside.txt",
                             "\\usb\\link.txt", "..", "\\usb\\../../outside.txt", "\\Temp\\a\nb", ""}) {
        CAPTURE(path);
        SetLastFileError(eFileError::none);
        CHECK(HostPath(path).empty());
        CHECK_FALSE(ReadWholeFile(path));
        CHECK_FALSE(WriteWholeFile(path, "x"));
        CHECK_FALSE(DeletePath(path));
        CHECK_FALSE(DeleteDirectoryTree(path));
        CHECK(LastFileError() == eFileError::illegalOperation);
    }
    // Two dots are allowed as long as the path stays inside. The root, a volume as a whole and
    // files directly in the root are refused.
    CHECK(HostPath("\\Temp\\..\\usb\\new.csv") == (root.Root() / "usb/new.csv").string());
    CHECK_FALSE(DeleteDirectoryTree("\\"));
    CHECK_FALSE(WriteWholeFile("\\board.conf", "x"));
    CHECK_FALSE(DeletePath("\\usb"));
}

TEST_CASE("A file appears only when it is complete, and every failure leaves its reason") {
    const cTestRoot root;
    const std::string path = MakeSetupPath(0);
    REQUIRE(WriteWholeFile(path, "first"));
    {
        // Going out of scope without Commit drops the new file: the old content stays, and nothing
        // extra remains among the ten setups.
        cNewFile unfinished(path);
        REQUIRE(unfinished.Write("second"));
    }
    CHECK(ReadWholeFile(path) == "first");
    CHECK(HostFiles(root.Root() / "Corvane Flash/setups").size() == 10);
    {
        cNewFile other("\\Corvane Flash\\setups\\SETUP_0.scp");
        REQUIRE(other.Write("third"));
        REQUIRE(other.Commit());
    }
    CHECK(HostFiles(root.Root() / "Corvane Flash/setups").size() == 10);
    REQUIRE(CopyFile(path, "\\Temp\\copy.scp"));
    CHECK(ReadWholeFile("\\temp\\copy.scp") == "third");

    // On the host, the folder's permissions decide whether a file may be replaced or deleted, so
    // this refusal has to come from the library looking at the file's own mode.
    chmod(HostPath(path).c_str(), 0444);
    CHECK_FALSE(WriteWholeFile(path, "x"));
    CHECK_FALSE(DeletePath(path));
    CHECK(LastFileError() == eFileError::readOnly);
    CHECK(ClearReadOnly(path));
    CHECK(DeletePath(path));

    CHECK_FALSE(CopyFile(path, "\\Temp\\copy.scp"));
    CHECK(LastFileError() == eFileError::notFound);
    // The last error belongs to its thread: a new one starts with none, although this one has just
    // failed.
    std::thread([] { CHECK(LastFileError() == eFileError::none); }).join();
    CHECK(ReadWholeFile("\\Temp\\copy.scp") == "third");
    CHECK_FALSE(WriteWholeFile("\\usb\\no.csv", "x"));
    CHECK(LastFileError() == eFileError::notFound);
}

TEST_CASE("People save under the numbered names on the flash and anywhere on a stick") {
    const cTestRoot root;
    fs::create_directories(root.Root() / "usb/lab");
    const struct {
        const char* path;
        bool writable;
    } cases[] = {
        {"\\Corvane Flash\\setups\\setup_9.scp", true},
        {"\\Corvane Flash\\setups\\setup_10.scp", false},
        {"\\Corvane Flash\\masks\\mask_3.msk", true},
        {"\\Corvane Flash\\masks\\mask_4.msk", false},
        {"\\Corvane Flash\\arb\\arb_0.txt", false},
        {"\\Corvane Flash\\config\\setup_1.scp", false},
        {"\\Secure\\cal\\framecal.dat", false},
        {"\\USB\\lab\\any name.csv", true},
        {"\\usb\\missing\\a.csv", false},
        {"\\nowhere\\a.csv", false},
    };
    // On the flash, number and extension count: setup_9 and mask_3 pass, while setup_10, mask_4
    // and arb_0.txt don't. On a stick the name is free, but its folder has to exist.
    for (const auto& c : cases) {
        CAPTURE(c.path);
        CHECK(IsWritableUserPath(c.path) == c.writable);
    }
    CHECK(IsSupportedVolume("\\nowhere\\"));
    CHECK_FALSE(IsUserVolume("\\nowhere\\"));
}

TEST_CASE("A path falls into its parts") {
    // The extension starts at the last dot of the file name, so v1.2 in the folder doesn't count
    // and tar stays in the base. SplitPath gives it without the dot, GetExtension with it.
    const tPathParts parts = SplitPath("\\usb\\v1.2\\run 7.tar.gz");
    CHECK(parts.folder == "\\usb\\v1.2\\");
    CHECK(parts.base == "run 7.tar");
    CHECK(parts.extension == "gz");
    CHECK(GetExtension("\\usb\\v1.2\\run", false).empty());
    CHECK(GetExtension("a.csv", false) == ".csv");
    CHECK(GetFileName("c:file") == "file");
    CHECK(GetFileName("\\usb\\").empty());
    // Control characters and Ω become 0x90, while ö and ß become their Latin-1 bytes. The literals
    // are split because the f and e that follow would be read as part of the hex escape.
    CHECK(ShownName("a\033fl\tb") ==
          "a\x90"
          "fl\x90"
          "b");
    CHECK(ShownName("Größe 7 Ω.png") ==
          "Gr\xF6\xDF"
          "e 7 \x90.png");
}

TEST_CASE("A browser sees volumes, folders and the files that it asked for") {
    const cTestRoot root;
    fs::create_directories(root.Root() / "usb/lab/deep");
    for (const char* name : {"b.CSV", "a.csv", "c.png", ".hidden.csv"})
        std::ofstream(root.Root() / "usb/lab" / name) << "x";

    cFsDirList list;
    REQUIRE(list.Fill("\\usb\\lab\\", {.extensions = {"csv"}, .checkVolumes = true}));
    std::string selectable;
    for (int n = 0; n < list.GetCount(); ++n) {
        if (list.GetEntry(n).selectable) selectable += list.GetEntry(n).displayName + "|";
    }
    CHECK(selectable == "\\User Files\\|\\Temp\\|\\usb\\|.|..|deep|a.csv|b.CSV|");
    CHECK(list.GetCount(false) == 8);
    CHECK(list.GetTargetFolder(4) == "\\usb\\");
    CHECK(list.GetTargetFolder(5) == "\\usb\\lab\\deep\\");
    CHECK(list.GetEntryPath(6) == "\\usb\\lab\\a.csv");
    CHECK(list.GetEntryDate(0) == std::string(16, ' '));
    CHECK(list.GetEntry(list.GetCount()).type == cFsDirList::eEntry::none);

    CHECK_FALSE(list.Fill("\\nowhere\\", {}));
    CHECK(list.GetCount() == 3);
    CHECK(IsDirectoryPathValid("\\usb\\lab\\"));
    CHECK_FALSE(IsDirectoryPathValid("\\usb\\"));
}

TEST_CASE("A package's description can be read alone") {
    const cTestRoot root;
    const std::string longest(128, 'x');
    // A title ends at the first zero or after 128 characters, whatever follows. A file of three
    // bytes is too short to have one.
    const struct {
        std::string content, title;
    } cases[] = {
        {"New" + std::string(150, '\0'), "New"}, {longest + "yyyy" + std::string(20, 'z'), longest}, {"New", ""}};
    for (const auto& c : cases) {
        REQUIRE(WriteWholeFile("\\Temp\\new.jzp", c.content));
        CHECK(ReadPackageTitle("\\Temp\\new.jzp") == c.title);
    }
    CHECK(ReadPackageTitle("\\Temp\\none.jzp").empty());
}

TEST_CASE("A CAB archive's list of files is searched, in an archive that is whole") {
    const cTestRoot root;
    // The header's 36 bytes and one folder record of 8 put the first file entry at 44. An entry is
    // 16 bytes and the name with its zero, so the size is 44 + 27 + 26 = 97, which fits into the
    // single byte set at 8.
    std::string cab(36 + 8, '\0');
    cab.replace(0, 4, "MSCF");
    cab[16] = 44;  // where the files' entries begin
    cab[24] = 3, cab[25] = 1;
    cab[26] = 1, cab[28] = 2;  // folders, files
    for (const char* name : {"readme.txt", "Setup.EXE"}) cab += std::string(16, '\0') + name + '\0';
    cab[8] = static_cast<char>(cab.size());
    const auto contains = [](const std::string& bytes, const char* name) {
        REQUIRE(WriteWholeFile("\\Temp\\new.cab", bytes));
        return CabContainsFile("\\Temp\\new.cab", name);
    };
    CHECK(contains(cab, "setup.exe"));
    CHECK_FALSE(contains(cab, "setup"));
    CHECK_FALSE(contains(cab.substr(0, cab.size() - 1), "setup.exe"));
    CHECK_FALSE(contains("MZ" + cab, "setup.exe"));
}

TEST_CASE("The instrument knows who it is from its first start on") {
    const cTestRoot root;
    OpenSecureStore();
    const std::string serial = GetSerialNumber();
    CHECK(serial != "Unset");
    CHECK(WriteSecureValue("instrumentSealed", "true"));
    CHECK(WriteSecureValue("note", "a < b & \"c\""));
    CHECK_FALSE(WriteSecureValue("no name", "x"));
    const fs::path folder = root.Root() / "Secure/orvista";
    // Without its folder the store can't be written. The refused value must not linger in memory
    // either, or the next write that succeeds would store it and note would read back wrong.
    fs::rename(folder, folder.string() + ".away");
    CHECK_FALSE(WriteSecureValue("note", "never written"));
    fs::rename(folder.string() + ".away", folder);
    CHECK(WriteSecureValue("other", "x"));
    OpenSecureStore();
    CHECK(GetSerialNumber() == serial);
    CHECK(IsInstrumentSealed());
    CHECK(ReadSecureValue("note") == "a < b & \"c\"");
    CHECK(BuildIdentityString().find("," + serial + ",") != std::string::npos);

    // Passwords; the second one comes from a time when they were stored as they are.
    CHECK(WriteSecret("first", "ope\xF1 sesame"));
    CHECK(WriteSecureValue("second", "swordfish"));
    CHECK(ReadSecret("second") == "swordfish");
    OpenSecureStore();
    CHECK(ReadSecret("first") == "ope\xF1 sesame");
    CHECK(ReadSecret("second") == "swordfish");
    // The password in second was stored in the clear above; by now its plain text must be gone
    // from the file.
    const std::string stored = ReadWholeFile("\\Secure\\orvista\\store.xml").value_or("");
    CHECK(stored.find("sesame") == std::string::npos);
    CHECK(stored.find("swordfish") == std::string::npos);
    CHECK(WriteSecureValue("third", ReadSecureValue("first")));
    CHECK(ReadSecret("third").empty());  // it belongs to another name

    cXmlDatabase database("orvista");
    CHECK_FALSE(database.Load("<other><a>1</a></other>"));
    CHECK(database.Load("<orvista><a>1</a><a>2</a></orvista>"));
    CHECK(database.Get("a") == "1");
}

TEST_CASE("A self test tells what failed and logs every test") {
    const cTestRoot root;
    SetSelfTests(eSelfTestGroup::hardware,
                 {{"DDR Mem Bus", [](std::string&) { return true; }},
                  {"Acquisition Memory", [](std::string& detail) { return detail = "#0", false; }}});
    // RunSelfTest returns true when a test has failed, the opposite of what the tests themselves
    // return. What a test puts into detail follows its line in the log, indented.
    CHECK(RunSelfTest());
    CHECK(SelfTestStatus() == eSelfTestState::failed);
    CHECK(ReadSelfTestLog() ==
          "** self test: PASSED : DDR Mem Bus\n** self test: FAILED : Acquisition Memory\n   #0\n");

    SetSelfTests(eSelfTestGroup::hardware, {{"DDR Mem Bus", [](std::string&) { return true; }}});
    CHECK_FALSE(RunSelfTest());
    CHECK(SelfTestStatus() == eSelfTestState::passed);
    CHECK_FALSE(AnySelfTestFailed());
}
