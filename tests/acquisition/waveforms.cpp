/*
 * Checks how samples get their times and volts, without a board or a signal path thread.
 * CalculateFactors derives a record's layout from the settings, LatchFactors keeps it as that of
 * the stored record, and filling the buffers turns it into scale, time and sample pointers. A
 * later redraw calculates again but does not latch, so it cuts the new window out of the old
 * record. The remaining cases work on buffers made by hand: windows, edge levels, saved copies and
 * packed digital bits.
 */
#include <doctest/doctest.h>

#include <cmath>
#include <numeric>
#include <vector>

#include "hardware/records/edge_levels.h"
#include "hardware/records/reference_records.h"
#include "hardware/records/sample_conversion.h"
#include "hardware/records/waveform_fill.h"
#include "hardware/setup/vertical_scale.h"
#include "runtime/platform_profile.h"

using namespace orvista;

namespace {

// Leaves the reference point as it is; the delay is expected in the middle of the window.
void SetWindow(eWindow window, double scale, double delay) {
    cDvrXAxis& axis = TimeDriver().Window(window);
    axis.SetTimePerDiv(scale);
    axis.SetFullScale(scale * 10);
    axis.SetDelay(delay);
    axis.Apply();
}

struct tInstrument {
    tInstrument() {
        tBoardId board;
        // There are no voltages to read a board's identity from, so it is written by hand. The
        // buffers are allocated after it is known.
        board.platform = ePlatform::brask;
        board.fourChannels = board.logicInputs = true;
        IdentifyPlatform(board);
        SigWaveBufMgr().Allocate(65536, 65536, 65536, 4800);
        InitSigSources();
        SetWindow(eWindow::main, 1e-6, 0);
        AcqSetup().SetRunMode(eRunMode::running);
        // Only these two sources get a record, which is why channel 2 and the second pod stay
        // invalid in the cases below.
        CalculateFactors({eChanId::ch1, eChanId::d3});
        LatchFactors();
    }
    ~tInstrument() {
        AcqSetup().SetRunMode(eRunMode::stopped);
        AcqSetup().SetZoom(false);
        // The buffer manager is global, so its memory is given back for the next case to allocate.
        SigWaveBufMgr().Release();
    }
};

const tWaveBuffer& Buffer(eChanId source, eWaveType type) {
    return *GetSigWaveBuffer(source, type);
}

}  // namespace

TEST_CASE("sources share buffers and have only those of their kind") {
    // The eight channels of a pod share one buffer, and so do the two buses in memory. A source
    // without a buffer of the wanted type gives null, which callers have to expect.
    CHECK(GetSigWaveBuffer(eChanId::d3, eWaveType::screenMain) == GetSigWaveBuffer(eChanId::d0, eWaveType::screenMain));
    CHECK(GetSigWaveBuffer(eChanId::d8, eWaveType::screenMain) != GetSigWaveBuffer(eChanId::d0, eWaveType::screenMain));
    CHECK(GetSigWaveBuffer(eChanId::b2, eWaveType::memoryMain) == GetSigWaveBuffer(eChanId::b1, eWaveType::memoryMain));
    CHECK(GetSigWaveBuffer(eChanId::ext, eWaveType::screenMain) == nullptr);
    CHECK(GetSigWaveBuffer(eChanId::f1, eWaveType::memoryMain) == nullptr);
    CHECK(GetSigWaveBuffer(eChanId::none, eWaveType::screenMain) == nullptr);
    CHECK(GetSigWaveBuffer(eChanId::ser2, eWaveType{12}) != nullptr);
}

