#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class UsbTrigger { startOfPacket, endOfPacket, resetComplete, suspend, exitSuspend, resume };
inline constexpr tEnumEntry usbTriggerValues[] = {
    {UsbTrigger::startOfPacket, {3686, "SOP"}, "sop"},
    {UsbTrigger::endOfPacket, {3687, "EOP"}, "eop"},
    {UsbTrigger::resetComplete, {3688, "RC"}, "rc"},
    {UsbTrigger::suspend, {3689, "Suspend"}, "suspend"},
    {UsbTrigger::exitSuspend, {3690, "Exit Sus"}, "exitSus"},
    {UsbTrigger::resume, {3691, "Resume"}, "resume"},
};
constexpr tEnumTable Values(UsbTrigger) {
    return usbTriggerValues;
}
// clang-format on

}  // namespace orvista
