#include "hardware/frontend/trigger_source_table.h"

#include "hardware/chips/asic_access.h"
#include "hardware/chips/asic_interface.h"
#include "hardware/frontend/preamp.h"
#include "hardware/frontend/trigger_inputs.h"

namespace orvista {
namespace {

constexpr std::uint8_t Bit(eTrigUser user) {
    return static_cast<std::uint8_t>(1u << static_cast<int>(user));
}

}  // namespace

tTrigSourceTable& TrigSources() {
    static tTrigSourceTable table;
    return table;
}

void tTrigSourceTable::Reset() {
    const std::scoped_lock hold(mLock);
    mUsers.fill(0);
    mOn.fill(std::nullopt);
}

void tTrigSourceTable::MaskTrigSources(eTrigUser user) {
    const std::scoped_lock hold(mLock);
    for (std::uint8_t& users : mUsers) users &= ~Bit(user);
}

void tTrigSourceTable::UseSource(eTrigUser user, eChanId source, int comparator) {
    UseInputs(user, InputOf(source, comparator));
}

void tTrigSourceTable::UseInputs(eTrigUser user, std::uint32_t inputs) {
    const std::scoped_lock hold(mLock);
    for (std::size_t i = 0; i < mUsers.size(); ++i)
        if (inputs >> (kFirstScopeInput + i) & 1) mUsers[i] |= Bit(user);
}

void tTrigSourceTable::WriteTrigSources(bool all) {
    constexpr std::uint32_t digitalInputsOn = 1 << 4;
    const std::scoped_lock hold(mLock);
    if (all) mOn.fill(std::nullopt);
    for (int channel = 0; channel < 4; ++channel)
        for (int comparator = 0; comparator < 2; ++comparator) {
            const eChanId source = eChanId::ch1 + channel;
            const int input = ScopeInputOf(source, comparator);
            const bool on = mUsers[input] != 0;
            cRuxel* preamp = Preamp(source);
            if (!preamp || mOn[input] == on) continue;
            mOn[input] = on;
            preamp->SetCompEnable(on, comparator);
        }
    Hoskar().ChangeRef(masterAsic, reg::LA_enable, digitalInputsOn, digitalInputsOn);
}

bool tTrigSourceTable::IsUsed(eChanId channel, int comparator) const {
    const std::scoped_lock hold(mLock);
    return kAnalogSources.IsMember(channel) && mUsers[ScopeInputOf(channel, comparator)] != 0;
}

bool tTrigSourceTable::IsUsedBy(eTrigUser user, int input) const {
    const std::scoped_lock hold(mLock);
    return (mUsers.at(input) & Bit(user)) != 0;
}

}  // namespace orvista