TEST_CASE("after an acquisition the buffers tell volts and times of its samples") {
    tInstrument instrument;
    SetWorkingScale(eChanId::ch1, MakeVerticalScale(8, 1.5, 1, false));
    // Fixes the scale for the record being taken; a scale set afterwards waits for the next one.
    AcquireScales();
    SetWorkingScale(eChanId::ch1, MakeVerticalScale(80, 0, 1, false));  // turned since: not for this record
    FillScreenBuffers(eFill::acquired);
    FillMeasBuffers(eFill::acquired);

    const tWaveBuffer& screen = Buffer(eChanId::ch1, eWaveType::screenMain);
    REQUIRE(screen.HasSamples());
    CHECK(screen.flags.Has(eWaveFlag::filled));
    CHECK(screen.format == eSampleFormat::points);
    CHECK(screen.time.count == 50000);
    CHECK(screen.time.screenSamples == 50000);
    // 10 us in 50,000 samples are 200 ps each, with the trigger at the middle one.
    CHECK(screen.time.refIndex == 25000);
    CHECK(std::abs(screen.time.refTime) < 1e-15);
    CHECK(screen.time.Start() == doctest::Approx(-5e-6));
    // 128 is the centre, at the offset of 1.5 V. 25 codes are one volt, as 200 codes span the 8 V,
    // so the sum is 2.5 V.
    CHECK(screen.scale.Volts(128 + 25) == doctest::Approx(2.5));
    CHECK(Buffer(eChanId::ch1, eWaveType::memoryWhole).format == eSampleFormat::codes8);
    CHECK(Buffer(eChanId::ch1, eWaveType::memoryWhole).time.interval == doctest::Approx(200e-12));
    CHECK(Buffer(eChanId::d3, eWaveType::screenMain).HasSamples());
    CHECK_FALSE(Buffer(eChanId::d8, eWaveType::screenMain).IsValid());
    CHECK_FALSE(Buffer(eChanId::ch2, eWaveType::screenMain).IsValid());
    CHECK_FALSE(Buffer(eChanId::ch1, eWaveType::screenZoom).IsValid());

    // Stopped, and looked at anew: a wider window holds the whole record in its middle, a later one its end.
    AcqSetup().SetRunMode(eRunMode::stopped);
    SetWindow(eWindow::main, 2e-6, 0);
    AcqSetup().SetZoom(true);
    SetWindow(eWindow::zoom, 100e-9, 4.75e-6);
    // Without LatchFactors, so that the stored record keeps its own 10 us while the windows
    // change.
    CalculateFactors({eChanId::ch1, eChanId::d3});
    FillScreenBuffers(eFill::redrawn);
    CHECK(screen.time.Start() == doctest::Approx(-5e-6));
    CHECK(screen.time.End() == doctest::Approx(5e-6));
    // The record fills 10 us of the 20 us on the screen.
    CHECK(screen.time.count * 2 == screen.time.screenSamples);
    const tWaveBuffer& zoom = Buffer(eChanId::ch1, eWaveType::screenZoom);
    CHECK(zoom.time.Start() == doctest::Approx(4.25e-6));
    // The window would reach to 5.25 us, but the record ends at 5 us.
    CHECK(zoom.time.End() == doctest::Approx(5e-6).epsilon(1e-3));
    CHECK(zoom.time.refIndex == 0);  // the trigger lies before it

    // 19.5 us to 20.5 us lies wholly behind the record, so nothing is left to show.
    SetWindow(eWindow::zoom, 100e-9, 20e-6);
    CalculateFactors({eChanId::ch1, eChanId::d3});
    FillScreenBuffers(eFill::redrawn);
    CHECK_FALSE(zoom.IsValid());
}

TEST_CASE("a measurement's record needs memory that holds its source") {
    tInstrument instrument;
    CHECK(GetMeasRecordLength(eChanId::ch1, eWindow::main) == 50000);
    // Channel 2 was not acquired, a function has no samples in memory, and the zoom window is off.
    CHECK_FALSE(HasMeasRecord(eChanId::ch2, eWindow::main));
    CHECK_FALSE(HasMeasRecord(eChanId::f1, eWindow::main));
    CHECK_FALSE(HasMeasRecord(eChanId::ch1, eWindow::zoom));
}

TEST_CASE("windows cut a record at the samples inside them") {
    const tWaveTime time{0, 1e-6, 50, 100, 0, 99, 100};  // -50 us to 50 us
    // Sample i lies at i - 50 us. A border between two samples leaves the outer one out: from
    // -10.5 us the first is 40, at -10 us. A window that starts at 49.5 us, behind the last sample
    // at 49 us, still gets that last one.
    const struct {
        double from, to;
        tIndexRange range;
    } rows[] = {
        {-1, 1, {0, 99}},
        {-10e-6, 10e-6, {40, 60}},
        {-10.5e-6, 10.5e-6, {40, 60}},
        {49.5e-6, 1, {99, 99}},
    };
    for (const auto& row : rows) {
        const tIndexRange range = GetWindowIndexRange(time, {row.from, row.to});
        CHECK(range.first == row.range.first);
        CHECK(range.last == row.range.last);
    }

    for (eSampleFormat format : {eSampleFormat::codes8, eSampleFormat::codes16, eSampleFormat::points}) {
        std::vector<std::byte> samples(400);
        tWaveBuffer buffer;
        buffer.format = format;
        buffer.time = time;
        buffer.data = samples.data();
        buffer.flags.Set(eWaveFlag::filled);
        tWaveBuffer view;
        PrepareWindowedCopy(view, buffer, {20e-6, 30e-6});
        // The view holds no samples of its own but points into the buffer's, at the sample of 20
        // us, 50 + 20 = 70. Both ends count, hence 11 samples up to 30 us.
        CHECK(view.data == samples.data() + 70 * BytesPerSample(format));
        CHECK(view.time.count == 11);
        CHECK(view.time.Start() == doctest::Approx(20e-6));
        PrepareWindowedCopy(view, buffer, {60e-6, 70e-6});
        CHECK_FALSE(view.HasSamples());

        // This changes the buffer itself, so it comes after the views. Its data now starts at
        // sample 40, and the trigger moves from index 50 to 50 - 40 = 10.
        ClipWaveToWindow(buffer, {-10e-6, 10e-6});
        CHECK(buffer.data == samples.data() + 40 * BytesPerSample(format));
        CHECK(buffer.time.refIndex == 10);
        ClipWaveToWindow(buffer, {1, 2});
        CHECK_FALSE(buffer.IsValid());
    }
}

