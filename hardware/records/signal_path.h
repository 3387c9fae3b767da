#pragma once

// The signal path: everything that happens to acquired data, on the one thread tSigPath. It acquires, reads the record
// into the waveform buffers, has it analysed and drawn. Run control installs the routine that it runs.
//
// Whoever changes settings, programs the hardware or reads waveform data from another thread halts the path first:
//
//     HaltSigPath();     // returns when the path is parked; at once when it is already
//     ...
//     ResolveChanges(save);   // its last step lets the path go on
//
// What it was acquiring goes on meanwhile and behind that. It ends where something is marked that its record is made
// with (change_records.h), and begins anew.
//
// Those who act on the instrument hold ActionSem, so nobody lets the path go on under another one's hands.

#include <chrono>
#include <cstdint>
#include <optional>

#include "controls/signal_sources.h"
#include "hardware/setup/change_records.h"
#include "runtime/os_monitor.h"

namespace orvista {

struct tWaveBuffer;

// How a pass of the path ended.
enum class eSigPathPass : std::uint8_t {
    ended = 0,      // halted while it ran, or had nothing more to do
    stopped = 1,    // a single acquisition is complete: the run stops
    idle = 3,       // halted before it acquired anything
    digitized = 4,  // a record is there that somebody waits for: the path parks by itself
    abandoned = 5,  // a single acquisition or digitize was halted
};

// From another thread. To halt the path means to have it park: its pass ends, and it waits to be released.
bool HaltSigPath();  // returns when it is parked; false on tSigPath itself, which can only ask for it
// The same, and what is being acquired ends: for a change without a mark, of the signal for instance. A record that is
// complete counts; of a run that is over, also what a slow one has brought until now.
void EndAcquisition(bool isRunOver = false);
void ReleaseSigPath();  // lets a parked path run its routine
bool IsSigPathParked();
std::optional<eSigPathPass> PassBeforePark();  // how the path has parked by itself; nothing while it runs
void ContinueSigPath();        // after settings have changed, or not: takes their marks and lets the path go on
void ApplyResolvedSettings();  // the end of every settings change: the same, and the panel follows
// Has the last record read, analysed and drawn anew, as the settings are now; returns when the results are there, and
// leaves the path parked. False when there is no record or it took too long.
bool RequestSigPathReprocess();
bool IsReprocessing();  // on the path: that pass. What else the stopped instrument has to do waits for the next one
// With the instrument stopped: the record is processed as the settings are now, and the path rests until a change, so
// that its buffers may be read without halting it. Waits for a pass that is about to end so.
bool RestsSigPath();
// The next processed acquisition, whatever the run mode.
bool WaitForSigPathUpdate(std::chrono::nanoseconds limit = std::chrono::seconds(5));

// On the path. Long work gives up when a halt was asked for.
bool IsSigPathHaltRequested();
bool IsRunOver();         // and keeps what there is of a record
bool LeaveAcquisition();  // as a pass ends: whether the next one may go on with its acquisition, which then runs on
bool HasLeftAcquisition();
bool TakeLeftAcquisition();  // as a pass begins: whether there is one
unsigned CountBeginnings();  // how often something has changed that records are made with, or a new one was wanted
bool HasTraceChanged();      // whether the trace on the screen, or its analysis, isn't as the settings want it now
void NoteTraceFollowed();
bool WaitForSigPathHalt(std::chrono::nanoseconds limit = Os::forever);  // the way to sleep there; true: halt
void SigPathUpdate();  // one processing step: analyses what is in the waveform buffers, then starts plotting
void NoteSigPathUpdate(bool processed = true);  // wakes those who wait for it; false: there was no record

// The routine of the passes; changed only while the path is parked.
using tPassRoutine = eSigPathPass (*)();
void SetPassRoutine(tPassRoutine routine);
tPassRoutine PassRoutine();

// Sources whose buffers were computed anew since they were last taken.
void MarkSourceChanged(const tWaveBuffer& buffer);
cSourceSet TakeChangedSources(eWindow window);

void StartSigPathThread();
void EndSigPathThread();

}  // namespace orvista
