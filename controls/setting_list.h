// Settings as one text, for whoever sets many: "chan1Scale=0.1 chan1Coupling=ac digitalBitState[3]=on dispClear". The
// bracket is the place of a setting that has several.
#pragma once

#include <string>
#include <vector>

namespace orvista::ctrl {

// A text of the program itself. Make it a static object, so that the tests find it: they look up each word of all
// texts.
class cSettingText {
public:
    cSettingText(std::string text = "");
    cSettingText(const char* text) : cSettingText(std::string(text)) {}

    // Sets them one after the other, as Set() does. What a limit cuts off is no news for the user.
    void Set() const;

    // Names and values that don't exist, of all texts.
    static std::vector<std::string> UnknownWords();

private:
    std::string mText;
};

}  // namespace orvista::ctrl
