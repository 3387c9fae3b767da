/*
 * Keeps how far the board is off its model and answers for each single deviation. ErrorRow objects
 * enter themselves in a shared list as they are constructed; Errors sorts that list, then uses its
 * order for the help, the command and the status text. Set changes a seed and a map of single
 * values, then calls the listeners. Of reads both, and since drawn values are computed anew at
 * each call, equal seed, row, place and item give equal results.
 */
#include "board/errors.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <limits>
#include <string_view>

namespace board {

namespace {

const Attach<Errors> attach;

// A local static, because rows at namespace scope in other source files are constructed in no
// fixed order, and the first of them must find the list ready.
std::vector<const ErrorRow*>& Rows() {
    static std::vector<const ErrorRow*> rows;
    return rows;
}

constexpr const char* placeNames[] = {"ch", "pod", "chip"};

// FNV-1a over the bytes of the name, so renaming a row changes what a seed draws for it.
std::uint64_t Hash(std::string_view text) {
    std::uint64_t hash = 0xcbf29ce484222325;
    for (const char c : text) hash = (hash ^ static_cast<unsigned char>(c)) * 0x100000001b3;
    return hash;
}

// From -1 to 1, evenly
double Draw(std::uint64_t state) {
    // A step of SplitMix64, which scatters neighbouring inputs. Its upper 53 bits times 2^-52 lie
    // from 0 to just under 2; less 1, that is -1 to just under 1.
    state += 0x9e3779b97f4a7c15;
    state = (state ^ state >> 30) * 0xbf58476d1ce4e5b9;
    state = (state ^ state >> 27) * 0x94d049bb133111eb;
    return static_cast<double>((state ^ state >> 31) >> 11) * 0x1p-52 - 1;
}

std::string Number(double value) {
    char text[32];
    std::snprintf(text, sizeof text, "%g", value);
    return text;
}

}  // namespace

// The list keeps the row's address, which is also its key in mSet, and the row keeps both text
// pointers. Rows must stay where they are as long as Errors uses them.
ErrorRow::ErrorRow(const char* name, const char* unit, Place place, const Limits& limits)
    : mName(name), mUnit(unit), mPlace(place), mLimits(limits), mHash(Hash(name)) {
    Rows().push_back(this);
}

Errors::Errors(Board& board) : mModel(board.Type()) {
    // Sources are linked in any order; what people read has one.
    std::ranges::sort(Rows(), [](const ErrorRow* a, const ErrorRow* b) {
        return a->mPlace != b->mPlace ? a->mPlace < b->mPlace : std::string_view(a->mName) < b->mName;
    });
    std::string help = "errors seed=7 | errors none | errors ch2 gain=3 offset=-12, in these units: ";
    for (int place = ErrorRow::channel; place <= ErrorRow::board; ++place) {
        std::string rows;
        for (const ErrorRow* row : Rows())
            if (row->mPlace == place) rows += std::string(" ") + row->mName + " (" + row->mUnit + ")";
        if (rows.empty()) continue;
        if (place == ErrorRow::board)
            help += "without a place" + rows;
        else
            help += std::string(placeNames[place]) + "1" + rows + "; ";
    }
    board.OnCommand("errors", help, [this](Command& command) { return Set(command); });
    board.OnStatus([this] { return Describe(); });
}

int Errors::Places(ErrorRow::Place place) const {
    switch (place) {
        case ErrorRow::channel:
            return mModel.channels;
        case ErrorRow::pod:
            return mModel.digital / 8;
        case ErrorRow::chip:
            return mModel.Asics();
        default:
            return 1;
    }
}

double Errors::Of(const ErrorRow& row, int place, int item) const {
    if (!Any()) return 0;
    // A single value wins over the seed, even a 0, which takes the error off one place.
    if (const auto found = mSet.find({&row, place}); found != mSet.end()) return found->second;
    if (!mSeed) return 0;
    const double limit =
        mModel.platform == Platform::tarnik ? row.mLimits.tarnik.value_or(row.mLimits.limit) : row.mLimits.limit;
    // Place 1 with item 2 becomes 0x10002; items below 65536 can't run into the place.
    const auto number = static_cast<std::uint64_t>(place) << 16 | static_cast<std::uint64_t>(item);
    return limit * Draw(row.mHash ^ static_cast<std::uint64_t>(*mSeed) << 32 ^ number);
}

std::string Errors::Set(Command& command) {
    constexpr double notGiven = std::numeric_limits<double>::quiet_NaN();
    const bool none = command.Takes("none");
    int kind = ErrorRow::board, place = 0;
    if (const std::string word = none ? "" : command.Word("place", ""); !word.empty()) {
        std::string known;
        // The word "ch2" leaves both loops with kind channel and place 1. Kind reaches board only
        // when nothing matched, and known then lists every place.
        for (kind = ErrorRow::channel; kind < ErrorRow::board; ++kind) {
            for (place = 0; place < Places(ErrorRow::Place(kind)); ++place) {
                const std::string name = placeNames[kind] + std::to_string(place + 1);
                if (name == word) break;
                known += (known.empty() ? "" : ", ") + name;
            }
            if (place < Places(ErrorRow::Place(kind))) break;
        }
        if (kind == ErrorRow::board) throw CommandError("there is no place '" + word + "', but " + known);
    }
    const double seed = !none && kind == ErrorRow::board ? command.Number("seed", notGiven, 0, 0xFFFFFFFF) : notGiven;
    if (std::floor(seed) != seed && !std::isnan(seed)) throw CommandError("the seed must be a whole number");
    std::vector<std::pair<const ErrorRow*, double>> given;
    for (const ErrorRow* row : Rows()) {
        if (none || row->mPlace != kind) continue;
        const double value = command.Number(row->mName, notGiven);
        if (!std::isnan(value)) given.emplace_back(row, value);
    }
    command.Done();
    if (!none && std::isnan(seed) && given.empty()) throw CommandError("errors needs values, or none");

    // Changes begin after the last check that throws here, so a refused command leaves the errors
    // as they were. A seed drops earlier single values, but those in the same command are stored
    // afterwards and stay.
    if (none || !std::isnan(seed)) {
        mSet.clear();
        mSeed.reset();
    }
    if (!std::isnan(seed)) mSeed = static_cast<std::uint32_t>(seed);
    for (const auto& [row, value] : given) mSet[{row, place}] = value;
    ++mChanges;
    for (const auto& listener : mListeners) listener();
    return "";
}

std::string Errors::Describe() const {
    if (!Any()) return "errors=none";
    std::string text = mSeed ? "errors=seed" + std::to_string(*mSeed) : "errors=set";
    for (const ErrorRow* row : Rows()) {
        for (int place = 0; place < Places(row->mPlace); ++place) {
            const auto found = mSet.find({row, place});
            if (found == mSet.end()) continue;
            const std::string where =
                row->mPlace == ErrorRow::board ? "" : placeNames[row->mPlace] + std::to_string(place + 1) + ".";
            text += " " + where + row->mName + "=" + Number(found->second);
        }
    }
    return text;
}

}  // namespace board
