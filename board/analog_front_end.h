#pragma once

// The analog channels between connector and converter: relays, offset, gain, and the two trigger comparators.

#include <array>
#include <cstdint>

#include "board/acquisition_record.h"
#include "board/comparators.h"
#include "board/dac_bank.h"
#include "board/errors.h"
#include "board/patch_panel.h"
#include "board/probes.h"
#include "registers/preamp.h"

namespace board {

// One channel's preamp chip and relays. Each word from the FPGA carries one chip register and the relay byte.
class Preamp {
public:
    Preamp(const Model& model, const Errors& errors, int channel)
        : mErrors(errors), mChannel(channel), mPlatform(model.platform), mGigahertz(model.bandwidth == 1000) {}
    void Write(std::uint32_t word);

    // A signal's way to the converter: code = zero + gain x volts.
    struct Path {
        double zero, gain;
        double above;             // Hz: the high-pass of AC coupling, 0 without one
        bool limited;             // to 25 MHz
        double creep, creepTime;  // part of a step's way that comes late, and its time constant
    };
    Path Signal(double offsetCode, bool sharesConverter) const;

    // What comparator 0 or 1 of the trigger path switches at, in volts at the connector.
    struct Threshold {
        bool enabled;
        double middle, width;     // the output rises half a width above the middle and falls half a width below it
        double above, bandwidth;  // Hz, 0: not limited
    };
    Threshold Trigger(int comparator, double offsetCode) const;

    bool IsFiftyOhm() const { return mFiftyOhm; }

private:
    int Chip(reg::ChipField field) const { return mChip[field.chipRegister] >> field.low & ((1 << field.width) - 1); }
    double Error(const ErrorRow& row, int item = 0) const { return mErrors.Of(row, mChannel, item); }
    std::size_t GainStage() const;  // its place in reg::preamp::gainStages
    double CoarseGain() const;
    double Vernier() const;
    double Divider() const;
    double Shift(double offsetCode) const;  // volts that the offset DAC adds at the connector
    double InputError() const;              // and what the chip's input does there
    double Creep() const;                   // the part of a step's way that comes late
    double Level(int comparator) const;     // volts at which a comparator switches
    double Coupling() const {
        return (mControl & reg::preamp::dcCoupling) != 0 ? 0 : 3.5;
    }                                                                                // the high-pass in Hz, 0: DC
    double PathError() const { return mDivided ? 0.011 : mFiftyOhm ? -0.0005 : 0; }  // volts at the connector

    const Errors& mErrors;
    int mChannel;
    Platform mPlatform;
    bool mGigahertz;
    std::array<std::uint16_t, 8> mChip{};  // 12 bits each, the chip register's number included
    std::uint8_t mControl = reg::preamp::dcCoupling | 1;
    bool mDivided = false, mFiftyOhm = false;
};

class AnalogFrontEnd : public Device {
public:
    explicit AnalogFrontEnd(Board& board);

    // What the FPGA shifts to a channel's preamp.
    void Write(int channel, std::uint32_t word);

    // How a channel is recorded right now.
    const ChannelRecipe& Recipe(int channel);
    const Comparator& TriggerInput(int channel, int comparator);
    const Comparator& ExternalInput();
    const Comparator& DigitalInput(int bit);  // true above the threshold

    // What stands at a channel's resistor of 50 ohm; null while that isn't in use.
    SignalPtr AtFiftyOhm(int channel) const;

    const Errors& BoardErrors() const { return mErrors; }
    unsigned Changes();  // differs after every change of signals or settings
    Time ChangedAt() const { return mChangedAt; }

private:
    void Refresh();
    void Renew(Comparator& comparator, const SignalPtr& signal, double rises, double falls) const;
    void RenewExternal(const SignalPtr& signal);
    void RenewPod(int bit, const SignalPtr& signal);
    bool SharesConverter(int channel) const;  // with the other one of its pair

    Board& mBoard;
    Errors& mErrors;
    PatchPanel& mPanel;
    Probes& mProbes;
    DacBank& mDacs;
    std::vector<Preamp> mPreamps;
    bool mSensitive = false;  // range of the external input

    unsigned mWrites = 0, mSeen = ~0u, mSeenConnections = 0;
    Time mChangedAt = 0, mConnectedAt = 0;
    std::array<ChannelRecipe, 4> mRecipes;
    std::array<Comparator, 8> mTrigger;
    Comparator mExternal;
    std::array<Comparator, 16> mDigital;
};

}  // namespace board
