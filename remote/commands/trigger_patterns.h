#pragma once

#include "remote/commands/command_row.h"
#include "remote/commands/source_words.h"
#include "remote/engine/remote_call.h"

namespace orvista {

// What a pattern, an OR and a sequence trigger look for on each source, as texts: the first analog channel first and
// then the digital ones from the highest down; for sequences the highest analog channel comes first.

// The pattern, and where its edge is: "0x0XXX1",CHAN2,POS. As states, "01XRF", it has the edge in itself too.
Happening SetTriggerPattern(RemoteCall& call);
Happening TriggerPattern(RemoteCall& call);
Happening SetTriggerPatternFormat(RemoteCall& call);
Happening TriggerPatternFormat(RemoteCall& call);

Happening SetAnyEdgePattern(RemoteCall& call);
Happening AnyEdgePattern(RemoteCall& call);

Happening SetSequencePattern(RemoteCall& call);
Happening SequencePattern(RemoteCall& call);

namespace rows {
enum ePatternFormat { hexDigits, states };
inline constexpr Word patternFormatWords[] = {{"HEX", hexDigits}, {"ASCii", states}};

inline constexpr auto patternEdgeWords = Join(channelWords, externalWord, digitalWords, noSourceWord);
inline constexpr Word patternSlopeWords[] = {{"POSitive", 1}, {"RISing", 1}, {"NEGative", 0}, {"FALLing", 0}};
}  // namespace rows

}  // namespace orvista
