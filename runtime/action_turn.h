#pragma once

// Who acts on the instrument holds the action lock (ActionSem). While it waits for something else than the lock, for a
// trigger or a slow disk, it lets others act:
//
//     {
//         const Os::cLetOthersAct others;
//         written = writeWholeFile(path, content);
//     }
//
// Settings may be others afterwards.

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

}  // namespace orvista::Os
