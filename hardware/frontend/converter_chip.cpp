/*
 * Programs the converter chips so that their slices agree, and tells which slices carry which
 * channel. Init makes one cZirraChip for each ASIC; ApplyChannels then picks the inputs and the
 * set of factors, and until it has run ApplyFactors does nothing. Settings go into register images
 * first and reach a chip when cZirraChip::Write sends them through cZirraPort. ProgramChips and
 * ProgramPattern fill the same images, so whichever ran last decides what the slices give. mInputs
 * must be set before either runs, and TurnOf answers from it too.
 */
#include "hardware/frontend/converter_chip.h"

#include <algorithm>
#include <cstring>

#include "hardware/chips/asic_access.h"
#include "hardware/chips/asic_peripherals.h"
#include "hardware/chips/asic_status_page.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/frontend/shift_register.h"
#include "registers/converter_chip.h"
#include "runtime/platform_profile.h"
#include "runtime/run_settings.h"

namespace orvista {

using namespace reg::converter;

namespace {

// The way to one register of a chip, through its ASIC.
class cZirraPort : public cHwSerialOut {
public:
    cZirraPort(int asic, int number) : mAsic(asic), mSelect(Select(number)) {}

protected:
    // The shifts bit is up only while a word is written; EndWrite and BeginRead select the same
    // register without it.
    void BeginWrite() override { Hoskar().WriteRef(mAsic, reg::adc_serial_control, mSelect | shifts); }
    void WriteBit(bool bit) override { Hoskar().WriteRef(mAsic, reg::adc_serial_data, bit); }
    void EndWrite() override { Hoskar().WriteRef(mAsic, reg::adc_serial_control, mSelect); }
    void BeginRead() override { Hoskar().WriteRef(mAsic, reg::adc_serial_control, mSelect); }
    bool ReadBit() override { return (Hoskar().ReadRef(mAsic, reg::adc_serial_data) & 1) != 0; }

private:
    int mAsic;
    std::uint32_t mSelect;
};

}  // namespace

// The images of one chip's registers.
class cZirraChip {
public:
    explicit cZirraChip(int number) {
        for (int i = 0; i < registers; ++i) {
            mPorts[i] = std::make_unique<cZirraPort>(number, i);
            mRegisters.emplace_back(*mPorts[i], bits[i], eShiftOrder::firstBit);
        }
    }

    void Reset() {
        Set(modeA, 1);
        Set(noDutyCorrection, RunSettings().disableDcc);
        Set(monitorDll, RunSettings().monitorDll);
        Set(settingF, 5);
        Set(globalGain0, 4);
        Set(globalGain1, 4);
        for (const int number : {int{misc20}, int{sliceWords}, int{auxA}, int{auxB}, int{misc78}})
            mRegisters[number].Write();
        // With oldAdcStartup the control image stays unsent until the first Write. The corrections
        // aren't sent here in either case.
        if (!RunSettings().oldAdcStartup) mRegisters[control].Write();
    }

    void Set(Field field, int value) { At(control, field).Set(value); }
    void SetHeld(Field field, int value) {  // a number beyond the field's range stays at its end
        // The field is taken as signed: with 5 bits half is 16, and values are held to -16 to 15.
        const int half = 1 << (field.width - 1);
        Set(field, std::clamp(value, -half, half - 1));
    }
    int Get(Field field) { return At(control, field).Get(); }

    void SetCorrection(int slice, int group, int code, double value) {
        const Field field = Correction(slice, group, code);
        // Adding 0.5 before the cut to int rounds: 12.6 becomes 13. The clamp comes before the
        // cast, so a negative sum gives 0 and one that is too large gives the field's highest
        // value.
        At(corrections, field).Set(static_cast<int>(std::clamp(value + 0.5, 0.0, (1 << field.width) - 1.0)));
    }
    // Sends both images whole, so callers change all fields first and call this once.
    void Write() {
        mRegisters[control].Write();
        mRegisters[corrections].Write();
    }

private:
    // The result points into mRegisters, which must therefore not grow after the constructor.
    tShiftField At(int number, Field field) { return {&mRegisters[number], field.width, field.position}; }

