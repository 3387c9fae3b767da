#pragma once

// What the instrument keeps of its calibration, in \Secure\cal\: the blocks of factors as they stand in memory, and who
// the instrument is. A file counts only when it is whole; a new one takes the old one's place once it is complete.
// They belong to the board that is there. Those of others wait in folders beside them until their board returns.

#include <array>
#include <string>
#include <string_view>

#include "hardware/frontend/calibration_block.h"

namespace orvista {

enum class eCalFile {
    read,
    missing,
    wrong,   // it is set aside
    unread,  // it may be all right, so it stays as it is
};

bool BringCalFilesOfBoard();  // at the start; false: those in place are another board's, and can't be moved

// Unless it is read the block stays as it was.
eCalFile ReadCalFile(tFrameCal& block);    // framecal.dat
eCalFile ReadCalFile(tFactoryCal& block);  // factorycal.dat
bool WriteCalFile(tFrameCal& block);       // and names the board in it
bool WriteCalFile(tFactoryCal& block);

// sernum.dat
struct tIdentityRecord {
    std::array<char, 12> instrumentSerial{};  // zero-terminated, as the others
    std::array<char, 12> boardSerial{};
    std::array<char, 52> calLabel{};

    eCalFile Load();  // a missing one is written; of a short one it keeps what there is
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
