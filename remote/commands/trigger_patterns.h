#pragma once

#include "remote/commands/command_row.h"
#include "remote/engine/remote_call.h"

namespace orvista {

// What a pattern, an OR and a sequence trigger look for on each source, as texts: the first analog channel first and
// then the digital ones from the highest down; for sequences the highest analog channel comes first.

// The pattern, and where its edge is: "0x0XXX1",CHAN2,POS. As states, "01XRF", it has the edge in itself too.
Happening setTriggerPattern(RemoteCall& call);
Happening triggerPattern(RemoteCall& call);
Happening setTriggerPatternFormat(RemoteCall& call);
Happening triggerPatternFormat(RemoteCall& call);

Happening setAnyEdgePattern(RemoteCall& call);
Happening anyEdgePattern(RemoteCall& call);

Happening setSequencePattern(RemoteCall& call);
Happening sequencePattern(RemoteCall& call);

namespace rows {
enum ePatternFormat { hexDigits, states };
inline constexpr Word patternFormatWords[] = {{"HEX", hexDigits}, {"ASCii", states}};

// clang-format off
inline constexpr Word patternEdgeWords[] = {
    {"CHANnel1", 0}, {"CHANnel2", 1}, {"CHANnel3", 2}, {"CHANnel4", 3}, {"EXTernal", 4},
    {"DIGital0", 9}, {"DIGital1", 10}, {"DIGital2", 11}, {"DIGital3", 12},
    {"DIGital4", 13}, {"DIGital5", 14}, {"DIGital6", 15}, {"DIGital7", 16},
    {"DIGital8", 17}, {"DIGital9", 18}, {"DIGital10", 19}, {"DIGital11", 20},
    {"DIGital12", 21}, {"DIGital13", 22}, {"DIGital14", 23}, {"DIGital15", 24}, {"NONE", -1},
};
// clang-format on
inline constexpr Word patternSlopeWords[] = {{"POSitive", 1}, {"RISing", 1}, {"NEGative", 0}, {"FALLing", 0}};
}  // namespace rows

}  // namespace orvista
