#pragma once

#include <algorithm>
#include <memory>
#include <optional>

#include "controls/control.h"

namespace orvista::ctrl {

// What a turn of the knob does to a number.
enum class eStepping : std::uint8_t {
    linear,    // adds the limits' step
    digits,    // moves the last of `stepDigits` significant digits
    sequence,  // 1, 2, 5, 10, 20 ...
};

// Limits that other threads read while they change.
class cSharedLimits {
public:
    explicit cSharedLimits(const Limits& limits) { Store(limits); }
    cSharedLimits(const cSharedLimits& other) : cSharedLimits(other.Load()) {}
    cSharedLimits& operator=(const cSharedLimits&) = delete;

    Limits Load() const {
        constexpr auto relaxed = std::memory_order_relaxed;
        return {mMin.load(relaxed), mMax.load(relaxed), mResolution.load(relaxed), mStep.load(relaxed)};
    }
    void Store(const Limits& limits) {
        constexpr auto relaxed = std::memory_order_relaxed;
        mMin.store(limits.min, relaxed);
        mMax.store(limits.max, relaxed);
        mResolution.store(limits.resolution, relaxed);
        mStep.store(limits.step, relaxed);
    }

private:
    std::atomic<double> mMin, mMax, mResolution, mStep;
};

// What all numeric settings share: limits, unit and digits. A limits routine changes them in place:
//     void AdjMainScale(cCtrl&) { mainScale.SetLimits(rollLimits); }
class cContCtrl : public cCtrl {
public:
    Limits GetLimits(int mux = currentMux) const { return mLimits[LimitEntry(mux)].Load(); }
    void SetLimits(const Limits& limits, int mux = currentMux) { mLimits[LimitEntry(mux)].Store(limits); }
    void SetRange(double min, double max, int mux = currentMux);
    // One value is left.
    void Pin(double value, int mux = currentMux) { SetRange(value, value, mux); }

    int Digits() const { return mDigits; }
    void SetDigits(int digits) { mDigits = digits; }
    tUnit Format() const { return mFormat.load(std::memory_order_relaxed); }
    void SetFormat(const tUnit& format);
    eStepping Stepping() const { return mStepping; }

    // The value as a double, whatever its type.
    virtual double Number(int mux = currentMux) const = 0;
    virtual bool SetNumber(double value, int mux = currentMux, const char* by = __builtin_FUNCTION()) = 0;
    // Another value for a while, as a demonstration has it, until somebody sets one. What was asked for stays behind
    // it, in setups as well, and comes back with `{}`. Returns what was shown so before.
    virtual std::optional<double> ShowInstead(std::optional<double> value) = 0;
    // Whether a value lies within the limits.
    bool Accepts(double value, int mux = currentMux) const;

    bool SetToMin(int mux = currentMux, const char* by = __builtin_FUNCTION()) override;
    bool SetToMax(int mux = currentMux, const char* by = __builtin_FUNCTION()) override;
    bool Step(int steps, bool wrap = false, int mux = currentMux, const char* by = __builtin_FUNCTION()) override;
    std::string FormatValue(unsigned form = readoutText, int digits = -1, int mux = currentMux) const override;
    bool HasChoice(int mux = currentMux) const override;

protected:
    struct tNumeric {
        Limits limits;
        int digits;
        tUnit format;
        eStepping stepping;
        int stepDigits;
        Parent above, below;
    };
    cContCtrl(const tHead& head, int unit, const tNumeric& numeric);

    int LimitEntry(int mux) const { return mLimits.size() == 1 ? 0 : Entry(mux); }
    // Whether the values that were asked for, of an ordered pair, are in its order.
    bool IsAskedInOrder(int entry) const;
    // The nearest value that the limits, and the partners of an ordered pair, let through.
    double Fit(double value, int entry);
    int LimitSide() const override { return mLimitSide; }
    void DeclareLimits() override {
        for (cSharedLimits& limits : mLimits) limits.Store(mDeclared);
    }
    tImage LimitsImage(int entry) const override;
    // The value that counts for a partner: what was just asked for, else the current one.
    virtual double Wanted(int entry) const = 0;
    virtual double Asked(int entry) const = 0;

private:
    cContCtrl* Partner(const Parent& parent) const;
    double KeepApart(cContCtrl& partner, double value, int entry, int side);

    Limits mDeclared;
    std::vector<cSharedLimits> mLimits;
    std::atomic<tUnit> mFormat;  // remote connections read it while they parse
    int mDigits;
    eStepping mStepping;
    int mStepDigits;
    int mLimitSide = 0;
    Parent mAbove, mBelow;
};

template <class T>
class cNumCtrl : public cContCtrl {
public:
    struct Definition {
        Group group = Group::none;
        int index = 0;
        int indexStep = 0;  // see Family
        const char* name = "";
        const char* label = "";
        Each<T> initial{};
        Limits limits{};
        int digits =
            3;  // significant digits that are shown, and to which the value is rounded; 0 = only the resolution counts
        tUnit format = plainNumber;
        eStepping stepping = eStepping::linear;
        int stepDigits = 3;
        Parent above{};  // an ordered pair: this one stays above that one, which is pushed if need be ...
        Parent below{};  // ... and below that one
        cCtrl* muxedBy = nullptr;
        int muxCount = 0;
        unsigned attributes = 0;
        std::initializer_list<Parent> dependsOn{};
        tRoutine initialise = nullptr, recall = nullptr, adjustLimits = nullptr;
        tCheck check = nullptr;
        tRoutine onChange = nullptr;
    };

