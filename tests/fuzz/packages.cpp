// Unpacks whatever the fuzzer thinks of as a software package.
//
//     cmake --preset fuzz && cmake --build --preset fuzz --target fuzz_packages
//     build/fuzz/bin/fuzz_packages -max_len=4000 <folder for the finds>
//
// Bytes 0 to 3 choose the lengths and widths of the header, the others are the packed data: an arbitrary header is
// nearly always refused at once.

#include <cstdlib>
#include <cstring>
#include <vector>

#include "runtime/file_system.h"
#include "runtime/package_reader.h"

using namespace orvista;

namespace {

void require(bool holds) {
    if (!holds) std::abort();
}

struct tSink : cPackageSink {
    std::uint32_t length = 0, written = 0;

    bool Begin(std::uint32_t contentLength) override {
        length = contentLength;
        return true;
    }
    bool Write(std::uint32_t offset, std::span<const std::uint8_t> bytes) override {
        require(offset == written);
        written += static_cast<std::uint32_t>(bytes.size());
        require(written <= length);
        return true;
    }
};

tFile Open(const std::vector<std::uint8_t>& bytes) {
    return tFile(fmemopen(const_cast<std::uint8_t*>(bytes.data()), bytes.size(), "rb"));
}

void Unpack(const std::vector<std::uint8_t>& package) {
    tSink sink;
    int reported = 0;
    const tFile stream = Open(package);
    const ePackageEnd end = unpackPackageStream(stream.get(), sink, [&](int percent) {
        require(percent > reported && percent <= 100);
        reported = percent;
    });
    require(end != ePackageEnd::unpacked || sink.written == sink.length);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size < 5) return 0;
    std::vector<std::uint8_t> bytes(data, data + size);
    Unpack(bytes);

    std::vector<std::uint8_t> package(156);
    const std::uint32_t length = 156 + static_cast<std::uint32_t>(size);
    for (int i = 0; i < 4; ++i) package[128 + i] = static_cast<std::uint8_t>(length >> (24 - 8 * i));
    package[138] = data[0];
    package[139] = data[1];
    std::memcpy(&package[144], "RUMBZIP", 8);
    package[152] = data[2] % 20;
    package[153] = data[3];
    package.insert(package.end(), data + 4, data + size);
    Unpack(package);
    return 0;
}
