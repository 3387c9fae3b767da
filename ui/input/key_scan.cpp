/*
 * Follows one key at a time through idle, pressed and held, and posts a message at each step.
 * OnKeysChanged begins and ends presses, ScanKeys counts the time of a key that stays down, and
 * both work on the same state under its lock. Run/Stop also takes a shortcut: its press can abort
 * a long operation at once, and a flag keeps this until TakeOperationEnded asks. InitKeyScan
 * switches posting off, so EnableKeyScan has to come after it.
 */
#include "ui/input/key_scan.h"

#include <atomic>
#include <mutex>

#include "hardware/panel/panel_keys.h"
#include "runtime/abort_service.h"
#include "runtime/os_sync.h"
#include "runtime/timer.h"
#include "ui/input/front_panel_message.h"
#include "ui/input/input_locks.h"

namespace orvista {
namespace {

// At 18 ms a scan, a key counts as held after 55 * 18 = 990 ms and then repeats every 13 * 18 =
// 234 ms.
constexpr int scansUntilHeld = 55, scansBetweenRepeats = 13;

struct tScan {
    Os::cLock lock{"key scan"};  // guards what isn't atomic
    std::atomic<bool> enabled = false;
    std::atomic<bool> watchesRunStop = false;  // a long operation wants to hear of it at once
    std::atomic<bool> hasEndedOperation = false;

    enum { idle, pressed, held } phase = idle;
    eToken lastKey = TOK_INVALID;
    int scansLeft = 0;             // until the next thing that a held key does
    bool waitsForRelease = false;  // a key that was down before the scan was enabled means nothing
};

tScan& Scan() {
    static tScan scan;
    return scan;
}

void BeginPress(tScan& scan, eToken key) {
    scan.lastKey = key;
    scan.phase = tScan::pressed;
    scan.scansLeft = scansUntilHeld;
    PostKeyPress(key);
}

void GoOnHolding(tScan& scan) {
    if (--scan.scansLeft > 0) return;
    PostFpMsg(scan.lastKey, scan.phase == tScan::held ? eFpMsg::keyRepeat : eFpMsg::keyHeld);
    scan.phase = tScan::held;
    scan.scansLeft = scansBetweenRepeats;
}

void EndPress(tScan& scan, eFpMsg message) {
    // From idle nothing is posted, so ending twice does no harm.
    if (scan.phase != tScan::idle) PostFpMsg(scan.lastKey, message);
    scan.phase = tScan::idle;
    scan.lastKey = TOK_INVALID;
}

Os::cTimer scanTimer("sScanKeys", std::chrono::milliseconds(18), ScanKeys);

}  // namespace

void EndLongOperation() {
    const eLockAction lock = GetFpInDeviceLockParam(HK_RUN_STOP);
    const bool mayAbort = lock == eLockAction::none || lock == eLockAction::runStopAborts;
    if (!Scan().watchesRunStop || !mayAbort) return;
    // Set before the abort, so that whatever the abort lets go on finds it already there.
    Scan().hasEndedOperation = true;
    DoAbort();
}

bool TakeOperationEnded() {
    // Reads and clears in one step: an ended operation is reported once.
    return Scan().hasEndedOperation.exchange(false);
}

void PostKeyPress(eToken token) {
    if (token == HK_RUN_STOP) EndLongOperation();
    PostFpMsg(token, eFpMsg::keyDown);
}

void InitKeyScan() {
    const std::scoped_lock lock(Scan().lock);
    Scan().enabled = false;
    Scan().phase = tScan::idle;
    Scan().lastKey = TOK_INVALID;
    SetAbortKeyWatch([](bool on) { Scan().watchesRunStop = on; });
    keysChanged = OnKeysChanged;
    scanTimer.Start();
}

void StopKeyScan() {
    scanTimer.End();
}

void EnableKeyScan(bool on) {
    Scan().enabled = on;
}

void ScanKeys() {
    const std::scoped_lock lock(Scan().lock);
    if (Scan().phase != tScan::idle) GoOnHolding(Scan());
}

void OnKeysChanged() {
    tScan& scan = Scan();
    const std::scoped_lock lock(scan.lock);
    if (!IsAnyKeyDown()) {
        scan.waitsForRelease = false;
    } else if (!scan.enabled) {
        scan.waitsForRelease = true;
    }
    // While a key from before the enabling is still down, each change ends up here, and in the
    // idle phase EndPress posts nothing.
    if (scan.waitsForRelease || !IsAnyKeyDown()) {
        return EndPress(scan, scan.phase == tScan::held ? eFpMsg::releaseAfterHold : eFpMsg::keyPress);
    }
    const eToken key = DecodeKey();
    if (key == TOK_INVALID) return EndPress(scan, eFpMsg::releaseAfterHold);  // a second key spoils the press
    if (key == scan.lastKey) return;
    if (scan.phase != tScan::idle) EndPress(scan, eFpMsg::releaseAfterHold);
    BeginPress(scan, key);
}

}  // namespace orvista
