// DAC: the front end's digital-to-analog converters, by the names of their registers.

#include "calibration/console/console.h"
#include "hardware/chips/asic_peripherals.h"
#include "hardware/frontend/preamp.h"

namespace orvista {
namespace {

const char* NameOf(eDac dac) {
    return reg::Row(reg::dac_offset1 + static_cast<int>(dac)).name;
}

bool Refresh(cDebugCall& call) {
    for (eDac dac = eDac::offset1; dac <= eDac::calibrator; dac = dac + 1)
        call.SetResponse(NameOf(dac), HoskarIO().GetDac(dac));
    return true;
}

// The converter NAME to the code VALUE.
bool SetDac(cDebugCall& call) {
    const std::optional<double> code = call.GetNumber();
    if (!code || *code < 0 || *code > cHoskarIO::maxCode) return false;
    for (eDac dac = eDac::offset1; dac <= eDac::calibrator; dac = dac + 1) {
        if (call.GetArg("NAME") != NameOf(dac)) continue;
        if (cRuxel* preamp = Preamp(eChanId::ch1 + static_cast<int>(dac)); dac <= eDac::offset4 && preamp)
            preamp->SetOffsetDac(static_cast<std::int64_t>(*code));  // it remembers the code
        else
            HoskarIO().SetDac(dac, static_cast<std::uint32_t>(*code));
        return true;
    }
    return false;
}

constexpr tDebugWord words[] = {{"REFRESH", Refresh}, {"SET_DAC", SetDac}};

}  // namespace

constinit const cDebugGrp converterGroup{"DAC", words};

}  // namespace orvista
