/*
 * Programs how the ASICs store converter samples, and reads codes back from the channels that are
 * stored. ProgramStorePath takes one kind of record at a time: analog ones set format, channels,
 * sums and divider of the scope store, digital and serial ones share the logic store. Reading goes
 * by the registers rather than by a record: QuartersOf works out from scope_store_config which
 * quarters a channel has, and the extremes and the mean are read from those.
 */
#include "hardware/records/store_path.h"

#include <algorithm>
#include <bit>

#include "hardware/chips/asic_access.h"
#include "hardware/records/acquisition_rows.h"
#include "hardware/records/run_state.h"
#include "registers/store_path.h"

namespace orvista {
namespace {

std::uint32_t FormatWord(const cDvrAcqFactors& record) {
    const eStoreMode mode = record.mAcqConfig;
    if (IsPlainMode(mode)) return reg::storesAll | (IsDitheredMode(mode) ? reg::storesAnySample : 0);
    if (IsHighResMode(mode)) return reg::storesAll | reg::storesMeans;
    if (!IsPeakMode(mode)) return 0;
    const int sharing = ChannelsSharing(mode);
    return (sharing == 1 ? 0xb00 : sharing == 2 ? 0xf00 : 0x1300) | reg::storesPeaks | 0x20 | reg::storesAnySample;
}

// The ASIC's own channels. One that has four stores two or all.
std::uint32_t ChannelMask(const cDvrAcqFactors& record, int asic) {
    std::uint32_t mask = 0;
    for (eChanId channel : record.mSources& kAnalogSources) {
        const reg::ChannelPlace place = reg::PlaceOfChannel(Number(channel), Hoskar().AsicCount());
        if (place.asic == asic) mask |= 1u << place.block;
    }
    // Blocks 0, 1 and 3 become all four: three can't share the quarters evenly, and QuartersOf
    // divides 4 by the number of stored channels.
    return std::popcount(mask) == 3 ? reg::storedChannels.Mask() : mask;
}

void ProgramScopeStore(const cDvrAcqFactors& record) {
    for (int asic = 0; asic < Hoskar().AsicCount(); ++asic)
        Hoskar().WriteRef(asic, reg::scope_store_config,
                          record.IsOn() ? FormatWord(record) | ChannelMask(record, asic) : 0);
    RunState().channelsPerChip = record.IsOn() ? ChannelsSharing(record.mAcqConfig) : 1;
}

// Pods are stored whole. A bus without channels of its own shows the first one.
std::uint32_t PodBits(const cDvrAcqFactors& record) {
    if (!record.IsOn()) return 0;
    const bool glitches = static_cast<int>(record.mAcqConfig) % 2 == 0;
    std::uint32_t config = glitches ? reg::storesGlitches : 0;
    if (record.mSources.Intersects(kPod2Bits)) config |= reg::storesSecondPod;
    // The first pod also stands in when the second isn't asked for, so a record that is on stores
    // at least one.
    if (record.mSources.Intersects(kPod1Bits) || !(config & reg::storesSecondPod)) config |= reg::storesFirstPod;
    return config;
}

std::uint32_t SerialBits(const cDvrAcqFactors& record) {
    return record.IsOn() ? record.Lanes().storeBits : 0;
}

// A single ASIC has one path for digital channels and serial buses.
void ProgramLogicStore() {
    // Both records are looked up, whichever has changed: on a single ASIC they share one register,
    // and writing one alone would wipe out the bits of the other.
    const tAcqFactorSet& factors = AcqFactors();
    const std::uint32_t pods = PodBits(factors.digital), lanes = SerialBits(factors.serial);
    Hoskar().WriteRef(masterAsic, reg::logic_store_config, Hoskar().HasSlave() ? pods : pods | lanes);
    if (Hoskar().HasSlave()) Hoskar().WriteRef(slaveAsic, reg::logic_store_config, lanes);
}

// The register takes the divider less one: a decimation of 10 gives 9, in a peak mode 4. The
// decimation must be at least 1, in a peak mode 2, or the result wraps around.
std::uint32_t StoreDivider(const cDvrAcqFactors& record) {
    if (!record.IsOn()) return 0;
    return (IsPeakMode(record.mAcqConfig) ? record.mDecimation / 2 : record.mDecimation) - 1;
}

// Sums of n samples are kept in 16 bits: in steps that get coarser with n.
std::uint32_t SumSteps(std::uint32_t samples) {
    // This is the binary logarithm of the sample count, rounded up. 100 samples give 6400 steps,
    // 1000 give 16000 and 20000 give 10000; the result is at most 16384, so the mask cuts nothing
    // off.
    const int bits = std::max<int>(std::bit_width(std::max(samples, 1u) - 1), 1);
    const std::uint32_t steps = bits < 8 ? samples * 64 : bits < 14 ? samples << (14 - bits) : samples >> (bits - 14);
    return steps & 0xffff;
}

void ProgramHighResolution(const cDvrAcqFactors& record) {
    const eStoreMode mode = record.mAcqConfig;
    const std::uint32_t samples = std::max<std::uint32_t>(record.mDecimation / ChannelsSharing(mode), 1);
    const int bits = std::max<int>(std::bit_width(samples - 1), 1);
    const bool sums = record.IsOn() && IsHighResMode(mode);
    // 256 codes of 8 bits still fit into a 16-bit sum; beyond that each doubling takes one more
    // shift, so 1000 samples need 2.
    Hoskar().WriteRef(allAsics, reg::scope_num_hrm_shifts, sums && bits >= 9 ? bits - 8 : 0);
    const std::uint32_t steps = sums ? SumSteps(samples) : IsPlainMode(mode) ? 16384 : 0;
    Hoskar().WriteRef(allAsics, reg::xs_num_samples_per_hrm_cur, steps);
    Hoskar().WriteRef(allAsics, reg::xs_num_samples_per_hrm_hwa_nd, steps);
}

}  // namespace

void InitStorePath() {
    for (reg::Asic id : {reg::scope_store_config, reg::scope_run_hrm_sum, reg::xs_force_local_loads,
                         reg::xl_force_local_loads, reg::logic_store_config})
        Hoskar().WriteRef(allAsics, id, 0);
    Hoskar().WriteRef(allAsics, reg::scope_misc_config, 2);
    SetStoreClocks(eStoreClocks::all);
}

void ProgramStorePath(const cDvrAcqFactors& record) {
    if (record.Kind() == eAcqKind::analog) {
        ProgramScopeStore(record);
        ProgramHighResolution(record);
        Hoskar().WriteRef(allAsics, reg::scope_store_N, StoreDivider(record));
    } else {
        ProgramLogicStore();
        const bool serial = record.Kind() == eAcqKind::serial;
        // On a single ASIC both kinds use one divider, and a digital record that is on decides it.
        // One that is off still writes 0, so the serial record has to be programmed after it.
        if (!serial || Hoskar().HasSlave() || (record.IsOn() && !AcqFactors().digital.IsOn()))
            Hoskar().WriteRef(serial ? AsicOf(eChanId::ser1) : masterAsic, reg::logic_store_N, StoreDivider(record));
    }
}

void SetStoreClocks(eStoreClocks clocks) {
    Hoskar().WriteRef(allAsics, reg::compressor_gated_clk_config, static_cast<std::uint32_t>(clocks));
}

tQuarters QuartersOf(eChanId channel) {
    if (!kAnalogSources.IsMember(channel)) return {};
    const reg::ChannelPlace place = reg::PlaceOfChannel(Number(channel), Hoskar().AsicCount());
    const std::uint32_t stored = Hoskar().ReadRef(place.asic, reg::scope_store_config) & reg::storedChannels.Mask();
    if ((stored >> place.block & 1) == 0) return {};
    // With blocks 0 and 2 stored, block 2 has one channel before it and gets quarters 2 and 3. The
    // check above has made sure that there is at least one channel to divide by.
    const int channels = std::popcount(stored), before = std::popcount(stored & ((1u << place.block) - 1));
    return {place.asic, before * 4 / channels, 4 / channels};
}

tCodeExtremes ReadCodeExtremes(eChanId channel) {
    const tQuarters quarters = QuartersOf(channel);
    if (quarters.count == 0) return {};
    const std::uint32_t value = Hoskar().ReadRef(quarters.asic, reg::scope_c1_maxmin + quarters.first);
    return {reg::highestCode.Of(value), reg::lowestCode.Of(value)};
}

void SumCodes(bool on) {
    Hoskar().WriteRef(allAsics, reg::scope_run_hrm_sum, on ? 1 : 0);
}

double ReadMeanCode(eChanId channel) {
    const tQuarters quarters = QuartersOf(channel);
    if (quarters.count == 0) return 0;
    double sum = 0;
    for (int i = 0; i < quarters.count; ++i)
        sum += static_cast<double>(Hoskar().ReadRef40(quarters.asic, reg::q0_scope_sum + (quarters.first + i)));
    constexpr double perBlock = 8;  // samples of a quarter
    // Two quarters and 100 blocks make 1600 samples. When no block was counted the mean is 0.
    const double blocks = Hoskar().ReadRef(quarters.asic, reg::scope_sum_cnt);
    return blocks > 0 ? sum / (blocks * perBlock * quarters.count) : 0;
}

}  // namespace orvista
