#include "hardware/serial/serial_manager.h"

namespace orvista {

void cPellinSerialMgr::ConfigureDecoders(const tSerialBusConfigs&) {}
void cPellinSerialMgr::ResetCounters(int) {}
tCanCounts cPellinSerialMgr::GetCanCounters(int) {
    return {};
}
tCanLoad cPellinSerialMgr::GetCanLoad(int) {
    return {};
}
tUartCounts cPellinSerialMgr::GetUartCounters(int) {
    return {};
}
tFlexRayCounts cPellinSerialMgr::GetFlexRayCounters(int) {
    return {};
}
tA429Counts cPellinSerialMgr::GetA429Counters(int) {
    return {};
}

cPellinSerialMgr& SerialMgr() {
    static cPellinSerialMgr manager;
    return manager;
}

}  // namespace orvista
