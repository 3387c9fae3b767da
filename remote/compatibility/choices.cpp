#include "remote/compatibility/choices.h"

#include "remote/engine/response_writers.h"
#include "runtime/number_text.h"

namespace orvista {

tEmulatedSettings& EmulatedSettings() {
    static tEmulatedSettings settings;
    return settings;
}

void AnswerWord(RemoteCall& call, Words words, int value) {
    std::string keyword;
    call.answer(writeKeyword(keyword, words, value) ? keyword : "OTHER");
}

void AnswerNumber(RemoteCall& call, double value) {
    constexpr int digits = 9;
    call.answer(remFormatNumberText(value, 0, digits));
}

Happening answerZero(RemoteCall& call) {
    call.answer("0");
    return Happening::success;
}
Happening answerOne(RemoteCall& call) {
    call.answer("1");
    return Happening::success;
}
Happening answerNothing(RemoteCall& call) {
    call.answer("");
    return Happening::success;
}
Happening answerUnimplemented(RemoteCall& call) {
    call.answer("Unimplemented");
    return Happening::success;
}

}  // namespace orvista
