/*
 * Finds a channel's gain, offset and comparator thresholds by moving the offset converter, or a
 * comparator's level, until a reading meets its target. SetupChannel has to run first: it puts
 * instrument and front end into a known state and fills the fields that the searches compute with.
 * Level searches predict their next step from the gain that these fields imply, while comparator
 * searches go by whether, or how often, the comparator is found fired. Setters of gain, divider
 * and offset range therefore update hardware and fields together.
 */
#include "calibration/levels/dc_search.h"

#include <algorithm>
#include <cmath>

#include "calibration/calibration_steps.h"
#include "calibration/levels/dc_level.h"
#include "hardware/chips/asic_peripherals.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/generator/calibrator.h"
#include "hardware/records/signal_path.h"
#include "hardware/trigger/trigger_driver.h"
#include "runtime/debug_output.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista {
namespace {

constexpr double codesPerVolt = 512;  // of the converter
constexpr int unityGain = 8;

// The codes that levels are brought to: three eighths of the range above and below its middle.
struct tTargets {
    int middle, distance;
};
tTargets Targets() {
    const bool tarnik = PlatformProfile().platform == ePlatform::tarnik;
    const int highest = tarnik ? 255 : 227, lowest = tarnik ? 0 : 29;
    // On tarnik 256 codes give a distance of 96, so levels go to 32 and 224. Elsewhere 199 / 8 is
    // cut to 24, which gives 72 and levels of 56 and 200.
    return {128, 3 * ((highest - lowest + 1) / 8)};
}

// These channels alone, at rest, with nothing that could move the front end meanwhile.
bool PrepareInstrument(eChanId channel, const cSourceSet& on) {
    using namespace ctrl;
    SetSourcesOn(on);
    // Installed channels that stay off are set too, so none keeps a setting of the user's.
    for (const eChanId other : SignalSources().installed.Get() & kAnalogSources) {
        const int index = Number(other);
        SetChanScaleOffset(other, other == channel ? 0.36 : 20, 0);
        chanCoupling[index].Set(eCoupling::dc);
        chanImpedance[index].Set(eImpedance::oneMegohm);
        chanBwLimit[index].Set(eBwLimit::off);
        chanInvert[index].Set(eState::off);
        SetSourceTrigLevel(other, other == channel ? -0.02 : 10);
    }
    edgeSrc.Set(channel);
    edgeSlope.Set(eSlope::positive);
    trigCoup.Set(eCoupling::dc);
    trigHfRej.Set(eBwLimit::off);
    trigNRej.Set(eNRejLimit::off);
    // This resolves the controls set above, so it has to come after them.
    if (ConfigMeasDcLevel()) return true;
    DebugPrintf("FAIL: The Acqs are supposed to be running at this point\n");
    return false;
}

// Whether an earlier preparation still holds, so that steps in a row on one channel needn't repeat
// it. It looks at trigger, signal path and sources, not at scales or couplings.
bool IsPrepared(eChanId channel, const cSourceSet& on) {
    return ctrl::trigMode == eTrigMode::off && ctrl::edgeSrc == channel && IsSigPathParked() &&
           SignalSources().needed.Get() == on;
}

// The smallest power of two that isn't below half the range.
int StepFor(int range) {
    // A range of -700 gives 350 here and a step of -512. A range of 0 still gives a step of 1.
    const int half = std::abs(range) / 2;
    int step = 1;
    while (step < half) step *= 2;
    return range < 0 ? -step : step;
}

}  // namespace

cPellinDcCal::cPellinDcCal(int channel)
    : mChannel(eChanId::ch1 + channel), mFrontEnd(*Preamp(mChannel)), mLevelTime(kQuarterMainsPeriod) {}

tChanCal& cPellinDcCal::Factors() const {
    return FrameCal().channels[Number(mChannel)];
}

// Once cancelled it stays so: no further tick is asked for, and WhyNot keeps answering aborted.
bool cPellinDcCal::Proceed() {
    mIsCancelled = mIsCancelled || !CalProgressTick();
    return !mIsCancelled;
}

