// For whoever needs changed settings in the hardware before he goes on, or an acquisition made with them. All of it
// leaves the signal path halted: end with ResolveChanges, as after any change.
//
// While a program waits for its acquisition, others act: settings may be others afterwards, and the record is of them.
#pragma once

#include <chrono>

#include "controls/enumerations/acq_mode.h"
#include "controls/signal_sources.h"
#include "runtime/os_monitor.h"

namespace orvista::ctrl {

// Settles all changes half way through an action.
void ResolveAndApply();
// Only sets them; `averages` counts for averaging alone.
void SetAcqMode(eAcqMode mode, bool realtime, int averages = 1);

// Digitizes one record; then the run is stopped, unless others wait for the next one, or somebody has ordered something
// else meanwhile: that one's record will do, and its run goes on. False when the limit has passed before there was one,
// or somebody ended it: Run/Stop, a device clear, a client that hung up, or who doesn't want it any more.
bool AcquireOnce(std::chrono::nanoseconds limit = Os::forever, bool (*isWanted)() = nullptr);
// Data of the settings as they are now, to measure or to transfer: of a new acquisition while the instrument runs,
// else of the stopped one, looked at anew. Where no trigger comes in the time of a record, the last one may do, too.
enum class eNextRecord { always, ifItComes };
bool HoldPresentRecord(eNextRecord wanted = eNextRecord::always);
// References are what they are, whatever is acquired: true when there are no other ones among these. Then they may be
// read without a record, and an acquisition goes on behind that.
bool HoldReferences(const cSourceSet& sources);
// As HoldPresentRecord, for who only reads what each pass finds: nothing is looked at anew when nothing has changed.
// False: there is no record of what was ordered last, and what is left of an older one is no answer.
bool AwaitRecord();
// For pictures: until traces and results are of the settings as they are. False: nothing was acquired with them
// within half a second or before the run was stopped, and the screen still shows an older record.
bool AwaitPicture();
// Until all segments are through, or somebody has ended it.
void AwaitSegmentAnalysis();
void AnalyzeSegmentsAnew();  // when the memory is full, and waits for it
// For who reads what all segments hold: waits until the memory is full. A run in circles acquires them once more, and
// goes on behind this.
class cAllSegments {
public:
    cAllSegments();
    ~cAllSegments();
    cAllSegments(const cAllSegments&) = delete;
    cAllSegments& operator=(const cAllSegments&) = delete;

private:
    bool mGoesOn = false;
};

// Somebody else's record comes first, so others' orders and changes wait without the action lock. Once its trigger has
// come it comes in whole; who only reads or triggers may act between the triggers of a record that needs many.
bool IsRecordComingIn(bool alsoBetweenTriggers);

enum class eCapture { done, failed, notPossible };
// Switches exactly these sources on and acquires once. With none given: those on the screen, or else all.
eCapture TurnOnCaptureSources(cSourceSet sources, std::chrono::nanoseconds limit = Os::forever);

}  // namespace orvista::ctrl
