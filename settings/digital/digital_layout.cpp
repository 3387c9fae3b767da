// Where the digital traces stand on the screen, and which one is the current channel.
#include <algorithm>
#include <set>
#include <vector>

#include "controls/engine.h"
#include "hardware/records/signal_path.h"
#include "hardware/setup/change_records.h"
#include "hardware/setup/display_settings.h"
#include "runtime/platform_profile.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_channels.h"
#include "settings/display/drawing_order.h"
#include "settings/serial/protocols.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

namespace {

// Lines of the panel on which waveforms are drawn. With the zoomed window below it, the main one has half of them.
constexpr int firstLine = 20, waveformLines = 400;

// --- Positions count from the bottom of the window

int PositionsOf(eTraceSize size) {
    // The counts all divide 32, which lets AdjDigitalBitPosition convert between sizes with whole
    // numbers.
    return size == eTraceSize::small ? 32 : size == eTraceSize::medium ? 16 : 8;
}

void AdjDigitalTraceSize(cCtrl&) {
    digitalTraceSize.AllowAll();
    // With zoom a window has 200 lines, which would leave a small trace just 200 / 32 = 6.
    if (zoomMode) digitalTraceSize.Forbid(eTraceSize::small);
}

// The smallest positions that buses take at the bottom of the screen.
int PositionsOfBuses() {
    // Counted in 32nds of the window. One decode row and both digital buses make 2 + 4 = 6. The
    // digital buses count just when all pods are on.
    int rows = 0;
    for (int bus = 0; bus < PlatformProfile().serialBuses; ++bus) rows += 2 * DecodeRowCount(bus);
    if (AreAllPodsOn()) rows += 2 * (int(digitalBus1State.Get()) + int(digitalBus2State.Get()));
    return rows;
}

void AdjDigitalBitPosition(cCtrl&) {
    const int positions = PositionsOf(digitalTraceSize);
    const int smallest = 32 / positions;
    // Rounds up, so that no trace overlaps a partly used position. Large traces have 8 positions
    // of 4 small ones each; 6 rows for buses give (6 + 3) / 4 = 2 as the lowest.
    int lowest = (PositionsOfBuses() + smallest - 1) / smallest;
    // Windows of half the height fit half as much, so the buses take twice as many positions: 2
    // becomes 4, with 7 still the highest.
    if (zoomMode) lowest *= 2;
    const int highest = positions - 1;
    if (lowest <= highest)
        digitalBitPosition.SetRange(lowest, highest);
    else
        digitalBitPosition.Pin(-1);  // there is no room left
}

// Where buses at the bottom or larger traces leave fewer positions, those that would fall together stand side by side,
// as long as there is room for all.
int PositionBesideOthers(int bit) {
    // A set, so channels that ask for the same position count once and stay together.
    std::set<int> wanted;
    for (const eChanId shown : SignalSources().displayed.Get() & kDigitalBits)
        wanted.insert(digitalBitPosition.Requested(BitIndex(shown)));
    const auto own = wanted.find(digitalBitPosition.Requested(bit));
    // A channel that isn't displayed, and whose wish no displayed one shares, keeps the position
    // it has.
    if (own == wanted.end()) return digitalBitPosition.Get(bit);
    // Leaves room for the wishes below and above this one. With a range of 3 to 15 and wishes 0,
    // 1, 2 and 3, they land on 3, 4, 5 and 6. With a range of 0 to 7 and wishes 7, 8 and 9, they
    // land on 5, 6 and 7.
    const int lowest = int(digitalBitPosition.GetLimits().min + std::distance(wanted.begin(), own));
    const int highest = int(digitalBitPosition.GetLimits().max - std::distance(own, wanted.end()) + 1);
    // The bounds cross when there are more different wishes than positions, such as nine for
    // eight; then the position stays as it is.
    return lowest <= highest ? std::clamp(*own, lowest, highest) : digitalBitPosition.Get(bit);
}

// Who moves one by hand leaves the others where they are seen.
void KeepPositions() {
    for (int bit = 0; bit < digitalBitPosition.MuxCount(); ++bit) {
        const Limits& limits = digitalBitPosition.GetLimits();
        // What limits alone would make of the wish. A position that differs from it came from
        // PositionBesideOthers, and is turned into a wish so that it doesn't shift when the moved
        // channel changes the set.
        const double usual = std::clamp<double>(digitalBitPosition.Requested(bit), limits.min, limits.max);
        if (!digitalBitPosition.WasSet(bit) && digitalBitPosition.Get(bit) != usual)
            digitalBitPosition.Request(digitalBitPosition.Get(bit), bit);
    }
}

eCheck ChkDigitalBitPosition(cCtrl& control) {
    const int bit = control.CurrentMux();
    // Must come before the new position is settled, as it reads where the other channels stand
    // now.
    if (digitalBitPosition.WasSet(bit)) KeepPositions();
    const eCheck outcome = digitalBitPosition.StandardCheck();
    // A channel that is being set by hand keeps the result of the standard check; just the others
    // step aside.
    if (!digitalBitPosition.WasSet(bit) && SignalSources().displayed.IsMember(eChanId::d0 + bit))
        digitalBitPosition.Put(PositionBesideOthers(bit));
    return outcome;
}

void EffDigitalBitPosition(cCtrl&) {
    BringChanToFront(GetSelectedDigitalChan(), bool(digitalState));
}

tTraceRows RowsAt(int position, eWindow window) {
    // No rows for a channel pinned to -1, nor for the zoom window while there is none.
    if (position < 0 || (window == eWindow::zoom && !zoomMode)) return {};
    const int lines = zoomMode ? waveformLines / 2 : waveformLines;
    const int positions = PositionsOf(digitalTraceSize);
    const int row = positions - 1 - position;
    // Multiplies before it divides, so rounding doesn't add up over the rows: with 200 lines and
    // 16 positions, row 15 starts at 187 and not at 15 * 12 = 180.
    const int top = firstLine + (window == eWindow::zoom ? lines : 0) + row * lines / positions;
    const int end = top + lines / positions;
    const int gap = std::max(1, (end - top) / 8);
    return {top + gap + 1, end - gap - 1};
}

void EffDigitalConfigPosition(cCtrl&) {
    HaltSigPath();
    ChangeDisplaySettings([](tDisplaySettings& settings) {
        // Fills in all channels for both windows, so rows from an earlier zoom or size don't
        // remain.
        for (const eWindow window : {eWindow::main, eWindow::zoom})
            for (const eChanId bit : kDigitalBits)
                settings.digitalRows[Index(window)][BitIndex(bit)] = RowsAt(GetDigitalBitPosition(bit), window);
    });
    DvrChanges().Of(eChanId::d0).Mark(eChange::scale);
}

// --- The current channel

// Displayed channels as they are stacked, from the top; before them an entry for none.
std::vector<eChanId>& DisplayOrder() {
    // The entry for none is always first, so place 0 means no channel and the list is never empty.
    static std::vector<eChanId> order{eChanId::none};
    return order;
}

int PlaceInOrder(eChanId bit) {
    const auto& order = DisplayOrder();
    const auto place = std::find(order.begin(), order.end(), bit);
    // -1 stands for a channel that isn't displayed; callers then leave the order number alone.
    return place == order.end() ? -1 : int(place - order.begin());
}

void EffDigitalComputeOrder(cCtrl&) {
    auto& order = DisplayOrder();
    order = {eChanId::none};
    for (const eChanId bit : SignalSources().displayed.Get() & kDigitalBits) order.push_back(bit);
    // Sorting starts behind the entry for none. Higher positions come first, and at equal
    // positions the higher channel number: D0 at 0, D1 and D2 at 1 give none, D2, D1, D0.
    std::sort(order.begin() + 1, order.end(), [](eChanId a, eChanId b) {
        return std::pair(GetDigitalBitPosition(a), a) > std::pair(GetDigitalBitPosition(b), b);
    });
    // The selected channel may have moved within the list, so its number is brought up to date;
    // otherwise the old number would point to another channel.
    if (const int place = PlaceInOrder(digitalChanSelect); place >= 0) digitalSelectByOrder.Set(place);
}

void AdjDigitalSelectByOrder(cCtrl&) {
    // With nothing displayed the range is 0 to 0, which leaves none as the one choice.
    digitalSelectByOrder.SetRange(0, double(DisplayOrder().size() - 1));
}

void EffDigitalSelectByOrder(cCtrl&) {
    // Safe to index just because AdjDigitalSelectByOrder keeps the number within the list.
    const eChanId bit = DisplayOrder()[digitalSelectByOrder];
    if (digitalState) {
        // This callback and EffDigitalChanSelect set each other's control; both look the pair up
        // in the same list, so they agree.
        digitalChanSelect.Set(bit);
        BringChanToFront(bit);
    }
    // None has no position to look up, so the position selected last stays.
    if (bit != eChanId::none) digitalSelectByPosition.Set(GetDigitalBitPosition(bit));
    DvrChanges().Of(eChanId::d0).Mark(eChange::scale);
}

void AdjDigitalChanSelect(cCtrl&) {
    // Reads the set that digitalYScale has rebuilt, hence the dependency on it.
    digitalChanSelect.AllowOnly(SignalSources().displayed.Get() & kDigitalBits);
}

// A channel that isn't displayed leaves none, not the one before.
eCheck ChkDigitalChanSelect(cCtrl&) {
    const eCheck outcome = digitalChanSelect.StandardCheck();
    // Past this line the standard check has settled on a different channel than the one asked for,
    // and that one is replaced by none.
    if (digitalChanSelect == digitalChanSelect.Requested() || digitalChanSelect.IsEmpty()) return outcome;
    digitalChanSelect.Put(eChanId::none);
    return eCheck::coerced;
}

void EffDigitalChanSelect(cCtrl&) {
    // Makes labels and states that are muxed by digitalBitSelect follow the selected channel.
    if (!digitalChanSelect.IsEmpty() && !CtrlSys().recalling)
        digitalBitSelect.Set(eDigBitId(BitIndex(digitalChanSelect)));
    if (const int place = PlaceInOrder(digitalChanSelect); place >= 0) digitalSelectByOrder.Set(place);
    // Stores the channel with its fallback, so with none selected the display still gets the first
    // displayed one.
    ChangeDisplaySettings([](tDisplaySettings& settings) { settings.selectedDigital = GetSelectedDigitalChan(); });
    BringChanToFront(GetSelectedDigitalChan(), bool(digitalState));
}

void AdjDigitalAtPosition(cCtrl& control) {
    cSourceSet bits;
    // Here the mux entry is a position, not a channel. Several channels can stand at one position,
    // and an empty one allows nothing, which mayBeEmpty permits.
    for (const eChanId bit : DigitalBitsOfModel())
        if (digitalBitState.Get(BitIndex(bit)) == eState::on && GetDigitalBitPosition(bit) == control.CurrentMux())
            bits.Add(bit);
    digitalAtPosition.AllowOnly(bits);
    digitalAtPosition.OfferAllowed();
}

}  // namespace

