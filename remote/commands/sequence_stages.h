#pragma once

#include "remote/commands/command_row.h"
#include "remote/engine/remote_call.h"

namespace orvista {

// A sequence trigger waits for three things: what finds its first event, what triggers after that, and what starts it
// anew. Each is an event, for a pattern how it is meant, and for "both" and "so many times" a second event:
// "PATTern1,ENTered", "EDGE1", "EDGE2,COUNt,NREFind".
enum eSequenceStage : std::int16_t { findStage, triggerStage, resetStage };  // the row selects

Happening SetSequenceStage(RemoteCall& call);
Happening SequenceStage(RemoteCall& call);

enum class eSequenceEvent { none, pattern1, pattern2, edge1, edge2, timer, noRefind };
enum class eSequenceQualifier { none, entered, exited, both, count };

namespace rows {
// clang-format off
inline constexpr Word sequenceEventWords[] = {
    {"NONE", int(eSequenceEvent::none)}, {"PATTern1", int(eSequenceEvent::pattern1)},
    {"PATTern2", int(eSequenceEvent::pattern2)}, {"EDGE1", int(eSequenceEvent::edge1)},
    {"EDGE2", int(eSequenceEvent::edge2)}, {"TIMer", int(eSequenceEvent::timer)},
    {"NREFind", int(eSequenceEvent::noRefind)},
};
inline constexpr Word sequenceQualifierWords[] = {
    {"NONE", int(eSequenceQualifier::none)}, {"ENTered", int(eSequenceQualifier::entered)},
    {"EXITed", int(eSequenceQualifier::exited)}, {"AND", int(eSequenceQualifier::both)},
    {"COUNt", int(eSequenceQualifier::count)},
};
// clang-format on
}  // namespace rows

}  // namespace orvista
