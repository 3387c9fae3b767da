/*
 * Keeps the images of three sequencer registers and sends them out. The three fixed modes fill the
 * images, write them and then switch the run bit; Program instead turns a sequence setup into
 * detectors, resources, timer 1 and control bits, and leaves this block's images unwritten, so
 * Write has to follow it. The run bit shares a register with the event count, so each is changed
 * without touching the other.
 */
#include "hardware/trigger/trigger_sequencer_block.h"

#include <algorithm>

#include "hardware/trigger/trigger_timer_block.h"

namespace orvista {

using namespace reg;

void cHoskarTrigSequenceTrigger::SetDefaults() {
    mControl = mRunAndCount = mData = 0;
}

void cHoskarTrigSequenceTrigger::Write() {
    // The register with the run bit goes last, when data and control are already in place.
    WriteReg(reg::sequenceTrig_data, mData);
    WriteReg(reg::sequenceTrig_cntrl1, mControl);
    WriteReg(reg::sequenceTrig_cntrl2, mRunAndCount);
}

void cHoskarTrigSequenceTrigger::Run(bool on) {
    mRunAndCount = (mRunAndCount & ~sequenceRuns) | (on ? sequenceRuns : 0);
    WriteReg(reg::sequenceTrig_cntrl2, mRunAndCount);
}

void cHoskarTrigSequenceTrigger::SetCount(int count) {
    const auto events = static_cast<std::uint32_t>(std::max(count, 1));
    // The field holds one less than the events, up to countInData. A count of 5 is stored as 4 if
    // that limit allows, and 0 or less is taken as 1.
    mRunAndCount = Replace(mRunAndCount & sequenceRuns, sequenceCount, std::min(events - 1, countInData));
    // Taking the larger first keeps the unsigned difference from wrapping; up to firstCountInData
    // the result is 0.
    mData = std::max(events, firstCountInData) - firstCountInData;
}

void cHoskarTrigSequenceTrigger::SetNthEdgeMode(int edge) {
    SetCount(edge);
    SetControl(~sequenceFindSignal,
               sequenceReset(eSequenceReset::trigger) | sequenceTrigger(eSequenceTrigger::nthEvent) |
                   sequenceFind(eSequenceFind::idleTime) | sequenceFindsAgain | sequenceResetMode | sequenceFastReset);
    Write();
    // Left stopped, unlike the other two modes: RunOn has to follow.
    RunOff();
}

void cHoskarTrigSequenceTrigger::SetEdgeThenEdgeMode(int edge) {
    SetCount(edge);
    SetControl(~sequenceFindSignal, sequenceReset(eSequenceReset::trigger) |
                                        sequenceTrigger(eSequenceTrigger::afterTimer) |
                                        sequenceFind(eSequenceFind::resourceA));
    Write();
    // Write may have sent a run bit that was still set, so it is cleared first and RunOn raises it
    // anew.
    RunOff();
    RunOn();
}

void cHoskarTrigSequenceTrigger::SetTransitionMode() {
    SetCount(1);
    mControl = sequenceFind(eSequenceFind::pattern3);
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
    // The settings' enumeration values index these tables, so a new or moved value needs its entry
    // here too.
    constexpr eEvent finds[] = {entered, left, edge, edgeInPattern};
    constexpr eEvent triggers[] = {entered, left, edge, edgeInPattern, edge, edge};
    constexpr eEvent resets[] = {entered, entered, left, edge, edgeInPattern, entered, left, edge};

    SetCount(setup.seqEventCount);
    program(eResource::A, 1, finds[static_cast<int>(setup.seqFind)]);
    SetControl(sequenceFind.Mask() | sequenceFindsAgain | sequenceFindSignal, sequenceFind(eSequenceFind::resourceA));

    program(eResource::C, 2, triggers[static_cast<int>(setup.seqTrigger)]);
    // From nthEdge2 on the nth event triggers, but only nthEdge2 itself sets sequenceFindsAgain.
    const bool counts = setup.seqTrigger >= eSeqTrig::nthEdge2;
    SetControl(sequenceTrigger.Mask() | sequenceFindsAgain,
               sequenceTrigger(counts ? eSequenceTrigger::nthEvent : eSequenceTrigger::nextEvent) |
                   (setup.seqTrigger == eSeqTrig::nthEdge2 ? sequenceFindsAgain : 0));

    const auto resetBy = [this](eSequenceReset reset) { SetControl(sequenceReset.Mask(), sequenceReset(reset)); };
    if (setup.seqReset == eSeqReset::none) {
        resetBy(eSequenceReset::never);
    } else if (setup.seqReset == eSeqReset::timeout) {
        timers.SetTimer1(eTimerInput::sequenceFind, setup.seqTimeout);
        resetBy(eSequenceReset::timer);
    } else {
        // Detector 1 also serves the find and detector 2 the trigger; a reset that shares one
        // loads it from the same setup fields, so the two agree.
        const bool first = setup.seqReset < eSeqReset::pattern2Entered;
        program(eResource::B, first ? 1 : 2, resets[static_cast<int>(setup.seqReset)]);
        resetBy(eSequenceReset::resourceB);
    }
    // A reset on pattern 1 loads that pattern again, so this comes after all loading.
    if (setup.seqFind == eSeqFind::pattern1Exited) patterns.SetEnterExit(1);
}

}  // namespace orvista
