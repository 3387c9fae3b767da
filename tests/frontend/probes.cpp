/*
 * Tests the two sources of data about a probe: the memory in the probe itself and calibration
 * files of an older form. GoodMemory builds an image that decodes; each case changes a fresh copy
 * and asks whether the probe is still supported. The file test writes a text and checks that the
 * conversion deletes it, and that XML appears only for a well-formed one.
 */
#include "hardware/frontend/probe_manager.h"
#include "hardware/frontend/probe_memory.h"
#include "registers/probe_devices.h"
#include "runtime/file_system.h"
#include "settings/channel/probe_calibration_file.h"
#include "tests/frontend/front_end_board.h"

using namespace orvista;
using namespace reg::probe;

namespace {

std::array<std::uint8_t, memorySize> GoodMemory() {
    std::array<std::uint8_t, memorySize> memory{};
    // Copies no terminator; the zeros that the array starts with end the texts.
    const auto put = [&](int place, const char* text) { std::ranges::copy(std::string_view(text), &memory[place]); };
    memory[layoutVersion] = 1;
    PutFloat(memory, layouts[0].b0, 0.01);
    PutFloat(memory, layouts[0].b1, 0.8);
    put(layouts[0].model, "ACTIVE-10");
    put(layouts[0].serial, "0123456789");
    put(validity, "Smart Probe");
    return memory;
}

}  // namespace

TEST_CASE("a probe's memory is believed only when it makes sense") {
    const tProbe probe = DecodeProbeMemory(GoodMemory());
    CHECK(probe.id == eProbeId::active);
    CHECK(probe.serial == "0123456789");
    CHECK(probe.offset->b0 == doctest::Approx(0.01));

    constexpr double nan = std::numeric_limits<double>::quiet_NaN();
    // "Smart Probe" takes 11 bytes and a zero, so validity + 12 lies behind the text and may hold
    // anything.
    const struct {
        const char* what;
        // A plain function pointer, so the lambdas can't capture; nan is constexpr and needs no
        // capture. The span they get by value still refers to the caller's array.
        void (*spoil)(std::span<std::uint8_t>);
        bool isKnown;
    } cases[] = {
        {"rubbish behind the text's end", [](auto memory) { memory[validity + 12] = 'x'; }, true},
        {"another maker's text", [](auto memory) { memory[validity] = 's'; }, false},
        {"a later layout", [](auto memory) { memory[layoutVersion] = 3; }, false},
        {"a model in small letters", [](auto memory) { memory[layouts[0].model] = 'a'; }, false},
        {"no slope", [](auto memory) { PutFloat(memory, layouts[0].b1, 0); }, false},
        {"a slope that is no number", [](auto memory) { PutFloat(memory, layouts[0].b1, nan); }, false},
        {"an offset beyond the converter", [](auto memory) { PutFloat(memory, layouts[0].b0, 1.5); }, false},
        {"an offset that is no number", [](auto memory) { PutFloat(memory, layouts[0].b0, nan); }, false},
        {"never written", [](auto memory) { std::ranges::fill(memory, 0xFF); }, false},
    };
    for (const auto& test : cases) {
        CAPTURE(test.what);
        auto memory = GoodMemory();
        test.spoil(memory);
        CHECK(DecodeProbeMemory(memory).supported == test.isKnown);
    }
}

TEST_CASE("a calibration of the older software's form is turned into the present one, and deleted") {
    const tFrontEndBoard board("");
    const std::string text = "\\Corvane Flash\\config\\probeCalChan2.txt",
                      xml = "\\Corvane Flash\\config\\probeCalChan2.xml";
    // Of the numbers 1 to 6, the second comes out as offsetB1 and the sixth as attn index 3. Two
    // more line ends behind the last line are enough for a refusal.
    const std::string lines = "1000\n10\nUS001\n1\n2\n3\n4\n5\n6\n10-1SeBrwsr\n1";
    for (const auto& [content, isConverted] :
         {std::pair{lines, true}, {lines + "\n\n", false}, {std::string(), false}}) {
        CAPTURE(content);
        // Otherwise the XML of the first pass would count as the output of the refused ones.
        DeletePath(xml);
        REQUIRE(WriteWholeFile(text, content));
        ctrl::ConvertProbeCalText(1);
        CHECK_FALSE(FileExists(text));
        REQUIRE(FileExists(xml) == isConverted);
        if (!isConverted) continue;
        const std::string converted = *ReadWholeFile(xml);
        for (const char* part : {"fileVersion=\"1000\"", "<id>10</id>", "<model>ACTIVE-10</model>", "<offsetB1>2<",
                                 "<attn index=\"3\">6<", "<probeHeadName>10-1SeBrwsr<"})
            CHECK_MESSAGE(converted.find(part) != converted.npos, part);
    }
}
