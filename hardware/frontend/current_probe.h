#pragma once

// The current-probe module: two gains over a resistor that carries the current. Its second output may go to another
// channel, which then has the gain that the first one hasn't.

#include "controls/enumerations/probes.h"
#include "hardware/frontend/probe_controller.h"

namespace orvista {

class cCurrentProbe {
public:
    explicit cCurrentProbe(int channel);

    cProbeController::eState Init();  // reads its gains
    const cProbeController& Controller() const { return mController; }

    enum { failed = 1, noAnswer = 3 };
    int GetStatus();  // 2: another sense resistor, or nothing special
    eTesselRSenseModule GetSenseModule();

    bool SetZoom(bool in);  // the first output has the high gain
    bool SetClamp(bool on);
    void SetSenseOhms(double ohms) { mOhms = ohms; }

    double AmperesPerVolt(bool second) const;
    struct tClamps {
        double negative = 0, positive = 0;  // volts at the connector; the high gain doesn't pass more
    };
    const tClamps& Clamps() const { return mClamps; }

    int Partner() const { return mPartner; }  // the channel of its second output; -1: none
    void SetPartner(int channel) { mPartner = channel; }

private:
    bool ReadGainData();

    cProbeController mController;
    double mHighGain = 1, mLowGain = 1, mOhms = 0.1;
    tClamps mClamps;
    bool mZoomed = false, mClamped = true;
    int mPartner = -1;
};

}  // namespace orvista
