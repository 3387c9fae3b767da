/*
 * Translates between texts with one character per input and the pattern strings of the trigger
 * controls, which are indexed by source number. TriggerOrder and SequenceOrder say which source
 * each place in a text means; StatesOf reads a pattern in such an order and Spread writes one
 * back. The setters work on a copy of the pattern and hand it to the control only once the text is
 * accepted, so a refused text changes nothing. patternFormat matters only to the pattern trigger,
 * while the sequence commands tell digits from states by the text itself.
 */
#include "remote/commands/trigger_patterns.h"

#include <vector>

#include "controls/engine.h"
#include "remote/commands/bit_patterns.h"
#include "remote/engine/happening_reports.h"
#include "runtime/number_text.h"
#include "runtime/platform_profile.h"
#include "settings/trigger/patterns.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using enum Happening;

constexpr const char* edges = "RFE";

// Stays as it is while the instrument runs, whatever setups say.
rows::ePatternFormat patternFormat = rows::hexDigits;

// --- Which source each character of a text means

using tOrder = std::vector<eChanId>;

void AddDigitalChannels(tOrder& order) {
    // Counts down, so that d0 comes last and becomes the lowest bit of the last digit. Without
    // digital channels nothing is added.
    for (int bit = PlatformProfile().digitalChannels; bit-- > 0;) order.push_back(eChanId::d0 + bit);
}

tOrder TriggerOrder() {
    tOrder order;
    for (int channel = 0; channel < PlatformProfile().analogChannels; ++channel) {
        order.push_back(eChanId::ch1 + channel);
    }
    AddDigitalChannels(order);
    return order;
}

// Without digital channels the external input stands before the analog ones, of which there are always four then.
tOrder SequenceOrder() {
    const bool hasDigital = PlatformProfile().HasDigitalChannels();
    tOrder order;
    if (!hasDigital) order.push_back(eChanId::ext);
    // With two analog and sixteen digital channels the order is ch2, ch1, d15 to d0, 18 inputs.
    // Without digital ones it is ext, ch4 to ch1, five inputs.
    for (int channel = hasDigital ? PlatformProfile().analogChannels : 4; channel-- > 0;) {
        order.push_back(eChanId::ch1 + channel);
    }
    AddDigitalChannels(order);
    return order;
}

std::string StatesOf(const std::string& pattern, const tOrder& order) {
    std::string states;
    // The place in the pattern is the source's number, not its place in the order. at() throws if
    // the pattern is too short for a source.
    for (const eChanId source : order) states += pattern.at(std::size_t(Number(source)));
    return states;
}

// From the end on: a shorter text leaves the first sources as they are.
void Spread(std::string_view states, const tOrder& order, std::string& pattern) {
    const std::size_t count = std::min(states.size(), order.size());
    // With the order ch1 to ch4, the text "1X" puts X on ch4 and 1 on ch3. Of a text longer than
    // the order, the surplus characters at its start are dropped, so callers check the length
    // first.
    for (std::size_t fromEnd = 1; fromEnd <= count; ++fromEnd) {
        pattern.at(std::size_t(Number(order[order.size() - fromEnd]))) = states[states.size() - fromEnd];
    }
}

std::size_t DigitsFor(const tOrder& order) {
    // Rounded up: 16 inputs take four digits, 18 take five and 5 take two.
    return (order.size() + 3) / 4;
}

Happening RefuseText(const tOrder& order) {
    const std::string inputs = std::to_string(order.size()), digits = std::to_string(DigitsFor(order));
    return RefusalBecause(invalidString, "It takes the states of " + inputs + " inputs, or 0x and " + digits +
                                             (digits == "1" ? " digit" : " digits"));
}

// The first digit may stand for more inputs than are left.
Happening PutDigits(std::string_view text, const tOrder& order, std::string& states) {
    // The states must be as many as the order has sources, or this difference is wrong. For 18
    // inputs, five digits make 20 places, so two are spare.
    const std::size_t spare = 4 * DigitsFor(order) - states.size();
    std::string all = std::string(spare, '0') + states;
    // The length is checked before the digits are put in. A 1 in a spare place belongs to no
    // input: for 18 inputs a first digit of 3 (0011) passes, while 4 (0100) has its 1 at place 1,
    // below 2, and is refused. If there is no 1 at all, find gives npos, which is never below
    // spare.
    if (text.size() > 2 + DigitsFor(order) || PutHexPattern(text, all) != success || all.find('1') < spare)
        return RefuseText(order);
    states = all.substr(spare);
    return success;
}

// --- The pattern trigger

Happening PutStates(const std::string& text, std::string& pattern) {
    if (!ConsistsOf(text, "01XRF") || text.size() > TriggerOrder().size())
        return patternFormat == rows::states
                   ? RefusalBecause(invalidString, "The format is ASCii: states of the inputs")
                   : RefuseText(TriggerOrder());
    // An edge set earlier outlives a text that names none and is too short to reach its source.
    // With ch1 to ch4 and R on ch1, "01" gives R, X, 0, 1. The old edge has to be put back before
    // Spread, so that a text that does reach its source replaces it.
    const std::size_t edge = pattern.find_first_of(edges);
    const char before = edge == pattern.npos ? 'X' : pattern[edge];
    pattern.assign(pattern.size(), 'X');
    if (edge != pattern.npos && text.find_first_of(edges) == text.npos) pattern[edge] = before;
    Spread(text, TriggerOrder(), pattern);
    return success;
}

