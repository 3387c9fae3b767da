/*
 * Runs the drivers' start-up and board services against a simulated board and checks what they
 * print, report and leave in registers. The board is powered first; Trace then catches the debug
 * output in a file, and Identify fills in the board id and platform profile for code that depends
 * on them. Callbacks on register reads and writes make the board misbehave or count accesses.
 * Where driver threads may be running, changes to the board are made under board::Lock, which is
 * released again before the test waits for them.
 */
#include <atomic>
#include <chrono>
#include <fstream>
#include <iterator>
#include <thread>
#include <utility>
#include <vector>

#include "hardware/acquisition/hardware_manager.h"
#include "hardware/chips/asic_access.h"
#include "hardware/chips/asic_peripherals.h"
#include "hardware/chips/asic_startup.h"
#include "hardware/chips/clocks_pll.h"
#include "hardware/chips/fpga.h"
#include "hardware/chips/fpga_interrupts.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/chips/temperature_sensor.h"
#include "registers/interrupts.h"
#include "runtime/clocks.h"
#include "runtime/debug_output.h"
#include "runtime/error_log.h"
#include "runtime/hooks/hooks.h"
#include "runtime/platform_profile.h"
#include "tests/board/powered_board.h"

using namespace orvista;
using namespace std::chrono_literals;

