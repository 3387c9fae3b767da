#pragma once

// The names that the label menu offers: those of the last 75 labels, or common signal names on a new instrument. They
// stand in "LabelList.txt", a name a line, the last used one last.

#include <mutex>
#include <string>
#include <string_view>
#include <vector>

namespace orvista {

class cLabelMgr {
public:
    static constexpr std::size_t capacity = 75;

    // What can be a label: small letters become capitals, other characters go, and so does what is too long. True when
    // something had to go.
    static bool CheckLabel(std::string& label);

    // From the file; without a sound one the built-in names come, and the file with them.
    void Init();
    // A name that differs from a known one by its number alone brings that one back to the front.
    void AddLabel(std::string label);
    bool ResetToDefaults();

    // In place of all names. False for what isn't such a list, which changes nothing, and when it can't be saved.
    bool Replace(std::string_view file);
    std::string File() const;

    std::vector<std::string> Sorted() const;

private:
    bool Take(std::vector<std::string> labels);
    static std::string Lines(const std::vector<std::string>& labels);
    static bool Save(const std::string& lines);

    std::mutex mWriting;               // one file after the other
    mutable std::mutex mLock;          // guards the names
    std::vector<std::string> mLabels;  // the last used one last
};

cLabelMgr& LabelMgr();

}  // namespace orvista
