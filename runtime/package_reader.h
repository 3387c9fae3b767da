#pragma once

// Reads software packages, files with the extension "jzp": a description, and the content in packed form. Packages
// come from outside; a broken one is refused, whatever it holds. The install service unpacks updates itself; this is
// for who wants to look into one.

#include <cstdint>
#include <cstdio>
#include <functional>
#include <span>
#include <string>
#include <string_view>

namespace orvista {

// Takes the content while it is unpacked. False from either ends that.
class cPackageSink {
public:
    virtual ~cPackageSink() = default;
    virtual bool Begin(std::uint32_t length) = 0;  // of the whole content; it may turn out to be damaged later
    virtual bool Write(std::uint32_t offset, std::span<const std::uint8_t> bytes) = 0;
};

enum class ePackageEnd : std::uint8_t {
    unpacked,
    unreadable,  // there is no such file
    foreign,     // no package
    damaged,
    refused,  // by the sink
};
using tPackageProgress = std::function<void(int percent)>;  // each value once, rising

std::string ReadPackageTitle(std::string_view path);  // its description; empty for what can't be read
ePackageEnd UnpackPackageStream(std::FILE* stream, cPackageSink& sink, const tPackageProgress& progress = {});

// Whether a CAB archive has a file of this name; case doesn't matter.
bool CabContainsFile(std::string_view cabPath, std::string_view fileName);
// A small text out of one; empty when it isn't there or can't be read.
std::string ReadCabFile(std::string_view cabPath, std::string_view fileName);

}  // namespace orvista
