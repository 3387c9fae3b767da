#include "runtime/lap_timer.h"

#include <algorithm>
#include <cstdio>
#include <vector>

namespace orvista {

namespace {

struct tRegistry {
    std::mutex lock;
    std::vector<cLapTimer*> timers;
};

tRegistry& Registry() {
    static tRegistry& registry = *new tRegistry;  // outlives the timers, which are global objects
    return registry;
}

}  // namespace

cLapTimer::cLapTimer(const char* name) : mName(name) {
    const std::scoped_lock lock(Registry().lock);
    Registry().timers.push_back(this);
}

cLapTimer::~cLapTimer() {
    const std::scoped_lock lock(Registry().lock);
    std::erase(Registry().timers, this);
}

void cLapTimer::Add(std::chrono::nanoseconds lap) {
    const std::scoped_lock lock(mLock);
    ++mLaps.count;
    mLaps.shortest = std::min(mLaps.shortest, lap);
    mLaps.longest = std::max(mLaps.longest, lap);
    mLaps.total += lap;
}

cLapTimer::tLaps cLapTimer::Laps() const {
    const std::scoped_lock lock(mLock);
    return mLaps;
}

void cLapTimer::ResetAll() {
    const std::scoped_lock lock(Registry().lock);
    for (cLapTimer* timer : Registry().timers) {
        const std::scoped_lock hold(timer->mLock);
        timer->mLaps = {};
    }
}

std::string cLapTimer::Report() {
    std::vector<std::pair<tLaps, const char*>> rows;
    {
        const std::scoped_lock lock(Registry().lock);
        for (const cLapTimer* timer : Registry().timers)
            if (const tLaps laps = timer->Laps(); laps.count > 0) rows.emplace_back(laps, timer->mName);
    }
    std::sort(rows.begin(), rows.end(), [](const auto& a, const auto& b) { return a.first.total > b.first.total; });
    std::string report;
    for (const auto& [laps, name] : rows) {
        const auto ms = [](std::chrono::nanoseconds time) { return time.count() * 1e-6; };
        char line[200];
        std::snprintf(line, sizeof line, "%s: %u laps, shortest %.3f ms, longest %.3f ms, total %.3f ms\n", name,
                      laps.count, ms(laps.shortest), ms(laps.longest), ms(laps.total));
        report += line;
    }
    return report;
}

}  // namespace orvista
