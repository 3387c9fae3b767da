// A setting of the instrument.
//
// A setting is one global object: a cEnumCtrl, cF64Ctrl, cI32Ctrl, cStringCtrl ... or a cMntCtrl, an action. Its header
// in settings/ names it (`extern cF64Ctrl mainScale;`), its row and its routines stand in the source file. Fields
// are given in the order in which the class's Definition lists them; what isn't special isn't mentioned:
//
//     cF64Ctrl mainScale({
//         .group = Group::time, .index = 2, .name = "mainScale", .label = "Main Scale",
//         .initial = 100e-6, .limits = {500e-12, 50.0, 500e-12, 500e-12}, .digits = 4, .format = secondsPerDivision,
//         .dependsOn = {&timeMode, &runMode, &lockSweep},
//         .adjustLimits = AdjMainScale, .check = ChkMainScale, .onChange = EffMainScale,
//     });
//
// What happens to a value: `Set` stores it as the *requested* value and flags the setting, no more. The next resolve
// runs the limits routine, checks the requested value against the limits, takes the outcome as the *current* value,
// runs the on-change routine if it changed, and has every setting that depends on this one resolved too. A limit never
// touches the requested value, so a value that was clamped returns when its limit goes away. Nor do conversions: a
// number that follows a factor is changed by `Rescale` or `Convert`, never by setting it to its own product.
//
// Everybody who changes settings from outside their routines ends with ResolveChanges (controls/engine.h).
#pragma once

#include <atomic>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

#include "controls/control_group.h"
#include "controls/value_formats.h"
#include "runtime/hooks/messages.h"
#include "runtime/number_text.h"

namespace orvista::ctrl {

class cCtrl;
class cFamily;
class cCtrlList;

// Attributes: what a recall, a reset and the check do with a setting. Actions are never recalled; they need none of
// these.
enum eAttribute : unsigned {
    immediate = 0x1,            // resolved by Set itself: selectors, whose settings are read right after
    notRecalled = 0x2,          // neither saved in setups nor touched by a recall or by the defaults
    recalledAtPowerOn = 0x4,    // with notRecalled: saved all the same, and restored at power-on alone
    factoryDefaultOnly = 0x8,   // the normal default setup leaves it as it is
    adjustOnly = 0x10,          // its limits routine alone decides the value; a Set from outside only runs that again
    alwaysAdjustLimits = 0x20,  // limits routine in every resolve
    noLimitMessage = 0x40,      // clamps and refuses silently
    noBounceBack = 0x80,        // a clamped value stays when its limit goes away
    muxedLimits = 0x400,        // limits for each mux index instead of one for all
    muxForceIndex = 0x800,      // on-change also when only the selector moved
    secret = 0x1000,  // a password: "***" in traces, in no setup file; kept in the instrument's private folder
};

// How a change is made; a setting keeps it until the change was processed.
enum eSetFlag : unsigned {
    quiet = 0x4,             // by a program, not by the user: no limit message
    forced = 0x8,            // counts as a change even when the value stays the same
    byPartner = 0x20000000,  // by a coupled setting: its routine must not answer
    placed = 0x40000000,     // by a default placement
};
constexpr eSetFlag operator|(eSetFlag a, eSetFlag b) {
    return eSetFlag(unsigned(a) | unsigned(b));
}

// Outcome of a check.
enum class eCheck {
    stored,            // taken as requested
    unchanged,         // it was the value already
    coerced,           // another value was taken
    coercedUnchanged,  // ... which was the value already
    refused,           // not allowed now; the value stays
    refusedUnchanged,
    absent,  // not offered by this instrument; the value stays
    absentUnchanged,
};

enum class eKind : std::uint8_t { action, enumerated, numeric, text };
// Numbers stand in setup files.
enum class eValueType : std::uint8_t { none, enumeration, i32, ui32, i64, ui64, f32, f64, text };

// Mux indexes of settings that hold several values.
constexpr int currentMux = -1;  // the one that the selector shows; within its routines the one that is resolved
constexpr int everyMux = -2;

constexpr int everyUnit = -2;

// What a setting follows: a setting, a family, or a list. A family stands for the same unit's member; in a setting
// that belongs to no unit, for all members. `{&chanScale, 0}` is channel 1 alone, `{&chanScale, everyUnit}` all of
// them.
struct Parent {
    cCtrl* control = nullptr;
    cFamily* family = nullptr;
    int unit = -1;

