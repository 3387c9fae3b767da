#pragma once

#include <array>
#include <cstddef>

#include "controls/controls.h"
#include "controls/enumerations/serial_a429.h"
#include "remote/commands/command_row.h"
#include "remote/commands/serial_patterns.h"
#include "remote/engine/remote_call.h"

// What the commands of serial buses and those of searches on them have in common. The number of a bus header is the
// index of its settings' values; the settings of searches have one value.

namespace orvista {

// --- Numbers; those that may also be anything take "0xXX" for it

template <ctrl::cI32Ctrl& setting, auto read = ReadBits>
Happening SetValue(RemoteCall& call) {
    int value = 0;
    if (!setting.IsPresent()) return Happening::hardwareMissing;
    const Happening result = read(call.Parameter(0), value);
    if (result == Happening::success) setting.Set(value, call.Suffix(0));
    return result;
}
template <ctrl::cI32Ctrl& setting>
Happening SetValueOrAny(RemoteCall& call) {
    return SetValue<setting, ReadBitsOrAny>(call);
}

// A number, or the name of a character: "CR", "A".
Happening ReadCharacter(const tScpiParam& parameter, int& value);
template <ctrl::cI32Ctrl& setting>
Happening SetCharacter(RemoteCall& call) {
    return SetValue<setting, ReadCharacter>(call);
}

// --- Numbers one of which has a name

template <ctrl::cI32Ctrl& setting, int named>
Happening SetNumberOrWord(RemoteCall& call) {
    if (!setting.IsPresent()) return Happening::hardwareMissing;
    const bool isNumber = call.Kind(0) == eParamClass::number;
    setting.Set(isNumber ? static_cast<int>(call.Number(0)) : named, call.Suffix(0));
    return Happening::success;
}
template <ctrl::cI32Ctrl& setting, int named, const Word (&word)[1]>
Happening NumberOrWord(RemoteCall& call) {
    if (!setting.IsPresent()) return Happening::hardwareMissing;
    const int value = setting.Get(call.Suffix(0));
    call.Answer(value == named ? word[0].keyword : std::to_string(value));
    return Happening::success;
}

namespace rows {

inline constexpr Word allWord[] = {{"ALL", 0}}, offWord[] = {{"OFF", 0}};

template <ctrl::cI32Ctrl& setting, int all>
inline constexpr CommandForm setNumberOrAll =
    Set(SetNumberOrWord<setting, all>, Integer | OneOf(allWord)).Sets(setting);
template <ctrl::cI32Ctrl& setting, int all>
inline constexpr CommandForm numberOrAll = Get(NumberOrWord<setting, all, allWord>);
template <ctrl::cI32Ctrl& setting, int off>
inline constexpr CommandForm setNumberOrOff =
    Set(SetNumberOrWord<setting, off>, Integer | OneOf(offWord)).Sets(setting);
template <ctrl::cI32Ctrl& setting, int off>
inline constexpr CommandForm numberOrOff = Get(NumberOrWord<setting, off, offWord>);

inline constexpr Word notationWords[] = {{"HEXadecimal", int(eNotation::hexadecimal)},
                                         {"BINary", int(eNotation::binary)},
                                         {"DECimal", int(eNotation::decimal)}};
inline constexpr const char* notationText =
    "How `DATA` is written and answered: `\"0x1F\"`, `\"00011111\"` or `\"31\"`. Where it can't tell which bits are "
    "open, it has bits all the same.";

}  // namespace rows

// --- Bit patterns

template <const tSerialPattern& what>
Happening SetSerialPattern(RemoteCall& call) {
    return SetSerialPattern(what, call.Text(0), call.Suffix(0));
}
template <const tSerialPattern& what>
Happening SerialPattern(RemoteCall& call) {
    if (!what.setting.IsPresent()) return Happening::hardwareMissing;
    call.AnswerQuoted(SerialPatternText(what, call.Suffix(0)));
    return Happening::success;
}

namespace rows {
template <const tSerialPattern& what>
inline constexpr CommandForm setPattern = Set(SetSerialPattern<what>, String);
template <const tSerialPattern& what>
inline constexpr CommandForm pattern = Get(SerialPattern<what>);
}  // namespace rows

// By bus. They stay as they are while the instrument runs, whatever setups say.
using tNotations = std::array<eNotation, 4>;
inline constexpr tNotations allDecimal{eNotation::decimal, eNotation::decimal, eNotation::decimal, eNotation::decimal};

template <tNotations& notations>
Happening SetNotation(RemoteCall& call) {
    notations[static_cast<std::size_t>(call.Suffix(0))] = eNotation(call.Value(0));
    return Happening::success;
}
template <tNotations& notations>
Happening Notation(RemoteCall& call) {
    call.Answer(notations[static_cast<std::size_t>(call.Suffix(0))]);
    return Happening::success;
}

// The format says which of the word's bits are data. The lowest one comes first.
tField A429DataField(eA429Format format);
tField A429PairField(int bus);  // of SDI and SSM

// --- Two numbers of so many bits, with a sign: whichever comes first, the smaller one is the range's start.
Happening SetSignedRange(RemoteCall& call, ctrl::cI32Ctrl& lowest, ctrl::cI32Ctrl& highest, int bits);
Happening AnswerPair(RemoteCall& call, const ctrl::cCtrl& first, const ctrl::cCtrl& second);

}  // namespace orvista
