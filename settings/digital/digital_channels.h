// The digital settings by pod and bus.
#pragma once

#include "settings/digital/digital_controls.h"

namespace orvista::ctrl {

struct tPodCtrls {
    cEnumCtrl<eState>& state;
    cEnumCtrl<eLogicFamily>& logicFamily;
    cF64Ctrl& userLevel;
    cF64Ctrl& level;
};
struct tBusCtrls {
    cEnumCtrl<eState>& state;
    cEnumCtrl<eState>& bitState;  // by channel: whether it belongs to the bus
    cEnumCtrl<eBusBase>& base;
    cStringCtrl& label;
};
const tPodCtrls& GetDigitalPodCtrls(int pod);  // 0 or 1
const tPodCtrls& PodOf(eChanId bit);
const tBusCtrls& GetBusSourceCtrls(eChanId bus);
constexpr int BitIndex(eChanId bit) {
    return Number(bit) - Number(eChanId::d0);
}

cSourceSet DigitalBitsOfModel();
cSourceSet BitsOfBus(eChanId bus);
std::uint16_t MaskOfBus(eChanId bus);  // bit i is channel Di; 0 for other sources
cSourceSet BitsOfDisplayedBuses();     // none while the digital channels are off
// For who looks at the screen: while the digital channels are off none is shown, and whoever then shows some gets just
// these.
bool IsDigitalShown(eChanId trace);  // a channel or bus
void ShowDigital(const cSourceSet& traces, bool shown);
void SetPodLogicFamily(eChanId bit, eLogicFamily family);
// The one that the knob moves; else the first displayed one, or none.
eChanId GetSelectedDigitalChan();

}  // namespace orvista::ctrl
