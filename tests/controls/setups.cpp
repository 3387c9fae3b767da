/*
 * Checks that settings survive being saved and recalled, through strings, named files and the
 * power-on sequence with its last setup and backup. Cases that touch files work in a temporary
 * root, which cRoot puts in place and removes. ChangeAll and CheckAll form a pair: the one sets
 * distinctive values, the other expects them after a recall. A new Start in between wipes the
 * values in memory, so what CheckAll finds has to come from the saved setup. At power-on, a result
 * of true goes with the defaults having been used.
 */
#include <doctest/doctest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "controls/engine.h"
#include "runtime/error_log.h"
#include "runtime/file_system.h"
#include "runtime/run_settings.h"
#include "tests/controls/bench_controls.h"

using namespace bench;
namespace fs = std::filesystem;

namespace {

// An instrument's files of its own.
class cRoot {
public:
    cRoot() : mBefore(RunSettings()) {
        // An array and not a literal, because mkdtemp writes the final name over the X characters.
        char name[] = "/tmp/settings-XXXXXX";
        tRunSettings settings;
        settings.root = mkdtemp(name);
        SetRunSettings(settings);
        fs::create_directories(settings.root + "/Corvane Flash/config");
        fs::create_directories(settings.root + "/Secure/orvista");
        fs::create_directories(settings.root + "/Temp");
    }
    ~cRoot() {
        // Has to come before the old settings return, since RunSettings still names the temporary
        // root here; the other way round the earlier root would be deleted.
        fs::remove_all(RunSettings().root);
        SetRunSettings(mBefore);
    }
    std::string Everything() const {
        std::string text;
        // Looks at this folder alone, so a secret kept under Secure doesn't count as found.
        for (const auto& entry : fs::recursive_directory_iterator(RunSettings().root + "/Corvane Flash")) {
            if (!entry.is_regular_file()) continue;
            std::ifstream file(entry.path());
            text.append(std::istreambuf_iterator<char>(file), {});
        }
        return text;
    }

private:
    tRunSettings mBefore;
};

const std::string last = "\\Corvane Flash\\config\\setup.scp";
const std::string backup = "\\Corvane Flash\\config\\setupBak.scp";

cCtrlEngineOperator& Engine() {
    return cCtrlEngineOperator::Get();
}

// Wraps control entries in the smallest document that a recall takes; srver is the format version
// that the recall judges.
std::string Setup(const std::string& controls, const std::string& srver = "2.0") {
    return "<setup prod=\"Orvista\" ver=\"1\" srver=\"" + srver + "\"><command_section/><control_section>" + controls +
           "</control_section></setup>";
}

// Resolves at the end, so callers can read or save at once. The values are chosen to be hard to
// store: a fraction with no exact binary form, markup characters, a leading blank and an empty
// text.
void ChangeAll() {
    speed.Set(eSpeed::fast);
    scale.Set(123.4e-6);
    averages.Set(512);
    contrast.Set(0.25F);
    title.Set(" A<&\"B");
    inputScale[3].Set(0.02);
    busRate.Set(777, 2);
    busLabel.Set("", 1);
    busLabel.Set("\xB0\x1B \n", 2);  // no XML document holds these
    page.Set(ePage{99});
    password.Set("Sesame4711");
    ResolveCtrlSys();
}

// Compares the numbers exactly, so a setup may not round them. page and password are left out, as
// an ordinary recall doesn't bring them back.
void CheckAll() {
    CHECK(speed == eSpeed::fast);
    CHECK(scale == 123.4e-6);
    CHECK(averages == 512);
    CHECK(contrast == 0.25F);
    CHECK(title.Get() == " A<&\"B");
    CHECK(inputScale[3] == 0.02);
    CHECK(busRate.Get(2) == 777);
    CHECK(busLabel.Get(1).empty());
    CHECK(busLabel.Get(2) == "\xB0\x1B \n");
}

}  // namespace

TEST_CASE("A setup reads back the same") {
    const cRoot root;
    Start();
    ChangeAll();
    const std::string path = "\\Corvane Flash\\mine.scp";
    REQUIRE(Engine().SaveSetup(path) == eSetupResult::done);
    // Back to the first values, or the checks would pass without the recall doing anything.
    Start();
    REQUIRE(Engine().RecallSetup(path) == eSetupResult::done);
    CheckAll();
    CHECK(page == ePage{1});  // never recalled
    CHECK(root.Everything().find("Sesame") == std::string::npos);
}

