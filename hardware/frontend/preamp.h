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
    void setAtten(bool divided);
    void setImpedance(bool fiftyOhm);
    // For calibrations, until the next call of those: the input that belongs to another path, or the divider alone.
    void setInput(bool fiftyOhm, bool divided);
    void setDivider(bool divided);

    void setCoupling(bool ac);
    void setOffsetRange(int range);
    void setOffsetDac(std::int64_t code);  // pulled into the converter's range
    void setCoarseGain(int gain);          // 0 to 15, the highest first
    void setVernierDac(int code);          // the gain is 1 + code / 255
    void setFlatness(int code);
    void setPeaking(int code);
    void setBwLimit(bool on);

    // Trigger path; comparator 0 or 1.
    void setTrigCoupling(eTrigPath path);
    void setHfReject(bool on);
    void setCompEnable(bool on, int comparator);
    void setCompLevel(int code, int comparator);
    void setHyst(int choice);  // 0: the calibrated normal width, 1: with noise reject
    void setHystMax();
    void setHystCode(int code);
    static constexpr int usualCompOut = 5;
    void setCompOut(int mode);
    double getHystWidth() const;  // divisions

    // Choices for a full-scale range in volts at the connector.
    int selectOffsetRange(double range, bool fiftyOhm) const;
    bool selectAtten(double range, bool fiftyOhm) const;
    static int OffsetRanges();

    // The peaking goes with the temperature at which the instrument was calibrated.
    static void setPeakingCode(eBandwidthClass bandwidth, double temperature);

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