namespace {

// What the drivers print while this exists.
class Trace {
public:
    // Declared after the PoweredBoard whose folder it writes to, so it is destroyed first and the
    // file is closed while that board still exists.
    explicit Trace(const std::filesystem::path& folder) : mPath(folder / "trace.txt") {
        SetDebugOutputs(debugToLogFile);
        OpenDebugLogFile(mPath.string());
    }
    ~Trace() {
        CloseDebugLogFile();
        SetDebugOutputs(debugToServer);
    }
    // Opens and reads the file anew on each call, so a check sees what has reached it by then.
    std::string Text() const {
        std::ifstream file(mPath);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    bool Has(const std::string& text) const { return Text().find(text) != std::string::npos; }

private:
    std::filesystem::path mPath;
};

// Needs a powered board, because the id is decoded from voltages measured on it. The id is stored
// before the profile is built, as the profile is made from the stored one.
void Identify() {
    SetBoardId(DecodeBoardId(ReadBoardVoltages()));
    IdentifyPlatform(BoardId());
}

}  // namespace

TEST_CASE("every model starts without a complaint") {
    for (const char* model :
         {"model brask", "model brask channels=2 rate=4", "model tarnik bandwidth=1000", "model entry"}) {
        CAPTURE(model);
        PoweredBoard on(model);
        Trace trace(on.root);
        Identify();
        CHECK(PlatformProfile().asics == on->Asics());
        Fpga().Init(true);
        Fpga().ProbePowerOn();
        CHECK(Fpga().IsProbePowerGood());
        Clocks().SetUp(0, !BoardId().fourGigasamples);
        CHECK(StartAsics(PlatformProfile().asics));
        // Shows that the trace caught the start-up at all. Without this the search for complaints
        // below would also pass on an empty file.
        CHECK(trace.Has("Ver: 2.000 Released"));
        for (const char* complaint : {"ERROR", "Expected 0x", "failed", "invalid", "Not Locked"})
            CHECK_FALSE_MESSAGE(trace.Has(complaint), trace.Text());
        Fpga().ShutDown();
    }
}

TEST_CASE("an ASIC that isn't what it should be is named, and start-up goes on") {
    PoweredBoard on;
    Trace trace(on.root);
    // Both ASICs now answer 1, which suits the master but not the slave, so only the slave may be
    // named.
    on->OnRead(reg::sys_params, [](board::Place) { return 1; });
    // ASIC 0 gives back the expected 0x77 and ASIC 1 gives 0, so the mismatch is reported for
    // Hoskar 1.
    on->OnRead(reg::SPARE_storereg1, [](board::Place at) { return at.asic == 1 ? 0 : 0x77; });
    CHECK_FALSE(StartAsics(2));
    CHECK(trace.Has("ERROR: hoskar slave is not configured as a slave\n"));
    CHECK_FALSE(trace.Has("master is not"));
    CHECK(trace.Has("Expected 0x77 got 0x0 Hoskar 1 (Master = 0, Slave = 1)\n"));
    // The slave has its chip_id although StartAsics returned false, so the failed checks didn't
    // cut the start-up short.
    CHECK(Hoskar().ReadRef(slaveAsic, reg::chip_id) == 2);
}

TEST_CASE("a set-up file fixes registers until its first mistake") {
    PoweredBoard on;
    Trace trace(on.root);
    Hoskar().SetUp(on->Asics());
    // Line ends separate like spaces, and 0x10 is read as 16. Parsing stops at 12z, which is no
    // number: the two registers before it keep their values against later writes, while holdoff
    // behind it is never reached and takes the 99.
    ParseHoskarInit("scope_store_N 10 trigMisc 0x10\nxs_data_size 12z holdoff 5");
    Hoskar().WriteRef(masterAsic, reg::scope_store_N, 99);
    Hoskar().WriteRef(masterAsic, reg::trigMisc, 99);
    Hoskar().WriteRef(masterAsic, reg::holdoff, 99);
    CHECK(on->Value(reg::scope_store_N) == 10);
    CHECK(on->Value(reg::trigMisc) == 16);
    CHECK(on->Value(reg::holdoff) == 99);
    ParseHoskarInit("nonsense 1 holdoff 5");
    CHECK(trace.Has("Cannot find register nonsense.  Aborting file parse\n"));
}

TEST_CASE("samples that never come are zeros, not what the buffer held") {
    PoweredBoard on;
    Trace trace(on.root);
    // left is how many words the FIFO still holds and next is the last number handed out, so word
    // i of a good transfer is i + 1.
    std::uint32_t left = 0, next = 0;
    // A look at the status offers at most 1023 words, so a long transfer needs many rounds. 1023
    // is 0x3ff, so no fill level can be mistaken for the 0x400 of an empty FIFO.
    on->OnRead(reg::fpga::memdata_status, [&] { return left == 0 ? 0x400 : std::min(left, 1023u); });
    on->OnFifo([&](std::span<std::uint32_t> words) {
        for (std::uint32_t& word : words) word = left > 0 ? (--left, ++next) : 0xbad;
    });
    // Filled with 7 beforehand, so zeros afterwards can only come from the driver.
    std::vector<std::uint32_t> words(100, 7);
    CHECK(Fpga().ReadMemdataFifo(words) == 0);
    CHECK(words == std::vector<std::uint32_t>(100, 0));
    CHECK(trace.Has("fifo is empty"));

    // Two words more than will come: the last real one is number 100001 at index 100000, and the
    // two places behind it have to be cleared.
    words.assign(100003, 7);
    left = 100001;
    CHECK(Fpga().ReadMemdataFifo(words) == 100001);
    CHECK(words[100000] == 100001);
    CHECK(words[100002] == 0);
}

TEST_CASE("an overloaded input is switched to 1 Mohm at once and the panel is told") {
    PoweredBoard on("model brask channels=2");
    Identify();
    // Static so that lambdas without captures can reach them, and atomic because the handlers may
    // change them while this thread polls. Being static, they are set to 0 explicitly.
    static std::atomic<int> keys, switched;
    keys = switched = 0;
    // Adds 10 besides the channel number, so one call for channel 2 makes 11 and a second call
    // would show.
    InterruptActions().switchToOneMegohm = [](eChanId channel) { switched += 10 + Number(channel); };
    // The hook is global, so the former one is kept and put back at the end for the tests that
    // follow.
    const auto formerKey = std::exchange(hooks::postKey, [](eToken token) { keys += token; });
    Fpga().Init(true);
    Interrupts().CallIndexedHandlers(eInterrupt::channelOverload, true);
    {
        const auto lock = board::Lock();
        on->Interrupt(reg::firstOverloadBit + 1);
    }
    for (int i = 0; i < 2000 && keys == 0; ++i) std::this_thread::sleep_for(1ms);
    CHECK(keys == 94);
    CHECK(switched == 11);
    {
        const auto lock = board::Lock();
        on->Interrupt(15);  // this instrument has no channel 4
    }
    // Gives the driver time to deal with the interrupt. Without the wait the next check could pass
    // before anyone had looked at it.
    for (int i = 0; i < 2000 && !board::GetGpio(0); ++i) std::this_thread::sleep_for(1ms);
    CHECK(keys == 94);
    Fpga().ShutDown();
    hooks::postKey = formerKey;
    InterruptActions() = {};
}

TEST_CASE("a clock that doesn't lock and a shifter that stays busy are reported, and nothing hangs") {
    PoweredBoard on;
    Trace trace(on.root);
    Identify();
    // Both answers stay the same for ever, so the driver's waits can only end by their own time
    // limits.
    on->OnRead(reg::fpga::interrupt_status, [] { return 1u << 18; });
    on->OnRead(reg::fpga::serial_shifter_busy, [] { return 3u; });
    Clocks().SetUp(0, true);
    CHECK(trace.Has("PLL Not Locked after 11ms\n"));
    CHECK(WasReported(eHardwareFault::pllNotLocked));
    CHECK(WasReported(eHardwareFault::acquisitionTimeout));
    CHECK((on->Value(reg::fpga::clock_mode) & 0x1f) == 0x1c);
}

TEST_CASE("the DDR memory of each ASIC holds what is written, over any length") {
    PoweredBoard on;
    Hoskar().SetUp(2);
    std::vector<std::uint32_t> written(1000), read(1000);
    for (std::size_t i = 0; i < written.size(); ++i) written[i] = static_cast<std::uint32_t>(i * i);
    ExtMemory().Write(slaveAsic, 5000, written);
    ExtMemory().Read(slaveAsic, 5000, read);
    CHECK(read == written);
    // The buffer still holds the slave's data, ending in 999 * 999 = 998001. A 0 there shows that
    // the master was really read and that its memory is separate.
    ExtMemory().Read(masterAsic, 5000, read);
    CHECK(read[999] == 0);
}

TEST_CASE("the temperature is read in degrees, or known to be missing") {
    {
        // The board lives in this scope only, because the last check needs it switched off.
        PoweredBoard on;
        TemperatureSensor().SetUpSensor();
        CHECK(TemperatureSensor().ReadTemperature() == 35.0f);
        CHECK(TemperatureSensor().StatusText().find("[80.00C]") != std::string::npos);
    }
    // 4 steps are 0.03125 degrees, so one is 1/128. -12.25 is then a whole -1568 steps and
    // survives the way there and back exactly.
    CHECK(cPellinTempSensor::ToDegrees(4) == 0.03125f);
    CHECK(cPellinTempSensor::ToDegrees(cPellinTempSensor::FromLimit(-12.25f)) == -12.25f);
    CHECK(TemperatureSensor().ReadTemperature() == cPellinTempSensor::noReading);  // the board is off
}

TEST_CASE("settling lasts until the latest deadline, in the board's own time") {
    PoweredBoard on;
    {
        const auto lock = board::Lock();
        // With the clock stopped, board time moves only through pass, so the deadlines can be
        // checked to the millisecond.
        on->SetClockSpeed(0);
    }
    const auto pass = [&](int milliseconds) {
        const auto lock = board::Lock();
        on->Advance(milliseconds * board::millisecond);
    };
    Settling().AddSettling(0.050);
    pass(5);
    // The first deadline is at 50 ms. This one, set at 5 ms, would end at 15 ms and must not
    // shorten it: at 5 + 44 = 49 ms settling still lasts, at 51 ms it is over.
    Settling().AddSettling(0.010);
    pass(44);
    CHECK_FALSE(Settling().IsSettled());
    pass(2);
    CHECK(Settling().IsSettled());
    Settling().AddSettling(0.010);
    // The deadline now lies so far back that a careless comparison of wrapped counter values could
    // take it for one still to come.
    pass(40 * 60'000);  // the counter is half way round
    CHECK(Settling().IsSettled());
    Settling().AddSettling(100);
    Settling().WaitSettled();  // a clock that stands still doesn't hold the instrument
    {
        const auto lock = board::Lock();
        on->SetClockSpeed(100);
    }
    // At a hundredfold speed 5 s of board time take about 50 ms. A wait by the real clock would
    // need 5000 ms and miss the limit.
    const auto start = GetTimeMs();
    Settling().Wait(5);
    CHECK(GetTimeMs() - start < 3000);
}

TEST_CASE("calibrations keep the converters' clocks to themselves, however they nest") {
    PoweredBoard on;
    Trace trace(on.root);
    Identify();
    std::atomic<int> requests = 0;
    {
        const auto lock = board::Lock();
        on->OnWrite(reg::hw_cal_request, [&](board::Place, std::uint64_t) { ++requests; });
    }
    // Waits up to 2 s for one more request and returns as soon as it comes, so the test doesn't
    // depend on the length of the period.
    const auto soonAnother = [&] {
        const int before = requests;
        for (int i = 0; i < 2000 && requests == before; ++i) std::this_thread::sleep_for(1ms);
        return requests > before;
    };
    HwMgr().Open();
    HwMgr().Init();
    CHECK(soonAnother());
    {
        // The inner suspension ends while the outer one still holds. If its end switched the
        // calibration on again, requests would come during the 60 ms below.
        const cSuspendPeriodicCal outer;
        { const cSuspendPeriodicCal inner; }
        std::this_thread::sleep_for(30ms);  // a call that was under way
        const int before = requests;
        std::this_thread::sleep_for(60ms);
        CHECK(requests == before);
    }
    CHECK(soonAnother());
    // Ends the periodic calls before requests goes out of scope, as the board's callback counts in
    // it by reference.
    HwMgr().ShutDown();
}
