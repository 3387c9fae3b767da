/*
 * Carries a setting from a request to its settled value. A set or a mark only raises flags on an
 * entry; Resolve later visits the flagged entries, and ResolveEntry runs the limits, check and
 * on-change routines and then flags the dependants for review. EndPass afterwards tells the user
 * of limits and drops refused requests. Muxed settings have several entries, and the selector's
 * mSelection says which one currentMux means. The engine holds what the controls share, such as
 * the control that is running and the list of those set.
 */
#include "controls/control.h"

#include <algorithm>

#include "controls/engine.h"
#include "runtime/debug_output.h"

namespace orvista::ctrl {

namespace {

// What isn't muxed follows this one.
const std::atomic<int> onlyEntry{0};

// "Ch#" becomes "Ch1" for unit 0; with unit -1 the pattern stays as it is.
std::string WithUnit(const char* pattern, int unit) {
    std::string text = pattern;
    if (unit >= 0)
        for (auto at = text.find('#'); at != text.npos; at = text.find('#', at))
            text.replace(at, 1, std::to_string(unit + 1));
    return text;
}

cCtrlEngineOperator& Engine() {
    return cCtrlEngineOperator::Get();
}

}  // namespace

// The vector is static inside the function, so that it exists when the first global control
// registers, in whatever order the files are initialised.
std::vector<cCtrl*>& AllControls() {
    static std::vector<cCtrl*> controls;
    return controls;
}

// While it lives, `currentMux` means this entry, for the setting and for all that its selector selects.
class cCtrl::cMuxScope {
public:
    cMuxScope(cCtrl& control, int entry)
        : mSelector(control.mMuxedBy ? *control.mMuxedBy : control), mMuxed(control.IsMuxed()) {
        if (!mMuxed) return;
        mBefore = mSelector.mSelection;
        mValueBefore = mSelector.SelectorValue();
        mSelector.mSelection = entry;
    }
    ~cMuxScope() {
        if (!mMuxed) return;
        // A routine may have moved the selector itself.
        const int value = mSelector.SelectorValue();
        // If entry 2 is handled while the selector stands at 0, the selection goes back to 0; if a
        // routine has moved the selector to 3 meanwhile, it becomes 3.
        mSelector.mSelection = value == mValueBefore || value < 0 ? mBefore : value;
    }
    cMuxScope(const cMuxScope&) = delete;

private:
    cCtrl& mSelector;
    bool mMuxed;
    int mBefore = 0, mValueBefore = 0;
};

// With indexStep 0, unit 2 moves the group on by 2 and keeps the index. With index 5 and indexStep
// 10 it keeps the group and gets index 25. What isn't muxed still has one entry of flags.
cCtrl::cCtrl(const tHead& head, int unit)
    : mGroup(unit >= 0 && head.indexStep == 0 ? head.group + unit : head.group),
      mIndex(unit >= 0 ? head.index + unit * head.indexStep : head.index),
      mUnit(unit),
      mName(WithUnit(head.name, unit)),
      mLabel(WithUnit(head.label, unit)),
      mKind(head.kind),
      mType(head.type),
      mAttributes(head.attributes),
      mInitialise(head.initialise),
      mRecall(head.recall),
      mAdjustLimits(head.adjustLimits),
      mCheck(head.check),
      mOnChange(head.onChange),
      mMuxedBy(head.muxedBy),
      mMuxCount(head.muxCount),
      mSelected(&onlyEntry),
      mParents(head.dependsOn),
      mFlags(head.muxCount > 0 ? head.muxCount : 1) {
    // An action must not be pressed by the start of the instrument.
    if (mKind == eKind::action) mAttributes |= notRecalled;
    AllControls().push_back(this);
}

// False until the control has an owner, so Mark and BeginSet do nothing before that.
bool cCtrl::IsPresent() const {
    return mOwner && mOwner->present && !mIsLeftOut;
}

// Without mPending, Resolve would return before it looks at the entry's flag. mOwner must be set
// by now.
void cCtrl::Flag(bool tFlags::*flag, int entry) {
    mFlags[entry].*flag = true;
    mPending = true;
    mOwner->changed = true;
}

bool cCtrl::Mark(int mux, const char* by) {
    if (!IsPresent()) return false;
    cCtrlEngineOperator& engine = Engine();
    DebugPrintfMasked(debugSettings, "%sCTRL: %s Marked by %s.\n", engine.State().resolving ? "   " : "", mName.c_str(),
                      by);
    const cCtrl* running = engine.mCurrent;
    // Marked by its own routine, only its limits are of interest: else the routine would call itself for ever.
    bool tFlags::*const flag = running == this ? &tFlags::reviewed : &tFlags::marked;
    const bool sameSelector = mMuxedBy && running && running->mMuxedBy == mMuxedBy;
    // currentMux names one entry only while a setting of the same selector is running. From
    // anywhere else all entries are marked.
    if (mux == everyMux || (mux == currentMux && !sameSelector)) {
        for (int entry = 0; entry < Entries(); ++entry) Flag(flag, entry);
    } else {
        Flag(flag, Entry(mux));
    }
    return true;
}

void MarkCtrlList(std::initializer_list<Parent> controls, const char* by) {
    for (const Parent& each : controls) {
        if (each.control) each.control->Mark(everyMux, by);
        for (int unit = 0; each.family && unit < each.family->Size(); ++unit)
            if (each.unit < 0 || each.unit == unit) each.family->Member(unit).Mark(everyMux, by);
    }
}

std::vector<cCtrl*> cCtrl::Parents() const {
    std::vector<cCtrl*> settings;
    for (const Parent& parent : mParents) {
        if (parent.control) settings.push_back(parent.control);
        if (!parent.family) continue;
        // Unit -1 means the control's own unit: the control of unit 2 follows member 2. If that
        // gives no valid member, as for a control without a unit, it follows the whole family.
        const int unit = parent.unit == -1 ? mUnit : parent.unit;
        const bool isOne = unit >= 0 && unit < parent.family->Size();
        for (int each = isOne ? unit : 0; each < (isOne ? unit + 1 : parent.family->Size()); ++each)
            settings.push_back(&parent.family->Member(each));
    }
    return settings;
}

// Asking twice adds one entry only. A control without an owner stays out, because flagging it
// later would go through mOwner.
void cCtrl::Follow(cCtrl& parent) {
    auto& dependants = parent.mDependants;
    if (mOwner && &parent != this && std::find(dependants.begin(), dependants.end(), this) == dependants.end())
        dependants.push_back(this);
}

void cCtrl::GuiMark(const char* by) {
    cCtrlEngineOperator& engine = Engine();
    DebugPrintfMasked(debugSettings, "CTRL: %s GUI marked by %s.\n", mName.c_str(), by);
    engine.TellPanel(*this);
}

// Adds to the flags already there. It has to come before the set is resolved, as ResolveEntry
// clears them at its end.
void cCtrl::Expect(eSetFlag flag, int mux) {
    mFlags[Entry(mux)].change |= flag;
}
bool cCtrl::Is(eSetFlag flag, int mux) const {
    return mFlags[Entry(mux)].change & flag;
}
bool cCtrl::WasSet(int mux) const {
    return mFlags[Entry(mux)].setSinceResolve;
}

bool cCtrl::IsConvertible(int mux) const {
    return IsPresent() && !CtrlSys().recalling && !WasSet(mux);
}

bool cCtrl::SetToDefault(int mux, const char* by) {
    if (!BeginSet(mux, by)) return false;
    RequestDefault(Entry(mux));
    // The result is ignored, since an immediate setting returns false although it was set.
    EndSet(mux, by);
    return true;
}
bool cCtrl::SetToMin(int, const char*) {
    return false;
}
bool cCtrl::SetToMax(int, const char*) {
    return false;
}
bool cCtrl::Step(int, bool, int, const char*) {
    return false;
}
std::string cCtrl::FormatValue(unsigned, int, int) const {
    return {};
}
bool cCtrl::HasChoice(int) const {
    return false;
}
std::string cCtrl::SavedValue(int) const {
    return {};
}
bool cCtrl::RecallValue(const std::string&, eValueType, int) {
    return false;
}

// False tells the caller to leave the request alone. An adjustOnly setting is merely marked
// instead, except while loading.
bool cCtrl::BeginSet(int mux, const char* by) {
    if (!IsPresent() || mux >= Entries()) return false;
    if (Has(adjustOnly) && !CtrlSys().loading) {
        Mark(mux, by);
        return false;
    }
    return true;
}

bool cCtrl::EndSet(int mux, const char* by) {
    cCtrlEngineOperator& engine = Engine();
    const int entry = Entry(mux);
    if (IsDebugCategoryOn(debugSettings)) {
        const std::string value = Has(secret) ? "***" : RequestText(entry);
        DebugPrintfMasked(debugSettings, "CTRL: %s Set by %s to value (%s).\n", mName.c_str(), by, value.c_str());
    }
    FlagSet(entry);
    if (!Has(immediate) || !engine.IsIdle()) return true;
    mRuns = 0;
    Resolve();
    // This doesn't mean refused: the setting has already been resolved on the spot.
    return false;
}

// A recalled value either gets a review alone or counts as a quiet set, for which EndPass shows no
// message.
void cCtrl::EndRecall(int entry) {
    if (Engine().mTakesAsked) return Flag(&tFlags::reviewed, entry);
    Expect(quiet, entry);
    FlagSet(entry);
}

void cCtrl::FlagSet(int entry) {
    Flag(&tFlags::set, entry);
    // Unlike `set`, this outlasts ResolveEntry and is settled in EndPass. mListedAsSet keeps the
    // control from being listed twice.
    mFlags[entry].setSinceResolve = true;
    ++mTimesSet;
    if (!std::exchange(mListedAsSet, true)) Engine().mSetSinceResolve.push_back(this);
}

void cCtrl::Resolve() {
    if (!mPending) return;
    // Lowered before the routines run, so that a flag which they raise on this control makes it
    // pending again and isn't lost.
    mPending = false;
    cCtrlEngineOperator& engine = Engine();
    if (mIsLeftOut || !engine.AllowsRun(*this)) {
        // Everything asked is dropped, including the change flags, so nothing of it comes up in a
        // later visit.
        for (tFlags& flags : mFlags) flags = {};
        return;
    }
    // A ring of settings would run for ever if each visit ran all routines.
    const bool forceAll = engine.mExeSameDepth > 0 && mForcedIn != engine.mResolveId;
    if (forceAll) mForcedIn = engine.mResolveId;
    // Mark compares with mCurrent to see whose routine is calling it; the outer control is put
    // back at the end.
    cCtrl* const outer = std::exchange(engine.mCurrent, this);
    for (int entry = 0; entry < Entries(); ++entry) {
        const tFlags& flags = mFlags[entry];
        if (flags.marked || flags.reviewed || flags.set) ResolveEntry(entry, forceAll);
    }
    engine.mCurrent = outer;
}

void cCtrl::ResolveEntry(int entry, bool forceAll) {
    cCtrlEngineOperator& engine = Engine();
    const cMuxScope scope(*this, entry);
    tFlags& flags = mFlags[entry];
    // The decision on the on-change routine uses this copy: it needs the reason for this visit,
    // not what the routines have raised since.
    const tFlags asked = flags;
    flags.marked = flags.reviewed = flags.set = false;  // routines may raise them again

    const bool traced = IsDebugCategoryOn(debugSettings) && !Has(secret);
    const std::string before = traced ? FormatValue() : std::string();
    KeepPrevious(entry);
    bool shown = false;
    if (mAdjustLimits) {
        // Comparing the limits before and after lets the panel hear of them even when the value
        // stays the same.
        const tImage limits = LimitsImage(entry);
        mAdjustLimits(*this);
        shown = !(limits == LimitsImage(entry));
    }
    // Follows the limits routine, so that the value is checked with the limits already adjusted.
    flags.outcome = mCheck ? mCheck(*this) : StandardCheck();
    flags.limitSide = std::int8_t(LimitSide());
    // Once the user has set it, this stays true through later reviews in the same pass, until
    // EndPass takes it or a quiet change clears it.
    flags.byUser = (flags.byUser || asked.set) && !(flags.change & quiet);
    if (Has(noBounceBack)) RequestCurrent(entry);

    const bool changed = HasChanged(entry);
    if (changed) {
        engine.CountChange();
        MoveSelection();
    }
    if (traced)
        DebugPrintfMasked(debugSettings, "CTRL: %s Resolved to value (%s)->(%s).\n", mName.c_str(), before.c_str(),
                          FormatValue().c_str());
    // A review alone gets here only through a changed value, the first forced visit or Acts. An
    // action with onlyWhenSet that is merely reviewed therefore stops after its limits and check.
    if (changed || asked.marked || forceAll || (flags.change & forced) || Acts(asked.set)) {
        if (mOnChange) mOnChange(*this);
        ReviewDependants(entry);
    }
    if (changed || shown) engine.TellPanel(*this);
    // If a routine has set this entry again, its change flags are kept for that next visit.
    if (!flags.set) flags.change = 0;
}

// When a selector goes from 0 to 2, currentMux means entry 2 for all its followers. Those with
// muxForceIndex get that entry marked, so their on-change routine runs even if their value is the
// same.
void cCtrl::MoveSelection() {
    const int value = mFollowers.empty() ? -1 : SelectorValue();
    if (value < 0) return;
    mSelection = value;
    for (cCtrl* follower : mFollowers) {
        Engine().TellPanel(*follower);
        if (follower->Has(muxForceIndex)) follower->Flag(&tFlags::marked, follower->Entry(value));
    }
}

void cCtrl::FollowSelector() {
    // Unmuxed controls share the constant 0, muxed ones point at their selector's selection, and a
    // selector points at its own.
    mSelected = !IsMuxed() ? &onlyEntry : mMuxedBy ? &mMuxedBy->mSelection : &mSelection;
    if (mMuxedBy && mMuxedBy->SelectorValue() >= 0) mMuxedBy->mSelection = mMuxedBy->SelectorValue();
}

void cCtrl::ReviewAll() {
    for (int entry = 0; entry < Entries(); ++entry) Flag(&tFlags::reviewed, entry);
}

// An action waits for what it depends on; everything else settles in the first resolve, as if a setup had been
// recalled.
void cCtrl::FlagFirstResolve() {
    const bool settles = mKind != eKind::action;
    // Lets FlagSet list the control anew, whatever was noted before.
    mListedAsSet = false;
    for (int entry = 0; entry < Entries(); ++entry) {
        mFlags[entry] = {};
        if (!settles) continue;
        // The mark makes the on-change routine run even if the first value changes nothing.
        mFlags[entry].marked = true;
        EndRecall(entry);
    }
    mPending = settles;
}

// The user hears of limits only now: within a pass they may be those of settings that are about to change too.
void cCtrl::EndPass() {
    mListedAsSet = false;
    for (int entry = 0; entry < Entries(); ++entry) {
        tFlags& flags = mFlags[entry];
        if (!flags.setSinceResolve) continue;
        // Stays true where a set is still waiting to be resolved.
        flags.setSinceResolve = flags.set;
        if (!std::exchange(flags.byUser, false)) continue;
        // A value that was refused must not come up by itself later on: 50 ohm when the coupling changes. The one
        // that was requested before it still does: the trigger source when X-Y mode is left.
        const bool isRefused = flags.outcome >= eCheck::refused;
        // noLimitMessage silences only the message; a refused request is still replaced below.
        if (!Has(noLimitMessage)) {
            const cMuxScope scope(*this, entry);
            Engine().ShowStatus(*this, flags.outcome, false, flags.limitSide);
        }
        if (isRefused) RequestAccepted(entry);
    }
}

void cCtrl::RunForEach(tRoutine routine) {
    if (!routine || mIsLeftOut) return;
    for (int entry = 0; entry < Entries(); ++entry) {
        // Makes currentMux mean each entry in turn while the routine runs.
        const cMuxScope scope(*this, entry);
        routine(*this);
    }
}

void cCtrl::ReviewDependants(int entry) {
    for (cCtrl* dependant : mDependants) {
        // Under a common selector, entry 2 concerns only entry 2 of the dependant. Otherwise the
        // entries don't correspond and all are reviewed.
        if (mMuxedBy && dependant->mMuxedBy == mMuxedBy) {
            dependant->Flag(&tFlags::reviewed, dependant->Entry(entry));
        } else {
            dependant->ReviewAll();
        }
    }
}

}  // namespace orvista::ctrl
