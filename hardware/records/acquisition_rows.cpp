/*
 * Programs which rows of memory the write ports fill, and computes where segments and rings lie in
 * them. Two shared objects run the same code; mAnalog selects their registers, row size and
 * record. ProgramWriteRows() works from the factors of the coming acquisition, ProgramLastRows()
 * from those of the finished one. Ranges go to all ASICs, while a trigger address is read from the
 * one that stores the source.
 */
#include "hardware/records/acquisition_rows.h"

#include "hardware/chips/asic_access.h"

namespace orvista {
namespace {

// The end of the memory is kept free: marks of the last acquisition and interpolated records stand there.
constexpr int kReservedBytes = 512 * 256;

}  // namespace

// The reserve is fixed in bytes, so it takes 512 rows from the analog side but 1024 of the half as
// long rows from the other.
int cAcqMemControl::Rows() const {
    return (static_cast<int>(kMemoryBytes) - kReservedBytes) / RowBytes();
}

// Ranges include both ends, so an idle side still has one row. It is the very last, in the
// reserve, where it can't overwrite a record.
cAcqMemControl::tRows cAcqMemControl::Idle() const {
    const int last = static_cast<int>(kMemoryBytes) / RowBytes() - 1;
    return {last, last};
}

bool cAcqMemControl::IsOn(tAcqFactorSet& factors) const {
    // Digital channels and serial buses share a side, so either one keeps it on.
    return mAnalog ? factors.analog.IsOn() : factors.digital.IsOn() || factors.serial.IsOn();
}

void cAcqMemControl::Write(int port, tRows rows, bool last) {
    const reg::Asic first = mAnalog ? (last ? reg::xs_last_write_row_min_p0 : reg::xs_write_row_min_p0)
                                    : (last ? reg::xl_last_write_row_min_p0 : reg::xl_write_row_min_p0);
    // Each port has two registers in a row, first and last row, so port 1 starts two after port 0.
    Hoskar().WriteRef(allAsics, first + 2 * port, static_cast<std::uint32_t>(rows.first));
    Hoskar().WriteRef(allAsics, first + 2 * port + 1, static_cast<std::uint32_t>(rows.last));
}

void cAcqMemControl::Init() {
    if (mAnalog) {
        for (reg::Asic id :
             {reg::acq_prbs_sync, reg::autotrigger_mask, reg::auto_trigger_delay_config, reg::iaq_config})
            Hoskar().WriteRef(allAsics, id, 0);
        Hoskar().WriteRef(allAsics, reg::acq_write_enab, 1);
        Hoskar().WriteRef(allAsics, reg::acq_allow, 7);
    }
    for (int port = 0; port < 2; ++port) {
        Write(port, Idle());
        Write(port, Idle(), true);
    }
}

void cAcqMemControl::ProgramWriteRows() {
    if (IsOn(AcqFactors()) && AcqSetup().IsSegmented()) {
        // Port 0 gets segment 0 and port 1 segment 1: with 100 rows a segment, rows 0 to 99 and
        // 100 to 199.
        for (const int port : {0, 1}) Write(port, RowsOf(AcqFactors(), port));
        return;
    }
    const tRows rows = IsOn(AcqFactors()) ? tRows{0, Rows() - 1} : Idle();
    Write(0, rows);
    Write(1, rows);
}

void cAcqMemControl::ProgramLastRows(int segment) {
    const tRows rows = IsOn(LastAcqFactors()) ? RowsOf(LastAcqFactors(), segment) : Idle();
    for (const int port : {0, 1}) Write(port, rows, true);
}

// When digital and serial are both on, the digital record gives the size; the serial one counts
// only when it is alone.
int cAcqMemControl::SegmentRows(tAcqFactorSet& factors) const {
    const bool serial = factors.serial.IsOn() && !factors.digital.IsOn();
    const cDvrAcqFactors& record = factors.Of(mAnalog  ? eAcqKind::analog
                                              : serial ? eAcqKind::serial
                                                       : eAcqKind::digital);
    return static_cast<int>(record.mBlocksPerSegment);
}

cAcqMemControl::tRows cAcqMemControl::RowsOf(tAcqFactorSet& factors, int segment) const {
    const int rows = SegmentRows(factors);
    return {rows * segment, rows * (segment + 1) - 1};
}

// Goes by the record's own setup, not the current one, which may have changed since. A segment of
// 100 analog rows wraps after 25600 bytes.
std::uint32_t cAcqMemControl::RingBytes(const cDvrAcqFactors& record) const {
    const int rows = record.Setup().IsSegmented() ? static_cast<int>(record.mBlocksPerSegment) : Rows();
    return static_cast<std::uint32_t>(rows * RowBytes());
}

std::uint32_t cAcqMemControl::TriggerAddress(eChanId source, int port) const {
    // Read addresses take one register per port, unlike the row ranges with their two.
    return Hoskar().ReadRef(AsicOf(source), (mAnalog ? reg::xs_read_address_p0 : reg::xl_read_address_p0) + port);
}

cAcqMemControl& ScopeMemory() {
    static cAcqMemControl control(true);
    return control;
}

cAcqMemControl& LogicMemory() {
    static cAcqMemControl control(false);
    return control;
}

cAcqMemControl& MemoryOf(eAcqKind kind) {
    return kind == eAcqKind::analog ? ScopeMemory() : LogicMemory();
}

int AsicOf(eChanId source) {
    if (!Hoskar().HasSlave()) return masterAsic;
    const bool onSlave = source == eChanId::ch3 || source == eChanId::ch4 || kSerialSources.IsMember(source);
    return onSlave ? slaveAsic : masterAsic;
}

// The slave counts the same acquisitions; reading only clears its counter.
std::uint32_t TakeAcqCount() {
    if (Hoskar().HasSlave()) Hoskar().ReadRef(slaveAsic, reg::acq_counter);
    return Hoskar().ReadRef(masterAsic, reg::acq_counter);
}

}  // namespace orvista
