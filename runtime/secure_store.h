#pragma once

// What belongs to the instrument and not to its user: who it is, and what its maker has locked.
// Named texts in "\Secure\orvista\store.xml".

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace orvista {

// A flat table of named texts out of a small XML document.
class cXmlDatabase {
public:
    explicit cXmlDatabase(std::string rootName) : mRootName(std::move(rootName)) {}
    bool Load(std::string_view document);  // false when nothing was in it; of equal names the first holds
    std::string Document() const;
    std::string Get(std::string_view name) const;            // empty when missing
    bool Set(std::string_view name, std::string_view text);  // false for a name that no document can hold

private:
    using tText = std::pair<std::string, std::string>;
    std::string mRootName;
    std::vector<tText> mTexts;  // in the order in which they came
};

void OpenSecureStore();  // at the start; a new board gets its model and serial number
std::string ReadSecureValue(std::string_view name);
bool WriteSecureValue(std::string_view name, std::string_view text);  // and saves it

// Likewise, for passwords: the file holds them encrypted.
std::string ReadSecret(std::string_view name);
bool WriteSecret(std::string_view name, std::string_view text);

std::string GetModelNumber();       // of the board that is there
std::string GetFirstModelNumber();  // of the one that was there when the folder was new
std::string GetSerialNumber();      // "Unset" when missing
bool IsInstrumentSealed();
std::string BuildIdentityString();  // manufacturer, model, serial number and software version

}  // namespace orvista
