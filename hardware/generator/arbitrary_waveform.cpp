#include "hardware/generator/arbitrary_waveform.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>

#include "runtime/file_system.h"

namespace orvista {

static_assert(std::endian::native == std::endian::little, "the internal file holds numbers as they are in memory");

cArbMgr& ArbMgr() {
    static cArbMgr manager;
    return manager;
}

void cArbMgr::Publish() {
    mCurve.store(std::make_shared<const tArbCurve>(tArbCurve{mPoints, mPeriod, mAmplitude, mOffset, mInterpolate}));
}

// Each sample of the table lies in the segment from one point to the next, and from the last one back to the first.
void cArbMgr::Refresh() {
    const std::size_t count = mPoints.size();
    mTable.resize(tableLength);
    for (std::size_t i = 0; i < tableLength; ++i) {
        const std::size_t point = i * count / tableLength, rest = i * count % tableLength;
        double volts = mPoints[point];
        if (mInterpolate)
            volts += (mPoints[(point + 1) % count] - volts) * static_cast<double>(rest) / double{tableLength};
        const double level = std::clamp(2 * volts / mAmplitude, -1.0, 1.0);
        mTable[i] = static_cast<std::int16_t>(level * (level > 0 ? maxCode : -minCode));
    }
    mTableChanged = true;
    Publish();
}

void cArbMgr::SetPoint(int index, double volts) {
    mPoints.at(static_cast<std::size_t>(index)) = volts;
    Refresh();
}

int cArbMgr::InsertPoint(int index) {
    if (GetPointCount() >= maxPoints) return index;
    const double volts = GetPoint(index);
    mPoints.insert(mPoints.begin() + index, volts);
    Refresh();
    return index;
}

int cArbMgr::RemovePoint(int index) {
    if (GetPointCount() <= minPoints) return index;
    mPoints.erase(mPoints.begin() + index);
    Refresh();
    return std::min(index, GetPointCount() - 1);
}

void cArbMgr::GenerateDefault(int points, double period, double amplitude, double offset) {
    mPeriod = period;
    mAmplitude = amplitude;
    mOffset = offset;
    mPoints.assign(static_cast<std::size_t>(std::clamp(points, minPoints, maxPoints)), -amplitude / 2);
    std::fill_n(mPoints.begin(), mPoints.size() / 2, amplitude / 2);
    Refresh();
}

cArbMgr::eLoad cArbMgr::LoadNormalized(std::span<const double> values) {
    if (values.empty()) return eLoad::noData;
    if (values.size() > maxPoints) return eLoad::tooMany;
    // What is no number isn't in the range either.
    if (!std::ranges::all_of(values, [](double value) { return std::abs(value) <= 1; })) return eLoad::outOfRange;
    mPoints.resize(values.size());
    std::ranges::transform(values, mPoints.begin(), [this](double value) { return value * mAmplitude / 2; });
    Refresh();
    return eLoad::done;
}

int cArbMgr::ValuesPerPoint(std::size_t values) {
    return static_cast<int>((values + maxPoints - 1) / maxPoints);
}

cArbMgr::eLoad cArbMgr::LoadVolts(std::span<const double> volts, tRange range, const ctrl::Limits& amplitudes,
                                  const ctrl::Limits& offsets) {
    if (volts.empty()) return eLoad::noData;
    if (!std::ranges::all_of(volts, [](double value) { return std::isfinite(value); })) return eLoad::outOfRange;
    const double span = range.high - range.low, middle = range.low + span / 2;
    const double factor = span > amplitudes.max ? amplitudes.max / span : 1;
    const auto step = static_cast<std::size_t>(ValuesPerPoint(volts.size()));
    mPoints.clear();
    for (std::size_t i = 0; i < volts.size(); i += step) mPoints.push_back((volts[i] - middle) * factor);
    mAmplitude = std::clamp(span, amplitudes.min, amplitudes.max);
    mOffset = std::clamp(middle, offsets.min, offsets.max);
    Refresh();
    return eLoad::done;
}

void cArbMgr::SetInterpolation(bool on) {
    if (mInterpolate == on) return;
    mInterpolate = on;
    Refresh();
}

void cArbMgr::SetPeriod(double seconds) {
    if (mPeriod == seconds) return;
    mPeriod = seconds;
    Publish();
}

// The codes stay the same.
void cArbMgr::SetAmplitude(double peakToPeak) {
    if (mAmplitude == peakToPeak) return;
    for (double& point : mPoints) point *= peakToPeak / mAmplitude;
    mAmplitude = peakToPeak;
    Publish();
}

void cArbMgr::SetOffset(double volts) {
    if (mOffset == volts) return;
    mOffset = volts;
    Publish();
}

ctrl::Limits cArbMgr::GetVoltLimits() const {
    constexpr double resolution = 1e-4;
    return {mOffset - mAmplitude / 2, mOffset + mAmplitude / 2, resolution, resolution};
}

// --- The internal file: the amplitude, then the points.

bool cArbMgr::SaveInternal(const std::string& path) {
    std::vector<double> numbers{mAmplitude};
    numbers.insert(numbers.end(), mPoints.begin(), mPoints.end());
    const bool isWritten =
        ReplaceWholeFile(path, {reinterpret_cast<const char*>(numbers.data()), numbers.size() * sizeof(double)});
    mSavePending = !isWritten;
    return isWritten;
}

bool cArbMgr::LoadInternal(const std::string& path) {
    constexpr std::size_t longest = (maxPoints + 1) * sizeof(double);
    const std::optional<std::string> content = ReadWholeFile(path, longest);
    if (!content || content->size() % sizeof(double) != 0 || content->size() < 2 * sizeof(double))
        return false;
    std::vector<double> numbers(content->size() / sizeof(double));
    std::memcpy(numbers.data(), content->data(), content->size());
    const bool areNumbers = std::ranges::all_of(numbers, [](double number) { return std::isfinite(number); });
    if (!areNumbers || numbers.front() <= 0) return false;
    mAmplitude = numbers.front();
    mPoints.assign(numbers.begin() + 1, numbers.end());
    Refresh();
    return true;
}

}  // namespace orvista
