#pragma once

// A part of a register that holds a number or a choice:
//
//     word = timerInput(eTimerInput::runt) | ...;
//     if (timerInput.Of(word) == eTimerInput::runt) ...

#include <cstdint>

namespace reg {

template <class Value = std::uint32_t>
struct Field {
    int low, width;

    constexpr std::uint32_t Mask() const { return ((1u << width) - 1) << low; }
    constexpr std::uint32_t operator()(Value value) const { return static_cast<std::uint32_t>(value) << low & Mask(); }
    constexpr Value Of(std::uint64_t word) const { return static_cast<Value>((word & Mask()) >> low); }
};

// The word with the field's value in it.
template <class Value>
constexpr std::uint32_t Replace(std::uint32_t word, Field<Value> field, Value value) {
    return (word & ~field.Mask()) | field(value);
}

}  // namespace reg
