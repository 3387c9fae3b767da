#pragma once

// The preamp of one analog channel: its relays, and a chip with the gain stages, the vernier and the two comparators of
// the trigger path. Each setter writes at once and notes how long the hardware takes to settle; who acquires next
// waits for that.

#include <array>
#include <cstdint>
#include <optional>
#include <string>

#include "controls/signal_sources.h"
#include "registers/preamp.h"
#include "runtime/board_identity.h"
#include "runtime/os_sync.h"

namespace orvista {

enum class eTrigPath : std::uint8_t { dc, ac, lfReject };

class cRuxel {
public:
    explicit cRuxel(eChanId channel);

    // Relays: these wait for the pulse that moves them. The chip's input goes with them.
    void SetAtten(bool divided);
    void SetImpedance(bool fiftyOhm);
    // For calibrations, until the next call of those: the input that belongs to another path, or the divider alone.
    void SetInput(bool fiftyOhm, bool divided);
    void SetDivider(bool divided);

    void SetCoupling(bool ac);
    void SetOffsetRange(int range);
    void SetOffsetDac(std::int64_t code);  // pulled into the converter's range
    void SetCoarseGain(int gain);          // 0 to 15, the highest first
    void SetVernierDac(int code);          // the gain is 1 + code / 255
    void SetFlatness(int code);
    void SetPeaking(int code);
    void SetBwLimit(bool on);

    // Trigger path; comparator 0 or 1.
    void SetTrigCoupling(eTrigPath path);
    void SetHfReject(bool on);
    void SetCompEnable(bool on, int comparator);
    void SetCompLevel(int code, int comparator);
    void SetHyst(int choice);  // 0: the calibrated normal width, 1: with noise reject
    void SetHystMax();
    void SetHystCode(int code);
    static constexpr int usualCompOut = 5;
    void SetCompOut(int mode);
    double GetHystWidth() const;  // divisions

    // Choices for a full-scale range in volts at the connector.
    int SelectOffsetRange(double range, bool fiftyOhm) const;
    bool SelectAtten(double range, bool fiftyOhm) const;
    static int OffsetRanges();

    // The peaking goes with the temperature at which the instrument was calibrated.
    static void SetPeakingCode(eBandwidthClass bandwidth, double temperature);

    int CoarseGain() const { return mCoarseGain; }
    int OffsetRange() const { return mOffsetRange; }
    int OffsetCode() const { return mOffsetCode; }
    bool IsDivided() const { return mDivided.value_or(false); }
    bool IsAc() const { return mAc.value_or(false); }
    int Read(reg::ChipField field) const;  // as last written
    std::string StatusText(bool withRegisters) const;

private:
    int Get(reg::ChipField field) const;
    void Set(reg::ChipField field, int value);  // in the image only
    void Write(reg::ChipField field, int value);
    void Write(int number);  // a register, with the relay byte
    void PulseRelays(int bits);
    void MoveDivider(bool divided);
    void SelectInput(bool fiftyOhm, bool divided);

    const int mChannel;
    mutable Os::cLock mLock{"cRuxel"};  // overloads switch the input from the interrupt's thread
    std::array<std::uint16_t, 8> mRegs;
    std::uint8_t mControl = 0;
    std::optional<bool> mDivided, mFiftyOhm, mAc;
    std::optional<eTrigPath> mTrigPath;
    int mCoarseGain = -1;
    int mOffsetRange = -1;
    int mOffsetCode = -1;
};

// The volts-to-code side stands in channel_configuration.h.
cRuxel* Preamp(eChanId channel);  // null before the hardware has started, and for channels that the model lacks
std::string FrontEndStatusPage(bool withRegisters);  // of all channels, as a web page's table

}  // namespace orvista
