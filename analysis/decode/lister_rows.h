#pragma once

// Packets of a bus become rows of the list: a frame each, of I2C what follows one address, of UART a character, of I2S
// a sample, of MIL-STD-1553 and ARINC 429 a word.

#include "analysis/decode/lister_store.h"
#include "analysis/decode/packet_kinds.h"

namespace orvista {

class cListerRows {
public:
    cListerRows(int bus, eSerialDecodeMode protocol, int segment);

    void Add(const tPacket& packet, int line);
    tListerList Take();  // all rows, in the order of time; those of the record's end are closed

private:
    // One line of the bus, with the row that it is filling.
    struct tLine {
        std::vector<tListerRow> rows;
        tListerRow open;
        bool isOpen = false;
        std::vector<ePacketError> errors;
    };

    void Open(tLine& line, const tPacket& packet);
    void Close(tLine& line);
    void Fill(tLine& line, const tPacket& packet, int number);
    void RaiseError(tLine& line, ePacketError error);
    std::string& Cell(tLine& line, const char* column) const;

    tListerRow mEmpty;
    const tListerColumns& mColumns;
    bool mHasLines;  // a column for each, behind the bus's
    std::array<tLine, 2> mLines;
    bool mIsFull = false, mIsCoarse = false;
};

}  // namespace orvista
