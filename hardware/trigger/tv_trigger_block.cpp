/*
 * Sets up the video trigger, either for a known TV standard or for a signal described by its own
 * timings. ProgramStandard chooses the signal path in the FPGA, then writes pulse windows, line
 * counts and the event, and the mode word last. The state kept between calls is mStandard: as long
 * as the setup asks for the same standard, new values are written without parking and without
 * settling. Park clears it, so the next ProgramStandard starts afresh.
 */
#include "hardware/trigger/tv_trigger_block.h"

#include "hardware/chips/fpga.h"
#include "hardware/chips/settling_manager.h"
#include "registers/video_path.h"

namespace orvista {
namespace {

// The rows below are filled by position, so a member put between others shifts the values behind
// it. As an example of the unit, a lineMin of 12300 steps is 61.5 µs.
struct tStandard {
    // In steps of 5 ns: from line to line, line sync, equalising pulse, and from where on a pulse is a vertical one.
    int lineMin, lineMax, syncMin, syncMax, equalMin, equalMax, vertical, verticalMask, frameMin;
    std::uint32_t modes;  // videoTrigMisc2
    int lines;            // of a frame
    int firstCounted;     // the line after the one in which the vertical sync is seen
    int secondField;      // its lines come so much later than those of the first; 0: there is none
};

// clang-format off
constexpr tStandard kNtsc{12300, 13100, 700, 1180, 192, 620, 3000, 0, 0, 64, 525, 5, 263};
constexpr tStandard kPal {12400, 13200, 640, 1180, 192, 620, 3000, 0, 0, 64, 625, 2, 313};

constexpr tStandard Standard(eTvStandard standard) {
    switch (standard) {
        case eTvStandard::pal:
        // SECAM shares the windows of PAL; what sets it apart is the videoSecam bit that
        // ProgramStandard puts into the path.
        case eTvStandard::secam:     return kPal;
        case eTvStandard::p480at60:  return {6106, 6606, 160, 700, 0, 0, 3000, 0, 0, 0, 525, 8, 0};
        case eTvStandard::p567at50:  return {6106, 6606, 160, 700, 0, 0, 3000, 0, 0, 2, 625, 2, 0};
        case eTvStandard::p720at50:  return {5213, 5453, 0, 0, 0, 0, 3000, 60000, 0, 786, 750, 2, 0};
        case eTvStandard::p720at60:  return {4346, 4546, 0, 0, 0, 0, 3000, 60000, 0, 786, 750, 2, 0};
        case eTvStandard::p1080at24: return {7250, 7570, 0, 0, 0, 0, 2000, 60000, 0, 786, 1125, 2, 0};
        case eTvStandard::p1080at25: return {6952, 7272, 0, 0, 0, 0, 2000, 60000, 0, 786, 1125, 2, 0};
        case eTvStandard::p1080at30: return {5790, 6070, 0, 0, 0, 0, 2000, 60000, 0, 786, 1125, 2, 0};
        case eTvStandard::p1080at50: return {3466, 3646, 0, 0, 0, 0, 2000, 60000, 0, 786, 1125, 2, 0};
        case eTvStandard::p1080at60: return {2884, 3044, 0, 0, 0, 0, 2000, 60000, 0, 786, 1125, 2, 0};
        case eTvStandard::i1080at50: return {6970, 7258, 0, 0, 0, 0, 1600, 60000, 4320, 919, 1125, 2, 563};
        case eTvStandard::i1080at60: return {5809, 6049, 0, 0, 0, 0, 1600, 60000, 3600, 919, 1125, 2, 563};
        // NTSC comes through here. The generic standard doesn't, since ProgramStandard handles it
        // before asking for a row.
        default:                     return kNtsc;
    }
}
// clang-format on

// videoTrigMisc1
std::uint32_t Events(eTvStandard standard, eTvMode mode) {
    using enum reg::eVideoEvent;
    // A line event needs the line syncs as the pulses to count, so the two parts are joined here
    // for the line modes.
    const auto lines = [](reg::eVideoEvent event) {
        return reg::videoEvent(event) | reg::videoPulses(reg::eVideoPulses::lineSync);
    };
    switch (mode) {
        case eTvMode::field2:
            return reg::videoEvent(field2);
        case eTvMode::allFields:
            if (standard != eTvStandard::p480at60 && standard != eTvStandard::p567at50)
                return reg::videoEvent(anyField);
            return reg::videoEvent(all) | reg::videoPulses(reg::eVideoPulses::vertical);
        case eTvMode::allLines:
            return lines(all);
        case eTvMode::lineField1:
        case eTvMode::line:
            return lines(line1);
        case eTvMode::lineField2:
            return lines(line2);
        case eTvMode::lineAlternate:
            return lines(lineInTurn);
        // Field 1, and whatever mode has no case of its own.
        default:
            return reg::videoEvent(field1);
    }
}

}  // namespace

void cHoskarTrigTv::Init() {
    Park();
    // Parking comes first, so the zeros go to a circuit that is already parked. The loop runs over
    // register numbers and includes both ends.
    for (int id = reg::hsyncDetMin; id <= reg::videoTrigFld2Cnt; ++id) WriteReg(reg::Asic(id), 0);
    WriteReg(reg::videoTrigMisc1, 0);
}

void cHoskarTrigTv::Park() {
    WriteReg(reg::videoTrigMisc2, reg::videoParked);
    // Without this, ProgramStandard would take the standard for unchanged and skip the settling
    // after a park.
    mStandard = none;
    Fpga().ChangeReg(reg::fpga::misc_control, reg::fpga::videoBits, 0);
}

void cHoskarTrigTv::ProgramStandard(const tTrigSetup& setup) {
    using namespace reg::fpga;
    const std::uint32_t path = videoOn | VideoChannel(Number(setup.tvSrc)) |
                               (setup.tvPolarity == eSlope::positive ? videoPositive : 0) |
                               (setup.tvStd == eTvStandard::secam ? videoSecam : 0);
    Fpga().ChangeReg(misc_control, videoBits, path);

    const bool isNew = mStandard != static_cast<int>(setup.tvStd);
    // A new standard changes several windows one after the other; the circuit stays parked until
    // the mode word is written at the end.
    if (isNew) WriteReg(reg::videoTrigMisc2, reg::videoParked);
    if (setup.tvStd == eTvStandard::generic) {
        ProgramGeneric(setup);
    } else {
        const tStandard standard = Standard(setup.tvStd);
        const int windows[] = {standard.lineMin,  standard.lineMax,
                               standard.syncMin,  standard.syncMax,
                               standard.equalMin, standard.equalMax,
                               standard.vertical, standard.verticalMask,
                               standard.frameMin, standard.frameMin > 0 ? 65535 : 0};
        // Entry i goes to the ith register from hsyncDetMin on, so the array's order has to be
        // that of the register numbers.
        for (int i = 0; i < 10; ++i) WriteReg(reg::hsyncDetMin + i, static_cast<std::uint32_t>(windows[i]));

        // Lines are counted from the vertical sync of the first field on. Those of the second one have numbers of their
        // own or go on from the first.
        const auto count = [&](int line) {
            return static_cast<std::uint32_t>((line - standard.firstCounted + standard.lines) % standard.lines);
        };
        const int second = setup.tvLine > standard.secondField ? setup.tvLine : setup.tvLine + standard.secondField;
        WriteReg(reg::videoTrigFld1Cnt, count(setup.tvLine));
        WriteReg(reg::videoTrigFld2Cnt, count(second));
        WriteReg(reg::videoTrigMisc1, Events(setup.tvStd, setup.tvMode));
        WriteReg(reg::videoTrigMisc2, standard.modes);
    }
    // A change of line, mode or source within the same standard ends here and adds no settling.
    if (!isNew) return;
    constexpr double locks = 0.1;
    mStandard = static_cast<int>(setup.tvStd);
    Settling().AddSettling(locks);
}

// The nth line, or the nth pulse of any kind, after a pulse that was long enough.
void cHoskarTrigTv::ProgramGeneric(const tTrigSetup& setup) {
    constexpr double perSecond = 2e8, tolerance = 0.03;
    constexpr std::uint32_t nthLine = 11, nthPulse = 67, lines = 3, pulses = 259, mask = 60000;
    // Rounds to the nearest step of 5 ns. A tvHorzSync of 10 µs gives 1940 and 2060 with the
    // tolerance.
    const auto steps = [](double seconds) { return static_cast<std::uint32_t>(seconds * perSecond + 0.5); };
    WriteReg(reg::hsyncDetMin, steps(setup.tvHorzSync * (1 - tolerance)));
    WriteReg(reg::hsyncDetMax, steps(setup.tvHorzSync * (1 + tolerance)));
    WriteReg(reg::vertDet, steps(setup.tvGenTime));
    WriteReg(reg::vertMask, mask);
    // The counter starts at 0 for the first edge, so tvGenEdge has to be at least 1; a 0 would
    // wrap to the largest count.
    WriteReg(reg::videoTrigFld1Cnt, static_cast<std::uint32_t>(setup.tvGenEdge - 1));
    WriteReg(reg::videoTrigMisc1, setup.tvHorzSyncEnable ? nthLine : nthPulse);
    WriteReg(reg::videoTrigMisc2, setup.tvHorzSyncEnable ? lines : pulses);
}

}  // namespace orvista
