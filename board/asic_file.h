#pragma once

// The registers of one ASIC and where they stand in its window.

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "registers/registers.h"

namespace board {

// What an address in an ASIC's window means.
struct Spot {
    enum Kind { nothing, system, channel, link, memory, port } kind = nothing;
    reg::Asic id{};
    int unit = 0;            // channel block, or a mask of link ports
    std::uint32_t byte = 0;  // from the register's or memory's start
};
Spot Decode(std::uint32_t offset);

class AsicFile {
public:
    static constexpr std::size_t ddrWords = 1u << 25;

    AsicFile();
    void Clear();
    std::uint64_t& At(reg::Asic id, int unit);
    std::uint64_t At(reg::Asic id, int unit) const { return const_cast<AsicFile*>(this)->At(id, unit); }
    std::span<std::uint8_t> Memory(reg::Asic id);
    std::span<std::uint32_t> Ddr() { return {mDdr.get(), ddrWords}; }

private:
    struct Free {
        void operator()(std::uint32_t* words) const;
    };
    std::vector<std::uint64_t> mSystem;
    std::array<std::vector<std::uint64_t>, 5> mChannel;
    std::array<std::array<std::uint64_t, 13>, 2> mLink{};
    std::vector<std::vector<std::uint8_t>> mMemory;
    std::unique_ptr<std::uint32_t[], Free> mDdr;  // zeroed pages that cost nothing before they are written
};

}  // namespace board
