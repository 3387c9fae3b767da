// Converts whatever the fuzzer thinks of as a setup of the older software.
//
//     cmake --preset fuzz && cmake --build --preset fuzz --target fuzz_old_setups
//     build/fuzz/bin/fuzz_old_setups -max_len=5120 <folder for the finds>
//
// The input is taken as a file, and as the records of a block whose header and sum are right: others are refused at
// once.

#include <cstdint>
#include <cstdlib>
#include <sstream>

#include "tools/setup-converter/conversion.h"

using namespace orvista::converter;

namespace {

void Convert(const std::string& bytes) {
    std::istringstream file(bytes);
    const auto setup = cOldSetup::Read(file, "setup");
    if (setup && !Convert(*setup).Text().ends_with("</setup>\r\n")) std::abort();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string bytes(reinterpret_cast<const char*>(data), size);
    Convert(bytes);
    const std::size_t whole = size + 9;
    std::string block{char(whole >> 8), char(whole), 0, 1, 0, 28, 0, 42};
    block += bytes;
    unsigned sum = 0;
    for (const char c : block) sum += static_cast<unsigned char>(c);
    Convert(block + char(-sum));
    return 0;
}
