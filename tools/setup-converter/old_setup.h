#pragma once

// The older software's setup file: perhaps a header of text, then one block of at most 5120 bytes. All numbers have
// their most significant byte first.
//
//     120|scp|1.0| filler up to byte 120, then 10 bytes that don't matter
//     block:   size(2) kind(2) 28(2) 42(2) records; a byte of 25 or more ends them. All bytes add up to 0.
//     record:  group(1) control(1) length(2) value
//     or list: group(1) control(1) ?(2) count(2) size(2) count x { ?(2) value }

#include <istream>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "old_controls.h"

namespace orvista::converter {

class cOldSetup {
public:
    using tValues = std::vector<std::string>;  // texts, and all others as their bytes

    // Nothing when that is no old setup, or a damaged one.
    static std::optional<cOldSetup> Read(std::istream& file, const std::string& name);

    // Null when the setup doesn't have that control.
    const tValues* Find(int group, int control) const;
    // The first value's first byte, or -1.
    int FirstByte(int group, int control) const;

private:
    bool ReadRecords(std::string_view block);
    bool ReadRecord(class cBytes& bytes, int group);

    std::map<std::pair<int, int>, tValues> mValues;
};

}  // namespace orvista::converter
