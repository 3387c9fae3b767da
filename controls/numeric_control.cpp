/*
 * Implements settings that hold a number. A set stores what was asked, and StandardCheck then fits
 * it: Fit rounds, applies the limits and keeps a distance from partner settings. The asked value
 * stays beside the fitted one, so a value cut off by limits can return once they widen. The base
 * class does limits, stepping and partners in double, and the template stores the values in their
 * own type.
 */
#include "controls/numeric_control.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>
#include <utility>

#include "controls/engine.h"
#include "controls/value_words.h"
#include "runtime/number_rounding.h"

namespace orvista::ctrl {

namespace {

// Converts to the setting's type, holding integers at the ends of their range: 3e9 becomes
// 2147483647 as a 32-bit signed number and -5 becomes 0 as an unsigned one. Halves round away from
// zero, so 2.5 gives 3.
template <class T>
T Saturated(double value) {
    if constexpr (std::is_floating_point_v<T>) {
        return T(value);
    } else {
        // The negated comparison also catches NaN, which would otherwise reach llround.
        if (!(value > double(std::numeric_limits<T>::min()))) return std::numeric_limits<T>::min();
        // As a double, the largest 64-bit signed number rounds up to 2^63, which no longer fits;
        // >= catches that value too.
        if (value >= double(std::numeric_limits<T>::max())) return std::numeric_limits<T>::max();
        return T(std::llround(value));
    }
}

}  // namespace

cContCtrl::cContCtrl(const tHead& head, int unit, const tNumeric& numeric)
    : cCtrl(head, unit),
      mDeclared(numeric.limits),
      mLimits(Has(muxedLimits) ? Entries() : 1, cSharedLimits(numeric.limits)),
      mFormat(numeric.format),
      mDigits(numeric.digits),
      mStepping(numeric.stepping),
      mStepDigits(numeric.stepDigits),
      mAbove(numeric.above),
      mBelow(numeric.below) {
    AddParent(mAbove);
    AddParent(mBelow);
}

// Resolution and step are carried over from the present limits.
void cContCtrl::SetRange(double min, double max, int mux) {
    const Limits before = GetLimits(mux);
    SetLimits({min, max, before.resolution, before.step}, mux);
}

void cContCtrl::SetFormat(const tUnit& format) {
    if (mFormat.exchange(format, std::memory_order_relaxed) != format) GuiMark();  // the value reads otherwise
}

// Takes the limits as bit patterns, so no digit is lost; 0.0 and -0.0 give different images.
cCtrl::tImage cContCtrl::LimitsImage(int entry) const {
    const Limits limits = GetLimits(entry);
    return {{std::bit_cast<std::uint64_t>(limits.min), std::bit_cast<std::uint64_t>(limits.max),
             std::bit_cast<std::uint64_t>(limits.resolution), std::bit_cast<std::uint64_t>(limits.step)}};
}

// Tests the value as it is, without rounding; both ends are allowed and NaN is refused.
bool cContCtrl::Accepts(double value, int mux) const {
    const Limits limits = GetLimits(mux);
    return value >= limits.min && value <= limits.max;
}

bool cContCtrl::SetToMin(int mux, const char* by) {
    return SetNumber(GetLimits(mux).min, mux, by);
}
bool cContCtrl::SetToMax(int mux, const char* by) {
    return SetNumber(GetLimits(mux).max, mux, by);
}
// False as well when the maximum lies below the minimum.
bool cContCtrl::HasChoice(int mux) const {
    return GetLimits(mux).max > GetLimits(mux).min;
}

// Moves by steps in one of three ways, then holds the result within the limits or wraps it. With
// limits 0 to 10, a linear step of 1 and a value of 9, two steps reach 11: this becomes 10, or 0
// with wrap.
bool cContCtrl::Step(int steps, bool wrap, int mux, const char* by) {
    const Limits limits = GetLimits(mux);
    const double now = Number(mux);
    double value = now;
    if (mStepping == eStepping::linear) {
        value = RoundToResolution(now + steps * limits.Step(), limits.resolution, maxNumberDigits);
    } else if (mStepping == eStepping::digits) {
        // The count and the direction are passed separately, so the count is made positive.
        value = StepValue(now, limits.resolution, std::abs(steps), mStepDigits, steps > 0);
    } else {
        value = TableStep(NearestTableStep(now) - steps);  // the table descends
    }
    // The knob stays within the limits, so that a value doesn't creep on when they widen later.
    const double kept = std::clamp(value, limits.min, std::max(limits.min, limits.max));
    if (kept != value) {
        const bool upper = value > kept;
        if (wrap) {
            value = upper ? limits.min : limits.max;
        } else {
            value = kept;
            // The value is already at the limit when it is set, so with limits in order
            // StandardCheck won't report it as coerced; the message has to come from here.
            if (!Has(noLimitMessage))
                cCtrlEngineOperator::Get().ShowStatus(*this, eCheck::coercedUnchanged, true, upper ? 1 : -1);
        }
    }
    return SetNumber(value, mux, by);
}

// A negative digit count stands for the setting's own digits.
std::string cContCtrl::FormatValue(unsigned form, int digits, int mux) const {
    return FormatNumber(Number(mux), GetLimits(mux).resolution, digits < 0 ? mDigits : digits, form, mFormat);
}

// A family gives the member with this control's unit, or member 0 when the unit is negative.
// Otherwise the result may be null, and callers test for that. The casts are unchecked, so a
// partner must be a cContCtrl.
cContCtrl* cContCtrl::Partner(const Parent& parent) const {
    if (parent.family) return static_cast<cContCtrl*>(&parent.family->Member(Unit() < 0 ? 0 : Unit()));
    return static_cast<cContCtrl*>(parent.control);
}

// Equal values count as out of order; a missing partner sets no condition.
bool cContCtrl::IsAskedInOrder(int entry) const {
    const cContCtrl *const lower = Partner(mAbove), *const upper = Partner(mBelow);
    return (!lower || Asked(entry) > lower->Asked(entry)) && (!upper || Asked(entry) < upper->Asked(entry));
}

// Rounds first, then limits, then keeps clear of the partners. The limit side comes from the
// unrounded value: with a resolution of 0.01 and a maximum of 10, 10.0005 is within the slack of
// 0.001 and counts as no limit, 10.01 does not.
double cContCtrl::Fit(double value, int entry) {
    const Limits limits = GetLimits(entry);
    const double rounded = RoundToResolution(value, limits.resolution, IsWhole(ValueType()) ? 0 : mDigits);
    const double slack = std::min(0.5 * limits.resolution, 0.001);  // what rounding hides is no limit
    mLimitSide = value < limits.min - slack ? -1 : value > limits.max + slack ? 1 : 0;
    // The minimum is applied last, so it wins if the limits are reversed.
    double fitted = rounded > limits.max ? limits.max : rounded;
    if (fitted < limits.min) fitted = limits.min;
    // Without room to move, the value is fixed and must not push a partner.
    if (!(limits.max > limits.min)) return fitted;
    if (cContCtrl* lower = Partner(mAbove)) fitted = KeepApart(*lower, fitted, entry, 1);
    if (cContCtrl* upper = Partner(mBelow)) fitted = KeepApart(*upper, fitted, entry, -1);
    return fitted;
}

// Side 1: this value stays above the partner's, -1: below it. Who was set pushes; who only follows limits gives way as
// far as these allow. What is missing then is up to the partner, whose turn comes with every change of this one.
double cContCtrl::KeepApart(cContCtrl& partner, double value, int entry, int side) {
    // The gap is the resolution or one unit of the last digit, whichever is larger. With a decade
    // exponent of 2 and 3 digits, the latter is 10^(2-3+1) = 1.
    const double gap = std::max(GetLimits(entry).resolution, Pow10(DecadeExponentOf(value) - mDigits + 1));
    const double other = partner.Wanted(entry);
    // Multiplying by side lets one test serve both directions; the factor 0.999 forgives rounding
    // errors in the difference.
    if (side * (value - other) >= gap * 0.999) return value;
    if (!WasSet(entry)) {
        const Limits own = GetLimits(entry);
        return std::clamp(RoundToResolution(other + side * gap, own.resolution, mDigits), own.min, own.max);
    }
    const Limits room = partner.GetLimits(entry);
    const double pushed = std::clamp(value - side * gap, room.min, std::max(room.min, room.max));
    partner.Expect(quiet | byPartner, entry);
    partner.SetNumber(pushed, entry);
    // If the partner's own limits stop it, this value gives way instead. With side 1, gap 1 and a
    // value of 5, the partner should go to 4; if its minimum is 4.5, this one becomes 5.5.
    return side * (value - pushed) >= gap * 0.999 ? value : pushed + side * gap;
}

// A type not named here becomes f64, so a new value type needs its own line.
template <class T>
static constexpr eValueType typeOf = std::is_same_v<T, std::int32_t>    ? eValueType::i32
                                     : std::is_same_v<T, std::uint32_t> ? eValueType::ui32
                                     : std::is_same_v<T, std::int64_t>  ? eValueType::i64
                                     : std::is_same_v<T, std::uint64_t> ? eValueType::ui64
                                     : std::is_same_v<T, float>         ? eValueType::f32
                                                                        : eValueType::f64;

template <class T>
cNumCtrl<T>::cNumCtrl(const Definition& d, int unit)
    : cContCtrl(Head(d, eKind::numeric, typeOf<T>), unit,
                {d.limits, d.digits, d.format, d.stepping, d.stepDigits, d.above, d.below}),
      mValues(new tValue[Entries()]) {
    for (int entry = 0; entry < Entries(); ++entry) {
        // A control without a unit has an initial value for each entry. One with a unit takes the
        // value at its unit for every entry.
        const T value = d.initial[unit < 0 ? entry : unit];
        mValues[entry].current = value;
        mValues[entry].requested = mValues[entry].initial = mValues[entry].previous = value;
    }
}

// Between BeginSet, which can refuse, and EndSet the number is merely noted as asked.
template <class T>
bool cNumCtrl<T>::Set(T value, int mux, const char* by) {
    if (!BeginSet(mux, by)) return false;
    Ask(value, Entry(mux));
    return EndSet(mux, by);
}

// Returns the earlier substitute, so that a caller can put it back; an empty value ends the
// substitution. While one is in place, StandardCheck fits it and leaves the requested value alone.
template <class T>
std::optional<double> cNumCtrl<T>::ShowInstead(std::optional<double> value) {
    if (!IsPresent()) return {};
    Review(currentMux);
    return std::exchange(mValues[Entry(currentMux)].shown, value);
}

template <class T>
bool cNumCtrl<T>::SetNumber(double value, int mux, const char* by) {
    // NaN has to be stopped here, because Saturated would turn it into the smallest integer.
    if (std::isnan(value)) return false;
    Set(Saturated<T>(value), mux, by);
    // The result tells whether the setting is present, not whether the number was taken unchanged.
    return IsPresent();
}

// Fits the request into current but keeps the request itself: 12 asked with a maximum of 10 gives
// 10, and a later check with a maximum of 20 gives 12.
template <class T>
eCheck cNumCtrl<T>::StandardCheck() {
    const int entry = Entry(currentMux);
    tValue& value = mValues[entry];
    if (value.requested != value.requested) value.requested = value.current;  // no number
    const T fitted = Saturated<T>(Fit(value.shown.value_or(double(value.requested)), entry));
    const bool same = fitted == value.current;
    value.current = fitted;
    // Limits alone count as coercion; a shift by rounding or by a partner is reported as stored or
    // unchanged.
    if (LimitSide() != 0) return same ? eCheck::coercedUnchanged : eCheck::coerced;
    return same ? eCheck::unchanged : eCheck::stored;
}

// Lets another value take the place of the request for one check, then restores the request.
template <class T>
eCheck cNumCtrl<T>::CheckInstead(T value) {
    const T asked = std::exchange(mValues[Entry(currentMux)].requested, value);
    const eCheck outcome = StandardCheck();
    Request(asked);
    return outcome;
}

template <class T>
std::string cNumCtrl<T>::RequestText(int entry) const {
    return std::string(NameOf(ValueType())) + ": " + std::to_string(mValues[entry].requested);
}

// What only its digits keep away never comes back. Nor do two that limits have kept apart, but not in their order.
template <class T>
std::string cNumCtrl<T>::AskedValue(int mux) const {
    // A request of 12 that limits hold at 10 is saved as 12. One of 1.23456 that merely its three
    // digits turn into 1.23 is saved as 1.23.
    const T asked = Requested(mux);
    const bool isSame = std::is_floating_point_v<T> && T(RoundToResolution(double(asked), 0, Digits())) == Get(mux);
    return SavedForm(isSame || !IsAskedInOrder(Entry(mux)) ? Get(mux) : asked);
}

template <class T>
std::string cNumCtrl<T>::SavedForm(T value) {
    if constexpr (std::is_floating_point_v<T>)
        return WriteReal(value);
    else
        return std::to_string(value);
}

template <class T>
bool cNumCtrl<T>::RecallValue(const std::string& text, eValueType type, int mux) {
    // The type describes the saved text and may differ from this setting's. Unreadable or
    // inconvertible words return before anything is changed.
    const auto word = ReadValueWord(text, type);
    if (!word || !CanConvert(type, ValueType())) return false;
    // A 64-bit number keeps its low word in a 32-bit setting.
    if constexpr (std::is_floating_point_v<T>)
        Ask(T(word->number), Entry(mux));
    else
        Ask(T(word->integer), Entry(mux));
    EndRecall(Entry(mux));
    return true;
}

// The member templates are defined in this source file, so a further number type needs a line here
// to link.
template class cNumCtrl<std::int32_t>;
template class cNumCtrl<std::uint32_t>;
template class cNumCtrl<std::int64_t>;
template class cNumCtrl<std::uint64_t>;
template class cNumCtrl<float>;
template class cNumCtrl<double>;

}  // namespace orvista::ctrl
