#pragma once

// The way out of the ASICs' memories: an engine streams a source's samples, or a piece of DDR memory, into the FPGA's
// FIFO, from where they are read. There is one FIFO, so there is one transfer at a time.

#include <cstddef>
#include <cstdint>
#include <mutex>
#include <span>

#include "controls/signal_sources.h"
#include "registers/registers.h"

namespace orvista {

// A transfer lasts as long as the object; other threads wait for theirs meanwhile.
class cMemoryTransfer {
public:
    struct tPlace {
        std::uint32_t address = 0;  // bytes
        bool ddr = false;           // else sample memory: there an address counts the source's own samples only
        int blockStep = 1;          // of DDR memory, only each n-th block of 64 bytes
        int lane = -1;              // of serial decoders: their entries, from the sample on that the address tells
    };
    cMemoryTransfer(eChanId source, tPlace place, std::size_t bytes);
    ~cMemoryTransfer();
    cMemoryTransfer(const cMemoryTransfer&) = delete;
    cMemoryTransfer& operator=(const cMemoryTransfer&) = delete;

    // The next bytes. All pieces but the last one have a multiple of 4. Gives how many came; the rest is zeros.
    std::size_t Read(std::span<std::byte> bytes);

private:
    void Write(reg::Asic which, std::uint32_t value);

    std::unique_lock<std::mutex> mLock;
    eChanId mSource;
    std::size_t mLeft;
};

}  // namespace orvista