TEST_CASE("The defaults leave alone what only the factory's reset") {
    Start();
    ChangeAll();
    // Without the factory flag averages keeps 512, and page keeps 99 because it takes no part in
    // recalls.
    Engine().RecallDefault(false);
    CHECK(speed == eSpeed::medium);
    CHECK(busRate.Get(2) == 300);
    CHECK(averages == 512);
    CHECK(page == ePage{99});
    Engine().RecallDefault(true);
    CHECK(averages == 8);

    ChangeAll();
    // Only bench2 takes part now, so even a factory reset returns the input scale to 5 and leaves
    // speed at fast.
    for (const cCtrlGrp* group : Engine().Groups())
        Engine().SetGroupOverride(group->row->id,
                                  group->row->id == Group::bench2 ? cCtrlGrp::takePart : cCtrlGrp::leaveOut);
    Engine().RecallDefault(true);
    CHECK(inputScale[3] == 5);
    CHECK(speed == eSpeed::fast);
}

TEST_CASE("A choice that was limited when it was saved comes back as it was asked for") {
    Start();
    speed.Set(eSpeed::fast);
    ResolveCtrlSys();
    power.Set(eState::off);  // leaves it no choice
    ResolveCtrlSys();
    const std::string setup = Engine().SaveSetupToString();
    Start();
    // The setup also brings power off, so speed shows slow while the wish for fast waits behind
    // it. The refused medium doesn't replace that wish, and power on brings fast back.
    REQUIRE(Engine().RecallSetupFromString(setup) == eSetupResult::done);
    CHECK(speed == eSpeed::slow);
    speed.Set(eSpeed::medium);  // refused
    ResolveCtrlSys();
    power.Set(eState::on);
    ResolveCtrlSys();
    CHECK(speed == eSpeed::fast);
}

TEST_CASE("What a setup file may say") {
    Start();
    struct tCase {
        const char* ctrl;
        double scale;  // 1e-4 before
    };
    // The two long whole numbers are the IEEE bit patterns of 1 as a double and as a float, while
    // a short one such as 5 is read as it stands. Entries with an unsuitable type, text after the
    // number, no number or no value leave the default.
    const tCase cases[] = {
        {"<ctrl type=\"f64\"><name>scale</name><val>4607182418800017408</val></ctrl>", 1},
        {"<ctrl type=\"f64\"><name>scale</name><val>2e-3</val></ctrl>", 2e-3},  // as the converter writes it
        {"<ctrl type=\"f64\"><name>scale</name><val>5</val></ctrl>", 5},
        {"<ctrl type=\"f32\"><name>scale</name><val>1065353216</val></ctrl>", 1},
        {"<ctrl type=\"f64\"><name>scale</name><val>500</val></ctrl>", 50},  // clamped like any other value
        {"<ctrl type=\"str\"><name>scale</name><val>5</val></ctrl>", 1e-4},
        {"<ctrl type=\"f64\"><name>scale</name><val>5 volts</val></ctrl>", 1e-4},
        {"<ctrl type=\"f64\"><name>scale</name><val>nan</val></ctrl>", 1e-4},
        {"<ctrl type=\"f64\"><name>scale</name></ctrl>", 1e-4},
        {"<ctrl type=\"f99\"><name>scale</name><val>5</val></ctrl>", 1e-4},
        {"<ctrl type=\"f64\"><name>nobody</name><val>5</val></ctrl>", 1e-4},
    };
    for (const tCase& each : cases) {
        CAPTURE(each.ctrl);
        // Puts scale back to 1e-4, so that a value taken from the case before can't pass for a
        // refusal.
        Engine().RecallDefault(true);
        // The rest is taken whatever happens to one entry.
        const std::string others =
            "<ctrl type=\"enum\"><name>speed</name><val>\"slow\"</val></ctrl>"
            "<ctrl type=\"i64\"><name>averages</name><val>4294967396</val></ctrl>"
            "<ctrl type=\"i32\"><name>busRate</name><val muxpos=\"9\">1</val><val muxpos=\"3\">33</val></ctrl>";
        // One bad entry doesn't spoil the result. Position 9 of busRate doesn't exist and is
        // skipped, yet position 3 of the same entry gets its 33; for averages, 4294967396 is 2^32
        // + 100.
        CHECK(Engine().RecallSetupFromString(Setup(each.ctrl + others)) == eSetupResult::done);
        CHECK(scale == each.scale);
        CHECK(speed == eSpeed::slow);
        CHECK(averages == 100);  // the low word
        CHECK(busRate.Get(3) == 33);
    }
    // A choice may be given by name, by number or by both. A known name wins over the number, as
    // in 2 or 7 with "slow"; the number counts when the name is unknown, as in 0 with "gone".
    for (const char* value : {"\"slow\"", "0", "0,\"slow\"", "2,\"slow\"", "7,\"slow\"", "0,\"gone\""}) {
        CAPTURE(value);
        // Moves away from slow, so each form has to bring it back itself.
        speed.Set(eSpeed::fast);
        Engine().RecallSetupFromString(
            Setup("<ctrl type=\"enum\"><name>speed</name><val>" + std::string(value) + "</val></ctrl>"));
        CHECK(speed == eSpeed::slow);
    }
    speed.Set(eSpeed::fast);
    ResolveCtrlSys();
    // Only the whole part of the version decides: 2.9 is still read, 3.0 is not.
    CHECK(Engine().RecallSetupFromString(Setup("", "2.9")) == eSetupResult::done);
    CHECK(Engine().RecallSetupFromString(Setup("", "3.0")) == eSetupResult::newerFormat);
    CHECK(Engine().RecallSetupFromString("<setup prod=\"Else\"/>") == eSetupResult::otherProduct);
    // The cut falls inside the closing tag of the control section, so the document is never
    // completed.
    CHECK(Engine().RecallSetupFromString(Setup("").substr(0, 90)) == eSetupResult::damaged);
    CHECK(speed == eSpeed::fast);
}

