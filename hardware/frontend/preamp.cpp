/*
 * Drives one channel's preamp: its chip registers, the relays and coupling before it, and its
 * offset DAC. The chip's registers are kept as images in mRegs, and each write through the FPGA
 * sends one of them together with the control byte mControl. The public setters take mLock and
 * then call helpers such as SelectInput, MoveDivider and PulseRelays, which rely on it being held.
 * Changes add their settling time to Settling() and mostly don't wait for it.
 */
#include "hardware/frontend/preamp.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <mutex>

#include "hardware/chips/asic_peripherals.h"
#include "hardware/chips/fpga.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/calibration_factors.h"
#include "registers/interrupts.h"
#include "runtime/platform_profile.h"

namespace orvista {

using namespace reg::preamp;

namespace {

constexpr int relayPulses = relayHA | relay5E | relayRC;

// Settling times in seconds.
constexpr double relayPulse = 0.01, relaySettles = 0.05, dcSettles = 0.05, acSettles = 0.35,
                 offsetRangeSettles = 0.0257, filterSettles = 0.00003, trigAcSettles = 0.08, lfRejectSettles = 0.002,
                 levelSettles = 0.00005, levelSettlesAc = 0.04;

constexpr int middleOffset = 131094;

// Shared by all channels. SetPeakingCode only changes this table; a channel takes its new code
// with its next SetCoarseGain.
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
    // A step of 0 has no logarithm, so it counts as 0.
    const double log = way > 1 ? std::log(way) : 0;
    if (!brask || BoardId().revision < eBoardRev::rev2) return (log + 1.9) * 0.001;
    // A step of 500 makes way 1000 and takes about 22 ms here, against 8.8 ms by the line above.
    return way > 32 ? (log - 2.2) * 0.0047 : (log + 0.68) * 0.001315;
}

}  // namespace

cRuxel::cRuxel(eChanId channel)
    : mChannel(Number(channel)), mRegs{0x200, 0x801, 0x802, 0x803, 0xFF4, 0x005, 0x00E, 0x82F} {
    // Brings the chip in line with the images, on which all later partial changes build.
    for (int reg = 0; reg < 8; ++reg) Write(reg);
    Settling().AddSettling(relaySettles);
    SetCompEnable(true, 0);
    SetCompEnable(true, 1);
    SetOffsetDac(middleOffset);
}

// Takes no lock, for callers that hold it; Read is the same for the others.
int cRuxel::Get(reg::ChipField field) const {
    return mRegs[field.chipRegister] >> field.low & ((1 << field.width) - 1);
}

int cRuxel::Read(reg::ChipField field) const {
    const std::scoped_lock hold(mLock);
    return Get(field);
}

void cRuxel::Set(reg::ChipField field, int value) {
    const int mask = ((1 << field.width) - 1) << field.low;
    std::uint16_t& word = mRegs[field.chipRegister];
    // Changes the image only. Bits of the value beyond the field are dropped, so they can't spill
    // into its neighbours.
    word = static_cast<std::uint16_t>((word & ~mask) | (value << field.low & mask));
}

void cRuxel::Write(reg::ChipField field, int value) {
    Set(field, value);
    // The whole register goes out, so fields of it that were changed with Set before go along in
    // the same write.
    Write(field.chipRegister);
}

void cRuxel::Write(int number) {
    // The control byte travels with every register, which is why a change of mControl alone is
    // sent with Write(0).
    const std::uint32_t word = static_cast<std::uint32_t>(mControl) << reg::relayByte | mRegs[number];
    Fpga().WriteReg(reg::fpga::fe_chan1_control + mChannel, word);
}

void cRuxel::PulseRelays(int bits) {
    mControl = static_cast<std::uint8_t>((mControl & ~relayPulses) | bits);
    Write(0);
    // This waits at once instead of adding settling time, as the coils need their current for the
    // full 10 ms before it is switched off. The callers add the time that the contacts need.
    Settling().Wait(relayPulse);
    mControl = static_cast<std::uint8_t>(mControl & ~relayPulses);
    Write(0);
}

// The chip has an input of its own for the fast 50 ohm path, and two others before and behind the divider.
void cRuxel::SelectInput(bool fiftyOhm, bool divided) {
    const bool aux = IsGigahertz() && fiftyOhm;
    // On the auxiliary input the direct one doesn't matter and keeps its value, so a change of the
    // divider alone causes no write.
    const int direct = aux ? Get(directInput) : !divided;
    if (Get(auxiliaryInput) == int{aux} && Get(directInput) == direct) return;
    Set(auxiliaryInput, aux);
    Write(directInput, direct);
    Settling().AddSettling(aux ? 0.65 : relaySettles);
}

