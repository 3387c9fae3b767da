#pragma once

// Samples as text: a value each for remote answers, or a line of time and values for files. In the fixed form all
// entries are equally long, so that a block's length is known before its data.

#include <array>
#include <string>
#include <vector>

#include "analysis/core/waveform_readout.h"
#include "analysis/decode/packets.h"

namespace orvista {

// What stands where a record has no sample.
constexpr double noSampleValue = 9.9e37;

struct tAsciiForm {
    bool fixedWidth = true;
    bool withTimes = false;
    char separator = ',';    // between the values of a line
    char terminator = '\n';  // after each entry
    double timeOffset = 0;   // seconds, added to all times
};

class cAsciiFmtr {
public:
    cAsciiFmtr(const tDataReadout& record, const tAsciiForm& form);

    // With its terminator; 0 in the free form.
    std::size_t Width() const;
    // Appends the next samples, whole points where lines have times.
    void Write(std::span<const std::byte> samples, std::string& text);

private:
    void AppendTime(std::string& text);
    std::string ValueText(unsigned code) const;

    tDataReadout mRecord;
    tAsciiForm mForm;
    int mValuesPerEntry;
    std::int64_t mPoint = 0;
    std::vector<std::string> mTexts;  // of all codes, where there are few
};

// What is decoded of a bus: a line for each packet, with its time and text.
std::string ListPackets(const tPacketList& packets, const tAsciiForm& form);

}  // namespace orvista