TEST_CASE("Power-on: the last setup, else the backup, else the defaults; nothing is lost") {
    const cRoot root;
    for (const bool quick : {false, true}) {
        CAPTURE(quick);
        const tPowerOn how{.quickSave = quick};
        const std::string config = RunSettings().root + "/Corvane Flash/config";
        // Each round begins without any setup, so the first power-on has to fall back on the
        // defaults.
        fs::remove_all(config);
        fs::create_directories(config);
        Start();
        CHECK(Engine().PowerOn(how));
        ChangeAll();
        address.Set(7);
        ResolveChanges(true);
        // The backup keeps fast while the last setup gets slow below, which later tells which of
        // the two was read.
        CHECK(Engine().SaveSetup(eSetupSlot::backup) == eSetupResult::done);
        speed.Set(eSpeed::slow);
        ResolveCtrlSys();  // a query of the same message has settled it
        ResolveChanges(true);
        CHECK(Engine().IsSetupDirty());
        // With its folder gone the save fails, and the setup must stay dirty, or the second
        // attempt would have nothing to write.
        fs::rename(config, config + ".away");
        CHECK(Engine().SaveIfDirty() == eSetupResult::notWritten);
        fs::rename(config + ".away", config);
        CHECK(Engine().SaveIfDirty() == eSetupResult::done);
        CHECK_FALSE(Engine().IsSetupDirty());
        ResolveChanges(true);
        // With quickSave only a real change makes the setup dirty; without it, this call alone is
        // enough.
        CHECK(Engine().IsSetupDirty() == !quick);  // nothing changed
        CHECK(root.Everything().find("Sesame") == std::string::npos);

        Start();
        CHECK_FALSE(Engine().PowerOn(how));
        CHECK(speed == eSpeed::slow);
        CHECK(address == 7);  // at power-on alone
        CHECK(password.Get() == "Sesame4711");

        auto content = ReadWholeFile(last);
        REQUIRE(content);
        // Half a document counts as damaged: the backup is used instead, and the half is kept
        // under another name.
        REQUIRE(WriteWholeFile(last, content->substr(0, content->size() / 2)));
        Start();
        CHECK_FALSE(Engine().PowerOn(how));
        CheckAll();  // the backup
        CHECK(ReadWholeFile(last + ".damaged")->size() == content->size() / 2);

        const std::string newer = Setup("", "3.0");
        REQUIRE(WriteWholeFile(last, newer));  // of the software before a downgrade
        Start();
        CHECK_FALSE(Engine().PowerOn(how));
        CHECK(ReadWholeFile(last + ".damaged") == newer);

        const auto isTold = [] { return StartupProblems() >> int(eStartupProblem::defaultSetupLoaded) & 1; };
        // The note about loaded defaults isn't cleared by a new Start, so the second round, with
        // quick set, still finds it from the first.
        CHECK(isTold() == quick);  // since the first round
        // Now neither file can be read, which leaves the defaults and has to be reported.
        REQUIRE(WriteWholeFile(last, "?"));
        REQUIRE(WriteWholeFile(backup, ""));
        Start();
        CHECK(Engine().PowerOn(how));
        CHECK(speed == eSpeed::medium);
        CHECK(isTold());

        ChangeAll();
        ResolveChanges(true);
        Engine().SaveSetup(eSetupSlot::backup);
        Engine().SaveIfDirty();
        Start();
        // Both files are good here, so only useDefaults can be the reason for medium.
        CHECK(Engine().PowerOn({.useDefaults = true, .quickSave = quick}));
        CHECK(speed == eSpeed::medium);
        CHECK_FALSE(FileExists(backup));  // as good as it was
    }
}

