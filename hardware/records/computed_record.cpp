/*
 * Keeps points that the software computed in DDR memory and leads the plotters to them. Storing
 * copies the points of the screen buffers into the half of each channel's place that was not used
 * last, and only then gives the running plots its address. For the last plots, ComputedRecord
 * hands out a description of these points. The functions that take such a description back
 * recognise it by its address, not by its contents, so callers must pass on the same reference and
 * never a copy.
 */
#include "hardware/records/computed_record.h"

#include <algorithm>
#include <array>
#include <atomic>

#include "hardware/chips/asic_peripherals.h"
#include "hardware/records/acquisition_rows.h"
#include "hardware/records/plot_registers.h"
#include "hardware/records/run_state.h"
#include "hardware/records/waveform_fill.h"

namespace orvista {
namespace {

// Lies beyond all stored points: the 16 halves of 0x20000 bytes end at 0x200000.
constexpr std::uint32_t kNoComputedPoints = 0x400000;  // for the address register
constexpr std::uint32_t kArea = 0x1000000;             // of the DDR memory, in words; addresses count its bytes
// One half of a place: 65,536 points of two bytes.
constexpr std::uint32_t kPlaceBytes = 2 * 65536;

// A window's points: what they were reduced to. Each channel has two places, so that one can be written while the
// plotters read the other.
struct tComputed {
    cDvrAcqFactors record{eAcqKind::analog, LastAcqSetup()};
    int half = 0;
    std::array<double, 4> lateness{};