bool cPellinDcCal::SetupChannel(bool ac, bool withPartner) {
    cSourceSet on{mChannel};
    // Flipping the lowest bit pairs channel 0 with 1 and 2 with 3.
    if (withPartner) on.Add(eChanId{Number(mChannel) ^ 1});
    if (!IsPrepared(mChannel, on) && !PrepareInstrument(mChannel, on)) return false;
    SetCalSource(eCalSource::ground);
    mFrontEnd.SetImpedance(false);
    mFrontEnd.SetAtten(false);
    mFrontEnd.SetCoupling(ac);
    mFrontEnd.SetBwLimit(false);
    mFrontEnd.SetTrigCoupling(eTrigPath::dc);
    mFrontEnd.SetHfReject(false);
    mDivision = 1;
    SetGain(unityGain);
    ApplyFlatness(false, false);
    // The range determines the line that the window and DacOf compute with, so it comes before
    // both.
    SetOffsetRange(0);
    SetupOffsetWindow(0, HalfWindow(unityGain));
    SetOffsetDacAndSettle(DacOf(0));
    SelectTrigPath(0);
    SetTrigLevel(-0.02);
    return true;
}

void cPellinDcCal::SetGain(int coarse, int vernier) {
    if (coarse != mFrontEnd.CoarseGain()) mFrontEnd.SetCoarseGain(coarse);
    mFrontEnd.SetVernierDac(vernier);
    mCoarse = coarse;
    mVernier = vernier;
}

// Scales both coefficients of volts = B0 + B1 x code. A window set earlier keeps its old volts and
// codes, so SetupOffsetWindow has to follow a change of range.
void cPellinDcCal::SetOffsetRange(int range) {
    mFrontEnd.SetOffsetRange(range);
    const double ratio = Factors().offsetRange[range];
    mLine = {ratio * Factors().offsetCoeff.B0, ratio * Factors().offsetCoeff.B1};
}

void cPellinDcCal::SetDivider(bool divided, bool byTen) {
    mFrontEnd.SetDivider(divided);
    mDivision = !divided ? 1 : byTen ? 0.1 : 0.04;
}

void cPellinDcCal::ApplyFlatness(bool fiftyOhm, bool divided) {
    mFrontEnd.SetFlatness(Factors().flatness[fiftyOhm][divided]);
}

// The gain isn't checked, so it has to be 0 to 15. Unity gain, 8, gives 0.208125 V.
double cPellinDcCal::HalfWindow(int coarse) {
    constexpr double halves[] = {0.125,    0.125, 0.125,  0.125,    0.125,   0.125, 0.15625, 0.15625,
                                 0.208125, 0.25,  0.3125, 0.390625, 0.46875, 0.625, 0.78125, 1.25};
    return halves[coarse];
}

// Volts out of reach give the nearest end code, so VoltsOf of the result may differ from what was
// asked for.
int cPellinDcCal::DacOf(double volts) const {
    return std::clamp(static_cast<int>(std::lround(CodeOf(volts))), 0, int{cHoskarIO::maxCode});
}

// Near an end the window keeps its width and moves. If the converter spans -1 to 1 V, an offset of
// -0.9 with half 0.25 gives 0.5 to 1 V, while the middle, where FindLevel starts, stays at 0.9. A
// window wider than the whole span is cut to it.
void cPellinDcCal::SetupOffsetWindow(double offset, double half) {
    const auto [least, most] = std::minmax({mLine(0), mLine(cHoskarIO::maxCode)});
    mMiddle = -offset;
    mLowest = std::clamp(mMiddle - half, least, std::max(least, most - 2 * half));
    mHighest = std::min(mLowest + 2 * half, most);
    mWindow = RangeOf(mLowest, mHighest);
}

// On a falling line the higher volts have the lower code. Step and direction then turn negative,
// so a search still runs towards higher volts.
tDacRange cPellinDcCal::RangeOf(double lowest, double highest) const {
    const int low = DacOf(lowest), high = DacOf(highest);
    return {high, low, StepFor(high - low), high < low ? -1 : 1};
}

void cPellinDcCal::SetOffsetDacAndSettle(int dac) {
    mFrontEnd.SetOffsetDac(dac);
    Settling().WaitSettled();
}

// 512 x 0.390625 makes 200 codes for the factor of the coarse gain. With a factor of 0.2 V,
// vernier 0 and no divider that is 1000 codes per volt; vernier 51 makes it 1200, and 255 doubles
// it.
double cPellinDcCal::CodesPerVolt() const {
    constexpr double fullScale = 0.390625;  // at the converter
    return codesPerVolt * fullScale / Factors().maxRange[0][0][0][mCoarse] * (1 + mVernier / 255.0) * mDivision;
}

