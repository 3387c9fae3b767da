#include "hardware/frontend/preamp.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <mutex>

#include "hardware/chips/asic_peripherals.h"
#include "hardware/chips/fpga.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/calibration_factors.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

// Control byte. HA, 5E and RC move latching relays; 5A goes with the divider's.
enum eControl {
    offsetRangeBits = 0x03,
    relay5A = 0x08,
    relayRC = 0x10,
    relay5E = 0x20,
    dcCoupling = 0x40,
    relayHA = 0x80
};
constexpr int relayPulses = relayHA | relay5E | relayRC;

// Settling times in seconds.
constexpr double relayPulse = 0.01, relaySettles = 0.05, dcSettles = 0.05, acSettles = 0.35,
                 offsetRangeSettles = 0.0257, filterSettles = 0.00003, trigAcSettles = 0.08, lfRejectSettles = 0.002,
                 levelSettles = 0.00005, levelSettlesAc = 0.04;

constexpr int middleOffset = 131094;

// Stage A as its two bits give it (0: 1, 1: 1/6, 2: 2, 3: 1/3), B (1.6) and C (2.6) on or off.
constexpr struct {
    int a, b, c;
} gainStages[16] = {{2, 1, 1}, {2, 0, 1}, {0, 1, 1}, {2, 1, 0}, {0, 0, 1}, {2, 0, 0}, {0, 1, 0}, {3, 1, 1},
                    {0, 0, 0}, {3, 0, 1}, {1, 1, 1}, {3, 1, 0}, {1, 0, 1}, {3, 0, 0}, {1, 1, 0}, {1, 0, 0}};

std::array<int, 4>& PeakingCodes() {
    static std::array<int, 4> codes{32, 32, 32, 32};  // by bandwidth class; the middle: no correction
    return codes;
}

bool IsGigahertz() {
    return BoardId().bandwidth == eBandwidthClass::ghz1;
}

// How long the offset converter takes: it depends on the step.
double OffsetSettling(int step) {
    const bool brask = BoardId().platform == ePlatform::brask;
    if (brask && BoardId().revision == eBoardRev::lp1 && BoardId().fourChannels) return 0.021;
    const int way = 2 * std::abs(step);
    const double log = way > 1 ? std::log(way) : 0;
    if (!brask || BoardId().revision < eBoardRev::rev2) return (log + 1.9) * 0.001;
    return way > 32 ? (log - 2.2) * 0.0047 : (log + 0.68) * 0.001315;
}

}  // namespace

cRuxel::cRuxel(eChanId channel)
    : mChannel(Number(channel)), mRegs{0x200, 0x801, 0x802, 0x803, 0xFF4, 0x005, 0x00E, 0x82F} {
    for (int reg = 0; reg < 8; ++reg) Write(reg);
    Settling().addSettling(relaySettles);
    setCompEnable(true, 0);
    setCompEnable(true, 1);
    setOffsetDac(middleOffset);
}

int cRuxel::Field(int reg, int low, int width) const {
    return mRegs[reg] >> low & ((1 << width) - 1);
}

void cRuxel::SetField(int reg, int low, int width, int value) {
    const int mask = ((1 << width) - 1) << low;
    mRegs[reg] = static_cast<std::uint16_t>((mRegs[reg] & ~mask) | (value << low & mask));
}

void cRuxel::Write(int reg) {
    const std::uint32_t word = static_cast<std::uint32_t>(mControl) << 12 | mRegs[reg];
    Fpga().WriteReg(reg::fpga::fe_chan1_control + mChannel, word);
}

void cRuxel::PulseRelays(int bits) {
    mControl = static_cast<std::uint8_t>((mControl & ~relayPulses) | bits);
    Write(0);
    Settling().wait(relayPulse);
    mControl = static_cast<std::uint8_t>(mControl & ~relayPulses);
    Write(0);
}

