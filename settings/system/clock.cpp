// The date and time of the instrument, as settings that show its clock and set it.

#include <algorithm>
#include <chrono>
#include <ctime>

#include "controls/engine.h"
#include "runtime/clocks.h"
#include "runtime/os_sync.h"
#include "runtime/timer.h"
#include "runtime/version_info.h"
#include "settings/system/system_controls.h"

namespace orvista::ctrl {
namespace {

using namespace std::chrono_literals;

// Applies the offsets of std::tm: the year 2024 becomes 124, while Month counts from 0 already and
// needs a cast alone.
std::tm DateInSettings() {
    std::tm date{};
    date.tm_year = year - 1900;
    date.tm_mon = int(month.Get());
    date.tm_mday = day;
    date.tm_hour = hour;
    date.tm_min = minute;
    date.tm_sec = second;
    date.tm_isdst = -1;
    return date;
}

std::tm lastRead{};  // what the settings hold when nobody else set them

// It ticks as a minute begins, which the screen shows.
Os::cTimer timer("sClock", 1min, [] { Os::SignalEvent(Os::eEvent::clockTick); });
void AwaitNextMinute(const std::tm& now) {
    const auto begun = std::chrono::system_clock::now().time_since_epoch() % 1s;
    // The part of the current second that has gone by is taken off as well. At 42.3 s into a
    // minute the period is 60 - 42 - 0.3 s, and the extra 1 ms makes up for what the cast to
    // milliseconds cuts off, so the timer doesn't fire just before the minute turns.
    timer.SetPeriod(duration_cast<std::chrono::milliseconds>(1min - std::chrono::seconds(now.tm_sec) - begun) + 1ms);
}

// All fields come from one reading, which lastRead keeps as the base for EffSetClockHw: whatever
// differs from it later was set by somebody. Each reading also aligns the timer with the next
// minute.
void ReadClockIntoCtrls() {
    lastRead = ReadClock();
    year.Set(lastRead.tm_year + 1900, quiet);
    month.Set(Month(lastRead.tm_mon), quiet);
    day.Set(lastRead.tm_mday, quiet);
    hour.Set(lastRead.tm_hour, quiet);
    minute.Set(lastRead.tm_min, quiet);
    second.Set(lastRead.tm_sec, quiet);
    AwaitNextMinute(lastRead);
}

void IniUpdateClock(cCtrl&) {
    ReadClockIntoCtrls();
    timer.Start();
}
void EffUpdateClock(cCtrl&) {
    ReadClockIntoCtrls();
}

// No software was built after it ran.
void IniYear(cCtrl&) {
    constexpr int first = 2009, last = 2209;
    year.SetRange(std::max(first, GetBuildDate().tm_year + 1900), last);
}

// Only the build year is cut at its front; a later year has all twelve months. AllowAll comes
// first because the restriction from an earlier year would otherwise remain.
void AdjMonth(cCtrl&) {
    const std::tm built = GetBuildDate();
    month.AllowAll();
    if (year <= built.tm_year + 1900) month.AllowOnly(cSet<Month>::Range(Month(built.tm_mon), Month::december));
}

// The first day is the build day in the build month and 1 in later ones. The last comes from the
// calendar: 29 for February 2024, 28 for February 2023.
void AdjDay(cCtrl&) {
    const std::tm built = GetBuildDate();
    const bool isBuildMonth = year <= built.tm_year + 1900 && int(month.Get()) <= built.tm_mon;
    // std::chrono::month counts from 1, Month from 0.
    const std::chrono::year_month month_{std::chrono::year(year), std::chrono::month(unsigned(month.Get()) + 1)};
    day.SetRange(isBuildMonth ? built.tm_mday : 1, unsigned((month_ / std::chrono::last).day()));
}

// The clock moves by as much as somebody has changed its settings, and goes on from there.
void EffSetClockHw(cCtrl&) {
    std::tm shown = DateInSettings(), now = ReadClock();
    // With 10:00:00 read, 11:00:00 entered and the clock at 10:00:25 by now, moved is 3600 s and
    // the clock gets 11:00:25. timegm takes all three dates as UTC, so no change to daylight
    // saving time can get into the difference.
    const std::time_t moved = timegm(&shown) - timegm(&lastRead), wanted = timegm(&now) + moved;
    if (moved == 0) return;
    std::tm date{};
    gmtime_r(&wanted, &date);
    date.tm_isdst = -1;
    // After success the shown date is the new base, so a second run without a further change moves
    // nothing. After a failure the old base stays, and the same move can be tried again.
    if (SetClock(date)) lastRead = shown;
}

}  // namespace

// clang-format off
cMntCtrl updateClock({
    .group = Group::sys, .index = 26, .name = "updateClock", .label = "Update Clock",
    .initialise = IniUpdateClock, .onChange = EffUpdateClock,
});
cI32Ctrl year({
    .group = Group::sys, .index = 33, .name = "year", .label = "Year",
    .initial = 1, .limits = {2009, 2099, 1}, .digits = 4, .attributes = notRecalled,
    .initialise = IniYear,
});
cEnumCtrl<Month> month({
    .group = Group::sys, .index = 32, .name = "month", .label = "Month",
    .attributes = notRecalled, .dependsOn = {&year},
    .adjustLimits = AdjMonth,
});
cI32Ctrl day({
    .group = Group::sys, .index = 31, .name = "day", .label = "Day",
    .initial = 1, .limits = {1, 31, 1}, .digits = 2, .attributes = notRecalled, .dependsOn = {&year, &month},
    .adjustLimits = AdjDay,
});
cI32Ctrl hour({
    .group = Group::sys, .index = 30, .name = "hour", .label = "Hour",
    .limits = {0, 23, 1}, .digits = 2, .attributes = notRecalled,
});
cI32Ctrl minute({
    .group = Group::sys, .index = 29, .name = "minute", .label = "Minute",
    .limits = {0, 59, 1}, .digits = 2, .attributes = notRecalled,
});
cI32Ctrl second({
    .group = Group::sys, .index = 28, .name = "second", .label = "Second",
    .limits = {0, 59, 1}, .digits = 2, .format = seconds, .attributes = notRecalled,
});
cMntCtrl setClockHw({
    .group = Group::sys, .index = 27, .name = "setClockHw", .label = "Set Clock",
    .dependsOn = {&year, &month, &day, &hour, &minute, &second},
    .onChange = EffSetClockHw,
});
// clang-format on

}  // namespace orvista::ctrl
