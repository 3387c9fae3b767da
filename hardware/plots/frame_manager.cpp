/*
 * Commands the frame managers of all ASICs as one: writes go to both ports of every ASIC, and
 * states are counted over all of them or taken from the master. mConfig and mOrder mirror
 * fm_configC and fm_configA between commands; the arm and hold bits are added only to single
 * writes and never stored. A run goes through SetMode, Arm and StartPlots. Freezing is a separate
 * matter: EnsurePaused and Resume, or SetHold, where a pause ends a hold and a hold is refused
 * during a pause.
 */
#include "hardware/plots/frame_manager.h"

#include "hardware/acquisition/status_pages.h"
#include "hardware/screen/display_controller.h"
#include "hardware/screen/display_registers.h"
#include "hardware/setup/acquisition_setup.h"
#include "registers/frame_managers.h"
#include "runtime/clocks.h"
#include "runtime/debug_output.h"
#include "runtime/os_threads.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;
using tGuard = std::scoped_lock<Os::cLock>;

constexpr int kBothPorts = 2;
constexpr auto kLongestAnswer = 100ms, kLongestFrame = 70ms;

constexpr std::uint32_t kMainSource = 0x150020, kZoomSource = 0x2A0040;  // fm_configC

// fm_configA
constexpr std::uint32_t kAtStart = 0x117, kInTurn = 0x11F;

void Write(reg::Asic id, std::uint32_t value) {
    Hoskar().WriteSlReg(allAsics, kBothPorts, id, value);
}

// The condition is tested before the first sleep, so one that already holds costs no time. Apart
// from WaitReady, the callers ignore a timeout and carry on with their next step.
template <class Condition>
bool WaitUntil(const Condition& condition, std::chrono::nanoseconds limit = kLongestAnswer) {
    for (const cDeadline deadline(limit); !condition(); Os::Sleep(50us))
        if (deadline.Expired()) return false;
    return true;
}

// How many of the frame managers have one of the bits set.
int Count(reg::Asic status, std::uint32_t bits) {
    int count = 0;
    for (int asic = 0; asic < Hoskar().AsicCount(); ++asic)
        for (const int port : {0, 1}) count += (Hoskar().ReadSlReg(asic, port, status) & bits) != 0;
    return count;
}
// What Count returns when each manager has the bit: with two ASICs, 4.
int All() {
    return 2 * Hoskar().AsicCount();
}
std::uint32_t MasterStatus(reg::Asic status) {
    return Hoskar().ReadSlReg(masterAsic, 0, status);
}

bool IsMainIdle() {
    return Count(reg::fm_statusC, reg::mainFrameState.Mask()) == 0;
}
bool IsZoomIdle() {
    return Count(reg::fm_statusC, reg::zoomFrameState.Mask()) == 0;
}
bool IsFrameDone() {
    return Count(reg::fm_statusA, reg::frameDone) == All();
}

// A start while they still settle would be lost.
void WaitReady() {
    // States 0, 2, 3 and 8 count as still settling. Only the master's first port is asked.
    const auto isReady = [] {
        const std::uint32_t state = reg::mainFrameState.Of(MasterStatus(reg::fm_statusC));
        return state != 0 && state != 2 && state != 3 && state != 8;
    };
    if (WaitUntil(isReady)) return;
    // After a timeout the state is only reported; StartPlots still sends its strobe.
    DebugPrintf("Start Plot frameMgr lock up\n");
    DebugPrintf("StatusA (Master): 0x%x\n", MasterStatus(reg::fm_statusA));
    DebugPrintf("StatusC (Master): 0x%x\n", MasterStatus(reg::fm_statusC));
    DebugPrintf("xs_tracemgr_status: 0x%x\n", ReadMaster(reg::xs_tracemgr_status));
    WriteRegisterDump();
}

std::uint32_t BitsOf(eAcqRoutine routine) {
    switch (routine) {
        case eAcqRoutine::xy:
            return reg::frameRunsFree | 0x4000;
        case eAcqRoutine::roll:
            return reg::frameRunsFree | 0x600;
        default:
            return reg::frameRunsFree;
    }
}

}  // namespace

cHoskFrameMgr::cHoskFrameMgr() : mConfig(reg::frameRunsFree | reg::frameTakesOne), mOrder(kAtStart) {
    Write(reg::fm_configD, 0);
    Write(reg::fm_configC, mConfig);
    Write(reg::fm_strobe, reg::frameStop);
    Write(reg::fm_configA, mOrder);
    Write(reg::fm_configB, 0x20A);
}

void cHoskFrameMgr::SetMode(eAcqRoutine routine, bool zoom) {
    const tGuard guard(mLock);
    // Only the bits set through SetVectors and SetSeries are carried over from the old
    // configuration; the rest is rebuilt from the routine and the zoom. A new option that must
    // outlive a change of mode has to join this mask.
    const std::uint32_t config = (mConfig & (reg::frameJoinsPoints | reg::frameTakesOne)) | BitsOf(routine) |
                                 reg::frameShowsMain | kMainSource | (zoom ? reg::frameShowsZoom | kZoomSource : 0);
    // Roll is the only mode with order 0, and IsRolling recognises it by that.
    const std::uint32_t order = routine == eAcqRoutine::roll ? 0 : kInTurn;
    if (config == mConfig && order == mOrder) return;
    mConfig = config;
    mOrder = order;
    // Hold and arm are raised for this one write; the next takes them away again, leaving the
    // register equal to mConfig.
    Write(reg::fm_configC, mConfig | reg::frameHold | reg::frameArm);
    Write(reg::fm_configC, mConfig);
    Write(reg::fm_configA, mOrder);
}

