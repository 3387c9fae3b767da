#pragma once

// Serial registers of the front end's chips. A register keeps an image of its bits and moves it through a port, one bit
// at a time; fields name ranges of the image.

#include <cstdint>
#include <span>
#include <vector>

namespace orvista {

enum class eShiftOrder : std::uint8_t { firstBit, lastBit };

// Bit i of a buffer is bit i % 8 of byte i / 8.
class cHwSerialOut {
public:
    virtual ~cHwSerialOut() = default;
    void WriteBits(std::span<const std::uint8_t> bits, int count, eShiftOrder order);
    void ReadBits(std::span<std::uint8_t> bits, int count, eShiftOrder order);

protected:
    virtual void BeginWrite() {}
    virtual void WriteBit(bool bit) = 0;
    virtual void EndWrite() {}
    virtual void BeginRead() {}
    virtual bool ReadBit() = 0;
    virtual void EndRead() {}
};

class cShiftReg {
public:
    cShiftReg(cHwSerialOut& port, int bits, eShiftOrder order)
        : mPort(port), mCount(bits), mOrder(order), mImage((bits + 7) / 8) {}
    void Write() { mPort.WriteBits(mImage, mCount, mOrder); }
    void Read() { mPort.ReadBits(mImage, mCount, mOrder); }

    bool Bit(int number) const { return mImage[number / 8] >> number % 8 & 1; }
    void SetBit(int number, bool on);

private:
    cHwSerialOut& mPort;
    int mCount;
    eShiftOrder mOrder;
    std::vector<std::uint8_t> mImage;
};

// Changes and reads the image only.
struct tShiftField {
    cShiftReg* reg;
    int width;
    int position;  // of its lowest bit

    void Set(std::int32_t value) const;
    std::int32_t Get() const;  // the top bit is the sign
};

}  // namespace orvista