// The gain is known within some percent, so a few readings lead there. From a level beyond the converter's range only
// the direction is known.
std::optional<double> cPellinDcCal::FindLevel(double code, double near) {
    constexpr int lowestTrue = 4, highestTrue = 251;  // noise is cut off beyond
    double lowest = mLowest, highest = mHighest;
    double wanted = std::clamp(mMiddle + (code - Targets().middle) / CodesPerVolt(), lowest, highest);
    // The bounds close in from the window's ends. Once they are within two converter steps the
    // search gives up and returns empty.
    while (highest - lowest > 2 * std::abs(mLine.B1)) {
        const int dac = DacOf(wanted);
        mFrontEnd.SetOffsetDac(dac);
        const double level = MeasDcLevel(mChannel, mLevelTime);
        if (!Proceed()) return {};
        // At 200 codes per volt, a level of 108 where 128 is wanted puts the target 0.1 V higher.
        const double volts = VoltsOf(dac), found = volts + (code - level) / CodesPerVolt();
        const bool isTrue = level > lowestTrue && level < highestTrue;
        // The result is computed and may lie between two converter codes; the converter itself
        // stays at the last one tried.
        if (isTrue && std::abs(code - level) < near) return found;
        (level < code ? lowest : highest) = volts;
        // A guess from a cut-off reading, or one outside the bounds, gives way to their middle, so
        // a wrong gain can't lead out of the window.
        wanted = isTrue && found > lowest && found < highest ? found : (lowest + highest) / 2;
    }
    return {};
}

std::optional<cPellinDcCal::tPath> cPellinDcCal::MeasureGainAndOffset() {
    const auto [middle, distance] = Targets();
    constexpr double near = 4;  // an error of some percent in so few codes is none in the whole distance
    const auto up = FindLevel(middle + distance, near);
    const auto low = up ? FindLevel(middle - distance, near) : up;
    if (!low) return {};
    // The midpoint is the first guess for the centre, which is then sought to within one code
    // instead of four.
    mMiddle = (*up + *low) / 2;
    const auto centre = FindLevel(middle);
    if (!centre) return {};
    mMiddle = *centre;
    // Volts at the converter over the volts that they took at the connector. On tarnik 192 codes
    // are 0.375 V; if up and low are 0.25 V apart, the gain is 1.5. The centre cancels the offset,
    // hence the sign.
    return tPath{-*centre, 2 * distance / codesPerVolt / (*up - *low)};
}

std::optional<double> cPellinDcCal::MeasureOffset() {
    const auto centre = FindLevel(Targets().middle);
    if (!centre) return {};
    mMiddle = *centre;
    return -*centre;
}

double cPellinDcCal::ReferenceVolts() {
    if (BoardId().revision == eBoardRev::lp1) return 5;
    return PlatformProfile().IsFourChannel() ? 4.98 : 4.99;
}

// Balances the ground and then the reference with the offset converter and compares the two codes,
// unrounded. The range set beforehand has to reach down to minus the reference volts. Codes no
// more than 1000 apart count as a failure.
std::optional<double> cPellinDcCal::MeasureOffsetDacDelta() {
    constexpr double half = 0.625;
    constexpr int leastCodes = 1000;
    const double timeBefore = std::exchange(mLevelTime, kMainsPeriod);
    std::optional<double> codes[2];
    for (const eCalSource source : {eCalSource::ground, eCalSource::reference}) {
        const bool isRaised = source == eCalSource::reference;
        SetupOffsetWindow(isRaised ? ReferenceVolts() : 0, half);
        SetOffsetDacAndSettle(DacOf(mMiddle));
        SetCalSource(source);
        const auto volts = FindLevel(Targets().middle);
        if (volts) codes[isRaised] = CodeOf(*volts);
    }
    // An empty search doesn't leave the loop early, so source and level time are put back in any
    // case.
    SetCalSource(eCalSource::ground);
    mLevelTime = timeBefore;
    if (!codes[0] || !codes[1] || std::abs(*codes[0] - *codes[1]) <= leastCodes) return {};
    return *codes[0] - *codes[1];
}

// --- Comparators

void cPellinDcCal::SelectTrigPath(int comparator) {
    mComparator = comparator;
    TrigDriver().Patterns().SetDetectorSource(1, mChannel, eSlope::positive, comparator);
    TrigDriver().Patterns().Write();
}

void cPellinDcCal::SetTrigDac(int code) {
    mFrontEnd.SetCompLevel(code, mComparator);
    Settling().WaitSettled();
}

void cPellinDcCal::SetTrigLevel(double volts) {
    SetTrigDac(TrigLevelToDac(mChannel, volts, mComparator));
}

// Takes the curve for unity gain, whatever gain is set.
double cPellinDcCal::EvalOffsetError(bool limited, int vernier) const {
    return Factors().offsetError[limited][0][0][unityGain](vernier);
}

void cPellinDcCal::CancelOffsetError(bool limited, int vernier) {
    SetOffsetDacAndSettle(DacOf(-EvalOffsetError(limited, vernier)));
}