Happening PutDigits(const std::string& text, std::string& pattern) {
    // PutDigits gets the present states to work on, one for each source in the order. Spread then
    // writes all of these, and sources outside the order end as X.
    std::string states = StatesOf(pattern, TriggerOrder());
    if (const Happening result = PutDigits(text, TriggerOrder(), states); result != success) return result;
    pattern.assign(pattern.size(), 'X');
    Spread(states, TriggerOrder(), pattern);
    return success;
}

}  // namespace

Happening SetTriggerPattern(RemoteCall& call) {
    const std::string text = InCapitals(call.Text(0));
    std::string pattern = patnPattern;
    // Short texts may be both: then the format decides.
    const bool hasStates = patternFormat == rows::states || text.size() == TriggerOrder().size();
    const Happening result = hasStates ? PutStates(text, pattern) : PutDigits(text, pattern);
    if (result != success) return result;
    // This has to come before SetPatternChar, which changes the control itself: setting the copy
    // afterwards would wipe out the edge just placed.
    patnPattern.Set(pattern);
    if (!call.Given(1)) return success;
    if (!call.Given(2)) return missingParameter;
    const eChanId source{call.Value(1)};
    // With no source the pattern stays as the text made it, and the slope has no effect.
    if (source != eChanId::none)
        SetPatternChar(patnPattern, source, call.Value(2) ? ePattern::rising : ePattern::falling);
    return success;
}

Happening TriggerPattern(RemoteCall& call) {
    std::string pattern = patnPattern;
    const int edge = FindPatternEdge(pattern);
    const bool isFalling = edge >= 0 && pattern[std::size_t(edge)] == BitStateChar(ePattern::falling);
    // Taken before the edge is blanked: the states keep their edge character, while the digits,
    // which can't express one, see X there.
    const std::string states = StatesOf(pattern, TriggerOrder());
    if (edge >= 0) pattern[std::size_t(edge)] = 'X';
    const std::string digits = ParseRadixString(StatesOf(pattern, TriggerOrder()));
    // Where a digit would have to stand for known and open inputs, only states bring the pattern back.
    const bool hasDigits = patternFormat == rows::hexDigits && digits.find('$') == digits.npos;
    call.AnswerQuoted(hasDigits ? digits : states);
    // Patterns are indexed by source number, so the edge's place is also the number of its source.
    // It is negative if there is no edge.
    call.Answer(edge);
    // Only a falling edge answers 0. Without an edge the answer is 1.
    call.Answer(int{!isFalling});
    return success;
}

Happening SetTriggerPatternFormat(RemoteCall& call) {
    // Changes only how texts are read and answered; patnPattern stays as it is.
    patternFormat = rows::ePatternFormat(call.Value(0));
    return success;
}
Happening TriggerPatternFormat(RemoteCall& call) {
    call.Answer(patternFormat);
    return success;
}

// --- Any of several edges

Happening SetAnyEdgePattern(RemoteCall& call) {
    const std::string text = InCapitals(call.Text(0));
    const std::size_t inputs = TriggerOrder().size();
    if (!ConsistsOf(text, "RFEX") || text.size() > inputs)
        return RefusalBecause(invalidString, "It takes R, F, E or X for " + std::to_string(inputs) + " inputs");
    // Starts from X everywhere, so a shorter text also clears the inputs that it doesn't reach,
    // and no earlier edge survives.
    std::string pattern(std::size_t(orData.Length()), 'X');
    Spread(text, TriggerOrder(), pattern);
    orData.Set(pattern);
    return success;
}
Happening AnyEdgePattern(RemoteCall& call) {
    call.AnswerQuoted(StatesOf(orData, TriggerOrder()));
    return success;
}

// --- The two patterns of a sequence

namespace {

cStringCtrl& SequencePatternOf(const RemoteCall& call) {
    // Any suffix other than 2 means the first pattern.
    return call.Suffix(0) == 2 ? seqPattern2 : seqPattern1;
}

}  // namespace

Happening SetSequencePattern(RemoteCall& call) {
    const tOrder order = SequenceOrder();
    const bool isHex = call.Text(0).starts_with("0x");
    // The length must fit exactly, so no input is left out: with five inputs, five states or 0x
    // and two digits. The text isn't put in capitals here, so only a small x introduces digits.
    if (call.Text(0).size() != (isHex ? 2 + DigitsFor(order) : order.size())) return RefuseText(order);
    std::string pattern = SequencePatternOf(call), states = StatesOf(pattern, order);
    const Happening result = isHex ? PutDigits(call.Text(0), order, states) : PutBinaryPattern(call.Text(0), states);
    if (result != success) return result;
    // Sources that the order leaves out keep their characters, as the pattern isn't cleared first.
    Spread(states, order, pattern);
    SequencePatternOf(call).Set(pattern);
    return success;
}
Happening SequencePattern(RemoteCall& call) {
    call.AnswerQuoted(StatesOf(SequencePatternOf(call), SequenceOrder()));
    return success;
}

}  // namespace orvista