TEST_CASE("edge levels keep apart, inside the converter's range") {
    // The last four codes lie around the low and the high level, normally 4 to either side: 50
    // gives 46 and 54. With 16-bit codes the distance is 4 * 256 = 0x400. At the ends of the range
    // the levels move inwards and the distance shrinks to 1, so that all stay different and in
    // order: three levels at 0 become 1, 3 and 5.
    const struct {
        int low, middle, high, centre;
        tEdgeLevelCodes codes;
    } rows[] = {
        {50, 128, 200, 128, {50, 128, 200, 46, 54, 196, 204}},
        {0, 0, 0, 128, {1, 3, 5, 0, 2, 4, 9}},
        {255, 255, 255, 128, {250, 252, 254, 246, 251, 253, 255}},
        {0x4000, 0x8000, 0xC000, 32768, {0x4000, 0x8000, 0xC000, 0x3C00, 0x4400, 0xBC00, 0xC400}},
    };
    for (const auto& row : rows) {
        tWaveBuffer buffer;
        buffer.scale.centre = row.centre;
        buffer.levels.mLowerCode = static_cast<std::uint16_t>(row.low);
        buffer.levels.mMiddleCode = static_cast<std::uint16_t>(row.middle);
        buffer.levels.mUpperCode = static_cast<std::uint16_t>(row.high);
        CHECK(GetEdgeLevelCodes(buffer) == row.codes);
    }
    tWaveBuffer resting;  // the base lies on the lower threshold
    // The base has 8 bits of fraction, so this is code 50.5. The lower level moves up to 51, clear
    // of the resting signal.
    resting.levels.mRawBase = 50 * 256 + 128;
    resting.levels.mLowerCode = 50;
    resting.levels.mMiddleCode = 128;
    CHECK(GetEdgeLevelCodes(resting).low == 51);
}

TEST_CASE("a saved waveform has the volts of the original") {
    tInstrument instrument;
    FillScreenBuffers(eFill::acquired);
    tWaveBuffer& channel = *GetSigWaveBuffer(eChanId::ch1, eWaveType::screenMain);
    // Every hundredth sample becomes code 0, which marks a hole; the others get 101 to 199, so
    // sample 42 has code 142.
    for (std::size_t i = 0; i < channel.Points().size(); ++i)
        channel.Points()[i].first = static_cast<std::uint8_t>(i % 100 == 0 ? 0 : 100 + i % 100);
    SetReferenceRecord(eChanId::r1, CopyRecord(eChanId::ch1));
    const tWaveBuffer& saved = Buffer(eChanId::r1, eWaveType::screenMain);
    CHECK(saved.time.count == channel.time.count);
    // The copy has 16-bit codes and a scale of its own, so volts are compared and not codes.
    CHECK(saved.scale.Volts(saved.Codes16()[42]) == doctest::Approx(channel.scale.Volts(142)));
    CHECK(GetWaveBufferHoles(saved) == channel.time.count / 100);
    // A hole on both sides is no difference.
    CHECK(CompareWaveBuffers(eChanId::ch1, eChanId::r1) == 0);
    channel.Points()[7].first = 29;
    CHECK(CompareWaveBuffers(eChanId::ch1, eChanId::r1) == 1);
}

TEST_CASE("digital samples pack to one bit a channel") {
    std::vector<std::uint16_t> out(3);
    const std::vector<std::uint16_t> pod{0b0000'0000'0000'1101, 0b0000'0000'0000'1100, 0b0000'0000'0000'0010};
    // Every channel has two bits in a pod's sample and one in the result. The first pod is absent,
    // so the low byte stays 0 and the given pod fills the high one. Channel 1 has both bits set in
    // two samples running and gives 0, then 1, so a toggling channel stays visible.
    PackPodBits(out, {}, pod, false);  // channels 0 and 1: high, high and toggled; then low, toggled again; then low
    CHECK(out == std::vector<std::uint16_t>{0x0100, 0x0200, 0x0000});
    const std::vector<std::uint32_t> both{0x4000'0005, 0, 0x4000'0000};
    // The chosen channels move together: D1, from bit 2, becomes bit 0, and D15, from bit 30,
    // becomes bit 1. Bit 0 of the first sample belongs to D0, which the mask leaves out.
    PackBusBits(out, both, 0x8002, false);  // D1 and D15
    CHECK(out == std::vector<std::uint16_t>{3, 0, 2});
}
