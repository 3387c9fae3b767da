#include "storage/sample_writers/block_transmitters.h"

#include <bit>
#include <cstring>
#include <vector>

namespace orvista {
namespace {

static_assert(std::endian::native == std::endian::little);

std::size_t Values(const tDataReadout& record) {
    return static_cast<std::size_t>(record.points) * static_cast<std::size_t>(record.valuesPerPoint);
}

std::string_view AsText(std::span<const std::byte> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}
template <class T>
std::span<T> As(std::span<std::byte> bytes) {
    return {reinterpret_cast<T*>(bytes.data()), bytes.size() / sizeof(T)};
}

// Room for so many values, as wide as they are sent.
template <class T>
std::span<T> Room(std::string& text, std::size_t count) {
    text.resize(count * sizeof(T));
    return {reinterpret_cast<T*>(text.data()), count};
}

class cBlockXmtrBytes : public cBlockXmtr {
public:
    cBlockXmtrBytes(const tDataReadout& record, const tTransferForm& form)
        : cBlockXmtr(Values(record)),
          mIsWide(BytesPerValue(record.format) == 2),
          mFlip(form.isUnsigned || IsDigital(record.format) ? std::byte{0} : std::byte{0x80}),
          mShift(record.format == eReadoutFormat::codes16 ? 8 : 0) {}

    std::string_view Convert(std::span<std::byte> samples, std::string&) override {
        if (mIsWide) {
            const std::span<const std::uint16_t> words = As<std::uint16_t>(samples);
            for (std::size_t i = 0; i < words.size(); ++i) samples[i] = static_cast<std::byte>(words[i] >> mShift);
            samples = samples.first(words.size());
        }
        if (mFlip != std::byte{0})
            for (std::byte& code : samples) code ^= mFlip;
        return AsText(samples);
    }

private:
    const bool mIsWide;
    const std::byte mFlip;
    const int mShift;  // a bus's values lose their upper half, codes their lower one
};

std::uint16_t Swapped(std::uint16_t word) {
    return static_cast<std::uint16_t>(word << 8 | word >> 8);
}
void Widen(std::span<const std::byte> codes, int shift, std::uint16_t flip, std::span<std::uint16_t> words) {
    for (std::size_t i = 0; i < codes.size(); ++i)
        words[i] = static_cast<std::uint16_t>(std::to_integer<unsigned>(codes[i]) << shift ^ flip);
}
void Flip(std::span<std::uint16_t> words, std::uint16_t bits) {
    for (std::uint16_t& word : words) word ^= bits;
}
void SwapBytes(std::span<std::uint16_t> words) {
    for (std::uint16_t& word : words) word = Swapped(word);
}

class cBlockXmtrWords : public cBlockXmtr {
public:
    cBlockXmtrWords(const tDataReadout& record, const tTransferForm& form)
        : cBlockXmtr(2 * Values(record)),
          mIsWide(BytesPerValue(record.format) == 2),
          mShift(record.format == eReadoutFormat::codes8 ? 8 : 0),
          mSwap(form.mostSignificantFirst),
          mFlip(form.isUnsigned || IsDigital(record.format) ? 0 : 0x8000) {}

    std::string_view Convert(std::span<std::byte> samples, std::string& text) override {
        if (!mIsWide) {
            // One pass: the code goes straight to the byte where it will be sent.
            Widen(samples, mSwap ? 8 - mShift : mShift, mSwap ? Swapped(mFlip) : mFlip,
                  Room<std::uint16_t>(text, samples.size()));
            return text;
        }
        if (mFlip != 0) Flip(As<std::uint16_t>(samples), mFlip);
        if (mSwap) SwapBytes(As<std::uint16_t>(samples));
        return AsText(samples);
    }

private:
    const bool mIsWide;
    const int mShift;
    const bool mSwap;
    const std::uint16_t mFlip;
};

class cBlockXmtrBin : public cBlockXmtr {
public:
    explicit cBlockXmtrBin(const tDataReadout& record)
        : cBlockXmtr(Values(record) * (IsDigital(record.format) ? BytesPerValue(record.format) : sizeof(float))),
          mRecord(record) {
        const int codes = IsDigital(record.format) ? 0 : BytesPerValue(record.format) == 2 ? 65536 : 256;
        for (int code = 0; code < codes; ++code)
            mVolts.push_back(static_cast<float>(code == 0 ? noSampleValue : record.Value(code)));
    }

    std::string_view Convert(std::span<std::byte> samples, std::string& text) override {
        if (mVolts.empty()) return AsText(samples);
        if (BytesPerValue(mRecord.format) == 2) {
            Look(As<std::uint16_t>(samples), text);
        } else {
            Look(As<std::uint8_t>(samples), text);
        }
        return text;
    }

private:
    template <class T>
    void Look(std::span<T> codes, std::string& text) const {
        const std::span<float> reals = Room<float>(text, codes.size());
        for (std::size_t i = 0; i < codes.size(); ++i) reals[i] = mVolts[codes[i]];
    }

    const tDataReadout mRecord;
    std::vector<float> mVolts;  // of each code
};

// The last entry of an answer has no separator after it; a line of a file does.
class cBlockXmtrAscii : public cBlockXmtr {
public:
    cBlockXmtrAscii(const tDataReadout& record, const tAsciiForm& form)
        : cBlockXmtr(TotalOf(record, form)),
          mFormatter(record, form),
          mBytesPerPoint(record.BytesPerPoint()),
          mPointsToCome(record.points),
          mEndsOpen(!form.withTimes) {}

    std::string_view Convert(std::span<std::byte> samples, std::string& text) override {
        text.clear();
        mFormatter.Write(samples, text);
        mPointsToCome -= static_cast<int>(samples.size() / mBytesPerPoint);
        if (mEndsOpen && mPointsToCome <= 0 && !text.empty()) text.pop_back();
        return text;
    }

private:
    static std::size_t TotalOf(const tDataReadout& record, const tAsciiForm& form) {
        const std::size_t entries = form.withTimes ? static_cast<std::size_t>(record.points) : Values(record);
        const std::size_t width = cAsciiFmtr(record, form).Width();
        return width == 0 || entries == 0 ? 0 : entries * width - (form.withTimes ? 0 : 1);
    }

    cAsciiFmtr mFormatter;
    const std::size_t mBytesPerPoint;
    int mPointsToCome;
    const bool mEndsOpen;
};

}  // namespace

std::unique_ptr<cBlockXmtr> CreateBlockXmtr(const tDataReadout& record, const tTransferForm& form) {
    tAsciiForm ascii = form.ascii;
    ascii.withTimes = form.format == eTransferFormat::asciiXY;
    switch (form.format) {
        case eTransferFormat::bytes:
            return std::make_unique<cBlockXmtrBytes>(record, form);
        case eTransferFormat::words:
            return std::make_unique<cBlockXmtrWords>(record, form);
        case eTransferFormat::asciiY:
        case eTransferFormat::asciiXY:
            return std::make_unique<cBlockXmtrAscii>(record, ascii);
        case eTransferFormat::reals:
            return std::make_unique<cBlockXmtrBin>(record);
    }
    return nullptr;
}

}  // namespace orvista
