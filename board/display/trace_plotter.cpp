/*
 * Turns finished and growing records into the picture of the traces. When a record is to be drawn,
 * the registers are read into a view that holds the record and all its plots; the picture and the
 * touched bars are made from this view only when asked for, and kept until a new record or a
 * computed address makes them stale. A record that is still growing gets a view and a picture of
 * its own. The layer given to the mixer shows the old picture, with the grown part of the new one
 * pushed in from the left.
 */
#include "board/display/trace_plotter.h"

#include <algorithm>
#include <utility>

#include "board/display/plane_mixer.h"
#include "board/display/xy_figure.h"
#include "registers/frame_managers.h"
#include "registers/trace_plotters.h"

namespace board {

namespace {

const Attach<TracePlotter> attach;

bool IsJoined(const Board& board) {
    return (board.Value(reg::fm_configC) & reg::frameJoinsPoints) != 0;
}

}  // namespace

TracePlotter::TracePlotter(Board& board) : mBoard(board) {
    board.Get<Acquisition>().OnDraw([this](const std::shared_ptr<const FinishedRecord>& record, bool again) {
        // Leavers run while the old view and its picture are still in place. Listeners run after
        // the change, with both results marked stale, so a listener that asks for the picture gets
        // the new one.
        for (const auto& leaver : mLeavers) leaver();
        mView = Read(record, again);
        mDrawn = mIsTouchedKnown = false;
        for (const auto& listener : mListeners) listener(again);
    });
    // The address registers of the four plots follow each other, so the offset is the plot's
    // index.
    for (int plot = 0; plot < 4; ++plot)
        board.OnWrite(reg::cx_init_addr_main_cur + plot,
                      [this, plot](Place place, std::uint64_t) { Renew(mBoard.ChannelAt(place), plot); });
    board.Get<PlaneMixer>().AddLayer(Layer::traces, [this](WaveformPlane& plane) { DrawLayer(plane); });
}

void TracePlotter::Reset() {
    mView = mGrowing = {};
    mPicture.Clear();
    // The cleared picture already fits the empty view, so Picture() needn't draw.
    mDrawn = true;
}

// Computed points show as soon as their address is written.
void TracePlotter::Renew(int channel, int plot) {
    // An empty view has no plots, so the record is only used when there is one.
    for (Plot& shown : mView.plots)
        for (Trace& trace : shown.traces)
            if (shown.index == plot && trace.channel == channel) {
                const PlotGeometry points = ReadGeometry(mBoard, *mView.record, channel, Reducer::points, plot);
                // If the address doesn't lead to computed points, the trace keeps those it has.
                if (!points.computed) continue;
                trace.points = points;
                // Only the points are replaced; columns, rows and rank stay as they were read with
                // the record. Both results made from them have to be made again.
                mDrawn = mIsTouchedKnown = false;
            }
}

TracePlotter::View TracePlotter::Read(const std::shared_ptr<const FinishedRecord>& record, bool again) const {
    View view{record, {}, IsJoined(mBoard), static_cast<int>(mBoard.Value(reg::logic_stacking_order))};
    // Drawing again uses the registers of the last plot, a new record those of the current one.
    // The main plot always comes first, the delayed one is added only if one of its two registers
    // is set.
    view.plots.push_back(Read(*record, again ? mainLast : mainCurrent));
    if (mBoard.Value(reg::xs_plot_delayed) != 0 || mBoard.Value(reg::xl_plot_delayed) != 0)
        view.plots.push_back(Read(*record, again ? delayedLast : delayedCurrent));
    return view;
}

bool TracePlotter::IsShown(const FinishedRecord& record, int channel, int plot) const {
    const Place place = mBoard.PlaceOf(channel);
    const std::uint64_t enabled =
        mBoard.Value(place, reg::cx_plot_pd_enable) | mBoard.Value(place, reg::cx_plot_lfd_enable);
    // A channel needs both a stored signal and the plot's bit in at least one of the two enabling
    // registers.
    return record.analog.channels[channel].signal && (enabled & reg::plotEnable[plot]) != 0;
}

TracePlotter::Plot TracePlotter::Read(const FinishedRecord& record, int plot) const {
    Plot result;
    result.index = plot;
    // Even plots are current ones, odd plots last ones.
    const reg::Asic xy = plot % 2 == 0 ? reg::cx_xy_noise_enab_cur : reg::cx_xy_noise_enab_last;
    result.xy = mBoard.Value(mBoard.PlaceOf(0), xy) != 0;
    for (int channel = 0; channel < mBoard.Type().channels; ++channel) {
        if (!IsShown(record, channel, plot)) continue;
        const std::uint64_t mode = mBoard.Value(mBoard.PlaceOf(channel), reg::cx_plot_mode_main_cur + plot);
        // In XY mode the first channel's plotter draws the second one's, too.
        if (result.xy ? channel < 2 : (mode & ~std::uint64_t{reg::plotManySamples}) != 0)
            result.traces.push_back(ReadTrace(record, channel, plot));
    }
    if (result.xy && result.traces.size() != 2) result.traces.clear();  // one of the pair wasn't stored
    // Lowest rank first, that is furthest back; equal ranks stay in the order of channels. An XY
    // pair must not be sorted, since Draw takes the first trace as across and the second as up.
    if (!result.xy)
        std::stable_sort(result.traces.begin(), result.traces.end(),
                         [](const Trace& a, const Trace& b) { return a.rank < b.rank; });
    result.digital = DigitalTraces(mBoard, record, plot);
    return result;
}

TracePlotter::Trace TracePlotter::ReadTrace(const FinishedRecord& record, int channel, int plot) const {
    const Place place = mBoard.PlaceOf(channel);
    // Each id names the register of plot 0, and those of the other plots follow it. The offset is
    // read apart from these because it has a sign.
    const auto value = [&](reg::Asic id) { return static_cast<int>(mBoard.Value(place, id + plot)); };
    // Main plots get 0 and 1, delayed ones 4 and 5.
    const int accurate = (plot >= delayedCurrent ? 4 : 0) + plot % 2;  // the registers of fast frames stand between
    return {channel,
            static_cast<int>(mBoard.Value(reg::scope_stacking_order0 + channel)),
            ReadGeometry(mBoard, record, channel, Reducer::points, plot),
            ReadColumns(mBoard, place, plot),
            CodeRows({value(reg::cx_vpz_gain_main_cur),
                      static_cast<int>(mBoard.Signed(place, reg::cx_vpz_offset_main_cur + plot)),
                      value(reg::cx_vpz_clip_min_main_cur), value(reg::cx_vpz_clip_max_main_cur),
                      (mBoard.Value(place, reg::cx_vpz_polarity) >> plot & 1) != 0}),
            static_cast<std::uint32_t>(mBoard.Value(place, reg::cx_pd_config_main_hq_cur + accurate))};
}

void TracePlotter::Draw(const View& view, WaveformPlane& picture) {
    std::vector<Column> own;
    picture.Clear();
    for (const Plot& plot : view.plots) {
        if (plot.xy) {
            if (plot.traces.empty()) continue;
            const Trace &across = plot.traces[0], &up = plot.traces[1];
            DrawFigure(*view.record, {across.channel, across.points, across.rows}, {up.channel, up.points, up.rows},
                       Grading(across.grading), view.joined, picture);
            continue;
        }
        bool digitalDrawn = false;
        for (const Trace& trace : plot.traces) {
            // The digital traces go in before the first analog trace of the same or a higher rank:
            // with analog ranks 0 and 2 and digital rank 1, they are drawn between the two.
            if (!digitalDrawn && view.digitalRank <= trace.rank) {
                plot.digital.Draw(*view.record, picture);
                digitalDrawn = true;
            }
            DrawTrace(Points(*view.record, trace.channel, trace.points, own), trace.columns, trace.rows,
                      Grading(trace.grading), view.joined, trace.channel, picture);
        }
        // All analog traces rank lower, or there are none: the digital ones come last, on top.
        if (!digitalDrawn) plot.digital.Draw(*view.record, picture);
    }
}

namespace {

// How many columns of a window have all their samples.
int ColumnsUntil(Time now, const AcquisitionRecord& side, const PlotGeometry& points, const Buckets& columns) {
    const Buckets& buckets = points.buckets;
    // The fraction counts in 2^-32 of a sample: a middle size of 2 with fraction 0x40000000 is
    // 2.25 samples a bucket, or 225 for 100 buckets.
    const double samples = (buckets.middleSize + buckets.fraction * 0x1p-32) * buckets.Count();
    if (samples <= 0) return 0;
    // Samples since the trigger, on the same scale as the window's first point. With first = 0 and
    // 90 samples stored, 90 of 225 is a share of 0.4; 500 columns that begin at 10 are then
    // reached up to 10 + 200 = 210.
    const double stored = static_cast<double>(now - side.trigger) / static_cast<double>(side.period);
    const double share = std::clamp((stored - static_cast<double>(points.first)) / samples, 0.0, 1.0);
    // Before the window's first sample the result is 0 rather than the first column, so that the
    // caller leaves the old trace alone.
    return share > 0 ? columns.first + static_cast<int>(share * columns.Count()) : 0;
}

}  // namespace

const WaveformPlane& TracePlotter::Picture() {
    if (!std::exchange(mDrawn, true)) Draw(mView, mPicture);
    return mPicture;
}

bool TracePlotter::IsComputed(const Plot& plot) {
    return std::ranges::any_of(plot.traces, [](const Trace& trace) { return trace.points.computed != nullptr; });
}

bool TracePlotter::IsOneOfMany() const {
    // Without a record the answer is no.
    return mView.record && mView.record->IsWhole(mView.record->analog) && std::ranges::none_of(mView.plots, IsComputed);
}

const std::optional<std::vector<TracePlotter::Touched>>& TracePlotter::TouchedBars() {
    // The flag is kept apart from the result, since "no bars to give" is an answer as well and
    // needn't be worked out twice.
    if (!std::exchange(mIsTouchedKnown, true)) mTouched = CollectTouched();
    return mTouched;
}

std::optional<std::vector<TracePlotter::Touched>> TracePlotter::CollectTouched() const {
    std::vector<Touched> touched;
    std::vector<Column> own;
    for (const Plot& plot : mView.plots) {
        // Bars describe analog traces over time only. One XY figure or digital trace makes the
        // whole answer empty, which differs from a list without traces.
        if (plot.xy || !plot.digital.IsEmpty()) return {};
        for (const Trace& trace : plot.traces) {
            touched.push_back({trace.channel, {}});
            // A negative count would turn into a huge size. The number is just a first guess, as a
            // column may have several bars.
            touched.back().bars.reserve(static_cast<std::size_t>(std::max(trace.columns.Count(), 0)));
            CollectBars(Points(*mView.record, trace.channel, trace.points, own), trace.columns, trace.rows,
                        mView.joined, touched.back().bars);
        }
    }
    return touched;
}

// A new trace that is long in coming pushes the old one out, with a gap between them.
void TracePlotter::DrawLayer(WaveformPlane& plane) {
    if (!FollowGrowing()) return plane.Cover(Picture());
    // Works on a copy, because Picture() must go on returning the old trace unharmed.
    mMixed = Picture();
    for (const Plot& plot : mGrowing.plots)
        if (const int reached = GrownColumns(plot); reached > 0) PushOut(plot, reached);
    plane.Cover(mMixed);
}

int TracePlotter::GrownColumns(const Plot& plot) const {
    const FinishedRecord& record = *mGrowing.record;
    // The columns of an XY figure don't stand for time, so it can't grow from the left.
    if (plot.xy) return 0;
    if (plot.traces.empty())
        return ColumnsUntil(mBoard.Now(), record.logic, plot.digital.Points(), plot.digital.Columns());
    // The first trace speaks for all analog ones of the plot; without any, the logic side gives
    // trigger and period.
    return ColumnsUntil(mBoard.Now(), record.analog, plot.traces[0].points, plot.traces[0].columns);
}

void TracePlotter::PushOut(const Plot& plot, int reached) {
    constexpr int gap = 4, zoomTop = 220;
    const bool isZoom = plot.index >= delayedCurrent, isSplit = mGrowing.plots.size() > 1;
    const int top = isZoom ? zoomTop : WaveformPlane::top;
    // With two plots the main one ends at row 219 and the zoom begins at 220. Alone, the main plot
    // has the full height.
    const int bottom = isSplit && !isZoom ? zoomTop - 1 : WaveformPlane::bottom;
    for (int y = top; y <= bottom; ++y)
        for (int column = 0; column < std::min(reached + gap, WaveformPlane::width); ++column) {
            const int x = WaveformPlane::left + column;
            // With reached = 500, columns 0 to 499 show the new trace, 500 to 503 are blank, and
            // the old trace goes on from 504.
            mMixed.At(x, y) = column < reached ? mGrowingPicture.At(x, y) : 0;
        }
}

// Its samples don't change any more once the trigger has come: it is drawn once, and shown as far as it has grown.
// Averages are computed when it is complete.
bool TracePlotter::FollowGrowing() {
    const std::shared_ptr<const FinishedRecord> record = mBoard.Get<Acquisition>().Growing();
    // Forgetting the view also lets go of its record, and the next growing one is read afresh.
    if (!record || std::ranges::any_of(mView.plots, IsComputed)) return mGrowing = {}, false;
    // The view holds on to its record, so an equal pointer really means the same record and not a
    // new one at the same address. Its picture is used again as it is.
    if (record == mGrowing.record) return true;
    mGrowing = Read(record, false);
    Draw(mGrowing, mGrowingPicture);
    return true;
}

}  // namespace board
