#pragma once

// The memory-pointer engines: one for each analog channel and one for each ASIC's digital path. A byte count starts a
// transfer of samples, of a measurement copy or of DDR memory, which the core takes from the FPGA's FIFO.

#include <functional>

#include "board/measurement_copy.h"

namespace board {

class MemoryPointer : public Device {
public:
    explicit MemoryPointer(Board& board);
    void Reset() override { mTransfer = {}; }

private:
    // Gives the transfer's bytes from an offset on. Offsets and lengths are multiples of four.
    using Source = std::function<void(std::size_t offset, std::span<std::uint8_t> bytes)>;

    struct Transfer {
        reg::Asic registers = reg::memptr_num_bytes;  // of the engine: its first one
        Place place;
        Source source;
        std::size_t bytes = 0;           // of memory, before the decimation
        std::size_t taken = 0;           // words that the core has read
        std::size_t take = 1, skip = 0;  // bytes; nothing is skipped with 0

        std::size_t Words() const { return (bytes * take / (take + skip) + 3) / 4; }
    };

    void Start(reg::Asic registers, Place place, std::size_t bytes);
    Source FindSource(reg::Asic registers, Place place);
    Source Samples(int channel, int asic, std::int64_t address);
    Source LogicSamples(int asic, std::int64_t address);
    Source SerialWords(int lane, std::int32_t first);
    Source Memory(int asic, std::size_t address, int spread);
    void Read(std::span<std::uint32_t> words);
    std::uint64_t BytesLeft(reg::Asic registers, Place place) const;

    Board& mBoard;
    Acquisition& mAcquisition;
    MeasurementCopies& mCopies;
    Transfer mTransfer;  // there is one FIFO
};

}  // namespace board
