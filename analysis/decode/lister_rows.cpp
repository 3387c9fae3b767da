/*
 * Builds the rows of one bus and one segment from its packets. Add takes the packets of each line
 * in the order of time: it opens a row when none is open, lets Fill write the packet's text, notes
 * and errors into the cells, and closes the row at its last packet. Each line fills its own row,
 * so packets of both lines may come interleaved. Take comes last: it closes what the record's end
 * cut off and merges both lines into one list.
 */
#include "analysis/decode/lister_rows.h"

#include <algorithm>
#include <span>
#include <string_view>

#include "analysis/decode/packet_kinds.h"
#include "analysis/decode/packet_reader.h"

namespace orvista {
namespace {

using enum ePacketType;

// In the order of ePacketError; briefly when a row has several.
struct tErrorText {
    const char* full;
    const char* brief;
};
// Indexed by the value of the error, so a new error needs its entry at the same place. The Tx
// entries must directly follow their Rx ones, as Fill reaches them by adding the line's number.
constexpr tErrorText errorTexts[] = {
    {"CRC", "C"},
    {"Form", "Fo"},
    {"Frame", "Fr"},
    {"Rx Parity Error", "Rx Parity Error"},
    {"Tx Parity Error", "Tx Parity Error"},
    {"Unknown Rx Error", "Unknown Rx Error"},
    {"Unknown Tx Error", "Unknown Tx Error"},
    {"Parity", "Parity"},
    {"Checksum", "Check"},
    {"SYNC", "SYNC"},
    {"WUP", "WUP"},
    {"THM", "THM"},
    {"TFM", "TFM"},
    {"Manchester", "Manchester"},
    {"Word", "Word"},
    {"Gap", "Gap"},
    {"Too few samples", "Samples"},
};

// A packet behind which no stop comes.
bool EndsRow(ePacketType type, eSerialDecodeMode protocol) {
    switch (type) {
        case stop:
        case a429ParityError:
        case a429WordError:
        case i2sError:
        case linWakeUp:
            return true;
        // In other protocols the row stays open and takes the packets that follow.
        case syncError:
            return protocol == eSerialDecodeMode::m1553;
        case unknown:
            return protocol == eSerialDecodeMode::uart;
        default:
            return false;
    }
}

}  // namespace

// Prepares the empty row that Open copies, with one cell more than there are columns, as cell 0
// belongs to the mark. Bus 0 is named "Serial1". A protocol without columns has no cell for the
// name.
cListerRows::cListerRows(int bus, eSerialDecodeMode protocol, int segment)
    : mColumns(ListerColumns(protocol)), mHasLines(LinesOf(protocol) > 1) {
    mEmpty.segment = segment;
    mEmpty.bus = bus;
    mEmpty.protocol = protocol;
    mEmpty.cells.resize(static_cast<std::size_t>(mColumns.Count() + 1));
    if (mColumns.Count() >= listerBusName) mEmpty.cells[listerBusName] = "Serial" + std::to_string(bus + 1);
}

// A name that the protocol lacks leads to cell 0, which no reader gets to see, so callers needn't
// ask whether the column exists.
std::string& cListerRows::Cell(tLine& line, const char* column) const {
    return line.open.cells[static_cast<std::size_t>(mColumns.Find(column))];
}

void cListerRows::Open(tLine& line, const tPacket& packet) {
    line.open = mEmpty;
    // A packet's time is its end: one that ends at 5 ms and took 1 ms starts the row at 4 ms.
    line.open.start = packet.time - packet.duration;
    line.isOpen = true;
    line.errors.clear();
}

// Does nothing when no row is open. At the limit the row is dropped, and mIsFull remembers that
// for Take.
void cListerRows::Close(tLine& line) {
    if (line.isOpen && static_cast<int>(line.rows.size()) < mColumns.mostRows)
        line.rows.push_back(std::move(line.open));
    else if (line.isOpen)
        mIsFull = true;
    line.isOpen = false;
}

// Writes the cell anew each time, since a second error shortens the first: "CRC" becomes "C,Fo"
// once a form error joins it. The same error counts once, and sorting makes the text independent
// of the order of arrival.
void cListerRows::RaiseError(tLine& line, ePacketError error) {
    if (!std::ranges::count(line.errors, error)) line.errors.push_back(error);
    std::ranges::sort(line.errors);
    std::string text;
    for (const ePacketError one : line.errors) {
        const tErrorText& names = errorTexts[static_cast<std::size_t>(one)];
        text += (text.empty() ? "" : ",") + std::string(line.errors.size() == 1 ? names.full : names.brief);
    }
    Cell(line, "Errors") = text;
    mIsCoarse |= error == ePacketError::samples;
}

void cListerRows::Add(const tPacket& packet, int number) {
    tLine& line = mLines[static_cast<std::size_t>(number)];
    if (packet.type == idle) return Close(line);
    // A stop alone must not open a row that would have no fields.
    if (packet.type == stop && !line.isOpen) return;
    // The row before may have had no stop.
    if (packet.type == start) Close(line);
    if (!line.isOpen) Open(line, packet);
    if (packet.duration > 0) line.open.start = packet.time - packet.duration;  // an error may have opened the row
    line.open.end = packet.time;
    Fill(line, packet, number);
    if (EndsRow(packet.type, mEmpty.protocol)) Close(line);
}

void cListerRows::Fill(tLine& line, const tPacket& packet, int number) {
    const tPacketKind& kind = KindOf(packet.type);
    const auto add = [](std::string& cell, const std::string& text) { cell += (cell.empty() ? "" : " ") + text; };
    const std::string text = GetPacketText(packet, eFieldText::compact);
    if (packet.type == m1553Command || packet.type == m1553CommandParityError) {  // has two parts
        // "01 C/S: 423" puts 01 into the command's column and 423 into Data. An empty text gives
        // two empty parts, as npos + 1 wraps to 0.
        const std::size_t end = text.find(' ');
        add(Cell(line, kind.column), text.substr(0, end));
        add(Cell(line, "Data"), text.substr(text.rfind(' ') + 1));
    } else if (*kind.column) {
        add(mHasLines ? line.open.cells[static_cast<std::size_t>(listerBusName + 1 + number)] : Cell(line, kind.column),
            text);
    }
    // A note never replaces what the cell already has, so the first one stays.
    for (const auto& [column, note] : kind.notes)
        if (column && Cell(line, column).empty()) Cell(line, column) = note;
    if (mEmpty.protocol == eSerialDecodeMode::uart && (packet.type == unknown || packet.type == parityError)) {
        const ePacketError error = packet.type == unknown ? ePacketError::unknownRx : ePacketError::rxParity;
        RaiseError(line, static_cast<ePacketError>(static_cast<int>(error) + number));
    } else if (kind.error != ePacketError::none) {
        RaiseError(line, kind.error);
    }
}

// What the two lines of SPI sent at the same time is one row; those of UART have a row each.
tListerList cListerRows::Take() {
    for (tLine& line : mLines) {
        if (!line.isOpen) continue;
        // The record may have ended before the first field.
        const std::span fields = std::span(line.open.cells).subspan(listerBusName + 1);
        // One filled field is enough for a row that the record's end cut off.
        if (!std::ranges::all_of(fields, &std::string::empty)) Close(line);
    }
    const std::vector<tListerRow>&first = mLines[0].rows, &second = mLines[1].rows;
    tListerList list;
    list.isCoarse = mIsCoarse;
    list.rows.reserve(first.size() + second.size());
    std::ranges::merge(first, second, std::back_inserter(list.rows), {}, &tListerRow::start, &tListerRow::start);
    if (mEmpty.protocol == eSerialDecodeMode::spi) {
        std::vector<tListerRow> joined;
        for (tListerRow& row : list.rows) {
            // After the merge, rows with the same start are neighbours, so a look at the last one
            // suffices. Where both have text in a cell, that of the first line stays.
            if (joined.empty() || joined.back().start != row.start) {
                joined.push_back(std::move(row));
                continue;
            }
            tListerRow& other = joined.back();
            for (std::size_t i = listerBusName + 1; i < row.cells.size(); ++i)
                if (other.cells[i].empty()) other.cells[i] = std::move(row.cells[i]);
            other.end = std::max(other.end, row.end);
        }
        list.rows = std::move(joined);
    }
    // Where one line has no more room, the other one alone would tell less than the truth.
    list.Limit(mColumns.mostRows, mIsFull);
    return list;
}

}  // namespace orvista