// The chip has an input of its own for the fast 50 ohm path, and two others before and behind the divider.
void cRuxel::SelectInput() {
    const bool aux = IsGigahertz() && mFiftyOhm.value_or(false);
    SetField(0, 7, 1, aux);
    if (!aux) SetField(0, 8, 1, !mDivided.value_or(false));
    Settling().addSettling(aux ? 0.65 : relaySettles);
}

void cRuxel::setAtten(bool divided) {
    const std::scoped_lock hold(mLock);
    if (mDivided == divided) return;
    mDivided = divided;
    SelectInput();
    if (BoardId().platform == ePlatform::braskEntry)
        PulseRelays(divided ? relayRC : relayHA);
    else
        PulseRelays(divided ? relayHA | relay5A : relayRC | relay5E);
    Settling().addSettling(relaySettles);
}

void cRuxel::setImpedance(bool fiftyOhm) {
    const std::scoped_lock hold(mLock);
    if (mFiftyOhm == fiftyOhm) return;
    mFiftyOhm = fiftyOhm;
    if (BoardId().platform == ePlatform::braskEntry) return;  // always 1 Mohm
    if (IsGigahertz() && mDivided) SelectInput();
    PulseRelays(fiftyOhm ? relayHA | relayRC : relay5E);
    Settling().addSettling(IsGigahertz() ? 0.5 : 0.0035);
    // Only the 50 ohm resistor needs saving from an overload. One that was noted earlier is no news.
    const std::uint32_t overload = 1u << (12 + mChannel);
    if (fiftyOhm) Fpga().WriteReg(reg::fpga::interrupt_status, overload);
    Fpga().ChangeReg(reg::fpga::interrupt_mask, overload, fiftyOhm ? overload : 0);
}

void cRuxel::setCoupling(bool ac) {
    const std::scoped_lock hold(mLock);
    if (mAc == ac) return;
    mAc = ac;
    mControl = static_cast<std::uint8_t>(ac ? mControl & ~dcCoupling : mControl | dcCoupling);
    Write(0);
    Settling().addSettling(ac ? acSettles : dcSettles);
}

int cRuxel::OffsetRanges() {
    return BoardId().platform == ePlatform::tarnik ? 3 : 2;
}

void cRuxel::setOffsetRange(int range) {
    constexpr int tarnikBits[] = {3, 1, 0}, braskBits[] = {1, 0};
    if (range < 0 || range >= OffsetRanges()) return;
    const std::scoped_lock hold(mLock);
    const int bits = OffsetRanges() == 3 ? tarnikBits[range] : braskBits[range];
    mControl = static_cast<std::uint8_t>((mControl & ~offsetRangeBits) | bits);
    Write(0);
    Settling().addSettling(offsetRangeSettles);
}

bool cRuxel::selectAtten(double range, bool fiftyOhm) const {
    return range > (IsGigahertz() && fiftyOhm ? 0.8079 : 1.6079);
}

int cRuxel::selectOffsetRange(double range, bool fiftyOhm) const {
    if (BoardId().platform == ePlatform::tarnik) return range <= 0.07999 ? 0 : range <= 1.6079 ? 1 : 2;
    return selectAtten(range, fiftyOhm) ? 1 : 0;
}

void cRuxel::setOffsetDac(std::int64_t code) {
    const std::scoped_lock hold(mLock);
    const int wanted = static_cast<int>(std::clamp<std::int64_t>(code, 0, cHoskarIO::maxCode));
    if (wanted == mOffsetCode) return;
    HoskarIO().SetDac(eDac::offset1 + mChannel, static_cast<std::uint32_t>(wanted));
    Settling().addSettling(OffsetSettling(wanted - std::max(mOffsetCode, 0)));
    mOffsetCode = wanted;
}

void cRuxel::setCoarseGain(int gain) {
    if (gain < 0 || gain > 15) return;
    const std::scoped_lock hold(mLock);
    mCoarseGain = gain;
    SetField(0, 10, 2, gainStages[gain].a);
    SetField(0, 9, 1, gainStages[gain].b);
    SetField(0, 6, 1, gainStages[gain].c);
    Write(0);
    setPeaking(PeakingCodes()[std::clamp(static_cast<int>(BoardId().bandwidth), 0, 3)]);
}

