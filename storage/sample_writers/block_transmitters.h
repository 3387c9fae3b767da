#pragma once

// Samples in the encodings that remote programs and files want. A transmitter is made for one transfer; it knows in
// advance how many bytes that will take, so that a block's head can stand before the data.

#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "storage/sample_writers/ascii_value_writers.h"

namespace orvista {

enum class eTransferFormat {
    bytes = 0,    // a byte a value
    words = 1,    // 16 bits a value
    asciiY = 4,   // a text a value, separated by commas
    asciiXY = 5,  // a line a point
    reals = 6     // 32-bit real numbers, least significant byte first; digital levels as they are
};

struct tTransferForm {
    eTransferFormat format = eTransferFormat::bytes;
    bool isUnsigned = true;             // codes from 0 up; else 0 is in the middle
    bool mostSignificantFirst = false;  // of words
    tAsciiForm ascii{};
};

class cBlockXmtr {
public:
    virtual ~cBlockXmtr() = default;
    cBlockXmtr(const cBlockXmtr&) = delete;
    cBlockXmtr& operator=(const cBlockXmtr&) = delete;

    // Of all points together; unknown, 0, for texts of free width.
    std::size_t TotalBytes() const { return mTotalBytes; }
    // What the next samples become, whole points. The answer stands in their place or in `text`.
    virtual std::string_view Convert(std::span<std::byte> samples, std::string& text) = 0;

protected:
    explicit cBlockXmtr(std::size_t totalBytes) : mTotalBytes(totalBytes) {}

private:
    std::size_t mTotalBytes;
};

std::unique_ptr<cBlockXmtr> CreateBlockXmtr(const tDataReadout& record, const tTransferForm& form);

}  // namespace orvista
