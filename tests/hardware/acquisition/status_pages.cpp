/*
 * Checks the register dump and the HTML status page on a board with two ASICs and on one with a
 * single ASIC. Known values are written through Hoskar() first, and both texts are then searched
 * for them.
 */
#include "hardware/acquisition/status_pages.h"

#include "hardware/chips/asic_access.h"
#include "tests/board/powered_board.h"

using namespace orvista;

TEST_CASE("Status pages and dumps show each ASIC's registers, and take nothing from the drivers") {
    const auto has = [](const std::string& text, const char* part) { return text.find(part) != std::string::npos; };
    for (const bool slave : {true, false}) {
        PoweredBoard on(slave ? "model brask" : "model entry");
        int taken = 0;
        // Counts the reads of acq_counter; the count must still be 0 after all the texts were
        // made.
        on->OnRead(reg::acq_counter, [&](board::Place) { return ++taken; });  // ends the counting of others
        Hoskar().SetUp(on->Asics());
        Hoskar().WriteRef(allAsics, reg::scope_store_N, 0x12);
        Hoskar().WriteChan(eChanId::ch2, reg::cx_ra_offset_main_cur, 0x345);
        // The two bits set in 0x22 are the ones the page has to name as acq_end and los.
        Hoskar().WriteRef(allAsics, reg::interrupt_enable, 0x22);

        const std::string dump = DumpAsicRegisters(), page = AsicStatusPage();
        CHECK(has(dump, slave ? "\nscope_store_N = 0x12 0x12\n" : "\nscope_store_N = 0x12\n"));
        CHECK(has(dump, "\ncx_ra_offset_main_cur[1] = 0x345\n"));
        // After this write the dump's _b4 line still has to give 0x12, the value before the
        // present 0x13.
        Hoskar().WriteRef(allAsics, reg::scope_store_N, 0x13);
        CHECK(has(DumpAsicRegisters(), "\nscope_store_N_b4 = 0x12\n"));
        CHECK(has(page, slave ? "colspan=1>SLAVE" : "colspan=1>MASTER</TR>"));
        CHECK(has(page, "Interrupt En: acq_end los "));
        CHECK(taken == 0);
    }
}
