/*
 * Carries waveforms to and from HDF5 files with the help of a separate program, `wavefile`. Both
 * sides exchange a plain memory file: for each waveform its head, then its samples, analog ones as
 * float and digital ones as 16-bit numbers. Saving goes from StoredWaveformOf or StoredReference
 * to MakeHdf5. Recalling goes from ReadHdf5 to RecordOf, and it is RecordOf that checks whether
 * the numbers fit together.
 */
#include "storage/waveform_program.h"

#include <cmath>
#include <cstring>
#include <limits>

#include "analysis/core/waveform_readout.h"
#include "runtime/external_process.h"
#include "runtime/program_files.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_channels.h"

namespace orvista {
namespace {

constexpr std::chrono::seconds patience(20);  // a loaded machine

// `what` is the direction, "write" or "read". Any result but 0 counts as failure.
bool Run(const char* what, const std::string& from, const std::string& to) {
    return RunAndWait(GetProgramFolder() + "/wavefile", {what, from, to}, patience) == 0;
}

template <std::size_t size>
void Fill(char (&field)[size], const std::string& text) {
    // Cuts a text that is too long and doesn't touch the last byte, which must already be zero:
    // "Volt" in a field of 4 becomes "Vol". The heads filled here start with zeros.
    std::strncpy(field, text.c_str(), size - 1);
}

// The same in every language: programs look for it.
std::string NameOf(eChanId source) {
    // Indices count from 0, names from 1.
    const std::string number = std::to_string(IndexInKind(source) + 1);
    switch (KindOf(source)) {
        case eSourceKind::analog:
            return "Channel " + number;
        case eSourceKind::function:
            return "Math";
        case eSourceKind::reference:
            return "Ref " + number;
        case eSourceKind::digitalBus:
            return "Bus " + number;
        // What remains are the digital pods, named by their first channel.
        default:
            return source == eChanId::d8 ? "D8-D15" : "D0-D7";
    }
}

// Digital signals as whole numbers, a bit a channel.
std::optional<tStoredWaveform> StoredDigital(eChanId source) {
    tDataReadout readout{.source = source, .busMembers = ctrl::MaskOfBus(source)};
    if (!PrepareDataReadout(readout) || !IsDigital(readout.format)) return {};
    const std::vector<std::byte> levels = ReadReadoutData(readout, 0, readout.points);
    // Counts what was really read, which may be less than the readout's points.
    const std::size_t width = BytesPerValue(readout.format), count = levels.size() / width;
    tStoredWaveform stored{.head = {.isDigital = 1, .samples = count},
                           .samples = std::vector<std::byte>(count * sizeof(std::uint16_t))};
    // Widens each value to 16 bits, low byte first. With a width of 1, value 3 goes to byte 6, and
    // byte 7 keeps its zero. The width mustn't exceed 2.
    for (std::size_t i = 0; i < count; ++i) std::memcpy(&stored.samples[2 * i], &levels[i * width], width);
    stored.head.xOrigin = readout.xOrigin;
    stored.head.xIncrement = readout.xIncrement;
    Fill(stored.head.xUnit, FormatUnitsText(eBaseUnits::second, eUnitSpelling::plainSymbol));
    return stored;
}

tStoredWaveform StoredAnalog(const tReferenceRecord& record, const ctrl::tReferenceView& view) {
    const std::size_t count = record.codes.size();
    tStoredWaveform stored{.head = {.xOrigin = record.time.Start(),
                                    .xIncrement = record.time.interval,
                                    .yOrigin = record.scale.offset,
                                    .yIncrement = record.scale.scale,
                                    .yReference = static_cast<double>(record.scale.centre),
                                    .yScale = view.scale,
                                    .yOffset = view.offset,
                                    .ofClipped = record.isOfClipped ? 1.0 : 0.0,
                                    .isFaster = record.isFaster ? 1.0 : 0.0,
                                    .samples = count},
                           .samples = std::vector<std::byte>(count * sizeof(float))};
    for (std::size_t i = 0; i < count; ++i) {
        const std::uint16_t code = record.codes[i];
        // Code 0 means that there is no sample; the file says so with NaN, which RecordOf turns
        // back into 0.
        const float volts = code == 0 ? std::numeric_limits<float>::quiet_NaN()  //
                                      : static_cast<float>(record.scale.Volts(code));
        std::memcpy(&stored.samples[i * sizeof volts], &volts, sizeof volts);
    }
    Fill(stored.head.xUnit, FormatUnitsText(record.xUnit, eUnitSpelling::plainSymbol));
    Fill(stored.head.yUnit, FormatUnitsText(record.yUnit, eUnitSpelling::plainSymbol));
    return stored;
}

tStoredWaveform Named(tStoredWaveform stored, eChanId source) {
    Fill(stored.head.name, NameOf(source));
    Fill(stored.head.label, ctrl::GetSourceLabel(source));
    return stored;
}

// Tries the units one by one up to `none`. The symbol must end with a zero byte, which ReadHdf5
// sees to.
eBaseUnits UnitOf(const char* symbol) {
    for (int unit = 0; unit < static_cast<int>(eBaseUnits::none); ++unit)
        if (FormatUnitsText(eBaseUnits(unit), eUnitSpelling::plainSymbol) == symbol) return eBaseUnits(unit);
    return eBaseUnits::unknown;
}

// Guards the arithmetic in RecordOf: both increments must be positive, since it divides by the
// vertical one, and the sample count is bounded before memory is taken for it. Digital waveforms
// are refused, as are those over anything but seconds.
bool MakesSense(const tPlainWaveform& head) {
    for (const double number :
         {head.xOrigin, head.xIncrement, head.yOrigin, head.yIncrement, head.yReference, head.yScale, head.yOffset})
        if (!std::isfinite(number) || std::abs(number) > 1e30) return false;
    return head.magic == tPlainWaveform::mark && !head.isDigital && head.samples > 1 &&
           head.samples <= tPlainWaveform::mostSamples && head.xIncrement > 0 && head.yIncrement > 0 &&
           head.yScale > 0 && UnitOf(head.xUnit) == eBaseUnits::second;
}

// The heads go out as they lie in memory, so the program must use the same layout.
std::string Plain(const std::vector<tStoredWaveform>& waveforms) {
    std::string plain;
    for (const tStoredWaveform& waveform : waveforms)
        plain.append(reinterpret_cast<const char*>(&waveform.head), sizeof waveform.head)
            .append(reinterpret_cast<const char*>(waveform.samples.data()), waveform.samples.size());
    return plain;
}

}  // namespace

std::optional<tStoredWaveform> StoredWaveformOf(eChanId source) {
    if (kDigitalSources.IsMember(source)) {
        std::optional<tStoredWaveform> digital = StoredDigital(source);
        return digital ? std::optional(Named(std::move(*digital), source)) : std::nullopt;
    }
    const tReferenceRecord record = CopyRecord(source);
    if (!record.HasSamples()) return {};
    return Named(StoredAnalog(record, ctrl::ViewOf(source)), source);
}

tStoredWaveform StoredReference(eChanId reference, const tReferenceRecord& record, const ctrl::tReferenceView& view) {
    return Named(StoredAnalog(record, view), reference);
}

std::optional<tReferenceRecord> RecordOf(const tStoredWaveform& waveform) {
    const tPlainWaveform& head = waveform.head;
    // The head is checked first, as the size in bytes is worked out from its sample count.
    if (!MakesSense(head) || waveform.samples.size() != head.Bytes()) return {};
    const int count = static_cast<int>(head.samples);
    tReferenceRecord record{.yUnit = UnitOf(head.yUnit),
                            .info{},
                            .time = {head.xOrigin, head.xIncrement, 0, count, 0, count - 1, count},
                            .scale = {head.yOrigin, head.yIncrement, 32768},
                            .codes = std::vector<std::uint16_t>(head.samples),
                            .isOfClipped = head.ofClipped == 1,
                            .isFaster = head.isFaster == 1};
    // Moves the zero point from the file's reference code to 32768, so that each code keeps its
    // voltage. With reference 32000, increment 0.001 and origin 0 the offset becomes 0.768, which
    // is what code 32768 meant before. The loop below needs the new offset.
    record.scale.offset += (32768 - head.yReference) * head.yIncrement;
    bool hasSamples = false;
    for (std::size_t i = 0; i < record.codes.size(); ++i) {
        float volts = 0;
        std::memcpy(&volts, &waveform.samples[i * sizeof volts], sizeof volts);
        // One infinite value spoils the whole waveform, whereas NaN leaves its code at 0, for no
        // sample.
        if (std::isinf(volts)) return {};
        if (std::isnan(volts)) continue;
        const double code = (volts - record.scale.offset) / record.scale.scale + record.scale.centre;
        // Starts at 1 because 0 is taken. With offset 0 and scale 0.001, 0.5 gives 33268, while 40
        // would give 72768 and is held at 65535. Without the limits the conversion to 16 bits
        // would be undefined for such values.
        record.codes[i] = static_cast<std::uint16_t>(std::clamp(std::round(code), 1.0, 65535.0));
        hasSamples = true;
    }
    // A record of nothing but gaps is no record.
    return hasSamples ? std::optional(std::move(record)) : std::nullopt;
}

std::optional<std::string> MakeHdf5(const std::vector<tStoredWaveform>& waveforms) {
    const cMemoryFile plain(Plain(waveforms)), made;
    if (plain && made && Run("write", plain.Name(), made.Name())) return made.Content();
    // The same error whether a memory file couldn't be made or the program failed.
    SetLastFileError(eFileError::writeFailed);
    return {};
}

std::optional<tStoredWaveform> ReadHdf5(const std::string& path) {
    const tFile file = OpenForReading(path);
    if (!file) return {};
    tStoredWaveform waveform;
    const cMemoryFile plain;
    // A failed run gives an empty string, which the size check below turns into badFile.
    const std::string content =
        plain && Run("read", NameForPrograms(file), plain.Name()) ? plain.Content() : std::string();
    if (content.size() < sizeof waveform.head) return SetLastFileError(eFileError::badFile), std::nullopt;
    std::memcpy(&waveform.head, content.data(), sizeof waveform.head);
    const auto samples = std::as_bytes(std::span(content)).subspan(sizeof waveform.head);
    // Takes all that follows the head, without comparing it with the head's sample count; RecordOf
    // does that.
    waveform.samples.assign(samples.begin(), samples.end());
    // The texts come from a file and may fill their fields to the end, so each gets a closing zero
    // before it is read as a string.
    for (const std::span<char> text : {std::span<char>(waveform.head.label), std::span<char>(waveform.head.xUnit),
                                       std::span<char>(waveform.head.yUnit)})
        text.back() = 0;
    return waveform;
}

}  // namespace orvista
