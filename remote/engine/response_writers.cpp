#include "remote/engine/response_writers.h"

#include <charconv>

#include "remote/engine/keywords.h"

namespace orvista {

void WriteInteger(std::string& answer, long long value) {
    if (value >= 0) return WriteUnsigned(answer, static_cast<unsigned long long>(value));
    char digits[24];
    answer.append(digits, std::to_chars(digits, std::end(digits), value).ptr);
}

void WriteUnsigned(std::string& answer, unsigned long long value) {
    char digits[24] = "+";
    answer.append(digits, std::to_chars(digits + 1, std::end(digits), value).ptr);
}

void WriteQuoted(std::string& answer, std::string_view text) {
    answer += '"';
    for (char c : text) answer.append(c == '"' ? 2 : 1, c);
    answer += '"';
}

bool WriteKeyword(std::string& answer, Words words, long long value) {
    for (const Word& word : words) {
        if (word.value != value) continue;
        answer += ShortForm(word.keyword);
        return true;
    }
    return false;
}

}  // namespace orvista
