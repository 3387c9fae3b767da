#pragma once

#include <algorithm>
#include <concepts>
#include <memory>

#include "controls/control.h"
#include "controls/enumerations/state.h"
#include "controls/value_set.h"

namespace orvista::ctrl {

// A line of the menu that an enumerated setting opens.
struct tChoice {
    const tEnumEntry* entry;  // a value, a heading or a separator
    bool allowed;             // else it is greyed
    bool current;
};

// All that an enumerated setting does, by plain numbers. Code that knows the enumeration uses cEnumCtrl below.
class cEnumBaseCtrl : public cCtrl {
public:
    static constexpr int noValue = -1;  // of a setting that may be empty

    tEnumTable Table() const { return mTable; }
    int Value(int mux = currentMux) const { return mValues[Entry(mux)].current.load(std::memory_order_relaxed); }
    int RequestedValue(int mux = currentMux) const { return mValues[Entry(mux)].requested; }
    int InitialValue(int mux = currentMux) const { return mValues[Entry(mux)].initial; }
    bool SetValue(int value, int mux = currentMux, const char* by = __builtin_FUNCTION());

    // Values that can be set now.
    const cValueSet& AllowedSet(int mux = currentMux) const { return mSets[SetEntry(mux)].allowed; }
    // Values that menus show, those that can't be set now greyed.
    const cValueSet& OfferedSet(int mux = currentMux) const { return mSets[SetEntry(mux)].offered; }
    bool Accepts(int value, int mux = currentMux) const;

    // What its menu shows now: offered values whose rule holds, with the lines between them.
    std::vector<tChoice> Choices(int mux = currentMux) const;

    // For limits routines. "All" is what the definition allows.
    void AllowAll(int mux = currentMux) { mSets[SetEntry(mux)].allowed = mDeclared.allowed; }
    void OfferAll(int mux = currentMux) { mSets[SetEntry(mux)].offered = mDeclared.offered; }
    void OfferAllowed(int mux = currentMux) { mSets[SetEntry(mux)].offered = mSets[SetEntry(mux)].allowed; }

    // The menu text of the current value.
    std::string FormatValue(unsigned form = readoutText, int digits = -1, int mux = currentMux) const override;
    bool HasChoice(int mux = currentMux) const override;
    bool SetToMin(int mux = currentMux, const char* by = __builtin_FUNCTION()) override;
    bool SetToMax(int mux = currentMux, const char* by = __builtin_FUNCTION()) override;
    // Along its menu, over the values that can be set.
    bool Step(int steps, bool wrap = false, int mux = currentMux, const char* by = __builtin_FUNCTION()) override;
    // Takes the requested value when it is allowed, else stays, else takes the first allowed one.
    eCheck StandardCheck() override;
    std::string SavedValue(int mux) const override { return SavedForm(Value(mux)); }
    std::string AskedValue(int mux) const override { return SavedForm(Entries(mux).requested); }
    bool RecallValue(const std::string& text, eValueType type, int mux) override;

protected:
    struct tSets {
        cValueSet allowed, offered;
    };
    struct tEnumerated {
        tEnumTable table;
        int count;
        tSets sets;
        bool unlimited, mayBeEmpty, keepsEmpty, offersAllowed;
    };
    struct tValue {
        std::atomic<int> current;  // other threads read it
        int requested, initial, previous;
        int accepted;           // the last request that could be taken, or that a setup brought
        bool hadChoice = true;  // before its limits routine ran
    };

    cEnumBaseCtrl(const tHead& head, int unit, const tEnumerated& enumerated);

    std::string SavedForm(int value) const;
    int SetEntry(int mux) const { return mSetCount == 1 ? 0 : Entry(mux); }
    tSets& Sets(int mux) { return mSets[SetEntry(mux)]; }
    tValue& Entries(int mux) { return mValues[Entry(mux)]; }
    const tValue& Entries(int mux) const { return mValues[Entry(mux)]; }
    void FillInitial(int entry, int value);

