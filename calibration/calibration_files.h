#pragma once

// What the instrument keeps of its calibration, in \Secure\cal\: the blocks of factors as they stand in memory, and who
// the instrument is. A file counts only when it is whole; a new one takes the old one's place once it is complete.

#include <array>
#include <string>
#include <string_view>

#include "hardware/frontend/calibration_block.h"

namespace orvista {

bool ReadCalFile(tFrameCal& block);    // framecal.dat; false, and the block as it was, when it isn't valid
bool ReadCalFile(tFactoryCal& block);  // factorycal.dat
bool WriteCalFile(const tFrameCal& block);
bool WriteCalFile(const tFactoryCal& block);
bool HasFrameFile();  // valid or not

// sernum.dat
struct tIdentityRecord {
    std::array<char, 12> instrumentSerial{};  // zero-terminated, as the others
    std::array<char, 12> boardSerial{};
    std::array<char, 52> calLabel{};

    bool Load();  // false for a short file, of which it keeps what there is; a missing one is written
    bool Save() const;
};

template <std::size_t size>
void SetText(std::array<char, size>& field, std::string_view text) {  // cut to what fits
    field = {};
    text.copy(field.data(), size - 1);
}
template <std::size_t size>
std::string GetText(const std::array<char, size>& field) {
    const std::string_view text(field.data(), size);
    return std::string(text.substr(0, text.find('\0')));
}

}  // namespace orvista
