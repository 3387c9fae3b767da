/*
 * Works out where the plot hardware starts to read a record and writes it to the registers of the
 * plot's number. ProgramRecordStart leaves a plot alone when ProgramComputedStart answers true for
 * it. Otherwise StartOf turns the map's start into a byte address within the memory ring and a
 * fine word for the time left over. InitRecordAddresses gives all four plots the value that lets
 * the trigger's address count.
 */
#include "hardware/records/record_addresses.h"

#include "hardware/chips/asic_access.h"
#include "hardware/records/acquisition_rows.h"
#include "hardware/records/computed_record.h"

namespace orvista {
namespace {

constexpr std::uint32_t kNoOwnRecord = 0x400000;  // beyond the memory: the trigger's address counts

struct tRecordStart {
    std::uint32_t address;
    std::uint32_t fine;
};

// The address may point some bytes late, and the fine word, in steps of 8 ticks, takes their time back. So it holds
// times on both sides of the sample.
tRecordStart StartOf(const tPlotXMap& map, const cDvrAcqFactors& record, const tPlotXMap::tStart& start) {
    constexpr std::uint32_t fineUsed = 0x4000, fineBits = 0x3fff;
    const std::int64_t ring = MemoryOf(record.Kind()).RingBytes(record);
    const tTicks converter = record.mSamplePeriod / record.mDecimation;
    const std::int64_t lateBytes = (converter % 640 == 0 ? 64 : 48) / (record.Kind() == eAcqKind::analog ? 1 : 2);
    std::int64_t address = start.sample * ConfigFactor(record.mAcqConfig);
    std::uint32_t fine = 0;
    if (map.fineStart) {
        address += lateBytes;
        // The difference is kept as 14 bits in two's complement. With a converter period of 640
        // ticks, 64 late bytes and a fine start of 0 it is -40960 ticks or -5120 steps, stored as
        // 11264.
        fine = fineUsed | (static_cast<std::uint32_t>((start.fine - lateBytes * converter) >> 3) & fineBits);
    }
    // A remainder keeps the sign of its dividend, so a start before the trigger needs the ring
    // added: -40 in a ring of 4096 becomes 4056.
    return {static_cast<std::uint32_t>((address % ring + ring) % ring), fine};
}

}  // namespace

void InitRecordAddresses() {
    for (int plot = 0; plot < 4; ++plot) {
        Hoskar().WriteAllChans(reg::cx_init_addr_main_cur + plot, kNoOwnRecord);
        Hoskar().WriteRef(allAsics, reg::xl_init_addr_main_cur + plot, kNoOwnRecord);
    }
}

void ProgramRecordStart(const tPlotXMap& map, const cDvrAcqFactors& record) {
    if (!record.IsOn() || ProgramComputedStart(map, record)) return;
    const int plot = static_cast<int>(map.index);
    if (record.Kind() == eAcqKind::analog) {
        for (eChanId channel : record.mSources& kAnalogSources) {
            const auto [address, fine] = StartOf(map, record, map.Start(channel));
            Hoskar().WriteChan(channel, reg::cx_ra_offset_main_cur + plot, address);
            Hoskar().WriteChan(channel, reg::cx_ti_offset_main_cur + plot, fine);
        }
        return;
    }
    // Digital and serial records have one start for all their channels, so the first one is taken
    // and a single ASIC gets it.
    const int asic = record.Kind() == eAcqKind::serial ? AsicOf(eChanId::ser1) : masterAsic;
    const auto [address, fine] = StartOf(map, record, map.starts[0]);
    Hoskar().WriteRef(asic, reg::xl_ra_offset_main_cur + plot, address);
    Hoskar().WriteRef(asic, reg::xl_ti_offset_main_cur + plot, fine);
}

}  // namespace orvista