// Near its threshold a comparator follows the noise. Away from there a few looks are enough.
double cPellinDcCal::FiredShare() const {
    constexpr int polls = 2000, fewPolls = 40;
    int fired = 0;
    for (int i = 0; i < polls; ++i) {
        // After 40 polls the remainder is zero only for 0 or 40 hits, which return exactly 0 or 1.
        // Anything between, say 30, goes on to 2000 polls.
        if (i == fewPolls && fired % fewPolls == 0) return fired / fewPolls;
        fired += TrigDriver().IsFired();
    }
    return static_cast<double>(fired) / polls;
}

std::optional<double> cPellinDcCal::FindSwitching(std::optional<double> expected) {
    constexpr double near = 8e-3;
    const auto found = expected ? FindSwitchingIn(RangeOf(*expected - near, *expected + near)) : std::nullopt;
    // A wrong expectation costs only time, as the whole window is searched next, unless somebody
    // has cancelled.
    return found || mIsCancelled ? found : FindSwitchingIn(mWindow);
}

std::optional<double> cPellinDcCal::FindSwitchingIn(const tDacRange& range) {
    const tDacSearch search{
        .setDac = [this](int dac) { SetOffsetDacAndSettle(dac); },
        .measure =
            [this](double half, double& share) {
                share = FiredShare();
                return share == half ? eDacMatch::close : share < half ? eDacMatch::below : eDacMatch::above;
            },
        .proceed = [this] { return Proceed(); }};
    double share = 0;
    int dac = 0;
    if (!GenDacSearch(range, search, 0.5, share, dac)) return {};
    return VoltsOf(dac);
}

// Searches in tenths of a millivolt instead of converter codes. The offset converter stays put, so
// the share falls as the level rises and the comparison is the reverse of that in FindSwitchingIn.
std::optional<double> cPellinDcCal::FindTrigThreshold() {
    constexpr double tenthMillivolt = 1e-4;
    const tDacSearch search{
        .setDac = [this](int tenths) { SetTrigLevel(tenths * tenthMillivolt); },
        .measure =
            [this](double half, double& share) {
                share = FiredShare();  // less, the higher the level
                return share == half ? eDacMatch::close : share > half ? eDacMatch::below : eDacMatch::above;
            },
        .proceed = [this] { return Proceed(); }};
    double share = 0;
    int tenths = 0;
    if (!GenDacSearch({640, -640, 640, 1}, search, 0.5, share, tenths)) return {};
    return tenths * tenthMillivolt;
}

std::optional<double> cPellinDcCal::MeasureTrigDacStep() {
    constexpr int upper = 4 << 8, lower = 12 << 8;
    const auto& levels = Factors().trigMsb[mComparator];  // from the coarse code 2 on
    SetTrigDac(upper);
    // Coarse code 4 is entry 2 of the table, and 12 is entry 10. They only say where to look
    // first.
    const auto high = FindSwitching(levels[2]);
    if (!high) return {};
    SetTrigDac(lower);
    const auto low = FindSwitching(levels[10]);
    if (!low) return {};
    return *high - *low;
}

// The level at which the comparator fires when it comes down from far above the input, or arms when it comes up from
// below. In between the comparator keeps its state.
std::optional<double> cPellinDcCal::FindTurn(bool fires) {
    constexpr double far = 0.1, exact = 1e-4;
    const auto isTurned = [&](double level) {
        SetTrigLevel(level);
        return TrigDriver().IsFired() == fires;
    };
    // Firing is sought from 0.1 V down and arming from -0.1 V up; the far end has to show the turn
    // before the halving starts.
    const double rest = fires ? far : -far;
    double before = rest, after = -rest;
    bool works = isTurned(after);
    while (works && std::abs(before - after) > exact) {
        const double middle = (before + after) / 2;
        // Back to rest before each try, which has to undo the turn. Otherwise the comparator would
        // keep its state and the middle would seem turned. From 0.2 V it takes 11 halvings to get
        // below 0.1 mV.
        works = !isTurned(rest);
        (isTurned(middle) ? after : before) = middle;
    }
    if (!works) {
        DebugPrintf("hystSearch(): ERROR comparator does not %s\n", fires ? "fire" : "arm");
        return {};
    }
    return after;
}

std::optional<double> cPellinDcCal::HystSearch() {
    CancelOffsetError(false);
    const auto fires = FindTurn(true), arms = fires ? FindTurn(false) : fires;
    if (!arms || !Proceed()) return {};
    // Firing at -4 mV and arming at 4 mV make a hysteresis of 8 mV.
    return *arms - *fires;
}

}  // namespace orvista
