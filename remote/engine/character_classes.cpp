#include "remote/engine/character_classes.h"

#include <array>

#include "remote/engine/remote_transport.h"

namespace orvista {
namespace {

constexpr auto classes = [] {
    using enum eSymbolClass;
    std::array<eSymbolClass, eventClosed + 1> table{};
    table.fill(other);
    for (int c = 0; c <= ' '; ++c) table[c] = blank;
    for (int c = 'A'; c <= 'Z'; ++c) table[c] = table[c + 'a' - 'A'] = letter;
    for (int c = '0'; c <= '9'; ++c) table[c] = digit;
    constexpr struct {
        int symbol;
        eSymbolClass kind;
    } single[] = {
        {'\n', newline},
        {'_', underscore},
        {'#', hash},
        {'"', quote},
        {'\'', quote},
        {':', colon},
        {';', semicolon},
        {'?', question},
        {'(', openParenthesis},
        {')', closeParenthesis},
        {'*', star},
        {'+', plus},
        {'-', minus},
        {'.', point},
        {'/', slash},
        {',', comma},
        {'$', dollar},
        {'@', at},
        {eventEnd, end},
        {eventNewlineEnd, end},
        {eventTrigger, trigger},
        {eventDeviceClear, event},
        {eventUnterminated, event},
        {eventInterrupted, event},
        {eventClosed, event},
    };
    for (const auto& [symbol, kind] : single) table[symbol] = kind;
    return table;
}();

}  // namespace

eSymbolClass ClassOf(int symbol) {
    return classes[symbol];
}

}  // namespace orvista
