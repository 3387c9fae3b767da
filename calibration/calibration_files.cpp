#include "calibration/calibration_files.h"

#include <algorithm>
#include <cstring>

#include "runtime/debug_output.h"
#include "runtime/file_system.h"

namespace orvista {
namespace {

constexpr std::string_view frameFile = "\\Secure\\cal\\framecal.dat";
constexpr std::string_view factoryFile = "\\Secure\\cal\\factorycal.dat";
constexpr std::string_view identityFile = "\\Secure\\cal\\sernum.dat";

template <class Block>
std::string_view Image(const Block& block) {
    return {reinterpret_cast<const char*>(&block), sizeof block};
}

template <class Block>
bool ReadImage(std::string_view path, Block& block) {
    const std::string image = readWholeFile(path, sizeof block + 1).value_or("");
    if (image.size() != sizeof block) return false;
    Block read;
    std::memcpy(&read, image.data(), sizeof read);
    if (read.header.size != sizeof block || read.header.revision != Block::revisionNumber) return false;
    block = read;
    return true;
}

}  // namespace

bool ReadCalFile(tFrameCal& block) {
    return ReadImage(frameFile, block);
}
bool ReadCalFile(tFactoryCal& block) {
    return ReadImage(factoryFile, block);
}
bool WriteCalFile(const tFrameCal& block) {
    return writeWholeFile(frameFile, Image(block));
}
bool WriteCalFile(const tFactoryCal& block) {
    return writeWholeFile(factoryFile, Image(block));
}
bool HasFrameFile() {
    return fileExists(frameFile);
}

bool tIdentityRecord::Load() {
    *this = {};
    const auto image = readWholeFile(identityFile);
    if (!image) {
        debugPrintf("Serial Number file isn't loaded, defaulting to 0\r\n");
        SetText(instrumentSerial, "0");
        SetText(boardSerial, "0");
        return Save();
    }
    std::memcpy(static_cast<void*>(this), image->data(), std::min(image->size(), sizeof *this));
    return image->size() == sizeof *this;
}

bool tIdentityRecord::Save() const {
    static_assert(sizeof *this == 76);
    return writeWholeFile(identityFile, Image(*this));
}

}  // namespace orvista
