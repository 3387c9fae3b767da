/*
 * Checks the mask driver at register level: counts carried beyond the hardware's 32 bits, and mask
 * rows written to the chip's mask memory. The test writes the raw counts itself, and the order of
 * its reads matters, since each count is judged against the one before.
 */
#include "hardware/plots/mask_driver.h"

#include "hardware/chips/asic_access.h"
#include "tests/board/powered_board.h"

using namespace orvista;

TEST_CASE("The mask driver counts on where the hardware's 32 bits end, and forgets the mask before") {
    PoweredBoard on("model brask");
    Hoskar().SetUp(on->Asics());
    cHoskarMaskDriver driver;
    driver.InitTest();
    cMaskDriver::tCounts tested{}, failed{};
    const auto read = [&](std::uint32_t raw) {
        Hoskar().WriteChan(eChanId::ch3, reg::cx_hwm_count, raw);
        Hoskar().WriteChan(eChanId::ch3, reg::cx_hwm_failure_count, raw / 2);
        driver.ReadCounts(tested, failed);
        return tested[2];
    };
    CHECK(read(4'294'967'280) == 4'294'967'280);
    // A raw count below the last one means a wrap: 2^32 + 16 = 4294967312. The same value read
    // again adds nothing.
    CHECK(read(16) == 4'294'967'312);
    CHECK(read(16) == 4'294'967'312);
    CHECK((failed[2] == 4'294'967'304 && tested[0] == 0));
    driver.ClearCounters();
    CHECK(read(5) == 5);
    CHECK(driver.StatusPage().find("cx_hwm_region2_count (R2 bot of screen)") != std::string::npos);

    const auto memory = [](std::uint32_t offset) {
        std::uint32_t word;
        Hoskar().ReadBlock(slaveAsic, reg::hwm_base, std::span(&word, 1), offset);
        return word;
    };
    tMaskRows mask;
    CHECK(!driver.LoadMask(mask));
    mask.isValid = true;
    mask.top[2] = 230, mask.bottom[2] = 20;  // beyond the screen
    mask.top[3] = 152, mask.bottom[3] = 60;
    mask.blocks[1].lower[3] = 100, mask.blocks[1].upper[3] = 110;
    CHECK(driver.LoadMask(mask));
    // Limits beyond the screen become 255 in the high byte and 0 in the low one, the same word as
    // for a channel without a mask.
    CHECK(memory(4 * 2) == 0xFF00);
    CHECK(memory(4 * 3) == (152 << 8 | 60));
    CHECK(memory(0x2000 + 4 * 3) == (110u << 24 | 100u << 16));
    mask = {};
    mask.isValid = true;
    driver.LoadMask(mask);
    // The second mask has nothing for this channel, so the rows of the first must be overwritten,
    // not left standing.
    CHECK((memory(4 * 3) == 0xFF00 && memory(0x2000 + 4 * 3) == 0));
}
