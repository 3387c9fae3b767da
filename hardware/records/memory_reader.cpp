/*
 * Streams bytes from an ASIC's memory through the FPGA's FIFO to the caller. The constructor takes
 * the lock, sets up the engine of the source and the FIFO, and gives the byte count last; Read can
 * then be called piece by piece, with mLeft telling what is still to come. The destructor takes
 * the count back and idles the FIFO.
 */
#include "hardware/records/memory_reader.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "hardware/chips/asic_access.h"
#include "hardware/chips/fpga.h"
#include "hardware/records/acquisition_rows.h"
#include "registers/memory_access.h"

namespace orvista {
namespace {

// One lock for all transfers. It isn't recursive, so a thread has to end its transfer before it
// begins another.
std::mutex& FifoLock() {
    static std::mutex lock;
    return lock;
}

// What the FPGA's FIFO takes.
constexpr std::uint32_t kSampleStream = 0, kDdrStream = 3, kIdle = 27;

}  // namespace

// The channels' engines have the same registers in the same order as that of the digital path.
void cMemoryTransfer::Write(reg::Asic which, std::uint32_t value) {
    if (kAnalogSources.IsMember(mSource))
        Hoskar().WriteChan(mSource, reg::cx_memptr_num_bytes + (which - reg::memptr_num_bytes), value);
    else
        Hoskar().WriteRef(AsicOf(mSource), which, value);
}

cMemoryTransfer::cMemoryTransfer(eChanId source, tPlace place, std::size_t bytes)
    : mLock(FifoLock()), mSource(source), mLeft(bytes) {
    const cAcqMemControl& memory = kAnalogSources.IsMember(source) ? ScopeMemory() : LogicMemory();
    // The engine's rows have half the size; the last one is the second half of its row.
    Write(reg::memptr_read_row_min, 0);
    // With 8192 rows the last half row is 8191 * 2 + 1 = 16383.
    Write(reg::memptr_read_row_max, static_cast<std::uint32_t>(memory.Rows() - 1) * 2 + 1);
    // A lane goes before `ddr` when both are given.
    Write(reg::memptr_read_config, place.lane >= 0 ? reg::pointerReadsSerial + static_cast<std::uint32_t>(place.lane)
                                   : place.ddr     ? reg::pointerReadsDdr
                                                   : 0);
    Write(reg::memptr_ddr2_row_mask, 0);
    Write(reg::memptr_ddr2_row_incr, static_cast<std::uint32_t>(place.blockStep));
    Write(reg::memptr_decim_ntake, reg::pointerTakesAll);
    Write(reg::memptr_decim_nskip, 0);
    Write(reg::memptr_first_read_addr, place.address);
    Fpga().WriteReg(reg::fpga::memdata_fifo_sel, place.ddr ? kDdrStream : kSampleStream);
    Fpga().WriteReg(reg::fpga::memdata_fifo_init, 1);
    // Rounded up to whole words, since the FIFO gives nothing smaller: 10 bytes ask for 12.
    Write(reg::memptr_num_bytes, static_cast<std::uint32_t>(bytes + 3) & ~3u);
}

// The lock is a member and is released after this body, so the next transfer finds the FIFO idle.
cMemoryTransfer::~cMemoryTransfer() {
    Write(reg::memptr_num_bytes, 0);
    Fpga().WriteReg(reg::fpga::memdata_fifo_sel, kIdle);
}

std::size_t cMemoryTransfer::Read(std::span<std::byte> bytes) {
    if (bytes.empty()) return 0;
    const std::size_t wanted = std::min(bytes.size(), mLeft);
    const std::size_t whole = wanted / 4;
    std::size_t done = 0;
    // Words go straight to an aligned target; any other gets them by way of a buffer.
    if (reinterpret_cast<std::uintptr_t>(bytes.data()) % 4 == 0) {
        done = 4 * Fpga().ReadMemdataFifo({reinterpret_cast<std::uint32_t*>(bytes.data()), whole});
    } else {
        std::array<std::uint32_t, 1024> words;
        while (done / 4 < whole) {
            const std::size_t came =
                Fpga().ReadMemdataFifo(std::span(words).first(std::min(words.size(), whole - done / 4)));
            std::memcpy(bytes.data() + done, words.data(), 4 * came);
            done += 4 * came;
            if (came == 0) break;
        }
    }
    // Of 10 bytes the last 2 come from a third word, whose other half is lost. That is why only
    // the last piece may have an odd size. After a shortfall no further word is tried.
    if (done == 4 * whole && wanted % 4 != 0) {
        const std::uint32_t word = Fpga().ReadMemdataWord();
        std::memcpy(bytes.data() + done, &word, wanted % 4);
        done = wanted;
    }
    std::memset(bytes.data() + done, 0, bytes.size() - done);
    mLeft -= done;
    return done;
}

}  // namespace orvista