void IniDigitalGroup(Group) {
    DisplayOrder() = {eChanId::none};
}

// clang-format off
cEnumCtrl<eTraceSize> digitalTraceSize({
    .group = Group::digital, .index = 21, .name = "digitalTraceSize", .label = "Digital Trace Size",
    .initial = eTraceSize::medium, .dependsOn = {&zoomMode},
    .adjustLimits = AdjDigitalTraceSize,
});
// The limits cover the small size with its 32 positions; AdjDigitalBitPosition narrows them for
// size, zoom and buses. It depends on digitalYScale because its check reads the displayed
// channels.
cI32Ctrl digitalBitPosition({
    .group = Group::digital, .index = 22, .name = "digitalBitPosition", .label = "Digital Bit Position",
    .initial = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15}, .limits = {0, 31, 1, 1}, .digits = 2,
    .muxedBy = &digitalBitSelect, .muxCount = 16,
    .dependsOn = {&digitalYScale, &digitalTraceSize, &zoomMode, &serialDecodeMasterState, &serialDecodeState,
                  &serialDecodeMode, &digitalBus1State, &digitalBus2State, &configTimeMode},
    .adjustLimits = AdjDigitalBitPosition, .check = ChkDigitalBitPosition, .onChange = EffDigitalBitPosition,
});
// Depends on the finished positions, so the rows for the display are worked out after channels
// have stepped aside.
cMntCtrl digitalConfigPosition({
    .group = Group::digital, .index = 27, .name = "digitalConfigPosition", .label = "Digital Config Position",
    .dependsOn = {&zoomMode, &digitalTraceSize, &digitalBitPosition},
    .onChange = EffDigitalConfigPosition,
});