    // In bytes from the start of the area, as the address registers take it; memory accesses
    // divide it by 4 and add kArea. Zoom, channel number 2 and half 1 give (1 x 4 + 2) x 2 + 1 =
    // 13, so 0x1A0000.
    std::uint32_t AddressOf(eChanId channel, eWindow window) const {
        const auto place =
            (static_cast<std::uint32_t>(Index(window)) * 4 + static_cast<std::uint32_t>(Number(channel))) * 2;
        return (place + static_cast<std::uint32_t>(half)) * kPlaceBytes;
    }
};

std::atomic<int> computedAverages = 1;

std::array<tComputed, 2>& Computed() {
    static std::array<tComputed, 2> computed;
    return computed;
}

// The points begin with the first one that the acquired record covers.
void Describe(cDvrAcqFactors& record, const cDvrAcqFactors& window) {
    const tWaveTime covered = CoveredPoints(LastAcqFactors().analog, window);
    record = window;
    record.mTimeLeftMem = window.mTimeLeftEdge + covered.first * window.mSamplePeriod;
    record.mTimeRightMem = record.mTimeLeftMem + covered.count * window.mSamplePeriod;
    record.mDepth = static_cast<std::uint32_t>(covered.count);
}

// Behind the last point, whose neighbours the plotters look at when they interpolate.
void StoreBeyond(eChanId channel, std::uint32_t address, std::span<const std::uint32_t> points, std::uint32_t count) {
    std::array<std::uint32_t, 16> beyond;
    const std::size_t end = count / 2;  // two points a word
    // The tail must stay inside its own half, or it would overwrite the points that follow it. So
    // it is left out when fewer than 16 words remain, which is from 65,506 points on.
    if (count == 0 || end + beyond.size() > kPlaceBytes / 4) return;
    // With an odd count the last point is the low part of a word that is only half used, and the
    // tail begins with this word. Of 5 points, the last is in the low part of word 2, which gets
    // it twice.
    const std::uint32_t last = count % 2 ? points[end] & 0xFFFF : points[end - 1] >> 16;
    beyond.fill(last << 16 | last);
    ExtMemory().Write(AsicOf(channel), kArea + address / 4 + static_cast<std::uint32_t>(end), beyond);
}

void Store(eWindow window) {
    tComputed& computed = Computed()[Index(window)];
    const ePlotIndex running = PlotOf(window, false);
    Describe(computed.record, LastAcqFactors().Plot(eAcqKind::analog, running));
    // Changed before any address is worked out, so that everything below goes to the half that the
    // plotters don't read. The address register comes last for each channel, when its points and
    // the tail behind them are in place.
    computed.half = 1 - computed.half;
    const std::size_t words = std::min((computed.record.mDepth + 1) / 2, kPlaceBytes / 4);
    const eWaveType type = window == eWindow::main ? eWaveType::screenMain : eWaveType::screenZoom;
    const cDvrAcqFactors& acquired = LastAcqFactors().analog;
    const tPlotXMap samples = MapSamples(running, acquired, computed.record);
    for (const eChanId channel : computed.record.mSources& kAnalogSources) {
        computed.lateness[static_cast<std::size_t>(Number(channel))] = PointLateness(samples, acquired, channel);
        const std::span<std::uint32_t> points = SigWaveBufMgr().GetLaneArray(channel, type);
        const std::uint32_t address = computed.AddressOf(channel, window);
        ExtMemory().Write(AsicOf(channel), kArea + address / 4, points.first(std::min(words, points.size())));
        StoreBeyond(channel, address, points, computed.record.mDepth);
        WritePlot(channel, reg::cx_init_addr_main_cur, running, address);
    }
}

}  // namespace

void StoreComputedRecord(int averages) {
    computedAverages = averages;
    Store(eWindow::main);
    if (LastAcqSetup().IsZoomOn()) Store(eWindow::zoom);
}

int ComputedAverages() {
    return computedAverages;
}

void ForgetComputedRecord() {
    computedAverages = 1;
    for (tComputed& computed : Computed()) computed.record.Reset();
    for (const ePlotIndex plot : kPlots) WritePlot(reg::cx_init_addr_main_cur, plot, kNoComputedPoints);
}

const cDvrAcqFactors* ComputedRecord(ePlotIndex index) {
    // Running plots get none even while points are stored, since Store has already written their
    // addresses.
    if (!IsLast(index)) return nullptr;
    const cDvrAcqFactors& main = Computed()[0].record;
    const cDvrAcqFactors& zoom = Computed()[1].record;
    // The zoom window's own points are finer, but there are none beside it.
    const cDvrXAxis& axis = TimeDriver().Zoom();
    if (IsZoom(index) && zoom.IsOn() && axis.ScrLeft() >= zoom.mTimeLeftMem && axis.ScrRight() <= zoom.mTimeRightMem)
        return &zoom;
    return main.IsOn() ? &main : nullptr;
}

double ComputedLateness(const cDvrAcqFactors& record, eChanId channel) {
    const tComputed& computed = Computed()[&record == &Computed()[0].record ? 0 : 1];
    return computed.lateness[static_cast<std::size_t>(Number(channel))];
}

void ReadComputedRecord(eChanId channel, const cDvrAcqFactors& record, std::span<std::uint32_t> points) {
    const eWindow window = &record == &Computed()[0].record ? eWindow::main : eWindow::zoom;
    // An odd last point takes a whole word. Less is read when the caller has less room.
    const std::size_t words = std::min<std::size_t>((record.mDepth + 1) / 2, points.size());
    ExtMemory().Read(AsicOf(channel), kArea + Computed()[Index(window)].AddressOf(channel, window) / 4,
                     points.first(words));
}

bool ProgramComputedStart(const tPlotXMap& map, const cDvrAcqFactors& record) {
    if (record.Kind() != eAcqKind::analog) return false;
    cBlkUsed& plot = RunState().plots[Number(map.index)];
    // Cleared first, so that a plot which showed computed points before loses the mark when its
    // record lies in acquisition memory again.
    plot.Clear(ePlotMark::alternateRegion);
    for (const eWindow window : {eWindow::main, eWindow::zoom}) {
        const tComputed& computed = Computed()[Index(window)];
        if (&record != &computed.record) continue;
        plot.Set(ePlotMark::alternateRegion);
        // The map counts from the trigger, but the memory begins with the record's first point. If
        // that is point -500 and the plot starts at -480, it begins 20 points or 40 bytes behind
        // the channel's address. A start before the first stored point is moved to that point.
        const std::int64_t first = record.mTimeLeftMem / record.mSamplePeriod;
        for (const eChanId channel : record.mSources& kAnalogSources) {
            const std::int64_t point = std::max<std::int64_t>(map.Start(channel).sample - first, 0);
            WritePlot(channel, reg::cx_init_addr_main_cur, map.index,
                      computed.AddressOf(channel, window) + static_cast<std::uint32_t>(2 * point));
        }
        return true;
    }
    return false;
}

}  // namespace orvista
