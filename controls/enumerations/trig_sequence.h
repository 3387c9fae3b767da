/*
 * Describes a sequence trigger by three choices: what to find first, what then triggers and what
 * resets the search. The find step works with pattern 1 and edge 1, the trigger step with pattern
 * 2 and edge 2, and the reset step can name either pair. Each step has its own enumeration and
 * table.
 */
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eSeqFind { pattern1Entered, pattern1Exited, edge1, pattern1AndEdge1 };
// Conditions of several parts have their last word joined by commas, as in "PATTern1,AND,EDGE1",
// so that string is one unit although it holds separators.
inline constexpr tEnumEntry seqFindValues[] = {
    {eSeqFind::pattern1Entered, "P1 Enter", "p1Enter", "PATTern1,ENTered"},
    {eSeqFind::pattern1Exited, "P1 Exit", "p1Exit", "PATTern1,EXITed"},
    {eSeqFind::edge1, "Edge 1", "e1", "EDGE1"},
    {eSeqFind::pattern1AndEdge1, "P1 & E1", "p1e1", "PATTern1,AND,EDGE1"},
};
constexpr tEnumTable Values(eSeqFind) {
    return seqFindValues;
}

enum class eSeqTrig { pattern2Entered, pattern2Exited, edge2, pattern2AndEdge2, nthEdge2, nthEdge2NoRefind };
// The two Nth-edge rows differ by the ending NREFind alone.
inline constexpr tEnumEntry seqTrigValues[] = {
    {eSeqTrig::pattern2Entered, "P2 Enter", "p2Enter", "PATTern2,ENTered"},
    {eSeqTrig::pattern2Exited, "P2 Exit", "p2Exit", "PATTern2,EXITed"},
    {eSeqTrig::edge2, "Edge 2", "e2", "EDGE2"},
    {eSeqTrig::pattern2AndEdge2, "P2 & E2", "p2e2", "PATTern2,AND,EDGE2"},
    {eSeqTrig::nthEdge2, "Nth Edge 2", "nthE2", "EDGE2,COUNt"},
    {eSeqTrig::nthEdge2NoRefind, "Nth E2 ~refind", "nthE2NoRefind", "EDGE2,COUNt,NREFind"},
};
constexpr tEnumTable Values(eSeqTrig) {
    return seqTrigValues;
}

enum class eSeqReset { none, pattern1Entered, pattern1Exited, edge1, pattern1AndEdge1, pattern2Entered,
    pattern2Exited, edge2, timeout };
// Shares its names with the two other steps but not their numbers: none takes 0 here, so edge1 is
// 3 while it is 2 in eSeqFind. Convert between them by name, not by a cast.
inline constexpr tEnumEntry seqResetValues[] = {
    {eSeqReset::none, "None", "none"},
    {eSeqReset::pattern1Entered, "P1 Enter", "p1Enter", "PATTern1,ENTered"},
    {eSeqReset::pattern1Exited, "P1 Exit", "p1Exit", "PATTern1,EXITed"},
    {eSeqReset::edge1, "Edge 1", "e1", "EDGE1"},
    {eSeqReset::pattern1AndEdge1, "P1 & E1", "p1e1", "PATTern1,AND,EDGE1"},
    {eSeqReset::pattern2Entered, "P2 Enter", "p2Enter", "PATTern2,ENTered"},
    {eSeqReset::pattern2Exited, "P2 Exit", "p2Exit", "PATTern2,EXITed"},
    {eSeqReset::edge2, "Edge 2", "e2", "EDGE2"},
    {eSeqReset::timeout, "Timeout", "timeout"},
};
constexpr tEnumTable Values(eSeqReset) {
    return seqResetValues;
}
// clang-format on

}  // namespace orvista
