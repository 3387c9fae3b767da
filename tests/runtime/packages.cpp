#include "runtime/package_reader.h"

#include <doctest/doctest.h>

#include <algorithm>
#include <vector>

#include "runtime/file_system.h"

using namespace orvista;

namespace {

struct tSink : cPackageSink {
    std::string content;
    bool hasBegun = false;

    bool Begin(std::uint32_t) override { return hasBegun = true; }
    bool Write(std::uint32_t offset, std::span<const std::uint8_t> bytes) override {
        CHECK(offset == content.size());
        content.append(bytes.begin(), bytes.end());
        return true;
    }
};

// Writes a package with these widths.
struct tPacker {
    int offsetBits = 8, lengthBits = 4, shortest = 2;
    std::string bits{};

    void Add(std::uint32_t value, int count) {
        while (count-- > 0) bits += value >> count & 1 ? '1' : '0';
    }
    tPacker& Byte(char byte) {
        Add(1, 1);
        Add(static_cast<std::uint8_t>(byte), 8);
        return *this;
    }
    tPacker& Repeat(int offset, int length) {
        Add(0, 1);
        Add(offset, offsetBits);
        Add(length - shortest, lengthBits);
        return *this;
    }
    tPacker& Pack(const std::string& text) {
        const std::size_t window = std::size_t{1} << offsetBits, longest = (1u << lengthBits) - 1 + shortest;
        for (std::size_t at = 0; at < text.size();) {
            const std::size_t start = at > window ? at - window : 0;
            std::size_t best = 0, bestLength = 0;
            for (std::size_t from = start; from < at; ++from) {
                std::size_t length = 0;
                while (length < longest && at + length < text.size() && text[from + length] == text[at + length])
                    ++length;
                if (length > bestLength) best = from, bestLength = length;
            }
            if (bestLength >= std::size_t(shortest)) {
                Repeat(int(best - start), int(bestLength));
                at += bestLength;
            } else {
                Byte(text[at++]);
            }
        }
        return *this;
    }
    std::string Package(std::uint32_t contentLength) const {
        std::string data;
        for (std::size_t i = 0; i < bits.size(); i += 8)
            data += static_cast<char>(std::stoi((bits.substr(i, 8) + "0000000").substr(0, 8), nullptr, 2));
        std::string header(156, '\0');
        header.replace(0, 5, "Title");
        const auto number = [&](int place, std::uint32_t value) {
            for (int i = 0; i < 4; ++i) header[place + i] = static_cast<char>(value >> (24 - 8 * i));
        };
        number(128, static_cast<std::uint32_t>(header.size() + data.size()));
        number(136, contentLength);
        header.replace(144, 7, "RUMBZIP");
        header[152] = static_cast<char>(offsetBits);
        header[153] = static_cast<char>(lengthBits << 4 | shortest);
        return header + data;
    }
};

ePackageEnd Unpack(std::string package, tSink& sink, const tPackageProgress& progress = {}) {
    const tFile stream(fmemopen(package.data(), package.size(), "rb"));
    return UnpackPackageStream(stream.get(), sink, progress);
}

}  // namespace

TEST_CASE("Packages are unpacked, whatever their window") {
    std::string text;
    for (int i = 0; text.size() < 20000; ++i) text += std::to_string(i * i % 977) + std::string(i % 40, ' ');
    for (const int offsetBits : {1, 6, 10}) {
        CAPTURE(offsetBits);
        tSink sink;
        std::vector<int> percents;
        const std::string package = tPacker{.offsetBits = offsetBits}.Pack(text).Package(text.size());
        CHECK(Unpack(package, sink, [&](int percent) { percents.push_back(percent); }) == ePackageEnd::unpacked);
        CHECK(sink.content == text);
        CHECK(percents.back() == 100);
        CHECK(std::is_sorted(percents.begin(), percents.end(), std::less_equal<>()));
    }
}

TEST_CASE("Broken packages are refused") {
    const std::string good = tPacker().Byte('a').Repeat(0, 9).Package(10);
    const auto with = [&](int place, char value) {
        std::string package = good;
        package[place] = value;
        return package;
    };
    using enum ePackageEnd;
    const struct {
        const char* fault;
        std::string package;
        ePackageEnd end;
        std::string content = "";
    } cases[] = {
        {"none", good, unpacked, "aaaaaaaaaa"},
        {"nothing in it", tPacker().Package(0), unpacked},
        {"half a header", good.substr(0, 150), foreign},
        {"other magic", with(151, 'X'), foreign},
        {"a window of 2^255 bytes", with(152, '\xff'), damaged},
        {"content of 4 GB", with(136, '\xff'), damaged},
        {"repeats what comes later", tPacker().Byte('a').Repeat(1, 2).Package(3), damaged},
        {"repeats before the first byte", tPacker().Repeat(0, 2).Package(2), damaged},
        {"more content than it says", tPacker().Byte('a').Repeat(0, 9).Package(9), damaged},
        {"less content than it says", tPacker().Byte('a').Repeat(0, 9).Package(20), damaged},
        {"cut off", good.substr(0, good.size() - 1), damaged},
    };
    for (const auto& each : cases) {
        CAPTURE(std::string(each.fault));
        tSink sink;
        CHECK(Unpack(each.package, sink) == each.end);
        CHECK(sink.content == each.content);
    }
}
