/*
 * Keeps a gain, an offset and an offset gain for each attenuation and mode, and selects among them
 * by the current choice. Init has to succeed before the rest is of use: it loads these entries and
 * the kept control bits from the probe's memory. Changes of mode, attenuation and headlight then
 * alter only their own bits of that image and send it through mController.
 */
#include "hardware/frontend/smart_probe.h"

#include <cmath>

#include "runtime/debug_output.h"
#include "runtime/number_rounding.h"
#include "runtime/os_threads.h"

namespace orvista {

using namespace reg::probe;

namespace {

constexpr cProbeController::tType type{"LCAP", "K7736R.bin", errorFailure | errorSupply};

}  // namespace

cSmartProbe::cSmartProbe(int channel) : mController(channel, type) {}

cProbeController::eState cSmartProbe::Init() {
    using enum cProbeController::eState;
    // The tables come first; if they cannot be read, the controller's state is not asked.
    if (!ReadGainOffsetData()) return fails;
    if (const auto state = mController.State(); state != works) return state;
    // Brings the probe in line with mAttenuation and mMode, which start as 1 and 0.
    return mController.ErrorCheck() == 0 && WriteControlBits(choiceMask, Choice(mAttenuation, mMode)) ? works : fails;
}

bool cSmartProbe::ReadGainOffsetData() {
    using namespace std::chrono_literals;
    std::array<std::uint8_t, smartImageSize> image{};
    int attempts = 5;
    while (!mController.ReadMemory(gainImage, image)) {
        // Gives up after five reads with four pauses between them, about one second of waiting.
        if (--attempts == 0) return false;
        Os::Sleep(250ms);
    }
    // The sum over the whole image has to be zero; otherwise no entry is replaced.
    if (const int sum = SumOf(image)) {
        DebugPrintf("Gain/Offset data checksum error: 0x%X\n", sum);
        return false;
    }
    for (std::size_t i = 0; i < mEntries.size(); ++i) {
        // Entries lie one after another in the order of Choice, because Entry later uses that
        // number as the index.
        const int place = smartEntries + static_cast<int>(i) * smartEntrySize;
        mEntries[i] = {FloatAt(image, place), FloatAt(image, place + 4), FloatAt(image, place + 8)};
        const auto& [gain, offset, offsetGain] = mEntries[i];
        DebugPrintf("Gain %f, Offset %f mA, OffsetGain %f\n", gain, offset, offsetGain);
        // isnormal refuses zero, infinity and values that are no number; GetGains divides by the
        // gain. The comparison also fails for an offset that is no number.
        const bool isSound = std::isnormal(gain) && std::isnormal(offsetGain) && std::abs(offset) < 1;
        if (!isSound) return false;
    }
    // Starting from the kept bits lets WriteControlBits preserve those outside its mask.
    if (!mController.ReadMemory(keptControlBits, mControlBits)) return false;
    std::string bits;
    for (const std::uint8_t byte : mControlBits) {
        char text[8];
        std::snprintf(text, sizeof text, "%s0x%x", bits.empty() ? "" : ", ", byte);
        bits += text;
    }
    DebugPrintf("Backup  bits: %s\n", bits.c_str());
    return true;
}

int cSmartProbe::GetStatus() {
    std::uint8_t found = 0;
    if (!mController.Read(status, {&found, 1})) return noAnswer;
    if (found & 1) mController.ErrorCheck();
    // The lowest bit wins: 6 holds 2 and 4 and is reported as 2, the button. With none of the four
    // set the answer is noAnswer.
    for (const int bit : {1, 2, 4, 8})
        if (found & bit) return bit;
    return noAnswer;
}

bool cSmartProbe::WriteControlBits(std::uint8_t mask, std::uint8_t value) {
    // With mask 0x0C and value 0x04, 0xFB becomes 0xF7: bits outside the mask stay.
    mControlBits[0] = static_cast<std::uint8_t>((mControlBits[0] & ~mask) | (value & mask));
    // The bits must be there before they are latched and kept; the first step that fails skips the
    // rest.
    return mController.Write(controlBits, mControlBits) && mController.Write(latchControl, 1) &&
           mController.Write(keepControl, 1) && mController.ErrorCheck() == 0;
}

int cSmartProbe::ModeOf(eLcapTevraMode mode) {
    switch (mode) {
        case eLcapTevraMode::sideA:
            return 1;
        case eLcapTevraMode::sideB:
            return 2;
        case eLcapTevraMode::commonMode:
            return 3;
        default:
            return 0;
    }
}

bool cSmartProbe::SetMode(int mode) {
    mMode = mode;
    return WriteControlBits(choiceMask, Choice(mAttenuation, mMode));
}

bool cSmartProbe::SetAttn(int attenuation) {
    mAttenuation = attenuation;
    return WriteControlBits(choiceMask, Choice(mAttenuation, mMode));
}

bool cSmartProbe::SetHeadlight(bool on) {
    return WriteControlBits(headlight, on ? headlight : 0);
}

std::array<double, 4> cSmartProbe::GetGains() const {
    constexpr int digits = 6;  // of the numbers in its memory
    // The entries hold gains while callers want division factors, hence the reciprocal: a gain of
    // 0.1 becomes 10.
    const double low = RoundToResolution(1 / mEntries[Entry(0, mMode)].gain, 0, digits),
                 high = RoundToResolution(1 / mEntries[Entry(1, mMode)].gain, 0, digits);
    return {low, high, high, high};
}

tProbeOffset cSmartProbe::Offset() const {
    // Follows the current choice, so the result has to be fetched again after SetAttn or SetMode.
    const tEntry& entry = mEntries[Entry(mAttenuation, mMode)];
    return {.b0 = entry.offset, .b1 = entry.offsetGain};
}

}  // namespace orvista
