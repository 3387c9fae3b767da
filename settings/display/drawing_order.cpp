/*
 * Keeps the order in which sources are drawn over each other and passes it to the display
 * settings. BringChanToFront moves a source to the beginning of zOrder, and ChkZOrder accepts
 * nothing but a full permutation. A change of zOrder runs PassDrawOrder, which gets the displayed
 * sources from GetDrawOrder and writes them only when they differ.
 */
#include "settings/display/drawing_order.h"

#include <algorithm>
#include <array>

#include "controls/engine.h"
#include "hardware/setup/display_settings.h"
#include "runtime/debug_output.h"
#include "settings/display/display_controls.h"

namespace orvista::ctrl {

namespace {

// There are more numbers than sources, so that the text is always a permutation of 1 to 127.
constexpr auto channel1InFront = [] {
    // The last of the 128 places stays 0 and ends the text, so data() can serve as a C string.
    std::array<char, 128> order{};
    for (int place = 0; place < 127; ++place) order[place] = char(place + 1);
    return order;
}();

// Of a setup file: an order that lacks a source or names one twice isn't taken.
eCheck ChkZOrder(cCtrl&) {
    std::string numbers = zOrder.Requested();
    std::sort(numbers.begin(), numbers.end());
    if (numbers == channel1InFront.data()) return zOrder.StandardCheck();
    DebugPrintf("ERROR: Channel Z-Order array is invalid.\n");
    zOrder.Request(zOrder);
    return eCheck::refusedUnchanged;
}

}  // namespace

void BringChanToFront(eChanId source, bool on) {
    if (!on || source < eChanId::ch1 || Number(source) >= kSources || CtrlSys().recalling) return;
    // An order already requested goes first, so that two sources brought forward in a row both
    // count.
    std::string order = zOrder.WasSet() ? zOrder.Requested() : zOrder.Get();
    const auto place = std::find(order.begin(), order.end(), static_cast<char>(Number(source) + 1));
    if (place == order.begin() || place == order.end()) return;
    // Only the places up to the source move: 1 2 3 4 with number 3 chosen becomes 3 1 2 4.
    std::rotate(order.begin(), place, place + 1);
    zOrder.Set(order);
}

std::vector<eChanId> GetDrawOrder(const cSourceSet& sources) {
    std::vector<eChanId> order;
    const std::string frontFirst = zOrder;
    for (auto number = frontFirst.rbegin(); number != frontFirst.rend(); ++number)
        if (*number <= kSources && sources.IsMember(eChanId(*number - 1))) order.push_back(eChanId(*number - 1));
    return order;
}

void PassDrawOrder(cCtrl&) {
    const std::vector<eChanId> order = GetDrawOrder();
    if (GetDisplaySettings().drawOrder != order)
        ChangeDisplaySettings([&](tDisplaySettings& settings) { settings.drawOrder = order; });
}

// clang-format off
cStringCtrl zOrder({
    .group = Group::disp, .index = 16, .name = "zOrder", .label = "Z-Order",
    .initial = channel1InFront.data(), .length = 128, .bytes = true,
    .check = ChkZOrder, .onChange = PassDrawOrder,
});
// clang-format on

}  // namespace orvista::ctrl
