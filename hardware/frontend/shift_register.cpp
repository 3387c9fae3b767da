/*
 * Moves bits between byte buffers and a serial port, and packs signed numbers into ranges of a
 * register's image. The shift order decides only which bit travels first; each bit keeps its place
 * in the buffer.
 */
#include "hardware/frontend/shift_register.h"

namespace orvista {
namespace {

template <class Do>
void ForBits(int count, eShiftOrder order, Do act) {
    for (int i = 0; i < count; ++i) act(order == eShiftOrder::lastBit ? count - 1 - i : i);
}

void Put(std::uint8_t& byte, int bit, bool on) {
    byte = static_cast<std::uint8_t>(on ? byte | 1 << bit : byte & ~(1 << bit));
}

}  // namespace

void cHwSerialOut::WriteBits(std::span<const std::uint8_t> bits, int count, eShiftOrder order) {
    BeginWrite();
    ForBits(count, order, [&](int i) { WriteBit(bits[i / 8] >> i % 8 & 1); });
    EndWrite();
}

void cHwSerialOut::ReadBits(std::span<std::uint8_t> bits, int count, eShiftOrder order) {
    BeginRead();
    ForBits(count, order, [&](int i) { Put(bits[i / 8], i % 8, ReadBit()); });
    EndRead();
}

void cShiftReg::SetBit(int number, bool on) {
    Put(mImage[number / 8], number % 8, on);
}

void tShiftField::Set(std::int32_t value) const {
    // Beyond bit 31 the sign bit is repeated, as a shift by 32 or more is undefined.
    for (int i = 0; i < width; ++i) reg->SetBit(position + i, value >> (i < 32 ? i : 31) & 1);
}

std::int32_t tShiftField::Get() const {
    std::uint32_t value = 0;
    for (int i = 0; i < width && i < 32; ++i) value |= static_cast<std::uint32_t>(reg->Bit(position + i)) << i;
    // Extends the sign: width 4 with bits 1010 is 10, and setting all bits from 4 up makes it -6.
    if (width < 32 && width > 0 && value >> (width - 1) & 1) value |= ~0u << width;
    return static_cast<std::int32_t>(value);
}

}  // namespace orvista
