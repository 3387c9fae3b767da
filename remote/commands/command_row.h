#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "remote/engine/parameters.h"

namespace orvista {

namespace ctrl {
class cCtrl;
class cFamily;
}  // namespace ctrl

class RemoteCall;

using Handler = Happening (*)(RemoteCall& call);

// What one form of a header, command or query, does.
struct CommandForm {
    enum class eKind : std::uint8_t { none, ignored, handler, control, queryList };
    enum class eServes : std::uint8_t { command, query, both };

    eKind kind = eKind::none;
    eServes serves = eServes::both;
    bool isSecret = false;
    bool worksAnyTime = false;
    bool endsWaiting = false;
    bool hasSelector = false;
    std::int16_t selector = 0;
    Handler handler = nullptr;
    ctrl::cCtrl* control = nullptr;
    ctrl::cFamily* family = nullptr;  // the header's first number says which member
    std::int16_t unit = -1;           // ... unless this one is meant
    std::int16_t divisions = 1;       // that a number spreads over
    bool (*available)() = nullptr;
    const char* queries = nullptr;
    std::array<Parameter, 3> parameters{};
    std::array<Words, 3> answers{};

    std::span<const Parameter> UsedParameters() const {
        std::size_t count = 0;
        while (count < parameters.size() && parameters[count].IsUsed()) ++count;
        return {parameters.data(), count};
    }

    // What a query takes; commands name it in Set().
    template <typename... P>
    constexpr CommandForm Takes(const P&... accepted) const {
        static_assert(sizeof...(P) <= 3);
        CommandForm changed = *this;
        changed.parameters = {accepted...};
        return changed;
    }
    // Gives the handler one more suffix value, so that it can serve several headers.
    constexpr CommandForm Selects(std::int16_t value) const {
        CommandForm changed = *this;
        changed.hasSelector = true;
        changed.selector = value;
        return changed;
    }
    // What the handler sets, so that refusals call it by this command.
    constexpr CommandForm Sets(ctrl::cCtrl& setting) const {
        CommandForm changed = *this;
        changed.control = &setting;
        return changed;
    }
    // The setting is a scale, the command gives the range that so many divisions show.
    constexpr CommandForm SpreadOver(std::int16_t count) const {
        CommandForm changed = *this;
        changed.divisions = count;
        return changed;
    }
    // "Hardware missing" unless the rule holds on this instrument.
    constexpr CommandForm When(bool (*rule)()) const {
        CommandForm changed = *this;
        changed.available = rule;
        return changed;
    }
    // Runs also while another client's command does: it only touches the connection's own status, or reads what may be
    // read at any time.
    constexpr CommandForm AtAnyTime() const {
        CommandForm changed = *this;
        changed.worksAnyTime = true;
        return changed;
    }
    // As the Run/Stop key does: what another client's command waits for, a trigger for instance, ends first.
    constexpr CommandForm ThatEndsWaiting() const {
        CommandForm changed = *this;
        changed.endsWaiting = true;
        return changed;
    }
    // The parameters never reach a log or an error text.
    constexpr CommandForm Secret() const {
        CommandForm changed = *this;
        changed.isSecret = true;
        return changed;
    }
};

// One header of the command set. Upper-case letters are a keyword's short form, "A|B" are keywords for the same thing,
// "[default]" can be left out, and "<n>" stands for the numbers of its family (command_tree.cpp).
//
//     {":ACQuire:COUNt", Control(avgCount)},                                 both forms
//     {":ACQuire:POINts", Ignored(Integer), Control(acqPoints)},             command, query
//     {":ACQuire[:SETup]", none, QueryList(":ACQ:MODE?;TYPE?")},
//     {":CHANnel<n>:LABel", Set(SetChannelLabel, String), Get(ChannelLabel)},
//     {":TRIGger[:EDGE]:REJect", Set(SetReject, OneOf(rejectWords)), Get(Reject, OneOf(rejectWords))},
//     {":STOP", Set(RunControl).Selects(1), "Ends acquisition."},
//
// The text is what docs/remote-commands.md tells of it. Rows without one have the help of their setting.
struct CommandRow {
    constexpr CommandRow(const char* name, const CommandForm& one, const char* text = "") : header(name), does(text) {
        if (one.serves != CommandForm::eServes::query) command = one;
        if (one.serves != CommandForm::eServes::command) query = one;
    }
    constexpr CommandRow(const char* name, const CommandForm& set, const CommandForm& get, const char* text = "")
        : header(name), does(text), command(set), query(get) {}

    const char* header;
    const char* does;
    CommandForm command{};
    CommandForm query{};
};

// The words in which command tables are written.
namespace rows {

inline constexpr Parameter Integer{.number = eNumber::integer32};
inline constexpr Parameter Integer16{.number = eNumber::integer16};
inline constexpr Parameter Unsigned{.number = eNumber::unsigned32};
inline constexpr Parameter Unsigned16{.number = eNumber::unsigned16};
inline constexpr Parameter Unsigned8{.number = eNumber::unsigned8};
inline constexpr Parameter Real{.number = eNumber::real};
inline constexpr Parameter Single{.number = eNumber::single};
// In the unit of the source that it belongs to.
inline constexpr Parameter RealLevel = Real.In(eBaseUnits::volt).OrIn(eBaseUnits::ampere);
inline constexpr Parameter Boolean{.boolean = true};
inline constexpr Parameter String{.string = true};
inline constexpr Parameter Expression{.expression = true};
inline constexpr Parameter AnyWord{.anyWord = true};

constexpr Parameter OneOf(Words table) {
    return {.words = table};
}
constexpr Parameter BlockReadBy(BlockReader reader) {
    return {.block = reader};
}

inline constexpr CommandForm none{};

// What some instruments of the family have, and these don't: "Hardware missing", whatever is given.
inline constexpr CommandForm absent =
    CommandForm{.kind = CommandForm::eKind::ignored, .available = [] { return false; }}.Takes(
        (Real | String | Expression | AnyWord).UpTo(8));

// Accepted without effect.
template <typename... P>
constexpr CommandForm Ignored(const P&... accepted) {
    CommandForm form{.kind = CommandForm::eKind::ignored, .serves = CommandForm::eServes::command};
    return form.Takes(accepted...);
}

template <typename... P>
constexpr CommandForm Set(Handler handler, const P&... accepted) {
    CommandForm form{.kind = CommandForm::eKind::handler, .serves = CommandForm::eServes::command, .handler = handler};
    return form.Takes(accepted...);
}

// `answered` names the keyword tables of the answer's items, in their order; the other items need none.
template <typename... P>
constexpr CommandForm Get(Handler handler, const P&... answered) {
    static_assert(sizeof...(P) <= 3);
    CommandForm form{.kind = CommandForm::eKind::handler, .serves = CommandForm::eServes::query, .handler = handler};
    form.answers = {answered.words...};
    return form;
}

// Sets and reads one setting; what it takes and answers follows from the control's class.
constexpr CommandForm Control(ctrl::cCtrl& setting) {
    return {.kind = CommandForm::eKind::control, .control = &setting};
}
// ... one that exists for each channel, function or memory; the header's number says which, or `unit` does.
constexpr CommandForm Control(ctrl::cFamily& settings, std::int16_t unit = -1) {
    return {.kind = CommandForm::eKind::control, .family = &settings, .unit = unit};
}

// Answers with the commands that would restore what these queries read.
constexpr CommandForm QueryList(const char* queries) {
    return {.kind = CommandForm::eKind::queryList, .serves = CommandForm::eServes::query, .queries = queries};
}

}  // namespace rows
}  // namespace orvista
