/*
 * Provides two independent sets of selectable bit rates, the second of them for UARTs. Each set
 * has an enumeration, a table of texts found through the Values overload of its type, and a
 * BitsPerSecond overload that turns a choice into a number. The texts are tied to their
 * enumerators by name, but the numbers only by position, so an enumerator and its number must be
 * added at the same place. Equal names differ in value between the sets: b9600 is 14 in the first
 * and 7 in the second, so a choice can't be cast from one to the other.
 */
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class BitRateSelect { b10k, b20k, b33_3k, b50k, b83_3k, b100k, b125k, b250k, b500k, b800k, b1M, b1_5M, b12M,
    // These aren't sorted by rate, and `user` (23) isn't the last: b2M (24) and b4M (25) follow
    // it, so a loop over the rates can't end at `user`.
    b2400, b9600, b19_2k, b62_5k, b2_5M, b5M, b10M, b10_4k, b115_2k, b625k, user, b2M, b4M };
inline constexpr tEnumEntry bitRateValues[] = {
    {BitRateSelect::b10k, "10 kb/s", "b10k"},
    {BitRateSelect::b20k, "20 kb/s", "b20k"},
    {BitRateSelect::b33_3k, "33.3 kb/s", "b33_3k"},
    {BitRateSelect::b50k, "50 kb/s", "b50k"},
    {BitRateSelect::b83_3k, "83.3 kb/s", "b83_3k"},
    {BitRateSelect::b100k, "100 kb/s", "b100k"},
    {BitRateSelect::b125k, "125 kb/s", "b125k"},
    {BitRateSelect::b250k, "250 kb/s", "b250k"},
    {BitRateSelect::b500k, "500 kb/s", "b500k"},
    {BitRateSelect::b800k, "800 kb/s", "b800k"},
    {BitRateSelect::b1M, "1 Mb/s", "b1M"},
    {BitRateSelect::b1_5M, "1.5 Mb/s", "b1_5M"},
    {BitRateSelect::b12M, "12 Mb/s", "b12M"},
    {BitRateSelect::b2400, "2400 b/s", "b2400"},
    {BitRateSelect::b9600, "9600 b/s", "b9600"},
    {BitRateSelect::b19_2k, "19.2 kb/s", "b19_2k"},
    {BitRateSelect::b62_5k, "62.5 kb/s", "b62_5k"},
    {BitRateSelect::b2_5M, "2.5 Mb/s", "b2_5M"},
    {BitRateSelect::b5M, "5 Mb/s", "b5M"},
    {BitRateSelect::b10M, "10 Mb/s", "b10M"},
    {BitRateSelect::b10_4k, "10.4 kb/s", "b10_4k"},
    {BitRateSelect::b115_2k, "115.2 kb/s", "b115_2k"},
    {BitRateSelect::b625k, "625 kb/s", "b625k"},
    {BitRateSelect::user, "User Defined", "user"},
    {BitRateSelect::b2M, "2 Mb/s", "b2M"},
    {BitRateSelect::b4M, "4 Mb/s", "b4M"},
};
constexpr tEnumTable Values(BitRateSelect) {
    return bitRateValues;
}
// In bits a second; 0 when the user sets the rate.
constexpr int BitsPerSecond(BitRateSelect rate) {
    // One number for each enumerator, in the enumeration's order: b10_4k is 20 and finds 10400.
    // The array takes its size from the list, so a forgotten number isn't reported here but shifts
    // those behind it.
    constexpr int rates[] = {
        10000,   20000,   33300,    50000, 83300, 100000, 125000, 250000,  500000,  800000,   1000000, 1500000, 12000000,
        2400,    9600,    19200,    62500, 2500000, 5000000, 10000000, 10400, 115200, 625000, 0, 2000000, 4000000,
    };
    // The rate must be a named one, 0 to 25. A caller that divides by the result, for instance to
    // get the length of a bit, has to deal with the 0 of `user` first.
    return rates[int(rate)];
}

enum class UartBitRateSelect { b1200, b1800, b2000, b2400, b3600, b4800, b7200, b9600, b14_4k, b15_2k, b19_2k, b28_8k,
    b38_4k, b56k, b57_6k, b62_5k, b76_8k, b115_2k, b128k, b230_4k, b460_8k, b921_6k, b1_3824M, b1_8432M, b2_7648M,
    b5_0000M, b10_0000M, user };
inline constexpr tEnumEntry uartBitRateValues[] = {
    {UartBitRateSelect::b1200, "1200 b/s", "b1200"},
    {UartBitRateSelect::b1800, "1800 b/s", "b1800"},
    {UartBitRateSelect::b2000, "2000 b/s", "b2000"},
    {UartBitRateSelect::b2400, "2400 b/s", "b2400"},
    {UartBitRateSelect::b3600, "3600 b/s", "b3600"},
    {UartBitRateSelect::b4800, "4800 b/s", "b4800"},
    {UartBitRateSelect::b7200, "7200 b/s", "b7200"},
    {UartBitRateSelect::b9600, "9600 b/s", "b9600"},
    {UartBitRateSelect::b14_4k, "14.4 kb/s", "b14_4k"},
    {UartBitRateSelect::b15_2k, "15.2 kb/s", "b15_2k"},
    {UartBitRateSelect::b19_2k, "19.2 kb/s", "b19_2k"},
    {UartBitRateSelect::b28_8k, "28.8 kb/s", "b28_8k"},
    {UartBitRateSelect::b38_4k, "38.4 kb/s", "b38_4k"},
    {UartBitRateSelect::b56k, "56 kb/s", "b56k"},
    {UartBitRateSelect::b57_6k, "57.6 kb/s", "b57_6k"},
    {UartBitRateSelect::b62_5k, "62.5 kb/s", "b62_5k"},
    {UartBitRateSelect::b76_8k, "76.8 kb/s", "b76_8k"},
    {UartBitRateSelect::b115_2k, "115.2 kb/s", "b115_2k"},
    {UartBitRateSelect::b128k, "128 kb/s", "b128k"},
    {UartBitRateSelect::b230_4k, "230.4 kb/s", "b230_4k"},
    {UartBitRateSelect::b460_8k, "460.8 kb/s", "b460_8k"},
    {UartBitRateSelect::b921_6k, "921.6 kb/s", "b921_6k"},
    {UartBitRateSelect::b1_3824M, "1.3824 Mb/s", "b1_3824M"},
    {UartBitRateSelect::b1_8432M, "1.8432 Mb/s", "b1_8432M"},
    {UartBitRateSelect::b2_7648M, "2.7648 Mb/s", "b2_7648M"},
    {UartBitRateSelect::b5_0000M, "5.0 Mb/s", "b5_0000M"},
    {UartBitRateSelect::b10_0000M, "10.0 Mb/s", "b10_0000M"},
    {UartBitRateSelect::user, "User Defined", "user"},
};
constexpr tEnumTable Values(UartBitRateSelect) {
    return uartBitRateValues;
}
// In bits a second; 0 when the user sets the rate.
constexpr int BitsPerSecond(UartBitRateSelect rate) {
    // Again in the enumeration's order: b57_6k is 14 and finds 57600, and `user`, here the last
    // with 27, finds the closing 0.
    constexpr int rates[] = {
        1200, 1800, 2000, 2400, 3600, 4800, 7200, 9600, 14400, 15200, 19200, 28800, 38400, 56000, 57600, 62500, 76800,
        115200, 128000, 230400, 460800, 921600, 1382400, 1843200, 2764800, 5000000, 10000000, 0,
    };
    return rates[int(rate)];
}
// clang-format on

}  // namespace orvista
