/*
 * Finds the delay between a voltage and a current probe on a common step signal, and stores it as
 * the current channel's skew. Each capture prepares the next: the first gives the levels and the
 * period, the second shows one edge and how far apart the two arrivals are, and the third is
 * zoomed to just that stretch for the final reading. A missing measurement ends the run with a
 * message.
 */
#include "applications/power/deskew.h"

#include <cmath>

#include "applications/power/auto_setup.h"
#include "controls/engine.h"
#include "runtime/hooks/hooks.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/power/power_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista::ctrl {

namespace {

// At(0) is the base and At(1) the top. With a base of -1 and a top of 3, At(0.8) is -1 + 0.8 * 4 =
// 2.2.
struct tStep {
    double base, top;
    double At(double part) const { return base + part * (top - base); }
};

// Empty unless both levels could be measured.
std::optional<tStep> StepOf(eChanId channel) {
    const auto base = Measured({.type = eMeasType::base, .source1 = channel});
    const auto top = Measured({.type = eMeasType::top, .source1 = channel});
    if (!base || !top) return {};
    return tStep{*base, *top};
}

// Of the first rising edge.
std::optional<double> TimeAt(eChanId channel, double level) {
    return Measured({.type = eMeasType::timeAtValue, .source1 = channel, .level = level, .crossing = 1});
}

std::string Bold(const std::string& text) {
    return "\033fg" + text + "\033fd";
}

// Reads the skews from the controls, so it has to follow their setting.
void TellSkews(eChanId voltage, eChanId current) {
    hooks::showMessage({.id = eMessage::deskewDone,
                        .type = MessageType::panelStays,
                        .texts = {Bold(pwrVoltSrc1.FormatValue()), chanSkew[IndexInKind(voltage)].FormatValue(),
                                  Bold(pwrCurrSrc1.FormatValue()), chanSkew[IndexInKind(current)].FormatValue()}});
}

}  // namespace

bool DeskewProbes() {
    constexpr double smallestTop = 0.3;  // volts
    constexpr int averages = 16;
    const eChanId voltage = pwrVoltSrc1, current = pwrCurrSrc1;
    cF64Ctrl& currentSkew = chanSkew[IndexInKind(current)];

    // Refused before any setting is touched.
    if (voltage == current) return Fail(eMessage::sameVoltageAndCurrentSource);
    PrepareScope();
    for (const eChanId channel : {voltage, current}) SetThresholdDefaults(channel);
    if (!FindSignals({voltage, current})) return false;
    for (const eChanId channel : {voltage, current}) chanBwLimit[IndexInKind(channel)].Set(eBwLimit::on, quiet);
    if (!ScaleToScreen({voltage, current}) || !Capture()) return false;
    const auto steps = StepOf(voltage), response = StepOf(current);
    const auto period = Measured({.type = eMeasType::period, .source1 = voltage});
    if (!steps || !response || !period || steps->top < smallestTop) return Fail(eMessage::deskewFailed);

    timeVernier.Set(eState::on, quiet);
    // A period of 1 ms gives 50 us per division, so ten divisions show half a period.
    mainScale.Set(*period * 0.05, quiet);
    mainDelay.Set(0, quiet);
    acqMode.Set(eAcqMode::averaging, quiet);
    avgCount.Set(averages, quiet);
    edgeSrc.Set(voltage, quiet);
    edgeSlope.Set(eSlope::positive, quiet);
    // Untriggered acquisitions would blur the average.
    trigSweepMode.Set(eTrigSweepMode::normal, quiet);
    chanTrigLevel[IndexInKind(voltage)].Set(steps->At(0.5), quiet);
    // An earlier skew would otherwise be missing from the measured delay.
    for (const eChanId channel : {voltage, current}) chanSkew[IndexInKind(channel)].Set(0, quiet);
    if (!Capture()) return false;

    const auto begin = TimeAt(voltage, steps->At(0.2)), end = TimeAt(voltage, steps->At(0.8)),
               later = TimeAt(current, response->At(0.8));
    if (!begin || !end || !later) return Fail(eMessage::deskewFailed);
    // An edge of 100 ns and a distance of 400 ns give 0.3 * 500 = 150 ns per division. The
    // absolute value also serves a current that arrives first.
    mainScale.Set(0.3 * ((*end - *begin) + std::abs(*begin - *later)), quiet);
    if (!Capture()) return false;

    const auto arrival = TimeAt(voltage, steps->At(0.5)), response50 = TimeAt(current, response->At(0.5));
    if (!arrival || !response50) return Fail(eMessage::deskewFailed);
    // Positive when the current is late: crossings at 40 ns and 5 ns give 35 ns.
    currentSkew.Set(*response50 - *arrival, quiet);
    ResolveCtrlSys();
    TellSkews(voltage, current);
    return true;
}

}  // namespace orvista::ctrl
