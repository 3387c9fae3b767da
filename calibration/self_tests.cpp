// What the instrument can find out about its own hardware while it works.

#include <cstdint>
#include <cstdlib>
#include <string>
#include <vector>

#include "calibration/converters/converter_bench.h"
#include "hardware/chips/asic_access.h"
#include "hardware/chips/asic_peripherals.h"
#include "hardware/chips/asic_startup.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/frontend/converter_chip.h"
#include "hardware/frontend/preamp.h"
#include "hardware/records/signal_path.h"
#include "hardware/trigger/trigger_driver.h"
#include "runtime/platform_profile.h"
#include "runtime/self_test.h"
#include "runtime/services.h"

namespace orvista {
namespace {

// Address 0, and those that need one line of the address bus alone.
std::vector<std::uint32_t> PlacesOfLines() {
    // Makes 26 places: 0, 1, 2, 4 and so on up to 1 << 24.
    constexpr int lines = 25;
    std::vector<std::uint32_t> places{0};
    for (int line = 0; line < lines; ++line) places.push_back(1U << line);
    return places;
}

void WriteWords(int asic, const std::vector<std::uint32_t>& places, const std::vector<std::uint32_t>& words) {
    for (std::size_t i = 0; i < places.size(); ++i) ExtMemory().Write(asic, places[i], {&words[i], 1});
}
std::vector<std::uint32_t> ReadWords(int asic, const std::vector<std::uint32_t>& places) {
    std::vector<std::uint32_t> words(places.size());
    for (std::size_t i = 0; i < places.size(); ++i) ExtMemory().Read(asic, places[i], {&words[i], 1});
    return words;
}

// A line that is broken or shorted changes words, or makes one of two places. What they held comes back.
bool TestMemoryBus(int asic) {
    // Read before anything is written, so that the words can be put back at the end.
    const std::vector<std::uint32_t> places = PlacesOfLines(), kept = ReadWords(asic, places);
    std::vector<std::uint32_t> low, high;
    for (std::size_t i = 0; i < places.size(); ++i) {
        // A single one moves up from bit 0, and below a single zero moves down from bit 31. Place
        // 0 gets 0x00000001 and 0x7FFFFFFF, place 25 gets 0x02000000 and 0xFFFFFFBF. Together they
        // reach all 32 data lines, and no two places hold the same word in a pass.
        low.push_back(1U << i);
        high.push_back(~(0x80000000U >> i));
    }
    bool good = true;
    for (const auto& words : {low, high}) {
        // All places are written before the first is read; two addresses that lead to one place
        // show only then, as the later word has replaced the earlier.
        WriteWords(asic, places, words);
        good &= ReadWords(asic, places) == words;
    }
    // Done after a failure as well.
    WriteWords(asic, places, kept);
    return good;
}

bool TestMemory(int asic) {
    return ExtMemory().DdrReadWriteCheck(asic);
}

// Names those that failed: "#0, #1".
template <bool (*test)(int asic)>
bool TestEachAsic(std::string& detail) {
    // The tests use the memory and chips that an acquisition works with, so it has to end first.
    EndAcquisition();
    for (int asic = 0; asic < Hoskar().AsicCount(); ++asic) {
        if (!test(asic)) detail += (detail.empty() ? "#" : ", #") + std::to_string(asic);
    }
    // The result is read off the text, so `detail` has to come in empty.
    return detail.empty();
}

// Each slice of a converter can give its number in place of samples.
bool TestSlices(int chip) {
    // There may be more ASICs than converter chips; a number without a chip passes.
    return chip >= Zirra().ChipCount() || FindSliceZero(chip).has_value();
}

bool TestRegisters(std::string&) {
    EndAcquisition();
    // When the first group fails, the second isn't tested any more.
    return TestIclkRegisters() && TestStoreRegisters();
}

// Its threshold far below the input, then far above it, whatever is connected.
bool MovesPastInput(eChanId channel, int comparator) {
    constexpr int lowestCode = 0, highestCode = 4095, looks = 100;
    cRuxel& chip = *Preamp(channel);
    TrigDriver().Patterns().SetDetectorSource(1, channel, eSlope::positive, comparator);
    TrigDriver().Patterns().Write();
    // Only the comparator's switch is put back here; its level stays at the last end until
    // TestComparators applies the front end again.
    const bool wasOn = chip.Read(reg::preamp::ComparatorOn(comparator));
    chip.SetCompEnable(true, comparator);
    int fired[2] = {};
    for (const int end : {0, 1}) {
        chip.SetCompLevel(end == 0 ? lowestCode : highestCode, comparator);
        Settling().WaitSettled();
        for (int look = 0; look < looks; ++look) fired[end] += TrigDriver().IsFired();
    }
    chip.SetCompEnable(wasOn, comparator);
    // It has to fire at all 100 looks at one end and at none at the other, whichever way round:
    // 100 and 0 pass, 100 and 3 don't. A comparator that is stuck gives a difference of 0.
    return std::abs(fired[0] - fired[1]) == looks;
}

bool TestComparators(std::string& detail) {
    EndAcquisition();
    // A copy, since MovesPastInput changes the patterns in place.
    const cHoskarTrigPatternBlock patterns = TrigDriver().Patterns();
    // All channels get the same known state before the first comparator is tested, whatever the
    // user has set.
    for (int i = 0; i < PlatformProfile().analogChannels; ++i) {
        cRuxel& chip = *Preamp(eChanId::ch1 + i);
        chip.SetCoupling(true);
        chip.SetAtten(true);
        chip.SetCoarseGain(15);
        chip.SetOffsetDac(0x20000);
    }
    for (int i = 0; i < PlatformProfile().analogChannels; ++i) {
        for (const int comparator : {0, 1}) {
            if (MovesPastInput(eChanId::ch1 + i, comparator)) continue;
            // Gives, for example, "channel 1 #2, channel 3 #1".
            detail.append(detail.empty() ? "" : ", ") +=
                "channel " + std::to_string(i + 1) + " #" + std::to_string(comparator + 1);
        }
    }
    TrigDriver().Patterns() = patterns;
    TrigDriver().Patterns().Write();
    // Undoes the coupling, attenuation, gain, offset and comparator levels that the test has set
    // in the preamplifiers.
    ApplyFrontEnd();
    return detail.empty();
}

// Starting the service hands over the list of tests and reports success; what the tests find isn't
// part of that result.
const cServiceEntry service({
    .place = eService::calibration,
    .name = "self tests",
    .start =
        [](std::string&) {
            SetSelfTests(eSelfTestGroup::hardware,
                         {{"DDR Mem Bus", TestEachAsic<TestMemoryBus>},
                          {"Acquisition Memory", TestEachAsic<TestMemory>},
                          {"Acquisition Registers", TestRegisters},
                          {"Converter Slices", TestEachAsic<TestSlices>},
                          {"Trigger Comparators", TestComparators}},
                         &CalState().running);
            return true;
        },
});

}  // namespace
}  // namespace orvista