    void RequestDefault(int entry) override { mValues[entry].requested = mValues[entry].initial; }
    void RequestCurrent(int entry) override { mValues[entry].requested = mValues[entry].accepted = Value(entry); }
    void RequestAccepted(int entry) override { mValues[entry].requested = mValues[entry].accepted; }
    void KeepPrevious(int entry) override {
        mValues[entry].previous = Value(entry);
        mValues[entry].hadChoice = !AllowedSet(entry).IsEmpty();
    }
    bool HasChanged(int entry) const override { return mValues[entry].previous != Value(entry); }
    std::string RequestText(int entry) const override;
    void DeclareLimits() override { std::fill_n(mSets.get(), mSetCount, mDeclared); }
    tImage LimitsImage(int entry) const override;
    int SelectorValue() const override { return Value(0); }

private:
    tEnumTable mTable;
    int mCount;
    bool mUnlimited, mMayBeEmpty, mKeepsEmpty, mOffersAllowed;
    tSets mDeclared;
    int mSetCount;
    std::unique_ptr<tSets[]> mSets;
    std::unique_ptr<tValue[]> mValues;
};

// `if (timeMode == eTimeMode::roll)`, `zoomMode.Set(eState::off)`; an on/off setting also as `if (zoomMode)`.
template <class E>
class cEnumCtrl : public cEnumBaseCtrl {
    static_assert(std::is_enum_v<E> || std::integral<E>, "values of an enumerated setting are whole numbers");

public:
    struct Definition {
        Group group = Group::none;
        int index = 0;
        int indexStep = 0;  // see Family
        const char* name = "";
        const char* label = "";
        Each<E> initial{};
        tEnumTable values = TableOf<E>();  // another table than the enumeration's own: "No" and "Yes" for eState
        int count = 0;                     // of values, when the table doesn't tell
        cSet<E> allowed{};                 // none given: all
        cSet<E> offered{};                 // none given: what is allowed
        bool unlimited = false;            // any value is taken: no sets
        bool mayBeEmpty = false;           // -1, none, is a value too
        bool keepsEmpty = false;           // ... and stays so: nothing takes the place of a value that can't be had
        bool offersAllowed = false;        // after the limits routine, what is allowed is offered
        cCtrl* muxedBy = nullptr;
        int muxCount = 0;
        unsigned attributes = 0;
        std::initializer_list<Parent> dependsOn{};
        tRoutine initialise = nullptr, recall = nullptr, adjustLimits = nullptr;
        tCheck check = nullptr;
        tRoutine onChange = nullptr;
    };

    explicit cEnumCtrl(const Definition& d, int unit = -1)
        : cEnumBaseCtrl(
              Head(d, eKind::enumerated, eValueType::enumeration), unit,
              {d.values, d.count, {d.allowed, d.offered}, d.unlimited, d.mayBeEmpty, d.keepsEmpty, d.offersAllowed}) {
        for (int entry = 0; entry < cCtrl::Entries(); ++entry)
            FillInitial(entry, int(d.initial[unit < 0 ? entry : unit]));
    }

    E Get(int mux = currentMux) const { return E(Value(mux)); }
    operator E() const { return Get(); }
    explicit operator bool() const requires std::same_as<E, eState> { return Get() == eState::on; }
    bool Set(E value, int mux = currentMux, const char* by = __builtin_FUNCTION()) {
        return SetValue(int(value), mux, by);
    }
    bool Set(E value, eSetFlag flag, int mux = currentMux, const char* by = __builtin_FUNCTION()) {
        Expect(flag, mux);
        return SetValue(int(value), mux, by);
    }
    bool IsEmpty(int mux = currentMux) const { return Value(mux) == noValue; }

    // For limits routines: `AllowOnly({eTimeMode::normal})`, `Forbid(eState::on)`.
    cSet<E> Allowed(int mux = currentMux) const { return cSet<E>(AllowedSet(mux)); }
    cSet<E> Offered(int mux = currentMux) const { return cSet<E>(OfferedSet(mux)); }
    bool Allows(E value, int mux = currentMux) const { return Accepts(int(value), mux); }
    void AllowOnly(const cSet<E>& values, int mux = currentMux) { Sets(mux).allowed = values; }
    void Allow(E value, int mux = currentMux) { Sets(mux).allowed.Add(int(value)); }
    void Forbid(E value, int mux = currentMux) { Sets(mux).allowed.Remove(int(value)); }
    void OfferOnly(const cSet<E>& values, int mux = currentMux) { Sets(mux).offered = values; }
    void Offer(E value, int mux = currentMux) { Sets(mux).offered.Add(int(value)); }
    void Withhold(E value, int mux = currentMux) { Sets(mux).offered.Remove(int(value)); }

    // For its routines: what was asked for, and the value before the change that is being made.
    E Requested(int mux = currentMux) const { return E(cEnumBaseCtrl::Entries(mux).requested); }
    void Request(E value, int mux = currentMux) { cEnumBaseCtrl::Entries(mux).requested = int(value); }
    E Previous(int mux = currentMux) const { return E(cEnumBaseCtrl::Entries(mux).previous); }
    E Initial(int mux = currentMux) const { return E(cEnumBaseCtrl::Entries(mux).initial); }
    void SetInitial(E value, int mux = currentMux) { cEnumBaseCtrl::Entries(mux).initial = int(value); }
    // For initialise routines: the value to start with, unless a setup brings another one.
    void Preset(E value, int mux = currentMux) {
        Request(value, mux);
        Put(value, mux);
    }
    // Replaces the current value itself, past limits and check.
    void Put(E value, int mux = currentMux) {
        cEnumBaseCtrl::Entries(mux).current.store(int(value), std::memory_order_relaxed);
    }
};

}  // namespace orvista::ctrl
