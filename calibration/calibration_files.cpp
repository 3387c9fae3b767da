#include "calibration/calibration_files.h"

#include <algorithm>
#include <cstring>

#include "runtime/debug_output.h"
#include "runtime/file_system.h"
#include "runtime/path_names.h"
#include "runtime/platform_profile.h"
#include "runtime/secure_store.h"

namespace orvista {
namespace {

constexpr std::string_view folder = "\\Secure\\cal\\";
constexpr std::string_view frameFile = "framecal.dat", factoryFile = "factorycal.dat", identityFile = "sernum.dat";

template <class Block>
std::string_view Image(const Block& block) {
    return {reinterpret_cast<const char*>(&block), sizeof block};
}

eCalFile WhyNotRead() {
    return LastFileError() == eFileError::notFound ? eCalFile::missing : eCalFile::unread;
}

template <class Block>
eCalFile ReadImage(const std::string& path, Block& block) {
    const auto image = ReadWholeFile(path);
    if (!image) return WhyNotRead();
    Block read;
    if (image->size() != sizeof read) return eCalFile::wrong;
    std::memcpy(&read, image->data(), sizeof read);
    if (read.header.size != sizeof read || read.header.revision != Block::revisionNumber) return eCalFile::wrong;
    block = read;
    return eCalFile::read;
}

template <class Block>
eCalFile ReadOrSetAside(std::string_view name, Block& block) {
    const std::string path = JoinPath(folder, name);
    const eCalFile result = ReadImage(path, block);
    if (result == eCalFile::wrong) SetAside(path);
    return result;
}

// What factors depend on.
std::string Board() {
    const tPlatformProfile& profile = PlatformProfile();
    return GetModelNumber() + " " + std::to_string(int(profile.sampleRate / 1e9)) + "G " +
           std::to_string(profile.digitalChannels) + "D";
}

template <class Block>
bool WriteImage(std::string_view name, Block& block) {
    std::ranges::fill(block.header.board, '\0');
    Board().copy(block.header.board, sizeof block.header.board - 1);
    return ReplaceWholeFile(JoinPath(folder, name), Image(block));
}

// The frame's file says whose they are, so it goes last: what a power cut interrupts is done at the next start.
bool MoveFiles(const std::string& from, const std::string& to) {
    for (const std::string_view name : {identityFile, factoryFile, frameFile}) {
        const std::string file = JoinPath(from, name);
        if (FileExists(file) && !MoveFile(file, JoinPath(to, name))) return false;
    }
    return true;
}

}  // namespace

bool BringCalFilesOfBoard() {
    const std::string place(folder);
    tFrameCal frame;
    eCalFile found = ReadImage(JoinPath(place, frameFile), frame);
    if (found == eCalFile::read) {
        std::string owner(frame.header.board, strnlen(frame.header.board, sizeof frame.header.board));
        if (owner.empty()) owner = GetFirstModelNumber();
        if (owner == Board() || owner == GetModelNumber()) return true;
        CreateFolder(JoinPath(place, owner));
        if (!MoveFiles(place, JoinPath(place, owner))) return false;
        found = eCalFile::missing;
    }
    for (const std::string& own : {Board(), GetModelNumber()})
        if (found == eCalFile::missing && FileExists(JoinPath(JoinPath(place, own), frameFile)))
            return MoveFiles(JoinPath(place, own), place);
    return true;
}

eCalFile ReadCalFile(tFrameCal& block) {
    return ReadOrSetAside(frameFile, block);
}
eCalFile ReadCalFile(tFactoryCal& block) {
    return ReadOrSetAside(factoryFile, block);
}
bool WriteCalFile(tFrameCal& block) {
    return WriteImage(frameFile, block);
}
bool WriteCalFile(tFactoryCal& block) {
    return WriteImage(factoryFile, block);
}

eCalFile tIdentityRecord::Load() {
    *this = {};
    const auto image = ReadWholeFile(JoinPath(folder, identityFile));
    if (image) {
        std::memcpy(static_cast<void*>(this), image->data(), std::min(image->size(), sizeof *this));
        return image->size() == sizeof *this ? eCalFile::read : eCalFile::wrong;
    }
    const eCalFile why = WhyNotRead();
    DebugPrintf("Serial Number file isn't loaded, defaulting to 0\r\n");
    SetText(instrumentSerial, "0");
    SetText(boardSerial, "0");
    if (why == eCalFile::missing) Save();
    return why;
}

bool tIdentityRecord::Save() const {
    static_assert(sizeof *this == 76);
    return WriteWholeFile(JoinPath(folder, identityFile), Image(*this));
}

}  // namespace orvista
