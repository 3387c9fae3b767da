// All that can be measured on one signal, as a text that follows the signal until the next key.

#include <algorithm>
#include <span>
#include <vector>

#include "hardware/records/run_state.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/hooks/event_handlers.h"
#include "runtime/hooks/hooks.h"
#include "settings/measurement/results.h"
#include "ui/messages/text_layout.h"
#include "ui/readouts/measurement_text.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/status/status_area.h"

namespace orvista {
namespace {

constexpr tMenuText channel{"Channel"};
// Serves twice: values are shortened to this width, and the left half's values are filled up to
// it, so the right half's names start in one column.
constexpr int valueColumn = 5 * tabWidth;

struct tLine {
    std::string name, value;
};

// In the order of the menu.
std::vector<tLine> Lines(const tMeasSnapshot& snapshot) {
    std::vector<tLine> lines;
    for (const tEnumEntry& type : measTypeValues) {
        const auto found = snapshot.results.find(eMeasType{type.value});
        if (!type.IsValue() || found == snapshot.results.end()) continue;
        // Relies on the order of eMeasStatus: what comes before incomplete has a number to show,
        // the rest gets dashes.
        const bool isMeasured = found->second.status < eMeasStatus::incomplete;
        lines.push_back({MenuText(type.text), isMeasured ? FormatMeasResultText(found->second, valueColumn, plainFont)
                                                         : std::string("- - -")});
    }
    return lines;
}

int NameColumn(std::span<const tLine> lines) {
    std::vector<std::string> names;
    for (const tLine& line : lines) names.push_back(line.name);
    return ColumnBehind(names);
}

std::string Summary(const tMeasSnapshot& snapshot) {
    std::string text = kAnalogSources.IsMember(snapshot.source) ? MenuText(channel) + " " : "";
    text += SourceSymbol(snapshot.source) + "\n";
    const std::vector<tLine> lines = Lines(snapshot);
    const std::size_t rows = (lines.size() + 1) / 2;
    const std::span left(lines.begin(), rows), right(lines.begin() + rows, lines.end());
    // Each half has its own name column, so that a long name in one doesn't widen the other.
    const int leftNames = NameColumn(left), rightNames = NameColumn(right);
    for (std::size_t row = 0; row < rows; ++row) {
        text += "\n" + FilledUp(left[row].name, leftNames);
        if (row >= right.size()) {
            text += left[row].value;
        } else {
            text += FilledUp(left[row].value, valueColumn) + FilledUp(right[row].name, rightNames) + right[row].value;
        }
    }
    return text;
}

const cEventHandler measured(Os::eEvent::allMeasurements, [] {
    constexpr eMessage box = eMessage::allMeasurements;
    const tMeasSnapshot snapshot = MeasAnalyzerResults().Snapshot();
    // Nothing measured, or no longer asked for: the panel goes.
    if (snapshot.results.empty() || !RunState().Is(eRunFlag::measureAll)) {
        hooks::clearMessage(MessageType::panelStays, box);
    } else if (snapshot.passes > 1 && !IsMessageShown(box)) {
        MeasAnalyzerResults().ClearSnapshot();  // a key has taken it away
    } else {
        // Shows the text the first time and replaces it on later passes, which is how it follows
        // the signal.
        hooks::showMessage({.id = box, .type = MessageType::panelStays, .texts = {Summary(snapshot)}});
    }
    return eEventOutcome::redraw;
});

}  // namespace
}  // namespace orvista
