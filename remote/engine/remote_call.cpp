#include "remote/engine/remote_call.h"

#include "remote/commands/command_row.h"
#include "remote/engine/message_loop.h"
#include "remote/engine/query_list.h"
#include "remote/engine/real_text.h"
#include "remote/engine/response_writers.h"

namespace orvista {

const tScpiParam& RemoteCall::parameter(int i) const {
    static const tScpiParam leftOut;
    return i < mCommand.parameterCount ? mCommand.parameters[i] : leftOut;
}

cStatusModule& RemoteCall::status() {
    return mLoop.status();
}

std::string& RemoteCall::nextItem() {
    if (mAnswer.items++) mAnswer.text += ',';
    return mAnswer.text;
}

void RemoteCall::answer(bool value) {
    nextItem() += value ? '1' : '0';
}

void RemoteCall::answer(double value) {
    RealToText(nextItem(), value, 15);
}

void RemoteCall::answer(float value) {
    RealToText(nextItem(), value, 7);
}

void RemoteCall::answer(std::string_view text) {
    nextItem() += text;
}

void RemoteCall::answerQuoted(std::string_view text) {
    writeQuoted(nextItem(), text);
}

void RemoteCall::answerUnsigned(unsigned long long value) {
    writeUnsigned(nextItem(), value);
}

void RemoteCall::answerInteger(long long value) {
    const auto& keywords = mCommand.form->answers;
    const std::size_t item = static_cast<std::size_t>(mAnswer.items);
    const Words words = item < keywords.size() ? keywords[item] : Words();
    std::string& text = nextItem();
    if (words.empty()) {
        writeInteger(text, value);
    } else if (!writeKeyword(text, words, value)) {
        mAnswer.error = Happening::noAnswerText;
    }
}

void RemoteCall::answerBy(AnswerWriter writer) {
    nextItem();
    mAnswer.writer = std::move(writer);
}

Happening RemoteCall::answerSettings(std::string_view queries) {
    std::string answers;
    const Happening result = mLoop.runQueries(queries, answers);
    if (result != Happening::success) return result;
    return settingsText(queries, answers, nextItem()) == Happening::success ? Happening::success
                                                                            : Happening::syntaxError;
}

}  // namespace orvista
