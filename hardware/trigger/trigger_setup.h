#pragma once

// What the trigger settings ask of the hardware: one record for all modes, of which a mode reads its own fields. They
// are named like the settings whose values they carry.

#include <array>
#include <string>

#include "controls/enumerations/bit_rate.h"
#include "controls/enumerations/slope.h"
#include "controls/enumerations/time_qual.h"
#include "controls/enumerations/trig_pattern.h"
#include "controls/enumerations/trig_sequence.h"
#include "controls/enumerations/tv_standard.h"
#include "controls/enumerations/usb_trigger.h"
#include "controls/menu_texts/common.h"
#include "controls/menu_texts/serial.h"
#include "controls/signal_sources.h"

namespace orvista {

// clang-format off
enum class eTrigMode { off, edge, pulseWidth, pattern, tv, nthEdge, edgeTransition, runt, setupHold, sequence, xy,
    usb, serial1, serial2, serial3, serial4, anyEdge, edgeThenEdge };
inline constexpr tEnumEntry trigModeValues[] = {
    {eTrigMode::off, text::off, "off"},
    {eTrigMode::edge, "Edge", "edge"},
    {eTrigMode::edgeThenEdge, "Edge then Edge", "edgeThenEdge", "DELay"},
    {eTrigMode::pulseWidth, "Pulse Width", "pulse", "GLITch"},
    {eTrigMode::pattern, "Pattern", "pattern"},
    {eTrigMode::anyEdge, "OR", "or"},
    separator,
    {eTrigMode::edgeTransition, "Edge Transition", "edgeTrans", "TRANsition"},
    {eTrigMode::nthEdge, "Nth Edge", "nthEdge", "EBURst"},
    {eTrigMode::runt, "Runt", "runt"},
    {eTrigMode::setupHold, "Setup and Hold", "sah", "SHOLd"},
    {eTrigMode::sequence, "Sequence", "sequence"},
    separator,
    {eTrigMode::tv, "TV", "tv"},
    {eTrigMode::usb, "USB", "usb"},
    separator,
    {eTrigMode::serial1, text::serial1WithProtocol, "serial1", "SBUS1"},
    {eTrigMode::serial2, text::serial2WithProtocol, "serial2", "SBUS2"},
    {eTrigMode::xy, text::off, "xy", nullptr, &inNoMenu},
};
constexpr tEnumTable Values(eTrigMode) {
    return trigModeValues;
}
// clang-format on

// Where a pulse may go to either side, the edges by which it begins: an O among the sources of an OR trigger.
enum class eOrPulses : std::uint8_t { none, both, low, high };

// Patterns have one character for each source from channel 1 to D15: 0, 1, X (any), R, F or E (an edge).
inline constexpr int kPatternSources = 25;
inline const std::string kAnyPattern(kPatternSources, 'X');

// Times are in seconds.
struct tTrigSetup {
    eTrigMode mode = eTrigMode::edge;
    bool serialTrig = false;  // the trigger of a serial decoder, which programs the rest itself

    eChanId edgeSrc = eChanId::ch1;
    eSlope edgeSlope = eSlope::positive;
    bool edgeRandomMode = false;

    eChanId glitchSrc = eChanId::ch1;
    eSlope glitchPolarity = eSlope::positive;
    eTimeQual glitchMode = eTimeQual::lessThan;
    double glitchMinWidth = 20e-9;  // longer than this
    double glitchMaxWidth = 30e-9;  // shorter than this
    double glitchRangeMinWidth = 20e-9, glitchRangeMaxWidth = 30e-9;

    eChanId nthEdgeSrc = eChanId::ch1;
    eSlope nthEdgeSlope = eSlope::positive;
    double nthEdgeIdleTime = 500e-9;
    int nthEdgeEdgeNum = 1;

    eChanId tvSrc = eChanId::ch1;
    eSlope tvPolarity = eSlope::negative;  // of the sync pulses
    eTvStandard tvStd = eTvStandard::ntsc;
    eTvMode tvMode = eTvMode::field1;
    int tvLine = 1;
    double tvGenTime = 26e-6;
    int tvGenEdge = 1;
    bool tvHorzSyncEnable = false;
    double tvHorzSync = 0;
    bool tvRawMode = false;

    std::string patnPattern = kAnyPattern;
    ePatternQual patnQual = ePatternQual::entered;  // its times are the four widths of pulses

    std::string seqPattern1 = kAnyPattern, seqPattern2 = kAnyPattern;
    eChanId seqE1Src = eChanId::none, seqE2Src = eChanId::none;
    eSlope seqE1Slope = eSlope::positive, seqE2Slope = eSlope::positive;
    eSeqFind seqFind = eSeqFind::pattern1Entered;
    eSeqTrig seqTrigger = eSeqTrig::pattern2Entered;
    eSeqReset seqReset = eSeqReset::none;
    int seqEventCount = 1;
    double seqTimeout = 1e-6;

    UsbTrigger usbTrig = UsbTrigger::startOfPacket;
    BitRateSelect usbBitRate = BitRateSelect::b12M;
    eChanId usbDpSrc = eChanId::ch1, usbDnSrc = eChanId::ch2;

    eChanId edgeTransSrc = eChanId::ch1;
    eSlope edgeTransSlope = eSlope::positive;
    eTimeQual edgeTransQual = eTimeQual::greaterThan;
    double edgeTransQualTime = 20e-9;

    eChanId runtSrc = eChanId::ch1;
    eSlope runtPolarity = eSlope::positive;
    eTimeQual runtQual = eTimeQual::none;
    double runtQualTime = 20e-9;

    eChanId setupHoldDataSrc = eChanId::ch2, setupHoldClkSrc = eChanId::ch1;
    eSlope setupHoldClkSlope = eSlope::positive;
    double setupHoldSetupTime = 2e-9, setupHoldHoldTime = 2e-9;

    eChanId delayArmSrc = eChanId::ch1, delayTrigSrc = eChanId::ch2;
    eSlope delayArmSlope = eSlope::positive, delayTrigSlope = eSlope::positive;
    double delayTime = 4e-9;
    int delayEvents = 1;

    std::string orData = kAnyPattern;
    eOrPulses orPulses = eOrPulses::none;  // then one edge of many triggers, at random

    // The bits that belong to the digital buses, for triggers on a whole bus.
    std::array<cSourceSet, 2> busBits;
};

}  // namespace orvista
