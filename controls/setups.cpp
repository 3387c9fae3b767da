/*
 * Writes the settings out as a setup, brings them back from a file, a text or the defaults, and
 * runs the start-up built from both. Recalls pass through one template: it loads the values under
 * state flags, runs the recall routines, resolves dependencies, and finally asks again for what
 * limits had kept away. Saves to a file pass through Save(), which leaves the disk alone when the
 * last setup's text is unchanged. During a loan the user's own values are kept apart, as a whole
 * text or control by control, so that a save holds those and not the temporary ones.
 */
#include "controls/engine.h"

#include <algorithm>
#include "controls/saved_controls.h"
#include "controls/text_control.h"
#include "runtime/action_turn.h"
#include "runtime/debug_output.h"
#include "runtime/error_log.h"
#include "runtime/external_process.h"
#include "runtime/file_system.h"
#include "runtime/path_names.h"
#include "runtime/program_files.h"
#include "runtime/secure_store.h"

namespace orvista::ctrl {

namespace {

// 16 << 20 is 16,777,216; RecallSetup() gives it to ReadWholeFile() as the limit.
constexpr std::size_t largestSetup = 16 << 20;

// Holds a state flag, or the depth of something, as long as it lives.
template <class T>
class cRaised {
public:
    // std::exchange stores the new value and returns the old one, which the destructor puts back.
    // Scopes can therefore nest: an inner one restores what the outer one had set, not a fixed
    // false.
    explicit cRaised(T& value, T raised) : mValue(value), mBefore(std::exchange(value, raised)) {}
    ~cRaised() { mValue = mBefore; }
    cRaised(const cRaised&) = delete;

private:
    T& mValue;
    T mBefore;
};

// Trap: a setup of the older software may begin with a tab and "<", too. Control characters follow there.
bool IsDocument(const std::string& content) {
    // After white space, up to three characters decide. "\n<se" yields "<se" and is a document;
    // "\t<\x01" isn't, since 1 is below the space character.
    const auto first = content.find_first_not_of(" \t\r\n");
    if (first == std::string::npos) return false;
    const std::string tag = content.substr(first, 3);
    // Without the cast, bytes from 0x80 up would be negative where char is signed, and would count
    // as control characters.
    return tag[0] == '<' && std::ranges::none_of(tag, [](char c) { return static_cast<unsigned char>(c) < ' '; });
}

}  // namespace

// --- Routines that run for all settings

bool cCtrlEngineOperator::TakesPart(const cCtrlGrp& group) const {
    // The override is stronger than the row's own rule, but can't bring in a group that isn't
    // present. A group marked atPowerOn, for example, joins a later recall only with takePart.
    if (!group.present || group.recallOverride == cCtrlGrp::leaveOut) return false;
    if (group.recallOverride == cCtrlGrp::takePart) return true;
    const eGroupRecall recalled = group.row->recalled;
    return recalled == eGroupRecall::always || (recalled == eGroupRecall::atPowerOn && mState.poweringOn);
}

// recalledAtPowerOn matters only together with notRecalled: it lifts that exclusion while the
// instrument starts. A control with neither is recalled at any time.
bool cCtrlEngineOperator::IsRecalled(const cCtrl& control) const {
    if (!control.IsPresent()) return false;
    return !control.Has(notRecalled) || (control.Has(recalledAtPowerOn) && mState.poweringOn);
}

void cCtrlEngineOperator::RunAllIniRoutines() {
    DebugPrintfMasked(debugSettings, "CEO: Running all ini routines.\n");
    for (cCtrlGrp* group : mOrder) {
        if (!group->present) continue;
        if (group->row->initialise) {
            DebugPrintfMasked(debugSettings, "GRP: %s(%d) Calling ini routine.\n", group->row->name,
                              int(group->row->id));
            group->row->initialise(group->row->id);
        }
        // The group's own routine has run by now, so those of its controls may build on it.
        for (cCtrl* control : group->controls) control->RunForEach(control->mInitialise);
    }
}

void cCtrlEngineOperator::RunAllRclRoutines() {
    DebugPrintfMasked(debugSettings, "CEO: Running all rcl routines.\n");
    for (cCtrlGrp* group : mOrder) {
        // At power-on the routines of all present groups run, even of those whose values are not
        // recalled then. Later only the groups that take part are run.
        if (!group->present || !(mState.poweringOn || TakesPart(*group))) continue;
        if (group->row->recall) {
            DebugPrintfMasked(debugSettings, "GRP: %s(%d) Calling rcl routine.\n", group->row->name,
                              int(group->row->id));
            group->row->recall(group->row->id);
        }
        for (cCtrl* control : group->controls) control->RunForEach(control->mRecall);
    }
}

// --- Save

eSetupResult cCtrlEngineOperator::Save(const std::string& path, bool quick) {
    if (IsBusy()) return eSetupResult::busy;
    DebugPrintfMasked(debugSettings, "CEO: Saving setup (%s)\n", path.c_str());
    // Only the last setup has a remembered text to compare with; any other path is written each
    // time.
    const bool isLast = path == mPowerOn.lastSetup;
    // During a loan of the whole setup this text is written as it stands, and quick has no effect.
    std::string content = mUsersOwn;
    if (content.empty()) {
        const cRaised saving(mState.saving, true);
        content = quick ? WriteQuick() : WriteDocument();
    }
    // An override counts for one save or recall, so it is cleared once the text has been made.
    for (cCtrlGrp* group : mOrder) group->recallOverride = cCtrlGrp::noOverride;
    // The file must still exist, or else an unchanged setup would never replace a deleted one.
    // After a failed read at power-on the text alone decides, which leaves the unread file in
    // place until a setting changes.
    if (isLast && content == mLastWritten && (mIsLastUnread || FileExists(path))) return eSetupResult::done;
    if (isLast && mIsLastUnread) mIsLastUnread = !SetAside(path);
    const bool written = Write(path, content);
    // After a failed write nothing is remembered, so that the same text isn't skipped at the next
    // attempt.
    if (isLast) mLastWritten = written ? content : std::string();
    return written ? eSetupResult::done : eSetupResult::notWritten;
}

// However long the disk takes, it is nobody else's business.
bool cCtrlEngineOperator::Write(const std::string& path, const std::string& content) {
    const Os::cLetOthersAct others;
    return WriteWholeFile(path, content);
}

eSetupResult cCtrlEngineOperator::SaveSetup(eSetupSlot slot) {
    if (IsBusy()) return eSetupResult::busy;
    if (slot == eSetupSlot::backup) {  // in the middle of an action: its file can wait
        // The backup stays in memory until SaveIfDirty() writes it; RecallSetup() prefers this
        // copy to the file.
        mBackup = PresentSetup();
        mIsBackupWritten = !mUsersOwn.empty();  // the next start is the user's
        return eSetupResult::done;
    }
    // What others change while it is written is still to be saved.
    const bool wasChanged = std::exchange(mSetupChanged, false);
    // Both marks are taken before the writing starts, so whatever arrives during it counts as new.
    const unsigned changes = std::exchange(mChangesSinceSave, 0);
    const eSetupResult result = Save(mPowerOn.lastSetup, mPowerOn.quickSave);
    SaveSecrets();
    if (result == eSetupResult::done) return result;
    // Added to, not assigned: with 3 changes before a failed write and 2 during it, 5 remain to be
    // saved.
    mSetupChanged |= wasChanged;  // when the disk has room again
    mChangesSinceSave += changes;
    return result;
}

eSetupResult cCtrlEngineOperator::SaveSetup(const std::string& path) {
    // The last setup's own path takes the slot's way, so that the change marks are cleared as
    // well. A save to another path leaves them, and is never a quick one.
    if (path.empty() || IsSamePath(path, mPowerOn.lastSetup)) return SaveSetup(eSetupSlot::last);
    return Save(path, false);
}

std::string cCtrlEngineOperator::SaveSetupToString() {
    return mUsersOwn.empty() ? PresentSetup() : mUsersOwn;
}

std::string cCtrlEngineOperator::PresentSetup() {
    // An empty text means that another operation was under way.
    if (IsBusy()) return {};
    const cRaised saving(mState.saving, true);
    return WriteDocument();
}

cCtrlEngineOperator::tSaved cCtrlEngineOperator::AsSaved(cCtrl& control, int entry) const {
    const auto lent = mLent.find(&control);
    // Lend() stored one pair for each entry in ascending order, so the entry number is the index.
    if (lent != mLent.end()) return lent->second[entry];
    return {control.SavedValue(entry), control.AskedValue(entry)};
}

unsigned cCtrlEngineOperator::Lend(void (*giveBack)(), const std::function<bool(const cCtrl&)>& isLent) {
    // Without a filter the whole setup is lent, and kept as text. If one is kept already,
    // SaveSetupToString() returns that, so a second loan doesn't take temporary values for the
    // user's.
    if (!isLent) mUsersOwn = SaveSetupToString();
    ForEachSaved([&](cCtrl& control) {
        if (!isLent || !isLent(control)) return;
        // Two values are kept for each entry: the saved one goes into setups written meanwhile,
        // the asked one is requested again in EndLoan().
        for (int entry = 0; entry < control.Entries(); ++entry)
            mLent[&control].push_back({control.SavedValue(entry), control.AskedValue(entry)});
    });
    mGiveBack = giveBack;
    mSetupChanged = true;
    // Each loan gets a new number; 0 means that there is none.
    return mLoan = ++mLoans;
}

std::string cCtrlEngineOperator::EndLoan() {
    mLoan = 0;
    mSetupChanged = true;
    const cRaised asked(mTakesAsked, true);  // nobody sets them
    // The map is emptied before the first value goes back, so AsSaved() already reads the controls
    // themselves again. Entries whose asked value hasn't changed are not touched.
    for (const auto& [control, values] : std::exchange(mLent, {}))
        for (int entry = 0; entry < control->Entries(); ++entry)
            if (const std::string& value = values[entry].asked; value != control->AskedValue(entry))
                control->RecallValue(value, control->ValueType(), entry);
    // The text of a whole loan is only handed over; recalling it is up to the caller.
    return std::exchange(mUsersOwn, {});
}

// Writes a waiting backup first, then the last setup if it has changed. The backup is marked as
// written beforehand and passed as a copy, because mBackup may be replaced while Write() lets
// others act. A failed backup doesn't stop the second save, but it determines the result.
eSetupResult cCtrlEngineOperator::SaveIfDirty() {
    // Meanwhile somebody may put another backup, which waits for the next time.
    const bool isSafe = std::exchange(mIsBackupWritten, true) || Write(mPowerOn.backupSetup, std::string(mBackup));
    // Marked as waiting again, so the next call repeats the attempt.
    if (!isSafe) mIsBackupWritten = false;
    const eSetupResult result = IsSetupDirty() ? SaveSetup(eSetupSlot::last) : eSetupResult::done;
    return isSafe ? result : eSetupResult::notWritten;
}

// Passwords stand in no setup. The instrument remembers them in its private store.
void cCtrlEngineOperator::SaveSecrets() {
    // Names and texts are copied first and written afterwards: while others act, the controls may
    // change. Only texts that differ from the store are written.
    std::vector<std::pair<std::string, std::string>> changed;
    for (const auto& [name, control] : mNames)
        if (control->Has(secret) && ReadSecret(name) != control->SavedValue(0))
            changed.emplace_back(name, control->SavedValue(0));
    if (changed.empty()) return;
    const Os::cLetOthersAct others;
    for (const auto& [name, text] : changed) WriteSecret(name, text);
}

void cCtrlEngineOperator::LoadSecrets() {
    for (const auto& [name, control] : mNames)
        if (control->Has(secret)) control->RecallValue(ReadSecret(name), control->ValueType(), 0);
}

// --- Recall

// Once all is as it was, limits included: what these keep away waits for their end again. What nothing keeps away any
// more, as a factor of a probe that has gone, comes as it does then, and others follow it.
void cCtrlEngineOperator::RequestAsked() {
    if (mAsked.empty()) return;
    const cRaised asked(mTakesAsked, true);
    // The list is taken out before the loop, since a value that is still kept away may be entered
    // in it again.
    for (const tAsked& each : std::exchange(mAsked, {})) each.control->RecallValue(each.value, each.type, each.mux);
    ResolveCtrlSys();
    EndPass();
}

template <class Load>
eSetupResult cCtrlEngineOperator::Recall(bool exeSame, Load load) {
    if (IsBusy()) return eSetupResult::busy;
    const Os::cKeepActing alone;
    // A loan that touches these groups must end before loading. Ended later, it would put its
    // older values over the recalled ones.
    if (std::ranges::any_of(mLent, [&](const auto& lent) { return TakesPart(*lent.first->mOwner); })) mGiveBack();
    eSetupResult result;
    {
        // exeSame adds 1 or 0, so a nested recall without it keeps the outer one's depth.
        const cRaised same(mExeSameDepth, mExeSameDepth + exeSame);
        const cRaised recalling(mState.recalling, true);
        {
            // This flag covers only the reading of values; the routines below run with recalling
            // set, but no longer loading.
            const cRaised loading(mState.loading, true);
            result = load();
        }
        // At power-on this is left to PowerOn(), which does it once after the setup, the defaults
        // and the secrets. A failed load runs no routines.
        if (!mState.poweringOn && result == eSetupResult::done) {
            RunAllRclRoutines();
            ResolveCtrlSys();
            EndPass();  // which goes on within a routine: what was recalled isn't what was set, and no news to the user
        }
    }
    // Comes after the recalling flag has dropped, when the limits are settled.
    if (!mState.poweringOn) RequestAsked();
    for (cCtrlGrp* group : mOrder) group->recallOverride = cCtrlGrp::noOverride;
    return result;
}

eSetupResult cCtrlEngineOperator::RecallSetup(const std::string& path, bool exeSame) {
    DebugPrintfMasked(debugSettings, "CEO: Recalling setup (%s)\n", path.c_str());
    auto content = ReadWholeFile(path, largestSetup);
    // LoadAtPowerOn() needs the distinction: a missing file is no problem, while an unreadable one
    // is to be kept.
    if (!content) return LastFileError() == eFileError::notFound ? eSetupResult::missing : eSetupResult::unreadable;
    const bool isQuick = content->starts_with("qs ");
    // Whatever is neither quick nor a document is taken for the older format. A UTF-8 byte order
    // mark is tested separately, because IsDocument() doesn't skip it.
    if (!isQuick && !content->empty() && !IsDocument(*content) && !content->starts_with("\xEF\xBB\xBF"))
        content = Convert(*content);
    // Catches an empty file as well as a failed conversion.
    if (content->empty()) return eSetupResult::damaged;
    // Only now is there something to recall; a missing or empty file leaves the loan running.
    if (mLoan != 0) mGiveBack();
    return Recall(exeSame, [&] { return isQuick ? ReadQuick(*content) : ReadDocument(*content); });
}

eSetupResult cCtrlEngineOperator::RecallSetup(eSetupSlot slot, bool exeSame) {
    // The backup in memory may be newer than its file. The lambda holds a copy, so a backup put
    // during the recall can't change the text being read.
    if (slot == eSetupSlot::backup && !mBackup.empty())
        return Recall(exeSame, [this, setup = mBackup] { return ReadDocument(setup); });
    return RecallSetup(slot == eSetupSlot::last ? mPowerOn.lastSetup : mPowerOn.backupSetup, exeSame);
}

eSetupResult cCtrlEngineOperator::RecallSetupFromString(const std::string& setup, bool exeSame) {
    if (mLoan != 0) mGiveBack();
    // The text must be a document: quick and older setups are recognised only when they come from
    // a file.
    return Recall(exeSame, [&] { return ReadDocument(setup); });
}

// A setup of the older software: a program of its own turns it into a document. Empty when it can't.
std::string cCtrlEngineOperator::Convert(const std::string& old) {
    // Both files must live until the program has ended and its output has been read, as it knows
    // them only by name.
    const cMemoryFile file(old), document;
    if (!file || !document) return {};
    const auto code =
        RunAndWait(GetProgramFolder() + "/Tabrix", {file.Name(), "-o", document.Name()}, std::chrono::seconds(10));
    return code == 0 ? document.Content() : std::string();
}

void cCtrlEngineOperator::SetGroupOverride(Group id, decltype(cCtrlGrp::recallOverride) recallOverride) {
    cCtrlGrp* group = GetGroup(id);
    // Refused during an operation, so that the set of groups can't change halfway through it.
    if (group && !mState.poweringOn && !IsBusy()) group->recallOverride = recallOverride;
}

// --- Defaults

void cCtrlEngineOperator::RequestDefaults(bool factory) {
    for (cCtrlGrp* group : mOrder) {
        if (!TakesPart(*group)) continue;
        for (cCtrl* control : group->controls) {
            // factoryDefaultOnly is judged by the kind of default alone, even if the control is
            // also notRecalled. A normal default leaves such a control as it is.
            const bool reset = control->Has(factoryDefaultOnly) ? factory : IsRecalled(*control);
            if (!reset || control->Kind() == eKind::action) continue;
            for (int entry = 0; entry < control->Entries(); ++entry) {
                // This only places the initial value as a request; EndRecall() then takes it up.
                control->RequestDefault(entry);
                control->EndRecall(entry);
            }
        }
    }
}

eSetupResult cCtrlEngineOperator::RecallDefault(bool factory, bool exeSame) {
    if (IsBusy()) return eSetupResult::busy;
    DebugPrintfMasked(debugSettings, "CEO: Recalling %s default.\n", factory ? "factory" : "normal");
    // Both flags stay up for the whole of Recall(), so its routines and the late requests see them
    // too.
    const cRaised recallingDefault(mState.recallingDefault, true);
    const cRaised ofFactory(mState.factoryDefault, factory);
    return Recall(exeSame, [&] {
        RequestDefaults(factory);
        return eSetupResult::done;
    });
}

// --- Power-on

// The last setup, or else the backup. `missing` when the instrument is new.
eSetupResult cCtrlEngineOperator::LoadAtPowerOn() {
    eSetupResult outcome = eSetupResult::missing;
    for (const std::string& path : {mPowerOn.lastSetup, mPowerOn.backupSetup}) {
        const eSetupResult result = RecallSetup(path);
        if (result == eSetupResult::done) return result;
        if (result == eSetupResult::missing) continue;
        // What can't be read just now may be all right: only what was read and is wrong goes.
        if (result != eSetupResult::unreadable) {
            SetAside(path);
        } else if (path == mPowerOn.lastSetup) {
            mIsLastUnread = true;
        }
        NoteStartupProblem(eStartupProblem::settingsInvalid);
        // A missing backup doesn't hide a damaged last setup: the outcome stays damaged, and
        // PowerOn() reports that defaults were loaded.
        outcome = result;
    }
    return outcome;
}

bool cCtrlEngineOperator::PowerOn(const tPowerOn& powerOn) {
    DebugPrintfMasked(debugSettings, "CEO: Powering on.\n");
    mPowerOn = powerOn;
    mLastWritten.clear();
    mBackup.clear();
    mUsersOwn.clear();
    mLent.clear();
    mLoan = 0;
    mIsBackupWritten = true;
    mIsLastUnread = false;
    // Must be set before anything runs: it decides which groups and controls are recalled, and
    // makes Recall() leave its routines to this method.
    mState.poweringOn = mState.poweredOn = true;
    // These routines come before loading, because they may preset values that a setup then
    // replaces.
    RunAllIniRoutines();
    if (powerOn.useDefaults)  // else a later start could bring back what somebody wanted to be gone
        for (const std::string& path : {powerOn.lastSetup, powerOn.backupSetup}) DeletePath(path);
    const eSetupResult loaded = powerOn.useDefaults ? eSetupResult::missing : LoadAtPowerOn();
    const bool defaults = loaded != eSetupResult::done;
    if (defaults) RecallDefault(true);
    // A new instrument, or one told to use defaults, yields missing and gets no message.
    if (defaults && loaded != eSetupResult::missing) NoteStartupProblem(eStartupProblem::defaultSetupLoaded);
    {
        const cRaised recalling(mState.recalling, true);
        const cRaised recallingDefault(mState.recallingDefault, defaults);
        const cRaised ofFactory(mState.factoryDefault, defaults);
        // After the setup or the defaults, which would otherwise overwrite the secrets, and before
        // the routines that may use them.
        LoadSecrets();
        RunAllRclRoutines();
        ResolveCtrlSys(true);
    }
    RequestAsked();
    // A setup that couldn't be read stays until there is another one to keep.
    if (mIsLastUnread) {
        // The present state is remembered as if written, so Save() does nothing until a setting
        // differs from it.
        mLastWritten = powerOn.quickSave ? WriteQuick() : WriteDocument();
    } else {
        SaveSetup(eSetupSlot::last);
    }
    DebugPrintfMasked(debugSettings, "CEO: Done powering on.\n");
    // Falls only after the first save, so everything above still counts as power-on.
    mState.poweringOn = false;
    return defaults;
}

}  // namespace orvista::ctrl
