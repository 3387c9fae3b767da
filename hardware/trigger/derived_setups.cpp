/*
 * Rewrites a trigger setup into the simpler one that it amounts to. DeriveSetup first brings the
 * patterns to full length, then sends USB conditions to FromUsb, which words them as patterns or a
 * sequence on the two bus lines, and turns an entered pattern with edges but no levels into an
 * edge trigger. Other setups come back with nothing but their patterns resized.
 */
#include "hardware/trigger/derived_setups.h"

namespace orvista {
namespace {

std::string UsbLines(const tTrigSetup& setup, char dPlus, char dMinus) {
    std::string pattern = kAnyPattern;
    const auto put = [&](eChanId line, char level) {
        // A source that has no place in the pattern is left out, and the other line is still set.
        if (Number(line) >= 0 && Number(line) < kPatternSources) pattern[Number(line)] = level;
    };
    put(setup.usbDpSrc, dPlus);
    put(setup.usbDnSrc, dMinus);
    return pattern;
}

tTrigSetup FromUsb(const tTrigSetup& setup) {
    // At the low bit rate the two lines swap their parts, so idle and driven are mirrored.
    const bool slow = setup.usbBitRate == BitRateSelect::b1_5M;
    const std::string bothLow = UsbLines(setup, '0', '0'), idle = UsbLines(setup, slow ? '0' : '1', slow ? '1' : '0'),
                      driven = UsbLines(setup, slow ? '1' : '0', slow ? '0' : '1');
    tTrigSetup derived = setup;
    derived.mode = eTrigMode::pattern;
    const auto pattern = [&](const std::string& lines, ePatternQual qualifier, double seconds) {
        derived.patnPattern = lines;
        derived.patnQual = qualifier;
        derived.glitchMinWidth = seconds;
    };
    switch (setup.usbTrig) {
        case UsbTrigger::startOfPacket:
            derived.mode = eTrigMode::sequence;
            derived.seqPattern1 = bothLow;
            derived.seqPattern2 = driven;
            // Fires when the lines, having left the state of both low, enter the driven one.
            derived.seqFind = eSeqFind::pattern1Exited;
            derived.seqTrigger = eSeqTrig::pattern2Entered;
            derived.seqReset = eSeqReset::none;
            derived.seqEventCount = 1;
            break;
        case UsbTrigger::endOfPacket:  // two bits
            pattern(bothLow, ePatternQual::inRange, 0);
            // The limits enclose two bits: 1.33 us at 1.5 Mbit/s, 167 ns at 12 Mbit/s.
            derived.glitchRangeMinWidth = slow ? 670e-9 : 82e-9;
            derived.glitchRangeMaxWidth = slow ? 1.6e-6 : 185e-9;
            break;
        case UsbTrigger::resetComplete:
            pattern(bothLow, ePatternQual::timeout, 10e-3);
            break;
        case UsbTrigger::suspend:
            pattern(idle, ePatternQual::timeout, 3e-3);
            break;
        case UsbTrigger::exitSuspend:
            pattern(idle, ePatternQual::greaterThan, 10e-3);
            break;
        case UsbTrigger::resume:
            pattern(kAnyPattern, ePatternQual::entered, 0);  // never
            break;
    }
    return derived;
}

}  // namespace

tTrigSetup DeriveSetup(tTrigSetup setup) {
    // Done before any search or return; short patterns are filled with X, long ones cut.
    for (std::string* pattern : {&setup.patnPattern, &setup.seqPattern1, &setup.seqPattern2, &setup.orData})
        pattern->resize(kPatternSources, 'X');
    if (setup.mode == eTrigMode::usb) return FromUsb(setup);
    if (setup.mode != eTrigMode::pattern || setup.patnQual != ePatternQual::entered ||
        setup.patnPattern.find_first_of("01") != std::string::npos)
        return setup;
    const std::size_t rising = setup.patnPattern.find('R'), falling = setup.patnPattern.find('F');
    if (rising == std::string::npos && falling == std::string::npos) return setup;
    tTrigSetup edge = setup;
    edge.mode = eTrigMode::edge;
    edge.edgeSlope = rising != std::string::npos ? eSlope::positive : eSlope::negative;
    // The position in the pattern counts from ch1: an R at position 1 gives ch1 + 1 with a
    // positive slope.
    edge.edgeSrc = eChanId::ch1 + static_cast<int>(rising != std::string::npos ? rising : falling);
    edge.edgeRandomMode = false;
    return edge;
}

}  // namespace orvista
