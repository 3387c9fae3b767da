/*
 * Drives a simulated acquisition board through its registers and compares what it stores with the
 * signals put on its inputs. Instrument sets up a plain edge trigger; a test then changes some
 * registers, calls Arm(), lets time go by with Pass(), asks Done() and reads memory with
 * Download(). The clock stands still except in Pass(), so times can be checked exactly. Some
 * registers change when they are read, which makes the order of the reads part of the tests.
 * Memory is a ring, and the sample at 0 V is code 128.
 */
#include "board/plot_geometry.h"

#include <doctest/doctest.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstring>
#include <vector>

#include "board/bus.h"
#include "tests/board/powered_board.h"

using namespace board;

namespace {

// Works a board through the bus, as the drivers do, with its clock in the hand of the test.
struct Instrument : PoweredBoard {
    explicit Instrument(const std::string& configuration) : PoweredBoard(configuration) {
        {
            // The block gives the lock back before the register writes below. At speed 0 the
            // board's time moves only when Pass() moves it.
            const auto lock = Lock();
            (*this)->SetClockSpeed(0);
        }
        for (int channel = 0; channel < 4; ++channel) {
            Front(channel, 0x100);                    // gain 1: 476 codes a volt
            Front(channel, 0x007);                    // no hysteresis
            Front(channel, 0x001 | 8 << 4 | 8 << 8);  // levels near 0 V
            Front(channel, 0x005 | 8 | 19 << 4);
            Front(channel, 0x006 | 8 | 19 << 4);
        }
        Set(reg::dac_offset1, 131017);
        Set(reg::dac_pod1, 112'872);  // 1.4 V
        Set(reg::acq_allow, 7);
        Set(reg::scope_store_config, 256 | 1);  // channels 1 and 3
        // The register holds the divisor less one: 5 GSa/s divided by 10 leaves a sample every 2
        // ns.
        Set(reg::scope_store_N, 9);             // 500 MSa/s
        // The number of the last row: 16384 rows of 256 bytes are the ring of 1 << 22 bytes that
        // the tests count with.
        Set(reg::xs_write_row_max_p0, 16383);
        Set(reg::pre_trig_delay, 1000);
        // Counted in steps of 6.4 ns: 1562 * 6.4 ns = 9.997 us.
        Set(reg::scope_post_trig_delay, 1562);  // 10 us
        // A rising edge on channel 1.
        Set(reg::pat1_enable, 1 << 22);
        Set(reg::resourceC, 0x0D);
        Set(reg::xtrig_qual_sel, 0x60);
        Set(reg::holdoff_control, 4);
    }
    static std::uint32_t At(reg::Asic id) { return reg::Row(id).offset; }
    // Registers of 40 bits also come out as a word here. Their top byte needs an access of its
    // own.
    static Width WidthOf(reg::Asic id) {
        const reg::Size size = reg::Row(id).size;
        return size == reg::Size::w8 ? Width::byte : size == reg::Size::w16 ? Width::half : Width::word;
    }
    void Set(reg::Asic id, std::uint32_t value) {
        // The top byte comes first in a 40-bit register, so the word at + 1 sets the lower 32 bits
        // and leaves that byte as it is.
        if (reg::Row(id).size == reg::Size::w40) return Write(Window::asicAll, At(id) + 1, Width::word, value);
        Write(Window::asicAll, At(id), WidthOf(id), value);
    }
    // The four channels are spread over two chips with units in each. A write goes only to the
    // chip and block that hold this channel, where Set() reaches both chips.
    void SetChannel(int channel, reg::Asic id, std::uint32_t value) {
        const Place place = (*this)->PlaceOf(channel);
        Write(place.asic == 0 ? Window::asicMaster : Window::asicSlave, reg::ChannelBlock(place.unit) + At(id),
              WidthOf(id), value);
    }
    // Reads the master only. For some registers a read also clears, so a second Get() may answer
    // differently.
    std::uint32_t Get(reg::Asic id) { return Read(Window::asicMaster, At(id), WidthOf(id)); }
    // Writes go through the link block of all chips, but the answer in GetLink() comes from the
    // master.
    void Link(reg::Asic id, std::uint32_t value) {
        Write(Window::asicAll, reg::SlaveLinkWrite(2) + At(id), WidthOf(id), value);
    }
    std::uint32_t GetLink(reg::Asic id) {
        return Read(Window::asicMaster, reg::SlaveLinkRead(0) + At(id), WidthOf(id));
    }
    void Front(int channel, std::uint32_t word) {
        // The lower 12 bits are the word itself and 0x41 stands above them, so word has to stay
        // below 0x1000.
        Write(Window::fpga, reg::Row(reg::fpga::fe_chan1_control + channel).offset, Width::word, word | 0x41 << 12);
    }
    void Arm() {
        // This takes back the sign that the last acquisition is finished; the strobe then starts
        // the new one. Without it Done() could still answer for the old one.
        Link(reg::meas_config, 16);
        Link(reg::fm_strobe, 1);
    }
    // Bits 10 and 11 must both be set; one alone doesn't count as finished.
    bool Done() { return (GetLink(reg::meas_config) >> 10 & 3) == 3; }
    void Pass(double seconds) {
        // The lock is held while the board moves on, as its state changes under way.
        const auto lock = Lock();
        (*this)->Advance(FromSeconds(seconds));
    }

    // One look doesn't handle a long series, on a busy computer not even a short one.
    template <class Condition>
    static bool Look(const Condition& condition) {
        // This limit is real time and not the board's, which stands still meanwhile. A condition
        // that never comes true costs five seconds and then fails the check.
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(5);
        while (!condition())
            if (std::chrono::steady_clock::now() > end) return false;
        return true;
    }

    // Reads from the memory of one channel. An address beyond the end of the ring wraps round, so
    // callers add its size before they go back from a trigger.
    std::vector<std::uint8_t> Download(int channel, std::uint32_t address, std::uint32_t bytes, int config = 0,
                                       int step = 1) {
        SetChannel(channel, reg::cx_memptr_read_config, config);
        SetChannel(channel, reg::cx_memptr_ddr2_row_incr, step);
        // Take 255 and skip none: every byte is delivered.
        SetChannel(channel, reg::cx_memptr_decim_ntake, 255);
        SetChannel(channel, reg::cx_memptr_decim_nskip, 0);
        SetChannel(channel, reg::cx_memptr_first_read_addr, address);
        // The number of bytes is written last, when address, step and decimation are already in
        // place.
        SetChannel(channel, reg::cx_memptr_num_bytes, bytes);
        // The port gives whole words, so the count is rounded up: 5 bytes take 2 words, and the
        // copy below leaves out the rest.
        std::vector<std::uint32_t> words((bytes + 3) / 4);
        ReadPort(Window::fpga, reg::fpga::fifoBurst, words);
        std::vector<std::uint8_t> result(bytes);
        std::memcpy(result.data(), words.data(), bytes);
        return result;
    }
};

}  // namespace

TEST_CASE("an acquisition is armed, triggered, finished and read back with the trigger at its place") {
    // With a phase of 90 degrees the signal doesn't start at zero. The record must nevertheless
    // have the rising zero at the trigger's address.
    Instrument on("input ch1 sine freq=1e6 vpp=0.4 phase=90\ninput ch3 triangle freq=1e5 vpp=0.4");
    on.Pass(1e-3);
    CHECK((on.Get(reg::tb_status) & 0x370) == 0);
    on.Arm();
    CHECK((on.Get(reg::tb_status_nd) & 0x370) == 0x150);  // armed
    on.Pass(4.9e-6);
    CHECK((on.Get(reg::tb_status_nd) & 0x370) == 0x150);  // the pre-trigger part isn't full yet
    // At 6.1 us the pre-trigger part is full, and the 1 MHz sine has brought an edge since. The
    // part after the trigger still needs its 10 us.
    on.Pass(1.2e-6);
    CHECK((on.Get(reg::tb_status_nd) & 0x370) == 0x200);
    CHECK(!on.Done());
    on.Pass(1e-5);
    CHECK(on.Done());
    CHECK(on.Get(reg::acq_counter) == 1);
    // Reading the counter has cleared it.
    CHECK(on.Get(reg::acq_counter) == 0);

    // Adding the ring before 1000 is taken off keeps the unsigned address from falling below zero
    // when the trigger lies near the start.
    const std::uint32_t trigger = on.Get(reg::xs_read_address_p0), ring = 1 << 22;
    const auto after = on.Download(0, trigger, 1000), before = on.Download(0, trigger + ring - 1000, 1000);
    for (int i = 0; i < 1000; ++i) {
        // 0.2 V at 476.2 codes a volt are about 95 codes, and a period is 500 samples of 2 ns.
        const double wave = 0.2 * 476.2 * std::sin(i * 2e-9 * 1e6 * 2 * 3.14159265);
        CHECK(std::abs(after[i] - 128 - wave) < 2.1);
        // before[1000 - i] lies i samples ahead of the trigger, where the sine has the opposite
        // sign. For i = 0 that would be past the end.
        if (i > 0) CHECK(std::abs(before[1000 - i] - 128 + wave) < 2.1);
    }
    CHECK(on.Download(0, trigger, 1000) == after);                      // read again, the same
    CHECK(on.Download(1, trigger, 4) == std::vector<std::uint8_t>(4));  // not stored

    // A new signal and other registers leave the finished record alone.
    REQUIRE(on.Run("input ch1 dc offset=0.1") == "ok");
    on.Set(reg::scope_store_N, 99);
    CHECK(on.Download(0, trigger, 1000) == after);
    // Armed again, nothing triggers: it stays, even when the wait is given up.
    on.Arm();
    on.Pass(1);
    CHECK(!on.Done());
    // Strobe 4 gives up the wait. The unfinished acquisition must not replace the record.
    on.Link(reg::fm_strobe, 4);
    CHECK(on.Download(0, trigger, 1000) == after);
}

TEST_CASE("what can start an acquisition besides its trigger") {
    // A constant 0.1 V has no edges, so nothing but the means tried below can start it.
    Instrument on("input ch1 dc offset=0.1");
    on.Arm();
    on.Pass(0.01);
    // The bit goes from 0 to 2, so that there is a change to act on.
    on.Set(reg::forceTrigReg, 0);
    on.Set(reg::forceTrigReg, 2);
    on.Pass(1e-4);
    CHECK(on.Done());

    on.Arm();
    on.Pass(0.05);
    CHECK(!on.Done());
    on.Set(reg::auto_trigger, 1);
    on.Pass(1e-4);
    CHECK(on.Done());
    // The first reading is thrown away, so that the check isn't about a trigger remembered from
    // earlier.
    on.Get(reg::tb_status);
    CHECK((on.Get(reg::tb_status) & 0x200) == 0);  // nobody has seen a trigger

    on.Set(reg::auto_trigger, 0);
    on.Arm();
    on.Pass(0.01);
    // The new signal comes after Arm(), and its edges every 10 ms must still be noticed.
    REQUIRE(on.Run("input ch1 square freq=100 vpp=0.2") == "ok");  // while it waits
    on.Pass(0.02);
    CHECK(on.Done());

    // The holdoff keeps the next one away from the rest of a burst.
    on.Set(reg::holdoff, 20'000'000);  // 100 ms
    // Three waits of 45 ms: the 100 ms since the last trigger end during the second. The trigger
    // found there starts the holdoff anew, so the third finds nothing.
    for (const bool done : {false, true, false}) {
        on.Arm();
        on.Pass(0.045);
        CHECK(on.Done() == done);
        // A wait without success is given up before the next round arms again.
        if (!done) on.Link(reg::fm_strobe, 4);
    }
}

TEST_CASE("the measurement copy agrees with the samples, and a stopped record is measured anew") {
    Instrument on("input ch1 sine freq=3.3e5 vpp=0.4\ninput ch3 noise vpp=0.4");
    // Each of the 100 columns sums up 25 samples. The same numbers size the readings in compare.
    constexpr int columns = 100, size = 25;
    for (int plot = 0; plot < 4; ++plot)
        for (const int channel : {0, 2}) {
            // The registers of the four plots follow one another, so + plot picks the right one.
            // Channels 1 and 3 are the stored ones.
            on.SetChannel(channel, reg::cx_init_addr_main_cur + plot, 0x400000);
            // Odd plots start 64 samples later than even ones. The results below can thus tell
            // whose settings were used.
            on.SetChannel(channel, reg::cx_ra_offset_main_cur + plot, (1 << 22) - 1000 + 64 * (plot % 2));
            // The same start by way of the fine word.
            on.SetChannel(channel, reg::cx_ti_offset_main_cur + plot, 0x4000);
            for (const reg::Asic id :
                 {reg::cx_meas_first_spb_main_cur, reg::cx_meas_mid_spb_main_cur, reg::cx_meas_last_spb_main_cur})
                on.SetChannel(channel, id + plot, 2 * size);
            on.SetChannel(channel, reg::cx_meas_wide_size_main_cur + plot, 2);
            on.SetChannel(channel, reg::cx_meas_last_bucket_main_cur + plot, columns - 1);
            // Addresses are given in units of 64 bytes. Each plot has its own 3,145,728 bytes, and
            // the copy of channel 3 begins 64 bytes after that of channel 1.
            on.SetChannel(channel, reg::cx_meas_loc_main_cur + plot,
                          1 << 25 | (16'826'368 + plot * 3'145'728 + (channel / 2) * 64) / 64);
            on.SetChannel(channel, reg::cx_meas_ddr2_shifts_main_cur + plot, 1);
        }
    on.Arm();
    on.Pass(1e-3);
    REQUIRE(on.Done());
    const std::uint32_t trigger = on.Get(reg::xs_read_address_p0);

    const auto compare = [&](int channel, int plot, int first) {
        // A column has four bytes in the copy; the last three are its first sample, its minimum
        // and its maximum.
        const auto copy = on.Download(channel, 16'826'368 + plot * 3'145'728 + (channel / 2) * 64, columns * 4, 16, 2);
        // first is negative, as the plots begin before the trigger; the ring's size keeps the
        // address above zero.
        const auto samples = on.Download(channel, trigger + (1 << 22) + first, columns * size);
        for (int i = 0; i < columns; ++i) {
            const auto from = samples.begin() + i * size, to = from + size;
            CHECK(copy[4 * i + 1] == *from);
            CHECK(copy[4 * i + 2] == *std::min_element(from, to));
            CHECK(copy[4 * i + 3] == *std::max_element(from, to));
        }
    };
    // 64 bytes at 200 ps each are 6.4 samples of 2 ns.
    compare(0, mainCurrent, -1000 - 64 + 6);
    compare(2, mainCurrent, -1000 - 64 + 6);
    // This bit tells which plots were drawn. It is clear after the acquisition and set after the
    // second measurement.
    CHECK((on.GetLink(reg::meas_config) & 0x100) == 0);
    on.Link(reg::meas_config, 16);
    on.Link(reg::fm_strobe, 16);  // frames ran: the record is drawn already, so this is the last plots' turn
    // No time has passed since the strobe: the stored record is measured again, without waiting
    // for a trigger.
    CHECK(on.Done());
    CHECK((on.GetLink(reg::meas_config) & 0x100) != 0);
    // These plots have an odd number, so their 64 samples make up for the 64 taken off above:
    // -1000 + 6 remains.
    compare(0, mainLast, -1000 + 6);
}

TEST_CASE("counters, converter extremes, sums and activity tell what the inputs do") {
    Instrument on("input ch1 sine freq=1e3 vpp=0.2 offset=0.01\ninput d5 square freq=33.3e6\ninput ext dc offset=1");
    const auto count = [&](int unit, int input, double gate) {
        // Each counter unit has three registers, so the next unit's control is three further on.
        const reg::Asic control = reg::freq_cntr1 + 3 * unit;
        on.Set(control, 0x6800 | input << 4);
        // Bit 0 opens the gate, and it has to be 0 first. The input's number stands from bit 4 on.
        on.Set(control, 0x6801 | input << 4);
        on.Pass(gate);
        on.Set(control, 0x6800 | input << 4);
        // The gate is closed now, and as much time again goes by before the status is read.
        on.Pass(gate);
        return on.Get(reg::status_cntr1 + unit);
    };
    CHECK(count(3, 34, 0.01) == 1);  // comparator 0 of channel 1 is number 6
    // The sine has 1 kHz, so ten edges come in 10 ms.
    CHECK(on.Get(reg::trg_count_cntr4) == 10);
    CHECK(count(0, 5, 0.5) == 1);
    // Both counts come from the same gate, so its exact length drops out. The reference runs at
    // 156.25 MHz.
    const double frequency = on.Get(reg::trg_count_cntr1) * 156.25e6 / on.Get(reg::ref_count_cntr1);
    CHECK(frequency == doctest::Approx(33.3e6).epsilon(1e-7));
    // Status 2 tells that no edge came, unlike the 1 of a finished count.
    CHECK(count(1, 6, 0.01) == 2);  // nothing on D6
    CHECK(count(2, 31, 0.1) == 1);  // triggers, divided by eight
    // 100 triggers in 0.1 s, divided by eight, are 12.5, of which 12 are complete.
    CHECK(on.Get(reg::trg_count_cntr3) == 12);

    // This reading starts a new range. Without it, extremes from before would be in the result.
    on.Get(reg::scope_c1_maxmin);
    on.Pass(0.01);
    const std::uint32_t range = on.Get(reg::scope_c1_maxmin);
    // The maximum is in the upper half and the minimum in the low byte. The offset of 0.01 V moves
    // the swing of 0.1 V to 0.11 and -0.09 V.
    CHECK(std::abs(static_cast<int>(range >> 16) - (128 + 0.11 * 476.2)) < 2);
    CHECK(std::abs(static_cast<int>(range & 0xFF) - (128 - 0.09 * 476.2)) < 2);

    on.Set(reg::scope_run_hrm_sum, 1);
    // Ten whole periods, so the sine cancels out and only the offset of 0.01 V is left in the
    // mean.
    on.Pass(0.01);
    on.Set(reg::scope_run_hrm_sum, 0);
    double sum = 0;
    for (int quarter = 0; quarter < 4; ++quarter) {
        const std::uint32_t at = Instrument::At(reg::q0_scope_sum + quarter);
        // The sum has 40 bits in each quarter: the top byte counts 2 to the power of 32, the word
        // after it the rest.
        const std::uint32_t high = Read(Window::asicMaster, at, Width::byte);
        sum += high * 0x1p32 + Read(Window::asicMaster, at + 1, Width::word);
    }
    // The counter advances once for 32 samples, hence the division by 32. The mean is 128 + 4.76
    // codes.
    CHECK(sum / on.Get(reg::scope_sum_cnt) / 32 == doctest::Approx(128 + 0.01 * 476.2).epsilon(0.0005));

    on.Get(reg::logic_activity);
    on.Pass(1e-6);
    // Each line has two bits, and those at rest read 01. D5 has bits 10 and 11: bit 11 must tell
    // of its changes, while bit 10 may be either and is therefore forced to 1.
    CHECK((on.Get(reg::logic_activity) | 1 << 10) == (0x55555555 | 1 << 11));
    CHECK((on.Get(reg::misc_activity) & 0x30000) == 0x10000);
}

TEST_CASE("digital channels, peak detect and high resolution are stored in their own formats") {
    // The pulse rises from 0 to 0.2 V for only 5 ns, a thousandth of a stored sample. Plain
    // sampling would miss it.
    Instrument on(
        "input ch1 pulse freq=1e4 width=5e-9 vpp=0.2 offset=0.1\ninput d2 square freq=1e6\ninput d9 square freq=5e5");
    on.Front(0, 0x001 | 7 << 4);  // 0.08 V
    on.Set(reg::logic_store_config, 3);
    // The digital side divides 2.5 GSa/s by 25.
    on.Set(reg::logic_store_N, 24);  // 100 MSa/s
    on.Set(reg::xl_write_row_max_p0, 32767);
    on.Set(reg::scope_store_config, 11008 | 32 | 1);
    on.Set(reg::scope_store_N, 12499);  // peak detect: half the decimation, 5 us a sample
    on.Arm();
    on.Pass(1e-3);
    REQUIRE(on.Done());

    const std::uint32_t trigger = on.Get(reg::xs_read_address_p0);
    const auto peaks = on.Download(0, trigger, 100 * 4);
    for (int i = 0; i < 100; ++i) {
        // The minimum stays at 0 V throughout, since a pulse never fills its 5 us.
        CHECK(std::abs(peaks[4 * i + 2] - 128) < 2);
        // At 5 us a sample, 100 us are 20 of them. The top of the pulse is near code 223, so 200
        // separates it clearly from the base.
        CHECK((peaks[4 * i + 3] > 200) == (i % 20 == 0));  // a pulse every 100 us, none of them on a sample
    }

    on.Set(reg::memptr_decim_ntake, 255);
    on.Set(reg::memptr_decim_nskip, 0);
    on.Set(reg::memptr_first_read_addr, on.Get(reg::xl_read_address_p0));
    const auto pins = [&](std::uint32_t bytes) {
        Write(Window::asicMaster, Instrument::At(reg::memptr_num_bytes), Width::word, bytes);
        // Writing the number of bytes starts the count, and nothing has been taken yet.
        CHECK(on.Get(reg::memptr_bytes_left) == bytes);
        std::vector<std::uint8_t> result;
        // The FIFO holds less than the whole, so its level is asked before each burst and just
        // that many words are taken. A level of 0 ends the loop.
        while (const std::uint32_t level =
                   Read(Window::fpga, reg::Row(reg::fpga::memdata_status).offset, Width::word) & 0x3FF) {
            std::vector<std::uint32_t> words(level);
            ReadPort(Window::fpga, reg::fpga::fifoBurst, words);
            for (const std::uint32_t word : words)
                for (int shift = 0; shift < 32; shift += 8) result.push_back(static_cast<std::uint8_t>(word >> shift));
        }
        CHECK(on.Get(reg::memptr_bytes_left) == 0);
        return result;
    };
    const auto both = pins(4000);  // the two pods in turn
    REQUIRE(both.size() == 4000);
    int changes2 = 0, changes9 = 0;
    // Even bytes are D0 to D7 and odd ones D8 to D15, so the sample before is two bytes back. The
    // loop starts at 2 so that it exists.
    for (std::size_t i = 2; i < both.size(); i += 2) {
        // Only D2 has a signal in the first pod and only D9, bit 1, in the second. Another bit
        // would mean mixed pods.
        CHECK((both[i] | 4) == 4);
        CHECK((both[i + 1] | 2) == 2);
        changes2 += both[i] != both[i - 2];
        changes9 += both[i + 1] != both[i - 1];
    }
    // 2000 samples of 10 ns are 20 us. D2 changes twice each microsecond and D9 once.
    CHECK(std::abs(changes2 - 40) <= 1);
    CHECK(std::abs(changes9 - 20) <= 1);
    // Take one and skip one drops every second byte, which leaves the first pod alone and half the
    // bytes.
    on.Set(reg::memptr_decim_ntake, 1);
    on.Set(reg::memptr_decim_nskip, 1);
    const auto first = pins(4000);
    REQUIRE(first.size() == 2000);
    for (std::size_t i = 0; i < first.size(); ++i)
        if (first[i] != both[2 * i]) FAIL("sample ", i);
}

TEST_CASE("a roll shows what has come so far, frame by frame, until it is stopped") {
    Instrument on("input ch1 triangle freq=0.5 vpp=0.4");
    on.Set(reg::scope_store_N, 4'999'999);  // 1 ms a sample
    on.Set(reg::xs_roll_samples_per_pixel, 15);
    // Set() reaches only the lower 32 of these 40 bits, so the top byte is written first by
    // itself. With all bits set, the part after the trigger doesn't end within the test.
    Write(Window::asicAll, Instrument::At(reg::scope_post_trig_delay), Width::byte, 0xFF);
    on.Set(reg::scope_post_trig_delay, 0xFFFFFFFF);
    on.Arm();
    std::vector<std::uint8_t> newest;
    for (int frame = 0; frame < 10; ++frame) {
        on.Pass(0.12);
        CHECK(on.Done());
        // The address read is that of the newest sample, so four bytes from 3 before it end with
        // it.
        newest = on.Download(0, on.Get(reg::xs_read_address_p0) + (1 << 22) - 3, 4);
        // The triangle has a period of 2 s and its top at 0.5 s. The remainder gives the distance
        // from that top, 0 to 1 s, which becomes -0.2 to 0.2 V, with the sign turned round.
        const double level = std::abs(std::remainder(on->Now() / double{second} - 0.5, 2)) * 0.4 - 0.2;
        CHECK(std::abs(newest[3] - (128 - level * 476.2)) < 3);
        // Takes the finished sign back, so that the next round sees that another frame has come.
        on.Link(reg::meas_config, 16);
        CHECK(!on.Done());
    }
    // Ten frames of 0.12 s are 1200 samples, and at 15 a pixel they fill the last 80 of 640.
    CHECK(on.GetLink(reg::roll_first_bucket) == doctest::Approx(640 - 1200 / 15).epsilon(0.02));
    on.Link(reg::fm_strobe, 4);
    on.Pass(1);
    // A second more of signal after the stop must not reach the memory.
    CHECK(on.Download(0, on.Get(reg::xs_read_address_p0) + (1 << 22) - 3, 4) == newest);
}

TEST_CASE("inputs take signals, keep them, and say what is wrong with others") {
    PoweredBoard on("input ch1 square freq=5000 vpp=2\n");
    const std::pair<const char*, const char*> wrong[] = {
        {"input ch9 sine", "no input 'ch9', but ch1 to ch4, ext and d0 to d15"},
        {"input ch1 saw", "the signal must be one of "},
        {"input ch1 sine freq=1k", "must be a number"},
        {"input ch1 sine width=1", "'width' is no value of this input; it takes freq, vpp, offset and phase"},
        {"input ch1 pulse freq=1e6 width=2e-6", "shorter than the period"},
        {"input ch1 drawn 0:0 1e-4", "written as seconds:volts"},
        {"input ch1 drawn 0:0 1e-4:1 1e-4:0", "times must rise"},
        {"input ch1 drawn 0:0 1e-4:1 period=1e-4", "before the period's end"},
    };
    // Only the telling part of each answer is compared, so the rest of its wording may change.
    for (const auto& [line, answer] : wrong) CHECK(on.Run(line).find(answer) != std::string::npos);
    // None of the wrong lines has touched channel 1: it still has the square from the start.
    CHECK(on.Run("status").find("ch1=square ch2=compensation") != std::string::npos);

    // The lock is kept to the end, as the panel and its signals are now used directly and not over
    // the bus.
    const auto lock = Lock();
    PatchPanel& panel = on->Get<PatchPanel>();
    panel.SetOutput(Output::demo, MakeConstant(3));
    // The demo output takes the place of the square that was there, until an input is given by
    // hand.
    panel.Lend(PatchPanel::channel1, Output::demo);
    CHECK(panel.Channel(0)->Level(0) == 3);
    CHECK(on->Run("input ch1 dc offset=1") == "ok");  // holds against what only borrows the input
    CHECK(panel.Channel(0)->Level(0) == 1);

    CHECK(on->Run("input ch1 drawn 0:0 1e-4:0 2e-4:2 period=5e-4") == "ok");  // it falls until the next period
    // 1.5e-4 into the second period, the signal is halfway up from 0 to 2 V. At 3.5e-4 it is
    // halfway down the slope from 2e-4 to 5e-4, so both are 1 V.
    CHECK(panel.Channel(0)->Level(FromSeconds(6.5e-4)) == doctest::Approx(1));
    CHECK(panel.Channel(0)->Level(FromSeconds(8.5e-4)) == doctest::Approx(1));
}

TEST_CASE("segments: no trigger is missed, each has its record and its time, and the chosen one is shown") {
    // Channel 3 rises by a code in 5 ms: it tells how late a segment is.
    Instrument on("input ch1 pulse freq=50e3 width=1e-6 vpp=0.2\ninput ch3 triangle freq=0.5 vpp=0.4");
    // Eight rows of 256 bytes hold 2048 samples, about 4.1 us. Two halves take turns, so each
    // moves on by the rows of two segments.
    constexpr int rows = 8, step = 2 * rows;
    const auto setUp = [&](int segments, int control) {
        on.Set(reg::scope_post_trig_delay, 156);  // 1 us
        on.Set(reg::pre_trig_delay, 200);
        // The first half has rows 0 to 7 and the second 8 to 15. Even segments go to the first,
        // odd ones to the second, and both advance by step.
        on.Set(reg::xs_write_row_max_p0, rows - 1);
        on.Set(reg::xs_write_row_min_p1, rows);
        on.Set(reg::xs_write_row_max_p1, 2 * rows - 1);
        on.Set(reg::xs_seg_row_incr, step);
        on.Set(reg::num_segments, segments);
        on.Set(reg::seg_mem_ctl, control);
        on.Arm();
    };
    // Chooses a segment by its first row, in both halves, and returns the address of its trigger.
    const auto show = [&](int segment) {
        for (const reg::Asic row : {reg::xs_last_write_row_min_p0, reg::xs_last_write_row_min_p1})
            on.Set(row, rows * segment);
        return on.Get(reg::xs_read_address_p0);
    };
    // The first sample of channel 3 at the trigger serves as a slow clock for the segment.
    const auto level = [&](int segment) { return int{on.Download(2, show(segment), 4)[0]}; };
    // Reads the segments in order, as the software would while they come: wait for a half to be
    // ready, take its results, hand it back.
    const auto readTimes = [&](int segments) {
        std::vector<double> times;
        double time = 0, fineBefore = 0;
        on.Set(reg::set_sync_acq_ready_to_run, 15);
        for (int i = 0; i < segments; ++i) {
            const int half = i % 2, ready = half == 0 ? 0x50 : 0xA0;
            // Two bits belong to each half and both must be set. The first half that isn't ready
            // ends the list, so asking for too many does no harm.
            if ((on.Get(reg::sync_acq_run_status) & ready) != static_cast<unsigned>(ready)) break;
            CHECK(on.Get(reg::xs_read_address_p0 + half) == static_cast<unsigned>(256 * rows * i));
            const double fine = on.Get(reg::xs_ti_result_p0 + half) * 2.5e-12;
            // The tag counts 6.4 ns steps from the segment before. Each trigger lies a fine part
            // ahead of its step, so the earlier fine part is added and this one taken off.
            if (i > 0) time += on.Get(reg::timeTag_data_pph0 + half) * 6.4e-9 + fineBefore - fine;
            fineBefore = fine;
            times.push_back(time);
            // Bits 0 and 2 give back the first half, bits 1 and 3 the second.
            on.Set(reg::set_sync_acq_ready_to_run, half == 0 ? 5 : 10);
        }
        on.Set(reg::clr_sync_acq_ready_to_run, 15);
        return times;
    };

    setUp(2000, 10);
    // No segment has come yet; the first will be number 0.
    CHECK(on.Get(reg::segment_number) == 0xFFFF);
    on.Pass(0.03);
    // 30 ms bring 1500 pulses, so the last number is close to 1499. The difference is unsigned: a
    // number below 1490 becomes huge and fails as well.
    CHECK(on.Look([&] { return on.Get(reg::segment_number) - 1490 < 10; }));
    CHECK(!on.Done());
    // 50 ms in all would be enough for 2500 pulses, more than the 2000 segments need.
    on.Pass(0.02);
    CHECK(on.Look([&] { return on.Done(); }));
    CHECK(on.Get(reg::segment_number) == 1999);
    const std::vector<double> times = readTimes(2001);
    // One more was asked for than exists, so this also shows that the list ends at the right
    // place.
    REQUIRE(times.size() == 2000);
    // The pulses are 20 us apart. 5 ps allow for two of the fine steps, and an error that added up
    // over 2000 segments would show.
    for (int i = 0; i < 2000; ++i) CHECK(std::abs(times[i] - i * 20e-6) < 5e-12);
    CHECK(show(1234) == 1234 * 256 * rows);
    // The triangle climbs 0.4 V in a second, and 2000 segments take 40 ms: about 7.6 codes.
    CHECK(std::abs(level(1999) - level(0) - 0.4 * 476 * 0.04) < 3);

    // Silence: an automatic trigger brings one segment only. A stop keeps what has come.
    REQUIRE(on.Run("input ch1 dc offset=-0.1") == "ok");
    setUp(10, 10);
    on.Pass(0.1);
    CHECK(show(1234) == 1234 * 256 * rows);  // the old ones are still there
    on.Set(reg::auto_trigger, 1);
    on.Pass(0.1);
    // Number 0 is the first segment. Going on by itself would have brought many more in 0.1 s.
    CHECK(on.Get(reg::segment_number) == 0);
    CHECK((on.Get(reg::tb_status) & 0x370) == 0x160);
    on.Link(reg::fm_strobe, 4);
    CHECK(readTimes(10).size() == 1);

    // In circles the oldest make room, until somebody stops.
    REQUIRE(on.Run("input ch1 pulse freq=50e3 width=1e-6 vpp=0.2") == "ok");
    on.Set(reg::auto_trigger, 0);
    setUp(10, 14);
    // The half period keeps the stop away from a pulse, so none is just being stored when the
    // number is read.
    on.Pass(33.5 * 20e-6);
    // Clears the counter, so that the 0 at the end speaks only for the time after the stop.
    on.Get(reg::acq_counter);
    CHECK(!on.Done());
    const unsigned last = on.Get(reg::segment_number);
    on.Set(reg::seg_mem_ctl, 1);
    on.Pass(1e-3);
    CHECK(on.Get(reg::segment_number) == last);
    CHECK(on.Get(reg::acq_counter) == 0);
}

TEST_CASE("a series brings the software the last of many records") {
    struct Compared final : Series {
        int count = 0;
        bool isOver = false;
        bool Begins() override { return true; }
        // Counts each record and ends the series with the hundredth.
        bool GoesOn(const RecordPtr&) override { return ++count < 100; }
        bool KeepsAll() const override { return false; }
        bool IsOver() const override { return isOver; }
    } series;
    Instrument on("input ch1 square freq=1e5 vpp=0.2");
    {
        const auto lock = Lock();
        // The board calls this very object later on. It is declared before the board and so
        // outlives it.
        on->Get<Acquisition>().Add(series);
    }
    const auto run = [&](double seconds) {
        // The count starts anew for each run, or a later one would end too early.
        series.count = 0;
        on.Arm();
        on.Pass(seconds);
        // A record takes 20 us here: about 15 us for both parts, then the wait for the next edge
        // 10 us apart. For 1 ms this looks until 49 have been handled; a run that ends by itself
        // is noticed through Done().
        on.Look([&] { return on.Done() || series.count >= seconds / 20e-6 - 1; });
        return on.Done();
    };
    // 1 ms has room for only some 50 of the 100 records.
    CHECK(!run(1e-3));
    CHECK(series.count > 45);
    CHECK((on.Get(reg::tb_status) & 0x200) != 0);
    on.Link(reg::fm_strobe, 4);  // the last complete one is the record
    CHECK(on.Done());
    // 10 ms would be enough for 500 records, so the count of 100 comes from GoesOn() and not from
    // the time.
    CHECK(run(1e-2));  // it ended by itself
    CHECK(series.count == 100);
    series.isOver = true;  // the first look ends it, with as many as that look had time for
    CHECK(run(1e-3));
    CHECK(series.count > 0);
}
