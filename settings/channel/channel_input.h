// What the routines of the inputs' settings share.
#pragma once

#include "hardware/frontend/channel_configuration.h"
#include "hardware/frontend/probe_manager.h"
#include "hardware/records/signal_path.h"
#include "hardware/setup/change_records.h"
#include "settings/channel/channel_controls.h"

namespace orvista::ctrl {

// Settings without a unit are those of the external input.
inline eChanId SourceOf(const cCtrl& control) {
    return control.Unit() < 0 ? eChanId::ext : eChanId::ch1 + control.Unit();
}

// What the hardware is to do for the input that a setting belongs to. It may be changed: the signal path is halted.
inline tChanFrontEnd& InputToChange(const cCtrl& control, eChange kind) {
    HaltSigPath();
    DvrChanges().Of(SourceOf(control)).Mark(kind);
    return ChanFrontEnd(SourceOf(control));
}

// In XY mode channel 1 is the horizontal axis, and channel 4, where there is one, only blanks the trace.
bool IsXAxis(const cCtrl& control);
bool IsBlankingInput(const cCtrl& control);

// The largest offset, either sign, that a channel can have at this scale.
double MostChanOffset(int unit, double scale);

// From now on its values are told with another factor, sign or unit: none of the old ones may be mixed with them.
void ForgetValuesOf(eChanId channel);

tUnit UnitOf(const cCtrl& control);
void AdjChanUnits(cCtrl& control);
// Math function 1 follows the scales of the channels that it computes with.
void MarkFunctionOf(eChanId channel);

// The external input has none that could be told.
inline tProbe ProbeOf(const cCtrl& control) {
    return ProbeMgr().Probe(control.Unit());
}
// Whether the probe itself adds the channel's offset now.
bool HasProbeOffset(int unit);
// Whether the probe's factor is one of a few. While a calibration works with bare inputs, it isn't.
bool HasProbeFactors(int unit);

// The probe's attenuation, by ratio and by decibels; the external input has one, too.
void AdjChanProbeAtten(cCtrl& control);
eCheck ChkChanProbeAtten(cCtrl& control);
void EffChanProbeAtten(cCtrl& control);
void EffChanProbeAttenDecibel(cCtrl& control);

// After a new probe factor the offset belongs to the scale in its new numbers.
void RescaleOffset(int unit, double scaleFactor, double offsetFactor);

}  // namespace orvista::ctrl
