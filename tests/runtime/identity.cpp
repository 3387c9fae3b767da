#include <doctest/doctest.h>

#include <string>
#include <vector>

#include "runtime/platform_profile.h"
#include "runtime/run_settings.h"

using namespace orvista;

TEST_CASE("Voltages fall to the nearest identity") {
    const struct {
        float volts;
        int id;
    } cases[] = {{0, 0}, {0.114f, 0}, {0.116f, 1}, {2.384f, 7}, {2.386f, 8}, {2.99f, 8}, {3.0f, 0}};
    for (const auto& c : cases) CHECK(VoltsToId(c.volts) == c.id);
}

TEST_CASE("The board tells what the model has") {
    const tBoardId entry = DecodeBoardId({0, 0.23f, 0, 0, 1.25f, 0.98f, 0, 0});
    const tPlatformProfile small = MakePlatformProfile(entry);
    CHECK(small.platform == ePlatform::braskEntry);
    CHECK(small.analogChannels == 2);
    CHECK(small.LastDigitalSource() == 16);
    CHECK_FALSE(small.waveGenerator);
    CHECK_FALSE(small.HasSlave());
    CHECK(entry.texts[4] == "1.250000V Id: 4 [REV2]");

    const tBoardId tarnik = DecodeBoardId({1.5f, 0.98f, 0.23f, 0, 0, 0.69f, 1, 1});
    CHECK(tarnik.platform == ePlatform::tarnik);
    CHECK(tarnik.texts[0].ends_with("[Unknown]"));
    CHECK(tarnik.texts[7].empty());
    CHECK(MakePlatformProfile(tarnik).referenceMemories == 4);
    CHECK(DecodeBoardId({}).platform == ePlatform::unknown);
}

TEST_CASE("The command line is understood or refused in words") {
    const struct {
        std::vector<const char*> arguments;
        eCommandLine result;
        const char* message;
    } cases[] = {
        {{"--root", "/tmp/x y", "--port-offset=200", "--invsoft"}, eCommandLine::run, ""},
        {{"--rot", "x"}, eCommandLine::refused, "There is no option \"--rot\""},
        {{"--port-offset", "many"}, eCommandLine::refused, "--port-offset can't be \"many\""},
        {{"--port-offset", "27000"}, eCommandLine::refused, "--port-offset can't be \"27000\""},
        {{"--root"}, eCommandLine::refused, "--root needs a value"},
        {{"--invsoft=1"}, eCommandLine::refused, "--invsoft takes no value"},
        {{"--help"}, eCommandLine::help, "Options:"},
    };
    for (const auto& c : cases) {
        tRunSettings settings;
        std::string message;
        CHECK(ParseCommandLine(c.arguments, settings, message) == c.result);
        CHECK(message.starts_with(c.message));
        if (c.result != eCommandLine::run) continue;
        CHECK(settings.root == "/tmp/x y");
        CHECK(settings.portOffset == 200);
        CHECK(settings.invertedSoftkeys);
    }
}
