/*
 * Writes the mask in use, with the settings that belong to it, as the text of a mask file, and
 * takes such a text back. Saving asks the instrument's own command interpreter for its settings
 * and keeps the answers as command lines; loading sends such lines through the same interpreter. A
 * load has a fixed order: the settings, then the regions and the title, their copy in the
 * settings, the start of the test, and last the commands of a test sequence. One fault at most is
 * told, even when several things went wrong.
 */
#include "applications/mask_test/mask_store.h"

#include <algorithm>
#include <span>

#include "applications/mask_test/mask_file.h"
#include "applications/mask_test/mask_settings.h"
#include "applications/mask_test/mask_test.h"
#include "controls/engine.h"
#include "hardware/records/signal_path.h"
#include "runtime/hooks/own_commands.h"
#include "runtime/platform_profile.h"
#include "settings/mask/mask_controls.h"
#include "settings/power/power_controls.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista {
namespace {

using namespace ctrl;

bool TriggersOnGenerator() {
    return trigMode == eTrigMode::edge && (edgeSrc == eChanId::wgen || edgeSrc == eChanId::wgenMod);
}

std::vector<tMaskFile::tSetupLine> DescribeSetup() {
    std::vector<tMaskFile::tSetupLine> lines{{0, ":MTES:SCAL:BIND 0"}};
    const std::unique_ptr<cStrDrv> driver = hooks::openStringDriver(false);
    if (!driver) return {};
    for (const char* query :
         {":MTES:ISEN?", ":MTES:CHAN?", ":TIM?", ":TRIG?", ":WGEN?", ":ACQ?", ":DISP?", ":MTES?", ":MTES:TSEQ?"}) {
        std::string answer;
        if (query == std::string_view(":WGEN?") && !TriggersOnGenerator()) continue;
        if (!driver->ParseStr(query, &answer)) continue;
        // A line for each command that starts anew.
        for (std::size_t start = 0; start < answer.size();) {
            // Only the semicolon is passed over, so the next command keeps its colon: ":A 1;:B 2"
            // gives ":A 1" and, from position 5, ":B 2". A semicolon without a colon behind it
            // stays within its line.
            const std::size_t end = std::min(answer.find(";:", start), answer.size());
            std::string line = answer.substr(start, end - start);
            std::erase_if(line, [](char c) { return c == '\n' || c == '\r'; });
            if (!line.empty()) lines.push_back({0, std::move(line)});
            start = end + 1;
        }
    }
    return lines;
}

// In a file by hand, %d stands for the number of the mask's source.
void FillInSource(std::string& commands) {
    const char digit = static_cast<char>('1' + (maskTestSrc.IsEmpty() ? 0 : IndexInKind(maskTestSrc)));
    for (std::size_t at = 0; (at = commands.find('%', at)) != commands.npos && at + 1 < commands.size(); ++at)
        if (commands[at + 1] == 'd' || commands[at + 1] == 'D') commands.replace(at, 2, 1, digit);
}

// What larger models say of their other channels.
bool IsOfMissingChannel(std::string_view commands) {
    constexpr std::string_view start = ":CHAN";
    // The character after :CHAN counts as the number. With two analog channels, :CHAN3 gives 3 and
    // is left out; a letter gives more than 4, so that line is tried like others.
    const int number = commands.starts_with(start) && commands.size() > start.size() ? commands[start.size()] - '0' : 0;
    return number > PlatformProfile().analogChannels && number <= 4;
}

// Returns the number of the first line that failed, or 0. Each command settles the settings, and lets the signal path
// go on.
int RunSetup(std::span<const tMaskFile::tSetupLine> lines) {
    if (lines.empty()) return 0;
    int failed = 0;
    const std::unique_ptr<cStrDrv> driver = hooks::openStringDriver(false);
    for (auto [number, commands] : lines) {
        if (IsOfMissingChannel(commands)) continue;
        FillInSource(commands);
        const bool isDone = driver && IsMaskSetup(commands) && driver->ParseStr(commands);
        if (!isDone && failed == 0) failed = number;
    }
    return failed;
}

tMessage Fault(eMessage message, int number, std::string_view line = {}) {
    return {.id = message, .texts = {std::to_string(number), std::string(line)}};
}

// Enough of it to be recognised, and as it may stand in an error's text.
std::string LineOf(std::string_view text, int number) {
    // Lines count from 1. When no line end is left, the whole text is removed; when the text is
    // empty, size() - 1 wraps around and the + 1 makes it 0, so nothing is removed.
    constexpr std::size_t enough = 40;
    while (--number > 0) text.remove_prefix(std::min(text.find('\n'), text.size() - 1) + 1);
    std::string line(text.substr(0, std::min(text.find_first_of("\r\n"), enough)));
    for (char& c : line) c = c == '"' ? '\'' : c < ' ' || c > '~' ? ' ' : c;
    return line;
}

}  // namespace

std::string MaskAsText() {
    ResolveCtrlSys();
    std::vector<tMaskRegion> regions = MaskTest().Regions();
    if (regions.empty()) return {};
    return WriteMaskFile({maskTitle.Get(), std::move(regions), DescribeSetup()});
}

tMaskLoad LoadMask(std::string_view text) {
    if (pwrState) return {false, {eMessage::powerAnalysisRuns}};
    tMaskReading reading = ReadMaskFile(text);
    const auto fail = [](const tMessage& fault) {
        ClearMask();
        return tMaskLoad{false, fault};
    };
    if (!reading.mask)
        return fail(reading.faultyLine <= 1 ? tMessage{eMessage::noMaskInFile}
                                            : Fault(eMessage::lineFailed, reading.faultyLine));
    // A sequence comes last: it needs the mask.
    std::vector<tMaskFile::tSetupLine>& setup = reading.mask->setup;
    // The partition is stable, so the commands keep their order within both parts.
    const auto sequence = std::stable_partition(setup.begin(), setup.end(), [](const tMaskFile::tSetupLine& line) {
        return line.commands.find(":TSEQ") == std::string::npos;
    });
    const int failed = RunSetup({setup.begin(), sequence});
    if (reading.faultyLine == 0) reading.faultyLine = failed;

    // This also withdraws an automatic mask that is awaited, and empties the regions, so
    // SetRegions does not take the new ones for those it has.
    ClearMask();
    const bool isLoaded = MaskTest().SetRegions(reading.mask->regions);
    const std::optional<int> refused = MaskTest().RefusedRegion();
    if (!isLoaded) return fail(Fault(eMessage::regionFailed, refused.value_or(0) + 1));
    MaskTest().SetTitle(reading.mask->title);
    // The copy comes before the start of the test: EffMaskRegion reads the regions from the
    // settings, and would clear the mask if it found none there.
    TakeMaskIntoSettings();
    maskTestState.Set(eState::on);
    const int notStarted = RunSetup({sequence, setup.end()});
    if (reading.faultyLine == 0) reading.faultyLine = notStarted;
    // A refused region is told before a faulty line.
    if (refused) return {true, Fault(eMessage::loadedButForRegion, *refused + 1)};
    if (reading.faultyLine != 0)
        return {true, Fault(eMessage::loadedButForLine, reading.faultyLine, LineOf(text, reading.faultyLine))};
    return {true, {}};
}

}  // namespace orvista
