// Availability: whether a softkey, a menu entry or a value can be used right now.
//
//     using namespace rules;
//     const cRule zoomOffered = All(Is(timeMode, eTimeMode::normal), IsNot(maskTestState, eState::on), &hasDigital);
//     const cRule fiftyOhm = Allows(chanImpedance, eImpedance::fiftyOhm);   // of a family: of the unit that is asked
//     for const cRule sourceInUse = When(IsTriggerSource, {&trigMode, &edgeSrc});
//
// A rule is data, so that the panel knows which settings decide it and asks again when one of them changes. That's why
// a predicate names the settings that it reads. Other named rules stand in it by their address.
#pragma once

#include <vector>

#include "controls/controls.h"

namespace orvista {

class cRule {
public:
    using tPredicate = bool (*)();
    enum class eTest : std::uint8_t { named, all, any, negation, predicate, present, value, allowed, offered, choice };

    cRule(const cRule* named) : mTest(eTest::named), mNamed(named) {}
    cRule(cRule&&) = default;
    cRule& operator=(cRule&&) = default;
    cRule(const cRule&) = delete;  // a rule of another file may not be built yet: use its address

    // `unit` chooses the member where the rule names a family.
    bool Holds(int unit = -1) const;
    // Adds the settings that decide it.
    void CollectControls(std::vector<ctrl::cCtrl*>& controls, int unit = -1) const;

    // For the functions below.
    cRule(eTest test, ctrl::Parent subject, std::vector<int> values = {})
        : mTest(test), mSubject(subject), mValues(std::move(values)) {}
    cRule(eTest test, std::vector<cRule> parts) : mTest(test), mParts(std::move(parts)) {}
    cRule(tPredicate predicate, std::vector<ctrl::Parent> reads)
        : mTest(eTest::predicate), mPredicate(predicate), mReads(std::move(reads)) {}

private:
    ctrl::cCtrl* Subject(const ctrl::Parent& subject, int unit) const;

    eTest mTest;
    const cRule* mNamed = nullptr;
    tPredicate mPredicate = nullptr;
    ctrl::Parent mSubject{};
    std::vector<int> mValues;
    std::vector<cRule> mParts;
    std::vector<ctrl::Parent> mReads;
};

// No rule always holds.
inline bool EvaluateAvailRule(const cRule* rule, int unit = -1) {
    return !rule || rule->Holds(unit);
}

namespace rules {

template <class C>
concept Setting = std::derived_from<C, ctrl::cCtrl> || std::derived_from<C, ctrl::cFamily>;

template <class... Rules>
std::vector<cRule> Parts(Rules&&... rules) {
    std::vector<cRule> parts;
    (parts.push_back(std::forward<Rules>(rules)), ...);
    return parts;
}
template <class... Rules>
cRule All(Rules&&... rules) {
    return {cRule::eTest::all, Parts(std::forward<Rules>(rules)...)};
}
template <class... Rules>
cRule Any(Rules&&... rules) {
    return {cRule::eTest::any, Parts(std::forward<Rules>(rules)...)};
}
inline cRule Not(cRule rule) {
    return {cRule::eTest::negation, Parts(std::move(rule))};
}
inline cRule Always() {
    return All();
}
inline cRule Never() {
    return Any();
}

inline cRule When(cRule::tPredicate predicate, std::vector<ctrl::Parent> reads) {
    return {predicate, std::move(reads)};
}

// An enumerated or whole-number setting has this value. False when the instrument hasn't the setting.
template <Setting C, class V>
cRule Is(C& setting, V value) {
    return {cRule::eTest::value, &setting, {int(value)}};
}
template <Setting C, class V>
cRule IsNot(C& setting, V value) {
    return Not(Is(setting, value));
}
template <Setting C, class V>
cRule IsOneOf(C& setting, std::initializer_list<V> values) {
    std::vector<int> numbers;
    for (const V value : values) numbers.push_back(int(value));
    return {cRule::eTest::value, &setting, std::move(numbers)};
}
template <Setting C>
cRule IsPresent(C& setting) {
    return {cRule::eTest::present, &setting};
}
// The value could be set now, or is shown in menus.
template <Setting C, class V>
cRule Allows(C& setting, V value) {
    return {cRule::eTest::allowed, &setting, {int(value)}};
}
template <Setting C, class V>
cRule Offers(C& setting, V value) {
    return {cRule::eTest::offered, &setting, {int(value)}};
}
// There is more than one value to choose from.
template <Setting C>
cRule HasChoice(C& setting) {
    return {cRule::eTest::choice, &setting};
}

}  // namespace rules

}  // namespace orvista
