/*
 * Holds the one object of remembered settings and the answers that the tables of the emulated
 * language share.
 */
#include "remote/compatibility/choices.h"

#include "remote/engine/response_writers.h"
#include "runtime/number_text.h"

namespace orvista {

tEmulatedSettings& EmulatedSettings() {
    // Built at the first call and then kept, so all handlers read and change the same object,
    // whatever order files are initialised in.
    static tEmulatedSettings settings;
    return settings;
}

void AnswerWord(RemoteCall& call, Words words, int value) {
    std::string keyword;
    // WriteKeyword reports whether the table has the value.
    call.Answer(WriteKeyword(keyword, words, value) ? keyword : "OTHER");
}

void AnswerNumber(RemoteCall& call, double value) {
    constexpr int digits = 9;
    call.Answer(RemFormatNumberText(value, 0, digits));
}

Happening AnswerZero(RemoteCall& call) {
    call.Answer("0");
    return Happening::success;
}
Happening AnswerOne(RemoteCall& call) {
    call.Answer("1");
    return Happening::success;
}
Happening AnswerNothing(RemoteCall& call) {
    call.Answer("");
    return Happening::success;
}
Happening AnswerUnimplemented(RemoteCall& call) {
    call.Answer("Unimplemented");
    return Happening::success;
}

}  // namespace orvista
