/*
 * Turns an error report of the keyboard's controller into one line of debug output. The code finds
 * its row in a table, which gives the error's name and what to call the two data bytes; for two of
 * the codes the first label is made from the data instead. Nothing is kept between reports.
 */
#include "hardware/panel/keyboard_errors.h"

#include <string>

#include "runtime/debug_output.h"

namespace orvista {
namespace {

constexpr int uartFault = 3, i2cReset = 59;

struct tKbError {
    int code;
    const char *name, *label1 = "", *label2 = "";
};
constexpr tKbError errors[] = {
    {0, ""},
    {1, "Misc"},
    {2, "ReadADCValue timeout"},
    {uartFault, "ISR_UartReceived"},
    {4, "ISR_UartRcvTimeout"},
    {5, "ParseRcvMessage"},
    {50, "bbsy_iccr2 == 0", "BIT"},
    {51, "iicrst_iccr2", "ICCR2"},
    {52, "sclo_iccr2 == 0", "BIT"},
    {53, "stop_icsr == 1", "BIT"},
    {54, "tdre_icsr == 1", "BIT"},
    {55, "tend_icsr == 1", "BIT"},
    {56, "rdrf_icsr == 1", "BIT"},
    {57, "nackf_icsr != 0", "BIT"},
    {58, "ackbr_icier != 0", "BIT"},
    {i2cReset, "ResetI2C"},
    {60, "ReadI2CData", "End addr offset", "Current offset"},
    {61, "WriteI2CData", "ICSR", "Location"},
    {62, "WriteI2CSlaveAddrRW", "Slave addr", "Location"},
};

std::string UartFaults(int status) {
    std::string text;
    // Bit 7 tells whether there is a fault at all; without it the other bits don't count. 0xA0
    // gives "Error: Framing".
    if (!(status & 0x80)) return text;
    text = "Error:";
    if (status & 0x40) text += " Parity";
    if (status & 0x20) text += " Framing";
    if (status & 0x10) text += " Overrun";
    return text;
}

}  // namespace

void ReportKeyboardError(std::span<const std::uint8_t> payload) {
    // The payload must have three bytes: its length isn't looked at.
    const int code = payload[0], data1 = payload[1], data2 = payload[2];
    tKbError error{code, "Unknown"};
    // A code without a row keeps its number and the name "Unknown".
    for (const tKbError& known : errors) {
        if (known.code == code) error = known;
    }
    std::string label1 = error.label1;
    if (code == uartFault) label1 = UartFaults(data1);
    constexpr const char* resetRegisters[] = {"ICCR1", "ICCR2", "ICSR", "ICIER"};
    // Here data2 is the register's number: 2 gives ICSR. From 4 on there is no name for it.
    if (code == i2cReset && data2 < 4) label1 = resetRegisters[data2];

    DebugPrintf("KB ERROR: %s(%d): ", error.name, code);
    label1.empty() ? DebugPrintf("data1 = 0x%X, ", data1) : DebugPrintf("%s(0x%X), ", label1.c_str(), data1);
    *error.label2 ? DebugPrintf("%s(0x%X)\n", error.label2, data2) : DebugPrintf("data2 = 0x%X\n", data2);
}

}  // namespace orvista
