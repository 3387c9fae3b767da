/*
 * Checks the clock's date limits and the secure erase. The clock case sets date parts, reads back
 * what they were corrected to and puts the old time back at the end. The erase case plants a file
 * and a label, erases, and then looks at files, saved setup and the restart signal.
 */
#include <csignal>
#include <filesystem>
#include <fstream>
#include <thread>

#include "runtime/clocks.h"
#include "runtime/file_system.h"
#include "runtime/path_names.h"
#include "settings/system/system_controls.h"
#include "tests/settings/instrument.h"

using namespace orvista;

TEST_CASE("The clock takes real dates only") {
    tInstrument instrument;
    const std::tm before = ReadClock();
    // The rows follow on from each other. 2124 is a leap year, but 2100 is not, being divisible by
    // 100 and not by 400, so its February ends on the 28th.
    const struct {
        const char *settings, *outcome;
    } cases[] = {
        {"year=2124 month=feb day=29", "day=29"},       {"year=2100 month=feb day=29", "day=28"},
        {"year=2100 month=apr day=31", "day=30"},       {"year=2100 month=dec day=31 hour=24", "day=31 hour=23"},
        {"year=2300 month=jan", "year=2209 month=jan"},
    };
    for (const auto& each : cases) {
        CAPTURE(std::string(each.settings));
        instrument.Set(each.settings);
        instrument.Check(each.outcome);
    }
    instrument.Set("year=2000");
    CHECK(!ctrl::year.Accepts(2000));
    CHECK(ctrl::year <= before.tm_year + 1900);
    CHECK(SetClock(before));
}

TEST_CASE("A secure erase leaves nothing of the user, and what the instrument needs") {
    // A signal handler may write to this type, and being static it needs no capture, which a plain
    // handler function couldn't have.
    static volatile std::sig_atomic_t isRestarting = 0;
    const auto byDefault = std::signal(SIGTERM, [](int) { isRestarting = 1; });
    tInstrument instrument;
    const std::string data = "\\Corvane Flash\\data\\secret.csv", calibration = std::string(calFolder) + "factors";
    REQUIRE(WriteWholeFile(data, "secret"));
    REQUIRE(WriteWholeFile(calibration, "1"));
    const auto disk = instrument.board.root / "disk";  // what lies on it under the file's name
    // The second name keeps the content reachable after the file is deleted, so the six zero bytes
    // show that "secret" was overwritten and not just unlinked.
    std::filesystem::create_hard_link(HostPath(data), disk);
    instrument.Set("chan1Label=SECRET secureErase");
    CHECK(!FileExists(data));
    std::string left;
    std::getline(std::ifstream(disk), left);
    CHECK(left == std::string(6, '\0'));
    CHECK(DirectoryExists("\\Corvane Flash\\setups"));
    CHECK(FileExists(calibration));
    CHECK(ctrl::cCtrlEngineOperator::Get().SaveSetupToString().find("SECRET") == std::string::npos);
    CHECK(instrument.messages.empty());
    // Waits up to a second for the signal, as it may come after the erase returns.
    for (int i = 0; i < 100 && !isRestarting; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    CHECK(isRestarting == 1);
    std::signal(SIGTERM, byDefault);
}
