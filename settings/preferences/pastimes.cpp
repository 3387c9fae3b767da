// The countdown that wants its button pressed, and the pad to draw on with the knobs.
#include <atomic>

#include "runtime/hooks/hooks.h"
#include "runtime/timer.h"
#include "settings/preferences/preference_controls.h"

namespace orvista::ctrl {
namespace {

using namespace std::chrono_literals;

// 108 minutes. The initial value and the upper limit of lostCountdown repeat the number and have
// to change with it.
constexpr int firstSecond = 6480;

// The count goes on by itself; the setting follows whenever the panel's thread has time, with one message at most.
std::atomic<int> secondsLeft = firstSecond;
std::atomic<bool> isPosted = false;

// Runs on the timer, once a second. At -1 the count stays put, and once the setting has followed
// there is nothing more to post.
void LostCountdownTick() {
    const int left = std::max(secondsLeft - 1, -1);
    secondsLeft = left;
    // The comparison has to come first: exchange sets the flag, and a flag set without a message
    // would never be cleared by that message's check, which would hold up the later ones. While a
    // message is pending, ticks only count; the next tick after it brings the setting up to date,
    // even if several seconds were passed over.
    if (left != lostCountdown && !isPosted.exchange(true)) hooks::postControl(lostCountdown, left);
}

Os::cTimer countdown("LostCountdownTimer", 1s, LostCountdownTick);

void EffLostPressTheButton(cCtrl&) {
    if (!lostPressTheButton) return countdown.Stop();
    // The count is refilled before the timer starts again, so the first tick makes 6479 of it.
    secondsLeft = firstSecond;
    lostCountdown.Set(firstSecond);
    countdown.Restart();
}

// The posted value passes through here on its way into the setting. The flag is cleared before the
// standard check, so whatever that check decides, a later tick can post again.
eCheck ChkLostCountdown(cCtrl&) {
    isPosted = false;
    return lostCountdown.StandardCheck();
}

std::atomic<int> drawing = 0;

}  // namespace

int DrawingNumber() {
    return drawing;
}

// clang-format off
cEnumCtrl<eState> lostPressTheButton({
    .group = Group::pref, .index = 11, .name = "lostPressTheButton", .label = "The Button",
    .attributes = notRecalled | factoryDefaultOnly | noLimitMessage,
    .onChange = EffLostPressTheButton,
});
// The lower limit has to admit -1, where LostCountdownTick ends.
cI32Ctrl lostCountdown({
    .group = Group::pref, .index = 12, .name = "lostCountdown", .label = "Countdown",
    .initial = 6480, .limits = {-1, 6480, 1, 1}, .digits = 4, .format = seconds,
    .attributes = notRecalled | factoryDefaultOnly | noLimitMessage,
    .check = ChkLostCountdown,
});

// The number goes up before the control is marked, so that whoever redraws on the mark already
// finds the new one.
cMntCtrl etchClear({
    .group = Group::pref, .index = 13, .name = "etchClear", .label = "Etch Clear",
    .onlyWhenSet = true, .onChange = [](cCtrl& clear) { ++drawing, clear.GuiMark(); },
});
cEnumCtrl<eState> etchPenState({
    .group = Group::pref, .index = 14, .name = "etchPenState", .label = "Etch Pen",
    .initial = eState::on, .attributes = notRecalled,
});
cEnumCtrl<eColor> etchColor({
    .group = Group::pref, .index = 15, .name = "etchColor", .label = "Etch Color",
    .initial = eColor::white, .count = 256, .unlimited = true, .attributes = notRecalled,
});
cI32Ctrl etchX({
    .group = Group::pref, .index = 16, .name = "etchX", .label = "Etch X",
    .initial = 399, .limits = {0, 799, 1, 1}, .digits = 4, .attributes = notRecalled | noLimitMessage,
});
cI32Ctrl etchY({
    .group = Group::pref, .index = 17, .name = "etchY", .label = "Etch Y",
    .initial = 239, .limits = {0, 419, 1, 1}, .digits = 4, .attributes = notRecalled | noLimitMessage,
});
// clang-format on

}  // namespace orvista::ctrl
