#include "remote/commands/control_bridge.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "controls/controls.h"
#include "controls/engine.h"
#include "remote/commands/possible_values.h"
#include "remote/engine/happening_reports.h"
#include "remote/engine/keywords.h"
#include "remote/engine/possible_words.h"
#include "runtime/number_text.h"

namespace orvista {
namespace {

using namespace ctrl;

// Of a setting that may be empty, unless its table has a word for that.
constexpr std::string_view emptyWord = "NONE";

// A setting, and the value of it, that a command means.
struct tTarget {
    cCtrl& setting;
    int mux = currentMux;
};

tTarget TargetOf(const CommandForm& form, int suffix) {
    if (form.family) {
        const int unit = form.unit >= 0 ? form.unit : suffix;
        return {form.family->Member(std::min(unit, form.family->Size() - 1))};
    }
    // The serial buses share their settings, with one value for each bus.
    const bool isOfBus = form.control->GroupId() == Group::serial && form.control->IsMuxed();
    return {*form.control, isOfBus ? suffix : currentMux};
}

// Whatever its menu calls them: off and on, no and yes.
bool IsOnOff(const cEnumBaseCtrl& setting) {
    const tEnumTable table = setting.Table();
    return table.size() == 2 && FindEntry(table, "off") && FindEntry(table, "on");
}

Happening SetEnumerated(cEnumBaseCtrl& setting, const tScpiParam& parameter, int mux) {
    int value = parameter.kind == eParamClass::number ? static_cast<int>(parameter.number) : parameter.value;
    if (parameter.kind == eParamClass::word) {
        const tEnumEntry* const entry = EntryCalled(setting.Table(), parameter.text);
        const bool isEmptied = parameter.text == emptyWord && setting.Accepts(cEnumBaseCtrl::noValue, mux);
        if (!entry && !isEmptied) return RefusalBecause(Happening::illegalKeyword, PossibleValues(setting, mux));
        value = entry ? entry->value : cEnumBaseCtrl::noValue;
    }
    setting.SetValue(value, mux);
    return Happening::success;
}

Happening SetNumber(cContCtrl& setting, const tScpiParam& parameter, int mux) {
    const auto report = [](bool done) { return done ? Happening::success : Happening::parameterError; };
    switch (parameter.kind) {
        case eParamClass::minimum:
            return report(setting.SetToMin(mux));
        case eParamClass::maximum:
            return report(setting.SetToMax(mux));
        case eParamClass::byDefault:
            return report(setting.SetToDefault(mux));
        default:
            break;
    }
    if (parameter.unit != eBaseUnits::constant && parameter.unit != setting.Format().first)
        return Happening::invalidSuffix;
    if (!std::isfinite(parameter.number)) return Happening::dataOutOfRange;
    setting.SetNumber(parameter.number, mux);
    // A knob may reach the end silently; a program has to learn it. The other settings tell it by a message.
    const bool isSilent = setting.Has(noLimitMessage) && !setting.Accepts(parameter.number, mux);
    return isSilent ? RefusalBecause(Happening::dataOutOfRange, PossibleValues(setting, mux)) : Happening::success;
}

bool IsWhole(eValueType type) {
    return type != eValueType::f32 && type != eValueType::f64;
}

bool IsVowel(char c) {
    return std::string_view("AEIOU").find(c) != std::string_view::npos;
}

}  // namespace

std::string KeywordOf(const tEnumEntry& entry) {
    constexpr std::size_t longest = 12, shortForm = 4;
    if (entry.remote) return entry.remote;
    std::string keyword;
    for (const char* c = entry.keyword; *c && keyword.size() < longest; ++c) {
        if (std::isalnum(static_cast<unsigned char>(*c))) keyword += UpperCase(*c);
    }
    if (keyword.size() <= shortForm) return keyword;
    for (std::size_t i = IsVowel(keyword[shortForm - 1]) ? shortForm - 1 : shortForm; i < keyword.size(); ++i) {
        keyword[i] = static_cast<char>(std::tolower(keyword[i]));
    }
    return keyword;
}

const tEnumEntry* EntryCalled(tEnumTable table, std::string_view word) {
    const auto isMeant = [&](const tEnumEntry& entry) {
        return entry.IsValue() && MatchesKeyword(word, KeywordOf(entry));
    };
    const auto entry = std::ranges::find_if(table, isMeant);
    return entry == table.end() ? nullptr : &*entry;
}

Parameter ParameterOf(const tParsedCommand& command) {
    const cCtrl& setting = TargetOf(*command.form, command.Suffix(0)).setting;
    switch (setting.Kind()) {
        case eKind::numeric: {
            const eValueType type = setting.ValueType();
            const eNumber number = type == eValueType::i32    ? eNumber::integer32
                                   : type == eValueType::ui32 ? eNumber::unsigned32
                                                              : eNumber::real;
            return Parameter{.number = number, .limits = true}.In(static_cast<const cContCtrl&>(setting).Format());
        }
        case eKind::enumerated:
            if (IsOnOff(static_cast<const cEnumBaseCtrl&>(setting))) return rows::Boolean;
            return static_cast<const cEnumBaseCtrl&>(setting).Table().empty() ? rows::Integer : rows::AnyWord;
        case eKind::text:
            return rows::String;
        default:
            return {};
    }
}

std::string PossibleValues(const tParsedCommand& command) {
    const auto [setting, mux] = TargetOf(*command.form, command.Suffix(0));
    const std::string values = PossibleValues(setting, mux);
    return values.empty() ? PossibleWords(ParameterOf(command)) : values;
}

Happening SetSetting(cCtrl& setting, const tScpiParam& parameter, int mux) {
    if (!setting.IsPresent()) return Happening::hardwareMissing;
    switch (setting.Kind()) {
        case eKind::action:
            static_cast<cMntCtrl&>(setting).Set(mux);
            return Happening::success;
        case eKind::enumerated:
            return SetEnumerated(static_cast<cEnumBaseCtrl&>(setting), parameter, mux);
        case eKind::numeric:
            return SetNumber(static_cast<cContCtrl&>(setting), parameter, mux);
        case eKind::text:
            static_cast<cStringCtrl&>(setting).Set(std::string(parameter.text), mux);
            break;
    }
    return Happening::success;
}

Happening AnswerSetting(RemoteCall& call, const cCtrl& setting, int mux) {
    if (!setting.IsPresent()) return Happening::hardwareMissing;
    switch (setting.Kind()) {
        case eKind::enumerated: {
            const auto& enumerated = static_cast<const cEnumBaseCtrl&>(setting);
            const int value = enumerated.Value(mux);
            if (IsOnOff(enumerated)) {
                call.Answer(value != 0);
            } else if (enumerated.Table().empty()) {
                call.Answer(value);
            } else if (const tEnumEntry* entry = FindEntry(enumerated.Table(), value)) {
                call.Answer(ShortForm(KeywordOf(*entry)));
            } else if (value == cEnumBaseCtrl::noValue) {
                call.Answer(emptyWord);
            } else {
                return Happening::noAnswerText;
            }
            break;
        }
        case eKind::numeric: {
            std::string text =
                setting.FormatValue(IsWhole(setting.ValueType()) ? integerText : realSettingText, -1, mux);
            RemoveLeadingPlus(text);
            call.Answer(text);
            break;
        }
        case eKind::text:
            call.AnswerQuoted(static_cast<const cStringCtrl&>(setting).Get(mux));
            break;
        default:
            break;
    }
    return Happening::success;
}

Happening RemSetCtrlFromParam(const CommandForm& form, const RemoteCall& call) {
    const auto [setting, mux] = TargetOf(form, call.Suffix(0));
    tScpiParam value = call.Parameter(0);
    value.number /= form.divisions;
    return SetSetting(setting, value, mux);
}

Happening RemGetCtrlParam(const CommandForm& form, RemoteCall& call) {
    const auto [setting, mux] = TargetOf(form, call.Suffix(0));
    return AnswerSetting(call, setting, mux);
}

bool IsSecret(const CommandForm& form) {
    return form.isSecret || (form.control && form.control->Has(secret));
}

}  // namespace orvista
