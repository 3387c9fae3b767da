// What power analyses do to the instrument in several steps, each on an acquisition made with its own settings:
//
//     bool ShowPeriod() {
//         mainScale.Set(1e-3);
//         if (!Capture()) return false;
//         const auto period = Measured({.type = eMeasType::period, .source1 = pwrVoltSrc1});
//         return period ? Show(*period) : Fail(eMessage::noPeriod);
//     }
//
// A program's command is complete when its sequence ends. Others act only while it waits for an acquisition. A step is
// false when it has failed, and has said why; no other one follows then.
#pragma once

#include <optional>

#include "analysis/core/measurement.h"
#include "runtime/hooks/happenings.h"
#include "runtime/hooks/messages.h"

namespace orvista::ctrl {

// Locks the panel, but for Run/Stop, which ends the sequence. Afterwards the instrument runs; a failed sequence leaves
// it without measurements, one that succeeded tells programs by `done`.
bool RunSequence(bool (*steps)(), Happening done);
// Its settings have gone with a recall: no step follows.
void ReplaceSequence();

// Tells why a step has failed; false. Silent when somebody ended the sequence. The log tells where it was.
bool Fail(eMessage reason, int line = __builtin_LINE(), const char* function = __builtin_FUNCTION());

// One acquisition with the settings as they are now. Leaves the signal path halted.
bool Capture();

// A number of the record that Capture has brought.
std::optional<double> Measured(const tMeasDefinition& definition);

}  // namespace orvista::ctrl