// --- The current channel: by its number, by its place in the stack, by its position
cEnumCtrl<eChanId> digitalChanSelect({
    .group = Group::digital, .index = 20, .name = "digitalChanSelect", .label = "Digital Channel Select",
    .initial = eChanId::none, .allowed = kDigitalBits, .mayBeEmpty = true, .keepsEmpty = true,
    .dependsOn = {&digitalYScale},
    .adjustLimits = AdjDigitalChanSelect, .check = ChkDigitalChanSelect, .onChange = EffDigitalChanSelect,
});
cMntCtrl digitalComputeOrder({
    .group = Group::digital, .index = 23, .name = "digitalComputeOrder", .label = "Digital Compute Order",
    .dependsOn = {&digitalYScale, &digitalBitPosition},
    .onChange = EffDigitalComputeOrder,
});
// Counts from the top of the stack, with 0 for none, whereas positions count from the bottom.
cI32Ctrl digitalSelectByOrder({
    .group = Group::digital, .index = 24, .name = "digitalSelectByOrder", .label = "Digital Select By Order",
    .limits = {0, 31, 1, 1}, .digits = 2, .attributes = noLimitMessage, .dependsOn = {&digitalComputeOrder},
    .adjustLimits = AdjDigitalSelectByOrder, .onChange = EffDigitalSelectByOrder,
});
cEnumCtrl<int> digitalSelectByPosition({
    .group = Group::digital, .index = 25, .name = "digitalSelectByPosition", .label = "Digital Select By Position",
    .count = 32, .attributes = immediate | notRecalled,
});
// The reverse of digitalBitPosition: which channel stands at a position. It follows from states
// and positions, so it isn't recalled.
cEnumCtrl<eChanId> digitalAtPosition({
    .group = Group::digital, .index = 26, .name = "digitalAtPosition", .label = "Digital At Position",
    .initial = eChanId::d0, .allowed = kDigitalBits, .mayBeEmpty = true,
    .muxedBy = &digitalSelectByPosition, .muxCount = 32,
    .attributes = notRecalled | adjustOnly | noLimitMessage | muxedLimits,
    .dependsOn = {&digitalBitState, &digitalBitPosition},
    .adjustLimits = AdjDigitalAtPosition,
});
// clang-format on

}  // namespace orvista::ctrl
