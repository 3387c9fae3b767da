/*
 * Writes two fields through a 9-bit register to a port that records the bits as text, and reads
 * them back from it. Set changes just the register; the port sees nothing before Write.
 */
#include "hardware/frontend/shift_register.h"

#include <doctest/doctest.h>

#include <string>

using namespace orvista;

TEST_CASE("fields travel through a port in the order that its chip wants") {
    struct : cHwSerialOut {
        std::string wire;
        std::size_t next = 0;
        void WriteBit(bool bit) override { wire += bit ? '1' : '0'; }
        bool ReadBit() override { return wire[next++] == '1'; }
    } port;
    cShiftReg written(port, 9, eShiftOrder::lastBit), read(port, 9, eShiftOrder::lastBit);
    tShiftField{&written, 4, 5}.Set(-8);
    tShiftField{&written, 5, 0}.Set(5);
    CHECK(port.wire.empty());
    written.Write();
    // In 4 bits -8 is 1000, in 5 bits 5 is 00101, and the highest bit goes first.
    CHECK(port.wire == "100000101");
    read.Read();
    CHECK(tShiftField{&read, 4, 5}.Get() == -8);
    CHECK(tShiftField{&read, 5, 0}.Get() == 5);
}
