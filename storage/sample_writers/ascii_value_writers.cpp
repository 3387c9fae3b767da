#include "storage/sample_writers/ascii_value_writers.h"

#include <charconv>
#include <cstring>

#include "analysis/decode/packet_kinds.h"
#include "runtime/text_utilities.h"

namespace orvista {
namespace {

constexpr std::size_t timeWidth = 19, voltsWidth = 13, levelsWidth = 3, busWidth = 6;

void AppendPadded(std::string_view number, std::size_t width, std::string& text) {
    if (number.size() < width) text.append(width - number.size(), ' ');
    text += number;
}

void AppendNumber(double value, std::chars_format format, int digits, std::size_t width, std::string& text) {
    char number[40];
    const auto [end, error] = std::to_chars(std::begin(number), std::end(number), value, format, digits);
    AppendPadded({number, end}, width, text);
}

void AppendTimeText(double time, const tAsciiForm& form, std::string& text) {
    time += form.timeOffset;
    if (form.fixedWidth) {
        AppendNumber(time, std::chars_format::scientific, 12, timeWidth, text);
    } else {
        AppendNumber(time, std::chars_format::general, 12, 0, text);
    }
    text += form.separator;
}

std::string BusText(unsigned value, bool fixedWidth) {
    char text[8];
    std::snprintf(text, sizeof text, fixedWidth ? "0x%04x" : "0x%x", value & 0xFFFF);
    return text;
}

}  // namespace

cAsciiFmtr::cAsciiFmtr(const tDataReadout& record, const tAsciiForm& form)
    : mRecord(record), mForm(form), mValuesPerEntry(form.withTimes ? record.valuesPerPoint : 1) {
    if (BytesPerValue(record.format) > 1) return;
    for (unsigned code = 0; code < 256; ++code) mTexts.push_back(ValueText(code));
}

std::size_t cAsciiFmtr::Width() const {
    if (!mForm.fixedWidth) return 0;
    const std::size_t value = mRecord.format == eReadoutFormat::levels8    ? levelsWidth
                              : mRecord.format == eReadoutFormat::levels16 ? busWidth
                                                                           : voltsWidth;
    return (mForm.withTimes ? timeWidth + 1 : 0) + static_cast<std::size_t>(mValuesPerEntry) * (value + 1);
}

std::string cAsciiFmtr::ValueText(unsigned code) const {
    if (mRecord.format == eReadoutFormat::levels16) return BusText(code, mForm.fixedWidth);
    std::string text;
    if (mRecord.format == eReadoutFormat::levels8) {
        AppendPadded(std::to_string(code), mForm.fixedWidth ? levelsWidth : 0, text);
        return text;
    }
    const double value = code == 0 ? noSampleValue : mRecord.Value(static_cast<int>(code));
    if (mForm.fixedWidth) {
        AppendNumber(value, std::chars_format::scientific, 5, voltsWidth, text);
    } else {
        AppendNumber(value, std::chars_format::general, 6, 0, text);
    }
    return text;
}

void cAsciiFmtr::AppendTime(std::string& text) {
    const double time = static_cast<double>(mPoint++) * mRecord.xIncrement + mRecord.xOrigin;
    AppendTimeText(time, mForm, text);
}

void cAsciiFmtr::Write(std::span<const std::byte> samples, std::string& text) {
    const std::size_t bytes = BytesPerValue(mRecord.format);
    int valuesToCome = 0;
    for (std::size_t i = 0; i + bytes <= samples.size(); i += bytes) {
        if (valuesToCome == 0) {
            valuesToCome = mValuesPerEntry;
            if (mForm.withTimes) AppendTime(text);
        }
        std::uint16_t code = 0;
        std::memcpy(&code, &samples[i], bytes);
        text += mTexts.empty() ? ValueText(code) : mTexts[code];
        text += --valuesToCome > 0 ? mForm.separator : mForm.terminator;
    }
}

std::string ListPackets(const tPacketList& packets, const tAsciiForm& form) {
    constexpr std::size_t packetWidth = 23;
    std::string text;
    for (const tPacket& packet : packets) {
        AppendTimeText(packet.time, form, text);
        if (form.fixedWidth)
            AppendPadded(GetPacketText(packet).substr(0, packetWidth), packetWidth, text);
        else
            text += QuoteField(GetPacketText(packet), form.separator);
        text += form.terminator;
    }
    return text;
}

}  // namespace orvista