    constexpr Parent() = default;
    constexpr Parent(cCtrl* control) : control(control) {}
    constexpr Parent(cFamily* family, int onlyUnit = -1) : family(family), unit(onlyUnit) {}
    constexpr Parent(cCtrlList* list);
};

// One value for all, or one for each unit or mux index; the last one holds on.
template <class T>
struct Each {
    T single{};
    std::initializer_list<T> list{};  // lives as long as the definition that it is written in

    constexpr Each() = default;
    constexpr Each(T value) : single(value) {}
    constexpr Each(std::initializer_list<T> values) : list(values) {}

    constexpr T operator[](int n) const {
        return list.size() == 0 ? single : list.begin()[n < int(list.size()) ? n : int(list.size()) - 1];
    }
};

class cCtrl {
public:
    using tRoutine = void (*)(cCtrl&);
    using tCheck = eCheck (*)(cCtrl&);

    cCtrl(const cCtrl&) = delete;
    cCtrl& operator=(const cCtrl&) = delete;
    virtual ~cCtrl() = default;

    // --- What it is
    Group GroupId() const { return mGroup; }
    int Index() const { return mIndex; }
    // Number of its unit (channel, function, memory) from 0; -1 when it belongs to none.
    int Unit() const { return mUnit; }
    const std::string& Name() const { return mName; }
    const std::string& Label() const { return mLabel; }
    eKind Kind() const { return mKind; }
    eValueType ValueType() const { return mType; }
    bool Has(eAttribute attribute) const { return mAttributes & attribute; }
    bool IsMuxed() const { return mMuxCount > 0; }
    int MuxCount() const { return mMuxCount; }
    // Whether this instrument has it, and its group. What it hasn't can't be set.
    bool IsPresent() const;
    // After the start: this instrument hasn't it, whatever its group.
    void LeaveOut() { mIsLeftOut = true; }

    // --- Changing it. `by` names the caller in traces; leave it out.
    // Has limits, check and on-change run in the next resolve. False when the instrument hasn't the setting.
    bool Mark(int mux = currentMux, const char* by = __builtin_FUNCTION());
    // Likewise limits and check alone: on-change only if the value changes.
    void ReviewAll();
    // Has it resolved when that one changes, beside what its row says: for the panel, whose rules tell at start what
    // `connectSoftkey` follows. After Start.
    void Follow(cCtrl& parent);
    // The settings that its row says it follows.
    std::vector<cCtrl*> Parents() const;
    // Has the panel draw it again.
    void GuiMark(const char* by = __builtin_FUNCTION());
    bool SetToDefault(int mux = currentMux, const char* by = __builtin_FUNCTION());
    virtual bool SetToMin(int mux = currentMux, const char* by = __builtin_FUNCTION());
    virtual bool SetToMax(int mux = currentMux, const char* by = __builtin_FUNCTION());
    // Moves it by so many choices or knob steps, and stops at the last one or, if asked, wraps.
    virtual bool Step(int steps, bool wrap = false, int mux = currentMux, const char* by = __builtin_FUNCTION());
    // For the change that is made next: `menu.Expect(quiet)`.
    void Expect(eSetFlag flag, int mux = currentMux);

    // What its user is told when a value can't be set now. Limits routines that know more than "not available" say it.
    eMessage Refusal() const { return mRefusal; }
    void RefuseWith(eMessage why) { mRefusal = why; }

    // --- For routines, during the resolve
    // True when Set was called on it since the resolve before; false when only limits moved it.
    bool WasSet(int mux = currentMux) const;
    // How often Set was called on it, or a setup brought it: to find out later whether it is still what a routine left.
    unsigned TimesSet() const { return mTimesSet; }
    // How the change was made.
    bool Is(eSetFlag flag, int mux = currentMux) const;
    // Clamps the requested value into the limits and takes it; what a check routine calls first or last.
    virtual eCheck StandardCheck() { return eCheck::unchanged; }
    // The mux index that `currentMux` means now; 0 without mux.
    int CurrentMux() const { return mSelected->load(std::memory_order_relaxed); }

