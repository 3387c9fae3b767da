#include "analysis/decode/lister_rows.h"

#include <algorithm>
#include <span>
#include <string_view>

#include "analysis/decode/field_text.h"
#include "runtime/number_text.h"

namespace orvista {
namespace {

using enum ePacketType;

// In the order in which a row names them; briefly when it has several.
enum eListerError {
    crc,
    form,
    frame,
    rxParity,
    txParity,
    unknownRx,
    unknownTx,
    parity,
    checksum,
    sync,
    wup,
    thm,
    tfm,
    manchester,
    word,
    gap
};
struct tErrorText {
    const char* full;
    const char* brief;
};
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
};

bool IsRestart(ePacketType type) {
    return type >= i2cRestartRead && type <= i2cRestartWriteNoAck;
}

}  // namespace

cListerRows::cListerRows(int bus, eSerialDecodeMode protocol, int segment) : mColumns(ListerColumns(protocol)) {
    mEmpty.segment = segment;
    mEmpty.bus = bus;
    mEmpty.protocol = protocol;
    mEmpty.cells.resize(static_cast<std::size_t>(mColumns.Count() + 1));
    if (mColumns.Count() >= listerBusName) mEmpty.cells[listerBusName] = "Serial" + std::to_string(bus + 1);
}

std::string& cListerRows::Cell(tLine& line, const char* column) const {
    const auto found = std::ranges::find(mColumns.columns, std::string_view(column), &tListerColumn::name);
    return line.open.cells[static_cast<std::size_t>(found - mColumns.columns.begin()) + 1];
}

void cListerRows::Append(tLine& line, const char* column, const tPacket& packet) const {
    std::string& cell = Cell(line, column);
    if (!cell.empty()) cell += " ";
    cell += getPacketText(packet, eFieldText::compact);
}

void cListerRows::Open(tLine& line, const tPacket& packet) {
    line.open = mEmpty;
    line.open.start = line.open.end = packet.time;
    line.isOpen = true;
    line.errors.clear();
}

void cListerRows::Close(tLine& line) {
    if (line.isOpen && static_cast<int>(line.rows.size()) < mColumns.mostRows)
        line.rows.push_back(std::move(line.open));
    else if (line.isOpen)
        mIsFull = true;
    line.isOpen = false;
}

void cListerRows::RaiseError(tLine& line, int error) {
    if (!std::ranges::count(line.errors, error)) line.errors.push_back(error);
    std::ranges::sort(line.errors);
    std::string text;
    for (const int one : line.errors)
        text += (text.empty() ? "" : ",") +
                std::string(line.errors.size() == 1 ? errorTexts[one].full : errorTexts[one].brief);
    Cell(line, "Errors") = text;
}

void cListerRows::Add(const tPacket& packet, int number) {
    tLine& line = mLines[static_cast<std::size_t>(number)];
    if (packet.type == idle) return Close(line);
    if (packet.type == aliased || (packet.type == stop && !line.isOpen)) return;
    if (packet.type == start || IsRestart(packet.type)) {
        // A start without any field was the one before the repeated one.
        Close(line);
        Open(line, packet);
    } else if (!line.isOpen) {
        Open(line, packet);
    }
    line.open.end = packet.time;
    Fill(line, packet, number);
    const bool endsWord = packet.type == stop || packet.type == a429ParityError || packet.type == a429WordError ||
                          packet.type == i2sError;
    if (endsWord || (packet.type == unknown && mEmpty.protocol == eSerialDecodeMode::uart)) Close(line);
}

