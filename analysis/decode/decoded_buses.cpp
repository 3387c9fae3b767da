/*
 * Keeps the latest packets of each bus behind one lock. A new result replaces the shared pointer
 * as a whole, so a reader keeps the old packets for as long as it holds them.
 */
#include "analysis/decode/decoded_buses.h"

#include <mutex>
#include <utility>

namespace orvista {
namespace {

struct tStore {
    std::mutex lock;
    std::array<std::shared_ptr<const tDecodedBus>, serialBusSlots> buses;

    // Every bus has an empty result from the start, so readers needn't test for null.
    tStore() { buses.fill(std::make_shared<const tDecodedBus>()); }
};

tStore& Store() {
    static tStore store;
    return store;
}

}  // namespace

std::shared_ptr<const tDecodedBus> GetDecodedBus(int bus) {
    const std::scoped_lock lock(Store().lock);
    return Store().buses.at(static_cast<std::size_t>(bus));
}

void SetDecodedBus(int bus, tDecodedBus decoded) {
    auto packets = std::make_shared<const tDecodedBus>(std::move(decoded));
    const std::scoped_lock lock(Store().lock);
    std::swap(Store().buses.at(static_cast<std::size_t>(bus)), packets);  // the old ones go after the lock
}

}  // namespace orvista
