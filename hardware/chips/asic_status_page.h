#pragma once

// Status pages of the ASICs for service: tables with a column of cells for the master and one for the slave.

#include <string>
#include <string_view>

#include "registers/registers.h"

namespace orvista {

// Text line by line.
class cStatusLines {
public:
    __attribute__((format(printf, 2, 3))) void Add(const char* format, ...);
    const std::string& Text() const { return mText; }

private:
    std::string mText;
};

// As a web page of its own.
void WriteStatusFile(std::string_view path, std::string_view title, std::string_view page);

class cHoskarPrintStatus {
public:
    explicit cHoskarPrintStatus(std::string title) : mTitle(std::move(title)) {}

    void BeginTable(int columns);  // for one ASIC
    void AddHeaderRow(const std::string& text, bool repeatAsics = false);
    // Heads of columns, once for each ASIC.
    void AddTitles(std::initializer_list<const char*> titles);
    void AddCell(const std::string& text, int columns = 1);
    void FinishRow();
    void EndTable();
    const std::string& Text() const { return mText; }

private:
    void AddAsicRow();

    std::string mTitle, mText;
    int mSpan = 0, mColumn = 0;
};

}  // namespace orvista
