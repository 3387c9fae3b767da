/*
 * Finds a signal's kind and its place within the kind from a table of starting numbers, and guards
 * the shared source sets. Each access takes the set's lock, and readers get a copy.
 */
#include "controls/signal_sources.h"

#include <array>

namespace orvista {
namespace {

struct tKindStart {
    eChanId first;
    eSourceKind kind;
};

// In ascending order; a kind ends where the next one starts.
constexpr std::array<tKindStart, 8> kKinds{{
    {eChanId::ch1, eSourceKind::analog},
    {eChanId::ext, eSourceKind::triggerInput},
    {eChanId::d0, eSourceKind::digitalBit},
    {eChanId::f1, eSourceKind::function},
    {eChanId::b1, eSourceKind::digitalBus},
    {eChanId::ser1, eSourceKind::serialBus},
    {eChanId::r1, eSourceKind::reference},
    {eChanId{kSources}, eSourceKind::triggerInput},
}};

// For ser2, number 32, the search stops at ser1 with 31, so IndexInKind() gives 1.
const tKindStart& StartOf(eChanId source) {
    std::size_t i = 0;
    while (i + 1 < kKinds.size() && kKinds[i + 1].first <= source) ++i;
    // none is -1 and lies before the first entry, so it is sent to the last one and counts as a
    // trigger input.
    return source < eChanId::ch1 ? kKinds.back() : kKinds[i];
}

}  // namespace

eSourceKind KindOf(eChanId source) {
    return StartOf(source).kind;
}

int IndexInKind(eChanId source) {
    return Number(source) - Number(StartOf(source).first);
}

cSourceSet cSharedSourceSet::Get() const {
    std::scoped_lock hold(mLock);
    return mSources;
}

void cSharedSourceSet::Set(const cSourceSet& sources) {
    std::scoped_lock hold(mLock);
    mSources = sources;
}

// Changing one member under the lock keeps two threads from losing each other's change, as Get()
// followed by Set() could.
void cSharedSourceSet::Put(eChanId source, bool in) {
    std::scoped_lock hold(mLock);
    in ? mSources.Add(source) : mSources.Remove(source);
}

tSignalSources& SignalSources() {
    // Built at the first call, which C++ makes safe between threads.
    static tSignalSources sources;
    return sources;
}

}  // namespace orvista
