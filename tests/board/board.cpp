/*
 * Exercises the board model from two sides: tests reach registers, ports, GPIO, UART and the
 * control socket as outside software would, while the PoweredBoard object inspects state, plays
 * the device or moves time from behind. A write from one side is then checked on the other. Most
 * cases build their own PoweredBoard; the last calls PowerOn and PowerOff itself because it needs
 * power-on to fail. Where a case books events or raises interrupts, it holds Lock() meanwhile.
 */
#include "board/board.h"

#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <array>
#include <atomic>
#include <chrono>
#include <thread>

#include "registers/front_panel.h"
#include "registers/interrupts.h"
#include "tests/board/powered_board.h"

using namespace board;

namespace {

// Both overloads give an offset within a window, so callers add a channel block or link port base
// to it.
std::uint32_t At(reg::Asic id) {
    return reg::Row(id).offset;
}
std::uint32_t At(reg::Fpga number) {
    return reg::Row(number).offset;
}

// Polls about once a millisecond for up to 2000 rounds, so a failure takes two seconds or more.
// The condition is evaluated once more at the end, so it must have no side effects and must stay
// true once reached.
template <class Condition>
bool Soon(Condition condition) {
    for (int i = 0; i < 2000 && !condition(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return condition();
}

// Sends all lines at once and returns all replies joined together, so callers search the text
// rather than match one reply.
std::string Ask(const std::string& path, const std::string& lines) {
    const int client = socket(AF_UNIX, SOCK_STREAM, 0);
    sockaddr_un address{};
    address.sun_family = AF_UNIX;
    // Copies at most one byte less than the field; the zeroed struct supplies the terminator.
    path.copy(address.sun_path, sizeof address.sun_path - 1);
    REQUIRE(connect(client, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0);
    REQUIRE(write(client, lines.data(), lines.size()) == static_cast<ssize_t>(lines.size()));
    // Tells the board that no more lines follow, while the reading half stays open. The loop below
    // ends when the board closes its side.
    shutdown(client, SHUT_WR);
    std::string answer;
    char bytes[512];
    for (ssize_t count; (count = read(client, bytes, sizeof bytes)) > 0;) answer.append(bytes, count);
    close(client);
    return answer;
}

}  // namespace

TEST_CASE("a write reaches the registers that its address names, and no others") {
    PoweredBoard on;
    const std::uint32_t gain = At(reg::cx_vpz_gain_main_cur);
    // Block 1 of the slave is channel 3 of the whole board: two channels on the master, then index
    // 1.
    Write(Window::asicSlave, reg::ChannelBlock(1) + gain, Width::word, 77);
    CHECK(on->Value(on->PlaceOf(3), reg::cx_vpz_gain_main_cur) == 77);
    for (int channel = 0; channel < 3; ++channel)
        CHECK(on->Value(on->PlaceOf(channel), reg::cx_vpz_gain_main_cur) == 0);

    Write(Window::asicAll, At(reg::scope_store_N), Width::word, 9);
    CHECK(Read(Window::asicMaster, At(reg::scope_store_N), Width::word) == 9);
    CHECK(Read(Window::asicSlave, At(reg::scope_store_N), Width::word) == 9);

    // Bytes side by side, and a 40-bit register that starts at an odd address.
    Write(Window::asicMaster, At(reg::SPARE_storereg1), Width::byte, 0x1ff);
    // Only the low byte of 0x1ff is stored; the ninth bit must not spill into the neighbouring
    // register.
    CHECK(Read(Window::asicMaster, At(reg::SPARE_storereg1), Width::byte) == 0xff);
    CHECK(Read(Window::asicMaster, At(reg::SPARE_storereg2), Width::byte) == 0);
    Write(Window::asicMaster, At(reg::pre_trig_delay), Width::byte, 0x12);
    // The lowest address holds the most significant byte, so 0x12 followed by 0x34567890 makes
    // 0x1234567890.
    Write(Window::asicMaster, At(reg::pre_trig_delay) + 1, Width::word, 0x34567890);
    CHECK(on->Value(reg::pre_trig_delay) == 0x1234567890);

    // The link ports are the only way to their registers; port 2 writes both.
    Write(Window::asicMaster, At(reg::fm_configC), Width::word, 5);
    // Still 0, because the direct write of 5 had no effect.
    CHECK(Read(Window::asicMaster, reg::SlaveLinkRead(0) + At(reg::fm_configC), Width::word) == 0);
    Write(Window::asicMaster, reg::SlaveLinkWrite(2) + At(reg::fm_configC), Width::word, 6);
    // Must follow the write through port 2, which would otherwise replace the 7 with 6.
    Write(Window::asicMaster, reg::SlaveLinkWrite(1) + At(reg::fm_configC), Width::word, 7);
    CHECK(Read(Window::asicMaster, reg::SlaveLinkRead(0) + At(reg::fm_configC), Width::word) == 6);
    CHECK(Read(Window::asicMaster, reg::SlaveLinkRead(1) + At(reg::fm_configC), Width::word) == 7);

    Write(Window::asicMaster, At(reg::revision), Width::byte, 3);  // read-only
    CHECK(Read(Window::asicMaster, At(reg::revision), Width::byte) == 1);
}

TEST_CASE("device models hear writes and answer reads") {
    PoweredBoard on;
    std::vector<std::uint64_t> heard;
    // Packs place and value into one number: 114 is ASIC 1, unit 1, value 4. One broadcast through
    // port 2 therefore gives four entries.
    on->OnWrite(reg::fm_strobe,
                [&](Place at, std::uint64_t value) { heard.push_back(at.asic * 100 + at.unit * 10 + value); });
    on->OnWrite(reg::scope_screen_delay, [&](Place, std::uint64_t value) { heard.push_back(value); });
    Write(Window::asicAll, reg::SlaveLinkWrite(2) + At(reg::fm_strobe), Width::word, 4);
    Write(Window::asicMaster, At(reg::scope_screen_delay), Width::byte, 1);
    // The handler hears a 40-bit register once, when its last part arrives: 1 in the top byte and
    // 2 below make 0x100000002.
    Write(Window::asicMaster, At(reg::scope_screen_delay) + 1, Width::word, 2);
    CHECK(heard == std::vector<std::uint64_t>{4, 14, 104, 114, 0x100000002});

    std::uint64_t sum = 0xff'ffffffff;
    // Each call counts up, so a second sampling would return 0x10000000000, whose low word is 0.
    // Getting 0xffffffff below shows that the word comes from the same reading as the byte.
    on->OnRead(reg::q1_scope_sum, [&](Place) { return sum++; });
    CHECK(Read(Window::asicMaster, At(reg::q1_scope_sum), Width::byte) == 0xff);  // one reading in two accesses
    CHECK(Read(Window::asicMaster, At(reg::q1_scope_sum) + 1, Width::word) == 0xffffffff);

    std::vector<std::uint32_t> stream;
    // Since assign replaces earlier contents, the check holds only if the whole block arrives in
    // one call.
    on->OnPort(reg::font_port1_base,
               [&](int, std::span<const std::uint32_t> words) { stream.assign(words.begin(), words.end()); });
    const std::uint32_t image[] = {1, 2, 3};
    WritePort(Window::asicMaster, At(reg::font_port1_base), image);
    CHECK(stream == std::vector<std::uint32_t>{1, 2, 3});

    // A reset pulse clears the ASICs and brings their identity back.
    Write(Window::asicAll, At(reg::scope_store_N), Width::word, 9);
    // Starting at 1 makes sure that the line really falls, whatever level it had before.
    for (std::uint32_t level : {1, 0, 1}) Write(Window::fpga, At(reg::fpga::hoskar_control), Width::word, level);
    CHECK(Read(Window::asicSlave, At(reg::scope_store_N), Width::word) == 0);
    CHECK(Read(Window::asicSlave, At(reg::hoskar_id_A), Width::word) == 0x486f736b);
}

TEST_CASE("the DDR memory is reached through its window") {
    PoweredBoard on;
    // The operation is written last, when address and length are already in place. The length
    // register takes the count less one, so 200 words are written as 199 and fit in a byte.
    const auto transfer = [&](std::uint32_t address, std::uint32_t words, std::uint32_t operation) {
        Write(Window::asicMaster, At(reg::ddr_block_ahb_addr), Width::word, address);
        Write(Window::asicMaster, At(reg::ddr_block_ahb_length), Width::byte, words - 1);
        Write(Window::asicMaster, At(reg::ddr_block_operation), Width::byte, operation);
    };
    std::vector<std::uint32_t> line(200), back(200);
    // Repeats the index in all four bytes, so each word differs; the largest, 199, gives
    // 0xc7c7c7c7 without overflow.
    for (std::size_t i = 0; i < line.size(); ++i) line[i] = 0x01010101 * static_cast<std::uint32_t>(i);
    WriteBlock(Window::asicMaster, At(reg::ddr_buf_base), line);
    transfer(0x300000, 200, 1);
    CHECK(on->Ddr(0)[0x300000 + 199] == line[199]);
    // Clears the buffer with zeros, as the old contents would otherwise pass for data read back
    // from memory.
    WriteBlock(Window::asicMaster, At(reg::ddr_buf_base), back);
    // One word fewer than was stored: the last buffer word must keep its 0, which shows that the
    // length is obeyed.
    transfer(0x300000, 199, 4);
    ReadBlock(Window::asicMaster, At(reg::ddr_buf_base), back);
    CHECK(back[198] == line[198]);
    CHECK(back[199] == 0);
    transfer((1u << 25) - 1, 200, 1);  // past the end of the memory
    // Address plus length wraps around in 32 bits, to 199. Neither of these transfers has a check;
    // they only have to return without a crash.
    transfer(0xffffffff, 200, 1);
}

TEST_CASE("an overload interrupts until it has been served") {
    PoweredBoard on;
    // Static, so that the handler can reach it without a capture, and atomic because the handler
    // may run on another thread. The reset is needed because a static outlives one run of the
    // case.
    static std::atomic<int> calls;
    calls = 0;
    SetInterruptHandler([] {
        const std::uint32_t status = Read(Window::fpga, At(reg::fpga::interrupt_status), Width::word);
        // Writing the low half back acknowledges what was served. The high half shows what is
        // latched, the low half what also passes the mask: 0x2000 with mask 0xf000 reads as
        // 0x20002000.
        Write(Window::fpga, At(reg::fpga::interrupt_status), Width::word, status & 0xffff);
        if (status == 0x20002000) ++calls;
    });
    {
        const auto lock = Lock();
        on->Interrupt(reg::firstOverloadBit + 1);
    }
    CHECK(Read(Window::fpga, At(reg::fpga::interrupt_status), Width::word) == 0x20000000);  // masked: latched only
    CHECK(GetGpio(0));
    Write(Window::fpga, At(reg::fpga::interrupt_mask), Width::word, 0xf000);
    CHECK(Soon([] { return calls == 1; }));
    CHECK(Soon([] { return GetGpio(0); }));
    // Checked again once the pin is back at rest: one overload must call the handler once, not
    // repeatedly.
    CHECK(calls == 1);
}

TEST_CASE("what is booked happens at its own board time") {
    PoweredBoard on;
    std::vector<Time> times;
    std::unique_lock lock = Lock();
    // Stops the clock, so that time moves only through Advance and the times can be compared
    // exactly.
    on->SetClockSpeed(0);
    const Time start = on->Now();
    on->After(30 * millisecond, [&] { times.push_back(on->Now() - start); });
    on->After(10 * millisecond, [&] {
        times.push_back(on->Now() - start);
        // Booked from inside an event at 10 ms, it falls due at 15 ms and must still happen within
        // the same advance to 20 ms. The booking at 30 ms stays open.
        on->After(5 * millisecond, [&] { times.push_back(on->Now() - start); });
    });
    on->Advance(20 * millisecond);
    CHECK(times == std::vector<Time>{10 * millisecond, 15 * millisecond});
    CHECK(on->Now() - start == 20 * millisecond);
    on->SetClockSpeed(100);
    // Lets the board play the last booking while the test waits; the guard below protects the
    // vector against that callback.
    lock.unlock();
    CHECK(Soon([&] {
        const auto guard = Lock();
        return times.size() == 3;
    }));
}

TEST_CASE("all that a command changes comes at one instant, however long it takes") {
    PoweredBoard on;
    const std::unique_lock lock = Lock();
    const Time before = on->Now();
    on->OnCommand("slow", "slow", [&](Command&) {
        const Time begin = on->Now();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        return std::to_string(on->Now() - begin);
    });
    // Board time stands still inside the command despite the sleep, then catches up by at least
    // those 5 ms afterwards.
    CHECK(on->Run("slow") == "0");
    CHECK(on->Now() - before >= 5 * millisecond);
}

TEST_CASE("a finger takes its own time, whatever the clock does, and lets go also of a keyboard that doesn't run") {
    PoweredBoard on("model brask\nclock speed=100");
    // Drains the UART without waiting. A message is a type byte and three more, of which the row
    // number and its key bits are used; -1 marks a row that was not mentioned.
    const auto rows = [] {  // the last state of each row that was told
        std::array<int, orvista::keyRows> last;
        last.fill(-1);
        std::uint8_t bytes[4];
        while (UartRead(std::span(bytes, 1), 0) == 1) {
            REQUIRE(bytes[0] == std::uint8_t(orvista::eKbMessage::keyRow));
            REQUIRE(UartRead(std::span(bytes).subspan(1), 0) == 3);
            last[bytes[1]] = bytes[2];
        }
        return last;
    };
    SetGpio(4, true);
    SetGpio(1, true);
    // Throws away what was sent at start, so that the next call sees only the key press.
    rows();
    CHECK(on.Run("key hold RUN_STOP 100") == "ok");
    CHECK(rows()[1] == 8);
    on->SetClockSpeed(0);
    SetGpio(1, false);
    // Outlasts the 100 ms hold in real time, with the board clock stopped and the keyboard off.
    std::this_thread::sleep_for(std::chrono::milliseconds(150));
    SetGpio(1, true);
    // A 0 rather than -1 proves that the release was actually reported after the restart.
    CHECK(rows()[1] == 0);
}

TEST_CASE("the socket belongs to its user and says what would be right") {
    PoweredBoard on("model brask channels=2  # one ASIC\nclock speed=20\n");
    const std::string path = (on.root / "board.sock").string();
    struct stat place;
    REQUIRE(stat(path.c_str(), &place) == 0);
    CHECK((place.st_mode & 0777) == 0600);
    // The status is answered before the next line changes the speed, so it still shows 20 from the
    // configuration.
    CHECK(Ask(path, "status\nclock speed=2\n\n")
              .find("model=brask channels=2 bandwidth=500 rate=5 digital=16 module=lan clock=20") == 0);
    const std::pair<const char*, const char*> wrong[] = {
        {"clok speed=2", "unknown command 'clok'; the board knows "},
        {"clock speed=fast", "speed must be a number in plain units"},
        {"clock sped=2", "'sped' is no value of this clock; it takes speed"},
        {"clock speed=2 now", "'now' is one word too many for clock. Right is: clock speed=20"},
        {"clock speed= 2", "write values as name=value, without blanks"},
        {"overload 3", "the output must be one of wavegen, not '3'"},
        {"model tarnik", "the model can't change while the board is on"},
    };
    for (const auto& [line, answer] : wrong) {
        CAPTURE(line);
        CHECK(Ask(path, std::string(line) + "\n").find(std::string("error: ") + answer) == 0);
    }
    // One character more than 2^20 and no newline: the length alone must bring the refusal.
    CHECK(Ask(path, std::string((1 << 20) + 1, 'x')).find("error: a line may have up to") != std::string::npos);
}

TEST_CASE("a wrong board.conf keeps the board off and names its line, a right one connects its signals") {
    // A writable array, because mkdtemp replaces the X characters in place.
    char name[] = "/tmp/board-XXXXXX";
    const std::filesystem::path root = mkdtemp(name);
    std::string error;
    const std::pair<const char*, const char*> wrong[] = {{"brask channels=3", "channels must be one of 2, 4"},
                                                         {"entry digital=16", "digital must be one of 0, 8"},
                                                         {"tarnik digital=0", "digital must be one of 16"}};
    for (const auto& [model, reason] : wrong) {
        std::ofstream(root / "board.conf") << "# my board\nmodel " << model << "\n";
        CHECK_FALSE(PowerOn(root.string(), error));
        CHECK(error.starts_with(std::string("board.conf, line 2: ") + reason + ". Right is: model brask"));
    }

    std::ofstream(root / "board.conf") << "bus can line=ch1 123:01\n";
    REQUIRE(PowerOn(root.string(), error));
    CHECK(Ask(root / "board.sock", "status\n").find("ch1=can.line") != std::string::npos);
    // Comes before the removal, as the socket of the running board lies in this directory.
    PowerOff();
    std::filesystem::remove_all(root);
}
