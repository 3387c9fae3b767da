#pragma once

// How this board differs from its model. Without errors it does exactly what the default calibration factors say; the
// command "errors" makes it another copy of the model, or sets single errors.
//
// What can be off is one row beside the device that it concerns, which asks for the present value:
//
//     const ErrorRow gain{"gain", "%", ErrorRow::channel, {.limit = 3, .tarnik = 1}};
//     ... * (1 + mErrors.Of(gain, channel, stage) / 100)

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "board/board.h"

namespace board {

class ErrorRow {
public:
    enum Place { channel, pod, chip, board };  // each has an error of its own; a chip is an ASIC's converters
    struct Limits {
        double limit;  // drawn values are from -limit to limit
        std::optional<double> tarnik{};
    };
    ErrorRow(const char* name, const char* unit, Place place, const Limits& limits);

private:
    friend class Errors;
    const char* mName;
    const char* mUnit;
    Place mPlace;
    Limits mLimits;
    std::uint64_t mHash;  // of the name: what is drawn for a row doesn't depend on the others
};

class Errors : public Device {
public:
    explicit Errors(Board& board);

    // In the row's unit; 0 without an error. Places count from 0. Where an error has several values (one for each
    // coarse gain), `item` is the number of one; who sets the error through the socket sets them all.
    double Of(const ErrorRow& row, int place = 0, int item = 0) const;

    bool Any() const { return mSeed || !mSet.empty(); }
    unsigned Changes() const { return mChanges; }  // differs after every change
    void OnChange(std::function<void()> listener) { mListeners.push_back(std::move(listener)); }

private:
    std::string Set(Command& command);
    std::string Describe() const;
    int Places(ErrorRow::Place place) const;

    const Model mModel;
    std::optional<std::uint32_t> mSeed;
    std::map<std::pair<const ErrorRow*, int>, double> mSet;  // those that were given, by place
    unsigned mChanges = 0;
    std::vector<std::function<void()>> mListeners;
};

}  // namespace board
