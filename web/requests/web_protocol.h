#pragma once

// What the instrument's pages and the core say to each other, on the socket "web.sock" in the instrument's root: one
// packet a record, least significant byte first. A request follows the text that it needs; an answer comes before its
// own text, and before the file of a save. This header is all that a peer needs.

#include <cstdint>

namespace orvista::web {

enum class eRequest : std::uint16_t {
    scopeInfo = 1,
    lanInfo = 2,
    identify = 3,  // 0 or 1: off or on, without an answer; 2: the state
    image = 4,
    calibrationReport = 6,
    modifyConfiguration = 7,
    networkStatus = 8,
    checkPassword = 9,
    checkSave = 10,
    save = 11,
    choices = 12,
    recall = 13,
    restartRemotePanel = 14,  // without an answer
    isLanConfigured = 15,
    resetLan = 16,
    // Of the key or knob with this token, by lines: the letters that stand for it on a keyboard, what it turns has now,
    // and its help. Fails behind the last one.
    panelHelp = 17,
};

// Of saves and recalls.
enum class eResult : std::uint32_t {
    ok = 0,
    fatal = 1,
    formatNotAllowed = 2,
    noLister = 3,
    kivFormatNotAllowed = 4,
    noReference = 5,
    noMask = 6,
    noAcquisition = 7,
    noSource = 13,
    noData = 15,
    sourceIsOff = 16,
};

#pragma pack(push, 1)
struct tMessage {
    std::uint16_t request = 0;  // 0 in an answer
    std::uint32_t first = 0;    // in an answer the result, 0 for success
    std::uint32_t second = 0;
};
struct tText {
    char text[1024] = {};  // ends with a zero
};
struct tFilePart {
    std::uint16_t length = 0;  // 0: the file ends here
    char data[1022] = {};
};
#pragma pack(pop)
static_assert(sizeof(tMessage) == 10 && sizeof(tText) == 1024 && sizeof(tFilePart) == 1024);

}  // namespace orvista::web
