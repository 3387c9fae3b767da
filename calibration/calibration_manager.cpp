#include "calibration/calibration_manager.h"

#include <algorithm>
#include <cstring>

#include "calibration/factor_fields.h"
#include "hardware/chips/asic_access.h"
#include "hardware/chips/fpga.h"
#include "hardware/chips/fpga_interrupts.h"
#include "hardware/chips/temperature_sensor.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/frontend/preamp.h"
#include "hardware/generator/calibrator.h"
#include "hardware/trigger/trigger_interpolator.h"
#include "runtime/clocks.h"
#include "runtime/debug_output.h"
#include "runtime/error_log.h"
#include "runtime/hooks/hooks.h"
#include "runtime/platform_profile.h"
#include "runtime/scope_manager.h"
#include "runtime/secure_store.h"
#include "runtime/services.h"
#include "runtime/version_info.h"

namespace orvista {
namespace {

constexpr std::uint32_t calibrated = 1;

void SetSoftware(tCalHeader& header, const std::string& version) {
    std::ranges::fill(header.software, '\0');
    version.copy(header.software, sizeof header.software - 1);
}

template <class Block>
void Stamp(Block& block) {
    block.header.date = ReadClockTicks();
    block.header.size = sizeof block;
    block.header.revision = Block::revisionNumber;
    SetSoftware(block.header, GetSoftwareVersion());
    block.header.status = calibrated;
}

const cServiceEntry service({
    .place = eService::calibration,
    .name = "calibration",
    .start =
        [](std::string&) {
            CalMgr().Init();
            return true;
        },
});

}  // namespace

cCalMgr& CalMgr() {
    static cCalMgr manager;
    return manager;
}

void cCalMgr::Init() {
    CheckFactorFields();
    const bool isOurs = BringCalFilesOfBoard();
    mIsIdentityUnread = mIdentity.Load() == eCalFile::unread || !isOurs;
    const eCalFile found = isOurs ? LoadCalFiles() : eCalFile::unread;
    if (found == eCalFile::missing) {
        CalibrateNewInstrument();
    } else if (found != eCalFile::read) {
        NoteStartupProblem(eStartupProblem::calFactorsInvalid);
        DebugPrintf("Could not load valid cal factors\n");
        ResetAllDefaults();
    }
    if (found == eCalFile::missing || found == eCalFile::wrong) SaveFrameFile();
    if (GetCalStatus() != eCalStatus::calibrated) NoteStartupProblem(eStartupProblem::uncalibrated);

    // A sealed instrument opens its calibration only by the button at the rear.
    SetProtected(IsInstrumentSealed() && BoardId().revision != eBoardRev::lp1);
    InterruptActions().calibrationButton = [] {
        CalMgr().SetProtected(false);
        if (ScopeMgr().IsStartupDone()) hooks::postCall([] { hooks::showMessage({eMessage::calibrationOpened}); }, {});
    };
    Interrupts().CallIndexedHandlers(eInterrupt::calProtect, true);
}

bool cCalMgr::IsFactoryCal() const {
    return PlatformProfile().HasDigitalChannels();
}

eCalFile cCalMgr::LoadCalFiles() {
    if (ReadCalFile(FactoryCal()) != eCalFile::read) {
        FactoryCal() = {};
        SetDefaultFactors(FactoryCal());
    }
    const eCalFile frame = ReadCalFile(FrameCal());
    if (frame == eCalFile::read) ApplyFactors();
    return frame;
}

bool cCalMgr::SaveFrameFile() {
    if (!WriteCalFile(FrameCal())) return false;
    if (!IsFactoryCal()) return true;
    Stamp(FactoryCal());
    FactoryCal().header.temperature = FrameCal().header.temperature;
    return WriteCalFile(FactoryCal());
}

void cCalMgr::ApplyFactors() {
    std::uint32_t overVoltage;
    std::memcpy(&overVoltage, FrameCal().overVoltage, sizeof overVoltage);
    Fpga().WriteReg(reg::fpga::overvoltage_null, overVoltage);
    EndCalSquare();
    if (PlatformProfile().platform != ePlatform::tarnik)
        cRuxel::SetPeakingCode(eBandwidthClass::ghz1, FrameCal().header.temperature);
    TrigInterp().ApplyStoredPreDelay();
    ApplyFrontEnd();
}

void cCalMgr::ResetFrameHeader() {
    constexpr std::uint32_t fourChannels = 150, twoChannels = 90;  // seconds that a calibration is expected to take
    tCalHeader& header = FrameCal().header;
    header = {};
    header.size = sizeof(tFrameCal);
    header.revision = tFrameCal::revisionNumber;
    header.temperature = TemperatureSensor().ReadTemperature();
    header.duration = PlatformProfile().IsFourChannel() ? fourChannels : twoChannels;
    SetSoftware(header, "Unknown");
}

void cCalMgr::ResetAllDefaults() {
    SetDefaultFactors(FrameCal());
    ResetFrameHeader();
    ApplyFactors();
    FactoryCal().header.status = 0;
    SetDefaultFactors(FactoryCal());
}

// Boards leave the factory with inputs that the default factors describe exactly, so these are its calibration.
void cCalMgr::CalibrateNewInstrument() {
    ResetAllDefaults();
    for (auto& step : FrameCal().header.results) std::ranges::fill(step, tFactor<eCalResult>{eCalResult::passed});
    StampFrameHeader();
}

void cCalMgr::StampFrameHeader(std::uint32_t duration) {
    tCalHeader& header = FrameCal().header;
    Stamp(FrameCal());
    if (duration > 0) header.duration = duration;
    for (const auto& step : header.results) {
        for (const eCalResult result : step) {
            if (result == eCalResult::aborted) header.status = 2;
            if (result == eCalResult::failed && header.status != 2u) header.status = 0;
        }
    }
}

double cCalMgr::GetTempDelta() const {
    return TemperatureSensor().ReadTemperature() - FrameCal().header.temperature;
}

bool cCalMgr::Keep(const tIdentityRecord& identity) {
    if (mIsIdentityUnread || !identity.Save()) return false;
    mIdentity = identity;
    return true;
}

bool cCalMgr::SetBoardSerial(std::string_view text) {
    tIdentityRecord changed = mIdentity;
    SetText(changed.boardSerial, text);
    return Keep(changed);
}

bool cCalMgr::SetCalLabel(std::string_view text) {
    tIdentityRecord changed = mIdentity;
    SetText(changed.calLabel, text);
    return Keep(changed);
}

}  // namespace orvista
