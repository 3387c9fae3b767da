/*
 * Sets up the external trigger input and the logic pods' thresholds from their front-end records.
 * Levels become DAC codes, as a calibrated zero plus a gain in codes a volt, and pass through
 * SetDacAndSettle, which also notes the settling time. Only SetInputDacAndSettle waits for it to
 * pass.
 */
#include "hardware/frontend/external_inputs.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "hardware/chips/fpga.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/calibration_factors.h"
#include "registers/preamp.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

// Codes a volt, in the normal and the sensitive range.
struct tGains {
    // Both are negative: a higher level takes a lower code.
    double normal, sensitive;
};
constexpr tGains oldBoards{-5039.3, -25100}, newBoards{-12447.5, -62237.398};
constexpr double podGain = -13000;
constexpr double sensitiveUpTo = 2;  // volts of range

bool HasRangeRelay() {
    return BoardId().platform == ePlatform::tarnik;
}

const tGains& Gains() {
    const tBoardId& board = BoardId();
    const bool old = (board.platform == ePlatform::braskEntry && board.revision == eBoardRev::lp1) ||
                     (board.platform == ePlatform::brask && board.revision < eBoardRev::pp);
    return old ? oldBoards : newBoards;
}

void SetDacAndSettle(eDac dac, double code) {
    // The cast cuts off the fraction, so callers with a computed code add 0.5 to round it.
    const auto wanted = static_cast<std::uint32_t>(std::clamp(code, 0.0, static_cast<double>(cHoskarIO::maxCode)));
    const double way = std::abs(static_cast<double>(wanted) - HoskarIO().GetDac(dac));
    if (way < 1) return;
    HoskarIO().SetDac(dac, wanted);
    // The time grows with the logarithm of the step: 1000 codes take about 11.4 ms. Steps below 1
    // have returned above, so the logarithm isn't negative.
    Settling().AddSettling((std::log(way) * 1.3812 + 1.891) * 1e-3);
}

}  // namespace

void SetExternalPath(const tExternalPath& path) {
    const std::uint32_t mode = (path.quiet ? reg::externalNoiseReject : 0) | (path.noHigh ? reg::externalHfReject : 0) |
                               (path.noLow ? reg::externalLfReject : 0) | (path.dc ? reg::externalDc : 0);
    Fpga().ChangeReg(reg::fpga::ext_aux_mode,
                     reg::externalNoiseReject | reg::externalHfReject | reg::externalLfReject | reg::externalDc, mode);
}

void SetExternalRange(bool sensitive) {
    if (!HasRangeRelay()) return;
    const std::uint32_t pulse = sensitive ? reg::externalToSensitive : reg::externalToNormal;
    // The relay has one bit for each direction. It is raised for 4 ms and taken back, and the
    // relay stays where it went.
    Fpga().ChangeReg(reg::fpga::ext_aux_mode, pulse, pulse);
    Settling().WaitMilliseconds(4);
    Fpga().ChangeReg(reg::fpga::ext_aux_mode, pulse, 0);
}

void SetInputDacAndSettle(eDac dac, int code) {
    SetDacAndSettle(dac, code);
    Settling().WaitSettled();
}

void ApplyExternalTrigger(const tChanFrontEnd& input) {
    const bool quiet = input.mNoiseReject == eNRejLimit::on, noHigh = input.mHfReject == eBwLimit::on;
    const bool noLow = input.mTrigCoupling == eCoupling::lfReject;
    // Low-frequency reject and DC exclude each other; with neither, the path is AC.
    const bool dc = !noLow && input.mTrigCoupling != eCoupling::ac;
    // The limit applies at the connector: a range of 16 V through a 10:1 probe is 1.6 V there and
    // sensitive.
    const bool sensitive = HasRangeRelay() && input.mRange / input.mProbeAtten <= sensitiveUpTo;
    SetExternalPath({.quiet = quiet, .noHigh = noHigh, .noLow = noLow, .dc = dc});
    SetExternalRange(sensitive);

    const auto& zeros = FrameCal().extTrigZero[quiet];
    // Both rejects together are never calibrated.
    const double zero = noHigh && noLow ? zeros[0][dc][0] : zeros[noHigh][dc][!noLow];
    const double gain = sensitive ? Gains().sensitive : Gains().normal;
    // On new boards in the normal range, 1 V at a 10:1 probe puts the code about 1245 below the
    // zero.
    SetDacAndSettle(eDac::externalTrigger, zero + gain * input.mTrigLevel / input.mProbeAtten + 0.5);
}

void ApplyPodThreshold(const tChanFrontEnd& pod) {
    // D0 to D7 share the first threshold, and the channels from D8 on the second.
    const int index = pod.mChan >= eChanId::d8;
    SetDacAndSettle(eDac::pod1 + index, FrameCal().podZero[index] + podGain * pod.mTrigLevel + 0.5);
}

void ApplyExternalInputs() {
    ApplyExternalTrigger(ChanFrontEnd(eChanId::ext));
    for (int pod = 0; pod <= PlatformProfile().LastPod(); ++pod) ApplyPodThreshold(ChanFrontEnd(eChanId::d0 + 8 * pod));
}

}  // namespace orvista
