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

void addDigitalChannels(tOrder& order) {
    for (int bit = PlatformProfile().digitalChannels; bit-- > 0;) order.push_back(eChanId::d0 + bit);
}

tOrder triggerOrder() {
    tOrder order;
    for (int channel = 0; channel < PlatformProfile().analogChannels; ++channel) {
        order.push_back(eChanId::ch1 + channel);
    }
    addDigitalChannels(order);
    return order;
}

// Without digital channels the external input stands before the analog ones, of which there are always four then.
tOrder sequenceOrder() {
    const bool hasDigital = PlatformProfile().HasDigitalChannels();
    tOrder order;
    if (!hasDigital) order.push_back(eChanId::ext);
    for (int channel = hasDigital ? PlatformProfile().analogChannels : 4; channel-- > 0;) {
        order.push_back(eChanId::ch1 + channel);
    }
    addDigitalChannels(order);
    return order;
}

std::string statesOf(const std::string& pattern, const tOrder& order) {
    std::string states;
    for (const eChanId source : order) states += pattern.at(std::size_t(Number(source)));
    return states;
}

// From the end on: a shorter text leaves the first sources as they are.
void spread(std::string_view states, const tOrder& order, std::string& pattern) {
    const std::size_t count = std::min(states.size(), order.size());
    for (std::size_t fromEnd = 1; fromEnd <= count; ++fromEnd) {
        pattern.at(std::size_t(Number(order[order.size() - fromEnd]))) = states[states.size() - fromEnd];
    }
}

std::size_t digitsFor(const tOrder& order) {
    return (order.size() + 3) / 4;
}

Happening RefuseText(const tOrder& order) {
    const std::string inputs = std::to_string(order.size()), digits = std::to_string(digitsFor(order));
    return RefusalBecause(invalidString, "It takes the states of " + inputs + " inputs, or 0x and " + digits +
                                             (digits == "1" ? " digit" : " digits"));
}

// The first digit may stand for more inputs than are left.
Happening PutDigits(std::string_view text, const tOrder& order, std::string& states) {
    const std::size_t spare = 4 * digitsFor(order) - states.size();
    std::string all = std::string(spare, '0') + states;
    if (text.size() > 2 + digitsFor(order) || PutHexPattern(text, all) != success || all.find('1') < spare)
        return RefuseText(order);
    states = all.substr(spare);
    return success;
}

// --- The pattern trigger

Happening putStates(const std::string& text, std::string& pattern) {
    if (!ConsistsOf(text, "01XRF") || text.size() > triggerOrder().size())
        return patternFormat == rows::states
                   ? RefusalBecause(invalidString, "The format is ASCii: states of the inputs")
                   : RefuseText(triggerOrder());
    const std::size_t edge = pattern.find_first_of(edges);
    const char before = edge == pattern.npos ? 'X' : pattern[edge];
    pattern.assign(pattern.size(), 'X');
    if (edge != pattern.npos && text.find_first_of(edges) == text.npos) pattern[edge] = before;
    spread(text, triggerOrder(), pattern);
    return success;
}

Happening putDigits(const std::string& text, std::string& pattern) {
    std::string states = statesOf(pattern, triggerOrder());
    if (const Happening result = PutDigits(text, triggerOrder(), states); result != success) return result;
    pattern.assign(pattern.size(), 'X');
    spread(states, triggerOrder(), pattern);
    return success;
}

}  // namespace

Happening setTriggerPattern(RemoteCall& call) {
    ResolveCtrlSys();
    const std::string text = InCapitals(call.text(0));
    std::string pattern = patnPattern;
    // Short texts may be both: then the format decides.
    const bool hasStates = patternFormat == rows::states || text.size() == triggerOrder().size();
    const Happening result = hasStates ? putStates(text, pattern) : putDigits(text, pattern);
    if (result != success) return result;
    patnPattern.Set(pattern);
    if (!call.given(1)) return success;
    if (!call.given(2)) return missingParameter;
    const eChanId source{call.value(1)};
    if (source != eChanId::none)
        setPatternChar(patnPattern, source, call.value(2) ? ePattern::rising : ePattern::falling);
    return success;
}

Happening triggerPattern(RemoteCall& call) {
    ResolveCtrlSys();
    std::string pattern = patnPattern;
    const int edge = findPatternEdge(pattern);
    const bool isFalling = edge >= 0 && pattern[std::size_t(edge)] == bitStateChar(ePattern::falling);
    const std::string states = statesOf(pattern, triggerOrder());
    if (edge >= 0) pattern[std::size_t(edge)] = 'X';
    const std::string digits = parseRadixString(statesOf(pattern, triggerOrder()));
    // Where a digit would have to stand for known and open inputs, only states bring the pattern back.
    const bool hasDigits = patternFormat == rows::hexDigits && digits.find('$') == digits.npos;
    call.answerQuoted(hasDigits ? digits : states);
    call.answer(edge);
    call.answer(int{!isFalling});
    return success;
}

Happening setTriggerPatternFormat(RemoteCall& call) {
    patternFormat = rows::ePatternFormat(call.value(0));
    return success;
}
Happening triggerPatternFormat(RemoteCall& call) {
    call.answer(patternFormat);
    return success;
}

// --- Any of several edges

Happening setAnyEdgePattern(RemoteCall& call) {
    const std::string text = InCapitals(call.text(0));
    const std::size_t inputs = triggerOrder().size();
    if (!ConsistsOf(text, "RFEX") || text.size() > inputs)
        return RefusalBecause(invalidString, "It takes R, F, E or X for " + std::to_string(inputs) + " inputs");
    std::string pattern(std::size_t(orData.Length()), 'X');
    spread(text, triggerOrder(), pattern);
    orData.Set(pattern);
    return success;
}
Happening anyEdgePattern(RemoteCall& call) {
    ResolveCtrlSys();
    call.answerQuoted(statesOf(orData, triggerOrder()));
    return success;
}

// --- The two patterns of a sequence

namespace {

cStringCtrl& sequencePatternOf(const RemoteCall& call) {
    return call.suffix(0) == 2 ? seqPattern2 : seqPattern1;
}

}  // namespace

Happening setSequencePattern(RemoteCall& call) {
    ResolveCtrlSys();
    const tOrder order = sequenceOrder();
    const bool isHex = call.text(0).starts_with("0x");
    if (call.text(0).size() != (isHex ? 2 + digitsFor(order) : order.size())) return RefuseText(order);
    std::string pattern = sequencePatternOf(call), states = statesOf(pattern, order);
    const Happening result = isHex ? PutDigits(call.text(0), order, states) : PutBinaryPattern(call.text(0), states);
    if (result != success) return result;
    spread(states, order, pattern);
    sequencePatternOf(call).Set(pattern);
    return success;
}
Happening sequencePattern(RemoteCall& call) {
    ResolveCtrlSys();
    call.answerQuoted(statesOf(sequencePatternOf(call), sequenceOrder()));
    return success;
}

}  // namespace orvista