void cRuxel::SetInput(bool fiftyOhm, bool divided) {
    const std::scoped_lock hold(mLock);
    SelectInput(fiftyOhm, divided);
}

void cRuxel::MoveDivider(bool divided) {
    // Relays are pulsed only for a real change, which saves their contacts and the wait.
    if (mDivided == divided) return;
    mDivided = divided;
    if (BoardId().platform == ePlatform::braskEntry)
        PulseRelays(divided ? relayRC : relayHA);
    else
        PulseRelays(divided ? relayHA | relay5A : relayRC | relay5E);
    Settling().AddSettling(relaySettles);
}

void cRuxel::SetDivider(bool divided) {
    const std::scoped_lock hold(mLock);
    MoveDivider(divided);
}

void cRuxel::SetAtten(bool divided) {
    const std::scoped_lock hold(mLock);
    // Until SetImpedance has been called the input is chosen as for 1 Mohm.
    SelectInput(mFiftyOhm.value_or(false), divided);
    MoveDivider(divided);
}

void cRuxel::SetImpedance(bool fiftyOhm) {
    const std::scoped_lock hold(mLock);
    // Comes before the return below, so the chip's input is put right even if the impedance stays.
    // With the divider still unknown, SetAtten chooses the input later.
    if (mDivided) SelectInput(fiftyOhm, *mDivided);
    if (mFiftyOhm == fiftyOhm) return;
    mFiftyOhm = fiftyOhm;
    if (BoardId().platform == ePlatform::braskEntry) return;  // always 1 Mohm
    PulseRelays(fiftyOhm ? relayHA | relayRC : relay5E);
    Settling().AddSettling(IsGigahertz() ? 0.5 : 0.0035);
    // Only the 50 ohm resistor needs saving from an overload. One that was noted earlier is no news.
    const std::uint32_t overload = reg::InterruptMask(reg::firstOverloadBit + mChannel);
    // The old overload has to be cleared before its interrupt is enabled, or it would be reported
    // at once.
    if (fiftyOhm) Fpga().WriteReg(reg::fpga::interrupt_status, overload);
    Fpga().ChangeReg(reg::fpga::interrupt_mask, overload, fiftyOhm ? overload : 0);
}

void cRuxel::SetCoupling(bool ac) {
    const std::scoped_lock hold(mLock);
    if (mAc == ac) return;
    mAc = ac;
    mControl = static_cast<std::uint8_t>(ac ? mControl & ~dcCoupling : mControl | dcCoupling);
    Write(0);
    Settling().AddSettling(ac ? acSettles : dcSettles);
}

int cRuxel::OffsetRanges() {
    return BoardId().platform == ePlatform::tarnik ? 3 : 2;
}

void cRuxel::SetOffsetRange(int range) {
    constexpr int tarnikBits[] = {3, 1, 0}, braskBits[] = {1, 0};
    // Other numbers would reach past the tables of bits.
    if (range < 0 || range >= OffsetRanges()) return;
    const std::scoped_lock hold(mLock);
    if (range == mOffsetRange) return;
    mOffsetRange = range;
    const int bits = OffsetRanges() == 3 ? tarnikBits[range] : braskBits[range];
    mControl = static_cast<std::uint8_t>((mControl & ~offsetRange) | bits);
    Write(0);
    Settling().AddSettling(offsetRangeSettles);
}

bool cRuxel::SelectAtten(double range, bool fiftyOhm) const {
    // A range of 1 V is divided on the fast 50 ohm path but not elsewhere, where the limit is
    // 1.6079 V.
    return range > (IsGigahertz() && fiftyOhm ? 0.8079 : 1.6079);
}

int cRuxel::SelectOffsetRange(double range, bool fiftyOhm) const {
    if (BoardId().platform == ePlatform::tarnik) return range <= 0.07999 ? 0 : range <= 1.6079 ? 1 : 2;
    // With two offset ranges the choice follows the divider: the upper one goes with the divided
    // signal.
    return SelectAtten(range, fiftyOhm) ? 1 : 0;
}

void cRuxel::SetOffsetDac(std::int64_t code) {
    const std::scoped_lock hold(mLock);
    // Clamped while still 64 bits wide, so a large code can't wrap around in the cast.
    const int wanted = static_cast<int>(std::clamp<std::int64_t>(code, 0, cHoskarIO::maxCode));
    if (wanted == mOffsetCode) return;
    HoskarIO().SetDac(eDac::offset1 + mChannel, static_cast<std::uint32_t>(wanted));
    // Needs the old code, so mOffsetCode is updated afterwards. A negative one, which no DAC code
    // can be, counts as 0.
    Settling().AddSettling(OffsetSettling(wanted - std::max(mOffsetCode, 0)));
    mOffsetCode = wanted;
}

