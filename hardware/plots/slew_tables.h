#pragma once

// How bright the plotters draw steep parts of a trace.

#include <array>

#include "hardware/records/column_mapping.h"

namespace orvista {

class cSlewTables {
public:
    void Initialize();
    void Program(const cDvrAcqFactors& record, const tPlotXMap& samples);  // of one plot, after its map changed

private:
    enum class eTable : std::uint8_t { none, whole, half, halfDithered };
    void LoadTables(ePlotIndex plot, bool zoom, bool dither);

    std::array<eTable, 8> mLoaded{};
};

}  // namespace orvista