void cRuxel::setPeakingCode(eBandwidthClass bandwidth, double temperature) {
    const int code = static_cast<int>(std::clamp(temperature * 0.42 + 10.2, 0.0, 63.0));
    PeakingCodes()[std::clamp(static_cast<int>(bandwidth), 0, 3)] = code;
}

void cRuxel::setPeaking(int code) {
    const std::scoped_lock hold(mLock);
    SetField(2, 6, 6, code);
    Write(2);
}

void cRuxel::setFlatness(int code) {
    const std::scoped_lock hold(mLock);
    SetField(3, 4, 8, code);
    Write(3);
}

void cRuxel::setVernierDac(int code) {
    const std::scoped_lock hold(mLock);
    SetField(4, 4, 8, code);
    Write(4);
}

void cRuxel::setBwLimit(bool on) {
    const std::scoped_lock hold(mLock);
    SetField(2, 3, 2, on ? 3 : 0);  // signal and trigger
    Write(2);
    Settling().addSettling(filterSettles);
}

void cRuxel::setHfReject(bool on) {
    const std::scoped_lock hold(mLock);
    SetField(3, 3, 1, on);
    Write(3);
    Settling().addSettling(filterSettles);
}

void cRuxel::setTrigCoupling(eTrigPath path) {
    const std::scoped_lock hold(mLock);
    if (mTrigPath == path) return;
    mTrigPath = path;
    SetField(0, 4, 2, static_cast<int>(path));
    Write(0);
    Settling().addSettling(path == eTrigPath::dc   ? filterSettles
                           : path == eTrigPath::ac ? trigAcSettles
                                                   : lfRejectSettles);
}

void cRuxel::setCompEnable(bool on, int comparator) {
    const std::scoped_lock hold(mLock);
    SetField(5 + comparator, 3, 1, on);
    Write(5 + comparator);
}

void cRuxel::setCompLevel(int code, int comparator, bool force) {
    const std::scoped_lock hold(mLock);
    mCompLevel[comparator] = code;
    const int applied = mCompActive[comparator] || force ? code : 0;
    SetField(5 + comparator, 4, 8, applied & 0xFF);
    SetField(1, comparator == 0 ? 4 : 8, 4, applied >> 8);
    Write(5 + comparator);
    Write(1);
    Settling().addSettling(mTrigPath == eTrigPath::ac ? levelSettlesAc : levelSettles);
}

void cRuxel::setCompActive(bool on, int comparator) {
    const std::scoped_lock hold(mLock);
    if (mCompActive[comparator] == on) return;
    mCompActive[comparator] = on;
    setCompLevel(mCompLevel[comparator], comparator);
}

void cRuxel::setHyst(int choice) {
    setHystCode(ChanCal(eChanId{mChannel}).hysteresis[choice]);
}

void cRuxel::setHystMax() {
    setHystCode(63);
}

void cRuxel::setHystCode(int code) {
    constexpr int highGain = 5;
    const std::scoped_lock hold(mLock);
    SetField(7, 6, 6, code);
    if (BoardId().platform == ePlatform::brask && BoardId().revision >= eBoardRev::revX && IsGigahertz())
        SetField(7, 3, 3, highGain);
    Write(7);
}

void cRuxel::setCompOut(int mode) {
    const std::scoped_lock hold(mLock);
    SetField(7, 3, 3, mode);
    Write(7);
}

double cRuxel::getHystWidth() const {
    const auto& calibrated = ChanCal(eChanId{mChannel}).hysteresis;
    const int normal = calibrated[0], wide = calibrated[1];
    const std::scoped_lock hold(mLock);
    return wide == normal ? 0.4 : 0.4 + (Field(7, 6, 6) - normal) * 0.4 / (wide - normal);
}

}  // namespace orvista
