// What the trigger and the search of a serial bus can look for. Each condition is one row: how it is called, who offers
// it, and what of a frame it compares. Menus, limits, summaries, searches and drivers read that here.
//
//     enum class LinTrigger { sync, id, idAndData };
//     namespace conditions {
//     inline constexpr tBusCondition ofLin[] = {                             // in the menu's order
//         {{LinTrigger::sync, "Sync", "sync"}, trigger},
//         {{LinTrigger::id, "ID", "id"}, both, {address}},
//         {{LinTrigger::idAndData, "ID & Data", "idData"}, both, {address, data}},
//     };
//     }
//     constexpr tBusConditions Conditions(LinTrigger) { return conditions::ofLin; }   // how everybody finds them
#pragma once

#include <array>
#include <span>
#include <string_view>

#include "controls/value_set.h"

namespace orvista {

enum class eOfferedBy { nobody, trigger, search, both };  // nobody: setups of older instruments name it

enum class eCompared {
    address,  // whom or what a frame is for: its address, identifier or label
    tenBits,  // ... which is a long one
    cycle,
    data,
    secondByte,
    ninthBit,   // of a character
    qualifier,  // the data may also be less, greater or different
    range,      // two values, between or beyond which it lies
    burst,      // its place behind a pause
};

struct tBusCondition {
    tEnumEntry names;
    eOfferedBy offeredBy = eOfferedBy::nobody;
    cSet<eCompared> compared{};
};
using tBusConditions = std::span<const tBusCondition>;

namespace conditions {
using enum eOfferedBy;
using enum eCompared;
}  // namespace conditions

template <class E>
concept BusCondition = requires {
    Conditions(E{});
};

// A value of an enumeration that it doesn't name is a number with a cast to the compiler.
template <auto value>
constexpr bool IsNamed() {
    return std::string_view(__PRETTY_FUNCTION__).find("value = (") == std::string_view::npos;
}

template <BusCondition E>
constexpr auto NamesOfConditions() {
    constexpr tBusConditions rows = Conditions(E{});
    std::array<tEnumEntry, rows.size()> names;
    for (std::size_t row = 0; row < rows.size(); ++row) names[row] = rows[row].names;
    return names;
}
template <BusCondition E>
inline constexpr auto namesOfConditions = NamesOfConditions<E>();

template <BusCondition E>
constexpr tEnumTable Values(E) {
    return namesOfConditions<E>;
}

template <BusCondition E>
constexpr bool Compares(E condition, eCompared what) {
    for (const tBusCondition& row : Conditions(condition))
        if (row.names.value == int(condition)) return row.compared.IsMember(what);
    return false;
}
template <BusCondition E>
constexpr cSet<E> ThoseComparing(eCompared what) {
    cSet<E> found;
    for (const tBusCondition& row : Conditions(E{}))
        if (row.compared.IsMember(what)) found.Add(E(row.names.value));
    return found;
}

// For the settings that choose one: what the trigger or the search offers.
template <BusCondition E>
constexpr cSet<E> OfferedBy(eOfferedBy who) {
    constexpr std::size_t count = Conditions(E{}).size();
    static_assert(!IsNamed<E(count)>(), "a condition has no row");
    cSet<E> offered;
    for (const tBusCondition& row : Conditions(E{}))
        if (row.offeredBy == who || row.offeredBy == eOfferedBy::both) offered.Add(E(row.names.value));
    return offered;
}

}  // namespace orvista
