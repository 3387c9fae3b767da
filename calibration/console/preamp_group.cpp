// RUXEL: the preamp of the channel CHAN, 0 to 3. What is set here holds until a setting needs another value.

#include "calibration/console/console.h"
#include "hardware/frontend/preamp.h"

namespace orvista {
namespace {

using namespace reg::preamp;

// Null for a CHAN of 4 or more; as the number is unsigned, one comparison covers both ends of the
// range. The readers and writers below call this anew each time and dereference the result without
// a test, relying on the check given to preampGroup.
cRuxel* Chip(const cDebugCall& call) {
    const std::uint32_t channel = call.GetArgUInt("CHAN");
    return channel < 4 ? Preamp(eChanId::ch1 + static_cast<int>(channel)) : nullptr;
}

// The field is a template argument so that each instantiation is a plain function whose address
// fits the read member of a table row. Whatever the field holds is converted to the double that
// the console answers.
template <reg::ChipField field>
double Read(const cDebugCall& call) {
    return Chip(call)->Read(field);
}
template <int comparator>
double ReadLevel(const cDebugCall& call) {
    // The level is split over two fields, the coarse one holding the bits above the lowest eight.
    // Coarse 5 and fine 16 give 5 * 256 + 16 = 1296. The largest value that TLEVEL1 and TLEVEL2
    // accept, 4095, is coarse 15 with fine 255.
    return Chip(call)->Read(CoarseLevel(comparator)) << 8 | Chip(call)->Read(FineLevel(comparator));
}

// A setter of the chip; the comparators' take their number, too.
template <auto set, int... comparator>
void Write(const cDebugCall& call, double value) {
    (Chip(call)->*set)(static_cast<int>(value), comparator...);
}

// Values arrive as doubles, and Write cuts them to int before calling the setter, so .highest has
// to match what the setter and its field can take. TNRHYST has no reader; the width itself is read
// through THYST.
constexpr tDebugWord words[] = {
    {.word = "ATTEN",
     .read = [](const cDebugCall& call) -> double { return Chip(call)->IsDivided(); },
     .write = Write<&cRuxel::SetDivider>},
    {.word = "INPUT",  // the chip's own: of the fast 50 ohm path, before the divider, behind it
     .read = [](const cDebugCall& call) -> double {
         // The auxiliary input is tested first, so it decides whatever the direct bit says.
         // Writing is the inverse: 0 calls SetInput(true, false), 1 calls SetInput(false, false)
         // and 2 calls SetInput(false, true).
         return Chip(call)->Read(auxiliaryInput) ? 0 : Chip(call)->Read(directInput) ? 1 : 2;
     },
     .write = [](const cDebugCall& call, double input) { Chip(call)->SetInput(input == 0, input == 2); },
     .highest = 2},
    {.word = "IPCOUP",  // 1: AC
     .read = [](const cDebugCall& call) -> double { return Chip(call)->IsAc(); },
     .write = Write<&cRuxel::SetCoupling>},
    {.word = "OFFSET",
     .read = [](const cDebugCall& call) -> double { return Chip(call)->OffsetCode(); },
     .write = Write<&cRuxel::SetOffsetDac>,
     .highest = 0x3ffff},
    {.word = "GAIN",
     .read = [](const cDebugCall& call) -> double { return Chip(call)->CoarseGain(); },
     .write = Write<&cRuxel::SetCoarseGain>,
     .highest = 15},
    {.word = "GAINV", .read = Read<vernier>, .write = Write<&cRuxel::SetVernierDac>, .highest = 255},
    {.word = "BWLIMIT", .read = Read<limitsSignal>, .write = Write<&cRuxel::SetBwLimit>},
    {.word = "PEAKING", .read = Read<peaking>, .write = Write<&cRuxel::SetPeaking>, .highest = 63},
    {.word = "FLATNESS", .read = Read<flatness>, .write = Write<&cRuxel::SetFlatness>, .highest = 255},
    {.word = "TCOUP",  // DC, AC, without low frequencies
     .read = Read<triggerCoupling>,
     .write = [](const cDebugCall& call, double value) { Chip(call)->SetTrigCoupling(eTrigPath(int(value))); },
     .highest = 2},
    {.word = "THFREJ", .read = Read<rejectsHighFrequencies>, .write = Write<&cRuxel::SetHfReject>},
    {.word = "ENTRIG1", .read = Read<ComparatorOn(0)>, .write = Write<&cRuxel::SetCompEnable, 0>},
    {.word = "ENTRIG2", .read = Read<ComparatorOn(1)>, .write = Write<&cRuxel::SetCompEnable, 1>},
    {.word = "TLEVEL1", .read = ReadLevel<0>, .write = Write<&cRuxel::SetCompLevel, 0>, .highest = 4095},
    {.word = "TLEVEL2", .read = ReadLevel<1>, .write = Write<&cRuxel::SetCompLevel, 1>, .highest = 4095},
    {.word = "TNRHYST", .write = Write<&cRuxel::SetHyst>},  // the calibrated width, 1: with noise reject
    {.word = "THYST", .read = Read<hysteresis>, .write = Write<&cRuxel::SetHystCode>, .highest = 63},
    {.word = "TGAIN", .read = Read<comparatorOutput>, .write = Write<&cRuxel::SetCompOut>, .highest = 7},
    {"BOXCAR_FILTER", [](cDebugCall&) { return false; }},  // these boards have none
};

}  // namespace

// This check is what lets the words use Chip(call) without testing for null: CHAN=4, for example,
// yields no chip and so fails here. A word added to the table can count on it too.
constinit const cDebugGrp preampGroup{"RUXEL", words, [](const cDebugCall& call) { return Chip(call) != nullptr; }};

}  // namespace orvista