    // --- Its value as text
    // The forms are those of runtime/number_text.h: readoutText for the screen, realSettingText for a remote program.
    // `digits` are significant ones; -1 takes the setting's own.
    virtual std::string FormatValue(unsigned form = readoutText, int digits = -1, int mux = currentMux) const;
    // False when there is no choice: one allowed value, or no room between the limits.
    virtual bool HasChoice(int mux = currentMux) const;

    // --- For setup files
    // The value as setups hold it, and the one that was asked for, which limits of the moment may keep away.
    virtual std::string SavedValue(int mux) const;
    virtual std::string AskedValue(int mux) const { return SavedValue(mux); }
    // Of a long list only the first ones are in use: the others stand in no setup.
    void SetSavedEntries(int count) { mSavedEntries = count; }
    int SavedEntries() const { return mSavedEntries < 0 || mSavedEntries > Entries() ? Entries() : mSavedEntries; }
    // Takes a value of a setup file, written as `type`. False, and nothing changed, when it can't be read.
    virtual bool RecallValue(const std::string& text, eValueType type, int mux);

protected:
    // What all definitions have in common.
    struct tHead {
        Group group;
        int index, indexStep;
        const char *name, *label;
        eKind kind;
        eValueType type;
        cCtrl* muxedBy;
        int muxCount;
        unsigned attributes;
        std::initializer_list<Parent> dependsOn;
        tRoutine initialise, recall, adjustLimits;
        tCheck check;
        tRoutine onChange;
    };
    template <class Definition>
    static tHead Head(const Definition& d, eKind kind, eValueType type) {
        return {d.group,    d.index,      d.indexStep, d.name,       d.label,  kind,           type,    d.muxedBy,
                d.muxCount, d.attributes, d.dependsOn, d.initialise, d.recall, d.adjustLimits, d.check, d.onChange};
    }
    cCtrl(const tHead& head, int unit);
    void AddParent(const Parent& parent) { mParents.push_back(parent); }

    // Values kept, one for each mux index.
    int Entries() const { return mMuxCount > 0 ? mMuxCount : 1; }
    // The entry of a mux index; the nearest one for an index that doesn't exist.
    int Entry(int mux) const {
        if (mux < 0) mux = CurrentMux();
        return mux < Entries() ? mux : Entries() - 1;
    }
    // Around the storing of a requested value. BeginSet is false when it may not be stored; EndSet when nothing is
    // left for the next resolve.
    bool BeginSet(int mux, const char* by);
    bool EndSet(int mux, const char* by);
    // Whether its value is still one of before the change that is being made.
    bool IsConvertible(int mux) const;
    // Has limits and check run in the next resolve.
    void Review(int mux) { Flag(&tFlags::reviewed, Entry(mux)); }
    // Flags a value that came from a setup file.
    void EndRecall(int entry);
    // Whether a requested value waits for the resolve.
    bool IsSetPending(int entry) const { return mFlags[entry].set; }

    // What the resolve needs of a class's values, each for one entry.
    virtual void RequestDefault(int) {}
    virtual void RequestCurrent(int) {}
    // Takes a refused request back.
    virtual void RequestAccepted(int entry) { RequestCurrent(entry); }
    virtual void KeepPrevious(int) {}  // previous := current
    virtual bool HasChanged(int) const { return false; }
    // Whether on-change runs though no value changed: actions.
    virtual bool Acts(bool /*set*/) const { return false; }
    virtual std::string RequestText(int) const { return {}; }
    virtual int SelectorValue() const { return 0; }
    // Which limit stopped the last check: -1 the lower, 1 the upper, 0 neither.
    virtual int LimitSide() const { return 0; }
    // Its limits as the row declares them. The engine asks for them at start, before routines narrow them.
    virtual void DeclareLimits() {}
    // The limits as they are, to find out whether a limits routine moved them.
    struct tImage {
        std::uint64_t words[4] = {};
        bool operator==(const tImage&) const = default;
    };
    virtual tImage LimitsImage(int) const { return {}; }

private:
    friend class cCtrlEngineOperator;
    class cMuxScope;

