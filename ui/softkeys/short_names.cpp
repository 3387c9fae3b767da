/*
 * Gives the brief text of a choice from one fixed table that pairs a whole name with a shorter
 * one. ShortNameOf starts from a setting: it looks up the entry of the present value and takes
 * that entry's text to the table. BriefText starts from a text that the caller has already. Both
 * search through Find and differ in what they return when the table has no such name: ShortNameOf
 * gives an empty string, so its caller can go on to another way of writing the value, and
 * BriefText gives back the text it got.
 */
#include "ui/softkeys/short_names.h"

#include <algorithm>

namespace orvista {
namespace {

// The whole name is a plain view because it is just compared. The brief one is a tMenuText, the
// type that MenuText takes and that BriefText has to return.
struct tShortName {
    std::string_view whole;
    tMenuText brief;
};
// The key is compared as it is written, so case, spaces and hyphens count: "Average - N Cycles" is
// found, "Average - N cycles" is not. If a key stood here twice, the upper line would win. Brief
// names needn't be unique: "Current Harmonics" and "Current Harmonics Demo" both become
// "Harmonics", so a brief name can't be traced back to its choice.
constexpr tShortName shortNames[] = {
    {"8-bit Bitmap image (*.bmp)", "8-bit Bitmap"},
    {"24-bit Bitmap image (*.bmp)", "24-bit Bitmap"},
    {"PNG, 24-bit image (*.png)", "PNG"},
    {"ASCII XY data (*.csv)", "ASCII XY data"},
    {"Display Area Screen", "Whole Screen"},
    {"Display Area Grat", "Waveforms"},
    {"Average - Full Screen", "Avg - Full Screen"},
    {"Measurement Threshold", "Meas Threshold"},
    {"WaveGen Modulation Trigger", "WaveGen Mod"},
    {"Wavegenerator Sync", "WaveGen Sync"},
    {"Quick Measure All", "Measure All"},
    {"Quick Measure Statistics Reset", "Reset Statistics"},
    {"Quick Mask Statistics Reset", "Reset Mask"},
    {"Quick Freeze Display", "Freeze Display"},
    {"Quick Trigger Mode", "Trigger Mode"},
    {"Quick Clear Display", "Clear Display"},
    {"Current Harmonics", "Harmonics"},
    {"Transient Response", "Transient"},
    {"Safe Operating Area", "Safe Op. Area"},
    {"Advanced Triggering", "Adv. Triggering"},
    {"Positive Runt Triggering Demo", "Positive Runt"},
    {"Rise Time Triggering Demo", "Rise Time"},
    {"Pulse Width Triggering Demo", "Pulse Width"},
    {"Edge-then-Edge Triggering Demo", "Edge then Edge"},
    {"Nth Edge Triggering Demo", "Nth Edge"},
    {"Setup & Hold Triggering Demo (Step 1/2)", "Setup, Hold 1/2"},
    {"Setup & Hold Triggering Demo (Step 2/2)", "Setup, Hold 2/2"},
    {"Math: Integrate Demo", "Integrate"},
    {"Math: Absolute Demo", "Absolute Value"},
    {"Math: Low Pass Filter", "Low Pass Filter"},
    {"Math: Measurement Trends Demo", "Meas Trend"},
    {"Math: Logic Bus Chart Demo", "Logic Bus Chart"},
    {"MIL-STD 1553 Demo", "MIL-STD 1553"},
    {"Serial Eye Test Demo", "Serial Eye Test"},
    {"Switching Loss Demo", "Switching Loss"},
    {"Current Harmonics Demo", "Harmonics"},
    {"Output Ripple Demo", "Output Ripple"},
    {"Power Quality Demo", "Power Quality"},
    {"Power Modulation Demo", "Modulation"},
    {"Phase Shifted Sine", "Shifted Sine"},
    {"Amplitude Modulated Sine Wave", "AM Sine"},
    {"Sine with Harmonic Distortion", "Distorted Sine"},
    {"Square with Sinusoidal Noise Coupling", "Noisy Square"},
    {"Repetitive Pulse with Ringing", "Ringing Pulses"},
    {"Single-Shot Pulse with Ringing", "Ringing Pulse"},
    {"Clock with Infrequent Glitch", "Clock, Glitch"},
    {"Edge Transition Violation Signal", "Edge Transition"},
    {"Setup & Hold Violation Signal", "Setup & Hold"},
    {"Analog & Digital Signals", "Mixed Signals"},
    {"Digital Burst with Infrequent Glitch", "Burst, Glitch"},
    {"Average - N Cycles", "Avg - N Cycles"},
    {"Area - Full Screen", "Area - Full Scr"},
    {"Ratio - Full Screen", "Ratio - Full Scr"},
    {"Transient settling time", "Settling Time"},
    {"Switching Loss power", "Loss Power"},
    {"Switching Loss energy", "Loss Energy"},
    {"Switching Loss power over cycle", "Loss per Cycle"},
    {"Frame & Time & Error", "Frame Time Err"},
    {"Boundary Violation", "Boundary"},
    {"Network Idle Time Violation", "Idle Time"},
    {"Symbol Window Violation", "Symbol Window"},
    {"Slot Overbooked Error", "Slot Overbooked"},
    {"Sync or Startup Error", "Sync or Startup"},
    {"Static Payload Length Error", "Payload Length"},
    {"NOT Startup Frames", "NOT Startup"},
    {"Multi Channel Waveform data (*.h5)", "Multi Channel"},
    {"Arbitrary Waveform data (*.csv)", "Arbitrary Wfm"},
    {"Power Harmonics data (*.csv)", "Harmonics"},
    {"Reference Waveform data (*.h5)", "Reference Wfm"},
    {"Base 10 Exponential", "Base 10 Exp"},
    {"10:1 Single-Ended Browser", "10:1 Single"},
    {"10:1 Differential Browser", "10:1 Diff"},
    {"10:1 (+6dB) Single-Ended Browser", "+6dB Single"},
    {"10:1 (+6dB) Differential Browser", "+6dB Diff"},
    {"10:1 (+12dB) Single-Ended Browser", "+12dB Single"},
    {"10:1 (+12dB) Differential Browser", "+12dB Diff"},
    {"10:1 (+20dB) Single-Ended Browser", "+20dB Single"},
    {"10:1 (+20dB) Differential Browser", "+20dB Diff"},
    {"Chinese (Simplified)", "Chinese (S)"},
    {"Chinese (Traditional)", "Chinese (T)"},
    {"Common Logarithm", "Common Log"},
    {"Natural Logarithm", "Natural Log"},
    {"Label/SDI/Data/SSM", "With SDI, SSM"},
    {"Area Dual - N Cycles", "Area Dual Cyc"},
    {"Area Dual - Full Screen", "Area Dual FS"},
    {"RMS Dual - N cycles", "RMS Dual Cyc"},
    {"RMS Dual- Full Screen", "RMS Dual FS"},
    {"RMS Dual - N Cycles AC", "RMS Dual AC Cyc"},
    {"Average Dual - N Cycles", "Avg Dual Cyc"},
    {"Average Dual - Full Screen", "Avg Dual FS"},
};

// Null if the name isn't in the table. A pointer that is found leads into the constant table, so
// it stays valid and nobody has to free it.
const tShortName* Find(const tMenuText& whole) {
    // Searches from the top and compares the characters, not the addresses, because the key is a
    // string_view.
    const auto* found = std::ranges::find(shortNames, whole.text, &tShortName::whole);
    return found == std::end(shortNames) ? nullptr : found;
}

}  // namespace

// Goes from setting to table entry to short name, and a null at one step is handed on to the next,
// so the result is empty if one of them fails. A setting that stands at "Safe Operating Area"
// gives "Safe Op. Area".
std::string ShortNameOf(const ctrl::cCtrl& setting) {
    // The cast gives null for a setting that isn't an enumeration, such as a number.
    const auto* choice = dynamic_cast<const ctrl::cEnumBaseCtrl*>(&setting);
    // A value without an entry in the setting's own table ends as an empty text too.
    const tEnumEntry* entry = choice ? FindEntry(choice->Table(), choice->Value()) : nullptr;
    const tShortName* found = entry ? Find(entry->text) : nullptr;
    return found ? MenuText(found->brief) : std::string();
}

// Returns a tMenuText, not a finished string, so the result can stand wherever the whole text
// could. "Display Area Grat" becomes "Waveforms". No brief name here is also a key, so shortening
// a text twice does no more than shortening it once.
tMenuText BriefText(const tMenuText& whole) {
    const tShortName* found = Find(whole);
    return found ? found->brief : whole;
}

}  // namespace orvista
