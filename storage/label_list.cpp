/*
 * Keeps the list of label names that the user can pick from, in memory and in a text file with one
 * name per line. In memory it runs from the name used longest ago to the latest, and a full list
 * loses its first. File contents pass through LabelsOf before they count, both at the start and in
 * Replace. Two locks share the work: mLock guards the names, and mWriting lets one writer at a
 * time at the file. Where both are held, mWriting is taken first.
 */
#include "storage/label_list.h"

#include <algorithm>

#include "runtime/action_turn.h"
#include "runtime/error_log.h"
#include "runtime/file_system.h"
#include "runtime/path_names.h"
#include "runtime/services.h"
#include "runtime/text_utilities.h"
#include "settings/label_characters.h"

namespace orvista {
namespace {

constexpr const char* commonNames[] = {
    "1MHZ",  "1KHZ",  "A0",    "AD0",    "ALE",   "AS_", "ACK",    "ADDR0",  "B0",    "BASE", "BHE_",  "BIT0",  "BLE_",
    "CAS_",  "CE_",   "CLR",   "CNT",    "CP",    "CS_", "CTL",    "CLK",    "CLOCK", "CONT", "D0",    "DS_",   "DT/R_",
    "DATA0", "DTACK", "EN_",   "ENABLE", "HALT",  "IO",  "IRQ",    "IN",     "INT",   "L",    "LATCH", "LOAD",  "MCLR_",
    "MOSI",  "MISO",  "NMI",   "OE_",    "OUT",   "PC",  "PIN___", "PULSE",  "PWM1",  "Q0",   "Q_",    "R/W_",  "RA0",
    "RAS_",  "RB0",   "RC0",   "RD0",    "RDY",   "RD_", "RE_",    "REQ",    "RST",   "RX",   "R_/W",  "READY", "RESET",
    "STB",   "SEND",  "SHIFT", "STROBE", "T0CKI", "TX",  "U__:__", "U__P__", "WE_",   "WR_",
};
// The defaults fill the list completely, so the first name with a new stem pushes out "1MHZ".
static_assert(std::size(commonNames) == cLabelMgr::capacity);

std::string Path() {
    return std::string(configFolder) + "labelList.txt";
}

// "DATA" of "DATA7".
std::string_view StemOf(std::string_view label) {
    const std::size_t digit = label.find_first_of("0123456789");
    // A digit in front doesn't end the stem, or "1MHZ" would have none; it stays whole.
    if (digit != 0 && digit != label.npos) label = label.substr(0, digit);
    return label.substr(0, label.find_last_not_of(' ') + 1);
}

// Nothing for a file that holds anything but lines of text.
std::optional<std::vector<std::string>> LabelsOf(std::string_view file) {
    constexpr std::size_t longestFile = 1 << 16;
    const auto isText = [](char c) { return c == '\n' || c == '\r' || (c >= ' ' && c <= '~'); };
    if (file.size() > longestFile || !std::ranges::all_of(file, isText)) return {};
    std::vector<std::string> labels;
    for (std::string& line : SplitSkipEmpty(file, "\r\n")) {
        cLabelMgr::CheckLabel(line);
        // Compared after CheckLabel has cleaned the line, so "clk" and "CLK" count as one name,
        // and lines left blank are dropped.
        if (line.find_first_not_of(' ') == line.npos || std::ranges::find(labels, line) != labels.end()) continue;
        labels.push_back(std::move(line));
        if (labels.size() == cLabelMgr::capacity) break;
    }
    if (labels.empty()) return {};
    return labels;
}

const cServiceEntry service({.place = eService::panel, .name = "label list", .start = [](std::string&) {
                                 LabelMgr().Init();
                                 return true;
                             }});

}  // namespace

bool cLabelMgr::CheckLabel(std::string& label) {
    std::string checked;
    for (char c : label) {
        if (c >= 'a' && c <= 'z') c = static_cast<char>(c - 'a' + 'A');
        if (c && std::string_view(ctrl::labelCharacters).find(c) != std::string_view::npos) checked += c;
    }
    // Tells of dropped characters or a cut, but not of small letters made capital.
    const bool isChanged = checked.size() != label.size() || checked.size() > ctrl::labelLength;
    label = checked.substr(0, ctrl::labelLength);
    return isChanged;
}

void cLabelMgr::Init() {
    const auto file = ReadWholeFile(Path());
    if (auto labels = file ? LabelsOf(*file) : std::nullopt) {
        const std::scoped_lock lock(mLock);
        mLabels = std::move(*labels);
        return;
    }
    // A missing file is normal and gets the defaults without a note. One that can't be read also
    // leads to the defaults, but stays untouched on the disk; one with bad content is set aside
    // before a new one is written.
    const bool isUnread = !file && LastFileError() != eFileError::notFound;  // it may be all right
    if (file) SetAside(Path());
    if (file || isUnread) NoteStartupProblem(eStartupProblem::defaultLabelsLoaded);
    const std::scoped_lock lock(mLock);
    mLabels.assign(std::begin(commonNames), std::end(commonNames));
    if (!isUnread) Save(Lines(mLabels));
}

void cLabelMgr::AddLabel(std::string label) {
    CheckLabel(label);
    if (label.find_first_not_of(' ') == label.npos) return;
    {
        const std::scoped_lock lock(mLock);
        auto known = std::ranges::find(mLabels, label);
        // An exact match goes first. Otherwise a name with the same stem stands for the label:
        // "DATA7" moves "DATA0" to the end and isn't added itself.
        if (known == mLabels.end())
            known =
                std::ranges::find_if(mLabels, [&](const std::string& each) { return StemOf(each) == StemOf(label); });
        if (known != mLabels.end()) {
            std::rotate(known, known + 1, mLabels.end());
        } else {
            if (mLabels.size() == capacity) mLabels.erase(mLabels.begin());
            mLabels.push_back(std::move(label));
        }
    }
    const Os::cLetOthersAct others;
    // mLock is free again here, since File takes it. The text is made only under mWriting, so with
    // several callers the last to write has the newest list.
    const std::scoped_lock one(mWriting);
    Save(File());
}

bool cLabelMgr::ResetToDefaults() {
    return Take({std::begin(commonNames), std::end(commonNames)});
}

bool cLabelMgr::Replace(std::string_view file) {
    auto labels = LabelsOf(file);
    return labels && Take(std::move(*labels));
}

bool cLabelMgr::Take(std::vector<std::string> labels) {
    const Os::cLetOthersAct others;
    const std::scoped_lock one(mWriting);
    // The file comes first: if it can't be written, the names in memory stay as they were.
    if (!Save(Lines(labels))) return false;
    const std::scoped_lock lock(mLock);
    mLabels = std::move(labels);
    return true;
}

std::string cLabelMgr::File() const {
    const std::scoped_lock lock(mLock);
    return Lines(mLabels);
}

std::string cLabelMgr::Lines(const std::vector<std::string>& labels) {
    std::string lines;
    for (const std::string& label : labels) lines += label + "\n";
    return lines;
}

bool cLabelMgr::Save(const std::string& lines) {
    return ReplaceWholeFile(Path(), lines);
}

std::vector<std::string> cLabelMgr::Sorted() const {
    const std::scoped_lock lock(mLock);
    // Sorts a copy, because the order of mLabels decides which name goes next.
    std::vector<std::string> labels = mLabels;
    std::ranges::sort(labels);
    return labels;
}

cLabelMgr& LabelMgr() {
    static cLabelMgr labels;
    return labels;
}

}  // namespace orvista
