// The settings engine: resolves what was changed, saves and recalls setups, brings all settings up at power-on.
//
// Whoever changes settings from outside their routines (key, event, command, timer) ends with one call:
//     ctrl::ResolveChanges(true);   // resolve, apply to the hardware, go on acquiring, redraw; true: the setup changed
// ResolveCtrlSys only resolves: for results that are published, and for a routine that needs settled values half way.
//
// It has no lock: all calls come from the thread that holds the action lock.
#pragma once

#include <atomic>
#include <cstdint>
#include <deque>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "controls/control.h"

namespace orvista::ctrl {

// A group at run time.
struct cCtrlGrp {
    const tGroupRow* row = nullptr;
    std::vector<cCtrl*> controls;  // in the order in which they resolve and are saved
    std::vector<cCtrl*> byIndex;   // nullptr where an index isn't used
    bool present = false;
    bool changed = false;
    enum { noOverride, leaveOut, takePart } recallOverride = noOverride;
};

// What routines may ask about the operation that they run in.
struct tCtrlSysState {
    bool poweringOn = false;
    bool poweredOn = false;
    bool saving = false;
    bool recalling = false;         // a setup or the defaults
    bool recallingDefault = false;  // the defaults
    bool factoryDefault = false;    // ... those of the factory
    bool loading = false;           // values are being read; they aren't resolved yet
    bool resolving = false;
};

enum class eSetupResult {
    done,
    busy,        // another save or recall runs
    missing,     // there is no such file
    unreadable,  // the file system failed
    notWritten,
    damaged,  // no setup, or a broken one
    otherProduct,
    newerFormat,  // of a later software
};

// The setups that the instrument keeps for itself.
enum class eSetupSlot {
    last,    // follows every change; the instrument comes up with it
    backup,  // the undo of autoscale and default setup; second choice at power-on
};

struct tPowerOn {
    std::string lastSetup = "\\Corvane Flash\\config\\setup.scp";
    std::string backupSetup = "\\Corvane Flash\\config\\setupBak.scp";
    bool useDefaults = false;  // both setups are deleted
    bool quickSave = false;    // write the last setup in the short binary form
};

class cCtrlEngineOperator {
public:
    static cCtrlEngineOperator& Get();

    // Links all settings of these groups with what they depend on. Settings of other groups stay unusable.
    // Returns what is wrong with the rows: two settings at one place, unknown parents, texts that share a number.
    std::vector<std::string> Start(std::span<const tGroupRow> groups);

    const tCtrlSysState& State() const { return mState; }
    bool IsBusy() const { return mState.saving || mState.recalling; }

    // One pass. With `exeSame`, on-change routines run even where the value stays the same.
    void ResolveCtrlSys(bool exeSame = false);
    void ResolveChanges(bool save, bool exeSame = false);
    void AfterChanges(std::function<void()> action) { mActions.push_back(std::move(action)); }

    // Runs all initialise routines, recalls the last setup, or else the backup, or else the defaults, and resolves
    // everything with all on-change routines. True when it came up with the defaults.
    bool PowerOn(const tPowerOn& powerOn = {});

    eSetupResult SaveSetup(eSetupSlot slot = eSetupSlot::last);
    eSetupResult SaveSetup(const std::string& path);
    std::string SaveSetupToString();
    // A recall resolves its values; the caller goes on with ResolveChanges. What a setup doesn't mention stays as it
    // is.
    eSetupResult RecallSetup(eSetupSlot slot, bool exeSame = false);
    eSetupResult RecallSetup(const std::string& path, bool exeSame = false);
    eSetupResult RecallSetupFromString(const std::string& setup, bool exeSame = false);
    eSetupResult RecallDefault(bool factory, bool exeSame = false);
    // For the next recall alone: `leaveOut` or `takePart` whatever its row says.
    void SetGroupOverride(Group group, decltype(cCtrlGrp::recallOverride) recallOverride);
    // From now on somebody shows settings of his own. Until `EndLoan`, which returns it, what is saved is the setup
    // that was there before, and `giveBack` runs before another one is recalled. With `isLent` that holds for some
    // settings alone: `EndLoan` asks for their values again, and returns nothing.
    unsigned Lend(void (*giveBack)(), const std::function<bool(const cCtrl&)>& isLent = {});
    std::string EndLoan();
    static unsigned Loan() { return mLoan; }  // its number, 0: none; from any thread

    // Whether the last setup isn't what the instrument is set to.
    bool IsSetupDirty() const { return mSetupChanged && (!mPowerOn.quickSave || mChangesSinceSave > 0); }
    eSetupResult SaveIfDirty();

