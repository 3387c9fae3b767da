// The wave generator's arbitrary waveform as a table of times and volts. Any table of numbers can be recalled: a column
// of it becomes the waveform, and times beside it its period.

#include "storage/arbitrary_format.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <string_view>
#include <utility>
#include <vector>

#include "hardware/generator/arbitrary_waveform.h"
#include "hardware/generator/generator_settings.h"
#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"
#include "runtime/number_text.h"
#include "runtime/path_names.h"
#include "runtime/platform_profile.h"
#include "settings/wavegen/generator_routines.h"
#include "settings/wavegen/wavegen_controls.h"
#include "storage/file_format.h"

namespace orvista {
namespace {

bool SaveArb(const std::string& path) {
    const std::shared_ptr<const tArbCurve> curve = ArbMgr().Curve();
    std::string text = "x-axis,WaveGen-ARB\nsecond,Volt\n";
    const double interval = curve->period / static_cast<double>(curve->points.size());
    for (std::size_t i = 0; i < curve->points.size(); ++i) {
        char time[32];
        std::snprintf(time, sizeof time, "%E,", static_cast<double>(i) * interval);
        text += time + FormatNumber(curve->points[i] + curve->offset, 1e-4, maxNumberDigits, realSettingText) + "\n";
    }
    return WriteWholeFile(path, text);
}

// --- Recall

constexpr std::size_t largestFile = 5'000'000, mostColumns = 5;
using tColumns = std::array<std::vector<double>, mostColumns>;

int wantedColumn = 0;

// The number that a field begins with.
std::optional<double> NumberOf(std::string_view field) {
    const std::size_t start = field.find_first_not_of(" \t\"");
    if (start == field.npos) return {};
    field.remove_prefix(start);
    if (field.starts_with('+')) field.remove_prefix(1);
    double number = 0;
    const auto [end, error] = std::from_chars(field.data(), field.data() + field.size(), number);
    return error == std::errc() && std::isfinite(number) ? std::optional(number) : std::nullopt;
}

// Between the fields of a line stands the first of these that it has.
char SeparatorOf(std::string_view line) {
    for (const char separator : {';', '\t', ','})
        if (line.find(separator) != line.npos) return separator;
    return ' ';
}

// Lines that begin with a word, such as titles and units, hold no values. Commas within a field are decimal ones.
void ReadLine(std::string text, tColumns& columns) {
    const char separator = SeparatorOf(text);
    if (separator != ',') std::ranges::replace(text, ',', '.');
    std::string_view line = text;
    for (std::size_t column = 0; column < mostColumns; ++column) {
        line.remove_prefix(std::min(line.find_first_not_of(' '), line.size()));
        const std::size_t fieldEnd = line.find(separator);
        const std::string_view field = line.substr(0, fieldEnd);
        if (const std::optional<double> number = NumberOf(field))
            columns[column].push_back(*number);
        else if (column == 0 && field.find_first_not_of(" \t\r") != field.npos)
            return;
        if (fieldEnd == line.npos) return;
        line.remove_prefix(fieldEnd + 1);
    }
}

tColumns ReadColumns(std::string_view text) {
    tColumns columns;
    while (!text.empty()) {
        const std::size_t end = text.find('\n');
        ReadLine(std::string(text.substr(0, end)), columns);
        text.remove_prefix(end == text.npos ? text.size() : end + 1);
    }
    return columns;
}

// Counted from 0; a negative one when the user wants none of them.
int ChooseColumn(const tColumns& columns, int wanted) {
    if (wanted > 0) return wanted - 1;
    int last = static_cast<int>(mostColumns) - 1;
    while (last > 0 && columns[static_cast<std::size_t>(last)].empty()) --last;
    if (last < 2 || wanted < 0) return std::min(last, 1);
    const eDialog dialogs[] = {eDialog::choiceOf3, eDialog::choiceOf4, eDialog::choiceOf5};
    return hooks::askUser(dialogs[last - 2], {.id = eMessage::askWhichWaveform, .type = MessageType::panelStays}) - 1;
}

// A first column of as many values is the time: each point lasts as long as one step of it.
void TakePeriod(const std::vector<double>& times, std::size_t values) {
    if (times.size() != values || values < 2) return;
    const double span = times.back() - times.front();
    if (!(span > 0)) return;
    const ctrl::Limits frequencies = GetFrequencyLimits(eFgenSig::arbitrary);
    const double steps = static_cast<double>(values - 1);
    ArbMgr().SetPeriod(std::clamp(span * (steps + 1) / steps, 1 / frequencies.max, 1 / frequencies.min));
}

bool Fails(eFileError error) {
    SetLastFileError(error);
    return false;
}

bool RecallArb(const std::string& path) {
    const int wanted = std::exchange(wantedColumn, 0);
    if (GetFileSize(path) > largestFile) return Fails(eFileError::tooLarge);
    const std::optional<std::string> text = ReadWholeFile(path, largestFile);
    if (!text) return false;
    const tColumns columns = ReadColumns(*text);
    const int column = ChooseColumn(columns, wanted);
    if (column < 0) return Fails(eFileError::aborted);
    if (column >= static_cast<int>(mostColumns)) return Fails(eFileError::columnMissing);
    const std::vector<double>& volts = columns[static_cast<std::size_t>(column)];
    if (volts.empty()) return Fails(eFileError::columnEmpty);

    // 0 V belongs to the range.
    const auto [low, high] = std::ranges::minmax(volts);
    ArbMgr().LoadVolts(volts, {std::min(low, 0.0), std::max(high, 0.0)},
                       GetAmplitudeLimits(ctrl::fgenImpedance, eFgenSig::arbitrary),
                       GetOffsetLimits(ctrl::fgenImpedance, eFgenSig::arbitrary));
    if (column > 0) TakePeriod(columns[0], volts.size());
    ctrl::ApplyLoadedArb();
    return true;
}

bool HasGenerator() {
    return PlatformProfile().waveGenerator;
}

const cFileFormat format({
    .id = eSaveFormatId::arbitrary,
    .extension = "csv",
    .save = SaveArb,
    .isAvailable = HasGenerator,
    .recalledAs = eRecallType::arbitrary,
    .recall = RecallArb,
    .isRecallable = HasGenerator,
    .folder = arbFolder,
    .slots = 4,
    .slotPath = MakeArbPath,
});

}  // namespace

void SetArbColumn(int column) {
    wantedColumn = column;
}

}  // namespace orvista
