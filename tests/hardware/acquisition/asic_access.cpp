/*
 * Checks register access through Hoskar() against a simulated powered board: which writes reach
 * the bus, which ASIC serves a source, how 40-bit and slave-link registers travel, and when a wait
 * ends. The board is powered first and SetUp then gets its ASIC count; the accesses that follow go
 * to that board. Results are looked up on the board's own side where possible, and its values and
 * answers are changed there too, so the driver's memory of a register isn't taken as proof.
 */
#include "hardware/chips/asic_access.h"

#include "tests/board/powered_board.h"

using namespace orvista;

namespace {

// Counts what reaches the bus.
struct Listener {
    // Built before the constructor body runs, so the board has power when SetUp is called. The
    // callback captures this, so a Listener has to stay where it was built.
    PoweredBoard on;
    int writes = 0;

    explicit Listener(reg::Asic id) {
        Hoskar().SetUp(on->Asics());
        on->OnWrite(id, [this](board::Place, std::uint64_t) { ++writes; });
    }
};

}  // namespace

TEST_CASE("an unchanged value goes over the bus once, a live register's every time") {
    {
        Listener plain(reg::scope_store_N);
        for (int i = 0; i < 3; ++i) Hoskar().WriteRef(masterAsic, reg::scope_store_N, 7);
        CHECK(plain.writes == 1);
        // The count rises by two, from 1 to 3, although the master already held 7: a write to both
        // ASICs goes out to both if one of them needs it.
        Hoskar().WriteRef(allAsics, reg::scope_store_N, 7);  // new to the slave
        CHECK(plain.writes == 3);
        Hoskar().WriteRef(allAsics, reg::scope_store_N, 7);
        Hoskar().WriteRef(slaveAsic, reg::scope_store_N, 7);
        CHECK(plain.writes == 3);
        // Switching the shadowing off and on makes the driver forget its copies. Without that the
        // read below would give the remembered 7 and not the 8 set behind its back.
        Hoskar().SetShadowing(false);
        Hoskar().SetShadowing(true);
        plain.on->SetValue({}, reg::scope_store_N, 8);
        CHECK(Hoskar().ReadRef(masterAsic, reg::scope_store_N) == 8);
    }
    Listener live(reg::hw_cal_request);
    for (int i = 0; i < 3; ++i) Hoskar().WriteRef(masterAsic, reg::hw_cal_request, 4);
    CHECK(live.writes == 3);
}

TEST_CASE("each source has its registers in the ASIC that serves it") {
    for (const char* model : {"model brask", "model entry"}) {
        CAPTURE(model);
        PoweredBoard on(model);
        Hoskar().SetUp(on->Asics());
        for (const eChanId channel : kAnalogSources)
            Hoskar().WriteChan(channel, reg::cx_ra_offset_main_cur + 2, 100 + Number(channel));
        // The register written as cx_ra_offset_main_cur + 2 is looked up by its own name here. The
        // values 100 to 103 differ by channel, so a write that landed at another channel's place
        // would show.
        for (int channel = 0; channel < 4; ++channel)
            CHECK(on->Value(on->PlaceOf(channel), reg::cx_ra_offset_dlyd_cur) == 100 + channel);
        // The last ASIC serves ser1: number 1 where there are two, number 0 where there is one.
        // The digital sources stay with ASIC 0 on both models.
        const int serial = on->Asics() - 1;
        Hoskar().WriteChan(eChanId::ser1, reg::memptr_read_row_max, 5);
        Hoskar().WriteChan(eChanId::d3, reg::memptr_read_row_min, 6);
        CHECK(on->Value({serial}, reg::memptr_read_row_max) == 5);
        CHECK(on->Value({0}, reg::memptr_read_row_min) == 6);
        // The 9 has to be dropped. The read through d0 still finds the 6 written through d3, since
        // the two share one register.
        Hoskar().WriteChan(eChanId::f1, reg::memptr_read_row_min, 9);  // has none
        CHECK(Hoskar().ReadChan(eChanId::d0, reg::memptr_read_row_min) == 6);
    }
}

TEST_CASE("40-bit and slave-link registers have ways of their own") {
    PoweredBoard on;
    Hoskar().SetUp(on->Asics());
    // The value needs 37 bits, so a path of 32 bits would lose the leading 0x12.
    Hoskar().WriteRef40(allAsics, reg::scope_post_trig_delay, 0x1234567890);
    CHECK(on->Value({1}, reg::scope_post_trig_delay) == 0x1234567890);
    // Drops the remembered value, so the read has to fetch all of it from the chip.
    Hoskar().Invalidate(allAsics, reg::scope_post_trig_delay);
    CHECK(Hoskar().ReadRef40(slaveAsic, reg::scope_post_trig_delay) == 0x1234567890);

    Hoskar().WriteRef(allAsics, reg::fm_configA, 1);
    CHECK(on->Value({0, 0}, reg::fm_configA) == 0);
    // The second argument of a write is not the index that a read takes: what is written with 2 is
    // read back at 0, and what is written with 1 at 1.
    Hoskar().WriteSlReg(allAsics, 2, reg::fm_configA, 279);
    Hoskar().WriteSlReg(allAsics, 1, reg::fm_configA, 273);
    CHECK(Hoskar().ReadSlReg(slaveAsic, 0, reg::fm_configA) == 279);
    CHECK(Hoskar().ReadSlReg(slaveAsic, 1, reg::fm_configA) == 273);
}

TEST_CASE("a wait ends with the answer or with its time") {
    using namespace std::chrono_literals;
    PoweredBoard on;
    Hoskar().SetUp(on->Asics());
    int looks = 0;
    // The first 39 reads give 1 and the 40th gives 0, so the wait must end on exactly that read
    // and not look again.
    on->OnRead(reg::print_config, [&](board::Place) { return ++looks < 40 ? 1 : 0; });
    CHECK(Hoskar().WaitRef(masterAsic, reg::print_config, 0, 1, 5000ms));
    CHECK(looks == 40);
    // The register stays at 0 from here on, so a wait for 1 can only run out of time, even when it
    // is given none.
    CHECK_FALSE(Hoskar().WaitRef(masterAsic, reg::print_config, 1, 1, 0ms));
    CHECK_FALSE(Hoskar().WaitMasterFast(reg::print_config, 1, 1, 5ms));
}
