/*
 * Evaluates availability rules against the present settings and gathers the settings that decide
 * them. Holds walks a tree: combined rules ask their parts, while the others find one control and
 * question it. CollectControls walks the same tree, but for a predicate it depends on the settings
 * listed with it.
 */
#include "controls/availability.h"

#include <algorithm>

namespace orvista {

namespace {

// -1 stands for a kind without a comparable value. A fraction is cut off, so 2.7 compares as 2.
int ValueOf(const ctrl::cCtrl& control) {
    if (control.Kind() == ctrl::eKind::enumerated) return static_cast<const ctrl::cEnumBaseCtrl&>(control).Value();
    if (control.Kind() == ctrl::eKind::numeric) return int(static_cast<const ctrl::cContCtrl&>(control).Number());
    return -1;
}

}  // namespace

ctrl::cCtrl* cRule::Subject(const ctrl::Parent& subject, int unit) const {
    if (!subject.family) return subject.control;
    if (subject.unit >= 0) unit = subject.unit;
    // In a family of 4, the default unit -1 gives member 0 and unit 7 gives member 3. The family
    // needs at least one member.
    return &subject.family->Member(std::clamp(unit, 0, subject.family->Size() - 1));
}

bool cRule::Holds(int unit) const {
    const auto holds = [unit](const cRule& rule) { return rule.Holds(unit); };
    switch (mTest) {
        case eTest::named:
            return EvaluateAvailRule(mNamed, unit);
        // Without parts all_of is true and any_of is false, which Always and Never rest on.
        case eTest::all:
            return std::all_of(mParts.begin(), mParts.end(), holds);
        case eTest::any:
            return std::any_of(mParts.begin(), mParts.end(), holds);
        case eTest::negation:
            return !mParts.front().Holds(unit);
        case eTest::predicate:
            return mPredicate();
        default:
            break;
    }
    const ctrl::cCtrl* control = Subject(mSubject, unit);
    // An absent setting fails each test below, so IsNot, as a negation, holds for it.
    if (!control || !control->IsPresent()) return false;
    if (mTest == eTest::present) return true;
    if (mTest == eTest::choice) return control->HasChoice();
    if (mTest == eTest::value) return std::find(mValues.begin(), mValues.end(), ValueOf(*control)) != mValues.end();
    if (control->Kind() != ctrl::eKind::enumerated) return false;
    const auto& enumerated = static_cast<const ctrl::cEnumBaseCtrl&>(*control);
    return mTest == eTest::allowed ? enumerated.Accepts(mValues.front())
                                   : enumerated.OfferedSet().IsMember(mValues.front());
}

// A setting that two parts read is added twice.
void cRule::CollectControls(std::vector<ctrl::cCtrl*>& controls, int unit) const {
    if (mNamed) mNamed->CollectControls(controls, unit);
    for (const cRule& part : mParts) part.CollectControls(controls, unit);
    for (const ctrl::Parent& read : mReads) controls.push_back(Subject(read, unit));
    if (ctrl::cCtrl* subject = Subject(mSubject, unit)) controls.push_back(subject);
}

const cRule inNoMenu = rules::Never();

}  // namespace orvista
