#include "runtime/secure_store.h"

#include <algorithm>
#include <mutex>
#include <pugixml.hpp>
#include <random>
#include <sstream>

#include "runtime/action_turn.h"
#include "runtime/error_log.h"
#include "runtime/file_system.h"
#include "runtime/platform_profile.h"
#include "runtime/sealed_text.h"
#include "runtime/version_info.h"

namespace orvista {

namespace {

constexpr std::string_view storeFile = "\\Secure\\orvista\\store.xml";
constexpr const char* manufacturer = "Corvane";

struct tStore {
    std::mutex writing;  // one change after the other; taken first
    std::mutex lock;     // guards the texts
    cXmlDatabase texts{"orvista"};
    bool isUnread = false;  // it is there, but nobody knows what it says
};

tStore& Store() {
    static tStore store;
    return store;
}

std::string OrUnset(std::string text) {
    return text.empty() ? "Unset" : text;
}

std::string ModelOf(const tPlatformProfile& profile) {
    const char* series = profile.platform == ePlatform::tarnik ? "T" : profile.platform == ePlatform::brask ? "V" : "Q";
    return series + std::to_string(profile.bandwidthMHz) + "-" + std::to_string(profile.analogChannels);
}

std::string NewSerialNumber() {
    std::random_device random;
    return "OR" + std::to_string(10000000 + random() % 90000000);
}

// The texts name the board that is there. True when they have changed. Another one's serial number waits for its
// return.
bool NameBoard(cXmlDatabase& texts) {
    const std::string model = ModelOf(PlatformProfile()), before = texts.Get("modelNumber");
    const auto keptFor = [](std::string board) {
        std::ranges::replace(board, '-', '_');
        return "serialNumber_" + board;
    };
    const std::string serial = texts.Get("serialNumber");
    if (before == model && !serial.empty()) return false;
    if (!before.empty() && before != model) {
        texts.Set(keptFor(before), serial);
        texts.Set("serialNumber", texts.Get(keptFor(model)));
        if (texts.Get("firstModelNumber").empty()) texts.Set("firstModelNumber", before);
    }
    texts.Set("modelNumber", model);
    if (texts.Get("serialNumber").empty()) texts.Set("serialNumber", NewSerialNumber());
    return true;
}

}  // namespace

bool cXmlDatabase::Load(std::string_view document) {
    mTexts.clear();
    pugi::xml_document xml;
    if (!xml.load_buffer(document.data(), document.size())) return false;
    for (const pugi::xml_node& entry : xml.child(mRootName.c_str()).children()) {
        const bool isNew = std::ranges::find(mTexts, entry.name(), &tText::first) == mTexts.end();
        if (entry.type() == pugi::node_element && isNew) mTexts.emplace_back(entry.name(), entry.text().get());
    }
    return !mTexts.empty();
}

std::string cXmlDatabase::Document() const {
    pugi::xml_document xml;
    pugi::xml_node root = xml.append_child(mRootName.c_str());
    for (const auto& [name, text] : mTexts) root.append_child(name.c_str()).text().set(text.c_str());
    std::ostringstream document;
    xml.save(document);
    return document.str();
}

std::string cXmlDatabase::Get(std::string_view name) const {
    const auto found = std::ranges::find(mTexts, name, &tText::first);
    return found == mTexts.end() ? std::string() : found->second;
}

bool cXmlDatabase::Set(std::string_view name, std::string_view text) {
    const auto isLetter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); };
    const auto isNameCharacter = [&](char c) { return isLetter(c) || (c >= '0' && c <= '9') || c == '_'; };
    if (name.empty() || !isLetter(name.front()) || !std::all_of(name.begin(), name.end(), isNameCharacter))
        return false;
    const auto found = std::ranges::find(mTexts, name, &tText::first);
    if (found != mTexts.end())
        found->second = text;
    else
        mTexts.emplace_back(name, text);
    return true;
}

void OpenSecureStore() {
    const std::optional<std::string> document = ReadWholeFile(storeFile);
    const std::scoped_lock lock(Store().lock);
    cXmlDatabase& texts = Store().texts;
    const bool isThere = document || LastFileError() != eFileError::notFound;
    const bool isRead = texts.Load(document.value_or(""));
    // What is damaged may still tell somebody who this was. What can't be read now may be read next time.
    Store().isUnread = isThere && !isRead && (!document || !SetAside(storeFile));
    if (isThere && !isRead) NoteStartupProblem(eStartupProblem::identityInvalid);
    if (Store().isUnread) return texts.Set("modelNumber", ModelOf(PlatformProfile())), void();
    if (NameBoard(texts)) WriteWholeFile(storeFile, texts.Document());
}

std::string ReadSecureValue(std::string_view name) {
    const std::scoped_lock lock(Store().lock);
    return Store().texts.Get(name);
}

bool WriteSecureValue(std::string_view name, std::string_view text) {
    const Os::cLetOthersAct others;
    const std::scoped_lock one(Store().writing);
    cXmlDatabase changed = Store().texts;
    if (Store().isUnread || !changed.Set(name, text) || !WriteWholeFile(storeFile, changed.Document())) return false;
    const std::scoped_lock lock(Store().lock);
    Store().texts = std::move(changed);
    return true;
}

std::string ReadSecret(std::string_view name) {
    const std::string stored = ReadSecureValue(name);
    if (IsSealed(stored)) return OpenSealed(stored, name).value_or("");
    if (!stored.empty()) WriteSecret(name, stored);  // an older instrument left it as it was
    return stored;
}
bool WriteSecret(std::string_view name, std::string_view text) {
    if (text.empty()) return WriteSecureValue(name, text);
    const std::optional<std::string> sealed = SealText(text, name);
    return sealed && WriteSecureValue(name, *sealed);
}

std::string GetModelNumber() {
    return OrUnset(ReadSecureValue("modelNumber"));
}
std::string GetFirstModelNumber() {
    const std::string first = ReadSecureValue("firstModelNumber");
    return first.empty() ? GetModelNumber() : first;
}
std::string GetSerialNumber() {
    return OrUnset(ReadSecureValue("serialNumber"));
}
bool IsInstrumentSealed() {
    const std::scoped_lock lock(Store().lock);
    return Store().isUnread || Store().texts.Get("instrumentSealed") == "true";
}

std::string BuildIdentityString() {
    return std::string(manufacturer) + "," + GetModelNumber() + "," + GetSerialNumber() + "," + GetSoftwareVersion();
}

}  // namespace orvista
