#pragma once

// Measures where between two sample clocks a trigger came, so that successive acquisitions line up to a fraction of a
// sample. The ASIC's own interpolator does it and keeps itself calibrated; what remains is to centre its window.

#include <string>

namespace orvista {

class cHoskarTrigInterp {
public:
    void Configure();            // once the ASICs answer
    void SetPreDelay(int code);  // 0 to 63
    void ApplyStoredPreDelay();  // the calibrated one, after the factors have changed

    // Has the hardware calibrate itself now; one that doesn't come to an end is a fault.
    void RequestCal();

    // Searches the pre-delay with forced triggers and stores it in the factors. False, with nothing stored, when none
    // is good enough.
    bool CalibrateTi();

    std::string StatusText(bool detail) const;  // what its registers hold
};

cHoskarTrigInterp& TrigInterp();

}  // namespace orvista
