#include "board/display/trace_plotter.h"

#include <algorithm>

#include "board/display/plane_mixer.h"
#include "board/display/xy_figure.h"

namespace board {

namespace {

const Attach<TracePlotter> attach;

// Plots have two bits in registers that enable channels.
constexpr std::uint64_t enableBits[] = {0x05, 0x0A, 0x50, 0xA0};

bool IsJoined(const Board& board) {
    constexpr std::uint64_t vectors = 1 << 13;
    return (board.Value(reg::fm_configC) & vectors) != 0;
}

}  // namespace

TracePlotter::TracePlotter(Board& board) : mBoard(board) {
    board.Get<Acquisition>().OnDraw(
        [this](const std::shared_ptr<const FinishedRecord>& record, bool again) { Take(record, again); });
    for (int plot = 0; plot < 4; ++plot)
        board.OnWrite(reg::cx_init_addr_main_cur + plot,
                      [this, plot](Place place, std::uint64_t) { Renew(mBoard.ChannelAt(place), plot); });
    board.Get<PlaneMixer>().AddLayer(Layer::traces, [this](WaveformPlane& plane) { plane.Cover(Picture()); });
}

void TracePlotter::Reset() {
    mRecord.reset();
    mPlots.clear();
    mPicture.Clear();
    mDrawn = true;
}

void TracePlotter::Take(const std::shared_ptr<const FinishedRecord>& record, bool again) {
    mRecord = record;
    mPlots.clear();
    mPlots.push_back(Read(again ? mainLast : mainCurrent));
    if (mBoard.Value(reg::xs_plot_delayed) != 0 || mBoard.Value(reg::xl_plot_delayed) != 0)
        mPlots.push_back(Read(again ? delayedLast : delayedCurrent));
    mJoined = IsJoined(mBoard);
    mDigitalRank = static_cast<int>(mBoard.Value(reg::logic_stacking_order));
    mDrawn = false;
    for (const auto& listener : mListeners) listener();
}

// Computed points show as soon as their address is written.
void TracePlotter::Renew(int channel, int plot) {
    for (Plot& shown : mPlots)
        for (Trace& trace : shown.traces)
            if (shown.index == plot && trace.channel == channel) {
                const PlotGeometry points = ReadGeometry(mBoard, *mRecord, channel, Reducer::points, plot);
                if (!points.computed) continue;
                trace.points = points;
                mDrawn = false;
            }
}

bool TracePlotter::IsShown(int channel, int plot) const {
    const Place place = mBoard.PlaceOf(channel);
    const std::uint64_t enabled =
        mBoard.Value(place, reg::cx_plot_pd_enable) | mBoard.Value(place, reg::cx_plot_lfd_enable);
    return mRecord->analog.channels[channel].signal && (enabled & enableBits[plot]) != 0;
}

TracePlotter::Plot TracePlotter::Read(int plot) const {
    constexpr std::uint64_t manySamples = 4;
    Plot result;
    result.index = plot;
    const reg::Asic xy = plot % 2 == 0 ? reg::cx_xy_noise_enab_cur : reg::cx_xy_noise_enab_last;
    result.xy = mBoard.Value(mBoard.PlaceOf(0), xy) != 0;
    for (int channel = 0; channel < mBoard.model().channels; ++channel) {
        if (!IsShown(channel, plot)) continue;
        const std::uint64_t mode = mBoard.Value(mBoard.PlaceOf(channel), reg::cx_plot_mode_main_cur + plot);
        // In XY mode the first channel's plotter draws the second one's, too.
        if (result.xy ? channel < 2 : (mode & ~manySamples) != 0) result.traces.push_back(ReadTrace(channel, plot));
    }
    if (result.xy && result.traces.size() != 2) result.traces.clear();  // one of the pair wasn't stored
    if (!result.xy)
        std::stable_sort(result.traces.begin(), result.traces.end(),
                         [](const Trace& a, const Trace& b) { return a.rank < b.rank; });
    result.digital = DigitalTraces(mBoard, *mRecord, plot);
    return result;
}

TracePlotter::Trace TracePlotter::ReadTrace(int channel, int plot) const {
    const Place place = mBoard.PlaceOf(channel);
    const auto value = [&](reg::Asic id) { return static_cast<int>(mBoard.Value(place, id + plot)); };
    const int accurate = (plot >= delayedCurrent ? 4 : 0) + plot % 2;  // the registers of fast frames stand between
    return {channel,
            static_cast<int>(mBoard.Value(reg::scope_stacking_order0 + channel)),
            ReadGeometry(mBoard, *mRecord, channel, Reducer::points, plot),
            ReadColumns(mBoard, place, plot),
            CodeRows({value(reg::cx_vpz_gain_main_cur),
                      static_cast<int>(mBoard.Signed(place, reg::cx_vpz_offset_main_cur + plot)),
                      value(reg::cx_vpz_clip_min_main_cur), value(reg::cx_vpz_clip_max_main_cur),
                      (mBoard.Value(place, reg::cx_vpz_polarity) >> plot & 1) != 0}),
            Grading(static_cast<std::uint32_t>(mBoard.Value(place, reg::cx_pd_config_main_hq_cur + accurate)))};
}

const WaveformPlane& TracePlotter::Picture() {
    if (mDrawn) return mPicture;
    mDrawn = true;
    mPicture.Clear();
    for (const Plot& plot : mPlots) plot.xy ? DrawXy(plot) : Draw(plot);
    return mPicture;
}

void TracePlotter::Draw(const Plot& plot) {
    bool digitalDrawn = false;
    for (const Trace& trace : plot.traces) {
        if (!digitalDrawn && mDigitalRank <= trace.rank) {
            plot.digital.Draw(*mRecord, mPicture);
            digitalDrawn = true;
        }
        DrawTrace(Points(trace), trace.columns, trace.rows, trace.grading, mJoined, trace.channel, mPicture);
    }
    if (!digitalDrawn) plot.digital.Draw(*mRecord, mPicture);
}

std::vector<Column> TracePlotter::Points(const Trace& trace) const {
    const Buckets& buckets = trace.points.buckets;
    std::vector<Column> points(static_cast<std::size_t>(buckets.Count()));
    Reduce(*mRecord, trace.channel, trace.points, points);
    // A roll that has just begun has nothing to show on its left side yet.
    BucketWalk walk(buckets);
    std::int64_t sample = trace.points.first;
    for (auto point = points.begin(); point != points.end(); ++point) {
        if (mRecord->analog.TimeOf(trace.channel, sample) >= mRecord->begin) break;
        *point = {0, 0, 0, 0};
        sample += walk.Next();
    }
    return points;
}

void TracePlotter::DrawXy(const Plot& plot) {
    if (plot.traces.empty()) return;
    const Trace &across = plot.traces[0], &up = plot.traces[1];
    DrawFigure(*mRecord, {across.channel, across.points, across.rows}, {up.channel, up.points, up.rows}, across.grading,
               mJoined, mPicture);
}

}  // namespace board
