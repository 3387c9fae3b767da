#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace orvista::converter {

// The XML form of a setup, as the instrument reads it.
class cSetupDocument {
public:
    void Add(const char* type, std::string_view name, std::string_view value);
    // Each value at its position; those that are missing keep what they are.
    void AddList(const char* type, std::string_view name, const std::vector<std::optional<std::string>>& values);
    std::string Text() const;

private:
    void Open(const char* type, std::string_view name);

    std::string mControls;
};

// The file is replaced as a whole, or stays as it was.
bool WriteWholeFile(const std::string& path, std::string_view content);

}  // namespace orvista::converter
