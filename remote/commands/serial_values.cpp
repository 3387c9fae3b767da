/*
 * Turns the parameters of serial commands into plain integers and says which bits of a word a
 * pattern covers. A signed range is set only once both of its numbers have been read and accepted.
 */
#include "remote/commands/serial_values.h"

#include <algorithm>

#include "remote/commands/control_bridge.h"
#include "remote/engine/happening_reports.h"
#include "runtime/character_names.h"

namespace orvista {

using enum Happening;

Happening ReadCharacter(const tScpiParam& parameter, int& value) {
    if (parameter.kind != eParamClass::string) {
        value = static_cast<int>(parameter.number);
        return success;
    }
    value = CharacterCalled(parameter.text);
    return value < 0 ? invalidString : success;
}

tField A429DataField(eA429Format format) {
    // With SDI and SSM apart, 19 data bits begin behind the two of SDI. Without SDI they begin at
    // 0 and are 21, and where SSM counts as data too, 23.
    switch (format) {
        case eA429Format::labelSdiDataSsm:
            return {2, 19, true};
        case eA429Format::labelDataSsm:
            return {0, 21, true};
        case eA429Format::labelData:
            break;
    }
    return {0, 23, true};
}
tField A429PairField(int) {
    return {0, 2, true};
}

Happening SetSignedRange(RemoteCall& call, ctrl::cI32Ctrl& lowest, ctrl::cI32Ctrl& highest, int bits) {
    int first = 0, second = 0;
    Happening result = ReadBits(call.Parameter(0), first);
    if (result == success) result = ReadBits(call.Parameter(1), second);
    if (result != success) return result;
    if (!lowest.IsPresent()) return hardwareMissing;
    // Signed and unsigned notation both pass: for 8 bits half is 128, so -128 to 255 are taken.
    const long long half = 1LL << (bits - 1);
    for (const int value : {first, second})
        if (value < -half || value >= 2 * half)
            return RefusalBecause(dataOutOfRange, "It takes numbers of " + std::to_string(bits) + " bits");
    // Compared after sign extension, since 255 and -1 are the same number in 8 bits and make no
    // range.
    const auto [smaller, larger] = std::minmax({SignExtended(first, bits), SignExtended(second, bits)});
    if (smaller == larger) return RefusalBecause(dataOutOfRange, "It takes two different numbers");
    highest.Set(larger, call.Suffix(0));
    lowest.Set(smaller, call.Suffix(0));
    return success;
}

Happening AnswerPair(RemoteCall& call, const ctrl::cCtrl& first, const ctrl::cCtrl& second) {
    const Happening result = AnswerSetting(call, first, call.Suffix(0));
    return result == success ? AnswerSetting(call, second, call.Suffix(0)) : result;
}

}  // namespace orvista