    cCtrlGrp* GetGroup(Group id);
    cCtrl* GetControl(Group group, int index);
    cCtrl* FindControl(const std::string& name);
    const std::vector<cCtrlGrp*>& Groups() const { return mOrder; }

    // Tells the user that a value was limited or refused; side -1 is the lower limit, 1 the upper one.
    void ShowStatus(const cCtrl& control, eCheck outcome, bool stepping, int limitSide) const;
    // Counts and prints what is wrong; stops nothing.
    void ReportError(const std::string& text);

private:
    friend class cCtrl;

    bool IsIdle() const { return !mState.resolving && !mState.loading && !mState.poweringOn && !mCurrent; }
    bool AllowsRun(cCtrl& control);
    void CountChange() { ++mChangesSinceSave; }
    void TellPanel(cCtrl& control) const;

    bool TakesPart(const cCtrlGrp& group) const;
    bool IsRecalled(const cCtrl& control) const;
    void RunAllIniRoutines();
    void RunAllRclRoutines();
    void RequestDefaults(bool factory);
    void RequestAsked();
    eSetupResult Save(const std::string& path, bool quick);
    static bool Write(const std::string& path, const std::string& content);
    // Around the loading of values: `load` requests them, the rest of the recall follows.
    template <class Load>
    eSetupResult Recall(bool exeSame, Load load);
    static std::string Convert(const std::string& old);
    eSetupResult LoadAtPowerOn();
    std::string PresentSetup();
    struct tSaved {
        std::string value, asked;
    };
    tSaved AsSaved(cCtrl& control, int entry) const;
    void SaveSecrets();
    void LoadSecrets();

    // setup_document.cpp and quick_setup.cpp: the two forms of a setup file.
    std::string WriteDocument() const;
    eSetupResult ReadDocument(const std::string& document);
    std::string RecallControl(const struct tSavedControl& saved);
    std::string WriteQuick() const;
    eSetupResult ReadQuick(const std::string& content);
    template <class Visit>
    void ForEachSaved(Visit visit) const;

    void Settle(bool save, bool exeSame);
    void EndPass();
    void Enter(cCtrl& control);
    void LinkParents(cCtrl& control);
    void SortGroup(cCtrlGrp& group);

    tCtrlSysState mState;
    std::vector<cCtrlGrp> mGroups;  // by id
    std::vector<cCtrlGrp*> mOrder;  // in resolve order
    std::unordered_map<std::string, cCtrl*> mNames;
    std::vector<std::string> mProblems;
    std::vector<cCtrl*> mSetSinceResolve;
    std::vector<cCtrl*> mAlwaysAdjusted;
    std::deque<std::function<void()>> mActions;  // that wait until the changes have settled
    cCtrl* mCurrent = nullptr;                   // whose routines run
    unsigned mResolveId = 0, mResolveCount = 0;
    int mDepth = 0, mExeSameDepth = 0, mExeSameNesting = 0, mChangeDepth = 0;
    unsigned mChangesSinceSave = 0;
    bool mSetupChanged = false;
    static inline std::atomic<unsigned> mLoan = 0;
    static inline unsigned mLoans = 0;
    void (*mGiveBack)() = nullptr;
    std::string mUsersOwn;                                  // while all settings are lent
    std::unordered_map<cCtrl*, std::vector<tSaved>> mLent;  // while some are: what the user had
    struct tAsked {
        cCtrl* control;
        eValueType type;
        int mux;
        std::string value;
    };
    std::vector<tAsked> mAsked;  // by the setup that is recalled, beside the values that it had
    bool mTakesAsked = false;
    tPowerOn mPowerOn;
    std::string mLastWritten;    // what the last setup holds
    bool mIsLastUnread = false;  // ... or would hold, were there not one that couldn't be read
    std::string mBackup;         // the newest one
    bool mIsBackupWritten = true;
    unsigned mErrors = 0;
};

inline const tCtrlSysState& CtrlSys() {
    return cCtrlEngineOperator::Get().State();
}
inline void ResolveCtrlSys(bool exeSame = false) {
    cCtrlEngineOperator::Get().ResolveCtrlSys(exeSame);
}
inline void ResolveChanges(bool save, bool exeSame = false) {
    cCtrlEngineOperator::Get().ResolveChanges(save, exeSame);
}
// For on-change routines that have to wait, for an acquisition, a file or another program: the action runs when all
// changes have settled, and others can act while it waits. It may change settings; they are resolved behind it.
inline void AfterChanges(std::function<void()> action) {
    cCtrlEngineOperator::Get().AfterChanges(std::move(action));
}

}  // namespace orvista::ctrl
