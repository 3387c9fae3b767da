#include "remote/engine/remote_call.h"

#include "remote/commands/command_row.h"
#include "remote/engine/message_loop.h"
#include "remote/engine/query_list.h"
#include "remote/engine/real_text.h"
#include "remote/engine/response_writers.h"

namespace orvista {

const tScpiParam& RemoteCall::Parameter(int i) const {
    static const tScpiParam leftOut;
    return i < mCommand.parameterCount ? mCommand.parameters[i] : leftOut;
}

cStatusModule& RemoteCall::Status() {
    return mLoop.Status();
}

std::string& RemoteCall::NextItem() {
    if (mAnswer.items++) mAnswer.text += ',';
    return mAnswer.text;
}

void RemoteCall::Answer(bool value) {
    NextItem() += value ? '1' : '0';
}

void RemoteCall::Answer(double value) {
    RealToText(NextItem(), value, 15);
}

void RemoteCall::Answer(float value) {
    RealToText(NextItem(), value, 7);
}

void RemoteCall::Answer(std::string_view text) {
    NextItem() += text;
}

void RemoteCall::AnswerQuoted(std::string_view text) {
    WriteQuoted(NextItem(), text);
}

void RemoteCall::AnswerUnsigned(unsigned long long value) {
    WriteUnsigned(NextItem(), value);
}

void RemoteCall::AnswerInteger(long long value) {
    const auto& keywords = mCommand.form->answers;
    const std::size_t item = static_cast<std::size_t>(mAnswer.items);
    const Words words = item < keywords.size() ? keywords[item] : Words();
    std::string& text = NextItem();
    if (words.empty()) {
        WriteInteger(text, value);
    } else if (!WriteKeyword(text, words, value)) {
        mAnswer.error = Happening::noAnswerText;
    }
}

void RemoteCall::AnswerBy(AnswerWriter writer) {
    NextItem();
    mAnswer.writer = std::move(writer);
}

Happening RemoteCall::AnswerSettings(std::string_view queries) {
    std::string answers;
    const Happening result = mLoop.RunQueries(queries, answers);
    if (result != Happening::success) return result;
    return SettingsText(queries, answers, NextItem()) == Happening::success ? Happening::success
                                                                            : Happening::syntaxError;
}

}  // namespace orvista
