#pragma once

// The reduced copies of a record that the core measures. The hardware writes them to memory when an acquisition is
// done; here their bytes are made when the first of them is read.

#include <memory>

#include "board/plot_geometry.h"

namespace board {

class MeasurementCopies : public Device {
public:
    explicit MeasurementCopies(Board& board);
    void Reset() override { mCopies.clear(); }

    // A copy's bytes from `address` on, in the DDR memory or in an ASIC's sample memory; null when no copy stands
    // there.
    struct Data {
        std::shared_ptr<const std::vector<std::uint8_t>> bytes;
        std::size_t offset;
    };
    Data Find(int asic, bool ddr, std::uint32_t address);

private:
    struct Copy {
        int asic, channel;  // 4: the digital path
        int plot;
        bool ddr;
        std::uint32_t address;
        int shift;  // blocks of 64 bytes stand 2^shift blocks apart
        int format;
        PlotGeometry geometry;
        std::shared_ptr<const FinishedRecord> record;
        std::shared_ptr<std::vector<std::uint8_t>> bytes;  // null until somebody reads

        std::size_t Size() const;
        void Make(std::vector<std::uint8_t>& bytes) const;
    };
    void Drop(int plot);
    std::shared_ptr<std::vector<std::uint8_t>> NewBytes();
    void Take(const std::shared_ptr<const FinishedRecord>& record, int plot);
    void Add(Copy copy, std::uint64_t location);

    Board& mBoard;
    std::vector<Copy> mCopies;
    std::vector<std::shared_ptr<std::vector<std::uint8_t>>> mUsed;  // memory of former copies: fresh one costs more
};

}  // namespace board
