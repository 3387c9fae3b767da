#pragma once

// Masks as text files, which people may write by hand: an identifier, a title, the regions, and the settings that the
// mask was made with, as remote commands.

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "applications/mask_test/mask_regions.h"

namespace orvista {

struct tMaskFile {
    std::string title;
    std::vector<tMaskRegion> regions;

    struct tSetupLine {
        int number = 0;  // in the file, from 1
        std::string commands;
    };
    std::vector<tSetupLine> setup;
};

std::string WriteMaskFile(const tMaskFile& mask);

struct tMaskReading {
    std::optional<tMaskFile> mask;  // with the regions that are sound
    int faultyLine = 0;             // the first one, from 1; 0: none
};
tMaskReading ReadMaskFile(std::string_view text);

// Whether a line of the setup section only sets what belongs to a mask. Files come from anywhere, and remote commands
// could do anything.
bool IsMaskSetup(std::string_view commands);

}  // namespace orvista
