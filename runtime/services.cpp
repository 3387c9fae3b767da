#include "runtime/services.h"

#include <algorithm>
#include <cstring>

#include "runtime/debug_output.h"

namespace orvista {

namespace {

// First whatever asks for work, then what does it, last what it is done with.
constexpr eService stopOrder[] = {
    eService::screen, eService::userInterface, eService::vnc,        eService::web,
    eService::remote, eService::spooler,       eService::signalPath, eService::analysis,
    eService::panel,  eService::calibration,   eService::hardware,   eService::settings,
};
static_assert(std::size(stopOrder) == static_cast<std::size_t>(eService::web) + 1);

// Filled by static objects, before anything runs.
std::vector<tService>& Registered() {
    static std::vector<tService> services;
    return services;
}

}  // namespace

cServiceEntry::cServiceEntry(const tService& service) {
    Registered().push_back(service);
}

std::vector<tService> RegisteredServices() {
    return Registered();
}

cServiceSequence::cServiceSequence(std::vector<tService> services) : mServices(std::move(services)) {
    std::sort(mServices.begin(), mServices.end(), [](const tService& a, const tService& b) {
        return a.place != b.place ? a.place < b.place : std::strcmp(a.name, b.name) < 0;
    });
    // The next one is always the first that needn't wait for another one.
    for (auto next = mServices.begin(); next != mServices.end(); ++next) {
        const auto canStart = [&](const tService& service) {
            const auto isWanted = [&](const tService& started) { return !std::strcmp(started.name, service.after); };
            return service.place == next->place && (!service.after || std::any_of(mServices.begin(), next, isWanted));
        };
        const auto found = std::find_if(next, mServices.end(), canStart);
        if (found == mServices.end()) {
            mFault = "The service \"" + std::string(next->name) + "\" waits for \"" + next->after +
                     "\", which doesn't start before it.";
            return;
        }
        std::rotate(next, found, found + 1);
    }
}

bool cServiceSequence::Start(std::string& error) {
    if (!mFault.empty()) return error = mFault, false;
    for (const tService& service : mServices) {
        DebugPrintf("Starting %s\n", service.name);
        if (!service.start(error)) {
            if (error.empty()) error = std::string(service.name) + " can't start.";
            Stop();
            return false;
        }
        mRunning.push_back(service);
    }
    return true;
}

void cServiceSequence::Stop() {
    for (const eService place : stopOrder) {
        for (auto service = mRunning.rbegin(); service != mRunning.rend(); ++service) {
            if (service->place != place || !service->stop) continue;
            DebugPrintf("Stopping %s\n", service->name);
            service->stop();
        }
    }
    mRunning.clear();
}

bool cServiceSequence::IsRunning(eService place) const {
    return std::any_of(mRunning.begin(), mRunning.end(),
                       [&](const tService& service) { return service.place == place; });
}

std::string cServiceSequence::Addresses() const {
    std::string text;
    for (const tService& service : mRunning) {
        const std::string address = service.address ? service.address() : "";
        if (!address.empty()) text.append(text.empty() ? "" : ", ").append(address);
    }
    return text;
}

}  // namespace orvista
