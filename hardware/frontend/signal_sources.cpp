/*
 * Tells the kind, the index within the kind and the names of a signal source, and holds the one
 * shared tSignalSources. Kinds come from a table of first numbers, names from a table with one row
 * per source, so both depend on the numbering of eChanId.
 */
#include "hardware/frontend/signal_sources.h"

#include <array>

namespace orvista {
namespace {

// kNames is indexed by the source's number, so its rows follow eChanId and not the menu order of
// sourceValues.
struct tSourceName {
    std::string_view keyword;
    std::string_view label;
};

// clang-format off
constexpr std::array<tSourceName, kSources> kNames{{
    {"ch1", ""},      {"ch2", ""},      {"ch3", ""},         {"ch4", ""},
    {"ext", "E"},     {"aux", "Aux"},   {"line", "Line Trigger"},
    {"wgen", "WaveGen Trigger"},        {"wgenMod", "WaveGen Modulation Trigger"},
    {"d0", "D0"},     {"d1", "D1"},     {"d2", "D2"},        {"d3", "D3"},
    {"d4", "D4"},     {"d5", "D5"},     {"d6", "D6"},        {"d7", "D7"},
    {"d8", "D8"},     {"d9", "D9"},     {"d10", "D10"},      {"d11", "D11"},
    {"d12", "D12"},   {"d13", "D13"},   {"d14", "D14"},      {"d15", "D15"},
    {"f1", "Math"},   {"f2", "g(t)"},   {"f3", "Function 3"}, {"f4", "Function 4"},
    {"b1", "BUS1"},   {"b2", "BUS2"},
    {"ser1", "S1"},   {"ser2", "S2"},   {"ser3", "S3"},      {"ser4", "S4"},
    {"R1", "Ref 1"},  {"R2", "Ref 2"},  {"R3", "Ref 3"},     {"R4", "Ref 4"},
}};
// clang-format on

struct tKindStart {
    eChanId first;
    eSourceKind kind;
};

// In ascending order; a kind ends where the next one starts.
constexpr std::array<tKindStart, 8> kKinds{{
    {eChanId::ch1, eSourceKind::analog},
    {eChanId::ext, eSourceKind::triggerInput},
    {eChanId::d0, eSourceKind::digitalBit},
    {eChanId::f1, eSourceKind::function},
    {eChanId::b1, eSourceKind::digitalBus},
    {eChanId::ser1, eSourceKind::serialBus},
    {eChanId::r1, eSourceKind::reference},
    {eChanId{kSources}, eSourceKind::triggerInput},
}};

// Finds the last row that starts at or before the source: d3 is 12, which lies from d0 at 9 up to
// f1 at 25, so it gets the row of d0.
const tKindStart& StartOf(eChanId source) {
    std::size_t i = 0;
    while (i + 1 < kKinds.size() && kKinds[i + 1].first <= source) ++i;
    // Negative numbers such as none take the last row, which also catches those from kSources up.
    return source < eChanId::ch1 ? kKinds.back() : kKinds[i];
}

bool Exists(eChanId source) {
    return Number(source) >= 0 && Number(source) < kSources;
}

}  // namespace

eSourceKind KindOf(eChanId source) {
    return StartOf(source).kind;
}

int IndexInKind(eChanId source) {
    // For example, r2 is 36 and its kind starts at 35, which gives 1.
    return Number(source) - Number(StartOf(source).first);
}

std::string_view KeywordOf(eChanId source) {
    return Exists(source) ? kNames[Number(source)].keyword : std::string_view{};
}

std::string_view LabelOf(eChanId source) {
    return Exists(source) ? kNames[Number(source)].label : std::string_view{};
}

tSignalSources& SignalSources() {
    // Constructed once on the first call, even if several threads arrive together.
    static tSignalSources sources;
    return sources;
}

}  // namespace orvista
