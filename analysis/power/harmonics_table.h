#pragma once

// The harmonics of a mains current beside the limits of their standard: a row for each. The signal path brings whole
// tables; screen, files and programs read them at any time.

#include <array>
#include <cstdint>
#include <memory>
#include <string>

#include "analysis/decode/list_selection.h"
#include "runtime/os_sync.h"

namespace orvista {

enum class eHarmonicStatus { pass, fail, marginal, error, noLimit, untested, clipped };
const char* NameOf(eHarmonicStatus status);

struct tHarmonic {
    double value = 0;  // effective amperes
    double limit = 0;
    double margin = 0;  // percent of the limit
    eHarmonicStatus status = eHarmonicStatus::untested;
};

struct tHarmonicsTable {
    static constexpr int harmonics = 40, columns = 5;

    std::array<tHarmonic, harmonics> rows{};
    eHarmonicStatus overall = eHarmonicStatus::untested;
    std::uint64_t tested = 0, failed = 0;  // since the last reset
    double distortion = 0;                 // percent of the fundamental
    bool isClipped = false;                // the current had more than was seen: nothing passes
    double powerFactor = 0;
    double scale = 1;  // amperes at the top of a chart

    // Columns and rows count from 1.
    static const char* Title(int column);
    std::string Cell(int column, int row) const;
    std::string Text() const;  // as files and programs get it
};

class cListerPwrResults {
public:
    void SetTable(const tHarmonicsTable& table);
    std::shared_ptr<const tHarmonicsTable> Table() const;  // never null

    tListSelection Selection() const;
    void SetSelectedRow(int row);
    void MoveSelection(int rows);

private:
    mutable Os::cLock mLock{"ListerPwrResultsLock"};
    std::shared_ptr<const tHarmonicsTable> mTable = std::make_shared<const tHarmonicsTable>();
    tListSelection mSelection{1, 1};
};
cListerPwrResults& ListerPwrResults();

}  // namespace orvista