    struct tFlags {
        bool marked = false;    // limits, check and on-change run in the next resolve
        bool reviewed = false;  // limits and check, since something that it depends on changed
        bool set = false;
        bool setSinceResolve = false;
        bool byUser = false;  // who hears what became of the value, when all has settled
        std::int8_t limitSide = 0;
        eCheck outcome = eCheck::unchanged;
        unsigned change = 0;  // eSetFlag
    };

    void Flag(bool tFlags::*flag, int entry);
    void FlagSet(int entry);
    void RunForEach(tRoutine routine);
    void Resolve();
    void ResolveEntry(int entry, bool forceAll);
    void MoveSelection();
    void FollowSelector();
    void EndPass();
    void FlagFirstResolve();
    void ReviewDependants(int entry);

    Group mGroup;
    int mIndex;
    int mUnit;
    std::string mName, mLabel;
    eKind mKind;
    eValueType mType;
    unsigned mAttributes;
    tRoutine mInitialise, mRecall, mAdjustLimits;
    tCheck mCheck;
    tRoutine mOnChange;

    cCtrl* mMuxedBy;
    int mMuxCount;
    int mSavedEntries = -1;
    std::atomic<int> mSelection{0};     // of a selector: the index that its settings show
    const std::atomic<int>* mSelected;  // the selection that this setting follows
    std::vector<cCtrl*> mFollowers;     // of a selector: the settings that it selects

    std::vector<Parent> mParents;
    std::vector<cCtrl*> mDependants;
    std::vector<tFlags> mFlags;
    struct cCtrlGrp* mOwner = nullptr;  // once the control system has started
    bool mIsLeftOut = false;
    eMessage mRefusal = eMessage::notAvailable;
    bool mListedAsSet = false;
    bool mPending = false;  // some entry has a flag
    unsigned mForcedIn = 0;  // the resolve in which all routines last ran on an unchanged value
    unsigned mTimesSet = 0;
    unsigned mRunsIn = 0, mRuns = 0;  // how often it was resolved in one resolve: a ring of settings that never settles
};

// Marks several settings, families with all their members.
void MarkCtrlList(std::initializer_list<Parent> controls, const char* by = __builtin_FUNCTION());

// A setting that exists once for each unit: channel, math function, reference memory.
class cFamily {
public:
    virtual int Size() const = 0;
    virtual cCtrl& Member(int unit) = 0;

protected:
    ~cFamily() = default;
};

// Settings that are followed together, `.dependsOn = {&trigMode, &busSignals}`: whoever adds one adds it here alone.
// Its routine names them when the control system starts.
class cCtrlList : public cFamily {
public:
    using tSettings = std::vector<cCtrl*>;

    explicit cCtrlList(tSettings (*settings)()) : mFind(settings) {}

    int Size() const override { return int(Settings().size()); }
    cCtrl& Member(int number) override { return *Settings()[number]; }

private:
    const tSettings& Settings() const {
        if (mSettings.empty()) mSettings = mFind();
        return mSettings;
    }

    tSettings (*mFind)();
    mutable tSettings mSettings;
};

constexpr Parent::Parent(cCtrlList* list) : family(list), unit(everyUnit) {}

// One row, N settings. In names and labels # is the unit's number from 1. Member n lies in group + n at the same
// index; or, with `.indexStep`, in the same group so many indexes further on.
template <class C, int N>
class Family : public cFamily {
public:
    static constexpr int size = N;

    explicit Family(const typename C::Definition& definition)
        : Family(definition, std::make_integer_sequence<int, N>{}) {}

    // Unit 0 is channel 1.
    C& operator[](int unit) { return mMembers[unit]; }
    const C& operator[](int unit) const { return mMembers[unit]; }
    C* begin() { return mMembers; }
    C* end() { return mMembers + N; }

    int Size() const override { return N; }
    cCtrl& Member(int unit) override { return mMembers[unit]; }

private:
    template <int... Units>
    Family(const typename C::Definition& definition, std::integer_sequence<int, Units...>)
        : mMembers{C(definition, Units)...} {}

    C mMembers[N];
};

template <class C>
using PerChannel = Family<C, 4>;
template <class C>
using PerFunction = Family<C, 4>;
template <class C>
using PerMemory = Family<C, 4>;

}  // namespace orvista::ctrl
