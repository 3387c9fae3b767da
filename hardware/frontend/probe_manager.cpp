#include "hardware/frontend/probe_manager.h"

#include <utility>

#include "hardware/chips/fpga.h"
#include "hardware/frontend/probe_memory.h"
#include "hardware/panel/keyboard_link.h"
#include "hardware/panel/probe_sense.h"
#include "registers/interrupts.h"
#include "runtime/action_turn.h"
#include "runtime/clocks.h"
#include "runtime/debug_output.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_threads.h"
#include "runtime/services.h"

namespace orvista {

using namespace std::chrono_literals;

namespace {

constexpr double openOhms = 1e9, pluggedOhms = 2.5e8;

const cServiceEntry service({
    .place = eService::hardware,
    .name = "channel probes",  // before the front panel
    .start = [](std::string&) { return ProbeMgr().Start(), true; },
});

}  // namespace

cProbeMgr& ProbeMgr() {
    static cProbeMgr manager;
    return manager;
}

void cProbeMgr::Start() {
    Probes().HandleMessages([this](int channel) { OnProbeSense(channel); });
}

tProbe cProbeMgr::Probe(int channel) const {
    if (channel < 0 || channel >= channels) return {};
    const std::scoped_lock hold(mLock);
    return mChannels[channel].probe;
}

void cProbeMgr::Change(int channel, const std::function<void(tProbe&)>& change) {
    const std::scoped_lock hold(mLock);
    change(At(channel).probe);
}

double cProbeMgr::ReadIdResistance(int channel, bool anew) const {
    const int code = Probes().GetProbeSense(channel, anew);
    if (anew) DebugPrintf("  ADC Value = %d\n", code);
    if (code > reg::probe::lastCode) return openOhms;
    if (GetKbBoardRev() < 2) return (code * 12610.0 - 2672640) / (1024 - code);
    return reg::probe::OhmsOf(code);
}

bool cProbeMgr::IsProbePowerGood() const {
    return Fpga().IsProbePowerGood() &&
           (Fpga().ReadReg(reg::fpga::immediate_status) & reg::InterruptMask(reg::probePowerBit)) == 0;
}

// --- Identification

bool cProbeMgr::IsPlugged(int channel) const {
    return Probes().GetProbeSense(channel) <= reg::probe::lastCode;
}

const tProbe& cProbeMgr::ReadContact(int channel) const {
    ReadIdResistance(channel, true);  // the first reading after a change may be of the change itself
    Os::Sleep(1ms);
    double ohms = ReadIdResistance(channel, true);
    // A probe that has just pressed its button lets the contact go soon.
    for (const cDeadline released(100ms); FindProbeByResistance(ohms).id == eProbeId::interrupt && !released.Expired();
         ohms = ReadIdResistance(channel, true))
        Os::Sleep(5ms);
    const tProbe& found = FindProbeByResistance(ohms);
    if (ohms > pluggedOhms) {
        DebugPrintf("  No probe connected\n");
    } else {
        DebugPrintf("  Resistance : %f kOhms\n", ohms / 1000);
        DebugPrintf("  Probe Id   : %d\n", static_cast<int>(found.id));
    }
    return found;
}

tProbe cProbeMgr::ReadProbeId(int channel) {
    using enum cProbeController::eState;
    if (channel < 0 || channel >= channels) return UnknownProbe();
    tChannel& held = At(channel);
    if (held.firmware == tChannel::beingWritten) return {.id = eProbeId::unchanged};
    const bool hasFailed = std::exchange(held.firmware, tChannel::notWritten) == tChannel::failed;
    DebugPrintf("Reading Probe Id Chan %d\n", channel + 1);
    tProbe probe = ReadContact(channel);
    if (probe.id == eProbeId::unchanged) return probe;
    const eProbeId contact = probe.id, before = std::exchange(held.contact, contact);
    const bool hasMemory = contact == eProbeId::memory || contact == eProbeId::longMemory;
    if (hasMemory || contact == eProbeId::otherFirm) {
        if (IsProbePowerGood())
            probe = hasMemory ? BuildSmartProbeDesc(channel, contact, [&] { return IsPlugged(channel); })
                              : OtherFirmsProbe(held.otherFirms);
        else if (contact == before && Probe(channel).supported)
            return Probe(channel);  // another one has taken its supply away: it is the same all the same
        else
            probe = SupplyFaultProbe();
    }

    held.smart.reset();
    held.module.reset();
    held.outdated.reset();
    cProbeController::eState state = works;
    if (probe.id == eProbeId::smart) {
        held.smart = std::make_unique<cSmartProbe>(channel);
        state = held.smart->Init();
    } else if (probe.id == eProbeId::currentFirst || probe.id == eProbeId::current) {
        held.module = std::make_unique<cCurrentProbe>(channel);
        state = held.module->Init();
    }
    if (state == needsFirmware && !hasFailed)
        held.outdated.emplace(held.smart ? held.smart->Controller() : held.module->Controller());
    if (state != works) {
        held.smart.reset();
        held.module.reset();
        probe = held.outdated ? tProbe{} : UnknownProbe();
    }
    Change(channel, [&](tProbe& known) { known = probe; });
    held.known = true;
    if (held.smart) UpdateSmart(channel);
    UpdateModule(channel);
    return Probe(channel);
}

void cProbeMgr::WriteFirmware(int channel) {
    tChannel& held = At(channel);
    const std::optional<cProbeController> controller = std::exchange(held.outdated, std::nullopt);
    if (!controller) return;
    held.firmware = tChannel::beingWritten;
    bool done = false;
    {
        const Os::cLetOthersAct others;
        done = controller->BringUpToDate();
    }
    held.firmware = done ? tChannel::notWritten : tChannel::failed;
}

void cProbeMgr::ChooseOtherFirmsProbe(int channel, eProbeId id) {
    At(channel).otherFirms = id;
    if (Probe(channel).isAdapter && Probe(channel).id != id)
        Change(channel, [id](tProbe& probe) { probe = OtherFirmsProbe(id); });
}

// On the keyboard's thread: it tells the user interface, which then reads the probe.
void cProbeMgr::OnProbeSense(int channel) {
    if (!At(channel).known) return;  // the start reads it anyway
    const eProbeId found = FindProbeByResistance(ReadIdResistance(channel, false)).id;
    if (found == eProbeId::unchanged) return;
    tChannel& held = At(channel);
    const eProbeId before = Probe(channel).id;
    const std::int64_t now = GetTimeMs();
    const bool pluggedOrTaken = (found == eProbeId::none) != (before == eProbeId::none);
    if (pluggedOrTaken || (found != before && now - held.changedAt < 1000)) {
        held.changedAt = now;
        hooks::postKey(EVT_CH1PROBE + channel);
        return;
    }
    const bool hasInterrupt =
        before == eProbeId::smart || before == eProbeId::currentFirst || before == eProbeId::current;
    if (hasInterrupt && found == eProbeId::interrupt) hooks::postKey(EVT_CH1PROBE_INT + channel);
}

// --- Smart probes

void cProbeMgr::UpdateSmart(int channel) {
    const cSmartProbe& smart = *At(channel).smart;
    Change(channel, [&](tProbe& probe) {
        probe.attenuations = smart.GetGains();
        probe.offset = smart.Offset();
    });
}

bool cProbeMgr::SetSmartProbe(int channel, eLcapTevraMode mode, int attenuation, bool on) {
    cSmartProbe* smart = SmartProbe(channel);
    if (!smart) return false;
    const bool done =
        smart->SetMode(cSmartProbe::ModeOf(mode)) && smart->SetAttn(attenuation > 0) && smart->SetHeadlight(on);
    UpdateSmart(channel);
    return done;
}

int cProbeMgr::SmartProbeStatus(int channel) {
    cSmartProbe* smart = SmartProbe(channel);
    return smart ? smart->GetStatus() : cSmartProbe::noAnswer;
}

// --- The current-probe module

cCurrentProbe* cProbeMgr::ModuleOf(int channel) {
    if (At(channel).module) return At(channel).module.get();
    for (tChannel& other : mChannels)
        if (other.module && other.module->Partner() == channel) return other.module.get();
    return nullptr;
}

void cProbeMgr::UpdateModule(int channel) {
    const cCurrentProbe* module = ModuleOf(channel);
    if (!module) return;
    Change(channel, [&](tProbe& probe) { probe.attenuations.fill(module->AmperesPerVolt(!At(channel).module)); });
    if (At(channel).module && module->Partner() >= 0) UpdateModule(module->Partner());
}

int cProbeMgr::CurrentProbeStatus(int channel) {
    cCurrentProbe* module = At(channel).module.get();
    return module ? module->GetStatus() : cCurrentProbe::noAnswer;
}

eTesselRSenseModule cProbeMgr::SenseModule(int channel) {
    cCurrentProbe* module = At(channel).module.get();
    return module ? module->GetSenseModule() : eTesselRSenseModule::none;
}

void cProbeMgr::SetSenseOhms(int channel, double ohms) {
    if (!At(channel).module) return;
    At(channel).module->SetSenseOhms(ohms);
    UpdateModule(channel);
}

void cProbeMgr::SetZoom(int channel, bool in) {
    if (!At(channel).module) return;
    At(channel).module->SetZoom(in);
    UpdateModule(channel);
}

void cProbeMgr::SetClamp(int channel, bool on) {
    if (At(channel).module) At(channel).module->SetClamp(on);
}

cCurrentProbe::tClamps cProbeMgr::Clamps(int channel) {
    const cCurrentProbe* module = ModuleOf(channel);
    return module ? module->Clamps() : cCurrentProbe::tClamps{};
}

void cProbeMgr::SetProbePair(int channel, int partner) {
    if (channel < 0 || channel >= channels || !At(channel).module) return;
    for (tChannel& other : mChannels)
        if (other.module && other.module->Partner() == partner) other.module->SetPartner(-1);
    At(channel).module->SetPartner(partner);
    UpdateModule(channel);
}

}  // namespace orvista
