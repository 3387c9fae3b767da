#include "hardware/generator/arbitrary_waveform.h"

namespace orvista {

cArbMgr& ArbMgr() {
    static cArbMgr manager;
    return manager;
}

}  // namespace orvista
