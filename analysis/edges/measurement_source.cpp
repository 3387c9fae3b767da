/*
 * Hands out one shared state for each source and window from a static table, and compares the
 * buffer's fill count with the remembered one, so that samples and edges of an earlier fill aren't
 * taken for those of the present one.
 */
#include "analysis/edges/measurement_source.h"

namespace orvista {
namespace {

bool IsMeasurable(eSourceKind kind) {
    return kind == eSourceKind::analog || kind == eSourceKind::function || kind == eSourceKind::reference ||
           kind == eSourceKind::digitalBit;
}

using tSourceTable = std::array<std::array<tMeasSource, 2>, kSources>;

tSourceTable& Table() {
    static tSourceTable table;
    return table;
}

}  // namespace

void tMeasSource::SetReference(int sample) {
    if (sample == mReference) return;
    mReference = sample;
    // The samples stay, since only the edges depend on the reference.
    edgeCount = -1;
}

void tMeasSource::Forget() {
    codes.clear();
    holes = 0;
    edgeCount = -1;
}

tMeasSource* MeasSourceOf(eChanId source, eWindow window) {
    if (Number(source) < 0 || Number(source) >= kSources || !IsMeasurable(KindOf(source))) return nullptr;
    tMeasSource& state = Table()[Number(source)][Index(window)];
    state.source = source;
    state.window = window;
    state.buffer = GetSigWaveBuffer(source, window == eWindow::main ? eWaveType::screenMain : eWaveType::screenZoom);
    if (!state.buffer) return nullptr;
    if (state.mRecord != state.buffer->fills) {
        state.Forget();
        // A reference that was set for the old record goes too; a measurement has to set it again.
        state.mReference = -1;
        state.mRecord = state.buffer->fills;
    }
    return &state;
}

}  // namespace orvista
