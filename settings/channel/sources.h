// Settings of a signal by its number, for whoever doesn't want to know in which setting its state, its label or its
// trigger level stands. Numbers that an operation has no meaning for are ignored: false, 0, no effect. Nothing is
// resolved here unless it says so; end with ResolveChanges.
#pragma once

#include <array>
#include <optional>
#include <string>

#include "controls/enumerations/bus_base.h"
#include "controls/enumerations/bw_limit.h"
#include "controls/enumerations/coupling.h"
#include "controls/enumerations/impedance.h"
#include "controls/numeric_control.h"
#include "controls/signal_sources.h"

namespace orvista::ctrl {

const cCtrl* SwitchOf(eChanId source);  // null for what has none
bool IsSourceOn(eChanId source);  // installed and displayed; a digital channel also needs its pod
void SetSourceOn(eChanId source, bool on);
void SetSourcesOn(const cSourceSet& sources);  // exactly these, as far as they are available

// Null for what has no level of its own.
cF64Ctrl* TrigLevelOf(eChanId source);
// Digital channels: the threshold of their pod, whose logic family becomes User.
void SetSourceTrigLevel(eChanId source, double volts);
double GetSourceTrigLevel(eChanId source);

// --- Analog channels
void SetChanScaleOffset(eChanId channel, double fullScaleRange, double offset);
// Inputs that had too much voltage, until the user has seen it.
cSourceSet OverloadedChannels();
void ClearAllChanOverloads();

// Calibrations need bare inputs. Both end with what the probes' settings were; the first one resolves.
struct tProbeAttens {
    struct {
        double attenuation = 1;
        std::optional<double> shown;  // in its place, by a demonstration
        double skew = 0;
    } channels[4];
    double external = 1;
};
tProbeAttens SaveAndOverrideProbeAttens();
void RestoreProbeAttens(const tProbeAttens& saved);

// A probe can't be used: tells the user, until ClearBadProbe. `eChanId::none` tells it of no channel in particular.
enum class eProbeFault { none, notSupported, failed, tooMuchCurrent };
struct tBadProbe {
    eChanId channel = eChanId::none;
    eProbeFault fault = eProbeFault::none;
    bool isSeen = false;  // it is still there, but the user knows
};
void RaiseBadProbe(eChanId channel, eProbeFault fault);
// Once the user has seen it, and when it is gone: all probes have their supply again, if that can be.
void ClearBadProbe();
bool MayBeBadProbe(eChanId channel);  // the one that was told of
tBadProbe BadProbe();

// --- Digital channels; pods count from 0, masks have one bit for each channel of a pod
bool IsPodOn(int pod);
bool AreAllPodsOn();
unsigned GetPodOnMask(int pod);
bool HasAnyPodBitsOn();
void SetDigitalBitPosition(eChanId bit, int position, bool byProgram = false);  // then limits are no news to the user
int GetDigitalBitPosition(eChanId bit);

// --- Digital buses; none is the one that the bus menu shows
bool IsBitInBus(eChanId bit, eChanId bus = eChanId::none);
void SetBitInBus(eChanId bit, eChanId bus, bool in);
bool IsAnyBusOn();

// --- Labels
std::string GetSourceLabel(eChanId source);
std::string GetDefaultLabel(eChanId source);
void SetSourceLabel(eChanId source, const std::string& label);  // a blank one brings the default back

}  // namespace orvista::ctrl