void cListerRows::Fill(tLine& line, const tPacket& packet, int number) {
    const auto raises = [&](int error) { RaiseError(line, error); };
    const auto acknowledge = [&](const char* what) {
        if (Cell(line, "Missing Ack").empty()) Cell(line, "Missing Ack") = what;
    };
    const char* character = number == 0 ? "Rx" : "Tx";
    switch (packet.type) {
        case i2cRestartRead:
        case i2cRestartWrite:
        case i2cRestartReadNoAck:
        case i2cRestartWriteNoAck:
            Cell(line, "Restart") = "X";
            [[fallthrough]];
        case i2cRead:
        case i2cWrite:
        case i2cReadNoAck:
        case i2cWriteNoAck:
            Append(line, "Address", packet);
            if (packet.type == i2cReadNoAck || packet.type == i2cWriteNoAck || packet.type == i2cRestartReadNoAck ||
                packet.type == i2cRestartWriteNoAck)
                acknowledge("Addr");
            break;
        case i2cDataNoAck:
            acknowledge("Data");
            [[fallthrough]];
        case i2cData:
            return Append(line, "Data", packet);
        case data:
        case uartEqual:
        case uartNotEqual:
            if (mEmpty.protocol == eSerialDecodeMode::uart) return Append(line, character, packet);
            if (mEmpty.protocol == eSerialDecodeMode::spi) return Append(line, number == 0 ? "MOSI" : "MISO", packet);
            return Append(line, "Data", packet);
        case parityError:
            if (mEmpty.protocol != eSerialDecodeMode::uart) {
                Append(line, "ID", packet);
                return raises(parity);
            }
            Append(line, character, packet);
            return raises(number == 0 ? rxParity : txParity);
        case unknown:
            if (mEmpty.protocol == eSerialDecodeMode::uart) raises(number == 0 ? unknownRx : unknownTx);
            break;

        case canId:
        case canExtendedId:
        case linId:
            return Append(line, "ID", packet);
        case canLength:
        case canRemoteLength:
            Cell(line, "Type") = packet.type == canLength ? "Data" : "RMT";
            return Append(line, "DLC", packet);
        case canCrcError:
            raises(crc);
            [[fallthrough]];
        case canCrc:
            return Append(line, "CRC", packet);
        case canError:
            return raises(frame);
        case canOverload:
            Cell(line, "Type") = getPacketText(packet);
            break;
        case formError:
            return raises(form);

        case syncError:
            return raises(sync);
        case linFrameTooLong:
            return raises(tfm);
        case linHeaderTooLong:
            return raises(thm);
        case linWakeUp:
            return raises(wup);
        case linChecksumError:
            raises(checksum);
            [[fallthrough]];
        case linChecksum:
            return Append(line, "Checksum", packet);

        case flexIndicators:
            return Append(line, "IND", packet);
        case flexId:
            return Append(line, "FID", packet);
        case flexLength:
            return Append(line, "Len", packet);
        case flexHeaderCrcError:
            Cell(line, "HCRC Error") = "X";
            raises(crc);
            [[fallthrough]];
        case flexHeaderCrc:
            return Append(line, "HCRC", packet);
        case flexCycle:
            return Append(line, "CYC", packet);
        case flexData:
            return Append(line, "Data", packet);
        case flexCrcError:
            Cell(line, "FCRC Error") = "X";
            raises(crc);
            [[fallthrough]];
        case flexCrc:
            return Append(line, "FCRC", packet);

        case i2sLeft:
            return Append(line, "Left Channel", packet);
        case i2sRight:
            return Append(line, "Right Channel", packet);
        case i2sError:
            return raises(word);

        case m1553Command:
        case m1553CommandParityError: {
            const bool isBinary = packet.base == eBusBase::binary;
            const std::uint32_t address = packet.value >> 11 & 31, rest = packet.value & 0x7FF;
            Cell(line, "RTA") = isBinary ? formatBinary(address, 5) : formatHex(8, address);
            Cell(line, "Word Type") = "Cmd/Status";
            Cell(line, "Data") = isBinary ? formatBinary(rest, 11) : formatHex(11, rest);
            if (packet.type == m1553CommandParityError) raises(parity);
            break;
        }
        case m1553Data:
        case m1553DataParityError:
            Cell(line, "Word Type") = "Data";
            Append(line, "Data", packet);
            if (packet.type == m1553DataParityError) raises(parity);
            break;
        case manchesterError:
            return raises(manchester);

        case a429Label:
            return Append(line, "Label", packet);
        case a429Sdi:
            return Append(line, "SDI", packet);
        case a429Data:
            return Append(line, "Data", packet);
        case a429Ssm:
            return Append(line, "SSM", packet);
        case a429ParityError:
            return raises(parity);
        case a429WordError:
            return raises(word);
        case a429GapError:
            return raises(gap);
        default:
            break;
    }
}

// What the two lines of SPI sent at the same time is one row; those of UART have a row each.
tListerList cListerRows::Take() {
    for (tLine& line : mLines) {
        if (!line.isOpen) continue;
        // The record may have ended before the first field.
        const std::span fields = std::span(line.open.cells).subspan(listerBusName + 1);
        if (!std::ranges::all_of(fields, &std::string::empty)) Close(line);
    }
    const std::vector<tListerRow>&first = mLines[0].rows, &second = mLines[1].rows;
    tListerList list;
    list.isFull = mIsFull;
    list.rows.reserve(first.size() + second.size());
    std::ranges::merge(first, second, std::back_inserter(list.rows), {}, &tListerRow::start, &tListerRow::start);
    if (mEmpty.protocol == eSerialDecodeMode::spi) {
        std::vector<tListerRow> joined;
        for (tListerRow& row : list.rows) {
            if (joined.empty() || joined.back().start != row.start) {
                joined.push_back(std::move(row));
                continue;
            }
            tListerRow& other = joined.back();
            for (std::size_t i = listerBusName + 1; i < row.cells.size(); ++i) other.cells[i] += row.cells[i];
            other.end = std::max(other.end, row.end);
        }
        list.rows = std::move(joined);
    }
    return list;
}

}  // namespace orvista
