#pragma once

// Which probe hangs on each analog channel, and what it needs.
//
//     const tProbe probe = ProbeMgr().Probe(unit);             // as it was found
//     const tProbe probe = ProbeMgr().ReadProbeId(unit);       // looks again
//
// Any thread may ask for a probe: it gets a copy. All else is for who holds the action lock.

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>

#include "hardware/frontend/current_probe.h"
#include "hardware/frontend/probe_tables.h"
#include "hardware/frontend/smart_probe.h"

namespace orvista {

class cProbeMgr {
public:
    void Start();  // before the keyboard's link

    tProbe Probe(int channel) const;  // none for a channel that there isn't
    tProbe ReadProbeId(int channel);  // may take seconds when its memory can't be read
    // A probe that needs new firmware counts as none until it has been written and the probe is read again. Others may
    // act meanwhile.
    bool NeedsFirmware(int channel) { return At(channel).outdated.has_value(); }
    void WriteFirmware(int channel);

    // The user tells which one of another firm's probes it is, or will be.
    void ChooseOtherFirmsProbe(int channel, eProbeId id);
    // After a calibration, or by what was kept of one.
    void Change(int channel, const std::function<void(tProbe&)>& change);

    // The factors that a probe divides by; of a smart probe those of a mode.
    std::array<double, 4> GetProbeGains(int channel) const { return Probe(channel).attenuations; }
    double ReadIdResistance(int channel, bool anew) const;
    bool IsProbePowerGood() const;

    // --- Smart probes. False: it doesn't do it.
    bool SetSmartProbe(int channel, eLcapTevraMode mode, int attenuation, bool headlight);
    int SmartProbeStatus(int channel);  // cSmartProbe::noAnswer when there is none
    cSmartProbe* SmartProbe(int channel) { return At(channel).smart.get(); }

    // --- The current-probe module
    int CurrentProbeStatus(int channel);  // cCurrentProbe::noAnswer when there is none
    eTesselRSenseModule SenseModule(int channel);
    void SetSenseOhms(int channel, double ohms);
    void SetZoom(int channel, bool in);
    void SetClamp(int channel, bool on);
    cCurrentProbe::tClamps Clamps(int channel);   // all 0 without one
    void SetProbePair(int channel, int partner);  // -1: none

private:
    static constexpr int channels = 4;
    struct tChannel {
        std::atomic<bool> known = false;  // was read once
        tProbe probe;
        eProbeId contact = eProbeId::none;  // what its resistor tells
        std::unique_ptr<cSmartProbe> smart;
        std::unique_ptr<cCurrentProbe> module;
        std::optional<cProbeController> outdated;
        enum { notWritten, beingWritten, failed } firmware = notWritten;
        eProbeId otherFirms = eProbeId::p6245;
        std::int64_t changedAt = -100000;  // ms
    };

    tChannel& At(int channel) { return mChannels[channel & 3]; }
    cCurrentProbe* ModuleOf(int channel);  // its own, or the one that it is the second output of
    const tProbe& ReadContact(int channel) const;
    bool IsPlugged(int channel) const;
    void OnProbeSense(int channel);
    void UpdateSmart(int channel);
    void UpdateModule(int channel);

    mutable std::mutex mLock;  // for the records `probe`
    std::array<tChannel, channels> mChannels;
};

cProbeMgr& ProbeMgr();

}  // namespace orvista
