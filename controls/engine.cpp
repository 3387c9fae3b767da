/*
 * Sorts the settings into their groups at start and then resolves the flagged ones, group by
 * group, until no present group has a change left. Start has to come first: it builds the group
 * table, the name index and the links between settings that everything else reads. Changes then
 * come in through ResolveChanges, which resolves, lets the hooks apply the result and runs queued
 * actions. Calls may nest, so shared depth counters tell the outermost one from those made inside
 * it.
 */
#include "controls/engine.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>

#include "controls/enumerated_control.h"
#include "controls/refused_setting.h"
#include "runtime/action_turn.h"
#include "runtime/debug_output.h"
#include "runtime/hooks/hooks.h"

namespace orvista::ctrl {

std::vector<cCtrl*>& AllControls();

namespace {
// Set just while ShowStatus calls the message hook, so that code showing the message can ask, on
// the same thread, which setting it concerns. Stays null when the setting gave a reason of its
// own.
thread_local const cCtrl* refusedSetting = nullptr;
}

const cCtrl* RefusedSetting() {
    return refusedSetting;
}

cCtrlEngineOperator& cCtrlEngineOperator::Get() {
    static cCtrlEngineOperator engine;
    return engine;
}

// --- Start

std::vector<std::string> cCtrlEngineOperator::Start(std::span<const tGroupRow> rows) {
    *this = {};
    // Sized once, before any address is taken: mOrder and each setting's mOwner point into this
    // vector, and growing it later would leave them dangling.
    mGroups.resize(groupCount);
    for (const tGroupRow& row : rows) {
        cCtrlGrp& group = mGroups[int(row.id)];
        // Kept as a pointer, so the rows must outlive the engine's use of them.
        group.row = &row;
        mOrder.push_back(&group);
    }
    std::sort(mOrder.begin(), mOrder.end(), [](auto* a, auto* b) { return a->row->id < b->row->id; });
    for (cCtrl* control : AllControls()) Enter(*control);
    // Needs a loop of its own: Enter clears a setting's dependants and followers, so links made
    // while entering would be lost again when their parent's turn came.
    for (cCtrl* control : AllControls())
        if (control->mOwner) LinkParents(*control);
    for (cCtrlGrp* group : mOrder) {
        SortGroup(*group);
        group->present = !group->row->present || group->row->present(group->row->id);
        group->changed = group->present;
    }
    return std::exchange(mProblems, {});
}

void cCtrlEngineOperator::Enter(cCtrl& control) {
    control.mOwner = nullptr;
    control.mIsLeftOut = false;
    control.mDependants.clear();
    control.mFollowers.clear();
    cCtrlGrp& group = mGroups[int(control.mGroup)];
    // Without an owner a setting gets no parents linked and no place in SortGroup. The same
    // happens to the later of two settings at one index, but that one is also reported.
    if (!group.row) return;
    const std::size_t index = std::size_t(control.mIndex);
    if (index >= group.byIndex.size()) group.byIndex.resize(index + 1);
    cCtrl*& slot = group.byIndex[index];
    if (slot) {
        mProblems.push_back(control.mName + ": " + slot->mName + " is at " + group.row->name + " " +
                            std::to_string(index));
        return;
    }
    slot = &control;
    control.mOwner = &group;
    control.DeclareLimits();
    // The first holder of a name keeps it for FindControl; the second still has its place in the
    // group and is resolved.
    if (!mNames.emplace(control.mName, &control).second) mProblems.push_back("two settings are named " + control.mName);
    if (control.Has(alwaysAdjustLimits)) mAlwaysAdjusted.push_back(&control);
    control.FlagFirstResolve();
}

void cCtrlEngineOperator::LinkParents(cCtrl& control) {
    if (control.mMuxedBy) control.mMuxedBy->mFollowers.push_back(&control);
    control.FollowSelector();
    for (cCtrl* parent : control.Parents()) control.Follow(*parent);
}

// Listed settings come first, the rest follow by index. The add step drops gaps in the index
// table, members that lie in another group and settings already placed, so a family can be listed
// whole.
void cCtrlEngineOperator::SortGroup(cCtrlGrp& group) {
    const auto add = [&](cCtrl* control) {
        if (control && control->mOwner == &group &&
            std::find(group.controls.begin(), group.controls.end(), control) == group.controls.end())
            group.controls.push_back(control);
    };
    for (const Parent& place : group.row->order) {
        add(place.control);
        for (int unit = 0; place.family && unit < place.family->Size(); ++unit) add(&place.family->Member(unit));
    }
    for (cCtrl* control : group.byIndex) add(control);
}

// Null for Group::none and for groups without a row; a group that the instrument lacks is still
// returned.
cCtrlGrp* cCtrlEngineOperator::GetGroup(Group id) {
    const int number = int(id);
    return number > 0 && number < int(mGroups.size()) && mGroups[number].row ? &mGroups[number] : nullptr;
}

cCtrl* cCtrlEngineOperator::GetControl(Group id, int index) {
    const cCtrlGrp* group = GetGroup(id);
    return group && index >= 0 && index < int(group->byIndex.size()) ? group->byIndex[index] : nullptr;
}

cCtrl* cCtrlEngineOperator::FindControl(const std::string& name) {
    const auto found = mNames.find(name);
    return found == mNames.end() ? nullptr : found->second;
}

// --- Resolve

void cCtrlEngineOperator::ResolveCtrlSys(bool exeSame) {
    const Os::cKeepActing alone;
    ++mResolveCount;
    mExeSameDepth += exeSame;
    ++mDepth;
    mExeSameNesting += mExeSameDepth > 0;
    // The outermost resolve gets a new id, and so does a nested one where "exe same" begins.
    // Deeper ones share it: plain, exe same, plain inside that gives ids 1, 2, 2. AllowsRun
    // restarts its counts with each id.
    if (mDepth == 1 || mExeSameNesting == 1) ++mResolveId;
    DebugPrintfMasked(debugSettings, "CEO: ResolveCtrlSys (count: %u, id: %u, exe same: %s, nested: %d)\n",
                      mResolveCount, mResolveId, mExeSameDepth ? "Y" : "N", mDepth);
    mState.resolving = true;
    if (mDepth == 1)
        for (cCtrl* control : mAlwaysAdjusted) control->ReviewAll();

    // Earlier groups settle first: whatever a later one changes in them sends the scan back to the start.
    for (std::size_t at = 0; at < mOrder.size();) {
        cCtrlGrp& group = *mOrder[at];
        if (!group.changed || !group.present) {
            ++at;
            continue;
        }
        // Cleared before the settings run, so that a change they cause in their own group raises
        // it again and brings another round.
        group.changed = false;
        for (cCtrl* control : group.controls) control->Resolve();
        at = 0;
    }

    // Has to precede the decrement of mExeSameDepth, because the matching increment was made with
    // exeSame already counted in.
    mExeSameNesting -= mExeSameDepth > 0;
    --mDepth;
    mExeSameDepth -= exeSame;
    mState.resolving = mDepth > 0;
    if (mDepth == 0) EndPass();
}

void cCtrlEngineOperator::EndPass() {
    // The list is emptied before the loop, so entries added meanwhile wait for the next pass.
    for (cCtrl* control : std::exchange(mSetSinceResolve, {})) control->EndPass();
}

void cCtrlEngineOperator::ResolveChanges(bool save, bool exeSame) {
    Settle(save, exeSame);
    // Actions start from the outermost call alone; a ResolveChanges made within a resolve or from
    // the apply hook settles and leaves them queued.
    while (mDepth == 0 && mChangeDepth == 0 && !IsBusy() && !mActions.empty()) {
        const std::function<void()> action = std::move(mActions.front());
        mActions.pop_front();
        hooks::actAfterChanges([action, save, this] {
            action();
            ResolveChanges(save);  // it may leave another one
        });
    }
}

void cCtrlEngineOperator::Settle(bool save, bool exeSame) {
    mExeSameDepth += exeSame;
    ++mChangeDepth;
    // Accumulates: a later call without save doesn't withdraw an earlier request.
    mSetupChanged |= save;
    DebugPrintfMasked(debugSettings, "CEO: ResolveChanges (save: %s, exe same: %s, nested: %d)\n", save ? "Y" : "N",
                      mExeSameDepth ? "Y" : "N", mChangeDepth);
    ResolveCtrlSys();
    hooks::ApplyResolvedSettings();
    --mChangeDepth;
    mExeSameDepth -= exeSame;
}

bool cCtrlEngineOperator::AllowsRun(cCtrl& control) {
    constexpr unsigned enough = 1000;
    if (control.mRunsIn != mResolveId) {
        control.mRunsIn = mResolveId;
        control.mRuns = 0;
    }
    // Stops a ring of settings that keep changing each other: runs 1 to 999 are allowed, the
    // 1000th is refused and reported, and later ones in the same resolve are refused silently.
    if (++control.mRuns == enough) ReportError(control.mName + " and what it depends on never settle");
    return control.mRuns < enough;
}

void cCtrlEngineOperator::ReportError(const std::string& text) {
    DebugPrintf("   CEO error %u: %s\n", ++mErrors, text.c_str());
}

void cCtrlEngineOperator::TellPanel(cCtrl& control) const {
    if (!mState.poweringOn) hooks::controlChanged(control);
}

void cCtrlEngineOperator::ShowStatus(const cCtrl& control, eCheck outcome, bool stepping, int limitSide) const {
    if (mState.recalling || mState.poweringOn) return;
    const bool coerced = outcome == eCheck::coerced || outcome == eCheck::coercedUnchanged;
    eMessage message{};
    const char* text = "";
    if (coerced && control.Kind() == eKind::text) {
        message = eMessage::invalidText, text = "String error";
    } else if (coerced && limitSide && stepping) {
        message = eMessage::valueLimited, text = limitSide < 0 ? "Stepped to min limit" : "Stepped to max limit";
    } else if (coerced && limitSide) {
        message = eMessage::valueOutOfRange, text = limitSide < 0 ? "Set to min limit" : "Set to max limit";
    } else if (outcome == eCheck::refused || outcome == eCheck::refusedUnchanged) {
        // These tests and the ones below with >= rely on the order of eCheck: refused outcomes
        // after coerced ones, absent ones last.
        message = eMessage::notAvailable, text = "Not allowed";
    } else if (outcome >= eCheck::absent) {
        message = eMessage::wrongParameter, text = "Not avail";
    }
    const bool isExplained = outcome >= eCheck::refused && control.Refusal() != eMessage::notAvailable;
    // Replaces what the user sees; the trace keeps the general text chosen above.
    if (isExplained) message = control.Refusal();
    if (message == eMessage::none) return;
    DebugPrintfMasked(debugSettings, "CTRL: %s Status message: \"%s\".\n", control.Name().c_str(), text);
    refusedSetting = isExplained ? nullptr : &control;
    hooks::showMessage({message});
    refusedSetting = nullptr;
}

}  // namespace orvista::ctrl
