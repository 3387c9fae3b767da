/*
 * Writes raw samples of chip 0 to a text file, as many as another text file asks for.
 */
#include "calibration/converters/raw_data_step.h"

#include <charconv>
#include <string>

#include "hardware/frontend/converter_chip.h"
#include "runtime/file_system.h"

namespace orvista {
namespace {

std::size_t PointsWanted() {
    constexpr std::size_t usual = 100'000;
    const std::string text = ReadWholeFile("\\temp\\pts.txt").value_or("");
    // from_chars doesn't skip blanks itself. A text that is missing, blank, not a number or too
    // large for the type leaves points at 0, which leads to the usual count.
    const std::size_t start = std::min(text.find_first_not_of(" \t\r\n"), text.size());
    std::size_t points = 0;
    std::from_chars(text.data() + start, text.data() + text.size(), points);
    return points >= 1 && points <= cZirra::mostSamples ? points : usual;
}

}  // namespace

eCalResult DataAcqCal(int) {
    std::string lines;
    for (const std::uint8_t sample : Zirra().Capture(0, PointsWanted())) lines += std::to_string(sample) + "\r\n";
    return WriteWholeFile("\\temp\\rawData.txt", lines) ? eCalResult::passed : eCalResult::failed;
}

}  // namespace orvista
