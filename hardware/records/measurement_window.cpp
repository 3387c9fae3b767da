/*
 * Tells the ASICs which records to copy for the measurements and where to, and reads from them
 * whether that is done. For a plot index ProgramMeasurement sets the paths of the three kinds with
 * ProgramPaths, then the places, shifts and formats with ProgramCopies. The layout is kept nowhere
 * but in the registers: GetMeasCopy reads back what ProgramCopies wrote, so the two have to change
 * together.
 */
#include "hardware/records/measurement_window.h"

#include <algorithm>

#include "hardware/chips/asic_access.h"
#include "hardware/records/acquisition_rows.h"
#include "hardware/records/record_addresses.h"
#include "hardware/records/reducers.h"
#include "hardware/records/run_state.h"
#include "registers/measurement_copies.h"

namespace orvista {
namespace {

// Each plot index has an area of its own.
constexpr std::uint32_t kFirstArea = 16'826'368, kAreaBytes = 3'145'728;

constexpr int kAnalogPort = 0, kDigitalPort = 1, kBothPorts = 2;

// The register counts blocks, so an address has to be a multiple of the block size or its
// remainder is lost. With blocks of 64 bytes the first area, at 16826368, is block 262912.
std::uint32_t LocationWord(std::uint32_t address) {
    return reg::copyInDdr | address / reg::copyBlockBytes;
}

// The size of one source's copy, not of all together: a depth of 1000 gives 2000 bytes with narrow
// points and 4000 otherwise. 0 means that there is no copy.
std::int64_t CopyBytes(const cDvrAcqFactors& window) {
    if (!window.IsOn()) return 0;
    const bool narrow = window.Kind() == eAcqKind::analog ? IsHighResMode(window.mAcqConfig)
                                                          : window.mAcqConfig == eStoreMode::onePodGlitch;
    return std::int64_t{window.mDepth} * (narrow ? 2 : 4);
}

int DigitalFormat(const cDvrAcqFactors& window) {
    switch (window.mAcqConfig) {
        case eStoreMode::onePodGlitch:
            return window.mSources.Intersects(kPod2Bits) ? reg::copySecondPod : reg::copyFirstPod;
        case eStoreMode::twoLanesGlitch:
            return reg::copyTwoLanes;
        case eStoreMode::fourLanesGlitch:
            return reg::copyFourLanes;
        default:
            return reg::copyBothPods;
    }
}

// How often the smaller of two copies may double before it outgrows the other: so much wider can its blocks stand.
int Doublings(std::int64_t small, std::int64_t large) {
    // For 1000 and 5000 bytes it counts 2000 and 4000 and stops at 8000, so the result is 2. An
    // empty copy, or one that is already the larger, gives 0.
    int count = 0;
    while (count < 8 && small > 0 && (small <<= 1) <= large) ++count;
    return count;
}

// Copies of one area lie interleaved: analog ones in every other block when digital ones stand between them.
void ProgramCopies(ePlotIndex index) {
    const int plot = static_cast<int>(index);
    const cDvrAcqFactors& analog = AcqFactors().Plot(eAcqKind::analog, index);
    const cDvrAcqFactors& serial = AcqFactors().Plot(eAcqKind::serial, index);
    const cDvrAcqFactors& pods = AcqFactors().Plot(eAcqKind::digital, index);
    // A single ASIC has one digital copy, which the serial buses get when no pods are on. With a
    // slave they have their copy there, programmed at the end.
    const cDvrAcqFactors& digital = pods.IsOn() || Hoskar().HasSlave() ? pods : serial;
    const std::int64_t analogBytes = CopyBytes(analog), digitalBytes = CopyBytes(digital);
    // All channels get the same shift, so serial buses alone, even on the slave, are enough to
    // spread the analog blocks.
    const int kinds = analogBytes > 0 && (digitalBytes > 0 || serial.IsOn()) ? 2 : 1;
    // The shift adds up one step for the other kind, the doublings, and the channels that share.
    // With 4000 analog and 8000 digital bytes and ChannelsSharing at 2 it is 1 + 1 + 1 = 3, so a
    // channel's blocks stand 8 apart; digitalShift is 1 + 0, every other block.
    const int analogShift = kinds - 1 + (kinds > 1 ? Doublings(analogBytes, digitalBytes) : 0) +
                            (analog.IsOn() ? ChannelsSharing(analog.mAcqConfig) / 2 : 0);
    const int digitalShift = kinds - 1 + (kinds > 1 ? Doublings(digitalBytes, analogBytes) : 0);

    const std::uint32_t area = kFirstArea + static_cast<std::uint32_t>(plot) * kAreaBytes;
    std::uint32_t place = area;
    for (eChanId channel : kAnalogSources) {
        // A channel that isn't copied is marked so and takes no place; the next one that is copied
        // moves up.
        const bool on = analog.IsOn() && analog.mSources.IsMember(channel);
        Hoskar().WriteChan(channel, reg::cx_meas_loc_main_cur + plot, on ? LocationWord(place) : reg::notCopied);
        // With two kinds the channels start two blocks apart, which leaves the block between them
        // to the digital copy.
        if (on) place += reg::copyBlockBytes * static_cast<std::uint32_t>(kinds);
    }
    Hoskar().WriteAllChans(reg::cx_meas_ddr2_shifts_main_cur + plot, static_cast<std::uint32_t>(analogShift));
    if (analog.IsOn())
        Hoskar().WriteAllChans(reg::cx_meas_data_format_main_cur + plot,
                               IsHighResMode(analog.mAcqConfig) ? reg::copyMeans : reg::copyPeaks);

    // The registers of the four plot indexes follow each other, so `plot` is simply added to the
    // first one. The format is left alone when nothing is copied.
    const auto programDigital = [&](int asic, const cDvrAcqFactors& window, std::uint32_t address, int shift) {
        Hoskar().WriteRef(asic, reg::xl_meas_loc_main_cur + plot,
                          window.IsOn() ? LocationWord(address) : reg::notCopied);
        Hoskar().WriteRef(asic, reg::xl_meas_ddr2_shifts_main_cur + plot, static_cast<std::uint32_t>(shift));
        if (window.IsOn())
            Hoskar().WriteRef(asic, reg::xl_meas_data_format_main_cur + plot,
                              static_cast<std::uint32_t>(DigitalFormat(window)));
    };
    const std::uint32_t beside = area + (kinds > 1 ? reg::copyBlockBytes : 0);
    programDigital(masterAsic, digital, beside, digitalShift);
    // The slave has its serial buses' copies between those of its channels.
    if (Hoskar().HasSlave()) programDigital(slaveAsic, serial, area + reg::copyBlockBytes, 1);
}

void ProgramPaths(eAcqKind kind, ePlotIndex index) {
    const cDvrAcqFactors& record = FactorsOf(kind, index).record;
    if (!record.IsOn()) return;
    // A single ASIC has one path for both kinds, and only digital channels are copied from it.
    if (kind == eAcqKind::serial && !Hoskar().HasSlave() && FactorsOf(eAcqKind::digital, index).record.IsOn()) return;
    // Without a valid map the path keeps its earlier setting.
    const tPlotXMap map = SampleMap(kind, index);
    if (!map.IsValid()) return;
    ProgramRecordStart(map, record);
    const cBlkUsed& plot = RunState().plots[static_cast<std::size_t>(index)];
    // Points that were interpolated or made in high resolution get unit buckets in place of the
    // map's reduction.
    const bool finishedPoints =
        kind == eAcqKind::analog && (plot.Is(ePlotMark::interpolated) || plot.Is(ePlotMark::highResolution));
    finishedPoints ? ProgramUnitBuckets(eReducer::measurement, map) : ProgramReducer(eReducer::measurement, map);
}

// A record without sources of a port has nothing to wait for there.
bool HasAll(const tAcqFactorSet& record, std::uint32_t bits) {
    const bool digital = record.digital.IsOn() || record.serial.IsOn();
    const bool analog = record.analog.IsOn() || !digital;  // without any source the trigger still counts
    for (int asic = 0; asic < Hoskar().AsicCount(); ++asic) {
        // All of the bits have to be set, on each ASIC: with recordDone there but copiesDone
        // missing the masked value differs from `bits`, and the record isn't complete yet.
        if (analog && (Hoskar().ReadSlReg(asic, kAnalogPort, reg::meas_config) & bits) != bits) return false;
        if (digital && (Hoskar().ReadSlReg(asic, kDigitalPort, reg::meas_config) & bits) != bits) return false;
    }
    return true;
}

}  // namespace

void InitMeasurement() {
    Hoskar().WriteAllChans(reg::cx_meas_config, 0);
    Hoskar().WriteAllChans(reg::cx_meas_prbs_enable, 63);
    Hoskar().WriteRef(allAsics, reg::meas_write_window, 4);
    Hoskar().WriteRef(allAsics, reg::xl_meas_config, 15);
    Hoskar().WriteSlReg(allAsics, kBothPorts, reg::meas_config, 0);
    // Until ProgramCopies gives them a place, GetMeasCopy finds no copy for any of the plot
    // indexes.
    for (int plot = 0; plot < 4; ++plot) {
        Hoskar().WriteAllChans(reg::cx_meas_loc_main_cur + plot, reg::notCopied);
        Hoskar().WriteRef(allAsics, reg::xl_meas_loc_main_cur + plot, reg::notCopied);
    }
    InitRecordAddresses();
    InitReducers();
}

void ProgramMeasurement(bool lastOnly) {
    const auto program = [](ePlotIndex index) {
        for (eAcqKind kind : {eAcqKind::analog, eAcqKind::digital, eAcqKind::serial}) ProgramPaths(kind, index);
        ProgramCopies(index);
    };
    if (!lastOnly) program(ePlotIndex::main);
    program(ePlotIndex::mainLast);
    // With the zoom off its registers keep what they had, so whoever reads copies has to ask for
    // the zoom first, as ReadMeasurementCopies does.
    if (!AcqSetup().IsZoomOn()) return;
    if (!lastOnly) program(ePlotIndex::zoom);
    program(ePlotIndex::zoomLast);
}

void ClearMeasurementDone() {
    Hoskar().WriteSlReg(allAsics, kBothPorts, reg::meas_config, 16);
}

bool IsMeasurementDone(const tAcqFactorSet& record) {
    return HasAll(record, reg::recordDone | reg::copiesDone);
}

bool IsLastPlotMeasured() {
    // The digital port is asked only when the last record has no analog sources.
    const int port = LastAcqFactors().analog.IsOn() ? kAnalogPort : kDigitalPort;
    return (Hoskar().ReadSlReg(masterAsic, port, reg::meas_config) & reg::lastPlotsCopied) != 0;
}

tMeasCopy GetMeasCopy(eChanId source, ePlotIndex index) {
    const int plot = static_cast<int>(index), asic = AsicOf(source);
    const bool analog = kAnalogSources.IsMember(source);
    const auto read = [&](reg::Asic channel, reg::Asic digital) {
        return analog ? Hoskar().ReadChan(source, channel + plot) : Hoskar().ReadRef(asic, digital + plot);
    };
    const std::uint32_t location = read(reg::cx_meas_loc_main_cur, reg::xl_meas_loc_main_cur);
    if (location == reg::notCopied || !(location & reg::copyInDdr)) return {};
    // Undoes LocationWord: the mask drops the flag and keeps the block number, which needs the
    // flag to be a single bit above all block numbers. As the areas begin well above 0, address 0
    // is free to mean that there is no copy.
    return {(location & (reg::copyInDdr - 1)) * reg::copyBlockBytes,
            static_cast<int>(read(reg::cx_meas_ddr2_shifts_main_cur, reg::xl_meas_ddr2_shifts_main_cur)),
            static_cast<int>(read(reg::cx_meas_data_format_main_cur, reg::xl_meas_data_format_main_cur))};
}

}  // namespace orvista