    std::array<std::unique_ptr<cZirraPort>, registers> mPorts;
    std::vector<cShiftReg> mRegisters;
};

namespace {

// Turns the weights of 12 bits and a constant into tables. Each group covers three successive
// bits, and its table holds, for each combination of them, the sum of the weights whose bits are
// set.
void SetCorrections(cZirraChip& chip, int slice, const tF32 (&weights)[13]) {
    const double constant = weights[12];
    bool isAdded = false;
    for (int group = 0; group < groups; ++group) {
        const tF32* bit = &weights[3 * group];
        // One of the upper groups has room for the constant.
        const bool takes = group >= 2 && !isAdded && constant + bit[0] + bit[1] + bit[2] < 2048;
        // Once a group has taken the constant no later one does, or it would count twice.
        isAdded |= takes;
        for (int code = 0; code < groupCodes; ++code) {
            double sum = takes ? constant : 0;
            // Code 5 has bits 0 and 2 set, so its entry is bit[0] + bit[2], with the constant if
            // this group takes it.
            for (int i = 0; i < 3; ++i) sum += code >> i & 1 ? double{bit[i]} : 0;
            chip.SetCorrection(slice, group, code, sum);
        }
    }
}

}  // namespace

cZirra& Zirra() {
    static cZirra chips;
    return chips;
}

// These two stand here because the vector's unique_ptr needs the complete cZirraChip to destroy
// one, and the header only declares it.
cZirra::cZirra() = default;
cZirra::~cZirra() = default;

void cZirra::Init() {
    const tPlatformProfile& profile = PlatformProfile();
    mHasFourInputs = profile.platform == ePlatform::braskEntry;
    mSampleRate = BoardId().fourGigasamples ? 4e9 : 5e9;
    mInputs.fill(mHasFourInputs ? eInputs::secondAndFourth : eInputs::first);
    mCalSet = 0;
    // Makes the next ApplyChannels program the chips even if its inputs equal the ones assumed
    // above.
    mIsProgrammed = false;
    // A repeated Init would otherwise append new chips behind the old ones.
    Release();
    for (int number = 0; number < profile.asics; ++number) {
        cZirraChip& chip = *mChips.emplace_back(std::make_unique<cZirraChip>(number));
        chip.Reset();
        // This changes only the image, after Reset may have sent it; the chip gets it with the
        // next Write.
        if (!BoardId().fourGigasamples) chip.Set(settingF, 0);
    }
}

void cZirra::Release() {
    mChips.clear();
}

tZirraCalSet& cZirra::GetCalSet() const {
    return FrameCal().converters.sets[mCalSet];
}

std::uint32_t cZirra::WordFor(eInputs inputs) {
    // In the order of eInputs, which indexes this table: a new enumerator needs its word at the
    // same place.
    constexpr std::uint32_t words[] = {0xFF, 0x00, 0xF0, 0xFF, 0xF0, 0x0F, 0x00, 0xC3};
    return words[static_cast<int>(inputs)];
}

// Chips without a channel that is on keep what they have.
std::array<cZirra::eInputs, 2> cZirra::InputsFor(const cSourceSet& acquired, bool isShared) const {
    const auto isOn = [&](int channel) { return acquired.IsMember(eChanId{channel}); };
    using enum eInputs;
    if (mHasFourInputs) {
        // Channels 1 and 3 aren't asked for: when channel 0 is off the second input is taken, and
        // when channel 2 is off the fourth. Both elements are alike, as the channels of this kind
        // are all on chip 0.
        const eInputs inputs = isShared  ? all
                               : isOn(0) ? (isOn(2) ? firstAndThird : firstAndFourth)
                                         : (isOn(2) ? secondAndThird : secondAndFourth);
        return {inputs, inputs};
    }
    if (isShared) return {both, both};
    std::array<eInputs, 2> inputs = mInputs;
    for (int chip = 0; chip < 2; ++chip) {
        // Chip 0 has channels 0 and 1, chip 1 has 2 and 3. Without sharing at most one of each
        // pair is on, so the two conditions can't both hold for a chip.
        if (isOn(2 * chip)) inputs[chip] = first;
        if (isOn(2 * chip + 1)) inputs[chip] = second;
    }
    return inputs;
}

void cZirra::ApplyChannels(const cSourceSet& acquired) {
    if (mChips.empty()) return;
    const auto isPairOn = [&](eChanId first) { return acquired.IsMember(first) && acquired.IsMember(first + 1); };
    // One full pair is enough to put all chips into shared mode, even if the other pair has one
    // channel on.
    const bool isShared = isPairOn(eChanId::ch1) || isPairOn(eChanId::ch3);
    const auto inputs = InputsFor(acquired, isShared);
    // Programming is skipped only if the chips have been programmed before and neither inputs nor
    // sharing change.
    if (mIsProgrammed && inputs == mInputs && isShared == IsShared()) return;
    mInputs = inputs;
    // Has to precede ProgramChips, which reads its factors through GetCalSet.
    mCalSet = isShared ? 1 : 0;
    mIsProgrammed = true;

    constexpr int even = 0x55, odd = 0xAA;
    const tRunSettings& run = RunSettings();
    // The run settings replace the factors by test patterns, and the first one set wins. Eight
    // units make one code, so here slice 3 gets 192 and gives code 24.
    if (run.sliceId) return ProgramPattern([](int slice) { return 64 * slice; });
    // Slices whose number has bit 2 set, such as 4 to 7, give 0x55 and the others 0xAA; sliceId2
    // swaps them.
    if (run.sliceId1) return ProgramPattern([](int slice) { return 8 * (slice & 4 ? even : odd); });
    if (run.sliceId2) return ProgramPattern([](int slice) { return 8 * (slice & 4 ? odd : even); });
    ProgramChips();
}

void cZirra::ApplyFactors() {
    if (mIsProgrammed) ProgramChips();
}

void cZirra::ProgramChips() {
    const tZirraCalSet& factors = GetCalSet();
    for (int number = 0; number < ChipCount(); ++number) {
        cZirraChip& chip = *mChips[number];
        for (int slice = 0; slice < slices; ++slice) {
            const auto& dacs = factors.slices[number][slice];
            // The factor counts from middleOffset, while the field itself holds 0 to 15. Gains and
            // verniers are signed and go through SetHeld instead.
            chip.Set(OffsetDac(slice), std::clamp(dacs.offsetDac + middleOffset, 0, 15));
            chip.SetHeld(GainDac(slice), dacs.gainDac);
            chip.SetHeld(MinorVernier(slice), factors.minorVernier[number][slice]);
            SetCorrections(chip, slice, factors.weights[number][slice]);
        }
        for (int i = 0; i < majorVerniers; ++i) chip.SetHeld(MajorVernier(i), factors.majorVernier[number][i]);
        chip.Set(inputs, static_cast<int>(WordFor(mInputs[number])));
        chip.Write();
    }
}

void cZirra::ProgramSliceId(bool withInputs) {
    // Slice 31 gets 248, which is 31 in steps of eight.
    ProgramPattern([](int slice) { return 8 * slice; }, withInputs);
}

template <class SliceCode>
void cZirra::ProgramPattern(SliceCode codeOf, bool withInputs) {
    // Every code of a group gets the same entry, so the output no longer depends on the input
    // voltage. This overwrites the factors in the images; ProgramChips has to run to bring them
    // back.
    for (int number = 0; number < ChipCount(); ++number) {
        cZirraChip& chip = *mChips[number];
        for (int slice = 0; slice < slices; ++slice) {
            chip.Set(OffsetDac(slice), middleOffset);
            chip.Set(GainDac(slice), 0);
            chip.Set(MinorVernier(slice), 0);
            for (int code = 0; code < groupCodes; ++code) {
                chip.SetCorrection(slice, 0, code, 0);
                chip.SetCorrection(slice, 1, code, 0);
                chip.SetCorrection(slice, 2, code, sampleZero);
                chip.SetCorrection(slice, 3, code, codeOf(slice));
            }
        }
        for (int i = 0; i < majorVerniers; ++i) chip.Set(MajorVernier(i), 0);
        chip.Set(inputs, static_cast<int>(WordFor(withInputs ? mInputs[number] : eInputs::first)));
        chip.Write();
    }
}

std::vector<std::uint8_t> cZirra::Capture(int chip, std::size_t samples) const {
    // Whole words are fetched: 10 samples need 3 words, so the chip is asked for 12 samples and
    // the last two are dropped by the copy.
    std::vector<std::uint32_t> words((samples + 3) / 4);
    Hoskar().WriteRef(chip, reg::adc_capture, static_cast<std::uint32_t>(4 * words.size()));
    ExtMemory().Read(chip, captureWord, words);
    std::vector<std::uint8_t> codes(samples);
    std::memcpy(codes.data(), words.data(), samples);
    return codes;
}

tSampleTurn cZirra::TurnOf(eChanId channel) const {
    const int number = Number(channel);
    if (mHasFourInputs) {
        // With all four on, channel 0 has slices 3, 7, 11 and so on, and channel 3 has 0, 4, 8.
        // With two on, the one of channels 0 and 1 has the odd slices and the one of 2 and 3 the
        // even ones.
        constexpr int ofFour[] = {3, 1, 2, 0};
        return mInputs[0] == eInputs::all ? tSampleTurn{0, ofFour[number], 4} : tSampleTurn{0, number < 2 ? 1 : 0, 2};
    }
    const int chip = number / 2;
    // A shared chip gives its odd slices to the lower channel of the pair: channel 2 is on chip 1
    // from slice 1 in steps of 2. An unshared chip gives all its slices to one channel.
    return mInputs[chip] == eInputs::both ? tSampleTurn{chip, 1 - number % 2, 2} : tSampleTurn{chip, 0, 1};
}

std::string cZirra::StatusText(int number) const {
    // A number without a chip throws std::out_of_range.
    cZirraChip& chip = *mChips.at(number);
    cStatusLines lines;
    lines.Add("%s", number == 0 ? "Master Zirra" : "Slave Zirra");
    lines.Add("inpSel = 0x%x", chip.Get(inputs) & 0xFF);
    lines.Add("glgaindac[0] = %d", chip.Get(globalGain0));
    lines.Add("glgaindac[1] = %d", chip.Get(globalGain1));
    for (int slice = 0; slice < slices; ++slice) {
        lines.Add("gaindac[%d] = %d", slice, chip.Get(GainDac(slice)));
        lines.Add("offdac[%d] = %d", slice, chip.Get(OffsetDac(slice)));
        lines.Add("minorTime[%d] = %d", slice, chip.Get(MinorVernier(slice)));
    }
    for (int i = 0; i < majorVerniers; ++i) lines.Add("majorTime[%d] = %d", i, chip.Get(MajorVernier(i)));
    return lines.Text();
}

std::string ConverterStatusPage() {
    std::string cells;
    // Each chip fills one cell, and the heading spans as many columns as there are chips. HTML
    // lets the cells' end tags be left out.
    for (int chip = 0; chip < Zirra().ChipCount(); ++chip) cells += "<TD><PRE>" + Zirra().StatusText(chip) + "</PRE>";
    return "<TABLE cellSpacing=2 cellPadding=2 rules=box border=1 frame=box><TBODY><TR><TH class=table_header1 "
           "colspan=" +
           std::to_string(Zirra().ChipCount()) + ">Zirra</TR>\n<TR>" + cells + "</TR></TBODY></TABLE>\n";
}

}  // namespace orvista
