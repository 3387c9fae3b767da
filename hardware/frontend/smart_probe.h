#pragma once

// An active probe with two sides, a controller, a button and a light. It has a gain and an offset of its own for each
// attenuation and mode.

#include <array>

#include "controls/enumerations/probes.h"
#include "hardware/frontend/probe_controller.h"
#include "hardware/frontend/probe_tables.h"

namespace orvista {

class cSmartProbe {
public:
    explicit cSmartProbe(int channel);

    cProbeController::eState Init();  // reads its tables
    const cProbeController& Controller() const { return mController; }

    enum { failed = 1, buttonPressed = 2, noAnswer = 9 };
    int GetStatus();  // one of these, or another event

    int Attenuation() const { return mAttenuation; }
    int Mode() const { return mMode; }
    static int ModeOf(eLcapTevraMode mode);
    bool SetMode(int mode);
    bool SetAttn(int attenuation);
    bool SetHeadlight(bool on);
    std::array<double, 4> GetGains() const;  // how much it divides, by attenuation

    tProbeOffset Offset() const;
    double OffsetTerm(int attenuation, int mode) const { return mEntries[Entry(attenuation, mode)].offset; }
    void SetOffsetTerm(int attenuation, int mode, double value) { mEntries[Entry(attenuation, mode)].offset = value; }

private:
    struct tEntry {
        double gain, offset, offsetGain;
    };
    static int Entry(int attenuation, int mode) { return reg::probe::Choice(attenuation, mode); }
    bool ReadGainOffsetData();
    bool WriteControlBits(std::uint8_t mask, std::uint8_t value);

    cProbeController mController;
    int mAttenuation = 1, mMode = 0;
    std::array<std::uint8_t, reg::probe::transferSize> mControlBits{};
    std::array<tEntry, reg::probe::smartAttenuations * reg::probe::smartModes> mEntries{};
};

}  // namespace orvista
