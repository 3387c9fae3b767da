#include "remote/engine/query_list.h"

namespace orvista {
namespace {

// Takes the text up to the next ";" that isn't part of a string.
std::string_view TakeAnswer(std::string_view& answers) {
    std::size_t end = 0;
    for (bool quoted = false; end < answers.size() && (quoted || answers[end] != ';'); ++end) {
        if (answers[end] == '"') quoted = !quoted;
    }
    const std::string_view answer = answers.substr(0, end);
    answers.remove_prefix(end < answers.size() ? end + 1 : end);
    return answer;
}

}  // namespace

Happening SettingsText(std::string_view queries, std::string_view answers, std::string& commands) {
    if (answers.ends_with('\n')) answers.remove_suffix(1);
    for (std::size_t mark = queries.find('?'); mark != std::string_view::npos; mark = queries.find('?')) {
        if (answers.empty()) return Happening::noData;
        commands.append(queries.substr(0, mark)) += ' ';
        commands += TakeAnswer(answers);
        queries.remove_prefix(mark + 1);
        if (!queries.starts_with(' ')) continue;
        const std::string_view whose = queries.substr(1, queries.find(';') - 1);  // follows the value in a command
        (commands += ',') += whose;
        queries.remove_prefix(1 + whose.size());
    }
    return answers.empty() ? Happening::success : Happening::tooMuchData;
}

}  // namespace orvista