void cRuxel::SetCoarseGain(int gain) {
    if (gain < 0 || gain > 15) return;
    const std::scoped_lock hold(mLock);
    mCoarseGain = gain;
    // The three stages are changed in the image first and go out with one Write(0), so the chip
    // never has a mixture of two gains.
    Set(stageA, gainStages[gain].a);
    Set(stageB, gainStages[gain].b);
    Set(stageC, gainStages[gain].c);
    Write(0);
    // SetPeaking locks mLock again while it is held here, so the mutex has to allow that to the
    // same thread.
    SetPeaking(PeakingCodes()[std::clamp(static_cast<int>(BoardId().bandwidth), 0, 3)]);
}

void cRuxel::SetPeakingCode(eBandwidthClass bandwidth, double temperature) {
    // At 50 degrees this gives 31.2, cut to 31, next to the 32 that the table starts with.
    const int code = static_cast<int>(std::clamp(temperature * 0.42 + 10.2, 0.0, 63.0));
    PeakingCodes()[std::clamp(static_cast<int>(bandwidth), 0, 3)] = code;
}

void cRuxel::SetPeaking(int code) {
    const std::scoped_lock hold(mLock);
    Write(peaking, code);
}

void cRuxel::SetFlatness(int code) {
    const std::scoped_lock hold(mLock);
    Write(flatness, code);
}

void cRuxel::SetVernierDac(int code) {
    const std::scoped_lock hold(mLock);
    Write(vernier, code);
}

void cRuxel::SetBwLimit(bool on) {
    const std::scoped_lock hold(mLock);
    // The trigger's limit is only set in the image and relies on the next write to go out with the
    // signal's.
    Set(limitsTrigger, on);
    Write(limitsSignal, on);
    Settling().AddSettling(filterSettles);
}

void cRuxel::SetHfReject(bool on) {
    const std::scoped_lock hold(mLock);
    Write(rejectsHighFrequencies, on);
    Settling().AddSettling(filterSettles);
}

void cRuxel::SetTrigCoupling(eTrigPath path) {
    const std::scoped_lock hold(mLock);
    if (mTrigPath == path) return;
    mTrigPath = path;
    Write(triggerCoupling, static_cast<int>(path));
    // The wait depends on the path that is chosen: 80 ms for AC, 2 ms for low-frequency reject and
    // 0.03 ms for DC.
    Settling().AddSettling(path == eTrigPath::dc   ? filterSettles
                           : path == eTrigPath::ac ? trigAcSettles
                                                   : lfRejectSettles);
}

void cRuxel::SetCompEnable(bool on, int comparator) {
    const std::scoped_lock hold(mLock);
    Write(ComparatorOn(comparator), on);
}

void cRuxel::SetCompLevel(int code, int comparator) {
    const std::scoped_lock hold(mLock);
    // The level is split into its low 8 bits and the rest: 0x1A5 gives fine 0xA5 and coarse 1.
    // These are two writes, so the level passes through a mixture of old and new.
    Write(FineLevel(comparator), code & 0xFF);
    Write(CoarseLevel(comparator), code >> 8);
    Settling().AddSettling(mTrigPath == eTrigPath::ac ? levelSettlesAc : levelSettles);
}

void cRuxel::SetHyst(int choice) {
    // GetHystWidth takes choice 0 as the normal hysteresis and 1 as the wide one.
    SetHystCode(ChanCal(eChanId{mChannel}).hysteresis[choice]);
}

void cRuxel::SetHystMax() {
    SetHystCode(63);
}

void cRuxel::SetHystCode(int code) {
    const std::scoped_lock hold(mLock);
    Set(hysteresis, code);
    if (BoardId().platform == ePlatform::brask && BoardId().revision >= eBoardRev::revX && IsGigahertz())
        Set(comparatorOutput, usualCompOut);
    Write(hysteresis.chipRegister);
}

void cRuxel::SetCompOut(int mode) {
    const std::scoped_lock hold(mLock);
    Write(comparatorOutput, mode);
}

double cRuxel::GetHystWidth() const {
    const auto& calibrated = ChanCal(eChanId{mChannel}).hysteresis;
    const int normal = calibrated[0], wide = calibrated[1];
    const std::scoped_lock hold(mLock);
    // A straight line through the two calibrated codes, 0.4 at normal and 0.8 at wide: with codes
    // 20 and 40, 30 gives 0.6. Equal codes would divide by zero and give 0.4.
    return wide == normal ? 0.4 : 0.4 + (Get(hysteresis) - normal) * 0.4 / (wide - normal);
}

}  // namespace orvista
