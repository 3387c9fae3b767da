/*
 * Lists the USB bus events that can trigger, from start of packet to resume, with rows in
 * enumerator order; the packet and reset events are abbreviated in the menu.
 */
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class UsbTrigger { startOfPacket, endOfPacket, resetComplete, suspend, exitSuspend, resume };
inline constexpr tEnumEntry usbTriggerValues[] = {
    {UsbTrigger::startOfPacket, "SOP", "sop"},
    {UsbTrigger::endOfPacket, "EOP", "eop"},
    {UsbTrigger::resetComplete, "RC", "rc"},
    {UsbTrigger::suspend, "Suspend", "suspend"},
    {UsbTrigger::exitSuspend, "Exit Sus", "exitSus"},
    {UsbTrigger::resume, "Resume", "resume"},
};
constexpr tEnumTable Values(UsbTrigger) {
    return usbTriggerValues;
}
// clang-format on

}  // namespace orvista
