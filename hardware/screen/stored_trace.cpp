// The display driver's trace plane: what waveforms looked like at a moment, kept behind the live ones.

#include "hardware/screen/stored_trace.h"

#include <array>

#include "hardware/screen/display_driver.h"
#include "hardware/screen/display_registers.h"
#include "registers/screen_planes.h"
#include "runtime/os_sync.h"

namespace orvista {
namespace {

constexpr int kWaitMs = 100;
using tLine = std::array<std::uint32_t, cWfmTrace::kWordsPerLine>;

}  // namespace

// The memory keeps the bytes of its words the other way round.
void cHoskarDispDvr::WriteTracePlane(const cWfmTrace& trace) {
    tLine line;
    for (int y = 0; y < cWfmTrace::kHeight; y++) {
        for (std::size_t i = 0; i < line.size(); i++) line[i] = __builtin_bswap32(trace.Line(y)[i]);
        WriteDisplayMemory(reg::StoredTraceLine(y), line);
    }
}

void cHoskarDispDvr::SwitchTracePlane(bool on) {
    const tGuard guard(mLock);
    mPixelMemory = on ? mPixelMemory | reg::storedTraceShown : mPixelMemory & ~reg::storedTraceShown;
    WriteMaster(reg::pixmem_config, mPixelMemory);
    WaitMaster(reg::pixmem_config, on ? reg::storedTraceShown : 0, reg::storedTraceShown, kWaitMs);
}

void cHoskarDispDvr::ShowTracePlane() {
    SwitchTracePlane(true);
}

bool cHoskarDispDvr::SaveWfmsToTrace(cWfmTrace& trace) {
    const Os::cSemaphoreGuard guard(Os::PrintSem());
    if (!guard) return false;
    {
        const tGuard own(mLock);
        WriteMaster(reg::pixmem_config, mPixelMemory | reg::storeTrace);
        WaitMaster(reg::pixmem_config, 0, reg::storeTrace, kWaitMs);
    }
    tLine line;
    for (int y = 0; y < cWfmTrace::kHeight; y++) {
        ReadDisplayMemory(reg::StoredTraceLine(y), line);
        for (std::size_t i = 0; i < line.size(); i++) trace.Line(y)[i] = __builtin_bswap32(line[i]);
    }
    return true;
}

void cHoskarDispDvr::DisplayTrace(const cWfmTrace& trace) {
    const Os::cSemaphoreGuard guard(Os::PrintSem());
    if (!guard) return;
    WriteTracePlane(trace);
    SwitchTracePlane(true);
}

void cHoskarDispDvr::ClearTrace() {
    const Os::cSemaphoreGuard guard(Os::PrintSem());
    if (!guard) return;
    SwitchTracePlane(false);
    WriteTracePlane(cWfmTrace());
}

}  // namespace orvista