    explicit cNumCtrl(const Definition& definition, int unit = -1);

    T Get(int mux = currentMux) const { return mValues[Entry(mux)].current.load(std::memory_order_relaxed); }
    operator T() const { return Get(); }
    bool Set(T value, int mux = currentMux, const char* by = __builtin_FUNCTION());
    bool Set(T value, eSetFlag flag, int mux = currentMux, const char* by = __builtin_FUNCTION()) {
        Expect(flag, mux);
        return Set(value, mux, by);
    }

    // For its routines: what was asked for, and the value before the change that is being made.
    T Requested(int mux = currentMux) const { return mValues[Entry(mux)].requested; }
    void Request(T value, int mux = currentMux) { mValues[Entry(mux)].requested = value; }
    T Previous(int mux = currentMux) const { return mValues[Entry(mux)].previous; }
    T Initial(int mux = currentMux) const { return mValues[Entry(mux)].initial; }
    void SetInitial(T value, int mux = currentMux) { mValues[Entry(mux)].initial = value; }
    // For initialise routines: the value to start with, unless a setup brings another one.
    void Preset(T value, int mux = currentMux) {
        Request(value, mux);
        Put(value, mux);
    }
    std::optional<double> ShowInstead(std::optional<double> value) override;
    // Replaces the current value itself, past limits and check.
    void Put(T value, int mux = currentMux) { mValues[Entry(mux)].current.store(value, std::memory_order_relaxed); }

    // The same in other numbers: behind another probe factor or load, with another sign. What was asked for is
    // converted and the current value follows from it, so that what a limit cut off still comes back. A value that was
    // set in the same pass, or that a setup brings, is in the new numbers already.
    template <class Conversion>
    void Convert(Conversion conversion, int mux = currentMux) {
        if (!IsConvertible(mux)) return;
        Request(T(conversion(Requested(mux))), mux);
        Review(mux);
    }
    void Rescale(double factor, int mux = currentMux) {
        Convert([&](T value) { return value * factor; }, mux);
    }

    eCheck StandardCheck() override;
    // For check routines: takes this value for now; what was asked for comes back later.
    eCheck CheckInstead(T value);
    double Number(int mux = currentMux) const override { return double(Get(mux)); }
    bool SetNumber(double value, int mux = currentMux, const char* by = __builtin_FUNCTION()) override;
    std::string SavedValue(int mux) const override { return SavedForm(Get(mux)); }
    std::string AskedValue(int mux) const override;
    bool RecallValue(const std::string& text, eValueType type, int mux) override;

protected:
    void RequestDefault(int entry) override { Ask(mValues[entry].initial, entry); }
    void RequestCurrent(int entry) override { mValues[entry].requested = Get(entry); }
    void KeepPrevious(int entry) override { mValues[entry].previous = Get(entry); }
    bool HasChanged(int entry) const override { return mValues[entry].previous != Get(entry); }
    std::string RequestText(int entry) const override;
    double Wanted(int entry) const override {
        return double(IsSetPending(entry) ? mValues[entry].requested : Get(entry));
    }
    double Asked(int entry) const override { return double(mValues[entry].requested); }
    int SelectorValue() const override { return std::is_integral_v<T> ? int(Get(0)) : 0; }

private:
    static std::string SavedForm(T value);

    struct tValue {
        std::atomic<T> current;  // other threads read it
        T requested, initial, previous;
        std::optional<double> shown;  // instead of the requested one
    };
    void Ask(T value, int entry) {
        mValues[entry].requested = value;
        mValues[entry].shown.reset();
    }
    std::unique_ptr<tValue[]> mValues;
};

using cI32Ctrl = cNumCtrl<std::int32_t>;
using cUi32Ctrl = cNumCtrl<std::uint32_t>;
using cI64Ctrl = cNumCtrl<std::int64_t>;
using cUi64Ctrl = cNumCtrl<std::uint64_t>;
using cF32Ctrl = cNumCtrl<float>;
using cF64Ctrl = cNumCtrl<double>;

extern template class cNumCtrl<std::int32_t>;
extern template class cNumCtrl<std::uint32_t>;
extern template class cNumCtrl<std::int64_t>;
extern template class cNumCtrl<std::uint64_t>;
extern template class cNumCtrl<float>;
extern template class cNumCtrl<double>;

}  // namespace orvista::ctrl
