#include "hardware/trigger/trigger_sequencer_block.h"

#include <algorithm>

#include "hardware/trigger/trigger_timer_block.h"

namespace orvista {
namespace {

// sequenceTrig_cntrl1: what the mode needs in the lowest four bits, then which signals find, trigger and reset.
constexpr std::uint32_t findAgain = 1, findSignal = 4, findBits = 0xF0, triggerBits = 0xF00, resetBits = 0xF000;
constexpr std::uint32_t findByA = 0x10, findAfterIdleTime = 0x50, findByPattern3 = 0xC0;
constexpr std::uint32_t triggerAtNth = 0, triggerAfterTimer = 0x200, triggerAtNext = 0x700;
constexpr std::uint32_t resetByB = 0x4000, resetByTimer = 0x5000, resetNever = 0x7000, resetByTrigger = 0xC000;

constexpr std::uint32_t run = 1;

}  // namespace

void cHoskarTrigSequenceTrigger::SetDefaults() {
    mControl = mRunAndCount = mData = 0;
}

void cHoskarTrigSequenceTrigger::Write() {
    WriteReg(reg::sequenceTrig_data, mData);
    WriteReg(reg::sequenceTrig_cntrl1, mControl);
    WriteReg(reg::sequenceTrig_cntrl2, mRunAndCount);
}

void cHoskarTrigSequenceTrigger::Run(bool on) {
    mRunAndCount = (mRunAndCount & ~run) | (on ? run : 0);
    WriteReg(reg::sequenceTrig_cntrl2, mRunAndCount);
}

// Counts up to 3 are a code, larger ones have a register.
void cHoskarTrigSequenceTrigger::SetCount(int count) {
    const auto code = static_cast<std::uint32_t>(std::clamp(count, 1, 4) - 1);
    mRunAndCount = (mRunAndCount & run) | code << 1;
    mData = static_cast<std::uint32_t>(std::max(count - 4, 0));
}

void cHoskarTrigSequenceTrigger::SetNthEdgeMode(int edge) {
    SetCount(edge);
    SetControl(~findSignal, resetByTrigger | triggerAtNth | findAfterIdleTime | 0xB);
    Write();
    RunOff();
}

void cHoskarTrigSequenceTrigger::SetEdgeThenEdgeMode(int edge) {
    SetCount(edge);
    SetControl(~findSignal, resetByTrigger | triggerAfterTimer | findByA);
    Write();
    RunOff();
    RunOn();
}

void cHoskarTrigSequenceTrigger::SetTransitionMode() {
    SetCount(1);
    mControl = findByPattern3;
    Write();
    RunOff();
    RunOn();
}

void cHoskarTrigSequenceTrigger::Program(const tTrigSetup& setup, cHoskarTrigPatternBlock& patterns,
                                         cHoskarTrigEdgeBlock& edges, cHoskarTrigResourceBlock& resources,
                                         cHoskarTrigTimerBlock& timers) {
    using enum eDetector;
    // What is found or triggers or resets: a pattern entered or left, an edge, or an edge while a pattern holds.
    enum eEvent { entered, left, edge, edgeInPattern };
    const auto program = [&](eResource resource, int number, eEvent event) {
        const eDetector pattern = number == 1 ? pattern1 : pattern2, edgeDetector = number == 1 ? edge1 : edge2;
        if (event != edge) {
            patterns.LoadPattern(number, number == 1 ? setup.seqPattern1 : setup.seqPattern2);
            patterns.SetDeltaT(number, 1);
        }
        if (event == edge || event == edgeInPattern) {
            const eChanId source = number == 1 ? setup.seqE1Src : setup.seqE2Src;
            edges.SetDetectorEdge(number, source, number == 1 ? setup.seqE1Slope : setup.seqE2Slope);
        }
        if (event == edgeInPattern)
            resources.Combine(resource, cHoskarTrigResourceBlock::both, pattern, edgeDetector);
        else
            resources.SelectInput(resource, event == edge ? edgeDetector : pattern, event == left);
    };
    constexpr eEvent finds[] = {entered, left, edge, edgeInPattern};
    constexpr eEvent triggers[] = {entered, left, edge, edgeInPattern, edge, edge};
    constexpr eEvent resets[] = {entered, entered, left, edge, edgeInPattern, entered, left, edge};

    SetCount(setup.seqEventCount);
    program(eResource::A, 1, finds[static_cast<int>(setup.seqFind)]);
    SetControl(findBits | findAgain | findSignal, findByA);

    program(eResource::C, 2, triggers[static_cast<int>(setup.seqTrigger)]);
    const bool counts = setup.seqTrigger >= eSeqTrig::nthEdge2;
    SetControl(triggerBits | findAgain,
               (counts ? triggerAtNth : triggerAtNext) | (setup.seqTrigger == eSeqTrig::nthEdge2 ? findAgain : 0));

    if (setup.seqReset == eSeqReset::none) {
        SetControl(resetBits, resetNever);
    } else if (setup.seqReset == eSeqReset::timeout) {
        timers.SetTimer1(eTimerInput::sequenceFind, setup.seqTimeout);
        SetControl(resetBits, resetByTimer);
    } else {
        const bool first = setup.seqReset < eSeqReset::pattern2Entered;
        program(eResource::B, first ? 1 : 2, resets[static_cast<int>(setup.seqReset)]);
        SetControl(resetBits, resetByB);
    }
    if (setup.seqFind == eSeqFind::pattern1Exited) patterns.SetEnterExit(1);
}

}  // namespace orvista