TEST_CASE("Whatever a borrower of the instrument sets, the next start has the user's own settings") {
    const cRoot root;
    Start();
    Engine().PowerOn();
    ChangeAll();
    ResolveChanges(true);
    Engine().SaveSetup(eSetupSlot::backup);
    Engine().SaveIfDirty();
    // From here on, changes and saves are the borrower's; both slots are written below and still
    // must not replace the user's values.
    Engine().Lend([] {});
    speed.Set(eSpeed::slow);
    ResolveChanges(true);
    Engine().SaveSetup(eSetupSlot::backup);  // for an undo
    Engine().SaveIfDirty();
    // doctest runs the case anew for each subcase: once with the files as they are, once with the
    // last setup spoilt, so that the backup has to hold the user's values too.
    SUBCASE("") {}
    SUBCASE("also when it can't read the last setup") { REQUIRE(WriteWholeFile(last, "?")); }
    Start();
    CHECK_FALSE(Engine().PowerOn());
    CheckAll();
}

TEST_CASE("The last setup is there the next time when it can't be read for a moment") {
    const cRoot root;
    const fs::path file = HostPath(last);
    Start();
    Engine().PowerOn();
    ChangeAll();
    ResolveChanges(true);
    REQUIRE(Engine().SaveIfDirty() == eSetupResult::done);

    fs::rename(file, file.string() + ".away");
    // A folder of the same name makes reading fail although the path exists, which differs from a
    // missing file.
    fs::create_directory(file);  // something that nobody can read
    Start();
    // The defaults are in use now, but the real file comes back right after.
    CHECK(Engine().PowerOn());
    fs::remove(file);
    fs::rename(file.string() + ".away", file);
    ResolveChanges(true);  // a program asks something
    // Reports done, but the defaults must not have gone over the file that couldn't be read: the
    // next power-on has to find the changed values.
    CHECK(Engine().SaveIfDirty() == eSetupResult::done);
    const auto whole = ReadWholeFile(last);

    Start();
    CHECK_FALSE(Engine().PowerOn());
    CheckAll();

    // A new one doesn't replace it.
    fs::rename(file, file.string() + ".away");
    fs::create_directory(file);
    Start();
    CHECK(Engine().PowerOn());
    fs::remove(file);
    fs::rename(file.string() + ".away", file);
    // A real change, unlike the mere query before, so the new setup is written, and the one that
    // was never read is kept beside it.
    speed.Set(eSpeed::slow);
    ResolveChanges(true);
    CHECK(Engine().SaveIfDirty() == eSetupResult::done);
    CHECK(ReadWholeFile(last + ".damaged") == whole);
}
