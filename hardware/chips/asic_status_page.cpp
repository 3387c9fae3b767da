/*
 * Builds HTML tables as one growing string and writes finished pages to a file. A table is opened
 * with the columns of one ASIC, doubled when there is a slave, and then filled cell by cell; the
 * column counter decides where rows open and close. BeginTable has to come before the cells, and
 * EndTable completes a row that is still open.
 */
#include "hardware/chips/asic_status_page.h"

#include <cstdarg>
#include <cstdio>

#include "hardware/chips/asic_access.h"
#include "runtime/file_system.h"

namespace orvista {

// A line longer than 159 characters is cut, since the buffer also holds the closing zero.
void cStatusLines::Add(const char* format, ...) {
    char line[160];
    va_list values;
    va_start(values, format);
    std::vsnprintf(line, sizeof line, format, values);
    va_end(values);
    mText.append(line).append("\n");
}

void cHoskarPrintStatus::BeginTable(int columns) {
    mColumn = 0;
    mSpan = Hoskar().HasSlave() ? 2 * columns : columns;
    mText +=
        "<TABLE cellSpacing=2 cellPadding=2 rules=box border=1 frame=box><TBODY><TR><TH class=table_header1 colspan=" +
        std::to_string(mSpan) + ">" + mTitle + "</TR>\n";
    AddAsicRow();
}

void cHoskarPrintStatus::AddAsicRow() {
    const std::string span = std::to_string(Hoskar().HasSlave() ? mSpan / 2 : mSpan);
    mText += "<TR><TH class=table_header2 colspan=" + span + ">MASTER";
    if (Hoskar().HasSlave()) mText += "<TH class=table_header2 colspan=" + span + ">SLAVE";
    mText += "</TR>\n";
}

void cHoskarPrintStatus::AddHeaderRow(const std::string& text, bool repeatAsics) {
    FinishRow();
    mText += "<TR><TH class=table_header4 colspan = " + std::to_string(mSpan) + ">" + text + "</TR>\n";
    if (repeatAsics) AddAsicRow();
}

void cHoskarPrintStatus::AddTitles(std::initializer_list<const char*> titles) {
    mText += "<TR>";
    for (int asic = 0; asic < (Hoskar().HasSlave() ? 2 : 1); ++asic)
        for (const char* title : titles) mText += std::string("<TH class=table_header5>") + title;
    mText += "</TR>\n";
}

// Cells that come before BeginTable are dropped, which also keeps the modulo from dividing by
// zero. With a span of 4, cells of 1, 1 and 2 columns move the counter to 1, 2 and 0, and the 0
// closes the row. The widths in a row must add up to exactly the span, or the row isn't closed at
// its end.
void cHoskarPrintStatus::AddCell(const std::string& text, int columns) {
    if (mSpan == 0) return;
    if (mColumn == 0) mText += "<TR>";
    mText += (columns > 1 ? "<TD colspan = " + std::to_string(columns) + ">" : "<TD>") + "<PRE>" + text + "</PRE>";
    mColumn = (mColumn + columns) % mSpan;
    if (mColumn == 0) mText += "</TR>\n";
}

void cHoskarPrintStatus::FinishRow() {
    while (mColumn != 0) AddCell("");
}

void cHoskarPrintStatus::EndTable() {
    FinishRow();
    mText += "</TBODY></TABLE>\n";
}

void WriteStatusFile(std::string_view path, std::string_view title, std::string_view page) {
    std::string text = "<HTML><HEAD><TITLE>";
    text.append(title).append("</TITLE></HEAD><BODY>").append(page).append("</BODY></HTML>\n");
    WriteWholeFile(path, text);
}

}  // namespace orvista
