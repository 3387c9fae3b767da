/*
 * Runs the calibration manager on real files below an instrument's root and judges it by status,
 * label, DAC value and file content. Each case builds its own board, whose constructor puts
 * default factors into FrameCal(); Init then takes the files in Secure/cal or refuses them.
 * FrameCal() and GetCalStatus() don't belong to one manager, so a second one can show what reached
 * the disk.
 */
#include <doctest/doctest.h>

#include <filesystem>
#include <fstream>
#include <functional>
#include <iterator>

#include "calibration/calibration_manager.h"
#include "calibration/factor_fields.h"
#include "hardware/chips/asic_peripherals.h"
#include "tests/frontend/front_end_board.h"

using namespace orvista;
namespace fs = std::filesystem;

namespace {

std::string Read(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}
void Write(const fs::path& file, const std::string& content) {
    // The temporary stream closes at the end of the statement, so the content is complete before
    // Init reads it.
    std::ofstream(file, std::ios::binary) << content;
}

}  // namespace

TEST_CASE("a new instrument is calibrated, and a damaged file is never taken for a calibration") {
    tFrontEndBoard instrument("model brask");
    cCalMgr().Init();
    CHECK(GetCalStatus() == eCalStatus::calibrated);
    const fs::path folder = instrument.root / "Secure" / "cal";
    const std::string frame = Read(folder / "framecal.dat"), factory = Read(folder / "factorycal.dat");
    REQUIRE(frame.size() == 27244);
    REQUIRE(factory.size() == 772);

    std::string older = frame;
    older[8] = 12;
    const struct {
        std::string frame, factory;
        eCalStatus status;
    } starts[] = {{frame, factory, eCalStatus::calibrated},
                  {frame, factory + " ", eCalStatus::factoryUncalibrated},
                  {frame.substr(1), factory, eCalStatus::uncalibrated},
                  {older, factory, eCalStatus::uncalibrated}};
    for (const auto& start : starts) {
        Write(folder / "framecal.dat", start.frame);
        Write(folder / "factorycal.dat", start.factory);
        cCalMgr().Init();
        CHECK(GetCalStatus() == start.status);
        // Init leaves a whole frame file even where it refused one: the start that lacks a byte
        // has 27243 bytes before and 27244 after.
        CHECK(Read(folder / "framecal.dat").size() == frame.size());
    }
}

TEST_CASE("what can't be read for a moment is there again afterwards") {
    tFrontEndBoard instrument("model brask");
    cCalMgr manager;
    manager.Init();
    REQUIRE(manager.SetCalLabel("serviced"));
    const fs::path folder = instrument.root / "Secure" / "cal", away = instrument.root / "Secure" / "away";
    fs::rename(folder, away);
    for (const char* name : {"framecal.dat", "factorycal.dat", "sernum.dat"})
        fs::create_directories(folder / name);  // something that nobody can read
    manager.Init();
    CHECK(GetCalStatus() == eCalStatus::uncalibrated);
    CHECK_FALSE(manager.SetCalLabel("another"));
    CHECK(manager.GetCalLabel().empty());
    // Still the three folders alone: neither Init nor the refused label left another entry.
    CHECK(std::distance(fs::directory_iterator(folder), {}) == 3);
    // A folder that isn't empty can't be replaced by a rename, so the obstacle goes first.
    fs::remove_all(folder);
    fs::rename(away, folder);
    manager.Init();
    CHECK(GetCalStatus() == eCalStatus::calibrated);
    CHECK(manager.GetCalLabel() == "serviced");
}

TEST_CASE("the loaded factors are those that the front end uses") {
    tFrontEndBoard instrument("model brask");
    cCalMgr manager;
    manager.Init();
    CHECK(manager.SetCalLabel(std::string(60, 'x')));
    const std::uint32_t before = HoskarIO().GetDac(eDac::offset1);
    // The 0.0403 on top of 5.28 has to raise the DAC by 1000 steps, which is 0.0000403 a step.
    FrameCal().channels[0].offsetCoeff.B0 = 5.28 + 0.0403;
    REQUIRE(manager.SaveFrameFile());
    // Puts the defaults back in memory, so the DAC can only move if the next Init loads the saved
    // file.
    SetDefaultFactors(FrameCal());

    cCalMgr next;
    next.Init();
    CHECK(HoskarIO().GetDac(eDac::offset1) == before + 1000);
    CHECK(next.GetCalLabel() == std::string(51, 'x'));
}

TEST_CASE("every byte of the frame block has one name") {
    tFrontEndBoard instrument("model brask");
    std::vector<tFactorField> fields = FactorFields();
    std::size_t named = 0;
    for (const tFactorField& field : fields) named += field.size;
    CHECK(named == sizeof(tFrameCal));
    CHECK(CheckFactorFields(fields));
    fields.pop_back();
    CHECK_FALSE(CheckFactorFields(fields));

    SetDefaultFactors(FrameCal());
    REQUIRE(WriteFactorsAsText());
    const std::string text = Read(instrument.root / "Secure" / "cal" / "framecal.txt");
    // Values end at character 40: 28 spaces and the 12 characters of 5.280000e+00 here, 38 spaces
    // and the 2 of 39 below.
    CHECK(text.find(std::string(28, ' ') + "5.280000e+00 :: Chan 4 offset dac(x^0)\n") != std::string::npos);
    CHECK(text.find(std::string(38, ' ') + "39 :: Chan 1 hysteresis, normal\n") != std::string::npos);
}