void cHoskFrameMgr::SetOption(std::uint32_t option, bool on) {
    const tGuard guard(mLock);
    const std::uint32_t config = on ? mConfig | option : mConfig & ~option;
    if (config == mConfig) return;
    mConfig = config;
    Write(reg::fm_configC, mConfig);
}

void cHoskFrameMgr::SetVectors(bool on) {
    SetOption(reg::frameJoinsPoints, on);
}

void cHoskFrameMgr::SetSeries(bool on) {
    // The bit means one acquisition a frame, so a series clears it.
    SetOption(reg::frameTakesOne, !on);
}

// Raises the arm bit, waits for the zoom frames to go idle and counts who is armed before the bit
// is taken back. If only some are armed, say 3 of 4, all are stopped, since the managers must
// agree. The caller may start only on true.
bool cHoskFrameMgr::Arm() {
    const tGuard guard(mLock);
    Write(reg::fm_configC, mConfig | reg::frameArm);
    WaitUntil(IsZoomIdle);
    const int count = Count(reg::fm_statusA, reg::frameArmed);
    if (count != 0 && count != All()) Write(reg::fm_strobe, reg::frameStop);
    Write(reg::fm_configC, mConfig);
    return count == All();
}

void cHoskFrameMgr::StartPlots() {
    const tGuard guard(mLock);
    WaitReady();
    // Rolling takes the general start even without a zoom window.
    const bool mainOnly = (mConfig & reg::frameShowsZoom) == 0 && !IsRolling();
    Write(reg::fm_strobe, mainOnly ? reg::frameStartMainOnly : reg::frameStart);
    // Arm has written fm_configC without the hold bit, so a hold in force must be put back here.
    if (mHeld) Write(reg::fm_configC, mConfig | reg::frameHold);
}

void cHoskFrameMgr::Stop() {
    Write(reg::fm_strobe, reg::frameStop);
}

void cHoskFrameMgr::Finish() {
    Write(reg::fm_strobe, reg::frameStop | reg::frameDraw);
}

// Between the ASICs, frames are synchronised; a paused one would make the others wait.
void cHoskFrameMgr::Pause() {
    // Both values are read from the master and later restored on all ASICs.
    const std::uint32_t sync = ReadMaster(reg::chip_sync_enab),
                        digitalSync = ReadMaster(reg::xl_trace_plot_akn_sync_enab);
    // 0xDD clears bits 1 and 5, and whatever lies above bit 7.
    WriteAllAsics(reg::chip_sync_enab, sync & 0xDD);
    WriteAllAsics(reg::xl_trace_plot_akn_sync_enab, 0);
    // Without the free-running bit and with hold set, the managers come to rest. Synchronisation
    // returns only after that wait, and the last write lets frames run again. The caller holds
    // mLock.
    Write(reg::fm_configC, (mConfig & ~reg::frameRunsFree) | reg::frameHold);
    WaitUntil(IsMainIdle);
    WriteAllAsics(reg::chip_sync_enab, sync);
    WriteAllAsics(reg::xl_trace_plot_akn_sync_enab, digitalSync);
    Write(reg::fm_configC, mConfig);
}

void cHoskFrameMgr::EnsurePaused() {
    const tGuard guard(mLock);
    if (mPaused) return;
    EndHold();
    Pause();  // acquisitions go on behind the picture
    mPaused = true;
}

void cHoskFrameMgr::Resume() {
    const tGuard guard(mLock);
    if (!mPaused) return;
    // Drawing waits until every manager has finished its frame, so that all change pictures
    // together; after 100 ms the strobe goes out regardless.
    WaitUntil(IsFrameDone);
    Write(reg::fm_strobe, reg::frameDraw);
    mPaused = false;
}

void cHoskFrameMgr::ResumeAndPause() {
    Resume();
    const auto phase = [] { return reg::frameCount.Of(MasterStatus(reg::fm_statusC)); };
    // The count is captured once, after Resume, and the wait ends when it differs: one new frame
    // has come. Without acquisitions it ends after 70 ms, and the picture is paused again either
    // way.
    WaitUntil([&, first = phase()] { return phase() != first; }, kLongestFrame);
    EnsurePaused();
}

void cHoskFrameMgr::Redraw() {
    const tGuard guard(mLock);
    // The draw strobe is also what Resume and EndHold use to show new data, so it is withheld
    // while the picture is frozen.
    if (!mPaused && !mHeld) Write(reg::fm_strobe, reg::frameDraw);
}

bool cHoskFrameMgr::SetHold(bool on) {
    const tGuard guard(mLock);
    // Switching off succeeds even when no hold was active.
    if (!on) return EndHold(), true;
    if (mPaused) return false;
    mHeld = true;
    Write(reg::fm_configC, mConfig | reg::frameHold);
    DispDvr().SetFadeHold(true);
    return true;
}

// What came last shows at once.
void cHoskFrameMgr::EndHold() {
    // Called with mLock held. Does nothing without a hold, so EnsurePaused can call it
    // unconditionally.
    if (!mHeld) return;
    mHeld = false;
    Write(reg::fm_configC, mConfig);
    Write(reg::fm_strobe, reg::frameDraw);
    DispDvr().SetFadeHold(false);
}

}  // namespace orvista
