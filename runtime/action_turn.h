#pragma once

// Who acts on the instrument holds the action lock (ActionSem). While it waits for something else than the lock, for a
// trigger or a slow disk, it lets others act:
//
//     {
//         const Os::cLetOthersAct others;
//         written = WriteWholeFile(path, content);
//     }
//
// Settings may be others afterwards. Within an on-change routine nobody can come in between, so whoever has to wait
// there does it when the changes have settled (AfterChanges in controls/engine.h).

#include <functional>

namespace orvista::Os {

// A thread's time with the action lock, for threads that can lend it. Made by who has taken the lock, and gone before
// it is released.
class cActionTurn {
public:
    cActionTurn();
    virtual ~cActionTurn();
    cActionTurn(const cActionTurn&) = delete;
    cActionTurn& operator=(const cActionTurn&) = delete;

private:
    friend class cLetOthersAct;
    virtual void Interrupt() {}  // before others may act, and after they have: with the lock
    virtual void GoOn() {}
    virtual bool IsInVain() const { return false; }  // nobody wants its result any more

    cActionTurn* const mOuter;
};

// Does nothing on a thread whose turn it isn't.
class cLetOthersAct {
public:
    cLetOthersAct();
    ~cLetOthersAct();  // waits for the lock
    cLetOthersAct(const cLetOthersAct&) = delete;
    cLetOthersAct& operator=(const cLetOthersAct&) = delete;

    explicit operator bool() const { return mTurn; }
    bool IsInVain() const;  // who waits should give up

private:
    cActionTurn* const mTurn;
};

// For work that others can make needless while it waits: then its waits end, and it looks whether to go on.
class cWantedWhile {
public:
    explicit cWantedWhile(std::function<bool()> isWanted);  // asked without the lock
    ~cWantedWhile();
    cWantedWhile(const cWantedWhile&) = delete;
    cWantedWhile& operator=(const cWantedWhile&) = delete;

private:
    friend bool IsStillWanted();

    const std::function<bool()> mIsWanted;
    const cWantedWhile* const mOuter;
};
bool IsStillWanted();

// For work that nobody may come into, a change of settings for instance.
class cKeepActing {
public:
    cKeepActing();
    ~cKeepActing();
    cKeepActing(const cKeepActing&) = delete;
    cKeepActing& operator=(const cKeepActing&) = delete;

private:
    cActionTurn* const mTurn;
};

// The instrument is at work on itself, and everybody has been told that it can't be used: then it may wait, too.
class cOutOfUse {
public:
    cOutOfUse();
    ~cOutOfUse();
    cOutOfUse(const cOutOfUse&) = delete;
    cOutOfUse& operator=(const cOutOfUse&) = delete;

private:
    const cKeepActing mAlone;
    const bool mMustNotWait;
};

// Stands where a wait begins that others would have to share: for an acquisition, another program, a file. Who holds
// the action lock there ends a debug build; in others the console tells it.
void BeginWait(const char* what);

}  // namespace orvista::Os
