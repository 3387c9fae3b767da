// For whoever puts waveforms into the memories. By who holds the action lock; end with ResolveChanges.
#pragma once

#include <functional>
#include <string_view>

#include "hardware/records/reference_records.h"

namespace orvista::ctrl {

struct tReferenceView {
    double scale = 1;  // a division, and the middle of the screen
    double offset = 0;
};
// How a signal is shown, in its own settings.
tReferenceView ViewOf(eChanId source);

// A memory's new waveform, which is shown from now on. False when it can't be saved: the memory keeps what it had.
using tSaveReference = std::function<bool(int memory, const tReferenceRecord& record, double scale, double offset)>;
bool TakeReference(int memory, tReferenceRecord record, const tReferenceView& view, const tSaveReference& save);

// References are only shown over time.
bool MayShowReferences();
inline constexpr std::string_view whyNoReferences = "Not in XY and Roll, also when these are stopped";

}  // namespace orvista::ctrl
