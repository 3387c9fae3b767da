/*
 * Answers register writes by drawing: a print request composes the whole screen into board memory,
 * a store request keeps the waveforms as one bit a pixel. Both first redraw the registered layers,
 * from back to front, into the one waveform plane they share, so neither relies on what the other
 * left there. Composing then works line by line: plane 0 with the grid, waveforms, lying markers,
 * standing markers, and GUI planes 1 to 3, each covering what came before. All of it runs inside
 * the register write, from the register values at that moment.
 */
#include "board/display/plane_mixer.h"

#include <algorithm>

#include "registers/screen_planes.h"

namespace board {
namespace {

const Attach<PlaneMixer> attach;

constexpr std::size_t traceWordsPerLine = 25;  // over the whole width of the panel
// Stored lines are counted from the top of the graticule, not of the panel. The result is an index
// in 32-bit words.
std::size_t TraceLine(int y) {
    return reg::StoredTraceLine(y - WaveformPlane::top);
}

// Its words lie in memory with their bytes reversed.
std::uint32_t TraceBit(int x) {
    // Pixel 0 is the highest bit of the first byte: x = 0 gives 0x00000080, and x = 33 gives
    // 0x00000040, to be used with word 33 >> 5 = 1.
    return __builtin_bswap32(0x80000000u >> (x & 31));
}

}  // namespace

PlaneMixer::PlaneMixer(Board& board) : mBoard(board), mGui(board.Get<GuiEngine>()) {
    // The plane handed over can be ignored because DrawWaveforms passes mWaveforms, where
    // DrawStoredTrace draws anyway.
    AddLayer(Layer::storedTrace, [this](WaveformPlane&) { DrawStoredTrace(); });
    board.OnWrite(reg::print_config, [this](Place place, std::uint64_t value) {
        if (place.asic != 0) return;
        mBoard.SetValue(place, reg::print_config,
                        value & ~std::uint64_t{reg::printBusy});  // never busy: all is done within the write
        if (value & reg::printScreen) Compose();
    });
    board.OnWrite(reg::pixmem_config, [this](Place place, std::uint64_t value) {
        if (place.asic != 0) return;
        // Only the request bit is dropped; the others stay, among them the one that
        // DrawStoredTrace asks whether to show the trace.
        mBoard.SetValue(place, reg::pixmem_config, value & ~std::uint64_t{reg::storeTrace});
        if (value & reg::storeTrace) StoreTrace();
    });
    // Erasing the collected traces is done at once. (Who collects them hooks itself to this register as well.)
    board.OnWrite(reg::autostore_config, [this](Place place, std::uint64_t value) {
        mBoard.SetValue(place, reg::autostore_config, value & ~std::uint64_t{reg::eraseCollected});
    });
}

void PlaneMixer::AddLayer(Layer layer, DrawLayer draw) {
    // Searching for the upper bound puts a new layer after those of equal rank, so layers of the
    // same kind are drawn in the order they were added.
    const auto behind = [](Layer a, const auto& b) { return a < b.first; };
    mLayers.emplace(std::upper_bound(mLayers.begin(), mLayers.end(), layer, behind), layer, std::move(draw));
}

void PlaneMixer::DrawWaveforms(bool withStoredTrace) {
    mWaveforms.Clear();
    for (const auto& [layer, draw] : mLayers) {
        // StoreTrace leaves the stored trace out, or else the old one would be stored again with
        // the new one and never go away.
        if (layer != Layer::storedTrace || withStoredTrace) draw(mWaveforms);
    }
}

void PlaneMixer::DrawStoredTrace() {
    if (!(mBoard.Value(reg::pixmem_config) & reg::storedTraceShown)) return;
    const auto colour = static_cast<std::uint16_t>(mBoard.Value(reg::color_memory_a));
    const auto memory = mBoard.Ddr(0);
    for (int y = WaveformPlane::top; y <= WaveformPlane::bottom; ++y) {
        const std::uint32_t* line = &memory[TraceLine(y)];
        for (int x = WaveformPlane::left; x <= WaveformPlane::right; ++x) {
            // Each word holds 32 pixels. Layers further in front are drawn later and may overwrite
            // this colour.
            if (line[x >> 5] & TraceBit(x)) mWaveforms.At(x, y) = colour;
        }
    }
}

void PlaneMixer::StoreTrace() {
    DrawWaveforms(false);
    const auto memory = mBoard.Ddr(0);
    for (int y = WaveformPlane::top; y <= WaveformPlane::bottom; ++y) {
        std::uint32_t* line = &memory[TraceLine(y)];
        // Bits are only added below, so the old line has to be cleared first. This takes in the
        // words beside the graticule, too.
        std::fill_n(line, traceWordsPerLine, 0);
        for (int x = WaveformPlane::left; x <= WaveformPlane::right; ++x) {
            // Any code but 0 counts as hit. Colours and brightness are lost, which is why the
            // stored trace is shown in a single colour.
            if (mWaveforms.At(x, y) != 0) line[x >> 5] |= TraceBit(x);
        }
    }
}

void PlaneMixer::Compose() {
    DrawWaveforms(true);
    const auto memory = mBoard.Ddr(0);
    // The address is used as an index into 32-bit words, not bytes.
    const std::size_t buffer = mBoard.Value(reg::hardcopy_dram_addr);
    constexpr std::size_t words = screenWidth / 2;
    // A buffer that would reach beyond the memory is not written at all, not even in part.
    if (buffer + words * screenHeight > memory.size()) return;
    const std::array<std::uint16_t, 256> backColours = BackColours();
    // The line starts out unset, so BackPlane has to come first: the steps after it write only the
    // pixels they cover.
    std::array<std::uint16_t, screenWidth> line;
    for (int y = 0; y < screenHeight; ++y) {
        BackPlane(y, backColours, line);
        Waveforms(y, line);
        LyingMarkers(y, line);
        StandingMarkers(y, line);
        FrontPlanes(y, line);
        std::uint32_t* target = &memory[buffer + words * static_cast<std::size_t>(y)];
        // The left pixel of each pair goes into the low half: codes 0x0012 and 0x0034 become
        // 0x00340012.
        for (std::size_t i = 0; i < words; ++i) target[i] = line[2 * i] | std::uint32_t{line[2 * i + 1]} << 16;
    }
}

// Plane 0 holds the grid: its points get the grid's own colour.
std::array<std::uint16_t, 256> PlaneMixer::BackColours() const {
    std::array<std::uint16_t, 256> codes;
    const auto background = static_cast<std::uint16_t>(mBoard.Value(reg::color_grat_bg));
    const bool shown = mBoard.Value(reg::color_plane_enable) & 1;
    for (std::size_t pixel = 0; pixel < codes.size(); ++pixel) {
        codes[pixel] = shown ? static_cast<std::uint16_t>(pixel) : background;
    }
    // The order matters: the transparent code overrides the plain one, and the grid's code comes
    // last, so it wins if both registers name the same code. With plane 0 off all codes are
    // background and there is no grid.
    codes[mBoard.Value(reg::color_transparent)] = background;
    if (shown) codes[mBoard.Value(reg::color_grid_mask)] = static_cast<std::uint16_t>(mBoard.Value(reg::color_grid));
    return codes;
}

void PlaneMixer::BackPlane(int y, const std::array<std::uint16_t, 256>& codes, Codes line) const {
    const auto words = mGui.Words(0, y);
    for (std::size_t i = 0; i < words.size(); ++i) {
        // The leftmost pixel is in the highest byte: 0x11223344 is looked up as 0x11, 0x22, 0x33,
        // 0x44 from left to right.
        for (int k = 0; k < 4; ++k) line[4 * i + k] = codes[words[i] >> (24 - 8 * k) & 0xFF];
    }
}

void PlaneMixer::Waveforms(int y, Codes line) const {
    if (y < WaveformPlane::top || y > WaveformPlane::bottom) return;
    for (int x = WaveformPlane::left; x <= WaveformPlane::right; ++x) {
        const std::uint16_t code = mWaveforms.At(x, y);
        // Code 0 means that nothing was drawn here, so the grid stays visible.
        if (code != 0) line[x] = code;
    }
}

std::uint16_t PlaneMixer::MarkerColour(int selector) const {
    // Selectors above 2 share the third colour register.
    return static_cast<std::uint16_t>(mBoard.Value(reg::color_marker0 + std::min(selector, 2)));
}

void PlaneMixer::LyingMarkers(int y, Codes line) const {
    const reg::MarkerLayout& layout = reg::lyingMarker;
    // Counting down draws marker 0 last, so the lower number lies on top where markers meet.
    for (int marker = 5; marker >= 0; --marker) {
        const std::uint64_t config = mBoard.Value(reg::v1_config + marker);
        if (!(config & layout.on) || layout.position.Of(config) != y) continue;
        // Two markers share one register for their ends: 0 and 1 the first, 2 and 3 the second, 4
        // and 5 the third.
        const std::uint64_t extent = mBoard.Value(reg::v12_config + marker / 2);
        const int first = layout.first.Of(extent), last = std::min(layout.last.Of(extent), screenWidth - 1);
        const std::uint64_t pattern = mBoard.Value(reg::v1_pattern + marker);
        // The register holds the length less one, so it is at least 1 and the division below is
        // always possible.
        const int length = layout.length.Of(config) + 1;
        const std::uint16_t colour = MarkerColour(layout.colour.Of(config));
        for (int x = first; x <= last; ++x) {
            // The pattern repeats from the marker's start, lowest bit first: with length 4,
            // pattern 0b0011 and first = 10, the pixels 10, 11, 14 and 15 are set.
            if (pattern >> (x - first) % length & 1) line[x] = colour;
        }
    }
}

void PlaneMixer::StandingMarkers(int y, Codes line) const {
    const reg::MarkerLayout& layout = reg::standingMarker;
    for (int marker = 5; marker >= 0; --marker) {
        const std::uint64_t config = mBoard.Value(reg::t1_config + marker);
        const int x = layout.position.Of(config);
        // The position is a column here, and one beyond the panel would write past the end of the
        // line.
        if (!(config & layout.on) || x >= screenWidth) continue;
        const std::uint64_t extent = mBoard.Value(reg::t12_config + marker / 2);
        const int first = layout.first.Of(extent);
        if (y < first || y > layout.last.Of(extent)) continue;
        // The phase follows from y alone, so the pattern runs on from line to line with nothing to
        // remember between calls.
        if (mBoard.Value(reg::t1_pattern + marker) >> (y - first) % (layout.length.Of(config) + 1) & 1)
            line[x] = MarkerColour(layout.colour.Of(config));
    }
}

void PlaneMixer::FrontPlanes(int y, Codes line) const {
    const std::uint64_t enabled = mBoard.Value(reg::color_plane_enable);
    const auto transparent = static_cast<std::uint32_t>(mBoard.Value(reg::color_transparent));
    // Plane 3 comes last and covers the others. Bit 0 of the enabling register belongs to plane 0
    // and is handled in BackColours.
    for (int plane = 1; plane <= 3; ++plane) {
        if (!(enabled >> plane & 1)) continue;
        const auto words = mGui.Words(plane, y);
        for (std::size_t i = 0; i < words.size(); ++i) {
            // Skips four transparent pixels at once: for code 0x10 the word compared with is
            // 0x10101010.
            if (words[i] == transparent * 0x01010101u) continue;
            for (int k = 0; k < 4; ++k) {
                const std::uint32_t pixel = words[i] >> (24 - 8 * k) & 0xFF;
                if (pixel != transparent) line[4 * i + k] = static_cast<std::uint16_t>(pixel);
            }
        }
    }
}

}  // namespace board
