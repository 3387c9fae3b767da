#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eSeqFind { pattern1Entered, pattern1Exited, edge1, pattern1AndEdge1 };
inline constexpr tEnumEntry seqFindValues[] = {
    {eSeqFind::pattern1Entered, {3641, "P1 Enter"}, "p1Enter"},
    {eSeqFind::pattern1Exited, {3642, "P1 Exit"}, "p1Exit"},
    {eSeqFind::edge1, {3643, "Edge 1"}, "e1"},
    {eSeqFind::pattern1AndEdge1, {3644, "P1 & E1"}, "p1e1"},
};
constexpr tEnumTable Values(eSeqFind) {
    return seqFindValues;
}

enum class eSeqTrig { pattern2Entered, pattern2Exited, edge2, pattern2AndEdge2, nthEdge2, nthEdge2NoRefind };
inline constexpr tEnumEntry seqTrigValues[] = {
    {eSeqTrig::pattern2Entered, {3645, "P2 Enter"}, "p2Enter"},
    {eSeqTrig::pattern2Exited, {3646, "P2 Exit"}, "p2Exit"},
    {eSeqTrig::edge2, {3647, "Edge 2"}, "e2"},
    {eSeqTrig::pattern2AndEdge2, {3648, "P2 & E2"}, "p2e2"},
    {eSeqTrig::nthEdge2, {3649, "Nth Edge 2"}, "nthE2"},
    {eSeqTrig::nthEdge2NoRefind, {3650, "Nth E2 ~refind"}, "nthE2NoRefind"},
};
constexpr tEnumTable Values(eSeqTrig) {
    return seqTrigValues;
}

enum class eSeqReset { none, pattern1Entered, pattern1Exited, edge1, pattern1AndEdge1, pattern2Entered,
    pattern2Exited, edge2, timeout };
inline constexpr tEnumEntry seqResetValues[] = {
    {eSeqReset::none, {3651, "None"}, "none"},
    {eSeqReset::pattern1Entered, {3652, "P1 Enter"}, "p1Enter"},
    {eSeqReset::pattern1Exited, {3653, "P1 Exit"}, "p1Exit"},
    {eSeqReset::edge1, {3654, "Edge 1"}, "e1"},
    {eSeqReset::pattern1AndEdge1, {3655, "P1 & E1"}, "p1e1"},
    {eSeqReset::pattern2Entered, {3656, "P2 Enter"}, "p2Enter"},
    {eSeqReset::pattern2Exited, {3657, "P2 Exit"}, "p2Exit"},
    {eSeqReset::edge2, {3658, "Edge 2"}, "e2"},
    {eSeqReset::timeout, {3659, "Timeout"}, "timeout"},
};
constexpr tEnumTable Values(eSeqReset) {
    return seqResetValues;
}
// clang-format on

}  // namespace orvista
