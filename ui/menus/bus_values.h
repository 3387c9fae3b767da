#pragma once

// Softkeys for the values of serial buses: when they are there, and how they show them: in hexadecimal digits, as
// characters, and those that stand for any.

#include <string>

#include "controls/controls.h"
#include "controls/enumerations/bus_base.h"
#include "controls/enumerations/bus_condition.h"
#include "controls/menu_texts.h"
#include "ui/menus/menu_table.h"

namespace orvista {

// The condition that was chosen compares this. Softkeys that it doesn't need aren't there.
template <BusCondition E>
cRule Compares(ctrl::cEnumCtrl<E>& condition, eCompared what) {
    std::vector<int> values;
    for (const E value : ThoseComparing<E>(what)) values.push_back(int(value));
    return {cRule::eTest::value, &condition, std::move(values)};
}

// "0x5A", and "0xXX" for any.
std::string HexOrAny(int value, int digits);
template <int digits>
std::string HexOrAny(const ctrl::cCtrl& setting) {
    return HexOrAny(static_cast<const ctrl::cI32Ctrl&>(setting).Get(), digits);
}
// Of an I2C address that may have ten bits.
std::string I2cAddress(const ctrl::cCtrl& setting);
// Three octal digits, as in all papers on it; "XXX" for any.
std::string A429Label(int label);
std::string A429Label(const ctrl::cCtrl& setting);

// "All" for one of the values, else the setting's own text.
template <int all>
std::string AllOr(const ctrl::cCtrl& setting) {
    return static_cast<const ctrl::cI32Ctrl&>(setting).Get() == all ? MenuText("All") : std::string();
}

// Of a UART: "0x0A", "00001010" or "LF".
std::string CharacterText(int value, eBusBase base);

// A softkey whose value is shown in one of these ways.
tSoftkey As(std::string (*text)(const ctrl::cCtrl&), tSoftkey softkey, std::vector<ctrl::Parent> reads = {});

}  // namespace orvista
