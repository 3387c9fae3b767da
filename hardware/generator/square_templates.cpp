/*
 * Keeps one set of square templates for the program, writes it as text and reads replacements from
 * a file. Sections ties each marker to a span into the templates, and writing and loading both go
 * through it, so they agree on markers and lengths. Loading changes the set in place, section by
 * section, and a template whose marker isn't in the file keeps its values.
 */
#include "hardware/generator/square_templates.h"

#include <algorithm>
#include <charconv>
#include <span>
#include <sstream>
#include <string_view>
#include <utility>

#include "runtime/debug_output.h"
#include "runtime/file_system.h"

namespace orvista {
namespace {

constexpr const char* path = "\\temp\\SQ_Template.txt";

struct tSection {
    const char* marker;
    std::span<std::int16_t> values;
};

std::array<tSection, 8> Sections(tSquareTemplates& templates) {
    // Bound by position: the names must follow the order of the struct's members, and swapped
    // edges would still compile.
    auto& [rising, falling, up, down] = templates;
    return {{{"[EDGE] RISING", rising},
             {"[EDGE] FALLING", falling},
             {"[PULSE] +20ns", up[0]},
             {"[PULSE] +30ns", up[1]},
             {"[PULSE] +40ns", up[2]},
             {"[PULSE] -20ns", down[0]},
             {"[PULSE] -30ns", down[1]},
             {"[PULSE] -40ns", down[2]}}};
}

// A template is taken whole or not at all.
bool ReadValues(std::istream& text, std::span<std::int16_t> values) {
    std::array<std::int16_t, 20> read{};
    for (std::size_t i = 0; i < values.size(); ++i) {
        std::string line;
        if (!std::getline(text, line)) return false;
        // Parsing stops at the first character that isn't part of the number, so the carriage
        // return that WriteSquareTemplates puts at the end of a line does no harm.
        const auto [end, fault] = std::from_chars(line.data(), line.data() + line.size(), read[i]);
        if (fault != std::errc() || read[i] < -512 || read[i] > 511) return false;
        DebugPrintf("%d\n", read[i]);
    }
    std::copy_n(read.begin(), values.size(), values.begin());
    return true;
}

}  // namespace

tSquareTemplates& SquareTemplates() {
    static tSquareTemplates templates;
    return templates;
}

std::string WriteSquareTemplates() {
    std::string text;
    for (const tSection& section : Sections(SquareTemplates())) {
        text += (text.empty() ? "" : "\r\n") + std::string(section.marker) + "\r\n";
        for (const std::int16_t value : section.values) text += std::to_string(value) + "\r\n";
    }
    return text;
}

bool LoadSquareTemplates() {
    DebugPrintf("Updating Square Wave Template ...\n");
    const auto content = ReadWholeFile(path, 1 << 20);
    if (!content) {
        DebugPrintf("%s -- can't open or not found\n", path);
        return false;
    }
    std::istringstream text(*content);
    // ReadValues takes its lines from the same stream, so the search for markers goes on behind
    // them. A refused section is reported, and the result is still true.
    for (std::string line; std::getline(text, line);)
        for (const tSection& section : Sections(SquareTemplates()))
            if (line.find(section.marker) != std::string::npos && !ReadValues(text, section.values))
                DebugPrintf("%s -- a value is missing or isn't from -512 to 511\n", section.marker);
    return true;
}

}  // namespace orvista
