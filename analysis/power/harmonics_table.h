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

enum class eHarmonicStatus { pass, fail, marginal, error, noLimit, untested };
const char* NameOf(eHarmonicStatus status);

struct tHarmonic {
    double value = 0;
    double limit = 0;
    double margin = 0;  // percent of the limit
    eHarmonicStatus status = eHarmonicStatus::untested;
};

struct tHarmonicsTable {
    static constexpr int harmonics = 40, columns = 5;

    std::array<tHarmonic, harmonics> rows;
    bool inPercent = false;  // of the fundamental; else effective amperes
    eHarmonicStatus overall = eHarmonicStatus::untested;
    std::uint64_t tested = 0, failed = 0;  // since the last reset
    double distortion = 0;                 // percent of the fundamental
    double powerFactor = 0;

    // Columns and rows count from 1.
    std::string Title(int column) const;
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
